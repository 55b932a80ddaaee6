using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Walks in a straight line on the mesh, slides along its borders, and finds the nearest border.</summary>
sealed partial class NavMap
{
    int[] reached = [], visits = [];
    double[] entries = [];
    int visit;

    /// <summary>Walks in a straight line until it reaches the target or a border. Returns whether it reached the
    /// target; if not, `border` is the edge that stopped it. A border that the line only touches at a corner doesn't
    /// stop it.</summary>
    public bool Walk(ref int polygon, ref double x, ref double z, double toX, double toZ, out int border)
    {
        border = None;
        for (var steps = 0; steps < PolygonCount + 1000; steps++)
        {
            var exit = FindExit(polygon, x, z, toX, toZ, out var share);
            if (exit == None || Math.Abs(toX - x) + Math.Abs(toZ - z) < 1e-5)
            {
                (x, z) = (toX, toZ);
                return true;
            }
            x += (toX - x) * share;
            z += (toZ - z) * share;
            if (Edges[exit].Twin != None)
            {
                polygon = Edges[Edges[exit].Twin].Polygon;
                continue;
            }
            if (!PassCorner(ref polygon, ref x, ref z, toX, toZ))
            {
                border = exit;
                return false;
            }
        }
        return false;
    }

    // Returns the edge through which the line leaves a polygon. `share` is the fraction of the line up to that edge.
    int FindExit(int polygon, double x, double z, double toX, double toZ, out double share)
    {
        ref readonly var p = ref Polygons[polygon];
        var exit = None;
        var distance = 0.0;   // how far the line passes beside `exit`, see `Beside`
        var same = 1e-6 / Math.Max(1e-3, Math.Abs(toX - x) + Math.Abs(toZ - z));
        share = 1;
        for (var edge = p.First; edge < p.First + p.Count; edge++)
        {
            var after = Inside(edge, toX, toZ);
            if (after >= (Edges[edge].Twin == None ? -Rounding : -1e-6))
                continue;
            var at = Math.Max(0, Inside(edge, x, z));
            var shareHere = at / (at - after);
            if (shareHere > share + same)
                continue;
            var distanceHere = Beside(edge, x + (toX - x) * shareHere, z + (toZ - z) * shareHere);
            if (after >= -Rounding && distanceHere > Rounding)
                // The walk crosses the straight line through this edge, but not the edge itself.
                continue;
            // The walk leaves through the edge that it crosses first. If it crosses several at the same point, because
            // they lie on one straight line, it is the one that contains this point.
            var isFirst = exit == None || shareHere < share - same;
            if (isFirst || distanceHere < distance)
                (exit, share, distance) = (edge, Math.Min(shareHere, share), distanceHere);
        }
        return exit;
    }

    // Returns how far a point on an edge's line lies beyond the ends of the edge. 0 if it lies on the edge.
    double Beside(int edge, double x, double z)
    {
        ref readonly var a = ref Corners[Edges[edge].Corner];
        ref readonly var b = ref Corners[Edges[Next(edge)].Corner];
        double dx = b.X - a.X, dz = b.Z - a.Z, length = Math.Sqrt(dx * dx + dz * dz),
            along = ((x - a.X) * dx + (z - a.Z) * dz) / length;
        return Math.Max(0, Math.Max(-along, along - length));
    }

    // Returns the corner at the end of this border if the way to the goal passes through it. Otherwise returns the
    // current point.
    (double, double) CornerAhead(int border, double x, double z, double toX, double toZ)
    {
        ref readonly var a = ref Corners[Edges[border].Corner];
        ref readonly var b = ref Corners[Edges[Next(border)].Corner];
        double dx = toX - x, dz = toZ - z;
        ref readonly var end = ref (b.X - a.X) * dx + (b.Z - a.Z) * dz > 0 ? ref b : ref a;
        if ((end.X - toX) * dx + (end.Z - toZ) * dz > Rounding * Math.Sqrt(dx * dx + dz * dz))
            return (x, z);   // The walk ends before it reaches the corner.
        return Math.Abs(Cross(dx, dz, end.X - x, end.Z - z)) < Rounding * 1.5 * Math.Sqrt(dx * dx + dz * dz)
            ? (end.X, end.Z) : (x, z);
    }

