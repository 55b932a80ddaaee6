using Larkfield;

namespace rk;

// Display properties of an owned item. Layouts reference them by name.
public partial class UserItem
{
    const int NoCollectionPart = 100;

    static UnitDataManager? Heroes => MainDataManager.unitMgr;

    // --- Wearer and equipment set

    public bool IN_EQUIP_SET => Heroes?.IsInUnitEquipSet(ITEM_SEQ) == true;
    public List<int>? SETTING_IDX_LIST => Heroes?.getSettingIdxByItemSeq(ITEM_SEQ);

    /// <summary>Whether the main hero wears this rune.</summary>
    public bool IS_EQUIPPED => INVEN_TYPE == ItemDataManager.InUseBag && OWNER_UNIT_SEQ == Heroes?.MAIN_UNIT?.UNIT_SEQ;

    public string SETTING_IDX_DP
        => BySetting(Heroes?.MAIN_UNIT?.EQUIP_SETTING_IDX ?? 0, "NOT_EQUIPPED", "SETTING_IDX", "NOT_SETTING_IDX");
    public string SETTING_IDX_DP2 => BySetting(ItemDataManager.ViewedSetting, "NOT_EQUIPPED", "SETTING_IDX", "NOT_SETTING_IDX");
    public string SETTING_TYPE => BySetting(ItemDataManager.ViewedSetting, "NONE", "NOW_EQUIPED", "OTHER_EQUIPED");

    public string WORN_SPRITE => SETTING_TYPE == "OTHER_EQUIPED" ? "ItemWornElsewhere" : "ItemWorn";

    string BySetting(int setting, string inNone, string inThis, string inOther)
        => SETTING_IDX_LIST is not { Count: > 0 } settings ? inNone
        : settings.Contains(setting) || settings.Contains(ItemDataManager.CollectionSetting) ? inThis : inOther;

    public bool IS_SKIN => Row.IS_SKIN;
    public bool IS_PET => Row.IS_PET;
    public int PART_IDX => CollectionPartOf(Row.ITEM_TYPE);

    public static int CollectionPartOf(string? itemType) => itemType switch
    {
        "SKIN_WEAPON" => 101,
        "SKIN_BODY" => 102,
        "SKIN_HEAD" => 103,
        "SKIN_FACE" => 104,
        "SKIN_BACK" => 105,
        "PET" => UnitDataManager.PET_PART,
        "RIDE" => UnitDataManager.RIDE_PART,
        _ => NoCollectionPart,
    };

    /// <summary>"Y" if the hero hides the item worn at this body part, or wears nothing there.</summary>
    public string? HIDE_YN_DP => EntryOn(null)?.HIDE_YN ?? "Y";
    public string getHideYN(UnitInfo? unitInfo) => EntryOn(unitInfo)?.HIDE_YN ?? "N";

    UnitEquipSet? EntryOn(UnitInfo? hero)
    {
        if ((hero ?? Heroes?.MAIN_UNIT) is not { } wearer)
            return null;
        var entry = PART_IDX > NoCollectionPart
            ? Heroes?.getUnitEquipItem(ItemDataManager.CollectionSetting, PART_IDX, $"COL_{wearer.HERO_IDX}")
            : Heroes?.getUnitEquipItem(wearer.EQUIP_SETTING_IDX, PART_IDX, $"{wearer.HERO_IDX}");
        return entry is { ITEM_SEQ: > 0 } ? entry : null;
    }

    // --- Count, level and tier

    public string ITEM_CNT_DP => SlotTexts.Count(ITEM_CNT);
    public string TIER_DP => Row.AVAIL_TIERUP == "N" || TIER <= Settings.BASE_TIER_VALUE ? "" : SlotTexts.Of("+{0}", TIER);
    public string TIER_WITH_ZERO => TIER < 1 ? $"{TIER}" : Texts.Fill("+{0}", TIER);
    public string TIER_DP2 => ITEM_IDX == 0 ? "" : Texts.Fill("{0} {1} 강화", Row.DP_GRADE, TIER);
    public string DP_MAX_TIERUP => TIER == MAX_TIER && TIER == Settings.BASE_MAX_TIER_VALUE ? "- / -" : $"{TIER} / {MAX_TIER}";
    public string DP_MAX_TIERUP_ONLY => $"/ {MAX_TIER}";
    public string LEVEL_DP2 => $"[7DCEF8FF]Lv. {LEVEL}[-]/{Settings.ITEM_LEVELUP_MAX}";
    public string DP_FUSION_LV => ItemProvider.GetRomanNumber(FUSION_LV);
    public bool IS_FUSION_ITEM => Row.AVAIL_FUSION == "Y" && FUSION_LV > 0;

