namespace Larkfield;

// The field boss and the boss of a guild battlefield. Their alerts and results are shown only after a field has loaded.
public partial class AreaNpcDataManager
{
    const string BossFailed = "보스 처치에 실패하였습니다.";

    // Delay between the end of a guild boss fight and the player's removal from the battlefield, in seconds.
    const float ExitDelay = 5;

    // How far the client's clock may lag behind the server's, in seconds.
    const float ClockTolerance = 30;

    rk.FieldBossInfo? fieldBossInfo, guildRvrBossInfo;
    int fieldBossIdx, guildRvrBossIdx;
    rk.Stage? fieldBossStage, guildRvrBossStage;

    public event EventManager.VoidDelegate? onFieldBossUpdate;

    // Layouts can also use this name for the event `onGuildRvRBossUpdate`.
    event EventManager.VoidDelegate? onGuildBossUpdate;

    public event EventManager.VoidDelegate? onGuildRvRBossUpdate
    {
        add => onGuildBossUpdate += value;
        remove => onGuildBossUpdate -= value;
    }

    // --- The field boss

    /// <summary>The field boss that the server announced most recently.</summary>
    public rk.FieldBossInfo? FIELD_BOSS
    {
        get => fieldBossInfo;
        set
        {
            fieldBossInfo = value;
            if (value != null)
            {
                fieldBossIdx = value.BOSS_IDX;
                FIELD_BOSS_STAGE = value.STAGE;
                LoadingController.AddLoadingDoneEvent(() => ResolveFieldBoss(value));
            }
            onFieldBossUpdate.Raise();
        }
    }

    public rk.Stage? FIELD_BOSS_STAGE { get => fieldBossStage; set => ChangeBossStage(ref fieldBossStage, value); }

    // Stores the stage in which a boss appears, and tells the player when it is a new one.
    void ChangeBossStage(ref rk.Stage? known, rk.Stage? stage)
    {
        if (stage != null && stage.STAGE_IDX == known?.STAGE_IDX)
            return;
        known = stage;
        LoadingController.AddLoadingDoneEvent(AlertToFieldBoss);
    }

    bool HearsOfFieldBosses => curStage is { FIELD_TYPE: "LOBBY" or "MMO" } && !IsTutoStage();

    static bool IsOpen(string type, int key)
        => MainDataProvider.getDisplayConditionProvider()?.getDisplayConditionResult(type, key) != false;

    /// <summary>Stores which field boss the server has announced, and when he will leave.</summary>
    public void SetFieldBossStage(string? msg, int stageIdx, int mobIdx)
    {
        if (stageIdx == 0 || mobIdx == 0 || !HearsOfFieldBosses
            || MainDataProvider.getStageMonsterProvider()?.getFieldBossInfo(stageIdx, mobIdx) is not { } spawn)
            return;
        float seconds = 0;
        var isTime = MainDataProvider.getFieldBossProvider()?.getFieldBossSpawnTime(spawn, out seconds);
        if (isTime == false && seconds is > 0 and < ClockTolerance)
            // The server says that the boss is there, but by the client's slow clock, he only appears in `seconds`. Add
            // his stay, to get the time until he leaves.
            seconds += spawn.STAY;
        var until = VLUtil.ToUnixTime(TimerUtil.getServerDateTime().ToUniversalTime().AddSeconds(seconds));
        FIELD_BOSS = new(stageIdx, mobIdx, alive: true, isKilled: false, until);
    }

    /// <summary>Whether the field boss can be shown to the player now. With `checkDead`, it must also be
    /// alive.</summary>
    public bool CheckFieldBoss(bool checkDead)
        => fieldBossInfo != null && (!checkDead || fieldBossInfo.IS_ALIVE)
            && fieldBossStage != null && HearsOfFieldBosses && IsOpen("MAP", fieldBossStage.STAGE_IDX);

    /// <summary>If the monster is a field boss who isn't there now, tells when he comes, because the hero waits for
    /// him.</summary>
    internal void TellIfAway(rk.StageMonster monster)
    {
        if (monster.IS_FIELD_BOSS && FIELD_BOSS is not { IS_ALIVE: true } && monster.FIELD_BOSS_SPAWN_DP is { } times)
            PopupManager.ToastAlert(times, 5f);
    }

    void AlertToFieldBoss()
    {
        if (CheckFieldBoss(checkDead: true) && IsOpen("FB_MSG", 0))
            PopupManager.ShowContentsOpen("FieldBossAlertPopup", rk.Texts.Fill("{0}", fieldBossStage!.STAGE_NAME), popup =>
            {
                popup.GetComponent<FieldBossController>().OrNull()?.SetInfo(fieldBossIdx, true);
                // Skips this alert if the boss has already been defeated when its turn comes.
                AnnouncementTurn.DropUnless(popup, () => CheckFieldBoss(checkDead: true));
            });
    }

    void ResolveFieldBoss(rk.FieldBossInfo boss)
    {
        if (!CheckFieldBoss(checkDead: false) || boss.IS_ALIVE)
            return;
        if (boss.IS_KILLED)
            showFieldBossResult();
        else
            MainDataManager.Toast(L.T(BossFailed));
        StopTracing(boss);
    }

    static void StopTracing(rk.FieldBossInfo boss)
    {
        if (MainDataProvider.getMonsterProvider()?.getInfo(boss.BOSS_IDX) != null && TraceUtil.CheckTrace(boss.BOSS_IDX))
            TraceUtil.StopTrace(init: true, ignoreOnCancel: false);
    }

