/*
 * Drives a scrolling list that shows many records through a small pool of slots. The constructor
 * registers the slot layout and shows a view with a grid and a scroll bar, and each test then
 * hands records to `list` and moves the view by wheel, drag, bar or `BringIntoView`. `Seen` turns
 * the outcome into one string of the visible names, so the tests compare what a player would see
 * and not which slot holds which record.
 */
namespace Larkfield.Tests.Binding;

public sealed class RollingGridMapperTests : BindingTest
{
    /// <summary>
    /// A record for the list. `KEY` and `NAME` carry the same number, so numeric and textual
    /// sorting can be told apart: as text, "n9" comes after "n11".
    /// </summary>
    sealed class Item : HaveMapperUpdate
    {
        public int KEY;
        public string NAME = "", ICON = "any";
        /// <summary>
        /// Being of type `object`, this has no order to sort by, which the sorting test uses to get
        /// its "Unknown Type" error.
        /// </summary>
        public object LIKES = new();
    }

    /// <summary>
    /// The layout's name must match the `child_key` of the mapper, and its height of 40 must match
    /// `cellHeight`, because `Seen` counts on rows of that height.
    /// </summary>
    const string Slot = """
        <Layout name="RollingSlot"><Widget width="280" height="40" /><BoxCollider /><DataMapper class_name="Item" />
          <Object name="Name"><Label fontSize="20" /><PropertyMapper property_name="NAME" /></Object>
          <Object name="Icon"><Sprite width="30" height="30" /><PropertyMapper property_name="ICON" /></Object></Layout>
        """;

    readonly RollingGridMapper list;

    public RollingGridMapperTests()
    {
        Slots(Slot);
        // The view is 200 high and the cells are 40, so exactly five rows fit when the list stands
        // at its start or end.
        Show("""
            <Layout name="RollingList">
              <Object name="View"><Panel clipping="Hard" baseClipRegion="0 0 300 200" /><ScrollView verticalScrollBar="Bar" /><BoxCollider />
                <Object name="Grid"><UIGrid maxPerLine="1" cellWidth="280" cellHeight="40" />
                  <RollingGridMapper child_key="RollingSlot" pool_size="8" showLoading="true" sortKey_field="NONE" sortKey_property="NONE" name_exp="R{}" property_name="KEY" /></Object></Object>
              <Object name="Bar" at="160 0"><Sprite spriteName="any" width="10" height="200" /><ScrollBar foreground="Bar" direction="TopToBottom" /></Object>
            </Layout>
            """);
        list = Get<RollingGridMapper>();
    }

    static List<Item> Items(int count) => [.. Enumerable.Range(0, count).Select(i => new Item { KEY = i, NAME = "n" + i })];

    // Returns the rows that are visible in the view, from top to bottom.
    string Seen()
    {
        var panel = Get<Panel>("View");
        // A row reaches 20 up and down from its centre. It counts when more than 0.1 of it lies
        // inside the clip area, so a row that merely touches the edge is left out. Pooled slots
        // that are not in use are inactive and drop out first.
        return string.Join(" ", list.Object.Children.Where(c => c.ActiveSelf)
            .Select(c => (Text: Texts(c), panel.Transform.ToLocal(c.Transform.Position).Y))
            .Where(r => r.Y + 20 > panel.ClipMin.Y + 0.1f && r.Y - 20 < panel.ClipMax.Y - 0.1f).OrderByDescending(r => r.Y)
            .Select(r => r.Text));
    }

    [Fact]
    public void A_long_list_scrolls_to_its_end_and_back_with_a_few_slots()
    {
        var items = Items(10_000);
        list.setData(items, false);
        Step();
        Assert.Equal("n0 n1 n2 n3 n4", Seen());
        Wheel("View", -3);
        Step(60);
        // Between two row borders the view cuts a row at the top and one at the bottom, so six
        // names show instead of five.
        Assert.Equal("n7 n8 n9 n10 n11 n12", Seen());
        Get<ScrollBar>("Bar").value = 1;
        Step();
        Assert.Equal("n9995 n9996 n9997 n9998 n9999", Seen());
        for (var i = 0; i < 8; i++)
        {
            Drag("View", new(0, -90));
            Step(100);
        }
        Assert.StartsWith("n99", Seen());
        Get<ScrollBar>("Bar").value = 0;
        Step();
        Assert.Equal("n0 n1 n2 n3 n4", Seen());
        // Ten thousand records still use no more than the eight slots of `pool_size`, and the
        // loading display that `showLoading` asks for has ended.
        Assert.Equal((8, false), (list.Object.Children.Count, MainDataManager.IsLoading()));
        Assert.Empty(Errors);
    }

