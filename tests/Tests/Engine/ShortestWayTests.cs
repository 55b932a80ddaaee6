using System.Numerics;

namespace Larkfield.Tests.Engine;

/// <summary>Compares paths on random maps with the shortest path found by brute force, using the lines of sight between
/// all corners of the mesh.</summary>
public class ShortestWayTests
{
    const float Size = 40;

    [Fact]
    public void Ways_are_walkable_and_the_shortest()
    {
        var ratios = new List<double>();
        for (var seed = 0; seed < 9; seed++)
        {
            var random = new Random(seed);
            var boxes = Enumerable.Range(0, 6 + seed * 2).Select(_ => RandomBox(random)).ToArray();
            var sketch = new LevelSketch().Floor(0, 0, Size, Size);
            foreach (var b in boxes)
                sketch.Box(b.X, b.Y, b.Z, b.W, bottom: -1);
            var mesh = sketch.Build();
            var map = new NavMap(mesh);
            if (seed % 3 == 2)   // Every third map also has obstacles that are added at run time.
            {
                var holes = Enumerable.Range(0, 5).Select(_ => NavHole.AroundBox(default, new(2, 3, 1),
                    Matrix4x4.CreateRotationY(random.NextSingle() * 3) * Matrix4x4.CreateTranslation(
                        random.NextSingle() * Size, 0, random.NextSingle() * Size), mesh.Radius)).ToArray();
                map.Cut(holes);
            }
            ratios.AddRange(Compare(map, boxes, random));
        }
        ratios.Sort();
        Assert.True(ratios.Count > 300);
        Assert.True(ratios[0] > 0.999, $"shorter than the shortest: {ratios[0]}");
        Assert.True(ratios[^1] < 1.001, $"up to {ratios[^1]} times as long as needed");
    }

    static Vector4 RandomBox(Random random)
    {
        float x = random.NextSingle() * Size, z = random.NextSingle() * Size;
        return new(x, z, x + 0.5f + random.NextSingle() * 8, z + 0.5f + random.NextSingle() * 8);
    }

    static IEnumerable<double> Compare(NavMap map, Vector4[] boxes, Random random)
    {
        var sight = new LinesOfSight(map);
        var search = new NavSearch(map);
        var path = new NavPath();
        for (var i = 0; i < 40; i++)
        {
            Assert.True(map.Locate(RandomPoint(), 40, out var start));
            Assert.True(map.Locate(RandomPoint(), 40, out var goal));
            if (map.Polygons[start.Polygon].Island != map.Polygons[goal.Polygon].Island
                || Vector3.Distance(start.Position, goal.Position) < 0.5f)
                continue;
            path.Clear();
            Assert.True(search.Find(start, goal, path));
            var length = 0f;
            for (var c = 1; c < path.Count; c++)
            {
                length += Vector3.Distance(path.Corners[c - 1], path.Corners[c]);
                AssertClear(path.Corners[c - 1], path.Corners[c], boxes);
                Assert.True(sight.IsClear(Flat(path.Corners[c - 1]), Flat(path.Corners[c]), tolerance: 2e-3),
                    $"from {path.Corners[c - 1]} to {path.Corners[c]}");
                Assert.True(WalksStraight(map, path.Corners[c - 1], path.Corners[c]),
                    $"stopped from {path.Corners[c - 1]} to {path.Corners[c]}");
            }
            yield return length / sight.Shortest(Flat(start.Position), Flat(goal.Position));
        }

        Vector3 RandomPoint() => new(random.NextSingle() * Size, 0, random.NextSingle() * Size);
    }

    static bool WalksStraight(NavMap map, Vector3 from, Vector3 to)
    {
        Assert.True(map.Locate(from, 0.01f, out var spot));
        var polygon = spot.Polygon;
        double x = spot.Position.X, z = spot.Position.Z;
        return map.Walk(ref polygon, ref x, ref z, to.X, to.Z, out _);
    }

    static Vector2 Flat(Vector3 p) => new(p.X, p.Z);

    // Checks the path against the original walls, independently of the mesh.
    static void AssertClear(Vector3 from, Vector3 to, Vector4[] boxes)
    {
        var steps = (int)(Vector3.Distance(from, to) / 0.1f) + 1;
        for (var i = 0; i <= steps; i++)
        {
            var p = Vector3.Lerp(from, to, i / (float)steps);
            foreach (var b in boxes)
            {
                var distance = Vector2.Distance(new(p.X, p.Z), new(Math.Clamp(p.X, b.X, b.Z), Math.Clamp(p.Z, b.Y, b.W)));
                Assert.True(distance > 0.25f, $"{p} is {distance} m from a wall, for a radius of 0.4");
            }
        }
    }
}

