using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Cuts holes for obstacles into the navigation mesh. The polygons that an obstacle touches are replaced by
/// smaller ones around it.</summary>
sealed partial class NavMap
{
    struct PieceCorner
    {
        public double X, Z;
        // The index of this corner in the original mesh, or the constant `None` if the cut has created the corner.
        public int Known;
        // Identifies the straight line on which the edge to the next corner lies. Edges on the same line can be
        // neighbours. The constant `None` at the border of the mesh.
        public long Line;
        // The edge from this corner to the next is a part of this edge of the original mesh.
        public int Whole;
    }

    record struct Piece(int Ground, PieceCorner[] Corners);

    // An edge of one of the pieces into which a polygon was cut. `Line` identifies the straight line on which it lies,
    // and `From` and `To` are the positions of its ends on that line.
    record struct OnLine(long Line, int Piece, int Corner, double From, double To);

    // When a polygon is cut, pieces with a smaller area than this are ignored. In square metres.
    const double SmallestArea = 1e-5;

    // Corners on the same line are merged if they are closer together than this, in metres.
    const double SameCorner = 1e-4;

    // For each original polygon: 0 if it is whole, otherwise the index of its pieces in `pieceRanges` plus one.
    readonly int[] cuts;
    readonly List<(int First, int Count)> pieceRanges = [];

    public void Cut(ReadOnlySpan<NavHole> holes)
    {
        Restore();
        var touched = FindTouched(holes);
        var pieces = new List<Piece>();
        foreach (var (polygon, over) in touched)
            CutPolygon(polygon, over, holes, pieces);
        if (pieces.Count > 0)
        {
            AddNeighbours(pieces);
            Place(pieces);
        }
        Finish();
    }

    void Restore()
    {
        wholeCorners.CopyTo(Corners, 0);
        wholeEdges.CopyTo(Edges, 0);
        wholePolygons.CopyTo(Polygons, 0);
        (CornerCount, EdgeCount, PolygonCount) = (wholeCorners.Length, wholeEdges.Length, wholePolygons.Length);
        Array.Clear(cuts);
        pieceRanges.Clear();
    }

    // Finds the polygons whose ground is blocked by a hole, and lists the holes for each.
    SortedDictionary<int, List<int>> FindTouched(ReadOnlySpan<NavHole> holes)
    {
        var touched = new SortedDictionary<int, List<int>>();
        var ground = Mesh.Ground;
        for (var h = 0; h < holes.Length; h++)
        {
            Vector2 min = new(float.MaxValue), max = new(float.MinValue);
            foreach (var p in holes[h].Outline)
                (min, max) = (Vector2.Min(min, p), Vector2.Max(max, p));
            var middle = (min + max) * 0.5f;
            int toRow = Math.Min(ground.Depth - 1, ground.Row(max.Y)), toColumn = Math.Min(ground.Width - 1,
                ground.Column(max.X));
            for (var row = Math.Max(0, ground.Row(min.Y)); row <= toRow; row++)
                for (var column = Math.Max(0, ground.Column(min.X)); column <= toColumn; column++)
                    foreach (var i in ground.In(column, row))
                    {
                        ref readonly var t = ref ground.Triangles[i];
                        if (!IsAtHeight(t, middle, holes[h]))
                            continue;
                        if (!touched.TryGetValue(t.Polygon, out var over))
                            touched[t.Polygon] = over = [];
                        if (!over.Contains(h))
                            over.Add(h);
                    }
        }
        return touched;
    }

    // Whether an agent on this triangle is at the same height as the obstacle, and would thus hit it.
    bool IsAtHeight(in NavGroundIndex.Triangle t, Vector2 middle, in NavHole hole)
        => t.NearestFromAbove(middle).Y is var height && height < hole.Top && height + Mesh.Height > hole.Bottom;

