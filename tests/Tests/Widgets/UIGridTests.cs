/*
 * Checks how UIGrid places its children, chooses and orders them, when it lays them out, and which
 * index it reports as first in view. Most tests build a small inactive grid with Make, set its
 * fields, call Reposition directly and compare the children's local positions through the string
 * from Places. The tests of timing let frames run with Step instead, because there the grid must
 * act by itself. The random test of the visible index has its own model of the layout in Walk,
 * which must follow any change to the grid's cell arithmetic.
 */
using System.Numerics;

namespace Larkfield.Tests.Widgets;

public class UIGridTests : ScreenTest
{
    UIGrid Make(int slots, Action<UIGrid>? set = null)
    {
        // The grid starts inactive, so a test can set its fields and slots before activation
        // triggers a layout.
        var grid = new SceneObject("Grid", UI, active: false).AddComponent<UIGrid>();
        (grid.cellWidth, grid.cellHeight) = (100, 50);
        for (var i = 0; i < slots; i++)
            new SceneObject($"S{i}", grid.Object).AddComponent<Widget>().SetSize(100, 50);
        set?.Invoke(grid);
        return grid;
    }

    /// <summary>
    /// Lists positions in child order, not in visual order, rounded to whole units. Rows further
    /// down have a more negative Y.
    /// </summary>
    static string Places(UIGrid grid)
        => string.Join(' ',
            grid.Object.Children.Select(c => $"{c.Transform.LocalPosition.X:0},{c.Transform.LocalPosition.Y:0}"));

    /// <summary>
    /// With 3 per line and 4 places filled before, the first slot takes place 4, which is column 1
    /// of row 1, so 100,-50. Pivots shift the full lines: five centred cells of 100 start at -(5 -
    /// 1) * 100 / 2 = -200.
    /// </summary>
    [Theory]
    [InlineData(UIGrid.Arrangement.Horizontal, Pivot.TopLeft, 3, 4, 2, "100,-50 200,-50")]
    [InlineData(UIGrid.Arrangement.Horizontal, Pivot.TopLeft, 0, 0, 3, "0,0 100,0 200,0")]
    [InlineData(UIGrid.Arrangement.Horizontal, Pivot.Center, 0, 0, 3, "-100,0 0,0 100,0")]
    // Only two of the line's five cells are filled, but they must be where they would be in a full line.
    [InlineData(UIGrid.Arrangement.Horizontal, Pivot.Center, 5, 0, 2, "-200,0 -100,0")]
    [InlineData(UIGrid.Arrangement.Vertical, Pivot.TopLeft, 2, 0, 3, "0,0 0,-50 100,0")]
    [InlineData(UIGrid.Arrangement.Vertical, Pivot.BottomRight, 2, 0, 3, "-100,50 -100,0 0,50")]
    public void Slots_go_to_the_cells_of_their_place(UIGrid.Arrangement arrangement, Pivot pivot, int perLine, int before,
        int slots, string places)
    {
        var grid = Make(slots);
        (grid.arrangement, grid.pivot, grid.maxPerLine, grid.fillBefore) = (arrangement, pivot, perLine, before);
        grid.Reposition();
        Assert.Equal(places, Places(grid));
    }

    /// <summary>
    /// In cells of 100 by 50, 150 is 1.5 cells and 250 is 2.5 cells, and both round to 2, so X is
    /// 200 twice. -80 is -1.6 cells and goes to -2, so Y is -100.
    /// </summary>
    [Fact]
    public void Snapped_slots_go_to_the_nearest_cell_halves_to_the_even_one()
    {
        var grid = Make(2, g => g.arrangement = UIGrid.Arrangement.CellSnap);
        grid.Object.Children[0].Transform.LocalPosition = new(150, 0, 0);
        grid.Object.Children[1].Transform.LocalPosition = new(250, -80, 0);
        grid.Reposition();
        Assert.Equal("200,0 200,-100", Places(grid));
    }

    [Fact]
    public void A_list_from_code_rules_until_it_is_taken_back()
    {
        var grid = Make(3);
        var slots = grid.Object.Children.Select(c => c.GetComponent<Widget>()!).ToList();
        var gone = Make(1).Object.Children[0].GetComponent<Widget>()!;
        gone.Object.Destroy();
        // The second child is not in this list, so a layout by the list leaves it where it was:
        // first at 0, later at 100.
        grid.SetCustomSortedList<Widget>([slots[2], gone, slots[0]]);
        grid.Reposition();
        // The destroyed slot keeps its place in the list, so the middle cell stays empty.
        Assert.Equal("200,0 0,0 0,0", Places(grid));
        // Passing true uses the child order for this call only; the list stays set and rules again
        // in the next plain call.
        grid.Reposition(true);
        Assert.Equal("0,0 100,0 200,0", Places(grid));
        grid.Reposition();
        Assert.Equal("200,0 100,0 0,0", Places(grid));
        grid.SetCustomSortedList<Widget>(null);
        grid.Reposition();
        Assert.Equal("0,0 100,0 200,0", Places(grid));
    }

