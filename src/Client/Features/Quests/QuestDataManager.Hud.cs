namespace Larkfield;

// Access to the quest list on the field's HUD, which registers itself here. Without it, these calls do nothing.
public partial class QuestDataManager
{
    SceneObject? QuestManagerObj;
    NewQuestManager? nqm;
    rk.Npc? casting_npc;

    public void SetQuestManager(SceneObject go) => (QuestManagerObj, nqm) = (go, go.GetComponent<NewQuestManager>());
    public SceneObject? GetQuestManager() => QuestManagerObj;

    public NewQuestManager? GetNewQuestManager()
    {
        if (!nqm.Alive() && QuestManagerObj.Alive())
            nqm = QuestManagerObj.GetComponent<NewQuestManager>();
        return nqm.OrNull();
    }

    NewQuestManager? HudList => QuestManagerObj.Alive() ? GetNewQuestManager() : null;

    public void StartDialogueScene(rk.UserQuest uq) => HudList.OrNull()?.StartDialgueScene(uq);
    public void DoQuest(rk.UserQuest uq) => HudList.OrNull()?.DoQuest(uq);
    public void DoQuestByPopup(rk.UserQuest uq)
    {
        CancelQuest(false);
        DoQuest(uq);
    }

    public void DoQuestInCutScene() => HudList.OrNull()?.DoQuest();
    public void ReleaseQuestAll() => HudList.OrNull()?.releaseQuestDic(true);
    public void IsFocused() => HudList.OrNull()?.CancelAutoQuest();
    public bool IS_CHASE_QUEST() => HudList.OrNull()?.IS_SELECTED_CHASING() == true;
    public void StopChase() => HudList.OrNull()?.StopChase();
    public void StartChase() => HudList.OrNull()?.StartChase();
    public bool checkHaveStartSceneQuest() => GetNewQuestManager().OrNull()?.HaveStartSceneQuest() == true;
    public void DoRepeatQuest() => GetNewQuestManager().OrNull()?.DoRepeatQuest();

    /// <summary>Stops moving the hero towards a quest's goal. With `setAuto`, he then fights automatically until he
    /// leaves the field, and a quest may still lead him on after a dungeon or a reward.</summary>
    public void CancelQuest(bool setAuto)
    {
        if (!QuestManagerObj.Alive())
            return;
        var tracking = setAuto && KBattleScript.s_instance.OrNull() is { currentTracking: not null } scene ? scene : null;
        // `CancelAutoQuest` changes the mode, so read the mode first.
        var mode = tracking.OrNull()?.ChosenMode ?? PlayerAutoMode.MANUAL;
        HudList.OrNull()?.CancelAutoQuest();
        if (!setAuto)
            NextLead.Forget();
        tracking.OrNull()?.FightOnAlone(mode);
    }

    // --- Visits to an NPC that first show a cast bar

    public void WaitNpcCasting(rk.Npc npc) => casting_npc = npc;

    public void DoneNpcCasting(int npc_idx)
    {
        if (casting_npc is not { } npc)
            return;
        casting_npc = null;
        PopupManager.showNpcPopup(npc, false, 0);
    }

    public void CancelNpcCasting(int npc_idx)
    {
        casting_npc = null;
        HudList.OrNull()?.NpcCastingCancel(npc_idx);
    }

    public void ShowNotProvide() => PopupManager.ToastAlert(L.T("수행 기능을 지원하지 않습니다."), Toast, 2, false, false);

    public void ShowTutorialFinishEffect()
    {
        const int AboveAll = 1100000;
        var popup = PopupManager.ToastPopup("TutorialEndPopup", 3, null);
        if (popup.OrNull()?.Find("Panel").OrNull()?.GetComponent<Panel>() is { } panel)
            panel.depth = AboveAll;
    }
}
