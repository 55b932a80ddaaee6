namespace Larkfield.Tests.Battle;

/// <summary>A world's clock that begins at a Wednesday's noon and goes with its fields, as far as a test calls `Advance`. Dolls think
/// in real time.</summary>
public sealed class FieldTime : TimeProvider
{
    long ticks = Startup.NoonTime.Noon.Ticks;

    public void Advance()
        => Interlocked.Add(ref ticks, TimeSpan.TicksPerMillisecond * Larkfield.LocalWorld.Battle.Field.StepTime);

    /// <summary>As while the computer sleeps: the time goes on, and nobody does anything.</summary>
    public void Sleep(TimeSpan time) => Interlocked.Add(ref ticks, time.Ticks);

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref ticks), TimeSpan.Zero);
}
