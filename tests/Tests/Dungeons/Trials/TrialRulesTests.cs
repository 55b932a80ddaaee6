using Larkfield.LocalWorld;
using RC;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the server's rules for challenges: who may enter, how entries are counted, and what they cost and
/// reward. The clock starts on a Tuesday at noon.</summary>
public sealed class TrialRulesTests : WorldTest
{
    const int Week = 1201, Training = 1202, Kings = 1205, DeepKings = 1255, Floor1 = 1211, Floor2 = 1212;
    const int WeekTries = 25201, TrainingTries = 25202, Cash = 1, Gold = 2;

    public TrialRulesTests()
    {
        Change(player =>
        {
            QuestStates.OpenAll(player);
            player.MainHero!.Level = 20;
            player.Grant(new("GM1", 100), new("TEST"));
        });
        Enter(1001);
    }

    void Enter(int stage) => Server.Call<user.enter_field_res>(UserSeq, stage, 0);
    int Refused(Action call) => Assert.Throws<CallError>(call).Code;
    int Left(int counter) => Read(player => player.Entries(counter).Left);
    void End(int stage, bool isWon) => Change(player => player.Did(new StageEnded(stage, new(isWon, 60, 0, 0, 0, 0))));
    void Charge(int stage) => Server.Call<tryCount.update_mode_try_count_and_pay_resource_res>(UserSeq, stage, "CHALLENGE");

    [Fact]
    public void Each_way_in_costs_an_entry_and_more_are_sold_at_a_rising_price()
    {
        // Further entries into the dungeon are only for sale after the player has used one.
        Assert.Equal(ERR_CODE_CHARGE_CNT_FAILED, Refused(() => Charge(Training)));
        for (var left = 2; left >= 0; left--)
        {
            Enter(Training);   // Costs an entry each time, also when the hero is already in this dungeon.
            Enter(Training);   // But a request that is sent twice, before the client has loaded the dungeon, costs only one.
            Assert.Equal(left, Left(TrainingTries));
            Change(player => player.Did(new StageLoaded(Training)));
        }
        Assert.Equal(ERR_CODE_MY_TRY_CNT_OVER, Refused(() => Enter(Training)));
        Charge(Training);
        Assert.Equal((95, 1), (Balance("GM1"), Left(TrainingTries)));
        Charge(Training);
        Assert.Equal((80, 2), (Balance("GM1"), Left(TrainingTries)));
        Assert.Equal(ERR_CODE_CHARGE_CNT_FAILED, Refused(() => Charge(Training)));
        Local.Restart();
        Assert.Equal((80, 2), (Balance("GM1"), Left(TrainingTries)));
        Assert.Equal(ERR_CODE_CHARGE_CNT_FAILED, Refused(() => Charge(Training)));
        Time.Advance(TimeSpan.FromHours(17) - TimeSpan.FromSeconds(30));
        Assert.Equal(ERR_CODE_CHARGE_TRY_CNT_DELAY, Refused(() => Charge(Training)));
        Time.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal(3, Left(TrainingTries));
    }

    [Fact]
    public void Who_is_cut_off_in_a_challenge_has_the_entry_back_once_a_day()
    {
        void ComeBack() => Change(player =>
        {
            player.GoOffline();
            player.GoOnline();
        });
        void Fight()
        {
            Enter(Training);
            Change(player => player.Did(new StageLoaded(Training)));
        }
        Fight();
        Local.Restart();
        ComeBack();
        Assert.Equal(3, Left(TrainingTries));
        ComeBack();
        Fight();
        Local.Restart();
        ComeBack();
        Assert.Equal(2, Left(TrainingTries));

        Time.Advance(TimeSpan.FromDays(1));
        Fight();
        End(Training, isWon: false);
        ComeBack();
        Fight();
        Enter(1001);   // Returns to the town before the dungeon is over, which counts as giving up.
        ComeBack();
        Assert.Equal(1, Left(TrainingTries));
    }

