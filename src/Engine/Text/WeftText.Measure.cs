using System.Numerics;

namespace Larkfield.Engine;

public static partial class WeftText
{
    const char ThinSpace = '\u2009';

    public static bool IsSpace(int ch) => ch is ' ' or ThinSpace or '\u200A' or '\u200B';

    // Whether a line is too wide. Wrapping, measuring, printing and carets all use this method, so that they break
    // lines at the same positions.
    static bool IsTooWide(float width) => MathF.Round(width) > regionWidth;

    static bool IsClosingPunctuation(char ch) => ch is '.' or ',' or '!' or '?' or ':' or ';' or ')' or ']' or '}' or '%'
        or '…' or '’' or '”' or '。' or '、' or '，' or '．' or '！' or '？' or '）' or '」' or '』' or '》' or '〉';

    // Returns the width of closing punctuation directly after the character at `index`. It must fit on the same line,
    // because no line may start with it. Returns 0 if even an empty line couldn't hold both.
    static float PunctuationAfter(string text, int index, bool dynamicOnly)
    {
        var next = index + 1;
        if (next == text.Length || !IsClosingPunctuation(text[next]) && text[next] != '[')
            return 0;
        var prev = text[index];
        if (IsSpace(prev) || IsClosingPunctuation(prev))
            return 0;
        // `ParseSymbol` may change the alpha, so restore it after the loop.
        var alpha = mAlpha;
        float width = 0;
        while (next < text.Length)
        {
            if (encoding && ParseSymbol(text, ref next))
                continue;
            if (!IsClosingPunctuation(text[next]))
                break;
            width += AdvanceAt(text, next, prev, dynamicOnly, out _) + finalSpacingX;
            prev = text[next++];
        }
        mAlpha = alpha;
        return width > 0 && !IsTooWide(AdvanceAt(text, index, 0, dynamicOnly, out _) + finalSpacingX + width) ? width : 0;
    }

    // Calculates the size of a text by adding up the widths of its characters.
    struct SizeMeter
    {
        float x, maxX, y;

        public void Add(float width, float punctuation)
        {
            if (!IsTooWide(x + width + punctuation))
            {
                x += width;
                return;
            }
            if (x > maxX)
                maxX = x - finalSpacingX;
            y += finalLineHeight;
            x = width;
        }

        public void NewLine()
        {
            y += finalLineHeight;
            maxX = Math.Max(maxX, x);
            x = 0;
        }

        public readonly Vector2 Size => new(x > maxX ? x - finalSpacingX : maxX, y + finalLineHeight);
    }

    public static Vector2 CalculatePrintedSize(string? text) => CalculatePrintedSizeRaw(text, true);

    public static Vector2 CalculatePrintedSizeRaw(string? text, bool requestText)
    {
        if (requestText && !string.IsNullOrEmpty(text))
            Prepare(text);
        return Measure(text, dynamicOnly: false);
    }

    /// <summary>Measures a text in a dynamic font. Its characters must already have been requested.</summary>
    public static Vector2 CalculatePrintedSizeRawDynamic(string? text) => Measure(text, dynamicOnly: true);

    static Vector2 Measure(string? text, bool dynamicOnly)
    {
        if (string.IsNullOrEmpty(text))
            return Vector2.Zero;
        var meter = new SizeMeter();
        var prev = 0;
        for (var i = 0; i < text.Length; i++)
        {
            var ch = text[i];
            if (ch == '\n')
            {
                meter.NewLine();
                prev = 0;
            }
            if (ch < ' ')
                continue;
            if (encoding && ParseSymbol(text, ref i))
            {
                i--;
                continue;
            }
            var width = AdvanceAt(text, i, prev, dynamicOnly, out var symbol);
            if (width != 0)
            {
                meter.Add(width + finalSpacingX, symbol == null ? PunctuationAfter(text, i, dynamicOnly) : 0);
                prev = ch;
            }
            if (symbol != null)
            {
                i += symbol.length - 1;
                prev = 0;
            }
        }
        return meter.Size;
    }

    // Returns the width of the emoticon or glyph at `index`, without extra spacing. Returns 0 if nothing is drawn
    // there.
    static float AdvanceAt(string text, int index, int prev, bool dynamicOnly, out BitmapSymbol? symbol)
    {
        symbol = useSymbols && !dynamicOnly ? GetSymbol(text, index, text.Length) : null;
        if (symbol != null)
            return symbol.advance * fontScale;
        return dynamicOnly ? GetGlyphWidthDynamic(text[index]) : GetGlyphWidth(text[index], prev);
    }

    /// <summary>Returns the first index from which the rest of the text fits on one line.</summary>
    public static int CalculateOffsetToFit(string? text)
    {
        if (string.IsNullOrEmpty(text) || regionWidth < 1)
            return 0;
        Prepare(text);
        mSizes.Clear();
        var prev = 0;
        for (var i = 0; i < text.Length; i++)
        {
            var width = AdvanceAt(text, i, prev, dynamicOnly: false, out var symbol);
            // Add an entry for every character, even for those without a width, so that list positions equal character
            // indexes.
            mSizes.Add(width == 0 ? 0 : width + finalSpacingX);
            if (width != 0)
                prev = text[i];
            if (symbol == null)
                continue;
            for (var rest = 1; rest < symbol.length; rest++)
                mSizes.Add(0);
            i += symbol.length - 1;
            prev = 0;
        }

        float remaining = regionWidth;
        var first = mSizes.Count;
        while (first > 0 && remaining > 0)
            remaining -= mSizes[--first];
        return remaining < 0 ? first + 1 : first;
    }

    public static string GetEndOfLineThatFits(string text) => text[CalculateOffsetToFit(text)..];
}
