/*
 * Tests how records reach the widgets of a layout. A test gives a record to a `DataMapper`, whose
 * `PropertyMapper`, `ColorMapper` and similar components each read one member and set the widget
 * on their own object. Records derived from `HaveMapperUpdate` can ask for a redraw themselves
 * with `DoMapperUpdate`; otherwise `reloadData` draws the current record again. Most tests use a
 * `Sword`, whose members cover the kinds of values a mapper can read.
 */
using System.Numerics;

namespace Larkfield.Tests.Binding;

public sealed class DataMapperTests : BindingTest
{
    /// <summary>
    /// Whether a member is a field or a property matters: `property_name` reads fields and
    /// `property_name2` reads properties. Changing one kind into the other breaks the layouts that
    /// name it.
    /// </summary>
    sealed class Sword : HaveMapperUpdate
    {
        public long PRICE = 1234567;
        public string ICON = "any", NAME = "";
        public float WEAR = 50;
        public Dictionary<int, string> STATS = new() { [7] = "sharp" };
        public Dictionary<string, int> MADE = new() { ["iron"] = 3 };
        public rk.Item MAKER { get; set; } = new() { ITEM_NAME = "Larkfield" };
        public string DP_NAME => $"<{NAME}>";
    }

    /// <summary>
    /// "Maker" has a `PropertyMapper` and its own `DataMapper` on one object: the first fetches the
    /// nested record and passes it to the second, which fills the label below. "Hidden" is inactive
    /// to check that labels nobody sees are filled too.
    /// </summary>
    const string Layout = """
        <Layout name="Sword">
          <DataMapper class_name="Sword" />
          <PropertyMapper property_name="NAME" />
          <Object name="Price"><Label /><PropertyMapper property_name="PRICE" format="{0:#,0}" /></Object>
          <Object name="Icon"><Sprite /><PropertyMapper property_name="ICON" /></Object>
          <Object name="Wear"><Slider /><PropertyMapper property_name="WEAR" expression="val/100" /></Object>
          <Object name="Hidden" active="false"><Object name="Name"><Label /><PropertyMapper property_name2="DP_NAME" defaultValue="nameless" format="[{0}]" /></Object></Object>
          <Object name="Maker">
            <DataMapper /><PropertyMapper property_name2="MAKER" />
            <Object name="Name"><Label /><PropertyMapper property_name="ITEM_NAME" defaultValue="nobody" /></Object>
          </Object>
        </Layout>
        """;

    /// <summary>
    /// Puts the five widgets into one line, so that a single comparison covers the whole layout. It
    /// reads the layout shown last.
    /// </summary>
    string Shows()
        => $"{Get<Label>("Price").text} {Get<Sprite>("Icon").spriteName} {Get<Slider>("Wear").value} {Get<Label>("Hidden/Name").text} {Get<Label>("Maker/Name").text}";

    [Fact]
    public void A_record_is_shown_by_its_layout_and_again_when_it_changes()
    {
        Show(Layout);
        var mapper = Get<DataMapper>();
        Sword first = new(), second = new() { PRICE = 5, NAME = "Lark", WEAR = 0, MAKER = null! };
        mapper.setData(first);
        // `WEAR` 50 divided by 100 gives 0.5. The empty `NAME` still makes `DP_NAME` "<>", which
        // isn't empty, so the format applies and "nameless" doesn't appear.
        Assert.Equal("1,234,567 any 0.5 [<>] Larkfield", Shows());

        (first.PRICE, first.ICON, first.WEAR) = (1000, "framed", 100);
        first.DoMapperUpdate();
        Assert.Equal("1,000 framed 1 [<>] Larkfield", Shows());

        mapper.setData(second);
        // The first record is no longer shown, so its update must not overwrite the second one's
        // price of 5.
        first.PRICE = 7;
        first.DoMapperUpdate();
        Assert.Equal("5 any 0 [<Lark>] nobody", Shows());
        Assert.Same(second, mapper.getData<Sword>());
        // Asking for a type that the record doesn't have gives null instead of an exception.
        Assert.Null(mapper.getData<string>());
    }

    [Fact]
    public void Nothing_to_show_is_logged_and_changes_nothing()
    {
        var screen = Show(Layout);
        Get<DataMapper>().setData(new Sword());
        Get<DataMapper>().setData<Sword>(null!);
        // Null is refused with one logged error that names the layout's path, and the sword shown
        // before stays.
        Assert.Equal(["setData > data is null " + screen.Path], Errors);
        Assert.StartsWith("1,234,567", Shows());
    }

