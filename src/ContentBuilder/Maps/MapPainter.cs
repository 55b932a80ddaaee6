using System.Drawing;
using System.Numerics;
using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// <summary>Paints a level like a hand-drawn map, with ink lines and watercolours on parchment. The ground is seen from
/// directly above, so positions are exact. Objects on it are tilted to the north, so that their fronts are visible.
/// Colours fade where players can't walk and towards the picture's edges.</summary>
sealed class MapPainter(RectangleF area)
{
    public readonly record struct Triangle(Vector3 A, Vector3 B, Vector3 C, Vector3 Color, bool IsWater);

    // Edge lengths in pixels: the finished picture, the larger picture that is rasterised first, and the terrain's
    // height field.
    const int Size = 1024, Large = 1536, Coarse = 256;

    // The map is drawn at an angle. A point appears this many metres further north for each metre of its height.
    const float Lean = 0.62f;

    // The minimum height of an object in metres. Anything lower, such as grass, is drawn on the map without an outline
    // and without a shadow.
    const float LeastThing = 0.55f;

    // The colour of the paper on the map screen.
    static readonly Vector3 paper = new Vector3(0xEC, 0xDD, 0xB9) / 255;
    static readonly Vector3 ink = new(0.27f, 0.18f, 0.11f), water = new(0.40f, 0.64f, 0.74f), shade = new(0.70f, 0.72f, 0.84f);
    static readonly Vector3 toSun = Vector3.Normalize(new(-0.5f, 0.75f, -0.4f));

    readonly float[] terrain = Filled(Coarse * Coarse, float.MaxValue);

    // For each pixel of the map: the height of the highest surface there, and how far it is above the terrain.
    readonly float[] tops = Filled(Large * Large, float.MinValue), rises = new float[Large * Large];
    readonly Vector3[] colors = new Vector3[Large * Large];
    readonly bool[] isWater = new bool[Large * Large], isShaded = new bool[Large * Large];

    static float[] Filled(int count, float value)
    {
        var values = new float[count];
        Array.Fill(values, value);
        return values;
    }

    /// <summary>Paints the map, and returns it as a WebP file. `walkable` are the polygons of the navigation
    /// mesh.</summary>
    public unsafe byte[] Paint(List<Triangle> level, IEnumerable<Vector3[]> walkable)
    {
        // Only what faces up: under the floor of a terrace, the rock narrows down to its foot.
        foreach (var t in level.Where(t => Vector3.Cross(t.B - t.A, t.C - t.A).Y > 0))
            Rasterise(ToPixels(t.A, Coarse), ToPixels(t.B, Coarse), ToPixels(t.C, Coarse), Coarse,
                new TerrainPlot(terrain, new(t.A.Y, t.B.Y, t.C.Y)));
        level.ForEach(Draw);
        var reach = DrawReach(walkable);
        using var large = new SKBitmap(new SKImageInfo(Large, Large, SKColorType.Rgba8888));
        var pixels = large.GetPixels();
        Parallel.For(0, Large, y =>
        {
            var row = new Span<uint>((uint*)pixels + y * Large, Large);
            for (var x = 0; x < Large; x++)
            {
                var color = Vector3.Clamp(Finish(x, y, reach[y * Large + x] / 255f), Vector3.Zero, Vector3.One) * 255;
                row[x] = (byte)color.X | (uint)(byte)color.Y << 8 | (uint)(byte)color.Z << 16 | 0xFF000000;
            }
        });
        using var small = large.Resize(new SKImageInfo(Size, Size), new SKSamplingOptions(SKCubicResampler.Mitchell));
        using var file = small.Encode(SKEncodedImageFormat.Webp, 90);
        return file.ToArray();
    }

    Vector2 ToPixels(Vector3 point, int size)
        => new Vector2((point.X - area.Left) / area.Width, (area.Bottom - point.Z) / area.Height) * size;

    float RiseOf(Vector3 point)
    {
        var cell = Vector2.Clamp(ToPixels(point, Coarse), Vector2.Zero, new(Coarse - 1));
        return Math.Max(0, point.Y - terrain[(int)cell.Y * Coarse + (int)cell.X]);
    }

