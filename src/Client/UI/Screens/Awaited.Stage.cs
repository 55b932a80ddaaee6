namespace rk;

// What the stage's tables will tell. Goes when their lookups arrive.
public partial class Stage
{
    internal string isModeStage = "N";
    internal bool isPvp, isRaid, isDungeon;

    public string IS_MODE_STAGE => isModeStage;
    public bool IS_PVP => isPvp;
    public bool IS_RAID => isRaid;
    public bool IS_DUNGEON => isDungeon;
}