    void CutPolygon(int polygon, List<int> over, ReadOnlySpan<NavHole> holes, List<Piece> pieces)
    {
        List<PieceCorner[]> left = [WholePiece(polygon)], after = [];
        var cut = false;
        foreach (var h in over)
        {
            var outline = holes[h].Outline;
            foreach (var piece in left)
                cut |= CutPiece(piece, outline, line: 1L << 40 | (long)polygon << 20 | (long)(h << 5), after);
            (left, after) = (after, left);
            after.Clear();
        }
        if (!cut)
            return;
        cuts[polygon] = 1;
        foreach (var piece in left)
            pieces.Add(new(polygon, piece));
        if (left.Count == 0)
            pieces.Add(new(polygon, []));
    }

    PieceCorner[] WholePiece(int polygon)
    {
        ref readonly var p = ref wholePolygons[polygon];
        var corners = new PieceCorner[p.Count];
        for (var i = 0; i < corners.Length; i++)
        {
            var edge = wholeEdges[p.First + i];
            ref readonly var corner = ref wholeCorners[edge.Corner];
            corners[i] = new()
            {
                X = corner.X, Z = corner.Z, Known = edge.Corner, Whole = p.First + i, Line = edge.Twin == None
                    ? None : Math.Min(p.First + i, edge.Twin)
            };
        }
        return corners;
    }

    // Cuts the outline of an obstacle out of a piece of the mesh. Both are convex. Adds the rest of the piece to
    // `into`, divided into one new piece for each side of the outline.
    static bool CutPiece(PieceCorner[] piece, Vector2[] outline, long line, List<PieceCorner[]> into)
    {
        var before = into.Count;
        var rest = piece;
        for (var i = 0; i < outline.Length; i++)
        {
            var (a, b) = (outline[i], outline[(i + 1) % outline.Length]);
            var beyond = Half(rest, b, a, line + i);
            rest = Half(rest, a, b, line + i);
            if (Area(rest) < SmallestArea)
            {
                into.RemoveRange(before, into.Count - before);
                into.Add(piece);   // The outline doesn't overlap this piece, so keep the piece whole.
                return false;
            }
            if (Area(beyond) >= SmallestArea)
                into.Add(beyond);
        }
        return true;
    }

    // Returns the part of a piece that lies to the left of a line.
    static PieceCorner[] Half(PieceCorner[] piece, Vector2 from, Vector2 to, long line)
    {
        var made = new List<PieceCorner>(piece.Length + 2);
        double dx = to.X - from.X, dz = to.Y - from.Y, length = Math.Sqrt(dx * dx + dz * dz);
        for (var i = 0; i < piece.Length; i++)
        {
            var (a, b) = (piece[i], piece[(i + 1) % piece.Length]);
            double da = Side(a), db = Side(b);
            if (da >= 0)
                made.Add(db < 0 && da == 0 ? a with { Line = line, Whole = None } : a);
            if (da > 0 && db < 0 || da < 0 && db > 0)
            {
                var share = da / (da - db);
                var crossing = a with { X = a.X + (b.X - a.X) * share, Z = a.Z + (b.Z - a.Z) * share, Known = None };
                made.Add(da > 0 ? crossing with { Line = line, Whole = None } : crossing);
            }
        }
        return [.. made];

        double Side(in PieceCorner p)
        {
            var side = Cross(dx, dz, p.X - from.X, p.Z - from.Y) / length;
            return Math.Abs(side) < 1e-6 ? 0 : side;
        }
    }

    static double Area(PieceCorner[] piece)
    {
        var area = 0.0;
        for (var i = 2; i < piece.Length; i++)
            area += Cross(piece[i - 1].X - piece[0].X, piece[i - 1].Z - piece[0].Z, piece[i].X - piece[0].X,
                piece[i].Z - piece[0].Z);
        return area / 2;
    }

    void AddNeighbours(List<Piece> pieces)
    {
        for (var i = pieces.Count - 1; i >= 0; i--)
        {
            ref readonly var whole = ref wholePolygons[pieces[i].Ground];
            for (var edge = whole.First; edge < whole.First + whole.Count; edge++)
                if (wholeEdges[edge].Twin is >= 0 and var twin && wholeEdges[twin].Polygon is var beside && cuts[beside] == 0)
                {
                    cuts[beside] = 1;
                    pieces.Add(new(beside, WholePiece(beside)));
                }
        }
        pieces.Sort((a, b) => a.Ground.CompareTo(b.Ground));
    }

