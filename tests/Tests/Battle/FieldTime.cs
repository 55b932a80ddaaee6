namespace Larkfield.Tests.Battle;

/// <summary>A server clock for tests. It starts on a Wednesday at noon and advances only when `Advance` is called.
/// Dolls still act in real time.</summary>
public sealed class FieldTime : TimeProvider
{
    long ticks = Startup.NoonTime.Noon.Ticks;

    public void Advance()
        => Interlocked.Add(ref ticks, TimeSpan.TicksPerMillisecond * Larkfield.LocalWorld.Battle.Field.StepTime);

    /// <summary>Advances the clock without running the server, as when the computer was in standby.</summary>
    public void Sleep(TimeSpan time) => Interlocked.Add(ref ticks, time.Ticks);

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref ticks), TimeSpan.Zero);
    public override long TimestampFrequency => TimeSpan.TicksPerSecond;
    public override long GetTimestamp() => Volatile.Read(ref ticks);
}
