using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Collections;

/// <summary>Plays through achievements, missions and the codex against the real server. Saves screenshots to
/// build/pictures.</summary>
public sealed class AchievementPlayTests() : BagPlayTest(draws: true)
{
    const int Hunt = 28001, Capling = 2001, NightCrow = 2006;
    const string Page = "UI Root (Quest)/";

    static QuestDataManager Goals => MainDataManager.questMgr!;

    void OnServerDo(Action<Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(UserSeq)));

    void Kill(int times, int monster = Capling) => OnServerDo(player =>
    {
        for (; times > 0; times--)
            player.Did(new Killed(monster, 1002));
    });

    void Open(string scene, string shown)
    {
        MainSceneItem.LoadScenes(scene, true, null, true);
        PlayUntil(() => Shown(shown) != null, shown);
        Settle();
        Play(0.5);
    }

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Settle();
    }

    // Clicks a button in the list's slot for the achievement with the ACHIEVEMENT_IDX `goal`.
    void TapIn(string list, int goal, string button)
    {
        SceneObject? slot = null;
        PlayUntil(() => (slot = Shown(list).OrNull()?.Children.FirstOrDefault(child => child.ActiveSelf
            && child.GetComponent<DataMapper>()!.getData<rk.UserAchievement>()?.ACHIEVEMENT_IDX == goal)) != null, "The slot");
        var name = slot!.Name;
        slot.Name = "Wanted";
        Tap($"{list}/Wanted/{button}");
        slot.OrNull()?.Name = name;
    }

    [Fact]
    public void Ten_monsters_fall_and_their_reward_is_taken()
    {
        Enter("meadow");
        var waiting = CountChecker.getCount("ACHIEVE_CNT");
        Kill(5, NightCrow);
        Kill(10);
        PlayUntil(() => CountChecker.getCount("ACHIEVE_CNT") > waiting && Shown("AchieveDoneToast") != null, "toast");
        Play(0.4);
        Save("achieve-toast");
        Assert.Equal(waiting + 1, CountChecker.getCount("ACHIEVE_CNT"));

        VLTabManager.setTabMenu("QUEST", "Achieve");
        Open("UI_Quest", Page + "Achieve/Goals/List/View/Grid");
        Save("achieve-page");
        TapIn(Page + "Achieve/Goals/List/View/Grid", Hunt, "Take/Button");
        PlayUntil(() => Shown("AchieveReceivePopup") != null, "reward");
        Play(0.5);
        Save("achieve-reward");
        Tap("AchieveReceivePopup/Window/Ok");
        Assert.Equal((2, "DOING", waiting), (Goals.getUserAchievement(Hunt)!.ACHIEVE_ORDER, Goals.getUserAchievement(Hunt)!.ACHIEVE_STATUS,
            CountChecker.getCount("ACHIEVE_CNT")));
        Play(0.5);
        Save("achieve-next");
        // Another one is nearer to its goal than the next step of this one, so it now comes first.
        Assert.NotEqual(Hunt, ((rk.UserAchievement)Shown(Page + "Achieve/Goals/List/View/Grid")!.GetComponent<GridMapper>()!
            .data_list![0]!).ACHIEVEMENT_IDX);

        Tap(Page + "MissionTab");
        Play(0.5);
        Save("mission-page");
    }

    [Fact]
    public void The_last_thing_of_a_collection_drops_and_the_codex_pays()
    {
        const int Pantry = 28301;
        const string Album = "UI Root (Collection)/Things/Album/View/Grid", Hint = "05_22_COLLECT_C_GUIDE/Slot",
            Dot = "Row/New/Dot";   // the red dot that marks new entries of the codex
        Enter("meadow");
        foreach (var thing in (int[])[10101, 10102])
            OnServerDo(player => player.Grant(Goods.Item(thing), new("FIELD")));
        Play(1);
        Assert.Equal(0, CountChecker.getCount("COLLECTION_C_CNT"));
        OnServerDo(player => player.Grant(Goods.Item(10001), new("FIELD")));
        PlayUntil(() => Shown("CollectItemDoneToast") != null, "toast");
        Play(0.4);
        Save("codex-toast");
        Assert.NotNull(Shown(Hint));
        Assert.Equal(1, CountChecker.getCount("COLLECTION_C_CNT"));

        MainDataManager.collectMgr!.MoveCollectionUI(10001);
        PlayUntil(() => Shown(Album) != null, "album");
        Settle();
        Play(2.5);
        Save("codex-things");
        var first = Shown(Album)!.Children.First(child => child.ActiveSelf).GetComponent<DataMapper>()!.getData<rk.Collection>()!;
        Assert.Equal((Pantry, "DONE"), (first.COLLECTION_IDX, first.REWARD_STATUS));
        Assert.NotNull(Shown(Dot));
        Shown(Album)!.Children.First(child => child.ActiveSelf).Name = "Wanted";
        Tap(Album + "/Wanted/Take/Button");
        PlayUntil(() => Shown("CollectItemReceivePopup") != null, "reward");
        Play(0.5);
        Save("codex-reward");
        Tap("CollectItemReceivePopup/Page/Ok");
        PlayUntil(() => CountChecker.getCount("COLLECTION_C_CNT") == 0, "reward");
        Play(0.5);
        Assert.Equal("REWARD_DONE", first.REWARD_STATUS);
        Assert.Null(Shown(Dot));
        Save("codex-taken");

        Tap("UI Root (Collection)/RegionTab");
        Play(0.5);
        Save("codex-region");
        Tap("UI Root (Collection)/Region/Index/Here");
        Tap("UI Root (Collection)/ThingsTab");
        Open("UI_Post", "UI Root (Post)");
        PressBack();
        PlayUntil(() => Shown(Album) != null, "things again");
        Tap("UI Root (Collection)/RegionTab");
        Tap("UI Root (Collection)/Region/Index/Here");
        TapIn("UI Root (Collection)/Region/Album/View/Grid", 28201, "Go/Button");
        PlayUntil(() => Shown("TraceConfirmPopup") != null, "question");
        Tap("TraceConfirmPopup/Body/Window/Ok");
        PlayUntil(() => ServerHero.Field.Units.OfType<Larkfield.LocalWorld.Battle.MonsterUnit>()
            .Any(monster => monster.Kind.Row.MOB_IDX == Capling && monster.GapTo(ServerHero) < 12), "the monster");
        Assert.Null(Shown(Hint));
        Kill(30);
        PlayUntil(() => !TraceUtil.IsUnderWay, "end of the hunt");
    }

    [Theory]
    [InlineData("meadow", false)]
    [InlineData("meadow", true)]
    [InlineData("meadow:101:14:1004", false)]
    public void A_hunt_for_an_achievement_ends_with_it_but_a_later_one_goes_on(string start, bool huntsOn)
    {
        Enter(start);
        var here = KBattleScript.CurrentStageIdx;
        var slot = new SceneObject("Goal");
        slot.AddComponent<DataMapper>().setData(Goals.getUserAchievement(Hunt)!);
        slot.AddComponent<AchievementInfoController>().DoAction();
        Tap("TraceConfirmPopup/Body/Window/Ok");
        PlayUntil(() => TraceUtil.IsUnderWay, "hunt");
        Assert.Equal(here, KBattleScript.CurrentStageIdx);   // Any monster counts, so he needn't go elsewhere.
        if (huntsOn)
            TraceUtil.BeginTraceMob(KBattleScript.CurrentStageIdx, [Capling], false, false, true);
        Kill(10);
        PlayUntil(() => Goals.getUserAchievement(Hunt)!.ACHIEVE_STATUS == "DONE", "achievement");
        Assert.Equal(huntsOn, TraceUtil.IsUnderWay);
    }

    [Fact]
    public void Who_looks_for_a_pet_of_the_codex_hears_when_the_boss_comes_who_has_it()
    {
        const int Pet = 10603;
        const string Album = "UI Root (Collection)/Things/Album/View/Grid";
        Enter("veteran");
        MainDataManager.collectMgr!.MoveCollectionUI(Pet);
        PlayUntil(() => Shown(Album) != null, "album");
        Settle();
        Play(2.5);
        var photo = World.FindComponents<DataMapper>().First(photo => photo.Object.ActiveInHierarchy
            && photo.data is rk.Item { ITEM_IDX: Pet });
        photo.Object.Name = "Wanted";
        Click(photo.Object.Path);
        Tap("ItemProvPopup_C2/Window/Sources/Lines/ItemSourceSlot");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Shown("ToastAlertPopup/Body/Text") != null, "answer");
        Play(0.4);
        Save("codex-boss");
        Assert.Contains("15분", Read("ToastAlertPopup/Body/Text"));
    }

    [Fact]
    public void Events_are_shown_by_their_scripts()
    {
        const string Calendar = "EventPopup/Window/Attend", Cards = "EventPopup/Window/Change/Cards";
        Enter("meadow");
        OnServerDo(player => player.Grant(Goods.Item(10101, 20), new("FIELD")));
        Settle();
        for (var visits = 0; visits < 2; visits++)
        {
            PopupManager.close(isAll: true);
            Play(0.5);
            PopupManager.showPopup("EventPopup");
            PlayUntil(() => Shown("EventPopup/Window/ChangeTab/Dot") != null, "dot for what can be exchanged");
        }
        PlayUntil(() => Shown(Calendar + "/Take") != null && Shown(Calendar + "/Days/Day1/Today") != null, "calendar");
        Play(1);
        Save("events-attend");
        Tap(Calendar + "/Take");
        PlayUntil(() => Shown(Calendar + "/Days/Day1/Stamp") != null, "stamp");
        Assert.Equal(1, OnServer(player => player.Get<EventLog>().Presents));
        Play(1);
        Save("events-taken");

        Tap("EventPopup/Window/ChangeTab");
        PlayUntil(() => Shown(Cards + "/Card1/Go") != null, "offers");
        Play(1);
        Save("events-exchange");
        Tap(Cards + "/Card1/Go");
        PlayUntil(() => Read(Cards + "/Card1/Left").Contains('2'), "exchange");
        Play(1);
        Save("events-exchanged");
        Assert.Equal(1, OnServer(player => player.Get<Bag>().CountOf(10202)));
        Assert.Null(Shown(Cards + "/Card1/Go"));
        OnServerDo(player => player.Grant(Goods.Item(10101, 20), new("FIELD")));
        PlayUntil(() => Shown(Cards + "/Card1/Go") != null, "what was missing");

        Tap("EventPopup/Window/PackageTab");
        Play(1);
        Save("events-package");
    }

    [Fact]
    public void A_title_is_worn()
    {
        Enter("meadow");
        Kill(10);
        OnServerDo(player => player.Get<AchievementLog>().TakeReward(Hunt));
        Goals.loadUserAchievement(null, true);
        Settle();
        PopupManager.showPopup("UnitTitleListPopup");
        const string List = "UnitTitleListPopup/Window/List/View/Grid";
        PlayUntil(() => Shown(List).OrNull()?.Children.Any() == true, "titles");
        Play(0.5);
        Save("titles");
        Shown(List)!.Children.First().Name = "Wanted";
        Tap(List + "/Wanted/Own/Take/Wear");
        PlayUntil(() => MainHero.TITLE_IDX != 0, "title");
        Play(0.5);
        Save("titles-worn");
        PopupManager.close(isAll: true);
        Play(1);
        Save("titles-field");
    }

    [Fact]
    public void A_goal_reached_behind_a_loading_screen_is_announced_after_it_and_pays_once()
    {
        Enter("meadow");
        PlayUntil(() => World.FindComponents<ToastAlertMsg>().Count == 0, "quiet");
        LoadingController.SetLoading(true);
        Kill(10);
        Play(3);
        Assert.Null(Shown("AchieveDoneToast"));
        Assert.Equal("DONE", Goals.getUserAchievement(Hunt)!.ACHIEVE_STATUS);

        // The player clicks the reward's button twice. The second click must not send another call.
        var (calls, rewards) = (Session.vsession!.OpenCalls, 0);
        Assert.True(Goals.ReceiveAchievement(Hunt, () => rewards++, null));
        Assert.False(Goals.ReceiveAchievement(Hunt, () => rewards++, null));
        Assert.Equal(calls + 1, Session.vsession.OpenCalls);
        PlayUntil(() => rewards > 0, "reward");
        LoadingController.SetLoading(false);
        PlayUntil(() => Shown("AchieveDoneToast") != null, "toast");
        Play(3);
        Assert.Equal((1, 2, "DOING"),
            (rewards, Goals.getUserAchievement(Hunt)!.ACHIEVE_ORDER, Goals.getUserAchievement(Hunt)!.ACHIEVE_STATUS));

        // The server refuses this reward. That must not keep the player from claiming another one.
        var refusals = 0;
        Assert.True(Goals.ReceiveAchievement(Hunt, null, () => refusals++));
        PlayUntil(() => refusals == 1, "refusal");
        Assert.True(Goals.ReceiveAchievement(28022, () => rewards++, null));
        PlayUntil(() => rewards == 2, "the next reward");
        PopupManager.close(isAll: true);
    }

    [Fact]
    public void A_night_brings_new_missions_and_the_next_present()
    {
        const string Calendar = "EventPopup/Window/Attend", Notes = Page + "Mission/Board/View/Grid";
        const int DailyHunt = 28101;
        Enter("meadow");
        Kill(10);
        VLTabManager.setTabMenu("QUEST", "Mission");
        Open("UI_Quest", Notes);
        TapIn(Notes, DailyHunt, "Take/Button");
        PlayUntil(() => Shown("AchieveReceivePopup") != null, "reward");
        Tap("AchieveReceivePopup/Window/Ok");
        Save("mission-taken");
        Assert.Equal(("REWARD_DONE", 1), (Goals.getUserAchievement(DailyHunt)!.ACHIEVE_STATUS, Goals.getUserAchievement(28100)!.NOW_VALUE));
        MainSceneItem.UnloadAllUI();
        Settle();
        OnServerDo(player => Assert.Equal(1, player.Get<EventLog>().Days));

        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromHours(24)));
        VLTabManager.setTabMenu("QUEST", "Mission");
        Open("UI_Quest", Notes);
        Assert.Equal(("DOING", 0), (Goals.getUserAchievement(DailyHunt)!.ACHIEVE_STATUS, Goals.getUserAchievement(DailyHunt)!.NOW_VALUE));
        Assert.Equal(0, Goals.getUserAchievement(28100)!.NOW_VALUE);
        Save("mission-new");
        MainSceneItem.UnloadAllUI();
        Settle();
        PopupManager.showPopup("EventPopup");
        PlayUntil(() => Shown(Calendar + "/Days/Day2/Today") != null, "the second day");
    }

    [Fact]
    public void A_present_to_give_leads_to_those_who_like_presents()
    {
        const int Greeting = 28105;
        const string Notes = Page + "Mission/Board/View/Grid";
        Enter("town");
        VLTabManager.setTabMenu("QUEST", "Mission");
        Open("UI_Quest", Notes);
        TapIn(Notes, Greeting, "Go/Button");
        PlayUntil(() => Shown("MyDetailPopup/Window/Folk") != null, "neighbours");
        Play(0.5);
        Save("mission-presents");
        PopupManager.close(isAll: true);
        const int Levels = 28022;
        // Select this achievement, so that the page opens on its category.
        Goals.setSelectedAchieve(Goals.getUserAchievement(Levels)!.ACHIEVEMENT, "");
        Tap(Page + "AchieveTab");
        TapIn(Page + "Achieve/Goals/List/View/Grid", Levels, "Go/Way/Button");
        Assert.NotNull(Shown(Page + "Quest"));
    }

    [Fact]
    public void Mails_and_presents_light_the_fields_dot_at_login()
    {
        Enter("veteran");
        PlayUntil(() => CountChecker.getCount("POST_CNT") > 0 && Shown("Menu/Dot/Dot") != null, "dot");
    }

    [Fact]
    public void The_codex_opens_a_page_whoever_leads_to_it()
    {
        const string Album = "UI Root (Collection)/Region/Album/View/Grid";
        Enter("town");
        Kill(10);
        PlayUntil(() => Goals.getAchievementDoneList().Count > 0, "goal");
        World.FindComponents<AchieveDoneQuestSlotController>()[0].doQuest();
        PlayUntil(() => Shown(Page + "Achieve") != null, "achievements");
        Settle();
        MainSceneItem.UnloadAllUI();
        Settle();
        Open("UI_Collection", Album);
        Assert.NotEmpty(Shown(Album)!.Children);
    }

    [Fact]
    public void A_finished_page_leads_to_where_its_creature_lives()
    {
        const int CaplingPage = 28201, Meadow = 1002;
        const string Album = "UI Root (Collection)/Region/Album/View/Grid";
        Enter("town");
        Kill(30);
        OnServerDo(player => player.Get<AchievementLog>().TakeReward(CaplingPage));
        Goals.loadUserAchievement(null, true);
        Settle();
        VLTabManager.setTabMenu("COLLECTION", "COLLECTION_F");
        VLTreeview.setFirst(Meadow);
        Open("UI_Collection", Album);
        Save("codex-visit");
        TapIn(Album, CaplingPage, "Over/Visit/Button");
        PlayUntil(() => IsInField && MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_IDX == Meadow, "the meadow");
        Play(1);
        Save("codex-visited");
        Assert.Null(Shown(Album));

        Open("UI_Collection", Album);   // The codex opens on the player's current region.
        TapIn(Album, CaplingPage, "Over/Visit/Button");
        PlayUntil(() => Shown("ToastAlertPopup/Body/Text") != null, "answer");
        Assert.Equal("현재 위치한 지역입니다.", Read("ToastAlertPopup/Body/Text"));
    }

    // Restarts the program. The login then returns the player to the field.
    void ComeBack()
    {
        StartProgram();
        InstallContent();
        Server.Battles.IsSteppedByHand = false;
        QuickStart.Begin(null, null);
        Until(() => !QuickStart.IsRunning, "game");
        Server.Battles.IsSteppedByHand = true;
        Server.Battles.Inspect(() => 0);   // Waits until the server's thread has finished its current step.
        PlayUntil(() => IsInField, "field");
    }

    [Fact]
    public void After_a_restart_all_is_as_it_was()
    {
        const int DailyHunt = 28101;
        Enter("meadow");
        Kill(10);
        PlayUntil(() => Goals.getUserAchievement(Hunt)!.ACHIEVE_STATUS == "DONE", "goal");
        Goals.ReceiveAchievement(Hunt, null, null);
        Settle();
        MainDataManager.unitMgr!.setUnitTitle(28002, null);
        OnServerDo(player => player.Grant(Goods.Item(10101), new("FIELD")));
        Settle();

        ComeBack();
        Assert.Equal((2, 10, "DOING"), (Goals.getUserAchievement(Hunt)!.ACHIEVE_ORDER, Goals.getUserAchievement(Hunt)!.NOW_VALUE,
            Goals.getUserAchievement(Hunt)!.ACHIEVE_STATUS));
        Assert.Equal("DONE", Goals.getUserAchievement(DailyHunt)!.ACHIEVE_STATUS);
        Assert.Equal(28002, MainHero.TITLE_IDX);
        Assert.True(MainDataManager.collectMgr!.getCollectItemFlag(10101));
        PlayUntil(() => World.FindComponents<Label>(false).Exists(label => label.text == "★투덜이의 말벗"), "title");

        // Begins a new day while the player is online.
        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromHours(24)));
        foreach (var goal in Goals.getAchieveList()!.Where(goal => goal.RESET_AT > 0))
            goal.RESET_AT = 1;   // This time is long past, so the mission's day is over for the client, too.
        Kill(10);
        PlayUntil(() => Shown("AchieveDoneToast").OrNull()?.GetComponent<DataMapper>()!.getData<rk.UserAchievement>()?.ACHIEVEMENT_IDX
            == DailyHunt, "the new day's toast");
        Assert.Equal((10, "DONE"), (Goals.getUserAchievement(DailyHunt)!.NOW_VALUE, Goals.getUserAchievement(DailyHunt)!.ACHIEVE_STATUS));
        Assert.All(Goals.getAchieveList()!, goal => Assert.NotEqual(1, goal.RESET_AT));
    }

    [Fact]
    public void Another_player_s_title_is_read_over_their_head()
    {
        Enter("meadow");
        var other = Outside.CreatePlayer("guest", "새벽별");
        Server.Store.Use(tx =>
        {
            for (var i = 0; i < 10; i++)
                tx.GetPlayer(other).Did(new Killed(Capling, 1002));
        });
        Server.Call<RC.quest.receive_achievement_reward_res>(other, Hunt);
        Assert.True(Server.Call<RC.unit.set_unit_title_res>(other, 28002).ret);
        var sheet = Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(other);
            var parts = player.Ask(new SheetWanted(player.MainHero!, new()));
            return parts.Changes.Aggregate(ServerHero.Sheet with { UserSeq = other, Name = player.Name, HeroSeq = player.MainHero!.Seq },
                (made, change) => change(made));
        });
        var here = ServerHero;
        here.Field.Enter(sheet, new(new(here.Position + new System.Numerics.Vector3(1.5f, 0, 1.5f), 180)), viewer: null);
        PlayUntil(() => World.FindComponents<Label>(false).Exists(label => label.text == "★투덜이의 말벗"), "title");
        Play(1);
        Save("titles-other");
    }

    [Fact]
    public void The_laurels_grow_by_points_and_gold()
    {
        const string Laurels = Page + "Achieve/Laurels/";
        Enter("meadow");
        OnServerDo(player => player.Grant(new("ACP", 130), new("BENCH")));
        VLTabManager.setTabMenu("QUEST", "Achieve");
        Open("UI_Quest", Laurels + "Ready/Up");
        Tap(Laurels + "Road");
        PlayUntil(() => Shown("LaurelRoadPopup") != null, "road");
        Play(1);
        Save("laurels-road");
        Tap("LaurelRoadPopup/Window/Close");

        var (power, defence) = (MainHero.BATTLE_POWER, Defence());
        Tap(Laurels + "Ready/Up");
        PlayUntil(() => Shown("AchieveLevelUpPopup") != null, "popup");
        Play(0.5);
        Save("laurels-up");
        Tap("AchieveLevelUpPopup/Window/Ok");
        PlayUntil(() => Session.vsession!.userInfo!.ACHIEVE_LV == 1, "level");
        Play(0.5);
        Save("laurels-grown");
        Assert.Equal((1, 30, 9_000), OnServer(player => (player.AchievementLevel, player.AchievementExp, player.Balance("GLD"))));
        Assert.True(MainHero.BATTLE_POWER >= power);
        PlayUntil(() => Defence() > defence, "defence in the field");

        long Defence() => ServerHero.Sheet.Stats[Battle.Arena.Built.Names.Number(BattleNames.Stat, "P_DEF")];
    }

    [Fact]
    public void The_field_leads_to_the_codex_and_each_hero_has_their_own()
    {
        const string Album = "UI Root (Collection)/Things/Album";
        Enter("meadow");
        foreach (var thing in (int[])[10101, 10102, 10001])
            OnServerDo(player => player.Grant(Goods.Item(thing), new("FIELD")));
        static CollectItemQuestSlotController? Entry() => World.FindComponents<CollectItemQuestSlotController>(false)
            .Find(entry => entry.SlotLayer!.ActiveInHierarchy);
        PlayUntil(() => Entry() != null, "the entry in the field");
        Play(1);
        Save("codex-field");
        Entry()!.doQuest();   // Don't tap the entry, because it may be scrolled out of the quest list's view.
        PlayUntil(() => Shown(Album) != null, "album");
        Settle();
        Assert.Equal("들판", Read(Album + "/Title"));
        MainSceneItem.UnloadAllUI();
        Settle();

        var hero = MainDataManager.unitMgr!.getRealUnitList().First(owned => owned.HERO_IDX == 102);
        MainDataManager.unitMgr.setLeaderUnit(hero, false, true);
        PlayUntil(() => IsInField && MainHero.HERO_IDX == 102 && CountChecker.getCount("COLLECTION_C_CNT") == 0, "the other hero");
        Assert.False(MainDataManager.collectMgr!.getCollectItemFlag(10102));
        PlayUntil(() => Entry() == null, "an empty codex");
    }
}
