using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The opening hours of the week's dungeon. It has a row of CHALLENGE for each weekday: DP_ORDER is 1 for
/// Sunday. Days begin at 05:00.</summary>
static class WeekHours
{
    const int Day = EntryCounts.Day;

    // The number of the first Sunday. Day 0 of Unix time was a Thursday.
    const int FirstSunday = 3;

    // Returns when the row's weekday begins and ends, in Unix seconds: the first one that isn't before the day `days`
    // after today.
    static (long Opens, long Closes) Window(Transaction tx, Challenge row, int days)
    {
        var morning = EntryCounts.MorningHour * EntryCounts.Hour - tx.Tables.Number("SERVER_TIME_ZONE");
        var today = (tx.Now - morning) / Day + days;
        var weekday = (today - FirstSunday + 7) % 7;   // 0 is Sunday
        var wait = (row.DP_ORDER - 1 - weekday + 7) % 7;
        var opens = (today + wait) * Day + morning;
        return (opens, opens + Day - 1);
    }

    /// <summary>Whether the row's day is the one that is `days` after today.</summary>
    public static bool IsOpen(Transaction tx, Challenge row, int days)
    {
        var (opens, closes) = Window(tx, row, days);
        var time = tx.Now + days * (long)Day;
        return opens <= time && time <= closes;
    }

    [Handler]
    static dungeon.get_time_dungeon_list_res List(Call call, [Between(-1, 0)] int dayDifference) => new()
    {
        _0 = true,
        _1 =
        [
            .. call.Tables.Where((Challenge row) => row.CHALLENGE_TYPE, "WEEK_DUNGEON").Select(row => WithHours(call, row, dayDifference))
        ],
    };

    static Challenge WithHours(Call call, Challenge row, int days)
    {
        var copy = new Challenge();
        foreach (var field in RkTypes.MapFields(typeof(Challenge)))
            field.SetValue(copy, field.GetValue(row));
        (copy.OPEN_AT, copy.CLOSE_AT) = Window(call, row, days);
        return copy;
    }
}
