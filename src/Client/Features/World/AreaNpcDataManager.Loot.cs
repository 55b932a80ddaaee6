namespace Larkfield;

// Sums up the loot for result screens, starting at the last lobby entry or retry. Before the first of those, nothing is
// counted.
public partial class AreaNpcDataManager
{
    public sealed class TotalStageReward
    {
        /// <summary>The items received. Stackable items of one kind share an entry; each piece of equipment has its
        /// own.</summary>
        public List<rk.UserItem> TOTAL_ITEM = [];
        public int TOTAL_GOLD, TOTAL_EXP, TOTAL_TOKEN, TOTAL_GEM;
    }

    TotalStageReward? totalStageReward;

    public event EventManager.VoidDelegate? onTotalStageRewardUpdate;

    public bool IsTotalRewardStage() => curStage?.STAGE_TYPE is "DUNGEON" or "HERO_DUNGEON" or "RAID" or "HERO_RAID" or "SINGLE"
        or "WEEKDUNGEON" or "EXPDUNGEON" or "GOLDDUNGEON" or "ESCORT2" or "ANCIENT";

    public void InitTotalStageReward() => totalStageReward = new();

    public void AddTotalItemInStage(rk.UserItem item) => AddToTotals(totals =>
    {
        if (totals.TOTAL_ITEM.Find(known => known.ITEM_IDX == item.ITEM_IDX) is { ITEM: not { IS_EQUIP_ITEM: true } } stack)
            stack.ITEM_CNT += item.ITEM_CNT;
        else
            totals.TOTAL_ITEM.Add(item);
    });

    public void AddTotalGoldInStage(int gold) => AddToTotals(totals => totals.TOTAL_GOLD += gold);
    public void AddTotalExpInStage(int exp) => AddToTotals(totals => totals.TOTAL_EXP += exp);
    public void AddTotalTokenInStage(int token) => AddToTotals(totals => totals.TOTAL_TOKEN += token);
    public void AddTotalGemInStage(int gems) => AddToTotals(totals => totals.TOTAL_GEM += gems);

    void AddToTotals(Action<TotalStageReward> add)
    {
        if (totalStageReward == null)
            return;
        add(totalStageReward);
        onTotalStageRewardUpdate.Raise();
    }

    public List<rk.UserItem> GetTotalRewardItem() => totalStageReward?.TOTAL_ITEM ?? [];
    public int GetTotalRewardGold() => totalStageReward?.TOTAL_GOLD ?? 0;
    public int GetTotalRewardExp() => totalStageReward?.TOTAL_EXP ?? 0;
    public int GetTotalRewardToken() => totalStageReward?.TOTAL_TOKEN ?? 0;
    public int GetTotalRewardGem() => totalStageReward?.TOTAL_GEM ?? 0;
}
