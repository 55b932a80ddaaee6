using System.Globalization;
using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// Colours by name. "gold", "#E2B04A"; changed in steps from left to right: "gold+20" is lighter by 20 %, "gold-20" darker,
/// "gold/50" half as opaque. "none" is nothing.
sealed class Palette
{
    readonly Dictionary<string, SKColor> named = new() { ["none"] = default, ["white"] = SKColors.White, ["black"] = SKColors.Black };

    public Palette Copy()
    {
        var copy = new Palette();
        foreach (var (name, color) in named)
            copy.named[name] = color;
        return copy;
    }

    /// `<Colors gold="#E2B04A" brass="gold-20" />`
    public void AddAll(Node colors)
    {
        foreach (var attribute in colors.Element.Attributes())
            try
            {
                named[attribute.Name.LocalName] = Find(attribute.Value);
            }
            catch (FormatException e)
            {
                throw colors.Error(e.Message);
            }
    }

    public SKColor Find(string text)
    {
        var end = text.IndexOfAny(['+', '-', '/']);
        var name = end < 0 ? text : text[..end];
        SKColor color;
        if (name.StartsWith('#'))
        {
            if (!SKColor.TryParse(name, out color) || name.Length != 7)
                throw new FormatException($"{name} should be # and six hexadecimal digits");
        }
        else if (!named.TryGetValue(name, out color))
        {
            throw new FormatException($"There is no colour {name}.{Engine.TypeTable.Nearest(name, named.Keys)}");
        }
        while (end >= 0)
        {
            var next = text.IndexOfAny(['+', '-', '/'], end + 1);
            var amount = text[(end + 1)..(next < 0 ? text.Length : next)];
            if (!float.TryParse(amount, NumberStyles.Float, CultureInfo.InvariantCulture, out var percent))
                throw new FormatException($"\"{text}\" should be a colour with changes like +20, -20 or /50");
            color = text[end] switch
            {
                '+' => Mix(color, SKColors.White, percent / 100),
                '-' => Mix(color, new SKColor(8, 8, 24), percent / 100),   // shades go towards night, not towards grey
                _ => color.WithAlpha((byte)MathF.Round(color.Alpha * Math.Clamp(percent / 100, 0, 1))),
            };
            end = next;
        }
        return color;
    }

    static SKColor Mix(SKColor a, SKColor b, float part) => new(Mix(a.Red, b.Red, part), Mix(a.Green, b.Green, part), Mix(a.Blue, b.Blue, part), a.Alpha);
    static byte Mix(byte a, byte b, float part) => (byte)MathF.Round(float.Lerp(a, b, Math.Clamp(part, 0, 1)));

    /// "gold+20 gold gold-20" evenly, or with places: "white/30 white/10@49 none@50".
    public (SKColor[] Colors, float[] Places) Gradient(string text)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var (colors, places) = (new SKColor[parts.Length], new float[parts.Length]);
        for (var i = 0; i < parts.Length; i++)
        {
            var at = parts[i].IndexOf('@');
            colors[i] = Find(at < 0 ? parts[i] : parts[i][..at]);
            places[i] = at < 0 ? parts.Length == 1 ? 0 : i / (parts.Length - 1f) : float.Parse(parts[i][(at + 1)..], CultureInfo.InvariantCulture) / 100;
        }
        return (colors, places);
    }
}