    public string DP_LEVEL => Row.AVAIL_LEVELUP == "N"
        ? Row.HasSubType("ANCIENT") ? Texts.Fill("고대") : Row.HasSubType("SEAL") ? Texts.Fill("봉인") : ""
        : FUSION_LV < 1 ? SlotTexts.Of("Lv. {0}", LEVEL) : SlotTexts.Fusion(FUSION_LV);

    /// <summary>The item's level as shown on its icon. Empty for gear that has never been levelled up.</summary>
    public string SLOT_LEVEL_DP => LEVEL <= Settings.BASE_LEVEL_VALUE && FUSION_LV < 1 ? "" : DP_LEVEL;

    /// <summary>Whether the main hero can wear this gear and it is better than what the hero wears now.</summary>
    public bool IS_UPGRADE => Row.IS_EQUIP_ITEM && FitsMainHero && EQUIP_SCORE_GAP > 0;

    bool FitsMainHero => Row.Fits(Heroes?.MAIN_UNIT?.HERO_IDX ?? 0);

    public string DP_LEVEL_COLOR
        => Row.HasSubType("ANCIENT") ? "ANCIENT" : Row.HasSubType("SEAL") ? "SEAL" : FUSION_LV < 1 ? "NORMAL" : "FUSION";

    // --- Item details

    /// <summary>The action of the main button in the item's details: "WEAR" or "USE". Empty for materials and for items
    /// of other heroes.</summary>
    public string MAIN_ACTION => Row.AVAIL_EQUIP == "Y" ? FitsMainHero ? "WEAR" : ""
        : string.IsNullOrEmpty(Row.USE_TYPE) ? "" : "USE";

    /// <summary>The level and upgrades of gear, or the count of a stack, as text.</summary>
    public string STATE_DP => IsStack
        ? Texts.Fill("보유 {0:#,0}개", ITEM_SEQ != 0 ? ITEM_CNT : MainDataManager.itemMgr?.getUserItemCountByInvenType(ITEM_IDX, ""))
        : Row.AVAIL_TIERUP == "Y" && MAX_TIER > 0 ? Texts.Fill("{0} · 강화 {1}", DP_LEVEL, DP_MAX_TIERUP) + TIER_CLASS_DP
        : "";

    // The upgrade class (A or S) of the item, as the forge names it.
    string TIER_CLASS_DP => MAX_TIER switch
    {
        ForgeWarnings.ClassA => Texts.Fill(" · 강화등급 A"),
        ForgeWarnings.ClassS => Texts.Fill(" · 강화등급 S"),
        _ => "",
    };

    /// <summary>The item's score and, if the main hero can wear it and doesn't, the difference to the worn item's
    /// score.</summary>
    public string SCORE_DP => ITEM_EQUIP_SCORE_SUM == 0 ? "" : Texts.Number(ITEM_EQUIP_SCORE_SUM)
        + (Row.ITEM_CATEGORY2 is not ("EQUIP" or "COLLECTION") || !FitsMainHero || EQUIP_SCORE_GAP == 0 ? ""
            : EQUIP_SCORE_GAP > 0 ? $"  [c][7CC36E]▲ {Texts.Number(EQUIP_SCORE_GAP)}[-][/c]"
            : $"  [c][D9614C]▼ {Texts.Number(-EQUIP_SCORE_GAP)}[-][/c]");

