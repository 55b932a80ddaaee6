using System.Numerics;

namespace Larkfield.ContentBuilder;

/// <summary>The shape and colours of a terrain. content/models/README.md describes its XML elements.</summary>
sealed class Land
{
    public sealed record Pool(Vector2 At, float Radius, float Level, string Shallow, string Deep);

    // A strip of ground along a polyline, for example a path. The y values of its points are ground heights. Over
    // `Soft` metres beside the strip, the ground returns to its natural height. `Wobble` makes the edge irregular.
    sealed record Strip(Vector3[] Points, float Width, float Soft, string Color, float Wobble)
    {
        // Returns the distance from a point to the strip's edge (negative inside), and the strip's height at the
        // closest position.
        public (float Distance, float Height) Near(Vector2 at)
        {
            var best = (Distance: float.MaxValue, Height: 0f);
            for (var i = 0; i < Math.Max(1, Points.Length - 1); i++)
            {
                var (from, to) = (Points[i], Points[Math.Min(i + 1, Points.Length - 1)]);
                var (a, b) = (new Vector2(from.X, from.Z), new Vector2(to.X, to.Z));
                var t = a == b ? 0 : Math.Clamp(Vector2.Dot(at - a, b - a) / Vector2.DistanceSquared(a, b), 0, 1);
                var distance = Vector2.Distance(at, Vector2.Lerp(a, b, t));
                if (distance < best.Distance)
                    best = (distance, float.Lerp(from.Y, to.Y, t));
            }
            return (best.Distance - Width / 2 + Waves(at, 6, 9) * Wobble, best.Height);
        }
    }

    readonly List<(Vector2 At, float Radius, float Height, float Flat)> hills = [];
    readonly List<(float Height, float Size)> rough = [];
    readonly List<Strip> levelled = [], painted = [], clear = [], open = [];
    readonly List<Pool> pools = [];
    readonly string rock;

    /// <summary>The width of the worn grass around painted ground, in metres.</summary>
    public const float Verge = 0.55f;

    /// <summary>Ground counts as steep and is painted as rock if the y of its normal is smaller than this.</summary>
    public const float LeastUp = 0.8f;

    /// <summary>The ground's colours. `ShadeAt` returns an index into this list.</summary>
    public IReadOnlyList<string> Colors { get; }

    public Land(Node node)
    {
        Colors = node.Text("colors").Split(' ');
        rock = node.Text("rock", Colors[0]);
        foreach (var child in node.Children)
            switch (child.Kind)
            {
                case "Hill":
                    child.AllowOnly("at", "radius", "height", "flat");
                    hills.Add((At(child), child.Number("radius", 10), child.Number("height", 2), child.Number("flat", 0)));
                    break;
                case "Rough": rough.Add((child.Number("height", 0.3f), child.Number("size", 8))); break;
                case "Way": AddStrip(child, levelled, painted, clear); break;
                case "Shelf": AddStrip(child, levelled); break;
                case "Patch": AddStrip(child, painted); break;
                case "Clear": AddStrip(child, clear); break;
                case "Open": AddStrip(child, open); break;
                case "Water":
                    child.AllowOnly("at", "radius", "level", "shallow", "deep");
                    pools.Add(new(At(child), child.Number("radius", 10), child.Number("level", 0), child.Text("shallow"),
                        child.Text("deep")));
                    break;
                case "Scatter" or "Put" or "Line": break;
                default:
                    throw child.Error("A <Land> has Hill, Rough, Way, Shelf, Patch, Clear, Open, Water, Scatter, Put and Line, "
                        + $"but no <{child.Kind}>");
            }
        painted.RemoveAll(strip => strip.Color == "");
    }

    static Vector2 At(Node node)
    {
        var n = node.Numbers("at", 2);
        return new(n[0], n[1]);
    }

    /// <summary>Reads points in the format "x z, x z height, ...".</summary>
    public static float[][] ReadPoints(Node node) => [.. node.Text(node.Has("at") ? "at" : "points").Split(',').Select(point =>
    {
        var numbers = point.Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(n => float.TryParse(n, out var number) ? number : throw node.Error($"\"{n}\" is no number")).ToArray();
        return numbers.Length is 2 or 3 ? numbers : throw node.Error($"\"{point}\" should read \"x z\" or \"x z height\"");
    })];

    void AddStrip(Node node, params List<Strip>[] lists)
    {
        node.AllowOnly("points", "width", "at", "radius", "soft", "color", "wobble");
        var points = ReadPoints(node).Select(p => new Vector3(p[0], p.Length > 2 ? p[2] : HillsAt(new(p[0], p[1])), p[1]));
        var strip = new Strip([.. points], node.Number("width", node.Number("radius", 1.5f) * 2), node.Number("soft", 2),
            node.Text("color", ""), node.Number("wobble", 0));
        foreach (var list in lists)
            list.Add(strip);
    }

    /// <summary>Returns a pseudo-random number from -0.5 to 0.5, which is always the same for the same
    /// arguments.</summary>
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
        foreach (var strip in levelled)
        {
            var (distance, level) = strip.Near(at);
            height = float.Lerp(height, level, Ease(Math.Clamp(1 - distance / strip.Soft, 0, 1)));
        }
        return height;
    }

    /// <summary>Returns the y of the ground's normal: 1 on level ground, less on a slope.</summary>
    public float UpAt(Vector2 at)
    {
        var x = HeightAt(at + new Vector2(0.5f, 0)) - HeightAt(at - new Vector2(0.5f, 0));
        var z = HeightAt(at + new Vector2(0, 0.5f)) - HeightAt(at - new Vector2(0, 0.5f));
        return 1 / MathF.Sqrt(1 + x * x + z * z);
    }

    /// <summary>Returns the distance to the closest painted path or patch; negative inside.</summary>
    public float FromPaint(Vector2 at) => Least(painted, at) + Waves(at, 1.7f, 3) * 0.7f;

    /// <summary>Returns the distance to the lighter middle of the closest painted path or patch of ground; negative
    /// inside it.</summary>
    public float FromTrack(Vector2 at) => Least(painted, at) + 0.7f + Waves(at, 3.1f, 4) * 1.6f;

    /// <summary>Returns the colour of the first painted path or patch that covers the point, or of the closest one if
    /// none does.</summary>
    public string PaintAt(Vector2 at) => painted.MinBy(strip => Math.Max(0, strip.Near(at).Distance))!.Color;

    /// <summary>Returns the ground's colour at a point as an index into `Colors`. For example, 2.4 lies between
    /// `Colors[2]` and `Colors[3]`.</summary>
    public float ShadeAt(Vector2 at) => (Waves(at, 7, 1) * 1.3f + 0.5f) * Colors.Count;

    public string ColorAt(Vector2 at, bool isRock)
        => isRock ? rock : Colors[(int)Math.Clamp(ShadeAt(at), 0, Colors.Count - 1)];

    /// <summary>Returns the distance to the walkable area; negative inside. Without any `&lt;Open>` element, everything
    /// is walkable.</summary>
    public float FromOpen(Vector2 at) => open.Count == 0 ? float.MinValue : Least(open, at);

    public bool IsFree(Vector2 at, float keep) => Least(clear, at) > keep;

    public Pool? PoolAt(Vector2 at) => pools.Find(pool => Vector2.Distance(at, pool.At) < pool.Radius);

    static float Least(List<Strip> strips, Vector2 at)
    {
        var least = 1000f;
        foreach (var strip in strips)
            least = Math.Min(least, strip.Near(at).Distance);
        return least;
    }
}
