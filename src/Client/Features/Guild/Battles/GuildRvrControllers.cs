namespace Larkfield;

/// <summary>The realm battle in the list of modes: the guild's results, and the way in.</summary>
public class GuildRvrController : Component
{
    const double LooksEvery = 0.5;

    public DataMapper? dm;

    /// <summary>The button that applies, for those who may do so now; and a sign that the guild has applied.</summary>
    public SceneObject? Apply, Applied;

    /// <summary>The way into the battle while it is open for the guild, and its dim twin for all other times, which
    /// tells when and why.</summary>
    public SceneObject? Enter, Shut;

    double looksAt;

    // Updates the page all the time, because the battle's hours may begin or end while it is open.
    protected override void OnUpdate()
    {
        if (Clock.RealTime < looksAt)
            return;
        looksAt = Clock.RealTime + LooksEvery;
        var hasApplied = MainDataManager.getGuildDataManager() is { IS_APPLY_GUILD_RVR: true };
        var isOpen = hasApplied && TimerUtil.CheckKey("GUILD_RVR_ENTER");
        var mayApply = GetComponentAbove<PvpInfoController>().OrNull()?.p is { IS_GUILD_RVR_APPLY_CONDITION: true };
        Apply.OrNull()?.SetActive(!hasApplied && mayApply);
        Applied.OrNull()?.SetActive(hasApplied && !isOpen);
        Enter.OrNull()?.SetActive(isOpen);
        Shut.OrNull()?.SetActive(!isOpen);
    }

    protected override void OnEnabled()
    {
        looksAt = 0;
        MainDataManager.getGuildDataManager()?.GetGuildRvrApplyInfo(null);
        if (!dm.Alive())
            dm = Object.GetComponentBelow<DataMapper>(true);
        if (!dm.Alive())
            return;
        MainDataManager.getGuildDataManager()?.GetGuildRvrInfo((won, drawn, lost) =>
        {
            if (MainDataManager.getUserInfoDataManager()?.getUserInfo() is not { } player)
                return;
            (player.GUILD_RVR_WIN_CNT, player.GUILD_RVR_DRAW_CNT, player.GUILD_RVR_LOSE_CNT) = (won, drawn, lost);
            if (dm.Alive())
                dm.setData(player);
        });
    }

    public void EnterGuildRvr(DataMapper pvpdm) => MainDataManager.getGuildDataManager()?.GetGuildRvrApplyInfo(
        () => MainDataManager.getPvpDataManager()?.EnterGuildRvr(pvpdm));
}

/// <summary>The HUD of a realm battle: the scores of both guilds, the result, and the boss that comes for the
/// winners.</summary>
public class GuildRvrInfoController : Component
{
    const float ResultTime = 5;

    public DataMapper? redTeam, blueTeam;
    public SceneObject? ExitButton, playHud, fieldBossHud;

    /// <summary>Whether this instance only has buttons: then it neither resets the HUD nor handles pushes.</summary>
    public bool IsTimerController;
    [State] public bool isTrace;

    protected override void OnEnabled()
    {
        if (IsTimerController)
            return;
        redTeam.OrNull()?.setData(new rk.GuildRvrRecord());
        blueTeam.OrNull()?.setData(new rk.GuildRvrRecord());
        Show(exit: false, play: false, boss: false);
        MainDataManager.SetGuildRvrInfo(this);
    }

    protected override void OnDisabled()
    {
        if (!IsTimerController)
            MainDataManager.SetGuildRvrInfo(null);
    }

    void Show(bool exit, bool play, bool boss)
    {
        ExitButton.OrNull()?.SetActive(exit);
        playHud.OrNull()?.SetActive(play);
        fieldBossHud.OrNull()?.SetActive(boss);
    }