    void Draw(Triangle t)
    {
        var normal = Vector3.Normalize(Vector3.Cross(t.B - t.A, t.C - t.A));
        if (float.IsNaN(normal.X))
            return;
        // Triangles can be seen from both sides, so turn the normal towards the viewer.
        normal *= normal.Y - Lean * normal.Z < 0 ? -1 : 1;
        var rise = t.IsWater ? default : new Vector3(RiseOf(t.A), RiseOf(t.B), RiseOf(t.C));
        if (Math.Max(rise.X, Math.Max(rise.Y, rise.Z)) < LeastThing)
            rise = default;
        var color = t.IsWater ? water : t.Color * (0.72f + 0.42f * Math.Max(0, Vector3.Dot(normal, toSun)));
        Project(new(0, 0, Lean), new SurfacePlot(this, new(t.A.Y, t.B.Y, t.C.Y), rise, color, t.IsWater));
        if (rise != default)
            Project(new(0.42f, 0, 0.12f), new ShadePlot(isShaded));

        void Project<T>(Vector3 slant, T plot) where T : struct, IPlot => Rasterise(
            ToPixels(t.A + slant * rise.X, Large), ToPixels(t.B + slant * rise.Y, Large), ToPixels(t.C + slant * rise.Z,
                Large), Large, plot);
    }

    // What to do with each pixel of a triangle, such as storing its height. Implemented by structs for speed.
    interface IPlot
    {
        // Processes one pixel. `weights` are its barycentric coordinates in the triangle.
        void At(int pixel, Vector3 weights);
    }

    readonly struct TerrainPlot(float[] terrain, Vector3 heights) : IPlot
    {
        public void At(int pixel, Vector3 weights) => terrain[pixel] = Math.Min(terrain[pixel], Vector3.Dot(weights, heights));
    }

    readonly struct SurfacePlot(MapPainter map, Vector3 heights, Vector3 rise, Vector3 color, bool isWater) : IPlot
    {
        public void At(int pixel, Vector3 weights)
        {
            var top = Vector3.Dot(weights, heights);
            if (top > map.tops[pixel])
                (map.tops[pixel], map.rises[pixel], map.colors[pixel], map.isWater[pixel])
                    = (top, Vector3.Dot(weights, rise), color, isWater);
        }
    }

    readonly struct ShadePlot(bool[] isShaded) : IPlot
    {
        public void At(int pixel, Vector3 weights) => isShaded[pixel] = true;
    }

    static void Rasterise<T>(Vector2 a, Vector2 b, Vector2 c, int size, T plot) where T : struct, IPlot
    {
        var whole = Vector2.Cross(b - a, c - a);
        if (whole == 0)
            return;
        var least = Vector2.Max(Vector2.Min(a, Vector2.Min(b, c)), Vector2.Zero);
        var most = Vector2.Min(Vector2.Max(a, Vector2.Max(b, c)), new(size - 1));
        for (var y = (int)least.Y; y <= most.Y; y++)
            for (var x = (int)least.X; x <= most.X; x++)
            {
                var at = new Vector2(x + 0.5f, y + 0.5f);
                var weights = new Vector3(Vector2.Cross(c - b, at - b), Vector2.Cross(a - c, at - c),
                    Vector2.Cross(b - a, at - a)) / whole;
                if (weights is { X: >= 0, Y: >= 0, Z: >= 0 })
                    plot.At(y * size + x, weights);
            }
    }

    // Creates a mask that is opaque on and near walkable ground and fades out beyond it.
    byte[] DrawReach(IEnumerable<Vector3[]> walkable)
    {
        const float margin = Large * 0.075f;
        using var bitmap = new SKBitmap(new SKImageInfo(Large, Large, SKColorType.Rgba8888));
        using var canvas = new SKCanvas(bitmap);
        using var blur = new SKPaint { ImageFilter = SKImageFilter.CreateBlur(margin / 3, margin / 3) };
        using var paint = new SKPaint
        {
            Style = SKPaintStyle.StrokeAndFill, StrokeWidth = margin, StrokeJoin = SKStrokeJoin.Round
        };
        canvas.Clear();
        canvas.SaveLayer(blur);
        foreach (var polygon in walkable)
        {
            using var outline = new SKPathBuilder();
            outline.AddPoly([.. polygon.Select(point => ToPixels(point, Large)).Select(at => new SKPoint(at.X, at.Y))]);
            using var path = outline.Detach();
            canvas.DrawPath(path, paint);
        }
        canvas.Restore();
        var pixels = bitmap.GetPixelSpan();
        var alpha = new byte[Large * Large];
        for (var i = 0; i < alpha.Length; i++)
            alpha[i] = pixels[i * 4 + 3];
        return alpha;
    }

