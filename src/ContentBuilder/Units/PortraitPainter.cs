using System.Numerics;
using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// Draws a figure onto a round medallion, with a depth buffer and three lights and without a graphics card.
sealed class PortraitPainter
{
    /// Pixels of the portrait. It is rasterised larger and scaled down, which smooths its edges.
    const int Size = 192, Large = Size * 3;

    /// The figure is seen from the front, a little from its left and from above.
    static readonly Matrix4x4 view = Matrix4x4.CreateRotationY(float.DegreesToRadians(180 - 22))
        * Matrix4x4.CreateRotationX(float.DegreesToRadians(-5));

    // Directions towards the lights as the viewer sees them: x right, y up, z away.
    static readonly Vector3 toKey = Vector3.Normalize(new(0.45f, 0.55f, -0.7f)),
        toRim = Vector3.Normalize(new(-0.85f, 0.3f, 0.35f));
    static readonly Vector3 key = new(0.58f, 0.52f, 0.40f), rim = new(0.20f, 0.26f, 0.42f), ambient = new(0.58f, 0.58f, 0.68f);

    static readonly SKColor glow = new(0x8A, 0x7C, 0x9C), dusk = new(0x27, 0x30, 0x4C);

    readonly SKColor[] pixels = new SKColor[Large * Large];
    readonly float[] depths = [.. Enumerable.Repeat(float.MaxValue, Large * Large)];

    /// A PNG file.
    public static byte[] Paint(PosedFigure figure)
    {
        var painter = new PortraitPainter();
        for (var i = 0; i < figure.Vertices.Count; i += 3)
            painter.Fill(Project(i), Project(i + 1), Project(i + 2));
        return painter.Compose();

        (Vector3, Vector3) Project(int index)
        {
            var vertex = figure.Vertices[index];
            var seen = Vector3.Transform(vertex.Position - figure.Focus, view) / figure.Width;
            return (new((0.5f + seen.X) * Large, (0.5f - seen.Y) * Large, seen.Z), Shade(vertex));
        }
    }

    static Vector3 Shade(PosedFigure.Vertex vertex)
    {
        var normal = Vector3.TransformNormal(vertex.Normal, view);
        var light = ambient + key * Math.Max(0, Vector3.Dot(normal, toKey)) + rim * Math.Max(0, Vector3.Dot(normal, toRim));
        return vertex.Color.AsVector3() * Vector3.Lerp(new(1.1f), light, vertex.Color.W);
    }

    /// Corners are pixels and a depth. Triangles that face away are skipped.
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
                var depth = u * a.At.Z + v * b.At.Z + w * c.At.Z;
                if (u < 0 || v < 0 || w < 0 || depth >= depths[y * Large + x])
                    continue;
                var color = Vector3.Clamp(u * a.Color + v * b.Color + w * c.Color, Vector3.Zero, Vector3.One) * 255;
                depths[y * Large + x] = depth;
                pixels[y * Large + x] = new((byte)color.X, (byte)color.Y, (byte)color.Z);
            }
    }

    static float Side(Vector3 from, Vector3 to, Vector3 point)
        => (to.X - from.X) * (point.Y - from.Y) - (to.Y - from.Y) * (point.X - from.X);

    byte[] Compose()
    {
        using var large = new SKBitmap(Large, Large) { Pixels = pixels };
        using var figure = SKImage.FromBitmap(large);
        using var surface = SKSurface.Create(new SKImageInfo(Size, Size, SKColorType.Rgba8888, SKAlphaType.Premul));
        var (canvas, whole) = (surface.Canvas, SKRect.Create(Size, Size));
        canvas.ClipRoundRect(new SKRoundRect(SKRect.Inflate(whole, -1, -1), Size / 2f), antialias: true);
        using var backdrop = new SKPaint();
        backdrop.Shader = SKShader.CreateRadialGradient(new(Size * 0.58f, Size * 0.4f), Size * 0.7f, [glow, dusk],
            SKShaderTileMode.Clamp);
        canvas.DrawRect(whole, backdrop);
        using var shadow = new SKPaint { ImageFilter = SKImageFilter.CreateDropShadow(-2, 2, 3, 3, dusk.WithAlpha(200)) };
        canvas.DrawImage(figure, whole, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), shadow);
        using var image = surface.Snapshot();
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }
}
