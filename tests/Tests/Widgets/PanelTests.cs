/*
 * Checks what the panels hand to the renderer: the order, opacity, batching and clipping of draw
 * calls, and the vertices that sprites produce. Several tests turn the draw calls into a short
 * text with Drawn and compare it before and after a change to the tree. Changes made to widgets
 * reach the draw calls in the next frame, so a test must step before it looks again. Positions are
 * chosen so that -640 -360 is the lower left pixel of the screen.
 */
using System.Numerics;

namespace Larkfield.Tests.Widgets;

public class PanelTests : ScreenTest
{
    // Returns all quads on the screen in drawing order, as the lower left corner in pixels and the opacity. `calls`
    // receives the number of draw calls.
    static string Drawn(out int calls)
    {
        var quads = new List<string>();
        calls = 0;
        foreach (var call in Panel.All.SelectMany(p => p.DrawCalls))
        {
            calls++;
            // Four vertices make one quad, and the first of them is its lower left corner.
            for (var i = 0; i < call.VertexCount; i += 4)
            {
                var at = EventCamera.ToPixels(Vector3.Transform(call.Vertices[i].Position, call.PanelToWorld), 0);
                // The opacity is spread over two places, the top byte of the vertex colour and the
                // alpha of the whole call. Their product is what appears on the screen.
                quads.Add($"{at.X:0},{at.Y:0}:{(call.Vertices[i].Color >> 24) / 255f * call.Alpha:0.##}");
            }
        }
        return string.Join(' ', quads);
    }

    /// <summary>
    /// The pivot is the lower left corner, so a dot's position in the layout is the very point that
    /// Drawn reports.
    /// </summary>
    const string Dot = """<Sprite spriteName="any" width="10" height="10" pivot="BottomLeft" />""";

    [Fact]
    public void Widgets_lie_on_each_other_by_panel_then_depth_then_tree()
    {
        Show($"""
            <Layout name="Order">
              <Object name="Top" at="-640 -360"><Panel depth="5" />{Dot}</Object>
              <Object name="Second" at="-638 -360">{Dot}<Object name="Third" at="1 0">{Dot}</Object></Object>
              <Object name="First" at="-636 -360"><Sprite depth="-1" />{Dot}</Object>
            </Layout>
            """);
        // The first number tells the objects apart: 4 is First with its depth of -1, 2 is Second,
        // 3 is its child Third, and 0 is Top, whose panel has the higher depth.
        Assert.Equal("4,0:1 2,0:1 3,0:1 0,0:1", Drawn(out _));
        // Third keeps its local offset of 1 and thus moves from 3 to 5. Second becomes the last
        // sibling and is drawn after it, while Top's panel goes to the back with depth -5.
        Find("Second/Third").SetParent(Find("First"));
        Find("Second").SiblingIndex = 5;
        Get<Panel>("Top").sortingLayer = "Default";
        Get<Panel>("Top").depth = -5;
        Step();
        Assert.Equal("0,0:1 4,0:1 5,0:1 2,0:1", Drawn(out _));
    }

    [Fact]
    public void Opacity_is_inherited_through_widgets_and_panels()
    {
        Show($"""
            <Layout name="Fade">
              <Object name="Bar" at="-640 -360"><Widget alpha="0.5" />
                <Object name="A">{Dot}</Object>
                <Object name="Inner" at="20 0"><Panel alpha="0.5" depth="1" /><Object name="B">{Dot}</Object></Object>
              </Object>
            </Layout>
            """);
        // The second dot gets 0.5 from the widget Bar and 0.5 from its own panel, which makes
        // 0.25.
        Assert.Equal("0,0:0.5 20,0:0.25", Drawn(out _));
        Get<Widget>("Bar").alpha = 0;
        Step();
        // An invisible widget leaves the draw calls altogether. The dot in the inner panel stays
        // in them with opacity 0.
        Assert.Equal("20,0:0", Drawn(out _));
        Get<Widget>("Bar").alpha = 1;
        Step();
        Assert.Equal("0,0:1 20,0:0.5", Drawn(out _));
    }

    [Fact]
    public void A_list_of_pictures_and_texts_takes_two_calls_unless_they_cover_each_other()
    {
        // Rows are 30 apart and their content is at most 20 high, so rows don't overlap. The dots
        // can then share one call and the texts another, though they alternate in the tree.
        var rows = string.Concat(Enumerable.Range(0, 20)
            .Select(
                i => $"""<Object name="R{i}" at="0 {i * 30}">{Dot}<Object name="T"><Label text="gold" height="20" /></Object></Object>"""));
        Show($"""<Layout name="List">{rows}</Layout>""");
        Drawn(out var calls);
        Assert.Equal(2, calls);
        // Here all three lie on the same spot. C must cover the text of B, so it can't join the
        // call of A, although both show the same sprite.
        Show($"""<Layout name="Cover"><Object name="A">{Dot}</Object><Object name="B"><Label text="gold" /></Object><Object name="C">{Dot}</Object></Layout>""");
        Drawn(out calls);
        Assert.True(calls > 3);
    }

