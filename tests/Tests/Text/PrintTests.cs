using System.Numerics;

namespace Larkfield.Tests.Text;

[Collection("engine")]
public class PrintTests
{
    [Theory]
    [InlineData("ab\nc", WeftText.Alignment.Left, "0,0 10,0 0,-10")]
    [InlineData("ab\nc", WeftText.Alignment.Center, "15,0 25,0 20,-10")]
    [InlineData("ab\nc", WeftText.Alignment.Right, "30,0 40,0 40,-10")]
    [InlineData("abcd\nc", WeftText.Alignment.Justified, "0,0 13,0 27,0 40,0 0,-10")]   // Short lines aren't justified.
    [InlineData("abcdef", WeftText.Alignment.Right, "0,0 10,0 20,0 30,0 40,0 40,-10")]
    [InlineData("a\u0001 [b[/b] c", WeftText.Alignment.Left, "0,0 20,0 30,0 0,-10")]
    [InlineData("", WeftText.Alignment.Center, "")]
    [InlineData(null, WeftText.Alignment.Center, "")]
    public void Places_glyphs_line_by_line(string? text, WeftText.Alignment alignment, string places)
    {
        new FixedFont().Use(50);
        WeftText.alignment = alignment;
        Assert.Equal(places, new Printed(text).Places);
        var shifted = new Printed(text, -25, 5);
        foreach (ref var vertex in shifted.Verts.buf.AsSpan(0, shifted.Verts.size))
            vertex += new Vector3(25, -5, 0);
        Assert.Equal(places, shifted.Places);   // Moving the pivot must only move the text as a whole.
    }

    [Theory]
    [InlineData(10, 5)]
    [InlineData(9, 6)]   // In the exact centre, the letter would begin at 5.5, which isn't a whole pixel.
    public void Centres_on_whole_pixels(int glyphWidth, float left)
    {
        new FixedFont { Widths = { ['a'] = glyphWidth } }.Use(20);
        WeftText.alignment = WeftText.Alignment.Center;
        Assert.Equal(left, new Printed("a").Verts[0].X);
    }

    [Fact]
    public void A_glyph_has_four_corners_and_a_bold_one_four_times_as_many()
    {
        new FixedFont { Texture = 3 }.Use();
        var printed = new Printed("a[b]b[/b][i]c");
        Assert.Equal((24, 24, 24), (printed.Verts.Count, printed.Uvs.Count, printed.Cols.Count));
        Assert.Equal([new(0, 0, 0), new(0, -10, 0), new(10, -10, 0), new(10, 0, 0)], printed.Verts.Take(4));
        Assert.Equal(new Vector2(3, 0), printed.Uvs[0]);
        Assert.Equal(new Vector2(4, 1), printed.Uvs[2]);
        Assert.Equal("9.75,0 10.25,0 10,-0.25 10,0.25", string.Join(' ', printed.Places.Split(' ')[1..5]));
        Assert.Equal([21, 19, 29, 31], printed.Verts.Skip(20).Select(v => v.X));   // Italic glyphs lean to the right.
    }

    [Theory]
    [InlineData("a", 1, 1, 1, 0.5f)]
    [InlineData("[FF0000]a", 1, 0, 0, 0.5f)]
    [InlineData("[FF0000]b[-]a", 1, 1, 1, 0.5f)]
    [InlineData("[00FF0080]a", 0, 1, 0, 64 / 255f)]
    [InlineData("[80]a", 1, 1, 1, 64 / 255f)]
    [InlineData("[c][0000FF]a", 0, 0, 1, 0.5f)]
    public void Colours_follow_the_tags(string text, float red, float green, float blue, float alpha)
    {
        new FixedFont().Use();
        WeftText.tint = new(1, 1, 1, 0.5f);
        var printed = new Printed(text);
        var color = printed.Cols[printed.Cols.Count - 1];
        Assert.True(Vector4.Distance(new(red, green, blue, alpha), color) < 0.001f, $"{color}");
    }

    [Fact]
    public void A_gradient_runs_over_the_height_of_a_line()
    {
        new FixedFont().Use();
        WeftText.gradient = true;
        WeftText.gradientTop = new(1, 0, 0, 1);
        WeftText.gradientBottom = new(0, 0, 1, 1);
        var cols = new Printed("a").Cols;
        Assert.Equal([WeftText.gradientTop, WeftText.gradientBottom, WeftText.gradientBottom, WeftText.gradientTop], cols);
    }

