namespace Larkfield.LocalWorld.Battle;

/// A player's right to enter one field. It holds until the next one.
public sealed record Ticket(uint ServerId, int StageIdx, HeroSheet Sheet)
{
    /// Without one the hero stays where it was in this stage, or else comes to the start of its camp.
    public Spot? Spot { get; init; }

    /// A player beside whom the hero arrives, if that one is in the field.
    public long Beside { get; init; }

    public uint Camp { get; init; } = 1;

    /// Unix seconds.
    public long PenaltyUntil { get; init; }
}
