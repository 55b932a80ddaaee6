using System.Numerics;

namespace Larkfield.Engine;

// Calculates the size of a grid with all its cells, and which of them are visible.
public partial class UIGrid
{
    internal bool HasEmptyCells => fillBefore > 0 || fillAfter > 0;

    // Cells count as visible when they are at most this many units outside the panel.
    const float SeenEarly = 10;

    /// <summary>Calculates the bounds of the whole grid, including its empty cells, in the local space of `relativeTo`.
    /// The bounds always include the origin of that space. Assumes that all slots are as large as the first
    /// one.</summary>
    public void CalcBound(out Bounds r, Transform relativeTo)
    {
        r = default;
        var list = GetChildList(false);
        var first = list.FindIndex(t => t.Alive() && t.Object.ActiveSelf);
        if (first < 0)
            return;
        var slot = list[first]!;
        var box = Bounds.OfWidgets(slot.Object, relativeTo);
        var origin = slot.MatrixTo(relativeTo).Translation;
        if (box.IsNothing)
            box = new(origin, default);
        var middle = box.Center - origin;
        if (arrangement == Arrangement.CellSnap)
        {
            for (var i = first; i < list.Count; i++)
                if (list[i] is { } other && other.Alive())
                    r.Enclose(new Bounds(middle + other.MatrixTo(relativeTo).Translation, box.Size));
            return;
        }
        var cells = fillBefore + list.Count + fillAfter;
        var perLine = maxPerLine < 1 ? cells : maxPerLine;
        var toTarget = Transform.MatrixTo(relativeTo);
        r.Enclose(new Bounds(middle + toTarget.Translation, box.Size));
        r.Enclose(new Bounds(middle + Vector3.Transform(CellPosition(perLine - 1, (cells - 1) / perLine), toTarget), box.Size));
        var (maxX, maxY) = Extent(cells);
        r.Center -= PivotShift(maxX, maxY);
    }

    /// <summary>Returns the index of the first cell to draw. It may still be just outside the panel.</summary>
    public int GetFirstSeenIndex(int count, bool is_vertical)
    {
        var reach = is_vertical ? new Vector3(0, cellHeight * 0.5f + SeenEarly, 0)
            : new Vector3(cellWidth * 0.5f + SeenEarly, 0, 0);
        var i = FindFirstSeen(count, reach);
        return i <= 0 ? 0 : maxPerLine <= 1 ? i - 1 : i < maxPerLine ? 0 : i;
    }

    /// <summary>Returns the cell from which to start drawing: one line before the first cell that is visible in the
    /// panel.</summary>
    public int GetFirstSeenIndex(int count)
    {
        var i = FindFirstSeen(count, default);
        return i <= 0 ? 0 : Math.Max(0, i - Math.Max(1, maxPerLine));
    }

    // Returns the index of the first visible cell, or -1. `reach` is how far a cell extends from its position.
    int FindFirstSeen(int count, Vector3 reach)
    {
        if (arrangement == Arrangement.CellSnap || count <= 0 || !TryGetClip(out var min, out var max))
            return -1;
        var (maxX, maxY) = Extent(count);
        var shift = PivotShift(maxX, maxY);
        var (columns, rows) = arrangement == Arrangement.Horizontal ? (maxX + 1, maxY + 1) : (maxY + 1, maxX + 1);
        var column = FirstWithin(columns, cellWidth, shift.X, reach.X, min.X, max.X);
        var row = FirstWithin(rows, -cellHeight, shift.Y, reach.Y, min.Y, max.Y);
        var (cell, line) = arrangement == Arrangement.Horizontal ? (column, row) : (row, column);
        var index = line * (maxX + 1) + cell;
        return cell < 0 || line < 0 || index >= count ? -1 : index;
    }

    static int FirstWithin(int count, float step, float shift, float reach, float min, float max)
    {
        var (one, other) = (FirstIn(count, step, shift, reach, min, max), FirstIn(count, step, shift, -reach, min, max));
        return one < 0 ? other : other < 0 ? one : Math.Min(one, other);
    }

    // Finds the first visible element of a row by binary search. Returns -1 if none is visible.
    static int FirstIn(int count, float step, float shift, float reach, float min, float max)
    {
        var (from, to) = (0, count);
        while (from < to)
        {
            var middle = (from + to) / 2;
            var at = step * middle - shift + reach;
            if (step >= 0 ? at < min : at > max)
                from = middle + 1;
            else
                to = middle;
        }
        var first = step * from - shift + reach;
        return from < count && first >= min && first <= max ? from : -1;
    }

    // Returns the corners of the panel's clipping rectangle in this object's local space.
    bool TryGetClip(out Vector3 min, out Vector3 max)
    {
        min = max = default;
        if (GetComponentAbove<Panel>() is not { } panel)
            return false;
        min = Transform.ToLocal(panel.Transform.ToWorld(new(panel.ClipMin, 0)));
        max = Transform.ToLocal(panel.Transform.ToWorld(new(panel.ClipMax, 0)));
        return true;
    }

    // Whether the point lies within the rectangle from `min` to `max`, ignoring Z.
    static bool IsWithin(Vector3 p, Vector3 min, Vector3 max) => p.X >= min.X && p.X <= max.X && p.Y >= min.Y && p.Y <= max.Y;

    /// <summary>A version of `GetFirstSeenIndex` that logs its calculation, for debugging.</summary>
    public int GetFirstSeenIndex3(int count, bool is_vertical)
    {
        if (arrangement == Arrangement.CellSnap || count <= 0 || !TryGetClip(out var min, out var max))
            return 0;
        var perLine = maxPerLine == 0 ? 1 : maxPerLine;
        var half = (max - min) * 0.5f;
        var width = cellWidth == 0 && is_vertical ? half.X / perLine : cellWidth;
        var height = cellHeight == 0 && !is_vertical ? half.Y / perLine : cellHeight;
        Log.Error($"{perLine}  {height}  {cellHeight}  {width}  {cellWidth}");
        Log.Error($"arrangement == Arrangement.Horizontal {arrangement == Arrangement.Horizontal}");

        var (maxX, maxY) = Extent(count);
        if (!is_vertical)
            (maxX, maxY) = (maxY, maxX);
        var fraction = pivot.Fraction();
        var shift = new Vector3(maxX * width * fraction.X, -maxY * height * (1 - fraction.Y), 0);
        var (hx, hy) = is_vertical ? (width * 0.5f - 1, height * 0.5f + SeenEarly)
            : (width * 0.5f + SeenEarly, height * 0.5f - 1);
        ReadOnlySpan<Vector3> corners = [new(hx, -hy, 0), new(-hx, -hy, 0), new(hx, hy, 0), new(-hx, hy, 0)];
        var (x, y) = (0, 0);
        for (var i = 0; i < count; i++)
        {
            var at = (arrangement == Arrangement.Horizontal ? new Vector3(width * x, -height * y, 0)
                : new(width * y, -height * x, 0)) - shift;
            var seen = 0;
            for (var c = 0; c < 4; c++)
                seen |= IsWithin(at + corners[c], min, max) ? 1 << c : 0;
            Log.Error($"{shift.X} {shift.Y} {hx} {hy}");
            if (i == 0)
                Log.Error($"{min} {max} {at} {(seen & 1) != 0} {(seen & 2) != 0} {(seen & 4) != 0} {(seen & 8) != 0}");
            if (seen != 0)
                return i == 0 ? 0 : maxPerLine <= 1 ? i - 1 : i < maxPerLine ? 0 : i;
            if (++x >= maxPerLine && maxPerLine > 0)
                (x, y) = (0, y + 1);
        }
        return 0;
    }
}
