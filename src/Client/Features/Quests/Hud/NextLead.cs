namespace Larkfield;

/// <summary>Remembers which quest leads the hero on without a tap: behind a portal, after a dungeon or match, and after
/// a reward. `NewQuestManager` selects it as soon as it has a slot. There can be one of each at the same time, because a
/// dungeon has quests and rewards of its own.</summary>
static class NextLead
{
    /// <summary>The selected quest, which stays selected when the hero walks through a portal. Null once its step has opened
    /// a screen, because it would open it there again.</summary>
    internal static rk.UserQuest? InNextField { private get; set; }

    // The quest that leads on when the hero comes back from a dungeon or match, if it has reached this step. Outside, it is
    // forgotten when any quest is selected or the player takes over. Inside, he always fights by hand at times.
    static (int Quest, int Step) afterReturn;

    // Whether the hero has been in a dungeon or match since `afterReturn` was set.
    static bool hasBeenInside;

    // A quest that has led the hero until its end. The one that follows it leads on when the player has taken the reward.
    // It is forgotten when any quest is selected or the player takes over.
    static rk.UserQuest? afterReward;

    // The quest that was forgotten in this field. The one that follows it then offers to lead on.
    static rk.UserQuest? forgotten;

    /// <summary>Whether the player goes on by choice in a dungeon or tower, although the story goes on outside. Ends when
    /// he leaves, or turns to a quest again.</summary>
    internal static bool StaysInside { get; private set; }

    static QuestDataManager? Quests => MainDataManager.getQuestDataManager();
    static bool IsOutside => Quests is { IsInFreeStage: true };

    // --- What happens

    /// <summary>Called when a quest step has opened a screen, from which the player may enter a dungeon or match, and when
    /// he clicks a quest that can't go on in there. It leads on outside, if it has reached `step` by then.</summary>
    internal static void SelectAfterReturn(rk.UserQuest uq, int step)
    {
        (InNextField, afterReturn, StaysInside) = (null, (uq.QUEST_IDX, step), false);
        hasBeenInside = !IsOutside;
    }

    /// <summary>Called when a quest that leads the hero is done and only its reward is left.</summary>
    internal static void SelectAfterReward(rk.UserQuest done) => afterReward = done;

    /// <summary>Called when the player goes on in a dungeon or tower, although the story goes on outside.</summary>
    internal static void StayInside() => StaysInside = true;

    /// <summary>Called when the quest list starts, which stays when the hero enters another stage of the same level.</summary>
    internal static void EnterField()
    {
        StaysInside &= !IsOutside;
        hasBeenInside |= !IsOutside;
        forgotten = null;
    }

    /// <summary>Called when the quest list has selected a quest because it leads on.</summary>
    internal static void Begin()
    {
        if (afterReward != null)
            Lead.Begin(Wish.Reward);   // stays so in the next field
        Forget();
    }

    /// <summary>Called when a quest is selected, and when the player takes over the hero or sends him elsewhere.</summary>
    internal static void Forget()
    {
        (forgotten, afterReward) = (afterReward ?? forgotten, null);
        if (IsOutside)
            afterReturn = default;
    }

    [ResetAt(Moment.Title)]
    static void ForgetAll() => (InNextField, afterReturn, afterReward, forgotten, StaysInside) = (null, default, null, null, false);

    // --- What follows from it

    /// <summary>Whether this quest, which has no slot yet, leads the hero on.</summary>
    internal static bool Is(rk.UserQuest uq) => HasReturnedFor(uq, uq.QUEST_ORDER)
        || afterReward is { } done && Succeeds(uq, done)
        || InNextField is { } quest && quest.QUEST_IDX == uq.QUEST_IDX && quest.QUEST_ORDER == uq.QUEST_ORDER;

    static bool Succeeds(rk.UserQuest uq, rk.UserQuest done) => uq.QUEST_TYPE == done.QUEST_TYPE
        && (uq.QUEST?.PRE_QUEST1_IDX == done.QUEST_IDX || uq.QUEST?.PRE_QUEST2_IDX == done.QUEST_IDX);

    /// <summary>Whether the hero is back from a dungeon or match, and this quest leads on with `step`. Also true where its
    /// present step goes on, if the screen was only the door to this place.</summary>
    internal static bool HasReturnedFor(rk.UserQuest uq, int step) => IsOutside && afterReturn.Quest == uq.QUEST_IDX
        && (step >= afterReturn.Step || uq.QUEST?.LOC_TARGET_IDX == KBattleScript.CurrentStageIdx);

    /// <summary>Whether this quest has led the hero until its end, and he still waits for what follows.</summary>
    internal static bool HasLedToEnd(rk.UserQuest done) => afterReward?.QUEST_IDX == done.QUEST_IDX;

    /// <summary>The story's quest whose reward waits, if the next one then leads on. Otherwise null, as in a dungeon or match,
    /// where the hero has to fight first.</summary>
    internal static rk.UserQuest? StoryBeforeReward => afterReward is { QUEST_TYPE: "MAIN" } done && IsOutside ? done : null;

    /// <summary>Whether this quest, which has no slot yet, only offers to lead the hero on: the player has taken over before he took
    /// the last one's reward, or the hero is back from a dungeon or match without having done what it wanted there.</summary>
    internal static bool Offers(rk.UserQuest uq) => IsOutside && (forgotten is { } done && Succeeds(uq, done)
        || hasBeenInside && afterReturn.Quest == uq.QUEST_IDX && uq.QUEST_STATUS == "OPEN" && !HasReturnedFor(uq, uq.QUEST_ORDER));

    /// <summary>Whether the hero has done what the story wanted in this dungeon or tower, and the story goes on
    /// outside.</summary>
    internal static bool IsStoryOutside => !IsOutside && Quests?.getMainQuestList()
        .Exists(held => held.QUEST_IDX == afterReturn.Quest && held.QUEST_ORDER >= afterReturn.Step) == true;

    /// <summary>Whether the story has led the hero into this dungeon, tower or match, to fight there.</summary>
    internal static bool HasLedIntoFight(rk.Stage here)
        => afterReturn.Quest != 0 && Quests?.DoesStoryWaitForFightIn(here) == true;
}
