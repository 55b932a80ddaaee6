/*
 * Tests tabs: `VLTab` objects belong to a group, a `VLTabManager` selects one key per group, and
 * `VLTabLayer` objects show the content for that key. Most tests show a layout, click tabs or call
 * the static methods of the manager, and compare the names that `Seen` returns. Requests made
 * through those static methods are kept by group name outside the layout, so `Dispose` removes
 * them. The last tests cover a select box that unfolds entries and a button that switches other
 * objects.
 */
namespace Larkfield.Tests.Binding;

public sealed class TabTests : BindingTest
{
    /// <summary>
    /// "Wares" serves two keys and "Jewels" one. "Elsewhere" repeats the key GEMS in another group,
    /// so a manager that looked at the key alone would react to the wrong tab.
    /// </summary>
    const string Screen = """
        <Layout name="Shop">
          <VLTabManager tabGroup="SHOP" CheckUpdatedTab="true" onChange="Counter.Count" /><Counter />
          <Object name="Swords" at="-200 0" use="Tab"><VLTab TabGroup="SHOP" TabKey="SWORDS" IsDefault="true" /></Object>
          <Object name="Gems" use="Tab"><VLTab TabGroup="SHOP" TabKey="GEMS" /></Object>
          <Object name="Food" at="200 0" use="Tab"><VLTab TabGroup="SHOP" TabKey="FOOD" /></Object>
          <Object name="Elsewhere" at="0 200" use="Tab"><Toggle group="0" /><VLTab TabGroup="OTHER" TabKey="GEMS" /></Object>
          <Object name="Wares"><VLTabLayer TabGroup="SHOP" TabKey="SWORDS,FOOD" /></Object>
          <Object name="Jewels"><VLTabLayer TabGroup="SHOP" TabKey="GEMS" /></Object>
        </Layout>
        """;

    /// <summary>
    /// Receives the `onChange` call of the manager, which finds the method by the text
    /// "Counter.Count".
    /// </summary>
    public sealed class Counter : Component
    {
        public int Changes;
        public void Count() => Changes++;
    }

    public override void Dispose()
    {
        // The stored setting outlives a test, and "N" would hide flat rate tabs in the tests that
        // follow.
        KeyValueStore.Delete("FLATRATE_YN");
        foreach (var group in new[] { "SHOP", "", "DEFAULT" })
            VLTabManager.removeTabMenu(group);
        base.Dispose();
    }

    // Returns the names of the selected tab and of the content that is visible for it.
    string Seen()
        => string.Join(" ",
            Shown.Children.Where(c => c.GetComponent<Toggle>() is { value: true } || c.GetComponent<VLTabLayer>().Alive()
                && c.ActiveSelf).Select(c => c.Name));

    [Fact]
    public void A_touch_goes_to_another_tab()
    {
        Show(Screen);
        Assert.Equal("Swords Wares", Seen());
        Click("Gems");
        Assert.Equal("Gems Jewels", Seen());
        // Showing the screen and the first click may already have raised the count, so the test
        // compares against the number reached here.
        var changes = Get<Counter>().Changes;
        Click("Gems");
        // A click on the tab that is already selected is not a change.
        Assert.Equal(changes, Get<Counter>().Changes);
        Click("Food");
        Assert.Equal(("Food Wares", changes + 1), (Seen(), Get<Counter>().Changes));
        // The default tab counts as opened too, and the keys stand in the order in which they were
        // first selected.
        Assert.Equal(["SWORDS", "GEMS", "FOOD"], Get<VLTabManager>().OpenedTabList);
        Assert.Equal("Wares", Get<VLTabManager>().getSelectedTabLayer("SHOP")!.Name);
        Click("Elsewhere");   // This tab is in another group, so the first group keeps its selected tab.
        Assert.Equal("Food Elsewhere Wares", Seen());
        // Going back is asked of the tab to return to, not of the one that is selected now.
        Find("Swords").GetComponent<VLTab>()!.DoBack();
        Assert.StartsWith("Swords", Seen());
    }