    // A changed record must update the layout that showed it last, even after an earlier layout has switched to another
    // record.
    [Fact]
    public void A_record_redraws_the_layout_that_showed_it_last()
    {
        var (here, there) = (Show(Layout).GetComponent<DataMapper>()!, Show(Layout).GetComponent<DataMapper>()!);
        var sword = new Sword();
        here.setData(sword);
        there.setData(sword);
        here.setData(new Sword());
        sword.PRICE = 1;
        sword.DoMapperUpdate();
        // The second layout is the one read here. The space after the 1 makes sure that the price
        // isn't just a number starting with 1.
        Assert.StartsWith("1 ", Shows());

        there.Object.Destroy();
        sword.DoMapperUpdate();   // The update must cause no error, although no layout shows the sword any more.
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Each case gives the mapper's attributes, the sword's `NAME` and the label's text. A
    /// `dictionaryKey` is a name that the GUID table turns into a number, while a
    /// `dataDictionaryKey` is used as it is and wins if both are given. A missing entry, or a
    /// member that isn't a dictionary, shows the default value.
    /// </summary>
    [Theory]
    [InlineData("property_name='NAME'", "x", "x")]
    // `property_name` finds only fields. `DP_NAME` is a property, so the default value is shown.
    [InlineData("property_name='DP_NAME' defaultValue='none'", "x", "none")]
    // The label shows "none", because `property_name2` only finds properties, and `NAME` is a field.
    [InlineData("property_name2='NAME' defaultValue='none'", "x", "none")]
    // An empty value shows `defaultValue` as it is, without the `format`.
    [InlineData("property_name='NAME' defaultValue='none' format='{0}%'", "", "none")]
    [InlineData("property_name='NAME' format='{0}%'", "20", "20%")]
    [InlineData("property_name='NAME' format='{0:#,0}'", "-1234567", "-1,234,567")]
    [InlineData("property_name='NAME' format='{0:#,0} G'", "1234567", "1,234,567 G")]
    [InlineData("property_name='NAME' format='{0:#,0}'", "many", "many")]
    // The format gets the number as a text, so formats such as "D2" have no effect.
    [InlineData("property_name='PRICE' format='{0:D2}'", "", "1234567")]
    [InlineData("property_name2='MAKER' sub_field_name='ITEM_NAME'", "", "Larkfield")]
    [InlineData("property_name='STATS' dictionaryKey='edge'", "", "sharp")]
    [InlineData("property_name='STATS' dictionaryKey='unknown' defaultValue='dull'", "", "dull")]
    [InlineData("property_name='MADE' dataDictionaryKey='iron' dictionaryKey='edge'", "", "3")]
    [InlineData("property_name='NAME' dataDictionaryKey='iron' defaultValue='no list'", "x", "no list")]
    public void Labels_show(string mapper, string name, string expected)
    {
        // Translates "edge" into 7, the key in `STATS`. The row is written in capitals, so the
        // lookup ignores case.
        Tables("GUID: GUKEY,GUIDX; EDGE,7");
        Show($"<Layout name='L'><DataMapper /><Object name='T'><Label /><PropertyMapper {mapper} /></Object></Layout>");
        Get<DataMapper>().setData(new Sword { NAME = name });
        Assert.Equal(expected, Get<Label>("T").text);
    }

    [Fact]
    public void Pictures_hide_without_a_name_and_take_their_width_from_a_value()
    {
        Show("""
            <Layout name="L"><DataMapper />
              <Object name="Icon"><Sprite /><PropertyMapper property_name="ICON" /></Object>
              <Object name="Bar"><Sprite height="8" /><PropertyMapper property_name="WEAR" option="size" expression="VAL*2.5+val" /></Object>
            </Layout>
            """);
        var (mapper, icon) = (Get<DataMapper>(), Find("Icon"));
        // Shown and hidden take turns, because an icon that was switched off must still receive
        // the next record and come back.
        foreach (var (name, isShown) in new[] { ("any", true), ("None", false), ("framed", true), ("", false), ("any", true) })
        {
            mapper.setData(new Sword { ICON = name, WEAR = 11 });
            Assert.Equal(isShown, icon.ActiveSelf);
        }
        // The formula gives 27.5, which is rounded down. The unknown name `val` counts as 0.
        Assert.Equal(27, Get<Sprite>("Bar").width);
    }

    [Fact]
    public void Colours_follow_the_value()
    {
        Show("""
            <Layout name="L"><DataMapper />
              <Object name="A"><Label /><ColorMapper property_name="NAME" DefaultColor="#000000">
                <ConditionColors><ConditionColor Condition="x" Color="#FF0000" /><ConditionColor Condition="x" Color="#00FF00" /></ConditionColors></ColorMapper></Object>
              <Object name="B"><Label /><GradientMapper property_name="NAME">
                <ConditionGradientColors><ConditionGradientColor Condition="x" GradientColor="#FF0000;#0000FF" /></ConditionGradientColors></GradientMapper></Object>
            </Layout>
            """);
        Get<DataMapper>().setData(new Sword { NAME = "x" });
        // Two conditions match "x" and the later one wins, so the label is green rather than red.
        // The second colour of the gradient is its bottom.
        Assert.Equal((new Vector4(0, 1, 0, 1), new Vector4(0, 0, 1, 1)), (Get<Label>("A").color, Get<Label>("B").gradientBottom));
        Get<DataMapper>().setData(new Sword());
        // Without a match the label takes `DefaultColor`, and a gradient without a default becomes
        // white.
        Assert.Equal((new Vector4(0, 0, 0, 1), Vector4.One), (Get<Label>("A").color, Get<Label>("B").gradientBottom));
    }

    /// <summary>
    /// `Manage` registers it under its type name, so `dataManagerName` in the layout must be "Bag"
    /// as well.
    /// </summary>
    sealed class Bag : DataManager
    {
        public int Count = 3;
        public override int getDataCount() => Count;
    }

    [Fact]
    public void A_count_stands_before_the_value()
    {
        var bag = Manage(new Bag());
        Show("<Layout name='L'><DataMapper /><Object name='T'><Label /><CountPropertyMapper dataManagerName='Bag' property_name='WEAR' format='/{0}' /></Object></Layout>");
        Get<DataMapper>().setData(new Sword { WEAR = 10 });
        // Drawing the same record twice must not put the count in front twice.
        Get<DataMapper>().reloadData();
        Assert.Equal("3/10", Read("T"));
        bag.Count = 4;
        // A changed count isn't noticed by itself; the label shows it after the next reload.
        Get<DataMapper>().reloadData();
        Assert.Equal("4/10", Read("T"));
    }

    [Fact]
    public void Each_listener_may_ask_once_whether_there_is_new_data()
    {
        Show(Layout);
        var mapper = Get<DataMapper>();
        var heard = 0;
        EventManager.VoidDelegate one = () => heard++, other = () => heard++;
        mapper.setData(new Sword());
        // With no listener registered, the first question after new data gets true and the next
        // one false.
        Assert.Equal((true, false), (mapper.getDataChanged(), mapper.getDataChanged()));
        mapper.addEvent(one);
        mapper.addEvent(other);
        mapper.reloadData();
        // Now two listeners are registered, so one reload answers true twice. Otherwise the first
        // to ask would hide the news from the other.
        Assert.Equal((true, true, false), (mapper.getDataChanged(), mapper.getDataChanged(), mapper.getDataChanged()));
        mapper.removeEvent(one);
        mapper.reloadData();
        // The first reload called both listeners and the second only `other`, which makes 3 calls.
        Assert.Equal((3, true, false), (heard, mapper.getDataChanged(), mapper.getDataChanged()));
    }

    [Fact]
    public void Json_becomes_a_record_of_the_layouts_class()
    {
        Show("<Layout name='L'><DataMapper class_name='Item' /><Object name='T'><Label /><PropertyMapper property_name='ITEM_NAME' /></Object></Layout>");
        var mapper = Get<DataMapper>();
        mapper.setDataJson("""{"ITEM_NAME":"등불"}""");
        Assert.Equal("등불", Read("T"));
        Assert.ThrowsAny<Exception>(() => mapper.setDataJson("{"));
        // Broken JSON is kept as text although reading it throws, but the last good record
        // remains.
        Assert.Equal(("{", "등불"), (mapper.getDataJson(), mapper.getData<rk.Item>()!.ITEM_NAME));
    }

    [Fact]
    public void A_mapper_finds_the_class_of_its_records()
    {
        Show(Layout);
        Assert.Equal("Sword", Get<PropertyMapper>("Price").getClassName());
        // The `DataMapper` on "Maker" itself has no class name. The mapper there reads `MAKER`
        // from the sword, so it must answer with the outer layout's class.
        Assert.Equal("Sword", Get<PropertyMapper>("Maker").getClassName());
        var mapper = Get<PropertyMapper>("Price");
        mapper.setPropertyName2("DP_NAME");
        Assert.Equal(("", "DP_NAME"), (mapper.property_name, mapper.property_name2));
        mapper.setPropertyName("NONE");
        // Setting one name clears the other, so a mapper never has two sources. The name "NONE" is
        // ignored and leaves both as they are.
        Assert.Equal(("", "DP_NAME"), (mapper.property_name, mapper.property_name2));
    }
}
