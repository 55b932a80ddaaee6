using System.Numerics;

namespace Larkfield.Engine;

/// <summary>What a click has pressed, and where. A list may make its buttons anew while the player goes on clicking: one
/// with the same path in the same panel is still that button. A panel that was shown since the click asks something
/// else.</summary>
sealed class ClickedPlace(Vector2 position, SceneObject? pressed)
{
    readonly Panel? panel = pressed.OrNull()?.GetComponentAbove<Panel>();
    readonly string path = pressed.OrNull()?.Path ?? "";
    readonly int frame = Clock.Frame;

    public Vector2 Position => position;

    public bool IsStill(SceneObject o)
        => (ReferenceEquals(o, pressed) || o.Path == path) && ReferenceEquals(o.GetComponentAbove<Panel>(), panel)
            && (ReferenceEquals(panel, null) || panel.shownIn < frame);
}
