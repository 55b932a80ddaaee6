using Larkfield;

namespace rk;

// Sort keys and display properties of a player's achievement. Main thread only.
public partial class UserAchievement : IListedRecord
{
    object IListedRecord.ListKey => ACHIEVEMENT_IDX;

    const string Done = "DONE", Doing = "DOING", Rewarded = "REWARD_DONE";

    Achievement? achievement;

    /// <summary>The table row for the step that the player has reached in this achievement. If it isn't found, the next
    /// access looks it up again.</summary>
    public Achievement? ACHIEVEMENT
    {
        get => achievement ??= MainDataProvider.getAchievementProvider()?.getAchievementInfo(ACHIEVEMENT_IDX, ACHIEVE_ORDER);
        set => achievement = value;
    }

    public bool IS_ACHIEVEMENT_NULL => achievement == null;

    // --- Progress towards the achievement's goal

    public int RATE => ACHIEVEMENT is { GOAL: not 0 } row ? (int)Int128.Min(100, (Int128)NOW_VALUE * 100 / row.GOAL) : 0;
    public float SLIDER_VALUE => ACHIEVEMENT is { GOAL: not 0 } row ? (float)NOW_VALUE / row.GOAL : 0;

    public string ACHIEVE_VALUE_DP => ACHIEVEMENT is not { } row ? ""
        : ACHIEVE_STATUS == Rewarded ? L.T("MAX")! : Texts.Fill("{0:#,0} / {1:#,0}", Math.Min(NOW_VALUE, row.GOAL), row.GOAL);
    public string ACHIEVE_ORDER_DP => Texts.Fill("({0}단계)", ACHIEVE_ORDER);

    // --- Sorting: available rewards come first, received ones last

    public int ORDER_BY_STATUS => ACHIEVE_STATUS switch { Rewarded => 103, Doing => 102, Done => 101, _ => 100 };
    public string ORDER_BY_STATUS2 => $"{ORDER_BY_STATUS}_{ORDER_BY_SORT_IDX}";

    /// <summary>The achievement's position in its list.</summary>
    public int ORDER_BY_SORT_IDX => ACHIEVEMENT?.SORT_IDX ?? 0;
    public string LIST_ORDER_KEY => $"{ORDER_BY_STATUS}_{100 - RATE:000}_{ORDER_BY_SORT_IDX}";

    /// <summary>The status of a guild achievement. The server keeps "DOING" until the reward is taken, so this compares
    /// the progress with the goal.</summary>
    public string? GUILD_ACHIEVE_STATUS
        => ACHIEVE_STATUS == Doing && ACHIEVEMENT is { } row && NOW_VALUE >= row.GOAL ? Done : ACHIEVE_STATUS;
    public int GUILD_ORDER_BY_STATUS
        => GUILD_ACHIEVE_STATUS switch { Done => 1_000_000, Doing => 2_000_000, Rewarded => 3_000_000, _ => 0 };
    public int GUILD_LIST_ORDER_KEY => GUILD_ORDER_BY_STATUS + ORDER_BY_SORT_IDX + (100 - RATE) * 1000;

    public string TYPE_CATEGORY_KEY => $"{ACHIEVE_TYPE}_{CATEGORY_IDX}";

    // --- Popup texts

    public string? POPUP_TITLE => L.T(ACHIEVEMENT?.TYPE switch
    {
        "ACHIEVEMENT" => "업적 완료!",
        "STAGE" => "풀파티 클리어 완료!",
        var type when Achievement.IsCollection(type) => "도감 완료!",
        _ => "미션 완료!",
    });

    public string? REWARD_POPUP_TITLE => L.T(ACHIEVEMENT?.TYPE switch
    {
        "ACHIEVEMENT" => "업적 보상",
        "GUILD" => "길드 보상",
        "STAGE" => "풀파티 클리어 보상",
        var type when Achievement.IsCollection(type) => "도감 보상",
        _ => "미션 보상",
    });

    public string? POPUP_DESCRIPTION => L.T(ACHIEVEMENT?.TYPE == "ACHIEVEMENT"
        ? "보상을 수령할 수 있는\n업적이 존재 합니다." : "보상을 수령할 수 있는\n미션이 존재 합니다.");

    public string ACHV_SPRITE_NAME => ACHIEVEMENT?.ACHIEVE_SPRITE ?? "";

    // --- Rewards

    /// <summary>The rewards of the current step. They are cached until `ResetAchievementRewardList`, because their
    /// formulas use the main hero's level.</summary>
    public List<Reward> ACHIEVEMENT_REWARD_LIST => reward_list ??= MakeRewards();

    public void setAchievementRewardList() => reward_list = ACHIEVEMENT_REWARD_LIST;
    public void ResetAchievementRewardList() => reward_list = null;

    List<Reward> MakeRewards()
    {
        if (ACHIEVEMENT is not { } row)
            return [];
        List<Reward> rewards = [];
        if (row.ACHIEVE_POINT > 0)
            rewards.Add(Extra("ACP", row.ACHIEVE_POINT, L.T("업적 포인트")));
        if (MainDataProvider.getTitleProvider()?.getRewardTitle(ACHIEVEMENT_IDX, ACHIEVE_ORDER) is { } title)
            rewards.Add(Extra("TITLE", 1, title.TITLE_NAME));
        if (MainDataProvider.getRewardProvider() is { } table)
            rewards.AddRange(table.getList("ACHIEVEMENT", $"{ACHIEVEMENT_IDX}", ACHIEVE_ORDER)
                .Select(reward => table.GetCalcedReward(reward)!));
        return [.. rewards.OrderBy(reward => reward.ACHIEVE_REWARD_SORT_IDX)];

        Reward Extra(string type, int value, string? name) => new()
        {
            REWARD_TYPE = type, REWARD_VALUE = value, SYSTEM_TYPE = "ACHIEVEMENT", SUB_SYSTEM_TYPE = name,
            SYSTEM_KEY = ACHIEVE_ORDER,
        };
    }

    /// <summary>The stats that a finished collection adds to the heroes.</summary>
    public List<LevelSt>? COLLECTION_STAT_LIST
        => MainDataProvider.getLevelStatProvider()?.getLevelStatList("COLLECTION", ACHIEVEMENT?.SUMMARY_KEY, 1);

    /// <summary>The monster that a collection goal asks the player to hunt.</summary>
    public StageMonster? COLLECTION_MOB
        => collection_monster ??= MainDataProvider.getAchievementProvider()?.GetMonster(ACHIEVEMENT);

    /// <summary>A copy of the record at its current step. Needed for a reward request, which moves the record on to the
    /// next step.</summary>
    public UserAchievement USER_ACHIEVE_CLONE
        => new() { ACHIEVEMENT_IDX = ACHIEVEMENT_IDX, ACHIEVE_ORDER = ACHIEVE_ORDER, ACHIEVE_STATUS = ACHIEVE_STATUS };
}
