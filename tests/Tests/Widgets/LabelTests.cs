/*
 * Checks how labels measure, wrap, align and draw their text, and how the typewriter and the text
 * list change what a label shows. Each test shows a small layout and then reads sizes, drawn
 * bounds, links or vertices from its components. The expected numbers follow from the letter
 * widths of the test font, apart from one test that loads a real font to make its texture grow.
 */
namespace Larkfield.Tests.Widgets;

public class LabelTests : ScreenTest
{
    // In the test font, Latin letters are half as wide as they are high, and Korean letters are square.
    [Theory]
    [InlineData("""text="gold" fontSize="20" """, "gold", 40, 20)]
    [InlineData("""text="골드\n은" fontSize="20" """, "골드\n은", 40, 46)]
    [InlineData("""text="one two" fontSize="20" width="60" """, "one\ntwo", 60, 46)]
    // Without an `overflow` setting, the text shrinks to fit.
    [InlineData("""text="one two" fontSize="20" width="35" height="20" """, "one two", 35, 20)]
    [InlineData("""text="one two" fontSize="20" width="50" height="20" overflow="Clamp" """, "one t", 50, 20)]
    [InlineData("""text="one two" fontSize="20" width="60" height="20" overflow="Ellipsis" """, "one...", 60, 20)]
    [InlineData("""text="one two" fontSize="20" width="60" height="20" overflow="Resize" """, "one\ntwo", 60, 46)]
    [InlineData("""text="[FF0000]a[-][입찰]" fontSize="20" """, "a[입찰]", 70, 20)]
    [InlineData("""text="[b]a" markup="false" fontSize="20" """, "[b]a", 40, 20)]
    [InlineData("""text="" """, "", 0, 0)]
    public void Texts_take_or_fit_their_room(string settings, string shown, int width, int height)
    {
        // At size 20 a Latin letter is 10 wide and a second line adds 26 to the height, hence 46.
        // "one two" needs 70, so a width of 60 breaks it at the space. Clamp at 50 keeps five
        // letters, and Ellipsis at 60 keeps three letters and three dots. Colour tags take no
        // room, but "[입찰]" is no tag and counts 10 + 40 + 10.
        var template = Template($"<Layout name='T'><Label {settings}/></Layout>");
        // An inactive label must be measured correctly too.
        var hidden = template.Instantiate(UI, active: false).GetComponent<Label>()!;
        Assert.Equal((width, height), (hidden.width, hidden.height));
        Show($"<Layout name='T'><Label {settings}/></Layout>");
        // With markup off, "[b]a" must come out letter for letter, so the shown text is taken from
        // the label directly.
        Assert.Equal(shown, hidden.markup ? Read() : hidden.ShownText);
        var drawn = Get<Label>().drawnBounds;
        // Empty text draws nothing and has no bounds to compare. One unit is allowed for rounding.
        Assert.True(drawn.IsNothing || drawn.Size.X <= width + 1 && drawn.Size.Y <= height + 1, $"{drawn.Size}");
    }

    [Theory]
    [InlineData("Left", "TopLeft", 0, 0)]
    [InlineData("Automatic", "Center", -20, 10)]
    [InlineData("Right", "Center", 10, 10)]
    [InlineData("Automatic", "BottomRight", -40, 20)]
    public void It_stands_where_alignment_and_pivot_say(string alignment, string pivot, float left, float top)
    {
        // The text is 40 by 20 in a label of 100 by 60. With the pivot in the centre the label
        // reaches from -50 to 50, so centred text begins at -20 and right-aligned text at 50 - 40
        // = 10. Automatic alignment follows the pivot: at BottomRight the text ends at 0 and its
        // top is at 20.
        Show($"""<Layout name="T"><Label text="gold" fontSize="20" width="100" height="60" alignment="{alignment}" pivot="{pivot}" /></Layout>""");
        var drawn = Get<Label>().drawnBounds;
        Assert.Equal((left, top), (drawn.Min.X, drawn.Max.Y));
    }

