/*
 * Tests TimerUtil by setting the server's clock to a chosen moment and comparing the results in
 * the server's time zone. SetServerZoneTime turns such a moment into Unix seconds, and
 * InServerZone turns local results back into text. InEachZone runs a test body for each pair of
 * zones and in several cultures. It must set the zones before the body runs, since both
 * conversions depend on them. The clock, the settings and the table lookups are static, so each
 * test instance saves what it replaces and Dispose restores it.
 */
namespace Larkfield.Tests.Core;

/// <summary>For tests that change the clock and the time zone. Both are shared by the whole process, so no other tests
/// may run at the same time.</summary>
[CollectionDefinition("clock", DisableParallelization = true)]
public class ClockCollection;

/// <summary>Tests time conditions. Their times are in the server's time zone, so each test runs with several time zones
/// of the device and the server.</summary>
[Collection("clock")]
public sealed class TimerTests : IDisposable
{
    // This date is a Wednesday.
    static readonly DateTime Today = new(2024, 5, 15);
    /// <summary>
    /// Server offsets are in seconds, so 32400 is nine hours. The device is level with the server,
    /// behind it or ahead of it. With Honolulu the two are 19 hours apart, so their dates usually
    /// differ.
    /// </summary>
    static readonly (string Device, int Server)[] Zones =
    [
        ("UTC", 0), ("Asia/Seoul", 32400), ("UTC", 32400), ("Pacific/Honolulu", 32400), ("Asia/Seoul", 0)
    ];

    /// <summary>
    /// Field initializers run before the constructor's body, so these hold the values from before
    /// World.Reset.
    /// </summary>
    readonly string? deviceZone = Environment.GetEnvironmentVariable("TZ");
    readonly rk.GlobalSettingStruct settings = SettingProvider.GlobalSetting;
    readonly Func<string, rk.TimeCondition?> conditions = TimerUtil.TimeConditionRow;
    readonly Func<int, rk.TryCnt?> counters = TimerUtil.TryCountRow;
    int serverZone;

    public TimerTests() => World.Reset();

    public void Dispose()
    {
        // A null zone removes the variable again, which restores a process that had none.
        SetDeviceZone(deviceZone);
        SettingProvider.GlobalSetting = settings;
        TimerUtil.TimeConditionRow = conditions;
        TimerUtil.TryCountRow = counters;
        World.Reset();
    }

    /// <summary>
    /// The day in the second argument counts from 0 for Sunday, but WEEKLY counts from 1 for
    /// Sunday, so WEEKLY_2 holds on day 1. DAILY needs two digits for the hour. Each HOURLY number
    /// covers ten minutes: 10 lasts until 14:19 and ends at 14:20. An unknown condition is ignored
    /// after a valid one but fails when it comes first. With spaces around &amp;&amp; the condition
    /// doesn't hold, although Monday 20:30 would meet both parts.
    /// </summary>
    [Theory]
    [InlineData("", "3 12:00", true)]
    [InlineData("WEEKLY_1,7", "0 12:00", true)]
    [InlineData("WEEKLY_1,7", "1 12:00", false)]
    [InlineData("DAILY_09", "3 09:59", true)]
    [InlineData("DAILY_9", "3 09:30", false)]
    [InlineData("HOURLY_00,10", "3 14:19", true)]
    [InlineData("HOURLY_00,10", "3 14:20", false)]
    [InlineData("HOURLY_5", "3 14:05", false)]
    [InlineData("WEEKLY_2&&DAILY_20,21", "1 21:30", true)]
    [InlineData("WEEKLY_2&&DAILY_20,21", "2 21:30", false)]
    [InlineData("WEEKLY_2||WEEKLY_4", "3 08:00", true)]
    [InlineData("!DAILY_03,04", "3 03:10", false)]
    [InlineData("DAILY_20&&FOO_1", "3 20:30", true)]
    [InlineData("FOO_1&&DAILY_20", "3 20:30", false)]
    [InlineData("DAILY_20 && WEEKLY_2", "1 20:30", false)]
    [InlineData("DAILY", "3 20:30", false)]
    public void Conditions(string cond, string dayAndTime, bool holds) => InEachZone(() =>
    {
        var weekday = dayAndTime[0] - '0';
        // Today is day 3, so "1 21:30" becomes Monday, May 13, at 21:30.
        SetServerZoneTime(Today.AddDays(weekday - 3) + TimeSpan.Parse(dayAndTime[2..]));
        Assert.Equal(holds, TimerUtil.CheckCond(cond));
    });

