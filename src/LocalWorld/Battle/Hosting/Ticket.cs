namespace Larkfield.LocalWorld.Battle;

/// <summary>A player's right to enter one field. It holds until the next one.</summary>
public sealed record Ticket(uint ServerId, int StageIdx, HeroSheet Sheet)
{
    /// <summary>Without one the hero stays where it was in this stage, or else comes to the start of its camp.</summary>
    public Spot? Spot { get; init; }

    /// <summary>A player beside whom the hero arrives, if that one is in the field.</summary>
    public long Beside { get; init; }

    public uint Camp { get; init; } = 1;

    /// <summary>Unix seconds.</summary>
    public long PenaltyUntil { get; init; }
}
