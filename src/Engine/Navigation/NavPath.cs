using System.Numerics;

namespace Larkfield.Engine;

public enum NavPathStatus
{
    /// <summary>There is no way, or one end isn't on the mesh.</summary>
    Invalid,
    /// <summary>It ends where one comes nearest to the goal.</summary>
    Partial,
    Complete,
}

/// <summary>A way on the mesh. Make one and use it again and again: then a search allocates nothing.</summary>
public sealed class NavPath
{
    Vector3[] corners = new Vector3[16];

    public NavPathStatus Status { get; internal set; }

    /// <summary>Start, bends and end, all on the ground. A straight way has two.</summary>
    public ReadOnlySpan<Vector3> Corners => corners.AsSpan(0, Count);
    public int Count { get; private set; }

    public void Clear()
    {
        Count = 0;
        Status = NavPathStatus.Invalid;
    }

    /// <summary>Copies as many corners as there is room for; returns their number.</summary>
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

    /// <summary>Searches find the end first. Corners that the way only brushes are none.</summary>
    internal void TurnRound()
    {
        const float SamePlace = 1e-3f;
        Array.Reverse(corners, 0, Count);
        var kept = 1;
        for (var i = 1; i < Count; i++)
        {
            var isEnd = i == Count - 1;
            if (!isEnd && Deviation(corners[kept - 1], corners[i], corners[i + 1]) < SamePlace)
                continue;
            corners[kept++] = corners[i];
        }
        Count = kept;
    }

    // How far a corner lies beside the straight line between two others, as seen from above.
    static float Deviation(Vector3 from, Vector3 corner, Vector3 to)
    {
        Vector2 line = new(to.X - from.X, to.Z - from.Z), way = new(corner.X - from.X, corner.Z - from.Z);
        var length = line.LengthSquared();
        return (way - line * (length > 0 ? Math.Clamp(Vector2.Dot(way, line) / length, 0, 1) : 0)).Length();
    }
}
