using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Guild wars: matches between parties of two guilds, and the league that ranks the guilds.</summary>
static class GuildWar
{
    const string Kind = "GUILD_WAR";
    // By how much a match changes the scores of a guild and of the member who fought for it.
    const int ForVictory = 20, ForDraw = 3, ForDefeat = -15;
    const int BoardSize = 50;

    // Returns the guild war mode (table PVP) for the stage, or null if the stage has none.
    static Pvp? ModeOf(Transaction tx, int stageIdx) => tx.Tables.Where((Pvp row) => row.PVP_TYPE, Kind)
        .FirstOrDefault(row => row.STAGE_IDX == stageIdx);

    // --- Records and rankings

    // Returns the guild war results of the guild and the player. The client also calls this for players without a
    // guild, who get empty records and the league's time.
    [Handler]
    static guild.get_guild_war_record_info_res Describe(Call call, long guildSeq)
    {
        var league = call.League(Kind);
        if (call.Player.Guild() is not { } guild || guildSeq != 0 && guildSeq != guild.Seq)
            return new() { _0 = true, _1 = new(), _2 = new() { RESET_AT = GuildRecords.At(call.Now) }, _4 = league.SecondsLeft };
        var tier = TierFor(call.Player, league, out var isPaid);
        return new()
        {
            _0 = true, _1 = Record(guild, league, league.Tiers()), _2 = guild.Record(guild.Get(call.UserSeq)).GUILD_MEMBER_RECORD,
            _3 = tier, _4 = league.SecondsLeft, _5 = isPaid,
        };
    }

    [Handler]
    static guild.get_guild_war_ranking_res RankGuilds(Call call)
    {
        var (league, own) = (call.League(Kind), call.Player.Guild());
        var tiers = league.Tiers();
        var guilds = league.Best(BoardSize).Select(line => call.Find<Guild>(line.OwnerSeq)).OfType<Guild>().ToList();
        if (own != null && !guilds.Contains(own) && league.Find(own.Seq) != null)
            guilds.Add(own);
        return new() { _0 = true, _1 = [.. guilds.Select(guild => Record(guild, league, tiers))] };
    }

    [Handler]
    static guild.get_guild_member_ranking_res RankMembers(Call call, long guildSeq) => new()
    {
        _0 = true,
        _1 = [.. call.Player.OwnGuild(guildSeq).Members.OrderByDescending(member => member.War.Score).Select((member, i) =>
        {
            var player = call.GetPlayer(member.UserSeq);
            return new RankInfo
            {
                SEQ = member.UserSeq, NAME = player.Name, GRADE = i + 1, SCORE = member.War.Score,
                HERO_IDX = player.MainHero?.HeroIdx ?? 0,
            };
        })],
    };

    static RankInfo Record(Guild guild, League league, List<League.TierBound> tiers) => league.Find(guild.Seq) is not { } line
        ? new() { SEQ = guild.Seq, NAME = guild.Name, TOTAL_COUNT = league.Count }
        : new()
        {
            SEQ = guild.Seq, NAME = guild.Name, GRADE = league.PlaceOf(line), SCORE = line.Score, TOTAL_COUNT = league.Count,
            RANK_IDX = League.TierOf(tiers, line.Score),
        };

    // --- The reward for the last league, sent by mail. Each player gets only one, even after changing guilds.

    // Returns the tier that the player's guild reached in the last league, or 0 if he gets no reward for it. `isPaid`
    // tells whether he has already received the reward.
    static int TierFor(Player player, League league, out bool isPaid)
    {
        var guild = player.OwnGuild();
        var tier = league.RewardOf(guild.Seq, out _);
        isPaid = tier != 0 && player.Get<GuildMembership>().PaidLeague >= league.Find(guild.Seq)!.EndedDay;
        return guild.JoinedToday(player) ? 0 : tier;
    }

    [Handler]
    static guild.get_guild_war_reward_res Claim(Call call, long guildSeq)
    {
        var (guild, league) = (call.Player.OwnGuild(guildSeq), call.League(Kind));
        var tier = TierFor(call.Player, league, out var isPaid);
        if (isPaid)
            return new() { _3 = true };
        if (tier != 0)
            Pay(call.Player, tier, league.Find(guild.Seq)!.EndedDay);
        return new() { _0 = true, _1 = tier, _2 = league.SecondsLeft, _3 = tier != 0 };
    }

    static void Pay(Player player, int tier, long day)
    {
        player.Get<GuildMembership>().PaidLeague = day;
        LeagueCalls.Send(player, tier, Kind);
    }

