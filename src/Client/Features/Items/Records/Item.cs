using Larkfield;

namespace rk;

// What type of item this is, such as a weapon or a pet, and its stats before any upgrades.
public partial class Item
{
    public bool IS_WEAPON => ItemProvider.IsWeapon(ITEM_TYPE);
    public bool IS_ARMOR => ItemProvider.IsArmor(ITEM_TYPE);
    public bool IS_ACCESSORY => ItemProvider.IsAccessory(ITEM_TYPE);
    public bool IS_EQUIP_ITEM => ITEM_TYPE is "WEAPON" or "BODY" or "LEG" or "HAND" || IsOfFamily("ACC_");
    public bool IS_SKIN => IsOfFamily("SKIN");
    public bool IS_PET => ITEM_TYPE == "PET";
    public Item NONE_DP => this;

    /// <summary>Whether the item is a skin, pet or ride. These are worn independently of the equipment sets.</summary>
    public bool IsCollection => IS_SKIN || ITEM_TYPE is "PET" or "RIDE";
    public bool IsStack => !string.IsNullOrEmpty(STACK_TYPE);

    public bool IsOfFamily(string typePrefix) => ITEM_TYPE?.StartsWith(typePrefix, StringComparison.Ordinal) == true;
    public bool HasSubType(string word) => ITEM_SUB_TYPE?.Contains(word, StringComparison.Ordinal) == true;
    public bool Fits(int heroIdx) => OWN_HERO_IDX == 0 || OWN_HERO_IDX == heroIdx;

    /// <summary>Whether the item belongs to this tab of the bag, or is a material for the items of the tab.</summary>
    public bool ServesTab(string tab) => TAB_TYPE == tab || HasSubType(tab);

    /// <summary>The tab of the bag that shows the item.</summary>
    public string TAB_TYPE
    {
        get
        {
            if (string.IsNullOrEmpty(tabtype))
                tabtype = TabOf(ITEM_TYPE ?? "");
            return tabtype;
        }
    }

    static string TabOf(string type) => type switch
    {
        "BODY" or "LEG" or "HAND" => "ARMOR",
        _ when type.Contains("ACC_", StringComparison.Ordinal) => "ACCESSORY",
        _ when type.Contains("SKIN", StringComparison.Ordinal) => "SKIN",
        _ when type.Contains("RUNE", StringComparison.Ordinal) => "RUNE",
        _ when type.Contains("CRYSTAL", StringComparison.Ordinal) => "CRYSTAL",
        "BOX" or "POTION" or "TELEPORT" or "MEGAPHONE" or "REBIRTH" => "MATERIAL",
        _ => type,
    };

    public string ITEM_CATEGORY2 => TAB_TYPE switch
    {
        "" or "RUNE" or "CRYSTAL" => TAB_TYPE,
        "MATERIAL" => ITEM_TYPE is "BOX" or "POTION" ? ITEM_TYPE : "MATERIAL",
        "SKIN" or "PET" or "RIDE" => "COLLECTION",
        _ => "EQUIP",
    };

    /// <summary>Copies the fields that are needed to show the item as a material in a recipe.</summary>
    public Item clone() => new()
    {
        ITEM_IDX = ITEM_IDX, ITEM_SPRITE = ITEM_SPRITE, ITEM_NAME = ITEM_NAME, ITEM_GRADE = ITEM_GRADE, ITEM_TYPE = ITEM_TYPE,
        STACK_CNT = STACK_CNT, STACK_TYPE = STACK_TYPE, ITEM_SUB_TYPE = ITEM_SUB_TYPE,
    };

    // --- The stats that the item gives, by itself and as part of a set

    internal static bool IsStat(int stat_idx) => stat_idx > 0 && MainDataProvider.getStatDefProvider()?.getInfo(stat_idx) != null;

    public List<ItemOption> ORIGINAL_OPTIONS
    {
        get
        {
            if (ori_options != null)
                return ori_options;
            ori_options = [];
            (int Stat, int Value)[] slots =
                [(ORI_OPT1_TYPE_IDX, ORI_OPT1_VALUE), (ORI_OPT2_TYPE_IDX, ORI_OPT2_VALUE), (ORI_OPT3_TYPE_IDX, ORI_OPT3_VALUE)];
            foreach (var slot in slots.Where(slot => IsStat(slot.Stat)))
                addOption(slot.Stat, slot.Value);
            return ori_options;
        }
    }

    public void addOption(int idx, int value) => (ori_options ??= []).Add(new()
    {
        ITEM_OPT_TYPE_IDX = idx, OPT_ORI_VALUE = value, OPT_VALUE = value, TYPE = "STATUS", SORT_TYPE = "MAIN",
    });

    /// <summary>The stats that the item gives in addition to its `ORIGINAL_OPTIONS`, or null if there are
    /// none.</summary>
    public List<ItemOption>? EXTRA_OPTIONS
    {
        get
        {
            if (extra_options != null || ITEM_OPTION_LIST == null)
                return extra_options;
            foreach (var option in ITEM_OPTION_LIST)
                (option.TYPE, option.SORT_TYPE, option.OPT_ORI_VALUE) = ("STATUS", "STATIC", option.OPT_VALUE);
            return extra_options = [.. ITEM_OPTION_LIST];
        }
    }

    /// <summary>The bonuses of the item's set, by the number of pieces worn. All items of the set share these objects,
    /// so don't modify them.</summary>
    public List<ItemSetEffect> SET_EFFECT_LIST => setEffectList ??= ITEM_SET_EFFECT_IDX < 1 ? []
        : [.. MainDataProvider.getItemSetEffectProvider()?.getItemSetEffectList(ITEM_SET_EFFECT_IDX) ?? []];

    /// <summary>The items that make up this item's set; null if it belongs to none.</summary>
    public List<ItemSetEffect>? SET_EFFECT_ITEM_LIST => setEffectItemList ??= ITEM_SET_EFFECT_IDX < 1 ? null
        : MainDataProvider.getItemProvider()?.getInfoBySetEffectIdx(ITEM_SET_EFFECT_IDX)
            .ConvertAll(piece => new ItemSetEffect(ITEM_SET_EFFECT_IDX, piece));
}
