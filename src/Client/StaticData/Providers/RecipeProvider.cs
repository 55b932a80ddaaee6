namespace Larkfield;

/// <summary>Provides the materials and costs of crafting (table RECIPE). ITEM_IDX isn't always an item's id: in "TIER"
/// recipes it is an ITEM_TIER_GROUP_IDX, and in "UNIQ_PASSIVE" recipes a UNIQ_PASSIVE_IDX.</summary>
public class RecipeProvider : DataProviderQueryCached<rk.Recipe>
{
    readonly HashSet<TripleKey<string, int, int>> Mat1Recipes = [], ItemRecipes = [];

    public override string RESOURCE_NAME => "RECIPE";

    public override void ThreadInit()
    {
        foreach (var row in Query("SELECT RECIPE_TYPE, TIER, MATERIAL1_IDX, ITEM_IDX FROM RECIPE"))
        {
            Mat1Recipes.Add(PairKey.N(row.RECIPE_TYPE ?? "", row.MATERIAL1_IDX, row.TIER));
            ItemRecipes.Add(PairKey.N(row.RECIPE_TYPE ?? "", row.ITEM_IDX, row.TIER));
        }
    }

    public rk.Recipe? getRecipeByTypeMat1Tier(string recipe_type, int mat1_idx, int tier)
        => GetOneRow("RECIPE_TYPE = ? AND MATERIAL1_IDX = ? AND TIER = ?", recipe_type, mat1_idx, tier);
    public rk.Recipe? getRecipeByTypeItemIdx(string recipe_type, int item_idx, int tier)
        => GetOneRow("RECIPE_TYPE = ? AND ITEM_IDX = ? AND TIER = ?", recipe_type, item_idx, tier);
    public rk.Recipe? getRecipeByUniqPassive(int passive_idx, int level)
        => getRecipeByTypeItemIdx("UNIQ_PASSIVE", passive_idx, level);

    // Returns any recipe for the item, regardless of its type.
    public rk.Recipe? getRecipeInfoByItemIdx(int item_idx) => GetOneRow("ITEM_IDX = ?", item_idx);
    public bool checkRecipeExist(int item_idx) => QueryScalarInt("SELECT COUNT(*) FROM RECIPE WHERE ITEM_IDX = ?", item_idx) > 0;

    /// <summary>Returns the types of the recipes that consume an item. Excludes the first material of "MASTERPIECE" and
    /// "GRADE" recipes, which is the item to be upgraded.</summary>
    public IEnumerable<string?> GetTypesUsingUp(int item_idx)
        => Query("SELECT DISTINCT RECIPE_TYPE FROM RECIPE WHERE ? IN (MATERIAL2_IDX, MATERIAL3_IDX, MATERIAL4_IDX, MATERIAL5_IDX,"
                + " MATERIAL6_IDX, MATERIAL7_IDX) OR MATERIAL1_IDX = ? AND RECIPE_TYPE NOT IN ('MASTERPIECE', 'GRADE')",
            item_idx, item_idx).Select(row => row.RECIPE_TYPE);

    public bool HasRecipeByMat1(string recipe_type, int mat1_idx, int tier)
        => Mat1Recipes.Contains(PairKey.N(recipe_type, mat1_idx, tier));
    public bool HasRecipeByItem(string recipe_type, int item_idx, int tier)
        => ItemRecipes.Contains(PairKey.N(recipe_type, item_idx, tier));

    // These methods find the recipes for several items with a single query. The keys of the results look like
    // "MASTERPIECE_501" or "TIER_5_1".

    public Dictionary<string, rk.Recipe> getMasterPieceRecipeCheck(IEnumerable<int> item_idx_list)
        => Check("MASTERPIECE", "MATERIAL1_IDX", item_idx_list, row => $"MASTERPIECE_{row.MATERIAL1_IDX}");
    public Dictionary<string, rk.Recipe> getTierRecipeCheck(IEnumerable<int> item_tier_grp_list)
        => Check("TIER", "ITEM_IDX", item_tier_grp_list, row => $"TIER_{row.ITEM_IDX}_{row.TIER}");
    public Dictionary<string, rk.Recipe> getFusionRecipeCheck(IEnumerable<int> item_idx_list)
        => Check("FUSION", "ITEM_IDX", item_idx_list, row => $"FUSION_{row.ITEM_IDX}_{row.TIER}");

    Dictionary<string, rk.Recipe> Check(string type, string column, IEnumerable<int> keys, Func<rk.Recipe, string> keyOf)
        => this.GetRowsIn($"RECIPE_TYPE = '{type}' AND {column}", keys).IndexBy(keyOf);
}
