using vq;

namespace Larkfield.Tests.Hud;

/// <summary>Tests that HUD widgets stop listening to a unit when they switch to another one or are destroyed.</summary>
public sealed class BindingTests : WidgetTest
{
    static readonly string[] Elements =
    [
        """<ProgressBar /><XUIHeroHPBar />""",
        """<Widget /><XUIHeroHPBarFadeOut />""",
        """<Label /><XUIHeroUILabel nameOfField="HP_RATIO" />""",
        """<Label /><XUIHeroUILabel nameOfField="LV" />""",
        """<Label /><XUIHeroStat statName="{HP} / {HP_MAX}" />""",
        """<TextMesh /><XUIHeroTextMesh nameOfField="HP" />""",
        """<TextMesh /><XUIHeroTextMesh nameOfField="GuildName" ChangeType="ON_GUILD_CHANGED" />""",
        """<TextMesh /><XUIHeroTextMesh nameOfField="Title" ChangeType="ON_TITLE_CHANGED" />""",
        """<BoxCollider /><XUIHeroCollider />""",
        """<XUIHeroGuildEmblem />""",
        """<XUIActiveByAggro />""",
        """<XUIActiveByCondition Equaton="HP - c.LV" />""",
        """<Label /><XUIHeroConditionalLabelColor />""",
        """<Sprite /><XUIHeroPortraitColorSet />""",
        """<ProgressBar /><XUISlideSet Equaton="HP / HP_MAX" />""",
        """<XUIBuffsActive TAGS="TAG_STUN,TAG_ROOT" />""",
        """<XUIBuffs><TEMPLATES><BuffTemplate NAME="DebuffIcon" TEMPLATE="@DebuffIcon" /></TEMPLATES></XUIBuffs>""",
    ];

    [Fact]
    public void No_element_leaves_a_subscriber_behind()
    {
        Enter();
        var (first, second) = (AddMonster(5, 5), AddMonster(6, 5));
        Set(first, "TAG_POISON", 1);
        Set(second, "TAG_POISON", 1);
        var selectedLevel = ZValueOfCurrentUnit.GetValue("LV");
        (int, int, int) Counts() => (Subscribers(first), Subscribers(second), Subscribers(selectedLevel));
        var before = Counts();

        foreach (var element in Elements)
        {
            var entry = Put($"""<XUIHero /><XUIActiveByConditionRoot /><Object name="Element">{element}</Object>""");
            entry.GetComponent<XUIHero>()!.SetHero(first);
            var bound = Subscribers(first) - before.Item1;
            Assert.True(bound > 0, $"{element} follows nothing");

            entry.GetComponent<XUIHero>()!.SetHero(second);
            entry.GetComponent<XUIHero>()!.SetHero(second);
            Assert.Equal((element, before.Item1, before.Item2 + bound), (element, Subscribers(first), Subscribers(second)));
            entry.Destroy();
            Assert.Equal((element, before), (element, Counts()));

            // An element that was never active gets no call of `OnDestroyed`, but must also stop listening to the
            // unit's changes.
            entry = Put($"""<XUIHero /><XUIActiveByConditionRoot /><Object name="Element" active="false">{element}</Object>""");
            entry.GetComponent<XUIHero>()!.SetHero(first);
            entry.Destroy();
            Assert.Equal((element, before), (element, Counts()));
        }
    }

    [Fact]
    public void The_target_frame_lets_go_of_the_last_target()
    {
        Enter();
        var (first, second) = (AddMonster(25, 35), AddMonster(26, 35, Barkbeast, info => info.Name = "나무껍질"));
        Aim(Hero, second);
        var idle = Subscribers(first);
        Aim(Hero, first);
        Assert.True(Subscribers(first) > idle);
        Aim(Hero, second);
        Set(first, "HP", 10);
        Assert.Equal((idle, "나무껍질", "80%"), (Subscribers(first), Read(Target + "/Name"), Read(Target + "/Life/Text")));
        Assert.True(Find(Target + "/Face/Boss").ActiveInHierarchy);

        Aim(second, Hero);
        Assert.Equal("Face101", Get<Sprite>(Target + "/Next/Face/Icon").spriteName);
        Assert.NotNull(World.Find(Root + "Field/Warnings/Hunted"));
        Aim(second, null);
        Aim(Hero, null);
        Assert.Null(World.Find(Target));
        Assert.Null(World.Find(Root + "Field/Warnings/Hunted"));
    }

    [Fact]
    public void A_unit_that_comes_while_a_widget_is_hidden_is_bound_when_it_shows()
    {
        Enter();
        var monster = AddMonster(5, 5);
        Set(monster, "TAG_POISON", 1);
        var before = Subscribers(monster);
        var widget = Put("""<Label /><XUIHeroUILabel nameOfField="HP" format="({0})" /><ProgressBar /><XUIHeroHPBar />"""
            + """<XUIBuffs><TEMPLATES><BuffTemplate NAME="DebuffIcon" TEMPLATE="@DebuffIcon" /></TEMPLATES></XUIBuffs>""", false);
        XUIHeroElement.SetBelow(widget, monster);
        Set(monster, "HP", 2.5);
        Assert.Equal(before, Subscribers(monster));

        widget.SetActive(true);
        Assert.Equal(("(2)", 0.025f), (widget.GetComponent<Label>()!.text, widget.GetComponent<ProgressBar>()!.value));
        Assert.Single(widget.Children);   // the poison's icon, which also follows the monster
        Assert.Equal(before + 4, Subscribers(monster));
    }

    [Fact]
    public void A_second_set_up_replaces_the_skill_buttons_and_their_subscriptions()
    {
        EnterWithSkills(10101, 10102, -10103, 10153, -10105);
        var once = Subscribers(Hero);
        Receive(new VMsgSetupUI());
        Assert.Equal(once, Subscribers(Hero));
        Assert.Equal(5, World.FindComponents<XUISkill>(includeInactive: true).Count);

        Field.uiCache.skills[0].Clear();
        Assert.All(Hero.skills!.Values, skill => Assert.Equal(0, Subscribers(skill)));
    }
}
