using Larkfield;

namespace rk;

// Display properties of an item. Layouts refer to them by name.
public partial class Item
{
    const int LongestShortName = 6;

    static GlobalSettingStruct Settings => SettingProvider.GlobalSetting;

    // --- The item's type: its category, name and sprite

    public string ITEM_TYPE_DP => TAB_TYPE switch
    {
        _ when ItemProvider.IsEquip(ITEM_TYPE) => "EQUIP",
        "" or "CRYSTAL" or "RUNE" => TAB_TYPE,
        _ => "MATERIAL",
    };

    public string ITEM_TYPE_LT => ITEM_TYPE_INVEN_DP switch
    {
        "ARMOR" => Texts.Fill("방어구"),
        "WEAPON" => Texts.Fill("무기"),
        "ACCESSORY" => Texts.Fill("장신구"),
        "SKIN" => Texts.Fill("스킨"),
        "PET" => Texts.Fill("펫"),
        "RIDE" => Texts.Fill("탈것"),
        _ when TAB_TYPE == "CRYSTAL" => Texts.Fill("{0} 크리스탈", ITEM_GRADE_TEXT),
        _ when TAB_TYPE == "RUNE" => Texts.Fill("{0} 룬", ITEM_GRADE_TEXT),
        _ => "",
    };

    /// <summary>The kind of item, such as "ARMOR". The tabs of the forge's bag have the same names.</summary>
    public string ITEM_TYPE_INVEN_DP => IS_ARMOR ? "ARMOR" : IS_WEAPON ? "WEAPON" : IS_ACCESSORY ? "ACCESSORY" : IS_SKIN ? "SKIN"
        : ITEM_TYPE?.Contains("PET", StringComparison.OrdinalIgnoreCase) == true ? "PET"
        : ITEM_TYPE?.Contains("RIDE", StringComparison.OrdinalIgnoreCase) == true ? "RIDE"
        : ITEM_TYPE ?? "";

    public string ITEM_CATEGORY2_DP => Texts.Fill(HasSubType("ANCIENT") ? "고대" : HasSubType("SEAL") ? "봉인" : ITEM_CATEGORY2 switch
    {
        "RUNE" => "룬",
        "CRYSTAL" => "크리스탈",
        "BOX" => "박스",
        "POTION" => "물약",
        "MATERIAL" => "소모품",
        "COLLECTION" => "컬렉션",
        _ => "장착",
    });

    TypeInfo? TypeRow => MainDataProvider.getItemProvider()?.getItemTypeInfo(ITEM_TYPE_IDX)?.TYPE_INFO;
    public string ITEM_TYPE_NAME => TypeRow?.NAME ?? "";
    public string ITEM_TYPE_SPRITE => TypeRow?.SPRITE_NAME ?? "";

    // --- What layouts show for the item's grade

    bool HasGrade => !string.IsNullOrEmpty(ITEM_GRADE);

    public string DP_GRADE => ItemGrades.WordOf(ITEM_GRADE);
    public string ITEM_GRADE_TEXT => ItemGrades.NumberOf(ITEM_GRADE) > 0 ? Texts.Fill("{0} 등급", DP_GRADE) : DP_GRADE;
    public string GRADE_TYPE => HasGrade ? $"{DP_GRADE} {UI_TYPE}" : "";
    public string GRADE_TYPE_LT => HasGrade ? $"{DP_GRADE} {ITEM_TYPE_LT}" : "";
    public string KIND_DP => OWN_HERO_IDX == 0 ? GRADE_TYPE : $"{GRADE_TYPE} · {OWNER_HERO_NAME}";
    public string SLOT_CONDITION => ItemGrades.SocketOf(ITEM_GRADE);
    public string CRYSTAL_BG_SPRITE => UserItemOpt.FrameOf(SLOT_CONDITION);

    public string ITEM_NEXT_GRADE => !HasGrade ? ""
        : ItemGrades.NumberOf(ITEM_GRADE) is > 0 and var number && ItemGrades.CodeOf(number + 1) is not "" and var next ? next
        : Texts.Fill("MAX_GRADE");

    /// <summary>The sprite behind the icon, which shows the grade.</summary>
    public string GRADE_FRAME => ItemGrades.NumberOf(ITEM_GRADE) switch
    {
        1 => "Slot1",
        2 => "Slot2",
        3 => "Slot3",
        4 => "Slot4",
        5 => "Slot5",
        6 => "Slot6",
        _ => "SlotEmpty",
    };

    // --- The stat bonus of a crystal, rune or random option. Each of these is an item with a single `ItemOption`.

    ItemOption? FirstOption => ITEM_OPTION_LIST?.FirstOrDefault();

