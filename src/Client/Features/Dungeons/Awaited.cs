using vw;

namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: UI_Challenge2, RaidStatisticsPopup

public partial class MatchDataManager
{
    public int getMyCamp() => 0;
    public int getOppCamp() => 0;
    public void ReturnModeLoadUI() { }
    public void ResetParty() { }
    public List<rk.Mode> getWaitings() => [];
    public void ClearMatching() { }
    public void CheckMatchedStage(rk.Stage stage) { }
    public void RemoveOppPartyUser(long user) => Awaited.Tell();
    public void MatchStart(string? mode, int idx, bool direct) => Awaited.Tell();
    public void _MatchCancel(string? mode, int idx) => Awaited.Tell();
    public void GetMatchInfo(string? channel) => Awaited.Tell();
    public void MatchCanceled(string? name, int idx, int type, string? mode) => Awaited.Tell();
    public void GetResult(bool isStage, int result, string? type, string? key, string? rewards) => Awaited.Tell();
    public void GetResultAhead(string? key, Action<string?> then) => Awaited.Tell();
}

public partial class RaidDataManager
{
    public void beginRaid() => Awaited.Tell();
    public void setReadyToFight(string? users) => Awaited.Tell();
}

public partial class DungeonDataManager
{
    public void beginDungeon() => Awaited.Tell();
    public void setReadyToFight(string? users) => Awaited.Tell();
}

public partial class UserInfoDataManager
{
    public void ChargeTryCount(int try_cnt_idx, string? type, string? cost, Action? cb, Action? afterCharge, bool closeAll)
        => Awaited.Tell();
}

public partial class TryCountDataManager
{
    /// Yesterday's entries that can be bought back.
    public List<rk.UserTryCnt> retList = [];
    public List<rk.UserTryCnt> GetRetrieveList() => retList;
    public void RefreshTryCount(int try_cnt_idx, int stage_idx, string modeType) => Awaited.Tell();
}

public partial class ModeSlotController
{
    public static void setSelectMode(rk.Mode mode) { }
}

public partial class ChallengeInfoController2
{
    public static rk.Challenge? SELECTED_CHALLENGE { set { } }
}

/// So far it knows only stages that are no mode.
public partial class BattleStartController : Component
{
    public void startStageBattle()
    {
        MainDataManager.userInfoMgr?.EnterField(this.Bound<rk.Stage>(), null, false, 0);
        PopupManager.close();
    }
}
