using System.Collections;
using RC;

namespace Larkfield;

// Handles the hero's death. The stage defines the options: automatic revival after a delay, free or paid revival,
// leaving, or a retry. A free revival leaves a debuff, which the battle server starts and ends.
public partial class UnitDataManager
{
    // Seconds between two checks whether the revival dialog must be opened again.
    const float RebirthCheckPause = 1.5f;

    Routine? rebirthCheck;

    const string DeathVoices = "Sound_Voice_FieldOfHonor_AOS_V1_Death";

    public bool IS_REBIRTH_DEBUFF { get; set => ChangeDebuff(ref field, value); }

    /// <summary>How long the hero is weakened after a revival, in seconds from the moment when this was set.</summary>
    public float REBIRTH_DEBUFF_UNTIL
    {
        get;
        set
        {
            debuffSetAt = TimePassed;
            ChangeDebuff(ref field, value);
        }
    }

    double debuffSetAt;

    // The time in seconds, including that in which the computer has slept.
    static double TimePassed => Clock.RealTime + TimerUtil.SecondsSlept;

    /// <summary>How long the hero is still weakened, in seconds.</summary>
    internal float RebirthDebuffLeft => Math.Max(0, REBIRTH_DEBUFF_UNTIL - (float)(TimePassed - debuffSetAt));

