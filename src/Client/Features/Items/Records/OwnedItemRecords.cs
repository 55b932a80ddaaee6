using Larkfield;

namespace rk;

/// <summary>An item that a player owns. `ITEM_SEQ` is its key; 0 means no item. `INVEN_TYPE` names the bag: "INV_" or
/// "COL_", followed by the hero's index.</summary>
public partial class UserItem : HaveMapperUpdate
{
    public int USE_CNT { get; set; }
    public List<Reward>? USE_ITEM_RESULT_LIST { get; set; }
    public Recipe? TIER_UP_RECIPE { get; set; }
    public Recipe? MASTER_RECIPE { get; set; }
    public Recipe? FUSION_RECIPE { get; set; }
    public bool IS_NEW { get; set; }
    long key;
    Item? item = ItemProvider.EMPTY;
    List<UserItemOpt>? rand_options;
    LevelExp? prov;
    public int LEVEL_BEFORE { get; set; }
    string _tab_type = "";
    public int ITEM_EQUIP_SCORE_BEFORE { get; set; }
    public string CHANGEABLE { get; set; } = "N";
    List<UserItemOpt>? other_item_opt_list, other_rand_opt_list;
    List<ItemOption>? all_options, ori_options, extra_options, ori_extra_options;
    public bool IS_SET_ACTIVATED { get; set; }
    InvenSlot? inv_slot;
    int _accumulated_exp;

    public long ITEM_SEQ, USER_SEQ;
    public int ITEM_IDX, ITEM_TYPE_IDX, ITEM_CNT, ITEM_GRADE;
    public long OWNER_UNIT_SEQ, PARENT_SEQ;
    public string? BOUNDED;
    public int LEVEL, LEVEL_EXP, TIER, MAX_TIER;
    public string? USED_YN;
    public DateTime C_AT;
    public string? CREATE_TYPE;
    public long CREATE_KEY;
    public string? DELETED, INVEN_TYPE, STACK_TYPE;
    public DateTime STATUS_AT;
    public string? LOCKED_YN, EQUIPPED;
    public long LAST_AT, CREATER_SEQ;
    public string? CREATER_NAME, STR_CREATE_AT;
    public int ITEM_EQUIP_SCORE, FUSION_LV;
}

/// <summary>A socket of an owned item (`SLOT_IDX` of 0 or more) or one of its random options (negative
/// `SLOT_IDX`).</summary>
public partial class UserItemOpt : HaveMapperUpdate
{
    public UserItem? OTHER_OPTION_ITEM { get; set; }
    public bool IS_SELECTED_CRYSTAL { get; set; }
    [ClientState] public bool IS_NEW;
    [ClientState] public int COMPARE_VALUE;

    public long OPT_SEQ, USER_SEQ, ITEM_SEQ;
    public int SLOT_IDX;
    public string? SLOT_CONDITION;
    public long OPT_ITEM_SEQ;
    public string? DELETED;
    public DateTime U_AT;
    public long LAST_AT;
}

/// <summary>One slot of a bag. Holds a single item, a stack of equal items, or a part of a stack that is too large for
/// one slot. `ITEM_SEQ` is one of these items; 0 means an empty slot.</summary>
public partial class InvenSlot : HaveMapperUpdate
{
    [ClientState] public string? INVEN_TYPE;
    [ClientState] public int ITEM_CNT;
    [ClientState] public string? INVEN_KEY;
    [ClientState] public bool RECIPE_SORT_OPT = true, DONATE_SELECTED;
    /// <summary>All slots of a split stack, in order; null if the stack fits into one slot.</summary>
    public List<InvenSlot>? RELATED_INVEN_LIST { get; set; }

    public long ITEM_SEQ, USER_SEQ;
    public int ITEM_IDX, TIER, LEVEL, DONATE_CNT;

    public InvenSlot() { }
    /// <summary>Creates a slot for an item; -1 creates an empty slot.</summary>
    public InvenSlot(int itemIdx)
    {
        if (itemIdx != -1) ITEM_IDX = itemIdx;
    }
}

/// <summary>Something the player has just received, for the list of loot on the HUD.</summary>
public partial class LootItem
{
    [ClientState] public string? TYPE;
    [ClientState] public int VALUE, CNT;
    [ClientState] public string? LOOT_TYPE;
    [ClientState] public bool IS_BETTER;   // Whether the item is better than what the main hero wears.
}
