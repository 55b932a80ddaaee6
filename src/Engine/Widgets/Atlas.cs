using System.Globalization;
using System.Numerics;

namespace Larkfield.Engine;

/// A picture within an atlas, in pixels of its texture; y counts from the top. The border is the part that keeps its size
/// when the picture is stretched.
public sealed record AtlasSprite(string Name, int X, int Y, int Width, int Height, int Left = 0, int Right = 0, int Top = 0, int Bottom = 0)
{
    public bool HasBorder => (Left | Right | Top | Bottom) != 0;
}

/// Many small pictures in one texture, by name. Its file is a PNG beside a text with a line for each picture:
/// name, x, y, width, height and, when it has one, the border's left, right, top and bottom, with tabs between.
public sealed class Atlas : EngineObject
{
    readonly Dictionary<string, AtlasSprite> sprites;

    public Atlas(string name, Texture texture, IEnumerable<AtlasSprite> sprites)
    {
        Name = name;
        Texture = texture;
        this.sprites = sprites.ToDictionary(s => s.Name, StringComparer.Ordinal);
    }

    /// Where sprites look that have no atlas of their own.
    public static Atlas? Default { get; set; }

    public Texture Texture { get; }
    public IReadOnlyCollection<AtlasSprite> Sprites => sprites.Values;
    public AtlasSprite? Find(string name) => sprites.GetValueOrDefault(name);

    /// Texture coordinates of a place in pixels from the upper left.
    internal Vector2 ToUV(float x, float y) => new(x / Texture.Width, 1 - y / Texture.Height);

    public static Atlas Read(string name, Texture texture, string index)
    {
        var sprites = new List<AtlasSprite>();
        foreach (var (line, number) in index.Split('\n').Select((l, i) => (l.TrimEnd('\r'), i + 1)))
            if (line.Length > 0)
                sprites.Add(ReadLine(line) ?? throw new FormatException($"{name}({number}): a sprite has a name and 4 or 8 whole numbers with tabs between, and lies in the picture"));
        return new(name, texture, sprites);

        AtlasSprite? ReadLine(string line)
        {
            var parts = line.Split('\t');
            var n = new int[8];
            if (parts.Length is not (5 or 9))
                return null;
            for (var i = 1; i < parts.Length; i++)
                if (!int.TryParse(parts[i], NumberStyles.None, CultureInfo.InvariantCulture, out n[i - 1]))
                    return null;
            return n[0] + n[2] > texture.Width || n[1] + n[3] > texture.Height ? null : new(parts[0], n[0], n[1], n[2], n[3], n[4], n[5], n[6], n[7]);
        }
    }

    /// The text that `Read` takes.
    public string WriteIndex() => string.Concat(sprites.Values.OrderBy(s => s.Name, StringComparer.Ordinal).Select(s => string.Create(CultureInfo.InvariantCulture,
        $"{s.Name}\t{s.X}\t{s.Y}\t{s.Width}\t{s.Height}{(s.HasBorder ? $"\t{s.Left}\t{s.Right}\t{s.Top}\t{s.Bottom}" : "")}\n")));
}
