namespace Larkfield;

/// <summary>Points at a control of a screen while a step of the story waits for what the player does there. A dialog for many
/// purposes gets its `condition` from the code that opens it.</summary>
public class StepHand : StoryHand
{
    /// <summary>If set, the hand is hidden while this object is visible.</summary>
    public SceneObject? unless;

    /// <summary>If set, the hand is shown only while this text field is empty.</summary>
    public InputField? input;

    protected override bool Point() => !(unless.Alive() && unless.ActiveInHierarchy) && !(input.Alive() && input.value != "");
}
