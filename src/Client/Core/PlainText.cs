using Larkfield.Engine;

namespace Larkfield;

/// <summary>What players type, made safe for labels that obey markup.</summary>
public static class PlainText
{
    /// <summary>The text without links, colours and other tags. What is left of nested tags may be a new one, so it
    /// goes on until nothing changes; an opening that only the next text on the label would close goes, too.</summary>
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
