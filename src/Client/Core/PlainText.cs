namespace Larkfield;

/// <summary>Removes markup from text that players have typed, because labels would interpret it.</summary>
public static class PlainText
{
    /// <summary>Removes all markup tags. Removing nested tags can form a new one, so this repeats until nothing
    /// changes. Also removes an unfinished "[url=", which later text on the label could complete to a tag.</summary>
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
