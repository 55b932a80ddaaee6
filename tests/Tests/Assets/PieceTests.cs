using System.Numerics;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Assets;

/// <summary>Tests the shared layout components with simulated user input.</summary>
public sealed class PieceTests : ScreenTest
{
    string Picture(string path) => Get<Sprite>(path).spriteName;

    [Fact]
    public void A_button_shows_its_state_and_keeps_the_picture_it_was_given()
    {
        Show("""<Layout name="Ask"><Object name="Ok" use="Button" /></Layout>""");
        var clicks = 0;
        Get<Button>("Ok").onClick.Add(() => clicks++);
        Press(Place("Ok"));
        Assert.Equal("ButtonGoldPressed", Picture("Ok"));
        Release(Place("Ok"));
        Assert.Equal(("ButtonGoldOver", 1), (Picture("Ok"), clicks));
        Get<Sprite>("Ok").spriteName = "ButtonBlue";
        Move(Place("Ok"), Vector2.Zero, 2);
        Step(30);
        Assert.Equal("ButtonBlue", Picture("Ok"));
        Get<Button>("Ok").isEnabled = false;
        Step();
        Assert.Equal("ButtonOff", Picture("Ok"));
        Click("Ok");
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Tabs_check_boxes_switches_and_inputs_answer()
    {
        Show("""
            <Layout name="Form">
              <Object name="A" at="-200 200" use="Tab"><Toggle value="true" /></Object>
              <Object name="B" at="0 200" use="Tab" />
              <Object name="Check" use="CheckBox" />
              <Object name="Switch" at="0 -100" use="Switch" />
              <Object name="Name" at="0 -200" use="Input" />
            </Layout>
            """);
        Click("B");
        Assert.Equal((false, true), (Find("A/On").ActiveInHierarchy, Find("B/On").ActiveInHierarchy));
        Click("Check");
        Assert.Equal(1, Get<Sprite>("Check/Box/Mark").alpha);
        Click("Switch");
        Assert.True(Find("Switch/On").ActiveInHierarchy);
        Click("Name");
        Compose("ㅎ", "하", "한");
        Assert.Equal("한", Get<InputField>("Name").value);
    }
}