    /// <summary>The reason why the item has no main action; empty if it has one.</summary>
    public string NO_ACTION_DP => MAIN_ACTION != "" ? ""
        : Row.AVAIL_EQUIP == "Y" ? Texts.Fill("{0}만 장착할 수 있습니다.", Row.OWNER_HERO_NAME)
        : Row.MATERIAL_FOR_DP is { Length: > 0 } works ? works : Texts.Fill("가지고 있으면 필요할 때 쓰입니다.");

    public string LOCK_ACTION_DP => Texts.Fill(LOCKED_YN == "Y" ? "잠금 해제" : "잠금");
    public string HIDE_ACTION_DP => Texts.Fill(HIDE_YN_DP == "Y" ? "보이기" : "숨기기");

    /// <summary>Returns this item itself, so that a nested part of a layout can be bound to it.</summary>
    public UserItem NONE_DP => this;

    public bool HAS_SET => SET_EFFECT_OPTIONS.Count > 0;
    public bool HAS_RAND_OPTIONS => RAND_OPTIONS is { Count: > 0 };
    public bool HAS_SOCKETS => CRYSTAL_LIST is { Count: > 0 };

    // --- The market and the costume shop

    public string TRADE_YN => MAX_TIER > Settings.ITEM_TRADE_AVAIL_MAX_TIER ? "N" : Row.TRADE_YN_BASE;
    public string TRADE_YN_DP => Texts.Fill(TRADE_YN == "Y" ? "거래 가능" : "거래 불가");
    public bool IS_SELECTED_TRADE_REGISTER_ITEM => Manager?.SELECTED_TRADE_REGISTER_ITEM == this;
    public string SELLER_USER_NAME
        => Manager?.SearchTradeList?.Find(trade => trade.TRADE_ITEM_IDX == ITEM_IDX)?.SELLER_USER_NAME ?? "";
    public bool EQUIPED_IN_STYLE_SHOP => Manager?.EQUIP_LIST_IN_STYLE_SHOP.Exists(worn => worn.ITEM_IDX == ITEM_IDX) == true;

    // --- Selections

    /// <summary>How many of this item are selected as materials in the forge. `LEFT_CNT` is how many aren't.</summary>
    public int TMP_INVEN_CNT => MakeComposeParent.getCnt(STACK_TYPE ?? "", SAVE_KEY);
    public int LEFT_CNT => TOTAL_CNT - TMP_INVEN_CNT;
    public bool IS_SELECTED_ITEM => Row.ITEM_IDX != 0 && TMP_INVEN_CNT > 0;
    public string IS_CRYSTAL_SELECTED => PARENT_SEQ == 0 && ITEM_IDX > 0 ? "Y" : "N";

    public string IS_SELECTED
    {
        get
        {
            Log.Error("not used in 대장간/연금술");
            return ITEM_SEQ != 0 && Manager?.isSelectedItem(this) == true ? "Y" : "N";
        }
    }

    public int SELECTED_ITEM_COUNT
    {
        get
        {
            Log.Error("no more use in 대장간/연금술");
            return Manager?.getSelectedItemListCnt() ?? 0;
        }
    }

    // --- Unused, but layouts can name these properties

    public string LEVEL_DP_WITH_LV => "";
    public string ORDER_NORMAL => "";
    public string ORDER_SMELT => "";
    public string EQUIP_SCORE_DP => "NOT USE";
    public string ITEM_NAME_WITH_BUILDUP => Retired.Text();
    public string ITEM_NAME_WITH_BUILDUP2 => Retired.Text();
    public string BUILDUP_AVAIL_TEXT_LONG => Retired.Text();
    public string ENHANCE_BUILD_UP_TEXT => Retired.Text();
    public string ENHANCE_COUNT => Retired.Text();
    public string SELECTED_ITEM_COUNT_DP => Retired.Text();
    public string IS_ENHANCE => Retired.Text();
    public string DP_BUILDUP => Retired.Text();
    public string DP_BUILDUP2 => Retired.Text();
    public string DP_BUILDUP3 => Retired.Text();
    public string DP_MAX_BUILDUP => Retired.Text();
    public float BUILDUP_SLIDER_VALUE => Retired.Zero();
}
