namespace Larkfield.LocalWorld.Battle;

/// <summary>A player's right to enter one field. It is valid until the player gets the next ticket.</summary>
public sealed record Ticket(uint ServerId, int StageIdx, HeroSheet Sheet)
{
    /// <summary>Where the hero arrives. If null, it stays where it was in this stage, or else arrives at its camp's
    /// start.</summary>
    public Spot? Spot { get; init; }

    /// <summary>The `UserSeq` of a player beside whom the hero arrives, if that player is in the field; 0 for
    /// none.</summary>
    public long Beside { get; init; }

    public uint Camp { get; init; } = 1;

    /// <summary>When the penalty of a free revival ends, in Unix seconds.</summary>
    public long PenaltyUntil { get; init; }
}
