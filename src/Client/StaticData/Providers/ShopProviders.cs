namespace Larkfield;

/// <summary>Provides the products that are sold for in-game currency.</summary>
public class ProductProvider() : DataProviderDicInt<rk.Product>(row => row.PRODUCT_IDX)
{
    Dictionary<int, List<rk.Product>> list_dic = [];
    // Several products can share a purchase limit. This contains the first product of each limit, by TRY_CNT_IDX.
    readonly OrderedDictionary<int, rk.Product> try_cnt_dic = [];
    readonly Dictionary<int, rk.Product> free_product_by_market_idx_dic = [];
    readonly List<int> free_try_cnt_list = [];

    public override string RESOURCE_NAME => "PRODUCT";

    public override void ThreadInit()
    {
        base.ThreadInit();
        list_dic = list.GroupBy(row => row.MARKET_IDX).ToDictionary(market => market.Key,
            market => market.OrderBy(row => row.ORDER).ToList());
        foreach (var row in list)
        {
            if (row.TRY_CNT_IDX <= 0 || !try_cnt_dic.TryAdd(row.TRY_CNT_IDX, row) || row.FREE_SUMMON != "Y")
                continue;
            free_try_cnt_list.Add(row.TRY_CNT_IDX);
            free_product_by_market_idx_dic[row.MARKET_IDX] = row;
        }
    }

    /// <summary>Returns the products on the store's tab `idx` in display order, or null if the tab has none.</summary>
    public List<rk.Product>? getListByMarket(int idx) => list_dic.GetValueOrDefault(idx);
    public rk.Product? getFreeProductByMarketIdx(int market_idx) => free_product_by_market_idx_dic.GetValueOrDefault(market_idx);
    public List<int> getFreeTryCntIdxList() => free_try_cnt_list;
    public List<int> getTryCntIdxProducts() => [.. try_cnt_dic.Keys];

    /// <summary>Returns the product with this index. Returns null for index 0, and an empty product for an unknown
    /// index.</summary>
    public rk.Product? getRetrieveProductInfo(int prd_idx) => prd_idx == 0 ? null : getInfo(prd_idx) ?? EMPTY;
}

/// <summary>Provides the tabs of the store.</summary>
public class MarketProvider() : DataProviderDicInt<rk.Market>(row => row.MARKET_IDX)
{
    Dictionary<string, rk.Market> dic2 = [];

    public override string RESOURCE_NAME => "MARKET";

    public override void ThreadInit()
    {
        base.ThreadInit();
        dic2 = list.IndexBy(row => row.MARKET_TYPE);
    }

    /// <summary>Finds a tab of the store by its `MARKET_TYPE`.</summary>
    public rk.Market? getMarketInfo(string key) => dic2.GetValueOrDefault(key);
}

/// <summary>Provides the possible results of summons and random boxes.</summary>
public class GachaProvider() : DataProviderDicIntPK<rk.Gacha>("GACHA_IDX")
{
    public override string RESOURCE_NAME => "GACHA";

    public List<rk.Gacha> getGachaByResultValue(int result_value) => GetRows("RESULT_VALUE = ?", result_value);

    public List<rk.Item> getAvailItemListByGachaIdx(int gacha_idx)
    {
        if (MainDataProvider.getItemProvider() is not { } items)
            return [];
        var results = GetRows("GACHA_IDX = ?", gacha_idx).ToLookup(row => row.RESULT_TYPE, row => row.RESULT_VALUE);
        return [.. items.getItemListByIdx(results["ITEM"].Distinct())
            .Concat(items.getItemListInGroupIdxes(results["ITEM_GROUP"].Distinct()))
            .Order(ItemProvider.GradeComparer)];
    }

    /// <summary>Returns the possible results of a draw with their probabilities. An item group is represented by its
    /// first item.</summary>
    public List<(rk.Item Item, double Share)> GetChances(int gacha_idx)
    {
        var rows = GetRows("GACHA_IDX = ? AND DELETED_YN <> 'Y'", gacha_idx);
        var all = rows.Sum(row => (double)row.WEIGHT);
        return [.. rows.Select(row => (FirstItem(row), row.WEIGHT / all)).Where(found => found.Item1 != null)
            .Select(found => (found.Item1!, found.Item2))];
    }

    // `hero_idx` is ignored, because a random draw offers the same items to all heroes.

    public List<rk.Item> getHeroAvailItemListByGachaIdx(int gacha_idx, int hero_idx) => getAvailItemListByGachaIdx(gacha_idx);
    public rk.Item? getHeroAvailItemListByGachaIdx1(int gacha_idx, int hero_idx)
        => FirstItem(GetOneRow("GACHA_IDX = ? LIMIT 1", gacha_idx));

    /// <summary>Whether this item gives other items when it is opened. `isCol` tells whether they go into the separate
    /// bag for costumes, pets and mounts.</summary>
    public bool IsItemGacha(rk.UserItem ui, out bool isCol)
    {
        var result = GetOneRow("GACHA_IDX = ? AND (RESULT_TYPE = 'ITEM' OR RESULT_TYPE = 'ITEM_GROUP')", ui.ITEM?.USE_IDX ?? 0);
        isCol = FirstItem(result)?.INVEN_TYPE == "COL";
        return result?.GACHA_IDX > 0;
    }

    static rk.Item? FirstItem(rk.Gacha? result) => result?.RESULT_TYPE switch
    {
        "ITEM" => MainDataProvider.getItemProvider()?.getInfo(result.RESULT_VALUE),
        "ITEM_GROUP" => MainDataProvider.getItemProvider()?.getInfoByGroupIdx(result.RESULT_VALUE).FirstOrDefault(),
        _ => null,
    };
}
