namespace Larkfield.LocalWorld.Battle;

/// <summary>An event in a field that must be saved or reported outside it, such as a kill or a death. It is a struct to
/// avoid allocations during fights.</summary>
public readonly record struct Fact(FactKind Kind, long UserSeq, int StageIdx)
{
    /// <summary>The player's hero, and that hero's team, when the event happened.</summary>
    public long HeroSeq { get; init; }
    public uint Camp { get; init; }

    /// <summary>The id of the field in which the event happened. Set by `BattleServer`.</summary>
    public uint Server { get; init; }

    public int MobIdx { get; init; }
    public int DropIdx { get; init; }
    public uint Corpse { get; init; }

    /// <summary>The damage that the hero dealt to the monster, and its percentage of the damage by all
    /// heroes.</summary>
    public long Damage { get; init; }
    public int Share { get; init; }

    /// <summary>The hero's rank among all who damaged the monster, starting at 1 for the most damage.</summary>
    public int Rank { get; init; }
    public bool IsLastBlow { get; init; }

    /// <summary>Whether the killed monster was a field boss.</summary>
    public bool IsOfFieldBoss { get; init; }

    /// <summary>Whether the hero gets loot. Normally only the hero who dealt the most damage does; for a boss, everyone
    /// who damaged it.</summary>
    public bool MayLoot { get; init; }

    /// <summary>The stage that the hero enters next; 0 for the lobby or for none.</summary>
    public int ToStage { get; init; }

    /// <summary>The name of the spot where a hero enters the next stage, or the `NpcKey` of an NPC that has reached its
    /// destination.</summary>
    public string? Name { get; init; }

    /// <summary>The id of the field that the hero enters next. All who finished the stage together enter the same
    /// one.</summary>
    public uint ToServer { get; init; }

    public StageResult? Result { get; init; }

    /// <summary>For `TeamGrew`, the new level of the hero's team. For `GateFell`, the step of the siege that begins
    /// now.</summary>
    public int Level { get; init; }

    /// <summary>The duration of the siege so far, in seconds.</summary>
    public int Seconds { get; init; }

    /// <summary>The points of the hero's camp and of the opposing camp.</summary>
    public (int Own, int Rival) Points { get; init; }

    /// <summary>Whether this is the last score report from the field.</summary>
    public bool IsLast { get; init; }

    /// <summary>Returns the same event without what only matters at once or for a field boss, so that later ones of its kind are
    /// equal to it.</summary>
    internal Fact WithoutDetails()
        => IsOfFieldBoss ? this : this with { Corpse = 0, Damage = 0, Rank = 0, IsLastBlow = false };
}

public enum FactKind
{
    Killed, Gathered, Died, WantsZone, SceneNpcArrived, Loaded, Ended, BeatHero, TeamGrew, TeamScored, GateFell,
}

/// <summary>The result of a stage, with the statistics of one hero.</summary>
public sealed record StageResult(bool IsWon, int Seconds, long DamageDealt, long DamageTaken, int Kills, int Deaths)
{
    public bool IsDraw { get; init; }

    /// <summary>The reason why a match ended or a stage was lost, as named by the client: one of the `By...` constants in the rule
    /// classes.</summary>
    public string Ending { get; init; } = "";

    /// <summary>The result as the client encodes it: 1 for a win, -1 for a loss, 0 for a draw.</summary>
    public int Number => IsWon ? 1 : IsDraw ? 0 : -1;

    /// <summary>The statistics of each hero who was in the field when the stage ended. Some rule sets also include
    /// heroes who left earlier.</summary>
    public IReadOnlyList<Fighter> Fighters { get; init; } = [];
}

/// <summary>The statistics of a hero in a field.</summary>
public sealed record Fighter(long UserSeq, uint Camp, long DamageDealt, long DamageTaken, int Kills, int Deaths);
