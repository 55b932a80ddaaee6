using Larkfield;

namespace rk;

// The possible rewards of a stage, and the rewards received during the current visit.
public partial class Stage
{
    public string DP_STAGE_REWARD_TITLE => Texts.Fill("{0} 클리어 보상", STAGE_NAME);

    /// <summary>The items that the stage's monsters can drop for the main hero, without duplicates.</summary>
    public List<Item> REWARD_LIST
    {
        get
        {
            var items = MainDataProvider.getItemProvider();
            stage_reward_list ??= [.. (MONSTER_LIST ?? []).SelectMany(spawn => spawn.DROP_ITEMS ?? []).Distinct()
                .Select(item => items?.getInfo(item)).OfType<Item>()];
            return [.. stage_reward_list.Select(item => items!.ForMainHero(item)).DistinctBy(item => item.ITEM_IDX)];
        }
    }

    public Reward? INFINITE_REWARD => MainDataProvider.getRewardProvider()?.getInfiniteReward(STAGE_IDX);
    public Reward? INFINITE_SWEEP_REWARD => MainDataProvider.getRewardProvider()?.getInfiniteSweepReward(STAGE_IDX);
    public string INFINITE_REWARD_DP => Describe(INFINITE_REWARD);
    public string INFINITE_SWEEP_REWARD_DP => Describe(INFINITE_SWEEP_REWARD);
    public string INFINITE_REWARD_SPRITE => INFINITE_REWARD?.DP_SPRITE_NAME ?? "";
    public string INFINITE_SWEEP_REWARD_SPRITE => INFINITE_SWEEP_REWARD?.DP_SPRITE_NAME ?? "";

    static string Describe(Reward? reward)
    {
        if (reward?.REWARD_TYPE == "ITEM")
            return MainDataProvider.getItemProvider()?.getInfo(reward.REWARD_VALUE) is { } item
                ? $"{item.ITEM_NAME} {reward.REWARD_CNT_DP}" : "";
        return reward != null && MainDataProvider.getUserResourceTypeProvider()?.getInfo(reward.REWARD_TYPE) is { } resource
            ? $"{resource.RESOURCE_NAME} {Texts.Number(reward.REWARD_VALUE)}" : "";
    }

    /// <summary>The experience for clearing the stage, followed by the other kinds of reward. Empty if the stage isn't
    /// a dungeon, raid or challenge.</summary>
    public List<TypeInfo> DP_REWARD_INFO_LIST
    {
        get
        {
            if (ClearExperience() is not { } exp || MainDataProvider.getTypeInfoProvider() is not { } types)
                return [];
            var kinds = (REWARD_TYPE_KEY ?? "").Split(',').Select(types.getTypeInfo).OfType<TypeInfo>().ToList();
            if (exp == 0)
                return kinds;
            var entry = types.getTypeInfo("HERO_EXP")?.clone() ?? new();
            entry.NAME = $"{exp}";
            return [entry, .. kinds];
        }
    }

    // Returns the experience for a win, or null if the stage is no dungeon, raid or challenge.
    int? ClearExperience()
    {
        var isMode = IS_MODE_STAGE == "Y";
        if (isMode && DUNGEON_INFO is { } dungeon)
            return new Mode(dungeon.MODE_TYPE, dungeon.DUNGEON_IDX, null).MODE_EXP;
        if (isMode && RAID_INFO is { } raid)
            return new Mode(raid.MODE_TYPE, raid.RAID_IDX, null).MODE_EXP;
        if (!isMode && IS_CHALLENGE_STAGE == "Y")
            return CHALLENGE_INFO?.CHALLENGE_EXP ?? 0;
        Log.Error(isMode ? "unknown ModeType" : "unknown StageType");
        return null;
    }

    /// <summary>The rewards for finishing the stage's first quest.</summary>
    public List<Reward> DP_SPECIAL_DUNGEON_REWARD_LIST
        => MainDataProvider.getQuestProvider() is { } quests && quests.getStageQuestList(STAGE_IDX) is [var first, ..]
            && quests.GetQuestSimple(first.QUEST_IDX) is { } summary
            ? MainDataProvider.getRewardProvider()?.getList("QUEST", $"{first.QUEST_IDX}", summary.MAX_QUEST_ORDER) ?? []
            : [];

    // The loot of the player's current visit to a stage, even if this record describes another stage.

    public List<UserItem> TOTAL_REWARD_ITEM => Place?.GetTotalRewardItem() ?? [];
    public string TOTAL_REWARD_ITEM_COUNT => $"{TOTAL_REWARD_ITEM.Count}";
    public int TOTAL_REWARD_GOLD => Place?.GetTotalRewardGold() ?? 0;
    public int TOTAL_REWARD_EXP => Place?.GetTotalRewardExp() ?? 0;
    public int TOTAL_REWARD_TOKEN => Place?.GetTotalRewardToken() ?? 0;
    public int TOTAL_REWARD_GEM => Place?.GetTotalRewardGem() ?? 0;
}
