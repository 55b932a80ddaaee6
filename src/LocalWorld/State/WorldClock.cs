namespace Larkfield.LocalWorld;

/// <summary>The world's only clock: real time plus a saved offset, which `Transaction.MoveClock` changes.</summary>
public sealed class WorldClock(TimeProvider realTime)
{
    long offsetMs, skippedMs;

    /// <summary>The current time. Inside a transaction use `Transaction.Time`, which stays the same until the
    /// transaction ends.</summary>
    public DateTimeOffset Now => realTime.GetUtcNow().AddMilliseconds(OffsetMs + Volatile.Read(ref skippedMs));

    /// <summary>Moves the clock forward by whole days if it is behind `lastSeen`, the latest time at which the world
    /// has run (in Unix seconds). Otherwise, daily limits could stay used up for days. Returns by how many days. They may not
    /// become fewer from one start to the next (`before`), or each new day would be the last one again.</summary>
    internal int CatchUpWith(long lastSeen, int before)
    {
        var days = (int)Math.Round((DateTimeOffset.FromUnixTimeSeconds(lastSeen) - Now).TotalDays);
        days = days > 0 ? Math.Max(days, before) : 0;
        Volatile.Write(ref skippedMs, (long)TimeSpan.FromDays(days).TotalMilliseconds);
        return days;
    }

    internal long OffsetMs
    {
        get => Volatile.Read(ref offsetMs);
        set => Volatile.Write(ref offsetMs, value);
    }
}

/// <summary>A clock for `WorldOptions.Time` that only changes when a test moves it.</summary>
public sealed class SteppedTime(DateTimeOffset start) : TimeProvider
{
    long ticks = start.UtcTicks;

    public void Advance(TimeSpan span) => Interlocked.Add(ref ticks, span.Ticks);

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref ticks), TimeSpan.Zero);
}
