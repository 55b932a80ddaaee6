using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using RC;

namespace Larkfield.Tests.Quests;

/// <summary>Tests the quest list in the field, especially when several quests are active at the same time.</summary>
public sealed class QuestListTests : QuestPlayTest
{
    const int Story = 1002, Flowers = 20102, Scarecrows = 20101;

    void Accept(int quest)
    {
        Server.Call<quest.recieve_quest_res>(UserSeq, quest, 1);
        MainDataManager.questMgr!.loadUserQuest(null, false, false);
        PlayUntil(() => Slot(quest).Alive(), $"slot of {quest}");
        Play(1);
    }

    [Fact]
    public void Only_one_quest_leads_the_hero_and_a_sign_leads_to_those_that_do_not_fit()
    {
        Enter("quest:1002:3");
        Accept(Flowers);
        Accept(Scarecrows);
        // Call the slot's action directly, because the slot may be outside the visible part of the list.
        Slot(Flowers)!.dododo();
        PlayUntil(() => KBattleScript.s_instance!.currentTracking != null, "walk");
        Slot(Scarecrows)!.dododo();
        Play(0.5);
        Assert.Equal((false, true), (Slot(Flowers)!.IS_FOCUSED(), Slot(Scarecrows)!.IS_FOCUSED()));
        Slot(Scarecrows)!.dododo();
        Play(0.5);
        Assert.False(Slot(Scarecrows)!.IS_FOCUSED());
        Assert.Null(KBattleScript.s_instance!.currentTracking);
        Picture("quest-list");
        ClickMoreQuests();
        Picture("quest-list-below");
        Input.Post(new(InputKind.PointerMove, new(640, 400)));
        PlayUntil(() => Shown(MoreQuests) != null, "return to the story", 12);
    }

    const string MoreQuests = "StageQuestInfo/TopRight/MoreQuests/Button";

    // Scrolls to the lines that the list doesn't show at first.
    void ClickMoreQuests()
    {
        Click(MoreQuests);
        PlayUntil(() => Shown(MoreQuests) == null, "the end of the list", 3);
    }

    [Fact]
    public void The_sign_below_the_list_passes_over_no_quest()
    {
        int[] errands = [2001, 20101, 20102, 20103, 20301, 20302, 20303, 20304, 20305];
        Enter("quest:1013");
        foreach (var errand in errands)
            Accept(errand);
        HashSet<int> seen = [];
        Look();
        while (Shown(MoreQuests) != null)
        {
            Click(MoreQuests);
            Play(1.5);
            Look();
        }
        Assert.Equal(QuestList.QuestDic!.Keys.Order(), seen.Order());

        void Look() => seen.UnionWith(QuestList.QuestDic!.Where(slot => CanBeClicked(slot.Value)).Select(slot => slot.Key));

        static bool CanBeClicked(SceneObject slot)
        {
            var at = EventCamera.ToPixels(slot.Transform.Position, slot.Layer);
            return Pointers.ObjectAt(at).OrNull()?.Path.StartsWith(slot.Path, StringComparison.Ordinal) == true;
        }
    }

    [Fact]
    public void A_click_below_the_last_line_reaches_the_field()
    {
        Enter("quest:1001:5");
        PlayUntil(() => Slot(1001).Alive(), "slot");
        Play(1);
        var line = Slot(1001)!.Object;
        var at = EventCamera.ToPixels(line.Transform.Position, line.Layer);
        Assert.Same(line, Pointers.ObjectAt(at));
        Assert.Null(Pointers.ObjectAt(at - new System.Numerics.Vector2(0, 150)));
    }

