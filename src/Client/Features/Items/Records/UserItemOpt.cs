using Larkfield;

namespace rk;

public partial class UserItemOpt
{
    /// The item that has the socket or the option.
    public UserItem? MAIN_ITEM => MainDataManager.itemMgr?.getUserItemInfo(ITEM_SEQ);

    /// The crystal in the socket, or the item that stands for the random option.
    public UserItem? OPTION_ITEM => MainDataManager.itemMgr?.getUserItemInfo(OPT_ITEM_SEQ);

    public Item? ITEM => OPTION_ITEM?.ITEM;
    public Item? SELECT_USER_ITEM => ITEM;
    public Item? OTHER_ITEM => OTHER_OPTION_ITEM?.ITEM;
    public int COMPARE_DP => Math.Sign(COMPARE_VALUE);
    public string COMPARE_VALUE_DP => $"{Math.Abs(COMPARE_VALUE)}";
    public string NO_CRYTAL_SPRITE => FrameOf(SLOT_CONDITION);

    internal static string FrameOf(string? condition) => condition switch
    {
        "UNCOMMON" => "UI_Item_Frame_Slot_02",
        "RARE" => "UI_Item_Frame_Slot_03",
        "ALL" => "UI_Item_Frame_Slot_04",
        _ => "UI_Item_Frame_Slot_01",
    };
}
