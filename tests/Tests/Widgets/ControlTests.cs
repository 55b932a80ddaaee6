/*
 * Checks the controls of the widget library through small layouts written as text. Show puts a
 * layout on the screen, Get and Find fetch its parts by path, and clicks, drags, direct writes or
 * frames of Step then drive them. Handlers gather what they hear in a local list, so the tests
 * prove the order and number of events as well as the final state. Template makes layouts that are
 * copied by Instantiate, which the tests of anchors, copies and tables depend on.
 */
using System.Numerics;

namespace Larkfield.Tests.Widgets;

public class ControlTests : ScreenTest
{
    [Fact]
    public void Bars_tell_of_each_real_change_inside_the_write()
    {
        Show("""
            <Layout name="Bars">
              <Object name="A"><Widget width="200" height="20" /><Slider foreground="A/Fill" />
                <Object name="Fill"><Sprite spriteName="any" width="200" height="20" /></Object></Object>
            </Layout>
            """);
        var slider = Get<Slider>("A");
        var heard = new List<(float, bool)>();
        // The handler notes the value and whether the slider is the current one, which shows that
        // it runs inside the write and already sees the new value.
        slider.onChange.Add(() => heard.Add((slider.value, ReferenceEquals(ProgressBar.Current, slider))));
        slider.value = 0.5f;
        slider.value = 0.5f;
        // This write is silent, but it does change the value.
        slider.Set(0.2f, notify: false);
        // 1.5 is limited to 1 before it is stored and told.
        slider.value = 1.5f;
        // Five steps are the values 0, 0.25, 0.5, 0.75 and 1, so 0.6 becomes 0.5. The value of 1
        // is a step already, so this line raises no event.
        slider.numberOfSteps = 5;
        slider.value = 0.6f;
        Assert.Equal([(0.5f, true), (1f, true), (0.5f, true)], heard);
        // The current bar is known only during its handlers; left set, it would mislead code that
        // runs later.
        Assert.Null(ProgressBar.Current);
        // The fill follows when the next frame is drawn: half of 200 is 100.
        Step();
        Assert.Equal(100, Get<Sprite>("A/Fill").drawnBounds.Size.X);

        // 0 turns the steps off. A click 50 to the right of the middle is at 150 of 200, so 0.75,
        // and a drag far past the left end stops at 0.
        slider.numberOfSteps = 0;
        Click(Place("A") + new Vector2(50, 0));
        Assert.Equal(0.75f, slider.value, 0.001f);
        Drag("A", new(-500, 0));
        Assert.Equal(0, slider.value);
    }

    [Fact]
    public void A_label_can_follow_a_bar()
    {
        Show("""
            <Layout name="Bars"><Object name="A"><Widget width="200" height="20" /><ProgressBar /></Object><Object name="B"><Label text="-" /></Object></Layout>
            """);
        var (bar, label) = (Get<ProgressBar>("A"), Get<Label>("B"));
        // Outside a bar's event there is no current bar to read, so the text must stay as it is.
        SoftStringIntern.SetCurrentPercentDigit(label.Object);
        Assert.Equal("-", label.text);
        bar.onChange.Add(() => SoftStringIntern.SetCurrentPercentDigit(label.Object));
        bar.value = 0.5f;
        Assert.Equal("50.00%", label.text);
    }

    [Fact]
    public void One_toggle_of_a_group_is_on_and_handlers_know_which_one_changed()
    {
        // Three toggles share group 4, 100 apart, and only the first starts switched on. Each
        // shows its own On object while it is on.
        var toggles = string.Concat(Enumerable.Range(0, 3).Select(i => $"""
            <Object name="T{i}" at="{i * 100} 0"><Widget width="50" height="50" /><Toggle group="4" value="{(i == 0 ? "true" : "false")}" activeObject="T{i}/On" /><Object name="On" /></Object>
            """));
        Show($"""<Layout name="Tabs">{toggles}</Layout>""");
        var heard = new List<string>();
        for (var i = 0; i < 3; i++)
            Get<Toggle>($"T{i}").onChange.Add(() => heard.Add($"{Toggle.Current!.Name}={Toggle.Current.value}"));
        Click("T2");
        // A second click on the active toggle must neither switch it off nor raise an event, or
        // the group would be left without a choice.
        Click("T2");
        // The old toggle tells of its end before the new one tells of its start.
        Assert.Equal(["T0=False", "T2=True"], heard);
        Assert.Equal((false, true), (Find("T0/On").ActiveSelf, Find("T2/On").ActiveSelf));
        Assert.Same(Get<Toggle>("T2"), Toggle.GetActive(4));
        // The silent write must also silence the toggle that gives way in the group, so the count
        // stays at 2.
        Get<Toggle>("T1").Set(true, notify: false);
        Assert.Equal(2, heard.Count);
    }

