using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The calls for the leagues of the arena and the battlefield: rankings and rewards.</summary>
static class LeagueCalls
{
    const int FirstPage = 50;

    [Handler]
    static pvp.get_user_pvp_record_info_res TellOwn(Call call, string kind)
    {
        var (player, league) = (call.Player, Open(call, kind));
        var line = league.Find(player.UserSeq);
        var reward = league.RewardOf(player.UserSeq, out var isPaid);
        return new()
        {
            _0 = true,
            _1 = line == null ? new() : Record(player, line, line.Fights > 0 ? league.PlaceOf(line) : 0, league.Tiers()),
            _2 = new()
            {
                USER_SEQ = player.UserSeq, UNIT_SEQ = line?.HeroSeq ?? 0, SCORE = line?.Score ?? 0, ACC_WIN = line?.AllWins ?? 0,
                WIN_CNT = line?.Wins ?? 0, DRAW_CNT = line?.Draws ?? 0, LOSE_CNT = line?.Losses ?? 0,
                PVP_IDX = call.Tables.Where((Pvp row) => row.PVP_TYPE, kind).FirstOrDefault()?.PVP_IDX ?? 0,
            },
            _3 = reward, _4 = league.SecondsLeft, _5 = isPaid,
        };
    }

    // Returns the top players, plus the caller if he isn't among them.
    [Handler]
    static pvp.get_total_pvp_ranking_res ListAll(Call call, string kind)
    {
        var league = Open(call, kind);
        var lines = league.Best(FirstPage);
        if (league.Find(call.UserSeq) is { } own && !lines.Exists(line => line.Seq == own.Seq))
            lines.Add(own);
        return new() { _0 = true, _1 = Records(call, league, lines, league.PlaceOf) };
    }

    // Lists the caller and the caller's friends, ranked among themselves.
    [Handler]
    static pvp.get_friend_pvp_ranking_res ListFriends(Call call, string kind)
    {
        var league = Open(call, kind);
        var lines = call.Player.Get<FriendBook>().With(FriendBook.Friends).Prepend(call.UserSeq).Select(league.Peek)
            .OfType<LeagueLine>().OrderByDescending(line => line.Score).ToList();
        return new() { _0 = true, _1 = Records(call, league, lines, line => lines.Count(other => other.Score > line.Score) + 1) };
    }

    // Sends the reward of the last league by mail. Works only once per league.
    [Handler]
    static pvp.get_pvp_reward_res Claim(Call call, string kind)
    {
        var (player, league) = (call.Player, Open(call, kind));
        var tier = league.RewardOf(player.UserSeq, out var isPaid);
        if (isPaid)
            return new() { _3 = true };
        if (tier != 0)
        {
            league.Find(player.UserSeq)!.IsPaid = true;
            Send(player, tier, kind);
        }
        return new() { _0 = true, _1 = tier, _2 = league.SecondsLeft, _3 = tier != 0 };
    }

    /// <summary>Sends a player the reward of a tier by mail. For guild wars, it is called for each member. `kind` is the kind
    /// of league.</summary>
    public static void Send(Player player, int tier, string kind)
    {
        if (player.Tx.Tables.Find<Rank>(tier) is not { } rank)
            return;   // New content has removed the tier. The league must still end for all others.
        var place = kind switch { "ARENA" => "결투장", "FIELD" => "전장", _ => "길드대전" };
        foreach (var row in player.Tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("RANK", tier)))
            player.Mailbox().Send(new()
            {
                From = "심판 부엉이", Text = $"지난 {place} 리그를 ‘{rank.RANK_NAME}’ 등급으로 마쳤습니다. 수고하셨습니다.",
                Goods = Goods.From(row, player.MainHero?.Level ?? 1),
            });
    }

    // Returns the running league of a kind. Refuses the call for kinds other than "ARENA" and "FIELD".
    static League Open(Call call, string kind)
        => kind is "ARENA" or "FIELD" ? call.League(kind) : throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);

    /// <summary>Returns the player's rank in the current league of a kind. Null if the player hasn't fought in it
    /// yet.</summary>
    public static RankInfo? RecordOf(Player player, string kind)
    {
        var league = player.Tx.League(kind);
        return league.Peek(player.UserSeq) is { Fights: > 0 } line
            ? Record(player, line, league.PlaceOf(line), league.Tiers()) : null;
    }

    static RankInfo[] Records(Call call, League league, List<LeagueLine> lines, Func<LeagueLine, int> placeOf)
    {
        var tiers = league.Tiers();
        return [.. lines.Select(line => Record(call.GetPlayer(line.OwnerSeq), line, placeOf(line), tiers))];
    }

    static RankInfo Record(Player player, LeagueLine line, int place, List<League.TierBound> tiers) => new()
    {
        SEQ = line.HeroSeq, NAME = player.Name, GRADE = place, SCORE = line.Score, HERO_IDX = line.HeroIdx,
        RANK_IDX = League.TierOf(tiers, line.Score),
    };
}
