using Larkfield;

namespace rk;

// Whether an item can be used in the current forge mode. Nothing is cached, because mode and target can change at any
// time. Sorting a bag reads `IS_AVAIL` of every item, so keep it fast.
public partial class UserItem
{
    static string Mode => MakeComposeParent.tabName;
    static UserItem Target => MakeComposeParent.mainTarget;

    bool IsMaterialRole => Target.ITEM_SEQ != 0 && Target.ITEM_SEQ != ITEM_SEQ && Target.MAIN_AVAIL;
    bool IsLocked => LOCKED_YN == "Y";
    bool IsFree => !IsLocked && !IN_EQUIP_SET;
    bool IsTopGrade => Row.GRADE >= Settings.SMELT_ITEM_MAX_GRADE;
    bool IsBelowTopLevel => LEVEL < Settings.ITEM_LEVELUP_MAX;
    bool IsPetOrRide => Row.ITEM_TYPE is "PET" or "RIDE";
    bool HasRandomOptions => RAND_OPTIONS is { Count: > 0 };
    bool HasTierRoom => TIER < MAX_TIER || MAX_TIER <= Settings.BASE_MAX_TIER_VALUE;
    bool HasFusionTier => Math.Min(TIER, MAX_TIER) >= Settings.ITEMFUSION_TIERUP_TERMS;
    int TierLimitOfGrade => Settings.TIER_UPGRADE_LIMIT?.ElementAtOrDefault(Row.GRADE) ?? 0;

    /// <summary>The number of materials and the price for a grade upgrade. 0 if the settings have no value for the
    /// grade.</summary>
    public int GradeUpMaterialCount => Settings.ITEM_GRADEUP_MAT_COUNT?.ElementAtOrDefault(Row.GRADE - 1) ?? 0;
    public int GradeUpCost => Settings.ITEM_GRADEUP_COST_VALUE?.ElementAtOrDefault(ITEM_GRADE - 1) ?? 0;

    public bool IS_AVAIL => ITEM_SEQ != 0 && (IsMaterialRole ? SUB_AVAIL : MAIN_AVAIL);

    public bool MAIN_AVAIL => Mode switch
    {
        "LEVELUP" => Row.AVAIL_LEVELUP != "N" && IsBelowTopLevel,
        "GRADE" => !IsTopGrade && Row.AVAIL_UPGRADE != "N" && !IsBelowTopLevel,
        "TIER" => Row.AVAIL_TIERUP != "N" && TIER_UP_RECIPE != null && HasTierRoom && TIER < TierLimitOfGrade,
        "TRANSMISSION" => Row.AVAIL_TIER_TRANSMISSION != "N" && HasTierRoom,
        "CHANGE" => Row.AVAIL_CHANGE_OPTION != "N" && HasRandomOptions && !IsLocked,
        "MASTERPIECE" => Row.IS_MASTERPIECE != "Y" && MASTER_RECIPE != null && ITEM_GRADE >= Settings.SMELT_ITEM_MAX_GRADE
            && !IsBelowTopLevel && TIER >= Settings.ITEM_MASTERPIECE_TIER,
        "COLLECTION" => !IsPetOrRide && !IsLocked && !IsTopGrade && Row.NextGradeRow != null,
        "RUNE" or "CRYSTAL" => Row.ITEM_CATEGORY2 == Mode && !IsTopGrade,
        "FUSION" => ITEM_GRADE >= Settings.SMELT_ITEM_MAX_GRADE && !IsBelowTopLevel && FUSION_LV < Settings.ITEMFUSION_MAX_LV
            && Row.AVAIL_FUSION != "N" && HasFusionTier && FUSION_RECIPE != null,
        _ => false,
    };

    public bool SUB_AVAIL => Mode switch
    {
        "LEVELUP" => Row.LEVELUP_MAT != "N" && IsFree,
        "GRADE" => !IsTopGrade && Row.UPGRADE_MAT != "N" && IsFree,
        "TRANSMISSION" => Row.AVAIL_TIER_TRANSMISSION != "N" && Target.MAX_TIER >= TIER && Target.TIER < TIER
            && ITEM_IDX == Target.ITEM_IDX && !IsLocked,
        "COLLECTION" => !IsPetOrRide && IsFree,
        "FUSION" => Row.FUSION_MAT != "N" && Target.Row.ITEM_TYPE == Row.ITEM_TYPE && IsFree,
        _ => MAIN_AVAIL,
    };

    // --- Whether the player has everything that the selected forge command needs, such as materials and money

    public bool IS_AVAIL_NOW => Mode switch
    {
        "GRADE" => IS_AVAIL_GRADE,
        "TIER" => IS_AVAIL_TIER,
        "MASTERPIECE" => IS_AVAIL_MASTERPIECE,
        "FUSION" => IS_AVAIL_FUSION,
        _ => false,
    };

    /// <summary>Whether the player can upgrade the item's grade now. The number of materials must be higher than
    /// `GradeUpMaterialCount`, because it includes the item itself.</summary>
    public bool IS_AVAIL_GRADE
        => MAIN_AVAIL && GradeUpCost != 0 && CostUtil.checkCost(Settings.ITEM_GRADEUP_COST_TYPE, GradeUpCost)
        && Manager?.getUserItemByTabAndSubType(TAB_TYPE)
            .Count(other => other.ITEM_GRADE == ITEM_GRADE && other.Row.UPGRADE_MAT == "Y") > GradeUpMaterialCount;

    /// <summary>Whether the player can raise the item's tier now. Side effect: writes the price after the VIP discount
    /// into the recipe, which other items use too.</summary>
    public bool IS_AVAIL_TIER
    {
        get
        {
            if (MAIN_AVAIL && TIER_UP_RECIPE is { } recipe)
                recipe.COST_VALUE = recipe.APPLY_VIP_TIER_COST_VALUE_DP;
            return CanFollow(TIER_UP_RECIPE);
        }
    }

    public bool IS_AVAIL_MASTERPIECE => CanFollow(MASTER_RECIPE);
    public bool IS_AVAIL_FUSION => CanFollow(FUSION_RECIPE);

    bool CanFollow(Recipe? recipe) => MAIN_AVAIL && recipe != null && Manager?.CheckRecipeAvail(recipe) == true;
}