    [Fact]
    public void Small_print_is_lowered_or_raised()
    {
        new FixedFont().Use();
        var verts = new Printed("[sub]a[/sub][sup]b[/sup]c").Verts;
        Assert.Equal([new(0, -4, 0), new(0, -11.5f, 0), new(7.5f, -11.5f, 0), new(7.5f, -4, 0)], verts.Take(4));
        // The next glyph begins at the whole pixel 8, although this one ends at 7.5.
        Assert.Equal(new Vector3(8, 0.5f, 0), verts[4]);
        Assert.Equal(new Vector3(16, 0, 0), verts[8]);
    }

    [Fact]
    public void Lines_run_under_spaces_too()
    {
        new FixedFont().Use();
        var underlined = new Printed("[u]a b");
        Assert.Equal("0,0 0,0 10,0 20,0 20,0", underlined.Places);
        Assert.Equal(0.5f, underlined.Uvs[5].X);
    }

    [Fact]
    public void Stops_at_a_glyph_that_fits_on_no_line()
    {
        new FixedFont { Widths = { ['W'] = 60 } }.Use(50);
        Assert.Equal("0,0", new Printed("[FF0000]a\nWb").Places);
        // The unclosed colour tag of the previous text must not affect this one.
        Assert.Equal(Vector4.One, new Printed("a").Cols[0]);
    }

    [Fact]
    public void Other_lists_get_the_same()
    {
        new FixedFont().Use(50);
        var printed = new Printed("a[b]b[/b]\n[FF0000]c");
        var (verts, uvs, cols) = (new List<Vector3>(), new List<Vector2>(), new List<Vector4>());
        WeftText.PrintOrg(0, 0, "a[b]b[/b]\n[FF0000]c", verts, uvs, cols);
        Assert.Equal(printed.Verts, verts);
        Assert.Equal(printed.Uvs, uvs);
        Assert.Equal(printed.Cols, cols);
        WeftText.PrintOrg(0, 0, "a", verts, null, null);
        Assert.Equal(printed.Verts.Count + 4, verts.Count);
    }

    static BitmapFont Pictures() => new()
    {
        texWidth = 100,
        texHeight = 50,
        glyphs =
        {
            ['a'] = new() { x = 10, y = 5, width = 8, height = 9, offsetX = 1, offsetY = 2, advance = 10, channel = 4 },
            ['b'] = new() { width = 8, height = 10, advance = 10, kerning = new() { ['a'] = -3 } },
            [' '] = new() { advance = 6 },
        },
        symbols =
        {
            new() { sequence = ":)", width = 12, height = 12, advance = 14, offsetY = 1, uvRect = new(0, 0, 0.5f, 1) },
            new() { sequence = ":))", width = 20, height = 12, advance = 22 },
        },
    };

    [Fact]
    public void Bitmap_fonts_bring_kerning_thin_spaces_and_emoticons()
    {
        new FixedFont().Use();
        WeftText.bitmapFont = Pictures();
        WeftText.symbolStyle = WeftText.SymbolStyle.Normal;
        WeftText.tint = new(1, 0, 0, 0.5f);
        WeftText.ApplySettings(true);
        var printed = new Printed("ab\u2009:)a:))");
        Assert.Equal([1, 7, 20, 35, 44], Enumerable.Range(0, 5).Select(i => printed.Verts[4 * i].X));
        Assert.Equal([new(1, -11, 0), new(1, -2, 0), new(9, -2, 0), new(9, -11, 0)], printed.Verts.Take(4));
        Assert.Equal([new(0.1f, 0.72f), new(0.1f, 0.9f), new(0.18f, 0.9f), new(0.18f, 0.72f)], printed.Uvs.Take(4));
        // Red isn't the text's colour. It tells the shader which channel of the texture contains the glyph.
        Assert.Equal(new Vector4(1, 0, 0, 0.245f), printed.Cols[0]);
        Assert.Equal([new(20, -13, 0), new(20, -1, 0), new(32, -1, 0), new(32, -13, 0)], printed.Verts.Skip(8).Take(4));
        Assert.Equal(new Vector4(1, 1, 1, 0.5f), printed.Cols[8]);
        Assert.Equal(new(66, 10), WeftText.CalculatePrintedSize("ab\u2009:)a:))"));
    }
}
