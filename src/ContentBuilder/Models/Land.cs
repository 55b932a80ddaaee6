using System.Numerics;

namespace Larkfield.ContentBuilder;

/// The lie of a piece of land:
///
///     <Hill at="x z" radius="12" height="3" flat="0.4" />       round; flat is the share of it that is level on top
///     <Rough height="0.4" size="9" />                            bumps everywhere
///     <Way points="x z, x z h, ..." width="4" soft="3" color="earth" />   level across; it keeps a height where one is given
///     <Clear at="x z" radius="5" />                              nothing is strewn here
sealed class Land
{
    sealed record Way(Vector3[] Points, float Width, float Soft, string Color);

    readonly List<(Vector2 At, float Radius, float Height, float Flat)> hills = [];
    readonly List<(float Height, float Size)> rough = [];
    readonly List<Way> ways = [];
    readonly List<(Vector2 At, float Radius)> clear = [];
    readonly string[] colors;
    readonly string rock;

    public Land(Node node)
    {
        colors = node.Text("colors").Split(' ');
        rock = node.Text("rock", colors[0]);
        foreach (var child in node.Children)
            switch (child.Kind)
            {
                case "Hill":
                    child.AllowOnly("at", "radius", "height", "flat");
                    hills.Add((At(child), child.Number("radius", 10), child.Number("height", 2), child.Number("flat", 0)));
                    break;
                case "Rough": rough.Add((child.Number("height", 0.3f), child.Number("size", 8))); break;
                case "Clear": clear.Add((At(child), child.Number("radius", 3))); break;
                case "Way": ways.Add(ReadWay(child)); break;
                case "Scatter": break;
                default: throw child.Error($"A <Land> has Hill, Rough, Way, Clear and Scatter, but no <{child.Kind}>");
            }
    }

    static Vector2 At(Node node) => node.Numbers("at", 2) is var n ? new(n[0], n[1]) : default;

    Way ReadWay(Node child)
    {
        child.AllowOnly("points", "width", "soft", "color");
        var points = child.Text("points").Split(',')
            .Select(p => p.Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(n => float.TryParse(n, out var f) ? f : throw child.Error($"points: \"{n}\" is no number"))
                .ToArray()).ToArray();
        return new([.. points.Select(p => new Vector3(p[0], p.Length > 2 ? p[2] : HillsAt(new(p[0], p[1])), p[1]))],
            child.Number("width", 3), child.Number("soft", 2), child.Text("color", ""));
    }

    /// From -0.5 to 0.5, the same each time.
    public static float Noise(int x, int z, int seed)
    {
        var h = (uint)(x * 374761393 + z * 668265263 + seed * 1274126177);
        h = (h ^ h >> 13) * 1274126177;
        return ((h ^ h >> 16) & 0xFFFF) / 65535f - 0.5f;
    }

    static float Waves(Vector2 at, float size, int seed)
    {
        at /= size;
        var (x, z) = ((int)MathF.Floor(at.X), (int)MathF.Floor(at.Y));
        var (u, v) = (Ease(at.X - x), Ease(at.Y - z));
        return float.Lerp(float.Lerp(Noise(x, z, seed), Noise(x + 1, z, seed), u),
            float.Lerp(Noise(x, z + 1, seed), Noise(x + 1, z + 1, seed), u), v);
    }

    static float Ease(float t) => t * t * (3 - 2 * t);

    float HillsAt(Vector2 at)
    {
        var height = 0f;
        foreach (var hill in hills)
        {
            var t = 1 - (Vector2.Distance(at, hill.At) / hill.Radius - hill.Flat) / (1 - hill.Flat);
            height += hill.Height * Ease(Math.Clamp(t, 0, 1));
        }
        for (var i = 0; i < rough.Count; i++)
            height += rough[i].Height * 2 * Waves(at, rough[i].Size, i + 5);
        return height;
    }

    public float HeightAt(Vector2 at)
    {
        var height = HillsAt(at);
        foreach (var way in ways)
        {
            var (distance, level) = Near(way, at);
            var share = Ease(Math.Clamp(1 - (distance - way.Width / 2) / way.Soft, 0, 1));
            height = float.Lerp(height, level, share);
        }
        return height;
    }

    public float UpAt(Vector2 at)
    {
        var x = HeightAt(at + new Vector2(0.5f, 0)) - HeightAt(at - new Vector2(0.5f, 0));
        var z = HeightAt(at + new Vector2(0, 0.5f)) - HeightAt(at - new Vector2(0, 0.5f));
        return 1 / MathF.Sqrt(1 + x * x + z * z);
    }

    static (float Distance, float Height) Near(Way way, Vector2 at)
    {
        var best = (Distance: float.MaxValue, Height: 0f);
        for (var i = 1; i < way.Points.Length; i++)
        {
            var (a, b) = (new Vector2(way.Points[i - 1].X, way.Points[i - 1].Z), new Vector2(way.Points[i].X, way.Points[i].Z));
            var t = Math.Clamp(Vector2.Dot(at - a, b - a) / Vector2.DistanceSquared(a, b), 0, 1);
            var distance = Vector2.Distance(at, Vector2.Lerp(a, b, t));
            if (distance < best.Distance)
                best = (distance, float.Lerp(way.Points[i - 1].Y, way.Points[i].Y, t));
        }
        return best;
    }

    public string ColorAt(Vector2 at, float up)
    {
        foreach (var way in ways)
            if (way.Color.Length > 0 && Near(way, at).Distance + Waves(at, 1.7f, 3) < way.Width / 2)
                return way.Color;
        if (up < 0.8f)
            return rock;
        return colors[(int)Math.Clamp((Waves(at, 7, 1) + Waves(at, 2.3f, 2) * 0.7f + 0.5f) * colors.Length, 0,
            colors.Length - 1)];
    }

    public bool IsFree(Vector2 at, float keep)
        => ways.TrueForAll(w => Near(w, at).Distance > w.Width / 2 + keep)
            && clear.TrueForAll(c => Vector2.Distance(at, c.At) > c.Radius + keep);
}