    /// <summary>Mails the reward of the guild's last league to all members who could have claimed it until now. `line` is the
    /// guild's league record, still with the day of the league that has just ended.</summary>
    internal static void SendUnclaimedReward(Transaction tx, LeagueLine line, int tier)
    {
        if (tx.Find<Guild>(line.OwnerSeq) is not { } guild)
            return;
        foreach (var member in guild.Members.FindAll(member => Morning.DayOf(tx, member.JoinedAt) < line.Day))
            if (tx.GetPlayer(member.UserSeq) is var player && player.Get<GuildMembership>().PaidLeague < line.EndedDay
                && tx.Find<Doll>(member.UserSeq) == null)
                Pay(player, tier, line.EndedDay);
    }

    // --- Matches

    // Rejects a match request outside the guild war hours, while the league is being evaluated, or if party members
    // belong to other guilds. Dolls aren't checked.
    [Answers]
    static void Check(Player player, MatchWanted wanted)
    {
        var tx = player.Tx;
        if (wanted.Plan.Type != "PVP" || ModeOf(tx, wanted.Plan.StageIdx) is not { } mode || tx.Find<Doll>(player.UserSeq) != null)
            return;
        var guild = player.OwnGuild();
        if (!tx.IsOpen(Kind) || tx.League(Kind).IsOver)
            throw new CallError(ERR_CODE_GUILD_WAR_NOT_MATCHING_TIME);
        if (guild.JoinedToday(player))
            throw new CallError(ERR_CODE_GUILD_JOIN_TODAY);
        if (player.Party()?.Members.Exists(member => guild.Find(member) == null) == true)
            throw new CallError(ERR_CODE_GUILD_WAR_NOT_GUILD_MEMBER);
        if (player.Entries(mode.TRY_CNT_IDX).Left < 1)
            throw new CallError(ERR_CODE_MY_TRY_CNT_OVER);
    }

    [OnDeed]
    static void Begin(Player player, MatchEntered deed)
    {
        if (ModeOf(player.Tx, deed.Match.Plan.StageIdx) is not { } mode)
            return;
        if (player.Guild() is { } guild)
            deed.Match.Guilds[player.UserSeq] = guild.Seq;
        if (player.Tx.Find<Doll>(player.UserSeq) == null && player.Entries(mode.TRY_CNT_IDX).Left > 0)
            PaidEntry.Take(player, mode.TRY_CNT_IDX, mode.STAGE_IDX);
    }

    [OnDeed]
    static void End(Player player, StageEnded deed)
    {
        if (ModeOf(player.Tx, deed.StageIdx) is not { } mode)
            return;
        if (player.Match() is { } match)
            Count(player, match, deed.Result.Number);
        GuildBattleEnds.Settle(player, deed, "PVP_RESULT", "PVP", $"{mode.PVP_IDX}");
    }

    // A match that a player leaves counts as lost.
    [OnDeed]
    static void GiveUp(Player player, MatchLeft deed)
    {
        if (ModeOf(player.Tx, deed.Match.Plan.StageIdx) != null)
            Count(player, deed.Match, result: -1);
    }

    // Records a result for the guild that the player belonged to at the start of the match. Results of dolls don't
    // count, because they fill empty places on any side, even against their own guild.
    static void Count(Player player, Match match, int result)
    {
        var tx = player.Tx;
        if (tx.Find<Guild>(match.Guilds.GetValueOrDefault(player.UserSeq)) is not { } guild || tx.Find<Doll>(player.UserSeq) != null)
            return;
        var change = result switch { 1 => ForVictory, 0 => ForDraw, _ => ForDefeat };
        var line = tx.League(Kind).Record(guild.Seq, change, result == 0 ? null : result > 0);
        if (guild.Find(player.UserSeq)?.War is not { } war)
            return;
        (war.Wins, war.Draws, war.Losses) = (war.Wins + (result > 0 ? 1 : 0), war.Draws + (result == 0 ? 1 : 0),
            war.Losses + (result < 0 ? 1 : 0));
        war.Streak = result > 0 ? war.Streak + 1 : 0;
        war.Score = Math.Max(0, war.Score + change);
        (war.GuildScore, war.LastChange) = (line.Score, line.LastChange);
    }

    /// <summary>Records `change` as the first league score of a guild of dolls, if it has none yet. Without such
    /// rivals, a player's guild would lead the league without a single victory.</summary>
    internal static void GiveFirstScore(Guild guild, int change)
    {
        if (guild.Tx.League(Kind) is var league && league.Find(guild.Seq) == null)
            league.Record(guild.Seq, change, won: change > 0);
    }

    /// <summary>Returns the league score of the player's guild before and after the last match that he fought for
    /// it.</summary>
    internal static PointChangeInfo LastChange(Player player)
    {
        var war = player.OwnGuild().Get(player.UserSeq).War;
        return new()
        {
            PointType = "PVP_EXP", Before = war.GuildScore - war.LastChange, Change = war.LastChange, After = war.GuildScore,
            AccWin = war.Streak,
        };
    }
}
