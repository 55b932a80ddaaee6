namespace Larkfield;

// How a quest leads the hero. The player selects it by a tap on its slot, and its next steps start without one.
//
// While it is selected (`IS_FOCUSED`), the hero first waits until the player has read about the step (`IsAboutToBegin`).
// Then he goes to its goal (`chase_mode`), or its screen opens. Both are true if he has set off while the player still
// reads, as after a scene.
public partial class DefaultQuestController
{
    /// <summary>Whether the selected quest is about to start, after a pause for the player to read. A tap starts it
    /// immediately.</summary>
    internal bool IsAboutToBegin { get; private set; }

    // Whether the hero is moving to this quest's goal, or fights off his attackers before the step opens a screen.
    bool chase_mode;

    // When the step's screen opens even if the hero's attackers aren't beaten yet, in seconds of game time. Set from the
    // beginning of that fight until the screen opens.
    double? opensAt;

    // When the step, or the next of its conditions, began without a tap, in seconds of game time. Infinity after a tap.
    double waitsSince = double.PositiveInfinity;

    // Whether a light on this slot offers the step while it doesn't lead the hero, because he waits for a tap or because the
    // player does something else instead of waiting for the step's screen.
    bool isOffered;

    public bool IS_FOCUSED() => FocusLayer is { } layer && layer.Alive() && layer.ActiveSelf;

    /// <summary>Whether the hero stands and waits until the player has read the step's story text. Not true in the first
    /// second, in which the player sees how a fight ends.</summary>
    internal bool IsWaitingForReader => IsAboutToBegin && StoryTale.IsBeingTold && Clock.GameTime - waitsSince > 1;

    // Whether the player has steered the hero while he stood and waited.
    bool HasSteeredMeanwhile => !chase_mode && IsInOpenField && KBattleScript.HasSteeredInWait(waitsSince);

    // Not true in dungeons, on an escort and in the prologue, where everybody steers at times.
    internal static bool IsInOpenField => CurrentStage is { FIELD_TYPE: not "ID" } or { STAGE_TYPE: "GUILD_TOWN" };

    // Whether the player does something else while the step waits. A screen would interrupt him.
    bool IsPlayerBusy => KBattleScript.HasActedSince(waitsSince);

    /// <summary>Whether the selected quest leads the hero on without a tap, at the latest after a lesson or when the player has read
    /// about the step.</summary>
    internal bool GoesOn => (IS_FOCUSED() || MainDataManager.userInfoMgr is { IS_TUTORIAL_PLAYING: true })
        && !(IsAboutToBegin ? LeadsAwayFromErrand || HasSteeredMeanwhile || isOffered && IsPlayerBusy : SeeksMatch);

    // Whether the player seeks a match for the step. He may close its screen meanwhile.
    bool SeeksMatch => IsDoneOnAScreen && MainDataManager.matchMgr?.getWaitings().Count > 0;

    /// <summary>Whether a hand may point at this slot. Not while another quest is about to lead the hero.</summary>
    internal bool IsOffered => isOffered && !IS_FOCUSED() && List is not { IsAboutToLead: true };

    public void SetFocus(bool focus)
    {
        chase_mode &= focus;
        if (!focus)
            opensAt = null;
        FocusLayer.OrNull()?.SetActive(focus);
        StatusLayer.OrNull()?.SetActive(!focus && !IsEndOfStory
            && (isOffered || main_quest?.QUEST_TYPE == "MAIN" && quest_info?.GUIDE_YN == "Y"));
    }

    // Whether the quest step is done on a screen instead of in the field.
    internal bool IsDoneOnAScreen => quest_info?.PROCESS_TYPE == "ALL" && !chase_mode;

    // --- Selecting the quest