    [Fact]
    public void Members_get_more_in_the_dungeons_of_experience_and_gold()
    {
        const int pier = 1203;
        long Won(int stage)
        {
            Enter(stage);
            var before = Balance();
            End(stage, isWon: true);
            return Balance() - before;
        }
        Assert.Equal(1600, Won(pier));
        Change(player => player.VipLevel = 3);
        Assert.Equal(1840, Won(pier));
        // 20 gold for each of the hero's 20 levels, and a VIP bonus of 15 %.
        Assert.Equal(460, Won(Training));
    }

    // The client always asks for red gems, regardless of the currency in the table row.
    [Fact]
    public void All_modes_sell_entries_for_red_gems()
    {
        const int ferry = 25801;
        Change(player => player.Entries(ferry).Use(2));
        foreach (var left in new[] { 95, 80 })
        {
            Server.Call<tryCount.update_mode_try_count_and_pay_resource_res>(UserSeq, ferry, "RAID");
            Assert.Equal(left, Balance("GM1"));
        }
        Assert.Equal(3, Left(ferry));
        var tables = Read(player => player.Tx.Tables);
        string?[] asked =
        [
            .. tables.All<rk.Dungeon>().Select(row => row.CHARGE_TYPE), .. tables.All<rk.Raid>().Select(row => row.CHARGE_TYPE),
            .. tables.All<rk.Pvp>().Select(row => row.CHARGE_TYPE), .. tables.All<rk.Challenge>().Select(row => row.CHARGE_TYPE),
        ];
        Assert.Equal(["GM1"], asked.Where(type => !string.IsNullOrEmpty(type)).Distinct());
    }

    [Fact]
    public void Level_story_guild_and_tower_shut_the_door()
    {
        Assert.Equal(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, Refused(() => Enter(DeepKings)));
        Change(player => player.MainHero!.Level = 30);
        // The hero's level is high enough now, but this stage also requires a guild whose tree has grown to level 3.
        Assert.Equal(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, Refused(() => Enter(DeepKings)));
        Assert.Equal(ERR_CODE_INFINITE_TOWER_FLOOR_UPPER_ERR, Refused(() => Enter(Floor2)));
        Enter(Floor1);
        End(Floor1, isWon: false);
        Assert.Equal(ERR_CODE_INFINITE_TOWER_FLOOR_UPPER_ERR, Refused(() => Enter(Floor2)));
        var gold = Balance();
        End(Floor1, isWon: true);
        End(Floor1, isWon: true);   // A second report of the same victory must not be rewarded again.
        Assert.Equal(gold + 2000, Balance());
        Assert.Equal(ERR_CODE_INFINITE_TOWER_FLOOR_LOWER_ERR, Refused(() => Enter(Floor1)));
        Enter(Floor2);
        Change(player => player.MainHero!.Level = 15);
        Assert.Equal(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, Refused(() => Enter(Kings)));
    }

    [Fact]
    public void The_tower_is_swept_once_a_day()
    {
        Assert.Equal(ERR_CODE_INFINITE_SWEEP_ERROR, Refused(() => Server.Call<dungeon.infinite_tower_sweep_res>(UserSeq)));
        Enter(Floor1);
        End(Floor1, isWon: true);
        var gold = Balance();
        Server.Call<dungeon.infinite_tower_sweep_res>(UserSeq);
        Assert.Equal(gold + 300, Balance());
        Local.Restart();
        Assert.Equal(ERR_CODE_INFINITE_SWEEP_TRY_CNT_ERROR, Refused(() => Server.Call<dungeon.infinite_tower_sweep_res>(UserSeq)));
        Assert.Equal([(101, 2), (102, 1), (103, 1)], Server.Call<dungeon.get_all_unit_infinite_tower_info_res>(UserSeq).dic!.Values
            .Select(record => (record.HERO_IDX, record.FLOOR)).Order());
    }

