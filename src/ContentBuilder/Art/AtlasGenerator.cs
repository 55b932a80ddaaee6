using System.Text;
using SkiaSharp;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// Draws the sprites that an `<Atlas>` file describes onto one sheet. content/interface/Interface.xml shows how.
sealed class AtlasGenerator(string art) : Generator("Atlas")
{
    const int SheetWidth = 2048;

    /// What a sprite takes from its style or says itself; all else on it are values for its layers.
    static readonly string[] Own = ["name", "style", "size", "corner", "slice", "outset"];

    sealed record Drawn(string Name, SKImage Image, int[] Slice, int[] Outset);

    protected override string Inputs(SourceFile source) => Installed.Version(art);

    protected override IEnumerable<BundledFile> Make(SourceFile source)
    {
        var root = Xml.Read(source);
        root.AllowOnly("name", "scale");
        var scale = root.Number("scale", 1);
        var palette = new Palette();
        var icons = new IconSet(art);
        var styles = new Dictionary<string, Node>();
        var sprites = new List<Node>();
        foreach (var node in root.Children)
            switch (node.Kind)
            {
                case "Colors": palette.AddAll(node); break;
                case "Style": styles.Add(node.Text("name"), node); break;
                case "Sprite": sprites.Add(node); break;
                case "Sprites": sprites.AddRange(node.Children.Select(c => Inherit(c, node))); break;
                default: throw node.Error($"An <Atlas> has <Colors>, <Style>, <Sprite> and <Sprites>, but no <{node.Kind}>");
            }
        if (sprites.GroupBy(s => s.Text("name")).FirstOrDefault(g => g.Count() > 1) is { } twice)
            throw twice.Last().Error($"There are two sprites {twice.Key}");
        var drawn = new Drawn[sprites.Count];
        Parallel.For(0, drawn.Length, i => drawn[i] = Draw(sprites[i], styles, palette, icons, scale));
        return Assemble(source, drawn, scale);
    }

    /// Sprites in a group take over what the group says.
    static Node Inherit(Node sprite, Node group)
    {
        foreach (var attribute in group.Element.Attributes())
            if (!sprite.Has(attribute.Name.LocalName))
                sprite.Element.SetAttributeValue(attribute.Name, attribute.Value);
        return sprite;
    }

    static Drawn Draw(Node sprite, Dictionary<string, Node> styles, Palette palette, IconSet icons, float scale)
    {
        IEnumerable<Node> layers = sprite.Children;
        if (sprite.Has("style"))
        {
            var name = sprite.Text("style");
            if (!styles.TryGetValue(name, out var style))
                throw sprite.Error($"There is no style {name}.{TypeTable.Nearest(name, styles.Keys)}");
            layers = style.Children.Concat(layers);
            sprite = Inherit(sprite, style);
        }
        var size = sprite.Numbers("size", 2);
        var outset = sprite.Has("outset") ? sprite.Numbers("outset", 4) : new float[4];   // left, top, right, bottom
        var slice = sprite.Has("slice") ? sprite.Numbers("slice", 4) : new float[4];
        var (width, height) = ((int)((size[0] + outset[0] + outset[2]) * scale), (int)((size[1] + outset[1] + outset[3]) * scale));
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Scale(scale);
        surface.Canvas.Translate(outset[0], outset[1]);
        var painter = new Painter(surface.Canvas, palette, icons)
        {
            Parameters = sprite.Element.Attributes().Where(a => !Own.Contains(a.Name.LocalName)).ToDictionary(a => a.Name.LocalName, a => a.Value),
        };
        painter.Draw(layers, new(0, 0, size[0], size[1]), sprite.Number("corner", 0));
        return new(sprite.Text("name"), surface.Snapshot(), Pixels(slice, scale), Pixels(outset, scale));
    }

    static int[] Pixels(float[] lengths, float scale) => [.. lengths.Select(l => (int)MathF.Round(l * scale))];

    static IEnumerable<BundledFile> Assemble(SourceFile source, Drawn[] drawn, float scale)
    {
        var (places, height) = Packer.Pack([.. drawn.Select(d => new SKSizeI(d.Image.Width, d.Image.Height))], SheetWidth);
        using var sheet = SKSurface.Create(new SKImageInfo(SheetWidth, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        for (var i = 0; i < drawn.Length; i++)
            sheet.Canvas.DrawImage(drawn[i].Image, places[i].X, places[i].Y, SKSamplingOptions.Default);
        using var image = sheet.Snapshot();
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        var atlas = new Atlas(source.Name, new Texture(source.Name, 1, 1, TextureFormat.Color), drawn.Select((d, i) => Place(d, places[i]))) { PixelsPerUnit = (int)scale };
        yield return new(source.Folder + source.Name + ".png", "texture", png.ToArray());
        yield return new(source.Folder + source.Name + ".atlas", "atlas", Encoding.UTF8.GetBytes(atlas.WriteIndex()));
    }

    /// What is stretched begins behind the shadow.
    static AtlasSprite Place(Drawn d, SKPointI at)
    {
        var (cut, over) = (d.Slice, d.Outset);
        if (cut.Any(c => c > 0))
            cut = [.. cut.Zip(over, (c, o) => c + o)];
        return new(d.Name, at.X, at.Y, d.Image.Width, d.Image.Height, cut[0], cut[2], cut[1], cut[3], over[0], over[2], over[1], over[3]);
    }
}
