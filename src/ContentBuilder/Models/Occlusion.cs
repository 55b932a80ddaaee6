using System.Numerics;

namespace Larkfield.ContentBuilder;

/// Paints soft shade into corners and under things: how much of the sky each triangle sees past the others.
static class Occlusion
{
    /// Spread evenly over a half sphere, more of them upright.
    static readonly Vector3[] ways = [.. Enumerable.Range(0, 48).Select(i =>
    {
        var up = MathF.Sqrt((i + 0.5f) / 48);
        var (sin, cos) = MathF.SinCos(i * 2.399963f);
        var side = MathF.Sqrt(1 - up * up);
        return new Vector3(side * cos, up, side * sin);
    })];

    /// `reach` is how far away things still darken each other; `shade` multiplies what sees nothing at all. With a ground,
    /// what stands near y = 0 is darkened from below, too.
    public static void Bake(Solid solid, float reach, Vector3 shade, bool hasGround)
    {
        var faces = solid.Faces;
        if (faces.Count == 0)
            return;
        var grid = new TriangleGrid([.. faces.Where(f => !f.IsPainted)], reach / 2);
        var painted = new Face[faces.Count];
        Parallel.For(0, faces.Count, i =>
        {
            var face = painted[i] = faces[i];
            if (face.Glow > 0 || face.IsPainted)
                return;
            var normal = Vector3.Normalize(face.Cross);
            var (side, front) = Across(normal);
            var open = 0f;
            for (var w = 0; w < ways.Length; w++)
            {
                var way = ways[w];
                var corner = (w & 3) switch { 0 => face.A.Place, 1 => face.B.Place, 2 => face.C.Place, _ => face.Center };
                var from = Vector3.Lerp(face.Center, corner, 0.65f) + normal * reach * 0.02f;   // one dark corner must not stain all of it
                var to = side * way.X + normal * way.Y + front * way.Z;
                var distance = grid.FirstHit(from, to, reach);
                if (hasGround && to.Y < 0 && from.Y > 0)
                    distance = Math.Min(distance, -from.Y / to.Y);
                open += Math.Min(1, distance / reach);
            }
            open /= ways.Length;
            var light = Vector3.Lerp(shade, Vector3.One, Math.Min(1, open * 1.1f));
            painted[i] = face with { Color = face.Color * new Vector4(light, 1) };
        });
        for (var i = 0; i < painted.Length; i++)
            faces[i] = painted[i];
    }

    static (Vector3, Vector3) Across(Vector3 normal)
    {
        var side = Vector3.Normalize(Vector3.Cross(normal, MathF.Abs(normal.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));
        return (side, Vector3.Cross(side, normal));
    }
}

/// Finds the first triangle on a way; space is parted into cubes.
sealed class TriangleGrid
{
    readonly Dictionary<(int, int, int), List<int>> cells = [];
    readonly List<Face> faces;
    readonly float size;

    public TriangleGrid(List<Face> faces, float size)
    {
        (this.faces, this.size) = (faces, size);
        for (var i = 0; i < faces.Count; i++)
        {
            var face = faces[i];
            var min = CellOf(Vector3.Min(face.A.Place, Vector3.Min(face.B.Place, face.C.Place)));
            var max = CellOf(Vector3.Max(face.A.Place, Vector3.Max(face.B.Place, face.C.Place)));
            for (var x = min.X; x <= max.X; x++)
                for (var y = min.Y; y <= max.Y; y++)
                    for (var z = min.Z; z <= max.Z; z++)
                    {
                        if (!cells.TryGetValue((x, y, z), out var cell))
                            cells[(x, y, z)] = cell = [];
                        cell.Add(i);
                    }
        }
    }

    (int X, int Y, int Z) CellOf(Vector3 p) => ((int)MathF.Floor(p.X / size), (int)MathF.Floor(p.Y / size), (int)MathF.Floor(p.Z / size));

    /// The distance to it, or `reach` when there is none so far.
    public float FirstHit(Vector3 from, Vector3 way, float reach)
    {
        var best = reach;
        (int, int, int) last = (int.MinValue, 0, 0);
        for (var at = 0f; at <= reach + size * 0.5f && at < best + size; at += size * 0.5f)
        {
            var cell = CellOf(from + way * at);
            if (cell == last || !cells.TryGetValue(last = cell, out var inside))
                continue;
            foreach (var i in inside)
                best = Math.Min(best, Hit(faces[i], from, way));
        }
        return best;
    }

    static float Hit(in Face face, Vector3 from, Vector3 way)
    {
        var (ab, ac) = (face.B.Place - face.A.Place, face.C.Place - face.A.Place);
        var p = Vector3.Cross(way, ac);
        var area = Vector3.Dot(ab, p);
        if (MathF.Abs(area) < 1e-12f)
            return float.MaxValue;
        var t = from - face.A.Place;
        var u = Vector3.Dot(t, p) / area;
        var q = Vector3.Cross(t, ab);
        var v = Vector3.Dot(way, q) / area;
        var distance = Vector3.Dot(ac, q) / area;
        return u < 0 || v < 0 || u + v > 1 || distance <= 0 ? float.MaxValue : distance;
    }
}
