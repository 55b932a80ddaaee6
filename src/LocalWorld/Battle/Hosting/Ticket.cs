namespace Larkfield.LocalWorld.Battle;

/// <summary>Allows a player to enter one field. Valid until the player gets another ticket.</summary>
public sealed record Ticket(uint ServerId, int StageIdx, HeroSheet Sheet)
{
    /// <summary>The position where the hero arrives. If null, a hero who is already in this stage stays where it is,
    /// and any other arrives at the starting point of its camp.</summary>
    public Spot? Spot { get; init; }

    /// <summary>The `UserSeq` of another player. If that player is in the field, the hero arrives next to him. 0 for
    /// none.</summary>
    public long Beside { get; init; }

    public uint Camp { get; init; } = 1;

    /// <summary>The Unix time in seconds at which the penalty for a free revival ends.</summary>
    public long PenaltyUntil { get; init; }
}
