using System.Globalization;

namespace Larkfield;

/// <summary>The game's clock: the server's last timestamp and the time since then, whatever the device's clock shows.
/// `getServerDateTime` uses the device's time zone, `getServerZoneTime` the server's, by which all conditions and
/// resets are judged. Main thread only.</summary>
public static partial class TimerUtil
{
    static long server_unix_now;
    static DateTime SERVER_DATETIME, SERVER_DATETIME2, MIN_VALUE;
    static double InitDelta;

    public static void setServerTime(long unix_now)
    {
        server_unix_now = unix_now;
        SERVER_DATETIME = VLUtil.FromUnixTime(unix_now);
        MIN_VALUE = DateTime.UnixEpoch;
        InitDelta = Clock.RealTime;
    }

    /// <summary>Corrects the clock after the computer has slept, because the elapsed time doesn't include sleep.
    /// Countdowns then continue as if they had run meanwhile.</summary>
    public static void CatchUp(long unix_now)
    {
        const double Delay = 2;
        var slept = (VLUtil.FromUnixTime(unix_now) - VLUtil.FromUnixTime(server_unix_now) - Elapsed()).TotalSeconds;
        if (slept <= Delay)
            // A difference of up to 2 seconds only comes from the delay of the server's reply, not from sleep.
            return;
        SecondsSlept += slept;
        setServerTime(unix_now);
    }

    /// <summary>The total time in seconds that the computer has slept since the program's start. Countdowns count it as
    /// elapsed.</summary>
    internal static double SecondsSlept { get; private set; }

    public static void setServerTime(string st) => SERVER_DATETIME2 = DateTime.Parse(st, CultureInfo.InvariantCulture);

    public static DateTime getMinValue() => MIN_VALUE;
    // Convert to local time last, because daylight saving time may have begun since the server sent its time.
    public static DateTime getServerDateTime() => (SERVER_DATETIME + Elapsed()).ToLocalTime();
    public static DateTime getServerDateTime2() => SERVER_DATETIME2 + Elapsed();
    public static DateTime getServerZoneTime() => VLUtil.ToServerZone(VLUtil.FromUnixTime(server_unix_now)) + Elapsed();

    public static DateTime UnixTimestampToDateTime(long unix_time) => VLUtil.FromUnixTime(unix_time).ToLocalTime();

    public static TimeSpan getLeftToServerTime(long unix_time) => -getLeftToResetTime(unix_time);
    public static TimeSpan getLeftToServerTime(DateTime dt) => -getLeftToResetTime(dt);

    public static TimeSpan getLeftToResetTime(long unix_time) => getLeftToResetTime(VLUtil.FromUnixTime(unix_time));
    public static TimeSpan getLeftToResetTime(DateTime dt) => dt.ToUniversalTime() - (SERVER_DATETIME + Elapsed());
    public static TimeSpan getLeftToResetTime(string reset_time)
        => DateTime.ParseExact(reset_time, "yyyyMMddHHmmss", CultureInfo.InvariantCulture) - getServerDateTime2();

    /// <summary>Returns the given time of day for today's date in the server's time zone, converted to local time.
    /// Returns `baseTime` if `HHMM` isn't a number.</summary>
    public static DateTime getTimeByDateHHMM(DateTime baseTime, string HHMM)
        => TryParse(HHMM, out var hhmm) ? VLUtil.ToLocalZone(AtHHMM(getServerZoneTime(), hhmm)) : baseTime;

    /// <summary>Returns the daily time window that is open at `baseTime`, or else the next one. Beware of windows that
    /// span midnight: while one is open, `from` is its next start.</summary>
    public static void GetDateRange(DateTime baseTime, string fromHHMM, string toHHMM, out DateTime from, out DateTime to)
    {
        from = getTimeByDateHHMM(baseTime, fromHHMM);
        to = getTimeByDateHHMM(baseTime, toHHMM);
        if (fromHHMM == toHHMM)
        {
            if (baseTime < from) from = from.AddDays(-1);
            else to = to.AddDays(1);
            return;
        }
        if (to >= baseTime) return;
        if (from < baseTime) from = from.AddDays(1);
        to = to.AddDays(1);
    }

    static TimeSpan Elapsed() => Milliseconds((Clock.RealTime - InitDelta) * 1000);

    static TimeSpan Milliseconds(double value)
        => TimeSpan.FromMilliseconds((long)Math.Round(value, MidpointRounding.AwayFromZero));

    static bool TryParse(string text, out int value)
        => int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out value);

    static DateTime AtHHMM(DateTime day, int hhmm)
        => new(day.Year, day.Month, day.Day, hhmm / 100, hhmm % 100, 0, DateTimeKind.Utc);
}

/// <summary>The functions of `TimerUtil` that scripts can call.</summary>
public class TimerUtilForLua
{
    public static DateTime UnixTimestampToDateTime(long unix_time) => TimerUtil.UnixTimestampToDateTime(unix_time);
}
