/*
 * Refines the triangles in two stages: first along the borders between polygons and regions, then
 * inside, by inserting grid points where the height error exceeds `HeightError`. A triangle's tag
 * is an index into `kinds`, which holds its polygon and the grid points of its region, so the
 * parts of a split triangle need the same tag. The constructor does this work on the
 * `Triangulation` that it is given, and `ToMesh` then combines the finer triangles with the
 * unchanged polygons. `RegionSpots` finds the grid points and heights on the region's own floor,
 * even where another floor lies above.
 */
using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Splits the mesh's triangles until they match the ground's height. The polygons used for pathfinding don't
/// change.</summary>
sealed class HeightDetail
{
    readonly Floors floors;
    readonly Triangulation triangles;
    readonly ConvexPolygons polygons;
    readonly NavMeshSettings settings;
    readonly List<(int Polygon, RegionSpots Spots)> kinds = [];

    public HeightDetail(Outlines outlines, Triangulation triangles, ConvexPolygons polygons, NavMeshSettings settings)
    {
        (floors, this.triangles, this.polygons, this.settings) = (outlines.Floors, triangles, polygons, settings);
        Tag(outlines);
        // `Twin(edge) < edge` picks each pair of edges once, and also the edges without a twin.
        // Borders are marked before anything is split, so that the later flips leave them in
        // place.
        for (var edge = 0; edge < triangles.Count * 3; edge++)
            if (triangles.Twin(edge) < edge && IsBorder(edge))
                triangles.Keep(edge);
        // Splitting an edge renumbers other edges, so one pass may miss some. Repeat it until nothing is split.
        for (var before = 0; before < triangles.Count;)
        {
            before = triangles.Count;
            for (var edge = 0; edge < triangles.Count * 3; edge++)
                if (triangles.Twin(edge) < edge && IsBorder(edge))
                    FollowEdge(edge);
        }
        // Splits leave edges waiting for a Delaunay check. This drops those from the borders, so
        // that the first flips in `FollowInside` start with its own splits.
        triangles.ClearUnchecked();
        FollowInside();
    }

    bool IsBorder(int edge)
    {
        var twin = triangles.Twin(edge);
        return twin == Triangulation.None || triangles.Tag(twin / 3) != triangles.Tag(edge / 3);
    }

    // Gives each combination of polygon and region its own tag, so that `IsBorder` finds the edges between them.
    void Tag(Outlines outlines)
    {
        // Up to here, a triangle's tag is the index of its region in `Squares`. `PolygonOf` only
        // knows the triangles from which the polygons were made, so this has to run before the
        // first split.
        var spots = outlines.Regions.Squares.Select(squares => new RegionSpots(outlines, squares)).ToArray();
        var numbers = new Dictionary<(int, int), int>();
        for (var t = 0; t < triangles.Count; t++)
        {
            var kind = (polygons.PolygonOf(t), triangles.Tag(t));
            if (numbers.TryAdd(kind, kinds.Count))
                kinds.Add((kind.Item1, spots[kind.Item2]));
            triangles.SetTag(t, numbers[kind]);
        }
    }

    // Splits a border edge at the point where the ground differs most from the straight line between its ends.
    void FollowEdge(int edge)
    {
        var (a, b) = (triangles.Position(triangles.Start(edge)), triangles.Position(triangles.End(edge)));
        float from = triangles.Height(triangles.Start(edge)), to = triangles.Height(triangles.End(edge));
        var spots = kinds[triangles.Tag(edge / 3)].Spots;
        // A border of 1000 mm with cells of 250 mm has 4 steps and is measured at 3 points between
        // its ends. One shorter than two cells isn't measured.
        var steps = (int)(Math.Sqrt(Math.Pow(b.X - a.X, 2) + Math.Pow(b.Z - a.Z, 2)) / floors.CellMillimetres);
        // `worst` starts at the permitted error, so only larger ones count. With ends at 0 and 1 m
        // and the ground at 0.8 m halfway, the error is 0.3 m.
        var (worst, position, height) = (settings.HeightError, (0, 0), 0f);
        for (var i = 1; i < steps; i++)
        {
            var fraction = i / (float)steps;
            var at = (a.X + (int)Math.Round((b.X - a.X) * (double)fraction), a.Z + (int)Math.Round((b.Z - a.Z) * (double)fraction));
            if (spots.HeightAt(at) is not { } ground)
                continue;
            var error = MathF.Abs(ground - float.Lerp(from, to, fraction));
            if (error > worst && Fits(edge, at))
                (worst, position, height) = (error, at, ground);
        }
        if (worst > settings.HeightError)
            triangles.SplitEdge(edge, triangles.AddPoint(position, height));
    }

