using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Remembers what a touch has pressed, and where, and tells later whether an object there is still the same button.
/// Lists may replace their buttons meanwhile, so the same path in the same panel is enough. If the panel has been shown
/// again since, it is another button: the panel may ask something else.</summary>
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

    /// <summary>Whether it is still the same button, and the texts in its row of the list are the same, too.</summary>
    public bool IsStillInRow(SceneObject o) => IsStill(o) && TextsOfRow(o) == row;

    static string TextsOfRow(SceneObject o)
    {
        var top = o;
        while (top.Parent.Alive() && !top.Parent.GetComponent<WidgetContainer>().Alive())
            top = top.Parent;
        return top.Parent.Alive() ? string.Join('\n', top.GetComponentsBelow<Label>().Select(label => label.text)) : "";
    }
}
