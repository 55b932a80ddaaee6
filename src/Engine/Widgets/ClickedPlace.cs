using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Remembers a pressed button. Another object counts as the same button if it has the same path, because lists
/// may recreate their buttons.</summary>
sealed class ClickedPlace(Vector2 position, SceneObject? pressed)
{
    readonly Panel? panel = pressed.OrNull()?.GetComponentAbove<Panel>();
    readonly string path = pressed.OrNull()?.Path ?? "";
    readonly string row = pressed.OrNull() is { } o ? TextsOfRow(o) : "";
    readonly int frame = Clock.Frame;

    public Vector2 Position => position;

    public bool IsStill(SceneObject o)
        => (ReferenceEquals(o, pressed) || o.Path == path) && ReferenceEquals(o.GetComponentAbove<Panel>(), panel)
            && (ReferenceEquals(panel, null) || panel.shownIn < frame);

    /// <summary>Whether the object is still the pressed button, and its list row still shows the same texts.</summary>
    public bool IsStillInRow(SceneObject o) => IsStill(o) && TextsOfRow(o) == row;

    static string TextsOfRow(SceneObject o)
    {
        var top = o;
        while (top.Parent.Alive() && !top.Parent.GetComponent<WidgetContainer>().Alive())
            top = top.Parent;
        return top.Parent.Alive() ? string.Join('\n', top.GetComponentsBelow<Label>().Select(label => label.text)) : "";
    }
}