    [Fact]
    public void What_is_clipped_is_cut_by_all_panels_around_it()
    {
        Show($"""
            <Layout name="Clip">
              <Object name="Outer" at="-540 -260"><Panel clipping="Hard" baseClipRegion="0 0 200 200" />
                <Object name="Inner" at="100 0"><Panel clipping="Soft" baseClipRegion="0 0 100 300" clipSoftness="4 4" />
                  <Object name="A">{Dot}</Object>
                </Object>
              </Object>
            </Layout>
            """);
        var call = Assert.Single(Get<Panel>("Outer/Inner").DrawCalls);
        // The clip is given as its lower left corner and size in pixels. Outer covers 0 to 200
        // both ways, and Inner covers 150 to 250 across and -50 to 250 upwards. They share 150 to
        // 200 across and 0 to 200 upwards.
        Assert.True((new Vector4(150, 0, 50, 200) - call.Clip!.Value).Length() < 0.01f);
        Assert.Equal(new Vector2(4, 4), call.ClipSoftness);
        // The earlier call object is read again after the step, so its clip must be brought up to
        // date in place.
        Find("Outer").Transform.LocalPosition += new Vector3(500, 500, 0);
        // Moves the inner panel completely out of the outer one, so that nothing of it may be drawn.
        Find("Outer/Inner").Transform.LocalPosition = new(300, 0, 0);
        Step();
        Assert.Equal(0, call.Clip!.Value.Z);
    }

    [Fact]
    public void An_unchanged_screen_is_filled_once_and_costs_no_memory()
    {
        var slots = string.Concat(Enumerable.Range(0, 50)
            .Select(
                i => $"""<Object name="S{i}" at="{i * 5} 0">{Dot}<Button /><Object name="T"><Label text="골드 {i}" /></Object></Object>"""));
        Show($"""<Layout name="Still"><Object name="List"><Panel clipping="Hard" /><ScrollView />{slots}</Object></Layout>""");
        // Lets the first fill and all one-time allocations finish before the measurement starts.
        Step(10);
        var versions = Panel.All.SelectMany(p => p.DrawCalls).Select(c => c.Version).ToArray();
        // Nothing that allocates may come between the two readings apart from the steps
        // themselves, as the difference must be exactly zero.
        var before = GC.GetAllocatedBytesForCurrentThread();
        Step(100);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        Assert.Equal(versions, Panel.All.SelectMany(p => p.DrawCalls).Select(c => c.Version));

        // Scrolling must move the list without building its draw calls anew.
        Get<ScrollView>("List").MoveRelative(new(0, 30, 0));
        Step();
        Assert.Equal(versions, Panel.All.SelectMany(p => p.DrawCalls).Select(c => c.Version));
    }

    [Fact]
    public void Sprites_fill_slice_tile_and_turn()
    {
        Show("""
            <Layout name="Shapes">
              <Object name="Sliced"><Sprite spriteName="framed" width="100" height="50" /></Object>
              <Object name="Tiled"><Sprite spriteName="any" type="Tiled" width="80" height="32" /></Object>
              <Object name="Clock"><Sprite spriteName="any" type="Filled" fillDirection="Radial360" fillAmount="0.375" width="100" height="100" /></Object>
              <Object name="Natural"><Sprite spriteName="any" /></Object>
              <Object name="None"><Sprite spriteName="unknown" /></Object>
            </Layout>
            """);
        // A sliced sprite consists of three by three quads. The tiled one is 32 by 32, so a width
        // of 80 takes two whole tiles and half of a third. An unknown sprite yields no quads
        // instead of an error.
        Assert.Equal(9, Quads("Sliced"));
        Assert.Equal(3, Quads("Tiled"));
        Assert.Equal((32, 32), (Get<Widget>("Natural").width, Get<Widget>("Natural").height));
        Assert.Equal(0, Quads("None"));

        // The sprite is filled clockwise to 37.5 %, so it covers a part of the right half only.
        var clock = Get<Sprite>("Clock");
        // Adds up the triangle of the first three corners of each quad. The total of 3750, 37.5 %
        // of 100 by 100, comes out only if the fourth corners add no further area.
        var area = 0f;
        for (var i = 0; i < clock.vertexCount; i += 4)
        {
            var (a, b, c) = (clock.vertices[i].Position, clock.vertices[i + 1].Position, clock.vertices[i + 2].Position);
            area += Vector3.Cross(b - a, c - a).Length() / 2;
            Assert.True(b.X >= -0.01f && c.X >= -0.01f);
        }
        Assert.Equal(3750, area, 1f);

        int Quads(string path) => Get<Widget>(path).vertexCount / 4;
    }
}
