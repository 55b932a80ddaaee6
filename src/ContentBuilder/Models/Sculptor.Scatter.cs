using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>Another model, such as a lantern, that is placed on a model's terrain. `Name` is the name of its layout,
/// and `Turn` is in degrees.</summary>
readonly record struct PlacedLook(string Name, Vector3 At, float Turn, float Scale);

/// <summary>Places models, such as trees or fences, on the terrain: scattered randomly, at given points, or in
/// lines.</summary>
sealed partial class Sculptor
{
    const int MostScatterTries = 60000;

    public List<PlacedLook> PlacedLooks { get; } = [];

    // Places pieces of scenery, such as trees, at random positions, except on paths and in areas marked as clear.
    void DrawScatter(Node node, Setting setting, Solid into, Land land, float[] size)
    {
        node.AllowOnly("piece", "count", "seed", "keep", "area", "scale", "sink", "steep", "thin", "apart", "edge", "depth",
            "spacing", "floats", "verge");
        var names = node.Text("piece").Split(' ');
        var chance = new Random((int)node.Number("seed", 1));
        // The ring in which the pieces, such as rocks or trees, are scattered: x and z of its centre, inner radius,
        // outer radius.
        var area = node.Has("area") ? node.Numbers("area", 4) : [0, 0, 0, size[0] * 0.7f];
        var scales = node.Has("scale") ? node.Numbers("scale", 2) : [0.8f, 1.25f];
        var edge = node.Has("edge") ? node.Numbers("edge", 2) : [float.MinValue, float.MaxValue];
        var depths = node.Has("depth") ? node.Numbers("depth", 2) : [float.MinValue, -0.1f];
        var verge = node.Has("verge") ? node.Numbers("verge", 2) : [float.MinValue, float.MaxValue];
        var (keep, steep, spacing) = (node.Number("keep", 0.5f), node.Number("steep", 0.8f), node.Number("spacing", 0));
        var taken = new List<Vector2>();
        for (var (count, tries) = ((int)node.Number("count", 10), 0); taken.Count < count && tries < MostScatterTries; tries++)
        {
            var angle = chance.NextSingle() * 2 * MathF.PI;
            var distance = MathF.Sqrt(float.Lerp(area[2] * area[2], area[3] * area[3], chance.NextSingle()));
            var at = new Vector2(area[0] + MathF.Sin(angle) * distance, area[1] + MathF.Cos(angle) * distance);
            var turn = chance.NextSingle() * 2 * MathF.PI;
            var scale = float.Lerp(scales[0], scales[1], chance.NextSingle());
            var name = names[chance.Next(names.Length)];
            if (!Fits(at))
                continue;
            taken.Add(at);
            var transform = Matrix4x4.CreateScale(scale) * Matrix4x4.CreateRotationY(turn);
            DrawStanding(node, name, transform * Matrix4x4.CreateTranslation(Footing(node, land, at)), setting, into);
        }

        bool Fits(Vector2 at)
            => MathF.Abs(at.X) <= size[0] / 2 && MathF.Abs(at.Y) <= size[1] / 2 && IsIn(land.FromOpen(at), edge)
                && (!node.Has("verge") || IsIn(land.FromPaint(at), verge))
                && land.IsFree(at, keep) && !taken.Exists(other => Vector2.Distance(at, other) < spacing)
                && IsIn(land.PoolAt(at) is { } pool ? pool.Level - land.HeightAt(at) : float.MinValue, depths)
                && land.UpAt(at) >= steep;

        static bool IsIn(float value, float[] range) => value >= range[0] && value <= range[1];
    }

    // Places a piece, or another model (`look`), at each of the points "x z turn, x z turn, ...". `turn` is the
    // rotation in degrees.
    void DrawPut(Node node, Setting setting, Solid into, Land land)
    {
        node.AllowOnly("piece", "look", "at", "scale", "sink", "thin", "apart", "floats");
        var scale = node.Number("scale", 1);
        foreach (var point in Land.ReadPoints(node))
        {
            var (at, turn) = (Footing(node, land, new(point[0], point[1])), point.Length > 2 ? point[2] : 0);
            if (node.Has("look"))
            {
                PlacedLooks.Add(new(node.Text("look"), Vector3.Transform(at, setting.ToModel), turn, scale));
                continue;
            }
            var transform = Matrix4x4.CreateScale(scale) * Matrix4x4.CreateRotationY(float.DegreesToRadians(turn));
            DrawStanding(node, node.Text("piece"), transform * Matrix4x4.CreateTranslation(at), setting, into);
        }
    }

    // Places pieces end to end along a polyline, for fences and walls. A piece is `length` metres long, extends along
    // its x axis, and follows the slope.
    void DrawLine(Node node, Setting setting, Solid into, Land land)
    {
        node.AllowOnly("piece", "points", "length", "sink", "thin", "apart");
        var points = Land.ReadPoints(node).Select(p => new Vector2(p[0], p[1])).ToList();
        var length = node.Number("length", 2);
        var isLarger = true;
        foreach (var (from, to) in points.Zip(points.Skip(1)))
        {
            var count = Math.Max(1, MathF.Round(Vector2.Distance(from, to) / length));
            for (var i = 0; i < count; i++)
            {
                var a = Footing(node, land, Vector2.Lerp(from, to, i / count));
                var b = Footing(node, land, Vector2.Lerp(from, to, (i + 1) / count));
                var (along, middle) = ((b - a) / length, (a + b) / 2);
                // Walls overlap a little at their ends. There, surfaces in one plane would flicker, so every second piece is a
                // millimetre or two larger: enough to be seen in front, too little to change the navigation mesh.
                var (higher, wider) = isLarger ? (1.0006f, 1.002f) : (1, 1);
                isLarger = !isLarger;
                var across = Vector3.Normalize(Vector3.Cross(along, Vector3.UnitY)) * wider;
                var sheared = new Matrix4x4(along.X, along.Y, along.Z, 0, 0, higher, 0, 0, across.X, 0, across.Z, 0,
                    middle.X, middle.Y, middle.Z, 1);
                DrawStanding(node, node.Text("piece"), sheared, setting, into);
            }
        }
    }

    static Vector3 Footing(Node node, Land land, Vector2 at)
    {
        var height = node.Text("floats", "false") == "true" && land.PoolAt(at) is { } pool ? pool.Level : land.HeightAt(at);
        return new(at.X, height - node.Number("sink", 0), at.Y);
    }

    void DrawStanding(Node node, string name, Matrix4x4 transform, Setting setting, Solid into)
    {
        if (!pieces.TryGetValue(name, out var piece))
            throw node.Error($"There is no <Piece name=\"{name}\">");
        var firstFace = into.Faces.Count;
        DrawAll(piece.Children,
            setting with { ToModel = transform * setting.ToModel, IsThin = node.Text("thin", "false") == "true" }, into);
        if (node.Text("apart", "false") == "true")
            into.SetApart(firstFace);
    }
}
