using System.Numerics;

namespace Larkfield.Tests.Widgets;

public class ScrollTests : ScreenTest
{
    public class Tapped : Component
    {
        [State] public int taps, drags;
        void OnClick() => taps++;
        void OnDrag() => drags++;
    }

    // Shows a list with rows of height 50 in a view of height 200.
    ScrollView ShowList(int rows, string view = "", string grid = "", Action? stopped = null)
    {
        var slots = string.Concat(Enumerable.Range(0, rows).Select(
            i => $"""<Object name="Row{i}"><Widget width="200" height="50" /><BoxCollider /><Tapped /></Object>"""));
        Show($"""
            <Layout name="List">
              <Object name="View" size="200 200"><Panel clipping="Hard" /><ScrollView {view} />
                <Object name="Grid" at="0 75"><UIGrid cellWidth="200" cellHeight="50" maxPerLine="1" {grid} />{slots}</Object>
              </Object>
            </Layout>
            """, o => o.Find("View")!.GetComponent<ScrollView>()!.onStoppedMoving = stopped);
        return Get<ScrollView>("View");
    }

    float Y => Find("View").Transform.LocalPosition.Y;

    [Fact]
    public void A_row_that_is_dragged_moves_the_list_and_isnt_tapped()
    {
        var stopped = 0;
        ShowList(10, stopped: () => stopped++);
        Step();
        Assert.Equal(1, stopped);   // The list also reports that it has stopped scrolling when it is first shown.
        Drag("View/Grid/Row2", new(0, 120), 20);
        Assert.InRange(Y, 105, 130);
        Step(300);
        Assert.True(Y > 125, "it goes on for a while");
        Assert.Equal(2, stopped);
        Assert.Equal(0, Get<Tapped>("View/Grid/Row2").taps);
        Assert.NotEqual(0, Get<Tapped>("View/Grid/Row2").drags);
        Assert.Equal(-Y, Get<Panel>("View").clipOffset.Y);
        var row = Find("View/Grid").Children.First(r => Pointers.ObjectAt(new(640, 360)) == r);
        Click(new Vector2(640, 360));
        Assert.Equal(1, row.GetComponent<Tapped>()!.taps);
    }

    [Fact]
    public void Its_content_is_at_the_start_at_once()
    {
        Show("""
            <Layout name="List"><Object name="View" size="200 200"><Panel clipping="Hard" /><ScrollView />
              <Object name="Text" at="0 -150"><Widget width="200" height="300" /></Object></Object></Layout>
            """);
        Step();
        Assert.Equal(100, Y);
    }

    [Fact]
    public void Beyond_its_ends_it_springs_back()
    {
        var view = ShowList(10);
        Drag("View/Grid/Row1", new(0, -150), 10);   // Drags down beyond the first row. The list must spring back.
        Assert.True(Y < -20);
        Step(200);
        Assert.Equal(0, Y, 0.5f);
        for (var i = 0; i < 6; i++)
        {
            Press(new(640, 300));
            Move(new(640, 300), new(640, 450), 3);
            Release(new(640, 450));
            Step(60);
        }
        Step(200);
        Assert.Equal(300, Y, 0.5f);   // 10 rows of 50 pixels, minus the view's height of 200.
        view.ResetPosition();
        Assert.Equal(0, Y);
    }

    [Fact]
    public void The_wheel_stops_at_the_ends_and_a_list_that_fits_stays()
    {
        ShowList(10);
        Wheel("View/Grid/Row1", -1);
        Step(60);
        Assert.Equal(96, Y, 0.5f);
        Wheel("View/Grid/Row3", -10);
        Step(60);
        Assert.Equal(300, Y, 0.5f);
        Find("View").Parent!.Destroy();
        ShowList(3);
        Wheel("View/Grid/Row1", -1);
        Drag("View/Grid/Row1", new(0, 80));
        Step(60);
        Assert.Equal(0, Y);
    }

    [Fact]
    public void Four_slots_that_stand_for_a_hundred_rows_scroll_over_all_of_them()
    {
        var view = ShowList(4, grid: "enabled='false'");
        var grid = Get<UIGrid>("View/Grid");
        grid.fillAfter = 96;
        grid.RepositionForRollingGrid();
        view.ResetPosition();
        Assert.True(view.ShouldMove);
        view.MoveRelative(new(0, 99999, 0));
        view.RestrictWithinBounds(instant: true);
        Assert.Equal(4800, Y);
        var told = 0;
        Get<Panel>("View").onClipMove += p =>
        {
            told++;
            Assert.Equal(-Y, p.clipOffset.Y);
            // The grid must react to the panel's move first, so that it already knows the visible cells here.
            Assert.NotEqual(0, grid.GetFirstSeenIndex(100, true));
        };
        view.MoveRelative(new(0, -50, 0));
        Assert.Equal(1, told);
    }

