using System.Numerics;

namespace Larkfield;

/// <summary>Shows only the rows of a table that fit completely into the scroll view, so that no text is cut off. Needs
/// its own clipping panel on the table's object.</summary>
public class WholeRows : Component
{
    // How far a row may extend beyond the view's edge and still be shown, in UI units. Only the row's shadow is then
    // cut off.
    const float Tolerance = 3;

    // The lower and upper edge of each row in the table's space.
    readonly List<(float Bottom, float Top)> rows = [];
    Table? table;
    Panel? own, view;

    /// <summary>How far the rows extend below the view, in UI units.</summary>
    internal float HiddenBelow { get; private set; }

    // How far to scroll until the first row that is hidden below the view has reached its upper edge, in UI units.
    float untilNext;

    /// <summary>The lower edge of the rows on show, in world space.</summary>
    internal float ShownBottom { get; private set; }

    protected override void OnStarted()
    {
        own = GetComponent<Panel>();
        own.OrNull()?.isMeasuredWhole = true;
        view = Object.Parent.OrNull()?.GetComponentAbove<Panel>();
        table = GetComponent<Table>();
        table.OrNull()?.onReposition += Measure;
        Measure();
    }

    protected override void OnDestroyed() => table.OrNull()?.onReposition -= Measure;

    void Measure()
    {
        rows.Clear();
        foreach (var row in table.OrNull()?.GetChildList() ?? [])
        {
            var bounds = Bounds.OfWidgets(row, Transform);
            rows.Add((bounds.Min.Y, bounds.Max.Y));
        }
    }

    protected override void OnLateUpdate()
    {
        if (!own.Alive() || !view.Alive())
            return;
        var (low, high) = (view.ClipMin.Y - Transform.LocalPosition.Y, view.ClipMax.Y - Transform.LocalPosition.Y);
        var (bottom, top, lowest, next) = (high, low, low, float.MinValue);
        foreach (var row in rows)
        {
            lowest = Math.Min(lowest, row.Bottom);
            if (row.Bottom < low - Tolerance)
                next = Math.Max(next, row.Top);
            else if (row.Top <= high + Tolerance)
                (bottom, top) = (Math.Min(bottom, row.Bottom), Math.Max(top, row.Top));
        }
        if (top < bottom)
            // Even one row is too high for the view, so show a part of it. An empty list catches no clicks.
            (bottom, top) = (rows.Count > 0 ? low : high, high);
        own.baseClipRegion = new Vector4(own.baseClipRegion.X, (top + bottom) / 2, own.baseClipRegion.Z, top - bottom);
        ShownBottom = Transform.ToWorld(new(0, bottom, 0)).Y;
        HiddenBelow = lowest < low - Tolerance ? low - lowest : 0;
        untilNext = high - next;
    }

    /// <summary>Scrolls down to rows that are hidden below the view.</summary>
    internal void ShowBelow()
    {
        const float Strength = 8;
        if (!view.Alive())
            return;
        // A row that is too high for the view is already at its upper edge. Then go on to the row's next part.
        var step = untilNext > Tolerance ? untilNext : view.ViewHeight;
        SpringPanel.Begin(view.Object, view.Transform.LocalPosition + new Vector3(0, Math.Min(HiddenBelow, step), 0), Strength);
    }
}

/// <summary>Shows a button below a list while it has more rows than fit. A tap on it scrolls down.</summary>
public class MoreRowsButton : Component
{
    public WholeRows? list;
    public SceneObject? button;

    protected override void OnLateUpdate()
    {
        if (!list.Alive() || !button.Alive())
            return;
        // Only the height is converted: a position that changes by a rounding error would be drawn anew in each frame.
        var bottom = Object.Parent.OrNull()?.Transform.ToLocal(new(0, list.ShownBottom, 0)).Y ?? list.ShownBottom;
        Transform.LocalPosition = Transform.LocalPosition with { Y = bottom };
        if (button.ActiveSelf != list.HiddenBelow > 0)
            button.SetActive(!button.ActiveSelf);
    }

    public void ScrollDown() => list.OrNull()?.ShowBelow();
}
