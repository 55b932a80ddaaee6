namespace Larkfield.LocalWorld;

/// Somebody's place in the leagues of one kind: a player's in the arena or on the battlefield, a guild's in the guild war.
/// It shows the league of `Day`; the next one begins with the first call after that, see `League.Of`.
[Saved("league_lines")]
[Index(nameof(Kind), nameof(Day), nameof(Score))]
public sealed class LeagueLine : Entity
{
    public string Kind { get; init; } = "";

    /// The player or the guild.
    public long OwnerSeq { get; init; }

    public long Day { get; set; }
    public int Score { get; set; }
    public int Wins { get; set; }
    public int Draws { get; set; }
    public int Losses { get; set; }

    /// Wins of all leagues.
    public int AllWins { get; set; }

    /// Who fought last: the line shows this hero.
    public long HeroSeq { get; set; }
    public int HeroIdx { get; set; }

    /// What the last match changed.
    public int LastChange { get; set; }

    /// The last league that the owner fought in and that is over: its reward waits until it is taken.
    public long EndedDay { get; set; }
    public int EndedScore { get; set; }
    public bool IsPaid { get; set; }

    public int Fights => Wins + Draws + Losses;
}