    /// <summary>
    /// "now" gives the running period or, if none is running, the one to come: at 10:00 DAILY_20
    /// gives 20:00 of the same day. Adjoining hours join, so DAILY_22,23 ends at midnight. "prev"
    /// gives the running hour for DAILY_20 at 20:30, but for WEEKLY_4 on a Wednesday it goes back
    /// to the Wednesday before.
    /// </summary>
    [Theory]
    [InlineData("now", "DAILY_20", "20:30", "15 20:00", "15 21:00")]
    [InlineData("now", "DAILY_20", "10:00", "15 20:00", "15 21:00")]
    [InlineData("next", "DAILY_20", "20:30", "16 20:00", "16 21:00")]
    [InlineData("prev", "DAILY_20", "10:00", "14 20:00", "14 21:00")]
    [InlineData("prev", "DAILY_20", "20:30", "15 20:00", "15 21:00")]
    [InlineData("prev", "DAILY_22,23", "10:00", "14 22:00", "15 00:00")]
    [InlineData("prev", "WEEKLY_4", "10:00", "08 00:00", "09 00:00")]
    [InlineData("now", "DAILY_20&&HOURLY_00,10,20", "20:05", "15 20:00", "15 20:30")]
    [InlineData("now", "HOURLY_00", "14:05", "15 15:00", "15 13:10")]
    // The conditions in the last cases all describe the time from 20:30 to 21:30.
    [InlineData("now", "DAILY_20&&HOURLY_30,40,50||DAILY_21&&HOURLY_00,10,20", "20:05", "15 20:30", "15 21:30")]
    [InlineData("now", "DAILY_20&&HOURLY_30,40,50||DAILY_21&&HOURLY_00,10,20", "20:45", "15 20:30", "15 21:30")]
    [InlineData("now", "DAILY_20&&HOURLY_30,40,50||DAILY_21&&HOURLY_00,10,20", "21:15", "15 20:30", "15 21:30")]
    [InlineData("now", "DAILY_20&&HOURLY_30,40,50||DAILY_21&&HOURLY_00,10,20", "21:45", "16 20:30", "16 21:30")]
    [InlineData("next", "DAILY_20&&HOURLY_30,40,50||DAILY_21&&HOURLY_00,10,20", "20:45", "16 20:30", "16 21:30")]
    [InlineData("prev", "DAILY_20&&HOURLY_30,40,50||DAILY_21&&HOURLY_00,10,20", "20:05", "14 20:30", "14 21:30")]
    public void Periods(string which, string cond, string now, string start, string end) => InEachZone(() =>
    {
        TimerUtil.TimeConditionRow = key => key == "OPEN" ? new rk.TimeCondition { TIME_CONDITION = cond } : null;
        SetServerZoneTime(Today + TimeSpan.Parse(now));
        var period = Period(which, "OPEN");
        // The kind needs its own check. ToUniversalTime treats an unspecified time as local, so
        // the comparison of texts below would not notice a missing kind.
        Assert.Equal((DateTimeKind.Local, DateTimeKind.Local), (period.Start.Kind, period.End.Kind));
        Assert.Equal((start, end), (InServerZone(period.Start), InServerZone(period.End)));
        // The lookup knows only "OPEN". A key without a row leaves both times at their default.
        Assert.Equal((default, default), Period(which, "UNKNOWN"));
    });

    [Fact]
    public void A_condition_that_never_changes_ends_where_the_search_gives_up() => InEachZone(() =>
    {
        SetServerZoneTime(Today.AddHours(20.5));
        // No hour is 99, so the negated condition always holds. From 20:30 the search starts at
        // the full hour, 20:00, and goes 10081 hours each way, about 420 days.
        TimerUtil.GetPeriod("!DAILY_99", out var start, out var end);
        Assert.Equal((Today.AddHours(20 - 10081), Today.AddHours(20 + 10081)), (ServerZone(start), ServerZone(end)));
    });

