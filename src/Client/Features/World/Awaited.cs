namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class AreaNpcDataManager
{
    public rk.FieldBossInfo? FIELD_BOSS { get; set; }
    public rk.FieldBossInfo? GUILD_RVR_BOSS { get; set; }

    public bool IsTotalRewardStage() => false;
    public void InitTotalStageReward() { }
    public void RVRLevelCorrectCheck() => Awaited.Tell();
    public void AddTotalGoldInStage(int gold) => Awaited.Tell();
    public void AddTotalExpInStage(int exp) => Awaited.Tell();
    public void SetFieldBossStage(string? text, int stage, int monster) => Awaited.Tell();
}

public partial class NpcNaviController : Component
{
    public static rk.Npc? getSelectedNpc() => null;
    public static void StopNpcTracking() { }
}

public partial class PopupManager
{
    public static void showNpcPopup(rk.Npc npc, bool checkCasting, int quest_idx) => Awaited.Tell();
}

public partial class MiniMapResizer : Component;

public partial class NpcMenuController : Component
{
    public string GetNpcSkill() => "";
}

public partial class VLFindMinimapCamera : Component
{
    public static void MinimapOff() { }
}