    // Finds a way past a corner where several polygons meet: another polygon in which the line can continue.
    bool PassCorner(ref int polygon, ref double x, ref double z, double toX, double toZ)
    {
        var length = Math.Sqrt((toX - x) * (toX - x) + (toZ - z) * (toZ - z));
        var fallback = (Polygon: None, X: x, Z: z);
        visit++;
        reached[0] = polygon;
        visits[polygon] = visit;
        for (int i = 0, count = 1; i < count; i++)
        {
            var exit = FindExit(reached[i], x, z, toX, toZ, out var share);
            if (exit == None || share * length > Rounding)
            {
                polygon = reached[i];
                return true;
            }
            if (fallback.Polygon == None && Edges[exit].Twin == None && CornerAhead(exit, x, z, toX, toZ) is var (endX, endZ)
                && Math.Abs(endX - x) + Math.Abs(endZ - z) > Rounding)
                // Use this if the line continues in none of the polygons: move along this border to its next corner.
                fallback = (reached[i], endX, endZ);
            ref readonly var p = ref Polygons[reached[i]];
            for (var edge = p.First; edge < p.First + p.Count; edge++)
                if (Edges[edge].Twin is >= 0 and var twin && Edges[twin].Polygon is var beside && visits[beside] != visit
                    && Holds(beside, x, z))
                    (visits[beside], reached[count++]) = (visit, beside);
        }
        if (fallback.Polygon != None)
            (polygon, x, z) = fallback;
        return fallback.Polygon != None;
    }

    /// <summary>Moves by `offset`. If a border blocks the way, slides along it for the rest of the movement.</summary>
    public NavSpot Slide(NavSpot from, Vector2 offset)
    {
        var polygon = from.Polygon;
        double x = from.Position.X, z = from.Position.Z, toX = x + offset.X, toZ = z + offset.Y;
        for (var turns = 0; turns < 4 && !Walk(ref polygon, ref x, ref z, toX, toZ, out var border) && border != None; turns++)
        {
            ref readonly var a = ref Corners[Edges[border].Corner];
            ref readonly var b = ref Corners[Edges[Next(border)].Corner];
            double dx = b.X - a.X, dz = b.Z - a.Z, along = ((toX - x) * dx + (toZ - z) * dz) / (dx * dx + dz * dz);
            if (dx * along * offset.X + dz * along * offset.Y <= 1e-9)
                break;   // Stops in a corner, because sliding along this border would lead back.
            (toX, toZ) = (x + dx * along, z + dz * along);
        }
        return new(polygon, OnGround(polygon, x, z));
    }

    /// <summary>The border nearest to a point on the mesh, as seen from above.</summary>
    public NavEdge FindEdge(NavSpot from)
    {
        double x = from.Position.X, z = from.Position.Z, least = double.MaxValue;
        double nearX = 0, nearZ = 0, normalX = 0, normalZ = 0;
        var nearest = None;
        visit++;
        (reached[0], entries[0]) = (from.Polygon, 0);
        visits[from.Polygon] = visit;
        for (int i = 0, count = 1; i < count; i++)
        {
            if (entries[i] > least)
                continue;
            ref readonly var p = ref Polygons[reached[i]];
            for (var edge = p.First; edge < p.First + p.Count; edge++)
            {
                ref readonly var a = ref Corners[Edges[edge].Corner];
                ref readonly var b = ref Corners[Edges[edge + 1 < p.First + p.Count ? edge + 1 : p.First].Corner];
                double dx = b.X - a.X, dz = b.Z - a.Z, length = dx * dx + dz * dz;
                var share = Math.Clamp(((x - a.X) * dx + (z - a.Z) * dz) / length, 0, 1);
                double atX = a.X + dx * share, atZ = a.Z + dz * share, distance = (x - atX) * (x - atX) + (z - atZ) * (z - atZ);
                if (distance > least + 1e-7)
                    continue;
                if (Edges[edge].Twin is >= 0 and var twin)
                {
                    var beside = Edges[twin].Polygon;
                    if (visits[beside] != visit)
                        (visits[beside], entries[count], reached[count++]) = (visit, distance, beside);
                    continue;
                }
                length = Math.Sqrt(length);
                if (distance < least - 1e-7 || normalX * dz - normalZ * dx > length * 0.99)
                    // Forget the normals of the previous borders if this border is nearer, or if the normals would
                    // cancel each other out.
                    (normalX, normalZ) = (0, 0);
                (normalX, normalZ) = (normalX - dz / length, normalZ + dx / length);
                (least, nearest, nearX, nearZ) = (Math.Min(least, distance), edge, atX, atZ);
            }
        }
        if (nearest == None)
            return default;
        least = Math.Sqrt(least);
        if (least > Rounding)
            (normalX, normalZ) = (x - nearX, z - nearZ);
        var normal = Vector2.Normalize(new((float)normalX, (float)normalZ));
        return new(OnGround(Edges[nearest].Polygon, nearX, nearZ), new(normal.X, 0, normal.Y), (float)least, true);
    }
}

/// <summary>A point on the border of the mesh, with the border's normal. `Hit` tells whether one was found.</summary>
public readonly record struct NavEdge(Vector3 Point, Vector3 Normal, float Distance, bool Hit);
