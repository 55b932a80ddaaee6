namespace Larkfield;

/// <summary>Points at a control of a screen while a step of the story waits for what the player does there.</summary>
public class StepHand : Component
{
    const float LookEvery = 0.25f;

    /// <summary>The hand is shown only while the story waits for a quest condition of this type, such as
    /// "GAVE_GIFTS".</summary>
    public string condition = "";

    public SceneObject? hand;

    /// <summary>If set, the pointing hand is shown only while this grid has entries. With `whenEmpty`, it is shown only
    /// while the grid has none.</summary>
    public SceneObject? grid;
    public bool whenEmpty;

    /// <summary>If set, the hand that points at a control is hidden while this object is visible.</summary>
    public SceneObject? unless;

    protected override void OnEnabled()
    {
        Look();
        // Checks regularly whether to show the hand that points at a control, because not every change raises an event.
        CallRepeatedly(nameof(Look), LookEvery, LookEvery);
    }

    protected override void OnDisabled() => CancelCalls(nameof(Look));

    public void Look() => hand.OrNull()?.SetActive((!grid.Alive() || grid.Children.Count == 0 == whenEmpty)
        && !(unless.Alive() && unless.ActiveInHierarchy)
        && MainDataManager.getQuestDataManager()?.DoesStoryWaitFor(condition) == true);
}
