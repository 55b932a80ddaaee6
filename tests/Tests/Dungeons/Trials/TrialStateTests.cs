using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the client's rules for challenges and the endless tower, such as when a challenge is open and how
/// often the player may enter it.</summary>
public sealed class TrialStateTests : GameTest
{
    const long Now = 1_000_000, Later = 4_000_000_000;

    static DungeonDataManager Dungeons => MainDataManager.getDungeonDataManager()!;
    static TryCountDataManager Counters => MainDataManager.tryCntMgr!;

    static rk.Challenge Row(int seq) => MainDataProvider.getChallengeProvider()!.getInfo(seq)!;

    static void Use(params string[] tables) => TestTables.Use(
    [
        "TRY_CNT: TRY_CNT_IDX,APPLY_TYPE,KEY_TYPE,CNT,RESET_TYPE; 1,USER,INFINITE_TOWER_SWEEP,1,DAILY_5; 2,USER,A,3,DAILY_5; "
            + "3,USER,B,2,DAILY_5",
        .. tables,
    ]);

    void Lead(int level = 20, int unit = 7)
        => MainDataManager.unitMgr!.MAIN_UNIT = new() { UNIT_SEQ = unit, USER_SEQ = 1, HERO_IDX = 101, LEVEL = level };

    void LoadTimes(string day, string list)
    {
        if (day == "today")
            Dungeons.LoadTimeDungeonList(null);
        else
            Dungeons.LoadYesterDayTimeDungeonList(null);
        Server.Answer("dungeon.get_time_dungeon_list", $"\"_0\":true,\"_1\":[{list}]");
    }

    static string Window(int seq, long opens, long closes, int difficulty = 1) => $$"""
        {"CHALLENGE_SEQ":{{seq}},"CHALLENGE_TYPE":"WEEK_DUNGEON","OPEN_AT":{{opens}},"CLOSE_AT":{{closes}},"DIFFICULTY":{{difficulty}}}
        """;

    [Fact]
    public void A_week_dungeon_is_open_at_both_ends_of_its_window()
    {
        Use("CHALLENGE: CHALLENGE_SEQ,CHALLENGE_TYPE,DP_ORDER,DIFFICULTY; 1,WEEK_DUNGEON,1,1; 2,WEEK_DUNGEON,2,1; 3,WEEK_DUNGEON,2,2");
        TimerUtil.setServerTime(Now);
        Assert.Empty(Dungeons.getChallengeListByType("WEEK_DUNGEON"));
        foreach (var (opens, closes, isOpen) in new[]
            { (Now, Now + 9, true), (Now - 9, Now, true), (Now + 1, Now + 9, false), (Now - 9, Now - 1, false) })
        {
            LoadTimes("today", $"{Window(1, opens, closes)},{Window(2, opens, closes)},{Window(3, opens, closes, 2)}");
            Assert.Equal(isOpen ? [1, 3] : [], Dungeons.getChallengeListByType("WEEK_DUNGEON").Select(row => row.CHALLENGE_SEQ));
            Assert.Equal(isOpen, Dungeons.getChallengeInfo(1)!.ADMISSION);
        }
        Dungeons.LoadTimeDungeonList(() => Assert.Fail("It heard of a list that never came."));
        Server.Answer("dungeon.get_time_dungeon_list", error: 11007);
        Assert.NotNull(Dungeons.getChallengeInfo(1));
    }

