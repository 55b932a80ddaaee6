/*
 * Checks when an item list is drawn again and what the item screen does with its tabs. ShowList
 * builds a tab layer with a Drawn list in it, the tests fire events by name on the item and hero
 * managers, and Draws tells how many of them led to a drawing. A visible list may react at once,
 * while a hidden one has to remember the event until its layer is shown. The last test covers
 * TabSetController, which shares static tab names with other screens.
 */
using Larkfield.Tests.State;

namespace Larkfield.Tests.Binding;

public sealed class ItemScreenTests : BindingTest
{
    readonly ItemDataManager items;
    readonly UnitDataManager heroes;

    public ItemScreenTests() => (items, heroes) = (MainDataManager.itemMgr!, MainDataManager.unitMgr!);

    public override void Dispose()
    {
        // The tab name is static, so it would leak into the next test.
        MakeComposeParent.tabName = "";
        base.Dispose();
    }

    public sealed class Drawn : ListController
    {
        public int Draws;

        /// <summary>Counts how often the list is drawn, then draws it as the real list does.</summary>
        public override void _drawList()
        {
            Draws++;
            // The base class finds its list through these two names, so they must be set before it
            // runs. ShowList registers the Bag they refer to.
            dataManager = nameof(Bag);
            dataMethod = nameof(Bag.getItems);
            base._drawList();
        }
    }

    sealed class Bag : DataManager
    {
        public override Type getDataType() => typeof(rk.UserItem);
        public List<rk.UserItem> getItems() => [];
    }

    Drawn ShowList(string tab)
    {
        Manage(new Bag());
        Slots("<Layout name='ItemSlot'><DataMapper /></Layout>");
        // With redraw off the list doesn't draw on its own at the start, so Draws counts from 0.
        Show($"<Layout name='L'><Object name='Layer'><VLTabLayer TabKey='{tab}' /><Object name='List'><UIGrid /><GridMapper child_key='ItemSlot' /><Drawn redraw='false' /><ItemListUpdateSetter /></Object></Object></Layout>");
        return Get<Drawn>();
    }

    [Fact]
    public void A_hidden_list_is_drawn_once_when_it_is_shown_after_a_change()
    {
        items.Own(new rk.UserItem { LAST_AT = 100 });
        var list = ShowList("EQUIP");
        var layer = Find("Layer");
        layer.SetActive(false);
        items.Own(new rk.UserItem { LAST_AT = 102 });
        // The layer is hidden, so the event must only be remembered. The first showing draws once
        // and uses it up; the second draws nothing.
        items.Fire("onItemListRedraw");
        Assert.Equal(0, list.Draws);
        layer.SetActive(true);
        layer.SetActive(false);
        layer.SetActive(true);
        Assert.Equal(1, list.Draws);

        items.Own(new rk.UserItem { LAST_AT = 103 });
        // The visible list already shows the new item, so this event must not draw it again.
        items.Fire("onItemListRedraw");
        heroes.Fire("onItemListReloadData");
        // Hiding and showing again proves that the two events before were not kept for later
        // either.
        layer.SetActive(false);
        layer.SetActive(true);
        Assert.Equal(1, list.Draws);
        // A destroyed list must have stopped listening, or this event would reach it and log an
        // error.
        list.Object.Destroy();
        items.Fire("onItemSortOrderChanged");
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Only some pairs of tab and order count: RUNE follows POWER but not LEVEL, and MATERIAL
    /// doesn't follow POWER.
    /// </summary>
    [Theory]
    [InlineData("RUNE", "LEVEL", 0)]
    [InlineData("RUNE", "POWER", 1)]
    [InlineData("MATERIAL", "POWER", 0)]
    [InlineData("EQUIP", "POWER", 1)]
    public void Another_order_redraws_the_lists_that_follow_it(string tab, string sort, int expected)
    {
        var list = ShowList(tab);
        items.sortTab = sort;
        items.Fire("onItemSortOrderChanged");
        Assert.Equal(expected, list.Draws);
        // The same event while hidden is made up for on showing, so a list that follows the order
        // ends at 1 + 1 = 2 draws and the others stay at 0.
        Find("Layer").SetActive(false);
        items.Fire("onItemSortOrderChanged");
        Find("Layer").SetActive(true);
        Assert.Equal(expected * 2, list.Draws);
    }

    [Fact]
    public void An_item_screen_gives_back_its_tabs_when_it_closes()
    {
        Show("""
            <Layout name="L">
              <TabSetController><TabSetter>
                <TabSetter DefaultTab="GEAR" FilterList="SWORD,ARMOR" /><TabSetter DefaultTab="REST" FilterList="ARMOR,SKIN" /></TabSetter></TabSetController>
              <Object name="Tabs"><VLTabManager tabGroup="BAG" /><Object name="A"><VLTab TabGroup="BAG" TabKey="ALL" IsDefault="true" /></Object><Object name="B"><VLTab TabGroup="BAG" TabKey="SKIN" /></Object></Object>
              <Object name="Bag" /><Object name="Collection" />
            </Layout>
            """);
        var (screen, tabs) = (Get<TabSetController>(), Get<VLTabManager>());
        // ARMOR is in both filter lists and the first match wins. A name found in no list comes
        // back unchanged.
        Assert.Equal(("GEAR", "REST", "OTHER"),
            (screen.FindBenTabName("ARMOR"), screen.FindBenTabName("SKIN"), screen.FindBenTabName("OTHER")));
        tabs.setTab2("SKIN");
        screen.TabSet(tabs);
        screen.SetSubTab(tabs);
        screen.setInvenSize(Find("Bag"), Find("Collection"));
        Assert.Equal((false, true, "SKIN", "REST"),
            (Find("Bag").ActiveSelf, Find("Collection").ActiveSelf, MakeComposeParent.tabName,
                VLTabManager.getTabMenu("BAG")));
        // Closing the screen must put the group back on its default tab and clear the shared name.
        Shown.SetActive(false);
        Assert.Equal(("ALL", ""), (VLTabManager.getTabMenu("BAG"), MakeComposeParent.tabName));

        Popups("""<Layout name="AutoSellPopup2" />""");
        screen.ShowAutoSell();
        // With a main target set the popup is refused, so just this second call gives a toast.
        MakeComposeParent.setMainTarget(new() { ITEM_SEQ = 1 });
        screen.ShowAutoSell();
        // Undone before the checks, so that a failing check doesn't leave the static target
        // behind.
        MakeComposeParent.setMainTarget(null);
        Assert.True(PopupManager.hasPopup("AutoSellPopup2"));
        Assert.Equal(["아이템 등록 중에는 사용할 수 없습니다."], Toasts);
    }
}
