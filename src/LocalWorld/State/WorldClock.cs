namespace Larkfield.LocalWorld;

/// <summary>The world's only clock: real time plus a saved offset, which `Transaction.MoveClock` changes. It never falls
/// back by more than half a day.</summary>
public sealed class WorldClock(TimeProvider realTime)
{
    long offsetMs, skippedMs;

    /// <summary>The present time. Inside a transaction use `Transaction.Time`, which doesn't change while it
    /// runs.</summary>
    public DateTimeOffset Now => realTime.GetUtcNow().AddMilliseconds(OffsetMs + Volatile.Read(ref skippedMs));

    /// <summary>Skips the days that are missing to a time, in Unix seconds, at which the world has run before. The
    /// computer's clock was ahead then, and what was used up until the next morning would else be gone for as long. Whole
    /// days leave the time of the day as it is.</summary>
    internal void CatchUpWith(long lastSeen)
    {
        var days = Math.Round((DateTimeOffset.FromUnixTimeSeconds(lastSeen) - Now).TotalDays);
        Volatile.Write(ref skippedMs, (long)TimeSpan.FromDays(Math.Max(0, days)).TotalMilliseconds);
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
