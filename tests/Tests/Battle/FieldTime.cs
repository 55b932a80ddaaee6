namespace Larkfield.Tests.Battle;

/// For a world whose clock goes with its fields. Its dolls think in real time, as they do in a real world.
public sealed class FieldTime : TimeProvider
{
    long ticks = DateTimeOffset.UtcNow.Date.AddHours(12).Ticks;

    public void Advance()
        => Interlocked.Add(ref ticks, TimeSpan.TicksPerMillisecond * Larkfield.LocalWorld.Battle.Field.StepTime);

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref ticks), TimeSpan.Zero);
}
