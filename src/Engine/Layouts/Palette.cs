using System.Globalization;
using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Parses colours: a name, "#RRGGBB" or "#RRGGBBAA", optionally with modifiers. "gold+20" is 20 % lighter,
/// "gold-20" is 20 % darker, and "gold/50" has half the opacity. "none" is transparent.</summary>
public sealed class Palette
{
    static readonly char[] Changes = ['+', '-', '/'];

    // Darker colours, such as "gold-20", are blended toward this dark blue instead of black.
    static readonly Vector4 Shade = new Vector4(8, 8, 24, 255) / 255;

    readonly Dictionary<string, Vector4> named;

    public Palette() => named = new() { ["none"] = default, ["white"] = Vector4.One, ["black"] = Vector4.UnitW };

    // A colour counts as glaring if its strongest channel is at least `Dark`, and its weakest is at most `Glaring`
    // times the strongest.
    const float Glaring = 0.15f, Dark = 0.5f;

    // The hue of each glaring colour, and the colour that replaces it. Hue 0 is red, 2 is green and 4 is blue.
    readonly List<(float Hue, Vector4 Color)> soft = [];

    public Palette(Palette basis) => (named, soft) = (new(basis.named), [.. basis.soft]);

    public void Add(string name, string color) => named[name] = Find(color);

    /// <summary>Tells `Soften` to replace glaring colours similar to `glaring` by `own`, a colour of the
    /// palette.</summary>
    public void Replace(string glaring, string own) => soft.Add((HueOf(Find(glaring)), Find(own)));

    /// <summary>Replaces a glaring colour, such as pure red or blue, by the palette's colour of a similar hue. Data
    /// tables and servers use such colours. Returns other colours unchanged.</summary>
    public Vector4 Soften(Vector4 color)
    {
        var strongest = Math.Max(color.X, Math.Max(color.Y, color.Z));
        if (soft.Count == 0 || strongest < Dark || Math.Min(color.X, Math.Min(color.Y, color.Z)) > strongest * Glaring)
            return color;
        var hue = HueOf(color);
        var (nearest, least) = (color, float.MaxValue);
        foreach (var (ownHue, own) in soft)
        {
            var distance = Math.Abs(ownHue - hue);
            distance = Math.Min(distance, 6 - distance);
            if (distance < least)
                (nearest, least) = (own, distance);
        }
        return (nearest * strongest) with { W = color.W };
    }

    static float HueOf(Vector4 color)
    {
        var (r, g, b) = (color.X, color.Y, color.Z);
        var strongest = Math.Max(r, Math.Max(g, b));
        var spread = Math.Max(strongest - Math.Min(r, Math.Min(g, b)), 1e-5f);
        return strongest == r ? ((g - b) / spread + 6) % 6 : strongest == g ? (b - r) / spread + 2 : (r - g) / spread + 4;
    }

    /// <summary>Returns the colour for a text such as "slate+20". Throws a FormatException if the text is
    /// invalid.</summary>
    public Vector4 Find(string text)
    {
        var end = text.IndexOfAny(Changes);
        var color = FindPlain(end < 0 ? text : text[..end]);
        while (end >= 0)
        {
            var next = text.IndexOfAny(Changes, end + 1);
            var amount = text[(end + 1)..(next < 0 ? text.Length : next)];
            if (!float.TryParse(amount, NumberStyles.Float, CultureInfo.InvariantCulture, out var percent))
                throw new FormatException($"\"{text}\" should be a colour with changes like +20, -20 or /50");
            var part = Math.Clamp(percent / 100, 0, 1);
            color = text[end] switch
            {
                '+' => Vector4.Lerp(color, Vector4.One, part) with { W = color.W },
                '-' => Vector4.Lerp(color, Shade, part) with { W = color.W },
                _ => color with { W = color.W * part },
            };
            end = next;
        }
        return color;
    }

    Vector4 FindPlain(string name)
    {
        if (!name.StartsWith('#'))
            return named.TryGetValue(name, out var color) ? color
                : throw new FormatException($"There is no colour {name}.{TypeTable.Suggest(name, named.Keys)}");
        if (name.Length is not (7 or 9) || !uint.TryParse(name.AsSpan(1), NumberStyles.AllowHexSpecifier, null, out var value))
            throw new FormatException($"\"{name}\" should be a colour like #E2B04A, or #E2B04A80 with its opacity");
        if (name.Length == 7)
            value = value << 8 | 0xFF;
        return new Vector4(value >> 24, value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF) / 255;
    }
}
