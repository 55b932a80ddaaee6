using rk;

namespace Larkfield.LocalWorld;

/// <summary>Saves how often a player has entered each dungeon or done other things that are limited, such as buying
/// entries.</summary>
[Saved("entry_counts")]
sealed class EntryCounts : PlayerState
{
    internal sealed class Count
    {
        public int TryCntIdx { get; init; }

        /// <summary>The `UserSeq` of the player or, for a limit that each hero has separately, the `Seq` of the
        /// hero.</summary>
        public long Owner { get; init; }

        public int Used { get; set; }
        public int UsedBefore { get; set; }

        /// <summary>When `Used` starts again from 0, in Unix seconds.</summary>
        public long EndsAt { get; set; }
    }

    internal const int Hour = 3600, Day = 24 * Hour, MorningHour = 5;

    // The end of the period for counters that are never reset, in Unix seconds. It must lie in the future, because the
    // client treats counters whose period has ended as unused.
    const long Never = 4_102_444_800;

    /// <summary>How often limited actions, such as entering a dungeon, were done. Contains only actions that were done
    /// at least once.</summary>
    public List<Count> Counts { get; } = [];

    /// <summary>Returns how often the player or the main hero has done what `row` limits, such as enter a dungeon.
    /// Counts from 0 again when the limit is renewed, for example each day.</summary>
    public Count Of(TryCnt row)
    {
        var owner = row.APPLY_TYPE == "UNIT" ? Player.MainHero?.Seq ?? 0 : Key;
        var count = Counts.Find(count => count.TryCntIdx == row.TRY_CNT_IDX && count.Owner == owner)
            ?? new() { TryCntIdx = row.TRY_CNT_IDX, Owner = owner };
        Renew(count, row);
        return count;
    }

    /// <summary>Sets the counter to 0 if its period, for example a day, has ended.</summary>
    public void Renew(Count count, TryCnt row)
    {
        var end = EndOfPeriod(row, Tx.Now);
        // The period hasn't ended yet, so there is nothing to reset. If its end is later than possible, the clock was
        // wrong when it was saved, so reset the count anyway.
        if (count.EndsAt > Tx.Now && count.EndsAt <= end)
            return;
        // `UsedBefore` is the count of the period directly before the new one. If the old count is from an even earlier
        // period, it is 0.
        count.UsedBefore = EndOfPeriod(row, count.EndsAt) == end ? count.Used : 0;
        (count.Used, count.EndsAt) = (0, end);
    }

    public void SetUsed(Count count, TryCnt row, int used)
    {
        if (!Counts.Contains(count))
            Counts.Add(count);
        if (count.Used == 0)
            // A period of type "HOURLY_n" begins with the first use, so calculate its end now.
            count.EndsAt = EndOfPeriod(row, Tx.Now);
        count.Used = used;
    }

    // Returns the end of the period that contains `time`. Days begin at 05:00 server time, or at hour n for "DAILY_n".
    // For "WEEKLY_1", weeks begin on Sunday.
    long EndOfPeriod(TryCnt row, long time)
    {
        var parts = (row.RESET_TYPE ?? "").Split('_');
        if (parts.Length < 2 || !int.TryParse(parts[1], out var n))
            return Never;
        if (parts[0] == "HOURLY")
            return time + n * Hour;
        var morning = (parts[0] == "DAILY" ? n : MorningHour) * Hour - Tx.Tables.Number("SERVER_TIME_ZONE");
        var day = (time - morning) / Day;
        var date = DateTime.UnixEpoch.AddDays(day);
        var begin = date.AddDays(n - date.Day);
        var days = parts[0] switch
        {
            "DAILY" => 1,
            "DAYS" => n,
            "WEEKLY" => (n - 1 - (int)date.DayOfWeek + 6) % 7 + 1,
            "MONTHLY" => ((begin > date ? begin : begin.AddMonths(1)) - date).Days,
            _ => throw new InvalidOperationException($"TRY_CNT {row.TRY_CNT_IDX}: no such RESET_TYPE."),
        };
        return (day + days) * Day + morning;
    }
}
