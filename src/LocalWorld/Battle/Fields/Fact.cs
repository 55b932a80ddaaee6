namespace Larkfield.LocalWorld.Battle;

/// <summary>What happened in a field that the rest of the world must know. A value, so that a fight allocates nothing.</summary>
public readonly record struct Fact(FactKind Kind, long UserSeq, int StageIdx)
{
    /// <summary>The hero and the camp that it was about: its player may have changed both since.</summary>
    public long HeroSeq { get; init; }
    public uint Camp { get; init; }

    /// <summary>The field where it happened. Its owner fills it in.</summary>
    public uint Server { get; init; }

    public int MobIdx { get; init; }
    public int DropIdx { get; init; }
    public uint Corpse { get; init; }

    /// <summary>The damage that the hero dealt, and that as a part of all, in per cent.</summary>
    public long Damage { get; init; }
    public int Share { get; init; }

    /// <summary>The hero's place among those who hurt the monster, from 1, and whether its blow was the last.</summary>
    public int Rank { get; init; }
    public bool IsLastBlow { get; init; }

    /// <summary>Its ranking names all who hurt it, the world's own heroes, too.</summary>
    public bool IsOfFieldBoss { get; init; }

    /// <summary>The greatest share gets the drops; of a boss, every share does.</summary>
    public bool MayLoot { get; init; }

    /// <summary>Where a hero wants to go. The name is a spot, or the key of a scene's NPC that has arrived.</summary>
    public int ToStage { get; init; }
    public string? Name { get; init; }

    /// <summary>The field of the next stage, which all who finished this one together share.</summary>
    public uint ToServer { get; init; }

    public StageResult? Result { get; init; }

    /// <summary>That of the hero's camp, or of a siege's gates.</summary>
    public int Level { get; init; }

    /// <summary>For which a siege has lasted.</summary>
    public int Seconds { get; init; }

    /// <summary>Points of the hero's camp and of the other.</summary>
    public (int Own, int Rival) Points { get; init; }

    /// <summary>Nothing more will happen in the field.</summary>
    public bool IsLast { get; init; }
}

public enum FactKind { Killed, Gathered, Died, WantsZone, SceneNpcArrived, Ended, BeatHero, TeamGrew, TeamScored, GateFell }

/// <summary>How a stage ended, and what one hero did in it.</summary>
public sealed record StageResult(bool IsWon, int Seconds, long DamageDealt, long DamageTaken, int Kills, int Deaths)
{
    public bool IsDraw { get; init; }

    /// <summary>What decided a match between players, in the client's words.</summary>
    public string Ending { get; init; } = "";

    /// <summary>As the client counts: 1 is won, -1 lost, 0 a draw.</summary>
    public int Number => IsWon ? 1 : IsDraw ? 0 : -1;

    /// <summary>All heroes who were there at the end.</summary>
    public IReadOnlyList<Fighter> Fighters { get; init; } = [];
}

/// <summary>What a hero did in a field.</summary>
public sealed record Fighter(long UserSeq, uint Camp, long DamageDealt, long DamageTaken, int Kills, int Deaths);
