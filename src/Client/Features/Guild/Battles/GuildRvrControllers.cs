namespace Larkfield;

/// <summary>The realm battle in the list of game modes, with the guild's results and the entry button.</summary>
public class GuildRvrController : Component
{
    const double LooksEvery = 0.5;

    public DataMapper? dm;

    /// <summary>`Apply` is the button that registers the guild for the battle. `Applied` replaces it
    /// afterwards.</summary>
    public SceneObject? Apply, Applied;

    /// <summary>`Enter` is the entry button while the guild can enter the battle. At all other times the dimmed `Shut`
    /// replaces it and explains why.</summary>
    public SceneObject? Enter, Shut;

    double looksAt;
    bool couldApply;

    // Refreshes the page regularly, because the battle may open or close while it is shown.
    protected override void OnUpdate()
    {
        if (Clock.RealTime < looksAt)
            return;
        looksAt = Clock.RealTime + LooksEvery;
        var canApply = TimerUtil.CheckKey("GUILD_RVR_APPLY");
        if (canApply && !couldApply)   // The battle for which the guild had applied is over.
            MainDataManager.getGuildDataManager()?.GetGuildRvrApplyInfo(null);
        couldApply = canApply;
        var hasApplied = MainDataManager.getGuildDataManager() is { IS_APPLY_GUILD_RVR: true };
        var isOpen = hasApplied && TimerUtil.CheckKey("GUILD_RVR_ENTER");
        var mayApply = GetComponentAbove<PvpInfoController>().OrNull()?.p is { IS_GUILD_RVR_APPLY_CONDITION: true };
        Apply.OrNull()?.SetActive(!hasApplied && mayApply);
        Applied.OrNull()?.SetActive(hasApplied && !TimerUtil.CheckKey("GUILD_RVR"));
        Enter.OrNull()?.SetActive(isOpen);
        Shut.OrNull()?.SetActive(!isOpen);
    }

    protected override void OnEnabled()
    {
        looksAt = 0;
        couldApply = true;   // The request below already asks for the present state.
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

/// <summary>The HUD of a realm battle: the scores of both guilds, the result, and the boss that the winners fight
/// afterwards.</summary>
public class GuildRvrInfoController : Component
{
    const float ResultTime = 5;

    public DataMapper? redTeam, blueTeam;
    public SceneObject? ExitButton, playHud, fieldBossHud;

    /// <summary>Whether this component only handles buttons, such as the one for leaving the battle. It then doesn't
    /// receive the scores.</summary>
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

    /// <summary>Shows a report from the battle and, if the battle is over, opens the popups with its result.</summary>
    public void SetGuildRvrInfo(rk.GuildRvrInfo info)
    {
        if (ShowScores(info) is { IS_DECIDED: true } own)
            TellResult(own);
    }

    /// <summary>Shows the scores or, to the winners, the ways to the boss and out of the battle. Returns the record of
    /// the player's guild, or null if the report is incomplete.</summary>
    internal rk.GuildRvrRecord? ShowScores(rk.GuildRvrInfo info)
    {
        if (info.GUILD_RVR1 is not { } first || info.GUILD_RVR2 is not { } second)
            return null;
        (first.GUILD_NAME, second.GUILD_NAME) = (info.GUILD_NAME1 ?? "", info.GUILD_NAME2 ?? "");
        var (own, rival) = info.OwnRecord == first ? (first, second) : (second, first);
        playHud.OrNull()?.SetActive(true);
        redTeam.OrNull()?.setData(own);
        blueTeam.OrNull()?.setData(rival);
        if (own.STATUS == "WIN")
            Show(exit: true, play: false, boss: !own.IS_WORKOVER || fieldBossHud.OrNull()?.ActiveSelf == true);
        return own;
    }

    void TellResult(rk.GuildRvrRecord own)
    {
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

    /// <summary>Shows the result of the battle. Winners stay to fight the boss; all others leave when the popup
    /// closes.</summary>
    public void showGuildRvrResultPopup(rk.GuildRvrRecord r)
    {
        if (GuildRvrPopupController.IsInBattle)
            GuildRvrPopupController.Open(r).OrNull()?.GetComponentBelow<GuildRvrPopupController>(true).OrNull()?.ForceExit();
    }

    public void GuildRvrExit() => PopupManager.showConfirmPopup(L.T("나가기"), L.T("현재 필드에서 나가시겠습니까?"),
        GuildRvrPopupController.Leave, popupName: "ExitStagePopup", noClose: true);

    /// <summary>Starts or stops the automatic walk to the boss.</summary>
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

/// <summary>The popup with the final result of a realm battle. It takes the player out of the battle after
/// `LeavesAfter` seconds.</summary>
public class GuildRvrPopupController : Component
{
    const float LeavesAfter = 10;

    internal static bool IsInBattle => MainDataManager.areaNpcMgr?.CURRENT_STAGE?.STAGE_TYPE == "GUILD_RVR";

    internal static DataMapper? RecordOf(SceneObject? popup)
        => popup.OrNull()?.GetComponent<PopupDataMapperDelegate>().OrNull()?.dataMapper.OrNull();

    /// <summary>Opens the popup. When the player closes it, he leaves the battle if it is over for him.</summary>
    internal static SceneObject? Open(rk.GuildRvrRecord record)
    {
        var popup = PopupManager.showPopup("GuildRVRResultPopup");
        var mapper = RecordOf(popup);
        if (!mapper.Alive())
            return null;
        mapper.setData(record);
        popup!.GetComponentBelow<PopupConfirmHandler>(true).OrNull()?.setCancel(() =>
        {
            PopupManager.close(popup);
            if (IsInBattle && MustLeave(record))
                Leave();
        });
        return popup;
    }

    static bool MustLeave(rk.GuildRvrRecord record) => record.STATUS != "WIN" || record.IS_WORKOVER;

    /// <summary>Returns to the lobby and opens the realm battle in the list of game modes.</summary>
    internal static void Leave()
    {
        VLTabManager.setTabMenu("BATTLE_LIST", "GUILD_RVR");
        LoadingController.SetAfterLoadingScene("UI_PVP2");
        MainDataManager.userInfoMgr?.EnterLobby(null);
    }

    /// <summary>Returns the player to the lobby after `LeavesAfter` seconds, unless he may stay in the battle to fight
    /// the boss.</summary>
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
