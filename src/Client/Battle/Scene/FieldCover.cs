namespace Larkfield;

/// <summary>Marks an object that covers the field and needs the player's attention. The fight pauses while the object
/// is shown, as in a cut scene.</summary>
public class FieldCover : Component
{
    static readonly HashSet<FieldCover> shown = [];

    /// <summary>Whether the fight pauses while this object is shown. False for a tutorial in which the player must walk
    /// or attack.</summary>
    public bool isOn = true;

    internal static bool IsAnyShown => shown.Count > 0;

    [ResetAt(Moment.Title)]
    static void Forget() => shown.Clear();

    protected override void OnEnabled()
    {
        if (isOn)
            shown.Add(this);
    }

    protected override void OnDisabled() => shown.Remove(this);
}
