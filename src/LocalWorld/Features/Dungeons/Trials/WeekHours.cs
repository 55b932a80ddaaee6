using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The opening hours of the weekday dungeon. It has one CHALLENGE row per weekday, with DP_ORDER 1 for Sunday.
/// Days begin at 05:00.</summary>
static class WeekHours
{
    const int Day = EntryCounts.Day;

    // The first Sunday of 1970, in days after 1 January.
    const int FirstSunday = 3;

    // Returns when the weekday dungeon of this row opens and closes, in Unix seconds. `days` is the first day to
    // consider: 0 is today, and -1 yesterday.
    static (long Opens, long Closes) Window(Transaction tx, Challenge row, int days)
    {
        var morning = EntryCounts.MorningHour * EntryCounts.Hour - tx.Tables.Number("SERVER_TIME_ZONE");
        var today = (tx.Now - morning) / Day + days;
        var weekday = (today - FirstSunday + 7) % 7;   // 0 is Sunday
        var wait = (row.DP_ORDER - 1 - weekday + 7) % 7;
        var opens = (today + wait) * Day + morning;
        return (opens, opens + Day - 1);
    }

    /// <summary>Whether the row's weekday is that of the day `days` after today.</summary>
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