/// <summary>A brute-force path search: checks the line of sight between every two corners, then searches the resulting
/// graph.</summary>
sealed class LinesOfSight
{
    readonly List<(Vector2 A, Vector2 B)> borders = [];
    readonly List<Vector2> corners;
    readonly List<(int To, float Length)>[] seen;

    public LinesOfSight(NavMap map)
    {
        for (var edge = 0; edge < map.EdgeCount; edge++)
            if (map.Edges[edge].Twin == NavMap.None && map.Polygons[map.Edges[edge].Polygon].Count > 0)
                borders.Add((At(map.Edges[edge].Corner), At(map.Edges[map.Next(edge)].Corner)));
        corners = [.. borders.Select(b => b.A).Distinct()];
        seen = [.. corners.Select(_ => new List<(int, float)>())];
        for (var i = 0; i < corners.Count; i++)
            for (var j = i + 1; j < corners.Count; j++)
                if (IsClear(corners[i], corners[j]))
                {
                    var length = Vector2.Distance(corners[i], corners[j]);
                    seen[i].Add((j, length));
                    seen[j].Add((i, length));
                }

        Vector2 At(int corner) => new((float)map.Corners[corner].X, (float)map.Corners[corner].Z);
    }

    /// <summary>Whether no border crosses the line and it doesn't run through a hole. Borders may overlap the line by
    /// up to `tolerance`.</summary>
    public bool IsClear(Vector2 a, Vector2 b, double tolerance = 1e-4)
    {
        var length = Vector2.Distance(a, b);
        if (length < tolerance)
            return true;
        foreach (var (c, d) in borders)
        {
            double sc = Side(a, b, c), sd = Side(a, b, d), sa = Side(c, d, a), sb = Side(c, d, b);
            if ((sc > tolerance && sd < -tolerance || sc < -tolerance && sd > tolerance)
                && (sa > tolerance && sb < -tolerance || sa < -tolerance && sb > tolerance))
                return false;
        }
        return IsFree(a, b, tolerance);
    }

    // Splits the line at every corner that it touches, and checks that the middle of each part is walkable.
    bool IsFree(Vector2 a, Vector2 b, double tolerance)
    {
        var way = b - a;
        var stops = new List<float> { 0, 1 };
        foreach (var (c, _) in borders)
            if (Vector2.Dot(c - a, way) / way.LengthSquared() is > 0 and < 1 and var share
                && Vector2.Distance(a + way * share, c) < tolerance * 2)
                stops.Add(share);
        stops.Sort();
        for (var i = 1; i < stops.Count; i++)
            if ((stops[i] - stops[i - 1]) * way.Length() > tolerance * 4
                && !IsFree(a + way * ((stops[i - 1] + stops[i]) / 2), tolerance))
                return false;
        return true;
    }

    bool IsFree(Vector2 point, double tolerance)
    {
        var inside = false;
        foreach (var (c, d) in borders)
        {
            var near = Vector2.Distance(point,
                c + (d - c) * Math.Clamp(Vector2.Dot(point - c, d - c) / (d - c).LengthSquared(), 0, 1));
            if (near < tolerance)
                return true;   // A point on a border counts as walkable.
            if (c.Y > point.Y != d.Y > point.Y && point.X < c.X + (d.X - c.X) * (point.Y - c.Y) / (d.Y - c.Y))
                inside = !inside;
        }
        return inside;
    }

    static double Side(Vector2 a, Vector2 b, Vector2 p)
        => ((double)(b.X - a.X) * (p.Y - a.Y) - (double)(b.Y - a.Y) * (p.X - a.X)) / Vector2.Distance(a, b);

    public float Shortest(Vector2 from, Vector2 to)
    {
        if (IsClear(from, to))
            return Vector2.Distance(from, to);
        var toGoal = corners.Select(c => IsClear(c, to) ? Vector2.Distance(c, to) : float.PositiveInfinity).ToArray();
        var open = new PriorityQueue<int, float>();
        var best = new float[corners.Count];
        Array.Fill(best, float.PositiveInfinity);
        for (var i = 0; i < corners.Count; i++)
            if (IsClear(from, corners[i]))
                open.Enqueue(i, best[i] = Vector2.Distance(from, corners[i]));
        var shortest = float.PositiveInfinity;
        while (open.TryDequeue(out var at, out var length) && length < shortest)
        {
            shortest = Math.Min(shortest, length + toGoal[at]);
            if (length > best[at])
                continue;
            foreach (var (next, more) in seen[at])
                if (length + more < best[next])
                    open.Enqueue(next, best[next] = length + more);
        }
        return shortest;
    }
}
