using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Screens;

public sealed class ShowCheckTests : ScreenTest
{
    public ShowCheckTests() => ProgramContent.DefineNames();

    [Theory]
    [InlineData("""<Label text="우편을 모두 받습니다" width="60" height="20" overflow="Clamp" />""", "is cut off")]
    [InlineData("""<Label text="우편을 모두 받습니다" width="90" height="18" overflow="Shrink" />""", "fits only at")]
    [InlineData("""<Label text="{0:#,0} 골드" />""", "has a placeholder in it")]
    [InlineData("""<Label text="HERO_EXP" />""", "is a key, not a text")]
    [InlineData("""<Label text="미리내을 맞이할까요?" />""", "\"미리내을\" has a particle that doesn't fit")]
    [InlineData("""<Sprite spriteName="Nope" />""", "there is no sprite Nope")]
    [InlineData("""<Widget width="40" height="40" /><Button />""", "the button is bound to nothing")]
    [InlineData("""<Widget width="40" height="40" /><Button /><UIButtonHandler />""", "the button is bound to nothing")]
    [InlineData("""<Label text="가장자리" /><Anchor screen="true" right="-30" centerY="0" />""", "lies outside the window")]
    [InlineData("""<Label text="아래" /><Object name="B" at="8 4"><Label text="위에" /></Object>""", "lies over UI Root/Any/A")]
    [InlineData("""<Label text="우편을 모두 받습니다" width="60" height="20" overflow="Ellipsis" />""", null)]
    [InlineData("""<Label text="아래" /><Object name="B" at="0 20"><Label text="위에" /></Object>""", null)]
    [InlineData("""
        <Label text="아래" />
        <Object name="Window"><Sprite spriteName="any" width="200" height="90" /><Object name="B"><Label text="위에" /></Object></Object>
        """, null)]
    public void A_fault_on_show_is_told_with_its_object(string content, string? fault)
    {
        Show($"""<Layout name="Any"><Object name="A">{content}</Object></Layout>""");
        var found = ShowCheck.FindAll();
        if (fault == null)
        {
            Assert.Empty(found);
            return;
        }
        Assert.StartsWith("UI Root/Any/A", Assert.Single(found));
        Assert.Contains(fault, found[0]);
    }
}
