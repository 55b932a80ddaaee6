namespace Larkfield.LocalWorld;

/// <summary>The score of a player or guild in the leagues of one kind. There is a new league each day: the values
/// belong to the league of `Day`, until `League.Find` moves the entry into the current one.</summary>
[Saved("league_lines")]
[Index(nameof(Kind), nameof(Day), nameof(Score))]
public sealed class LeagueLine : Entity
{
    public string Kind { get; init; } = "";

    /// <summary>The id of the player or guild that has this score.</summary>
    public long OwnerSeq { get; init; }

    public long Day { get; set; }
    public int Score { get; set; }
    public int Wins { get; set; }
    public int Draws { get; set; }
    public int Losses { get; set; }

    /// <summary>The total number of wins in all leagues.</summary>
    public int AllWins { get; set; }

    /// <summary>The key of the hero who fought last. The ranking shows this hero.</summary>
    public long HeroSeq { get; set; }
    public int HeroIdx { get; set; }

    /// <summary>How the last match changed the score.</summary>
    public int LastChange { get; set; }

    /// <summary>When a match last changed the score, in Unix seconds.</summary>
    public long ChangedAt { get; set; }

    /// <summary>The last finished league in which the player or guild fought, as a day. 0 if there is none.</summary>
    public long EndedDay { get; set; }
    public int EndedScore { get; set; }
    public bool IsPaid { get; set; }

    public int Fights => Wins + Draws + Losses;
}
