namespace Larkfield;

// Completing a quest step: its end scene, the server's confirmation and the reward.
public partial class DefaultQuestController
{
    const string Toast = "ToastAlertPopup", RewardPopup = "QuestInfo";

    /// <summary>Called when all conditions of the quest step are met.</summary>
    public void startCheckQuestDone()
    {
        if (main_quest == null)
        {
            Log.Error("main_quest is null");
            return;
        }
        if (quest_info?.COMPLETE_TYPE != "SUMMARY" || main_quest.QUEST_STATUS == "DONE")
            return;
        EndScene(main_quest.clone());
    }

    /// <summary>Completes an errand whose monsters the hero has met in another stage. In the errand's own stage, its
    /// condition lines do it.</summary>
    public void checkDoneElsewhere()
    {
        if (completion != Completion.Open || TargetStage == CurrentStage?.STAGE_IDX
            || main_quest is not { QUEST_TYPE: not ("MAIN" or "STAGE"), IS_LV_DOABLE: true }
            || quest_info is not { PROCESS_TYPE: "STAGE", CONDITIONS.Count: > 0 } step || !Quests.IsInFreeStage)
            return;
        step.CONDITIONS.ForEach(condition => condition.SetKey(step));
        if (step.IS_QUEST_DONE)
            startCheckQuestDone();
    }

    public void EndScene(rk.UserQuest uq) => End(uq, isShared: false, _EndScene);

    /// <summary>Called when a party member has completed a shared quest step.</summary>
    public void ShareEndScene(rk.UserQuest uq) => End(uq, isShared: true, _ShareEndScene);

    void End(rk.UserQuest uq, bool isShared, Action then)
    {
        if (main_quest == null || uq.QUEST_IDX != main_quest.QUEST_IDX || uq.QUEST_ORDER != main_quest.QUEST_ORDER || IsEnding)
        {
            if (q_log)
                Log.Info($"$$$$ {uq.QUEST_IDX}/{uq.QUEST_ORDER} is not {main_quest?.QUEST_IDX}/{main_quest?.QUEST_ORDER} $$$$");
            return;
        }
        completion = Completion.Ending;
        // If a party member has completed the step, the quest stays selected, so that the next step leads on.
        stopChase(true, ignoreOnCancel: isShared);
        NewQuestSceneManager.SetQuestEndScene(uq, then);
        if (quest_info?.PROCESS_TYPE == "NPC")
            Battle.OrNull()?.CancelNPCCamera();
    }

    protected virtual void _EndScene()
    {
        if (!this.Alive())
            return;
        Quests.QuestDone(main_quest!.QUEST_IDX, main_quest.QUEST_ORDER, ResultScene, LetRepeat);
        SoundGroups.Play("Sound_UI_Total.UI_Alarm_Quest_Complete");
    }

    protected virtual void _ShareEndScene()
    {
        if (!this.Alive() || main_quest!.QUEST_STATUS != "OPEN")
            return;
        Quests.QuestDone(main_quest.QUEST_IDX, main_quest.QUEST_ORDER, SharedResultScene, LetRepeat);
    }

    // Lets the player try again to complete the quest step after the server has refused it.
    void LetRepeat()
    {
        if (!this.Alive())
            return;
        completion = Completion.Refused;
        NewQuestSceneManager.ResetQuestScene(main_quest!);
        SetFocus(false);
    }

    void ResultScene()
    {
        // At once: the step's result may have to wait for the end of a talk, and the companions would stand there meanwhile.
        if (quest_info?.SHARE_YN == "Y")
            Quests.sendShareQuestDone(quest_info, null);
        ShowResult(EndQuest);
    }

    void SharedResultScene() => ShowResult(EndQuest);

    void ShowResult(Action then)
    {
        if (!this.Alive())
            WaitWithReward(main_quest!.QUEST_IDX);   // The hero has left the field before the server's answer.
        else if (main_quest!.QUEST is { RESULT_DP_TYPE: > 0 } && NewQuestSceneManager.IsSceneShown)
            // The result would end the movie or talk of another quest, which the player would never see again. It looks in each
            // frame, to come ahead of the news that follows the scene.
            VLUtil.Invoke2(MainDataManager.instance!, () => ShowResult(then), 0, "");
        else
            NewQuestSceneManager.SetQuestResultScene(main_quest, then);
    }

    void EndQuest()
    {
        if (!this.Alive())
            return;
        // This call destroys the quest's slot, but the line below must still run.
        List.OrNull()?.EndQuest(main_quest!);
        PopupManager.CheckRebirthPopup();
    }

    /// <summary>Shows the quest's new state, which may also be an earlier step.</summary>
    public void UpdateQuest(rk.UserQuest uq)
    {
        (main_quest, quest_info) = (uq, uq.QUEST);
        ReloadInfo();
        if (uq.QUEST_STATUS != "DONE")
        {
            completion = Completion.Open;   // The quest may have returned to an earlier step, which must be able to end again.
            SetQuestCondition();
            return;
        }
        if (LeadsElsewhere)
            WaitWithReward(uq.QUEST_IDX);
        else
        {
            var wasLed = IS_FOCUSED();
            stopChase(false);
            Quests.CancelQuest(false);
            if (wasLed)
            {
                NextLead.SelectAfterReward(uq);
                FightOnForReward();
            }
            else
                WaitWithReward(uq.QUEST_IDX);
        }
        SetFocus(false);
    }