    /// <summary>
    /// A reset at a fixed hour or day is the next one after now: at 06:00 DAILY_5 has passed and
    /// moves to the 16th. HOURLY_4 adds four hours to the current hour and drops the minutes, so
    /// 10:30 gives 14:00. From 21:00 that would pass midnight, and the result is midnight.
    /// </summary>
    [Theory]
    [InlineData("DAILY_5", "15 04:00", "15 05:00")]
    [InlineData("DAILY_5", "15 06:00", "16 05:00")]
    [InlineData("DAILY_20", "15 16:00", "15 20:00")]
    [InlineData("WEEKLY_2", "15 10:00", "20 00:00")]
    [InlineData("WEEKLY_2", "15 16:00", "20 00:00")]
    [InlineData("WEEKLY_2", "19 10:00", "20 00:00")]
    [InlineData("MONTHLY_20", "15 10:00", "20 00:00")]
    [InlineData("MONTHLY_1", "15 10:00", "01 00:00")]
    [InlineData("HOURLY_4", "15 10:30", "15 14:00")]
    [InlineData("HOURLY_4", "15 21:00", "16 00:00")]
    public void Resets(string type, string now, string reset) => InEachZone(() =>
    {
        SetServerZoneTime(Day(now));
        var at = TimerUtil.GetResetAt(type);
        Assert.Equal(reset, at.ToString("dd HH:mm"));
        // The text above shows no month, so this makes sure that the reset lies ahead and not in
        // some other month. It also rejects a reset at this very moment.
        Assert.InRange(at - Day(now), TimeSpan.FromTicks(1), TimeSpan.FromDays(31));
    });

    /// <summary>
    /// The server's clock stands at midnight and the device's at 10:30:15.5, so a result of
    /// 12:30:15 can only come from the device. The half second is dropped. The delay is in minutes:
    /// the reset is just under 120 minutes away, so 119 doesn't reach it and 121 does.
    /// </summary>
    [Fact]
    public void Hours_from_now_count_by_the_device() => InEachZone(() =>
    {
        SetServerZoneTime(Today);
        var device = Today + new TimeSpan(0, 10, 30, 15, 500);
        Clock.SetWallClock(() => new DateTimeOffset(device));
        Assert.Equal(Today + new TimeSpan(12, 30, 15), TimerUtil.GetResetAt("HOUR_2"));

        TimerUtil.TryCountRow = _ => new rk.TryCnt { RESET_TYPE = "HOUR_2" };
        Assert.False(TimerUtil.CheckResetDelay(1, 119));
        Assert.True(TimerUtil.CheckResetDelay(1, 121));
    });

    [Fact]
    public void A_charge_is_late_only_when_a_reset_is_near() => InEachZone(() =>
    {
        // Index 5 lies past the end and stands for a missing row. It is 04:54, six minutes before
        // the reset of DAILY_5, so a delay of 10 minutes is late and one of 5 isn't. The other
        // types never count as late here.
        var types = new[] { null, "", "NONE", "DAYS_7", "DAILY_5" };
        TimerUtil.TryCountRow = idx => idx < types.Length ? new rk.TryCnt { RESET_TYPE = types[idx] } : null;
        SetServerZoneTime(Today.AddHours(4.9));
        Assert.Equal([false, false, false, false, true, false],
            Enumerable.Range(0, 6).Select(i => TimerUtil.CheckResetDelay(i, 10)));
        Assert.False(TimerUtil.CheckResetDelay(4, 5));
        Assert.Equal(default, TimerUtil.GetResetAt("NONE"));
        // A known type with an unreadable number throws, unlike "NONE", which gives the default.
        Assert.Throws<FormatException>(() => TimerUtil.GetResetAt("DAILY_x5"));
    });

    /// <summary>
    /// A range that is over moves to the next day: at 23:00 the range from 09:00 to 18:00 is
    /// tomorrow's. Equal times mean a full day around now, so 0500 to 0500 began yesterday at 04:00
    /// and begins today at 06:00.
    /// </summary>
    [Theory]
    [InlineData("10:00", "2200", "0200", "15 22:00", "16 02:00")]
    [InlineData("23:00", "0900", "1800", "16 09:00", "16 18:00")]
    [InlineData("01:00", "2200", "0200", "15 22:00", "15 02:00")]
    [InlineData("04:00", "0500", "0500", "14 05:00", "15 05:00")]
    [InlineData("06:00", "0500", "0500", "15 05:00", "16 05:00")]
    public void Daily_ranges(string now, string fromHHMM, string toHHMM, string from, string to) => InEachZone(() =>
    {
        SetServerZoneTime(Today + TimeSpan.Parse(now));
        TimerUtil.GetDateRange(TimerUtil.getServerDateTime(), fromHHMM, toHHMM, out var start, out var end);
        Assert.Equal((from, to), (InServerZone(start), InServerZone(end)));
    });