    Vector3 Finish(int x, int y, float reach)
    {
        var pixel = y * Large + x;
        var (shown, pigment) = sheet.Value[pixel];
        if (shown == 0 || tops[pixel] == float.MinValue)
            return paper;
        var color = isShaded[pixel] && rises[pixel] < LeastThing ? colors[pixel] * shade : colors[pixel];
        var wash = Vector3.Lerp(Vector3.SquareRoot(color) * color.Length() * 0.12f + color * 1.04f, paper, 0.13f);
        var sepia = paper * (0.74f + 0.42f * Vector3.Dot(color, new(0.3f, 0.55f, 0.15f)));
        var painted = Vector3.Lerp(sepia, wash, 0.2f + 0.8f * reach) * pigment;
        if (isWater[pixel] && MathF.Sin(y / 3.2f + MathF.Sin(x / 7f)) > 0.88f && Noise(x / 22f, y / 9f) > 0.6f)
            painted = Vector3.Lerp(painted, paper, 0.6f);   // Ripples on the water, lighter than the rest of it.
        if (IsOutline(x, y))
            painted = Vector3.Lerp(painted, ink, 0.35f + 0.35f * reach);
        return Vector3.Lerp(paper, painted, shown);
    }

    // Whether a pixel needs an ink outline: at the edge of an object in front of a lower surface, or along a shore.
    bool IsOutline(int x, int y)
    {
        const int width = 2;
        if (Math.Min(x, y) < width || Math.Max(x, y) >= Large - width)
            return false;
        var pixel = y * Large + x;
        // The drop in height, in metres, from which there is an edge and not just a slope.
        var step = Math.Max(LeastThing, area.Width / Large * width * 4);
        foreach (var other in (ReadOnlySpan<int>)[pixel - width, pixel + width, pixel - width * Large, pixel + width * Large])
            if (rises[pixel] > LeastThing && tops[pixel] - tops[other] > step || isWater[pixel] && !isWater[other])
                return true;
        return false;
    }

    // The paper texture, which all maps share: for each pixel, how visible the paint is and how strong its colour is.
    static readonly Lazy<(float Shown, float Pigment)[]> sheet = new(() =>
    {
        var made = new (float, float)[Large * Large];
        Parallel.For(0, Large, y =>
        {
            for (var x = 0; x < Large; x++)
                made[y * Large + x] = (Vignette(x, y),
                    1 + (Noise(x / 70f, y / 70f) - 0.5f) * 0.10f + (Noise(x / 3f, y / 3f) - 0.5f) * 0.05f);
        });
        return made;
    });

    // Returns how visible the paint is: 1 inside the picture, falling to 0 at its ragged edges.
    static float Vignette(int x, int y)
    {
        const float corner = 0.16f;
        var fromMiddle = Vector2.Abs(new Vector2(x, y) / Large - new Vector2(0.5f));
        var inside = corner - Vector2.Max(fromMiddle - new Vector2(0.5f - corner), Vector2.Zero).Length();
        var t = Math.Clamp((inside - Noise(x / 60f, y / 60f) * 0.016f - Noise(x / 14f, y / 14f) * 0.006f) / 0.03f, 0, 1);
        return t * t * (3 - 2 * t);
    }

    // Returns smooth value noise from 0 to 1. It is deterministic, so that every build gives the same picture.
    static float Noise(float x, float y)
    {
        var (column, row) = ((int)x, (int)y);
        return float.Lerp(
            float.Lerp(At(column, row), At(column + 1, row), x - column),
            float.Lerp(At(column, row + 1), At(column + 1, row + 1), x - column), y - row);

        static float At(int column, int row)
        {
            var hash = (uint)(column * 374761393 + row * 668265263);
            hash = (hash ^ hash >> 13) * 1274126177;
            return (hash >> 16) / 65535f;
        }
    }
}