    // Lets a hero whom the quest has led fight off his attackers before its reward is offered. Without the player, he
    // would only stand there. The reward's window pauses the fight, so it may open before the end. The map and the chat don't,
    // so he also strikes back while the window waits for them.
    void FightOnForReward()
    {
        var (opensAt, isLeft) = (Clock.GameTime + LongestFight, false);
        VLUtil.Invoke2(MainDataManager.instance!, Look, 0, "");   // By then, the quest's result stands in the line of announcements.

        void Look()
        {
            // The hero may be in another field by now, and the player may fight by hand or have sent him elsewhere.
            if (!this.Alive() || isLeft || IsHeroDead || !GivesRewardHere
                || TraceUtil.IsUnderWay && Battle is not { currentTracking: TrackToAttackers })
            {
                WaitWithReward(main_quest!.QUEST_IDX);
                return;
            }
            if (main_quest!.QUEST_STATUS != "DONE" || IsRewardOffered(main_quest.QUEST_IDX))
                return;
            if (IsPlayerElsewhere)
                opensAt = Clock.GameTime + LongestFight;
            if (IsPlayerElsewhere || (KBattleScript.IsInFight ? Clock.GameTime < opensAt
                : AnnouncementTurn.IsResultUnread || KBattleScript.IsPlayerSteering))
            {
                if (KBattleScript.IsInFight && !TraceUtil.IsUnderWay)
                    TraceUtil.FightBack(() => isLeft = true);
                VLUtil.Invoke2(MainDataManager.instance!, Look, LookEvery, "");
                return;
            }
            if (TraceUtil.IsUnderWay)
                TraceUtil.StopTrace(true, ignoreOnCancel: true);
            ShowQuestInfoPopup();
        }
    }

    // Whether the reward's window would close what the player is using, such as the map, a question or a message that he
    // writes.
    static bool IsPlayerElsewhere => !AnnouncementTurn.IsFieldInView || InputField.Active.Alive();

    // In a dungeon or match, only the quests whose goal it is give their reward. An errand that is done by going there doesn't.
    bool GivesRewardHere => !LeadsOutOfFight || main_quest?.QUEST_TYPE == "STAGE";

    static bool IsHeroDead => KBattleScript.getSelectedUnitObject() is { isDead: true };

    internal static bool IsRewardOffered(int quest) => PopupManager.list.Exists(popup
        => popup.OrNull()?.GetComponent<QuestInfoPopupController>().OrNull()?.Offers(quest) == true);

    // Whether the hero is being led to another quest or place.
    bool LeadsElsewhere => !IS_FOCUSED()
        && (TraceUtil.IsUnderWay || List.OrNull()?.selected_uq is { } selected && selected.QUEST_IDX != main_quest!.QUEST_IDX);

    /// <summary>Offers the quest's reward when the hero has arrived and the player does nothing else, so that its window neither
    /// stops nor closes anything. The hero may then be in another field, where the quest has a new slot.</summary>
    internal static void WaitWithReward(int quest) => VLUtil.Invoke2(MainDataManager.instance!, () =>
    {
        if (IsRewardOffered(quest))
            return;   // The player has opened the window himself. It mustn't open again when he closes it.
        var slot = Quests.GetNewQuestManager().OrNull()?.GetQuestCtrl(quest);
        var mustLeave = !Quests.IsInFreeStage && slot is not { GivesRewardHere: true };
        if (mustLeave || TraceUtil.IsUnderWay || !Calm.IsNow || IsPlayerElsewhere || IsHeroDead || AnnouncementTurn.IsResultUnread)
            WaitWithReward(quest);
        else if (slot is { main_quest.QUEST_STATUS: "DONE" })
            slot.ShowQuestInfoPopup();
    }, LookEvery, "");

    // Whether the reward's window has opened.
    bool isRewardShown;

    /// <summary>Whether the player has closed the reward's window without taking the reward.</summary>
    internal bool IsRewardLeft => isRewardShown && !IsRewardOffered(main_quest!.QUEST_IDX);

    /// <summary>Opens the popup where the player claims the quest's reward.</summary>
    public void ShowQuestInfoPopup() => MainSceneItem.AddOnHomeEvent(() =>
    {
        if (!this.Alive() || main_quest == null)
            return;
        if (UIOnOffManager.getCurrentTag() == "SET_WORLDMAP")
            UIOnOffManager.SetByTag("SET_NORMAL", true);
        if (Battle.OrNull()?.FindUserUnit(Session.vsession?.userInfo?.USER_SEQ ?? 0) is { isDead: true })
        {
            Log.Error("mainUnit is dead. / this function is try close rebirth popup.");
            return;
        }
        if (PopupManager.isPopupOn())
            PopupManager.close(isAll: true);
        main_quest = Quests.getUserQuestInfo(main_quest.QUEST_IDX, main_quest.QUEST_ORDER) ?? main_quest;
        quest_info = main_quest.QUEST;
        if (main_quest.QUEST_STATUS != "REWARD_DONE"
            && PopupManager.showPopup(RewardPopup, false, true).OrNull()?.GetComponent<QuestInfoPopupController>() is { } popup)
        {
            popup.setQuestInfo(main_quest);
            isRewardShown = true;
        }
    });
}
