namespace Larkfield;

// Sorts the owned items in all lists. Several comparisons are applied in turn, beginning with the sort key that the
// player has selected. Main thread only.
public partial class ItemProvider
{
    static readonly Dictionary<string, Comparison<rk.UserItem>> sortFuncDic = new()
    {
        // items that can't be chosen now are dimmed and come first
        ["DIMMED"] = Rising(item => item.IS_AVAIL ? 2 : 1),
        ["NEW"] = Falling(GetSortValueNew),
        ["EQUIP"] = Falling(GetSortValueEquip),
        ["TYPE"] = Selected(item => item.ITEM?.SORT_ORDER ?? 0),
        ["GRADE"] = Selected(GetSortValueGrade),
        ["POWER"] = Selected(item => item.ITEM_EQUIP_SCORE_SUM),
        ["TIER"] = Selected(item => item.TIER),
        ["MAX_TIER"] = Selected(item => item.MAX_TIER),
        ["LEVEL"] = Selected(item => item.LEVEL),
        ["SEQ"] = Falling(item => item.ITEM_SEQ),
        ["LOCKED"] = (a, b) => string.Compare(a.LOCKED_YN, b.LOCKED_YN, StringComparison.CurrentCulture),
    };

    static readonly List<Comparison<rk.UserItem>> sortFuncs = [];
    static RollingGridMapper.SortOrder selectedOrder = RollingGridMapper.SortOrder.None;
    static string lastTab = "";

    static Comparison<rk.UserItem> Rising<V>(Func<rk.UserItem, V> value) where V : IComparable<V>
        => (a, b) => value(a).CompareTo(value(b));
    static Comparison<rk.UserItem> Falling<V>(Func<rk.UserItem, V> value) where V : IComparable<V>
        => (a, b) => value(b).CompareTo(value(a));

    // Compares by the selected sort key. Despite their names, `Ascend` puts larger values first and `Descend` smaller
    // ones.
    static Comparison<rk.UserItem> Selected(Func<rk.UserItem, int> value)
        => (a, b) => selectedOrder == RollingGridMapper.SortOrder.Ascend ? value(b).CompareTo(value(a))
            : value(a).CompareTo(value(b));

    public static int GetSortValueNew(rk.UserItem item)
        => item.CREATE_TYPE?.Contains("TUTORIAL_", StringComparison.Ordinal) == true ? 1 : item.IS_NEW ? 2 : 9;

    /// <summary>Returns a number for sorting: 1 for an item that is worn now, 2 for one that is only in an equipment
    /// set not in use, and 9 for all others.</summary>
    public static int GetSortValueEquip(rk.UserItem item)
    {
        if (item.SETTING_IDX_LIST is not { Count: > 0 } sets)
            return 9;
        return sets.Contains(-1) || MainDataManager.getUnitDataManager()?.MAIN_UNIT is { } hero
            && sets.Contains(hero.EQUIP_SETTING_IDX) ? 1 : 2;
    }

    public static int GetSortValueGrade(rk.UserItem item) => item.ITEM_GRADE + (item.ITEM?.IS_MASTERPIECE == "Y" ? 10 : 0);

    /// <summary>Sets the sort order for this tab of the bag. Call it before `DoCompare`.</summary>
    public static void InitSortSetting(string sortTab)
    {
        selectedOrder = MainDataManager.getItemDataManager()?.sortOrder ?? RollingGridMapper.SortOrder.None;
        if (sortTab == lastTab)
            return;
        lastTab = sortTab;
        sortFuncs.Clear();
        var settings = SettingProvider.GlobalSetting;
        foreach (var name in (settings.SORT_ORDER_ITEM_BASE ?? []).SelectMany(name => name != "SORT_ORDER_ITEM" ? [name]
                     : (settings.SORT_ORDER_ITEM ?? []).Where(other => other != sortTab).Prepend(sortTab)).Prepend("DIMMED"))
            if (sortFuncDic.TryGetValue(name, out var compare))
                sortFuncs.Add(compare);
    }

    public static int DoCompare(rk.UserItem item, rk.UserItem other)
    {
        foreach (var compare in sortFuncs)
            if (compare(item, other) is not 0 and var result)
                return result;
        return 0;
    }
}
