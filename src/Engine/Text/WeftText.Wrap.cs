using System.Numerics;
using System.Text;

namespace Larkfield.Engine;

public static partial class WeftText
{
    const int UnlimitedLines = 1000000;
    const char LastWesternCharacter = '\u2FFF';

    static readonly StringBuilder shared = new(4096);

    // Caches the results of earlier wraps by the hash of their input, so that laying out a label again reuses the same
    // string.
    static readonly string?[] wrapped = new string?[256];

    /// <summary>Wraps a text to fit into `regionWidth` and `regionHeight`. Returns whether all of it fits. With
    /// `keepCharCount`, each line break replaces a space, so that the text keeps its length.</summary>
    public static bool WrapText(string? text, out string finalText, bool keepCharCount, bool wrapLineColors, bool useEllipsis)
        => WrapTextRaw(text, out finalText, keepCharCount, wrapLineColors, useEllipsis, true);

    public static bool WrapTextRaw(string? text, out string finalText, bool keepCharCount, bool wrapLineColors,
        bool useEllipsis, bool requestText)
        => new Wrapper { keepCharCount = keepCharCount, useEllipsis = useEllipsis, repeatColors = wrapLineColors && useSymbols }
            .Run(text, requestText, out finalText, out _);

    public static bool WrapTextRawDynamic(string? text, out string finalText, bool keepCharCount, bool useEllipsis,
        bool requestText)
        => new Wrapper { keepCharCount = keepCharCount, useEllipsis = useEllipsis, dynamicOnly = true }
            .Run(text, requestText, out finalText, out _);

    /// <summary>Wraps and measures a text in one pass. If lines had to be broken, `calcSize.X` is -1, and the caller
    /// must measure `finalText`.</summary>
    public static bool WrapTextRawDynamicAndCalcSize(string? text, ref Vector2 calcSize, out string finalText,
        bool keepCharCount, bool useEllipsis, bool requestText)
    {
        var fits = new Wrapper { keepCharCount = keepCharCount, useEllipsis = useEllipsis, dynamicOnly = true }
            .Run(text, requestText, out finalText, out var size);
        calcSize = size ?? calcSize with { X = -1 };
        return fits;
    }

    public static void EndLine(ref StringBuilder s)
    {
        if (EndsWithSpace(s))
            s[^1] = '\n';
        else
            s.Append('\n');
    }

    public static void ReplaceSpaceWithNewline(ref StringBuilder s)
    {
        if (EndsWithSpace(s))
            s[^1] = '\n';
    }

    static bool EndsWithSpace(StringBuilder s) => s.Length > 1 && IsSpace(s[^1]);

    // Wraps a text in a single pass. Copies it to the shared string builder word by word or line by line.
    struct Wrapper
    {
        public bool keepCharCount, useEllipsis, repeatColors, dynamicOnly;

        string text;
        StringBuilder output;
        // The index of the current character, and that of the first character not yet copied to the output.
        int offset, start;
        int lineCount, maxLineCount;
        int lineStart, lineOutput;   // The index at which the current line starts, in `text` and in `output`.
        float x;
        int prev;
        bool lineIsEmpty, fits, eastern, broken;
        Markup markup;
        SizeMeter meter;

        readonly bool IsLastLine => lineCount == maxLineCount;

        // Wraps a text, and returns whether it fits into the region. `size` is the text's size, or null if a line had
        // to be broken.
        public bool Run(string? input, bool requestText, out string finalText, out Vector2? size)
        {
            finalText = "";
            size = null;
            maxLineCount = CountAllowedLines();
            if (maxLineCount == 0)
                return false;

            text = string.IsNullOrEmpty(input) ? " " : input;
            if (requestText)
                Prepare(text);
            output = shared.Clear();
            lineCount = 1;
            lineIsEmpty = fits = true;
            mColors.Clear();
            if (repeatColors)
                mColors.Add(tint);
            RepeatColors();
            BeginLine(0);

            while (offset < text.Length && Step())
                offset++;

            var reachedEnd = offset >= text.Length;
            finalText = Finish(reachedEnd);
            if (!broken)
                size = meter.Size;
            return fits && (reachedEnd || lineCount <= Math.Min(maxLines, maxLineCount));
        }

        static int CountAllowedLines()
        {
            if (regionWidth < 1 || regionHeight < 1 || finalLineHeight < 1)
                return 0;
            var height = maxLines > 0 ? Math.Min(regionHeight, finalLineHeight * maxLines) : regionHeight;
            var lines = Math.Min(maxLines > 0 ? maxLines : UnlimitedLines, height / finalLineHeight);
            return (int)(lines + 0.01f);
        }

        string Finish(bool reachedEnd)
        {
            if (start == 0 && output.Length == 0 && reachedEnd)
                return text;
            CopyUpTo(offset);
            CloseColor();
            mColors.Clear();

            ref var last = ref wrapped[(uint)text.GetHashCode() % wrapped.Length];
            if (last == null || !output.Equals(last))
                last = output.ToString();
            return last;
        }

