using System.Globalization;

namespace Larkfield.Engine;

/// <summary>A picture in an atlas, in pixels of its texture, with y from the top. The border (`Left` to `Bottom`) keeps
/// its size when the picture is stretched. The outset (`OutLeft` to `OutBottom`) contains shadows and glows and is
/// drawn outside the widget's rectangle.</summary>
public sealed record AtlasSprite(string Name, int X, int Y, int Width, int Height, int Left = 0, int Right = 0, int Top = 0,
    int Bottom = 0,
    int OutLeft = 0, int OutRight = 0, int OutTop = 0, int OutBottom = 0)
{
    /// <summary>The index in `Atlas.Pages` of the texture that contains the sprite.</summary>
    public int Page { get; init; }

    public bool HasBorder => (Left | Right | Top | Bottom) != 0;
    public bool HasOutset => (OutLeft | OutRight | OutTop | OutBottom) != 0;
}

/// <summary>Many small named pictures on one or more textures (pages). Stored as a PNG file for each page and a text
/// file with one line per picture. A line contains, separated by tabs: name, x, y, width, height, then optionally the
/// border and then the outset (see `AtlasSprite`), each as left, right, top, bottom. A line "*" with a number sets the
/// pixels per UI unit; a line "+" starts the next page.</summary>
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

    /// <summary>The atlas for sprites that don't name one.</summary>
    public static Atlas? Default { get; set; }

    public IReadOnlyList<Texture> Pages { get; }

    /// <summary>How many pixels of the atlas a sprite has per UI unit. With more than 1, sprites stay sharp on large
    /// screens.</summary>
    public int PixelsPerUnit { get; init; } = 1;
    public IReadOnlyCollection<AtlasSprite> Sprites => sprites.Values;
    public AtlasSprite? Find(string name) => sprites.GetValueOrDefault(name);

    public Texture TextureOf(AtlasSprite sprite) => Pages[sprite.Page];

    /// <summary>Returns the name of a page's texture: "Interface", "Interface_2" and so on.</summary>
    public static string PageName(string atlas, int page) => page == 0 ? atlas : $"{atlas}_{page + 1}";

    /// <summary>Creates an atlas from its text file. `findPage` returns a page's texture by name. It is called on
    /// several threads, because decoding the pages takes most of the time.</summary>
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
                : new(parts[0], n[0], n[1], n[2], n[3], n[4], n[5], n[6], n[7], n[8], n[9], n[10], n[11]) { Page = current };
        }
    }

    /// <summary>Returns the text file for an atlas, in the format that `Read` parses.</summary>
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
