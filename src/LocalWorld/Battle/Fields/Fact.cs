namespace Larkfield.LocalWorld.Battle;

/// What happened in a field that the rest of the world must know. A value, so that a fight allocates nothing.
public readonly record struct Fact(FactKind Kind, long UserSeq, int StageIdx)
{
    public int MobIdx { get; init; }
    public int DropIdx { get; init; }
    public uint Corpse { get; init; }

    /// The damage that the hero dealt, and that as a part of all, in per cent.
    public long Damage { get; init; }
    public int Share { get; init; }

    /// The hero's place among those who hurt the monster, from 1, and whether its blow was the last.
    public int Rank { get; init; }
    public bool IsLastBlow { get; init; }

    /// Its ranking names all who hurt it, the world's own heroes, too.
    public bool IsOfFieldBoss { get; init; }

    /// The greatest share gets the drops; of a boss, every share does.
    public bool MayLoot { get; init; }

    /// Where a hero wants to go. The name is a spot, or the key of a scene's NPC that has arrived.
    public int ToStage { get; init; }
    public string? Name { get; init; }

    /// The field of the next stage, which all who finished this one together share.
    public uint ToServer { get; init; }

    public StageResult? Result { get; init; }

    /// That of the hero's camp.
    public int Level { get; init; }

    /// Points of the hero's camp and of the other.
    public (int Own, int Rival) Points { get; init; }

    /// Nothing more will happen in the field.
    public bool IsLast { get; init; }
}

public enum FactKind { Killed, Gathered, Died, WantsZone, SceneNpcArrived, Ended, BeatHero, TeamGrew, TeamScored }

/// How a stage ended, and what one hero did in it.
public sealed record StageResult(bool IsWon, int Seconds, long DamageDealt, long DamageTaken, int Kills, int Deaths)
{
    public bool IsDraw { get; init; }

    /// What decided a match between players, in the client's words.
    public string Ending { get; init; } = "";

    /// As the client counts: 1 is won, -1 lost, 0 a draw.
    public int Number => IsWon ? 1 : IsDraw ? 0 : -1;

    /// All heroes who were there at the end. The field's owner fills it in.
    public IReadOnlyList<Fighter> Fighters { get; init; } = [];
}

/// What a hero did in a field.
public sealed record Fighter(long UserSeq, uint Camp, long DamageDealt, long DamageTaken, int Kills, int Deaths);
