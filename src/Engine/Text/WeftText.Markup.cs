using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text;
using Color = System.Numerics.Vector4;

namespace Larkfield.Engine;

// Parses tags in square brackets: [FF8000] [FF800080] [80] [-] [b] [i] [u] [s] [c] [sub] [sup] [url=...], and their
// closing forms. Anything that isn't a valid tag is shown as text, for example "[입찰]".
public static partial class WeftText
{
    // The text styles that are active at the current position, as set by tags.
    struct Markup
    {
        public int sub;   // 0 normal, 1 subscript, 2 superscript.
        public bool bold, italic, underline, strike, ignoreColor;

        public bool Parse(string text, ref int index, List<Color>? colors)
            => ParseSymbol(text, ref index, colors, premultiply, ref sub, ref bold, ref italic, ref underline, ref strike,
                ref ignoreColor);
    }

    public static bool ParseSymbol(string text, ref int index)
    {
        var ignored = new Markup();
        return ignored.Parse(text, ref index, null);
    }

    /// <summary>Whether a tag starts at `index`. If so, applies it and moves `index` past it. `colors` is the stack of
    /// colours; its first entry is never removed.</summary>
    public static bool ParseSymbol(string text, ref int index, List<Color>? colors, bool premultiply, ref int sub,
        ref bool bold, ref bool italic, ref bool underline, ref bool strike, ref bool ignoreColor)
    {
        var tag = text.AsSpan(index);
        if (tag.Length < 3 || tag[0] != '[')
            return false;

        var length = 0;
        if (tag[2] == ']')
        {
            if (tag[1] == '-')
            {
                if (colors is { Count: > 1 })
                    colors.RemoveAt(colors.Count - 1);
                length = 3;
            }
            else if (SetSwitch(tag[1], true, ref bold, ref italic, ref underline, ref strike, ref ignoreColor))
                length = 3;
        }
        if (length == 0 && tag.Length >= 4 && tag[3] == ']')
        {
            if (tag[1] == '/' && SetSwitch(tag[2], false, ref bold, ref italic, ref underline, ref strike, ref ignoreColor))
                length = 4;
            else if (IsHex(tag[1]) && IsHex(tag[2]))
            {
                mAlpha = ParseAlpha(text, index);
                length = 4;
            }
        }
        if (length == 0)
            length = ParseWord(tag, ref sub);
        if (length == 0)
            length = ParseColorTag(text, index, colors, premultiply);
        index += length;
        return length > 0;
    }

    static bool SetSwitch(char letter, bool on, ref bool bold, ref bool italic, ref bool underline, ref bool strike,
        ref bool ignoreColor)
    {
        switch (letter)
        {
            case 'b' or 'B': bold = on; return true;
            case 'i' or 'I': italic = on; return true;
            case 'u' or 'U': underline = on; return true;
            case 's' or 'S': strike = on; return true;
            case 'c' or 'C': ignoreColor = on; return true;
            default: return false;
        }
    }

    // Returns the length of a [sub], [sup] or [url] tag, or 0 if there is none.
    static int ParseWord(ReadOnlySpan<char> tag, ref int sub)
    {
        if (StartsWithWord(tag, "[sub]", "[SUB]"))
            sub = 1;
        else if (StartsWithWord(tag, "[sup]", "[SUP]"))
            sub = 2;
        else if (StartsWithWord(tag, "[/sub]", "[/SUB]") || StartsWithWord(tag, "[/sup]", "[/SUP]"))
            sub = 0;
        else if (tag.Length > 5 && tag.StartsWith("[url="))
            return tag.IndexOf(']') is >= 0 and var end ? end + 1 : tag.Length;
        else if (!StartsWithWord(tag, "[/url]", "[/URL]"))
            return 0;
        return tag[1] == '/' ? 6 : 5;
    }

    static bool StartsWithWord(ReadOnlySpan<char> tag, string lower, string upper)
        => tag.StartsWith(lower) || tag.StartsWith(upper);

    // Returns the length of a colour tag with six or eight hex digits, or 0 if there is none.
    static int ParseColorTag(string text, int index, List<Color>? colors, bool premultiply)
    {
        var tag = text.AsSpan(index);
        var digits = tag.Length >= 8 && tag[7] == ']' ? 6 : tag.Length >= 10 && tag[9] == ']' ? 8 : 0;
        if (digits == 0)
            return 0;
        foreach (var digit in tag.Slice(1, digits))
            if (!IsHex(digit))
                return 0;
        if (colors == null)
            return digits + 2;

        var color = digits == 8 ? ParseColor32(text, index + 1) : ParseColor24(text, index + 1) with { W = colors[^1].W };
        colors.Add(premultiply ? color * color.W : color);
        return digits + 2;
    }

