/*
 * Tests bars, prices and currency displays by showing small layouts and reading back what their
 * components did. Most tests put a value into a component or a static manager, advance some frames
 * with `Step`, and then read labels, bar values and active objects. `Get` and `Find` look in the
 * layout shown last. The managers in `MainDataManager` are static, so they are set inside the
 * tests that need them and cleared in `Dispose`.
 */
using Larkfield.Tests.State;

namespace Larkfield.Tests.Binding;

public sealed class BarTests : BindingTest
{
    /// <summary>
    /// Both managers are static and would otherwise reach the next test with this one's player and
    /// hero.
    /// </summary>
    public override void Dispose()
    {
        MainDataManager.userInfoMgr = null;
        MainDataManager.unitMgr = null;
        base.Dispose();
    }

    /// <summary>
    /// Shows a bar that starts at 0.2, with a label for its number, an effect, and a cover over the
    /// whole screen that catches touches while the bar moves. `settings` adds attributes to the
    /// animation; it must not repeat one that is already there, since XML allows each attribute
    /// only once.
    /// </summary>
    VLSliderAnimation ShowBar(string settings = "")
    {
        Show($"""
            <Layout name="L"><Object name="Bar"><ProgressBar value="0.2" /><VLSliderAnimation delay="0" label="Level" EndAnimCollider="Cover" effect="Flash" {settings} /></Object>
              <Object name="Level"><Label /></Object><Object name="Flash" active="false" />
              <Object name="Cover" active="false"><Widget width="1280" height="720" /><BoxCollider /></Object></Layout>
            """);
        return Get<VLSliderAnimation>();
    }

    [Fact]
    public void A_bar_fills_several_times_and_stops_within_the_last()
    {
        var bar = ShowBar("recursive='true' maximum='12'");
        var ends = 0;
        bar.onEndOfAnimation(() => ends++);
        bar.SetDpBase(10);
        // The whole part of the target counts full bars and the fraction is where the last one
        // stops: 2.5 with a base of 10 passes 10 and 11 and ends in 12 at 0.5.
        bar.Set(0.2f, 2.5f);
        Assert.True(Find("Cover").ActiveSelf);
        var seen = new HashSet<string>();
        for (var i = 0; i < 60; i++)
        {
            Step();
            seen.Add(Read("Level"));
        }
        // The set collects each text seen in the first 60 frames, so a skipped number or one
        // beyond 12 would fail here. The bar is still moving then, which is why no end has been
        // reported.
        Assert.Equal(["10", "11", "12"], seen.Order());
        Assert.Equal(0, ends);
        Step(60);
        Assert.Equal((0.5f, 1, false, false), (Get<ProgressBar>("Bar").value, ends, Find("Cover").ActiveSelf, bar.Enabled));
        Assert.True(Find("Flash").ActiveSelf);
        bar.SetDpBase_Current();
        bar.Set(0.9f, 0.1f);
        Step(120);
        // The second run reaches 0.1, but `ends` stays at 1, so the callback belongs to the first
        // run only.
        Assert.Equal((0.1f, 1), (Get<ProgressBar>("Bar").value, ends));
    }

    /// <summary>
    /// The cases cover the borders. A target of 1 must stay a full bar, although its fractional
    /// part is 0; a tiny target must not be lost; and a target below the start must be reached as
    /// well.
    /// </summary>
    [Theory]
    [InlineData(0.3f, 1, 1)]
    [InlineData(0, 0.004f, 0.004f)]
    [InlineData(1, 0.25f, 0.25f)]
    public void A_bar_ends_at_its_value(float from, float to, float expected)
    {
        ShowBar().Set(from, to);
        Step(240);
        Assert.Equal(expected, Get<ProgressBar>("Bar").value, 1e-3);
    }

    [Fact]
    public void A_touch_skips_to_the_end_but_not_in_the_tutorial()
    {
        MainDataManager.userInfoMgr = new() { IS_TUTORIAL_PLAYING = true };
        var bar = ShowBar();
        bar.Set(0, 0.5f);
        Step();
        Click("Cover");
        // During the tutorial the cover takes the touch without effect, so the animation is still
        // enabled. The same click works once the flag is off.
        Assert.True(bar.Enabled);
        MainDataManager.userInfoMgr.IS_TUTORIAL_PLAYING = false;
        Click("Cover");
        Step();
        Assert.Equal((0.5f, false), (Get<ProgressBar>("Bar").value, bar.Enabled));
    }

