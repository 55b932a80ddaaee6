using System.Numerics;

namespace Larkfield;

/// <summary>A popup for one quest step. It shows the conditions and rewards, and has a button to accept the step, start
/// it or claim its reward.</summary>
public class QuestInfoPopupController : Component
{
    const string Toast = "ToastAlertPopup", Sound = "Sound_UI_Total.UI_Alarm_Quest_";

    public QuestConditionInfoController? QCIC;

    /// <summary>The layer with the quest's conditions and rewards. It moves down by one line for each condition, so
    /// that the first condition always has the same position.</summary>
    public SceneObject? QuestInfoLayer;
    public UIGrid? rewardGrid;
    public string rewardslot = "QuestInfoRewardSlot";

    rk.UserQuest? main_quest;
    rk.Quest? quest;

    static QuestDataManager Quests => MainDataManager.getQuestDataManager()!;

    // If the hero falls, leaves the field or a match is found, that closes this popup. The reward is then offered again.
    protected override void OnDestroyed()
    {
        if (main_quest is { QUEST_STATUS: "DONE" } done && MainDataManager.instance.Alive()
            && (KBattleScript.getSelectedUnitObject() is { isDead: true } || KBattleScript.IsHoldLoading()
                || LoadingController.isLoadingStatus() || MainDataManager.userInfoMgr is { IsChangingStage: true }))
            DefaultQuestController.WaitWithReward(done.QUEST_IDX);
    }

    /// <summary>Whether the player can claim this quest's reward here.</summary>
    internal bool Offers(int quest) => main_quest is { QUEST_STATUS: "DONE" } done && done.QUEST_IDX == quest;

    public void setQuestInfo(rk.UserQuest user_quest)
    {
        (main_quest, quest) = (user_quest, user_quest.QUEST);
        setInfo();
    }

    public void setQuestInfo2(rk.Quest quest)
    {
        (this.quest, main_quest) = (quest, quest.USER_QUEST);
        setInfo();
    }

    void setInfo()
    {
        if (quest == null)
            return;
        GetComponent<DataMapper>().OrNull()?.setData(quest);
        if (QCIC.Alive())
        {
            QCIC.Object.SetActive(true);
            QCIC.setUserQuest(quest);
            QCIC.setController(Object);
        }
        DrawRewards();
        if (QuestInfoLayer.Alive())
            QuestInfoLayer.Transform.LocalPosition = new Vector3(0, 180 - 30 * quest.CONDITIONS.Count, 0);
    }

    void DrawRewards()
    {
        if (!rewardGrid.Alive())
            return;
        VLUtil.DestroyAllChildren(rewardGrid);
        var provider = MainDataProvider.getRewardProvider();
        foreach (var row in provider?.getList("QUEST", $"{quest!.QUEST_IDX}", quest.QUEST_ORDER) ?? [])
        {
            var slot = PrefabMananger.SlotInstantiateToParentLocalZero(rewardslot, rewardGrid.Transform);
            if (!slot.Alive())
                continue;
            var reward = provider!.GetReceivedReward(row);
            // Skips items that exist only for the quest, because they aren't a reward.
            if (reward.REWARD_TYPE == "ITEM" && MainDataProvider.getItemProvider()?.getInfo(reward.REWARD_VALUE)?.INVEN_TYPE == "QUEST")
            {
                slot.SetActive(false);
                continue;
            }
            slot.GetComponent<DataMapper>().OrNull()?.setData(reward);
            slot.Name = $"REWARD_{row.REWARD_SEQ}";
        }
        rewardGrid.Reposition();
        VLUtil.ResetPosition(rewardGrid);
    }

    public void ReceiveQuest()
    {
        if (quest is { IS_POSSIBLE: false })
        {
            PopupManager.ToastAlert(rk.Texts.Fill("Lv. {0}부터 맡을 수 있습니다.", quest.REQUIRE_LV), Toast, 2, false, false);
            return;
        }
        var stage = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
        var held = stage?.STAGE_TYPE == "RVR" ? Quests.getRVRSubQuestCnt(stage) : Quests.getOpenSubQuestCnt();
        var most = MainDataProvider.getSettingProvider()?.getIntValue("SUB_QUEST_INVEN_COUNT", 10) ?? 10;
        if (held >= most)
        {
            PopupManager.ToastAlert(L.T("더 이상 퀘스트를 받을 수 없습니다.\n(서브 퀘스트 최대 _CNT_개)")!.Replace("_CNT_", $"{most}"), Toast, 2,
                false, false);
            return;
        }
        Quests.receiveQuest(quest!, () =>
        {
            CloseThis();
            SoundGroups.Play(Sound + "Accept");
            TalkToGiver(quest!);
        });
    }

