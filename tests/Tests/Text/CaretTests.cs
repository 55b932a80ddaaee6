using System.Numerics;

namespace Larkfield.Tests.Text;

[Collection("engine")]
public class CaretTests
{
    readonly List<Vector3> verts = [];
    readonly List<int> indices = [];

    string Points => string.Join(' ', indices.Zip(verts, (i, v) => $"{i}:{v.X},{v.Y}"));

    [Theory]
    [InlineData("", "0:0,-5 1:10,-5")]
    [InlineData("ab", "0:0,-5 1:10,-5 1:10,-5 2:20,-5")]
    [InlineData("[b]a", "0:0,-5 3:0,-5 4:10,-5")]
    [InlineData("a\nb", "0:0,-5 1:10,-5 1:10,-5 2:0,-15 3:10,-15")]
    [InlineData("abcd", "0:0,-5 1:10,-5 1:10,-5 2:20,-5 2:20,-5 3:30,-5 3:30,-5 4:10,-15")]
    public void Points_lie_between_the_characters(string text, string points)
    {
        new FixedFont().Use(30);
        WeftText.PrintApproximateCharacterPositions(text, verts, indices);
        Assert.Equal(points, Points);
    }

    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(6, -3, 1)]
    [InlineData(99, -8, 3)]
    [InlineData(99, -99, 6)]
    [InlineData(-5, -17, 4)]
    public void Finds_the_nearest_index_on_the_nearest_line(float x, float y, int index)
    {
        new FixedFont().Use();
        WeftText.PrintApproximateCharacterPositions("abc\nde", verts, indices);
        Assert.Equal(index, WeftText.GetApproximateCharacterIndex(verts, indices, new(x, y)));
    }

    [Theory]
    [InlineData(1, 0, 0, 3)]
    [InlineData(11, -3, 0, 4)]
    [InlineData(20, -3, 0, 4)]   // A point on the edge counts as inside the glyph.
    [InlineData(15, -15, 0, 6)]
    // The point (25, -15) hits no letter, so the expected index is 0.
    [InlineData(25, -15, 0, 0)]
    [InlineData(15, -15, 10, 6)]
    public void Finds_the_glyph_under_a_point(float x, float y, int shift, int index)
    {
        new FixedFont().Use(20 + 2 * shift);
        WeftText.alignment = WeftText.Alignment.Center;
        WeftText.regionWidth = 20;
        // This is shown on two lines: "ab" and " c".
        WeftText.PrintExactCharacterPositions("[b]ab c", verts, indices);
        Assert.Equal(2 * indices.Count, verts.Count);
        Assert.Equal(index, WeftText.GetExactCharacterIndex(verts, indices, new(x + shift, y)));
    }

    [Theory]
    [InlineData("abc", 1, 1, "9,-10 9,0 11,0 11,-10", "")]
    [InlineData("abc", 3, 0, "-1,-10 -1,0 1,0 1,-10", "0,-10 0,0 30,0 30,-10")]
    [InlineData("abc", 1, 2, "19,-10 19,0 21,0 21,-10", "10,-10 10,0 20,0 20,-10")]
    [InlineData("a\n\nb", 0, 4, "9,-30 9,-20 11,-20 11,-30",
        "0,-10 0,0 10,0 10,-10 0,-20 0,-10 2,-10 2,-20 0,-30 0,-20 10,-20 10,-30")]
    [InlineData("a\n", 1, 2, "-1,-20 -1,-10 1,-10 1,-20", "10,-10 10,0 12,0 12,-10 0,-20 0,-10 2,-10 2,-20")]
    [InlineData("", 0, 0, "-1,-10 -1,0 1,0 1,-10", "")]
    public void Draws_caret_and_selection(string text, int start, int end, string caretQuad, string highlightQuads)
    {
        new FixedFont().Use();
        List<Vector3> caret = [], highlight = [];
        WeftText.PrintCaretAndSelection(text, start, end, caret, highlight);
        Assert.Equal(caretQuad, Show(caret));
        Assert.Equal(highlightQuads, Show(highlight));
        WeftText.PrintCaretAndSelection(text, start, end, null, null);
    }

    [Fact]
    public void Caret_and_selection_move_with_their_aligned_line()
    {
        new FixedFont().Use(60);
        WeftText.alignment = WeftText.Alignment.Center;
        List<Vector3> caret = [], highlight = [];
        WeftText.PrintCaretAndSelection("abcd\nef", 2, 6, caret, highlight);
        Assert.Equal("29,-20 29,-10 31,-10 31,-20", Show(caret));
        Assert.Equal("30,-10 30,0 50,0 50,-10 20,-20 20,-10 30,-10 30,-20", Show(highlight));
    }

    static string Show(List<Vector3> points) => string.Join(' ', points.Select(v => $"{v.X},{v.Y}"));
}
