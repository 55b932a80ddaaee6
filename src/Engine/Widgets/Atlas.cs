using System.Globalization;
using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A picture within an atlas, in pixels of its texture; y counts from the top. The border is the part that
/// keeps its size when the picture is stretched. The outset, for shadows and glows, is drawn outside the widget's
/// rectangle.</summary>
public sealed record AtlasSprite(string Name, int X, int Y, int Width, int Height, int Left = 0, int Right = 0, int Top = 0,
    int Bottom = 0,
    int OutLeft = 0, int OutRight = 0, int OutTop = 0, int OutBottom = 0)
{
    /// <summary>The index of the atlas's texture that contains the sprite.</summary>
    public int Page { get; init; }

    public bool HasBorder => (Left | Right | Top | Bottom) != 0;
    public bool HasOutset => (OutLeft | OutRight | OutTop | OutBottom) != 0;
}

/// <summary>Many small pictures by name, on one or more textures (pages). Its files are a PNG for each page and a text
/// with a line for each picture: name, x, y, width, height, then the border's left, right, top and bottom when it has
/// one, then those of the outset, with tabs between. A line "*" and a number tells how many pixels a unit of the
/// interface has; a line "+" begins the next page.</summary>
public sealed class Atlas : EngineObject
{
    const string NextPage = "+";

    readonly Dictionary<string, AtlasSprite> sprites;

    public Atlas(string name, Texture texture, IEnumerable<AtlasSprite> sprites) : this(name, [texture], sprites) { }

    public Atlas(string name, IReadOnlyList<Texture> pages, IEnumerable<AtlasSprite> sprites)
    {
        Name = name;
        Pages = pages;
        this.sprites = sprites.ToDictionary(s => s.Name, StringComparer.Ordinal);
    }

    /// <summary>The atlas of sprites that have none of their own.</summary>
    public static Atlas? Default { get; set; }

    public IReadOnlyList<Texture> Pages { get; }

    /// <summary>The resolution of the pictures: above 1 they stay crisp on large screens.</summary>
    public int PixelsPerUnit { get; init; } = 1;
    public IReadOnlyCollection<AtlasSprite> Sprites => sprites.Values;
    public AtlasSprite? Find(string name) => sprites.GetValueOrDefault(name);

    public Texture TextureOf(AtlasSprite sprite) => Pages[sprite.Page];

    /// <summary>The name of a page's picture: "Interface", "Interface_2" and so on.</summary>
    public static string PageName(string atlas, int page) => page == 0 ? atlas : $"{atlas}_{page + 1}";

    /// <summary>`findPage` gives a page's texture by its name; several threads ask it, for decoding the pages is most
    /// of the work.</summary>
    public static Atlas Read(string name, Func<string, Texture> findPage, string index)
    {
        var sprites = new List<AtlasSprite>();
        var lines = index.Split('\n').Select(line => line.TrimEnd('\r')).ToArray();
        var loads = Enumerable.Range(0, 1 + lines.Count(line => line == NextPage))
            .Select(page => Task.Run(() => findPage(PageName(name, page)))).ToArray();
        Texture[] pages = [.. loads.Select(load => load.GetAwaiter().GetResult())];
        var (density, current) = (1, 0);
        foreach (var (number, line) in lines.Index())
            if (line.StartsWith("*\t", StringComparison.Ordinal) && int.TryParse(line.AsSpan(2), out var told) && told > 0)
                density = told;
            else if (line == NextPage)
                current++;
            else if (line.Length > 0)
                sprites.Add(ReadLine(line) ?? throw new FormatException(
                    $"{name}({number + 1}): a sprite has a name and 4, 8 or 12 whole numbers with tabs between, "
                    + "and lies in the picture"));
        return new(name, pages, sprites) { PixelsPerUnit = density };

        AtlasSprite? ReadLine(string line)
        {
            var parts = line.Split('\t');
            var n = new int[12];
            if (parts.Length is not (5 or 9 or 13))
                return null;
            for (var i = 1; i < parts.Length; i++)
                if (!int.TryParse(parts[i], NumberStyles.None, CultureInfo.InvariantCulture, out n[i - 1]))
                    return null;
            return n[0] + n[2] > pages[current].Width || n[1] + n[3] > pages[current].Height ? null
                : new(parts[0], n[0], n[1], n[2], n[3], n[4], n[5], n[6], n[7], n[8], n[9], n[10],
                    n[11]) { Page = current };
        }
    }

    /// <summary>The text that `Read` takes.</summary>
    public static string WriteIndex(IEnumerable<AtlasSprite> sprites, int pixelsPerUnit)
    {
        var pages = sprites.OrderBy(s => s.Page).ThenBy(s => s.Name, StringComparer.Ordinal).GroupBy(s => s.Page);
        return $"*\t{pixelsPerUnit}\n" + string.Join(NextPage + "\n",
            pages.Select(page => string.Concat(page.Select(WriteLine))));
    }

    static string WriteLine(AtlasSprite s)
    {
        int[] numbers =
        [
            s.X, s.Y, s.Width, s.Height, s.Left, s.Right, s.Top, s.Bottom, s.OutLeft, s.OutRight, s.OutTop, s.OutBottom
        ];
        var shown = s.HasOutset ? 12 : s.HasBorder ? 8 : 4;
        return $"{s.Name}\t{string.Join('\t', numbers[..shown].Select(n => n.ToString(CultureInfo.InvariantCulture)))}\n";
    }
}
