using Larkfield;

namespace rk;

// An item that the player owns. Many of its properties are calculated only once, because a changed item arrives from
// the server as a new record.
public partial class UserItem : IComparable, IComparable<UserItem>
{
    static ItemDataManager? Manager => MainDataManager.itemMgr;
    static GlobalSettingStruct Settings => SettingProvider.GlobalSetting;

    /// <summary>The item's table row. Cached once it has been found.</summary>
    public Item? ITEM
    {
        get => item is { ITEM_IDX: > 0 } || ITEM_IDX <= 0 ? item : item = MainDataProvider.getItemProvider()?.getInfo(ITEM_IDX);
        set => item = value;
    }

    /// <summary>Like `ITEM`, but returns an empty row if the tables don't contain the item.</summary>
    public Item Row => ITEM ?? ItemProvider.EMPTY;

    /// <summary>The bag slot from which the player has last opened this item's details.</summary>
    public InvenSlot RELATED_INV_SLOT { get => inv_slot ?? ItemDataManager.EMPTY_INV; set => inv_slot = value; }

    /// <summary>Returns a copy for before/after comparisons. Copies are never stored in the item manager.</summary>
    public UserItem clone() => new()
    {
        ITEM_SEQ = ITEM_SEQ, USER_SEQ = USER_SEQ, ITEM_IDX = ITEM_IDX, ITEM_TYPE_IDX = ITEM_TYPE_IDX, ITEM_GRADE = ITEM_GRADE,
        ITEM_CNT = ITEM_CNT, OWNER_UNIT_SEQ = OWNER_UNIT_SEQ, PARENT_SEQ = PARENT_SEQ, LEVEL = LEVEL, LEVEL_EXP = LEVEL_EXP,
        TIER = TIER, MAX_TIER = MAX_TIER, LOCKED_YN = LOCKED_YN, ITEM_EQUIP_SCORE = ITEM_EQUIP_SCORE, USED_YN = USED_YN,
        C_AT = C_AT, CREATE_TYPE = CREATE_TYPE, CREATE_KEY = CREATE_KEY, DELETED = DELETED, INVEN_TYPE = INVEN_TYPE,
        STACK_TYPE = STACK_TYPE, STATUS_AT = STATUS_AT, BOUNDED = BOUNDED, LAST_AT = LAST_AT, FUSION_LV = FUSION_LV,
        IS_NEW = IS_NEW, TIER_UP_RECIPE = TIER_UP_RECIPE, MASTER_RECIPE = MASTER_RECIPE, FUSION_RECIPE = FUSION_RECIPE,
    };

    // --- How items form stacks, and where the bag shows them

    public bool IsStack => STACK_TYPE is "STACK_NORMAL" or "STACK_COUNT";

    /// <summary>Identifies the item when the player selects items to sell or to use up: `ITEM_IDX` for stacks,
    /// otherwise `ITEM_SEQ`.</summary>
    public long SAVE_KEY => key != 0 ? key : key = Row.IsStack ? ITEM_IDX : ITEM_SEQ;
    public long STACK_TYPE_FOR_NEW_CHECK => IsStack ? ITEM_IDX : ITEM_SEQ;
    public int INVEN_CNT => TOTAL_CNT;

    public int TOTAL_CNT => STACK_TYPE switch
    {
        "STACK_NORMAL" => ITEM_CNT,
        "STACK_COUNT" => Manager?.getUserItemCountByInvenType(ITEM_IDX, "") ?? 0,
        _ => 1,
    };

    /// <summary>The key of the bag slot for this item. Items with the same key share a slot.</summary>
    public string INVEN_KEY
    {
        get
        {
            var slotKey = string.IsNullOrEmpty(STACK_TYPE) ? $"{ITEM_GRADE}_{ITEM_IDX}_{ITEM_SEQ}"
                : $"{ITEM_GRADE}_{ITEM_IDX}_{STACK_TYPE}";
            return CREATE_TYPE?.StartsWith("TUTORIAL_", StringComparison.Ordinal) == true
                ? $"0_{slotKey}_{CREATE_TYPE}" : slotKey;
        }
    }

