using System.Numerics;

namespace Larkfield.Tests.Widgets;

public class PointerTests : ScreenTest
{
    static readonly List<string> heard = [];

    /// <summary>Records all pointer messages that its object receives.</summary>
    public class Ear : Component
    {
        void OnPress(bool down) => Note(down ? "press" : "release");
        void OnClick() => Note("click");
        void OnDoubleClick() => Note("double");
        void OnDrag(Vector2 by) => Note("drag");
        void OnDragOut() => Note("out");
        void OnSelect(bool on) => Note(on ? "select" : "deselect");
        void OnHover(bool on) => Note(on ? "hover" : "leave");
        void OnScroll(float turns) => Note($"scroll {turns}");
        void Note(string what) => heard.Add($"{Name}.{what}");
    }

    public PointerTests() => heard.Clear();

    static string Heard(params string[] without)
    {
        var text = string.Join(' ', heard.Where(h => !without.Any(h.Contains)));
        heard.Clear();
        return text;
    }

    void ShowTwo() => Show("""
        <Layout name="Two">
          <Object name="A" at="-200 0"><Widget width="100" height="100" /><BoxCollider /><Ear /></Object>
          <Object name="B" at="200 0"><Widget width="100" height="100" /><BoxCollider /><Ear /></Object>
        </Layout>
        """);

    [Fact]
    public void A_tap_is_select_press_release_click_in_this_order()
    {
        ShowTwo();
        Click("A");
        Assert.Equal("A.hover A.select A.press A.release A.click", Heard());
        Click("A");
        Assert.Equal("A.press A.release A.click A.double", Heard());
        Step(60);
        Click("B");
        Assert.Equal("A.deselect A.leave B.hover B.select B.press B.release B.click", Sorted());

        static string Sorted()
            => string.Join(' ', Heard().Split(' ').OrderBy(h => h switch
            {
                "A.deselect" => 0,
                "A.leave" => 1,
                "B.hover" => 2,
                "B.select" => 3,
                "B.press" => 4,
                "B.release" => 5,
                _ => 6
            }));
    }

    [Fact]
    public void A_drag_ends_in_a_release_without_a_click_and_reaches_only_what_was_pressed()
    {
        ShowTwo();
        var (a, b) = (Place("A"), Place("B"));
        Press(a);
        Move(a, b, 4);
        Release(b);
        Assert.Equal("A.press A.drag A.out A.drag A.drag A.drag A.release", Heard("hover", "leave", "select"));

        Press(a);
        Move(a, a + new Vector2(4, 3), 2);   // Such a small movement must still count as a click.
        Release(a);
        Assert.Equal("A.press A.release A.click", Heard("hover", "leave", "select"));
    }

    [Fact]
    public void What_is_held_hears_of_the_release_when_the_window_loses_the_focus()
    {
        ShowTwo();
        Press(Place("A"));
        World.TellFocus(false);
        Release(Place("A"));
        Assert.Equal("A.press A.release", Heard("hover", "leave", "select"));
        Click("A");
        Assert.EndsWith("A.click", Heard());
    }

    [Fact]
    public void A_click_handler_may_destroy_its_own_object()
    {
        Show("""<Layout name="X"><Object name="A"><Widget width="9" height="9" /><Button /></Object></Layout>""");
        var o = Find("A");
        o.GetComponent<Button>()!.onClick.Add(() => o.Destroy());
        Click("A");
        Step(2);
        Assert.False(o.Alive());
        Assert.Empty(Errors);
    }

    // Tests which of several overlapping colliders receives a touch. It must be the object "Hit".
    [Theory]
    [InlineData("the later one of the tree", """<Object name="A">W</Object><Object name="Hit">W</Object>""")]
    [InlineData("the child before its parent", """<Object name="A">W<Object name="Hit">W</Object></Object>""")]
    [InlineData("the higher depth", """<Object name="Hit"><Widget depth="2" />W</Object><Object name="A">W</Object>""")]
    [InlineData("the higher panel",
        """<Object name="P"><Panel depth="2" /><Object name="Hit">W</Object></Object><Object name="A"><Widget depth="5" />W</Object>""")]
    [InlineData("a widget before a cover in its panel", """<Object name="Hit">W</Object><Object name="Cover">C</Object>""")]
    [InlineData("a cover before what is below its panel",
        """<Object name="A">W</Object><Object name="P"><Panel depth="1" /><Object name="Hit">C</Object></Object>""")]
    [InlineData("not what is transparent",
        """<Object name="Hit">W</Object><Object name="P"><Widget alpha="0" /><Object name="A">W</Object></Object>""")]
    [InlineData("not what is cut away",
        """<Object name="Hit">W</Object><Object name="P" at="100 0"><Panel clipping="Hard" baseClipRegion="0 0 50 50" /><Object name="A" at="-100 0">W</Object></Object>""")]
    [InlineData("not what is scaled to nothing", """<Object name="Hit">W</Object><Object name="A" scale="0">W</Object>""")]
    [InlineData("not what is switched off",
        """<Object name="Hit">W</Object><Object name="A"><Widget width="9" height="9" /><BoxCollider enabled="false" /></Object>""")]
    public void The_topmost_collider_is_hit(string what, string objects)
    {
        Show($"<Layout name='Hits'>{objects.Replace("W<", "<Widget width='60' height='60' /><BoxCollider /><").Replace("C<", "<BoxCollider size='2000 1000 0' /><")}</Layout>");
        var hit = Pointers.ObjectAt(new(640, 360));
        Assert.True(hit.Alive() && hit.Name == "Hit", $"{what}, but {hit}");
    }

