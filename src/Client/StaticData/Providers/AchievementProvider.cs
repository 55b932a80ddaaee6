namespace Larkfield;

/// <summary>Achievements, missions, guild goals, stage goals and collections. Each goal has several steps, with one row
/// per step.</summary>
public class AchievementProvider : DataProviderQueryCached<rk.Achievement>
{
    sealed class AchieveCateCount
    {
        public int CATEGORY_IDX = 0, SUB_COUNT = 0;
    }

    Dictionary<int, int> cate_sub_cnt_dic = [];
    readonly Dictionary<int, int> max_ord_dic = [];
    rk.Achievement? default_achievement, default_mission;

    public override string RESOURCE_NAME => "ACHIEVEMENT";

    public override void ThreadInit()
        => cate_sub_cnt_dic = FastQueryOther<AchieveCateCount>(
            "SELECT CATEGORY_IDX, COUNT(DISTINCT SUB_CATEGORY_IDX) AS SUB_COUNT FROM ACHIEVEMENT GROUP BY CATEGORY_IDX")
            .ToDictionary(category => category.CATEGORY_IDX, category => category.SUB_COUNT);

    public List<rk.Achievement> getList() => GetRows("1 = 1");
    public rk.Achievement? getAchievementInfo(int achieve_idx, int order)
        => achieve_idx == 0 ? null : GetOneRow("ACHIEVEMENT_IDX = ? AND `ORDER` = ?", achieve_idx, order);

    public int getAchieveMaxOrder(int achieve_idx) => max_ord_dic.TryGetValue(achieve_idx, out var order) ? order
        : max_ord_dic[achieve_idx] = QueryScalarInt("SELECT MAX(`ORDER`) FROM ACHIEVEMENT WHERE ACHIEVEMENT_IDX = ?",
            achieve_idx);

    // Return one row for each category.

    public List<rk.Achievement> getCateAchieveList() => GetRows("TYPE = 'ACHIEVEMENT' GROUP BY CATEGORY_IDX");
    public List<rk.Achievement> getCateMissionList() => GetRows("TYPE IN ('DAILY', 'WEEKLY', 'MONTHLY') GROUP BY CATEGORY_IDX");
    public List<rk.Achievement> getCateGuildList() => GetRows("TARGET = 'GUILD' GROUP BY CATEGORY_IDX");
    public List<rk.Achievement> getCateCollectionList(string typekey)
        => Query(
            "SELECT * FROM (SELECT * FROM ACHIEVEMENT WHERE TYPE = ? AND SORT_IDX > 0 ORDER BY SORT_IDX DESC) GROUP BY CATEGORY_IDX", typekey);

    /// <summary>Returns one achievement from each sub-category of the category `cate_idx`.</summary>
    public List<rk.Achievement> getSubCateAchieveList(int cate_idx)
        => GetRows("CATEGORY_IDX = ? GROUP BY SUB_CATEGORY_IDX", cate_idx);
    public int getSubCateAchieveCount(int cate_idx) => cate_sub_cnt_dic.GetValueOrDefault(cate_idx);

    public List<rk.Achievement> getDailyMissionList() => GetRows("TYPE = 'DAILY'");
    public List<rk.Achievement> getMissionList() => GetRows("TYPE = 'DAILY' AND TARGET = 'USER'");
    public List<rk.Achievement> getAchiveListByMainCategory(rk.Achievement main_achieve)
        => GetRows("CATEGORY_IDX = ?", main_achieve.CATEGORY_IDX);
    public List<rk.Achievement> getAchiveListByTypeNMainCategory(rk.Achievement main_achieve)
        => GetRows("TYPE = ? AND CATEGORY_IDX = ?", main_achieve.TYPE ?? "", main_achieve.CATEGORY_IDX);

    // The category that screens show at first: the selected one, or else the first. Null if the table is empty.

    static rk.Achievement? Selected
        => MainDataManager.getQuestDataManager()?.SELECTED_ACHIEVE is { ACHIEVEMENT_IDX: > 0 } selected ? selected : null;

