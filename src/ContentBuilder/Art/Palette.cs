using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Larkfield.ContentBuilder;

/// <summary>The colours that a picture or model can use by name: those of `Look` and its own. With an `outer` palette,
/// that one's colours are also available. Redefining them here doesn't change the outer palette.</summary>
sealed class Palette(Palette? outer = null)
{
    readonly Engine.Palette colors = new(outer?.colors ?? Look.Palette);

    /// <summary>Adds the colours of an element such as `&lt;Colors gold="#E2B04A" brass="gold-20" />`. Here, brass is
    /// gold darkened by 20 %.</summary>
    public void AddAll(Node node)
    {
        foreach (var attribute in node.Element.Attributes())
            try
            {
                colors.Add(attribute.Name.LocalName, attribute.Value);
            }
            catch (FormatException e)
            {
                throw node.Error(e.Message);
            }
    }

    public SKColor Find(string text)
    {
        var color = Vector4.Round(colors.Find(text) * 255);
        return new((byte)color.X, (byte)color.Y, (byte)color.Z, (byte)color.W);
    }

    /// <summary>Parses the colours of a gradient, such as "gold white black". They are evenly spaced, unless "@" gives
    /// a colour's position in percent: "gold white@80 black".</summary>
    public (SKColor[] Colors, float[] Positions) Gradient(string text)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var (stops, positions) = (new SKColor[parts.Length], new float[parts.Length]);
        for (var i = 0; i < parts.Length; i++)
        {
            var at = parts[i].IndexOf('@');
            stops[i] = Find(at < 0 ? parts[i] : parts[i][..at]);
            positions[i] = at >= 0 ? float.Parse(parts[i][(at + 1)..], CultureInfo.InvariantCulture) / 100
                : i / Math.Max(1, parts.Length - 1f);
        }
        return (stops, positions);
    }
}
