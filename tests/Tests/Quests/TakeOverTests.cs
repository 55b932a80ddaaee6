using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>Tests that a hero who follows a quest automatically stops doing so when the player fights or walks
/// manually.</summary>
public sealed class TakeOverTests : QuestPlayTest
{
    const int Story = 1001, Meadow = 1002, ReportsNext = 4;

    static KBattleScript Field => KBattleScript.s_instance!;
    static bool IsLed => Field.IsLed;

    // Whether the button for automatic fighting says that the hero goes on by himself.
    static bool SaysHeGoesOn => Shown("Buttons/Auto/Led") != null;

    // Clicks on the story quest, which sends the hero to hunt monsters. Waits until he is less than `near` metres from
    // one.
    void Hunt(float near)
    {
        Enter("quest:1001:3");
        ClickSlot(Story);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow && ServerHero.Target is MonsterUnit foe
            && ServerHero.GapTo(foe) < near, "hunt");
    }

    // The map doesn't pause the fight. By himself, he would strike only every five seconds.
    [Fact]
    public void Who_reads_the_map_when_the_step_ends_finds_his_hero_fighting()
    {
        Hunt(near: 6);
        Click("MiniMap/Picture");
        PlayUntil(() =>
        {
            Nearest(Capling).Lose(1000, ServerHero);
            return Slot(Story) is { main_quest.QUEST_ORDER: ReportsNext };
        }, "next step");
        Play(3);
        var foe = Nearest(Capling);
        ServerHero.Place(foe.Position, 0);   // Beside it, he may stand where no path begins.
        foe.Lose(1, ServerHero);
        PlayUntil(() => !foe.IsAlive, "end of the fight", 12);
        Assert.Equal(Meadow, ServerHero.Field.Stage.Idx);
        PressBack();
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx != Meadow, "way on", 40);
    }

    [Fact]
    public void Any_skill_key_ends_the_lead_for_good()
    {
        Hunt(near: 4);
        var skill = ServerHero.Slots[1];
        PlayUntil(() => skill.ReadyAt > ServerHero.Field.Now + 1000, "skill that recharges");
        Hold(Key.D1, 0.1);
        Assert.Equal((false, false), (IsLed, Slot(Story)!.IS_FOCUSED()));

        PlayUntil(() =>
        {
            Nearest(Capling).Lose(1000, ServerHero);
            return Saved(Story).Order == ReportsNext;
        }, "end of the step");
        Play(3);
        Assert.False(IsLed);
    }

    [Fact]
    public void The_skill_that_he_never_uses_by_himself_leaves_the_lead_alone()
    {
        Enter("meadow:101:12");
        var skill = ServerHero.Slots.Single(slot => slot.Skill.SKILL_IDX == 10105);
        Assert.True(TraceUtil.BeginTraceMob(Meadow, [Capling], false, false, false));
        PlayUntil(() => ServerHero.Target is MonsterUnit foe && ServerHero.GapTo(foe) < 6, "hunt");
        Assert.False(KBattleScript.IsInFight);
        Hold(Key.D3, 0.1);
        Assert.True(KBattleScript.IsInFight);   // Using the skill counts as fighting, so no window may open now.
        PlayUntil(() => skill.Uses == 1, "skill");
        Hold(Key.D3, 0.1);   // The skill is still on cooldown, so this press must not stop the hero's walk.
        Assert.True(IsLed);
    }

    [Fact]
    public void A_blow_far_from_every_foe_stops_the_hero()
    {
        Enter("meadow");
        Assert.True(TraceUtil.BeginTraceSpot(ServerHero.Position.X + 12, ServerHero.Position.Z));
        PlayUntil(() => ServerHero.IsMoving, "walk");
        Hold(Key.Space, 0.1);
        Play(0.5);
        var stopped = ServerHero.Position;
        Play(1);
        Assert.Equal((false, stopped), (IsLed, ServerHero.Position));
    }

    [Fact]
    public void At_the_end_of_a_walk_by_the_map_the_skills_are_the_player_s_again()
    {
        Enter("meadow:101:12");
        var foe = Nearest(Capling);
        ServerHero.Place(foe.Position + new Vector3(8, 0, 0), 0);
        Play(0.2);
        Assert.True(TraceUtil.BeginTraceSpot(foe.Position.X + 3, foe.Position.Z));
        PlayUntil(() => !IsLed, "arrival");
        for (var steps = 0; steps < 100; steps++)
        {
            foe.Lose(1, ServerHero);
            foe.Heal(foe.HpMax);
            Play(0.1);
        }
        Assert.True(ServerHero.Slots[0].Uses > 0);
        Assert.All(ServerHero.Slots.Skip(1), slot => Assert.Equal(0, slot.Uses));
    }

    // The player reads the monster's name above the fight and expects to strike it.
    [Fact]
    public void A_blow_on_the_way_to_a_far_monster_is_meant_for_it()
    {
        Hunt(near: 60);
        PlayUntil(() => Hero.target is { isDead: false }, "target");
        var foe = ServerHero.Target!;
        Assert.True(ServerHero.GapTo(foe) > 15);
        Hold(Key.Space, 0.1);
        Assert.False(IsLed);
        PlayUntil(() => foe.Hp < foe.HpMax, "blow", 12);
    }

    [Fact]
    public void Steering_takes_him_over_sooner_in_a_fight()
    {
        Hunt(near: 60);
        Hold(Key.S, 1);
        Assert.True(IsLed);
        PlayUntil(() => Field.Attackers.Any(), "fight");
        Hold(Key.S, 1.5);   // He may have to finish a stroke of his own before he can be steered.
        Assert.False(IsLed);
    }

    // On the way, he comes to another field, where the quest would lead him back if it were still selected.
    [Fact]
    public void Who_follows_a_companion_is_no_longer_led_by_the_quest()
    {
        const int Town = 1001;
        Hunt(near: 60);
        var friend = Outside.CreatePlayer("friend", "달래");
        Server.Store.Use(tx =>
        {
            var (player, other) = (tx.GetPlayer(UserSeq), tx.GetPlayer(friend));
            other.GoOnline();
            other.Admit(Town);
            Parties.Join(Parties.Open(player), other);
        });
        MainDataManager.getPartyDataManager()!.followUser(friend, is_reached: false, null);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Town, "town");
        PlayUntil(() => Slot(Story).Alive(), "quest list");
        Play(8);
        Assert.Equal((Town, false), (ServerHero.Field.Stage.Idx, Slot(Story)!.IS_FOCUSED()));
    }

    [Fact]
    public void The_press_that_ends_a_talk_is_no_blow()
    {
        Enter("meadow");
        var talk = PopupManager.showQuestScene("Talk_OkiGreets", true)!;
        PlayUntil(() =>
        {
            Hold(Key.Space, 0.1);
            return !talk.Alive();
        }, "end of the talk");
        Play(1);
        Assert.Equal(0, ServerHero.Slots[0].Uses);
        Hold(Key.Space, 0.1);
        PlayUntil(() => ServerHero.Slots[0].Uses == 1, "blow");
    }

    [Fact]
    public void Blows_at_a_foe_who_has_just_fallen_skip_no_line()
    {
        Enter("meadow");
        var talk = PopupManager.showQuestScene("Talk_OkiGreets", true)!.GetComponent<QuestDialogueController>()!;
        PlayUntil(() => talk.heroDialogueUI.Alive(), "first line");
        var first = talk.heroDialogueUI;
        for (var i = 0; i < 3; i++)
            Hold(Key.Space, 0.1);
        Assert.Same(first, talk.heroDialogueUI);
        PlayUntil(() =>
        {
            Hold(Key.Space, 0.1);
            return talk.heroDialogueUI != first;
        }, "second line");
    }

    [Fact]
    public void Who_never_stops_striking_has_time_to_read_each_line()
    {
        Enter("meadow");
        var talk = PopupManager.showQuestScene("Talk_OkiGreets", true)!.GetComponent<QuestDialogueController>()!;
        PlayUntil(() => talk.heroDialogueUI.Alive(), "first line");
        Assert.InRange(StrikeThrough(), 2, 4);
        Assert.InRange(StrikeThrough(), 2, 4);
        Play(0.7);   // After a pause, the keys are meant for the dialogue.
        Assert.InRange(StrikeThrough(), 0, 1);

        // Returns the seconds until the next line.
        double StrikeThrough()
        {
            var (line, since) = (talk.heroDialogueUI, Clock.RealTime);
            PlayUntil(() =>
            {
                Hold(Key.Space, 0.1);
                Play(0.2);
                return talk.heroDialogueUI != line;
            }, "next line", 10);
            return Clock.RealTime - since;
        }
    }

    [Fact]
    public void A_double_click_on_the_story_is_one_click()
    {
        Enter("quest:1001:3");
        ClickSlot(Story);
        ClickOn(Slot(Story)!.Object);
        Assert.True(Slot(Story)!.IS_FOCUSED());
        Play(1);
        ClickOn(Slot(Story)!.Object);
        Assert.False(IsLed);
    }

    // He goes on by himself if the quest has led him to its end. The player didn't ask for that.
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_single_step_ends_the_lead_that_follows_a_reward_but_no_hunt_that_he_then_asks_for(bool hunts)
    {
        const int last = 6, next = 1002;
        Enter($"quest:{Story}:{last}");
        PlayStory(Story, 0);
        PlayUntil(() => IsLed && Slot(next)!.IS_FOCUSED(), "lead to the next quest");
        if (hunts)
            Assert.True(TraceUtil.BeginTraceMob(Meadow, [Capling], true, true, cancelQuest: true));
        Play(1);
        Hold(Key.S, 0.3);
        Play(2);
        Assert.Equal((hunts, false, !hunts), (IsLed, Slot(next)!.IS_FOCUSED(), Slot(next)!.IsOffered));
    }

    [Fact]
    public void Who_walks_about_while_he_reads_a_quest_s_result_is_offered_the_next_quest()
    {
        const int quest = 1003, last = 7, next = 1004;
        Enter($"quest:{quest}:{last}");
        PlayOn(quest, () => Saved(quest).Status == QuestLog.Done, "end of the quest");
        PlayUntil(() => Shown("QuestEndToast") != null, "result", 10);
        Hold(Key.S, 2.3);
        PlayStory(quest, 0);
        PlayUntil(() => Slot(next).Alive(), "next quest", 5);
        Assert.Equal((false, true), (IsLed, Slot(next)!.IsOffered));
    }

    [Fact]
    public void A_click_on_the_line_soon_after_he_has_gone_on_by_himself_agrees_to_that()
    {
        const int last = 6, next = 1002;
        Enter($"quest:{Story}:{last}");
        PlayStory(Story, 0);
        PlayUntil(() => IsLed && Slot(next)!.IS_FOCUSED(), "lead to the next quest");
        Play(1.5);
        ClickSlot(next);   // after another second
        Assert.True(IsLed);
        Hold(Key.S, 0.3);   // A single step no longer ends the lead, because the player wants it.
        Play(2);
        Assert.True(IsLed);
        ClickSlot(next);
        Assert.False(IsLed);
    }

    // After some seconds, a click is no longer meant to send him on.
    [Fact]
    public void Who_stops_by_a_click_on_the_line_what_leads_on_after_a_reward_is_not_asked_to_click_it_again()
    {
        const int last = 6, next = 1002;
        Enter($"quest:{Story}:{last}");
        PlayStory(Story, 0);
        PlayUntil(() => IsLed && Slot(next)!.IS_FOCUSED(), "lead to the next quest");
        Play(4);
        ClickSlot(next);
        Assert.Equal((false, false), (IsLed, Slot(next)!.IsOffered));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_second_click_on_the_line_stops_the_hero_who_has_gone_on_by_himself(bool isStoppedBefore)
    {
        const int last = 6, next = 1002;
        Enter($"quest:{Story}:{last}");
        PlayStory(Story, 0);
        PlayUntil(() => IsLed && Slot(next)!.IS_FOCUSED(), "lead to the next quest");
        if (isStoppedBefore)
            Hold(Key.S, 0.3);
        ClickSlot(next);
        Assert.True(IsLed);
        ClickSlot(next);
        Assert.False(IsLed);
    }

    // He clicks on the quest while he strikes, first far from all monsters and then among them.
    [Fact]
    public void Who_never_stops_striking_is_led_to_the_hunt_and_home()
    {
        Enter("quest:1001:3");
        ClickSlot(Story);
        StrikeUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow
            && ServerHero.Field.Units.OfType<MonsterUnit>().Any(unit => unit.Hp < unit.HpMax), "blow");
        StrikeUntil(() =>
        {
            Nearest(Capling).Lose(1000, ServerHero);
            return Saved(Story).Order == ReportsNext;
        }, "end of the hunt");
        StrikeUntil(() => !Field.Attackers.Any() && Slot(Story).Alive(), "end of the fight");
        ClickOn(Slot(Story)!.Object);
        StrikeUntil(() => IsInField && ServerHero.Field.Stage.Idx != Meadow, "way home");
    }

    // New monsters attack as fast as he kills them, so the fight never ends.
    [Fact]
    public void Who_never_stops_striking_is_told_in_the_fight_what_comes_next()
    {
        Enter("quest:1001:3");
        ClickSlot(Story);
        StrikeUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow && ServerHero.GapTo(Nearest(Capling)) < 3, "mushrooms");
        StrikeUntil(() =>
        {
            Nearest(Capling).Lose(1000, ServerHero);
            return Saved(Story).Order == ReportsNext;
        }, "end of the hunt");
        var since = Clock.GameTime;
        StrikeUntil(() =>
        {
            var foe = Nearest(Capling);
            if (ServerHero.GapTo(foe) > 3)
                foe.Place(ServerHero.Position + new Vector3(2, 0, 0), 0);
            foe.Heal(foe.HpMax);
            foe.Lose(1, ServerHero);
            return Shown("StoryTaleToast/Strip/Text") != null;
        }, "tale");
        Assert.InRange(Clock.GameTime - since, 4, 9);
        Assert.True(KBattleScript.IsInFight);
        Picture("tale-in-fight");
    }

    // After a talk, the hero stands for some ten seconds, because one message follows the other.
    [Fact]
    public void Who_strikes_the_air_while_the_next_step_waits_sees_each_stroke_and_is_led_on()
    {
        Enter("fresh");
        ClickSlot(Story);
        StrikeUntil(() => Saved(Story).Order == 2 && Slot(Story) is { IsAboutToBegin: true } && AnnouncementTurn.IsFieldInView,
            "news");
        var (strokes, since) = (ServerHero.Slots[0].Uses, Clock.GameTime);
        StrikeUntil(() => Field.IsAutoTracking(), "way on");
        var waited = Clock.GameTime - since;
        Assert.InRange(waited, 4, 15);
        Assert.InRange(ServerHero.Slots[0].Uses - strokes, waited / 1.5, 40);
        StrikeUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow, "arrival");
    }

    // After a talk, the player may want to ask somebody again. On arrival in a field and after a fight, the first second doesn't
    // count, because he may only be evading a last blow.
    [Theory]
    [InlineData(2, -1, false)]
    [InlineData(2, 0, false)]
    [InlineData(2, 1.5, false)]
    [InlineData(2, 1.5, false, true)]
    [InlineData(2, 0, false, true)]
    [InlineData(3, 0, true)]
    [InlineData(3, 1.5, false)]
    public void Who_walks_while_the_hero_waits_for_his_reader_is_not_led_off(int step, double after, bool isLed,
        bool followsReward = false)
    {
        Enter("fresh");
        ClickSlot(Story);
        PlayStory(Story, 2);
        if (after < 0)
            Hold(Key.S, 0.3);   // before the step has begun
        PlayUntil(() => IsInField && Slot(Story) is { IsAboutToBegin: true, main_quest: { } quest } && quest.QUEST_ORDER == step
            && AnnouncementTurn.IsFieldInView, "text", 60);
        if (followsReward)
            Lead.Begin(Wish.Reward);   // A step then ends the lead at once.
        if (after >= 0)
        {
            Play(after);
            Hold(step == 2 ? Key.S : Key.W, 0.3);
            Assert.Equal(isLed, SaysHeGoesOn);
        }
        Play(14);
        Assert.Equal((isLed, isLed, !isLed), (IsLed, Slot(Story)!.IS_FOCUSED(), Slot(Story)!.IsOffered));
        if (isLed)
            return;
        ClickSlot(Story);
        PlayUntil(() => IsLed, "way on", 2);
    }

    // The story also tells its texts there, and leads out again.
    [Fact]
    public void Who_walks_in_the_guild_s_town_while_the_hero_waits_for_his_reader_is_not_led_out()
    {
        const int Quest = 1010, Next = 4, GuildTown = 1401;
        Enter("member");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(GuildTown)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == GuildTown && Slot(Quest).Alive(), "guild's town");
        QuestList.SetFocus(Slot(Quest)!.main_quest);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().SkipSteps(Quest, Next));
        MainDataManager.questMgr!.loadUserQuest(null, false, true);
        PlayUntil(() => Slot(Quest) is { IsAboutToBegin: true, main_quest.QUEST_ORDER: Next } && AnnouncementTurn.IsFieldInView, "text");
        Play(1.5);
        Hold(Key.S, 0.3);
        PlayUntil(() => !Slot(Quest)!.IsAboutToBegin, "end of the text", 20);
        Assert.Equal((false, true), (IsLed, Slot(Quest)!.IsOffered));
    }

    [Fact]
    public void Who_walks_up_to_somebody_else_while_the_hero_waits_is_not_led_off_after_that_talk()
    {
        const int talk = 21011;
        Enter("fresh");
        ClickSlot(Story);
        PlayStory(Story, 2);
        PlayUntil(() => Slot(Story) is { IsAboutToBegin: true, main_quest.QUEST_ORDER: 2 } && AnnouncementTurn.IsFieldInView, "text");
        Play(2);
        Hold(Key.S, 0.5);
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, talk, () => { }, "END");
        Play(3);
        PressBack();
        PlayUntil(() => Slot(Story) is { IsOffered: true }, "offer", 20);
        Assert.False(IsLed);
    }

    [Theory]
    [InlineData(1001, 6)]   // the forge
    [InlineData(1003, 4)]   // the bag
    [InlineData(1002, 6)]   // the page of somebody to whom the hero walks first
    public void Who_closes_a_step_s_screen_without_having_done_it_is_shown_the_way_back(int quest, int step)
    {
        Enter($"quest:{quest}:{step}");
        ClickSlot(quest);
        PlayUntil(() => !MainSceneItem.IsHome(), "screen");
        Play(2);
        PressBack();
        PlayUntil(() => Slot(quest) is { IsOffered: true }, "offer", 5);
        Play(3);
        Picture($"offered-again-{quest}");
        ClickSlot(quest);
        PlayUntil(() => !MainSceneItem.IsHome(), "screen again", 5);
    }

    // The step is done on a screen, which opens by itself after the text.
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_strikes_or_clicks_on_the_button_that_says_he_goes_on_stays_where_he_is(bool strikes)
    {
        const int ForgesNext = 6;
        Enter($"quest:{Story}:{ForgesNext - 1}");
        Assert.False(SaysHeGoesOn);
        PlayStory(Story, ForgesNext);
        PlayUntil(() => Slot(Story) is { IsAboutToBegin: true, main_quest.QUEST_ORDER: ForgesNext }, "text", 10);
        Play(1);
        Picture("button-while-he-reads");
        Assert.True(SaysHeGoesOn);
        if (strikes)
            Press(Key.Space);
        else
            Click(Root + "Field/BottomRight/Buttons/Auto");
        Play(0.2);
        Assert.False(SaysHeGoesOn);
        Play(15);
        Assert.Equal((false, PlayerAutoMode.MANUAL, true), (SaysHeGoesOn, Field.autoMode, MainSceneItem.IsHome()));
    }

    // The story leads on when he has taken it, but not out of a dungeon.
    [Fact]
    public void The_button_says_that_he_goes_on_until_the_player_leaves_the_reward()
    {
        const int Last = 6, Cellar = 1101;
        Enter($"quest:{Story}:{Last}");
        PlayOn(Story, () => Saved(Story).Status == QuestLog.Done, "end of the quest");
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null || Shown("Touch/Hand") != null, "reward", 10);
        Assert.Null(Shown("Touch/Hand"));   // It would call a newcomer away from the quest's result.
        Play(0.5);
        Assert.True(SaysHeGoesOn);
        PressBack();
        Play(0.5);
        Assert.False(SaysHeGoesOn);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Cellar)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Cellar, "dungeon");
        Play(1);
        Assert.False(SaysHeGoesOn);
    }

    [Fact]
    public void Who_closes_the_page_of_a_dungeon_while_he_seeks_companions_is_not_called_back()
    {
        const int Company = 1005;
        Enter($"quest:{Company}:4");
        ClickSlot(Company);
        PlayUntil(() => Shown("UI_Raid") != null, "page");
        Play(1);
        Click("UI_Raid/UI Root (Raid)/DungeonNormal/Ask/Idle/Match");
        PlayUntil(() => MainDataManager.matchMgr!.getWaitings().Count > 0, "wait", 5);
        PressBack();
        Play(4);
        Assert.Equal((false, false), (Slot(Company)!.IsOffered, SaysHeGoesOn));   // He only stands there.
        World.FindComponent<WaitingSignController>()!.Cancel();
        PlayUntil(() => Slot(Company)!.IsOffered, "offer", 5);
    }

    [Fact]
    public void Who_goes_on_striking_at_attackers_is_led_home_by_one_click()
    {
        Enter("quest:1001:3");
        ClickSlot(Story);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow && Saved(Story).Order == ReportsNext, "hunt", 100);
        PlayUntil(() => Slot(Story) is { main_quest.QUEST_ORDER: ReportsNext }, "next step");
        Hold(Key.Space, 0.1);
        Assert.False(IsLed);
        var foe = Nearest(Capling);
        Attack();
        StrikeUntil(() => Field.Attackers.Any(), "attacker");

        ClickOn(Slot(Story)!.Object);
        StrikeUntil(() => !foe.IsAlive, "defence");
        Assert.True(IsLed);
        foe = Nearest(Capling);
        Attack();
        StrikeUntil(() => Field.Attackers.Any(), "next attacker");
        Assert.True(IsLed);
        Play(1);
        Hold(Key.Space, 0.1);   // After a pause, it is meant to end the lead.
        Assert.False(IsLed);

        StrikeUntil(() => Field.Attackers.Any(), "another attacker");
        ClickOn(Slot(Story)!.Object);
        StrikeUntil(() => IsInField && ServerHero.Field.Stage.Idx != Meadow, "way home");

        void Attack()
        {
            foe.Place(ServerHero.Field.Ground.Nearest(ServerHero.Position + new Vector3(2, 0, 2)), 0);
            foe.Lose(1, ServerHero);
        }
    }

    void StrikeUntil(Func<bool> isDone, string what) => PlayUntil(() =>
    {
        Hold(Key.Space, 0.1);
        Play(0.2);
        return isDone();
    }, what, 100);

    // The hero goes on by himself when a screen closes. The player, who hasn't seen that yet, clicks to send him on.
    [Fact]
    public void A_click_right_after_a_screen_does_not_stop_the_hero()
    {
        Enter("quest:1001:3");
        ClickSlot(Story);
        PlayUntil(() => IsLed, "lead");
        MainSceneItem.LoadScenes("UI_Hero_Equip", true, null, true);
        Play(2);
        PressBack();
        PlayUntil(MainSceneItem.IsHome, "field");
        ClickSlot(Story);
        Assert.True(IsLed);
        Play(2);
        ClickSlot(Story);
        Assert.False(IsLed);
    }

    // An option lets the hero hunt as soon as he enters a dungeon. If the player stops such a hunt, the option must be
    // turned off.
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Ending_the_lead_of_an_entry_switches_it_off_for_the_next(bool byQuest)
    {
        static string Option() => GameOptionController.GetOption(GameOptionController.AUTO_CHASE)!;
        Hunt(near: 4);
        Hold(Key.Space, 0.1);
        Assert.Equal((false, "ON"), (IsLed, Option()));
        Slot(Story)!.SelectAtEntry();
        PlayUntil(() => IsLed, "lead");
        TraceUtil.BeginTraceMob(Meadow, [Capling], true, true, true);
        Hold(Key.Space, 0.1);
        Assert.Equal((false, "ON"), (IsLed, Option()));
        Slot(Story)!.SelectAtEntry();
        PlayUntil(() => IsLed, "lead");
        if (byQuest)
            ClickSlot(Story);
        else
            Click(Root + "Field/BottomRight/Buttons/Auto");
        Assert.Equal((false, "OFF"), (IsLed, Option()));
        Assert.Contains(World.FindComponents<Label>(), label => label.text.Contains("입장하면 자동 진행"));
    }

    // The step begins with a hunt and goes on in a window.
    [Fact]
    public void No_window_follows_a_hunt_while_the_player_evades_the_last_attackers()
    {
        const int Company = 1005, Wood = 1003, Most = 8;
        Enter($"quest:{Company}:3");
        ClickSlot(Company);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Wood && ServerHero.Target is MonsterUnit, "hunt", 100);
        Tap(Key.Space);
        ClickSlot(Company);
        var hunt = Slot(Company)!.quest_info!.CONDITIONS[0];
        while (hunt.NOW_VALUE < Most - 1)
        {
            (ServerHero.Target as MonsterUnit)?.Lose(ServerHero.Target!.Hp, ServerHero);
            Play(0.5);   // until the monster counts
        }
        PlayUntil(() => ServerHero.Target is MonsterUnit last && ServerHero.GapTo(last) < 6, "last monster");
        var foes = ServerHero.Field.Units.OfType<MonsterUnit>().Where(unit => unit.IsAlive && unit != ServerHero.Target);
        var attacker = foes.MinBy(ServerHero.GapTo)!;
        attacker.Place(ServerHero.Field.Ground.Nearest(ServerHero.Position + new Vector3(2, 0, 2)), 0);
        attacker.Lose(1, ServerHero);
        PlayUntil(() => attacker.Target == ServerHero, "attacker");
        ((MonsterUnit)ServerHero.Target!).Lose(ServerHero.Target!.Hp, ServerHero);
        PlayUntil(() => hunt.NOW_VALUE == Most, "end of the hunt", 5);
        for (var step = 0; step < 12; step++)
        {
            Hold(step % 2 == 0 ? Key.S : Key.W, 0.3);
            attacker.Lose(attacker.Hp - attacker.HpMax, null);
            Play(0.3);
        }
        Assert.Equal((true, false), (KBattleScript.IsInFight, PopupManager.isPopupOn()));
    }

    [Fact]
    public void No_window_opens_by_itself_in_a_fight()
    {
        Hunt(near: 4);
        Hold(Key.Space, 0.5);
        PlayUntil(() => KBattleScript.IsInFight, "fight");
        var hasOpened = false;
        Calm.Then(() => hasOpened = true);
        Play(1);
        Assert.False(hasOpened);
        PlayUntil(() =>
        {
            foreach (var foe in ServerHero.Field.Units.OfType<MonsterUnit>().Where(foe => foe.Target == ServerHero).ToList())
                foe.Lose(foe.Hp, ServerHero);
            return hasOpened;
        }, "window", 10);
    }
}
