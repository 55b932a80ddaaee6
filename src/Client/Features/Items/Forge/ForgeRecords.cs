using Larkfield;

namespace rk;

// Item properties for the forge. Its layouts display them, and the server checks the forge's requests with some of
// them.

public partial class Item
{
    /// <summary>The sub types of the materials for a fusion. Each has its own row of slots.</summary>
    public static readonly string[] FusionKinds = ["ANCIENT", "SEAL"];

    /// <summary>The item's kind as a fusion material, from `FusionKinds`. Empty for any other item.</summary>
    public string FusionKind => Array.Find(FusionKinds, HasSubType) ?? "";

    /// <summary>The item that this one becomes by a grade upgrade, alchemy or skin composing.</summary>
    public Item? NextGradeRow => MainDataProvider.getRecipeProvider()?.getRecipeByTypeMat1Tier("GRADE", ITEM_IDX, 0)?.RESULT_ITEM;

    /// <summary>The owned and needed numbers of a recipe's material, "3 / 5". Red while there are too few.</summary>
    public string NEEDED_DP => Shortage(MATERIAL_CNT_DP, IS_MATERIAL_ENOUGH);
    public string TIER_NEEDED_DP => Shortage(TIER_MATERIAL_CNT_DP, IS_TIER_MATERIAL_ENOUGH);

    static string Shortage(string counts, bool isEnough) => isEnough ? counts : $"[c][FF4747FF]{counts}[-][/c]";
}

public partial class Recipe
{
    public bool HasEnoughOf(Item material)
        => RECIPE_TYPE == "TIER" ? material.IS_TIER_MATERIAL_ENOUGH : material.IS_MATERIAL_ENOUGH;
}

public partial class UserItem
{
    /// <summary>The random options as text, one per line.</summary>
    public string RAND_OPTION_LINES => string.Join('\n', RAND_OPTIONS?.Select(option => option.ITEM?.CRYSTAL_OPTION) ?? []);

    public string SCORE_CHANGE_DP
        => $"{Texts.Number(ITEM_EQUIP_SCORE_BEFORE)}  →  {Texts.Number(ITEM_EQUIP_SCORE_SUM)}";

    /// <summary>Returns a copy of this item with its table row replaced by `row`. Returns the empty item if `row` is
    /// null.</summary>
    public UserItem As(Item? row)
    {
        if (row is not { ITEM_IDX: > 0 })
            return ItemDataManager.EMPTY;
        var copy = clone();
        (copy.ITEM_IDX, copy.ITEM_GRADE) = (row.ITEM_IDX, row.GRADE);
        return copy;
    }
}

public partial class InvenSlot
{
    /// <summary>Whether to dim the item because it can't be used at the forge.</summary>
    public bool IS_FORGE_DIMMED => !PopupManager.CheckAutoOpen() && !USER_ITEM.IS_AVAIL;
}

public partial class ItemOption
{
    public string FORGE_MARK => ForgeMarks.Of(IS_NEW, COMPARE_VALUE);
}

public partial class UserItemOpt
{
    public string FORGE_MARK => ForgeMarks.Of(IS_NEW, COMPARE_VALUE);
}

static class ForgeMarks
{
    /// <summary>Returns the text that the forge's result popup shows after one of an item's stats: "NEW", or the change
    /// of its value.</summary>
    public static string Of(bool isNew, int difference) => isNew ? "[E2B04AFF]NEW[-]"
        : difference > 0 ? $"[7CC36EFF]+{difference}[-]"
        : difference < 0 ? $"[D9614CFF]{difference}[-]"
        : "";
}
