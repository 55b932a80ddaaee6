namespace Larkfield;

/// <summary>The conditions of quest steps.</summary>
public class QuestConditionProvider : DataProviderQueryCached<rk.QuestCondition>
{
    const string OfStep = "QUEST_IDX = ? AND QUEST_ORDER = ?";
    const string Checks = OfStep + " AND CHECK_TYPE IN ('CHECK', 'RAID', 'HERO_RAID', 'DUNGEON', 'HERO_DUNGEON')";

    public override string RESOURCE_NAME => "QUEST_CONDITION";

    public List<rk.QuestCondition> getConditionList(int quest_idx, int quest_order) => GetRows(Checks, quest_idx, quest_order);
    public List<rk.QuestCondition> getConditionList2(int quest_idx, int quest_order) => GetRows(OfStep, quest_idx, quest_order);

    /// <summary>Returns the condition of a quest step, or an empty one if there is none.</summary>
    public rk.QuestCondition getConditionByAllType(int quest_idx, int quest_order)
        => GetOneRow(Checks, quest_idx, quest_order) ?? new();

    /// <summary>Returns the conditions of a quest step that make monsters drop the item.</summary>
    public List<rk.QuestCondition> getMonsterQuestCondition(int quest_idx, int quest_order, int item_idx)
        => Query(
            "SELECT a.* FROM QUEST_CONDITION a JOIN DROP_REWARD b ON a.CHG_IDX = b.DROP_REWARD_IDX WHERE a.QUEST_IDX = ? AND a.QUEST_ORDER = ? AND b.REWARD_VALUE = ?",
            quest_idx, quest_order, item_idx);
}

/// <summary>Recommends what to improve on a hero of a certain level.</summary>
public class GrowthGuideProvider : DataProviderQueryCached<rk.GrowthGuide>
{
    HashSet<int> levels = [];

    public override string RESOURCE_NAME => "GROWTH_GUIDE";

    public override void ThreadInit() => levels = [.. FastQueryInts("SELECT LEVEL FROM GROWTH_GUIDE")];

    /// <summary>Returns the recommendations of what to improve on a hero of this level. If there are none, returns
    /// those for the closest lower level.</summary>
    public List<rk.GrowthGuide> GetGuidesByLevel(int level)
        => GetRows("LEVEL = ?", levels.Where(guided => guided > 0 && guided <= level).DefaultIfEmpty(0).Max());

    /// <summary>Returns how far the player has come with a goal of the growth guide, such as the number of items with
    /// at least the grade `checkVal`.</summary>
    public int GetUserValue(string checkType, int checkVal, rk.UnitInfo? unit) => checkType switch
    {
        "PVP_LV" => unit?.PVP_LV ?? 0,
        "ITEM_GRADE" => Count(unit, item => item.ITEM_GRADE >= checkVal),
        "ITEM_LEVELUP" => Count(unit, item => item.LEVEL >= checkVal),
        "ITEM_TIER" => Count(unit, item => item.TIER >= checkVal),
        "RUNE_GRADE"
            => Count(unit,
                item => item.OWNER_UNIT_SEQ == unit!.UNIT_SEQ && IsInUse(item, "RUNE_") && item.ITEM_GRADE >= checkVal),
        "CRYSTAL_GRADE" => Count(unit, item => item.PARENT_SEQ > 0 && IsInUse(item, "CRYSTAL_") && item.ITEM_GRADE >= checkVal),
        "UNIQ_PASSIVE" => MainDataManager.getUnitDataManager()?.getEquippedUniqPassive()?.LEVEL ?? 0,
        "COLLECTION"
            => MainDataManager.getQuestDataManager()?.getCollectionRewardDoneList()
                .Count(done => done.ORDER_BY_SORT_IDX < 0) ?? 0,
        "ACHIEVEMENT" => MainDataManager.getUserInfoDataManager()?.getUserInfo()?.ACHIEVE_LV ?? 0,
        _ => 0,
    };

    static int Count(rk.UnitInfo? unit, Predicate<rk.UserItem> isMeant)
        => MainDataManager.getItemDataManager()?.getAllUnitItemList(unit)?.FindAll(isMeant).Count ?? 0;

    static bool IsInUse(rk.UserItem item, string type)
        => item.INVEN_TYPE == "USE" && item.ITEM?.ITEM_TYPE?.StartsWith(type, StringComparison.Ordinal) == true;
}

/// <summary>The pages of the web guide, by `GUIDE_KEY`. If several pages have the same key, the first one is
/// used.</summary>
public class GameGuideProvider : DataProviderDicString<rk.GameGuide>
{
    public override string RESOURCE_NAME => "GAME_GUIDE";

    public override void ThreadInit()
    {
        base.ThreadInit();
        foreach (var row in list)
            dic.TryAdd(row.GUIDE_KEY ?? "", row);
    }

    public rk.GameGuide? getInfoByKey(string key) => getInfo(key);
}
