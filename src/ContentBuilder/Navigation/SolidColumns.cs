using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>The solid parts of a level, sorted into columns. Each column lists them from bottom to top.</summary>
sealed class SolidColumns
{
    public enum Kind : byte { Blocked, Steep, Ground }

    public struct Solid
    {
        public float Min, Max;
        /// <summary>The height of the top surface at the grid point.</summary>
        public float Surface;
        public Kind Kind;
        /// <summary>Whether this part of the level lies exactly above or below the grid point, and not only near
        /// it.</summary>
        public bool OverPoint;
        /// <summary>Whether this is the upper side of an obstacle, such as a rock. The space below it is then inside
        /// the obstacle, so that no unit can stand there.</summary>
        public bool ClosesBody;
        public int Next;
    }

    // Surfaces up to this distance from each other are merged, in metres.
    const float Touching = 0.01f;

    // Two surfaces within this distance may be the two sides of a thin object, such as a cloth. In metres.
    const float Thin = 0.03f;

    readonly float stepHeight, minUp;
    readonly int[] first;
    Solid[] solids = new Solid[1 << 16];
    int count, free = -1;

    public int Width { get; }
    public int Depth { get; }
    /// <summary>The distance between grid points, in whole millimetres.</summary>
    public int CellMillimetres { get; }
    public float Cell => CellMillimetres / 1000f;
    /// <summary>The position of the grid's first point, in whole cells.</summary>
    public int OriginX { get; }
    public int OriginZ { get; }

    public SolidColumns(List<(Vector3 A, Vector3 B, Vector3 C, NavArea Area)> level, NavMeshSettings settings)
    {
        stepHeight = settings.StepHeight;
        minUp = MathF.Cos(settings.MaxSlope * MathF.PI / 180) - 1e-4f;
        CellMillimetres = Math.Clamp((int)(settings.Radius * 1000 / 3), 30, 300);
        Vector2 min = new(float.MaxValue), max = new(float.MinValue);
        foreach (var (a, b, c, _) in level)
            foreach (var p in (ReadOnlySpan<Vector3>)[a, b, c])
            {
                if (!float.IsFinite(p.X + p.Y + p.Z))
                    throw new FormatException("A corner of the level is no number");
                min = Vector2.Min(min, new(p.X, p.Z));
                max = Vector2.Max(max, new(p.X, p.Z));
            }
        OriginX = (int)MathF.Floor(min.X / Cell) - 1;
        OriginZ = (int)MathF.Floor(min.Y / Cell) - 1;
        Width = (int)MathF.Ceiling(max.X / Cell) + 2 - OriginX;
        Depth = (int)MathF.Ceiling(max.Y / Cell) + 2 - OriginZ;
        if ((long)Width * Depth > 100_000_000)
            throw new FormatException(
                $"The level is {max.X - min.X:0} by {max.Y - min.Y:0} m: too large for a mesh that keeps {settings.Radius} m from walls");
        first = new int[Width * Depth];
        Array.Fill(first, -1);
        foreach (var (a, b, c, area) in level)
            Add(ToGrid(a), ToGrid(b), ToGrid(c), area);
    }

    // Converts a position to grid coordinates: x and z in cells from the first grid point, y in metres.
    Vector3 ToGrid(Vector3 p) => new(p.X / Cell - OriginX, p.Y, p.Z / Cell - OriginZ);

    public int First(int column) => first[column];
    public ref readonly Solid this[int solid] => ref solids[solid];

    void Add(Vector3 a, Vector3 b, Vector3 c, NavArea area)
    {
        var normal = Vector3.Normalize(Vector3.Cross((b - a) * new Vector3(Cell, 1, Cell), (c - a) * new Vector3(Cell, 1, Cell)));
        if (float.IsNaN(normal.Y))
            return;   // skip a triangle without area
        var made = new Solid
        {
            Kind = area == NavArea.Blocked ? Kind.Blocked : normal.Y >= minUp ? Kind.Ground : Kind.Steep,
            ClosesBody = area == NavArea.Blocked && normal.Y > 0,
        };
        var triangle = new Flat(a, b, c);
        Span<Vector3> whole = [a, b, c], row = stackalloc Vector3[12], square = stackalloc Vector3[12],
            scratch = stackalloc Vector3[12];
        var (fromZ, toZ) = Range(a.Z, b.Z, c.Z, Depth);
        for (var z = fromZ; z <= toZ; z++)
        {
            var inRow = Slice(whole, row, scratch, axis: 2, z - 0.5f, z + 0.5f);
            if (inRow == 0)
                continue;
            float left = float.MaxValue, right = float.MinValue;
            foreach (var p in row[..inRow])
                (left, right) = (MathF.Min(left, p.X), MathF.Max(right, p.X));
            var (fromX, toX) = Range(left, right, right, Width);
            for (var x = fromX; x <= toX; x++)
            {
                var inSquare = Slice(row[..inRow], square, scratch, axis: 0, x - 0.5f, x + 0.5f);
                if (inSquare == 0)
                    continue;
                (made.Min, made.Max) = (float.MaxValue, float.MinValue);
                foreach (var p in square[..inSquare])
                    (made.Min, made.Max) = (MathF.Min(made.Min, p.Y), MathF.Max(made.Max, p.Y));
                made.OverPoint = triangle.HeightAt(x, z, out var height);
                made.Surface = Math.Clamp(height, made.Min, made.Max);
                Put(x + z * Width, made);
            }
        }
    }

