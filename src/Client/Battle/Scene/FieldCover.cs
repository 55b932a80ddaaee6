namespace Larkfield;

/// <summary>Marks an object that lies over the field and wants the player's attention. The fight waits while the object
/// is shown, as it does in a scene.</summary>
public class FieldCover : Component
{
    static readonly HashSet<FieldCover> shown = [];

    /// <summary>Whether the fight waits. False for a lesson in which the player must walk or attack.</summary>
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
