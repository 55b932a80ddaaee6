using rk;

namespace Larkfield.LocalWorld;

/// <summary>
/// The running league of a kind: "ARENA", "FIELD" or "GUILD_WAR". One lasts a day, until 05:00 by the world's clock.
/// The first call after that settles the old league, so it also ends if the world is off at that time.
/// <code>
///     var league = player.Tx.League("ARENA");
///     league.Record(player.UserSeq, +20, won: true);
/// </code>
/// </summary>
public sealed class League
{
    /// <summary>The score with which an owner begins.</summary>
    public const int FirstScore = 1000;

    // How many of the best lines move to the next league at once. The others do so when they are next asked for.
    const int MostCarried = 100;

    // Days after which a league's reward can't be taken any more.
    const int DaysToClaim = 7;

    /// <summary>A league that has ended, with the lowest score of each tier.</summary>
    public sealed record Settled(long Day, List<TierBound> Tiers);

    /// <summary>The lowest score of a tier. `RankIdx` is its row in RANK.</summary>
    public sealed record TierBound(int RankIdx, int Score);

    [Saved("leagues")]
    sealed class History : WorldState
    {
        public Dictionary<string, long> Running { get; } = [];
        public Dictionary<string, List<Settled>> Ended { get; } = [];
    }

    readonly Transaction tx;

    internal League(Transaction tx, string kind)
    {
        (this.tx, Kind, Day) = (tx, kind, Morning.DayOf(tx));
        var history = tx.Get<History>();
        if (history.Running.TryGetValue(kind, out var last) && last != Day)
            Settle(history, last);
        history.Running[kind] = Day;
    }

    public string Kind { get; }
    public long Day { get; }

    /// <summary>The seconds until the next league begins. Not rounded: the client's countdown would begin again at its
    /// end.</summary>
    public double SecondsLeft => Morning.EndOf("DAILY_", tx) - tx.Time.ToUnixTimeMilliseconds() / 1000.0;

    /// <summary>Whether the league is being settled, so that nobody may apply for a match until the next one
    /// begins.</summary>
    public bool IsOver => SecondsLeft < (tx.Tables.Where((Pvp row) => row.PVP_TYPE, Kind).FirstOrDefault()?.RESET_TIME_GAP ?? 0);

    public int Count => tx.All<LeagueLine>().Where(line => line.Kind == Kind && line.Day == Day).Count();

    /// <summary>Returns the best lines, the best one first.</summary>
    public List<LeagueLine> Best(int count) => Best(Day, count);

    /// <summary>Returns a line's rank, 1 for the best. Equal scores share a rank.</summary>
    public int PlaceOf(LeagueLine line)
    {
        var score = line.Score;
        return tx.All<LeagueLine>().Where(other => other.Kind == Kind && other.Day == Day && other.Score > score).Count() + 1;
    }

    /// <summary>Returns the lowest score of each tier now, the best tier first.</summary>
    public List<TierBound> Tiers() => Tiers(Day);

    /// <summary>Returns the tier that a score reaches, or 0.</summary>
    public static int TierOf(List<TierBound> tiers, int score) => tiers.Find(tier => score >= tier.Score)?.RankIdx ?? 0;

    /// <summary>Returns the owner's line, and moves it into this league if it is older. Null for an owner who has never
    /// fought.</summary>
    public LeagueLine? Find(long owner)
    {
        var line = tx.Find<LeagueLine>(KeyOf(owner));
        if (line != null)
            MoveIntoThis(line);
        return line;
    }

    /// <summary>Returns the owner's line if it belongs to this league, else null. Changes nothing, unlike
    /// `Find`.</summary>
    public LeagueLine? Peek(long owner) => tx.Find<LeagueLine>(KeyOf(owner)) is { } line && line.Day == Day ? line : null;

    /// <summary>Counts a match for a player or guild. `won` is null for a draw.</summary>
    public LeagueLine Record(long owner, int change, bool? won)
    {
        var line = Find(owner)
            ?? tx.Add(new LeagueLine { Seq = KeyOf(owner), Kind = Kind, OwnerSeq = owner, Day = Day, Score = FirstScore });
        var before = line.Score;
        line.Score = Math.Max(0, before + change);
        line.LastChange = line.Score - before;
        if (line.LastChange != 0)
            line.ChangedAt = tx.Now;
        if (won == null)
            line.Draws++;
        else if (won == true)
            (line.Wins, line.AllWins) = (line.Wins + 1, line.AllWins + 1);
        else
            line.Losses++;
        return line;
    }

