using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Finds the triangles of the ground by position, using a grid of squares.</summary>
sealed class NavGroundIndex
{
    public struct Triangle
    {
        public Vector3 A, B, C;
        public int Polygon;

        /// <summary>Returns the barycentric coordinates of a point as seen from above. If the point is outside the
        /// triangle, at least one of them is negative.</summary>
        public readonly Vector3 SharesAt(float x, float z)
        {
            double bx = B.X - A.X, bz = B.Z - A.Z, cx = C.X - A.X, cz = C.Z - A.Z, px = x - A.X, pz = z - A.Z,
                area = bx * cz - bz * cx;
            double b = (px * cz - pz * cx) / area, c = (bx * pz - bz * px) / area;
            return new((float)(1 - b - c), (float)b, (float)c);
        }

        public readonly float HeightAt(Vector3 shares) => shares.X * A.Y + shares.Y * B.Y + shares.Z * C.Y;

        /// <summary>Returns the point of the triangle that is nearest to `point` as seen from above.</summary>
        public readonly Vector3 NearestFromAbove(Vector2 point)
        {
            var flat = new Triangle { A = A with { Y = 0 }, B = B with { Y = 0 }, C = C with { Y = 0 } };
            var nearest = flat.Nearest(new(point.X, 0, point.Y));
            return nearest with { Y = HeightAt(Vector3.Clamp(SharesAt(nearest.X, nearest.Z), Vector3.Zero, Vector3.One)) };
        }

        public readonly Vector3 Nearest(Vector3 p)
        {
            Vector3 ab = B - A, ac = C - A, ap = p - A;
            double d1 = Dot(ab, ap), d2 = Dot(ac, ap);
            if (d1 <= 0 && d2 <= 0)
                return A;
            var bp = p - B;
            double d3 = Dot(ab, bp), d4 = Dot(ac, bp);
            if (d3 >= 0 && d4 <= d3)
                return B;
            var vc = d1 * d4 - d3 * d2;
            if (vc <= 0 && d1 >= 0 && d3 <= 0)
                return A + ab * (float)(d1 / (d1 - d3));
            var cp = p - C;
            double d5 = Dot(ab, cp), d6 = Dot(ac, cp);
            if (d6 >= 0 && d5 <= d6)
                return C;
            var vb = d5 * d2 - d1 * d6;
            if (vb <= 0 && d2 >= 0 && d6 <= 0)
                return A + ac * (float)(d2 / (d2 - d6));
            var va = d3 * d6 - d5 * d4;
            if (va <= 0 && d4 >= d3 && d5 >= d6)
                return B + (C - B) * (float)((d4 - d3) / (d4 - d3 + (d5 - d6)));
            var whole = va + vb + vc;
            return A + ab * (float)(vb / whole) + ac * (float)(vc / whole);
        }

        // Uses double precision, because errors would reach centimetres on long, thin triangles.
        static double Dot(Vector3 a, Vector3 b) => (double)a.X * b.X + (double)a.Y * b.Y + (double)a.Z * b.Z;
    }

    public readonly record struct Box(Vector3 Min, Vector3 Max)
    {
        public float DistanceSquared(Vector3 point)
            => Vector3.DistanceSquared(point, Vector3.MinNative(Vector3.MaxNative(point, Min), Max));
    }

    // Bounding boxes are enlarged by this much, so that rounding errors don't exclude a triangle.
    const float Rounding = 0.005f;

    public readonly Triangle[] Triangles;

    /// <summary>The bounding box of each triangle. A search for the nearest ground skips boxes that are farther away
    /// than the best result so far.</summary>
    public readonly Box[] Boxes;

    // The bounding box of the ground in each grid square.
    readonly Box[] squareBoxes;
    readonly int[] first, inSquares;
    readonly float originX, originZ;
    readonly Vector3 min = new(float.MaxValue), max = new(float.MinValue);

    public float Square { get; }
    public int Width { get; }
    public int Depth { get; }

    public NavGroundIndex(NavMeshData data)
    {
        Triangles = new Triangle[data.Triangles.Length / 3];
        for (int i = 0, polygon = 0, left = data.TrianglesPerPolygon[0]; i < Triangles.Length; i++, left--)
        {
            while (left == 0)
                left = data.TrianglesPerPolygon[++polygon];
            ref var t = ref Triangles[i];
            t = new()
            {
                A = data.Points[data.Triangles[i * 3]], B = data.Points[data.Triangles[i * 3 + 1]],
                C = data.Points[data.Triangles[i * 3 + 2]], Polygon = polygon
            };
            min = Vector3.Min(min, Vector3.Min(t.A, Vector3.Min(t.B, t.C)));
            max = Vector3.Max(max, Vector3.Max(t.A, Vector3.Max(t.B, t.C)));
        }
        (originX, originZ) = (min.X - 0.01f, min.Z - 0.01f);
        var size = max - min;
        Square = Math.Clamp(MathF.Sqrt(size.X * size.Z / Math.Max(1, Triangles.Length)) * 1.5f, 0.5f, 8);
        Width = (int)(size.X / Square) + 1;
        Depth = (int)(size.Z / Square) + 1;
        first = new int[Width * Depth + 1];
        for (var i = 0; i < Triangles.Length; i++)
            ForSquares(Triangles[i], square => first[square + 1]++);
        for (var square = 0; square < Width * Depth; square++)
            first[square + 1] += first[square];
        inSquares = new int[first[^1]];
        var next = first[..^1];
        for (var i = 0; i < Triangles.Length; i++)
            ForSquares(Triangles[i], square => inSquares[next[square]++] = i);
        Boxes = Array.ConvertAll(Triangles, t => new Box(
            Vector3.Min(t.A, Vector3.Min(t.B, t.C)) - new Vector3(Rounding),
            Vector3.Max(t.A, Vector3.Max(t.B, t.C)) + new Vector3(Rounding)));
        squareBoxes = [.. Enumerable.Range(0, Width * Depth).Select(square => BoxOf(square % Width, square / Width))];
    }

