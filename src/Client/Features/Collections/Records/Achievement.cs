using Larkfield;

namespace rk;

// Display properties of an achievement step, calculated from the player's current progress.
public partial class Achievement
{
    const string Progress = "{0:#,0} / {1:#,0}";

    static QuestDataManager? Manager => MainDataManager.getQuestDataManager();
    UserAchievement? Held => Manager?.getUserAchievementByIdx(ACHIEVEMENT_IDX);

    public static bool IsCollection(string? type) => type?.StartsWith("COLLECTION_", StringComparison.Ordinal) == true;
    public static bool IsMission(string? type) => type is "DAILY" or "WEEKLY" or "MONTHLY";

    /// <summary>The progress toward the goal as a fraction. It exceeds 1 when the player has passed the goal.</summary>
    public float SLIDER_VALUE => Held is not { } held || ORDER > held.ACHIEVE_ORDER ? 0
        : ORDER < held.ACHIEVE_ORDER ? 1
        : GOAL == 0 ? 0 : (float)held.NOW_VALUE / GOAL;

    public string ACHIEVE_VALUE_DP => Held is not { } held || ORDER > held.ACHIEVE_ORDER ? Texts.Fill("0 / {0:#,0}", GOAL)
        : Texts.Fill(Progress, ORDER < held.ACHIEVE_ORDER ? GOAL : Math.Min(held.NOW_VALUE, GOAL), GOAL);

    public string ACHIEVE_ORDER_LV
        => $"{ORDER}/{MainDataProvider.getAchievementProvider()?.getAchieveMaxOrder(ACHIEVEMENT_IDX) ?? ORDER}";

    public string TITLE_DP => IsMission(TYPE) ? Texts.Fill("{0}", SUB_TITLE)
        : REPEAT_YN == "Y" ? Texts.Fill("[FFF187FF](반복)[-] {0}", SUB_TITLE)
        : Texts.Fill("[FFF187FF]({0}단계)[-] {1}", ORDER, SUB_TITLE);

    public string TYPE_CATEGORY_KEY => $"{TYPE}_{CATEGORY_IDX}";

    // --- Categories

    /// <summary>The category's name. In the codex, also shows how many sub-categories are finished.</summary>
    public string? CATEGORY_NAME_DP => !IsCollection(TYPE) ? CATEGORY_NAME : Texts.Fill("{0}\n({1:#,0}/{2:#,0})", CATEGORY_NAME,
        Manager?.getCollectionRewardDoneList().Count(done => done.CATEGORY_IDX == CATEGORY_IDX && done.ORDER_BY_SORT_IDX < 0) ?? 0,
        MainDataProvider.getAchievementProvider()?.getSubCateAchieveCount(CATEGORY_IDX) ?? 0);

    public string? SUB_CATEGORY_NAME_DP => !IsCollection(TYPE) ? SUB_CATEGORY_NAME : Texts.Fill("{0}\n({1})", SUB_CATEGORY_NAME,
        Manager?.getTopCollectionInfoByCate(CATEGORY_IDX, SUB_CATEGORY_IDX)?.ACHIEVE_VALUE_DP ?? "");

    public string ACHIEVE_CATEGORY_NEW_DP => HasReward(done => done.CATEGORY_IDX == CATEGORY_IDX);
    public string ACHIEVE_SUB_CATEGORY_NEW_DP
        => HasReward(done => done.CATEGORY_IDX == CATEGORY_IDX && done.SUB_CATEGORY_IDX == SUB_CATEGORY_IDX);

    string HasReward(Predicate<UserAchievement> isHere)
    {
        if (TYPE == "ACHIEVEMENT" && MainDataProvider.getDisplayConditionProvider()?.getInfo("ACHIEVEMENT", 0) is { IS_OPEN: false })
            return "N";
        var done = IsCollection(TYPE) ? Manager?.getCollectionDoneList() : Manager?.getAchievementDoneList();
        return done?.Exists(isHere) == true ? "Y" : "N";
    }
}
