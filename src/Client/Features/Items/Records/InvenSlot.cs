using Larkfield;

namespace rk;

// A slot stores only which item it holds and how many. It looks up the item's properties on each access.
public partial class InvenSlot : IComparable, IComparable<InvenSlot>, IListedRecord
{
    object IListedRecord.ListKey => ITEM.IsStack ? INVEN_KEY ?? "" : ITEM_SEQ;

    public UserItem USER_ITEM => MainDataManager.itemMgr?.getUserItemInfo(ITEM_SEQ) ?? ItemProvider.UI_EMPTY;
    public Item ITEM => USER_ITEM.Row;

    /// <summary>Returns a copy of the slot, for screens that modify their slots.</summary>
    public InvenSlot copyInvenSlot() => new(ITEM_IDX)
    {
        ITEM_SEQ = ITEM_SEQ, USER_SEQ = USER_SEQ, INVEN_TYPE = INVEN_TYPE, ITEM_CNT = ITEM_CNT, INVEN_KEY = INVEN_KEY,
        RECIPE_SORT_OPT = RECIPE_SORT_OPT, DONATE_SELECTED = DONATE_SELECTED, DONATE_CNT = DONATE_CNT,
    };

    public string TAB_TYPE => ITEM.TAB_TYPE;
    public string BIG_TAB_TYPE => BigTabOf(TAB_TYPE);
    public bool IS_SMELT_TAB_TYPE => TAB_TYPE is "WEAPON" or "ARMOR" or "ACCESSORY" or "SKIN" or "PET" or "RIDE";
    public bool IS_COMPOSE_TAB_TYPE => TAB_TYPE is "RUNE" or "CRYSTAL" or "SKIN" or "PET" or "RIDE";

    internal static string BigTabOf(string tab) => tab switch
    {
        "WEAPON" or "ARMOR" or "ACCESSORY" or "RUNE" or "CRYSTAL" or "MATERIAL" => "EQUIP",
        "SKIN" or "PET" or "RIDE" => "COLLECTION",
        _ => tab,
    };

    /// <summary>Whether the player hasn't seen the item yet. A stack counts as new if any stack of the same item is
    /// new.</summary>
    public bool IS_NEW => USER_ITEM.IS_NEW
        || ITEM.IsStack && MainDataManager.itemMgr?.getUserItemListByItemIdx(ITEM_IDX)?.Exists(owned => owned.IS_NEW) == true;

    bool IsEmpty => USER_ITEM.ITEM_SEQ == 0;

    /// <summary>How many items of this slot the player hasn't picked yet, as text. Empty for items that don't
    /// stack.</summary>
    public string LEFT_CNT_DP => !ITEM.IsStack ? "" : SlotTexts.Count(Math.Min(ITEM_CNT, DUAL_LEFT_CNT));
    public string PICKED_CNT_DP => ITEM.IsStack ? SlotTexts.Count(AUTO_TMP_INVEN_CNT) : "";

    public string ORDER_NORMAL => IsEmpty ? "" : $"{USER_ITEM.ORDER_NORMAL}_{ITEM_CNT}";
    public string ORDER_SMELT => IsEmpty ? "" : $"{USER_ITEM.ORDER_SMELT}_{ITEM_CNT}";
    public List<ItemSetEffect> INV_SET_EFFECT_LIST => ITEM.SET_EFFECT_LIST;
    public int DONATE_VALUE => DONATE_CNT * ITEM.NPC_PT_WITHFAVER;
    public List<Item> INV_AVAIL_RECIPE_LIST => Retired.Items();

    // --- How many items of the slot are picked, for a bulk sale ("AUTO") or in the forge

    public int AUTO_TMP_INVEN_CNT => IsEmpty ? 0 : AutoFunctionParent.countDic.GetValueOrDefault(INVEN_KEY ?? "");
    public bool IS_AUTO_ITEM => AUTO_TMP_INVEN_CNT > 0;
    public int AUTO_LEFT_CNT => ITEM_CNT - AUTO_TMP_INVEN_CNT;
    public int AUTO_LEFT_INV_CNT => IsEmpty ? 0 : Math.Min(AUTO_LEFT_CNT, ITEM.STACK_CNT);
    public int DUAL_LEFT_CNT => PopupManager.CheckAutoOpen() ? AUTO_LEFT_CNT : IsEmpty ? 0 : USER_ITEM.LEFT_CNT;

    public string SELECTED_TYPE => ITEM_SEQ != 0 && MakeComposeParent.mainTarget.ITEM_SEQ == ITEM_SEQ ? "MAIN"
        : USER_ITEM.IS_SELECTED_ITEM ? "SUB"
        : PopupManager.CheckAutoOpen() && IS_AUTO_ITEM ? "AUTO"
        : "";

    public int CompareTo(object? obj) => CompareTo(obj as InvenSlot);

    /// <summary>Compares the items of two slots. Returns 0 if one of the slots is empty.</summary>
    public int CompareTo(InvenSlot? other)
    {
        if (other == null || IsEmpty || other.IsEmpty)
            return 0;
        return USER_ITEM.CompareTo(other.USER_ITEM) is not 0 and var order
            ? order : string.CompareOrdinal(other.INVEN_KEY, INVEN_KEY);
    }
}