    [Fact]
    public void A_popup_list_opens_takes_a_choice_and_closes()
    {
        Show("""
            <Layout name="Grades">
              <Object name="List"><Widget width="120" height="40" /><PopupList items="일반,희귀,영웅" label="List/Text" /><Object name="Text"><Label /></Object></Object>
              <Object name="Other" at="300 0"><Widget width="50" height="50" /><Button /></Object>
            </Layout>
            """);
        var list = Get<PopupList>("List");
        var heard = new List<int>();
        list.onChange.Add(() => heard.Add(PopupList.Current!.selection));
        Click("List");
        // The rows exist under the list only once it is open, and are counted from 0, so Row1 is
        // the second item.
        Click("List/List/Row1");
        Assert.Equal(("희귀", false), (Read("List/Text"), list.IsOpen));
        Click("List");
        Assert.True(list.IsOpen);
        // A click elsewhere closes the list without a choice, so `heard` keeps its single entry.
        Click("Other");
        Assert.False(list.IsOpen);
        Assert.Equal([1], heard);
        list.Clear();
        Assert.Equal((-1, ""), (list.selection, list.value));
    }

    [Fact]
    public void A_button_gives_way_and_keeps_the_size_that_others_set()
    {
        Show("""<Layout name="B"><Object name="Ok"><Widget width="100" height="50" /><Button /></Object></Layout>""");
        var transform = Find("Ok").Transform;
        Press(Place("Ok"));
        // Half a second lets the change of size finish, so the final scale is measured and not one
        // on the way.
        Step(30);
        Assert.Equal(0.96f, transform.LocalScale.X, 0.001f);
        Release(Place("Ok"));
        Step(30);
        // The pointer is still over the button after the release, so it rests slightly enlarged
        // and not at 1.
        Assert.Equal(1.02f, transform.LocalScale.X, 0.001f);
        // Other code may hide a button by its scale. At rest the button must not write its own
        // size over that.
        transform.LocalScale = Vector3.Zero;
        Step(30);
        Assert.Equal(Vector3.Zero, transform.LocalScale);
    }

    [Fact]
    public void A_tween_to_and_fro_goes_on_after_a_long_frame()
    {
        Show("""<Layout name="Glow"><Widget /><TweenAlpha from="0" to="1" duration="0.5" easing="Linear" style="PingPong" /></Layout>""");
        // One frame of 3 seconds covers six passes of 0.5, which end at 0 again. The next 0.25
        // seconds are half a pass, so alpha is 0.5; time beyond one pass must not leave the tween
        // stuck at an end.
        Step(1, 3);
        Step(1, 0.25);
        Assert.Equal(0.5f, Get<Widget>("").alpha, 3);
    }

    [Fact]
    public void Tweens_play_there_and_back_and_tell_at_each_end()
    {
        // The alpha of 0.7 set before the start must not matter, because the fade begins at its
        // own `from`.
        Show("""
            <Layout name="T">
              <Object name="A"><Widget /><TweenAlpha from="0" to="1" duration="0.5" easing="Linear" /><TweenPosition enabled="false" to="100 0" duration="0.5" curve="0 0  0.5 1.2  1 1" /></Object>
            </Layout>
            """, o => o.Find("A")!.GetComponent<Widget>()!.alpha = 0.7f);
        var (widget, fade, move) = (Get<Widget>("A"), Get<TweenAlpha>("A"), Get<TweenPosition>("A"));
        var ends = 0;
        fade.onFinished.Add(() => ends++);
        // One frame is a thirtieth of the way, about 0.03, so the tolerance of 0.01 leaves no room
        // for a frame too many or too few.
        Step(14);
        Assert.Equal(0.5f, widget.alpha, 0.01f);
        Step(20);
        Assert.Equal((1f, 1, false), (widget.alpha, ends, fade.Enabled));
        fade.PlayReverse();
        Step(15);
        Assert.Equal(0.5f, widget.alpha, 0.01f);
        // The fade turns round half way back, at 0.5, and goes on from there. It hasn't reached
        // the other end, so only the arrival at 1 is counted, which makes 2.
        fade.PlayForward();
        Step(20);
        Assert.Equal((1f, 2), (widget.alpha, ends));
        // The reset writes the starting value at once, without waiting for a frame.
        fade.ResetToBeginning();
        Assert.Equal(0, widget.alpha);

        // The second tween is disabled in the layout and mustn't touch the position until it is
        // played.
        Assert.Equal(0, Find("A").Transform.LocalPosition.X);
        move.PlayForward();
        Step(15);
        // The curve is 1.2 at half time, so the object overshoots to 120 and then returns to 100.
        // The curve's values must not be limited to 1.
        Assert.Equal(120, Find("A").Transform.LocalPosition.X, 2f);
        Step(20);
        Assert.Equal(100, Find("A").Transform.LocalPosition.X);
    }

