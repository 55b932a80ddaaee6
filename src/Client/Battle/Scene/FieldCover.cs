namespace Larkfield;

/// <summary>While it is on show, the player looks at something that lies over the field: the fight waits as it does in
/// a scene.</summary>
public class FieldCover : Component
{
    static readonly HashSet<FieldCover> shown = [];

    /// <summary>Off for a lesson that asks for a step or a blow.</summary>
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
