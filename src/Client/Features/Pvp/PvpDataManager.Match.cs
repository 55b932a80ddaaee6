using RC;

namespace Larkfield;

// Entry into a match and return from it. This class requests the match, and the server's push starts the entry.
public partial class PvpDataManager
{
    // The id of the selected PvP mode; 0 means none.
    int selected_idx;

    // The result of the last match: 1 for a win, -1 for a defeat, any other value for a draw.
    int pvp_result;

    // Whether the result of the current match is known.
    bool isDecided;

    // Whether a match request is waiting for its reply.
    bool isDoing;

    // The ids of the players who have finished loading the stage.
    HashSet<string>? ready_dic;

    public event EventManager.VoidDelegate? onPvpStatusChanged, onSelectedPvpChanged, onPvpAboutBegin, onPvpDone, onReadyToFight;

    public static rk.Pvp? SELECTED_PVP
    {
        get => MainDataProvider.getPvpProvider()?.getInfo(MainDataManager.pvpMgr?.selected_idx ?? 0);
        set
        {
            if (MainDataManager.pvpMgr is not { } manager)
                return;
            manager.selected_idx = value?.PVP_IDX ?? 0;
            manager.onSelectedPvpChanged.Raise();
        }
    }

    public int PVP_RESULT => pvp_result;

    static MatchDataManager? Matches => MainDataManager.getMatchDataManager();

    /// <summary>Raises the event with this name. Supports only `onGuildRvrEnterPossible`.</summary>
    public override void Fire(string? name)
    {
        if (name == nameof(onGuildRvrEnterPossible))
            onGuildRvrEnterPossible.Raise();
    }

    public void joinPvp(bool showPopup)
    {
        if (SELECTED_PVP is not { } mode)
        {
            Log.Error("no pvp info");
            return;
        }
        if (Server.userInfo is { IN_PARTY: true, IS_PARTY_MANAGER: false })
        {
            MainDataManager.Toast(L.T("파티장만 신청할 수 있습니다."));
            return;
        }
        if (MainDataManager.getPartyDataManager()?.getCountInviting() >= 1)
        {
            MainDataManager.Toast(L.T("파티에 초대중일 때에는 신청할 수 없습니다."));
            return;
        }
        if (isDoing)
            return;
        isDoing = true;
        pvp.wait_pvp(Server, mode.PVP_TYPE, (reply, error) =>
        {
            isDoing = false;
            if (MainDataManager.instance.OrNull()?.IsError(error) != false)
                return;
            if (!reply.result)
                MainDataManager.Toast(L.T("파티 또는 본인의 입장 조건을 확인하세요."));
            else if (mode.PVP_TYPE == "GUILD_RVR")
                TellRealmBattle();
        });
    }

    static void TellRealmBattle()
    {
        if (MainDataManager.getGuildDataManager() is { } guild)
            guild.IS_CALL_APPLY_GUILD_RVR = guild.IS_APPLY_GUILD_RVR = true;
        TimerUtil.GetPeriodByKey("GUILD_RVR", out var start, out var end);
        MainDataManager.Toast(L.T(string.Format(
            "길드 전장 신청에 성공하였습니다.\n길드 전장은 {0:HH:mm} ~ {1:HH:mm}까지 {2}분간 진행됩니다.",
            start, end, (int)(end - start).TotalMinutes)));
    }

    /// <summary>Requests another match in the same mode.</summary>
    public void retryPvp()
    {
        if (Matches is not { MATCHED_MODE: { } matched } matches
            || MainDataProvider.getPvpProvider()?.getInfo(matched.MODE_IDX) is not { } mode)
            return;
        SELECTED_PVP = mode;
        matches.MATCHED_MODE = null;
        matches.MatchBegin("PVP", mode.PVP_IDX, false);
    }

    public void cancelPvp(int pvp_idx) => pvp.cancel_pvp(Server, pvp_idx, OnReply<pvp.cancel_pvp_res>(_ => { }));

    /// <summary>Tells the server that the player is ready to enter the match. He enters when the server sends him
    /// there.</summary>
    public void _enterPvp(SceneObject? MatchingPopup)
    {
        if (MainDataProvider.getPvpProvider()?.getInfo(Matches?.MATCHED_MODE?.MODE_IDX ?? 0) == null)
        {
            Matches?.EndEntry();
            return;
        }
        MainDataManager.getQuestDataManager()?.CancelQuest(true);
        pvp.enter_pvp(Server, OnReply<pvp.enter_pvp_res>(reply =>
        {
            if (!reply.result)   // the match was cancelled
                Matches?.GiveUpEntry(MatchingPopup);
        }, () => Matches?.GiveUpEntry(MatchingPopup)));
    }

