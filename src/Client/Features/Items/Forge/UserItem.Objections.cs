namespace rk;

// The reasons why the forge can't use an item, for each forge mode.
public partial class UserItem
{
    const string LockedMaterial = "잠금 상태의 아이템은 재료로 사용할 수 없습니다.";

    /// <summary>The reason why the forge rejects the item. Empty if it accepts the item.</summary>
    public string POPUP_MSG => ITEM_SEQ == 0 ? $"({Say("존재하지 않는 아이템입니다.")})" : Mode switch
    {
        "LEVELUP" => AgainstLevelUp(),
        "GRADE" => AgainstGrade(),
        "TIER" => AgainstTier(),
        "TRANSMISSION" => AgainstTransmission(),
        "CHANGE" => AgainstChange(),
        "MASTERPIECE" => AgainstMasterpiece(),
        "COLLECTION" => AgainstSkinCompose(),
        "RUNE" => AgainstAlchemy("이미 최고 등급의 룬입니다."),
        "CRYSTAL" => AgainstAlchemy("이미 최고 등급의 크리스탈입니다."),
        "FUSION" => IsMaterialRole ? AgainstFusionMaterial() : AgainstFusion(),
        _ => "",
    };

    public string IS_DIMMED_TITLE => Say(Mode switch
    {
        "LEVELUP" => "레벨업이 불가능한 장비입니다.",
        "GRADE" => "승급이 불가능한 장비입니다.",
        "TIER" => "강화가 불가능한 장비입니다.",
        "TRANSMISSION" => "계승이 불가능한 장비입니다.",
        "CHANGE" => "옵션 변경이 불가능한 장비입니다.",
        "MASTERPIECE" => "명품화가 불가능한 장비입니다.",
        "COLLECTION" => "스킨 합성이 불가능한 장비입니다.",
        "RUNE" => "룬 합성이 불가능한 장비입니다.",
        "CRYSTAL" => "크리스탈 합성이 불가능한 장비입니다.",
        _ => "",
    });

    static string Say(string message) => Texts.Fill(message);
    static string Say(string message, string detail, int number = 0) => $"{Say(message)}\n({Texts.Fill(detail, number)})";

    string AgainstUsingUp() => IsLocked ? Say(LockedMaterial) : IN_EQUIP_SET ? Say("장착된 아이템은 재료로 사용할 수 없습니다.") : "";

    string AgainstLevelUp()
        => IsMaterialRole ? Row.LEVELUP_MAT == "N" ? Say("레벨업 재료로 사용할 수 없는 장비 입니다.") : AgainstUsingUp()
        : Row.AVAIL_LEVELUP == "N" ? Say("레벨업이 불가능한 장비 입니다.")
        : !IsBelowTopLevel ? Say("더 이상 레벨업이 불가능한 장비 입니다.")
        : "";

    string AgainstGrade() => IsTopGrade ? Say("더 이상 승급할 수 없습니다.", "이미 최고 등급의 장비 입니다.")
        : IsMaterialRole ? Row.UPGRADE_MAT == "N" ? Say("승급 재료로 사용할 수 없는 장비 입니다.") : AgainstUsingUp()
        : Row.AVAIL_UPGRADE == "N" ? Say("승급할 수 없는 장비 입니다.")
        : IsBelowTopLevel ? Say("레벨이 부족합니다.", "{0} 레벨 장비만 승급이 가능합니다.", Settings.ITEM_LEVELUP_MAX)
        : "";

    string AgainstTier() => Row.AVAIL_TIERUP == "N" || TIER_UP_RECIPE == null ? Say("강화가 불가능한 장비입니다.")
        : !HasTierRoom ? Say("더 이상 강화를 할 수 없습니다.")
        : TIER >= TierLimitOfGrade ? Say("승급을 통해서 등급을 올려야 더 높은 강화가 가능합니다.")
        : "";

