/*
 * Checks the controllers that fetch a list from a data manager by method name and hand it to the
 * grid beside them. Shop stands in for the manager: it notes its arguments and turns them into
 * item names, so both Calls and the texts on screen show what a controller passed. ListController
 * calls the data method directly. CallBackListController first calls a pre method with a callback,
 * which the tests invoke by hand through Reply to play the server's answer. The remaining tests
 * cover loading without a list, and choices passed from one list back to another.
 */
namespace Larkfield.Tests.Binding;

public sealed class ListControllerTests : BindingTest
{
    // A data source whose lists consist of the arguments that it was called with.
    sealed class Shop : DataManager
    {
        public readonly List<string> Calls = [];
        /// <summary>
        /// Holds the callback of the latest request only. Until a test invokes it, the list waits
        /// as it would for a server.
        /// </summary>
        public Action? Reply;
        public int Loads;

        public override Type getDataType() => typeof(rk.Item);
        public List<rk.Item> getWares(string filter, string kind) => Answer(filter, kind);
        public List<rk.Item> getAll() => Answer("all");
        public List<rk.Item> getSold(string day) => Answer("sold " + day);
        public void askSold(string day, Action done) => Reply = done;
        public List<rk.Item> getBroken() => throw new InvalidOperationException("broken");
        public void load(Action done) => Loads++;
        /// <summary>
        /// Notes its call, so an empty Calls proves that the private method was not reached.
        /// </summary>
        void getSecret() => Calls.Add("secret");

        /// <summary>
        /// One item per argument: getWares("blunt", "new") notes "blunt,new" and gives two slots,
        /// read as "blunt|new".
        /// </summary>
        List<rk.Item> Answer(params string[] names)
        {
            Calls.Add(string.Join(",", names));
            return [.. names.Select(n => new rk.Item { ITEM_NAME = n })];
        }
    }

    const string Slot = """
        <Layout name="ListSlot"><Widget width="80" height="40" /><BoxCollider /><DataMapper class_name="Item" /><ListItemController />
          <Object name="Name"><Label /><PropertyMapper property_name="ITEM_NAME" /></Object></Layout>
        """;

    readonly Shop shop;

    public ListControllerTests()
    {
        Slots(Slot);
        shop = Manage(new Shop());
    }

    void ShowList(string controller, bool active = true)
        => Show(
            $"<Layout name='L'><Object name='List' active='{active}'><UIGrid maxPerLine='1' cellHeight='40' /><GridMapper child_key='ListSlot' />{controller}</Object></Layout>");

    [Fact]
    public void A_list_draws_what_the_managers_method_gives()
    {
        // The setting's key is the prefix plus the filter value. Its text "sword, Axe" reaches the
        // method as "SWORD,AXE", in capitals and without the space. The quotes keep its comma from
        // splitting the column.
        Tables("SETTING: SETTING_KEY,SETTING_VALUE; WARES_sharp,\"sword, Axe\"");
        LogLines.Clear();   // discard the warnings about missing tables
        ShowList(
            "<ListController dataManager='Shop' dataMethod='getWares' FilterSettingPrefix='WARES_' filterValue='sharp' parameter='new' />");
        var list = Get<ListController>();
        Assert.Equal("SWORD,AXE|new", Texts(Find("List")));
        // The filter is sharp already, so this must not load. The change to blunt loads once, and
        // SetFilterDraw loads even though nothing changed. No setting exists for blunt, so it is
        // passed as it is.
        list.SetFilter("sharp");
        list.SetFilter("blunt");
        list.SetFilterDraw("blunt");
        Assert.Equal(["SWORD,AXE,new", "blunt,new", "blunt,new"], shop.Calls);

        // An empty parameter is not passed on, which leaves one argument for a method that needs
        // two. The list logs this and keeps its old rows.
        list.parameter = "";
        list.doRedraw();
        Assert.Equal(["List method getWares - param not match req: 2 / passed: 1", "blunt"], Errors);
        Assert.Equal("blunt|new", Texts(Find("List")));
    }

