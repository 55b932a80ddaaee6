namespace Larkfield;

// Selects a quest in the list on the HUD, and lets it guide the hero.
public partial class NewQuestManager
{
    List<DefaultQuestController> Slots => [.. (QuestDic?.Values ?? Enumerable.Empty<SceneObject>()).Where(slot => slot.Alive())
        .Select(slot => slot.GetComponent<DefaultQuestController>()).OfType<DefaultQuestController>()];

    DefaultQuestController? SlotOf(int? quest_idx)
        => quest_idx is { } idx && QuestDic?.GetValueOrDefault(idx) is { } slot && slot.Alive()
            ? slot.GetComponent<DefaultQuestController>() : null;

    DefaultQuestController? SelectedSlot => SlotOf(selected_uq?.QUEST_IDX);

    /// <summary>The first open quest that belongs to the current stage, such as the aim of a dungeon.</summary>
    internal DefaultQuestController? StageSlot => Quests?.getStageQuestList()?.Select(quest => SlotOf(quest.QUEST_IDX))
        .FirstOrDefault(slot => slot is { main_quest.QUEST_STATUS: "OPEN" });

    /// <summary>Selects a quest; null clears the selection.</summary>
    public void SetFocus(rk.UserQuest? uq)
    {
        if (uq != null && selected_uq != null && selected_uq.QUEST_IDX != uq.QUEST_IDX)
            CancelAutoQuest();
        else
            CancelOtherSlot();
        selected_uq = NextLead.InNextField = uq;
        NextLead.Forget();
    }

    public void CancelAutoQuest()
    {
        var slot = SelectedSlot;
        selected_uq = NextLead.InNextField = null;   // first, because `stop_dododo` may call this method again
        Lead.By = Wish.Player;
        slot.OrNull()?.stop_dododo();
        CancelOtherSlot();
    }

    /// <summary>Deselects the quest without stopping the hero, because the player moves him by hand.</summary>
    internal void Deselect(DefaultQuestController slot)
    {
        if (SelectedSlot == slot)
            selected_uq = NextLead.InNextField = null;
        slot.SetFocus(false);
    }

    /// <summary>Offers the selected quest, if it leads the hero through an open field, because the player takes over.</summary>
    internal void OfferSelected()
    {
        if (DefaultQuestController.IsInOpenField && SelectedSlot is { IsAboutToBegin: false } slot && slot.IS_FOCUSED())
            slot.Offer();
    }

    /// <summary>Whether a quest for beginners is open. A hand points at it as long as no quest is followed.</summary>
    internal bool GuidesBeginner => Slots.Exists(slot => slot.quest_info?.GUIDE_YN == "Y");

    void CancelOtherSlot()
    {
        Guide<FieldBossController>(FieldBoss).OrNull()?.StopHunt();
        Guide<MoveToNpcController>(Rebirth).OrNull()?.StopChaseNpc();
        Guide<QuestRepeatController>(Repeat).OrNull()?.StopChaseNpc();
        NpcNaviController.StopNpcTracking();
    }

    public bool IsFocused() => selected_uq != null;

    /// <summary>Whether this slot shows the selected quest, or the selected quest no longer has a slot.</summary>
    internal bool IsStillSelected(DefaultQuestController slot)
        => selected_uq != null && (SelectedSlot is not { } selected || !selected.Alive() || selected == slot);

    /// <summary>Whether the selected quest can make the hero walk to its goal by himself. In tutorial steps, the player
    /// has to steer him.</summary>
    internal bool LeadsLater => SelectedSlot is { } slot && slot.Alive() && slot.quest_info?.PROCESS_TYPE != "SCENE";

    /// <summary>Whether the selected quest lets the hero stand until the player has read its story text.</summary>
    internal bool IsWaitingForReader => SelectedSlot is { IsWaitingForReader: true };

    /// <summary>Whether the selected quest is about to lead the hero, who stands until the player has read the
    /// news.</summary>
    internal bool IsAboutToLead => SelectedSlot is { IsAboutToBegin: true };

