using System.Globalization;

namespace Larkfield;

/// <summary>Calculates when limits, such as the number of dungeon visits per day, are reset.</summary>
public static partial class TimerUtil
{
    /// <summary>Finds the row of the table TRY_CNT that limits how often a player may do something, such as enter a
    /// dungeon. Tests replace this function to supply their own rows.</summary>
    internal static Func<int, rk.TryCnt?> TryCountRow = idx => MainDataProvider.getTryCountProvider()?.getInfo(idx);

    /// <summary>Returns when a limit, such as the number of dungeon visits per day, is next reset. For example, the
    /// `reset_type` "DAILY_5" means every day at 5:00. Returns `default` for an unknown type.</summary>
    public static DateTime GetResetAt(string reset_type)
    {
        if (!reset_type.Any(char.IsDigit))
        {
            Log.Error("Reset Type Not Match For Regular Expression");
            return default;
        }
        var n = reset_type.Split('_') is [_, var number, ..] ? double.Parse(number, CultureInfo.InvariantCulture) : -1;
        var now = getServerZoneTime();
        if (reset_type.Contains("HOUR_")) return CalculateTime(Clock.Now.LocalDateTime, "MIN", n, "HOUR");
        if (reset_type.Contains("HOURLY_")) return HourlyReset(now, n);
        if (reset_type.Contains("DAILY_")) return Coming(now, now.AddDays(1), "DAY", n, "HOUR");
        if (reset_type.Contains("WEEKLY_")) return Coming(now, now.AddDays(7), "DAY", n - ((int)now.DayOfWeek + 1), "DAY");
        if (reset_type.Contains("MONTHLY_")) return Coming(now, now.AddMonths(1), "MONTH", n - 1, "DAY");
        return reset_type.Contains("NONE") ? now : default;
    }

    /// <summary>Rounds `src` down to a whole month, day, hour or minute (`formatType_src`), then adds `figure` units of
    /// `formatType_figure`.</summary>
    public static DateTime CalculateTime(DateTime src, string formatType_src, double figure, string formatType_figure)
    {
        var cut = formatType_src switch
        {
            "MONTH" => new DateTime(src.Year, src.Month, 1),
            "DAY" => new DateTime(src.Year, src.Month, src.Day),
            "HOUR" => new DateTime(src.Year, src.Month, src.Day, src.Hour, 0, 0),
            "MIN" => new DateTime(src.Year, src.Month, src.Day, src.Hour, src.Minute, src.Second),
            _ => default,
        };
        var unit = formatType_figure switch
        {
            "DAY" => TimeSpan.MillisecondsPerDay,
            "HOUR" => TimeSpan.MillisecondsPerHour,
            "MIN" => TimeSpan.MillisecondsPerMinute,
            _ => 0,
        };
        return cut + Milliseconds(figure * unit);
    }

    /// <summary>Whether the player gets new attempts at something, such as a dungeon, within `delay` minutes.
    /// `try_cnt_idx` is the number of the row in the table TRY_CNT that limits these attempts.</summary>
    public static bool CheckResetDelay(int try_cnt_idx, int delay)
    {
        var type = TryCountRow(try_cnt_idx)?.RESET_TYPE;
        if (string.IsNullOrEmpty(type)) return false;
        var reset = GetResetAt(type);
        if (reset == default) return false;
        var now = type.Contains("HOUR_") ? Clock.Now.LocalDateTime : getServerZoneTime();
        return now > reset.AddMinutes(-delay);
    }

    static DateTime HourlyReset(DateTime now, double hours)
    {
        var figure = now.Hour + hours >= 24 ? 24 : now.AddHours(hours).Hour;
        Log.Error("hourlyFigure : " + figure);
        return CalculateTime(now, "DAY", figure, "HOUR");
    }

    static DateTime Coming(DateTime now, DateTime later, string unit, double figure, string figureUnit)
    {
        var reset = CalculateTime(now, unit, figure, figureUnit);
        return reset > now ? reset : CalculateTime(later, unit, figure, figureUnit);
    }
}
