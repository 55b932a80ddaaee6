namespace Larkfield.LocalWorld;

/// <summary>What a match is for. `Type` is "DUNGEON", "RAID" or "PVP", and `Idx` is the row in the table of that type.
/// `SideSize` is the number of players on each side. Against monsters, there is only one side.</summary>
public sealed record MatchPlan(string Type, int Idx, int StageIdx, int SideSize, int Sides = 1)
{
    /// <summary>The number of the first side's camp (team) in the battle. The second side has the next
    /// number.</summary>
    public uint FirstCamp { get; init; } = 1;

    internal int Seats => SideSize * Sides;
}

/// <summary>An application for a match by a single player or a whole party.</summary>
[Saved("match_applications", UntilRestart = true)]
public sealed class MatchApplication : Entity
{
    public MatchPlan Plan { get; init; } = new("", 0, 0, 1);

    /// <summary>The ids of the players. The first one applied for the match on behalf of the others.</summary>
    public List<long> Members { get; init; } = [];

    /// <summary>When the players applied for the match, in Unix seconds.</summary>
    public long Since { get; set; }

    /// <summary>Whether the match starts with only these players, without adding others.</summary>
    public bool IsDirect { get; init; }

    /// <summary>When the party's leader was last told which member is still reading, in Unix seconds.</summary>
    public long ReaderNamedAt { get; set; }
}

/// <summary>A group of players who were matched. Exists from the announcement of the match until the last human player
/// has left.</summary>
[Saved("matches", UntilRestart = true)]
public sealed class Match : Entity
{
    public MatchPlan Plan { get; init; } = new("", 0, 0, 1);

    /// <summary>The ids (USER_SEQ) of the players on each side.</summary>
    public List<List<long>> Teams { get; init; } = [];

    /// <summary>The ids of the `MatchApplication`s that this match was formed from. If the match is cancelled, they can
    /// be matched again.</summary>
    public List<long> Applications { get; init; } = [];

    /// <summary>The current deadline in Unix seconds: first for accepting the match and, once all have accepted, for
    /// entering the stage.</summary>
    public long AnswerBy { get; set; }

    /// <summary>The id of the field where the match takes place; 0 until all players have accepted.</summary>
    public uint Server { get; set; }
    public HashSet<long> Accepted { get; } = [];
    public HashSet<long> Entered { get; } = [];

    /// <summary>The players who have finished loading the stage.</summary>
    public HashSet<long> Ready { get; } = [];

    /// <summary>The guild of each player at the time of entering a guild war.</summary>
    public Dictionary<long, long> Guilds { get; } = [];

    /// <summary>Whether all players have accepted the match. Only then does it get a battle server.</summary>
    public bool HasBegun => Server != 0;

    /// <summary>Whether the stage has ended with a result, so that leaving no longer counts as giving up.</summary>
    public bool IsOver { get; set; }

    public string Channel => $"{Seq}";
    public IEnumerable<long> Players => Teams.SelectMany(team => team);

    /// <summary>The players for whom the match is waiting: until it begins, those who haven't accepted it; afterwards,
    /// those who haven't entered the stage.</summary>
    public IEnumerable<long> Missing => Players.Except(HasBegun ? Entered : Accepted);

    public uint CampOf(long userSeq) => Plan.FirstCamp + (uint)Math.Max(0, Teams.FindIndex(team => team.Contains(userSeq)));
}

/// <summary>The matches for which a player has applied, and the match to which he was assigned.</summary>
[Saved("match_places", UntilRestart = true)]
public sealed class MatchPlace : PlayerState
{
    public List<long> Applications { get; } = [];
    public long MatchSeq { get; set; }

    /// <summary>The ids of the fields in which the player gave up a match that may still go on without him.</summary>
    public HashSet<uint> GivenUp { get; } = [];

    /// <summary>The time until which the player isn't matched, in Unix seconds. A penalty for letting other players
    /// wait in vain.</summary>
    public long BlockedUntil { get; set; }
}

/// <summary>Asked when the player applies for a match, and again when he accepts it. A feature can refuse by
/// throwing a `CallError`, for example because of the player's level, the opening hours or a lack of entries.</summary>
public sealed record MatchWanted(MatchPlan Plan) : Question;

/// <summary>Reported once per match, when the player enters its stage. Listeners use it to count entries.</summary>
public sealed record MatchEntered(Match Match) : Deed;

/// <summary>Reported when the player leaves a match before it has ended.</summary>
public sealed record MatchLeft(Match Match) : Deed;
