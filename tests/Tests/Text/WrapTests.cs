using System.Numerics;

namespace Larkfield.Tests.Text;

[Collection("engine")]
public class WrapTests
{
    // Each character is 10 wide, so five fit into a width of 50.
    [Theory]
    [InlineData("ab cd", 50, 0, "ab cd", true)]
    [InlineData("ab cd", 40, 0, "ab\ncd", true)]
    [InlineData("ab cd ef", 50, 0, "ab cd\nef", true)]
    [InlineData("", 50, 0, " ", true)]
    // Words in Latin letters are never split, so "abcdefg" stays wider than the line.
    [InlineData("abcdefg hi", 50, 0, "abcdefg hi", false)]
    [InlineData("가나다라마바사", 50, 0, "가나다라마바사", true)]
    [InlineData("가나다라 마바사", 50, 0, "가나다라\n마바사", true)]
    // The first word exactly fills the line, so the space after it becomes the line break.
    [InlineData("가나다라마 바사", 50, 0, "가나다라마\n바사", true)]
    // The first line is full in the middle of the Korean word. There is no space that could become a line break, so the
    // text stays the same.
    [InlineData("Lv3 가나다라", 50, 0, "Lv3 가나다라", true)]
    [InlineData("[b]가나다[/b] 라마", 50, 0, "[b]가나다[/b] 라마", true)]
    [InlineData("a\nb\nc", 50, 2, "a\nb", true)]
    [InlineData("aa bb cc dd", 20, 2, "aa\nbb", false)]
    [InlineData("[입찰]", 50, 0, "[입찰]", true)]
    public void Wraps_without_changing_the_number_of_characters(string text, int width, int lines, string expected, bool fits)
    {
        new FixedFont().Use(width, lines);
        Assert.Equal(fits, WeftText.WrapText(text, out var wrapped, true, false, false));
        Assert.Equal(expected, wrapped);
        var size = Vector2.Zero;
        Assert.Equal(fits, WeftText.WrapTextRawDynamicAndCalcSize(text, ref size, out wrapped, true, false, true));
        Assert.Equal(expected, wrapped);
        if (size.X >= 0)
            Assert.Equal(WeftText.CalculatePrintedSize(wrapped), size);
    }

    [Theory]
    [InlineData("가나다라마바사", "가나다라마\n바사", true)]
    [InlineData("가나다라 마바사", "가나다라\n마바사", true)]
    [InlineData("가나다라마 바사", "가나다라마\n바사", true)]
    [InlineData("abcdefg hi", "abcde\nfg hi", false)]
    public void May_add_line_feeds_where_there_is_no_space(string text, string expected, bool fits)
    {
        new FixedFont().Use(50);
        Assert.Equal(fits, WeftText.WrapText(text, out var wrapped, false, false, false));
        Assert.Equal(expected, wrapped);
    }

    [Theory]
    [InlineData("가나다라마. 바", "가나다라\n마. 바")]
    [InlineData("가나다라마, 바", "가나다라\n마, 바")]
    [InlineData("가나다라.)바", "가나다\n라.)바")]
    [InlineData("가나다 라.", "가나다\n라.")]
    [InlineData("가나다라[b]마[/b]!", "가나다라[b]\n마[/b]!")]
    [InlineData("가나다라.마", "가나다라.\n마")]
    [InlineData("가나.......", "가나...\n....")]   // There are too many dots for a single line.
    public void Closing_punctuation_stays_with_the_character_before_it(string text, string expected)
    {
        new FixedFont().Use(50);
        Assert.True(WeftText.WrapText(text, out var withFeeds, false, false, false));
        Assert.Equal(expected, withFeeds);

        // Labels wrap a text without adding line breaks to it. It must look the same as the text with line breaks.
        WeftText.WrapTextRawDynamic(text, out var kept, true, false, true);
        Assert.Equal(new Printed(expected).Places, new Printed(kept).Places);
        Assert.Equal(WeftText.CalculatePrintedSize(expected), WeftText.CalculatePrintedSize(kept));
        Assert.Equal(Boxes(expected), Boxes(kept));

        static List<Vector3> Boxes(string text)
        {
            var boxes = new List<Vector3>();
            WeftText.PrintExactCharacterPositions(text, boxes, []);
            return boxes;
        }
    }

    [Theory]
    [InlineData("가나다라마바사", 1, "가나...")]
    [InlineData("가나다라마", 1, "가나다라마")]
    [InlineData("가 다라마바사", 1, "가...")]
    [InlineData("가 [b]다라마바사", 1, "가...")]
    [InlineData("가나[FF0000]다라[-]마바사", 1, "가나[FF0000]...")]
    [InlineData("[FF0000]가나[-]다라마바사", 1, "[FF0000]가나[-]...")]
    [InlineData("가나다라마바사아자차카타", 2, "가나다라마바사...")]
    [InlineData("ab cd ef ghi", 2, "ab cd\nef...")]
    [InlineData("ab\ncdefghi", 2, "ab\ncd...")]
    public void Ends_the_last_line_with_dots(string text, int lines, string expected)
    {
        new FixedFont().Use(50, lines);
        WeftText.WrapText(text, out var wrapped, true, false, true);
        Assert.Equal(expected, wrapped);
        var places = new Printed(wrapped).Places;
        Assert.DoesNotContain($",{-10 * lines}", places);   // The "..." must be on the last line, not below it.
    }