    [Fact]
    public void A_shared_piece_lays_its_parts_out_for_the_size_it_is_given()
    {
        // The piece is designed at 100 by 100 but used at 560 by 320, so its anchors have to be
        // worked out for the size given by the user of the piece.
        Template("""
            <Layout name="Window"><Widget width="100" height="100" />
              <Object name="Back"><Anchor left="0" right="0" top="0" bottom="0" /><Sprite spriteName="framed" /></Object>
              <Object name="Title"><Anchor centerX="0" top="10" /><Widget width="50" height="20" /></Object>
              <Object name="Group"><Object name="Close"><Anchor right="8" top="8" /><Widget width="30" height="30" /></Object></Object>
            </Layout>
            """);
        var template = Template("""<Layout name="Popup"><Object name="Window" use="Window" size="560 320" /></Layout>""");
        Check(template);   // Anchors must also work in a template that has never been shown.
        Check(template.Instantiate(UI, active: false));
        // A copy placed inside another copy must find its own window and not the outer one.
        Check(template.Instantiate(template.Instantiate(UI)));

        var corner =
            Show("""<Layout name="Hud"><Object name="Corner"><Anchor screen="true" right="20" bottom="10" /><Widget width="100" height="40" /></Object></Layout>""");
        // The right edge is at 640, so 640 - 20 - 50 = 570, and the bottom edge at -360, so -360 +
        // 10 + 20 = -330. A screen of 1440 moves the right edge to 720 and the widget to 650.
        Assert.Equal(new(570, -330, 0), corner.Find("Corner")!.Transform.LocalPosition);
        Screen.SetSize(1440, 720);
        Step();
        Assert.Equal(new(650, -330, 0), corner.Find("Corner")!.Transform.LocalPosition);

        static void Check(SceneObject popup)
        {
            var window = popup.Find("Window")!;
            var back = window.Find("Back")!.GetComponent<Widget>()!;
            Assert.Equal((560, 320), (back.width, back.height));
            // Positions are centres measured from the window's middle: 160 - 10 - 10 = 140 for the
            // title. The close button is at 280 - 8 - 15 = 257 and 160 - 8 - 15 = 137; its group
            // has no size, so it is anchored to the window above.
            Assert.Equal(new(0, 140, 0), window.Find("Title")!.Transform.LocalPosition);
            Assert.Equal(new(257, 137, 0), window.Find("Group/Close")!.Transform.LocalPosition);
        }
    }

    // A copy must have all values that a layout can set, but no runtime state of the template.
    [Fact]
    public void A_copy_of_any_widget_equals_its_template()
    {
        // The types are found by reflection, so a new widget, control, bar or tween in this
        // namespace is tested without being listed here. It needs a constructor without
        // parameters.
        foreach (var type in typeof(Widget).Assembly.GetTypes()
            .Where(t => !t.IsAbstract && t.Namespace == typeof(Widget).Namespace
            && (typeof(Widget).IsAssignableFrom(t) || typeof(Control).IsAssignableFrom(t)
                || typeof(ProgressBar).IsAssignableFrom(t) || typeof(Tween).IsAssignableFrom(t)
                || t == typeof(Panel) || t == typeof(BoxCollider) || t == typeof(UIGrid) || t == typeof(Table)
                || t == typeof(Anchor))))
        {
            var o = new SceneObject(type.Name, asset: true);
            var component = (Component)Activator.CreateInstance(type, nonPublic: true)!;
            o.PlaceComponent(component);
            // Takes the members with lower-case names that can be read and written and for which
            // Other knows a different value. A string that is null at the start is left out, since
            // Other returns null for it.
            var members = MemberTable.Of(type).All.Where(m => m is { CanRead: true, CanWrite: true, IsStatic: false }
                && m.Name[0] is >= 'a' and <= 'z' && Other(m.Type, m.Get(component)) != null).ToList();
            foreach (var member in members)
                member.Set(component, Other(member.Type, member.Get(component)));
            var copy = o.Instantiate(UI, active: false).Components[1];
            // The copy is compared with what the template holds now, not with the value written,
            // because a setter may limit it or change another member. Members marked as state may
            // differ.
            foreach (var member in members)
                Assert.True(Equals(member.Get(component), member.Get(copy)) || member.Info.IsDefined(typeof(StateAttribute),
                    true), $"{type.Name}.{member.Name} is {member.Get(copy)} and not {member.Get(component)}");
        }

        // Gives a value that surely differs from the default, so a member that isn't copied shows
        // up. Floats stay between 0 and 1, where limited values such as alpha keep them.
        static object? Other(Type type, object? value) => value switch
        {
            bool b => !b,
            int n => n + 3,
            float f => f == 0.5f ? 0.25f : 0.5f,
            string s => s + "x",
            Vector2 v => v + new Vector2(0.25f),
            Vector3 v => v + new Vector3(0.25f),
            Vector4 v => v + new Vector4(0.25f),
            Enum e => Enum.ToObject(type, Convert.ToInt32(e) == 1 ? 0 : 1),
            _ => null,
        };
    }

