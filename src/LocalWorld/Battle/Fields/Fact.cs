namespace Larkfield.LocalWorld.Battle;

/// <summary>Something that happened in a field and must be saved or told outside of it, as a kill or a death. A struct,
/// so that a fight allocates nothing.</summary>
public readonly record struct Fact(FactKind Kind, long UserSeq, int StageIdx)
{
    /// <summary>The player's hero and camp at that moment. The player may have changed both since.</summary>
    public long HeroSeq { get; init; }
    public uint Camp { get; init; }

    /// <summary>The id of the field where it happened. `BattleServer` fills it in.</summary>
    public uint Server { get; init; }

    public int MobIdx { get; init; }
    public int DropIdx { get; init; }
    public uint Corpse { get; init; }

    /// <summary>The damage that the hero dealt to the monster, and its share of all heroes' damage in per
    /// cent.</summary>
    public long Damage { get; init; }
    public int Share { get; init; }

    /// <summary>The hero's rank by damage, from 1, and whether its blow killed the monster.</summary>
    public int Rank { get; init; }
    public bool IsLastBlow { get; init; }

    /// <summary>Whether the monster was a field boss. Its ranking also lists heroes whom the server plays, so their
    /// facts are kept.</summary>
    public bool IsOfFieldBoss { get; init; }

    /// <summary>Whether the hero gets drops: the one who dealt most damage does, and with a boss everybody who hurt
    /// it.</summary>
    public bool MayLoot { get; init; }

    /// <summary>The stage to which the hero goes; 0 for the lobby, or for none.</summary>
    public int ToStage { get; init; }

    /// <summary>The spot at which the hero arrives there, or the key of a scene's NPC that has arrived.</summary>
    public string? Name { get; init; }

    /// <summary>The id of the next stage's field, for which all who finished this stage together get tickets.</summary>
    public uint ToServer { get; init; }

    public StageResult? Result { get; init; }

    /// <summary>The new level of the hero's camp or, when a siege's gate fell, the step of the gates that are
    /// next.</summary>
    public int Level { get; init; }

    /// <summary>How long a siege has lasted so far.</summary>
    public int Seconds { get; init; }

    /// <summary>The points of the hero's camp and of the other camp.</summary>
    public (int Own, int Rival) Points { get; init; }

    /// <summary>Whether this is the field's last score report: nothing more will happen there.</summary>
    public bool IsLast { get; init; }
}

public enum FactKind { Killed, Gathered, Died, WantsZone, SceneNpcArrived, Ended, BeatHero, TeamGrew, TeamScored, GateFell }

/// <summary>How a stage ended, and what one hero did in it.</summary>
public sealed record StageResult(bool IsWon, int Seconds, long DamageDealt, long DamageTaken, int Kills, int Deaths)
{
    public bool IsDraw { get; init; }

    /// <summary>What decided a match between players, as the client calls it: one of the `By...` constants of the rule
    /// sets.</summary>
    public string Ending { get; init; } = "";

    /// <summary>The result as the client encodes it: 1 for a win, -1 for a loss, 0 for a draw.</summary>
    public int Number => IsWon ? 1 : IsDraw ? 0 : -1;

    /// <summary>What each hero did who was there at the end.</summary>
    public IReadOnlyList<Fighter> Fighters { get; init; } = [];
}

/// <summary>What a hero did in a field.</summary>
public sealed record Fighter(long UserSeq, uint Camp, long DamageDealt, long DamageTaken, int Kills, int Deaths);