    void ChangeDebuff<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        onRebirthDebuffChanged.Raise();
    }

    // When the hero has fallen and to whom, for a player who was away. Empty if that is unknown.
    string lastFall = "";

    public void ShowRebirth(string? killer, int temp)
    {
        lastFall = string.IsNullOrEmpty(killer) ? "" : $"{DateTime.Now:HH:mm} · {TellDeath(killer)}\n";
        if (Here is not { STAGE_IDX: not 0 } stage)
            return;
        MainDataManager.getPvpDataManager()?.UpdateDeath();
        if (stage.ON_DEAD == "RESULT")
        {
            TellFallen(killer);
            return;   // The result screen follows, so don't offer a revival.
        }
        if (stage.ON_DEAD == "REBIRTH_AUTO")
        {
            ShowRebirthDelay(stage, killer);
            return;
        }
        if (stage.STAGE_TYPE == "GUILD_WAR")
            SoundGroups.Play($"{DeathVoices}.Voice_{Random.Shared.Next(1, 4):D2}");
        ShowRebirthConfirm();
        rebirthCheck?.Stop();
        if (string.IsNullOrEmpty(stage.ON_DEAD) && string.IsNullOrEmpty(stage.ON_DEAD_OPT))
            return;
        rebirthCheck = MainDataManager.instance.OrNull()?.StartRoutine(AskUntilRisen(stage.STAGE_IDX));
    }

    // While the hero is dead, opens the revival dialog again if it was closed without an answer.
    static IEnumerator AskUntilRisen(int stageIdx)
    {
        for (var missed = 0; ;)
        {
            yield return new WaitSeconds(RebirthCheckPause);
            if (Here?.STAGE_IDX != stageIdx || KBattleScript.getSelectedUnitObject() is not { isDead: true })
                yield break;
            missed = MainSceneItem.IsHome() && !PopupManager.isPopupOn() && !MainDataManager.IsLoading()
                && !LoadingController.GetActiveLoadingController() && !NewQuestSceneManager.InCutScene() ? missed + 1 : 0;
            if (missed < 2)
                continue;
            missed = 0;
            MainDataManager.unitMgr?.ShowRebirthConfirm();
        }
    }

    // Tells the player that the hero has died. Only shown if there are companions: without them the stage is lost, and
    // the result screen follows at once.
    static void TellFallen(string? killer)
    {
        const float readingTime = 6;
        if (KBattleScript.s_instance.OrNull()?.FindCompanion() == null)
            return;
        // The message would cover the question whether to leave, but not its buttons.
        PopupManager.close("ExitStagePopup");
        PopupManager.ToastAlert(TellDeath(killer), "FallenPopup", readingTime);
    }

    // The killer is unknown if the program was restarted after the hero's death.
    static string TellDeath(string? killer) => string.IsNullOrEmpty(killer)
        ? L.T("쓰러졌습니다.") : rk.Texts.Fill("[D22121FF]{0}[-]에게 죽음", killer);

    static SceneObject? rebirthDelay;

    /// <summary>Whether the countdown to the hero's revival is visible.</summary>
    internal static bool IsRebirthDelayShown => rebirthDelay.Alive();

    // Shows the countdown to the revival. The battle server revives the hero by itself.
    static void ShowRebirthDelay(rk.Stage stage, string? killer)
    {
        float delay = SettingProvider.GlobalSetting.REBIRTH_DELAY_AUTO;
        if (MainDataProvider.getSettingProvider()?.getInfo("REBIRTH_DELAY_" + stage.STAGE_TYPE) is { } row)
            delay = float.TryParse(row.SETTING_VALUE, out var seconds) ? seconds : 0;
        if (delay > 0)
        {
            rebirthDelay = PopupManager.ToastAlert(TellDeath(killer), "RebirthDelayPopup", delay);
            rebirthDelay.OrNull()?.GetComponent<TimerController>().OrNull()?.startTimer(delay);
        }
        if (stage.STAGE_TYPE is "PVP2" or "GUILD_WAR")
            SoundGroups.Play(DeathVoices + ".Voice_Random");
    }

    public void ShowRebirthConfirm()
    {
        if (PopupManager.LastPopup().OrNull()?.GetComponent<PopupConfig>() is { IgonoreRebirth: true })
            return;
        if (MainDataManager.userInfoMgr?.IS_TUTORIAL_PLAYING == true)
            MainSceneItem.AddOnHomeEvent(OpenRebirthConfirm);
        else
            OpenRebirthConfirm();
    }

    void OpenRebirthConfirm()
    {
        PopupManager.close(isAll: true);
        MenuChangeChecker.ClearChecker();
        MainSceneItem.UnloadAllUI(true, true);
        UIOnOffManager.SetByTag("SET_NORMAL", true);
        var stage = Here ?? StageProvider.EMPTY;
        RebirthPopupController? offer = null;
        var popup = PopupManager.showConfirmPopup(L.T("부활하기"), lastFall + L.T("부활하시겠습니까?"),
            OnceNoticed(stage.ON_DEAD_OPT), OnceNoticed(stage.ON_DEAD), "RebirthPopup", noClose: true);
        offer = popup.OrNull()?.GetComponent<RebirthPopupController>();
        if (stage.HAS_BOTH_REBIRTH && offer.OrNull()?.Timer.OrNull() is { } timer)
            timer.AddOnTimerEnd(() => ChooseRebirth(popup), isInstant: true);

        // A null action must stay null, because its button then closes the dialog.
        Action? OnceNoticed(string? type) => getOnDeadAction(type) is not { } choose ? null : () =>
        {
            if (offer.OrNull()?.IsUnnoticed != true)
                choose();
        };
    }

    // Revives the hero according to the player's options when the dialog's time has run out.
    void ChooseRebirth(SceneObject? popup)
    {
        if (!popup.Alive() || GameOptionController.GetOption(GameOptionController.REBIRTH_AUTO) != "ON")
            return;
        var isPaid = GameOptionController.GetOption(GameOptionController.REBIRTH_INSTANT) == "ON"
            && MainDataManager.itemMgr?.GetRebirthCost() is { } cost
            && (cost.IS_ITEM || CostUtil.checkCost(cost.COST_TYPE, cost.COST_VALUE));
        Rebirth(!isPaid, autoOpt: true);
    }

    /// <summary>Returns the action for a button of the revival dialog. Null means that the button only closes
    /// it.</summary>
    public Action? getOnDeadAction(string? type)
    {
        switch (type)
        {
            case "REBIRTH_FREE":
                return () => Rebirth(true, false);
            case "REBIRTH_PAID":
                return () => Rebirth(false, false);
            case "EXIT":
                return static () => MainUIManager.instance.OrNull()?.ExitStageNoConfirm();
            case "RETRY" or "RETRY_ONLY":
                Log.Error("getOnDeadAction onDead");
                return () => Retry(ShowRebirthConfirm);
            default:
                return null;
        }
    }

    /// <summary>Revives the hero. `autoOpt` is true if the dialog timed out without a choice by the player.</summary>
    public void Rebirth(bool freeRevive, bool autoOpt)
    {
        if (!freeRevive && !CanPayRebirth())
            return;
        MainDataManager.StartLoading(true, false);
        unit.rebirth(Server, freeRevive, (reply, error) =>
        {
            if (!IsGranted(error, reply.ret))
                return;
            if (reply.itemUsed)
                MainDataManager.itemMgr?.updateItemList(null, true, true);
            if (autoOpt)
                KBattleScript.s_instance.OrNull()?.ReturnToDeadPos();
            PopupManager.CloseRebirthPopups();
            if (freeRevive)
                AfterFreeRebirth(autoOpt);
        });
    }

    // Whether the player can pay for the revival. If not, offers the shop and opens the revival dialog again
    // afterwards.
    bool CanPayRebirth() => MainDataManager.itemMgr?.GetRebirthCost() is not { IS_ITEM: false } cost
        || CostUtil.checkCostAndGo(cost.COST_TYPE, cost.COST_VALUE, closePopup: false, afterCloseAll: true, () =>
        {
            Log.Info("MainSceneItem.AddOnHomeEvent");
            MainSceneItem.AddOnHomeEvent(ShowRebirthConfirm);
        });

    // Hides the loading indicator and shows a message if the request failed. Returns whether it succeeded.
    static bool IsGranted(APIError? error, bool ret)
    {
        MainDataManager.StartLoading(false, false);
        if (MainDataManager.instance.OrNull()?.IsError(error) != false)
            return false;
        if (!ret)
            PopupManager.ToastAlert(L.T("처리 중 오류가 발생했습니다."));
        return ret;
    }

    void AfterFreeRebirth(bool autoOpt)
    {
        var (scene, quests) = (KBattleScript.s_instance.OrNull(), MainDataManager.questMgr?.GetNewQuestManager().OrNull());
        if (autoOpt)
        {
            if (scene.Alive() && (scene.IsAutoTracking() || scene.getNowAttackMode() != PlayerAutoMode.MANUAL))
            {
                NPCFactory.SetRebirthNpc(true);
                quests.OrNull()?.ChaseRebirthGuide();
            }
            return;
        }
        var followed = quests.OrNull()?.selected_uq;   // The next call deselects it.
        scene.OrNull()?.SetAutoAttack(PlayerAutoMode.MANUAL, true);
        // He doesn't run into the same foe again by himself, but the player sees how to go on.
        if (followed != null)
            quests.OrNull()?.GetQuestCtrl(followed.QUEST_IDX).OrNull()?.WaitForTap();
        MainSceneItem.AddOnHomeEvent(() =>
        {
            if (LvUpGuideAlertPopupController.IsWantedBy(getMainUnit().USER_SEQ))
                PopupManager.showPopup("LevelUpGuideAlertPopup", isFirst: true);
        });
    }

    // --- Retrying a challenge stage

    public void RetryContents(Action? afterCharge) => Retry(afterCharge);

    public void Retry(Action? afterCharge)
    {
        if (Here is not { IS_CHALLENGE_STAGE: "Y" } stage || MainDataManager.userInfoMgr is not { } user)
            return;
        var table = MainDataProvider.getChallengeProvider();
        if ((table?.getInfoByStageIdx(stage.STAGE_IDX) ?? table?.getInfoByStageIdx(stage.BASE_STAGE_IDX)) is not { } challenge)
        {
            Log.Error($"No Challenge Info {stage.STAGE_IDX}");
            return;
        }
        NewQuestSceneManager.Clear();
        user.ClearEnterFieldStageIdx();
        if (challenge.DP_TRY_COUNT >= 1)
        {
            MainDataManager.getAreaNpcDataManager()?.InitTotalStageReward();
            user.EnterChallenge(challenge, noCheck: true, null);
        }
        else if (!challenge.CAN_CHARGE)
            PopupManager.ToastAlert(L.T("도전 횟수를 소진하여 더 이상 재도전 할 수 없습니다."));
        else if (TimerUtil.CheckResetDelay(challenge.TRY_CNT_IDX, SettingProvider.GlobalSetting.CHARGE_TRY_CNT_DELAY))
            PopupManager.ToastAlert(L.T("횟수 초기화 시간이 얼마 남지 않아 충전할 수 없습니다."));
        else
            user.ChargeTryCount(challenge.CHARGE_TRY_CNT_IDX, challenge.CHARGE_TYPE, challenge.CHARGE_EXP, () =>
            {
                MainDataManager.getTryCountDataManager()
                    ?.RefreshTryCount(challenge.CHARGE_TRY_CNT_IDX, challenge.STAGE_IDX, "CHALLENGE");
            }, afterCharge, closeAll: true);
    }

    // --- Paying to remove the debuff that a free revival has left

    public void ShowRebirthDebuffPopup()
    {
        var rules = SettingProvider.GlobalSetting;
        var type = rules.COST_TYPE_DEL_REBIRTH_DEBUFF ?? "";
        var discount = MainDataProvider.getLevelStatProvider()
            ?.getLevelStat("VIP", "V_REBIRTH_DISCOUNT", Server.userInfo?.VIP_LV ?? 0);
        var cost = DiscountedCost(calcEquation(rules.COST_DEL_REBIRTH_DEBUFF), discount?.VALUE ?? 0);
        MainDataManager.questMgr?.CancelQuest(false);
        var popup = PopupManager.showConfirmPopup(L.T("부활후유증 제거"), L.T("골드를 소모하여 후유증을 제거합니다."),
            Remove, static () => PopupManager.close(), "RebirthDebuffPopup", noClose: true);
        popup.OrNull()?.GetComponentBelow<CostController>().OrNull()?.SetCost(type, cost);

        void Remove()
        {
            if (!CostUtil.checkCostAndGo(type, cost))
                return;
            if (IS_REBIRTH_DEBUFF)
                DelRebirthDebuff();
            else
                PopupManager.ToastAlert(L.T("부활 후유증이 없습니다."));
        }
    }

    static int DiscountedCost(int cost, int percent) => cost - cost * percent / 100;

    /// <summary>Asks the server to remove the debuff that a free revival has left.</summary>
    public void DelRebirthDebuff()
    {
        MainDataManager.StartLoading(true, false);
        unit.delete_rebirth_debuff(Server, (reply, error) =>
        {
            if (IsGranted(error, reply.ret))
                PopupManager.close("RebirthDebuffPopup");
        });
    }
}
