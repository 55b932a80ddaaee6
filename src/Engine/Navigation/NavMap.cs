using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The polygons of a mesh that are walkable at the moment, with holes where obstacles are. Paths are computed
/// in 2D, as seen from above; heights are taken from the ground. Allocates memory only while its arrays grow.</summary>
sealed partial class NavMap
{
    public struct Corner
    {
        public double X, Z;
        public float Y;
        /// <summary>Whether a shortest path can bend at this corner. This requires a walkable angle of more than 180
        /// degrees.</summary>
        public bool Bends;
    }

    /// <summary>An edge of a polygon. It starts at `Corner` and ends where the polygon's next edge starts.</summary>
    public struct Edge
    {
        public int Corner;
        /// <summary>The index of the same edge in the neighbouring polygon; `None` on a border.</summary>
        public int Twin;
        public int Polygon;
    }

    public struct Polygon
    {
        public int First, Count;
        /// <summary>The index of the polygon in the original mesh. Obstacles may have cut that polygon into pieces, of
        /// which this is one.</summary>
        public int Ground;
        /// <summary>The number of the connected area. Polygons with the same number can be reached from each
        /// other.</summary>
        public int Island;
        /// <summary>The number of edges that lead to other polygons.</summary>
        public int Exits;
    }

    public const int None = -1;

    public readonly NavMesh Mesh;
    public Corner[] Corners;
    public Edge[] Edges;
    public Polygon[] Polygons;
    public int CornerCount { get; private set; }
    public int EdgeCount { get; private set; }
    public int PolygonCount { get; private set; }

    readonly Corner[] wholeCorners;
    readonly Edge[] wholeEdges;
    readonly Polygon[] wholePolygons;

    public NavMap(NavMesh mesh)
    {
        Mesh = mesh;
        var data = mesh.Data;
        wholePolygons = new Polygon[data.Polygons.Length];
        wholeEdges = new Edge[data.Polygons.Sum(p => p.Length)];
        wholeCorners = new Corner[data.Polygons.Max(p => p.Max()) + 1];
        cuts = new int[wholePolygons.Length];
        for (var i = 0; i < wholeCorners.Length; i++)
            wholeCorners[i] = new() { X = data.Points[i].X, Y = data.Points[i].Y, Z = data.Points[i].Z };
        LinkPolygons(data.Polygons);
        (CornerCount, EdgeCount, PolygonCount) = (wholeCorners.Length, wholeEdges.Length, wholePolygons.Length);
        (Corners, Edges, Polygons) = ([.. wholeCorners], [.. wholeEdges], [.. wholePolygons]);
        FindBends();
        Corners.CopyTo(wholeCorners, 0);
        Finish();
    }

    void LinkPolygons(int[][] polygons)
    {
        var open = new Dictionary<(int, int), int>(wholeEdges.Length);
        for (int p = 0, edge = 0; p < polygons.Length; p++)
        {
            var corners = polygons[p];
            wholePolygons[p] = new() { First = edge, Count = corners.Length, Ground = p };
            for (var i = 0; i < corners.Length; i++, edge++)
            {
                var next = corners[(i + 1) % corners.Length];
                var twin = open.Remove((next, corners[i]), out var found) ? found : None;
                wholeEdges[edge] = new() { Corner = corners[i], Polygon = p, Twin = twin };
                if (twin == None)
                    open[(corners[i], next)] = edge;
                else
                    wholeEdges[twin].Twin = edge;
            }
        }
    }

    public int Next(int edge)
    {
        ref readonly var p = ref Polygons[Edges[edge].Polygon];
        return edge + 1 < p.First + p.Count ? edge + 1 : p.First;
    }

    // Finds the corners at which a path can bend: those with more than 180 degrees of walkable ground around them.
    void FindBends()
    {
        var angles = new double[CornerCount];
        var onBorder = new bool[CornerCount];
        for (var edge = 0; edge < EdgeCount; edge++)
        {
            int next = Next(edge), after = Next(next);
            ref readonly var a = ref Corners[Edges[edge].Corner];
            ref readonly var b = ref Corners[Edges[next].Corner];
            ref readonly var c = ref Corners[Edges[after].Corner];
            var turn = Math.Atan2(Cross(b.X - a.X, b.Z - a.Z, c.X - b.X, c.Z - b.Z),
                (b.X - a.X) * (c.X - b.X) + (b.Z - a.Z) * (c.Z - b.Z));
            angles[Edges[next].Corner] += Math.PI - turn;
            if (Edges[edge].Twin == None)
                onBorder[Edges[edge].Corner] = onBorder[Edges[next].Corner] = true;
        }
        for (var i = 0; i < CornerCount; i++)
            Corners[i].Bends = onBorder[i] && angles[i] > Math.PI + 1e-4;
    }

    // Counts the neighbours of each polygon, and numbers the connected areas.
    void Finish()
    {
        if (reached.Length < PolygonCount)
        {
            reached = new int[Polygons.Length];
            visits = new int[Polygons.Length];
            entries = new double[Polygons.Length];
        }
        for (var p = 0; p < PolygonCount; p++)
        {
            ref var polygon = ref Polygons[p];
            polygon.Island = None;
            polygon.Exits = 0;
            for (var edge = polygon.First; edge < polygon.First + polygon.Count; edge++)
                if (Edges[edge].Twin != None)
                    polygon.Exits++;
        }
        for (var start = 0; start < PolygonCount; start++)
        {
            if (Polygons[start].Island != None || Polygons[start].Count == 0)
                continue;
            Polygons[start].Island = start;
            reached[0] = start;
            for (int i = 0, count = 1; i < count; i++)
            {
                ref readonly var polygon = ref Polygons[reached[i]];
                for (var edge = polygon.First; edge < polygon.First + polygon.Count; edge++)
                    if (Edges[edge].Twin is >= 0 and var twin && Polygons[Edges[twin].Polygon].Island == None)
                    {
                        Polygons[Edges[twin].Polygon].Island = start;
                        reached[count++] = Edges[twin].Polygon;
                    }
            }
        }
    }

