using System.Text;
using SkiaSharp;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>Draws the sprites described in `&lt;Atlas>` files onto the atlas's pages. All files of a bundle that name
/// the same atlas are merged and share their colours and styles. content/interface/Interface.xml shows the
/// format.</summary>
sealed class AtlasGenerator(string art, IconSet icons)
{
    public const string Element = "Atlas";

    const int PageSize = 2048;

    // Attributes that describe the sprite itself. All others are parameters for its layers.
    static readonly string[] KnownAttributes = ["name", "style", "size", "corner", "slice", "outset"];

    sealed record Drawn(string Name, string File, SKImage Image, int[] Slice, int[] Outset);

    /// <summary>Makes the pages and the index of one atlas. The description file named like the atlas determines the
    /// scale. `pictures` are finished PNG files, which become sprites with the files' names.</summary>
    public BundledFile[] Run(string name, IEnumerable<SourceFile> files, BundledFile[] pictures, Cache cache)
    {
        var sources = files.OrderBy(f => f.Name != name).ThenBy(f => f.Path, StringComparer.Ordinal).ToArray();
        object[] inputs =
        [
            GetType(), Installed.Version(art), .. sources.SelectMany(f => (object[])[f.Path, f.Content]),
            .. pictures.SelectMany(f => (object[])[f.Path, f.Content]),
        ];
        return BundleFile.Read(cache.Get(inputs, () => BundleFile.Write([], [.. Make(name, sources, pictures)]))).Files;
    }

    IEnumerable<BundledFile> Make(string name, SourceFile[] sources, BundledFile[] pictures)
    {
        var roots = sources.Select(Xml.Read).ToArray();
        foreach (var root in roots)
            root.AllowOnly(root == roots[0] ? ["name", "scale"] : ["name"]);
        CheckAttributes(roots);
        var scale = roots[0].Number("scale", 1);
        var palette = new Palette();
        var styles = new Dictionary<string, Node>();
        var sprites = new List<Node>();
        foreach (var node in roots.SelectMany(root => root.Children))
            switch (node.Kind)
            {
                case "Colors": palette.AddAll(node); break;
                case "Style" when !styles.TryAdd(node.Text("name"), node):
                    throw node.Error($"{styles[node.Text("name")].File} has a style {node.Text("name")} already");
                case "Style": break;
                case "Sprite": sprites.Add(node); break;
                case "Sprites": sprites.AddRange(node.Children.Select(c => Inherit(c, node))); break;
                default: throw node.Error($"An <Atlas> has <Colors>, <Style>, <Sprite> and <Sprites>, but no <{node.Kind}>");
            }
        if (sprites.GroupBy(s => s.Text("name")).FirstOrDefault(g => g.Count() > 1) is { } twice)
            throw twice.Last().Error($"There are two sprites {twice.Key}; the other is in {twice.First().File}");
        var drawn = new Drawn[sprites.Count];
        Parallel.For(0, drawn.Length, i => drawn[i] = Draw(sprites[i], styles, palette, icons, scale));
        return Assemble(name, sources[0].Folder, [.. drawn, .. pictures.Select(Decode)], scale);
    }

    // Reports the attributes of sprites, groups and styles that the program doesn't know and that nothing in the atlas
    // uses as "$name": they are misspelt.
    static void CheckAttributes(Node[] roots)
    {
        var values = string.Concat(roots.SelectMany(root => root.Element.Descendants()).SelectMany(e => e.Attributes())
            .Select(a => a.Value));
        var problems = new List<Problem>();
        var nodes = roots.SelectMany(root => root.Children)
            .SelectMany(node => node.Kind == "Sprites" ? node.Children.Prepend(node) : [node]);
        foreach (var node in nodes.Where(node => node.Kind is "Sprite" or "Sprites" or "Style"))
            foreach (var attribute in node.Element.Attributes().Select(a => a.Name.LocalName).Except(KnownAttributes))
                if (!values.Contains("$" + attribute, StringComparison.Ordinal))
                    problems.Add(node.Error($"<{node.Kind}> has no {attribute}.{TypeTable.Suggest(attribute, KnownAttributes)}"));
        if (problems.Count > 0)
            throw new AggregateException(problems);
    }