    public void SetGuildRvrInfo(rk.GuildRvrInfo info)
    {
        if (info.GUILD_RVR1 is not { } first || info.GUILD_RVR2 is not { } second)
            return;
        (first.GUILD_NAME, second.GUILD_NAME) = (info.GUILD_NAME1 ?? "", info.GUILD_NAME2 ?? "");
        var (own, rival) = first.GUILD_SEQ == Session.vsession?.userInfo?.GUILD_SEQ ? (first, second) : (second, first);
        playHud.OrNull()?.SetActive(true);
        redTeam.OrNull()?.setData(own);
        blueTeam.OrNull()?.setData(rival);
        if (own.STATUS is not ("WIN" or "LOSE" or "DRAW"))
            return;
        if (own.STATUS == "WIN")
            Show(exit: true, play: false, boss: !own.IS_WORKOVER || fieldBossHud.OrNull()?.ActiveSelf == true);
        PopupManager.close(true);
        UIOnOffManager.SetByTag("SET_NORMAL", true);
        var popup = PopupManager.showPopup("GuildRvrResultPopup2");
        GuildRvrPopupController.RecordOf(popup).OrNull()?.setData(own);
        VLUtil.Invoke2(MainDataManager.instance!, () =>
        {
            PopupManager.close(popup);
            showGuildRvrResultPopup(own);
        }, ResultTime, "");
    }

    /// <summary>Winners stay for the boss; the others leave with the popup.</summary>
    public void showGuildRvrResultPopup(rk.GuildRvrRecord r)
    {
        if (!GuildRvrPopupController.IsInBattle)
            return;
        var popup = PopupManager.showPopup("GuildRVRResultPopup");
        var mapper = GuildRvrPopupController.RecordOf(popup);
        if (!mapper.Alive())
            return;
        mapper.setData(r);
        popup!.GetComponentBelow<PopupConfirmHandler>(true).OrNull()?.setCancel(() =>
        {
            PopupManager.close(popup);
            if (GuildRvrPopupController.MustLeave(r))
                GuildRvrPopupController.Leave();
        });
        popup.GetComponentBelow<GuildRvrPopupController>(true).OrNull()?.ForceExit();
    }

    public void GuildRvrExit() => PopupManager.showConfirmPopup(L.T("나가기"), L.T("현재 필드에서 나가시겠습니까?"),
        GuildRvrPopupController.Leave, popupName: "ExitStagePopup", noClose: true);

    /// <summary>Walks to the boss, or stops doing so.</summary>
    public void GuildRvRBossTrace() => TraceUtil.Toggle(isTrace && TraceUtil.IsUnderWay, BeginTrace, () =>
    {
        TraceUtil.StopTrace(true, false);
        isTrace = false;
    });

    void BeginTrace()
    {
        if (MainDataManager.areaNpcMgr is not { GUILD_RVR_BOSS_STAGE: { } stage, CURRENT_STAGE: not null } area)
            return;
        GetComponent<ToastAlertMsg>().OrNull()?.InvokeImmediately();
        if (area.GUILD_RVR_BOSS is not { } boss)
            return;
        TraceUtil.BeginTraceMob(stage.STAGE_IDX, [boss.BOSS_IDX], true, false, false);
        isTrace = true;
    }
}

/// <summary>On the final result of a realm battle: sends the player out after a while.</summary>
public class GuildRvrPopupController : Component
{
    const float LeavesAfter = 10;

    internal static bool IsInBattle => MainDataManager.areaNpcMgr?.CURRENT_STAGE?.STAGE_TYPE == "GUILD_RVR";

    internal static DataMapper? RecordOf(SceneObject? popup)
        => popup.OrNull()?.GetComponent<PopupDataMapperDelegate>().OrNull()?.dataMapper.OrNull();

    internal static bool MustLeave(rk.GuildRvrRecord record) => record.STATUS != "WIN" || record.IS_WORKOVER;

    /// <summary>Leaves for the lobby, with the list of modes open at the realm battle.</summary>
    internal static void Leave()
    {
        VLTabManager.setTabMenu("BATTLE_LIST", "GUILD_RVR");
        LoadingController.SetAfterLoadingScene("UI_PVP2");
        MainDataManager.userInfoMgr?.EnterLobby(null);
    }

    /// <summary>Leaves the battle, unless the player has done so already.</summary>
    public void ForceExit()
    {
        if (RecordOf(Object).OrNull()?.getData<rk.GuildRvrRecord>() is { } record && MustLeave(record))
            VLUtil.Invoke2(MainDataManager.instance!, () =>
            {
                if (IsInBattle)
                    Leave();
            }, LeavesAfter, "");
    }
}
