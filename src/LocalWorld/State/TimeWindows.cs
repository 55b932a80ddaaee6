using rk;

namespace Larkfield.LocalWorld;

/// <summary>A time span in which a row of TIME_CONDITION is fulfilled, in Unix seconds. `End` is exclusive.</summary>
public readonly record struct Window(long Start, long End)
{
    public bool Holds(long time) => time >= Start && time < End;
}

/// <summary>Determines when a row of TIME_CONDITION is fulfilled, by the world's clock.</summary>
public static class TimeWindows
{
    // Time is searched in steps of this many seconds, because the conditions in TIME_CONDITION change only at full ten
    // minutes.
    const int Slot = 600;
    const int MostSlots = 7 * 24 * 3600 / Slot;

    /// <summary>Returns the latest period in which the TIME_CONDITION `key` is or was fulfilled. Null if there was none
    /// in the last week.</summary>
    public static Window? LastWindow(this Transaction tx, string key)
    {
        var slot = SlotOf(tx, tx.Now);
        for (var i = 0; !Holds(tx, key, slot); i++, slot -= Slot)
            if (i == MostSlots)
                return null;
        var (start, end) = (slot, slot + Slot);
        for (var i = 0; i < MostSlots && Holds(tx, key, start - Slot); i++)
            start -= Slot;
        for (var i = 0; i < MostSlots && Holds(tx, key, end); i++)
            end += Slot;
        return new(start, end);
    }

    public static bool IsOpen(this Transaction tx, string key) => Holds(tx, key, SlotOf(tx, tx.Now));

    /// <summary>Whether the time condition `key` is fulfilled now, or will be in `seconds` seconds.</summary>
    public static bool IsOpenWithin(this Transaction tx, string key, int seconds)
        => tx.IsOpen(key) || Holds(tx, key, SlotOf(tx, tx.Now + seconds));

    static long SlotOf(Transaction tx, long time) => time - (time + Zone(tx)) % Slot;

    static int Zone(Transaction tx) => tx.Tables.Number("SERVER_TIME_ZONE");

    static bool Holds(Transaction tx, string key, long time)
    {
        var there = DateTimeOffset.FromUnixTimeSeconds(time + Zone(tx));
        return tx.Tables.Find<TimeCondition>(key)?.TIME_CONDITION is { Length: > 0 } condition
            && TimerUtil.CheckCond(condition, (int)there.DayOfWeek + 1, $"{there.Hour:00}", $"{there.Minute:00}", null);
    }
}
