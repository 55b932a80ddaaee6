/*
 * Feeds lists to GridMapper, TableMapper and PartyGridMapper and checks which slots they make, in
 * what order and where these stand. The constructor registers the slot templates first, then shows
 * a layout that refers to them by name; the tests use the mapper found there or build one of their
 * own. Rows are mostly read back from the scene, sorted by position, so one check covers both the
 * binding of the data and the layout. Chosen and Hook are components that record the calls they
 * get from the mapper.
 */
using System.Collections;

namespace Larkfield.Tests.Binding;

public sealed class GridMapperTests : BindingTest
{
    sealed class Item : HaveMapperUpdate
    {
        public int KEY;
        public string NAME = "";
        public override string ToString() => NAME;
    }

    const string Slot = """
        <Layout name="GridSlot"><Widget width="80" height="40" /><BoxCollider /><DataMapper class_name="Item" /><Chosen />
          <Object name="Name"><Label /><PropertyMapper property_name="NAME" /></Object></Layout>
        """;

    /// <summary>
    /// With showLoading on, setData has a loading popup to take down again, which gives the
    /// IsLoading checks their meaning. One cell per line makes the rows run downwards, 40 apart.
    /// </summary>
    const string List = """
        <Layout name="GridList">
          <Object name="View"><Panel clipping="Hard" baseClipRegion="0 0 100 100" /><ScrollView />
            <Object name="Grid" at="0 30"><UIGrid maxPerLine="1" cellWidth="80" cellHeight="40" /><GridMapper child_key="slot/GridSlot" showLoading="true" /></Object></Object>
        </Layout>
        """;

    /// <summary>
    /// Told is shared by the slots, so it keeps the order of calls across them. Being static it
    /// outlives a test, hence the Clear in the constructor.
    /// </summary>
    public sealed class Chosen : Component, ISelectableSlot
    {
        public static readonly List<string> Told = [];
        public void OnSelected(bool flag) => Told.Add($"{GetComponent<DataMapper>()!.data} {flag}");
        public void SetEnd() => Told.Add("end");

        /// <summary>Fails if the slot is created before it has its data.</summary>
        protected override void OnCreated() => Assert.NotNull(GetComponent<DataMapper>()!.data);
    }

    readonly GridMapper grid;

    public GridMapperTests()
    {
        Slots(Slot, "<Layout name='TowerLayerBottomSlot'><Widget height='30' /></Layout>",
            "<Layout name='TowerLayerTopSlot'><Widget height='30' /></Layout>");
        Show(List);
        grid = Get<GridMapper>();
        Chosen.Told.Clear();
    }

    static Item[] Items(params int[] keys) => [.. keys.Select(k => new Item { KEY = k, NAME = "n" + k })];

    /// <summary>
    /// Sorts by height, highest first, so the text reads from top to bottom whatever the order of
    /// the children.
    /// </summary>
    string Rows()
        => string.Join(" ", grid.Object.Children.OrderByDescending(c => c.Transform.LocalPosition.Y).Select(c => Texts(c)));

    [Fact]
    public void A_list_takes_the_place_of_the_last_one_or_follows_it()
    {
        // A child that the mapper did not make. The first setData replaces the content, so this
        // must go too and leave just the three slots.
        new SceneObject("Placeholder", grid.Object);
        grid.setData(Items(1, 2, 3), false);
        Assert.Equal("n1 n2 n3", Rows());
        grid.setData(Items(4, 5), false);
        Assert.Equal("n4 n5", Rows());
        // Appending keeps the two slots that are there, so the mapper then counts 2 + 1 = 3.
        grid.setData(Items(6), true);
        Assert.Equal(("n4 n5 n6", 3), (Rows(), grid.getDrawedDataMapperList().Count));
        // Null leaves the rows alone even when the call asks to replace them, whereas an empty
        // list clears them.
        grid.setData(null, false);
        Assert.Equal("n4 n5 n6", Rows());
        grid.setData(Items(), false);
        Assert.Equal("", Rows());
        Assert.False(MainDataManager.IsLoading());
        Assert.Empty(Errors);
    }

