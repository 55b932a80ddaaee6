using Larkfield;

namespace rk;

public partial class UserItemOpt
{
    /// <summary>The item that this socket or option belongs to.</summary>
    public UserItem? MAIN_ITEM => MainDataManager.itemMgr?.getUserItemInfo(ITEM_SEQ);

    /// <summary>The crystal in this socket, or the item that represents this random option. Null if the socket is
    /// empty.</summary>
    public UserItem? OPTION_ITEM => MainDataManager.itemMgr?.getUserItemInfo(OPT_ITEM_SEQ);

    public Item? ITEM => OPTION_ITEM?.ITEM;
    public Item? SELECT_USER_ITEM => ITEM;
    public Item? OTHER_ITEM => OTHER_OPTION_ITEM?.ITEM;
    public int COMPARE_DP => Math.Sign(COMPARE_VALUE);
    public string COMPARE_VALUE_DP => $"{Math.Abs(COMPARE_VALUE)}";
    public string NO_CRYTAL_SPRITE => FrameOf(SLOT_CONDITION);

    /// <summary>The effects of the inserted crystal or, if the socket is empty, the crystal grades that fit.</summary>
    public string SOCKET_DP => ITEM?.ITEM_OPTION_LIST is { } effects
        ? string.Join(", ", effects.Select(effect => effect.OPT_NAME_VALUE_DP)) : Texts.Fill(SLOT_CONDITION switch
        {
            "COMMON" => "빈 홈 · 일반, 고급",
            "UNCOMMON" => "빈 홈 · 희귀, 영웅",
            "RARE" => "빈 홈 · 전설, 신화",
            _ => "빈 홈 · 모든 등급",
        });

    /// <summary>Whether the socket accepts the crystal's grade. Doesn't check that the item is a crystal.</summary>
    public bool Accepts(Item crystal) => SLOT_CONDITION == "ALL" || crystal.SLOT_CONDITION == SLOT_CONDITION;

    internal static string FrameOf(string? condition) => condition switch
    {
        "UNCOMMON" => "UI_Item_Frame_Slot_02",
        "RARE" => "UI_Item_Frame_Slot_03",
        "ALL" => "UI_Item_Frame_Slot_04",
        _ => "UI_Item_Frame_Slot_01",
    };
}
