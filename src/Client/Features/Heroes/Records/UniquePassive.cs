using Larkfield;

namespace rk;

// Display properties of a unique passive (a "seal" in the game): its level for the main hero, and the cost of the next
// level.
public partial class UniquePassive
{
    const int HighestLevel = 3;

    int OwnedLevel => UNIT_PASSIVE.LEVEL;

    /// <summary>The main hero's record of this passive skill, or an empty one at level 0 if he doesn't own the
    /// skill.</summary>
    public UnitUniqPassive UNIT_PASSIVE => MainDataManager.unitMgr?.getUnitUniqPassive(UNIQ_PASSIVE_IDX)
        ?? new() { UNIQ_PASSIVE_IDX = UNIQ_PASSIVE_IDX };

    public Buff? BUFF => MainDataProvider.getBuffProvider()?.getInfo(BUFF_IDX);
    public UniquePassive? LEVEL_UNIQ_PASSIVE => RowAt(Math.Max(1, OwnedLevel));
    public Buff? LEVEL_BUFF => LEVEL_UNIQ_PASSIVE?.BUFF;

    public string CURRENT_LEVEL_INFO
        => OwnedLevel == 0 ? L.T("아직 제작되지 않은 인장입니다.") : LEVEL_BUFF?.BUFF_DESCRIPTION ?? "";
    public string NEXT_LEVEL_INFO => RowAt(OwnedLevel + 1)?.BUFF?.BUFF_DESCRIPTION ?? "";

    UniquePassive? RowAt(int level) => MainDataProvider.getUniqPassiveProvider()?.getUnitPassive(UNIQ_PASSIVE_IDX, level);

    // --- The recipe for the next level

    Recipe? FindRecipe() => MainDataProvider.getRecipeProvider()?.getRecipeByUniqPassive(UNIQ_PASSIVE_IDX, OwnedLevel + 1);

    public bool HAS_NEXT_PASSIVE => FindRecipe() is { RECIPE_TYPE: not null };
    public Recipe RECIPE => FindRecipe() ?? RecipeProvider.EMPTY;

    public List<UniquePassiveMaterial> MATERIAL_LIST
    {
        get
        {
            var level = OwnedLevel + 1;
            if (level == list_lv)
                return mat_list;
            list_lv = level;
            return mat_list = [.. (FindRecipe()?.Materials() ?? [])
                .Select(material => new UniquePassiveMaterial(UNIQ_PASSIVE_IDX, material.ItemIdx, material.Count))];
        }
    }

    public UniquePassiveMaterial MATERIAL1 => Material(recipe => (recipe.MATERIAL1_IDX, recipe.MATERIAL1_CNT));
    public UniquePassiveMaterial MATERIAL2 => Material(recipe => (recipe.MATERIAL2_IDX, recipe.MATERIAL2_CNT));
    public UniquePassiveMaterial MATERIAL3 => Material(recipe => (recipe.MATERIAL3_IDX, recipe.MATERIAL3_CNT));
    public UniquePassiveMaterial MATERIAL4 => Material(recipe => (recipe.MATERIAL4_IDX, recipe.MATERIAL4_CNT));
    public UniquePassiveMaterial MATERIAL5 => Material(recipe => (recipe.MATERIAL5_IDX, recipe.MATERIAL5_CNT));
    public UniquePassiveMaterial MATERIAL6 => Material(recipe => (recipe.MATERIAL6_IDX, recipe.MATERIAL6_CNT));

    UniquePassiveMaterial Material(Func<Recipe, (int ItemIdx, int Count)> read)
        => FindRecipe() is { } recipe && read(recipe) is { ItemIdx: > 0 } material
            ? new(UNIQ_PASSIVE_IDX, material.ItemIdx, material.Count) : UniquePassiveMaterial.EMPTY;

    public bool IS_MAKABLE => MATERIAL_LIST is { Count: > 0 } needed && needed.TrueForAll(material => material.IS_MAKABLE);

    // --- Properties for the list of seals

    public string MAKE_TEXT => L.T(OwnedLevel switch { HighestLevel => "최대 단계", 0 => "제작", _ => "강화" });
    public string NAME_LV => $"{PASSIVE_NAME} Lv.{LEVEL}";

    /// <summary>The sort key for the list: the equipped seal comes first, then higher levels before lower
    /// ones.</summary>
    public string LIST_KEY => $"{(UNIT_PASSIVE.EQUIPED == "Y" ? "00" : "10")}_{99 - OwnedLevel:00}_{UNIQ_PASSIVE_IDX}";

    public UniquePassive clone() => new()
    {
        UNIQ_PASSIVE_IDX = UNIQ_PASSIVE_IDX, PASSIVE_NAME = PASSIVE_NAME, LEVEL = LEVEL, BUFF_IDX = BUFF_IDX, LOCATION = LOCATION,
    };
}
