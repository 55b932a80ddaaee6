using System.Numerics;

namespace Larkfield;

/// <summary>Finds room for a message on a full screen or a popup: at its usual place or below, where it hides nothing that
/// the player clicks, reads or looks at.</summary>
static class MessageRoom
{
    const float Step = 8, LowestEdge = -352;

    // How bad it is to hide a part of each.
    const float NeededWeight = 100, FigureWeight = 8, TextWeight = 4;

    // A figure's size as fractions of its picture's height. It stands in the middle.
    static readonly Vector3 figureSize = new(0.34f, 0.72f, 0);

    static readonly float[] asides = [0, -60, 60, -120, 120, -180, 180, -240, 240];

    sealed record Taken(Bounds Rect, float Weight);

    /// <summary>How far a short text has to move down, in units of the interface, to hide nothing; where there is no such
    /// place, to hide at least no title, price, button or figure, and else 0. `margin` is what lies around the text on each
    /// side.</summary>
    public static Vector3 Below(SceneObject toast, Widget text, Vector3 margin)
    {
        foreach (var ignored in (float[])[0, TextWeight])
            if (Find(toast, text, margin, ignored, [0]) is { Hidden: 0 } free)
                return free.Shift;
        return default;
    }

    /// <summary>The way to the place where a larger message hides the least, texts included. It may lie aside, too.</summary>
    public static Vector3 Near(SceneObject toast, Widget ground, Vector3 margin) => Find(toast, ground, margin, 0, asides).Shift;

    /// <summary>Whether a title, a price, a button or a figure is below a message by now: lists fill late.</summary>
    public static bool IsTaken(SceneObject toast, Widget text, Vector3 margin)
    {
        var own = RectIn(toast.Transform, text, text.LocalBounds, margin);
        return FindTaken(toast, TextWeight).Exists(thing => Overlap(own, default, thing.Rect) > 0);
    }

    // Looks downwards from the usual place, and takes only what weighs more than `ignored`.
    static (Vector3 Shift, float Hidden) Find(SceneObject toast, Widget body, Vector3 margin, float ignored, float[] asides)
    {
        var own = RectIn(toast.Transform, body, body.LocalBounds, margin);
        var taken = FindTaken(toast, ignored);
        var (best, leastHidden) = (Vector3.Zero, float.MaxValue);
        foreach (var aside in asides)
            for (var down = 0f; own.Min.Y - down > LowestEdge; down += Step)
            {
                var shift = new Vector3(aside, -down, 0);
                var hidden = taken.Sum(thing => thing.Weight * Overlap(own, shift, thing.Rect));
                if (hidden == 0)
                    return (shift, 0);
                if (hidden < leastHidden)
                    (best, leastHidden) = (shift, hidden);
            }
        return (best, leastHidden);
    }

    static List<Taken> FindTaken(SceneObject toast, float ignored)
        => [.. (FrontOf().OrNull()?.GetComponentsBelow<Widget>() ?? []).Concat(OtherToasts(toast)).Where(IsInView)
            .Select(widget => Take(toast.Transform, widget)).Where(thing => thing.Weight > ignored)];

    static SceneObject? FrontOf() => PopupManager.LastPopup().OrNull()
        ?? MainSceneItem.loaded.GetValueOrDefault(MainSceneItem.peek_scene()).OrNull()?.Object;

    // Stacked toasts make room for each other.
    static IEnumerable<Widget> OtherToasts(SceneObject toast)
        => PopupManager.listToast.Where(other => other.Alive() && other != toast && other.ActiveInHierarchy
                && !(IsStacked(other) && IsStacked(toast)))
            .SelectMany(static other => other.GetComponentsBelow<Label>());

    static bool IsStacked(SceneObject toast) => toast.GetComponent<StackedToast>().Alive();

    static bool IsInView(Widget widget) => widget.IsActiveAndEnabled
        && widget.GetComponentAbove<Panel>().OrNull()?.IsVisible(widget.Transform.ToWorld(widget.LocalBounds.Center)) == true;

    static Taken Take(Transform origin, Widget widget)
    {
        var bounds = widget.LocalBounds;
        if (widget.Name is "Title" or "Price" || widget.GetComponent<Button>() is { IsActiveAndEnabled: true, isEnabled: true })
            return new(RectIn(origin, widget, bounds, default), NeededWeight);
        if (widget is Label label)
            return new(RectIn(origin, widget, label.TextBounds, default), string.IsNullOrWhiteSpace(label.text) ? 0 : TextWeight);
        if (widget.Name == "Icon" || widget.GetComponent<Toggle>() is { IsActiveAndEnabled: true })
            return new(RectIn(origin, widget, bounds, default), TextWeight);
        return new(RectIn(origin, widget, new(bounds.Center, figureSize * widget.height), default),
            widget.GetComponent<CameraView>().Alive() ? FigureWeight : 0);
    }

    static float Overlap(Bounds message, Vector3 shift, Bounds other)
    {
        var size = Vector3.Min(message.Max + shift, other.Max) - Vector3.Max(message.Min + shift, other.Min);
        return Math.Max(size.X, 0) * Math.Max(size.Y, 0);
    }

    static Bounds RectIn(Transform origin, Widget widget, Bounds bounds, Vector3 margin)
    {
        var (a, b) = (origin.ToLocal(widget.Transform.ToWorld(bounds.Min)), origin.ToLocal(widget.Transform.ToWorld(bounds.Max)));
        return new() { Min = Vector3.Min(a, b) - margin, Max = Vector3.Max(a, b) + margin };
    }
}