    [Fact]
    public void A_group_of_toggles_ends_at_its_panel_and_takes_in_hidden_ones()
    {
        const string Tabs =
            """<Panel /><Object name="A"><Toggle group="1" value="true" /></Object><Object name="B"><Toggle group="1" /></Object>""";
        var screen = Show($"<Layout name='Screen'>{Tabs}</Layout>");
        var popup = Template($"<Layout name='Popup'>{Tabs}</Layout>").Instantiate(screen, active: false);
        // The popup is hidden and lies within the screen, and both use group 1. Its own A must go
        // off although it is hidden, while the screen's A, under another panel, must stay on.
        Get<Toggle>("Popup/B").value = true;
        popup.SetActive(true);
        Assert.Equal([true, false, false, true], screen.GetComponentsBelow<Toggle>().Select(t => t.value));
    }

    [Fact]
    public void A_popup_list_that_was_scrolled_still_closes_at_a_touch_elsewhere()
    {
        Show("""<Layout name="Long"><Object name="List" at="0 200"><Widget width="120" height="40" /><PopupList items="a,b,c,d,e,f,g,h,i,j,k" /></Object></Layout>""");
        Click("List");
        // A drag that starts on a row scrolls the list; it must not count as a choice, which would
        // close it.
        Drag("List/List/Row3", new(0, 60));
        Assert.True(Get<PopupList>("List").IsOpen);
        Click(new Vector2(10, 10));
        Assert.False(Get<PopupList>("List").IsOpen);
    }

    [Fact]
    public void An_anchored_text_keeps_its_distance_when_it_grows()
    {
        Show("""<Layout name="Box"><Widget width="200" height="100" /><Object name="Text"><Label fontSize="20" /><Anchor right="10" top="10" /></Object></Layout>""");
        Get<Label>("Text").text = "가나다";
        Step();
        // The text is empty at first and grows when it is set. Its right and top edges must stay
        // at 100 - 10 = 90 and 50 - 10 = 40, so it has to grow to the left and downwards.
        Assert.Equal(new Vector3(90, 40, 0), Bounds.OfWidgets(Find("Text"), Shown.Transform).Max);
    }

    // A label without a limit on its lines wraps its text, and never shrinks it.
    [Theory]
    [InlineData("가나다라 마바사아", "가나다라\n마바사아", 2)]
    [InlineData("가나다라마바사아자차카타", "가나다라마바사아자차카타", 3)]
    public void Words_break_only_where_a_line_is_too_short_for_them(string text, string shown, int lines)
    {
        // The second word doesn't fit beside the first, so the space between them becomes a line
        // break. The long word fits no line whole and runs over three, but ShownText gets no break
        // for that.
        Show($"""<Layout name="Line"><Label text="{text}" fontSize="20" width="100" spacingY="0" /></Layout>""");
        var label = Get<Label>("");
        Assert.Equal((shown, true, 1), (label.ShownText, label.Fits, label.Shrunk));
        // With a font size of 20 and no spacing, each line is 20 high, so the height gives the
        // number of lines.
        Assert.Equal(lines, label.height / 20);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_table_measures_bubbles_around_texts_that_were_just_set(bool isShown)
    {
        var row = Template("""
            <Layout name="Line"><Label fontSize="20" width="100" spacingY="0" />
              <Object name="Bubble"><Sprite spriteName="any" /><Anchor left="-5" right="-5" top="-5" bottom="-5" /></Object>
            </Layout>
            """);
        var table = Template("""<Layout name="Chat"><Table /></Layout>""").Instantiate(UI, isShown);
        foreach (var text in (string[])["가나다라마바사아자차카", "가"])
            row.Instantiate(table).GetComponent<Label>()!.text = text;
        // No frame passes between setting the texts and this call, so it must bring the labels and
        // the anchored bubbles up to date itself, even in a hidden table.
        table.GetComponent<Table>()!.Reposition();
        // Three lines make a bubble of 60 + 10 = 70 with its middle at -35. The next, of one line,
        // is 30 high and begins at -70, so its middle is at -85.
        Assert.Equal([-35, -85], table.Children.Select(line => line.Transform.LocalPosition.Y));
    }
}
