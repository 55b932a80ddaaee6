using Larkfield;

namespace rk;

// What records tell of features that are being built elsewhere. Each goes when the real one arrives.

public partial class Item
{
    public string? ITEM_DESCRIPTION => DESCRIPTION;
}

public partial class UserItem
{
    public bool IS_AVAIL => true;   // for the forge's current mode
    public List<int>? SETTING_IDX_LIST => null;
    public int ITEM_EQUIP_SCORE_SUM => ITEM_EQUIP_SCORE;
}

public partial class Quest
{
    public string DISPLAY_CONDITION_DP_QUEST_TITLE => QUEST_TITLE ?? "";
}

public partial class Stage
{
    internal string isModeStage = "N";
    internal bool isPvp, isRaid, isDungeon;

    public string IS_MODE_STAGE => isModeStage;
    public bool IS_PVP => isPvp;
    public bool IS_RAID => isRaid;
    public bool IS_DUNGEON => isDungeon;
    public string? STAGE_TYPE_DP => STAGE_TYPE;

    /// 1 when the player has won, -1 when not; anything else is a draw.
    public int SET_CLEAR_INFO { set => clearInfo = value; }
}

public partial class PartyUserInfo
{
    public UserInfo? USER_INFO => UserInfo;
    public Hero? LEADER_HERO { get; set; }
}

public partial class Title
{
    public bool IS_USER_TITLE => false;
}