    /// <summary>Whether the hero will follow the story as soon as the player has closed the open screen or popup.</summary>
    internal bool IsStoryWaiting => (!MainSceneItem.IsHome() || PopupManager.IsFieldCovered)
        && SelectedSlot is { IsAboutToBegin: true, main_quest.QUEST_TYPE: "MAIN" };

    /// <summary>Whether the hero is following the selected quest by himself right now.</summary>
    internal bool LeadsNow => LeadsLater && SelectedSlot is { IsDoneOnAScreen: false } slot && slot.IS_FOCUSED();

    /// <summary>Whether the hero goes on by himself with the selected quest, or with the next one of the story after its
    /// reward.</summary>
    internal bool GoesOn => LeadsLater && SelectedSlot is { GoesOn: true }
        || NextLead.StoryBeforeReward is { } done && SlotOf(done.QUEST_IDX) is not { IsRewardLeft: true };

    /// <summary>The monsters (MOB_IDX) that the player must still defeat for his open quests.</summary>
    internal HashSet<int> MonstersToDefeat => [.. Slots.Where(slot => slot.main_quest is { QUEST_STATUS: "OPEN", IS_LV_DOABLE: true })
        .SelectMany(slot => slot.GetQuestMobList() ?? [])];

    public bool IS_SELECTED_CHASING() => SelectedSlot.OrNull()?.IS_FOCUSED() == true;

    public void NpcCastingCancel(int npc_idx)
    {
        if (selected_uq?.QUEST is { PROCESS_TYPE: "NPC" } step && step.PROCESS_TARGET_IDX == npc_idx)
            CancelAutoQuest();
    }

    public void StopChase() => SelectedSlot.OrNull()?.stopChase(false);
    internal void WaitForAnswer() => SelectedSlot.OrNull()?.WaitForAnswer();
    public void StartChase() => SelectedSlot.OrNull()?.startChase();
    public void DoQuest() => SelectedSlot.OrNull()?.doQuest();
    public void DoQuest(rk.UserQuest? target_quest) => Tell(target_quest, "dododo");
    public void DoQuest2() => DoQuest(selected_uq);
    public void StartDialgueScene(rk.UserQuest? target_quest) => Tell(target_quest, "DialogueScene");

    void Tell(rk.UserQuest? quest, string message) => SlotOf(quest?.QUEST_IDX).OrNull()?.Object.Send(message, required: true);

    public void CheckShareQuestDone(int quest_idx, int quest_order)
    {
        if (SlotOf(quest_idx) is { main_quest: { } shown } slot && shown.QUEST_ORDER == quest_order)
            slot.ShareEndScene(shown);
    }

    public DefaultQuestController? GetQuestCtrl(int quest_idx) => SlotOf(quest_idx);
    public SceneObject? getMainQuestObject() => Slots.Find(slot => slot.main_quest?.QUEST_TYPE == "MAIN").OrNull()?.Object;
    public void ChaseRebirthGuide() => Guide<MoveToNpcController>(Rebirth).OrNull()?.MoveToNpc();
    public void DoRepeatQuest() => Guide<QuestRepeatController>(Repeat).OrNull()?.doQuest();

    /// <summary>Whether a quest is about to play its start scene. The loading screen then stays open until that scene
    /// closes it.</summary>
    public bool HaveStartSceneQuest()
    {
        var here = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX;
        var first = Quests?.getOpenQuestListByType("MAIN")?.Find(uq => uq is { QUEST_STATUS: "OPEN", IS_LV_DOABLE: true }
            && uq.QUEST is { START_SCENE_IDX: > 0 } step && step.START_SCENE_LOC_IDX == here);
        return QuestDic != null && first != null && SlotOf(first.QUEST_IDX) is { } slot && slot.WillPlayStartScene(first)
            && MainDataProvider.getSceneProvider()?.getInfo(first.QUEST!.START_SCENE_IDX) is { TYPE: { Length: > 0 } type }
            && !type.Equals("TOAST", StringComparison.OrdinalIgnoreCase);
    }
}