    static (int From, int To) Range(float a, float b, float c, int count)
        => (Math.Max(0, (int)MathF.Floor(MathF.Min(a, MathF.Min(b, c)) + 0.5f)), Math.Min(count - 1,
            (int)MathF.Ceiling(MathF.Max(a, MathF.Max(b, c)) - 0.5f)));

    // Cuts out the part of a convex polygon between two planes perpendicular to an axis. Returns the number of its
    // points.
    static int Slice(ReadOnlySpan<Vector3> from, Span<Vector3> to, Span<Vector3> scratch, int axis, float min, float max)
        => Cut(scratch[..Cut(from, scratch, axis, min, 1)], to, axis, max, -1);

    static int Cut(ReadOnlySpan<Vector3> from, Span<Vector3> to, int axis, float at, float side)
    {
        var count = 0;
        for (var i = 0; i < from.Length; i++)
        {
            var (a, b) = (from[i], from[i + 1 < from.Length ? i + 1 : 0]);
            float da = (a[axis] - at) * side, db = (b[axis] - at) * side;
            if (da >= 0)
                to[count++] = a;
            if (da > 0 && db < 0 || da < 0 && db > 0)
                to[count++] = Vector3.Lerp(a, b, da / (da - db));
        }
        return count;
    }

    // A triangle as seen from above, to calculate its height at a position.
    readonly struct Flat(Vector3 a, Vector3 b, Vector3 c)
    {
        readonly float area = (b.X - a.X) * (c.Z - a.Z) - (b.Z - a.Z) * (c.X - a.X);

        public bool HeightAt(float x, float z, out float height)
        {
            height = a.Y;
            if (MathF.Abs(area) < 1e-6f)
                return false;
            var u = ((b.X - x) * (c.Z - z) - (b.Z - z) * (c.X - x)) / area;
            var v = ((c.X - x) * (a.Z - z) - (c.Z - z) * (a.X - x)) / area;
            height = a.Y * u + b.Y * v + c.Y * (1 - u - v);
            return u >= -1e-4f && v >= -1e-4f && u + v <= 1 + 1e-4f;
        }
    }

    // Adds a solid part of the level to a column of the grid, and merges it with all solids there that it touches.
    void Put(int column, Solid made)
    {
        var before = -1;
        var at = first[column];
        while (at >= 0 && solids[at].Min <= made.Max + Touching)
        {
            var next = solids[at].Next;
            if (solids[at].Max < made.Min - Touching)
            {
                before = at;
            }
            else
            {
                made = Join(solids[at], made);
                solids[at].Next = free;
                free = at;
                if (before < 0)
                    first[column] = next;
                else
                    solids[before].Next = next;
            }
            at = next;
        }
        made.Next = at;
        var index = Take();
        solids[index] = made;
        if (before < 0)
            first[column] = index;
        else
            solids[before].Next = index;
    }

    int Take()
    {
        if (free >= 0)
        {
            var index = free;
            free = solids[index].Next;
            return index;
        }
        if (count == solids.Length)
            Array.Resize(ref solids, count * 2);
        return count++;
    }

    Solid Join(in Solid a, in Solid b)
    {
        var joined = IsOnTop(a, b) ? a : b;
        joined.Min = MathF.Min(a.Min, b.Min);
        joined.Max = MathF.Max(a.Max, b.Max);
        joined.ClosesBody = MathF.Abs(a.Min - b.Min) < Thin ? a.ClosesBody && b.ClosesBody
            : a.Min < b.Min ? a.ClosesBody : b.ClosesBody;
        return joined;
    }

    // Decides which top surface remains when two solids are merged: true for that of `a`. Usually, it is the higher
    // one.
    bool IsOnTop(in Solid a, in Solid b)
    {
        if (MathF.Abs(a.Max - b.Max) > stepHeight)
            return a.Max > b.Max;
        if (a.Kind != b.Kind && (a.Kind == Kind.Blocked || b.Kind == Kind.Blocked))
            return a.Kind == Kind.Blocked ? a.Max >= b.Max - Touching : b.Max < a.Max - Touching;
        if (a.OverPoint != b.OverPoint)
            return a.OverPoint;
        return a.Kind != b.Kind ? a.Kind > b.Kind : a.Surface > b.Surface;
    }
}