    [Fact]
    public void A_hidden_grid_is_sorted_without_its_own_inactive_children()
    {
        // The grid itself is inactive here, so hideInactive must go by each child's own state, or
        // no child would be left. S1 drops out, and S2 sorts before z and takes cell 0.
        var grid = Make(3, g => (g.sorting, g.hideInactive) = (UIGrid.Sorting.Alphabetic, true));
        grid.Object.Children[0].Name = "z";
        grid.Object.Children[1].SetActive(false);
        grid.Reposition();
        Assert.Equal(("S2", 0f), (grid.GetChildList(false)[0]!.Name, grid.Object.Children[2].Transform.LocalPosition.X));
        Assert.Equal(100, grid.Object.Children[0].Transform.LocalPosition.X);
    }

    [Fact]
    public void It_lays_out_once_when_shown_and_once_when_asked_to()
    {
        var layouts = 0;
        var grid = Make(2, g => g.onReposition += () => layouts++);
        grid.animateSmoothly = true;
        grid.Object.SetActive(true);
        Step(3);
        // After its layout on activation the grid has disabled itself, so further frames add none.
        Assert.Equal(("0,0 100,0", 1, false), (Places(grid), layouts, grid.Enabled));
        grid.repositionNow = false;
        Step();
        // Two requests before the next frame count as one, which brings the total to 2.
        grid.repositionNow = true;
        grid.repositionNow = true;
        Step(2);
        Assert.Equal(2, layouts);
    }

    // A grid that is activated during a frame must arrange its children before this frame is drawn.
    [Fact]
    public void It_is_in_order_in_the_first_frame_that_shows_it()
    {
        var grid = Make(2);
        var shower = new SceneObject("shower").AddComponent<Shower>();
        shower.what = grid.Object;
        // A single step must cover both the activation and the layout; a second one would hide a
        // layout that comes a frame late.
        Step();
        Assert.Equal("0,0 100,0", Places(grid));
    }

    public class Shower : Component
    {
        public SceneObject? what;
        protected override void OnUpdate() => what!.SetActive(true);
    }

    [Theory]
    [InlineData(1, 3, 2, 2)]
    [InlineData(1, 0, 0, 0)]
    [InlineData(3, 6, 6, 3)]
    public void The_first_cell_in_view_is_known_from_the_panel(int perLine, int firstInView, int withMargin, int byPlace)
    {
        var view = new SceneObject("View", UI).AddComponent<Panel>();
        view.clipping = Clipping.Hard;
        view.SetSize(400, 200);
        var grid = Make(0);
        grid.Object.SetParent(view.Object);
        grid.maxPerLine = perLine;
        var line = firstInView / perLine;
        // Scrolls the grid until this line is just below the upper edge of the view.
        grid.Transform.LocalPosition = new(-150, 90 + line * 50, 0);
        Assert.Equal(withMargin, grid.GetFirstSeenIndex(100, true));
        Assert.Equal(byPlace, grid.GetFirstSeenIndex(100));
        Assert.Equal(0, grid.GetFirstSeenIndex(0, true));
        grid.arrangement = UIGrid.Arrangement.CellSnap;
        Assert.Equal(0, grid.GetFirstSeenIndex(100, true));
    }

    // Compares the computed index with a simple search that checks each cell in order.
    [Fact]
    public void The_first_cell_in_view_is_the_one_that_a_look_at_each_cell_finds()
    {
        // The fixed seed makes each run test the same grids, so a failure can be repeated.
        var random = new Random(7);
        var view = new SceneObject("View", UI).AddComponent<Panel>();
        view.clipping = Clipping.Hard;
        var grid = Make(0);
        grid.Object.SetParent(view.Object);
        var found = 0;
        for (var i = 0; i < 3000; i++)
        {
            view.SetSize(random.Next(20, 500), random.Next(20, 500));
            // These casts depend on the numbers of the enum members: 0 and 1 must be the
            // arrangements in lines, since Walk has no model for CellSnap.
            grid.arrangement = (UIGrid.Arrangement)random.Next(2);
            grid.pivot = (Pivot)random.Next(9);
            (grid.maxPerLine, grid.cellWidth, grid.cellHeight) = (random.Next(6), random.Next(1, 90), random.NextSingle() * 90);
            grid.Transform.LocalPosition = new(random.NextSingle() * 600 - 300, random.NextSingle() * 600 - 300, 0);
            var (count, isVertical) = (random.Next(1, 60), random.Next(2) == 0);
            var expected = Walk(grid, view, count, isVertical);
            Assert.Equal(expected, grid.GetFirstSeenIndex(count, isVertical));
            // Zero also results when no cell is in view, so only results above zero are counted.
            found += expected > 0 ? 1 : 0;
        }
        // The test only means something if the first cell is visible in some of the random grids and hidden in others.
        Assert.InRange(found, 300, 2700);
    }