    /// <summary>Handles a tap on the quest's slot, which makes the hero follow the quest automatically, or stops
    /// him.</summary>
    public void dododo()
    {
        if (main_quest == null || IsEndOfStory)
            return;
        if (main_quest.QUEST_STATUS == "DONE")
        {
            ShowQuestInfoPopup();
            return;
        }
        if (qcic.OrNull()?.IsUserKillCondition() == true)
        {
            PopupManager.ToastAlert(L.T("PvP 퀘스트는 추적이 지원되지 않습니다."), Toast, 2, false, false);
            SetFocus(false);
            return;
        }
        if (quest_info is { IS_POSSIBLE: false } step && !IsInOtherFight)
        {
            TellRequiredLevel(step);
            return;
        }
        if (IsLeading && IsMeantToGoOn)
        {
            Lead.Ask();   // Another tap, unless it belongs to a double click, stops him.
            return;
        }
        TraceUtil.Toggle(IsLeading, Select, () =>
        {
            Battle.OrNull()?.TakeOver();
            isOffered = false;   // The player has just used this slot.
            ReleaseSelect();
        });
    }

    // Whether a tap can't be meant to stop the hero. Who has just closed a screen, or sees a new step, wants him to go on
    // and doesn't know that he already does. And who has reached somebody is about to talk.
    bool IsMeantToGoOn => Battle is { WasJustHidden: true } || Lead.IsUnnoticed
        || quest_info?.PROCESS_TYPE == "NPC" && Battle.OrNull()?.GetTrackingDistance() < TalkingDistance;

    // The distance in metres from which the hero talks to somebody.
    const float TalkingDistance = 3;

    // Whether a tap on the quest stops the hero instead of sending him off.
    bool IsLeading => IsInOtherFight
        ? !LeadsOutOfFight && List is { IsModeOver: false } && Battle is { IsLed: true } && Lead.By != Wish.Entry
        : IS_FOCUSED() && !IsDoneOnAScreen && !IsAboutToBegin;

    void Select()
    {
        SetFocus(true);
        if (quest_info?.PROCESS_TYPE != "SCENE")
            // The player goes on without the tutorial.
            World.FindComponent<RideTutorial>().OrNull()?.EndStep();
        Begin();
    }

    /// <summary>Selects the quest automatically when the hero enters its stage.</summary>
    public void SelectAtEntry() => SelectFor(Wish.Entry);

    // Selects the quest without a tap.
    void SelectFor(Wish by)
    {
        if (!IS_FOCUSED())
            dododo();
        if (IS_FOCUSED())
            Lead.Begin(by);
    }

    public void _dododo()
    {
        if (IsEndOfStory)
            return;
        SetFocus(true);
        Begin();
    }

    // Whether the hero is in a dungeon, raid or match that this quest step would interrupt.
    bool IsInOtherFight => CurrentStage is { FIELD_TYPE: "ID", STAGE_TYPE: not "GUILD_TOWN" } here
        && (TargetStage != here.STAGE_IDX || quest_info?.PROCESS_TYPE == "ALL")
        && (here.STAGE_TYPE is not ("ESCORT" or "TUTO" or "TUTO_BOSS")
            || Quests.getAllOpenQuestList().Any(uq => uq.QUEST?.LOC_TARGET_IDX == here.STAGE_IDX));

    // Whether the hero must leave his dungeon or match to go on with the quest.
    bool LeadsOutOfFight => TargetStage != CurrentStage?.STAGE_IDX && !Quests.IsInFreeStage;

    // Starts the step after a tap.
    void Begin()
    {
        IsAboutToBegin = false;
        waitsSince = double.PositiveInfinity;
        isOffered &= quest_info?.PROCESS_TYPE == "ALL";   // until its screen has opened
        if (IsInOtherFight)
        {
            TurnAwayFromFight(main_quest!);
            return;
        }
        List.OrNull()?.SetFocus(main_quest);
        StoryTale.Tell(main_quest!);
        StoryTale.StopWaiting();
        doQuest();
    }

