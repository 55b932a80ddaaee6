using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// <summary>Renders portraits of figures on the CPU: on a round medallion, or for dialogues, down to the waist and
/// without a background.</summary>
sealed class PortraitPainter(int size)
{
    // The portrait is drawn larger by this factor and scaled down, which smooths its edges.
    const int Finer = 3;

    // The width and height of each kind of portrait in pixels.
    const int Medallion = 192, Costume = 256, Bust = 448;

    // A bust shows an area that is `BustWidth` times as wide as that of a medallion. The area is moved down by the
    // fraction `BustDrop` of its width.
    const float BustWidth = 1.45f, BustDrop = 0.24f;

    // The least space above a hat, as a fraction of the picture's height.
    const float AboveHat = 0.02f;

    // How much larger than the figure the picture is, as a factor. Just enough for the figure's outline.
    const float AroundWhole = 1.05f;

    readonly int Large = size * Finer;

    // Shows the figure from the front, slightly from its left and from above.
    static readonly Matrix4x4 view = Matrix4x4.CreateRotationY(float.DegreesToRadians(180 - 22))
        * Matrix4x4.CreateRotationX(float.DegreesToRadians(-5));

    // The directions towards the lights, relative to the camera: x is right, y is up, z points away from it.
    static readonly Vector3 toKey = Vector3.Normalize(new(0.45f, 0.55f, -0.7f)),
        toRim = Vector3.Normalize(new(-0.85f, 0.3f, 0.35f));
    static readonly Vector3 key = new(0.58f, 0.52f, 0.40f), rim = new(0.20f, 0.26f, 0.42f), ambient = new(0.58f, 0.58f, 0.68f);

    static readonly SKColor glow = new(0x8A, 0x7C, 0x9C), dusk = new(0x27, 0x30, 0x4C);

    // Compress the files quickly rather than well, because they are soon read again to build an atlas.
    static readonly SKPngEncoderOptions quickly = new(SKPngEncoderFilterFlags.NoFilters, 1);

    readonly SKColor[] pixels = new SKColor[size * size * Finer * Finer];
    readonly float[] depths = [.. Enumerable.Repeat(float.MaxValue, size * size * Finer * Finer)];

    /// <summary>Paints a round portrait of a figure, and returns it as a PNG file.</summary>
    public static byte[] Paint(PosedFigure figure)
    {
        var painter = new PortraitPainter(Medallion);
        painter.Fill(figure, figure.Focus, figure.Width);
        return painter.ComposeMedallion();
    }

    /// <summary>Paints the portrait for dialogues and returns it as a PNG file. It shows the figure down to the waist
    /// or, if `ShowsAll` is set, as a whole.</summary>
    public static byte[] PaintBust(PosedFigure figure)
    {
        var painter = new PortraitPainter(Bust);
        var (middle, width) = figure.ShowsAll ? (figure.Focus, figure.Width) : FrameBust(figure);
        painter.Fill(figure, middle, width);
        return painter.ComposeBust();
    }

    static (Vector3, float) FrameBust(PosedFigure figure)
    {
        var width = figure.Width * BustWidth;
        var middle = figure.Focus - new Vector3(0, width * BustDrop, 0);
        // A high hat needs a larger picture, whose lower edge stays where it is.
        var missing = Math.Max(0, figure.TopOfHead - (middle.Y + width * (0.5f - AboveHat)));
        return (middle + new Vector3(0, missing / 2, 0), width + missing);
    }

    /// <summary>Paints a figure from head to foot, and returns it as a PNG file.</summary>
    public static byte[] PaintWhole(PosedFigure figure)
    {
        var painter = new PortraitPainter(Bust);
        var (middle, width) = figure.FrameAll(AroundWhole);
        painter.Fill(figure, middle, width);
        return painter.ComposeBust();
    }

    /// <summary>Paints a figure for the icon of its costume and returns it as a PNG file.</summary>
    public static byte[] PaintCostume(PosedFigure figure)
    {
        var painter = new PortraitPainter(Costume);
        painter.Fill(figure, figure.Focus, figure.Width);
        return painter.ComposeBust();
    }