    // Replaces the cut polygons in the mesh by their pieces.
    void Place(List<Piece> pieces)
    {
        var lines = new List<OnLine>();
        for (var p = 0; p < pieces.Count; p++)
            for (var c = 0; c < pieces[p].Corners.Length; c++)
                if (pieces[p].Corners[c] is { Line: not None } corner
                    && !(corner.Whole != None && cuts[wholeEdges[wholeEdges[corner.Whole].Twin].Polygon] == 0))
                    lines.Add(new(corner.Line, p, c, 0, 0));
        var stops = FindStops(pieces, lines);

        var known = new Dictionary<(long, long, int), int>();
        var open = new Dictionary<(long Line, int Start, int End), int>();
        for (var p = 0; p < pieces.Count; p++)
        {
            var (ground, corners) = pieces[p];
            if (p == 0 || pieces[p - 1].Ground != ground)
            {
                pieceRanges.Add((PolygonCount, 0));
                cuts[ground] = pieceRanges.Count;
                Polygons[ground].Count = 0;
            }
            if (corners.Length == 0)
                continue;
            pieceRanges[^1] = (pieceRanges[^1].First, pieceRanges[^1].Count + 1);
            var first = EdgeCount;
            for (var c = 0; c < corners.Length; c++)
            {
                var corner = corners[c];
                if (!stops.TryGetValue((p, c), out var along))
                {
                    AddEdge(Name(corner.X, corner.Z, corner.Known, ground));
                    if (corner.Line != None)
                        Link(EdgeCount - 1, wholeEdges[corner.Whole].Twin);
                    continue;
                }
                for (var i = 0; i + 1 < along.Count; i++)
                {
                    var (x, z, number) = along[i];
                    AddEdge(Name(x, z, i == 0 ? corner.Known : None, ground));
                    if (open.Remove((corner.Line, along[i + 1].Number, number), out var twin))
                        Link(EdgeCount - 1, twin);
                    else
                        open[(corner.Line, number, along[i + 1].Number)] = EdgeCount - 1;
                }
            }
            Grow(ref Polygons, PolygonCount);
            Polygons[PolygonCount++] = new() { First = first, Count = EdgeCount - first, Ground = ground };
        }
        // Edges that no other polygon touches are borders of the walkable ground. A path along them may have to bend at
        // their corners.
        for (var edge = wholeEdges.Length; edge < EdgeCount; edge++)
            if (Edges[edge].Twin == None)
                Corners[Edges[edge].Corner].Bends = Corners[Edges[Next(edge)].Corner].Bends = true;

        void AddEdge(int corner)
        {
            Grow(ref Edges, EdgeCount);
            Edges[EdgeCount++] = new() { Corner = corner, Twin = None, Polygon = PolygonCount };
        }

        int Name(double x, double z, int corner, int ground)
        {
            if (corner != None)
                return corner;
            var height = HeightAt(ground, x, z);
            var key = ((long)Math.Round(x / SameCorner * 10), (long)Math.Round(z / SameCorner * 10),
                (int)MathF.Round(height / 2));
            if (known.TryGetValue(key, out var number))
                return number;
            Grow(ref Corners, CornerCount);
            Corners[CornerCount] = new() { X = x, Y = height, Z = z };
            return known[key] = CornerCount++;
        }
    }

    void Link(int edge, int twin) => (Edges[edge].Twin, Edges[twin].Twin) = (twin, edge);

    static void Grow<T>(ref T[] array, int count)
    {
        if (count == array.Length)
            Array.Resize(ref array, count * 2);
    }

