/*
 * Tests which of a button's three handlers run, and in what order, by noting each call in `heard`.
 * The constructor shows the button and sets the handlers anew for each test. `handler` reports
 * taps, `handlerEx` reports down and up in pressing mode, and the extra handler accompanies the
 * steps of a tap.
 */
using System.Numerics;

namespace Larkfield.Tests.Binding;

public sealed class ButtonHandlerTests : BindingTest
{
    readonly UIButtonHandler button;
    readonly List<string> heard = [];

    public ButtonHandlerTests()
    {
        Show("<Layout name='L'><Object name='B'><Widget width='100' height='50' /><UIButtonHandler /></Object></Layout>");
        button = Get<UIButtonHandler>("B");
        button.handler = () => heard.Add("click");
        button.handlerEx = down => heard.Add(down ? "down" : "up");
        button.setEtcHandler(() => heard.Add("etc"));
    }

    [Fact]
    public void A_tap_runs_the_handler_and_tells_who_watches()
    {
        Click("B");
        Assert.Equal(["etc", "etc", "click", "etc"], heard);
        heard.Clear();
        button.setEtcHandler(null);
        button.Enabled = false;
        Click("B");
        Assert.Empty(heard);
        // `InvokeHandler` runs the handler even while the button is disabled; only real clicks are
        // held back.
        button.InvokeHandler();
        Assert.Equal(["click"], heard);
    }

    [Fact]
    public void A_held_button_always_tells_of_its_release()
    {
        button.pressingMode = true;
        button.setEtcHandler(null);
        Press(Place("B"));
        // The button is 50 high, so a point 100 higher lies outside it.
        Move(Place("B"), Place("B") + new Vector2(0, 100));
        Release(Place("B") + new Vector2(0, 100));
        Assert.Equal(("down", "up"), (heard[0], heard[1]));
        heard.Clear();
        Press(Place("B"));
        button.Object.SetActive(false);
        button.Object.SetActive(true);
        // The button was already released when it was first hidden, so this must raise no further event.
        button.Object.SetActive(false);
        Assert.Equal(["down", "up"], heard);
    }
}
