using rk;

namespace Larkfield.LocalWorld;

/// <summary>Tells whether a row of TIME_CONDITION holds now, by the world's clock.</summary>
public static class TimeWindows
{
    public static bool IsOpenNow(this Transaction tx, string timeKey)
    {
        var now = DateTimeOffset.FromUnixTimeSeconds(tx.Now).UtcDateTime.AddSeconds(tx.Tables.Number("SERVER_TIME_ZONE"));
        return TimerUtil.CheckCond(tx.Tables.Find<TimeCondition>(timeKey)?.TIME_CONDITION, (int)now.DayOfWeek + 1,
            $"{now.Hour:00}", $"{now.Minute / 10}0", null);
    }
}
