namespace Larkfield.LocalWorld;

/// <summary>What players are matched for. `Type` is "DUNGEON", "RAID" or "PVP", `Idx` the row of that table, and
/// `SideSize` the players of a side. Against monsters there is one side.</summary>
public sealed record MatchPlan(string Type, int Idx, int StageIdx, int SideSize, int Sides = 1)
{
    /// <summary>The camp of the first side. The next side has the next number.</summary>
    public uint FirstCamp { get; init; } = 1;

    internal int Seats => SideSize * Sides;
}

/// <summary>A player, or a party, who waits to be matched.</summary>
[Saved("match_applications", UntilRestart = true)]
public sealed class MatchApplication : Entity
{
    public MatchPlan Plan { get; init; } = new("", 0, 0, 1);

    /// <summary>The keys of the players. The first one has applied for all.</summary>
    public List<long> Members { get; init; } = [];

    /// <summary>When they applied, in Unix seconds.</summary>
    public long Since { get; set; }

    /// <summary>Whether they play alone: nobody else is matched with them.</summary>
    public bool IsDirect { get; init; }
}

/// <summary>Players who were matched. It exists from the announcement until the last person has left.</summary>
[Saved("matches", UntilRestart = true)]
public sealed class Match : Entity
{
    public MatchPlan Plan { get; init; } = new("", 0, 0, 1);

    /// <summary>The keys of each side's players.</summary>
    public List<List<long>> Teams { get; init; } = [];

    /// <summary>The keys of the applications that made the match. If it is called off, they can be matched
    /// again.</summary>
    public List<long> Applications { get; init; } = [];

    /// <summary>When the time to answer ends, in Unix seconds: first the time to accept, and once all have accepted,
    /// the time to enter the stage.</summary>
    public long AnswerBy { get; set; }

    /// <summary>The number of the match's field; 0 until all have accepted.</summary>
    public uint Server { get; set; }
    public HashSet<long> Accepted { get; } = [];
    public HashSet<long> Entered { get; } = [];

    /// <summary>The players who have loaded the stage.</summary>
    public HashSet<long> Ready { get; } = [];

    /// <summary>The guild to which each player belonged on entering a guild war.</summary>
    public Dictionary<long, long> Guilds { get; } = [];

    /// <summary>Whether all have accepted.</summary>
    public bool HasBegun => Server != 0;

    /// <summary>Whether the stage has ended with a result, so that leaving no longer counts as giving up.</summary>
    public bool IsOver { get; set; }

    public string Channel => $"{Seq}";
    public IEnumerable<long> Players => Teams.SelectMany(team => team);

    /// <summary>The players who have yet to accept, or later to enter the stage.</summary>
    public IEnumerable<long> Missing => Players.Except(HasBegun ? Entered : Accepted);

    public uint CampOf(long userSeq) => Plan.FirstCamp + (uint)Math.Max(0, Teams.FindIndex(team => team.Contains(userSeq)));
}

/// <summary>A player's open applications, and the match to which the player was called.</summary>
[Saved("match_places", UntilRestart = true)]
public sealed class MatchPlace : PlayerState
{
    public List<long> Applications { get; } = [];
    public long MatchSeq { get; set; }

    /// <summary>The number of the field of the last match that the player left before its end.</summary>
    public uint GivenUp { get; set; }

    /// <summary>Until when the player is matched with nobody, in Unix seconds, because others have waited for the player
    /// in vain.</summary>
    public long BlockedUntil { get; set; }
}

/// <summary>The player wants to be matched. Raised at the application, and again when the player accepts the match. A
/// listener refuses by throwing a `CallError`, for reasons such as level, hours or entries.</summary>
public sealed record MatchWanted(MatchPlan Plan) : Deed;

/// <summary>The player enters the stage of a match. Raised once for each match, so listeners can count an
/// entry.</summary>
public sealed record MatchEntered(Match Match) : Deed;

/// <summary>The player has left a match before its end.</summary>
public sealed record MatchLeft(Match Match) : Deed;