    static Drawn Decode(BundledFile picture)
        => new(Path.GetFileNameWithoutExtension(picture.Path), "", SKImage.FromEncodedData(picture.Content.Span),
            new int[4], new int[4]);

    // Copies the attributes of a group or style to the sprite, except those that the sprite already has.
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
                throw sprite.Error($"There is no style {name}.{TypeTable.Suggest(name, styles.Keys)}");
            layers = style.Children.Concat(layers);
            sprite = Inherit(sprite, style);
        }
        var size = sprite.Numbers("size", 2);
        // `outset` and `slice` each contain four numbers: left, top, right, bottom.
        var outset = sprite.Has("outset") ? sprite.Numbers("outset", 4) : new float[4];
        var slice = sprite.Has("slice") ? sprite.Numbers("slice", 4) : new float[4];
        var (width, height) =
            ((int)((size[0] + outset[0] + outset[2]) * scale), (int)((size[1] + outset[1] + outset[3]) * scale));
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Scale(scale);
        surface.Canvas.Translate(outset[0], outset[1]);
        var painter = new Painter(surface.Canvas, palette, icons)
        {
            Parameters = sprite.Element.Attributes().Where(a => !KnownAttributes.Contains(a.Name.LocalName))
                .ToDictionary(a => a.Name.LocalName, a => a.Value),
        };
        painter.Draw(layers, new(0, 0, size[0], size[1]), sprite.Number("corner", 0));
        return new(sprite.Text("name"), sprite.File, surface.Snapshot(), Pixels(slice, scale), Pixels(outset, scale));
    }

    static int[] Pixels(float[] lengths, float scale) => [.. lengths.Select(l => (int)MathF.Round(l * scale))];

    // Packs the sprites into pages. Sprites from the same file stay together, so that most screens use only one or two
    // pages.
    static BundledFile[] Assemble(string name, string folder, Drawn[] drawn, float scale)
    {
        var packer = new Packer(PageSize);
        var placed = drawn.GroupBy(d => d.File).SelectMany(file => file.OrderByDescending(d => d.Image.Height))
            .Select(d => (d.Image, Sprite: ToSprite(d, packer.Place(new(d.Image.Width, d.Image.Height))))).ToArray();
        var pages = new BundledFile[packer.Heights.Count];
        Parallel.For(0, pages.Length, page => pages[page] = Encode(page, packer.Heights[page]));
        var index = Atlas.WriteIndex(placed.Select(p => p.Sprite), (int)scale);
        return [.. pages, new(folder + name + ".atlas", "atlas", Encoding.UTF8.GetBytes(index))];

        BundledFile Encode(int page, int height)
        {
            using var sheet = SKSurface.Create(new SKImageInfo(PageSize, height, SKColorType.Rgba8888, SKAlphaType.Premul));
            foreach (var (picture, sprite) in placed.Where(p => p.Sprite.Page == page))
                sheet.Canvas.DrawImage(picture, sprite.X, sprite.Y, SKSamplingOptions.Default);
            using var image = sheet.Snapshot();
            using var png = image.Encode(SKEncodedImageFormat.Png, 100);
            return new(folder + Atlas.PageName(name, page) + ".png", "texture", png.ToArray());
        }
    }

    // Creates the sprite's entry in the atlas's index. Its borders include the `outset` around the sprite.
    static AtlasSprite ToSprite(Drawn d, (int Page, SKPointI At) position)
    {
        var (slice, outset) = (d.Slice, d.Outset);
        if (slice.Any(c => c > 0))
            slice = [.. slice.Zip(outset, (c, o) => c + o)];
        var sprite = new AtlasSprite(d.Name, position.At.X, position.At.Y, d.Image.Width, d.Image.Height,
            slice[0], slice[2], slice[1], slice[3], outset[0], outset[2], outset[1], outset[3]);
        return sprite with { Page = position.Page };
    }
}
