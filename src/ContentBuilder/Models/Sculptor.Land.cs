using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>Generates the ground: terrain with paths and water, and paving.</summary>
sealed partial class Sculptor
{
    // Creates paving stones in concentric rings.
    void DrawPaving(Node node, Setting setting, Solid into)
    {
        Allow(node, "from", "to", "stone", "gap", "colors");
        var (from, to, stone, gap) =
            (node.Number("from", 0), node.Number("to", 10), node.Number("stone", 0.5f), node.Number("gap", 0.02f));
        var colors = node.Text("colors", setting.Color).Split(' ');
        var rows = (int)MathF.Round((to - from) / stone);
        for (var row = 0; row < rows; row++)
        {
            var (near, far) = (from + (to - from) * row / rows + gap / 2, from + (to - from) * (row + 1) / rows - gap / 2);
            var count = Math.Max(4, (int)MathF.Round((near + far) * MathF.PI / stone / 1.15f));
            var shift = random.NextSingle();
            for (var i = 0; i < count; i++)
            {
                var (a, b) = ((i + shift) * 2 * MathF.PI / count, (i + 1 + shift) * 2 * MathF.PI / count);
                // a slightly different height and tilt for each stone
                var (height, tilt) = (random.NextSingle() * 0.02f, (random.NextSingle() - 0.5f) * 0.02f);
                into.AddQuad(At(a + gap / near / 2, near, height), At(a + gap / far / 2, far, height + tilt),
                    At(b - gap / far / 2, far, height - tilt), At(b - gap / near / 2, near, height),
                    Paint(node, colors[random.Next(colors.Length)], setting), setting.Glow);
            }
        }

        Corner At(float angle, float distance, float height)
            => new(Vector3.Transform(new(MathF.Sin(angle) * distance, height, MathF.Cos(angle) * distance), setting.ToModel));
    }

    // Ground that is farther than this from the walkable area, in metres, is painted in one colour.
    const float FarOff = 4;

    void DrawLand(Node node, Setting setting, Solid into)
    {
        Allow(node, "size", "step", "colors", "rock", "hole");
        var land = new Land(node);
        var (size, step) = (node.Numbers("size", 2), node.Number("step", 2));
        var (columns, rows) = ((int)(size[0] / step), (int)(size[1] / step));
        var hole = node.Number("hole", 0);
        var positions = MakeGrid(land, columns, rows, step, size);
        for (var x = 0; x < columns; x++)
            for (var z = 0; z < rows; z++)
                if ((x + z) % 2 == 0)
                {
                    AddFace(positions[x, z], positions[x, z + 1], positions[x + 1, z + 1]);
                    AddFace(positions[x, z], positions[x + 1, z + 1], positions[x + 1, z]);
                }
                else
                {
                    AddFace(positions[x, z], positions[x, z + 1], positions[x + 1, z]);
                    AddFace(positions[x, z + 1], positions[x + 1, z + 1], positions[x + 1, z]);
                }
        DrawThings(node, setting, into, land, size);

        void AddFace(Vector3 a, Vector3 b, Vector3 c)
        {
            var middle = Flat((a + b + c) / 3);
            if (middle.Length() < hole)
                return;
            if (land.PoolAt(middle) is { } pool && Math.Min(a.Y, Math.Min(b.Y, c.Y)) < pool.Level)
            {
                var color = Vector4.Lerp(Paint(node, pool.Shallow, setting with { Vary = 0 }),
                    Paint(node, pool.Deep, setting with { Vary = 0 }), Math.Clamp(pool.Level - (a.Y + b.Y + c.Y) / 3, 0, 1));
                var surface = new Face(At(a with { Y = pool.Level }), At(b with { Y = pool.Level }), At(c with { Y = pool.Level }),
                    color, 0, IsPainted: true);
                into.Faces.Add(surface with { Kind = FaceKind.Water });
                if (Math.Max(a.Y, Math.Max(b.Y, c.Y)) < pool.Level)
                    return;   // the ground below deep water isn't visible
            }
            var firstPart = into.Faces.Count;
            var isRock = Vector3.Normalize(Vector3.Cross(b - a, c - a)).Y < Land.LeastUp;
            var ground = Paint(node, land.ColorAt(middle, isRock), setting);
            List<Spot> rest = [SpotAt(a), SpotAt(b), SpotAt(c)];
            if (rest.Exists(spot => spot.FromPaint < Land.Verge))
            {
                var paint = Paint(node, land.PaintAt(middle), setting);
                AddPolygon(CutOff(ref rest, spot => spot.FromTrack), paint);
                AddPolygon(CutOff(ref rest, spot => spot.FromPaint), Vector4.Lerp(paint, new(0, 0, 0, 1), 0.08f));
                AddPolygon(CutOff(ref rest, spot => spot.FromPaint - Land.Verge), Vector4.Lerp(ground, paint, 0.4f));
            }
            var isFar = land.FromOpen(middle) > FarOff;
            for (var i = 1; i < land.Colors.Count && !isRock && !isFar; i++)
                if (land.Colors[i] != land.Colors[i - 1])
                    AddPolygon(CutOff(ref rest, spot => spot.Shade - i), Paint(node, land.Colors[i - 1], setting));
            AddPolygon(rest, isRock || isFar ? ground : Paint(node, land.Colors[^1], setting));
            // If the triangle's middle lies outside the walkable area, none of the triangle's parts is walkable.
            for (var i = firstPart; i < into.Faces.Count && land.FromOpen(middle) > 0; i++)
                into.Faces[i] = into.Faces[i] with { Kind = FaceKind.Beyond };
        }

        Spot SpotAt(Vector3 p) => new(p, land.FromPaint(Flat(p)), land.FromTrack(Flat(p)), land.ShadeAt(Flat(p)));

        void AddPolygon(List<Spot> corners, Vector4 color)
        {
            for (var i = 2; i < corners.Count; i++)
                into.Add(At(corners[0].Position), At(corners[i - 1].Position), At(corners[i].Position), color, setting.Glow);
        }

        Corner At(Vector3 p) => new(Vector3.Transform(p, setting.ToModel));
    }

