using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;

namespace Larkfield.Tests.Quests;

/// <summary>Tests that the story goes on by itself when the hero comes back from a fight to which it has sent him.</summary>
public sealed class StoryReturnTests : StoryPlayTest
{
    const string OfferHand = "Offer/Hand";
    const int Town = 1001, Meadow = 1002, Wood = 1301, SecondFloor = 1212;

    bool IsIn(int stage) => IsInField && ServerHero.Field.Stage.Idx == stage;
    static bool IsTalking => World.FindComponents<QuestDialogueController>().Any(talk => talk.Object.ActiveInHierarchy);

    void GoTo(int stage)
    {
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
        PlayUntil(() => IsIn(stage), $"stage {stage}");
    }

    // Kills all monsters, because the rest of the battle would take minutes.
    void Sweep()
    {
        foreach (var foe in ServerHero.Field.Units.OfType<MonsterUnit>().Where(foe => foe.IsAlive).ToList())
            foe.Lose(foe.Hp, ServerHero);
    }

    // A dungeon and a match between players. After them, the screen opens again from which the player entered them.
    [Theory]
    [InlineData(1005, 4, 1101, "UI_Raid/UI Root (Raid)", "DungeonNormal/Ask/Idle/Match")]
    [InlineData(1014, 2, 1302, "UI_PVP2/UI Root (PVP2)", "Arena/Ask/Idle/Match")]
    public void After_a_fight_the_golden_button_leads_on_with_the_story(int quest, int order, int stage, string screen, string again)
    {
        Enter($"quest:{quest}:{order}");
        PlayOn(quest, () => IsIn(stage), "fight");
        PlayOn(quest, () =>
        {
            if (IsIn(1101))
                Sweep();
            return IsIn(Town);
        }, "return", 300);
        Play(2);
        Picture($"story-return-{quest}");
        Assert.False(MainSceneItem.IsHome());
        Assert.Equal("ButtonBlue", Shown($"{screen}/{again}")!.GetComponent<Sprite>()!.spriteName);
        Click($"{screen}/Story/Button");
        PlayUntil(() => Shown("StoryTaleToast/Strip/Text") != null, "tale", 5);
        Assert.False(KBattleScript.s_instance!.IsAutoTracking());
        PlayUntil(() => IsTalking, "next step", 60);
    }

    [Fact]
    public void A_text_that_a_change_of_stage_cuts_off_comes_again_but_stops_nobody_who_has_been_sent_off()
    {
        const string text = "StoryTaleToast/Strip/Text";
        Enter("quest:1001:3");
        PlayUntil(() => Shown(text) != null, "text");
        ClickSlot(1001);
        GoTo(Meadow);
        PlayUntil(() => Shown(text) != null, "text again", 3);
        Assert.False(Slot(1001)!.IsAboutToBegin);
    }

