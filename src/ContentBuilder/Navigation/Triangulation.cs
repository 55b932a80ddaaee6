namespace Larkfield.ContentBuilder;

/// <summary>Connected triangles, as seen from above. Coordinates are whole millimetres, so that all calculations are
/// exact and there are no gaps. Triangle t has the edges 3t to 3t + 2, counter-clockwise. Each edge starts at the
/// triangle's corner with the same number.</summary>
sealed class Triangulation
{
    public const int None = -1;

    readonly List<(int X, int Z)> positions = [];
    readonly List<float> heights = [];
    readonly List<int> corners = [], twins = [], tags = [], starting = [];
    readonly List<bool> kept = [];
    readonly Stack<int> toCheck = [];

    public int Count => tags.Count;
    public int PointCount => positions.Count;

    public (int X, int Z) Position(int point) => positions[point];
    public float Height(int point) => heights[point];
    /// <summary>A number that the caller assigns to a triangle. If the triangle is split, its parts keep the
    /// number.</summary>
    public int Tag(int triangle) => tags[triangle];
    public void SetTag(int triangle, int tag) => tags[triangle] = tag;
    public int Start(int edge) => corners[edge];
    public int End(int edge) => corners[Next(edge)];
    public int Opposite(int edge) => corners[Before(edge)];
    /// <summary>Returns the same edge as seen from the neighbouring triangle, or `None` at the outer border.</summary>
    public int Twin(int edge) => twins[edge];
    public static int Next(int edge) => edge % 3 == 2 ? edge - 2 : edge + 1;
    public static int Before(int edge) => edge % 3 == 0 ? edge + 2 : edge - 1;

    public bool IsKept(int edge) => kept[edge];

    /// <summary>Protects an edge from being flipped. It can still be split.</summary>
    public void Keep(int edge)
    {
        kept[edge] = true;
        if (twins[edge] != None)
            kept[twins[edge]] = true;
    }

    /// <summary>Positive if the path from a through b to c turns left, 0 if it is straight, negative if it turns
    /// right.</summary>
    public static long Turn((int X, int Z) a, (int X, int Z) b, (int X, int Z) c)
        => (long)(b.X - a.X) * (c.Z - a.Z) - (long)(b.Z - a.Z) * (c.X - a.X);

    public long Turn(int a, int b, int c) => Turn(positions[a], positions[b], positions[c]);

    public int AddPoint((int X, int Z) position, float height = 0)
    {
        positions.Add(position);
        heights.Add(height);
        starting.Add(None);
        return positions.Count - 1;
    }

    public int Add(int a, int b, int c, int tag)
    {
        tags.Add(tag);
        for (var i = 0; i < 3; i++)
        {
            corners.Add(0);
            twins.Add(None);
            kept.Add(false);
        }
        Set(Count - 1, a, b, c);
        return Count - 1;
    }

    /// <summary>Connects each edge with its twin in the neighbouring triangle. Call it after adding triangles that
    /// aren't connected yet.</summary>
    public void Link()
    {
        var open = new Dictionary<(int, int), int>();
        for (var edge = 0; edge < corners.Count; edge++)
            if (open.Remove((End(edge), Start(edge)), out var twin))
                Pair(edge, (twin, false));
            else if (!open.TryAdd((Start(edge), End(edge)), edge))
                throw new InvalidOperationException("Three triangles share an edge");
    }

    void Set(int triangle, int a, int b, int c)
    {
        (corners[triangle * 3], corners[triangle * 3 + 1], corners[triangle * 3 + 2]) = (a, b, c);
        (starting[a], starting[b], starting[c]) = (triangle * 3, triangle * 3 + 1, triangle * 3 + 2);
    }

    (int Twin, bool Kept) Beyond(int edge) => (twins[edge], kept[edge]);

    void Pair(int edge, (int Twin, bool Kept) beyond)
    {
        (twins[edge], kept[edge]) = beyond;
        if (beyond.Twin != None)
            (twins[beyond.Twin], kept[beyond.Twin]) = (edge, beyond.Kept);
    }

    /// <summary>Returns the edge that leads from one point to another, or `None`. At most one of the points may be on
    /// the outer border; otherwise, the search may never end.</summary>
    public int FindEdge(int from, int to)
    {
        var edge = starting[from];
        do
        {
            if (End(edge) == to)
                return edge;
            edge = twins[Before(edge)];
            if (edge == None)
                return FindEdge(to, from) is >= 0 and var back ? twins[back] : None;
        } while (edge != starting[from]);
        return None;
    }

    public int EdgeFrom(int point) => starting[point];