    public string TAB_TYPE => _tab_type != "" ? _tab_type : _tab_type = Row.TAB_TYPE;
    public void setTabType() => _ = TAB_TYPE;
    public bool ContainsTab(IEnumerable<string> names) => names.Any(name => name.Contains(TAB_TYPE, StringComparison.Ordinal));

    // --- Sockets and random options

    /// <summary>Stores the crystal sockets and random bonuses of another player's item in the item itself, because
    /// `Manager` only knows those of the player's own items.</summary>
    public void setOtherInfo(List<UserItemOpt>? item_opt_list, List<UserItemOpt>? rand_opt_list)
        => (other_item_opt_list, other_rand_opt_list) = (item_opt_list, rand_opt_list);

    public List<UserItemOpt> OTHER_CRYSTAL_LIST => other_item_opt_list ?? [];
    public List<UserItemOpt> OTHER_RAND_OPT => other_rand_opt_list ?? [];
    public bool HAS_OTHER_CRYSTALS => OTHER_CRYSTAL_LIST.Count > 0;
    public bool HAS_OTHER_RAND_OPT => OTHER_RAND_OPT.Count > 0;

    public List<UserItemOpt>? RAND_OPTIONS => rand_options ??= NewFirst(Manager?.getItemRandomOptionList(ITEM_SEQ));
    public void ResetRandOption() => rand_options = null;

    /// <summary>The item's sockets; null if it has none.</summary>
    public List<UserItemOpt>? CRYSTAL_LIST => NewFirst(Manager?.getItemOptionList(ITEM_SEQ));
    public bool ATTACHED_CRYSTAL_EXIST => CRYSTAL_LIST?.Exists(socket => socket.OPT_ITEM_SEQ > 0) == true;
    public bool AVAIL_ATTACH_CRYSTAL => CRYSTAL_LIST?.Exists(socket => socket.OPT_ITEM_SEQ == 0) == true;
    public int MATERIA_ATTACH_COUNT => Manager?.getMateriaListOnPage(this).Count ?? 0;

    static List<UserItemOpt>? NewFirst(List<UserItemOpt>? options)
        => options is { Count: > 1 } ? [.. options.OrderByDescending(option => option.IS_NEW)] : options;

    // --- Stats, including the bonuses from level, tier and fusion

    public List<ItemOption> ORIGINAL_OPTIONS
    {
        get
        {
            if (ori_options != null)
                return ori_options;
            var (row, options) = (Row, ori_options = []);
            if (Item.IsStat(row.ORI_OPT1_TYPE_IDX))
                addOption(ref options, "MAIN", row.ORI_OPT1_TYPE_IDX, row.ORI_OPT1_VALUE, false);
            if (Item.IsStat(row.ORI_OPT2_TYPE_IDX))
                addOption(ref options, "MAIN", row.ORI_OPT2_TYPE_IDX, row.ORI_OPT2_VALUE, false);
            if (Item.IsStat(row.ORI_OPT3_TYPE_IDX) && ItemProvider.GetItemFinalStat2(this, row.ORI_OPT3_VALUE) > 0)
                addOption(ref options, "MAIN", row.ORI_OPT3_TYPE_IDX, row.ORI_OPT3_VALUE, true);
            return options;
        }
    }

    public List<ItemOption> EXTRA_OPTIONS
    {
        get
        {
            if (extra_options != null)
                return extra_options;
            var options = extra_options = [];
            foreach (var option in Row.ITEM_OPTION_LIST ?? [])
                addOption(ref options, "STATIC", option.ITEM_OPT_TYPE_IDX, option.OPT_VALUE, false);
            return options;
        }
    }

    public List<ItemOption> ALL_OPTIONS => all_options ??= [.. ORIGINAL_OPTIONS, .. EXTRA_OPTIONS];
    public List<ItemOption> ORIGINAL_EXTRA_OPTIONS => ori_extra_options ??= [.. ALL_OPTIONS];
    public ItemOption? ORIGINAL_OPTION_1 => ORIGINAL_OPTIONS.ElementAtOrDefault(0);
    public ItemOption? ORIGINAL_OPTION_2 => ORIGINAL_OPTIONS.ElementAtOrDefault(1);
    public ItemOption? ORIGINAL_OPTION_3 => ORIGINAL_OPTIONS.ElementAtOrDefault(2);
    public List<ItemSetEffect> SET_EFFECT_OPTIONS => Row.SET_EFFECT_LIST;
    public void clearOriOptions() => ori_options = null;

