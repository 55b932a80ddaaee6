using System.Numerics;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Larkfield.ContentBuilder;

/// <summary>Darkens triangles in corners and under other parts (ambient occlusion). The less sky a triangle sees, the
/// darker it becomes.</summary>
static class Occlusion
{
    // The directions in which to look for the sky. There are more of them towards the top, where most light comes from.
    static readonly Vector3[] directions = [.. Enumerable.Range(0, 48).Select(i =>
    {
        var up = MathF.Sqrt((i + 0.5f) / 48);
        var (sin, cos) = MathF.SinCos(i * 2.399963f);
        var side = MathF.Sqrt(1 - up * up);
        return new Vector3(side * cos, up, side * sin);
    })];

    /// <summary>Darkens the colours of a model where little skylight reaches it, such as in corners. `reach` is the
    /// maximum distance in metres at which parts darken each other. `shade` is the factor for a triangle that sees no
    /// sky. With `hasGround`, the model is also darker near y = 0.</summary>
    public static void Bake(Solid solid, float reach, Vector3 shade, bool hasGround)
    {
        var faces = solid.Faces;
        if (faces.Count == 0)
            return;
        var grid = new TriangleGrid(faces.Where(f => !f.IsPainted), reach / 2);
        var lights = new Vector3[faces.Count];
        Parallel.For(0, faces.Count, i =>
        {
            var face = faces[i];
            lights[i] = Vector3.One;
            if (face.Glow > 0 || face.IsPainted)
                return;
            var normal = Vector3.Normalize(face.Cross);
            var (side, front) = Across(normal);
            var open = 0f;
            for (var w = 0; w < directions.Length; w++)
            {
                var direction = directions[w];
                var corner = (w & 3) switch { 0 => face.A.Position, 1 => face.B.Position, 2 => face.C.Position, _ => face.Center };
                // Start the ray a little inside the corner, so that a single dark corner doesn't darken the whole
                // triangle.
                var from = Vector3.Lerp(face.Center, corner, 0.65f) + normal * reach * 0.02f;
                var to = side * direction.X + normal * direction.Y + front * direction.Z;
                var distance = grid.FirstHit(from, to, reach);
                if (hasGround && to.Y < 0 && from.Y > 0)
                    distance = Math.Min(distance, -from.Y / to.Y);
                open += Math.Min(1, distance / reach);
            }
            open /= directions.Length;
            lights[i] = Vector3.Lerp(shade, Vector3.One, Math.Min(1, open * 1.1f));
        });
        // The triangles of a flat side are equally dark. Otherwise, long planks would show a saw's teeth.
        for (int first = 0, next; first < lights.Length; first = next)
        {
            var sum = lights[first];
            for (next = first + 1; next < lights.Length && IsSameSide(faces[first], faces[next - 1], faces[next]); next++)
                sum += lights[next];
            lights.AsSpan(first, next - first).Fill(sum / (next - first));
        }
        for (var i = 0; i < lights.Length; i++)
            faces[i] = faces[i] with { Color = faces[i].Color * new Vector4(lights[i], 1) };
    }

    // Whether a triangle belongs to the same flat side as the one before it. A side is a quad of `Solid.AddQuad`, or a
    // polygon whose triangles all begin at the same corner.
    static bool IsSameSide(in Face first, in Face before, in Face face)
    {
        return before.Color == face.Color && Vector3.Dot(Vector3.Normalize(before.Cross), Vector3.Normalize(face.Cross)) > 0.9999f
            && Shared(before.A, face) + Shared(before.B, face) + Shared(before.C, face) == 2
            && (before == first || face.A == first.A);

        static int Shared(Corner corner, in Face face) => corner == face.A || corner == face.B || corner == face.C ? 1 : 0;
    }

    static (Vector3, Vector3) Across(Vector3 normal)
    {
        var side = Vector3.Normalize(Vector3.Cross(normal, MathF.Abs(normal.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));
        return (side, Vector3.Cross(side, normal));
    }
}

/// <summary>Finds the first triangle that a ray hits. To be fast, it sorts the triangles into a grid of
/// cubes.</summary>
sealed class TriangleGrid
{
    readonly record struct Triangle(Vector3 Corner, Vector3 One, Vector3 Other);

    readonly record struct Cell(int X, int Y, int Z)
    {
        public override int GetHashCode() => X * 73856093 ^ Y * 19349663 ^ Z * 83492791;
    }

    readonly List<Triangle> triangles = [];
    readonly Dictionary<Cell, List<int>> cells = [];
    readonly float size;

    public TriangleGrid(IEnumerable<Face> faces, float size)
    {
        this.size = size;
        foreach (var face in faces)
        {
            var (a, b, c) = (face.A.Position, face.B.Position, face.C.Position);
            var (min, max) = (CellOf(Vector3.Min(a, Vector3.Min(b, c))), CellOf(Vector3.Max(a, Vector3.Max(b, c))));
            for (var x = min.X; x <= max.X; x++)
                for (var y = min.Y; y <= max.Y; y++)
                    for (var z = min.Z; z <= max.Z; z++)
                        (CollectionsMarshal.GetValueRefOrAddDefault(cells, new(x, y, z), out _) ??= []).Add(triangles.Count);
            triangles.Add(new(a, b - a, c - a));
        }
    }

    Cell CellOf(Vector3 p)
    {
        var at = Vector128.ConvertToInt32(Vector128.Floor((p / size).AsVector128()));
        return new(at[0], at[1], at[2]);
    }

    /// <summary>Returns the distance to the first triangle that the ray hits, or `reach` if there is none within that
    /// distance.</summary>
    public float FirstHit(Vector3 from, Vector3 direction, float reach)
    {
        var best = reach;
        var last = new Cell(int.MinValue, 0, 0);
        var all = CollectionsMarshal.AsSpan(triangles);
        for (var at = 0f; at <= reach + size * 0.5f && at < best + size; at += size * 0.5f)
        {
            var cell = CellOf(from + direction * at);
            if (cell == last || !cells.TryGetValue(last = cell, out var inside))
                continue;
            foreach (var i in CollectionsMarshal.AsSpan(inside))
                best = Math.Min(best, Hit(all[i], from, direction));
        }
        return best;
    }

    static float Hit(in Triangle triangle, Vector3 from, Vector3 direction)
    {
        var p = Vector3.Cross(direction, triangle.Other);
        var area = Vector3.Dot(triangle.One, p);
        if (MathF.Abs(area) < 1e-12f)
            return float.MaxValue;
        var t = from - triangle.Corner;
        var u = Vector3.Dot(t, p) / area;
        if (u is < 0 or > 1)
            return float.MaxValue;
        var q = Vector3.Cross(t, triangle.One);
        var v = Vector3.Dot(direction, q) / area;
        var distance = Vector3.Dot(triangle.Other, q) / area;
        return v < 0 || u + v > 1 || distance <= 0 ? float.MaxValue : distance;
    }
}