    [Fact]
    public void Slots_are_sorted_by_their_names()
    {
        (grid.name_exp, grid.property_name) = ("ITEM_{}", "KEY");
        var items = Items(9, 10, 8);
        grid.setData(items, false);
        Assert.Equal("n10 n8 n9", Rows());   // sorted as texts, so "10" comes first
        Assert.Equal("ITEM_10", grid.getDrawedDataMapperList()[0].Object.Name);
        (items[0].KEY, items[0].NAME) = (1, "first");
        // The item with key 9 now has key 1. ITEM_1 sorts before ITEM_10, so it moves from last to
        // first. No list is passed: the reload reads the changed items again and renames their
        // slots.
        grid.reloadDrawedDataAndOrder();
        Assert.Equal("first n10 n8", Rows());
        // The array now runs 1, 10, 8, which is also the order by name, so the rows stay the same
        // with manual positions.
        grid.useManualPosition = true;
        grid.setData(items, false);
        Assert.Equal("first n10 n8", Rows());
    }

    [Fact]
    public void Hidden_slots_can_leave_no_gap()
    {
        grid.setData(Items(1, 2, 3), false);
        var slots = grid.getDrawedDataMapperList();
        // The third slot stood at -80. With the second one hidden, the redraw must move it up into
        // the cell at -40.
        slots[1].Object.SetActive(false);
        grid.redrawActiveData();
        Assert.Equal((0f, -40f), (slots[0].Transform.LocalPosition.Y, slots[2].Transform.LocalPosition.Y));
    }

    [Fact]
    public void One_slot_is_selected_until_the_list_is_hidden()
    {
        grid.setData(Items(1, 2), false);
        var slots = grid.getDrawedDataMapperList();
        grid.SelectedSlot = slots[0].GetComponent<Chosen>();
        grid.SelectedSlot = slots[1].GetComponent<Chosen>();
        grid.Object.SetActive(false);
        // The old slot is told False before the new one is told True. Hiding the grid calls SetEnd
        // first and OnSelected(false) after it.
        Assert.Equal(["n1 True", "n1 False", "n2 True", "end", "n2 False"], Chosen.Told);
        Assert.Null(grid.SelectedSlot);
    }

    [Fact]
    public void Whatever_goes_wrong_the_loading_popup_goes()
    {
        // No template has this name, so setData throws, and the popup must go all the same.
        grid.child_key = "Missing";
        Assert.ThrowsAny<Exception>(() => grid.setData(Items(1), false));
        Assert.False(MainDataManager.IsLoading());
        grid.child_key = "GridSlot";
        Assert.ThrowsAny<Exception>(() => grid.setData(Failing(), false));
        // Without its grid the mapper doesn't throw: it logs the error and returns, again with no
        // popup left.
        grid.grid!.Destroy();
        grid.setData(Items(1), false);
        Assert.Contains("No Grid", Errors);
        Assert.False(MainDataManager.IsLoading());

        // A lazy iterator: calling it runs nothing yet. The exception comes when the mapper asks
        // for the second element, in the middle of its work.
        static IEnumerable Failing()
        {
            yield return 1;
            throw new InvalidOperationException("no list");
        }
    }

    public sealed class Hook : GridCallBack
    {
        public int Calls;
        public override void Focus() => Calls++;
    }

    [Fact]
    public void A_hook_is_called_some_time_after_the_layout()
    {
        var hook = grid.Object.AddComponent<Hook>();
        grid.setData(Items(1), false);
        // Focus must come later than 10 steps after setData, but within 40.
        Step(10);
        Assert.Equal(0, hook.Calls);
        Step(30);
        Assert.Equal(1, hook.Calls);
    }