    // Called when the player taps a quest that can't go on in the current dungeon or match. Asks whether to leave, if the
    // quest leads elsewhere.
    void TurnAwayFromFight(rk.UserQuest uq)
    {
        var leadsAway = LeadsOutOfFight;
        var mode = Battle.OrNull()?.ChosenMode ?? PlayerAutoMode.MANUAL;   // `ReleaseSelect` may change it.
        ReleaseSelect();
        if (List.OrNull()?.LeaveMode() == true)
            GoOnOutside();
        else if (leadsAway)
            // If the player answers no, the quest doesn't lead the hero when he leaves later.
            MainUIManager.instance.OrNull()?.ExitStage(() =>
            {
                GoOnOutside();
                MainUIManager.instance.OrNull()?.ExitStageNoConfirm();
            });
        else
        {
            // The hero stays in this fight. Its own quest leads him on, if it has one.
            List.OrNull()?.CancelAutoQuest();
            if (List.OrNull()?.StageSlot is { } own)
                own._dododo();
            else
                Battle.OrNull()?.FightOnAlone(mode);
            GoOnOutside();
        }

        void GoOnOutside() => NextLead.SelectAfterReturn(uq, uq.QUEST_ORDER + (leadsAway ? 0 : 1));
    }

    public void doQuest()
    {
        if (main_quest == null || quest_info is not { } step || IsEndOfStory)
            return;
        if (main_quest.QUEST_STATUS == "DONE")
        {
            ShowQuestInfoPopup();
            return;
        }
        if (IsEnding || IsInOtherFight)
            return;
        if (!step.IS_POSSIBLE)
        {
            ReleaseSelect();
            TellRequiredLevel(step);
            return;
        }
        if (completion == Completion.Refused && step is { COMPLETE_TYPE: "SUMMARY", IS_QUEST_DONE: true })
            // Try again to complete the step. Its conditions are already met, so no event will do it.
            startCheckQuestDone();
        else if (step.PROCESS_TYPE == "ALL")
            checkAllType();
        else if (step.PROCESS_TYPE == "SCENE")
            DoLesson();
        else if (step.LOC_TARGET_IDX > 0)
            startChase();
    }

    // Tells the player which level a quest step requires, and the name of another hero who has it.
    void TellRequiredLevel(rk.Quest step)
    {
        var strongest = MainDataManager.unitMgr?.getRealUnitList().MaxBy(hero => hero.LEVEL);
        PopupManager.ToastAlert(L.T("퀘스트 수행 레벨이 아닙니다."), Toast, 2, false, false);
        // A hero's own quest is for him alone.
        PopupManager.ToastAlert(step.QUEST_TYPE != "HERO" && strongest?.LEVEL >= step.REQUIRE_LV
            ? rk.Texts.Fill("{0}레벨에 이어집니다. 지금은 {1}이 이어 갈 수 있습니다.", step.REQUIRE_LV, strongest.HERO?.HERO_NAME_S)
            : rk.Texts.Fill("{0}레벨에 이어집니다.", step.REQUIRE_LV), Toast, 2, false, false);
    }

    // Does what the tutorial asks on the player's behalf, because he has tapped the quest: makes the hero walk or
    // mount.
    void DoLesson()
    {
        ReleaseSelect();
        // End a lesson that is left over from an earlier quest step. Otherwise, the next one couldn't start.
        World.FindComponent<SkillTutorial>().OrNull()?.EndStep();
        World.FindComponent<MoveTutorial>().OrNull()?.Walk();
        World.FindComponent<RideTutorial>().OrNull()?.Mount();
    }

    // --- Starting a step without a tap

