using System.Numerics;

namespace Larkfield.Engine;

// Finds the positions of characters, for carets, selections and clicks. x starts at 0 and grows to the right. y is 0 at
// the top and negative below.
public static partial class WeftText
{
    // Receives the position of each character in a text. `y` is the upper edge of the line.
    interface ICharacterVisitor
    {
        // Called before each character, including those that aren't drawn, and once for each markup tag.
        void Reach(int index, float x, float y);
        void Draw(int index, float left, float right, float y);
        // Called at the end of a line. `index` is that of the character that ended it, or the text's length.
        void EndLine(int index, float x, float y);
    }

    // Visits all characters, with the same line breaks as when printing. Returns false and stops at a glyph that is
    // wider than a whole line.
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

    /// <summary>Appends the possible caret positions: one at the start of each character and one at the end of each
    /// visible glyph.</summary>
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

    /// <summary>Appends the bounding box of each visible glyph, as its lower left and upper right corner.</summary>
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

    /// <summary>Returns the index of the character whose box contains `pos`, including its edges. If there is none,
    /// returns 0, which is also the index of the first character.</summary>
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

    /// <summary>Returns the character index at which a click at `pos` places the caret. Chooses the closest line first,
    /// then the closest position on that line.</summary>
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

    /// <summary>Appends a quad for the caret before the character at `end`, and quads that highlight the selection from
    /// `start` to `end`.</summary>
    public static void PrintCaretAndSelection(string? text, int start, int end, IList<Vector3>? caret, IList<Vector3>? highlight)
    {
        text = OrSpace(text);
        var quads = new CaretQuads(text.Length, end, Math.Min(start, end), Math.Max(start, end), caret, highlight);
        VisitCharacters(text, ref quads);
    }

    struct CaretQuads(int textLength, int caretIndex, int first, int last, IList<Vector3>? caret, IList<Vector3>? highlight)
        : ICharacterVisitor
    {
        // The list that receives the caret's corners. Null once the caret has been placed.
        IList<Vector3>? caret = caret;
        bool hasCaret, isOpen;   // `isOpen`: whether the highlight on the current line still needs its right edge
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

        // Adds the left edge from bottom to top, and the right edge from top to bottom. This gives the corner order in
        // which quads are drawn.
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
                OpenRun(x, y);   // A selected line without characters still gets a narrow highlight.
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