    [Fact]
    public void The_time_of_day_in_a_condition() => InEachZone(() =>
    {
        // DAILY_2130 carries a time of day, 21:30, and not only an hour. The date stays today's,
        // Wednesday the 15th, although WEEKLY_2,3 names Monday and Tuesday. A condition without
        // such a time gives the default.
        var rows = new Dictionary<string, string> { ["BID"] = "WEEKLY_2,3&&DAILY_2130", ["DAYS"] = "WEEKLY_2,3" };
        TimerUtil.TimeConditionRow = key => rows.TryGetValue(key, out var cond)
            ? new rk.TimeCondition { TIME_CONDITION = cond } : null;
        SetServerZoneTime(Today.AddHours(1));
        Assert.Equal("15 21:30", InServerZone(TimerUtil.GetHHmmTimeByKey("BID", out var time)));
        Assert.Equal("15 21:30", InServerZone(time));
        Assert.Equal(default, TimerUtil.GetHHmmTimeByKey("DAYS", out _));
        Assert.Equal(default, TimerUtil.GetHHmmTimeByKey("UNKNOWN", out _));
        // A key without a row counts as fulfilled.
        Assert.True(TimerUtil.CheckKey("UNKNOWN"));
        Assert.False(TimerUtil.CheckKey("BID"));
    });

    [Fact]
    public void The_clock_follows_the_server_and_real_time() => InEachZone(() =>
    {
        const long login = 1_715_750_000;
        Frame.Step(5);
        TimerUtil.setServerTime(login);
        // The text overload sets a separate time and leaves the clock from the line above alone.
        // Only resets given as text are measured against it: after 90 seconds it stands at
        // 10:01:30, so 10:01:00 is 30 seconds ago.
        TimerUtil.setServerTime("2024-05-15 10:00:00");
        // Server time must go on while game time stands still.
        Clock.Scale = 0;
        Frame.Step(90);
        var now = DateTimeOffset.FromUnixTimeSeconds(login + 90);
        Assert.Equal(now.LocalDateTime, TimerUtil.getServerDateTime());
        Assert.Equal(now.UtcDateTime.AddSeconds(serverZone), TimerUtil.getServerZoneTime());
        // This counts the time since the given moment and is positive for the past, while
        // getLeftToResetTime is positive for the future.
        Assert.Equal(TimeSpan.FromSeconds(90), TimerUtil.getLeftToServerTime(login));
        Assert.Equal(TimeSpan.FromSeconds(10), TimerUtil.getLeftToResetTime(login + 100));
        // The same moment is given as local and as UTC time. The kind of the DateTime must decide
        // how it is read.
        Assert.Equal(TimeSpan.FromSeconds(10), TimerUtil.getLeftToResetTime(now.LocalDateTime.AddSeconds(10)));
        Assert.Equal(TimeSpan.FromSeconds(10), TimerUtil.getLeftToResetTime(now.UtcDateTime.AddSeconds(10)));
        Assert.Equal(TimeSpan.FromSeconds(-30), TimerUtil.getLeftToResetTime("20240515100100"));
        Assert.Equal(now.LocalDateTime, TimerUtilForLua.UnixTimestampToDateTime(login + 90));
    });

    /// <summary>
    /// The login times are in UTC, and both are 01:30 in New York. In March the clock then jumps
    /// from 02:00 to 03:00, and in November 01:30 comes twice. The hour therefore has to be added
    /// in UTC. Subtracting wall times would give two hours in March and none in November.
    /// </summary>
    [Theory]
    [InlineData("2026-03-08 06:30", "03:30")]
    [InlineData("2026-11-01 05:30", "01:30")]
    public void Summer_time_begins_and_ends_while_the_game_runs(string login, string anHourLater)
    {
        SetDeviceZone("America/New_York");
        var at = VLUtil.ToUnixTime(DateTime.Parse(login, System.Globalization.CultureInfo.InvariantCulture));
        TimerUtil.setServerTime(at);
        Frame.Step(3600);
        Assert.Equal(anHourLater, TimerUtil.getServerDateTime().ToString("HH:mm"));
        Assert.Equal(TimeSpan.FromHours(1), TimerUtil.getLeftToServerTime(at));
        Assert.Equal(TimeSpan.FromHours(1), TimerUtil.getLeftToResetTime(TimerUtil.UnixTimestampToDateTime(at + 7200)));
    }

