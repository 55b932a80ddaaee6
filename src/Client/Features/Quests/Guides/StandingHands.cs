namespace Larkfield;

/// <summary>A hand on the HUD that shows how to go on while the hero only stands there. Gone as soon as the player does
/// anything.</summary>
public abstract class StandingHand : StoryHand
{
    // Seconds for which the hero stands before the hand appears, so that it isn't in the way of those who play by hand.
    const double Patience = 2;

    double standsSince = double.PositiveInfinity;

    protected override bool IsWanted => Clock.GameTime - standsSince > Patience;

    public override void Look()
    {
        standsSince = KBattleScript.s_instance.OrNull()?.IsHeroLeftStanding == true
            ? Math.Min(standsSince, Clock.GameTime) : double.PositiveInfinity;
        base.Look();
    }

    protected override bool Point() => true;
}

/// <summary>Points at the button for automatic fighting in a dungeon or match to which the story has sent the hero.</summary>
public class FightHand : StandingHand
{
    protected override bool IsWanted => base.IsWanted && MainDataManager.areaNpcMgr?.CURRENT_STAGE is { } here
        && MainDataManager.questMgr is { IsInFreeStage: false } quests && quests.DoesStoryWaitForFightIn(here);
}

/// <summary>Points at a quest that waits for a tap to lead the hero on. In the prologue it points at each, because new players
/// don't know yet what a tap does. While a quest for beginners is open, only the hand of its `TouchGuideController` is shown.</summary>
public class QuestHand : StandingHand
{
    protected override bool IsWanted => base.IsWanted && GetComponentAbove<DefaultQuestController>() is { } slot
        && (slot.IsOffered || !slot.IS_FOCUSED() && MainDataManager.getAreaNpcDataManager()?.IsTutoStage() == true)
        && GetComponentAbove<NewQuestManager>() is { GuidesBeginner: false };
}
