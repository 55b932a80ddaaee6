using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>The borders of all regions: the outer borders of the mesh, and those between two regions.</summary>
sealed class Outlines
{
    // A segment of a border, between the corners `From` and `To`. `Left` is the region on its left side, `Right` the
    // one on its right side or `Outside`.
    readonly record struct Edge(int From, int To, int Left, int Right);

    public const int Outside = -1;

    readonly Floors floors;
    readonly Regions regions;
    readonly List<Edge> edges = [];
    readonly List<(int[] Points, int Left, int Right)> lines = [];

    public Outlines(Floors floors, NavMeshSettings settings, List<Vector3> reached)
    {
        this.floors = floors;
        regions = new(floors, settings, reached);
        foreach (var region in regions.Squares)
            foreach (var square in region)
                Trace(square);
        JoinLines();
        Simplify(tolerance: floors.CellMillimetres * 0.6);
    }

    public Regions Regions => regions;
    public Floors Floors => floors;

    // Returns the number of the border corner that lies on a grid point. The next two numbers stand for the corners
    // between this grid point and its eastern and northern neighbours.
    static int AtSpot(int spot) => spot * 3;

    int Between(int from, int to)
    {
        for (var side = 0; side < 2; side++)
            if (floors.Beside(from, side) == to)
                return from * 3 + 1 + side;
            else if (floors.Beside(to, side) == from)
                return to * 3 + 1 + side;
        throw new InvalidOperationException("Two spots are not beside each other");
    }

    /// <summary>Returns the position of an outline's corner, in millimetres.</summary>
    public (int X, int Z) Position(int corner)
    {
        var (x, z) = floors.Position(corner / 3);
        var fraction = (int)MathF.Round(FractionOf(corner) * floors.CellMillimetres);
        return (corner % 3) switch { 0 => (x, z), 1 => (x + fraction, z), _ => (x, z + fraction) };
    }

    public float Height(int corner)
    {
        var spot = corner / 3;
        return corner % 3 == 0 ? floors.Height(spot)
            : float.Lerp(floors.Height(spot), floors.Height(floors.Beside(spot, corner % 3 - 1)), FractionOf(corner));
    }

    // Returns where a corner of the outline lies between a grid point (0) and its neighbour (1).
    float FractionOf(int corner)
    {
        if (corner % 3 == 0)
            return 0;
        float here = floors.Inside(corner / 3), there = floors.Inside(floors.Beside(corner / 3, corner % 3 - 1));
        return Math.Clamp(here / (here - there), 0.03f, 0.97f);
    }

    // Adds the parts of the regions' borders that run through this square of the grid.
    void Trace(int square)
    {
        var (a, b, c, d) = regions.Corners(square);
        ReadOnlySpan<int> around = [a, b, c, d];
        // The part of this square that lies inside the outline, as a polygon. `sides` contains, for each corner, the
        // side of the square on which the edge to the next corner lies, or -1 if that edge runs through the square.
        Span<int> corners = stackalloc int[8], sides = stackalloc int[8];
        var count = 0;
        for (var i = 0; i < 4; i++)
        {
            int from = around[i], to = around[(i + 1) % 4];
            bool starts = floors.Inside(from) > 0, ends = floors.Inside(to) > 0;
            if (starts)
                (corners[count], sides[count++]) = (AtSpot(from), i);
            if (starts != ends)
                (corners[count], sides[count++]) = (Between(from, to), ends ? i : -1);
        }
        var opposite = count == 6 && floors.Inside(a) > 0 == floors.Inside(c) > 0;
        if (opposite && floors.Inside(a) + floors.Inside(b) + floors.Inside(c) + floors.Inside(d) <= 0)
        {
            // only two opposite corners of the square are inside, so create two separate triangles
            var first = floors.Inside(a) > 0 ? 0 : 1;
            Span<int> one = stackalloc int[3], two = stackalloc int[3], oneSides = stackalloc int[3],
                twoSides = stackalloc int[3];
            for (var i = 0; i < 3; i++)
            {
                (one[i], oneSides[i]) = (corners[(first + 5 + i) % 6], sides[(first + 5 + i) % 6]);
                (two[i], twoSides[i]) = (corners[(first + 2 + i) % 6], sides[(first + 2 + i) % 6]);
            }
            AddBorders(square, one, oneSides);
            AddBorders(square, two, twoSides);
            return;
        }
        AddBorders(square, corners[..count], sides[..count]);
    }

    void AddBorders(int square, ReadOnlySpan<int> corners, ReadOnlySpan<int> sides)
    {
        var region = regions.RegionOf(square);
        for (var i = 0; i < corners.Length; i++)
        {
            var other = sides[i] < 0 ? Outside : regions.RegionOf(regions.Across(square, sides[i]));
            // Both regions come here for their common border, but only the one with the higher number adds it.
            if (other < region)
                edges.Add(new(corners[i], corners[(i + 1) % corners.Length], region, other));
        }
    }

    // Joins the segments of the borders into lines. A line ends where more than two segments meet.
    void JoinLines()
    {
        var starting = edges.ToLookup(e => e.From);
        var meeting = new Dictionary<int, int>();
        foreach (var e in edges)
        {
            meeting[e.From] = meeting.GetValueOrDefault(e.From) + 1;
            meeting[e.To] = meeting.GetValueOrDefault(e.To) + 1;
        }
        var used = new HashSet<Edge>();
        foreach (var e in edges)
            if (meeting[e.From] != 2)
                Follow(e);
        foreach (var e in edges)   // The remaining edges form closed outlines, which can begin anywhere.
            Follow(e);

        void Follow(Edge e)
        {
            if (!used.Add(e))
                return;
            var points = new List<int> { e.From, e.To };
            while (meeting[e.To] == 2)
            {
                e = starting[e.To].First();
                if (!used.Add(e))
                    break;
                points.Add(e.To);
            }
            lines.Add(([.. points], e.Left, e.Right));
        }
    }

    void Simplify(double tolerance)
    {
        var simplifier = new LineSimplifier(lines, Position);
        foreach (var fraction in (ReadOnlySpan<double>)[0.1, 0.3, 0.6, 1])
            simplifier.Pass(tolerance * fraction);
        for (var i = 0; i < lines.Count; i++)
            lines[i] = lines[i] with { Points = simplifier.PointsOf(i) };
    }

    /// <summary>Creates one triangulation of all regions. The tag of each triangle is its region.</summary>
    public Triangulation Triangulate()
    {
        var whole = new Triangulation();
        var numbers = new Dictionary<int, int>();
        var linesOf = lines.SelectMany(l => new[] { (Region: l.Left, l.Points), (Region: l.Right, l.Points) })
            .ToLookup(l => l.Region, l => l.Points);
        for (var region = 0; region < regions.Squares.Count; region++)
        {
            var flat = new FlatTriangulation();
            foreach (var line in linesOf[region])
                flat.AddLine(line, Position);
            foreach (var (a, b, c) in flat.Inside())
                whole.Add(Number(a), Number(b), Number(c), region);
        }
        whole.Link();
        return whole;

        int Number(int corner)
        {
            if (!numbers.TryGetValue(corner, out var number))
                numbers[corner] = number = whole.AddPoint(Position(corner), Height(corner));
            return number;
        }
    }
}
