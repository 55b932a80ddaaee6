namespace Larkfield.LocalWorld;

/// <summary>Somebody's place in the leagues of one kind: a player's in the arena or on the battlefield, a guild's in
/// the guild war. It shows the league of `Day`; the next one begins with the first call after that, see
/// `League.Of`.</summary>
[Saved("league_lines")]
[Index(nameof(Kind), nameof(Day), nameof(Score))]
public sealed class LeagueLine : Entity
{
    public string Kind { get; init; } = "";

    /// <summary>The key of the player or the guild.</summary>
    public long OwnerSeq { get; init; }

    public long Day { get; set; }
    public int Score { get; set; }
    public int Wins { get; set; }
    public int Draws { get; set; }
    public int Losses { get; set; }

    /// <summary>The matches won in all leagues.</summary>
    public int AllWins { get; set; }

    /// <summary>The hero that fought last, whom the ranking shows.</summary>
    public long HeroSeq { get; set; }
    public int HeroIdx { get; set; }

    /// <summary>The change of the score by the last match.</summary>
    public int LastChange { get; set; }

    /// <summary>The last league that the owner fought in and that is over: its reward waits until it is
    /// taken.</summary>
    public long EndedDay { get; set; }
    public int EndedScore { get; set; }
    public bool IsPaid { get; set; }

    public int Fights => Wins + Draws + Losses;
}