    [Fact]
    public void Members_are_paid_more_in_the_gold_dungeon()
    {
        const int pier = 1203;
        long Win()
        {
            Enter(pier);
            var before = Balance();
            End(pier, isWon: true);
            return Balance() - before;
        }
        var usual = Win();
        Change(player => player.VipLevel = 2);
        Assert.Equal((true, usual * 110 / 100), (usual > 0, Win()));
    }

    [Fact]
    public void The_weeks_dungeon_has_another_prize_each_day()
    {
        const int stone = 10105, ingot = 10122;   // The items that the dungeon gives on Tuesdays and on Wednesdays.
        int OpenDay(int from)
        {
            var now = Time.GetUtcNow().ToUnixTimeSeconds();
            var rows = Server.Call<dungeon.get_time_dungeon_list_res>(UserSeq, from).list!;
            Assert.Equal(14, rows.Length);
            return rows.Single(row => row.DIFFICULTY == 1 && row.OPEN_AT <= now + from * 86400 && now + from * 86400 <= row.CLOSE_AT)
                .DP_ORDER;
        }
        long Has(int item) => Read(player => player.Get<Bag>().CountOf(item));

        Assert.Equal((3, 2), (OpenDay(0), OpenDay(-1)));
        Enter(Week);
        var before = (Has(stone), Has(ingot));
        End(Week, isWon: true);
        Assert.Equal((before.Item1 + 4, before.Item2), (Has(stone), Has(ingot)));
        // Advances to one second before 05:00, when the next day begins.
        Time.Advance(TimeSpan.FromHours(17) - TimeSpan.FromSeconds(1));
        Assert.Equal(3, OpenDay(0));
        Time.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal((4, 3), (OpenDay(0), OpenDay(-1)));
        End(Week, isWon: true);   // He went in on Tuesday.
        Assert.Equal((before.Item1 + 8, before.Item2), (Has(stone), Has(ingot)));
        Enter(Week);
        End(Week, isWon: true);
        Assert.Equal(before.Item2 + 3, Has(ingot));
    }

    [Fact]
    public void After_a_night_what_was_left_is_sold_once()
    {
        var gems = Balance("GEM");
        Enter(Training);
        Change(player => player.Did(new StageLoaded(Training)));
        Enter(Training);
        Time.Advance(TimeSpan.FromDays(1));
        var seq = Server.Tables.All<rk.Challenge>().First(row => row.STAGE_IDX == Training).CHALLENGE_SEQ;
        tryCount.retrieve_res Retrieve(string type, int idx) => Server.Call<tryCount.retrieve_res>(UserSeq, type, Cash, idx);

        Assert.Equal(ERR_CODE_RESET_TIME_OVER_REWARD, Refused(() => Retrieve("RAID", seq)));
        Assert.Equal(ERR_CODE_RESET_TIME_OVER_REWARD, Refused(() => Retrieve("CHALLENGE", 1)));
        var exp = Read(player => player.MainHero!.Exp);
        var reply = Retrieve("CHALLENGE", seq);
        Assert.Equal((3, false), (reply.userTryCnt!.YESTERDAY_CNT, reply.newTryCount));
        Assert.Equal(gems - 15, Balance("GEM"));
        Assert.NotEqual(exp, Read(player => player.MainHero!.Exp));
        Assert.Equal(ERR_CODE_RESET_TIME_OVER_REWARD, Refused(() => Retrieve("CHALLENGE", seq)));

        Change(player => player.Grant(new("GLD", 100_000), new("TEST")));
        var gold = Balance();
        Server.Call<tryCount.retrieve_all_res>(UserSeq, Gold);
        Assert.Equal(gold - 3 * (1500 + 400 + 600 + 2500), Balance());
        Assert.Equal(ERR_CODE_NO_REWARDS, Refused(() => Server.Call<tryCount.retrieve_all_res>(UserSeq, Gold)));
        Assert.Equal(3, Left(WeekTries));
    }
}
