using System.Numerics;

namespace Larkfield.Engine;

/// <summary>What a touch has pressed, and where. A list may make its buttons anew meanwhile: one with the same path in the
/// same panel is still that button. A panel that was shown since then asks something else.</summary>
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

    /// <summary>Whether it also stands in the same row of its list, as far as the player can read.</summary>
    public bool IsStillInRow(SceneObject o) => IsStill(o) && TextsOfRow(o) == row;

    static string TextsOfRow(SceneObject o)
    {
        var top = o;
        while (top.Parent.Alive() && !top.Parent.GetComponent<WidgetContainer>().Alive())
            top = top.Parent;
        return top.Parent.Alive() ? string.Join('\n', top.GetComponentsBelow<Label>().Select(label => label.text)) : "";
    }
}
