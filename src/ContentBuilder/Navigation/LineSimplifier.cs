/*
 * Thins out lines by unlinking points from linked lists of indices, while the point arrays stay
 * unchanged. The constructor fills tables that all lines share: positions, points by region and
 * square, and current segments. `Pass` asks `CanGo` about the inner points and `Remove` updates
 * links and tables at once, so each decision builds on the earlier ones, also across passes.
 * `PointsOf` reads the result.
 */
namespace Larkfield.ContentBuilder;

/// <summary>Removes unnecessary points from the borders between the regions of a navigation mesh. Keeps the ends of the
/// borders, and never lets them cross or touch.</summary>
sealed class LineSimplifier
{
    sealed class Line
    {
        public required int[] Points;
        /// <summary>
        /// Indices in `Points` of the remaining neighbours. For three points they start as 1, 2, 3
        /// and -1, 0, 1, so `Points.Length` and -1 mark the ends.
        /// </summary>
        public required int[] Next, Before;
        public required int[] Regions;
        public int Count;   // number of points that haven't been removed
    }

    // Points are stored by squares of this size in millimetres, so that those in a triangle are found quickly.
    const int Square = 2000;

    readonly List<Line> lines = [];
    readonly Dictionary<int, (int X, int Z)> positions = [];
    readonly Dictionary<(int Region, int X, int Z), List<int>> bySquare = [];
    readonly HashSet<(int, int)> pieces = [];

    public LineSimplifier(IEnumerable<(int[] Points, int Left, int Right)> all, Func<int, (int X, int Z)> position)
    {
        foreach (var (points, left, right) in all)
        {
            lines.Add(new()
            {
                Points = points, Count = points.Length, Regions = right < 0 ? [left] : [left, right],
                Next = [.. Enumerable.Range(1, points.Length)],
                Before = [.. Enumerable.Range(-1, points.Length)],
            });
            for (var i = 0; i < points.Length; i++)
            {
                positions[points[i]] = position(points[i]);
                foreach (var region in lines[^1].Regions)
                    ListAt(region, SquareOf(positions[points[i]])).Add(points[i]);
                if (i > 0)
                    pieces.Add(Piece(points[i - 1], points[i]));
            }
        }
    }

    List<int> ListAt(int region, (int X, int Z) square)
        => bySquare.TryGetValue((region, square.X, square.Z), out var there)
            ? there : bySquare[(region, square.X, square.Z)] = [];

    static (int, int) SquareOf((int X, int Z) p) => (p.X / Square, p.Z / Square);
    static (int, int) Piece(int a, int b) => a < b ? (a, b) : (b, a);

    /// <summary>Removes unnecessary points from the lines. Each line stays within `tolerance` millimetres of its
    /// original points.</summary>
    public void Pass(double tolerance)
    {
        // Starts after the first point and stops before the last, so both stay. `Remove` doesn't
        // change the removed point's own links, so the loop can continue from it.
        foreach (var line in lines)
            for (var at = line.Next[0]; at < line.Points.Length - 1; at = line.Next[at])
                if (CanGo(line, at, tolerance))
                    Remove(line, at);
    }

    bool CanGo(Line line, int at, double tolerance)
    {
        int before = line.Before[at], next = line.Next[at];
        int a = line.Points[before], v = line.Points[at], b = line.Points[next];
        // A closed line repeats its first point, so a count of 4 is a triangle, which can't lose
        // another corner.
        if (a == b || line.Points[0] == line.Points[^1] && line.Count <= 4 || pieces.Contains(Piece(a, b)))
            return false;   // Keep this point. Without it, the line would collapse or coincide with another line.
        // Includes the points removed earlier, as small deviations would otherwise add up over the
        // passes.
        for (var i = before + 1; i < next; i++)
            if (Distance(positions[line.Points[i]], positions[a], positions[b]) > tolerance)
                return false;
        // Tests only the regions beside the line, because floors above or below can have points at
        // the same x and z.
        return Array.TrueForAll(line.Regions, region => IsEmpty(region, a, v, b));
    }

    void Remove(Line line, int at)
    {
        int before = line.Before[at], next = line.Next[at];
        int a = line.Points[before], v = line.Points[at], b = line.Points[next];
        pieces.Remove(Piece(a, v));
        pieces.Remove(Piece(v, b));
        pieces.Add(Piece(a, b));
        foreach (var region in line.Regions)
            ListAt(region, SquareOf(positions[v])).Remove(v);
        (line.Next[before], line.Before[next]) = (next, before);
        line.Count--;
    }

    public int[] PointsOf(int line)
    {
        var points = new List<int>();
        for (var at = 0; at < lines[line].Points.Length; at = lines[line].Next[at])
            points.Add(lines[line].Points[at]);
        return [.. points];
    }

    static double Distance((int X, int Z) p, (int X, int Z) a, (int X, int Z) b)
    {
        double dx = b.X - a.X, dz = b.Z - a.Z, px = p.X - a.X, pz = p.Z - a.Z;
        // Clamping measures to the segment, not to its extension: with a = (0, 0), b = (100, 0)
        // and p = (130, 40), 1.3 becomes 1 and the result is 50 instead of 40.
        var along = Math.Clamp((px * dx + pz * dz) / (dx * dx + dz * dz), 0, 1);
        return Math.Sqrt(Math.Pow(px - dx * along, 2) + Math.Pow(pz - dz * along, 2));
    }

    /// <summary>
    /// Whether a-b can replace a-v-b without touching the region's other borders. Testing points is
    /// enough: a segment that enters through a-b can't leave through a-v or v-b without crossing
    /// the line, so it must end inside.
    /// </summary>
    bool IsEmpty(int region, int a, int v, int b)
    {
        var (pa, pv, pb) = (positions[a], positions[v], positions[b]);
        if (Triangulation.Turn(pa, pv, pb) < 0)
            (pa, pb) = (pb, pa);
        (int X, int Z) min = (Math.Min(pa.X, Math.Min(pv.X, pb.X)), Math.Min(pa.Z, Math.Min(pv.Z, pb.Z)));
        (int X, int Z) max = (Math.Max(pa.X, Math.Max(pv.X, pb.X)), Math.Max(pa.Z, Math.Max(pv.Z, pb.Z)));
        var (from, to) = (SquareOf(min), SquareOf(max));
        for (var x = from.Item1; x <= to.Item1; x++)
            for (var z = from.Item2; z <= to.Item2; z++)
                if (bySquare.TryGetValue((region, x, z), out var there))
                    foreach (var other in there)
                        if (other != a && other != v && other != b && IsIn(positions[other]))
                            return false;
        return true;

        // Points on an edge count as inside. The box is needed when a, v and b lie in a row, as
        // points further along that row then pass all three turn tests.
        bool IsIn((int X, int Z) p)
            => p.X >= min.X && p.X <= max.X && p.Z >= min.Z && p.Z <= max.Z
            && Triangulation.Turn(pa, pv, p) >= 0 && Triangulation.Turn(pv, pb, p) >= 0 && Triangulation.Turn(pb, pa, p) >= 0;
    }
}
