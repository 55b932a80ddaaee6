namespace Larkfield.LocalWorld;

/// What players are matched for. `Type` is "DUNGEON", "RAID" or "PVP". Against monsters there is one side.
public sealed record MatchPlan(string Type, int Idx, int StageIdx, int SideSize, int Sides = 1)
{
    /// The sides' camps count from it.
    public uint FirstCamp { get; init; } = 1;

    internal int Seats => SideSize * Sides;
}

/// A player and the party behind it wait for a mode.
[Saved("match_applications", UntilRestart = true)]
public sealed class MatchApplication : Entity
{
    public MatchPlan Plan { get; init; } = new("", 0, 0, 1);

    /// The first is the one who applied.
    public List<long> Members { get; init; } = [];

    /// Unix seconds.
    public long Since { get; set; }

    /// Nobody else joins them.
    public bool IsDirect { get; init; }
}

/// People who were called together for a mode, from the announcement until the last person has left.
[Saved("matches", UntilRestart = true)]
public sealed class Match : Entity
{
    public MatchPlan Plan { get; init; } = new("", 0, 0, 1);

    /// One list a side.
    public List<List<long>> Teams { get; init; } = [];

    /// They wait on when the match is called off.
    public List<long> Applications { get; init; } = [];

    /// Until then all must accept, and after that come in; the others are left behind. In Unix seconds.
    public long AnswerBy { get; set; }

    public uint Server { get; set; }
    public HashSet<long> Accepted { get; } = [];
    public HashSet<long> Entered { get; } = [];
    public HashSet<long> Ready { get; } = [];

    /// All have accepted.
    public bool HasBegun => Server != 0;

    /// The stage has told its result: who leaves now misses nothing.
    public bool IsOver { get; set; }

    public string Channel => $"{Seq}";
    public IEnumerable<long> Players => Teams.SelectMany(team => team);

    /// Whom the others wait for.
    public IEnumerable<long> Missing => Players.Except(HasBegun ? Entered : Accepted);

    public uint CampOf(long userSeq) => Plan.FirstCamp + (uint)Math.Max(0, Teams.FindIndex(team => team.Contains(userSeq)));
}

/// What a player waits for and was called to.
[Saved("match_places", UntilRestart = true)]
public sealed class MatchPlace : PlayerState
{
    public List<long> Applications { get; } = [];
    public long MatchSeq { get; set; }
}

/// The player wants to take part, and is asked again at the door. A listener that knows a reason against it (level, hours,
/// entries) throws a `CallError`.
public sealed record MatchWanted(MatchPlan Plan) : Deed;

/// The player enters the stage of a match. It comes once for each match, so this is the place to count an entry.
public sealed record MatchEntered(Match Match) : Deed;

/// The player has left a match before its end.
public sealed record MatchLeft(Match Match) : Deed;
