namespace Larkfield.LocalWorld;

/// <summary>What players are matched for. `Type` is "DUNGEON", "RAID" or "PVP". Against monsters there is one
/// side.</summary>
public sealed record MatchPlan(string Type, int Idx, int StageIdx, int SideSize, int Sides = 1)
{
    /// <summary>The camp of the first side; the others follow.</summary>
    public uint FirstCamp { get; init; } = 1;

    internal int Seats => SideSize * Sides;
}

/// <summary>A player and the party behind it wait for a mode.</summary>
[Saved("match_applications", UntilRestart = true)]
public sealed class MatchApplication : Entity
{
    public MatchPlan Plan { get; init; } = new("", 0, 0, 1);

    /// <summary>The party's members; the first has applied.</summary>
    public List<long> Members { get; init; } = [];

    /// <summary>When they applied, in Unix seconds.</summary>
    public long Since { get; set; }

    /// <summary>Whether no others may join them.</summary>
    public bool IsDirect { get; init; }
}

/// <summary>People who were called together for a mode, from the announcement until the last person has left.</summary>
[Saved("matches", UntilRestart = true)]
public sealed class Match : Entity
{
    public MatchPlan Plan { get; init; } = new("", 0, 0, 1);

    /// <summary>The players of each side.</summary>
    public List<List<long>> Teams { get; init; } = [];

    /// <summary>The keys of the applications that made the match: they wait on when it is called off.</summary>
    public List<long> Applications { get; init; } = [];

    /// <summary>Until then all must accept, and after that come in; the others are left behind. In Unix
    /// seconds.</summary>
    public long AnswerBy { get; set; }

    public uint Server { get; set; }
    public HashSet<long> Accepted { get; } = [];
    public HashSet<long> Entered { get; } = [];
    public HashSet<long> Ready { get; } = [];

    /// <summary>The guild for which each player came, where guilds fight.</summary>
    public Dictionary<long, long> Guilds { get; } = [];

    /// <summary>Whether all have accepted.</summary>
    public bool HasBegun => Server != 0;

    /// <summary>Whether the stage has told its result, so that a player who leaves misses nothing.</summary>
    public bool IsOver { get; set; }

    public string Channel => $"{Seq}";
    public IEnumerable<long> Players => Teams.SelectMany(team => team);

    /// <summary>The players for whom the others wait.</summary>
    public IEnumerable<long> Missing => Players.Except(HasBegun ? Entered : Accepted);

    public uint CampOf(long userSeq) => Plan.FirstCamp + (uint)Math.Max(0, Teams.FindIndex(team => team.Contains(userSeq)));
}

/// <summary>The modes that a player waits for, and the match to which the player was called.</summary>
[Saved("match_places", UntilRestart = true)]
public sealed class MatchPlace : PlayerState
{
    public List<long> Applications { get; } = [];
    public long MatchSeq { get; set; }

    /// <summary>The field of the last match that the player left before its end.</summary>
    public uint GivenUp { get; set; }
}

/// <summary>The player wants to take part, and is asked again at the door. A listener that knows a reason against it
/// (level, hours, entries) throws a `CallError`.</summary>
public sealed record MatchWanted(MatchPlan Plan) : Deed;

/// <summary>The player enters the stage of a match. It comes once for each match, so this is the place to count an
/// entry.</summary>
public sealed record MatchEntered(Match Match) : Deed;

/// <summary>The player has left a match before its end.</summary>
public sealed record MatchLeft(Match Match) : Deed;
