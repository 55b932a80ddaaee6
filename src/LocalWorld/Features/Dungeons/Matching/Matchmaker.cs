namespace Larkfield.LocalWorld;

/// <summary>Forms matches from the players' applications. Real players are matched first. After some seconds, dolls
/// fill the empty seats.</summary>
static class Matchmaker
{
    /// <summary>Seconds for which a player who looks for a match waits for real players. After that, dolls can fill the
    /// empty seats.</summary>
    internal const int PeopleFirst = 5;

    // Dolls are equally suitable if their distance from the player's level differs by less than this.
    const int SimilarLevels = 3;

    /// <summary>Starts the search for matches after this transaction.</summary>
    internal static void Wake(Transaction tx)
    {
        var battles = tx.World.Battles;
        tx.AfterCommit(() => battles.HasMatches = true, key: typeof(Matchmaker));
    }

    /// <summary>Forms all matches that are possible now, and stops waiting for players who haven't responded. Called
    /// once a second until it returns false, when nobody is waiting any more.</summary>
    internal static bool Update(Transaction tx)
    {
        foreach (var match in tx.All<Match>().ToList().FindAll(match => IsIncomplete(match) && match.AnswerBy < tx.Now))
            Matches.Expire(match);
        WithdrawLost(tx);
        NameReaders(tx);
        var waiting = tx.All<MatchApplication>().ToList().FindAll(application => application.Members.TrueForAll(IsFree));
        foreach (var direct in waiting.Where(application => application.IsDirect))
            // check again, because an earlier match in this loop may have taken these players
            if (direct.Members.TrueForAll(IsFree))
                Matches.Call(tx, direct.Plan, [[.. direct.Members]], [direct.Seq]);
        foreach (var queue in waiting.Where(application => !application.IsDirect).GroupBy(application => application.Plan))
            while (TryMatch(tx, queue.Where(waiter => waiter.Members.TrueForAll(IsFree)).OrderBy(waiter => waiter.Since).ToList()))
            { }
        return tx.All<MatchApplication>().Any() || tx.All<Match>().ToList().Exists(IsIncomplete);

        static bool IsIncomplete(Match match) => match.Missing.Any();

        // Whether the player can be put into a match now.
        bool IsFree(long userSeq) => tx.FindPlayer(userSeq) is { IsPresent: true } player
            && player.Match() is null or { IsOver: true } && !player.Get<MatchHolds>().IsHeld(tx.Now)
            && player.Get<MatchPlace>().BlockedUntil <= tx.Now;
    }

    // Ends the wait of parties of which a member seems to have crashed. They can then apply again without him.
    static void WithdrawLost(Transaction tx)
    {
        foreach (var application in tx.All<MatchApplication>().ToList().FindAll(application => application.Members.Count > 1))
            if (application.Members.Select(tx.GetPlayer).FirstOrDefault(member => member.IsLost) is { } lost
                && lost.Match() is not { HasBegun: false })   // such a match ends by itself
                Matches.Withdraw(application, lost, Matches.Reason.NoAnswer);
    }

    // Tells the leaders of waiting parties which member is still reading a talk or lesson, again and again, because that may
    // take minutes. Waits some seconds first: the member may be about to finish, and the leader is just reading that he has
    // applied.
    static void NameReaders(Transaction tx)
    {
        const int patience = 3, secondsToRead = 5, secondsBetween = 20;
        foreach (var application in tx.All<MatchApplication>().ToList().FindAll(application
            => tx.Now - application.Since >= patience && tx.Now - application.ReaderNamedAt >= secondsBetween))
            if (application.Members.Skip(1).Select(tx.GetPlayer)
                .FirstOrDefault(member => member.Get<MatchHolds>().SceneUntil > tx.Now) is { } reader)
            {
                application.ReaderNamedAt = tx.Now;
                tx.GetPlayer(application.Members[0]).Push(new("LUA", "NoticeMsgDisplayer")
                {
                    StringValue = "NoticeBanner", IntValue = secondsToRead,
                    StringValue2 = $"<{reader.Name}>님이 이야기를 읽고 있습니다. 다 읽으면 함께 들어갑니다.",
                });
            }
    }