    /// <summary>
    /// `RATE` must be a field, because `property_name` in the layout below doesn't find properties.
    /// </summary>
    sealed class Rate
    {
        public float RATE;
    }

    [Fact]
    public void A_bound_bar_moves_to_its_value()
    {
        Show("<Layout name='L'><DataMapper /><Object name='Bar'><Slider /><VLSliderAnimation delay='0' /><PropertyMapper property_name='RATE' /></Object></Layout>");
        Get<DataMapper>().setData(new Rate { RATE = 0.7f });
        Step(20);
        // A value between start and target shows that the mapper hands 0.7 to the animation
        // instead of setting the slider at once.
        Assert.InRange(Get<Slider>("Bar").value, 0.1f, 0.6f);
        Step(60);
        Assert.Equal(0.7f, Get<Slider>("Bar").value);
    }

    [Fact]
    public void What_was_lost_trails_behind()
    {
        Show("<Layout name='L'><Object name='Life'><ProgressBar value='1' /><UIExMidSlider midSlider='Lost' /></Object><Object name='Lost'><ProgressBar value='1' /></Object></Layout>");
        var (life, lost) = (Get<ProgressBar>("Life"), Get<ProgressBar>("Lost"));
        life.value = 0.5f;
        Step(18);
        // The trailing bar first waits: after 18 frames it hasn't moved, after 38 it is on its
        // way, and after 68 it has arrived.
        Assert.Equal(1, lost.value);
        Step(20);
        Assert.InRange(lost.value, 0.6f, 0.9f);
        Step(30);
        Assert.Equal(0.5f, lost.value);
        life.value = 0.8f;
        Step(30);
        // After a gain the trailing bar must follow upwards too, or the next loss would start from
        // too low a value.
        Assert.Equal(0.8f, lost.value);
    }

    [Fact]
    public void A_price_above_what_the_player_has_is_red()
    {
        MainDataManager.userInfoMgr = new();
        MainDataManager.userInfoMgr.Hold("GLD", 999);
        Show("<Layout name='L'><CostController CostType='Icon' CostValue='Amount' /><Object name='Icon'><Sprite /></Object><Object name='Amount'><Label /></Object></Layout>");
        // 1000 is one more than the 999 held, so the text is wrapped in a colour code. A price of
        // exactly 999 can be paid and stays plain. `SetCostValueOnly` keeps the currency given
        // here.
        Get<CostController>().SetCost("GLD", 1000);
        Assert.Equal("[FF4747FF]1,000[-]", Get<Label>("Amount").text);
        Get<CostController>().SetCostValueOnly(999);
        Assert.Equal("999", Get<Label>("Amount").text);
    }

    /// <summary>
    /// `{0}` stands for the path from the layout to the object that holds the icons. It is empty if
    /// they lie directly in the layout and "Bar/" if they lie in the object "Bar"; `string.Format`
    /// fills it in.
    /// </summary>
    const string ResourceBar = """
        <UserResourceBundleController><resourceList>
          <UserResourceBundleObject resourceType="GOLD" target="{0}Gold" isDefault="true" /><UserResourceBundleObject resourceType="GEM" target="{0}Gem" />
          <UserResourceBundleObject resourceType="PVP_POINT" target="{0}Pvp" /></resourceList></UserResourceBundleController>
        <Object name="Gold" /><Object name="Gem" /><Object name="Pvp" />
        """;

    /// <summary>
    /// Joins the names of the active children in their order, so "Gold Gem" means that these two
    /// are visible and "Pvp" is hidden.
    /// </summary>
    string Currencies(string path = "") => string.Join(" ", Find(path).Children.Where(c => c.ActiveSelf).Select(c => c.Name));

