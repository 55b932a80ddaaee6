namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class Item
{
    public string? ITEM_DESCRIPTION => DESCRIPTION;
    public string ITEM_CATEGORY2 => IS_EQUIP_ITEM ? "EQUIP" : TAB_TYPE;
}

public partial class UserItem
{
    public bool IS_AVAIL => true;   // for the forge's current mode
    public List<int>? SETTING_IDX_LIST => null;
    public int ITEM_EQUIP_SCORE_SUM => ITEM_EQUIP_SCORE;
    public bool ATTACHED_CRYSTAL_EXIST => false;
    public InvenSlot? RELATED_INVEN_SLOT { set => inv_slot = value; }
}