    [Fact]
    public void Each_hero_climbs_alone_and_a_sweep_sums_up()
    {
        Use("CHALLENGE: CHALLENGE_SEQ,CHALLENGE_TYPE,DP_ORDER; 1,INFINITE,1; 2,INFINITE,2; 3,INFINITE,3; 4,INFINITE,4",
            "REWARD: REWARD_SEQ,SYSTEM_TYPE,SUB_SYSTEM_TYPE,SYSTEM_KEY,REWARD_TYPE,REWARD_VALUE,REWARD_CNT; 1,INFINITE,11,1,ITEM,50,2; "
                + "2,INFINITE,12,2,GLD,100,0; 3,INFINITE,13,3,GLD,50,0; 4,INFINITE,14,4,GLD,999,0; 5,INFINITE,15,1,ITEM,50,3; "
                + "6,INFINITE,16,2,ITEM,60,1; 7,INFINITE,17,2,ITEM,60,1",
            "ITEM: ITEM_IDX,ITEM_NAME,STACK_TYPE; 50,가루,STACK_A; 60,칼,",
            "USER_RESOURCE_TYPE: RESOURCE_TYPE,RESOURCE_NAME; GLD,골드");
        Lead();
        Assert.Null(Dungeons.getOtherUnitsByFloor(4));
        Dungeons.LoadInfiniteTowerLayerAllUnits(null);
        Server.Answer("dungeon.get_all_unit_infinite_tower_info", """
            "_0":{"7":{"UNIT_SEQ":7,"HERO_IDX":101,"FLOOR":4},"8":{"UNIT_SEQ":8,"HERO_IDX":102,"FLOOR":4}}
            """);
        Assert.Equal((4, 102), (Dungeons.GetInfiniteFloor(), Assert.Single(Dungeons.getOtherUnitsByFloor(4)!)));
        Assert.Equal(["CLEARED", "OK"], new[] { 3, 4 }.Select(seq => Row(seq).AD_STATUS));
        Lead(unit: 9);   // The server has sent no tower floor for hero 9, so he begins on the first floor.
        Assert.Equal(SettingProvider.GlobalSetting.UNIT_INFINITE_TOWER_START_FLOOR, Dungeons.GetInfiniteFloor());
        Lead();

        var swept = 0;
        Dungeons.InfiniteTowerSweep(() => swept++);
        Dungeons.InfiniteTowerSweep(() => swept++);   // Ignored, because the first request is still pending.
        Server.Answer("dungeon.infinite_tower_sweep", error: 11005);
        PopupManager.close(isAll: true);
        Dungeons.InfiniteTowerSweep(() => swept++);
        Server.Answer("dungeon.infinite_tower_sweep", "");
        Assert.Equal(1, swept);
        var rewards = World.Find("InfiniteSweepRewardPopup")!.GetComponent<DataMapper>()!.getData<rk.Reward>()!.INFINITE_SWEEP_REWARDS!;
        Assert.Equal([("ITEM", 60, 1), ("GLD", 150, 0), ("ITEM", 50, 5), ("ITEM", 60, 1)],
            rewards.Select(reward => (reward.REWARD_TYPE!, reward.REWARD_VALUE, reward.REWARD_CNT)));
    }