    [Fact]
    public void The_bar_shows_the_currencies_of_the_screen_and_its_tab()
    {
        Show($"<Layout name='Plain'>{string.Format(ResourceBar, "")}</Layout>");
        Get<UserResourceBundleController>().OnChangeTab("A");
        // Without a `UserResourceBundleConfig`, only the entry marked `isDefault` is shown,
        // whatever the tab.
        Assert.Equal("Gold", Currencies());

        var shop = $"""
            <Layout name="Shop"><UserResourceBundleConfig Resources="GOLD,GEM"><TabConfigs><UserResourceTabConfig Resource="GEM" TabNames="A,STORE_GEM" /></TabConfigs></UserResourceBundleConfig>
              <Object name="Bar">{string.Format(ResourceBar, "Bar/")}</Object></Layout>
            """;
        Show(shop);
        // "GEM" is listed for the screen too, but it has its own tab setting and so appears only
        // on the tabs named there.
        Assert.Equal("Gold", Currencies("Bar"));
        Get<UserResourceBundleController>().OnChangeTab("A");
        Assert.Equal("Gold Gem", Currencies("Bar"));
        Get<UserResourceBundleController>().OnChangeTab("B");
        Assert.Equal("Gold", Currencies("Bar"));

        UserResourceBundleController.SetNotChange("STORE_GEM");
        Get<UserResourceBundleController>().OnChangeTab("A");
        // After `SetNotChange`, a change of tab no longer affects the bar that is already open.
        Assert.Equal("Gold", Currencies("Bar"));
        Show(shop);
        // The bar must show the currencies of the tab "STORE_GEM", which `SetNotChange` has selected.
        Assert.Equal("Gold Gem", Currencies("Bar"));
    }

    /// <summary>
    /// Expected is what the level leaves, at least 0, plus the free points held: 10 - 7 + 2 = 5.
    /// With 12 used, the difference of -2 counts as 0, which leaves 2. `CASH_AMT` isn't added.
    /// </summary>
    [Theory]
    [InlineData(10, 7, 5)]
    [InlineData(10, 12, 2)]
    public void Skill_points_grow_with_the_hero(int level, int used, long expected)
    {
        MainDataManager.unitMgr = new() { MAIN_UNIT = new() { HERO_IDX = 3, LEVEL = level } };
        // The levels of the two skills add up to `used`.
        TestPlayer.Load(() => MainDataManager.unitMgr.loadSkillLevel(null), "unit.get_skill_level", true,
            new Dictionary<int, rk.UnitSkill> { [1] = new() { LEVEL = used - 1 }, [2] = new() { LEVEL = 1 } });
        MainDataManager.userInfoMgr = new();
        // The number in "SKP_3" is the hero's `HERO_IDX`. The layout asks only for "SKP", so the
        // controller must add it.
        MainDataManager.userInfoMgr.Hold(new() { RESOURCE_TYPE = "SKP_3", FREE_AMT = 2, CASH_AMT = 9 });
        Show("<Layout name='L'><DataMapper /><UserResourceController RESOURCE_TYPE='SKP' /><Object name='T'><Label /><PropertyMapper property_name='ALL_AMT' /></Object></Layout>");
        Assert.Equal(expected.ToString(), Read("T"));
    }

    [Fact]
    public void Full_purses_are_told_of_in_some_stages()
    {
        // The limit of 10 equals the amount held below, so the purse counts as full.
        Tables("USER_RESOURCE_TYPE: RESOURCE_TYPE,RESOURCE_NAME,MAX_VALUE; GLD,골드,10");
        Popups();
        (MainDataManager.userInfoMgr = new()).Hold("GLD", 10);
        (MainDataManager.areaNpcMgr = new()).CURRENT_STAGE = new() { STAGE_TYPE = "ARENA" };
        TestPlayer.SignIn(new());
        // The stage is "ARENA", which only the second object lists. `Assert.Single` therefore also
        // proves that the first stayed silent.
        Show("<Layout name='L'><Object name='A'><UserResourceMaxController SHOW_STAGE_TYPE='TOWER' /></Object><Object name='B'><UserResourceMaxController SHOW_STAGE_TYPE='TOWER,ARENA' /></Object></Layout>");
        Assert.Equal("[골드]\n최대 보유 한도를 초과하여, 더이상 획득할 수 없습니다.",
            Assert.Single(PopupManager.list).GetComponent<NormalAlertMsg>()!.MsgLabel!.text);
    }
}
