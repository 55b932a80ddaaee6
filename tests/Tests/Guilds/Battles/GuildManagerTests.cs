using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Battle;
using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests the client's handling of the guild tree, castles and wars. All times must be calculated from the
/// server's clock and time zone.</summary>
public sealed class GuildManagerTests : GameTest
{
    const int Korea = 9 * 3600, Hour = 3600, Minute = 60;

    // 2030-01-01 12:00 in Korea.
    static readonly long noon = new DateTimeOffset(2030, 1, 1, 3, 0, 0, TimeSpan.Zero).ToUnixTimeSeconds();

    readonly string? deviceZone = Environment.GetEnvironmentVariable("TZ");

    static GuildDataManager Guilds => MainDataManager.getGuildDataManager()!;

    public GuildManagerTests()
    {
        SettingProvider.GlobalSetting = new()
        {
            SERVER_TIME_ZONE = Korea, GUILD_SIEGE_ENTER_SEC = 300, GUILD_TREE_DONATION_UNIT = 1000, GUILD_TREE_DONATION_UNIT_TIME = 600,
            GUILD_TREE_LOVE_GROUP = [100, 300, 600], GUILD_TREE_LOVE_MAX_VALUE = 1000,
        };
        TestTables.Use(
            "GUILD_TREE: TREE_IDX,OPEN_LEVEL,LEVELUP_TYPE,LEVELUP_VALUE,LEVELUP_TIME; 1,1,,0,0; 2,2,GUILD_GLD,10,120",
            "PVP: PVP_IDX,PVP_TYPE,RESET_TIME_GAP; 1,GUILD_WAR,7200",
            "TIME_CONDITION: TIME_KEY,TIME_CONDITION; GUILD_BID,\"!DAILY_24&&HOURLY_00,10\"; GUILD_SIEGE,!DAILY_24&&HOURLY_30");
        TimerUtil.setServerTime(noon);
    }

    public override void Dispose()
    {
        SetDeviceZone(deviceZone);
        base.Dispose();
    }

    static void SetDeviceZone(string? id)
    {
        Environment.SetEnvironmentVariable("TZ", id);
        TimeZoneInfo.ClearCachedData();
    }

    [Theory]
    [InlineData("Asia/Seoul")]
    [InlineData("America/New_York")]
    public void The_trees_bar_and_countdown_are_the_same_wherever_the_device_is(string zone)
    {
        SetDeviceZone(zone);
        TimerUtil.setServerTime(noon);
        var heard = 0;
        Guilds.setVoidDelegate("onGuildTreeUpdate", () => heard++);
        Guilds.loadGuildTree(null);
        Server.Answer("guild.get_guild_tree", """
            "_0":true,"_1":{"GUILD_SEQ":7,"TREE_LEVEL":1,"LEVEL_UP_STATUS":"Y","LEVEL_UP_TIME":"2030-01-01T03:30:00Z","TREE_LOVE":300}
            """);
        var tree = Guilds.getGuildTreeInfo();
        Assert.Equal((0.25f, 30, 1), (tree.TREE_LEVEL_UP_TIME_SLIDER, tree.GrowthLeft.TotalMinutes, heard));
        Assert.Equal(("10분 0초", 2, 0), (tree.DP_DECREASE_LEVEL_UP_TIME, tree.CURRENT_TREE_LOVE_GROUP, tree.TREE_LOVE_GROUP));
    }

    // `minute` counts from the full hour. Players can enter from minute 25 on, and the siege lasts from 30 to 40.
    [Theory]
    [InlineData(0, true, false, false)]
    [InlineData(19.9, true, false, false)]
    [InlineData(20, false, false, false)]
    [InlineData(24.9, false, false, false)]
    [InlineData(25, false, true, false)]
    [InlineData(30, false, true, true)]
    [InlineData(40, false, false, false)]
    public void Each_hour_has_its_bidding_and_its_siege(double minute, bool isBidding, bool isOpen, bool isSiege)
    {
        SetDeviceZone("America/New_York");
        TimerUtil.setServerTime(noon + (long)(minute * Minute));
        Guilds.loadAttendGuildSiegeList(null);
        Server.Answer("guild.get_join_siege_guilds_list", """ "_0":true,"_1":{"1":[{"CASTLE_IDX":1,"GUILD_SEQ":0,"CAMP":2}]} """);
        var castle = new rk.GuildSiegeCastleInfo { CASTLE_IDX = 1 };
        Assert.Equal((isBidding, isOpen, isSiege), (Guilds.IsBidTime(), castle.IS_ENTER_AVAIL, Guilds.IsSiegeTime()));

        Guilds.GetTodaySiegeTime(out var start, out _, out _);
        // The siege's start time must remain known after the siege, until the next bidding begins.
        Assert.Equal(noon + 30 * Minute, VLUtil.ToUnixTime(start.ToUniversalTime()));
    }

    [Fact]
    public void The_castles_page_names_the_next_hours_siege_when_one_has_ended_while_it_was_open()
    {
        SetDeviceZone("Asia/Seoul");
        var page = new SceneObject("Page");
        page.SetActive(false);
        var siege = page.AddComponent<GuildSiegeController>();
        siege.startAt = page.AddComponent<Label>();
        page.SetActive(true);
        Assert.Equal("2030년 01월 01일 12시 30분", siege.startAt.text);
        TimerUtil.setServerTime(noon + 45 * Minute);
        siege.drawAttendGuild();
        Assert.Equal("2030년 01월 01일 13시 30분", siege.startAt.text);
        page.Destroy();
    }

    [Theory]
    [InlineData(3600, true, 3600)]
    [InlineData(10_000, false, 2800)]
    public void A_war_record_tells_the_leagues_time_and_a_refusal_only_that(double left, bool isOver, double shown)
    {
        var done = 0;
        Guilds.GetGuildWarInfo(() => done++);
        Server.Answer("guild.get_guild_war_record_info",
            """ "_0":true,"_1":{"GRADE":2},"_2":{"TOTAL_SCORE":35},"_3":4,"_4":5,"_5":true """);
        Assert.Equal((2, 35, 4, true), (Guilds.getUserGuildRank().GRADE, Guilds.getUserGuildRank().RESET_POINT,
            Guilds.getUserGuildRank().REWARD_RANK_IDX, Guilds.getUserGuildRank().RECEIVED));
        Guilds.GetGuildWarInfo(() => done++);
        Server.Answer("guild.get_guild_war_record_info", $"\"_0\":false,\"_4\":{left}");
        Assert.Equal((1, 2, isOver, shown),
            (done, Guilds.getUserGuildRank().GRADE, Guilds.checkLeagueEnd("GUILD_WAR"), Guilds.getRankTime("GUILD_WAR")));
    }

    // An active guild skill must affect the hero in battle until it expires.
    [Fact]
    public void A_guild_skill_strengthens_the_hero_for_its_time()
    {
        const int song = 23201, percent = 4;
        var arena = new Arena();
        var attack = arena.Field.Content.Names.Number(BattleNames.Stat, "P_ATT");
        var plain = HeroSheet.Plain(arena.Field.Content, 5000, "길손", Arena.Haram, 20);
        var seat = arena.Join(plain with { Boons = [new(song, Until: 10)] });
        Assert.Equal(plain.Stats[attack] * (100 + percent) / 100, seat.Hero.Stats[attack]);
        arena.Play(10.1);
        Assert.Equal(plain.Stats[attack], seat.Hero.Stats[attack]);
    }
}
