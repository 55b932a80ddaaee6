using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the tower and the purchase of additional daily entries, by clicking and against the real
/// server.</summary>
public sealed class TrialPlayTests() : PlayTest(draws: true)
{
    const string Root = "UI_Challenge2/UI Root (Challenge)/", Tower = Root + "Tower/", Ok = "/Body/Window/Ok";
    const int Training = 25202;

    readonly FieldTime time = new();

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time };
    protected override void OnWorldStep() => time.Advance();

    static rk.Stage Here => MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!;

    void Open(string tab)
    {
        Enter("morning");
        VLTabManager.setTabMenu("MODE_LIST", tab);
        MainSceneItem.LoadScenes("UI_Challenge2", true, null, true);
        PlayUntil(() => Shown("UI_Challenge2") != null, "screen");
        Play(1);
    }

    void Press(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
    }

    T Ask<T>(Func<Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(UserSeq)));

    void Fling(float pixels)
    {
        var at = EventCamera.ToPixels(Shown(Tower + "Tower")!.Transform.Position, Shown(Tower + "Tower")!.Layer);
        Input.Post(new(InputKind.PointerDown, at));
        for (var i = 1; i <= 5; i++)
        {
            Input.Post(new(InputKind.PointerMove, at + new Vector2(0, pixels * i / 5)));
            Step(1);
        }
        Input.Post(new(InputKind.PointerUp, at + new Vector2(0, pixels)));
    }

    [Fact]
    public void The_tower_is_swept_and_climbed_and_leads_home()
    {
        Open("INFINITE");
        Save("Tower1");
        Assert.Equal("4층", Read(Tower + "Ask/Floor"));
        var gold = Ask(player => player.Balance("GLD"));
        Press(Tower + "Ask/Sweep");
        PlayUntil(() => Shown("InfiniteSweepRewardPopup") != null, "sweep");
        Play(0.7);
        Save("TowerSweep");
        Assert.Equal(gold + 300 + 400, Ask(player => player.Balance("GLD")));
        Press("InfiniteSweepRewardPopup/Window/Ok");
        PlayUntil(() => Read(Tower + "Ask/Sweep/Text") == "소탕 0/1", "counter");
        const int climbs = 25206;
        var left = Ask(player => player.Entries(climbs).Left);
        Pointers.TapOn(Shown(Tower + "Ask/Enter")!);
        Pointers.TapOn(Shown(Tower + "Ask/Enter")!);   // a double click, before the server has replied
        PlayUntil(() => Here.STAGE_IDX == 1214 && IsInField, "floor");
        Assert.Equal(--left, Ask(player => player.Entries(climbs).Left));
        PlayUntil(() => Foes.Any(), "foes");
        PlayUntil(() => Sweep() && Shown("InfiniteResultPopup") != null, "result");
        Play(1);
        Save("TowerWon");
        Ask(player => { player.Entries(climbs).Use(left); return left; });
        PlayUntil(() => MainDataManager.tryCntMgr!.GetInfo(climbs)?.REMAIN_CNT == 0, "last entry");
        Press("InfiniteResultPopup/Floor/Result/Buttons/Next/HasNext/Button");
        Play(0.5);
        Save("TowerUsedUp");
        Press("NormalAlertPopup" + Ok);
        Ask(player => { player.Entries(climbs).GiveBack(left); return left; });
        PlayUntil(() => MainDataManager.tryCntMgr!.GetInfo(climbs)?.REMAIN_CNT == left, "entries");
        Press("InfiniteResultPopup/Floor/Result/Buttons/Next/HasNext/Button");
        Play(1);
        Save("TowerNext");
        Press("NormalConfirmPopup3" + Ok);
        PlayUntil(() => Here.STAGE_IDX == 1215 && IsInField, "next floor");
        PlayUntil(() => Foes.Any(), "foes");
        ServerHero.Lose(ServerHero.Hp, Foes.First());
        PlayUntil(() => Shown("InfiniteResultPopup") != null, "result");
        Play(1);
        Save("TowerLost");
        Press("InfiniteResultPopup/Floor/Result/Buttons/Home/Button");
        PlayUntil(() => Here.STAGE_TYPE != "INFINITE" && IsInField && Shown(Tower + "Ask/Floor") != null, "way home");
        PlayUntil(() => Read(Tower + "Ask/Floor") == "5층", "own floor");
    }

    IEnumerable<MonsterUnit> Foes
        => ServerHero.Field.Units.OfType<MonsterUnit>().Where(unit => unit.IsAlive && unit.Camp != ServerHero.Camp);

    // Kills all monsters. Always returns true, for use in a condition.
    bool Sweep()
    {
        foreach (var foe in Foes.ToList())
            foe.Lose(foe.Hp, ServerHero);
        return true;
    }

    [Fact]
    public void A_quest_leads_to_the_door_of_today()
    {
        Enter("morning");
        MainDataManager.getAreaNpcDataManager()!.MoveUI(MainDataProvider.getStageProvider()!.getInfo(1201));
        PlayUntil(() => Shown(Root + "Week/Ask/Open/Enter") != null, "open door");
    }

    [Fact]
    public void The_next_days_door_opens_while_the_player_looks_on()
    {
        // Advances to 40 seconds before the next day, which begins at 05:00 in Seoul (20:00 UTC).
        time.Sleep(TimeSpan.FromHours(8) - TimeSpan.FromSeconds(40));
        Open("WEEK_DUNGEON");
        var door = Read(Root + "Week/Name");
        PlayUntil(() => Read(Root + "Week/Name") != door, "next door", seconds: 60);
        Assert.NotNull(Shown(Root + "Week/Ask/Open/Enter"));
    }

    // The player must not be able to enter the dungeon of another weekday, because he would get today's prize there.
    [Fact]
    public void The_prize_of_another_weekday_waits_for_its_day()
    {
        Open("WEEK_DUNGEON");
        Assert.NotNull(Shown(Root + "Week/Ask/Open/Enter"));
        var other = Shown(Root + "Week/Days")!.Children.First(day => day.Transform.Bound<rk.Challenge>() is { ADMISSION: false });
        other.Name = "Other";
        Click(Root + "Week/Days/Other");
        Play(0.5);
        Save("OtherWeekday");
        Assert.Null(Shown(Root + "Week/Ask/Open/Enter"));
        Assert.Equal($"{other.Transform.Bound<rk.Challenge>()!.WEEKDAY_DP}요일에 열립니다.", Read(Root + "Week/Ask/Shut/When"));
    }

    [Fact]
    public void An_entry_more_costs_more_each_time_but_no_party()
    {
        Open("EXPDUNGEON");
        var friend = Outside.CreatePlayer("friend", "달래");
        Server.Store.Use(tx =>
        {
            tx.GetPlayer(friend).GoOnline();
            Parties.Join(Parties.Open(tx.GetPlayer(UserSeq)), tx.GetPlayer(friend));
            tx.GetPlayer(UserSeq).Entries(Training).Use(3);
        });
        PlayUntil(() => Read(Root + "Training/Ask/Entries") == "0 / 3" && IsInParty(), "counter and party");
        foreach (var (price, left) in new[] { (5, 55), (15, 40) })
        {
            Press(Root + "Training/Ask/Open/Enter");
            PlayUntil(() => Shown("TryCountRefillPopup") != null, "question");
            Play(0.5);
            Save("Refill");
            Assert.Equal($"{price}", Read("TryCountRefillPopup/Body/Window/Price/Amount"));
            Press("TryCountRefillPopup" + Ok);
            PlayUntil(() => Read(Root + "Training/Ask/Entries") == "1 / 3", "counter");
            Assert.Equal(left, Ask(player => player.Balance("GM1")));
            Server.Store.Use(tx => tx.GetPlayer(UserSeq).Entries(Training).Use());
            PlayUntil(() => Read(Root + "Training/Ask/Entries") == "0 / 3", "counter");
        }
        Press(Root + "Training/Ask/Open/Enter");
        PlayUntil(() => Shown("NormalAlertPopup") != null, "refusal");
        Assert.True(IsInParty());

        static bool IsInParty() => Session.vsession!.userInfo!.IN_PARTY;
    }

    [Fact]
    public void A_lost_challenge_is_tried_again_as_long_as_there_are_entries()
    {
        Open("EXPDUNGEON");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Entries(Training).Use());
        PlayUntil(() => Read(Root + "Training/Ask/Entries") == "2 / 3", "counter");
        Press(Root + "Training/Ask/Open/Enter");
        foreach (var left in new[] { 1, 0 })
        {
            PlayUntil(() => Here.STAGE_IDX == 1202 && IsInField && ServerHero.IsAlive && Foes.Any(), "stage");
            Assert.Equal(left, Ask(player => player.Entries(Training).Left));
            Assert.Null(Shown("05_10_QUIT_GUIDE/Slot"));
            ServerHero.Lose(ServerHero.Hp, Foes.First());
            PlayUntil(() => Shown("05_10_QUIT_GUIDE/Slot") != null && Shown("05_11_QUIT_GUIDE_01/Slot") != null, "ways out");
            Press("ModeResultPopup/Buttons/Again/Button");
        }
        PlayUntil(() => Shown("TryCountRefillPopup") != null, "offer");
        Play(0.5);
        Save("RefillAgain");
        Press("TryCountRefillPopup" + Ok);
        PlayUntil(() => Ask(player => player.Entries(Training).Left) == 1, "charge");
        Play(1);
        Save("Recharged");
        // On a slow line, the buttons are still there after the choice. Another one mustn't lead elsewhere.
        var answer = new TaskCompletionSource();
        Switches.Next(new() { Method = "user.enter_field", After = answer.Task });
        IsReplyHeldBack = true;
        Press("ModeResultPopup/Buttons/Again/Button");
        Click("ModeResultPopup/Buttons/Home/Button");
        answer.SetResult();
        IsReplyHeldBack = false;
        PlayUntil(() => IsInField && ServerHero.IsAlive && Foes.Any(), "third try");
        Assert.Equal(0, Ask(player => player.Entries(Training).Left));
    }

    [Fact]
    public void What_was_missed_yesterday_is_bought_back()
    {
        Open("SINGLE");
        Press(Root + "Retrieve");
        Play(1);
        Save("Retrieve");
        var entries = MainDataManager.tryCntMgr!.GetRetrieveList();
        Assert.Contains(entries, entry => entry is { TRY_CNT_IDX: Training, DP_YESTERDAY_CNT: 1 });
        var gems = Ask(player => player.Balance("GEM"));
        Click($"RetrievePopup/Window/Chosen/Entries/View/Grid/Entry{Training}/Cash");
        PlayUntil(() => Ask(player => player.Balance("GEM")) == gems - 15, "payment");
        PlayUntil(() => MainDataManager.tryCntMgr!.GetRetrieveList().All(entry => entry.TRY_CNT_IDX != Training), "shorter list");
        Play(0.5);
        Save("Retrieved");
        var gold = Ask(player => player.Balance("GLD"));
        Press("RetrievePopup/Window/Chosen/All/Gold");
        Play(0.5);
        Save("RetrieveAll");
        Assert.Equal(gold, Ask(player => player.Balance("GLD")));
        Press("CostConfirmPopup" + Ok);
        PlayUntil(() => MainDataManager.tryCntMgr!.GetRetrieveList().Count == 0, "empty list");
        Play(0.5);
        Save("RetrievedAll");
        Assert.Null(Shown(Root + "Retrieve/Dot/Dot"));
    }

    // The lowest floor needs its own test, because the list can't scroll it to the middle.
    [Fact]
    public void The_lowest_floor_is_chosen_for_who_begins_there()
    {
        Enter("quest:1012");
        VLTabManager.setTabMenu("MODE_LIST", "INFINITE");
        MainSceneItem.LoadScenes("UI_Challenge2", true, null, true);
        PlayUntil(() => Shown("UI_Challenge2") != null, "screen");
        Play(3);
        Assert.Equal("1층", Read(Tower + "Ask/Floor"));
    }

    [Fact]
    public void A_flung_tower_comes_to_rest_with_a_floor_in_the_middle()
    {
        Open("INFINITE");
        Fling(-260);
        Step(4, 1);
        Step(120);
        var floor = Read(Tower + "Ask/Floor");
        Assert.NotEqual("4층", floor);
        Save("TowerFlung");
        var tower = World.Find("UI_Challenge2")!.GetComponentBelow<TowerChallengeController>()!;
        Assert.True(MathF.Abs(tower.centerTrs!.Position.Y - tower.pickingPoint.Y) < 0.01f);
    }

    [Fact]
    public void A_difficulty_can_be_chosen_before_the_days_times_have_come()
    {
        Enter("morning");
        var reply = new TaskCompletionSource();
        Switches.Next(new() { Method = "dungeon.get_time_dungeon_list", After = reply.Task });
        VLTabManager.setTabMenu("MODE_LIST", "WEEK_DUNGEON");
        MainSceneItem.LoadScenes("UI_Challenge2", true, null, true);
        StepUntil(() => Chosen() == "10" && Pointers.IsInReach(Slots()[1]));
        var at = EventCamera.ToPixels(Slots()[1].Transform.Position, Slots()[1].Layer);
        Input.Post(new(InputKind.PointerDown, at));
        Input.Post(new(InputKind.PointerUp, at));
        Step(4);
        Assert.Equal("01", Chosen());
        reply.SetResult();
        Play(0.5);
        Assert.Equal("01", Chosen());

        static IReadOnlyList<SceneObject> Slots() => Shown(Root + "Week/Levels").OrNull()?.Children ?? [];
        static string Chosen() => string.Concat(Slots().Select(slot => slot.Find("Frame")!.ActiveSelf ? 1 : 0));
    }
}