    /// <summary>Returns the tier that the owner reached in the last league, or 0. `isPaid` tells whether its reward has
    /// been taken.</summary>
    public int RewardOf(long owner, out bool isPaid)
    {
        var line = Find(owner);
        isPaid = line is { IsPaid: true };
        return line == null || line.EndedDay == 0 || SettledOn(line.EndedDay) is not { } league
            ? 0
            : TierOf(league.Tiers, line.EndedScore);
    }

    long KeyOf(long owner) => owner * 4 + Kind switch
    {
        "ARENA" => 0,
        "FIELD" => 1,
        "GUILD_WAR" => 2,
        _ => throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS),
    };

    // Moves a line of an ended league into this one. Its old score stays as `EndedScore`, for the reward.
    void MoveIntoThis(LeagueLine line)
    {
        if (line.Day == Day)
            return;
        if (line.Fights > 0)
            (line.EndedDay, line.EndedScore, line.IsPaid) = (line.Day, line.Score, false);
        var tier = SettledOn(line.Day) is { } league ? TierOf(league.Tiers, line.Score) : 0;
        (line.Day, line.Score) = (Day, tx.Tables.Find<Rank>(tier)?.RESET_POINT is > 0 and var score ? score : FirstScore);
        (line.Wins, line.Draws, line.Losses, line.LastChange) = (0, 0, 0, 0);
    }

    // Ends the league of the day `last`: notes the lowest score of each tier.
    void Settle(History history, long last)
    {
        if (!history.Ended.TryGetValue(Kind, out var ended))
            history.Ended[Kind] = ended = [];
        ended.RemoveAll(old => old.Day < Day - DaysToClaim);
        ended.Add(new(last, Tiers(last)));
        Best(last, MostCarried).ForEach(MoveIntoThis);
    }

    Settled? SettledOn(long day)
        => tx.Get<History>().Ended.GetValueOrDefault(Kind)?.Find(league => league.Day == day && day >= Day - DaysToClaim);

    List<LeagueLine> Best(long day, int count) => tx.All<LeagueLine>().Where(line => line.Kind == Kind && line.Day == day)
        .OrderByDescending(line => line.Score).Page(0, count);

    List<TierBound> Tiers(long day)
    {
        var count = new Lazy<int>(() => tx.All<LeagueLine>().Where(line => line.Kind == Kind && line.Day == day).Count());
        return [.. tx.Tables.Where((Rank row) => row.RANK_KEY, Kind).Select(row => new TierBound(row.RANK_IDX, row.RANK_TYPE switch
        {
            "RANK" => ScoreAt(row.RANK_VALUE1),
            "RANK_POINT" => Math.Max(row.RANK_VALUE2, ScoreAt(row.RANK_VALUE1)),
            "PERCENT" => ScoreAt((int)Math.Ceiling(count.Value * row.RANK_VALUE1 / 100.0)),
            _ => row.RANK_VALUE1,
        }))];

        // Returns the score of the line with this rank, or 0 while the league has fewer lines.
        int ScoreAt(int place) => tx.All<LeagueLine>().Where(line => line.Kind == Kind && line.Day == day)
            .OrderByDescending(line => line.Score).Page(Math.Max(0, place - 1), 1).FirstOrDefault()?.Score ?? 0;
    }
}

public static class Leagues
{
    public static League League(this Transaction tx, string kind) => new(tx, kind);

    /// <summary>Counts a match of the main hero. `kind` is "ARENA" or "FIELD", `won` is null for a draw. Returns the
    /// change of the score.</summary>
    public static PointChangeInfo AddPvpScore(this Player player, string kind, int change, bool? won)
    {
        var line = player.Tx.League(kind).Record(player.UserSeq, change, won);
        (line.HeroSeq, line.HeroIdx) = (player.MainHero?.Seq ?? 0, player.MainHero?.HeroIdx ?? 0);
        player.Did(new PvpScored(kind, line.Score, won == true));
        return Change(line);
    }

    /// <summary>Returns how the player's last match changed the score, or null before the first one.</summary>
    public static PointChangeInfo? LastPvpChange(this Player player, string kind)
        => player.Tx.League(kind).Find(player.UserSeq) is { } line ? Change(line) : null;

    static PointChangeInfo Change(LeagueLine line) => new()
    {
        PointType = "PVP_EXP", Before = line.Score - line.LastChange, Change = line.LastChange, After = line.Score,
        AccWin = line.AllWins,
    };
}

/// <summary>A match of the arena or the battlefield has changed the player's score.</summary>
public sealed record PvpScored(string Kind, int Score, bool Won) : Deed;