        // Places the character or tag at `offset`, and breaks the line if it is full. Returns false if the text must
        // end there, because no line is left.
        bool Step()
        {
            var ch = text[offset];
            eastern |= ch > LastWesternCharacter && !keepsWords;
            if (ch == '\n')
                return PlaceLineFeed();
            if (encoding && SkipTag())
                return true;

            var width = AdvanceAt(text, offset, prev, dynamicOnly, out var symbol);
            // A punctuation mark after this character must fit on the same line, because it must not begin the next
            // one.
            var punctuation = symbol == null && !IsLastLine ? PunctuationAfter(text, offset, dynamicOnly) : 0;
            if (width != 0)
                meter.Add(width + finalSpacingX, punctuation);
            else if (!IsSpace(ch))
                return true;
            width += finalSpacingX;
            x += width;

            if (IsSpace(ch) && !eastern && start < offset)
                PlaceWord(ch);
            if (!IsTooWide(x + punctuation))
                prev = ch;
            else if (lineIsEmpty || eastern || IsLastLine)
            {
                if (IsLastLine && useEllipsis && offset > 1 && PlaceEllipsis() || !CutWord(ch, width))
                    return false;
            }
            else
            {
                MoveWordToNextLine();
                return true;
            }

            if (symbol != null)
            {
                offset += symbol.length - 1;
                prev = 0;
            }
            return true;
        }

        bool PlaceLineFeed()
        {
            if (IsLastLine)
                return false;
            CopyUpTo(offset);
            foreach (var _ in mColors)
                output.Append("[-]");
            output.Append('\n');
            RepeatColors();
            meter.NewLine();
            lineCount++;
            x = 0;
            BeginLine(offset + 1);
            return true;
        }

        bool SkipTag()
        {
            var end = offset;
            if (!markup.Parse(text, ref end, repeatColors ? mColors : null))
                return false;
            if (repeatColors)
                CopyUpTo(end);
            offset = end - 1;
            return true;
        }

        void PlaceWord(char space)
        {
            CopyUpTo(offset);
            if (!IsLastLine || x < regionWidth)
                output.Append(space);
            start = offset + 1;
            lineIsEmpty = false;
            prev = space;
        }

        // Splits a word that is too long for a line, or ends the text if this is the last line.
        bool CutWord(char ch, float width)
        {
            broken = true;
            CopyUpTo(offset);
            var space = IsSpace(ch);
            if (!space && !eastern)
                fits = false;
            CloseColor();
            if (lineCount++ == maxLineCount)
                return false;

            if (space && keepCharCount)
                // Replace the space by the line break, so that the text keeps its length.
                output.Append('\n');
            else
                EndOutputLine();
            RepeatColors();
            x = space ? 0 : width;
            BeginLine(space ? offset + 1 : offset);
            return true;
        }

        void MoveWordToNextLine()
        {
            broken = true;
            EndOutputLine();
            RepeatColors();
            lineCount++;
            x = 0;
            offset = start - 1;   // Go back to the start of the word, to place it on the new line.
            BeginLine(start);
        }

        // Shortens the last line to make room for three dots. Returns false if that isn't possible.
        bool PlaceEllipsis()
        {
            var dots = 3 * (GetGlyphWidth('.', '.') + finalSpacingX);
            if (dots >= regionWidth)
                return false;
            var end = FindEndWithin(regionWidth - dots);
            if (end == 0)
                return false;

            broken = true;
            output.Length = lineOutput;
            output.Append(text, lineStart, end - lineStart);
            output.Append("...");
            offset = start = end;
            lineCount++;
            return true;
        }

        // Returns the end of the last glyph that fits within `room` on the current line, including tags directly after
        // it.
        readonly int FindEndWithin(float room)
        {
            float width = 0;
            var previous = 0;
            var end = lineStart;
            for (var i = lineStart; i < offset;)
            {
                var tagStart = i;
                if (encoding && ParseSymbol(text, ref i))
                {
                    end = end == tagStart ? i : end;
                    continue;
                }
                var advance = AdvanceAt(text, i, previous, dynamicOnly, out var symbol);
                if (advance != 0)
                    width += advance + finalSpacingX;
                if (width > room)
                    break;
                previous = symbol == null ? text[i] : 0;
                i += symbol?.length ?? 1;
                if (!IsSpace(previous))
                    end = i;
            }
            return end;
        }

        void BeginLine(int index)
        {
            lineIsEmpty = true;
            prev = 0;
            lineStart = start = index;
            lineOutput = output.Length;
        }

        void EndOutputLine()
        {
            if (keepCharCount)
                ReplaceSpaceWithNewline(ref output);
            else
                EndLine(ref output);
        }

        void CopyUpTo(int end)
        {
            if (start >= end)
                return;
            output.Append(text, start, end - start);
            start = end;
        }

        readonly void CloseColor()
        {
            if (mColors.Count > 0)
                output.Append("[-]");
        }

        readonly void RepeatColors()
        {
            foreach (var color in mColors)
                output.Append('[').Append(EncodeColor(color)).Append(']');
        }
    }
}
