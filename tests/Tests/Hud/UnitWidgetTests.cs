using System.Numerics;
using vq;

namespace Larkfield.Tests.Hud;

public sealed class UnitWidgetTests : WidgetTest
{
    static readonly Vector4 Red = new(1, 0, 0, 1), Green = new(0, 1, 0, 1), Grey = new(0.5f, 0.5f, 0.5f, 1);

    readonly ZUnitObject monster;

    public UnitWidgetTests()
    {
        Enter();
        monster = AddMonster(5, 5);
    }

    T Bind<T>(string components) where T : class
    {
        var widget = Put(components);
        XUIHeroElement.SetBelow(widget, monster);
        return widget.GetComponent<T>()!;
    }

    [Fact]
    public void A_health_bar_flashes_for_losses_and_large_gains()
    {
        var sprite = Bind<Sprite>("""
            <Sprite /><ProgressBar /><XUIHeroHPBar COLOR_TO_SPRITE="." HEAL_COLOR="0 1 0 1" DAMAGED_COLOR="1 0 0 1" />
            """);
        foreach (var (health, color) in
            ((int, Vector4)[])[(50, Red), (55, Vector4.One), (70, Green), (120, Green), (130, Vector4.One)])
        {
            Play(0.5);
            Assert.Equal(Vector4.One, sprite.color);
            Set(monster, "HP", health);
            Assert.Equal((Math.Min(1, health / 100f), color), (sprite.GetComponent<ProgressBar>()!.value, sprite.color));
        }
    }

    [Fact]
    public void An_overhead_bar_shows_after_a_change_and_fades()
    {
        var widget = Bind<Widget>("""<Widget /><XUIHeroHPBarFadeOut DURATION="1" FADEOUT_DURATION="1" />""");
        Play(0.1);
        Assert.Equal(0, widget.alpha);
        Set(monster, "HP", 50);
        Play(1.5);
        Assert.Equal(0.5, widget.alpha, 0.03);
        Set(monster, "HP", 40);
        Play(0.9);
        Assert.Equal(1, widget.alpha);
        Play(1.2);
        Assert.Equal(0, widget.alpha);
    }

    [Theory]
    [InlineData("""<XUIHeroUILabel nameOfField="HP_RATIO" />""", "45.6%")]
    [InlineData("""<XUIHeroUILabel nameOfField="Name" format="{0}님" />""", "종달새님")]
    [InlineData("""<XUIHeroUILabel nameOfField="Nothing" format="({0})" />""", "()")]
    [InlineData("""<XUIHeroStat statName="{HP_MAX - HP} {Nothing}" />""", "54 -1")]
    [InlineData("""<XUIHeroPropertySet propertyName="MOB_IDX" />""", "2001")]
    public void Labels_show_stats_formulas_and_fields(string element, string shown)
    {
        var label = Bind<Label>("<Label />" + element);
        Set(monster, "HP", 45.6);
        Assert.Equal(shown, label.text);
    }

    [Fact]
    public void A_name_takes_its_colour_from_both_levels()
    {
        var label = Bind<Label>("<Label /><XUIHeroConditionalLabelColor />");
        foreach (var (own, other, color) in
            ((int, int, Vector4)[])[(50, 47, Grey), (50, 48, Vector4.One), (50, 52, Red), (51, 52, Vector4.One)])
        {
            Set(Hero, "LV", own);
            Set(monster, "LV", other);
            Assert.Equal(color, label.color);
        }
    }

    [Fact]
    public void A_portrait_blinks_at_low_health_and_is_black_in_death()
    {
        var sprite = Bind<Sprite>("<Sprite /><XUIHeroPortraitColorSet />");
        Set(monster, "HP", 20);
        Play(0.25);
        var seen = sprite.color;
        Play(0.06);
        Assert.True(seen != sprite.color && sprite.color.Y == 0);
        Set(monster, "HP", 30);
        Play(0.2);
        Assert.Equal(Vector4.One, sprite.color);
        Set(monster, "HP", 0);
        Assert.Equal(new(0, 0, 0, 1), sprite.color);
    }

    [Fact]
    public void A_condition_waits_for_its_root()
    {
        var root = Put("""
            <XUIActiveByConditionRoot /><Object name="Mark"><XUIActiveByCondition Equaton="TAG_STUN" IS_NOT="true" /></Object>
            """, active: false);
        XUIHeroElement.SetBelow(root, monster);
        Set(monster, "TAG_STUN", 1);
        Assert.True(root.Find("Mark")!.ActiveSelf);
        root.SetActive(true);
        Assert.False(root.Find("Mark")!.ActiveSelf);
        Set(monster, "TAG_STUN", 0);
        Assert.True(root.Find("Mark")!.ActiveSelf);
    }

    [Fact]
    public void A_buff_that_comes_again_has_the_same_icon_and_its_ring_runs_down()
    {
        const string Row = Root + "BattleMode/TopLeft/Status/Buffs";
        Set(Hero, "TAG_POISON", 1);
        var icon = Assert.Single(Find(Row).Children);
        Assert.Equal(("BuffPoison", ""), (Get<Sprite>(Row + "/DebuffIcon/Icon").spriteName, Read(Row + "/DebuffIcon/Stacks")));
        Set(Hero, "TAG_POISON", 0);
        Assert.False(icon.ActiveSelf);

        Set(Hero, "TAG_POISON", 2.999);
        Hero.expiresTags[Stat("TAG_POISON")] = new() { startAt = Clock.GameTime, expireAt = Clock.GameTime + 4 };
        Play(1);
        Assert.Equal((icon, "2"), (Assert.Single(Find(Row).Children), Read(Row + "/DebuffIcon/Stacks")));
        Assert.Equal(0.75, Get<ProgressBar>(Row + "/DebuffIcon/Time").value, 0.01);
    }