    public string CRYSTAL_OPTION => FirstOption?.OPT_NAME_VALUE_DP ?? "";
    public string CRYSTAL_OPTION_NAME => FirstOption?.OPT_NAME ?? "";
    public string CRYSTAL_OPTION_VALUE => FirstOption is { } option ? $"+{option.OPT_VALUE}" : "";
    public string RAND_OPTION_NAME => CRYSTAL_OPTION_NAME;
    public string RAND_OPTION_VALUE => FirstOption?.OPT_VALUE.ToString() ?? "";
    public string RAND_OPT_CNT_DP => Texts.Fill("랜덤옵션 {0}개 획득 가능", RAND_OPT_CNT);

    public string RAND_OPTION_ICON => RAND_OPTION_NAME switch
    {
        var name when name == L.T("물리 공격력") || name == L.T("마법 공격력") => "Icon_Stat_Att",
        var name when name == L.T("물리 방어력") || name == L.T("마법 방어력") => "Icon_Stat_Def",
        var name when name == L.T("생명력") => "Icon_Stat_HP",
        var name => name,
    };

    // --- Sprites and names

    public string RUNE_SPRITE => IsOfFamily("RUNE_") && FirstOption is { } option
        ? MainDataProvider.getStatDefProvider()?.getInfo(option.ITEM_OPT_TYPE_IDX)?.STAT_NAME ?? "" : "";

    public string ITEM_STAT_SPRITE => TAB_TYPE switch
    {
        "CRYSTAL" => $"UI_Icon_{ITEM_TYPE}",
        "RUNE" when ITEM_OPT_TYPE_LIST is [var stat, ..] && MainDataProvider.getGuidProvider()?.getInfo(stat) is { } name
            => $"RUNE_{name}",
        _ => "",
    };

    public string ELLIPSIS_ITEM_NAME => ellipsis_name != "" || ITEM_IDX == 0 || ITEM_NAME == null ? ellipsis_name
        : ellipsis_name = ITEM_NAME.Length > LongestShortName ? $"{ITEM_NAME[..LongestShortName]}..." : ITEM_NAME;

    public string OWNER_HERO_NAME
        => OWN_HERO_IDX == 0 ? "" : MainDataProvider.getHeroProvider()?.getInfo(OWN_HERO_IDX)?.HERO_NAME_S ?? "";
    public string EQUIP_SCORE_DP => EQUIP_SCORE == 0 ? "" : $"{EQUIP_SCORE}";
    public int MAX_LEVEL => Settings.ITEM_LEVELUP_MAX;

    public string ITEM_DESCRIPTION
        => (DESCRIPTION ?? "").Replace("\\n", "\n").Trim().Replace("{0}", $"{OPT_VALUE_LIST?.FirstOrDefault()}");

    // --- Costs and the market

    public string SELL_TITLE => MainDataProvider.getUserResourceTypeProvider()?.getInfo(SELL_COST_TYPE) is { } currency
        ? $"{Texts.Number(SELL_COST_VALUE)} {currency.RESOURCE_NAME}" : $"{SELL_COST_VALUE}";

    public string SPRITE_TAKE_OFF_COST_TYPE => CostUtil.getCostSprite(TAKE_OFF_COST_TYPE);

    public int COST_OPT_CHANGE => value != 0 ? value : value = (INVEN_TYPE switch
    {
        "INV" => Settings.INV_OPT_CHANGE_COST_VALUE,
        "COL" => Settings.COL_OPT_CHANGE_COST_VALUE,
        _ => null,
    })?.ElementAtOrDefault(GRADE) ?? 0;

    public string TRADE_YN_BASE => KEEP_TYPE == "ALL" ? "Y" : "N";
    public string SPRITE_TRADE_COST_TYPE => CostUtil.getCostSprite(TRADE_COST_TYPE);
    public string SPRITE_TRADE_COMMISION_TYPE => CostUtil.getCostSprite(TRADE_COMMISION_TYPE);
    public string? TRADE_COMMISION_TYPE => Settings.TRADE_COMMISION_COST_TYPE;
    public string TRADE_COST_VALUE_RANGE => $"{Texts.Number(TRADE_COST_MIN_VALUE)} ~ {Texts.Number(TRADE_COST_MAX_VALUE)}";
    public int TRADE_REGISTER_KEPP_TIME => Settings.TRADE_REGISTER_KEEP_TIME;
    public int TRADE_SELL_COMMISSION => Settings.TRADE_SELL_COMMISION;

    // --- The item as a material in a recipe