    [Fact]
    public void After_a_sleep_clock_and_countdowns_are_where_the_server_is()
    {
        const long Login = 1_715_750_000, Night = 8 * 3600;
        TimerUtil.setServerTime(Login);
        var ended = false;
        var countdown = new SceneObject("Countdown").AddComponent<TimerController>();
        countdown.AddOnTimerEnd(() => ended = true, isInstant: false);
        countdown.startTimer(Night + 100f);
        Frame.Step(50);
        // The server is eight hours further than the frames have counted. The countdown must take
        // over this jump too, or it would still have about eight hours left at the end.
        TimerUtil.CatchUp(Login + 50 + Night);
        Frame.Step(1);
        // This reply arrives late, so its time is 5 seconds old. It must not set the clock back.
        TimerUtil.CatchUp(Login + 45 + Night);
        Assert.Equal(TimeSpan.FromSeconds(1), TimerUtil.getLeftToServerTime(Login + 50 + Night));
        // 50 seconds, the night and 1 second have passed, so 49 seconds remain.
        Assert.False(ended);
        Frame.Step(50);
        Frame.Step(1);
        Assert.True(ended);
    }

    [Fact]
    public void Dates_in_replies_are_read_in_every_zone() => InEachZone(() =>
    {
        var sent = new DateTimeOffset(2024, 5, 6, 12, 4, 5, 678, TimeSpan.FromHours(9)).LocalDateTime;
        var mail = VLJson.ToObject<rk.Message>(
            """{"SEND_AT":"2024-05-06T12:04:05.678+09:00","CLOSE_AT":"9999-12-31T23:59:59Z"}""");
        Assert.Equal((sent, sent), (mail.SEND_AT, VLJson.ToObject<DateTime>(VLJson.ToJson(sent))));
        // Nine hours east of UTC this moment lies beyond the range of DateTime. It must still be
        // read, and only its date is compared because the time of day depends on the zone.
        Assert.Equal(DateTime.MaxValue.Date, mail.CLOSE_AT.Date);
        Assert.Throws<FormatException>(() => VLJson.ToObject<DateTime>("\"soon\""));
    });

    [Fact]
    public void Unix_seconds_round_halves_to_the_even_neighbour()
    {
        Assert.Equal(1_715_750_001, VLUtil.ToUnixTime(VLUtil.FromUnixTime(1_715_750_001)));
        // 1.5 goes up and 2.5 goes down. Cutting would give 1 here, and rounding halves up would
        // give 3 in the next line.
        Assert.Equal(2, VLUtil.ToUnixTime(DateTime.UnixEpoch.AddSeconds(1.5)));
        Assert.Equal(2, VLUtil.ToUnixTime(DateTime.UnixEpoch.AddSeconds(2.5)));
        Assert.Equal(DateTimeKind.Utc, VLUtil.FromUnixTime(0).Kind);
    }

    /// <summary>
    /// Leaves the last pair of zones in place, and Dispose puts back the old ones. A body runs many
    /// times on one instance, so it must set up all the state it relies on by itself.
    /// </summary>
    void InEachZone(Action test)
    {
        foreach (var (device, server) in Zones)
        {
            SetDeviceZone(device);
            // An unknown time zone would be treated as UTC, and the test would check nothing.
            Assert.Equal(device == "UTC", TimeZoneInfo.Local.GetUtcOffset(Today) == TimeSpan.Zero);
            serverZone = server;
            SettingProvider.GlobalSetting = new rk.GlobalSettingStruct { SERVER_TIME_ZONE = server };
            Cultures.Each(test);
        }
    }

    static void SetDeviceZone(string? id)
    {
        Environment.SetEnvironmentVariable("TZ", id);
        // TimeZoneInfo keeps the local zone once it is read. Without this the new TZ would have no
        // effect.
        TimeZoneInfo.ClearCachedData();
    }

    /// <summary>
    /// Midnight of May 15 at an offset of 32400 is 15:00 UTC on May 14, so the offset is
    /// subtracted. A fraction of a second is cut.
    /// </summary>
    void SetServerZoneTime(DateTime time)
        => TimerUtil.setServerTime((long)(time - DateTime.UnixEpoch).TotalSeconds - serverZone);

    DateTime ServerZone(DateTime local) => local.ToUniversalTime().AddSeconds(serverZone);
    string InServerZone(DateTime local) => ServerZone(local).ToString("dd HH:mm");

    static DateTime Day(string dayAndTime) => new DateTime(2024, 5, int.Parse(dayAndTime[..2])) + TimeSpan.Parse(dayAndTime[3..]);

    /// <summary>
    /// Any word other than "now" and "next" selects the previous period.
    /// </summary>
    static (DateTime Start, DateTime End) Period(string which, string key)
    {
        DateTime start, end;
        if (which == "now") TimerUtil.GetPeriodByKey(key, out start, out end);
        else if (which == "next") TimerUtil.GetNextPeriodByKey(key, out start, out end);
        else TimerUtil.GetPrevPeriodByKey(key, out start, out end);
        return (start, end);
    }
}
