namespace Larkfield.LocalWorld;

/// <summary>The game's calendar. Each day begins at 05:00 in the server's time zone.</summary>
static class Morning
{
    const int Hour = 3600, Day = 24 * Hour;

    static long Shift(Transaction tx) => tx.Tables.Number("SERVER_TIME_ZONE") - 5 * Hour;

    /// <summary>Returns the number of the current day, counted from 1970. A day begins at 05:00.</summary>
    public static long DayOf(Transaction tx) => DayOf(tx, tx.Now);

    public static long DayOf(Transaction tx, long unixSeconds) => (unixSeconds + Shift(tx)) / Day;

    /// <summary>Returns when the current day began, in Unix seconds. A day begins at 05:00.</summary>
    public static long BeginOfDay(Transaction tx) => DayOf(tx) * Day - Shift(tx);

    /// <summary>Returns the end of the current period in Unix seconds. `resetType` begins with "DAILY_", "WEEKLY_"
    /// (ends on Monday) or "MONTHLY_" (ends on the first).</summary>
    public static long EndOf(string resetType, Transaction tx)
    {
        var today = DayOf(tx);
        var date = DateTime.UnixEpoch.AddDays(today);
        var days = resetType.Split('_')[0] switch
        {
            "DAILY" => 1,
            "WEEKLY" => 7 - ((int)date.DayOfWeek + 6) % 7,
            "MONTHLY" => DateTime.DaysInMonth(date.Year, date.Month) - date.Day + 1,
            _ => throw new InvalidOperationException($"There is no RESET_TYPE {resetType}."),
        };
        return (today + days) * Day - Shift(tx);
    }
}
