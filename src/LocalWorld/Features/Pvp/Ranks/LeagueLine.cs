namespace Larkfield.LocalWorld;

/// <summary>The score of a player or guild in the daily leagues of one kind, such as "ARENA". The values belong to the
/// league of `Day`, until they are reset for a newer one.</summary>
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

    /// <summary>By how many points the last match changed the score; negative if it fell.</summary>
    public int LastChange { get; set; }

    /// <summary>When a match last changed `Score`, in Unix seconds.</summary>
    public long ChangedAt { get; set; }

    /// <summary>The day of the last finished league in which the player or guild fought, as numbered by
    /// `Morning.DayOf`. 0 if there is none.</summary>
    public long EndedDay { get; set; }
    public int EndedScore { get; set; }
    public bool IsPaid { get; set; }

    public int Fights => Wins + Draws + Losses;
}