    public void beginPvp()
    {
        PopupManager.close(true);
        ForgetKills();
        if (Matches is not { } matches)
            return;
        if (matches.MATCHED_MODE is not { } matched)
            matches.FailEntry("Matched is null");
        else if (MainDataProvider.getPvpProvider()?.getInfo(matched.MODE_IDX) is not { } mode)
            matches.FailEntry("PVP Info is null");
        else if (mode.STAGE is not { } stage)
            matches.FailEntry("PVP stage info is null");
        else
        {
            onPvpAboutBegin.Raise();
            SELECTED_PVP = null;
            matches.EnterMatchedStage(stage, mode.USER_PER_REALM > 1 ? VoiceTalkType.Party : null);
            MainDataManager.userInfoMgr?.AddAfterEnterField(
                () => MainDataManager.getTryCountDataManager()?.getTryCount(mode.TRY_CNT_IDX, null));
        }
    }

    public void sendLoadingDoneMsg() => pvp.ready_pvp(Server, OnReply<pvp.ready_pvp_res>(_ => { }));

    public void setReadyToFight(string? user_seq_str)
    {
        ready_dic = [.. user_seq_str?.Split(',') ?? []];
        onReadyToFight.Raise();
    }

    public bool readyUser(long user_seq) => ready_dic?.Contains($"{user_seq}") == true;

    /// <summary>Stores the result of a match and notifies the screens. `stat` contains the players' statistics as
    /// JSON.</summary>
    public void resultPvp(int result, string? resultType, string? stat, List<rk.Reward>? r_list)
    {
        (pvp_result, isDecided) = (result, true);
        if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { } stage)
        {
            stage.SET_CLEAR_INFO = result;
            stage.CLEAR_TYPE = resultType ?? "";
        }
        MainDataManager.userInfoMgr?.setDamageStatistics(stat);
        MainDataManager.userInfoMgr?.setLastReward(r_list);
        MatchDataManager.ReturnToField();
        onPvpDone.Raise();
    }

    /// <summary>Loads how the match has changed the player's points. Passes null to `cb` if the request
    /// fails.</summary>
    public void LoadResult(int pvp_idx, Action<rk.PointChangeInfo?> cb)
        => pvp.get_result_score(Server, pvp_idx, OnReply<pvp.get_result_score_res>(reply => cb(reply.result), () => cb(null)));

    /// <summary>Tells how the match in this stage was counted if the player has left it before its end.</summary>
    internal void TellLeftMatch(rk.Stage left)
    {
        if (isDecided || left.STAGE_TYPE is not ("PVP" or "PVP2" or "GUILD_WAR")
            || Matches is not { MATCHED_MODE: { MODE_TYPE: "PVP" } mode } matches)
            return;
        matches.MATCHED_MODE = null;
        pvp.get_result_score(Server, mode.MODE_IDX, (reply, error) =>
        {
            // A gain belongs to a match that was already won when the player left.
            if (error == null && reply.result is { Change: <= 0 } points)
                LoadingController.AddLoadingDoneEvent(() => TellDefeat(left, points));
        });
    }

    static void TellDefeat(rk.Stage left, rk.PointChangeInfo points) => MainDataManager.Toast(
        rk.Texts.Fill("{0}: 끝나기 전에 나가서 패배로 기록되었습니다.", left.STAGE_NAME) + "\n"
        + rk.Texts.Fill("점수 {0} → {1}", rk.Texts.Number(points.Before), rk.Texts.Number(points.After)));

    // --- For development

    public void CheatMatching()
    {
        if (SELECTED_PVP is { } mode)
            pvp.cheat_pvp(Server, mode.PVP_IDX, (_, error) => Tell(error));
    }

    public void CheatPvpBot() => pvp.cheat_pvp_bot(Server, (_, error) => Tell(error));

    static void Tell(APIError? error)
    {
        if (error != null)
            Log.Error($"{error.ErrorCode} {error.ErrorMsg}");
    }
}
