namespace Larkfield.LocalWorld;

/// <summary>The world's only clock: real time plus a saved offset, which `Transaction.MoveClock` changes.</summary>
public sealed class WorldClock(TimeProvider realTime)
{
    long offsetMs;

    /// <summary>Inside a transaction use its `Now`, which stands still.</summary>
    public DateTimeOffset Now => realTime.GetUtcNow().AddMilliseconds(OffsetMs);

    internal long OffsetMs
    {
        get => Volatile.Read(ref offsetMs);
        set => Volatile.Write(ref offsetMs, value);
    }
}

/// <summary>Real time for `WorldOptions.Time` that stands still until it is moved.</summary>
public sealed class SteppedTime(DateTimeOffset start) : TimeProvider
{
    long ticks = start.UtcTicks;

    public void Advance(TimeSpan span) => Interlocked.Add(ref ticks, span.Ticks);

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref ticks), TimeSpan.Zero);
}