    [Fact]
    public void Tables_hold_rows_and_the_floors_of_the_tower()
    {
        var table = new SceneObject("Table", UI);
        table.AddComponent<Table>();
        var mapper = table.AddComponent<TableMapper>();
        mapper.child_key = "GridSlot";
        Assert.Null(mapper.getTowerData(1));
        mapper.setData(Items(1, 2), false);
        // The slot's widget is 40 high, so the second row stands 40 below the first.
        Assert.Equal((2, -40f),
            (table.Children.Count,
                table.Children[1].Transform.LocalPosition.Y - table.Children[0].Transform.LocalPosition.Y));
        // Here null empties the table, unlike in GridMapper, where it keeps the rows.
        mapper.setData(null, false);
        Assert.Empty(table.Children);
    }

    [Fact]
    public void The_towers_floors_stand_between_its_foot_and_its_top()
    {
        new SceneObject("Data").AddComponent<MainDataProvider>().challengeProv = new() { INFINITE_END_FLOOR = 3 };
        var tower = new SceneObject("Tower", UI);
        tower.AddComponent<Table>();
        var mapper = tower.AddComponent<TableMapper>();
        (mapper.child_key, mapper.name_exp, mapper.property_name) = ("GridSlot", "F{}", "DP_ORDER");
        Transform? touched = null;
        Assert.Null(mapper.getTowerData(1));
        mapper.setTowerData(Enumerable.Range(1, 3).Select(i => new rk.Challenge { DP_ORDER = i }), false,
            floor => touched = floor);
        Assert.Equal(["TowerLayerBottomSlot", "F1", "F2", "F3", "TowerLayerTopSlot"], tower.Children.Select(c => c.Name));
        // A floor beyond the last one gives the last, so 99 finds F3.
        Assert.Equal(("F2", "F3"), (mapper.getTowerData(2)!.Name, mapper.getTowerData(99)!.Name));
        Step();
        // Child 0 is the foot of the tower, so child 1 is the first floor.
        Click(EventCamera.ToPixels(tower.Children[1].Transform.Position, 0));
        Assert.Equal("F1", touched!.Name);
    }

    [Fact]
    public void A_party_has_room_for_four()
    {
        var o = new SceneObject("Party", UI);
        o.AddComponent<UIGrid>().cellWidth = 10;
        var party = o.AddComponent<PartyGridMapper>();
        Transform Fixed(string name) => new SceneObject(name, o).Transform;
        (party.headChildren, party.tailChildren) = ([Fixed("head")], [Fixed("tail")]);
        party.inviteButton = Template("<Layout name='Invite'><Widget /></Layout>");
        party.templates = [Member("ANY", "Common"), Member("KNIGHT", "Knight")];
        var knight = new rk.PartyUserInfo { UnitInfo = new() { hero = new() { HERO_IMG_SPRITE = "KNIGHT" } } };
        // Null and the string get no slot, which leaves three members. The two without UnitInfo
        // take the ANY template, the other the one whose KEY is its sprite name. Three of four
        // places are filled, so the invite button shows, behind the tail.
        party.setData(new object?[] { new rk.PartyUserInfo(), null, knight, "nobody", new rk.PartyUserInfo() }, false);
        Assert.Equal("head Common Knight Common tail Invite", Order());
        // The fourth member fills the party, so the invite button must be inactive now; Order
        // leaves inactive children out.
        party.setData(new[] { knight }, true);
        Assert.Equal("head Common Knight Common Knight tail", Order());

        KeyUnitTemplateItem Member(string key, string name)
            => new()
            {
                KEY = key, TEMPLATE = Template($"<Layout name='{name}'><XUIHero /><DataMapper /></Layout>")
                    .GetComponent<XUIHero>()
            };
        string Order()
            => string.Join(" ",
                o.Children.Where(c => c.ActiveSelf).OrderBy(c => c.Transform.LocalPosition.X).Select(c => c.Name));
    }
}
