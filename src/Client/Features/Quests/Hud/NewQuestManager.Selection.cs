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
        selected_uq = followed = uq;
        ForgetReturn();
    }

    // The selected quest. It is static, so that it stays selected when the hero enters another field.
    static rk.UserQuest? followed;

    // The quest that is selected when the hero comes back from a dungeon or match, if it has reached this step.
    static (int Quest, int Step) afterReturn;

    // A quest that has led the hero until its end. The next quest leads him on when the player has taken the reward.
    static rk.UserQuest? ledToReward;

    [ResetAt(Moment.Title)]
    static void ForgetFollowed() => (followed, afterReturn, ledToReward, StaysByChoice) = (null, default, null, false);

    /// <summary>Called when a quest step has opened a screen. The quest isn't selected in the next field, where it would
    /// open that screen again. If the player enters a dungeon or match from the screen, the quest is selected again when the
    /// hero comes back and has reached `step`.</summary>
    internal static void SelectAfterReturn(rk.UserQuest uq, int step)
        => (followed, afterReturn, StaysByChoice) = (null, (uq.QUEST_IDX, step), false);

    /// <summary>Called when the player chooses to go on in a dungeon or tower. No hand leads him out of it any
    /// more.</summary>
    internal static void StayByChoice() => StaysByChoice |= StoryGoesOnController.IsStoryElsewhere;

    /// <summary>Whether the player goes on by choice in a dungeon or tower, although the story goes on outside.</summary>
    internal static bool StaysByChoice { get; private set; }

    /// <summary>Whether the story has led the hero into this dungeon, tower or match, to fight there.</summary>
    internal static bool HasLedIntoFight(rk.Stage here) => afterReturn.Quest != 0 && Quests is { } quests
        && (here.STAGE_TYPE == "PVP" ? quests.DoesStoryWaitFor("PVP_SCORED")
            : quests.WhatStoryWaitsFor("STAGE")?.CONDITION_IDX == here.STAGE_IDX);

    /// <summary>Called when a quest that leads the hero is done and only its reward is left.</summary>
    internal static void SelectAfterReward(rk.UserQuest uq) => ledToReward = uq;

    /// <summary>Called when the player selects another quest or takes over the hero: no quest is then selected after a
    /// reward, dungeon or match. Those after a dungeon or match stay selected inside of it, where the player always takes
    /// over.</summary>
    internal static void ForgetReturn()
    {
        ledToReward = null;
        if (Quests?.IsInFreeStage == true)
            afterReturn = default;
    }

    // Also true where the step itself goes on, if its screen was only the door to this place.
    static bool HasReturnedFor(rk.UserQuest uq, int step)
        => Quests?.IsInFreeStage == true && afterReturn.Quest == uq.QUEST_IDX
            && (step >= afterReturn.Step || uq.QUEST?.LOC_TARGET_IDX == KBattleScript.CurrentStageIdx);

    static bool Succeeds(rk.UserQuest uq, rk.UserQuest done) => uq.QUEST_TYPE == done.QUEST_TYPE
        && (uq.QUEST?.PRE_QUEST1_IDX == done.QUEST_IDX || uq.QUEST?.PRE_QUEST2_IDX == done.QUEST_IDX);

    static bool IsFollowed(rk.UserQuest uq) => HasReturnedFor(uq, uq.QUEST_ORDER)
        || ledToReward is { } done && Succeeds(uq, done)
        || followed is { } quest && quest.QUEST_IDX == uq.QUEST_IDX && quest.QUEST_ORDER == uq.QUEST_ORDER;

    public void CancelAutoQuest()
    {
        var slot = SelectedSlot;
        selected_uq = followed = null;   // Clear both fields first, because `stop_dododo` may call this method again.
        Lead.By = Wish.Player;
        slot.OrNull()?.stop_dododo();
        CancelOtherSlot();
    }

    /// <summary>Deselects the quest without stopping the hero, because the player moves him by hand.</summary>
    internal void Deselect(DefaultQuestController slot)
    {
        if (SelectedSlot == slot)
            selected_uq = followed = null;
        slot.SetFocus(false);
    }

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

    /// <summary>Whether the hero has done what the story wanted in this dungeon or tower, and the story goes on
    /// outside.</summary>
    internal static bool IsStoryOutside => Quests is { IsInFreeStage: false } quests
        && quests.getMainQuestList().Exists(held => held.QUEST_IDX == afterReturn.Quest && held.QUEST_ORDER >= afterReturn.Step);

    /// <summary>Whether the hero is following the selected quest by himself right now.</summary>
    internal bool LeadsNow => LeadsLater && SelectedSlot is { IsDoneOnAScreen: false } slot && slot.IS_FOCUSED();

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
