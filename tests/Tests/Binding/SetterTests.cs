/*
 * Tests the components that fetch a value from a data manager by the names of the manager and its
 * method, and put it into labels and layouts. `Player` plays the manager: the constructor
 * registers it, and a test changes `Answer` before it shows the layout or calls `setData`. The
 * later tests cover a cover laid over locked features, which depends on a condition table and the
 * level of the main unit, and a mapper that treats missing values differently.
 */
namespace Larkfield.Tests.Binding;

public sealed class SetterTests : BindingTest
{
    sealed class Player : DataManager
    {
        public object? Answer = 1500;
        public override Type getDataType() => typeof(rk.Item);
        public object? getAnswer() => Answer;
        /// <summary>
        /// Takes a parameter so that a test can name a method which the setter, passing no
        /// arguments, is unable to call.
        /// </summary>
        public object? getOne(int index) => index;
    }

    readonly Player player;

    public SetterTests() => player = Manage(new Player());

    /// <summary>
    /// A number goes through the format: 1500 with "{0:#,0}" gives "1,500". Text appears as it is,
    /// but that bare number format also logs two errors for it. A null leaves the placeholder
    /// empty, so the label reads " G" and loses its "old" text.
    /// </summary>
    [Theory]
    [InlineData("", 1500, "1500", 0)]
    [InlineData("{0:#,0}", 1500, "1,500", 0)]
    [InlineData("{0:#,0}", "many", "many", 2)]
    [InlineData("{0:#,0} G", "many", "many G", 0)]
    [InlineData("{0} G", null, " G", 0)]
    public void A_label_shows_a_managers_answer(string format, object? answer, string expected, int errors)
    {
        player.Answer = answer;
        Show($"<Layout name='L'><Label text='old' /><LabelSetter dataManager='Player' dataMethod='getAnswer' Format='{format}' /></Layout>");
        Assert.Equal((expected, errors), (Get<Label>().text, Errors.Count()));
    }

    [Fact]
    public void A_layout_shows_a_managers_record()
    {
        player.Answer = new rk.Item { ITEM_NAME = "등불" };
        Show("""
            <Layout name="L"><DataMapper /><DataMapperSetter dataManager="Player" dataMethod="getAnswer" />
              <Object name="Name"><Label /><PropertyMapper property_name="ITEM_NAME" defaultValue="nothing" /></Object></Layout>
            """);
        Assert.Equal("등불", Read("Name"));
        player.Answer = null;
        Shown.SetActive(false);
        Get<DataMapperSetter>().setData();
        Assert.Equal("등불", Get<Label>("Name").text);   // A hidden component must not update until it is shown again.
        Shown.SetActive(true);
        // Being shown again makes the setter ask the manager anew. The answer is now null, so the
        // `defaultValue` of the property mapper appears.
        Assert.Equal("nothing", Get<Label>("Name").text);
        Get<DataMapperSetter>().dataMethod = "getOne";
        Get<DataMapperSetter>().setData();
        // A method with the wrong number of parameters ends in a logged message, not in an
        // exception.
        Assert.Equal(["List method getOne - param not match req: 1 / passed: 0"], Errors);
    }

    [Fact]
    public void A_closed_part_of_the_game_has_a_cover_that_says_why()
    {
        // The part before the semicolon names the table and its columns, the rest is one row. It
        // keeps ARENA closed until the main unit reaches level 10, so level 9 shows the cover and
        // level 10 removes it.
        Tables("DISPLAY_CONDITION: SYSTEM_TYPE,CHECK_TYPE,CHECK_VALUE,LOCKED_STRING; ARENA,UNITLV,10,레벨 10에 열립니다");
        var condition = MainDataProvider.getDisplayConditionProvider()!.getInfoTrue("ARENA", 0)!;
        var hero = new rk.UnitInfo { LEVEL = 9 };
        MainDataManager.unitMgr = new() { MAIN_UNIT = hero };
        Show("""
            <Layout name="L"><DataMapper class_name="displaycondition" /><DisplayConditionSetter SYSTEM_TYPE="ARENA" LockedButton="Cover" />
              <Object name="Cover" active="false"><Widget width="100" height="50" /><BoxCollider /></Object></Layout>
            """);
        Popups();
        Step();
        Click("Cover");
        Assert.Equal(["레벨 10에 열립니다"], Toasts);
        hero.LEVEL = 10;
        Get<DisplayConditionSetter>().doCheck();
        Assert.False(Find("Cover").ActiveSelf);
        (hero.LEVEL, condition.LOCKED_STRING) = (9, "");
        Get<DisplayConditionSetter>().doCheck();
        Step();
        Click("Cover");
        // The cover is back at level 9, but with an empty `LOCKED_STRING` the click adds no
        // message, so the count stays at the one from before.
        Assert.Single(Toasts);
        Get<DisplayConditionSetter>().SYSTEM_TYPE = "ELSEWHERE";
        MainDataManager.unitMgr = null;
        Get<DisplayConditionSetter>().doCheck();
        // A system without a row in the table counts as open, even when there is no unit manager
        // to ask.
        Assert.False(Find("Cover").ActiveSelf);
    }

    [Fact]
    public void The_older_mapper_leaves_alone_what_has_no_value()
    {
        Show("""
            <Layout name="L"><ResourceDataMapper />
              <Object name="Name"><Label /><PropertyMapper property_name="ITEM_NAME" defaultValue="nothing" /></Object></Layout>
            """);
        var mapper = Get<ResourceDataMapper>();
        mapper.setData(new rk.Item { ITEM_NAME = "등불" });
        // A record whose name is not set leaves the label as it was; only a null record brings in
        // the default value.
        mapper.setData(new rk.Item());
        Assert.Equal("등불", Get<Label>("Name").text);
        mapper.setData<rk.Item>(null!);
        Assert.Equal("nothing", Get<Label>("Name").text);
    }
}