    int TierMaterialCount
        => MainDataManager.itemMgr?.getVipReduceItemValue("V_TIER_MATERIAL_REDUCE", REQ_MATERIAL_CNT) ?? REQ_MATERIAL_CNT;

    public int USER_MATERIAL_CNT => MainDataManager.itemMgr?.getUserItemCountByInvenType(ITEM_IDX, "") ?? 0;
    public string MATERIAL_CNT_DP => $"{USER_MATERIAL_CNT} / {REQ_MATERIAL_CNT}";
    public string TIER_MATERIAL_CNT_DP => $"{USER_MATERIAL_CNT} / {TierMaterialCount}";
    public string MATERIAL_CNT_DP2 => Texts.Fill("필요 갯수: {0}", REQ_MATERIAL_CNT);
    public bool IS_MATERIAL_ENOUGH => USER_MATERIAL_CNT >= REQ_MATERIAL_CNT;
    public bool IS_TIER_MATERIAL_ENOUGH => USER_MATERIAL_CNT >= TierMaterialCount;

    /// <summary>What the item can be used for as a material. Empty if nothing uses it up.</summary>
    public string MATERIAL_FOR_DP
    {
        get
        {
            string?[] recipes = [.. MainDataProvider.getRecipeProvider()?.GetTypesUsingUp(ITEM_IDX) ?? []];
            (string Name, bool IsServed)[] works =
            [
                ("레벨업", LEVELUP_MAT == "Y"), ("승급", UPGRADE_MAT == "Y"), ("강화", recipes.Contains("TIER")),
                ("계승", ITEM_IDX == Settings.TRANSMISSION_MATERIAL_IDX), ("명품화", recipes.Contains("MASTERPIECE")),
                ("융합", FUSION_MAT == "Y" || recipes.Contains("FUSION")), ("인장", recipes.Contains("UNIQ_PASSIVE")),
            ];
            var served = string.Join(", ", works.Where(work => work.IsServed).Select(work => Texts.Fill(work.Name)));
            return served == "" ? "" : Texts.Fill("{0}의 재료입니다.", served);
        }
    }

    public bool RECIPE_EXIST => MainDataProvider.getRecipeProvider()?.checkRecipeExist(ITEM_IDX) == true;

    // --- Where to get the item, and its use in boxes, as a gift, in the collection and in item sets

    public List<ListSource>? DROP_ROUTE_LIST
        => _drop_route_list ??= MainDataProvider.getListSourceProvider()?.getListBySeqs(ITEM_LISTSOURCE_LIST);
    public bool EXIST_DROP_ROUTE => DROP_ROUTE_LIST is { Count: > 0 };

    /// <summary>The items that a box can give to the main hero.</summary>
    public List<Item>? AVAIL_GACHA_LIST => MainDataProvider.getGachaProvider()?.getAvailItemListByGachaIdx(USE_IDX)
        .FindAll(content => content.Fits(MainDataManager.unitMgr?.MAIN_UNIT?.HERO_IDX ?? 0));

    public Item? AVAIL_GACHA_ITEM => MainDataProvider.getGachaProvider()?.getHeroAvailItemListByGachaIdx1(USE_IDX, 0);

    public bool HAVE_TRY_CNT_BUY_POTION
    {
        get
        {
            if (MainDataProvider.getProductProvider()?.getInfo(ITEM_IDX) is not { } product)
            {
                Log.Error("No Product Error");
                return false;
            }
            var used = MainDataManager.getTryCountDataManager()?.GetInfo(product.TRY_CNT_IDX)?.CNT ?? 0;
            return used < MainDataProvider.getTryCountProvider()?.getInfo(product.TRY_CNT_IDX)?.CNT;
        }
    }

    /// <summary>How many affinity points the player gets for giving this item to the selected NPC. Includes the bonus
    /// if the NPC likes the item.</summary>
    public int NPC_PT_WITHFAVER
        => MainDataProvider.getNpcProvider()?.SELECTED_NPC is { } npc && MainDataProvider.getCommunityProvider() is { } likes
            ? likes.GetGiftPoints(npc.NPC_IDX, this) : NPC_PT;

    public bool IS_COLLECTED_ITEM => MainDataManager.getCollectionDataManager()?.getCollectItemFlag(ITEM_IDX) == true;
    public string? SET_EFFECT_TITLE => SET_EFFECT_LIST.FindLast(step => step.IS_ACTIVE)?.INFO ?? L.T("세트 효과");

    public string MAX_BUILDUP_DP => Retired.Text();
    public string BUILD_UP_MATERIAL_CNT_DP => Retired.Text();
    public List<Item> RESULT_ITEM_LIST => Retired.Items();
    public List<Item> AVAIL_RECIPE_LIST => Retired.Items();
}
