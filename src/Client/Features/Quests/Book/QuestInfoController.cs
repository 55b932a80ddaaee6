using RC;

namespace Larkfield;

/// <summary>Shows a quest and its buttons. Also used on list slots, where a tap selects the quest.</summary>
public class QuestInfoController : Component
{
    const string Toast = "ToastAlertPopup", NotHere = "현재 지역에서는 이동할 수 없습니다.";

    /// <summary>The `DataMapper` that holds the quest. If null, the one on this object is used.</summary>
    public DataMapper? dm;

    /// <summary>The scroll view with the quest's text.</summary>
    public ScrollView? contentsScroll;

    /// <summary>The screen that `goScene` opens.</summary>
    public string goSceneName = "";

    [State] public ChapterInitializer? chapInit;
    [State] public QuestCategoryGridController? categoryGrid;

    static QuestDataManager Quests => MainDataManager.getQuestDataManager()!;

    rk.Quest? Shown => dm.OrNull()?.getData<rk.Quest>();
    DataMapper? Own => GetComponent<DataMapper>();
    rk.Quest? OwnQuest => Own.OrNull()?.getData<rk.Quest>();

    protected override void OnEnabled()
    {
        dm = dm.OrNull() ?? Own;
        (chapInit, categoryGrid) = (GetComponentAbove<ChapterInitializer>(), GetComponentAbove<QuestCategoryGridController>());
    }

    // --- Selecting a quest

    public void showQuestInfo()
    {
        if (Shown is { } quest)
            chapInit.OrNull()?.setSelectedQuest(quest);
    }

    public void showQuestInfo2()
    {
        if (dm.OrNull()?.getData<rk.UserQuest>() is { } held)
            chapInit.OrNull()?.setSelectedQuest(held.QUEST);
    }

    public void showQuestDetailInfo()
    {
        if (Shown is { } quest)
            categoryGrid.OrNull()?.SelectQuest(quest);
    }

    public void showQuestDetail() => updateData(Quests.SELECTED_QUEST);

    public void updateData(rk.Quest quest)
    {
        if (!dm.Alive())
            return;
        dm.setData(quest);
        if (contentsScroll.Alive())
            VLUtil.Invoke2(this, () => contentsScroll.OrNull()?.ResetPosition(), 0.1f, "");
    }

    public void NextSubQuest() => Turn(Quests.getNextSubUserQuest);
    public void PrevSubQuest() => Turn(Quests.getPrevSubUserQuest);

    void Turn(Func<rk.UserQuest?, rk.UserQuest?> neighbour)
    {
        if (OwnQuest is { } quest && neighbour(quest.USER_QUEST)?.QUEST is { } other)
            Own!.setData(other);
    }

    // --- Starting, completing and cancelling a quest

    /// <summary>Handles the main button: claims the reward of a finished quest, or continues an open one.</summary>
    public void doQuest()
    {
        if (Shown?.BTN_QUEST is not { } held)
            return;
        switch (held.QUEST_STATUS)
        {
            case "DONE" when held.QUEST is { } done:
                ReceiveReward(done);
                break;
            case "DONE" or "CLOSED" or "GIVEUP" or "REWARD_DONE":
                break;
            case var _ when Quests.CheckQuestSlotByStage(held):
                LeaveScreens();
                Quests.DoQuestByPopup(held);
                break;
            default:
                Say("현재는 수행할 수 없습니다.");
                break;
        }
    }

    public void ReceiveReward(rk.Quest q)
    {
        var close = PopupManager.CloserOfFront();
        Quests.receiveQuestReward(q, () =>
        {
            CloseQuestSlot(q);
            close();
        }, () =>
        {
            Quests.TellOpened(q.QUEST_IDX, q.QUEST_ORDER);
            dm.OrNull()?.reloadData();
        });
    }

    public void GiveUpQuest()
    {
        if (Shown is { } quest)
            Quests.giveUpQuest(quest, () =>
            {
                CloseQuestSlot(quest);
                SoundGroups.Play("Sound_UI_Total.UI_Alarm_Quest_Cancel");
                dm.OrNull()?.reloadData();
            });
    }

    /// <summary>Removes the quest from the quest list on the HUD.</summary>
    public void CloseQuestSlot(rk.Quest? q)
    {
        if (q?.USER_QUEST is { } held && Quests.GetQuestManager().Alive())
            Quests.GetNewQuestManager().OrNull()?.RemoveQuest(held);
    }

    /// <summary>For developers: resets the quest's progress on the server.</summary>
    public void ResetQuest()
    {
        if (OwnQuest is not { } quest)
            return;
        vesper.reset_quest_Cheat(Session.vsession!, quest.QUEST_IDX, (_, error) =>
        {
            if (error != null)
                return;
            World.Find("NewQuestManager").OrNull()?.Send("ReDrawQuest");
            Quests.loadUserQuest(() => Quests.Fire("onDisplayConditionUpdate"), is_first_request: true, update_npc: true);
            NewQuestSceneManager.Clear();
        });
    }

