namespace Larkfield;

/// <summary>Evaluates conditions that say when something is open, such as "WEEKLY_2,4&amp;&amp;DAILY_20,21||WEEKLY_7".
/// WEEKLY lists days (Sunday is 1), DAILY hours ("00" to "23") and HOURLY ten-minute slots ("00" to "50"). A "!" before
/// the type negates it.</summary>
public static partial class TimerUtil
{
    const int MaxSteps = 10080;

    /// <summary>Returns the row of the table TIME_CONDITION with this key. Tests replace the function to supply their
    /// own rows.</summary>
    internal static Func<string, rk.TimeCondition?> TimeConditionRow = key =>
        MainDataProvider.getTimeConditionProvider()?.getInfo(key);

    static readonly string[] TwoDigits = Enumerable.Range(0, 60).Select(i => i.ToString("00")).ToArray();
    static readonly List<string> MinuteTypes = ["HOURLY", "!HOURLY"];

    public static bool CheckKey(string key) => CheckCond(ConditionOf(key));
    public static bool CheckCond(string? cond) => Holds(cond, getServerZoneTime(), null);

    /// <summary>Whether a condition such as "DAILY_20" holds at this weekday, hour and minute. Parts whose type, such
    /// as "DAILY", is in `skip` are ignored.</summary>
    public static bool CheckCond(string? cond, int week, string hour, string minute, List<string>? skip)
    {
        if (string.IsNullOrEmpty(cond)) return true;
        var groups = cond.AsSpan();
        foreach (var group in groups.Split("||"))
            if (GroupHolds(groups[group], week, hour, minute, skip)) return true;
        return false;
    }

    static bool GroupHolds(ReadOnlySpan<char> group, int week, string hour, string minute, List<string>? skip)
    {
        var holds = false;
        foreach (var range in group.Split("&&"))
        {
            var atom = group[range];
            var cut = atom.IndexOf('_');
            if (cut < 0 || cut != atom.LastIndexOf('_')) continue;
            var type = atom[..cut];
            if (Contains(skip, type)) continue;
            var value = type switch
            {
                "WEEKLY" or "!WEEKLY" => week.ToString(),
                "DAILY" or "!DAILY" => hour,
                "HOURLY" or "!HOURLY" => minute,
                _ => null,
            };
            var fails = value == null ? !holds : Lists(atom[(cut + 1)..], value) == (type[0] == '!');
            if (fails) return false;
            holds = true;
        }
        return holds;
    }

    static bool Lists(ReadOnlySpan<char> list, string value)
    {
        foreach (var item in list.Split(','))
            if (list[item].SequenceEqual(value)) return true;
        return false;
    }

    static bool Contains(List<string>? types, ReadOnlySpan<char> type)
    {
        if (types == null) return false;
        foreach (var item in types)
            if (type.SequenceEqual(item)) return true;
        return false;
    }

    static bool Holds(string? cond, DateTime time, List<string>? skip)
        => CheckCond(cond, (int)time.DayOfWeek + 1, TwoDigits[time.Hour], TwoDigits[Slot(time.Minute)], skip);

    static int Slot(int minute) => minute - minute % 10;

    public static void GetPeriodByKey(string key, out DateTime start, out DateTime end)
        => GetPeriod(ConditionOf(key), out start, out end);
    public static void GetNextPeriodByKey(string key, out DateTime start, out DateTime end)
        => GetNextPeriod(ConditionOf(key), out start, out end);
    public static void GetPrevPeriodByKey(string key, out DateTime start, out DateTime end)
        => GetPrevPeriod(ConditionOf(key), out start, out end);

    /// <summary>Returns the period in which the condition holds now, or else the next such period, in local time.
    /// Without a condition, both times are `default`.</summary>
    public static void GetPeriod(string? cond, out DateTime start, out DateTime end)
    {
        start = end = default;
        if (string.IsNullOrEmpty(cond)) return;
        var now = getServerZoneTime();
        GetPeriod(cond, (int)now.DayOfWeek + 1, now.Hour, Slot(now.Minute), out start, out end);
    }

    /// <summary>Returns the next period in which the condition holds. Skips a period that has already begun.</summary>
    public static void GetNextPeriod(string? cond, out DateTime start, out DateTime end)
    {
        start = end = default;
        if (string.IsNullOrEmpty(cond)) return;
        var now = getServerZoneTime();
        GetNextPeriod(cond, 0, now.Hour, Slot(now.Minute), Holds(cond, now, null), out start, out end);
    }

    /// <summary>Returns the last period in which a time condition was true. This can be the current period if it began
    /// today. `end` is then about the current time, not the period's real end.</summary>
    public static void GetPrevPeriod(string? cond, out DateTime start, out DateTime end)
    {
        start = end = default;
        if (string.IsNullOrEmpty(cond)) return;
        var now = getServerZoneTime();
        GetPrevPeriod(cond, 0, now.Hour, Slot(now.Minute), Holds(cond, now, null), out start, out end);
    }

