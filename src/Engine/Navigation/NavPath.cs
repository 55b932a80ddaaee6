using System.Numerics;

namespace Larkfield.Engine;

public enum NavPathStatus
{
    /// <summary>There is no path, or one end isn't on the mesh.</summary>
    Invalid,
    /// <summary>The goal can't be reached; the path leads to the nearest point that can.</summary>
    Partial,
    Complete,
}

/// <summary>A path on the mesh. Reuse the same object for several searches to avoid allocations.</summary>
public sealed class NavPath
{
    Vector3[] corners = new Vector3[16];

    public NavPathStatus Status { get; internal set; }

    /// <summary>The start, the points where the path bends, and the end, all at ground height. A straight path has two
    /// points.</summary>
    public ReadOnlySpan<Vector3> Corners => corners.AsSpan(0, Count);
    public int Count { get; private set; }

    public void Clear()
    {
        Count = 0;
        Status = NavPathStatus.Invalid;
    }

    /// <summary>Copies as many corners as fit into the span. Returns their number.</summary>
    public int CopyCorners(Span<Vector3> into)
    {
        var count = Math.Min(Count, into.Length);
        Corners[..count].CopyTo(into);
        return count;
    }

    internal void Add(Vector3 corner)
    {
        if (Count == corners.Length)
            Array.Resize(ref corners, Count * 2);
        corners[Count++] = corner;
    }

    /// <summary>Puts the corners in order from start to end, and removes those at which the path doesn't
    /// bend.</summary>
    internal void TurnRound()
    {
        const float StraightEnough = 1e-3f;
        Array.Reverse(corners, 0, Count);
        var kept = 1;
        for (var i = 1; i < Count; i++)
        {
            var isEnd = i == Count - 1;
            if (!isEnd && Deviation(corners[kept - 1], corners[i], corners[i + 1]) < StraightEnough)
                continue;
            corners[kept++] = corners[i];
        }
        Count = kept;
    }

    // Returns the distance of a corner from the straight line between two others, as seen from above.
    static float Deviation(Vector3 from, Vector3 corner, Vector3 to)
    {
        Vector2 line = new(to.X - from.X, to.Z - from.Z), offset = new(corner.X - from.X, corner.Z - from.Z);
        var length = line.LengthSquared();
        return (offset - line * (length > 0 ? Math.Clamp(Vector2.Dot(offset, line) / length, 0, 1) : 0)).Length();
    }
}
