namespace Larkfield;

/// <summary>Collections: sets of items that the player collects for rewards. The lists leave out the collections for
/// other heroes.</summary>
public class CollectionProvider : DataProviderQueryCached<rk.Collection>
{
    const string ForHero = "HERO_IDX IN (0, ?)";
    const string OfSubCategory = "TYPE = ? AND " + ForHero
        + " AND CATEGORY_IDX = ? AND SUB_CATEGORY_IDX = ? GROUP BY COLLECTION_IDX";

    (int Hero, string Type, int Category, int SubCategory) last_col_list_type_key;
    List<rk.Collection>? last_col_list;

    public override string RESOURCE_NAME => "COLLECTION";

    static int MainHero => MainDataManager.getUnitDataManager()?.MAIN_UNIT?.HERO_IDX ?? 0;

    public rk.Collection? getCollectionInfo(int collection_idx)
        => collection_idx == 0 ? null : GetOneRow("COLLECTION_IDX = ?", collection_idx);

    /// <summary>Returns one item collection of each category. Screens use them to list the categories.</summary>
    public List<rk.Collection> getCateCollectionList()
        => WithItems(
            Query($"SELECT * FROM (SELECT * FROM COLLECTION WHERE TYPE = 'ITEM' AND {ForHero} ORDER BY COLLECTION_IDX DESC) GROUP BY CATEGORY_IDX", MainHero));

    /// <summary>Returns the sub-categories of a category, each represented by one of its collections.</summary>
    public List<rk.Collection> getSubCateCollectionList(int category_idx)
        => WithItems(
            Query($"SELECT * FROM (SELECT * FROM COLLECTION WHERE TYPE = 'ITEM' AND {ForHero} AND CATEGORY_IDX = ? ORDER BY COLLECTION_IDX DESC) GROUP BY SUB_CATEGORY_IDX",
            MainHero, category_idx));

    /// <summary>Returns the collections of a category and sub-category; 0 means the first one. Repeated calls return
    /// the same list instance.</summary>
    public List<rk.Collection> getCollectionListByType(string type, int category_idx, int sub_category_idx)
    {
        FindFirst(ref category_idx, ref sub_category_idx);
        var key = (MainHero, type, category_idx, sub_category_idx);
        if (last_col_list != null && last_col_list_type_key == key)
            return last_col_list;
        last_col_list_type_key = key;
        return last_col_list = WithItems(GetRows(OfSubCategory, type, MainHero, category_idx, sub_category_idx));
    }

    public int getCollectionListCntByType(string type, int category_idx, int sub_category_idx)
    {
        FindFirst(ref category_idx, ref sub_category_idx);
        return QueryScalarInt($"SELECT COUNT(*) FROM (SELECT 1 FROM COLLECTION WHERE {OfSubCategory})", type, MainHero,
            category_idx, sub_category_idx);
    }

    void FindFirst(ref int category_idx, ref int sub_category_idx)
    {
        if (category_idx == 0)
            category_idx = getCateCollectionList().FirstOrDefault()?.CATEGORY_IDX ?? 0;
        if (sub_category_idx == 0)
            sub_category_idx = getSubCateCollectionList(category_idx).FirstOrDefault()?.SUB_CATEGORY_IDX ?? 0;
    }

    /// <summary>Returns all collections of a type, unsorted and without their items. Returns null if the player has no
    /// main hero.</summary>
    public List<rk.Collection>? getCollectionListAllByType(string type)
        => MainHero == 0 ? null : GetRows($"TYPE = ? AND {ForHero} GROUP BY COLLECTION_IDX", type, MainHero);

    static List<rk.Collection> WithItems(List<rk.Collection> rows)
    {
        var items = MainDataProvider.getItemProvider()?.getItemListByIdx(rows.SelectMany(row => row.ITEM_IDX_LIST)
            .Distinct()) ?? [];
        foreach (var row in rows)
            row.COLLECT_ITEM_LIST = items.FindAll(item => row.ITEM_IDX_LIST.Contains(item.ITEM_IDX));
        return [.. rows.OrderBy(row => row.SORT_IDX)];
    }
}

/// <summary>Player titles. Each is unlocked by a step of an achievement or quest.</summary>
public class TitleProvider() : DataProviderDicInt<rk.Title>(row => row.TITLE_IDX)
{
    public override string RESOURCE_NAME => "TITLE";

    /// <summary>The titles that the player has.</summary>
    public List<rk.Title> getUserTitleList() => list.FindAll(row => row.IS_USER_TITLE);

    public rk.Title? getRewardTitle(int condition_idx, int condition_order)
        => list.Find(row => row.CONDITION_IDX == condition_idx && row.CONDITION_ORDER == condition_order);

    /// <summary>Tells the player that he has received an honorary title. During a loading screen, waits for its
    /// end.</summary>
    public void ReceiveTitleRewardToast(int title_idx)
    {
        if (getInfo(title_idx) is not { } title)
            return;
        LoadingController.AddLoadingDoneEvent(() =>
        {
            var toast = PopupManager.ToastAlert("", "ReceiveTitleRewardToast", 2, false, false);
            if (toast.Alive() && toast.GetComponent<DataMapper>() is { } mapper)
                mapper.setData(title);
        });
    }
}
