using System.Numerics;

namespace Larkfield.Engine;

// The inverse of printing: where the characters of a text lie. x grows to the right from 0, y is 0 at the top and negative below.
public static partial class WeftText
{
    // Hears where a text's characters lie. `y` is the upper edge of the line.
    interface ICharacterVisitor
    {
        // Called before each character, also for those that aren't drawn and for whole tags.
        void Reach(int index, float x, float y);
        void Draw(int index, float left, float right, float y);
        // Called at the end of a line. `index` is the character that ended it, or the text's length.
        void EndLine(int index, float x, float y);
    }

    // Breaks lines where the printer does. False when a glyph is too wide for any line: the rest isn't visited.
    static bool VisitCharacters<T>(string text, ref T visitor) where T : ICharacterVisitor
    {
        Prepare(text);
        float x = 0, y = 0;
        var prev = 0;
        for (var i = 0; i < text.Length; i++)
        {
            visitor.Reach(i, x, y);
            var ch = text[i];
            if (ch < ' ')
            {
                prev = 0;
                if (ch != '\n')
                    continue;
                visitor.EndLine(i, x, y);
                x = 0;
                y -= finalLineHeight;
                continue;
            }
            if (encoding && ParseSymbol(text, ref i))
            {
                i--;
                continue;
            }
            var width = AdvanceAt(text, i, prev, dynamicOnly: false, out var symbol);
            if (width == 0)
                continue;
            var punctuation = symbol == null ? PunctuationAfter(text, i, dynamicOnly: false) : 0;
            if (IsTooWide(x + width + finalSpacingX + punctuation))
            {
                if (x == 0)
                    return false;
                visitor.EndLine(i, x, y);
                x = 0;
                y -= finalLineHeight;
            }
            visitor.Draw(i, x, x + width, y);
            x += width + finalSpacingX;
            prev = symbol == null ? ch : 0;
            i += (symbol?.length ?? 1) - 1;
        }
        visitor.EndLine(text.Length, x, y);
        return true;
    }

    static string OrSpace(string? text) => string.IsNullOrEmpty(text) ? " " : text;

    /// <summary>Appends the points between characters: one where each begins, and one where each drawn glyph ends.</summary>
    public static void PrintApproximateCharacterPositions(string? text, IList<Vector3> verts, IList<int> indices)
    {
        var points = new CharacterPoints(verts, indices);
        VisitCharacters(OrSpace(text), ref points);
    }

    struct CharacterPoints(IList<Vector3> verts, IList<int> indices) : ICharacterVisitor
    {
        int lineStart = verts.Count;

        public readonly void Reach(int index, float x, float y) => Add(index, x, y);

        public readonly void Draw(int index, float left, float right, float y) => Add(index + 1, right + finalSpacingX, y);

        readonly void Add(int index, float x, float y)
        {
            verts.Add(new(x, y - fontSize * fontScale * 0.5f, 0));
            indices.Add(index);
        }

        public void EndLine(int index, float x, float y)
        {
            Align(verts, lineStart, x - finalSpacingX, 1);
            lineStart = verts.Count;
        }
    }

    /// <summary>Appends the box of each drawn glyph as its lower left and upper right corner.</summary>
    public static void PrintExactCharacterPositions(string? text, IList<Vector3> verts, IList<int> indices)
    {
        var boxes = new CharacterBoxes(verts, indices);
        VisitCharacters(OrSpace(text), ref boxes);
    }

    struct CharacterBoxes(IList<Vector3> verts, IList<int> indices) : ICharacterVisitor
    {
        int lineStart = verts.Count;

        public readonly void Reach(int index, float x, float y) { }

        public readonly void Draw(int index, float left, float right, float y)
        {
            indices.Add(index);
            verts.Add(new(left, y - fontSize * fontScale, 0));
            verts.Add(new(right + finalSpacingX, y, 0));
        }

        public void EndLine(int index, float x, float y)
        {
            Align(verts, lineStart, x - finalSpacingX, 2);
            lineStart = verts.Count;
        }
    }

