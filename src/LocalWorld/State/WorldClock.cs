namespace Larkfield.LocalWorld;

/// <summary>The world's only clock: real time plus a saved offset, which `Transaction.MoveClock` changes. If the
/// computer's clock is set back while the world runs, this one goes on. Otherwise, waits would last longer, and players
/// would get the same day's presents again.</summary>
public sealed class WorldClock(TimeProvider realTime)
{
    // Time services correct clocks by less than this. Players notice only more.
    static readonly TimeSpan smallCorrection = TimeSpan.FromMinutes(5);

    readonly Lock gate = new();
    readonly long startStamp = realTime.GetTimestamp();
    DateTimeOffset startedAt;
    long offsetMs, skippedMs;
    bool hasToldOfLead;

    /// <summary>The current time. Inside a transaction use `Transaction.Time`, which stays the same until the
    /// transaction ends.</summary>
    public DateTimeOffset Now => RealTime.AddMilliseconds(OffsetMs + Volatile.Read(ref skippedMs));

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

    // The computer's time, but it never runs backwards: the time since the start, added to the latest start that the
    // computer's clock has implied so far. Sleep, or a clock that is set forward, makes that start later.
    DateTimeOffset RealTime
    {
        get
        {
            lock (gate)
            {
                var now = realTime.GetUtcNow();
                var running = realTime.GetElapsedTime(startStamp);
                if (now - running > startedAt)
                    startedAt = now - running;
                else if (!hasToldOfLead && startedAt + running - now > smallCorrection)
                {
                    hasToldOfLead = true;
                    Log.Warning("The computer's clock was set back. The world keeps its own time until it is started again.");
                }
                return startedAt + running;
            }
        }
    }
}

/// <summary>A clock for `WorldOptions.Time` that only changes when a test moves it.</summary>
public sealed class SteppedTime(DateTimeOffset start) : TimeProvider
{
    long ticks = start.UtcTicks, passed;

    public void Advance(TimeSpan span)
    {
        Interlocked.Add(ref passed, span.Ticks);   // first, or the world could take the new date for a clock set forward
        Interlocked.Add(ref ticks, span.Ticks);
    }

    /// <summary>Sets the date and time, as a player can set the computer's clock. No time passes.</summary>
    public void Set(DateTimeOffset time) => Volatile.Write(ref ticks, time.UtcTicks);

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref ticks), TimeSpan.Zero);
    public override long TimestampFrequency => TimeSpan.TicksPerSecond;
    public override long GetTimestamp() => Volatile.Read(ref passed);
}