    // Whether the edge can be split at this position. Rounding may have moved the position so far that a triangle would
    // turn over.
    bool Fits(int edge, (int, int) position)
    {
        var twin = triangles.Twin(edge);
        return IsRightOn(edge) && (twin == Triangulation.None || IsRightOn(twin));

        bool IsRightOn(int side)
        {
            var (a, b, c) = (triangles.Position(triangles.Start(side)), triangles.Position(triangles.End(side)), triangles.Position(
                triangles.Opposite(side)));
            // Both halves on this side must still be counter-clockwise. Zero is refused too, as
            // that half would have no area.
            return Triangulation.Turn(a, position, c) > 0 && Triangulation.Turn(position, b, c) > 0;
        }
    }

    void FollowInside()
    {
        // The loop ends because each inserted grid point becomes a corner, and `FindWorst` skips
        // corners.
        var open = new Stack<int>(Enumerable.Range(0, triangles.Count));
        while (open.TryPop(out var triangle))
        {
            if (FindWorst(triangle) is not (>= 0 and var spot))
                continue;
            var count = triangles.Count;
            Insert(triangle, spot);
            // After a split, the old number stands for one part, and the other parts have new
            // numbers at the end. These and the triangles reported by the flips are measured
            // again. A triangle may be on the stack twice, which only costs time.
            triangles.FlipToDelaunay(open.Push);
            open.Push(triangle);
            for (var made = count; made < triangles.Count; made++)
                open.Push(made);
        }
    }

    void Insert(int triangle, int spot)
    {
        var position = floors.Position(spot);
        var point = triangles.AddPoint(position, floors.Height(spot));
        // A point on an edge must split the triangles on both sides, since `SplitTriangle` would
        // create one without area there.
        for (var edge = triangle * 3; edge < triangle * 3 + 3; edge++)
            if (Triangulation.Turn(triangles.Position(triangles.Start(edge)), triangles.Position(triangles.End(edge)), position) == 0)
            {
                triangles.SplitEdge(edge, point);
                return;
            }
        triangles.SplitTriangle(triangle, point);
    }

    // Returns the spot where the triangle's height differs most from the ground. Returns -1 if it is accurate enough
    // everywhere.
    int FindWorst(int triangle)
    {
        int ia = triangles.Start(triangle * 3), ib = triangles.Start(triangle * 3 + 1), ic = triangles.Start(triangle * 3 + 2);
        var (a, b, c) = (triangles.Position(ia), triangles.Position(ib), triangles.Position(ic));
        var area = (double)Triangulation.Turn(a, b, c);
        float ha = triangles.Height(ia), hb = triangles.Height(ib), hc = triangles.Height(ic);
        var spots = kinds[triangles.Tag(triangle)].Spots;
        var cell = floors.CellMillimetres;
        var (found, worst) = (-1, settings.HeightError);
        int toX = Math.Max(a.X, Math.Max(b.X, c.X)), toZ = Math.Max(a.Z, Math.Max(b.Z, c.Z));
        for (var z = Up(Math.Min(a.Z, Math.Min(b.Z, c.Z))); z <= toZ; z += cell)
            for (var x = Up(Math.Min(a.X, Math.Min(b.X, c.X))); x <= toX; x += cell)
            {
                // `u`, `v` and `w` are the weights of the corners a, b and c, multiplied by
                // `area`. For (0, 0), (1000, 0), (0, 1000) and the point (250, 250), they come to
                // 0.5, 0.25 and 0.25.
                long u = Triangulation.Turn(b, c, (x, z)), v = Triangulation.Turn(c, a, (x, z)),
                    w = Triangulation.Turn(a, b, (x, z));
                // A negative value means outside. One zero is a point on an edge, which counts,
                // but two zeros are a corner, which can't be inserted again.
                if (u < 0 || v < 0 || w < 0 || (u == 0 ? 1 : 0) + (v == 0 ? 1 : 0) + (w == 0 ? 1 : 0) > 1
                    || spots.At((x, z)) is not (>= 0 and var spot))
                    continue;
                var error = MathF.Abs(floors.Height(spot) - (float)((ha * u + hb * v + hc * w) / area));
                if (error > worst)
                    (found, worst) = (spot, error);
            }
        return found;

        // Grid points lie at multiples of the cell size. With 250 mm, 300 becomes 500 and -300
        // becomes -250.
        int Up(int millimetres) => (int)Math.Ceiling(millimetres / (double)cell) * cell;
    }

