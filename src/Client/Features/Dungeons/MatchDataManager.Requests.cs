namespace Larkfield;

// Requests or cancels a match through the manager of the game mode.
public partial class MatchDataManager
{
    /// <summary>Requests a match. With `isDirect`, the player or party enters alone instead of waiting for other
    /// players.</summary>
    public void MatchBegin(string? modeType, int modeIdx, bool isDirect)
    {
        if (MainDataManager.areaNpcMgr?.CURRENT_STAGE?.REQ_MATCH == "N")
        {
            MainDataManager.Toast(L.T("현재 지역에서는 신청할 수 없습니다."));
            return;
        }
        if (Parties?.getCountInviting() >= 1)
        {
            MainDataManager.Toast(L.T("파티에 초대중일 때에는 신청할 수 없습니다."));
            return;
        }
        switch (modeType)
        {
            case "RAID" when MainDataProvider.getRaidProvider()?.getInfo(modeIdx) is { } raid:
                RaidDataManager.SELECTED_RAID = raid;
                MainDataManager.raidMgr?.waitRaid(isDirect);
                break;
            case "PVP" when MainDataProvider.getPvpProvider()?.getInfo(modeIdx) is { } pvp:
                PvpDataManager.SELECTED_PVP = pvp;
                MainDataManager.pvpMgr?.joinPvp(false);
                break;
            case "DUNGEON" when MainDataProvider.getDungeonProvider()?.getInfo(modeIdx) != null:
                MainDataManager.dungeonMgr?.waitDungeon(modeIdx, isDirect);
                break;
        }
    }

    /// <summary>Tells the player that the server has accepted his request to enter at once.</summary>
    internal static void TellDirectEntry() => PopupManager.ToastAlert(L.T("즉시 입장을 신청했습니다."), "ToastBlankPopup", 2);

    /// <summary>Leaves the queue for a match. The client stops showing the player as waiting immediately, before the
    /// server replies.</summary>
    public void MatchCancel(string? modeType, int modeIdx)
    {
        ForgetMatch();
        Log.Error("XXX MATCH CANCEL ID : " + Server.userInfo?.USER_NAME);
        if (modeIdx == 0)
            return;
        switch (modeType)
        {
            case "RAID":
                MainDataManager.raidMgr?.cancelRaid(modeIdx);
                break;
            case "PVP":
                MainDataManager.pvpMgr?.cancelPvp(modeIdx);
                break;
            case "DUNGEON":
                MainDataManager.dungeonMgr?.cancelDungeon(modeIdx);
                break;
        }
        _MatchCancel(modeType, modeIdx);
    }
}