    Box BoxOf(int column, int row)
    {
        var (low, high) = (max.Y, min.Y);
        foreach (var i in In(column, row))
            (low, high) = (Math.Min(low, Boxes[i].Min.Y), Math.Max(high, Boxes[i].Max.Y));
        var (x, z) = (originX + column * Square, originZ + row * Square);
        return new(new(x - Rounding, low, z - Rounding), new(x + Square + Rounding, high, z + Square + Rounding));
    }

    void ForSquares(Triangle t, Action<int> act)
    {
        int fromX = Column(MathF.Min(t.A.X, MathF.Min(t.B.X, t.C.X)) - Rounding),
            toX = Column(MathF.Max(t.A.X, MathF.Max(t.B.X, t.C.X)) + Rounding);
        int fromZ = Row(MathF.Min(t.A.Z, MathF.Min(t.B.Z, t.C.Z)) - Rounding),
            toZ = Row(MathF.Max(t.A.Z, MathF.Max(t.B.Z, t.C.Z)) + Rounding);
        for (var z = Math.Max(0, fromZ); z <= Math.Min(Depth - 1, toZ); z++)
            for (var x = Math.Max(0, fromX); x <= Math.Min(Width - 1, toX); x++)
                act(x + z * Width);
    }

    /// <summary>Returns the distance from a point to the bounding box of all ground.</summary>
    public float DistanceOutside(Vector3 point) => Vector3.Distance(point, Vector3.Clamp(point, min, max));

    public int Column(float x) => (int)MathF.Floor((x - originX) / Square);
    public int Row(float z) => (int)MathF.Floor((z - originZ) / Square);

    /// <summary>Returns the indices of the triangles that overlap a grid square; empty outside the ground.</summary>
    public ReadOnlySpan<int> In(int column, int row)
    {
        if ((uint)column >= Width || (uint)row >= Depth)
            return [];
        var square = column + row * Width;
        return inSquares.AsSpan(first[square], first[square + 1] - first[square]);
    }

    /// <summary>Returns the indices of the triangles in a grid square. Returns none if the bounding box of these
    /// triangles is farther from the point than the given distance.</summary>
    public ReadOnlySpan<int> Within(int column, int row, Vector3 point, float distanceSquared)
        => In(column, row) is { IsEmpty: false } triangles
            && squareBoxes[column + row * Width].DistanceSquared(point) <= distanceSquared ? triangles : [];

    /// <summary>Returns the distance from a point to the nearest edge of the grid square that contains it.</summary>
    public float ToSquareEdge(float x, float z)
    {
        float u = (x - originX) / Square, v = (z - originZ) / Square;
        u -= MathF.Floor(u);
        v -= MathF.Floor(v);
        return MathF.Min(MathF.Min(u, 1 - u), MathF.Min(v, 1 - v)) * Square;
    }

    /// <summary>Finds the highest ground directly below a point. Ground slightly above the point also counts.</summary>
    public bool FindBelow(Vector3 point, out float height)
    {
        height = float.MinValue;
        foreach (var i in In(Column(point.X), Row(point.Z)))
            if (Triangles[i].SharesAt(point.X, point.Z) is var shares && shares.X >= 0 && shares.Y >= 0 && shares.Z >= 0
                && Triangles[i].HeightAt(shares) is var found && found > height && found <= point.Y + Navigation.Tolerance)
                height = found;
        return height > float.MinValue;
    }

    /// <summary>Returns the height of a polygon's ground at a point. If rounding errors put the point outside the
    /// polygon, returns the nearest height.</summary>
    public float HeightAt(int polygon, float x, float z)
    {
        foreach (var i in In(Column(x), Row(z)))
            if (Triangles[i].Polygon == polygon && Triangles[i].SharesAt(x, z) is var shares && shares.X >= 0
                && shares.Y >= 0 && shares.Z >= 0)
                return Triangles[i].HeightAt(shares);
        var (least, height) = (float.MaxValue, float.NaN);
        for (var row = Row(z) - 1; row <= Row(z) + 1; row++)
            for (var column = Column(x) - 1; column <= Column(x) + 1; column++)
                foreach (var i in In(column, row))
                    if (Triangles[i].Polygon == polygon && Triangles[i].NearestFromAbove(new(x, z)) is var near
                        && Vector2.DistanceSquared(new(near.X, near.Z), new(x, z)) is var distance && distance < least)
                        (least, height) = (distance, near.Y);
        return height;
    }
}