    [Fact]
    public void A_hidden_list_draws_when_it_is_shown()
    {
        ShowList("<ListController dataManager='Shop' dataMethod='getAll' />", active: false);
        var (list, done) = (Get<ListController>(), 0);
        list.onDrawDone += () => done++;
        // An inactive list doesn't call the manager. The request is met by the first showing, and
        // the second showing adds no load.
        list.doRedraw();
        Assert.Empty(shop.Calls);
        Find("List").SetActive(true);
        Find("List").SetActive(false);
        Find("List").SetActive(true);
        Assert.Equal((1, 1), (shop.Calls.Count, done));
        list.drawDirect = true;
        Find("List").SetActive(false);
        Find("List").SetActive(true);
        // The list must load again, but raise `onDrawDone` only the first time.
        Assert.Equal((2, 1), (shop.Calls.Count, done));
    }

    [Theory]
    [InlineData("getNothing", "load method is null")]
    [InlineData("getSecret", "load method is null")]   // A list can't call a private method of the data manager.
    public void An_unknown_method_is_told(string method, string message)
    {
        ShowList($"<ListController dataManager='Shop' dataMethod='{method}' />");
        Assert.Contains(LogLines, l => l.Text == message);
        Assert.Empty(shop.Calls);
    }

    public sealed class Choices : ListController
    {
        public readonly List<object?> Clicked = [];

        public override bool listItemClicked(object?[] param)
        {
            Clicked.Add(param[0]);
            return true;
        }
    }

    [Fact]
    public void A_touched_slot_tells_its_list_once()
    {
        ShowList("<Choices dataManager='Shop' dataMethod='getAll' />");
        var (choices, slot) = (Get<Choices>(), Find("List/ListSlot"));
        // Switching the slot off and on must not attach its click handler a second time, or the
        // single click below would count twice.
        slot.SetActive(false);
        slot.SetActive(true);
        Step();
        Click("List/ListSlot");
        Assert.Equal("all", Assert.IsType<rk.Item>(Assert.Single(choices.Clicked)).ITEM_NAME);

        slot.GetComponent<UIButtonHandler>()!.InvokeHandler();   // a click by code instead of by the player
        // The slot holds an Item, so under another class name its data no longer fits and the
        // third click passes null.
        slot.GetComponent<DataMapper>()!.class_name = "Stage";
        Click("List/ListSlot");
        Assert.Equal((3, null), (choices.Clicked.Count, choices.Clicked[2]));
    }

    /// <summary>
    /// The placeholder takes one more attribute per test. askSold gets the parameter and a
    /// callback; getSold is called with the same parameter once that callback has run.
    /// </summary>
    const string Following =
        "<CallBackListController dataManager='Shop' preMethod='askSold' dataMethod='getSold' parameter='today' showLoading='true' {0} />";

