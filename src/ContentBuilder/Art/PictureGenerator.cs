using SkiaSharp;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Draws a large picture, such as a background, and saves it as a file of its own. Sprites are drawn by
/// `AtlasGenerator`.</summary>
sealed class PictureGenerator(string art, IconSet icons) : Generator("Picture")
{
    const int Quality = 92;

    protected override string Inputs(SourceFile source) => Installed.Version(art);

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        yield return new(source.Folder + source.Name + ".webp", "texture", Paint(Xml.Read(source), icons));
    }

    /// <summary>Draws the picture, and returns it as a WebP file.</summary>
    public static byte[] Paint(Node root, IconSet icons)
    {
        root.AllowOnly("name", "size", "scale");
        var (size, scale) = (root.Numbers("size", 2), root.Number("scale", 1));
        var palette = new Palette();
        foreach (var node in root.Children.Where(n => n.Kind == "Colors"))
            palette.AddAll(node);
        using var surface = SKSurface.Create(new SKImageInfo((int)(size[0] * scale), (int)(size[1] * scale),
            SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Scale(scale);
        new Painter(surface.Canvas, palette, icons).Draw(root.Children.Where(n => n.Kind != "Colors"),
            new(0, 0, size[0], size[1]), 0);
        using var image = surface.Snapshot();
        using var file = image.Encode(SKEncodedImageFormat.Webp, Quality);
        return file.ToArray();
    }
}