    /// <summary>Shows the damage ranking, but only to players who are in it.</summary>
    public void showFieldBossResult()
    {
        if (fieldBossIdx != 0)
            MainDataManager.raidMgr?.getFieldBossResult(fieldBossIdx, (hunters, rewards) =>
            {
                if (RankIn(hunters) > 0)
                    Calm.Then(() => ShowRanking(hunters, rewards));
            });
    }

    // Returns the player's rank among those who fought the boss, starting at 1, or 0 if he wasn't one of them.
    static int RankIn(List<rk.UserDamageInfo>? hunters)
        => hunters?.FindLastIndex(hunter => hunter.UserSeq == Session.vsession?.userInfo?.USER_SEQ) + 1 ?? 0;

    static SceneObject? ShowRanking(List<rk.UserDamageInfo>? hunters, Dictionary<string, rk.DiceReward[]>? rewards)
    {
        var rank = RankIn(hunters);
        var total = hunters?.Sum(hunter => hunter.DamageStat?.ApplyDamage ?? 0) ?? 0;
        MainDataManager.userInfoMgr?.setDamageStatistics(hunters);
        var popup = PopupManager.showPopup("FieldBossStatisticsPopup");
        if (popup.OrNull()?.GetComponent<FieldBossResultController>() is { } result)
            result.SetData(rank, rank > 0 ? hunters![rank - 1] : null, total, rewards);
        return popup;
    }

    // --- The boss that the winners of a realm battle between guilds fight

    public rk.FieldBossInfo? GUILD_RVR_BOSS
    {
        get => guildRvrBossInfo;
        set
        {
            guildRvrBossInfo = value;
            guildRvrBossIdx = value?.BOSS_IDX ?? 0;
            if (value != null)
            {
                GUILD_RVR_BOSS_STAGE = value.STAGE;
                LoadingController.AddLoadingDoneEvent(() => ResolveGuildBoss(value));
            }
            onGuildBossUpdate.Raise();
        }
    }

    public rk.Stage? GUILD_RVR_BOSS_STAGE { get => guildRvrBossStage; set => ChangeBossStage(ref guildRvrBossStage, value); }

    bool IsInGuildBattle => curStage?.STAGE_TYPE == "GUILD_RVR";

    /// <summary>Whether the player is in a guild battlefield whose boss is no longer alive.</summary>
    public bool CheckGuildRvrBoss()
        => guildRvrBossInfo is { IS_ALIVE: false } && guildRvrBossStage != null && IsInGuildBattle && !IsTutoStage()
            && IsOpen("MAP", guildRvrBossStage.STAGE_IDX);

    void ResolveGuildBoss(rk.FieldBossInfo boss)
    {
        if (!CheckGuildRvrBoss() || boss.IS_ALIVE)
            return;
        if (boss.IS_KILLED)
        {
            showGuildRvrBossResult();
        }
        else
        {
            MainDataManager.Toast(L.T(BossFailed + "\n잠시후에 길드전장에서 퇴장됩니다."));
            guildRvrBossFailedExit();
        }
        StopTracing(boss);
    }

    public void showGuildRvrBossResult()
    {
        if (guildRvrBossIdx != 0)
            MainDataManager.raidMgr?.getFieldBossResult(guildRvrBossIdx, (hunters, rewards) =>
            {
                var page = ShowRanking(hunters, rewards);
                if (page.OrNull()?.GetComponent<PopupConfirmHandler>() is { } buttons)
                    buttons.SetAll(null, null, LeaveByButton, null);
                LeaveSoon(page, () => ShowRanking(hunters, rewards));
            });
    }

    void LeaveByButton()
    {
        PopupManager.close(isAll: true);
        LeaveGuildBattle(ForgetGuildBoss);
    }

    /// <summary>Removes the player from the battlefield after `ExitDelay`, unless they have left by then.</summary>
    public void guildRvrBossFailedExit() => LeaveSoon(null, () => { });

    // `readOn` is called after the player's removal if `page` was still open then.
    void LeaveSoon(SceneObject? page, Action readOn)
    {
        if (MainDataManager.instance.Alive())
            VLUtil.Invoke2(MainDataManager.instance, () => LeaveAtLast(page.Alive() ? readOn : () => { }), ExitDelay, "");
    }

    void LeaveAtLast(Action then)
    {
        if (!IsInGuildBattle)
            return;
        var unseen = MainDataManager.UnseenRealmResult;
        LeaveGuildBattle(() => LoadingController.AddLoadingDoneEvent(() =>
        {
            ForgetGuildBoss();
            PopupManager.TellThen(L.T("길드 전장 종료"), L.T("길드 전장이 종료되어 퇴장되었습니다."), () =>
            {
                then();
                if (unseen != null)
                    GuildRvrPopupController.Open(unseen);
            });
        }));
    }

    static void LeaveGuildBattle(Action then)
    {
        VLTabManager.setTabMenu("BATTLE_LIST", "GUILD_RVR");
        LoadingController.SetAfterLoadingScene("UI_PVP2");
        MainDataManager.userInfoMgr?.EnterLobby(then);
    }

    void ForgetGuildBoss()
    {
        GUILD_RVR_BOSS = null;
        GUILD_RVR_BOSS_STAGE = null;
    }
}