    [Fact]
    public void A_list_of_the_server_is_drawn_when_it_has_come()
    {
        ShowList(string.Format(Following, "drawDirect='true'"));
        Assert.True(MainDataManager.IsLoading());
        Assert.Empty(shop.Calls);
        shop.Reply!();
        Assert.Equal(("sold today", false), (Texts(Find("List")), MainDataManager.IsLoading()));

        var list = Get<CallBackListController>();
        // Asks the server again, which puts the popup up and replaces Reply.
        list.tabClicked("A");
        var late = shop.Reply;
        // A second click on the same tab while the answer is awaited must not ask again, so Reply
        // stays the same object.
        list.tabClicked("A");
        Assert.Same(late, shop.Reply);
        Assert.True(MainDataManager.IsLoading());
        // Nobody is left to take the answer, so the list must take its popup down as it goes. The
        // late answer must then neither load nor fail: Calls still holds just the first load.
        list.Object.Destroy();
        Assert.False(MainDataManager.IsLoading());
        late!();
        Assert.Single(shop.Calls);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The faults lie in the pre method or in the data method, each time once as an unknown name
    /// and once as a failing call. A null message means that the fault has to appear in Errors
    /// instead of as a known log line.
    /// </summary>
    [Theory]
    [InlineData("noMethod", "getSold", "pre method is null")]
    [InlineData("getBroken", "getSold", null)]
    [InlineData("askSold", "noMethod", "load method is null")]
    [InlineData("askSold", "getBroken", null)]
    public void No_fault_leaves_the_loading_popup_up(string pre, string method, string? message)
    {
        ShowList(string.Format(Following, "drawDirect='true'").Replace("askSold", pre).Replace("getSold", method));
        // There is no reply when the pre method itself was at fault.
        if (shop.Reply is { } reply)
            Guard.Run(reply);
        Assert.False(MainDataManager.IsLoading());
        if (message != null)
            Assert.Contains(LogLines, l => l.Text == message);
        else
            Assert.NotEmpty(Errors);
    }

    [Fact]
    public void A_list_follows_the_record_beside_it()
    {
        Show("<Layout name='L'><Object name='Day'><DataMapper /></Object><Object name='List'><UIGrid /><GridMapper child_key='ListSlot' />"
            + string.Format(Following, "prevDataMapper='Day'") + "</Object></Layout>");
        var day = Get<DataMapper>("Day");
        var asked = 0;
        // Answers an open request, if there is one, and compares the total so far. Clearing Reply
        // afterwards makes the next call see new requests only.
        void Count(int expected)
        {
            asked += shop.Reply != null ? 1 : 0;
            shop.Reply?.Invoke();
            shop.Reply = null;
            Assert.Equal(expected, asked);
        }
        Count(0);
        day.setData("monday");
        Count(1);
        Find("List").SetActive(false);
        // The list is hidden, so the new record must wait. Showing the list asks once, and showing
        // it again with the same record doesn't.
        day.setData("tuesday");
        Count(1);
        Find("List").SetActive(true);
        Count(2);
        Find("List").SetActive(false);
        Find("List").SetActive(true);
        Count(2);
    }

    /// <summary>
    /// AWAKE and START come once in the life of an object, while ENABLE comes again when the layout
    /// is switched back on.
    /// </summary>
    [Theory]
    [InlineData("AWAKE", 1)]
    [InlineData("START", 1)]
    [InlineData("ENABLE", 2)]
    public void Loads_happen_at_the_chosen_moment(string moment, int expected)
    {
        Show($"<Layout name='L'><ListLoadController dataManager='Shop' dataMethod='load' actionType='{moment}' /></Layout>");
        Shown.SetActive(false);
        Shown.SetActive(true);
        Step();
        Assert.Equal(expected, shop.Loads);
    }

    [Fact]
    public void A_choice_from_a_second_list_comes_back_once()
    {
        Show("""
            <Layout name="L">
              <ShortCutListPreset><items><ShortCutAtItem atName="GEMS" tr="Gems" /></items></ShortCutListPreset>
              <Object name="Slots"><Picker shortCutObj="L" childListShortKey="GEMS" /></Object>
              <Object name="Gems"><SelectListChildController redraw="false" /></Object>
            </Layout>
            """);
        var (parent, child) = (Get<Picker>("Slots"), Get<SelectListChildController>("Gems"));
        parent.redraw = false;
        parent.listItemClicked([]);
        // Opening the second list twice must not link the parent twice, or ruby would arrive two
        // times.
        parent.listItemClicked([]);
        Assert.False(child.listItemClicked(["ruby"]));
        Assert.Equal(["ruby"], parent.Chosen);
        // Hiding the second list ends the link: the next choice returns true instead of false and
        // no longer reaches the parent.
        Find("Gems").SetActive(false);
        Assert.True(child.listItemClicked(["opal"]));
        Assert.Single(parent.Chosen);
    }

    public sealed class Picker : SelectListParentController
    {
        public readonly List<object?> Chosen = [];

        public override bool onSelectComplete(object? o)
        {
            Chosen.Add(o);
            return base.onSelectComplete(o);
        }
    }
}
