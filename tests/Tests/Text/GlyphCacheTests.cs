namespace Larkfield.Tests.Text;

[Collection("engine")]
public class GlyphCacheTests
{
    [Fact]
    public void Labels_of_one_font_size_and_style_share_their_glyphs()
    {
        var font = new FixedFont().Use();
        WeftText.CalculatePrintedSize("ab");
        var (reads, cache) = (font.Reads, WeftText.currentFont);

        WeftText.fontScale = 2;
        WeftText.ApplySettings(true);
        Assert.Same(cache, WeftText.currentFont);
        Assert.Equal(40, WeftText.CalculatePrintedSize("ab").X);

        // With these settings, the glyphs have the same size in pixels as before, so the cache must be reused.
        WeftText.fontSize = 5;
        WeftText.pixelDensity = 0.5f;
        WeftText.ApplySettings(true);
        Assert.Same(cache, WeftText.currentFont);
        Assert.Equal(20, WeftText.CalculatePrintedSize("ab").X);
        Assert.Equal(reads, font.Reads);

        WeftText.fontStyle = FontStyle.Bold;
        WeftText.ApplySettings(true);
        Assert.NotSame(cache, WeftText.currentFont);
    }

    [Fact]
    public void Another_size_leaves_no_glyphs_in_the_selected_cache()
    {
        var font = new FixedFont().Use();
        var (cache, baseline) = (WeftText.currentFont!, WeftText.baseline);
        WeftText.fontSize = 20;
        WeftText.ApplySettings(false);
        Assert.Equal((20, cache, baseline), (WeftText.finalSize, WeftText.currentFont, WeftText.baseline));
        WeftText.CalculatePrintedSize("a");
        Assert.Empty(cache.caches);
    }

    [Fact]
    public void A_rebuilt_texture_is_read_anew()
    {
        var font = new FixedFont().Use();
        new Printed("a");
        font.Texture = 7;
        Assert.Equal(0, new Printed("a").Uvs[0].X);
        WeftText.OnFontChanged(font);
        Assert.Equal(7, new Printed("a").Uvs[0].X);
    }

    [Fact]
    public void A_font_without_the_probed_characters_prints_nothing_and_is_tried_again()
    {
        var font = new FixedFont { Missing = ")A" }.Use();
        Assert.Null(WeftText.currentFont);
        Assert.Equal((0, 0), (WeftText.baseline, WeftText.GetGlyphWidth('a', 0)));
        Assert.Equal("", new Printed("a").Places);
        var reads = font.Reads;
        WeftText.ApplySettings(true);
        Assert.True(font.Reads > reads);
    }

    [Fact]
    public void A_bitmap_font_wins()
    {
        new FixedFont().Use();
        WeftText.bitmapFont = new() { glyphs = { [' '] = new() { advance = 7 } } };
        Assert.Equal(7, WeftText.GetGlyphWidth(' ', 0));
        Assert.Equal(3, WeftText.GetGlyphWidth('\u2009', 0));
        Assert.Equal(3, WeftText.GetGlyph('\u2009', 0)!.advance);
        Assert.Null(WeftText.GetGlyph('a', 0));
        WeftText.bitmapFont = null;
        WeftText.dynamicFont = null;
        Assert.Null(WeftText.GetGlyph('a', 0));
    }
}