    void Fill(PosedFigure figure, Vector3 focus, float width)
    {
        for (var i = 0; i < figure.Vertices.Count; i += 3)
            Fill(Project(i), Project(i + 1), Project(i + 2));

        (Vector3, Vector3) Project(int index)
        {
            var vertex = figure.Vertices[index];
            var seen = Vector3.Transform(vertex.Position - focus, view) / width;
            return (new((0.5f + seen.X) * Large, (0.5f - seen.Y) * Large, seen.Z), Shade(vertex));
        }
    }

    static Vector3 Shade(PosedFigure.Vertex vertex)
    {
        var normal = Vector3.TransformNormal(vertex.Normal, view);
        var light = ambient + key * Math.Max(0, Vector3.Dot(normal, toKey)) + rim * Math.Max(0, Vector3.Dot(normal, toRim));
        return vertex.Color.AsVector3() * Vector3.Lerp(new(1.1f), light, vertex.Color.W);
    }

    // Rasterises a triangle. X and Y of its corners are in pixels, Z is the depth. Skips triangles that face away.
    void Fill((Vector3 At, Vector3 Color) a, (Vector3 At, Vector3 Color) b, (Vector3 At, Vector3 Color) c)
    {
        var area = Side(a.At, b.At, c.At);
        if (area <= 0)
            return;
        var least = Vector3.Max(Vector3.Min(a.At, Vector3.Min(b.At, c.At)), Vector3.Zero);
        var most = Vector3.Min(Vector3.Max(a.At, Vector3.Max(b.At, c.At)), new(Large - 1));
        for (var y = (int)least.Y; y <= most.Y; y++)
            for (var x = (int)least.X; x <= most.X; x++)
            {
                var centre = new Vector3(x + 0.5f, y + 0.5f, 0);
                var (u, v, w) = (Side(b.At, c.At, centre) / area, Side(c.At, a.At, centre) / area, Side(a.At, b.At,
                    centre) / area);
                if (u < 0 || v < 0 || w < 0)
                    continue;
                var depth = u * a.At.Z + v * b.At.Z + w * c.At.Z;
                if (depth >= depths[y * Large + x])
                    continue;
                var color = Vector3.Clamp(u * a.Color + v * b.Color + w * c.Color, Vector3.Zero, Vector3.One) * 255;
                depths[y * Large + x] = depth;
                pixels[y * Large + x] = new((byte)color.X, (byte)color.Y, (byte)color.Z);
            }
    }

    static float Side(Vector3 from, Vector3 to, Vector3 point)
        => (to.X - from.X) * (point.Y - from.Y) - (to.Y - from.Y) * (point.X - from.X);

    byte[] ComposeMedallion() => Compose((canvas, figure, whole) =>
    {
        canvas.ClipRoundRect(new SKRoundRect(SKRect.Inflate(whole, -1, -1), size / 2f), antialias: true);
        using var backdrop = new SKPaint();
        backdrop.Shader = SKShader.CreateRadialGradient(new(size * 0.58f, size * 0.4f), size * 0.7f, [glow, dusk],
            SKShaderTileMode.Clamp);
        canvas.DrawRect(whole, backdrop);
        using var shadow = new SKPaint { ImageFilter = SKImageFilter.CreateDropShadow(-2, 2, 3, 3, dusk.WithAlpha(200)) };
        canvas.DrawImage(figure, whole, smooth, shadow);
    });

    // Adds a dark outline, so that the figure is visible on any background.
    byte[] ComposeBust() => Compose((canvas, figure, whole) =>
    {
        using var outline = new SKPaint { ImageFilter = SKImageFilter.CreateDropShadow(0, 0, 4, 4, dusk.WithAlpha(230)) };
        canvas.DrawImage(figure, whole, smooth, outline);
    });

    static readonly SKSamplingOptions smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    byte[] Compose(Action<SKCanvas, SKImage, SKRect> draw)
    {
        using var figure = SKImage.FromPixelCopy(new SKImageInfo(Large, Large, SKColorType.Bgra8888),
            MemoryMarshal.AsBytes<SKColor>(pixels));
        using var surface = SKSurface.Create(new SKImageInfo(size, size, SKColorType.Rgba8888, SKAlphaType.Premul));
        draw(surface.Canvas, figure, SKRect.Create(size, size));
        using var png = surface.PeekPixels().Encode(quickly)!;
        return png.ToArray();
    }
}