    // If the quest begins with a talk to the NPC who gives it, the player is already in front of them, so the talk follows at
    // once.
    static void TalkToGiver(rk.Quest step)
    {
        if (step.PROCESS_TYPE == "NPC" && MainSceneItem.peek_scene() == "UI_NPC2"
            && MainDataProvider.getNpcProvider()?.SELECTED_NPC is { } giver && giver.NPC_IDX == step.PROCESS_TARGET_IDX)
            Quests.loadUserQuest(() =>
            {
                LeaveScreens();
                PopupManager.showNpcPopup(giver, true, step.QUEST_IDX);
            }, is_first_request: false, update_npc: true);
    }

    public void doQuest()
    {
        if (TakesReward())
            return;
        LeaveScreens();
        KBattleScript.CheckCutScene(Do);
    }

    public void doQuest2()
    {
        if (TakesReward())
            return;
        LeaveScreens();
        UIOnOffManager.SetByTag("SET_NORMAL", true);
        Do();
    }

    bool TakesReward()
    {
        if (quest?.POPUP_BTN_STATUS != "QUEST_DONE")
            return false;
        ReceiveReward();
        return true;
    }

    void Do()
    {
        Quests.DoQuestByPopup(main_quest!);
        PopupManager.close(false);
    }

    static void LeaveScreens()
    {
        if (!MainSceneItem.IsHome())
            MainSceneItem.UnloadAllUI(true, true);
    }

    public void ReceiveReward()
    {
        if (main_quest is not { QUEST: { } step } held)
            return;
        Quests.receiveQuestReward(step, () =>
        {
            CloseQuestSlot();
            CloseThis();
        }, () => Quests.TellOpened(held.QUEST_IDX, held.QUEST_ORDER));
    }

    public void GiveUpQuest()
    {
        if (main_quest?.QUEST is { } step)
            Quests.giveUpQuest(step, () =>
            {
                CloseQuestSlot();
                SoundGroups.Play(Sound + "Cancel");
                CloseThis();
            });
    }

    // Closes only this popup. When the server replies, another popup may already be in front.
    void CloseThis()
    {
        if (this.Alive())
            PopupManager.close(Object);
    }

    void CloseQuestSlot()
    {
        if (main_quest != null)
            Quests.GetNewQuestManager().OrNull()?.RemoveQuest(main_quest);
    }

    /// <summary>Does nothing. Exists only because `QuestConditionInfoController` calls it.</summary>
    public void startCheckQuestDone() { }
    public void rechaseQuest() { }
    public void checkChaseQuestTarget() { }

    public void checkDone()
    {
        if (main_quest != null && Quests.getUserQuestInfo(main_quest.QUEST_IDX) is { QUEST_STATUS: "REWARD_DONE" } now
            && now.QUEST?.AUTO_COMPLETE == "Y")
            PopupManager.close(Object);
    }

    public void checkRewardDone()
    {
        if (main_quest != null && this.Alive()
            && Quests.getUserQuestInfo(main_quest.QUEST_IDX, main_quest.QUEST_ORDER)?.QUEST_STATUS == "REWARD_DONE")
            PopupManager.close(Object);
    }
}

/// <summary>Opens the info popup for the quest of this slot.</summary>
public class SubQuestInfoController : Component
{
    public void ReceiveSubQuest()
    {
        if (GetComponent<DataMapper>().OrNull()?.getData<rk.Quest>() is not { USER_QUEST: { } held })
            return;
        if (PopupManager.isPopupOn())
            PopupManager.close(true);
        if (PopupManager.showPopup("QuestInfo", false, false).OrNull()?.GetComponent<QuestInfoPopupController>() is { } popup)
            popup.setQuestInfo(held);
    }
}
