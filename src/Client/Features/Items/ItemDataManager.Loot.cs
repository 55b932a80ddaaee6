using vw;

namespace Larkfield;

// Stores newly received items until a widget shows them.
public partial class ItemDataManager
{
    List<rk.LootItem> loot_list = [], q_reward_list = [];
    List<rk.UserItem> dice_list = [];

    public List<rk.LootItem> GetLootList() => Interlocked.Exchange(ref loot_list, []);
    public List<rk.LootItem> GetQuestRewardLootList() => Interlocked.Exchange(ref q_reward_list, []);
    public List<rk.UserItem> GetDiceItemList() => Interlocked.Exchange(ref dice_list, []);

    public void AddLootItem(string? type, int value)
    {
        loot_list.Add(new() { TYPE = type, VALUE = value });
        onItemLoot.Raise();
    }

    public void AddDiceItem(SessionMessage m)
    {
        dice_list.Add(new() { ITEM_IDX = m.IntValue, ITEM_CNT = m.IntValue2, LEVEL = 1 });
        Log.Info($"ITEM_IDX : {m.IntValue}");
        onDiceItemLoot.Raise();
    }

    /// <summary>Shows a reward in the list of loot. If the stage ends with a summary of all rewards, also adds it
    /// there.</summary>
    public void AddQuestRewardLootItem(string? type, int value, int cnt, int level, int tier, int max_tier,
        string loot_type, int quest_idx)
    {
        if (MainDataManager.getAreaNpcDataManager() is { } areas && areas.IsTotalRewardStage())
        {
            if (type == "TK1")
                areas.AddTotalTokenInStage(value);
            else if (type == "GEM")
                areas.AddTotalGemInStage(value);
            else if (type == "ITEM" && loot_type != "QUEST")
                _addTotalRewardItem(value, cnt, level, tier, max_tier);
            else if (type == "ITEM")
            {
                if (MainDataProvider.getQuestProvider()?.getQuestListByIdx(quest_idx) is not [.., var lastStep])
                {
                    Log.Error("No Quest Info error");
                    return;
                }
                if (areas.CURRENT_STAGE?.STAGE_IDX == lastStep.LOC_TARGET_IDX)
                    _addTotalRewardItem(value, cnt, level, tier, max_tier);
            }
        }
        q_reward_list.Add(new() { TYPE = type, VALUE = value, CNT = cnt, LOOT_TYPE = loot_type });
        onQuestRewardItemLoot.Raise();
    }

    /// <summary>Offers the player to wear new gear if it is better than what his main hero wears. The HUD shows this when he is
    /// back in the field, unless it is pointless by then.</summary>
    internal void OfferBetterGear(IEnumerable<rk.UserItem> gained)
    {
        foreach (var item in gained.Where(item => item.ITEM is { ITEM_TYPE_DP: "EQUIP" } gear && checkEquipLootItem(gear)))
            q_reward_list.Add(new() { TYPE = "ITEM", VALUE = item.ITEM_IDX, CNT = 1, LOOT_TYPE = "LOOT", IsSeen = true });
        onQuestRewardItemLoot.Raise();
    }

    /// <summary>Keeps loot that the HUD of one field hasn't shown to the end, for the HUD of the next.</summary>
    internal void KeepLoot(IEnumerable<rk.LootItem> left) => q_reward_list.InsertRange(0, left);

    public void _addTotalRewardItem(int item_idx, int cnt, int level, int tier, int max_tier)
    {
        var gained = new rk.UserItem { ITEM_IDX = item_idx, ITEM_CNT = cnt };
        if (gained.Row.IS_EQUIP_ITEM)
            (gained.LEVEL, gained.TIER, gained.MAX_TIER) = (level, tier, max_tier);
        MainDataManager.getAreaNpcDataManager()?.AddTotalItemInStage(gained);
    }
}