    // Creates the vertices of the terrain. All except those at the border are shifted randomly, to hide the regular
    // grid.
    static Vector3[,] MakeGrid(Land land, int columns, int rows, float step, float[] size)
    {
        var positions = new Vector3[columns + 1, rows + 1];
        for (var x = 0; x <= columns; x++)
            for (var z = 0; z <= rows; z++)
            {
                var shift = x == 0 || z == 0 || x == columns || z == rows ? 0 : 0.28f;
                var at = new Vector2((x + Land.Noise(x, z, 1) * shift) * step - size[0] / 2,
                    (z + Land.Noise(x, z, 2) * shift) * step - size[1] / 2);
                positions[x, z] = new(at.X, land.HeightAt(at), at.Y);
            }
        return positions;
    }

    // Adds everything that stands on the terrain. Marks faces outside of the walkable area as `Beyond`, so that they
    // become a separate mesh.
    void DrawThings(Node node, Setting setting, Solid into, Land land, float[] size)
    {
        var firstThing = into.Faces.Count;
        foreach (var child in node.Children)
            switch (child.Kind)
            {
                case "Scatter": DrawScatter(child, setting, into, land, size); break;
                case "Put": DrawPut(child, setting, into, land); break;
                case "Line": DrawLine(child, setting, into, land); break;
            }
        for (var i = firstThing; i < into.Faces.Count; i++)
            if (into.Faces[i] is { Kind: FaceKind.Usual } face && land.FromOpen(Flat(face.Center)) > 0)
                into.Faces[i] = face with { Kind = FaceKind.Beyond };
    }

    static Vector2 Flat(Vector3 point) => new(point.X, point.Z);

    // A vertex of the ground. The values after its position determine its colour.
    readonly record struct Spot(Vector3 Position, float FromPaint, float FromTrack, float Shade);

    // Splits the polygon where the value is 0. Returns the negative part, and leaves the rest in `polygon`.
    static List<Spot> CutOff(ref List<Spot> polygon, Func<Spot, float> value)
    {
        List<Spot> inside = [], outside = [];
        for (var i = 0; i < polygon.Count; i++)
        {
            var (spot, next) = (polygon[i], polygon[(i + 1) % polygon.Count]);
            var (here, there) = (value(spot), value(next));
            (here < 0 ? inside : outside).Add(spot);
            if (here < 0 == there < 0)
                continue;
            var t = here / (here - there);
            var cut = new Spot(Vector3.Lerp(spot.Position, next.Position, t), float.Lerp(spot.FromPaint, next.FromPaint, t),
                float.Lerp(spot.FromTrack, next.FromTrack, t), float.Lerp(spot.Shade, next.Shade, t));
            inside.Add(cut);
            outside.Add(cut);
        }
        polygon = outside;
        return inside;
    }
}