    // The errand's talk begins while the player reads about the story's step.
    [Fact]
    public void A_text_that_the_talk_of_another_quest_cuts_off_comes_again()
    {
        const string text = "StoryTaleToast/Strip/Text";
        const int talk = 21011;
        Enter("quest:1001:3");
        PlayUntil(() => Shown(text) != null, "text");
        Play(1);
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, talk, () => { }, "END");
        Play(5);
        Assert.Null(Shown(text));
        PressBack();
        PlayUntil(() => !IsTalking && Shown(text) != null, "text again", 3);
    }

    // Leaving the match ends the quest step, so its movie is requested just before the stage changes.
    [Fact]
    public void A_movie_waits_for_a_change_of_stage_and_begins_again_after_one()
    {
        Enter("quest:1014:2");
        PlayOn(1014, () => IsIn(1302), "match");
        var answer = new TaskCompletionSource();
        Switches.Next(new() { Method = "user.enter_lobby", After = answer.Task });
        IsReplyHeldBack = true;
        MainUIManager.instance!.ExitStageNoConfirm();
        Play(2);
        Assert.False(IsMovieShown());
        answer.SetResult();
        IsReplyHeldBack = false;
        PlayUntil(IsMovieShown, "movie");
        Assert.True(IsIn(Town));
        Play(1);
        GoTo(Meadow);
        PlayUntil(IsMovieShown, "movie in the meadow");
        PlayUntil(() => Saved(1014).Order == 3, "next step");
        Play(1);
        Assert.False(IsMovieShown());

        static bool IsMovieShown() => World.FindComponents<MovieScreen>().Any();
    }

    // Such a scene hides the level's camera, and the level isn't loaded again when only the channel changes.
    [Fact]
    public void A_scene_with_its_own_cameras_ends_with_a_change_of_channel()
    {
        const int Eclipse = 21005;
        Enter("town");
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1000, QUEST_ORDER = 5 }, Eclipse, () => { }, "START");
        PlayUntil(IsSceneShown, "scene");
        Play(1);
        var channel = MainDataManager.BattleServerId;
        MainDataManager.userInfoMgr!.ChangeChannel(2);
        PlayUntil(() => MainDataManager.BattleServerId != channel && IsInField, "other channel");
        Assert.False(IsSceneShown());

        static bool IsSceneShown() => World.FindComponents<CutSceneManager>().Any();
    }

    [Fact]
    public void The_story_leads_nobody_away_who_has_walked_by_hand_since_the_dungeon()
    {
        const int Quest = 1005;
        Enter($"quest:{Quest}:2");
        ClickSlot(Quest);
        PlayUntil(() => Shown("FriendsInfo") != null, "window");
        PressBack();
        GoTo(SecondFloor);
        GoTo(Meadow);
        Hold(Key.W, 3);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new BecameFriends()));
        PlayUntil(() => Slot(Quest).OrNull()?.main_quest?.QUEST_ORDER == 3, "next step");
        Play(1);
        Assert.False(Slot(Quest)!.IS_FOCUSED());
    }

    [Fact]
    public void The_next_talk_waits_while_the_player_looks_at_the_menu()
    {
        const int Quest = 1007, Next = 1008;
        Enter($"quest:{Quest}:4");
        PlayOn(Quest, () => Slot(Next).Alive(), "next quest");
        Play(3);
        Click(Root + "BattleMode/TopRight/Menu");
        Play(4);
        Picture("menu-before-talk");
        Assert.False(IsTalking);
        PlayUntil(() => IsTalking, "talk", 10);
    }

    [Fact]
    public void Who_comes_back_from_a_fight_without_victory_sees_how_to_try_it_again()
    {
        const int Quest = 1005, Mill = 1101;
        Enter($"quest:{Quest}:4");
        PlayOn(Quest, () => IsIn(Mill), "fight");
        MainUIManager.instance!.ExitStageNoConfirm();
        PlayUntil(() => IsIn(Town) && Shown(OfferHand) != null, "hand at the line", 20);
        Assert.False(KBattleScript.s_instance!.IsLed);
        ClickSlot(Quest);
        PlayUntil(() => !MainSceneItem.IsHome(), "screen of the dungeon", 20);
    }

    [Fact]
    public void Who_has_only_looked_at_the_screen_of_a_fight_is_not_called_back_to_it()
    {
        const int Quest = 1005;
        Enter($"quest:{Quest}:4");
        ClickSlot(Quest);
        PlayUntil(() => Shown("UI_Raid") != null, "screen");
        PressBack();
        GoTo(Meadow);
        PlayUntil(() => Slot(Quest).Alive(), "quest list");
        Play(3);
        Assert.Null(Shown(OfferHand));
    }

    [Fact]
    public void No_hand_points_at_the_story_while_an_errand_waits_for_its_reader()
    {
        const int Story = 1015, Errand = 20103;
        Enter($"quest:{Story}:3");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Accept(Errand));
        MainDataManager.questMgr!.loadUserQuest(null, false, true);
        PlayUntil(() => Slot(Errand).Alive(), "errand");
        Slot(Story)!.WaitForTap();
        Slot(Errand)!.dododo();
        PlayUntil(() => IsTalking, "talk", 30);
        PlayOn(Errand, () => Slot(Errand) is { main_quest.QUEST_ORDER: 2, IsAboutToBegin: true }, "next step");
        Play(3);
        Assert.Equal((true, null), (Slot(Errand)!.IsAboutToBegin, Shown(OfferHand)));
    }

    // The day dungeon, the tower and the arena have no quests of their own that would lead him.
    [Theory]
    [InlineData(1010, 2, 1201)]
    [InlineData(1010, 3, 1211)]
    [InlineData(1014, 2, 1302)]
    public void Whom_the_story_has_led_into_a_fight_fights_by_himself_until_the_first_own_blow(int quest, int order, int stage)
    {
        Enter($"quest:{quest}:{order}");
        PlayOn(quest, () => IsIn(stage), "fight");
        PlayUntil(() => ServerHero.Target is { Hp: var left, HpMax: var all } && left < all, "blow", 60);
        Assert.True(KBattleScript.s_instance!.IsLed);
        Hold(Key.Space, 0.1);
        Assert.Equal((false, PlayerAutoMode.MANUAL), (KBattleScript.s_instance.IsLed, KBattleScript.s_instance.autoMode));
    }

    // With the option off, he doesn't set off by himself. One click makes him fight those nearby, another one lets him go on
    // to the next room.
    [Theory]
    [InlineData(1005, 4, 1101)]
    [InlineData(1014, 2, 1302)]
    public void A_hand_shows_who_stands_in_a_fight_of_the_story_how_to_win_it(int quest, int order, int stage)
    {
        const string Hand = "Buttons/Auto/Guide/Hand";
        Enter($"quest:{quest}:{order}");
        KeyValueStore.Set(GameOptionController.AUTO_CHASE, "OFF");
        PlayOn(quest, () => IsIn(stage), "fight");
        for (var blow = 0; blow < 8; blow++)
        {
            Hold(blow % 2 == 0 ? Key.Space : Key.W, 0.2);
            Play(0.8);
            Assert.Null(Shown(Hand));
        }
        PlayUntil(() => Shown(Hand) != null, "hand", 6);
        Picture($"fight-hand-{quest}");
        PlayUntil(() =>
        {
            if (Shown(Hand) != null)
            {
                Click(Root + "Field/BottomRight/Buttons/Auto");
                Assert.NotEqual(PlayerAutoMode.MANUAL, KBattleScript.s_instance!.autoMode);
            }
            return Saved(quest).Order > order;
        }, "victory", 240);
    }

    [Fact]
    public void Between_two_leagues_no_golden_button_promises_an_opponent()
    {
        const string Ask = "UI_PVP2/UI Root (PVP2)/Arena/Ask/Idle/", Over = "NormalAlertPopup/Body/Window/Ok";
        const double Left = 12;
        Enter("quest:1014:2");
        WorldTime.Sleep(TimeSpan.FromSeconds(Server.Store.Use(tx => tx.League("ARENA").SecondsLeft) - Left));
        ClickSlot(1014);
        PlayUntil(() => Shown(Ask + "Closed") != null, "note", 10);
        Picture("between-leagues");
        Assert.Equal((null, "ButtonBlue"), (Shown(Ask + "Note"), Button()));
        PlayUntil(() => Shown(Over) != null, "next league", 2 * Left);
        Click(Over);
        PlayUntil(() => Shown(Ask + "Note") != null, "note", 10);
        Assert.Equal((null, "ButtonGold"), (Shown(Ask + "Closed"), Button()));

        static string Button() => Get<Sprite>(Ask + "Match").spriteName;
    }

    // The player has nothing against the lead of the entry. He only ends a hunt that he has asked for himself.
    [Fact]
    public void Ending_a_hunt_after_a_click_on_a_goal_changes_no_option()
    {
        const int Mill = 1101;
        Enter("quest:1005:4");
        PlayOn(1005, () => IsIn(Mill), "fight");
        PlayUntil(() => Lead.By == Wish.Entry && ServerHero.Target is { Hp: var left, HpMax: var all } && left < all, "blow", 60);
        ClickOn(World.FindComponents<XUIStageGoal>().First(goal => goal.Object.ActiveInHierarchy).Object);
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "hunt", 5);
        PlayUntil(() => KBattleScript.s_instance!.getTarget() != null, "foe");   // whom his companions may keep busy
        Hold(Key.Space, 0.1);
        Assert.Equal((false, "ON"), (KBattleScript.s_instance!.IsLed, GameOptionController.GetOption(GameOptionController.AUTO_CHASE)));
    }

    [Fact]
    public void Who_enters_a_fight_of_the_story_by_hand_fights_by_hand()
    {
        const int DayDungeon = 1201;
        Enter("quest:1010:2");
        MainDataManager.userInfoMgr!.EnterField(MainDataProvider.getStageProvider()!.getInfo(DayDungeon), null, false, 0);
        PlayUntil(() => IsIn(DayDungeon), "fight");
        Play(3);
        Assert.False(KBattleScript.s_instance!.IsLed);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    public void In_the_wood_of_two_sides_the_story_leads_on_to_the_leader(int order)
    {
        Enter($"quest:1013:{order}");
        PlayOn(1013, () => IsIn(Wood), "wood");
        PlayUntil(() => Shown("UI_NPC2") != null, "leader", 60);
    }

    // He isn't sent again to the foe who has beaten him.
    [Fact]
    public void Who_rises_again_sees_by_a_light_on_the_line_how_to_go_on()
    {
        const int Quest = 1003, OldWood = 1003;
        Enter($"quest:{Quest}:3");
        ClickSlot(Quest);
        PlayUntil(() => IsIn(OldWood) && ServerHero.Target is MonsterUnit, "hunt", 90);
        ServerHero.Lose(ServerHero.Hp, ServerHero.Target);
        PlayUntil(() => Shown("RebirthPopup/Window/Choices/Cancel") != null, "question", 10);
        Play(1);
        Click("RebirthPopup/Window/Choices/Cancel");
        PlayUntil(() => IsInField && ServerHero.IsAlive && Slot(Quest) is { StatusLayer.ActiveSelf: true }, "light", 10);
        Assert.False(KBattleScript.s_instance!.IsLed);
        if (Shown("LevelUpGuideAlertPopup") != null)
            PressBack();
        PlayUntil(() => Shown(OfferHand) != null, "hand", 5);
        Picture("offer-after-fall");
        Hold(Key.S, 0.3);
        Assert.Null(Shown(OfferHand));
        ClickSlot(Quest);
        PlayUntil(() => ServerHero.Target is MonsterUnit, "hunt", 60);
    }

    // He has just accepted an errand here. The story doesn't lead him away from it, but he must see where it goes on.
    [Fact]
    public void After_the_leader_s_errand_the_story_waits_with_a_light_on_its_line()
    {
        Enter("quest:1013:3");
        PlayOn(1013, () => Saved(1013).Order == 4, "errand");
        PlayUntil(() => Slot(1013) is { main_quest.QUEST_ORDER: 4, StatusLayer.ActiveInHierarchy: true }, "light");
        PlayUntil(() => Shown(OfferHand) != null, "hand", 5);
        Picture("wood-offer");
        Assert.Equal((true, false), (MainSceneItem.IsHome(), KBattleScript.s_instance!.IsLed));
        ClickSlot(1013);
        PlayUntil(() => IsIn(Town), "way on", 30);
    }

    [Fact]
    public void The_story_doesn_t_stop_who_has_set_off_for_the_leader_s_errand_while_it_was_told()
    {
        Enter("quest:1013:3");
        PlayOn(1013, () => Saved(1013).Order == 4 && MainSceneItem.IsHome()
            && Slot(1013) is { main_quest.QUEST_ORDER: 4, IsAboutToBegin: true }, "next step");
        var errand = MainDataManager.questMgr!.getAllOpenQuestList().Single(uq => uq.QUEST_TYPE == "DAILY").QUEST_IDX;
        ClickSlot(errand);
        Assert.True(Slot(1013)!.IsAboutToBegin);
        PlayUntil(() => !Slot(1013)!.IsAboutToBegin, "end of the tale", 20);
        Assert.Equal((errand, true), (QuestList.selected_uq?.QUEST_IDX, KBattleScript.s_instance!.IsLed));
    }

    [Fact]
    public void In_the_tower_the_story_asks_to_leave_and_goes_on_outside()
    {
        Enter("quest:1010:4");
        GoTo(SecondFloor);
        ClickSlot(1010);
        PlayUntil(() => Shown("ExitStagePopup/Body/Window/Ok") != null, "question");
        Picture("story-tower");
        Play(0.5);
        Click("ExitStagePopup/Body/Window/Ok");
        PlayUntil(() => IsIn(Town), "town");
        Play(2);
        if (!MainSceneItem.IsHome())
            PressBack();
        PlayUntil(() => IsTalking, "next step", 60);
    }

    [Fact]
    public void Who_prefers_to_stay_in_the_tower_is_not_led_when_he_leaves_it_later()
    {
        Enter("quest:1010:4");
        GoTo(SecondFloor);
        ClickSlot(1010);
        PlayUntil(() => Shown("ExitStagePopup/Body/Window/Cancel") != null, "question");
        Play(0.5);
        Click("ExitStagePopup/Body/Window/Cancel");
        GoTo(Town);
        PlayUntil(() => Slot(1010).Alive(), "quest list");
        Play(1);
        Assert.False(Slot(1010)!.IS_FOCUSED());
    }
}
