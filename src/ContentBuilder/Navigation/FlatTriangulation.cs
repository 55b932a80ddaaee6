/*
 * Collects lines with `AddLine`, then builds the triangles while the result of `Inside` is
 * enumerated. `Inside` puts all points into one large triangle, flips edges until each line is an
 * edge, improves the triangles' shapes and returns those inside the outlines. Points have numbers
 * in the order they were added, and `codes` translates these back into the caller's ids. Add all
 * lines first and enumerate `Inside` only once, because it adds the surrounding corners to the
 * same `triangles`.
 */
namespace Larkfield.ContentBuilder;

/// <summary>Triangulates the area inside closed lines, except for holes. Every line remains an edge of the
/// triangles.</summary>
sealed class FlatTriangulation
{
    readonly Triangulation triangles = new();
    readonly List<int> codes = [];
    readonly Dictionary<int, int> points = [];
    readonly List<(int From, int To)> lines = [];

    /// <summary>Adds a line that must remain an edge of the triangles. `corners` are the ids of its points, and
    /// `position` returns where a point is.</summary>
    public void AddLine(int[] corners, Func<int, (int X, int Z)> position)
    {
        // `codes.Count` is also the number that `triangles` gives the next point, so both must
        // grow together. An id that occurs again reuses its point.
        foreach (var corner in corners)
            if (points.TryAdd(corner, codes.Count))
            {
                codes.Add(corner);
                triangles.AddPoint(position(corner));
            }
        // Only consecutive corners are joined, so a closed line has to repeat its first id at the
        // end.
        for (var i = 1; i < corners.Length; i++)
            lines.Add((points[corners[i - 1]], points[corners[i]]));
    }

    public IEnumerable<(int A, int B, int C)> Inside()
    {
        if (codes.Count == 0)
            yield break;
        Surround();
        var near = 0;
        for (var point = 0; point < codes.Count; point++)
            near = Insert(point, near);
        foreach (var (from, to) in lines)
            KeepLine(from, to);
        triangles.MarkAllUnchecked();
        triangles.FlipToDelaunay();
        var inside = FindInside();
        for (var t = 0; t < triangles.Count; t++)
            if (inside[t])
                yield return (codes[triangles.Start(t * 3)], codes[triangles.Start(t * 3 + 1)],
                    codes[triangles.Start(t * 3 + 2)]);
    }

    // Starts with one large triangle that surrounds all points.
    void Surround()
    {
        int minX = int.MaxValue, minZ = int.MaxValue, maxX = int.MinValue, maxZ = int.MinValue;
        for (var i = 0; i < codes.Count; i++)
        {
            var (x, z) = triangles.Position(i);
            (minX, minZ, maxX, maxZ) = (Math.Min(minX, x), Math.Min(minZ, z), Math.Max(maxX, x), Math.Max(maxZ, z));
        }
        // The extra 1000 gives the triangle an area even around a single point. Points from 0 to
        // 1000 both ways give a size of 2000 and the corners (-6000, -2000), (7000, -2000) and
        // (500, 7000).
        var size = Math.Max(maxX - minX, maxZ - minZ) + 1000;
        var a = triangles.AddPoint((minX - size * 3, minZ - size));
        var b = triangles.AddPoint((maxX + size * 3, minZ - size));
        var c = triangles.AddPoint(((minX + maxX) / 2, maxZ + size * 3));
        triangles.Add(a, b, c, 0);
    }

    int Insert(int point, int near)
    {
        var position = triangles.Position(point);
        var edge = near * 3;
        // Walks towards the point: crosses an edge that has it on the outer side, and stops after
        // three edges in a row that don't.
        for (var tried = 0; tried < 3; edge = Triangulation.Next(edge), tried++)
            if (Beside(edge) < 0)
                (edge, tried) = (triangles.Twin(edge), -1);
        for (var i = 0; i < 3 && Beside(edge) != 0; i++)
            edge = Triangulation.Next(edge);
        if (Beside(edge) == 0)
            triangles.SplitEdge(edge, point);
        else
            triangles.SplitTriangle(edge / 3, point);
        triangles.FlipToDelaunay();
        return triangles.EdgeFrom(point) / 3;

        long Beside(int edge)
            => Triangulation.Turn(triangles.Position(triangles.Start(edge)), triangles.Position(triangles.End(edge)), position);
    }

    void KeepLine(int from, int to)
    {
        var crossing = new Queue<(int, int)>();
        if (triangles.FindEdge(from, to) is >= 0 and var there)
        {
            triangles.Keep(there);
            return;
        }
        var edge = triangles.EdgeFrom(from);
        // Turns around `from` until the triangle's other two corners lie to the right and left of
        // the line, which then leaves through the edge between them.
        while (triangles.Turn(from, to, triangles.End(edge)) >= 0 || triangles.Turn(from, to, triangles.Opposite(edge)) <= 0)
            if ((edge = triangles.Twin(Triangulation.Before(edge))) == triangles.EdgeFrom(from))
                throw new InvalidOperationException("A line leaves its corner along another");
        edge = Triangulation.Next(edge);
        while (true)
        {
            crossing.Enqueue((triangles.Start(edge), triangles.End(edge)));
            edge = triangles.Twin(edge);
            var ahead = triangles.Opposite(edge);
            if (ahead == to)
                break;
            var side = triangles.Turn(from, to, ahead);
            if (side == 0)
                throw new InvalidOperationException("A line runs through the corner of another");
            // The line came in between a left and a right corner. If `ahead` is on the left, it
            // goes out between `ahead` and the right one, otherwise between `ahead` and the left
            // one.
            edge = side > 0 ? Triangulation.Next(edge) : Triangulation.Before(edge);
        }
        // Edges are stored by their ends because flips change edge numbers. One that can't be
        // flipped yet waits until other flips have changed its surroundings.
        while (crossing.TryDequeue(out var ends))
        {
            edge = triangles.FindEdge(ends.Item1, ends.Item2);
            if (!triangles.CanFlip(edge))
            {
                crossing.Enqueue(ends);
                continue;
            }
            edge = triangles.Flip(edge);
            int a = triangles.Start(edge), b = triangles.End(edge);
            // `from` and `to` have a turn of 0, so without the first four conditions an edge that
            // merely ends there could seem to cross the line.
            if (a != from && a != to && b != from && b != to
                && triangles.Turn(from, to, a) > 0 != triangles.Turn(from, to, b) > 0)
                crossing.Enqueue((a, b));
        }
        triangles.ClearUnchecked();
        triangles.Keep(triangles.FindEdge(from, to));
    }

    // Finds the triangles inside the outline. Goes from triangle to triangle, starting outside, and switches between
    // outside and inside at each line that it crosses.
    bool[] FindInside()
    {
        var inside = new bool[triangles.Count];
        var seen = new bool[triangles.Count];
        var open = new Stack<int>();
        var outer = triangles.EdgeFrom(codes.Count) / 3;
        seen[outer] = true;
        open.Push(outer);
        while (open.TryPop(out var t))
            for (var edge = t * 3; edge < t * 3 + 3; edge++)
                if (triangles.Twin(edge) is >= 0 and var twin && !seen[twin / 3])
                {
                    seen[twin / 3] = true;
                    // With a hole in an outline, crossing the outline gives true, and crossing the
                    // hole's line gives false again.
                    inside[twin / 3] = inside[t] != triangles.IsKept(edge);
                    open.Push(twin / 3);
                }
        return inside;
    }
}
