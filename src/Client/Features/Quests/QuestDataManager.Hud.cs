namespace Larkfield;

// The way to the quest list in the field, which registers itself. Without it nothing happens.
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

    /// <summary>Stops leading the hero to a quest. With `setAuto` he then fights on automatically, until he leaves the
    /// field.</summary>
    public void CancelQuest(bool setAuto)
    {
        if (!QuestManagerObj.Alive())
            return;
        var tracking = setAuto && KBattleScript.s_instance.OrNull() is { currentTracking: not null } scene ? scene : null;
        var mode = tracking.OrNull()?.autoMode ?? PlayerAutoMode.MANUAL;   // the end of the quest's lead changes it
        HudList.OrNull()?.CancelAutoQuest();
        tracking.OrNull()?.FightOnAlone(mode);
    }

    // --- A visit that plays a casting first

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
