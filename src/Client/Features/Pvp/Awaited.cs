namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: UI_PVP2

public partial class PvpDataManager
{
    public static rk.Pvp? SELECTED_PVP { get; set; }
    public int MY_KILL => 0;
    public int MY_DEATH => 0;
    public void UpdateDeath() { }   // no match is counted yet
    public void AddKill(rk.KillInfo kill) => Awaited.Tell();
    public void PVP2TowerSetting(ZUnitObject unit) => Awaited.Tell();
    public bool readyUser(long user_seq) => false;
    public void BeginRvr() => Awaited.Tell();
    public void joinPvp(bool isRetry) => Awaited.Tell();
    public void cancelPvp(int pvp_idx) => Awaited.Tell();
    public void _enterPvp(SceneObject? MatchingPopup) => Awaited.Tell();
    public void resultPvp(int result, string? type, string? stat, List<rk.Reward> rewards) => Awaited.Tell();
    public void beginPvp() => Awaited.Tell();
    public void setReadyToFight(string? users) => Awaited.Tell();
}

// Layouts to come: PvpFieldSelectEquipPopup, RVRMaxLevelAlertPopup
public partial class PvpFieldEquipPopupController : Component
{
    public void SetTeamLevel(int level) => Awaited.Tell();
}

public partial class BattlePvpController : Component
{
    public void initPvpBattle() { }
}

public partial class PVPFieldLoadingController : Component;