    [Fact]
    public void Spacing_counts_when_room_is_made_for_dots()
    {
        new FixedFont().Use(60, 1);
        WeftText.spacingX = 2;
        WeftText.ApplySettings(false);
        WeftText.WrapText("가나다라마바사", out var wrapped, true, false, true);
        Assert.Equal("가나...", wrapped);
    }

    [Fact]
    public void Cuts_without_dots_when_three_of_them_are_too_wide()
    {
        new FixedFont().Use(30, 1);
        Assert.False(WeftText.WrapText("가나다라", out var wrapped, true, false, true));
        Assert.Equal("가나다", wrapped);
    }

    [Fact]
    public void The_region_limits_the_lines()
    {
        new FixedFont().Use(50);
        WeftText.regionHeight = 30;
        // With this font scale, the region has room for only 2.995 lines. They must count as three.
        WeftText.fontScale = 1.0015f;
        WeftText.ApplySettings(false);
        Assert.False(WeftText.WrapText("a\nb\nc\nd", out var wrapped, true, false, false));
        Assert.Equal("a\nb\nc", wrapped);

        WeftText.regionWidth = 0;
        Assert.False(WeftText.WrapText("a", out wrapped, true, false, false));
        Assert.Equal("", wrapped);
    }

    [Fact]
    public void Colours_are_closed_and_opened_again_around_a_break()
    {
        new FixedFont().Use(50);
        WeftText.symbolStyle = WeftText.SymbolStyle.Normal;
        WeftText.ApplySettings(false);
        WeftText.WrapText("가[FF0000]나다라마바[-]사", out var wrapped, false, true, false);
        Assert.Equal("[FFFFFF]가[FF0000]나다라마[-]\n[FFFFFF][FF0000]바[-]사[-]", wrapped);
        WeftText.WrapText("[FF0000]가\n나", out wrapped, false, true, false);
        Assert.Equal("[FFFFFF][FF0000]가[-][-]\n[FFFFFF][FF0000]나[-]", wrapped);
    }

    [Fact]
    public void Measures_while_wrapping_until_a_line_is_broken()
    {
        new FixedFont().Use(50);
        const string text = "[b]가나[/b]다";
        var size = Vector2.Zero;
        WeftText.WrapTextRawDynamicAndCalcSize(text, ref size, out var wrapped, true, false, true);
        Assert.Same(text, wrapped);
        Assert.Equal(new(30, 10), size);
        WeftText.WrapTextRawDynamicAndCalcSize("가나다라마바", ref size, out wrapped, true, false, true);
        Assert.True(size.X < 0);
        Assert.Equal(new(50, 20), WeftText.CalculatePrintedSizeRawDynamic(wrapped));

        WeftText.maxLines = 2;
        WeftText.WrapTextRawDynamicAndCalcSize("가나\n다\n라마바", ref size, out wrapped, true, false, true);
        Assert.Equal(new(20, 20), size);   // The third line isn't shown, so it must not add to the size.
    }

    [Theory]
    [InlineData("가나다", 1000, 30, 10)]
    [InlineData("가나다\n라", 1000, 30, 20)]
    [InlineData("가나[FF0000]다라[-]마바", 50, 50, 20)]
    [InlineData("a\u0001\u200Bb", 1000, 20, 10)]
    [InlineData("", 1000, 0, 0)]
    public void Measures_a_printed_text(string text, int region, float width, float height)
    {
        new FixedFont().Use(region);
        Assert.Equal(new(width, height), WeftText.CalculatePrintedSize(text));
        Assert.Equal(new(width, height), WeftText.CalculatePrintedSizeRawDynamic(text));
    }

    [Theory]
    [InlineData("가나다", 0)]
    [InlineData("가나다라마바사아자차", 5)]
    [InlineData("가나다라마바😀사아자차", 5)]   // The font doesn't have the emoji, so it takes up no space in the line.
    public void Finds_the_end_of_a_text_that_fits_on_one_line(string text, int expected)
    {
        new FixedFont { Missing = "😀" }.Use(50);
        Assert.Equal(expected, WeftText.CalculateOffsetToFit(text));
        Assert.Equal(text[expected..], WeftText.GetEndOfLineThatFits(text));
    }

    [Fact]
    public void A_text_laid_out_again_is_the_same_string()
    {
        new FixedFont().Use(50);
        WeftText.WrapText("가나다라 마바사", out var first, true, false, false);
        WeftText.WrapText("가나다라 마바사", out var second, true, false, false);
        Assert.Same(first, second);
    }

    // Lines must break at the same places whether a text is wrapped before printing or not.
    [Theory]
    [InlineData(50)]
    [InlineData(51)]
    [InlineData(52)]
    [InlineData(53)]
    public void Printing_breaks_lines_where_wrapping_counted_on_it(int width)
    {
        new FixedFont { Widths = { ['가'] = 21, ['나'] = 17 } }.Use(width);
        WeftText.fontScale = 0.5f;
        WeftText.ApplySettings(false);
        const string text = "가나가가나나가나가가가나나나가나가나나가가";
        WeftText.WrapText(text, out var withFeeds, false, false, false);
        Assert.Equal(new Printed(withFeeds).Places, new Printed(text).Places);
        Assert.Equal(withFeeds.Count(c => c == '\n') + 1, WeftText.CalculatePrintedSize(text).Y / WeftText.finalLineHeight);
    }
}
