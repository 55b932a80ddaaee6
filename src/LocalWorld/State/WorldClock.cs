namespace Larkfield.LocalWorld;

/// <summary>The world's only clock: real time plus a saved offset, which `Transaction.MoveClock` changes.</summary>
public sealed class WorldClock(TimeProvider realTime)
{
    long offsetMs;

    /// <summary>The present time. Inside a transaction use `Transaction.Time`, which doesn't change while it
    /// runs.</summary>
    public DateTimeOffset Now => realTime.GetUtcNow().AddMilliseconds(OffsetMs);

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