    // --- Going to the NPC who gives the quest

    public void QuestConduct()
    {
        if (OwnQuest is not { } quest)
            return;
        PopupManager.showConfirmPopup(L.T("서브 퀘스트 수락"), L.T("해당 서브 퀘스트를 부여하는 NPC에게 이동하시겠습니까?"), () => GoToGiver(quest.NPC_IDX));
    }

    public void FindQuestNpc()
    {
        if (Shown is not { } quest || TellOfPreQuest(quest)
            || MainDataProvider.getNpcConditionProvider()?.getAvailNpcConditionList(quest.NPC_IDX) is not { Count: > 0 })
            return;
        PopupManager.showConfirmPopup(L.T("NPC 찾아가기"), L.T("해당 서브 퀘스트를 부여하는 NPC에게 이동 하시겠습니까?"), () => GoToGiver(quest.NPC_IDX));
    }

    // If another quest must be completed first, shows a message and returns true.
    static bool TellOfPreQuest(rk.Quest quest)
    {
        foreach (var idx in (int[])[quest.PRE_QUEST1_IDX, quest.PRE_QUEST2_IDX])
        {
            if (idx <= 0 || Quests.getUserQuestInfo(idx) is var before && before?.IS_DONE == true)
                continue;
            Say(before == null ? "[{1}]을 진행 할 수 없습니다." : "[{0}]을 완료해야만 [{1}]을 진행 할 수 있습니다.",
                before?.QUEST?.QUEST_TITLE, quest.QUEST_TITLE);
            return true;
        }
        return false;
    }

    // Moves the hero to the nearest stage where the NPC can be found, and to the NPC.
    static void GoToGiver(int npc_idx)
    {
        var places = (MainDataProvider.getNpcConditionProvider()?.getAvailNpcConditionList(npc_idx) ?? [])
            .Where(place => place.DEFAULT_YN == "Y" || place.DP_YN == "Y")
            .Select(place => (place, distance: KBattleScript.GetDistanceToNPCInStage(place.STAGE_IDX, 0)))
            .Where(found => found.distance >= 1 || TraceUtil.IsOffTheRoads(found.place.STAGE_IDX))
            .OrderBy(found => found.distance < 1).ThenBy(found => found.distance);
        if (places.Select(found => found.place).FirstOrDefault() is not { } nearest)
        {
            Say(NotHere);
            return;
        }
        LeaveScreens();
        TraceUtil.TravelTo(nearest.STAGE_IDX, () => TraceUtil.BeginTraceNpc(nearest.STAGE_IDX, npc_idx, explicitCancel: false,
            isWithFighting: false, cancelQuest: true, hasReached => Visit(hasReached, npc_idx)));
    }

    static void Visit(bool hasReached, int npc_idx)
    {
        if (hasReached)
            PopupManager.showNpcPopup(MainDataProvider.getNpcProvider()?.getInfo(npc_idx));
    }

    public void gogoQuest()
    {
        switch (OwnQuest)
        {
            case { PROCESS_TYPE: "STAGE" } quest:
                PopupManager.close(false);
                PopupManager.close(false);
                MainDataManager.getUserInfoDataManager()?.EnterField(
                    MainDataProvider.getStageProvider()?.getInfo(quest.PROCESS_TARGET_IDX), null, false, 0);
                break;
            case { PROCESS_TYPE: "NPC" } quest:
                WalkTo(quest.PROCESS_TARGET_IDX);
                break;
        }
    }

    public void doneQuest()
    {
        if (OwnQuest is { NPC_IDX: >= 1 } quest)
            WalkTo(quest.NPC_IDX);
    }

    static void WalkTo(int npc_idx)
    {
        if (MainDataProvider.getNpcProvider()?.getInfo(npc_idx) == null)
        {
            Log.Error($"NPC NULL : {npc_idx}");
            return;
        }
        NPCFactory.MoveToNpc(npc_idx, hasReached => Visit(hasReached, npc_idx));
        PopupManager.close(false);
    }

    // --- Switching screens

    public void goBack() => GetComponentAbove<SubMenuController>().OrNull()?.goBack();
    public void goScene() => MainSceneItem.LoadScenes(goSceneName, true, null, true);

    static void LeaveScreens()
    {
        if (MainSceneItem.sceneStack.Count > 1)
            MainSceneItem.UnloadAllUI(true, true);
    }

    static void Say(string text, params object?[] values)
        => PopupManager.ToastAlert(rk.Texts.Fill(text, values), Toast, 2, false, false);
}