    [Fact]
    public void Yesterdays_entries_are_listed_once_a_type()
    {
        Use("CHALLENGE: CHALLENGE_SEQ,CHALLENGE_TYPE,DP_ORDER,DIFFICULTY,TRY_CNT_IDX,NAME,RETRIEVE_CASH_IDX,RETRIEVE_GOLD_IDX; "
                + "1,WEEK_DUNGEON,3,1,2,셋,1,0; 2,WEEK_DUNGEON,5,1,2,다섯,1,0; 3,WEEK_DUNGEON,5,2,2,다섯 둘,0,2; 4,GOLDDUNGEON,1,1,3,금,1,2",
            "PRODUCT: PRODUCT_IDX,PAYMENT_TYPE,PAYMENT_VALUE; 1,GEM,10; 2,GLD,500",
            "DISPLAY_CONDITION: SEQ,SYSTEM_TYPE,SYSTEM_KEY,CHECK_TYPE,CHECK_VALUE; 1,MAIN_CHALLENGE,0,UNITLV,10");
        TimerUtil.setServerTime(Now);
        Lead(level: 9);
        var opened = Now - 86400;
        LoadTimes("yesterday", string.Join(",", new[] { 1, 2, 3 }.Select(seq => Window(seq, opened - 9, opened + 9))));
        Assert.Empty(Counters.GetRetrieveList());
        Lead(unit: 8);
        Counters.loadAllTryCount(null);
        Server.Answer("tryCount.load_all_try_count", $$"""
            "_0":true,"_1":[{"TRY_CNT_IDX":2,"APPLY_SEQ":1,"YESTERDAY_CNT":1,"RESET_AT_UNIX":{{Later}}}]
            """);
        var list = Counters.GetRetrieveList();
        Assert.Equal([("다섯 둘", 2, 3), ("황금 거인 강탈", 2, 4)],
            list.Select(entry => (entry.DP_RETRIEVE_NAME!, entry.DP_YESTERDAY_CNT, entry.RETRIEVE_IDX)));
        Assert.Equal((null, 500), (list[0].RETRIEVE_PRODUCT_CASH, list[0].COST_VALUE_RETRIEVE_GOLD));
        Assert.True(Dungeons.CheckRetrieve());
        Lead(level: 9, unit: 9);   // Another hero, to whom no challenge is open yet.
        Assert.Empty(Counters.GetRetrieveList());
        Lead(unit: 8);

        Counters.Retrieve("CHALLENGE", 2, 3, "");
        Counters.Retrieve("CHALLENGE", 2, 3, "");   // Ignored, because the first request is still pending.
        Server.Answer("tryCount.retrieve", error: 10007);
        Counters.Retrieve("CHALLENGE", 2, 3, "");
        Server.Answer("tryCount.retrieve", $$"""
            "_0":{"TRY_CNT_IDX":2,"APPLY_SEQ":1,"YESTERDAY_CNT":3,"RESET_AT_UNIX":{{Later}}},"_1":false
            """);
        Assert.Equal(["황금 거인 강탈"], Counters.GetRetrieveList().Select(entry => entry.DP_RETRIEVE_NAME));
    }

    [Theory]
    [InlineData(9999, 3, 0, true)]
    [InlineData(9998, 3, 9995, true)]
    [InlineData(3, 3, 0, false)]
    [InlineData(0, 0, 0, false)]
    public void A_charge_says_how_many_are_left_and_stops_at_the_last(int most, int used, int left, bool isSold)
    {
        TestTables.Use($"TRY_CNT: TRY_CNT_IDX,APPLY_TYPE,CNT; 5,USER,{most}");
        Counters.loadAllTryCount(null);
        Server.Answer("tryCount.load_all_try_count", $$"""
            "_0":true,"_1":[{"TRY_CNT_IDX":5,"APPLY_SEQ":1,"CNT":{{used}},"RESET_AT_UNIX":{{Later}}}]
            """);
        var paid = 0;
        MainDataManager.userInfoMgr!.ChargeTryCount(5, "GM1", "TRY_COUNT*0", () => paid++, null, false);
        var popup = World.Find("TryCountRefillPopup")!;
        Assert.Equal(left, popup.GetComponent<DataMapper>()!.getData<rk.CostTypeValue>()!.CHARGE_TRY_COUNT);
        // Now another popup is in front. Confirming the first popup must not close it.
        var news = PopupManager.showConfirmPopup("Link", "It is lost");
        popup.GetComponent<PopupConfirmHandler>()!.doOk();
        Assert.Equal((isSold ? 1 : 0, !isSold, true), (paid, popup.Alive(), news.Alive()));
    }

    [Fact]
    public void A_failed_reload_leaves_the_counter_and_the_way_on()
    {
        Use();
        var done = 0;
        Counters.getTryCount(2, () => done++);
        Server.Answer("tryCount.get_try_count", $$"""
            "_0":{"TRY_CNT_IDX":2,"APPLY_SEQ":1,"CNT":2,"RESET_AT_UNIX":{{Later}}}
            """);
        Counters.getTryCount(2, () => done++);
        Server.Answer("tryCount.get_try_count", error: 10001);
        Assert.Equal((2, 2), (done, Counters.GetInfo(2)!.CNT));
    }
}
