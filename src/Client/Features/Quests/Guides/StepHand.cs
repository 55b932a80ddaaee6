namespace Larkfield;

/// <summary>Points at a control of a screen while a step of the story waits for what the player does there.</summary>
public class StepHand : Component
{
    const float LookEvery = 0.25f;

    /// <summary>The type of condition, such as "GAVE_GIFTS".</summary>
    public string condition = "";

    public SceneObject? hand;

    /// <summary>If set, the hand is only shown while this grid is filled, or with `whenEmpty`, while it is empty.</summary>
    public SceneObject? grid;
    public bool whenEmpty;

    /// <summary>If set, the hand is hidden while this object is on show.</summary>
    public SceneObject? unless;

    protected override void OnEnabled()
    {
        Look();
        CallRepeatedly(nameof(Look), LookEvery, LookEvery);   // no event tells of every change
    }

    protected override void OnDisabled() => CancelCalls(nameof(Look));

    public void Look() => hand.OrNull()?.SetActive((!grid.Alive() || grid.Children.Count == 0 == whenEmpty)
        && !(unless.Alive() && unless.ActiveInHierarchy)
        && MainDataManager.getQuestDataManager()?.DoesStoryWaitFor(condition) == true);
}
