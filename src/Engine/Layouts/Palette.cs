using System.Globalization;
using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Colours by name or as "#RRGGBB" and "#RRGGBBAA", with changes applied from left to right: "gold+20" is
/// lighter by 20 %, "gold-20" darker, "gold/50" half as opaque. "none" is transparent.</summary>
public sealed class Palette
{
    static readonly char[] Changes = ['+', '-', '/'];

    // Darker shades tend towards night blue, not towards grey.
    static readonly Vector4 Shade = new Vector4(8, 8, 24, 255) / 255;

    readonly Dictionary<string, Vector4> named;

    public Palette() => named = new() { ["none"] = default, ["white"] = Vector4.One, ["black"] = Vector4.UnitW };

    public Palette(Palette basis) => named = new(basis.named);

    public void Add(string name, string color) => named[name] = Find(color);

    /// <summary>Throws a FormatException that says what is wrong.</summary>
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
