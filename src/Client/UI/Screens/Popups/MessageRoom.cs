using System.Numerics;

namespace Larkfield;

/// <summary>Finds room for a short message on a full screen or a popup: below its usual place, if there it would hide a
/// title, a price or a button.</summary>
static class MessageRoom
{
    const float Step = 8, Furthest = 584;

    // The space around the text that its background takes, on each side.
    static readonly Vector3 margin = new(42, 18, 0);

    /// <summary>How far the message has to move down, in units of the interface. 0 when there is no room below
    /// either.</summary>
    public static float Below(SceneObject toast, Label text)
    {
        var origin = toast.Transform;
        var own = RectIn(origin, text, margin);
        var taken = (FrontOf().OrNull()?.GetComponentsBelow<Widget>() ?? []).Where(IsNeeded)
            .Select(widget => RectIn(origin, widget, default)).ToList();
        for (var down = 0f; down <= Furthest; down += Step)
            if (!taken.Exists(other => own.Min.X < other.Max.X && own.Max.X > other.Min.X
                && own.Min.Y - down < other.Max.Y && own.Max.Y - down > other.Min.Y))
                return down;
        return 0;
    }

    static SceneObject? FrontOf() => PopupManager.LastPopup().OrNull()
        ?? MainSceneItem.loaded.GetValueOrDefault(MainSceneItem.peek_scene()).OrNull()?.Object;

    static bool IsNeeded(Widget widget) => widget is { IsActiveAndEnabled: true }
        && (widget.Name is "Title" or "Price" || widget.GetComponent<Button>() is { IsActiveAndEnabled: true, isEnabled: true })
        && widget.GetComponentAbove<Panel>().OrNull()?.IsVisible(widget.Transform.ToWorld(widget.LocalBounds.Center)) == true;

    static Bounds RectIn(Transform origin, Widget widget, Vector3 margin)
    {
        var bounds = widget.LocalBounds;
        var (a, b) = (origin.ToLocal(widget.Transform.ToWorld(bounds.Min)), origin.ToLocal(widget.Transform.ToWorld(bounds.Max)));
        return new() { Min = Vector3.Min(a, b) - margin, Max = Vector3.Max(a, b) + margin };
    }
}