    // Finds the points at which edges must be divided. Each edge may have only one polygon as its neighbour.
    static Dictionary<(int Piece, int Corner), List<(double X, double Z, int Number)>> FindStops(List<Piece> pieces,
        List<OnLine> lines)
    {
        var stops = new Dictionary<(int, int), List<(double, double, int)>>();
        foreach (var line in lines.GroupBy(l => l.Line))
        {
            var (origin, towards) = Ends(line.First());
            double dx = towards.X - origin.X, dz = towards.Z - origin.Z, length = Math.Sqrt(dx * dx + dz * dz);
            var parts = line.Select(l => Ends(l) is var (a, b) ? l with { From = Along(a), To = Along(b) } : l).ToList();
            var positions = new List<double>();
            foreach (var at in parts.SelectMany(l => new[] { l.From, l.To }).Order())
                if (positions.Count == 0 || at - positions[^1] > SameCorner)
                    positions.Add(at);
            foreach (var part in parts)
            {
                int from = Nearest(part.From), to = Nearest(part.To);
                var along = new List<(double, double, int)>();
                for (var i = from; ; i += Math.Sign(to - from))
                {
                    along.Add((origin.X + dx / length * positions[i], origin.Z + dz / length * positions[i], i));
                    if (i == to)
                        break;
                }
                stops[(part.Piece, part.Corner)] = along;
            }

            double Along(PieceCorner p) => ((p.X - origin.X) * dx + (p.Z - origin.Z) * dz) / length;
            int Nearest(double at) => Enumerable.Range(0, positions.Count).MinBy(i => Math.Abs(positions[i] - at));
        }
        return stops;

        (PieceCorner, PieceCorner) Ends(OnLine l)
        {
            var corners = pieces[l.Piece].Corners;
            return (corners[l.Corner], corners[(l.Corner + 1) % corners.Length]);
        }
    }

    // Finds the walkable point nearest to `point` in a part of the ground from which obstacles were cut out.
    void TryPieces(in NavGroundIndex.Triangle t, Vector3 nearest, Vector3 point, int island, ref float least, ref NavSpot spot)
    {
        var (first, count) = pieceRanges[cuts[t.Polygon] - 1];
        for (var piece = first; piece < first + count; piece++)
            if ((island == None || Polygons[piece].Island == island) && Holds(piece, nearest.X, nearest.Z))
            {
                least = Vector3.DistanceSquared(nearest, point);
                spot = new(piece, nearest);
                return;
            }
        // An obstacle has cut a hole into the ground here, so take the nearest point on the hole's rim.
        for (var piece = first; piece < first + count; piece++)
        {
            ref readonly var p = ref Polygons[piece];
            if (island != None && p.Island != island)
                continue;
            for (var edge = p.First; edge < p.First + p.Count; edge++)
                if (Edges[edge].Twin == None && NearestOnRim(t, edge, point) is { } rim
                    && Vector3.DistanceSquared(rim, point) is var distance
                    && (distance < least || distance == least && !spot.IsFound))
                    (least, spot) = (distance, new(piece, rim));
        }
    }

    // Returns the point nearest to `point` on the part of the edge that lies over the triangle. Null if no part does.
    Vector3? NearestOnRim(in NavGroundIndex.Triangle t, int edge, Vector3 point)
    {
        ref readonly var a = ref Corners[Edges[edge].Corner];
        ref readonly var b = ref Corners[Edges[Next(edge)].Corner];
        Vector3 start = t.SharesAt((float)a.X, (float)a.Z), end = t.SharesAt((float)b.X, (float)b.Z);
        var (from, to) = (0f, 1f);
        for (var i = 0; i < 3; i++)
        {
            if (start[i] < 0 && end[i] < 0)
                return null;
            if (start[i] < 0)
                from = MathF.Max(from, start[i] / (start[i] - end[i]));
            else if (end[i] < 0)
                to = MathF.Min(to, start[i] / (start[i] - end[i]));
        }
        if (from > to)
            return null;
        Vector3 first = At(t, Vector3.Lerp(start, end, from)), line = At(t, Vector3.Lerp(start, end, to)) - first;
        return first + line * (line.LengthSquared() > 0
            ? Math.Clamp(Vector3.Dot(point - first, line) / line.LengthSquared(), 0, 1) : 0);

        static Vector3 At(in NavGroundIndex.Triangle t, Vector3 shares) => t.A * shares.X + t.B * shares.Y + t.C * shares.Z;
    }
}