    [Fact]
    public void A_buff_that_is_on_before_the_binding_counts()
    {
        Set(monster, "TAG_STUN", 1);
        var mark = Bind<XUIBuffsActive>("""<XUIBuffsActive TAGS="TAG_STUN,TAG_ROOT,Nothing" />""").Object;
        Assert.True(mark.ActiveSelf);
        Set(monster, "TAG_ROOT", 1);
        Set(monster, "TAG_STUN", 0);
        Assert.True(mark.ActiveSelf);
        Set(monster, "TAG_ROOT", 0);
        Assert.False(mark.ActiveSelf);
    }

    [Fact]
    public void Names_show_until_they_are_switched_off()
    {
        List<Label> Names() => Find(Root + "HUD").GetComponentsBelow<Label>().FindAll(name => name.text == "종달새");
        // The hero and the monster in this test have the same name, so it must be on the screen twice.
        Assert.Equal(2, Names().Count);
        Hero.SetBattleMode(true);
        Assert.Single(Names());
        Hero.SetBattleMode(false);
        Assert.Equal(2, Names().Count);
        KeyValueStore.Set(XUIHeroTextMesh.ShowNamesKey, 0);
        XUIHeroTextMesh.SetDisplay(false);
        AddMonster(6, 6);
        Assert.Empty(Names());
        XUIHeroTextMesh.SetDisplay(true);
        Assert.Equal(3, Names().Count);
        Receive(new VMsgObjectDestroyed { ObjectId = monster.getId });
        Assert.Equal(2, Names().Count);
    }

    [Fact]
    public void The_list_of_own_units_is_rebuilt_with_the_first_template_as_fallback()
    {
        var list = Put("""
            <XUIHeroList><templates><KeyUnitTemplateItem KEY="Other" TEMPLATE="@PartyEntry" /></templates></XUIHeroList>
            """).GetComponent<XUIHeroList>()!;
        list.SetPlayerInfo(Field.GetMyPlayerInfo());
        var once = Subscribers(Hero);
        list.SetPlayerInfo(Field.GetMyPlayerInfo());
        Assert.Equal(("HERO0", once), (Assert.Single(list.Object.Children).Name, Subscribers(Hero)));
        list.Object.Destroy();
    }

    // The HUD appears only after the field has been loaded. Whoever returns to a battle finds his companions already
    // there, so no message about them would follow.
    [Fact]
    public void A_camp_panel_lists_who_came_while_it_was_hidden()
    {
        var hud = Put("""
            <Object name="Panel"><XUICamp />
              <XUICampHeroList includeMe="false">
                <templates><KeyUnitTemplateItem TEMPLATE="@PartyEntry" /></templates>
              </XUICampHeroList>
            </Object>
            """);
        var panel = hud.Find("Panel")!;
        hud.SetActive(false);
        var friend = Add(7, 7);
        panel.GetComponent<XUICamp>()!.SetCamp(Field.data.camp2Players, Field.GetMyPlayerInfo());
        hud.SetActive(true);
        Assert.Single(panel.Children);
        hud.Destroy();
        Receive(new VMsgObjectDestroyed { ObjectId = friend.getId });
    }

    [Fact]
    public void A_camp_panel_counts_lists_and_scores()
    {
        var panel = Put("""
            <XUICamp />
            <Object name="Count" at="0 40"><Label /><XUICampUILabel dp_field="count" format="{0}명" /></Object>
            <Object name="List">
              <UIGrid />
              <XUICampHeroList includeMe="false">
                <templates><KeyUnitTemplateItem TEMPLATE="@PartyEntry" /></templates>
              </XUICampHeroList>
            </Object>
            """);
        var score = Template("CampScore").Instantiate(panel.Parent);
        score.Transform.LocalPosition = new(0, 100, 0);
        var (friend, leaver) = (Add(7, 7), Add(8, 8));
        Field.data.campBoss[MyCamp] = monster;
        void Update()
        {
            foreach (var root in (SceneObject[])[panel, score])
                root.GetComponent<XUICamp>()!.SetCamp(Field.data.camp2Players, Field.GetMyPlayerInfo());
        }
        string Text(SceneObject top, string path) => top.Find(path)!.GetComponent<Label>()!.text;

        Update();
        var once = (Subscribers(friend), Subscribers(monster.POINT));
        Update();
        Assert.Equal(once, (Subscribers(friend), Subscribers(monster.POINT)));
        Assert.Equal(("3명", 2), (Text(panel, "Count"), panel.Find("List")!.Children.Count));

        Set(friend, "HP", 0);
        Assert.Equal("2명", Text(panel, "Count"));
        Receive(new VMsgObjectDestroyed { ObjectId = leaver.getId });
        Assert.Equal("1명", Text(panel, "Count"));
        Update();
        Assert.Single(panel.Find("List")!.Children);

        monster.POINT.value = 1200;
        Assert.Equal(("레드팀", "1200", 0.8f),
            (Text(score, "Name"), Text(score, "Points"), score.Find("Boss")!.GetComponent<ProgressBar>()!.value));
        panel.Destroy();
        Receive(new VMsgObjectDestroyed { ObjectId = friend.getId });
    }
}