    [Fact]
    public void The_link_under_a_point_is_found()
    {
        Show("""<Layout name="T"><Label text="see [url=USER_5][u]Ann[/u][/url] or [url=ITEM_7]sword[/url]" fontSize="20" pivot="Left" /></Layout>""");
        var label = Get<Label>();
        // Aims at the middle of a letter, counted without tags in "see Ann or sword". Letters 4
        // and 6 belong to Ann, 8 is the o of "or", 13 lies in "sword", and 40 is beyond the end.
        string At(int letter) => label.GetLinkAt(label.Transform.ToWorld(new(letter * 10 + 5, 0, 0)));
        Assert.Equal(("", "USER_5", "USER_5", "", "ITEM_7", ""), (At(1), At(4), At(6), At(8), At(13), At(40)));
    }

    [Fact]
    public void A_typewriter_shows_letter_by_letter_and_can_be_hurried()
    {
        Show("""<Layout name="T"><Label text="gold coins" /><Typewriter charsPerSecond="60" fadeOver="1" /></Layout>""");
        // Counts letters with any opacity, even those still fading in. Each letter has four
        // vertices, and the top byte of the colour is its alpha.
        int Shown() => Get<Label>().vertices.Take(Get<Label>().vertexCount).Count(v => v.Color >> 24 > 0) / 4;
        Step(3);
        Assert.InRange(Shown(), 2, 5);
        Assert.True(Get<Typewriter>().IsTyping);
        Get<Typewriter>().Finish();
        Step();
        // "gold coins" has nine letters, as the space adds no visible vertices.
        Assert.Equal(9, Shown());
        // A new text must start the typing anew, even after Finish was called for the old one.
        Get<Label>().text = "more";
        Step(2);
        Assert.InRange(Shown(), 0, 2);
        Step(10);
        Assert.Equal((4, false), (Shown(), Get<Typewriter>().IsTyping));
    }

    [Fact]
    public void Texts_survive_a_font_that_moves_to_another_texture_while_they_are_built()
    {
        var folder = Path.Combine(AppContext.BaseDirectory,
            "../../../../../build/art/node_modules/@expo-google-fonts/noto-sans-kr/400Regular/NotoSansKR_400Regular.ttf");
        // Fourteen syllables of about 30 by 30 need some 12,600 pixels, but a texture of 64 by 64
        // has 4,096. The font must therefore change its texture while the labels are being built.
        var font = new DynamicFont("Small", File.ReadAllBytes(folder), textureSize: 64, maxTextureSize: 512);
        Font.Default = new Font("Small", font);
        Show("<Layout name='T'>"
            + string.Concat("가나다라마바사아자차카타파하".Select((c, i) =>
                $"<Object name='{c}' at='{i * 40} 0'><Label text='{c}{c}' fontSize='30' /></Object>")) + "</Layout>");
        // Labels built before the move must follow it too: their draw calls need the new texture,
        // and the first label's vertices need the new place of its letter.
        Assert.All(Panel.All.SelectMany(p => p.DrawCalls), c => Assert.Same(font.Texture, c.Texture));
        font.TryGetCharacter('가', 30, FontStyle.Normal, out var info);
        Assert.Equal(info.UvTopLeft, Get<Label>("가").vertices[0].UV);
    }

    [Fact]
    public void A_text_list_keeps_to_its_newest_lines()
    {
        Show("""<Layout name="T"><Label width="100" height="46" fontSize="20" alignment="Left" /><TextList label="." /></Layout>""");
        foreach (var line in new[] { "one", "two", "three four five" })
            Get<TextList>().Add(line);
        // The label holds two lines of ten letters. The last entry wraps into two and fills it, so
        // "one" and "two" are pushed out until the wheel brings them back.
        Assert.Equal("three four\nfive", Read());
        Wheel("", 0.5f);
        Assert.Equal("one\ntwo", Read());
    }

    [Fact]
    public void A_typewriter_takes_a_new_text_at_once()
    {
        Show("""<Layout name="Line"><Label text="처음" /><Typewriter /></Layout>""");
        Step(30);
        var typewriter = Get<Typewriter>();
        Assert.False(typewriter.IsTyping);
        // No frame passes between the new text and the check, so IsTyping must notice the change
        // by itself.
        Get<Label>().text = "다음 말";
        Assert.True(typewriter.IsTyping);
        typewriter.Finish();
        Step();
        Assert.False(typewriter.IsTyping);
    }
}