    // Forms one match from the players in the queue. Returns false if none is possible yet.
    static bool TryMatch(Transaction tx, List<MatchApplication> queue)
    {
        if (queue.Count == 0)
            return false;
        var plan = queue[0].Plan;
        var teams = Enumerable.Range(0, plan.Sides).Select(_ => new List<long>()).ToList();
        // Members of one guild who apply separately for a guild war fight side by side, not against each other.
        var isGuildWar = IsGuildWar(tx, plan);
        var seated = queue.FindAll(application =>
        {
            var own = isGuildWar ? teams.Find(team => GuildsOf(tx, team).Overlaps(GuildsOf(tx, application.Members))) : null;
            var side = own ?? teams.MinBy(team => team.Count)!;
            if (side.Count + application.Members.Count > plan.SideSize)
                return false;
            side.AddRange(application.Members);
            return true;
        });
        if (teams.Sum(team => team.Count) < plan.Seats)
        {
            var canPlay = FillUp(tx, plan, teams, queue[0]);
            if (!canPlay)
                return false;
        }
        Matches.Call(tx, plan, teams, [.. seated.Select(application => application.Seq)]);
        return true;
    }

    static bool IsGuildWar(Transaction tx, MatchPlan plan)
        => plan.Type == "PVP" && tx.Tables.Find<rk.Pvp>(plan.Idx)?.PVP_TYPE == "GUILD_WAR";

    // Fills the empty seats of a match with dolls. Returns false if the match can't begin yet.
    static bool FillUp(Transaction tx, MatchPlan plan, List<List<long>> teams, MatchApplication first)
    {
        if (tx.Now - first.Since < PeopleFirst)
            return false;
        var level = tx.GetPlayer(first.Members[0]).MainHero?.Level ?? 1;
        var free = tx.World.Townsfolk.Awake.Except(teams.SelectMany(team => team)).Select(tx.GetPlayer)
            .Where(doll => doll.Party() == null && doll.Match() == null)
            .OrderBy(doll => Math.Abs((doll.MainHero?.Level ?? 1) - level) / SimilarLevels).ThenBy(_ => tx.Chance.Fraction())
            .ToList();
        if (free.Count >= plan.Seats - teams.Sum(team => team.Count))
        {
            var guilds = teams.ConvertAll(team => GuildsOf(tx, team));
            if (IsGuildWar(tx, plan))
                ChooseRivals(plan, guilds, free);
            for (var i = 0; i < teams.Count; i++)
                while (teams[i].Count < plan.SideSize)
                {
                    var next = free.MinBy(doll => (CountLike(doll, teams[i]), doll.Guild() is not { } guild ? 1
                        : guilds[i].Contains(guild.Seq) ? 0 : guilds.Exists(rivals => rivals.Contains(guild.Seq)) ? 2 : 1))!;
                    free.Remove(next);
                    teams[i].Add(next.UserSeq);
                }
        }
        return teams.TrueForAll(team => team.Count > 0);

        // Counts the members who play the same hero, to get mixed teams against monsters. In a team without a guardian, a
        // boss would hit whoever fights best, until he falls.
        int CountLike(Player doll, List<long> team) => plan.Sides > 1 ? 0
            : team.Count(member => tx.GetPlayer(member).MainHero?.HeroIdx == doll.MainHero?.HeroIdx);
    }

    // Chooses a guild of dolls for each side of a guild war that has none yet, because players read its name as their
    // opponent's.
    static void ChooseRivals(MatchPlan plan, List<HashSet<long>> guilds, List<Player> free)
    {
        foreach (var side in guilds.FindAll(side => side.Count == 0))
            if (free.Select(doll => doll.Guild()?.Seq ?? 0).Where(guild => guild != 0 && !guilds.Exists(one => one.Contains(guild)))
                .GroupBy(guild => guild).MaxBy(members => Math.Min(members.Count(), plan.SideSize)) is { } rivals)
                side.Add(rivals.Key);
    }

    // Returns the guilds of a team's members, so that dolls can join the team of their own guild.
    static HashSet<long> GuildsOf(Transaction tx, List<long> team)
        => [.. team.Select(userSeq => tx.GetPlayer(userSeq).Guild()?.Seq ?? 0).Where(guild => guild != 0)];
}
