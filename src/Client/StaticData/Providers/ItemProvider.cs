namespace Larkfield;

/// <summary>Provides the items. Rows are read on demand; lists of items are read with a single query.</summary>
public partial class ItemProvider() : DataProviderLastRow<rk.Item>("ITEM_IDX", row => row.ITEM_IDX)
{
    sealed class ItemGradeComparer : IComparer<rk.Item>
    {
        public int Compare(rk.Item? a, rk.Item? b)
            => string.Compare(a?.ITEM_GRADE, b?.ITEM_GRADE, StringComparison.CurrentCulture);
    }

    /// <summary>Compares items by their grade code. The codes are in alphabetical order.</summary>
    public static readonly IComparer<rk.Item> GradeComparer = new ItemGradeComparer();

    /// <summary>If the player hides the pets and mounts of others, these are shown instead.</summary>
    public static int DEFAULT_PET, DEFAULT_RIDE;

    static readonly rk.UserItem empty2 = new();
    static readonly string[] RomanNumbers = ["", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX", "X"];

    HashSet<int> itemIdxes = [];

    public override string RESOURCE_NAME => "ITEM";

    /// <summary>A shared placeholder for "no item". Don't modify it.</summary>
    public static rk.UserItem UI_EMPTY => empty2;

    public override void ThreadInit()
    {
        itemIdxes = [.. FastQueryInts("SELECT ITEM_IDX FROM ITEM")];
        DEFAULT_PET = Lowest("PET", DEFAULT_PET);
        DEFAULT_RIDE = Lowest("RIDE", DEFAULT_RIDE);
    }

    int Lowest(string type, int before)
        => FastQueryInts("SELECT USE_IDX FROM ITEM WHERE ITEM_TYPE = ? ORDER BY GRADE LIMIT 1", type) is [var idx] ? idx : before;

    public bool IsExists(int item_idx) => itemIdxes.Contains(item_idx);

    public rk.Item? getItemInfoByUseIdx(int use_idx) => GetOneRow("USE_IDX = ?", use_idx);

    public rk.ItemType? getItemTypeInfo(int item_type_idx) => GetOneRow("ITEM_TYPE_IDX = ?", item_type_idx) is { } item
        ? new() { ITEM_TYPE_IDX = item.ITEM_TYPE_IDX, ITEM_TYPE = item.ITEM_TYPE } : null;

    public List<rk.Item> getInfoByItemType(string item_type) => GetRows("ITEM_TYPE = ?", item_type);
    public List<rk.Item> getInfoByGroupIdx(int group_idx) => GetRows("ITEM_GROUP_IDX = ?", group_idx);

    /// <summary>Returns an item in the form in which the main hero receives it. Gear of another class becomes that of his
    /// own.</summary>
    internal rk.Item ForMainHero(rk.Item item)
    {
        var hero = MainDataManager.getUnitDataManager()?.MAIN_UNIT?.HERO_IDX ?? 0;
        return item.Fits(hero) ? item : getInfoByGroupIdx(item.ITEM_GROUP_IDX)
            .Find(other => other.ITEM_TYPE == item.ITEM_TYPE && other.OWN_HERO_IDX == hero) ?? item;
    }

    public List<rk.Item> getInfoBySetEffectIdx(int eff_idx) => GetRows("ITEM_SET_EFFECT_IDX = ?", eff_idx);

    /// <summary>Returns the items of this grade that the hero can wear, one per item type.</summary>
    public List<rk.Item> getItemListByGrade(int hero_idx, string grade)
        => GetRows("OWN_HERO_IDX = ? AND ITEM_TYPE NOT LIKE 'SKIN%' AND ITEM_GRADE = ? GROUP BY ITEM_TYPE", hero_idx, grade);

    /// <summary>Returns the items of this type that the hero can wear, for the costume shop. Of items that look the
    /// same, it returns only one.</summary>
    public List<rk.Item> getItemListInStyleShop(int hero_idx, string item_type)
        => GetRows("OWN_HERO_IDX IN (0, ?) AND ITEM_TYPE = ? GROUP BY ITEM_SPRITE", hero_idx, item_type);

    public List<rk.Item> getItemListInGroupIdxes(IEnumerable<int> group_idx_list)
        => this.GetRowsIn("ITEM_GROUP_IDX", group_idx_list);
    public List<rk.Item> getItemListByIdx(IEnumerable<int> item_idx_list) => this.GetRowsIn("ITEM_IDX", item_idx_list);

    /// <summary>Loads the item rows and assigns them to the owned items. Equal items share the same row.</summary>
    public List<rk.UserItem> setItem(List<rk.UserItem> ui_list)
    {
        var rows = getItemListByIdx(ui_list.Select(owned => owned.ITEM_IDX)).ToLookup(row => row.ITEM_IDX);
        foreach (var owned in ui_list)
            if (rows[owned.ITEM_IDX].FirstOrDefault() is { } row)
                owned.ITEM = row;
        return ui_list;
    }

    public static bool IsNullOrEmpty(rk.Item? item) => item is null or { ITEM_IDX: 0 };
    public static bool IsNullOrEmpty(rk.UserItem? item) => item is null or { ITEM_SEQ: 0 };
    public static bool IsNullOrEmpty(rk.InvenSlot? slot) => slot is null or { ITEM_SEQ: 0 };
    public static rk.Item GetEmptyIfNull(rk.Item? item) => IsNullOrEmpty(item) ? EMPTY : item!;

    /// <summary>Returns the Roman numeral for 1 to 10, otherwise an empty string.</summary>
    public static string GetRomanNumber(int num) => num is > 0 and <= 10 ? RomanNumbers[num] : "";
}