    static double Cross(double ax, double az, double bx, double bz) => ax * bz - az * bx;

    // Returns the distance in metres from an edge to a point. Negative if the point is outside the polygon.
    double Inside(int edge, double x, double z)
    {
        ref readonly var a = ref Corners[Edges[edge].Corner];
        ref readonly var b = ref Corners[Edges[Next(edge)].Corner];
        double dx = b.X - a.X, dz = b.Z - a.Z;
        return Cross(dx, dz, x - a.X, z - a.Z) / Math.Sqrt(dx * dx + dz * dz);
    }

    bool Holds(int polygon, double x, double z)
    {
        ref readonly var p = ref Polygons[polygon];
        for (var edge = p.First; edge < p.First + p.Count; edge++)
            if (Inside(edge, x, z) < -Rounding)
                return false;
        return true;
    }

    /// <summary>Returns the spot's position, moved slightly into its polygon. A search that starts exactly on an edge,
    /// or just outside it because of rounding, would find no way through that edge.</summary>
    public (double X, double Z) Inwards(NavSpot spot)
    {
        const double Margin = 1e-4;
        ref readonly var p = ref Polygons[spot.Polygon];
        double x = spot.Position.X, z = spot.Position.Z, middleX = 0, middleZ = 0, share = 0;
        for (var edge = p.First; edge < p.First + p.Count; edge++)
        {
            ref readonly var a = ref Corners[Edges[edge].Corner];
            ref readonly var b = ref Corners[Edges[Next(edge)].Corner];
            (middleX, middleZ) = (middleX + a.X / p.Count, middleZ + a.Z / p.Count);
            if (Margin - Inside(edge, x, z) is > 0 and var lack && lack / double.Hypot(b.X - a.X, b.Z - a.Z) is var push)
                (x, z) = (x - (b.Z - a.Z) * push, z + (b.X - a.X) * push);
        }
        // In a sharp corner, moving away from one edge may have pushed the point across the other. Corrects this by
        // moving it towards the middle.
        for (var edge = p.First; edge < p.First + p.Count; edge++)
        {
            double here = Inside(edge, x, z), there = Inside(edge, middleX, middleZ), wanted = Math.Min(Margin, there) / 10;
            if (here < wanted && there > here)
                share = Math.Max(share, (wanted - here) / (there - here));
        }
        return (x + (middleX - x) * share, z + (middleZ - z) * share);
    }

    // Points that are less than this far apart, in metres, count as the same point.
    const double Rounding = 1e-3;

    /// <summary>Finds the walkable point nearest to a 3D point, up to `reach` metres away. If `island` is given,
    /// searches only that connected area.</summary>
    public bool Locate(Vector3 point, float reach, out NavSpot spot, int island = None)
    {
        spot = default;
        var ground = Mesh.Ground;
        int column = ground.Column(point.X), row = ground.Row(point.Z);
        var toEdge = ground.ToSquareEdge(point.X, point.Z);
        var least = reach * reach;
        for (var ring = 0; ; ring++)
        {
            var away = ring == 0 ? 0 : (ring - 1) * ground.Square + toEdge;
            if (away * away > least || IsPast(ring))
                return spot.IsFound;
            int fromRow = Math.Max(0, row - ring), toRow = Math.Min(ground.Depth - 1, row + ring);
            for (var z = fromRow; z <= toRow; z++)
            {
                var step = z == row - ring || z == row + ring ? 1 : Math.Max(1, ring * 2);
                for (var x = column - ring; x <= column + ring; x += step)
                    foreach (var i in ground.Within(x, z, point, least))
                        if (ground.Boxes[i].DistanceSquared(point) <= least)
                            TryGround(i, point, island, ref least, ref spot);
            }
        }

        // Whether this ring of cells surrounds the whole grid, so that the search can end.
        bool IsPast(int ring)
            => column - ring < -1 && row - ring < -1 && column + ring > ground.Width && row + ring > ground.Depth;
    }

    void TryGround(int triangle, Vector3 point, int island, ref float least, ref NavSpot spot)
    {
        ref readonly var t = ref Mesh.Ground.Triangles[triangle];
        var nearest = t.Nearest(point);
        var distance = Vector3.DistanceSquared(nearest, point);
        if (distance > least || distance == least && spot.IsFound)
            return;
        if (cuts[t.Polygon] == 0)
        {
            if (island != None && Polygons[t.Polygon].Island != island)
                return;
            least = distance;
            spot = new(t.Polygon, nearest);
            return;
        }
        TryPieces(t, nearest, point, island, ref least, ref spot);
    }

    // Returns the ground's height at a point. `ground` is its polygon in the mesh before obstacles were cut out.
    float HeightAt(int ground, double x, double z)
    {
        var height = Mesh.Ground.HeightAt(ground, (float)x, (float)z);
        return float.IsNaN(height) ? wholeCorners[wholeEdges[wholePolygons[ground].First].Corner].Y : height;
    }

    public Vector3 OnGround(int polygon, double x, double z) => new((float)x, HeightAt(Polygons[polygon].Ground, x, z), (float)z);
}

/// <summary>A point on the mesh and the polygon that it lies in.</summary>
readonly struct NavSpot(int polygon, Vector3 position)
{
    readonly int number = polygon + 1;
    public int Polygon => number - 1;
    public Vector3 Position => position;
    public bool IsFound => number > 0;
}