    public void addOption(ref List<ItemOption> options, string sortType, int idx, int value, bool isFusion)
    {
        var option = new ItemOption
        {
            ITEM_OPT_TYPE_IDX = idx, OPT_ORI_VALUE = value, TYPE = "STATUS", SORT_TYPE = sortType,
            TIER = TIER, LEVEL = LEVEL, FUSION = FUSION_LV, FUSION2 = FUSION_LV, ITEM_CATEGORY = TAB_TYPE,
        };
        option.OPT_VALUE = value + (isFusion ? option.FUSION_STAT2
            : options == ori_options ? option.LEVELUP_STAT + option.TIERUP_STAT + option.FUSION_STAT
            : option.TIERUP_STAT);
        options.Add(option);
    }

    // --- The item's score: how much it adds to the hero's battle power

    /// <summary>The item's score, including the scores of its crystals and random options.</summary>
    public int ITEM_EQUIP_SCORE_SUM => Manager?.GetEquipScore(ITEM_SEQ, ITEM_EQUIP_SCORE) ?? ITEM_EQUIP_SCORE;

    /// <summary>This item's score minus the score of the item of the same type that the main hero wears.</summary>
    public int EQUIP_SCORE_GAP
        => ITEM_EQUIP_SCORE_SUM - (Manager?.getEquipedItemByItemType(ITEM_TYPE_IDX,
            Row.INVEN_TYPE == "COL")?.ITEM_EQUIP_SCORE_SUM ?? 0);

    public string IS_BETTER => EQUIP_SCORE_GAP > 0 ? "Y" : "N";
    public int ITEM_EQUIP_SCORE_COMPARE => Math.Sign(ITEM_EQUIP_SCORE_SUM - ITEM_EQUIP_SCORE_BEFORE);
    public int ITEM_EQUIP_SCORE_DIFF => Math.Abs(ITEM_EQUIP_SCORE_SUM - ITEM_EQUIP_SCORE_BEFORE);

    // --- Experience

    /// <summary>The key for the item's experience steps in the table LEVEL_EXP.</summary>
    public string LevelKey => $"LEVELUP_{Row.ITEM_TYPE}_{Row.ITEM_GRADE}";

    public LevelExp? LEVELUP_PROV
    {
        get => prov ??= Row.ITEM_IDX == 0 ? null : MainDataProvider.getLevelExpProvider()?.getInfoByKeyLv(LevelKey, LEVEL);
        set => prov = value;
    }

    /// <summary>The experience that the item gives when it is used up to level another item.</summary>
    public int ACCUMULATED_EXP
        => _accumulated_exp != 0 ? _accumulated_exp : _accumulated_exp = Formulas.Value(Settings.ITEM_LEVELUP_EXP_EQ,
        ("BASE", Row.LEVEL_EXP),
        ("FUNDED", (MainDataProvider.getLevelExpProvider()?.getAccInfoByUserItem(LevelKey, LEVEL) ?? 0) + LEVEL_EXP));

    bool IsTopLevel => LEVEL == Settings.ITEM_LEVELUP_MAX;
    float LevelShare => LEVELUP_PROV is { EXP: > 0 and var needed } ? (float)LEVEL_EXP / needed : 0;

    public float LEVEL_SLIDER_VALUE => LEVELUP_PROV == null ? 0 : LEVEL - LEVEL_BEFORE + (IsTopLevel ? 0 : LevelShare);
    public float LEVEL_SLIDER_VALUE_DEFAULT => LEVELUP_PROV != null && IsTopLevel ? 1 : LevelShare;
    public float TIERUP_SLIDER_VALUE => MAX_TIER == 0 ? 0 : (float)TIER / MAX_TIER;

    // --- Sort order

    public int CompareTo(object? obj) => CompareTo(obj as UserItem);

    /// <summary>Compares by the sort key that the player has chosen.</summary>
    public int CompareTo(UserItem? other)
    {
        if (other == null)
            return 0;
        ItemProvider.InitSortSetting(Manager?.sortTab is { Length: > 0 } chosen
            ? chosen : Settings.SORT_ORDER_ITEM is [var first, ..] ? first : "");
        return ItemProvider.DoCompare(this, other);
    }
}