    static int Walk(UIGrid grid, Panel view, int count, bool isVertical)
    {
        // Below 1 there is no limit, and one line holds all cells.
        var perLine = grid.maxPerLine < 1 ? count : grid.maxPerLine;
        // Rounds up: 7 cells with 3 per line give 6 / 3 + 1 = 3 lines. The count must be at least
        // 1.
        var lines = (count - 1) / perLine + 1;
        var fraction = grid.pivot.Fraction();
        var isHorizontal = grid.arrangement == UIGrid.Arrangement.Horizontal;
        var (columns, rows) = isHorizontal ? (perLine, lines) : (lines, perLine);
        // This is the pivot's offset from the first cell's centre, measured between the centres of
        // the outer cells, hence the - 1. Y is negative because rows run downwards, and a top
        // pivot with fraction 1 leaves it at zero.
        var shift = new Vector2((columns - 1) * grid.cellWidth * fraction.X, -(rows - 1) * grid.cellHeight * (1 - fraction.Y));
        var place = new Vector2(grid.Transform.LocalPosition.X, grid.Transform.LocalPosition.Y);
        // Along the scroll axis a cell counts as seen from 10 units outside the view; across it,
        // its centre must lie within the view.
        var reach = isVertical ? new Vector2(0, grid.cellHeight / 2 + 10) : new(grid.cellWidth / 2 + 10, 0);
        for (var i = 0; i < count; i++)
        {
            var (x, y) = isHorizontal ? (i % perLine, i / perLine) : (i / perLine, i % perLine);
            var at = place + new Vector2(grid.cellWidth * x, -grid.cellHeight * y) - shift;
            // With single-cell lines the answer is one cell early, as a margin. With longer lines,
            // a hit anywhere in the first line gives 0, and a later hit gives its own index.
            if (IsIn(at + reach) || IsIn(at - reach))
                return i == 0 ? 0 : grid.maxPerLine <= 1 ? i - 1 : i < grid.maxPerLine ? 0 : i;
        }
        return 0;

        bool IsIn(Vector2 p) => p == Vector2.Clamp(p, view.ClipMin, view.ClipMax);
    }

    [Fact]
    public void A_few_slots_give_the_size_of_the_whole_list()
    {
        var grid = Make(4);
        (grid.maxPerLine, grid.fillBefore, grid.fillAfter) = (1, 50, 46);
        // The bounds cover 50 + 4 + 46 = 100 cells of height 50, so 5000. They begin at place 0,
        // whose centre is at 0, which puts the top at 25 although the first real slot is at place
        // 50.
        grid.RepositionForRollingGrid();
        grid.CalcBound(out var whole, grid.Transform);
        Assert.Equal(new Vector3(100, 5000, 0), whole.Size);
        Assert.Equal(25, whole.Max.Y);
    }

    public sealed class LeavingSlot : Component
    {
        public void Leave() => Object.Destroy();
        /// <summary>
        /// Runs while the slot is being destroyed, so the grid must still be reachable from it and
        /// must already leave this slot out.
        /// </summary>
        protected override void OnDestroyed() => GetComponentAbove<UIGrid>()!.Reposition(true);
    }

    [Fact]
    public void A_slot_that_destroys_itself_at_a_click_closes_its_gap_in_that_call()
    {
        var slots = string.Concat(
            "ABC".Select(
                name => $"""<Object name="{name}"><Widget width="80" height="80" /><LeavingSlot /><Button onClick="LeavingSlot.Leave" /></Object>"""));
        Show($"""<Layout name="Grid"><UIGrid cellWidth="100" />{slots}</Layout>""");
        Pointers.Tap(Place("B"));
        // No frame runs between the tap and this check, so C must have moved from 200 to 100
        // within the tap itself.
        Assert.Equal([("A", 0f), ("C", 100f)], Shown.Children.Select(slot => (slot.Name, slot.Transform.LocalPosition.X)));
        // The extra frame brings out errors that only appear after the destruction, such as a
        // later use of the lost slot.
        Step();
        Assert.Empty(Errors);
    }
}
