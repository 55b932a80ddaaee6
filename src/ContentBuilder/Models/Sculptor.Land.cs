using System.Numerics;

namespace Larkfield.ContentBuilder;

/// Ground: hills, ways, what grows on it, and paved places.
sealed partial class Sculptor
{
    /// Stones in rings around its origin.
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
                // No two stones are alike.
                var (height, tilt) = (random.NextSingle() * 0.02f, (random.NextSingle() - 0.5f) * 0.02f);
                into.AddQuad(At(a + gap / near / 2, near, height), At(a + gap / far / 2, far, height + tilt),
                    At(b - gap / far / 2, far, height - tilt), At(b - gap / near / 2, near, height),
                    Paint(node, colors[random.Next(colors.Length)], setting), setting.Glow);
            }
        }

        Corner At(float angle, float distance, float height)
            => new(Vector3.Transform(new(MathF.Sin(angle) * distance, height, MathF.Cos(angle) * distance), setting.Place));
    }

    void DrawLand(Node node, Setting setting, Solid into)
    {
        Allow(node, "size", "step", "colors", "rock", "hole");
        var land = new Land(node);
        var (size, step) = (node.Numbers("size", 2), node.Number("step", 2));
        var (columns, rows) = ((int)(size[0] / step), (int)(size[1] / step));
        var hole = node.Number("hole", 0);
        var places = new Vector3[columns + 1, rows + 1];
        for (var x = 0; x <= columns; x++)
            for (var z = 0; z <= rows; z++)
            {
                var edge = x == 0 || z == 0 || x == columns || z == rows ? 0 : 0.28f;
                var at = new Vector2((x + Land.Noise(x, z, 1) * edge) * step - size[0] / 2,
                    (z + Land.Noise(x, z, 2) * edge) * step - size[1] / 2);
                places[x, z] = new(at.X, land.HeightAt(at), at.Y);
            }
        for (var x = 0; x < columns; x++)
            for (var z = 0; z < rows; z++)
                if ((x + z) % 2 == 0)
                {
                    AddFace(places[x, z], places[x, z + 1], places[x + 1, z + 1]);
                    AddFace(places[x, z], places[x + 1, z + 1], places[x + 1, z]);
                }
                else
                {
                    AddFace(places[x, z], places[x, z + 1], places[x + 1, z]);
                    AddFace(places[x, z + 1], places[x + 1, z + 1], places[x + 1, z]);
                }
        foreach (var scatter in node.Children.Where(c => c.Kind == "Scatter"))
            DrawScatter(scatter, setting, into, land, size);

        void AddFace(Vector3 a, Vector3 b, Vector3 c)
        {
            var middle = (a + b + c) / 3;
            if (middle.X * middle.X + middle.Z * middle.Z < hole * hole)
                return;
            var up = Vector3.Normalize(Vector3.Cross(b - a, c - a)).Y;
            into.Add(At(a), At(b), At(c), Paint(node, land.ColorAt(new(middle.X, middle.Z), up), setting), setting.Glow);
        }

        Corner At(Vector3 p) => new(Vector3.Transform(p, setting.Place));
    }

    /// Pieces strewn over the land, off its ways and out of what is to be kept clear.
    void DrawScatter(Node node, Setting setting, Solid into, Land land, float[] size)
    {
        node.AllowOnly("piece", "count", "seed", "keep", "area", "scale", "sink", "steep", "thin", "apart");
        var names = node.Text("piece").Split(' ');
        if (names.FirstOrDefault(n => !pieces.ContainsKey(n)) is { } missing)
            throw node.Error($"There is no <Piece name=\"{missing}\">");
        var chance = new Random((int)node.Number("seed", 1));
        var area = node.Has("area") ? node.Numbers("area", 4) : [0, 0, 0, size[0] / 2];   // centre, from, to
        var scales = node.Has("scale") ? node.Numbers("scale", 2) : [0.8f, 1.25f];
        for (var (left, tries) = ((int)node.Number("count", 10), 0); left > 0 && tries < 20000; tries++)
        {
            var (angle, distance) = (chance.NextSingle() * 2 * MathF.PI, MathF.Sqrt(
                float.Lerp(area[2] * area[2], area[3] * area[3], chance.NextSingle())));
            var at = new Vector2(area[0] + MathF.Sin(angle) * distance, area[1] + MathF.Cos(angle) * distance);
            var (turn, scale, pick) = (chance.NextSingle() * 2 * MathF.PI, float.Lerp(scales[0], scales[1],
                chance.NextSingle()), chance.Next(names.Length));
            if (MathF.Abs(at.X) > size[0] / 2 || MathF.Abs(at.Y) > size[1] / 2
                || !land.IsFree(at, node.Number("keep", 0.5f)) || land.UpAt(at) < node.Number("steep", 0.8f))
                continue;
            left--;
            var place = Matrix4x4.CreateScale(scale) * Matrix4x4.CreateRotationY(turn) * Matrix4x4.CreateTranslation(at.X,
                land.HeightAt(at) - node.Number("sink", 0), at.Y);
            var firstFace = into.Faces.Count;
            DrawAll(pieces[names[pick]].Children,
                setting with { Place = place * setting.Place, IsThin = node.Text("thin", "false") == "true" }, into);
            if (node.Text("apart", "false") == "true")
                into.SetApart(firstFace);
        }
    }
}
