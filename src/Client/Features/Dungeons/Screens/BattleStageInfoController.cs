namespace Larkfield;

/// <summary>Opens the result popups at the end of a game mode's stage, and the message on arrival in the realm battle.
/// Part of the base screen of fields.</summary>
public class BattleStageInfoController : Component
{
    // How long the "won" or "lost" message stays before the next popup, in seconds.
    const float ResultTime = 5;

    // A camp with this index or a higher one belongs to a realm battle.
    const uint FirstRealm = 1000;

    /// <summary>The part of the realm battle's start message that shows the main hero.</summary>
    public DataMapper? rvrUnitMapper;
    [State] public rk.Stage? stage, lastStage;

    static AreaNpcDataManager? Place => MainDataManager.areaNpcMgr;
    static TryCountDataManager? Entries => MainDataManager.tryCntMgr;

    protected override void OnEnabled() => StageChanged();

    public void StageChanged()
    {
        stage = Place?.CURRENT_STAGE;
        if (stage != null)
            Object.Bind(stage);
        LoadingController.AddLoadingDoneEvent(() => this.OrNull()?.checkRVR());
    }

    // --- The end of a stage

    public void onStageDone()
    {
        stage = Place?.CURRENT_STAGE;
        if (stage is not { } ended)
        {
            Log.Error("No stage Info");
            return;
        }
        KBattleScript.s_instance.OrNull()?.StopTimers();
        var challenge = MainDataProvider.getChallengeProvider()?.getInfoByStageIdx(ended.STAGE_IDX);
        switch (ended.STAGE_TYPE)
        {
            case "GUILD_SIEGE":
                PopupManager.close(true);
                showResultEffect(() => TellEndOfSiege(ended));
                break;
            case "INFINITE":
                PopupManager.close(true);
                showResultEffect(() => EndFloor(ended, challenge));
                break;
            case var type when Place!.IsTotalRewardStage():
                var entries = challenge != null && ended.CLEAR_INFO == "WIN" ? challenge.TRY_CNT_IDX
                    : type == "ANCIENT" ? ended.DUNGEON_INFO?.TRY_CNT_IDX ?? 0 : 0;
                // Before the popup opens, load how often the player has entered the stage. `entries` is the id of this
                // counter, not its value.
                Entries?.getTryCount(entries, () => showModeResultPopup(ended));
                break;
        }
    }

    public void showResultEffect(Action next)
    {
        MainDataManager.pvpMgr?.EndKillNews();
        var popup = PopupManager.showPopup("PvpResultPopup");
        if (popup.OrNull()?.GetComponent<PopupDataMapperDelegate>().OrNull()?.dataMapper.OrNull() is { } mapper && stage != null)
            mapper.setData(stage);
        VLUtil.Invoke2(this, () =>
        {
            if (popup.Alive())
                PopupManager.close(popup);
            next();
        }, ResultTime, "");
    }

    static void TellEndOfSiege(rk.Stage ended)
    {
        PopupManager.showTimerAlertPopup(rk.Texts.Fill("{0} 종료", ended.STAGE_NAME),
            rk.Texts.Fill("{0}이 종료되었습니다. 길드마을로 돌아갑니다.", ended.STAGE_NAME), GoHome, GoHome, ResultTime);

        static void GoHome()
        {
            MainDataManager.voiceTalkMgr?.LeaveTalkRoom(VoiceTalkType.Guild);
            MainDataManager.userInfoMgr?.EnterGuild(false, null);
        }
    }

    /// <summary>Opens the popup with the result of a game mode. Before the call, load how often the player has entered
    /// the mode, because the open popup doesn't update this number.</summary>
    public static void showModeResultPopup(rk.Stage ended)
    {
        PopupManager.close(true);
        KBattleScript.SetHoldLoading(true);
        if (MainDataManager.instance.OrNull() is not { } hub)
            return;
        VLUtil.Invoke2(hub, () =>
        {
            var popup = PopupManager.showPopup("ModeResultPopup");
            KBattleScript.HoldWhileOpen(popup);
            popup.Bind(ended);
            popup.OrNull()?.GetComponent<ModeResultPopupController>().OrNull()?.SetAfterCharge(() => showModeResultPopup(ended));
        }, 0.1f, "");
    }

    // --- The infinite tower

    void EndFloor(rk.Stage ended, rk.Challenge? floor)
    {
        if (ended.CLEAR_INFO != "WIN")
            showInfiniteResultPopup(false);
        else if (floor != null)
            Entries?.getTryCount(floor.TRY_CNT_IDX, () => this.OrNull()?.showInfiniteResultPopup(true));
    }

    public void showInfiniteResultPopup(bool isClear)
    {
        if (Place?.CURRENT_STAGE is not { STAGE_TYPE: "INFINITE" } floor)
        {
            Log.Error("No Stage Result Error");
            return;
        }
        if (floor.INFINITE_REWARD == null)
            Log.Error("No Reward");
        if (PopupManager.showPopup("InfiniteResultPopup") is not { } popup || !popup.Alive())
            return;
        popup.GetComponentsBelow<DataMapper>(includeInactive: true)
            .Find(mapper => mapper.class_name.Equals("STAGE", StringComparison.OrdinalIgnoreCase)).OrNull()?.setData(floor);
        if (popup.GetComponent<TowerRewardSettingController>() is not { } result)
        {
            Log.Error("No TowerRewardSettingController Error");
            return;
        }
        if (result.exitButton.Alive())
            result.exitButton.handler = exitButtonAction;
        result.ShowResult();
    }

    public void exitButtonAction()
    {
        PopupManager.close(true);
        finishInfinite();
    }

    public void finishInfinite()
    {
        VLTabManager.setTabMenu("MODE_LIST", "INFINITE");
        LoadingController.SetAfterLoadingScene("UI_Challenge2");
        MainDataManager.userInfoMgr?.EnterLobby(null);
    }

    public void showRaidStatistics() => ModeResultPopupController.ShowStatisticsPopup(isFirst: false, duplication: false);

    // --- The realm battle

    public void checkRVR()
    {
        if (stage is not { STAGE_TYPE: "RVR" } field)
        {
            lastStage = null;
            return;
        }
        var camp = KBattleScript.s_instance.OrNull()?.campIndex ?? 0;
        if (field.STAGE_IDX == lastStage?.STAGE_IDX || camp < FirstRealm)
            return;
        lastStage = field;
        LoadingController.AddLoadingDoneEvent(() =>
        {
            if (!this.Alive())
                return;
            NPCFactory.UpdateNpc();
            MainDataManager.pvpMgr?.BeginRvr();
            AnnouncementTurn.DropUnless(PopupManager.showPopup($"RVR_Enter_Message_{camp}"), () => field.IS_CURRENT_STAGE);
            if (rvrUnitMapper.Alive() && MainDataManager.unitMgr?.MAIN_UNIT is { } hero)
                rvrUnitMapper.setData(hero);
            VLUtil.Invoke2(this, () => Place?.RVRLevelCorrectCheck(), ResultTime, "");
        });
    }
}