    /// <summary>Returns the text without its tags.</summary>
    [return: NotNullIfNotNull(nameof(text))]
    public static string? StripSymbols(string? text)
    {
        if (text == null || !text.Contains('['))
            return text;
        var rest = new StringBuilder(text.Length);
        for (var i = 0; i < text.Length;)
            if (!ParseSymbol(text, ref i))
                rest.Append(text[i++]);
        return rest.ToString();
    }

    public static bool IsHex(char ch) => char.IsAsciiHexDigit(ch);

    static int HexValue(char ch) => ch switch
    {
        >= '0' and <= '9' => ch - '0',
        >= 'A' and <= 'F' => ch - 'A' + 10,
        >= 'a' and <= 'f' => ch - 'a' + 10,
        _ => 15,
    };

    static float ParseChannel(string text, int offset) => (HexValue(text[offset]) << 4 | HexValue(text[offset + 1])) / 255f;

    /// <summary>Parses the two hex digits after the bracket at `index` as an alpha value from 0 to 1.</summary>
    public static float ParseAlpha(string text, int index) => ParseChannel(text, index + 1);

    public static Color ParseColor(string text, int offset) => ParseColor24(text, offset);

    public static Color ParseColor24(string text, int offset)
        => new(ParseChannel(text, offset), ParseChannel(text, offset + 2), ParseChannel(text, offset + 4), 1);

    public static Color ParseColor32(string text, int offset)
        => ParseColor24(text, offset) with { W = ParseChannel(text, offset + 6) };

    static int ToByte(float channel) => (int)Math.Clamp(MathF.Round(channel * 255), 0, 255);

    public static string EncodeColor(Color c) => EncodeColor24(c);
    public static string EncodeColor24(Color c) => $"{ToByte(c.X):X2}{ToByte(c.Y):X2}{ToByte(c.Z):X2}";
    public static string EncodeColor32(Color c) => EncodeColor24(c) + EncodeAlpha(c.W);
    public static string EncodeAlpha(float a) => ToByte(a).ToString("X2");

    /// <summary>Wraps the text in tags that give it this colour, regardless of the label's own colour.</summary>
    public static string EncodeColor(string text, Color c) => $"[c][{EncodeColor24(c)}]{text}[-][/c]";

    /// <summary>Replaces URLs in the text by links that show only the host name.</summary>
    public static void ReplaceLinks(ref string text)
    {
        foreach (var prefix in (string[])["http://", "https://"])
        {
            var index = 0;
            while (index < text.Length && ReplaceLink(ref text, ref index, prefix)) { }
        }
    }

    public static bool ReplaceLink(ref string text, ref int index, string prefix)
    {
        if (index == -1)
            return false;
        index = text.IndexOf(prefix, index, StringComparison.Ordinal);
        if (index == -1)
            return false;

        // Characters that end a URL. Brackets would break the [url=...] tag, and a line feed would pull the next line
        // into it.
        const string addressEnds = " \n[]";
        var address = text.AsSpan(index);
        var length = address[prefix.Length..].IndexOfAny(addressEnds);
        address = length < 0 ? address : address[..(prefix.Length + length)];
        var host = address[prefix.Length..];
        var slash = host.IndexOf('/');
        var isLinkAlready = text.AsSpan(0, index).EndsWith("[url=");
        if (isLinkAlready || slash == 0 || length == 0 || slash < 0 && length < 0)
        {
            index += 7;
            return true;
        }
        InsertLink(ref text, ref index, address.Length, address, slash < 0 ? host : host[..slash]);
        return true;
    }

    /// <summary>Turns the next occurrence of `keyword` into a link. Returns false if there is none.</summary>
    public static bool InsertHyperlink(ref string text, ref int index, string keyword, string link)
    {
        if (index < 0 || index >= text.Length || keyword.Length == 0)
            return false;
        var found = CultureInfo.CurrentCulture.CompareInfo.IndexOf(text.AsSpan(index), keyword, CompareOptions.IgnoreCase,
            out var length);
        if (found < 0)
            return false;
        index += found;
        InsertLink(ref text, ref index, length, link, text.AsSpan(index, length));
        return true;
    }

    static void InsertLink(ref string text, ref int index, int replaced, ReadOnlySpan<char> link, ReadOnlySpan<char> shown)
    {
        var upToLink = $"{text.AsSpan(0, index)}[url={link}][u]{shown}[/u][/url]";
        text = string.Concat(upToLink, text.AsSpan(index + replaced));
        index = upToLink.Length;
    }
}