    [Fact]
    public void A_drag_goes_to_the_view_that_can_move_that_way_unless_a_slider_keeps_it()
    {
        Show("""
            <Layout name="Pages">
              <Object name="List" size="400 200"><Panel clipping="Hard" /><ScrollView /><BoxCollider />
                <Object name="Long" at="0 -200"><Widget width="400" height="600" /></Object>
                <Object name="Shelf" size="400 80"><Panel clipping="Hard" /><ScrollView movement="Horizontal" />
                  <Object name="Wide" at="200 0"><Widget width="800" height="80" /><BoxCollider /></Object></Object>
                <Object name="Volume" at="0 70"><Widget width="300" height="40" /><Slider /></Object>
              </Object>
            </Layout>
            """);
        Drag("List/Volume", new(60, 40));
        Assert.Equal((0.7f, 0f), (Get<Slider>("List/Volume").value, Find("List").Transform.LocalPosition.Y));
        var at = new Vector2(640, 360);
        Press(at);
        Move(at, at + new Vector2(-100, 5));
        Assert.True(Find("List/Shelf").Transform.LocalPosition.X < -50);
        Assert.Equal(0, Find("List").Transform.LocalPosition.Y);
        Release(at + new Vector2(-100, 5));
        Step(300);
        Press(at);
        Move(at, at + new Vector2(5, 60));
        Assert.True(Find("List").Transform.LocalPosition.Y > 30);
        Release(at + new Vector2(5, 60));
        Step(300);
        var before = Find("List").Transform.LocalPosition.Y;
        Wheel("List", 1);   // After the drag, the wheel must scroll the view under the pointer again.
        Step(60);
        Assert.Equal(before - 96, Find("List").Transform.LocalPosition.Y, 0.5f);
    }

    [Fact]
    public void A_list_filled_while_it_is_hidden_is_right_in_its_first_frame()
    {
        ShowList(1);
        var popup = Shown.Instantiate(UI, active: false);
        // Popups begin with a scale of 0 and grow during their opening animation.
        popup.Transform.LocalScale = Vector3.Zero;
        var (grid, view) = (popup.Find("View/Grid")!, popup.Find("View")!.GetComponent<ScrollView>()!);
        for (var i = 0; i < 9; i++)
            grid.Children[0].Instantiate(grid);
        grid.GetComponent<UIGrid>()!.Reposition();
        view.MoveRelative(new(0, 77, 0));
        view.ResetPosition();
        popup.Transform.LocalScale = Vector3.One;
        popup.SetActive(true);
        Step();
        Assert.Equal(0, view.Transform.LocalPosition.Y);
        Assert.Equal(-375, grid.Children[9].Transform.LocalPosition.Y + 75);
        Assert.True(view.ShouldMove);
    }

    [Fact]
    public void Scroll_bars_follow_the_view_and_lead_it()
    {
        ShowList(10);
        var view = Get<ScrollView>("View");
        var bar = new SceneObject("Bar", Shown).AddComponent<Widget>();
        bar.SetSize(10, 200);
        bar.Transform.LocalPosition = new(150, 0, 0);
        var scrollBar = bar.Object.AddComponent<ScrollBar>();
        scrollBar.direction = BarDirection.TopToBottom;
        view.Enabled = false;
        view.verticalScrollBar = scrollBar;
        view.Enabled = true;
        view.MoveRelative(new(0, 150, 0));
        Assert.Equal((0.5f, 0.4f), (scrollBar.value, scrollBar.barSize));
        Drag("Bar", new(0, -300));
        Assert.Equal(300, Y);
        Drag("Bar", new(0, 300));
        Assert.Equal(0, Y);
    }

    [Fact]
    public void A_chat_starts_at_its_bottom_and_grows_upwards()
    {
        Show("""
            <Layout name="Chat">
              <Object name="View" size="200 200"><Panel clipping="Hard" /><ScrollView contentOrigin="Bottom" />
                <Object name="Lines"><Table direction="Up" sorting="Alphabetic" pivot="BottomLeft" /></Object>
              </Object>
            </Layout>
            """);
        var table = Get<Table>("View/Lines");
        foreach (var (name, height) in new[] { ("b", 30), ("c", 80), ("a", 50), ("hidden", 60) })
            new SceneObject(name, table.Object, name != "hidden").AddComponent<Widget>().SetSize(100, height);
        table.Reposition();
        Get<ScrollView>("View").ResetPosition();
        Assert.Equal("b:65 c:120 a:25", string.Join(' ',
            table.Object.Children.Where(c => c.ActiveSelf).Select(c => $"{c.Name}:{c.Transform.LocalPosition.Y}")));
        Assert.Equal(new(690, 285), Place("View/Lines/a"));
        // Sorting changes only the positions, not the order of the children.
        Assert.Equal(["b", "c", "a", "hidden"], table.Object.Children.Select(c => c.Name));
    }

    [Fact]
    public void A_child_is_brought_to_the_middle()
    {
        ShowList(10);
        var center = Find("View/Grid").AddComponent<CenterOnChild>();
        var done = 0;
        center.onFinished += () => done++;
        center.CenterOn(Find("View/Grid/Row5"));
        Step(120);
        Assert.Equal(175, Y, 0.5f);
        Assert.Equal(1, done);
        Drag("View/Grid/Row5", new(0, 40), 20);
        Step(200);
        Assert.Equal("Row6", center.CenteredObject!.Name);
        Assert.Equal(225, Y, 0.5f);
    }

    [Fact]
    public void The_end_is_told_when_the_content_comes_to_rest_there()
    {
        Show("""<Layout name="View"><Panel clipping="Hard" baseClipRegion="0 0 200 200" /><ScrollView /><BoxCollider /><Object name="Long"><Widget width="200" height="500" /></Object></Layout>""");
        var (view, ends) = (Get<ScrollView>(), 0);
        view.onEndOfPanel = () => ends++;
        view.ResetPosition();
        Wheel("", -1);
        Step(60);
        Assert.Equal(0, ends);
        Wheel("", -5);
        Step(60);
        Assert.Equal(1, ends);
    }
}