    [Fact]
    public void The_next_step_can_be_clicked_at_once_where_the_last_one_stood()
    {
        const int quest = 1001, meadow = 1002, reportsNext = 4;
        Enter($"quest:{quest}:3");
        ClickSlot(quest);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == meadow && ServerHero.Target is MonsterUnit foe
            && ServerHero.GapTo(foe) < 4, "hunt");
        Hold(Key.Space, 0.1);   // The player fights on by himself, so the next step won't be selected.
        var ended = Slot(quest)!.Object;
        var at = EventCamera.ToPixels(ended.Transform.Position, ended.Layer);
        PlayUntil(() =>
        {
            if (Saved(quest).Order < reportsNext)
                Nearest(Capling).Lose(1000, ServerHero);
            return Slot(quest) is { main_quest.QUEST_ORDER: reportsNext };
        }, "next step");
        Assert.False(Slot(quest)!.IS_FOCUSED());
        ClickAt(at);
        Assert.True(Slot(quest)!.IS_FOCUSED());
    }

    // One step is done on a screen, the other by his being in the town.
    [Theory]
    [InlineData(1015, 2)]
    [InlineData(1012, 4)]
    [InlineData(1012, 4, "UI_Hero_Equip")]
    public void A_new_hero_goes_on_with_the_story_as_soon_as_he_has_its_level(int quest, int order, string? screen = null)
    {
        const int Wizard = 103, ExpToItsLevel = 200_000;
        Enter($"quest:{quest}:2");
        var heroes = MainDataManager.unitMgr!;
        heroes.setLeaderUnit(heroes.getInfoByHero(Wizard)!, false, true);
        PlayUntil(() => IsInField && ServerHero.Sheet.HeroIdx == Wizard && !MainDataManager.IsLoading(), "other hero");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().SkipSteps(quest, order));
        MainDataManager.questMgr!.loadUserQuest(null, false, true);
        Play(2);
        Assert.Equal(order, Saved(quest).Order);
        if (screen != null)
            MainSceneItem.LoadScenes(screen, true, null, true);
        Play(1);
        Server.Store.Use(tx =>
        {
            tx.GetPlayer(UserSeq).Grant(Goods.Exp(ExpToItsLevel), new("TEST"));
            tx.GetPlayer(UserSeq).Did(new SealMade(1, 1));
        });
        if (screen != null)
        {
            Play(1);
            PressBack();
        }
        PlayUntil(() => Saved(quest).Order == order + 1, "next step", 10);
    }

    [Fact]
    public void Each_tap_opens_the_screen_that_a_step_is_done_on()
    {
        Enter("quest:1001:5");
        PlayUntil(() => Slot(1001).Alive(), "slot");
        Play(1);
        for (var tap = 1; tap <= 2; tap++)
        {
            Slot(1001)!.dododo();
            PlayUntil(() => Shown("UI_Hero_Equip") != null, $"screen after tap {tap}");
            Play(1);
            PressBack();
            PlayUntil(MainSceneItem.IsHome, "field");
        }
    }

    // After a step, the next one gives the player time to read before it opens its screen. Who goes on by himself
    // meanwhile must not be interrupted. But a press at once may have been one too many in a talk or fight.
    [Theory]
    [InlineData(null, 0, false)]
    [InlineData(Key.Space, 0, false)]
    [InlineData(Key.Space, 0, false, true)]
    [InlineData(Key.Space, 2, true)]
    [InlineData(Key.W, 0, true)]
    public void The_next_step_opens_its_screen_by_itself_only_for_who_waits_for_it(Key? pressed, double after, bool isBusy,
        bool seesMonsters = false)
    {
        const int First = 1001, ForgesNext = 6, Meadow = 1002;
        Enter("quest:1001:5");
        if (seesMonsters)
            GoTo(Meadow);
        ClickSlot(First);
        PlayUntil(() => Shown("UI_Hero_Equip") != null, "bag");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Equipped(1)));
        Play(1);
        PressBack();
        PlayUntil(() => Slot(First) is { IsAboutToBegin: true, main_quest.QUEST_ORDER: ForgesNext }, "next step", 10);
        Play(after);
        if (pressed is { } key)
            Hold(key, 0.3);
        Play(0.2);
        Assert.Equal(isBusy, Shown("Buttons/Auto/Led") == null);   // The button tells whether he goes on by himself.
        PlayUntil(() => isBusy ? !Slot(First)!.IS_FOCUSED() : Shown("UI_Make") != null, "end of the wait", 20);
        if (!isBusy)
            return;
        Play(3);
        Assert.Null(Shown("UI_Make"));
        Picture("screen-offered");
        Assert.True(Slot(First)!.StatusLayer!.ActiveInHierarchy);
        ClickSlot(First);
        PlayUntil(() => Shown("UI_Make") != null, "forge", 2);
    }

    // The quest must not open the entrance screen of a dungeon that the hero is already in. Only the first of these two
    // dungeons has a quest of its own.
    [Theory]
    [InlineData(1005, 4, 1101)]
    [InlineData(1010, 2, 1201)]
    public void Inside_its_dungeon_the_story_leads_on_until_the_player_takes_over(int story, int order, int dungeon)
    {
        static (bool, PlayerAutoMode) Lead() => (KBattleScript.s_instance!.IsLed, KBattleScript.s_instance.autoMode);
        Enter($"quest:{story}:{order}");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(dungeon)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == dungeon, "dungeon");
        ClickSlot(story);
        Play(2);
        Assert.True(MainSceneItem.IsHome());
        PlayUntil(() => ServerHero.Kills > 0, "fight", seconds: 60);
        ClickSlot(story);
        Assert.Equal((false, PlayerAutoMode.MANUAL), Lead());
        ClickSlot(story);
        Assert.True(KBattleScript.s_instance!.IsLed);
        PlayUntil(() => KBattleScript.s_instance.Attackers.Any(), "next fight", seconds: 60);
        Hold(Key.Space, 0.1);
        Assert.Equal((false, PlayerAutoMode.MANUAL), Lead());
    }

    // Between two fights of a dungeon, a wounded hero who fights by himself sits down.
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_resting_hero_gets_up_for_his_player(bool isTakenOver)
    {
        const int Mill = 1101;
        Enter("quest:1005:4");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Mill)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Mill, "dungeon");
        ClickSlot(1005);
        PlayUntil(() => ServerHero.Kills > 0, "fight", seconds: 60);
        PlayUntil(() =>
        {
            foreach (var foe in ServerHero.Field.Units.OfType<MonsterUnit>().Where(foe => foe.Target != null).ToList())
                foe.Lose(foe.Hp, ServerHero);
            if (ServerHero.Hp * 2 > ServerHero.HpMax)   // A new level heals him.
                ServerHero.Lose(ServerHero.Hp - ServerHero.HpMax / 4, null);
            return Hero.mgoUnit.GetIdleAnimState(0) == ZManagedGameObjectBase.IdleAnimState.SITTING;
        }, "rest", seconds: 60);
        Play(0.5);
        Picture("hero-rests");
        if (isTakenOver)
            ClickSlot(1005);
        var before = ServerHero.Position;
        Hold(Key.S, 2.5);
        Assert.True(System.Numerics.Vector3.Distance(before, ServerHero.Position) > 3, "He stays seated.");
    }

    [Theory]
    [InlineData(1005, 4, 1101)]
    [InlineData(1010, 2, 1201)]
    public void Once_its_dungeon_is_won_the_story_leads_out(int story, int order, int dungeon)
    {
        Enter($"quest:{story}:{order}");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(dungeon)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == dungeon, "dungeon");
        ClickSlot(story);
        MainDataManager.userInfoMgr!.resultStage(1, "WIN", null);
        PlayUntil(() => Shown("ModeResultPopup/Buttons") != null, "result");
        PopupManager.close(true);
        ClickSlot(story);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx != dungeon, "way out");
    }

    // A step opens its screen after a fight. If the fight has no end, the step must open it nevertheless, and the hero
    // must be safe behind it.
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_step_opens_its_screen_after_the_fight_or_holds_a_fight_without_end(bool isEndless)
    {
        const int Meadow = 1002;
        Enter("quest:1001:5");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Meadow)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow && !ServerHero.IsSafe, "meadow");
        var foe = Face(Capling);
        Hold(Key.Space, 1);
        PlayUntil(() => foe.Target == ServerHero, "fight");
        if (!isEndless)
            foe.Lose(foe.Hp - 1, null);
        ClickSlot(1001);
        PlayUntil(() =>
        {
            if (isEndless)
                foe.Heal(foe.HpMax);
            return Shown("UI_Hero_Equip") != null;
        }, "bag", 20);
        Assert.True(isEndless || ServerHero.Kills > 0);   // The foe itself may be back already, if others joined the fight.
        PlayUntil(() => ServerHero.IsInScene && !KBattleScript.IsInFight, "peace", 3);
        PressBack();
        PlayUntil(MainSceneItem.IsHome, "field");
    }

    [Fact]
    public void Who_leaves_while_he_is_led_comes_home_in_the_mode_that_the_player_chose()
    {
        Enter("quest:1002:3");
        ClickSlot(Story);
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "hunt");
        var left = KBattleScript.CurrentStageIdx;
        MainDataManager.userInfoMgr!.EnterLobby(null);
        PlayUntil(() => IsInField && KBattleScript.CurrentStageIdx != left, "town");
        Assert.Equal(PlayerAutoMode.MANUAL, XUIBattleSettingAutoAttack.curMode);
    }

    void GoTo(int stage)
    {
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage, $"stage {stage}");
    }

    // The dungeon's own quest is selected when the hero enters, and begins again when its slot is complete.
    [Fact]
    public void Whom_a_dungeon_has_led_does_not_go_on_fighting_by_himself_in_the_next_field()
    {
        const int Mill = 1101, OwnQuest = 25151, Meadow = 1002;
        Enter("quest:1005:4");
        GoTo(Mill);
        Give(OwnQuest, "STAGE");
        Slot(OwnQuest)!.SelectAtEntry();
        Play(2);
        Slot(OwnQuest)!.doQuest();
        Assert.Equal((true, PlayerAutoMode.AUTO), (KBattleScript.s_instance!.IsLed, KBattleScript.s_instance.autoMode));
        GoTo(Meadow);
        Assert.Equal(PlayerAutoMode.MANUAL, KBattleScript.s_instance.autoMode);
    }

    [Fact]
    public void The_story_stays_selected_on_its_way_through_another_field()
    {
        const int Meadow = 1002, Bark = 1004;
        Enter("quest:1004:2");
        ClickSlot(Bark);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow && Slot(Bark).Alive(), "meadow", 60);
        PlayUntil(() => ServerHero.Kills > 0, "hunt", 60);
        Assert.True(Slot(Bark)!.IS_FOCUSED());
        Picture("quest-selected-in-meadow");
    }

    // The list must scroll back to the story quest by itself, but not while the player reads it.
    [Fact]
    public void A_list_that_was_scrolled_goes_back_to_the_story_when_the_pointer_has_left_it()
    {
        Enter("quest:1005:4");
        PlayUntil(() => Slot(1005).Alive(), "slot");
        Play(2);
        var start = PlaceOf(1005);
        Input.Post(new(InputKind.PointerMove, start));
        Input.Post(new(InputKind.Wheel, new(0, -5)));
        Play(2);
        var scrolled = PlaceOf(1005);
        Assert.NotEqual(start, scrolled);
        QuestList.TableResetReposition();   // as for a new quest
        Play(15);
        Assert.Equal(scrolled, PlaceOf(1005));
        Input.Post(new(InputKind.PointerMove, new(640, 400)));
        PlayUntil(() => PlaceOf(1005) == start, "story", seconds: 10);
    }

    [Fact]
    public void Who_accepts_an_errand_hears_at_once_what_it_is()
    {
        const int Bori = 3002;
        Enter("quest:1001:6");
        PopupManager.showNpcPopup(MainDataProvider.getNpcProvider()!.getInfo(Bori));
        PlayUntil(() => Shown("Quests/View/Grid/NpcQuestSlot") != null, "errand");
        Play(1);
        Click("Quests/View/Grid/NpcQuestSlot");
        Click("QuestInfo/Window/New/Accept");
        PlayUntil(() => World.FindComponents<QuestDialogueController>().Any(talk => talk.uq?.QUEST_IDX == 2001), "talk", 10);
    }

    // A talk, the wood at night and a window into the past, which are on no map, and a chance errand.
    [Theory]
    [InlineData("quest:1002:1", 1002, "Icon_MainQuest")]
    [InlineData("quest:1008:2", 1003, "Icon_MainQuest")]
    [InlineData("quest:1012:2", 1001, "Icon_MainQuest")]
    [InlineData("quest:1017:3", 1001, "Icon_MainQuest")]
    [InlineData("quest:1007:1", 1003, "Icon_SubQuest")]
    public void The_maps_show_where_each_quest_leads(string start, int stage, string icon)
    {
        const int Sock = 20501;
        Enter(start);
        Give(Sock, "RANDOM");
        var place = MainDataProvider.getAreaProvider()!.getList().Find(area => area.STAGE?.STAGE_IDX == stage)!;
        Assert.Equal(icon, place.SPRITE_QUEST_LOCATION);
        Assert.NotEmpty(place.STAGE!.QuestsOnMap);
    }

    void Give(int quest, string type)
    {
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Held[quest]
            = new() { QuestIdx = quest, Type = type, StartedAt = tx.Now });
        MainDataManager.questMgr!.loadUserQuest(null, false, false);
        PlayUntil(() => Slot(quest).Alive(), "quest");
    }

    [Fact]
    public void The_map_of_the_realms_wood_shows_its_daily_errands()
    {
        const int Wood = 1301, Greeting = 26001;
        Enter("quest:1014");
        Give(Greeting, "DAILY");
        Assert.Contains(MainDataProvider.getStageProvider()!.getInfo(Wood)!.QuestsOnMap, open => open.QUEST_IDX == Greeting);
    }

    // 미리내 has a quest in the meadow then.
    [Fact]
    public void The_maps_show_no_quests_of_other_heroes()
    {
        Enter("quest:1013:2");
        var meadow = MainDataProvider.getAreaProvider()!.getList().Find(area => area.STAGE?.STAGE_IDX == 1002)!;
        Assert.Equal("NONE", meadow.SPRITE_QUEST_LOCATION);
    }

    [Fact]
    public void The_npc_of_a_talk_is_marked_on_the_map_of_his_stage()
    {
        Enter("quest:1002:1");
        Assert.Equal(QuestDataManager.SPRITE_QUEST_DONE, MainDataProvider.getNpcProvider()!.getInfo(3001)!.MARKER);
    }

    // The window would stop the hero, and cover what he meets.
    [Fact]
    public void The_reward_of_an_errand_waits_until_the_hero_has_arrived()
    {
        const int Errand = 20302, Scarecrow = 2005, Meadow = 1002;
        Enter("quest:1007:2");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Meadow)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow, "meadow");
        Accept(Errand);
        ClickSlot(1007);   // leads to the wood, on the other side of the meadow
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "walk");
        for (var i = 0; i < 10; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Killed(Scarecrow, Meadow)));
        PlayUntil(() => Saved(Errand).Status == QuestLog.Done, "errand", 10);
        Play(1);
        Assert.True(KBattleScript.s_instance!.IsAutoTracking());
        Assert.Null(Shown("QuestInfo"));
        KBattleScript.s_instance!.TakeOver();
        PlayUntil(() =>
        {
            foreach (var foe in ServerHero.Field.Units.OfType<MonsterUnit>().Where(foe => foe.Target == ServerHero).ToList())
                foe.Lose(foe.Hp, ServerHero);
            return Shown("QuestInfo/Window/Done/Take") != null;
        }, "reward", 15);
    }

    // Such an errand is done as soon as he is there. If its line still leads him then, the field's new list has selected it again.
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_reward_of_an_errand_that_sends_the_hero_to_a_battle_waits_for_its_end(bool isSelected)
    {
        const int Errand = 20412, Siege = 1402, Town = 1001;
        Enter("bid-day");
        GoTo(Siege);
        Give(Errand, "SUB");
        if (isSelected)
            Slot(Errand)!.SetFocus(true);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Admitted(Siege)));
        PlayUntil(() => Saved(Errand).Status == QuestLog.Done, "end of the errand", 10);
        Play(8);
        Assert.Null(Shown("QuestInfo"));
        GoTo(Town);
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 15);
    }

    [Fact]
    public void After_an_errand_that_has_led_the_hero_a_hand_points_at_the_story()
    {
        const int Errand = 20303, Flower = 2020, Meadow = 1002, Wanted = 5;
        Enter("quest:1007:2");
        Accept(Errand);
        ClickSlot(Errand);
        PlayUntil(() => Slot(Errand)!.IS_FOCUSED() && KBattleScript.s_instance!.IsAutoTracking(), "walk");
        for (var i = 0; i < Wanted; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Gathered(Flower, Meadow)));
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 15);
        Play(1);
        ClickOn(Shown("QuestInfo/Window/Done/Take")!);
        PlayUntil(() => Shown("Offer/Hand") != null, "hand", 10);
        Picture("story-after-errand");
        Assert.True(Slot(1007)!.IsOffered);
    }

    [Fact]
    public void A_newcomer_whose_errand_waits_for_a_click_sees_one_hand()
    {
        const int Errand = 2001;
        Enter("quest:1002:1");
        Accept(Errand);
        Slot(Errand)!.WaitForTap();
        Play(4);
        Picture("one-hand");
        Assert.Equal((true, true, false), (Slot(Errand)!.IsOffered, Shown("Touch/Hand") != null, Shown("Offer/Hand") != null));
    }

    // The list shows only its first slots, so the errand would otherwise be out of sight.
    [Fact]
    public void A_new_errand_stands_right_below_the_story()
    {
        const int Trade = 1008, Board = 20301;
        Enter($"quest:{Trade}:1");
        Accept(Flowers);
        Accept(Board);
        int[] shown = [.. QuestList.QuestDic!.OrderByDescending(slot => slot.Value.Transform.LocalPosition.Y).Select(slot => slot.Key)];
        Assert.Equal([Trade, Board, Flowers], shown[..3]);
    }

    const int FlowerErrand = 20303;

    // Gathers the flowers for `FlowerErrand` in another stage, and waits until its reward is offered.
    void FinishErrandElsewhere()
    {
        Enter("quest:1005:1");
        Accept(FlowerErrand);
        GatherFlowersElsewhere();
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 10);
    }

    void GatherFlowersElsewhere()
    {
        const int Flower = 2020, Wood = 1003, Wanted = 5;
        for (var i = 0; i < Wanted; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Gathered(Flower, Wood)));
    }

    [Fact]
    public void An_errand_that_is_done_in_another_stage_gives_its_reward_at_once()
    {
        FinishErrandElsewhere();
        Assert.Equal("보상을 받습니다.", Slot(FlowerErrand)!.Object.Find("Quest/Goal")!.GetComponent<Label>()!.text);
    }

    [Fact]
    public void An_errand_that_is_done_elsewhere_under_a_screen_ends_when_he_closes_it()
    {
        Enter("quest:1005:1");
        Accept(FlowerErrand);
        MainSceneItem.LoadScenes("UI_Post", true, null, true);
        PlayUntil(() => Shown("UI_Post") != null, "screen");
        GatherFlowersElsewhere();
        Play(1);
        PressBack();
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 10);
    }

    [Fact]
    public void The_reward_waits_until_the_player_has_written_his_message()
    {
        const string Message = "지금 가는 중이에요";
        Enter("quest:1005:1");
        Accept(FlowerErrand);
        PopupManager.showPopup("ChatRoot");
        PlayUntil(() => InputField.Active.Alive(), "chat");
        Input.Post(new(InputKind.Text, Text: Message));
        GatherFlowersElsewhere();
        Play(3);
        Assert.Equal(Message, InputField.Active.OrNull()?.value);
        PopupManager.close(isAll: true);
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 10);
    }

    [Fact]
    public void The_reward_closes_no_question_and_comes_also_in_the_next_field()
    {
        const int Meadow = 1002;
        Enter("quest:1005:1");
        Accept(FlowerErrand);
        var question = PopupManager.showConfirmPopup("나가기", "현재 필드에서 나가시겠습니까?", () => { });
        GatherFlowersElsewhere();
        Play(3);
        Assert.True(question.Alive());
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Meadow)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow && Shown("QuestInfo/Window/Done/Take") != null, "reward", 10);
    }

    // The map doesn't pause the fight, as the reward's window does.
    [Fact]
    public void Whom_the_errand_has_led_strikes_back_while_its_reward_waits_for_the_map()
    {
        const int Errand = 20302, Scarecrow = 2005, Meadow = 1002, Wanted = 10;
        Enter("quest:1007:2");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(Meadow)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Meadow, "meadow");
        Accept(Errand);
        Slot(Errand)!.dododo();
        PlayUntil(() => KBattleScript.s_instance!.IsAutoTracking(), "hunt");
        Click("MiniMap/Picture");
        for (var i = 0; i < Wanted; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Killed(Scarecrow, Meadow)));
        PlayUntil(() => Saved(Errand).Status == QuestLog.Done, "end of the errand", 10);
        for (var fight = 1; fight <= 2; fight++)
        {
            Play(7);
            var foe = Nearest(Capling);
            ServerHero.Place(foe.Position + new System.Numerics.Vector3(0, 0, -2), 0);
            foe.Lose(1, ServerHero);
            PlayUntil(() => !foe.IsAlive, $"end of fight {fight}", 30);
            Assert.Null(Shown("QuestInfo"));
        }
        PressBack();
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 10);
    }

    [Fact]
    public void The_text_of_a_step_that_begins_in_a_fight_is_shown_in_the_next_field()
    {
        const int Quest = 1003, Next = 4, Town = 1001, Meadow = 1002;
        Enter($"quest:{Quest}:{Next - 1}");
        GoTo(Meadow);
        Face(Capling);
        Hold(Key.Space, 0.3);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().SkipSteps(Quest, Next));
        MainDataManager.questMgr!.loadUserQuest(null, false, true);
        PlayUntil(() => Slot(Quest) is { main_quest.QUEST_ORDER: Next }, "next step", 3);
        Play(0.5);
        Assert.Null(Shown("StoryTaleToast"));
        GoTo(Town);
        PlayUntil(() => Shown("StoryTaleToast") != null, "text", 10);

        void GoTo(int stage)
        {
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
            PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage && Slot(Quest).Alive(), $"stage {stage}");
        }
    }

    // The result would otherwise close the talk, which then counts as read, or lie below the reward.
    [Theory]
    [InlineData(1, 3)]   // An errand ends during the talk.
    [InlineData(4, 0)]   // The talk itself ends the quest, which has led the hero to it.
    public void A_result_comes_after_a_talk_and_before_the_reward(int step, int flowers)
    {
        const int Quest = 1007, Errand = 20503, Flower = 2020, Wood = 1003;
        static bool IsTalking() => World.FindComponents<QuestDialogueController>().Any();
        Enter($"quest:{Quest}:{step}");
        Give(Errand, "RANDOM");
        ClickSlot(Quest);
        PlayUntil(IsTalking, "talk", 60);
        for (var i = 0; i < flowers; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Gathered(Flower, Wood)));
        Play(3);
        Assert.True(IsTalking());
        PressBack();
        PlayUntil(() => Shown("QuestEndToast") != null, "result", 10);
        Play(0.8);
        Assert.True(Shown("QuestEndToast") != null && Shown("QuestInfo") == null);   // He has time to read it.
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 3);
    }

    [Fact]
    public void Who_goes_on_to_the_reward_does_not_come_back_to_the_result()
    {
        const int Quest = 1001, Last = 6;
        Enter($"quest:{Quest}:{Last}");
        PlayOn(Quest, () => Saved(Quest).Status == QuestLog.Done, "end of the quest");
        PlayUntil(() => Shown("QuestEndToast") != null, "result", 10);
        Play(1);
        ClickOn(Slot(Quest)!.Object);
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 1);
        Play(1);
        PressBack();
        Play(1);
        Assert.Null(Shown("QuestEndToast"));
    }

    // The reward's window doesn't wait for the end of a long fight.
    [Fact]
    public void A_result_is_also_read_before_the_reward_if_attackers_are_left()
    {
        const int Quest = 1004, Last = 6, Crow = 2006, Wood = 1003, Wanted = 6;
        Enter($"quest:{Quest}:{Last}");
        ClickSlot(Quest);
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Wood && KBattleScript.s_instance!.Attackers.Any(), "fight");
        for (var i = 0; i < Wanted; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Killed(Crow, Wood)));
        FightUntil("QuestEndToast");
        Assert.Null(Shown("QuestInfo"));
        FightUntil("QuestInfo/Window/Done/Take");

        void FightUntil(string shown) => PlayUntil(() =>
        {
            foreach (var unit in ServerHero.Field.Units.Where(unit => unit.IsAlive && (unit == ServerHero || unit.Target == ServerHero)))
                unit.Heal(unit.HpMax);
            return Shown(shown) != null;
        }, shown, 8);
    }

    // The step's own result waits for the end of the talk.
    [Fact]
    public void A_companion_hears_of_a_shared_step_while_the_player_is_in_a_talk()
    {
        const int Quest = 1004, Last = 6, Crow = 2006, Wood = 1003, Wanted = 6, Talk = 21011;
        Enter($"quest:{Quest}:{Last}");
        var friend = Outside.CreatePlayer("friend", "달래");
        Server.Store.Use(tx =>
        {
            var (player, other) = (tx.GetPlayer(UserSeq), tx.GetPlayer(friend));
            other.Get<QuestLog>().SkipTo(Quest, withRewards: false);
            other.Get<QuestLog>().SkipSteps(Quest, Last);
            Parties.Join(Parties.Open(player), other);
            other.Admit(Wood);
            other.GoOnline();
            player.PushZone(player.Admit(Wood));
        });
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == Wood && Slot(Quest).Alive(), "wood");
        var isOver = false;
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, Talk, () => isOver = true, "END");
        for (var i = 0; i < Wanted; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Killed(Crow, Wood)));
        PlayUntil(() => Server.Store.Use(tx => tx.GetPlayer(friend).Get<QuestLog>().Held[Quest].Counts.Values.Sum()) == Wanted, "word", 5);
        Assert.False(isOver);
    }

    [Fact]
    public void Errands_that_end_together_give_their_rewards_one_after_the_other()
    {
        int[] errands = [20302, 20303];
        Enter("quest:1007:2");
        Array.ForEach(errands, Accept);
        for (var i = 0; i < 10; i++)
            Server.Store.Use(tx =>
            {
                tx.GetPlayer(UserSeq).Did(new Killed(2005, 1002));
                tx.GetPlayer(UserSeq).Did(new Gathered(2020, 1002));
            });
        foreach (var _ in errands)
        {
            PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 10);
            Play(1);
            ClickOn(Shown("QuestInfo/Window/Done/Take")!);
            PlayUntil(() => Shown("QuestInfo") == null, "thanks", 10);
        }
        Assert.All(errands, errand => Assert.NotEqual(QuestLog.Done, Saved(errand).Status));
    }

    // Its flowers count before the player has clicked on it, which tells its text.
    [Fact]
    public void A_surprise_that_nobody_has_read_tells_with_its_reward_what_it_was_about()
    {
        const int Flower = 20503;
        Enter("quest:1007:2");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().Held[Flower] = new() { QuestIdx = Flower, Type = "RANDOM" });
        StartProgram();
        SignInAgain();
        PlayUntil(() => Slot(Flower).Alive(), "surprise");
        for (var i = 0; i < 3; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Gathered(2020, 1002)));
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward", 10);
        Play(1);
        Picture("unread-surprise");
        var story = Read("QuestInfo/Window/Story");
        Assert.True(story.StartsWith("등불꽃 하나가 사흘째") && story.Contains("\n꽃은 친구들 곁에"), story);
    }

    // The rows of the guide would otherwise push the errand out of sight.
    [Fact]
    public void A_reward_that_was_left_can_still_be_taken_from_the_list_after_a_restart()
    {
        FinishErrandElsewhere();
        StartProgram();
        SignInAgain();
        ClickSlot(FlowerErrand);
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward again", 10);
    }

    [Fact]
    public void The_last_line_of_the_story_shows_what_there_is_to_do_each_day()
    {
        Enter("quest:1018:6");
        PlayUntil(() => Shown("StoryTaleToast") != null, "closing words", 10);
        Assert.Equal("REWARD_DONE", Slot(1018)!.quest_info!.BOOK_STATUS);
        Picture("last-line");
        ClickSlot(1018);
        PlayUntil(() => Shown("UI_Quest/UI Root (Quest)/Mission") != null, "missions", 10);
        Play(1);
        Picture("after-the-story");
    }

    // This step stays open for good.
    [Fact]
    public void The_closing_words_of_the_story_appear_only_once()
    {
        Enter("quest:1018:6");
        PlayUntil(() => Shown("StoryTaleToast") != null, "closing words", 5);
        StartProgram();   // before they could be read
        SignInAgain();
        PlayUntil(() => Shown("StoryTaleToast") != null, "closing words again", 5);
        PlayUntil(() => Shown("StoryTaleToast") == null, "end of the words", 15);
        StartProgram();
        SignInAgain();
        Play(5);
        Assert.Null(Shown("StoryTaleToast"));
    }

    [Fact]
    public void Back_folds_the_menu()
    {
        Enter("meadow");
        Play(1);
        Click(Root + "BattleMode/TopRight/Menu");
        Assert.NotNull(Shown("MainMenu/Quest"));
        PressBack();
        Play(0.5);
        Assert.Null(Shown("MainMenu/Quest"));
        // The back key closes only the menu. It must not also ask whether to quit the game.
        Assert.False(PopupManager.isPopupOn(false));
    }

    // It would cover the name and the life of the hero's target.
    [Fact]
    public void The_menu_is_folded_when_the_player_returns_from_a_screen()
    {
        Enter("meadow");
        Play(1);
        Click(Root + "BattleMode/TopRight/Menu");
        Play(0.3);
        Click("MainMenu/MainMenu/Bag");
        PlayUntil(() => !MainSceneItem.IsHome() && !MainDataManager.IsLoading(), "bag");
        Play(0.5);
        PressBack();
        PlayUntil(() => Shown(Root + "BattleMode/TopRight/Menu") != null, "field");
        Play(0.5);
        Assert.Null(Shown("MainMenu/Quest"));
        Click(Root + "BattleMode/TopRight/Menu");
        Assert.NotNull(Shown("MainMenu/Quest"));
    }

    static System.Numerics.Vector2 PlaceOf(int quest)
        => EventCamera.ToPixels(Slot(quest)!.Object.Transform.Position, Slot(quest)!.Object.Layer);

    [Fact]
    public void What_is_done_under_another_screen_counts_on_the_way_back()
    {
        Enter("quest:1001:5");
        PlayUntil(() => Slot(1001).Alive(), "slot");
        Play(1);
        MainSceneItem.LoadScenes("UI_Hero_Equip", true, null, true);
        Play(1);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Equipped(1)));
        Play(1);
        Assert.Equal((5, "OPEN"), Saved(1001));
        PressBack();
        PlayUntil(() => Saved(1001).Order == 6, "next step");
    }

    // If the server refuses to complete a quest step, the step stays open, so that the player can try again.
    [Fact]
    public void A_refused_step_can_be_done_again()
    {
        Enter("quest:1002:2");
        PlayUntil(() => Slot(Story).Alive(), "slot");
        Play(1);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).MainHero!.Level = 1);
        Slot(Story)!.EndScene(Slot(Story)!.main_quest!);
        Play(2);
        Assert.Equal((2, "OPEN"), Saved(Story));
        Assert.True(Slot(Story).Alive());
        PressBack();   // Closes the message about the rejection.
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).MainHero!.Level = 4);
        PlayStory(Story, 3);
        PlayUntil(() => Slot(Story).OrNull()?.main_quest?.QUEST_ORDER == 3, "next step");
    }

    [Fact]
    public void A_step_that_a_party_member_completes_leads_on_to_the_next()
    {
        const int quest = 1001, report = 4;
        Enter($"quest:{quest}:{report}");
        ClickSlot(quest);
        PlayUntil(() => KBattleScript.s_instance!.currentTracking is TrackToNPCInstance or TrackToStage, "walk");
        MainDataManager.questMgr!.checkShareQuestDone(quest, report);
        PlayUntil(() => Slot(quest) is { main_quest.QUEST_ORDER: report + 1 }, "next step", 10);
        Assert.True(Slot(quest)!.IS_FOCUSED());
    }

    // A quest step can end without a notification to its slot in the quest list, for example while the hero changes the
    // field. The list must then create a new slot for the next step.
    [Fact]
    public void A_slot_that_knows_nothing_of_its_end_makes_way_for_the_next_step()
    {
        Enter("quest:1002:2");
        PlayUntil(() => Slot(Story).OrNull()?.main_quest?.QUEST_ORDER == 2, "slot");
        Play(1);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<QuestLog>().SkipSteps(Story, 3));
        MainDataManager.questMgr!.loadUserQuest(null, false, true);
        PlayUntil(() => Slot(Story).OrNull()?.main_quest?.QUEST_ORDER == 3, "next step", 5);
    }

    [Fact]
    public void A_refused_count_can_be_reported_again()
    {
        Enter("quest:1001:5");
        PlayUntil(() => Slot(1001).Alive(), "slot");
        Play(1);
        Server.Store.Use(tx =>
        {
            tx.GetPlayer(UserSeq).MainHero!.Level = 1;
            tx.GetPlayer(UserSeq).Did(new Equipped(1));
        });
        Play(2);
        Assert.Equal((5, "OPEN"), Saved(1001));
        PressBack();   // Closes the message about the rejection.
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).MainHero!.Level = 3);
        ClickSlot(1001);
        PlayUntil(() => Saved(1001).Order == 6, "next step", 10);
    }

    // When a quest is accepted again, its count must begin at 0 again. Otherwise the flowers collected for the first
    // time would also count for the second.
    [Fact]
    public void The_same_errand_is_done_twice_in_one_session()
    {
        const int Bouquet = 20303, Flower = 2020, Wanted = 5;
        Enter("meadow");
        for (var time = 0; time < 2; time++)
        {
            Server.Call<RC.quest.recieve_quest_res>(UserSeq, Bouquet, 1);
            MainDataManager.questMgr!.loadUserQuest(null, false, true);
            PlayUntil(() => Slot(Bouquet).Alive(), "errand");
            Play(1);
            Assert.Equal((0, "OPEN"), (Slot(Bouquet)!.quest_info!.CONDITIONS[0].NOW_VALUE, Saved(Bouquet).Status));
            Server.Store.Use(tx =>
            {
                for (var picked = 0; picked < Wanted; picked++)
                    tx.GetPlayer(UserSeq).Did(new Gathered(Flower, 1002));
            });
            PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward");
            Play(1);
            ClickOn(Shown("QuestInfo/Window/Done/Take")!);
            PlayUntil(() => !Slot(Bouquet).Alive(), "free place in the list");
        }
    }

    // The revival popup stays in front. The reward is offered afterwards.
    [Fact]
    public void A_quest_that_ends_while_the_hero_is_dead_gives_its_reward_after_the_revival()
    {
        const int Wheel = 1003;
        Enter("quest:1003:7");
        ClickSlot(Wheel);
        PlayUntil(() => World.FindComponent<QuestDialogueController>().Alive(), "dialogue");
        Play(1);
        ServerHero.Lose(ServerHero.Hp, null);
        PressBack();   // The revival popup appears only after the dialogue, so skip the dialogue.
        PlayUntil(() => Saved(Wheel).Status == "DONE" && Shown("RebirthPopup") != null, "offer to rise");
        Play(2);
        Assert.Null(Shown("QuestInfo"));
        ClickOn(Shown("RebirthPopup/Window/Choices/Cancel")!);
        PlayUntil(() => ServerHero.IsAlive && Shown("LevelUpGuideAlertPopup") != null, "advice after the revival");
        PressBack();
        PlayUntil(() => Shown("QuestInfo/Window/Done/Take") != null, "reward");
    }

    // He fights off his attackers before the reward is offered, and may lose. Where others fight, too, he may even fall behind
    // the reward's window.
    [Theory]
    [InlineData("quest:1007:2", 1002, 20302, 2005, false)]
    [InlineData("quest:1007:2", 1002, 20302, 2005, true)]
    [InlineData("quest:1013:4", 1301, 26002, 26007, false)]
    [InlineData("quest:1013:4", 1301, 26002, 26007, true)]
    public void A_hero_who_falls_after_his_errand_gets_its_reward_when_he_has_risen(string state, int stage, int errand, int prey,
        bool isOffered)
    {
        const string Take = "QuestInfo/Window/Done/Take";
        Enter(state);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(stage)));
        PlayUntil(() => IsInField && ServerHero.Field.Stage.Idx == stage, "field");
        Accept(errand);
        ClickSlot(errand);
        PlayUntil(() => KBattleScript.IsInFight, "fight", 120);
        for (var i = 0; i < 10; i++)
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Did(new Killed(prey, stage)));
        PlayUntil(() => Saved(errand).Status == "DONE", "end of the errand");
        if (isOffered)
            PlayUntil(() => Shown(Take) != null, "reward");
        ServerHero.Lose(ServerHero.Hp, null);
        PlayUntil(() => Shown("RebirthPopup/Window/Choices/Cancel") != null, "offer to rise");
        Play(1);
        ClickOn(Shown("RebirthPopup/Window/Choices/Cancel")!);
        PlayUntil(() => ServerHero.IsAlive && Shown("LevelUpGuideAlertPopup") != null, "advice after the revival");
        PressBack();
        PlayUntil(() => Shown(Take) != null, "reward", 10);
    }

    // Returning to the title closes the dialogue scene, but this must not finish the quest step.
    [Fact]
    public void A_return_to_the_title_in_mid_dialogue_finishes_nothing()
    {
        Enter("quest:1001");
        ClickSlot(1001);
        PlayUntil(() => World.FindComponent<QuestDialogueController>().Alive(), "dialogue");
        Play(1);
        MainSceneItem.QuitApplication();
        Until(() => Shown("Patch") != null, "title");
        Assert.Equal((1, "OPEN"), Saved(1001));
    }
}