    /// <summary>The character whose box holds `pos`, edges included; 0 when there is none.</summary>
    public static int GetExactCharacterIndex(IList<Vector3> verts, IList<int> indices, Vector2 pos)
    {
        for (var i = 0; i < indices.Count; i++)
        {
            Vector3 min = verts[2 * i], max = verts[2 * i + 1];
            if (pos.X >= min.X && pos.X <= max.X && pos.Y >= min.Y && pos.Y <= max.Y)
                return indices[i];
        }
        return 0;
    }

    /// <summary>The index at the nearest point: first the nearest line, then the nearest on it.</summary>
    public static int GetApproximateCharacterIndex(IList<Vector3> verts, IList<int> indices, Vector2 pos)
    {
        var best = (down: float.MaxValue, across: float.MaxValue);
        var index = 0;
        for (var i = 0; i < verts.Count; i++)
        {
            var distance = (down: Math.Abs(pos.Y - verts[i].Y), across: Math.Abs(pos.X - verts[i].X));
            if (distance.CompareTo(best) >= 0)
                continue;
            best = distance;
            index = indices[i];
        }
        return index;
    }

    /// <summary>Appends the quad of a caret before the character at `end`, and those that highlight what lies between
    /// `start` and `end`.</summary>
    public static void PrintCaretAndSelection(string? text, int start, int end, IList<Vector3>? caret, IList<Vector3>? highlight)
    {
        text = OrSpace(text);
        var quads = new CaretQuads(text.Length, end, Math.Min(start, end), Math.Max(start, end), caret, highlight);
        VisitCharacters(text, ref quads);
    }

    struct CaretQuads(int textLength, int caretIndex, int first, int last, IList<Vector3>? caret, IList<Vector3>? highlight)
        : ICharacterVisitor
    {
        IList<Vector3>? caret = caret;   // absent once the caret's line is finished
        bool hasCaret, isOpen;           // isOpen: the left edge of a highlight waits for its right one
        float runEnd;
        int caretStart = caret?.Count ?? 0, lineStart = highlight?.Count ?? 0;

        public void Reach(int index, float x, float y)
        {
            if (!hasCaret && index >= caretIndex)
                PlaceCaret(x, y);
        }

        void PlaceCaret(float x, float y)
        {
            hasCaret = true;
            if (caret == null)
                return;
            AddEdge(caret, x - 1, y, true);
            AddEdge(caret, x + 1, y, false);
        }

        public void Draw(int index, float left, float right, float y)
        {
            var isSelected = index >= first && index < last;
            if (isOpen && !isSelected)
                CloseRun(y);
            else if (!isOpen && isSelected)
                OpenRun(left, y);
            runEnd = right;
        }

        void OpenRun(float x, float y)
        {
            isOpen = true;
            if (highlight != null)
                AddEdge(highlight, x, y, true);
        }

        void CloseRun(float y)
        {
            isOpen = false;
            if (highlight != null)
                AddEdge(highlight, runEnd, y, false);
        }

        // A quad's left edge goes up, its right one down: the corners stand in the order they are drawn.
        static void AddEdge(IList<Vector3> quads, float x, float y, bool isLeft)
        {
            var height = fontSize * fontScale;
            quads.Add(new(x, isLeft ? y - height : y, 0));
            quads.Add(new(x, isLeft ? y : y - height, 0));
        }

        public void EndLine(int index, float x, float y)
        {
            var isEnd = index == textLength;
            if (isEnd && !hasCaret)
                PlaceCaret(x, y);
            if (hasCaret && caret != null)
            {
                Align(caret, caretStart, x - finalSpacingX, 4);
                caret = null;
            }

            if (!isOpen && (isEnd ? first < index && last == index : first <= index && last > index))
            {
                OpenRun(x, y);   // an empty line, which would show nothing
                runEnd = x + 2;
            }
            if (isOpen)
                CloseRun(y);
            if (highlight != null)
            {
                Align(highlight, lineStart, x - finalSpacingX, 4);
                lineStart = highlight.Count;
            }
        }
    }
}
