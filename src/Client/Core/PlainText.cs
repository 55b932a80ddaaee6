using Larkfield.Engine;

namespace Larkfield;

/// <summary>Makes what players type safe for labels with markup.</summary>
public static class PlainText
{
    /// <summary>Removes all tags. The rest of nested tags can form a new one, so it repeats until nothing changes. A
    /// bracket that following text on the label could complete to a tag is removed, too.</summary>
    public static string Of(string? text)
    {
        text ??= "";
        while (true)
        {
            var rest = WeftText.StripSymbols(text);
            if (rest.Length == text.Length)
                rest = rest.Replace("[url=", "", StringComparison.OrdinalIgnoreCase);
            if (rest.Length == text.Length)
                return rest;
            text = rest;
        }
    }
}
