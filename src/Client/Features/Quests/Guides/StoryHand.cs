using System.Numerics;

namespace Larkfield;

/// <summary>A hand on a screen that points at what the player must click next for the story. Only one is shown at a time: the
/// hand of a tutorial comes first, then that in the popup in front.</summary>
public abstract class StoryHand : Component
{
    // What a hand leads to. Of several hands, the one with the highest value is shown.
    private protected enum Goal { WayOut, Reward, Work }

    const float LookEvery = 0.25f;
    static readonly List<StoryHand> all = [];

    public SceneObject? hand;

    /// <summary>The hand is shown only while the story waits for a quest condition of this type, such as
    /// "GAVE_GIFTS".</summary>
    public string condition = "";

    protected virtual bool IsWanted => MainDataManager.getQuestDataManager()?.DoesStoryWaitFor(condition) == true;

    /// <summary>Whether the screen or popup in front is one on which the player does what the story waits for.</summary>
    internal static bool IsWorkInFront => all.Exists(hand => hand.LeadsTo == Goal.Work && !PopupManager.IsCovered(hand.Object)
        && hand.IsWanted);

    protected override void OnEnabled()
    {
        all.Add(this);
        hand.OrNull()?.SetActive(false);
        // Checks regularly whether to show the hand, because not every change raises an event.
        CallRepeatedly(nameof(Look), LookEvery, LookEvery);
    }

    protected override void OnDisabled()
    {
        all.Remove(this);
        CancelCalls(nameof(Look));
    }

    public virtual void Look()
    {
        var isShown = MainDataManager.userInfoMgr is not { IS_TUTORIAL_PLAYING: true }
            && !PopupManager.IsCovered(Object) && !IsOtherShown && IsWanted && Point();
        hand.OrNull()?.SetActive(isShown);
    }

    // Whether another hand is on show already, as at the row above in a list. One to a lesser goal gives way. A loop, because
    // a lambda would allocate at each look, also on a HUD without hands.
    bool IsOtherShown
    {
        get
        {
            foreach (var other in all)
                if (other != this && other.LeadsTo >= LeadsTo && other.hand is { ActiveInHierarchy: true })
                    return true;
            return false;
        }
    }

    private protected virtual Goal LeadsTo => Goal.Work;

    /// <summary>Returns whether there is something to point at now. Moves the hand to it if it can be in different
    /// places.</summary>
    protected abstract bool Point();

    // Creates the hand at its first use, for components whose layout has none.
    private protected void MakeHand(Vector3 at)
    {
        if (!hand.Alive())
            hand = PrefabMananger.SlotInstantiateToParentLocalPos("TapHand", Transform, at, false);
    }
}

/// <summary>A screen on which the player can spend points.</summary>
interface ISpendsPoints
{
    /// <summary>Whether he has points left, or choices that aren't saved.</summary>
    bool IsUnfinished { get; }
}

/// <summary>Points at the way out of a screen when the player has nothing more to do there.</summary>
public class WayBackHand : StoryHand
{
    protected override bool IsWanted => StoryGoesOnController.IsStoryElsewhere
        && GetComponentAbove<ISpendsPoints>() is not { IsUnfinished: true };
    protected override bool Point() => true;
    private protected override Goal LeadsTo => Goal.WayOut;
}

/// <summary>Points at its own button, which takes a reward, before another hand leads the player out of the
/// screen.</summary>
public class RewardHand : StoryHand
{
    static readonly Vector3 place = new(42, -16, 0);

    protected override bool IsWanted => StoryGoesOnController.IsStoryElsewhere;
    private protected override Goal LeadsTo => Goal.Reward;

    protected override bool Point()
    {
        // It is out of reach if it is scrolled out of view, for example.
        if (GetComponent<Button>() is not { isEnabled: true } || !Pointers.IsInReach(Object))
            return false;
        MakeHand(place);
        return true;
    }
}

/// <summary>Points at the cross of a window while the story waits for the player to close it. A golden button in the window
/// leads on, too, so there is no hand then. Windows get this component automatically.</summary>
public class CloseWindowHand : WayBackHand
{
    static readonly Vector3 place = new(24, -24, 0);

    protected override bool Point()
    {
        if (PopupManager.LastPopup().OrNull() is { } popup && EnterKeyAnswer.AnswersOf(popup).Count > 0)
            return false;
        MakeHand(place);
        return true;
    }
}