    public NavMesh ToMesh(string name)
    {
        // The mesh stores only how many triangles each polygon has, so they must be sorted by
        // polygon. With the counts 2 and 3, the second polygon owns triangles 2 to 4.
        var order = Enumerable.Range(0, triangles.Count).OrderBy(t => kinds[triangles.Tag(t)].Polygon).ToArray();
        var perPolygon = new int[polygons.Corners.Count];
        foreach (var t in order)
            perPolygon[kinds[triangles.Tag(t)].Polygon]++;
        return new(name, new NavMeshData
        {
            Radius = settings.Radius,
            Height = settings.Height,
            Points =
            [
                .. Enumerable.Range(0, triangles.PointCount).Select(
                    i => new Vector3(triangles.Position(i).X / 1000f, triangles.Height(i), triangles.Position(i).Z / 1000f))
            ],
            Polygons = [.. polygons.Corners],
            Triangles =
            [
                .. order.SelectMany(t => new[] { triangles.Start(t * 3), triangles.Start(t * 3 + 1), triangles.Start(t * 3 + 2) })
            ],
            TrianglesPerPolygon = perPolygon,
        });
    }
}

/// <summary>Finds the grid points where a unit can stand, in and close to one region, by their x and z
/// coordinates.</summary>
sealed class RegionSpots
{
    readonly Floors floors;
    /// <summary>
    /// `minX` and `minZ` count cells from the edge of `floors`, `originX` and `originZ` from the
    /// world's origin. Both pairs denote the first cell of `spots`.
    /// </summary>
    readonly int minX, minZ, width, depth, originX, originZ;
    readonly int[] spots;

    public RegionSpots(Outlines outlines, List<int> squares)
    {
        const int Around = 3;
        floors = outlines.Floors;
        minX = squares.Min(floors.X) - Around;
        minZ = squares.Min(floors.Z) - Around;
        // A square's corners reach one grid point beyond its own. Squares with x from 10 to 12
        // need 10 to 13, with the margin 7 to 16, so `width` is 10.
        width = squares.Max(floors.X) + 2 + Around - minX;
        depth = squares.Max(floors.Z) + 2 + Around - minZ;
        spots = new int[width * depth];
        Array.Fill(spots, -1);
        var (x, z) = floors.Position(squares[0]);
        originX = x / floors.CellMillimetres - floors.X(squares[0]) + minX;
        originZ = z / floors.CellMillimetres - floors.Z(squares[0]) + minZ;
        var edge = new List<int>();
        foreach (var square in squares)
        {
            var (a, b, c, d) = outlines.Regions.Corners(square);
            foreach (var spot in (ReadOnlySpan<int>)[a, b, c, d])
                Take(spot, edge);
        }
        // Also include the grid points just outside of the region, because its simplified border may run there.
        for (var pass = 0; pass < Around; pass++)
        {
            var added = new List<int>();
            // Each pass goes one step further out, so the number of passes must not exceed the
            // margin of the table.
            foreach (var spot in edge)
                for (var side = 0; side < 4; side++)
                    if (floors.Beside(spot, side) is >= 0 and var beside)
                        Take(beside, added);
            edge = added;
        }
    }

    void Take(int spot, List<int> taken)
    {
        ref var known = ref spots[floors.X(spot) - minX + (floors.Z(spot) - minZ) * width];
        // The table has room for one spot at each x and z. The first one wins, so the region's own
        // corners, taken before the surroundings, aren't replaced by spots on another floor.
        if (known >= 0)
            return;
        known = spot;
        taken.Add(spot);
    }

    /// <summary>Returns the number of the spot at exactly this position in millimetres, or -1 if there is
    /// none.</summary>
    public int At((int X, int Z) position)
    {
        // Expects multiples of the cell size, as the division drops any remainder.
        int x = position.X / floors.CellMillimetres - originX, z = position.Z / floors.CellMillimetres - originZ;
        return x >= 0 && z >= 0 && x < width && z < depth ? spots[x + z * width] : -1;
    }

    /// <summary>Returns the floor's height at a position in millimetres, interpolated between the four surrounding grid
    /// points. Returns null if one of them is missing.</summary>
    public float? HeightAt((int X, int Z) position)
    {
        var cell = floors.CellMillimetres;
        // Rounds down for negative positions too: with 250 mm, -50 belongs to the cell at -250,
        // not 0.
        int x = (int)Math.Floor(position.X / (double)cell) * cell, z = (int)Math.Floor(position.Z / (double)cell) * cell;
        int a = At((x, z)), b = At((x + cell, z)), c = At((x + cell, z + cell)), d = At((x, z + cell));
        // All four are required even if the position is exactly on a grid point.
        if (a < 0 || b < 0 || c < 0 || d < 0)
            return null;
        float u = (position.X - x) / (float)cell, v = (position.Z - z) / (float)cell;
        return float.Lerp(float.Lerp(floors.Height(a), floors.Height(b), u),
            float.Lerp(floors.Height(d), floors.Height(c), u), v);
    }
}
