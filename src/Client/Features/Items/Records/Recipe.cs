using Larkfield;

namespace rk;

public partial class Recipe
{
    public Item? RESULT_ITEM => result_item ??= MainDataProvider.getItemProvider()?.getInfo(ITEM_IDX);

    /// <summary>Returns the recipe's materials with their counts, without empty entries. Reads only table columns, so
    /// the server can use it too.</summary>
    public IEnumerable<(int ItemIdx, int Count)> Materials() => new (int ItemIdx, int Count)[]
    {
        (MATERIAL1_IDX, MATERIAL1_CNT), (MATERIAL2_IDX, MATERIAL2_CNT), (MATERIAL3_IDX, MATERIAL3_CNT),
        (MATERIAL4_IDX, MATERIAL4_CNT),
        (MATERIAL5_IDX, MATERIAL5_CNT), (MATERIAL6_IDX, MATERIAL6_CNT), (MATERIAL7_IDX, MATERIAL7_CNT),
    }.Where(material => material.ItemIdx > 0);

    public List<Item> MATERIAL_LIST => mat_list ??= [.. Materials().Select(material => Item(material.ItemIdx, material.Count))];

    /// <summary>Returns a copy of the item's row, with the count in `REQ_MATERIAL_CNT`.</summary>
    public Item Item(int item_idx, int item_cnt)
    {
        var material = MainDataProvider.getItemProvider()?.getInfo(item_idx)?.clone() ?? new();
        material.REQ_MATERIAL_CNT = item_cnt;
        return material;
    }

    /// <summary>The chance that the forge succeeds with this recipe, in percent.</summary>
    public float RATE => PERC / 10f;
    public string SORT_KEY => $"{TIER:00}_{RESULT_ITEM?.EQUIP_SCORE ?? 0}";
    public string RAND_OPT_DP => Texts.Fill("랜덤 옵션 {0}개 획득 가능", RESULT_ITEM?.RAND_OPT_CNT ?? 0);
    public int RECIPE_COUNT => 1;
    public string MAKEABLE => "Y";

    public bool COST_ENOUGH => ITEM_IDX != 0 && CostUtil.checkCost(COST_TYPE, COST_VALUE);
    public string COST_TYPE_SPRITE => ITEM_IDX == 0 ? "" : CostUtil.getCostSprite(COST_TYPE);

    public string MAKE_COST_TITLE
        => $"{Texts.Number(COST_VALUE)} {MainDataProvider.getUserResourceTypeProvider()?.getResourceTypeName(COST_TYPE)}";

    /// <summary>The price of a tier upgrade after the player's VIP discount. Calculated from the full price in
    /// `listPrice`, because the forge replaces `COST_VALUE` by the reduced price.</summary>
    public int APPLY_VIP_TIER_COST_VALUE_DP
        => MainDataManager.itemMgr?.getVipReduceItemValue("V_UPGRADE_TIER_COST_REDUCE", listPrice ??= COST_VALUE) ?? COST_VALUE;

    public bool APPLY_VIP_TIER_COST_ENOUGH => ITEM_IDX != 0 && CostUtil.checkCost(COST_TYPE, APPLY_VIP_TIER_COST_VALUE_DP);

    // --- Filters of recipe lists

    public bool IS_SEARCH(string? key) => string.IsNullOrEmpty(key)
        || RESULT_ITEM?.ITEM_NAME?.Contains(key, StringComparison.Ordinal) == true
        || RESULT_ITEM?.UI_TYPE?.Contains(key, StringComparison.Ordinal) == true;

    public bool IS_SEARCH_GRADE(string? key) => key is null or "" or "ALL" || RESULT_ITEM?.ITEM_GRADE == key;
    public bool IS_SEARCH_HERO(int key) => key == 0 || RESULT_ITEM?.OWN_HERO_IDX == key;
}

public partial class BuildupRate
{
    public Item MATERIAL_ITEM => MainDataProvider.getItemProvider()?.getInfo(Math.Max(0, MATERIAL_ITEM_IDX)) ?? new();
    public string BASE_CNT_DP => Texts.Fill("{0}개", BASE_CNT);

    public float RATE_DP => Retired.Zero();
    public float BUILD_UP_RATE_DP => Retired.Zero();
    public int BUILDUP_DP => Retired.Zero();
    public int BUILD_UP_CNT_VALUE_DP => Retired.Zero();
    public int BUILD_UP_COST_VALUE_DP => Retired.Zero();
}

public partial class BonusReward
{
    public string ITEM_GRADE_NAME => Retired.Text();
    public string DP_MESSAGE => Retired.Text();
    public string DP_TITLE => Retired.Text();
}
