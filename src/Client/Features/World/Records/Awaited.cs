namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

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