    [Fact]
    public void Others_choose_the_tab_by_the_groups_name()
    {
        // Comes before `Show` because the manager reads the request when it appears. The request
        // wins over the tab marked `IsDefault`.
        VLTabManager.setTabMenu("SHOP", "FOOD");
        Show(Screen);
        Assert.Equal("Food Wares", Seen());
        // The request is used up by the first showing, so it doesn't decide later ones.
        Assert.Equal("", VLTabManager.getTabMenu("SHOP"));
        VLTabManager.changeTabMenu("SHOP", "GEMS");
        // No manager on this screen serves the group OTHER, so the call must leave SHOP alone
        // although SHOP has a tab with that key.
        VLTabManager.changeTabMenu("OTHER", "SWORDS");
        Assert.Equal("Gems Jewels", Seen());
        Shown.SetActive(false);
        VLTabManager.changeTabMenu("SHOP", "FOOD");
        Shown.SetActive(true);
        // `changeTabMenu` has no effect on a tab manager that is hidden.
        Assert.Equal("Gems Jewels", Seen());
        // Without this flag the manager keeps its tab while hidden, as the lines above show. With
        // it, each showing starts on the default tab.
        Get<VLTabManager>().isDefaultOnEnable = true;
        Shown.SetActive(false);
        Shown.SetActive(true);
        Assert.Equal("Swords Wares", Seen());
    }

    [Fact]
    public void Unsaved_changes_come_first()
    {
        Show(Screen);
        Action? leave = null;
        Popups();
        // When the player confirms, the checker passes on a continuation that carries out the held
        // tab change. The test stores it in `leave` to decide itself when the change happens.
        MenuChangeChecker.AddChecker("저장", "저장할까요?", go => leave = go, null);
        Click("Gems");
        // The tab must not change before the player has answered the question about unsaved changes.
        Assert.Equal("Swords Wares", Seen());
        Answer();
        leave!();
        Assert.Equal("Gems Jewels", Seen());
        // Skips the question for this manager, but the checker stays registered: with the flag off
        // again, the next click asks once more.
        Get<VLTabManager>().NoMenuChangeCheck = true;
        Click("Food");
        Assert.Equal("Food Wares", Seen());
        Get<VLTabManager>().NoMenuChangeCheck = false;
        Click("Gems");
        Answer();
        // The layout goes away between the answer and the continuation, which must then end
        // without an error.
        Shown.Destroy();
        leave();
        Assert.Empty(Errors);

        // Confirms the newest popup. It throws when no popup is open, so it also proves that the
        // question was asked.
        static void Answer() => PopupManager.LastPopup()!.GetComponent<PopupConfirmHandler>()!.doOk();
    }

    [Fact]
    public void Two_groups_may_have_tabs_of_one_key()
    {
        // The manager has no `tabGroup` and serves both group "A" and the group with the empty
        // name, each with its own selected tab. The keys are the same in both, so a selection has
        // to go by group and key together.
        Show("""
            <Layout name="L"><VLTabManager />
              <Object name="A1" at="-200 0" use="Tab"><VLTab TabGroup="A" TabKey="ALL" IsDefault="true" /></Object><Object name="A2" use="Tab"><VLTab TabGroup="A" TabKey="NEW" /></Object>
              <Object name="B1" at="-200 90" use="Tab"><Toggle group="0" /><VLTab TabGroup="" TabKey="ALL" /></Object><Object name="B2" at="0 90" use="Tab"><Toggle group="0" /><VLTab TabGroup="" TabKey="NEW" IsDefault="true" /></Object>
            </Layout>
            """);
        Assert.Equal("A1 B2", Seen());
        Click("A2");
        Click("A1");
        Click("B1");
        Assert.Equal("A1 B1", Seen());
        // This call names no group and moves the unnamed one: B2 is selected, while A2 with the
        // same key is not.
        Get<VLTabManager>().setTab2("NEW");
        Assert.Equal("A1 B2", Seen());
        // An empty key selects nothing new, so group A keeps A1.
        Get<VLTabManager>().setTab("A", "", true);
        Assert.Equal("A1 B2", Seen());
    }

    [Fact]
    public void A_drop_down_tab_opens_on_its_first_choice()
    {
        // The choices have a manager of their own inside a hidden object, so it can't select
        // anything until "More" opens them.
        Show("""
            <Layout name="L"><VLTabManager tabGroup="TOP" />
              <Object name="Plain" at="-200 200" use="Tab"><VLTab TabGroup="TOP" TabKey="PLAIN" IsDefault="true" /></Object>
              <Object name="More" at="0 200" use="Tab"><VLTab TabGroup="TOP" TabKey="MORE" /><VLDropDownTab TabGroup="TOP" TabKey="MORE" IsLeaf="false" childSlots="Choices" /></Object>
              <Object name="Choices" active="false"><VLTabManager tabGroup="IN" />
                <Object name="One" use="Tab"><Toggle group="0" /><VLTab TabGroup="IN" TabKey="1" /></Object>
                <Object name="Two" at="0 -60" use="Tab"><Toggle group="0" /><VLTab TabGroup="IN" TabKey="2" IsDefault="true" /></Object></Object>
            </Layout>
            """);
        Assert.False(Find("Choices").ActiveSelf);
        Click("More");
        Assert.True(Find("Choices").ActiveSelf);
        // The choice comes from `IsDefault` and not from the order, as the tab with key 1 stands
        // first.
        Assert.Equal("2", Get<VLTabManager>("Choices").now_tabKey);
        Click("Plain");
        Assert.False(Find("Choices").ActiveSelf);
    }

