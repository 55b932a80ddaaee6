namespace Larkfield;

/// <summary>Points at a control of a screen while a step of the story waits for what the player does there.</summary>
public class StepHand : StoryHand
{
    /// <summary>The hand is shown only while the story waits for a quest condition of this type, such as
    /// "GAVE_GIFTS". A dialog for many purposes gets it from the code that opens it.</summary>
    public string condition = "";

    /// <summary>If set, the pointing hand is shown only while this grid has entries. With `whenEmpty`, it is shown only
    /// while the grid has none.</summary>
    public SceneObject? grid;
    public bool whenEmpty;

    /// <summary>If set, the hand that points at a control is hidden while this object is visible.</summary>
    public SceneObject? unless;

    protected override bool Point() => (!grid.Alive() || grid.Children.Count == 0 == whenEmpty)
        && !(unless.Alive() && unless.ActiveInHierarchy)
        && MainDataManager.getQuestDataManager()?.DoesStoryWaitFor(condition) == true;
}
