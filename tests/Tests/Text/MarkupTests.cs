using System.Numerics;

namespace Larkfield.Tests.Text;

[Collection("engine")]
public class MarkupTests
{
    static readonly Vector4 Base = new(1, 1, 1, 0.5f);

    [Theory]
    [InlineData("[FF0000]a[-]", "a")]
    [InlineData("[ff000080]a[-] [80]b", "a b")]
    [InlineData("[b][I][u][S][c]a[/B][/i][/U][/s][/C]", "a")]
    [InlineData("x[sup]2[/sup] H[SUB]2[/SUB]O", "x2 H2O")]
    [InlineData("[url=http://a.b/c]여기[/url]를", "여기를")]
    [InlineData("가[url=없는 끝", "가")]
    [InlineData("[입찰] [G00000] [Sub] [] [12345] [x]", "[입찰] [G00000] [Sub] [] [12345] [x]")]
    [InlineData("끝[b", "끝[b")]
    [InlineData("[url=", "[url=")]
    [InlineData(null, null)]
    public void Strips_tags_and_keeps_other_brackets(string? text, string? expected)
        => Assert.Equal(expected, WeftText.StripSymbols(text));

    [Fact]
    public void Colours_are_stacked_and_the_first_one_stays()
    {
        var colors = new List<Vector4> { Base };
        Parse("[FF0000]", colors);
        Assert.Equal(new(1, 0, 0, 0.5f), colors[^1]);
        Parse("[00FF0080]", colors);
        Assert.Equal(new(0, 1, 0, 128 / 255f), colors[^1]);
        for (var i = 0; i < 3; i++)
            Parse("[-]", colors);
        Assert.Equal([Base], colors);

        Parse("[00FF0080]", colors, premultiply: true);
        Assert.Equal(new Vector4(0, 1, 0, 128 / 255f) * (128 / 255f), colors[^1]);
    }

    [Fact]
    public void Tags_set_and_clear_switches()
    {
        int index = 0, sub = 0;
        bool bold = false, italic = false, underline = false, strike = false, ignoreColor = false;
        bool Next(string text)
            => WeftText.ParseSymbol(text, ref index, null, false, ref sub, ref bold, ref italic, ref underline, ref strike,
                ref ignoreColor);

        const string on = "[b][i][u][s][c][sup]";
        while (Next(on)) { }
        Assert.Equal((on.Length, true, true, true, true, true, 2), (index, bold, italic, underline, strike, ignoreColor, sub));
        index = 0;
        while (Next("[/b][/i][/u][/s][/c][/sup]")) { }
        Assert.Equal((false, false, false, false, false, 0), (bold, italic, underline, strike, ignoreColor, sub));
    }

    static void Parse(string tag, List<Vector4> colors, bool premultiply = false)
    {
        int index = 0, sub = 0;
        bool off = false;
        Assert.True(WeftText.ParseSymbol(tag, ref index, colors, premultiply, ref sub, ref off, ref off, ref off,
            ref off, ref off));
        Assert.Equal(tag.Length, index);
    }

    [Fact]
    public void Encodes_colours()
    {
        var color = new Vector4(1, 0.5f, 2, -1);
        Assert.Equal("FF80FF", WeftText.EncodeColor(color));
        Assert.Equal("FF80FF00", WeftText.EncodeColor32(color));
        Assert.Equal("[c][FF80FF]가[-][/c]", WeftText.EncodeColor("가", color));
        Assert.Equal(new(1, 128 / 255f, 10 / 255f, 1), WeftText.ParseColor("#ff800a", 1));
    }

    [Theory]
    [InlineData("보기: http://a.com/x/y 끝", "보기: [url=http://a.com/x/y][u]a.com[/u][/url] 끝")]
    [InlineData("https://a.com/x http://b.com 끝",
        "[url=https://a.com/x][u]a.com[/u][/url] [url=http://b.com][u]b.com[/u][/url] 끝")]
    [InlineData("http://a.com", "http://a.com")]
    [InlineData("http:// http:///x", "http:// http:///x")]
    [InlineData("[FF0000]http://a.com/x[-] 끝", "[FF0000][url=http://a.com/x][u]a.com[/u][/url][-] 끝")]
    [InlineData("http://a.com/x\n다음 줄", "[url=http://a.com/x][u]a.com[/u][/url]\n다음 줄")]
    [InlineData("[url=http://a.com/x]여기[/url] ", "[url=http://a.com/x]여기[/url] ")]
    public void Turns_addresses_into_links(string text, string expected)
    {
        WeftText.ReplaceLinks(ref text);
        Assert.Equal(expected, text);
    }

    [Fact]
    public void Links_a_keyword_as_it_is_written()
    {
        var text = "The Lantern and the lantern";
        var index = 0;
        Assert.True(WeftText.InsertHyperlink(ref text, ref index, "LANTERN", "item:1"));
        Assert.Equal("The [url=item:1][u]Lantern[/u][/url] and the lantern", text);
        Assert.Equal(" and", text.Substring(index, 4));
        Assert.False(WeftText.InsertHyperlink(ref text, ref index, "moon", "item:2"));
    }
}
