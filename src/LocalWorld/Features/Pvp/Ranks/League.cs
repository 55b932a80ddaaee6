using rk;

namespace Larkfield.LocalWorld;

/// <summary>The current league of a kind: "ARENA", "FIELD" or "GUILD_WAR". A league lasts for one day and ends at
/// 05:00 server time. The first access after that settles the old league, even if the server wasn't running at 05:00.
/// <code>
///     var league = player.Tx.League("ARENA");
///     league.Record(player.UserSeq, +20, won: true);
/// </code>
///</summary>
public sealed class League
{
    /// <summary>The initial score of a player or guild.</summary>
    public const int FirstScore = 1000;

    // When a new league begins, this many of the best players or guilds are moved to it at once. Each of the others is
    // moved when its score is next needed.
    const int MostCarried = 100;

    // The number of days for which a league's reward can be claimed.
    const int DaysToClaim = 7;

    /// <summary>The result of a finished league: the day on which it took place, and the lowest score of each
    /// tier.</summary>
    public sealed record Settled(long Day, List<TierBound> Tiers);

    /// <summary>The lowest score of a tier. `RankIdx` is the tier's id in the table RANK.</summary>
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

    /// <summary>The seconds until the next league begins. Not rounded, because the client's countdown would otherwise
    /// end too early and start again.</summary>
    public double SecondsLeft => Morning.EndOf("DAILY_", tx) - tx.Time.ToUnixTimeMilliseconds() / 1000.0;

    /// <summary>Whether the league ends so soon that players can't apply for its matches any more.</summary>
    public bool IsOver => SecondsLeft < (tx.Tables.Where((Pvp row) => row.PVP_TYPE, Kind).FirstOrDefault()?.RESET_TIME_GAP ?? 0);

    public int Count => tx.All<LeagueLine>().Where(line => line.Kind == Kind && line.Day == Day).Count();

    /// <summary>Returns the league's top entries in order of rank.</summary>
    public List<LeagueLine> Best(int count) => Best(Day, count);

    /// <summary>Returns the rank of a player or guild in the league, starting at 1. Equal scores share a
    /// rank.</summary>
    public int PlaceOf(LeagueLine line)
    {
        var score = line.Score;
        return tx.All<LeagueLine>().Where(other => other.Kind == Kind && other.Day == Day && other.Score > score).Count() + 1;
    }

    /// <summary>Returns the score that each tier of the league currently requires, from the best tier down.</summary>
    public List<TierBound> Tiers() => Tiers(Day);

    /// <summary>Returns the best tier for a score, or 0 if it reaches none.</summary>
    public static int TierOf(List<TierBound> tiers, int score) => tiers.Find(tier => score >= tier.Score)?.RankIdx ?? 0;

    /// <summary>Returns the league record of a player or guild, or null if there is none yet. If the record is from an
    /// earlier league, first starts a new score in it for this league.</summary>
    public LeagueLine? Find(long owner)
    {
        var line = tx.Find<LeagueLine>(KeyOf(owner));
        if (line != null)
            MoveIntoThis(line);
        return line;
    }

    /// <summary>Returns the entry of a player or guild if it already belongs to this league, otherwise null. Unlike
    /// `Find`, changes nothing.</summary>
    public LeagueLine? Peek(long owner) => tx.Find<LeagueLine>(KeyOf(owner)) is { } line && line.Day == Day ? line : null;

    /// <summary>Records the result of a match for a player or guild, and adds `change` to the score. `won` is null for
    /// a draw.</summary>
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

    /// <summary>Returns the tier reached in the last league, or 0. `isPaid` tells whether the reward has been
    /// claimed.</summary>
    public int RewardOf(long owner, out bool isPaid)
    {
        var line = Find(owner);
        isPaid = line is { IsPaid: true };
        return line == null ? 0 : EndedTierOf(line);
    }

    int EndedTierOf(LeagueLine line)
        => line.EndedDay != 0 && SettledOn(line.EndedDay) is { } league ? TierOf(league.Tiers, line.EndedScore) : 0;

    long KeyOf(long owner) => owner * 4 + Kind switch
    {
        "ARENA" => 0,
        "FIELD" => 1,
        "GUILD_WAR" => 2,
        _ => throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS),
    };

    // If `line` is still from an earlier league, keeps its final score for the reward and starts a new score.
    void MoveIntoThis(LeagueLine line)
    {
        if (line.Day == Day)
            return;
        if (line.Fights > 0)
        {
            SendUnclaimedReward(line);
            (line.EndedDay, line.EndedScore, line.IsPaid) = (line.Day, line.Score, false);
        }
        var tier = SettledOn(line.Day) is { } league ? TierOf(league.Tiers, line.Score) : 0;
        (line.Day, line.Score) = (Day, tx.Tables.Find<Rank>(tier)?.RESET_POINT is > 0 and var score ? score : FirstScore);
        (line.Wins, line.Draws, line.Losses, line.LastChange) = (0, 0, 0, 0);
    }

    // Mails the reward that could still be claimed, because the next result is about to replace it.
    void SendUnclaimedReward(LeagueLine line)
    {
        var tier = line.IsPaid ? 0 : EndedTierOf(line);
        if (tier == 0)
            return;
        if (Kind == "GUILD_WAR")
            GuildWar.SendUnclaimedReward(tx, line, tier);
        else if (tx.FindPlayer(line.OwnerSeq) is { } player && tx.Find<Doll>(player.UserSeq) == null)
            LeagueCalls.Send(player, tier, Kind);
    }

    // Ends the league of the day `last`. Stores which scores its tiers required, because players can claim their
    // rewards later.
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

        // Returns the score at this rank, or 0 if the league has fewer entries.
        int ScoreAt(int place) => tx.All<LeagueLine>().Where(line => line.Kind == Kind && line.Day == day)
            .OrderByDescending(line => line.Score).Page(Math.Max(0, place - 1), 1).FirstOrDefault()?.Score ?? 0;
    }
}

public static class Leagues
{
    public static League League(this Transaction tx, string kind) => new(tx, kind);

    /// <summary>Records the result of the main hero's match. `kind` is "ARENA" or "FIELD", and `won` is null for a
    /// draw. Returns the change of the score.</summary>
    public static PointChangeInfo AddPvpScore(this Player player, string kind, int change, bool? won)
    {
        var line = player.Tx.League(kind).Record(player.UserSeq, change, won);
        (line.HeroSeq, line.HeroIdx) = (player.MainHero?.Seq ?? 0, player.MainHero?.HeroIdx ?? 0);
        player.Did(new PvpScored(kind, line.Score, won == true));
        return Change(line);
    }

    /// <summary>Returns how the player's last match changed the score. Null if there was none.</summary>
    public static PointChangeInfo? LastPvpChange(this Player player, string kind)
        => player.Tx.League(kind).Find(player.UserSeq) is { } line ? Change(line) : null;

    static PointChangeInfo Change(LeagueLine line) => new()
    {
        PointType = "PVP_EXP", Before = line.Score - line.LastChange, Change = line.LastChange, After = line.Score,
        AccWin = line.AllWins,
    };
}

/// <summary>Reported when a match in the arena or on the battlefield has changed the player's score.</summary>
public sealed record PvpScored(string Kind, int Score, bool Won) : Deed;