    [Fact]
    public void A_disabled_button_hears_nothing_and_keeps_what_lies_behind_from_hearing()
    {
        Show("""
            <Layout name="X">
              <Object name="Behind"><Widget width="90" height="90" /><BoxCollider /><Ear /></Object>
              <Object name="Ok"><Widget width="90" height="90" /><Button isEnabled="false" onClick="Ear.OnClick" /><Ear /></Object>
            </Layout>
            """);
        Click("Ok");
        Assert.Equal("", Heard("deselect"));
        Get<Button>("Ok").isEnabled = true;
        Click("Ok");
        Assert.Equal("Ok.press Ok.release Ok.click Ok.click", Heard("select", "hover"));
    }

    [Fact]
    public void A_tap_from_code_is_over_when_the_call_returns()
    {
        ShowTwo();
        Assert.Same(Find("B"), Pointers.Tap(Place("B")));
        Assert.Equal("B.select B.press B.release B.click", Heard());
        Assert.False(Pointers.Tap(new(640, 700)).Alive());
    }

    // The first click causes the change that `what` describes. The second one follows at once, `beside` pixels to the
    // right.
    [Theory]
    [InlineData("nothing", true)]
    [InlineData("nothing", true, 6)]
    [InlineData("its list makes it anew", true)]
    [InlineData("it sends an order", false)]
    [InlineData("nothing, but the game loads something", true)]
    [InlineData("it makes room for another button", false)]
    [InlineData("another slides over it", false)]
    [InlineData("its dialog closes over another", false)]
    [InlineData("its dialog asks the next question", false)]
    public void The_second_half_of_a_double_click_presses_only_what_was_there_before(string what, bool counts, int beside = 0)
    {
        const string Button = """<Widget width="90" height="90" /><Button /><Ear />""";
        Show($"""
            <Layout name="X">
              <Object name="Behind">{Button}</Object>
              <Object name="Dialog">
                <Panel />
                <Object name="Ok">{Button}</Object>
                <Object name="Neighbour" at="90 0">{Button}</Object>
                <Object name="Next" active="false">{Button}</Object>
              </Object>
            </Layout>
            """);
        Pointers.GuardsDoubleClicks = true;
        var (dialog, ok) = (Find("Dialog"), Find("Dialog/Ok"));
        var at = Place("Dialog/Ok") + new Vector2(42, 0);
        ok.GetComponent<Button>()!.onClick.Add(() =>
        {
            switch (what)
            {
                case "its list makes it anew":
                    ok.Instantiate(dialog).Name = "Ok";
                    ok.Destroy();
                    break;
                case "it sends an order": Pointers.IgnoreSecondClick(); break;
                case "it makes room for another button":
                    ok.SetActive(false);
                    dialog.Find("Next")!.SetActive(true);
                    break;
                case "another slides over it": dialog.Find("Neighbour")!.Transform.LocalPosition = default; break;
                case "its dialog closes over another": dialog.Destroy(); break;
                case "its dialog asks the next question":
                    dialog.SetActive(false);
                    dialog.SetActive(true);
                    break;
            }
        });
        Click(at);
        if (what == "nothing, but the game loads something")
            Pointers.IgnoreSecondClick();
        heard.Clear();
        Step(1, 0.8);   // Simulate a long frame, as when a screen opens. The second click is processed only after it.
        Assert.Equal(!counts, Pointers.IsTooNew(Pointers.ObjectAt(at)!));
        Click(at + new Vector2(beside, 0));
        Assert.Equal(counts, Heard().Contains("click"));
        Step(20);
        Click(at);
        Assert.Contains("click", Heard());
    }

    [Theory]
    [InlineData("Apples Pears", "Apples Pears Plums", true)]
    [InlineData("Apples Pears", "Plums Apples Pears", false)]
    public void A_click_survives_that_its_list_is_made_anew_but_hits_no_other_row(string before, string after, bool counts)
    {
        Show("""<Layout name="X"><Object name="List"><UIGrid cellWidth="200" cellHeight="60" maxPerLine="1" /></Object></Layout>""");
        var row = Template("""
            <Layout name="Row"><Widget width="180" height="50" />
              <Object name="Name"><Label text="" /></Object>
              <Object name="Take" at="60 0"><Widget width="40" height="40" /><Button /><Ear /></Object>
            </Layout>
            """);
        Fill(before);
        var at = Place("List/Row/Take");
        Press(at);
        Fill(after);
        Release(at);
        Assert.Equal(counts, Heard().Contains("click"));

        void Fill(string rows)
        {
            Find("List").DestroyChildren();
            foreach (var name in rows.Split(' '))
                row.Instantiate(Find("List")).GetComponentBelow<Label>()!.text = name;
            Get<UIGrid>("List").Reposition();
            Step();
        }
    }
}