    [Fact]
    public void It_scrolls_to_any_of_its_elements()
    {
        var items = Items(100);
        list.setData(items, false);
        Step();
        // The order makes the list jump forwards and backwards and includes both its last and its
        // first record.
        foreach (var at in (int[])[50, 99, 3, 0])
        {
            list.BringIntoView(items[at]);
            // Splitting compares whole names; a search in the plain string would accept "n30" for
            // "n3".
            Assert.Contains($"n{at}", Seen().Split(' '));
        }
    }

    [Fact]
    public void A_changed_record_redraws_its_one_slot()
    {
        var items = Items(100);
        list.sortKey_field = "KEY";
        list.setData(items, false);
        list.toggleSort("KEY");   // reverses the order, so records move to other slots
        Assert.Equal("n99 n98 n97 n96 n95", Seen());
        items[97].NAME = "new";
        items[98].NAME = "unseen";
        // Only record 97 announces its change. Record 98 is on screen too, but keeps its old text
        // until `reloadDrawedData` draws the visible rows again.
        items[97].DoMapperUpdate();
        Assert.Equal("n99 n98 new n96 n95", Seen());
        list.reloadDrawedData();
        Assert.Equal("n99 unseen new n96 n95", Seen());
    }

    // A slot that is out of use when the list is reloaded must be updated when it is used again.
    [Fact]
    public void Rows_that_scroll_back_into_view_show_what_a_reload_brought()
    {
        var items = Items(20);
        list.setData(items, false);
        // Moving from 0.8 to the end puts slots out of use while they still hold the old names.
        // The records near the end are n10 to n19, so a slot with stale text would bring "n1" into
        // the result.
        Get<ScrollBar>("Bar").value = 0.8f;
        Get<ScrollBar>("Bar").value = 1;
        items.ForEach(item => item.NAME = "new");
        list.reloadDrawedData();
        Get<ScrollBar>("Bar").value = 0.8f;
        Assert.DoesNotContain("n1", Seen());
    }

    [Fact]
    public void Short_lists_leave_slots_out()
    {
        // Starting from the middle of a long list makes sure that the short one is drawn from its
        // top and not at the old scroll position.
        list.setData(Items(100), false);
        Get<ScrollBar>("Bar").value = 0.5f;
        list.setData(Items(3), false);
        // The name comes from `name_exp`, "R{}", with 1 filled in, which is both the place and the
        // `KEY` of the second record.
        Assert.Equal(("n0 n1 n2", "R1"), (Seen(), list.getDrawedDataMapperList()[1].Object.Name));
        Assert.Equal(3, list.Object.Children.Count(c => c.ActiveSelf));
        list.setData(Items(0), false);
        Assert.Equal("", Seen());
        Assert.False(MainDataManager.IsLoading());
    }

    /// <summary>
    /// The records arrive in ascending order, so "n0" stays first both when nothing can be sorted
    /// and when `NAME` is sorted ascending. "NONE" switches sorting off silently, whereas empty
    /// names count as a failed lookup and are logged. The errors are joined into one text, so an
    /// empty string means that there were none.
    /// </summary>
    [Theory]
    [InlineData("NONE", "NONE", "n0", "")]
    [InlineData("", "", "n0", "No Property or Field: ")]
    [InlineData("LIKES", "", "n0", "Unknown Type : Object")]
    [InlineData("NAME", "", "n0", "")]
    public void It_is_sorted_by_what_can_be_sorted(string field, string property, string first, string error)
    {
        (list.sortKey_field, list.sortKey_property) = (field, property);
        list.setData(Items(12), false);
        Assert.StartsWith(first, Seen());
        Assert.Equal(error, string.Concat(Errors));
    }

    [Fact]
    public void The_order_turns_round()
    {
        (list.sortKey_field, list.sortOrder) = ("KEY", RollingGridMapper.SortOrder.None);
        // With the order `None`, the first sort by `KEY` comes out descending.
        list.setData(Items(12), false);
        Assert.Equal("n11 n10 n9 n8 n7", Seen());
        // Toggling the key already in use reverses the order, while a different key starts again
        // with descending.
        list.toggleSort("KEY");
        Assert.Equal(("n0 n1 n2 n3 n4", RollingGridMapper.SortOrder.Ascend), (Seen(), list.sortOrder));
        list.toggleSort("NAME");
        // The names are sorted as text in descending order, so "n9" comes before "n11".
        Assert.Equal("n9 n8 n7 n6 n5", Seen());
    }

    // Resizing the window can show more rows than before without any scrolling.
    [Fact]
    public void A_larger_view_is_filled()
    {
        list.setData(Items(100), false);
        Get<ScrollBar>("Bar").value = 0.5f;
        var before = Seen();
        // At a height of 260 there is room for 6.5 rows of 40, so at least seven must be visible
        // in part. The rows seen before must still be there, side by side and in the same order.
        Get<Panel>("View").SetSize(300, 260);
        Assert.Contains(before, Seen());
        Assert.True(Seen().Split(' ').Length >= 7, Seen());
    }
}