    string AgainstTransmission() => Row.AVAIL_TIER_TRANSMISSION == "N" ? Say("강화 계승이 불가능한 장비입니다.")
        : IsLocked ? Say(LockedMaterial)
        : !IsMaterialRole ? HasTierRoom ? "" : Say("이미 최대 강화에 도달한 장비입니다.")
        : Target.MAX_TIER < TIER ? Say("메인 장비의 최대 강화를 초과하는 강화 수치는 계승할 수 없습니다.")
        : Target.TIER >= TIER ? Say("메인 장비보다 강화 수치가 낮아 계승할 수 없습니다.")
        : Target.ITEM_IDX != ITEM_IDX ? Say("이름이 동일한 장비만 강화를 계승할 수 있습니다.")
        : "";

    string AgainstChange() => Row.AVAIL_CHANGE_OPTION == "N"
        ? Texts.Fill("{0}은 옵션변경이 불가능한 장비 입니다.", Row.ITEM_NAME)
        : IsLocked ? Say("잠금 상태의 아이템은 옵션 변경할 수 없습니다.")
        : !HasRandomOptions ? Say("변경할 수 있는 랜덤 옵션이 없습니다.")
        : "";

    string AgainstMasterpiece() => Row.IS_MASTERPIECE == "Y" ? Say("이미 [명품]장비 입니다.")
        : MASTER_RECIPE == null ? Say("명품화가 불가능한 장비 입니다.")
        : ITEM_GRADE < Settings.SMELT_ITEM_MAX_GRADE ? Say("신화 등급만 명품화를 할 수 있습니다.")
        : IsBelowTopLevel ? Say("장비 레벨이 낮습니다.", "{0}레벨 장비만 명품화가 가능합니다.", Settings.ITEM_LEVELUP_MAX)
        : TIER < Settings.ITEM_MASTERPIECE_TIER ? Say("강화가 부족합니다.", "+{0} 이상 강화된 장비만 명품화가 가능합니다.",
            Settings.ITEM_MASTERPIECE_TIER)
        : "";

    string AgainstSkinCompose() => IsPetOrRide ? Say("펫, 탈것은 합성이 불가능합니다.")
        : IsLocked ? Say("잠금 상태의 스킨은 합성할 수 없습니다.")
        : IsTopGrade ? Say("신화 등급 스킨은 합성할 수 없습니다.")
        : IsMaterialRole && IN_EQUIP_SET ? Say("장착된 스킨은 재료로 사용할 수 없습니다.")
        : !IsMaterialRole && Row.NextGradeRow == null ? Say("더 이상 합성할 수 없습니다.")
        : "";

    string AgainstAlchemy(string topGradeDetail) => Row.ITEM_CATEGORY2 != Mode
        ? Texts.Fill("[{0}]은 [{0}]탭에서만 합성할 수 있습니다.", Row.ITEM_CATEGORY2_DP)
        : IsTopGrade ? Say("더 이상 합성할 수 없습니다.", topGradeDetail)
        : "";

    string AgainstFusion() => ITEM_GRADE < Settings.SMELT_ITEM_MAX_GRADE ? Say("신화 등급만 융합을 할 수 있습니다.")
        : FUSION_LV >= Settings.ITEMFUSION_MAX_LV ? Say("더 이상 융합할 수 없습니다.", "다음 단계 융합이 업데이트 예정입니다.")
        : FUSION_RECIPE == null ? Say("융합할 수 없는 장비 입니다.")
        : IsBelowTopLevel ? Say("장비 레벨이 낮습니다.", "{0}레벨 장비만 융합이 가능합니다.", Settings.ITEM_LEVELUP_MAX)
        : !HasFusionTier ? Say("강화가 부족합니다.", "+{0}이상 강화된 장비만 융합이 가능합니다.", Settings.ITEMFUSION_TIERUP_TERMS)
        : Row.AVAIL_FUSION == "N" ? Say("융합이 불가능한 장비 입니다.")
        : "";

    string AgainstFusionMaterial() => Row.FUSION_MAT == "N" ? Say("융합 재료로 사용할 수 없는 장비입니다.")
        : !IsFree ? AgainstUsingUp()
        : Target.Row.ITEM_TYPE != Row.ITEM_TYPE ? Say("장착된 아이템과 같은 부위만 재료로 사용할 수 있습니다.")
        : "";
}