    [Fact]
    public void Flat_rates_can_be_off_the_shelf()
    {
        KeyValueStore.Set("FLATRATE_YN", "N");
        Show("""
            <Layout name="L"><Object name="A"><VLTab TabGroup="CASH_STORE" TabKey="FLATRATE_30" /></Object><Object name="B"><VLTab TabGroup="ACCESS_EVENT" TabKey="FLATRATE" /></Object>
              <Object name="C"><VLTab TabGroup="CASH_STORE" TabKey="GEMS" /></Object></Layout>
            """);
        // The first and third tabs share a group and differ in the key, so the setting hides tabs
        // by key and not the whole store.
        Assert.Equal([false, false, true], Shown.Children.Select(c => c.ActiveSelf));
    }

    [Fact]
    public void A_field_unfolds_its_entries()
    {
        Show("""
            <Layout name="L"><Widget width="1200" height="700" /><BoxCollider enabled="false" />
              <VLTabSelectBox SelectBox_Target="Entries" Selected_Label="Field/Text" Cell_Height="40" />
              <Object name="SelectedTab" at="0 100" />
              <Object name="Field" at="0 100"><Widget width="200" height="40" depth="2" /><BoxCollider /><Object name="Text"><Label text="A" /></Object></Object>
              <Object name="Entries" active="false">
                <Object name="E0"><Widget width="200" height="40" depth="2" /><BoxCollider /><Object name="Text"><Label text="A" /></Object></Object>
                <Object name="E1"><Widget width="200" height="40" depth="2" /><BoxCollider /><Object name="Text"><Label text="B" /></Object></Object></Object>
            </Layout>
            """);
        Click("Field");
        Assert.True(Find("Entries").ActiveSelf);
        Click("Entries/E1");
        // Choosing an entry copies its text into the field and folds the list up.
        Assert.Equal((false, "B"), (Find("Entries").ActiveSelf, Read("Field/Text")));
        Click("Field");
        Click(new System.Numerics.Vector2(900, 100));   // a click outside the list closes it
        Assert.False(Find("Entries").ActiveSelf);
        // The layout gives the entry no position, so this one comes from unfolding: 20 is half of
        // the `Cell_Height` of 40.
        Assert.Equal(20, Find("Entries/E1").Transform.LocalPosition.Y, 1e-3);
    }

    public sealed class Judge : Component
    {
        public bool Answer;
        public readonly List<string> Heard = [];
        /// <summary>
        /// The caller passes in a dictionary and reads the decision from its "RESULT" entry, since
        /// the method itself returns nothing.
        /// </summary>
        public void MayOpen(Dictionary<string, bool> answer) => answer["RESULT"] = Answer;
        public void Before() => Heard.Add("before");
    }

    [Fact]
    public void A_touch_can_switch_other_things()
    {
        Show("""
            <Layout name="L"><Judge />
              <Object name="Switch"><Widget width="100" height="100" /><BoxCollider />
                <ToggleLayerUtil targets="Thing" exeConditionTarget="L" exeConditionFunction="MayOpen" preloadTarget="L" preloadFunction="Before" /></Object>
              <Object name="Thing" />
            </Layout>
            """);
        // `Answer` is still false, so the condition refuses and "Thing" stays as it was.
        Click("Switch");
        Assert.True(Find("Thing").ActiveSelf);
        Get<Judge>().Answer = true;
        Click("Switch");
        // Two clicks made one call of `Before`, so the preload function doesn't run for a refused
        // click.
        Assert.Equal((false, 1), (Find("Thing").ActiveSelf, Get<Judge>().Heard.Count));
        var util = Get<ToggleLayerUtil>();
        (util.action, util.InstantiateParent) = (ToggleLayerUtil.Action.Instantiate, Find("Switch"));
        Click("Switch");
        // The copy is placed under `InstantiateParent`, here the switch itself, which had no
        // children before.
        Assert.Single(Find("Switch").Children);
        Find("Thing").Destroy();
        Click("Switch");
        // A destroyed target is reported in the log with the name of the switch, and the click
        // doesn't throw.
        Assert.Contains(LogLines, l => l.Text == "############## TOGGLE TARGET LOST!!!! Switch");
    }
}