    // Starts the quest's step. Before that, gives the player time to read the story text and urgent announcements, and to
    // choose from the menu, which a talk would cover.
    void DoWhenNewsIsTold(bool hasWaited = false)
    {
        if (!hasWaited)
            BeginUnasked();
        var isCovered = (hasWaited || !MainSceneItem.IsHome()) && !AnnouncementTurn.IsFieldInView;
        if (isCovered)
            // The player can't read the story text while a question or screen covers it, so its waiting time starts again.
            StoryTale.WaitAnew();
        // Never wait during a fight, because the hero would stand idle and die.
        IsAboutToBegin = isCovered || !KBattleScript.IsInFight
            && (isLessonHeld || StoryTale.IsBeingTold || AnnouncementTurn.IsTellingUrgentNews || UnfoldedMenu.IsBeingRead);
        if (IsAboutToBegin)
        {
            FightBackMeanwhile();
            VLUtil.Invoke2(this, GoOnWaiting, LookEvery, "");
        }
        else if (hasWaited && !IS_FOCUSED())
        {
            // During the wait, the player has taken over or turned to another quest.
            if (KBattleScript.s_lastCommandTime > waitsSince && IsInOpenField && List is { selected_uq: null })
                Offer();
        }
        else if (LeadsAwayFromErrand || HasSteeredMeanwhile)
            WaitForTap();
        else
        {
            Lead.GoOn();
            doQuest();
        }
    }

    // Lets a hero who waits because something covers the field fight off his attackers. The map doesn't pause the fight, as a
    // talk does, and by himself he strikes back too seldom.
    void FightBackMeanwhile()
    {
        if (IS_FOCUSED() && KBattleScript.IsInFight && !FieldCover.IsAnyShown && !TraceUtil.IsUnderWay
            && Battle is { autoMode: PlayerAutoMode.MANUAL })
            TraceUtil.FightBack();
    }

    /// <summary>Stops leading the hero until the player taps this slot, to which a light draws his eyes.</summary>
    internal void WaitForTap()
    {
        isOffered = true;
        ReleaseSelect();
    }

    /// <summary>Draws the player's eyes to this slot, which waits for his tap, by a light.</summary>
    internal void Offer()
    {
        isOffered = true;
        SetFocus(false);
    }

    // Called when the step, or the next of its conditions, begins without a tap.
    void BeginUnasked() => (waitsSince, isOffered) = (Clock.GameTime, quest_info?.PROCESS_TYPE == "ALL" && GetQuestMobList() == null);

    // Whether the quest would lead the hero out of a realm battle although a daily quest is still open.
    bool LeadsAwayFromErrand => CurrentStage is { STAGE_TYPE: "RVR" } here && TargetStage != here.STAGE_IDX
        && Quests.getAllOpenQuestList().Any(uq => uq is { QUEST_TYPE: "DAILY", QUEST_STATUS: "OPEN" });

    void GoOnWaiting()
    {
        if (IsAboutToBegin)   // The player may have started the quest by a tap in the meantime.
            DoWhenNewsIsTold(true);
    }

    /// <summary>Stops the hero while the player is asked whether to play a tutorial, and continues the quest after the
    /// answer.</summary>
    internal void WaitForAnswer()
    {
        if (!chase_mode)
            return;
        stopChase(false);
        if (double.IsFinite(waitsSince))
            waitsSince = Clock.GameTime;   // The player may have steered on the way, which doesn't end the lead.
        DoWhenNewsIsTold(true);
    }

    // --- Stopping the hero

    public void ReleaseSelect()
    {
        List.OrNull()?.SetFocus(null);
        stop_dododo();
    }

    public void stop_dododo()
    {
        SetFocus(false);
        stopChase(false);
    }

    public void start_dododo() => startChase();

    /// <summary>Stops the hero's walk or hunt. With `check_active`, only if this quest leads him. A stopped walk to an NPC
    /// also deselects the quest, unless `ignoreOnCancel` is true.</summary>
    public void stopChase(bool check_active, bool ignoreOnCancel = false)
    {
        if (check_active && !IS_FOCUSED())
            return;
        chase_mode = false;
        TraceUtil.StopTrace(false, ignoreOnCancel);
    }
}