    public rk.Achievement? getDefaultAchievement() => default_achievement ??= getCateAchieveList().FirstOrDefault();
    public rk.Achievement? getDefaultMission() => default_mission ??= getCateMissionList().FirstOrDefault();
    public List<rk.Achievement> getDefaultAchiveList() => CategoryOf(Selected ?? getDefaultAchievement());
    public List<rk.Achievement> getDefaultMissionList() => CategoryOf(Selected ?? getDefaultMission());
    public List<rk.Achievement> getDefaultGuildList() => CategoryOf(getCateGuildList().FirstOrDefault());
    public List<rk.Achievement> getDefaultCollectionList(string type_key)
        => (Selected ?? getCateCollectionList(type_key).FirstOrDefault()) is { } first
        ? GetRows("TYPE = ? AND SUB_CATEGORY_IDX = ?", first.TYPE ?? "", first.SUB_CATEGORY_IDX) : [];

    List<rk.Achievement> CategoryOf(rk.Achievement? row) => row == null ? [] : getAchiveListByMainCategory(row);

    public int getFirstSubCateIdx(string type)
        => FastQueryOtherOne<int>("SELECT SUB_CATEGORY_IDX FROM ACHIEVEMENT WHERE TYPE = ? LIMIT 1", type);

    /// <summary>Returns a codex goal that belongs to this stage, or null if there is none.</summary>
    public rk.Achievement? getCollectionStage(int stage_idx)
        => GetOneRow("TYPE = 'COLLECTION_F' AND SUB_CATEGORY_IDX = ? LIMIT 1", stage_idx);
    public bool hasCollectionStage(int stage_idx) => getCollectionStage(stage_idx) != null;

    /// <summary>Returns the id of the achievement for playing this stage in a full party, or 0 if there is
    /// none.</summary>
    public int getFullPartyAchievement(string stage_id)
        => GetOneRow("TYPE = 'STAGE' AND SUMMARY_KEY = ?", "D_PLAY_FULL_PARTY_" + stage_id)?.ACHIEVEMENT_IDX ?? 0;

    /// <summary>Returns the achievement steps with these keys. The key "7_2" means achievement 7, step 2.</summary>
    public List<rk.Achievement> getAchievementListByIdxOrder(IEnumerable<string> key_list)
        => this.GetRowsIn("ACHIEVEMENT_IDX || '_' || `ORDER`", key_list);

    /// <summary>Returns the steps of guild goals with these keys. The key 702 means goal 7, step 2.</summary>
    public List<rk.Achievement> getGuildAchievementList(IEnumerable<int> key_list)
        => this.GetRowsIn("ACHIEVEMENT_IDX * 100 + `ORDER`", key_list);

    /// <summary>Returns all steps of the achievements with these values of ACHIEVEMENT_IDX.</summary>
    public List<rk.Achievement> getListByStringIdxes(string[] idx_list) => this.GetRowsIn("ACHIEVEMENT_IDX", idx_list);

    /// <summary>Returns the first achievement of a category or sub-category. `name` is the title of its tab.</summary>
    public rk.Achievement? getSubCateAchievementBySubName(string name)
    {
        var category = name switch { "전투" => L.T("몬스터")!, "일반" => L.T("재화")!, "커뮤니티" => L.T("친구")!, _ => name };
        return GetOneRow("CATEGORY_NAME = ? OR SUB_CATEGORY_NAME = ? LIMIT 1", category, category);
    }

    /// <summary>Returns the monster that a collection goal is about, or null. For a page of the codex about a stage, that is
    /// one in this stage.</summary>
    public rk.StageMonster? GetMonster(rk.Achievement? a)
    {
        if (a == null)
            return null;
        var type = string.Join("_", (a.SUMMARY_KEY ?? "").Split('_').Skip(2));
        if (MainDataProvider.getCategoryProvider()?.getCollectionCategoryListByType(type)?.FirstOrDefault() is not { } category)
            return null;
        var (spawns, mob) = (MainDataProvider.getStageMonsterProvider(), category.CATEGORY_IDX);
        return (a.TYPE == "COLLECTION_F" ? spawns?.getFieldBossInfo(a.SUB_CATEGORY_IDX, mob) : null)
            ?? spawns?.getMobByMobIdx(mob);
    }
}