    public void SplitTriangle(int triangle, int point)
    {
        var e = triangle * 3;
        int a = corners[e], b = corners[e + 1], c = corners[e + 2];
        var (ab, bc, ca) = (Beyond(e), Beyond(e + 1), Beyond(e + 2));
        int second = Add(b, c, point, tags[triangle]) * 3, third = Add(c, a, point, tags[triangle]) * 3;
        Set(triangle, a, b, point);
        Pair(e, ab);
        Pair(second, bc);
        Pair(third, ca);
        Pair(e + 1, (second + 2, false));
        Pair(second + 1, (third + 2, false));
        Pair(third + 1, (e + 2, false));
        MarkUnchecked(e, second, third);
    }

    /// <summary>Splits an edge, and the triangles on both sides of it, at a point. Returns the edge's second
    /// half.</summary>
    public int SplitEdge(int edge, int point)
    {
        var twin = twins[edge];
        var half = kept[edge];
        var other = SplitSide(edge, point);
        if (twin == None)
        {
            twins[edge] = twins[other] = None;
            return other;
        }
        var otherTwin = SplitSide(twin, point);
        Pair(edge, (otherTwin, half));
        Pair(other, (twin, half));
        return other;
    }

    // Splits a triangle by a line from `point` on one of its edges to the opposite corner. Returns the second half of
    // that edge.
    int SplitSide(int edge, int point)
    {
        int a = Start(edge), b = End(edge), c = Opposite(edge);
        var (bc, ca, ab) = (Beyond(Next(edge)), Beyond(Before(edge)), kept[edge]);
        var triangle = edge / 3;
        var made = Add(point, b, c, tags[triangle]) * 3;
        corners[Next(edge)] = point;
        starting[point] = Next(edge);
        starting[a] = edge;
        starting[c] = Before(edge);
        Pair(Before(edge), ca);
        Pair(made + 1, bc);
        Pair(Next(edge), (made + 2, false));
        kept[edge] = kept[made] = ab;
        MarkUnchecked(Before(edge), made + 1);
        return made;
    }

    /// <summary>Whether an edge may be flipped: it isn't marked as kept, and its two triangles form a convex
    /// quadrilateral.</summary>
    public bool CanFlip(int edge)
    {
        var twin = twins[edge];
        return twin != None && !kept[edge]
            && Turn(Opposite(twin), End(edge), Opposite(edge)) > 0 && Turn(Opposite(edge), Start(edge), Opposite(twin)) > 0;
    }

    /// <summary>Replaces an edge with the other diagonal of its two triangles, and returns the new edge.</summary>
    public int Flip(int edge)
    {
        var twin = twins[edge];
        int a = Start(edge), b = End(edge), c = Opposite(edge), d = Opposite(twin);
        var (bc, ca, ad, db) = (Beyond(Next(edge)), Beyond(Before(edge)), Beyond(Next(twin)), Beyond(Before(twin)));
        int one = edge / 3 * 3, two = twin / 3 * 3;
        Set(edge / 3, a, d, c);
        Set(twin / 3, d, b, c);
        Pair(one, ad);
        Pair(one + 2, ca);
        Pair(two, db);
        Pair(two + 1, bc);
        Pair(one + 1, (two + 2, false));
        MarkUnchecked(one, one + 2, two, two + 1);
        return one + 1;
    }

    void MarkUnchecked(params ReadOnlySpan<int> edges)
    {
        foreach (var edge in edges)
            toCheck.Push(edge);
    }

    public void MarkAllUnchecked()
    {
        for (var edge = 0; edge < corners.Count; edge++)
            toCheck.Push(edge);
    }

    /// <summary>Flips edges until the triangles are Delaunay: no triangle's circumcircle contains the opposite corner
    /// of a neighbour. Only edges that have changed are checked. `changed` is called with each changed
    /// triangle.</summary>
    public void FlipToDelaunay(Action<int>? changed = null)
    {
        while (toCheck.TryPop(out var edge))
        {
            if (!CanFlip(edge) || !IsInCircle(positions[Start(edge)], positions[End(edge)], positions[Opposite(edge)],
                positions[Opposite(twins[edge])]))
                continue;
            var made = Flip(edge);
            changed?.Invoke(made / 3);
            changed?.Invoke(twins[made] / 3);
        }
    }

    public void ClearUnchecked() => toCheck.Clear();

    static bool IsInCircle((int X, int Z) a, (int X, int Z) b, (int X, int Z) c, (int X, int Z) p)
    {
        long ax = a.X - p.X, az = a.Z - p.Z, bx = b.X - p.X, bz = b.Z - p.Z, cx = c.X - p.X, cz = c.Z - p.Z;
        return (Int128)(ax * ax + az * az) * (bx * cz - bz * cx)
            + (Int128)(bx * bx + bz * bz) * (cx * az - cz * ax)
            + (Int128)(cx * cx + cz * cz) * (ax * bz - az * bx) > 0;
    }
}