    public static void GetPeriod(string cond, int week, int hour, int minute, out DateTime start, out DateTime end)
    {
        var now = getServerZoneTime();
        if (!Holds(cond, now, null))
        {
            GetNextPeriod(cond, week, hour, minute, false, out start, out end);
            return;
        }
        start = VLUtil.ToLocalZone(getTurnPoint(now, cond, true, now.Hour, now.Minute, -1));
        end = VLUtil.ToLocalZone(getTurnPoint(now, cond, true, now.Hour, now.Minute, +1));
    }

    public static void GetNextPeriod(string cond, int week, int hour, int minute, bool cur, out DateTime start, out DateTime end)
    {
        var from = getServerZoneTime();
        if (cur) from = getTurnPoint(from, cond, true, hour, minute, +1);
        var opens = getTurnPoint(from, cond, false, from.Hour, from.Minute, +1);
        start = VLUtil.ToLocalZone(opens);
        end = VLUtil.ToLocalZone(getTurnPoint(opens, cond, true, opens.Hour, opens.Minute, +1));
    }

    public static void GetPrevPeriod(string cond, int week, int hour, int minute, bool cur, out DateTime start, out DateTime end)
    {
        var from = getServerZoneTime();
        if (cur) from = getTurnPoint(from, cond, true, hour, minute, -1).AddHours(-1);
        var closed = getTurnPoint(from, cond, false, hour, minute, -1);
        // `closed` is just after the period. The search for the period's start must begin inside it, so go back by one
        // step of the search.
        var last = closed - SlotLength(cond);
        start = VLUtil.ToLocalZone(getTurnPoint(last, cond, true, last.Hour, last.Minute, -1));
        end = VLUtil.ToLocalZone(closed);
    }

    /// <summary>Searches for the time at which a time condition becomes true or false: forwards if `direction` is 1,
    /// backwards if it is -1. The search starts on the date of `baseTime` at the given hour and minute. `cur` is
    /// whether the condition is true then.</summary>
    public static DateTime getTurnPoint(DateTime baseTime, string cond, bool cur, int hour, int minute, int direction)
    {
        var slot = SlotLength(cond);
        var byHour = slot.Hours == 1;
        var start = new DateTime(baseTime.Year, baseTime.Month, baseTime.Day, hour, byHour ? 0 : Slot(minute), 0,
            DateTimeKind.Utc);
        var scan = new TurnScan(cond, cur, start);
        if (!byHour && !SkipHours(ref scan, start, direction)) return scan.Time;
        if (!scan.Run(slot * direction, null)) return scan.Time;
        return direction < 0 ? scan.Time + slot : scan.Time;
    }

    static TimeSpan SlotLength(string cond) => cond.Contains("HOURLY") ? TimeSpan.FromMinutes(10) : TimeSpan.FromHours(1);

    // While the condition is false, skips the hours in which no minute can make it true, so that the search for its
    // start needs fewer steps. Returns false if the search must give up.
    static bool SkipHours(ref TurnScan scan, DateTime start, int direction)
    {
        var hour = TimeSpan.FromHours(direction);
        // The condition holds now, and may end at any minute. So don't skip whole hours.
        if (scan.Cur)
        {
            if (!Holds(scan.Cond, start, MinuteTypes)) scan.Time -= hour;
            return true;
        }
        if (!scan.Run(hour, MinuteTypes)) return false;
        if (scan.Time != start) scan.Time -= hour;
        return true;
    }

    struct TurnScan(string cond, bool cur, DateTime time)
    {
        public readonly string Cond = cond;
        public readonly bool Cur = cur;
        public DateTime Time = time;
        int steps;

        // Moves `Time` on in steps until the condition `Cond` changes between true and false. Returns false if it still
        // hasn't after `MaxSteps`.
        public bool Run(TimeSpan step, List<string>? skip)
        {
            while (Holds(Cond, Time, skip) == Cur)
            {
                Time += step;
                if (++steps > MaxSteps) return false;
            }
            return true;
        }
    }

    /// <summary>Reads the time of day (HHmm, server time) from the time condition `key`, and converts it to local time
    /// for today. `hhmmTime` gets the same value as the result.</summary>
    public static DateTime GetHHmmTimeByKey(string key, out DateTime hhmmTime)
    {
        hhmmTime = default;
        var cond = ConditionOf(key);
        if (string.IsNullOrEmpty(cond))
        {
            Log.Error("No TimeCondition By : " + key);
            return hhmmTime;
        }
        foreach (var atom in cond.Split(["||", "&&"], StringSplitOptions.RemoveEmptyEntries))
            if (atom.Split('_') is [_, var value] && TryParse(value, out var hhmm))
                hhmmTime = VLUtil.ToLocalZone(AtHHMM(getServerZoneTime(), hhmm));
        return hhmmTime;
    }

    static string? ConditionOf(string key) => TimeConditionRow(key)?.TIME_CONDITION;
}
