namespace Larkfield;

// Finds achievements, missions and collections for the screens that list them, and stores which one is selected.
public partial class QuestDataManager
{
    rk.Achievement? selected_achieve = new();
    int selected_achieve_idx;
    string type_key = "";

    // --- The achievement selected on the screen

    /// <summary>The achievement selected on the screen. The setter raises no event; use `setSelectedAchieve` for
    /// that.</summary>
    public rk.Achievement? SELECTED_ACHIEVE
    {
        get => selected_achieve;
        set => (selected_achieve, selected_achieve_idx) = (value, value?.ACHIEVEMENT_IDX ?? 0);
    }

    /// <summary>If true, the achievement screen lists the first category. If false, it lists the category of
    /// `SELECTED_ACHIEVE`.</summary>
    public bool IS_ACHIEVE_ALL { get; set; } = true;

    public void setSelectedAchieve(rk.Achievement? a, string? type)
    {
        SELECTED_ACHIEVE = a;
        type_key = (a == null ? type : a.TYPE) ?? "";
        onAchievementSelected.Raise();
    }

    public void removeSelectedAchieve() => SELECTED_ACHIEVE = null;
    public rk.Achievement? getSelectedAchieve() => selected_achieve;

    // --- Single achievements

    static AchievementProvider? Goals => MainDataProvider.getAchievementProvider();

    public rk.UserAchievement? getUserAchievement(int achievement_idx) => userAchieveDic.GetValueOrDefault(achievement_idx);
    public rk.UserAchievement? getUserAchievementByIdx(int achieve_idx) => getUserAchievement(achieve_idx);

    /// <summary>Whether the player has taken the reward for this step of the achievement.</summary>
    public bool isUserAchievementDone(int achievement_idx, int order) => getUserAchievement(achievement_idx) is { } record
        && (order < record.ACHIEVE_ORDER || order == record.ACHIEVE_ORDER && record.ACHIEVE_STATUS == "REWARD_DONE");

    public List<rk.UserAchievement>? getAchieveList() => userAchieveList;
    public int TOP_COLLECTION_COUNT => top_collection_cnt;
    public List<rk.LevelExp>? getAchieveLevelList() => MainDataProvider.getLevelExpProvider()?.getLevelExpListbyKey("ACHIEVEMENT");

    // --- The categories of achievements, missions and collections

    public List<rk.Achievement> getAchievMainCateListByType(string type) => type switch
    {
        "ACHIEVEMENT" => getAchievemnetCateList(),
        "MISSION" => getMissionCateList(),
        _ => [],
    };

    public List<rk.Achievement> getAchievemnetCateList() => Goals?.getCateAchieveList() ?? [];
    public List<rk.Achievement> getMissionCateList() => Goals?.getCateMissionList() ?? [];
    public List<rk.Achievement> getCollectionCateList(string typekey) => Goals?.getCateCollectionList(typekey) ?? [];
    public List<rk.Achievement> getAchievemnetSubCateList(int cate_idx) => Goals?.getSubCateAchieveList(cate_idx) ?? [];

    // --- Lists of achievements, without the summary record of each category, which has a negative SORT_IDX

    public List<rk.UserAchievement>? getAchievementListBySubCate(string type_key)
        => FindCategory(type_key)?.Where(record => record.ORDER_BY_SORT_IDX > 0)
            .OrderBy(record => record.ORDER_BY_STATUS).ThenBy(record => record.ORDER_BY_SORT_IDX).ToList();

    IEnumerable<rk.UserAchievement>? FindCategory(string kind)
    {
        if (selected_achieve is { } selected && !IS_ACHIEVE_ALL)
            return selected.SUB_CATEGORY_IDX < 1 ? InCategory(selected) : InSubCategory(selected);
        switch (kind)
        {
            case "ACHIEVEMENT":
                return InSubCategory(Goals?.getDefaultAchiveList().FirstOrDefault());
            case "MISSION":
                return InCategory(Goals?.getDefaultMissionList().FirstOrDefault());
            case "GUILD":
                return InCategory(Goals?.getDefaultGuildList().FirstOrDefault());
        }
        var first = Goals?.getDefaultCollectionList(kind).FirstOrDefault();
        return InCategory(first)?.Where(record => record.ACHIEVEMENT?.SUB_CATEGORY_IDX == first!.SUB_CATEGORY_IDX);
    }

    List<rk.UserAchievement>? InCategory(rk.Achievement? row)
        => row == null ? null : cateAchieve_dic.GetValueOrDefault(row.CATEGORY_IDX);

    List<rk.UserAchievement>? InSubCategory(rk.Achievement? row)
        => row == null ? null : catesubAchieve_dic.GetValueOrDefault(row.CATEGORY_IDX)?.GetValueOrDefault(row.SUB_CATEGORY_IDX);

    public List<rk.UserAchievement> getAchievementListByMainCate(rk.Achievement main_achieve)
        => getAchievementListByMainCate2(main_achieve).FindAll(record => record.ORDER_BY_SORT_IDX > 0);

    /// <summary>Returns the achievements of a category, and the record that sums them up. Don't modify the list,
    /// because it is the manager's own.</summary>
    public List<rk.UserAchievement> getAchievementListByMainCate2(rk.Achievement main_achieve)
        => typeCateAchieve_dic.GetValueOrDefault(main_achieve.TYPE_CATEGORY_KEY) ?? [];

    // --- Summary records, each of which counts the rewards that the player has claimed in a category

    public rk.UserAchievement? getTopMissionInfo()
        => Goals?.getDefaultMissionList().FirstOrDefault() is { } first ? getTopMissionInfo(first.CATEGORY_IDX) : null;

    public rk.UserAchievement? getTopMissionInfo(int category_idx)
        => cateAchieve_dic.GetValueOrDefault(category_idx)?.Find(record => record.ORDER_BY_SORT_IDX < 0);

    public rk.UserAchievement? getTopCollectionInfo()
    {
        if (selected_achieve is { } selected)
            type_key = selected.TYPE ?? "";
        var kind = selected_achieve != null || type_key == "" ? "COLLECTION_F" : type_key;
        return Goals?.getDefaultCollectionList(kind).FirstOrDefault() is { } first
            ? InCategory(first)?.Find(record => record.ACHIEVEMENT?.SUB_CATEGORY_IDX == first.SUB_CATEGORY_IDX
                && record.ORDER_BY_SORT_IDX < 0)
            : null;
    }

    public rk.UserAchievement? getTopCollectionInfoByCate(int category_idx, int sub_cate_idx)
        => cateAchieve_dic.GetValueOrDefault(category_idx)
            ?.Find(record => record.SUB_CATEGORY_IDX == sub_cate_idx && record.ORDER_BY_SORT_IDX < 0);

    public List<rk.UserAchievement> getTopCollectionList()
        => [.. Held(record => IsCollection(record) && record.ORDER_BY_SORT_IDX < 0).OrderByDescending(record => record.ORDER_BY_SORT_IDX)];
}
