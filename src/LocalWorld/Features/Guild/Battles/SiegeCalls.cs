using Larkfield.LocalWorld.Battle;
using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Server calls for bidding on castles, and the entry to sieges.</summary>
static class SiegeCalls
{
    const string Kind = "GUILD_SIEGE";

    [Handler]
    static guild.get_siege_castle_list_res ListCastles(Call call) => new()
    {
        _0 = [.. from castle in Castle.All(call)
                 where castle.Lords != 0
                 let lords = call.Find<Guild>(castle.Lords)!
                 select new GuildSiegeCastleInfo
                 {
                     CASTLE_IDX = castle.CastleIdx, GUILD_SEQ = lords.Seq, GUILD_NAME = lords.Name, EMBLEM_IDX = lords.Emblem,
                     MASTER_NAME = call.GetPlayer(lords.Master.UserSeq).Name, U_AT = castle.HeldSince,
                 }],
    };

    [Handler]
    static guild.get_join_siege_guilds_list_res ListBesiegers(Call call) => new()
    {
        _0 = true,
        _1 = Castle.All(call).Where(castle => castle.Besiegers.Count > 0)
            .ToDictionary(castle => castle.CastleIdx, castle => castle.Besiegers.Select(one => Record(call, castle, one)).ToArray()),
    };

    static GuildSiege Record(Call call, Castle castle, Besieger besieger)
    {
        var guild = call.Find<Guild>(besieger.GuildSeq);
        return new()
        {
            SIEGE_SEQ = besieger.Seq, CASTLE_IDX = castle.CastleIdx, GUILD_SEQ = besieger.GuildSeq, CAMP = besieger.Camp,
            UUID = $"siege-{castle.Seq}-{castle.Round}", RESULT = besieger.Result, U_AT = besieger.ChangedAt,
            NAME = guild?.Name ?? "", EMBLEM_IDX = guild?.Emblem ?? 0,
            MASTER_NAME = guild == null ? "" : call.GetPlayer(guild.Master.UserSeq).Name,
        };
    }

    // Returns the guild's bid for the right to besiege a castle. BID_VALUE is 0 if the guild hasn't bid.
    [Handler]
    static guild.get_siege_bid_info_res TellBid(Call call, long guildSeq)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        foreach (var castle in Castle.All(call))
            if (castle.Bids.Find(bid => bid.GuildSeq == guild.Seq) is { } bid)
                return new()
                {
                    _0 = true,
                    _1 = new()
                    {
                        BID_SEQ = bid.Seq, GUILD_SEQ = guild.Seq, CASTLE_IDX = castle.CastleIdx, C_AT = GuildRecords.At(bid.At),
                        BID_VALUE = int.CreateSaturating(bid.Gold), REFUND = "N",
                    },
                };
        return new() { _0 = true, _1 = new() { GUILD_SEQ = guild.Seq, REFUND = "N", C_AT = GuildRecords.At(call.Now) } };
    }

    [Handler]
    static guild.siege_bidding_res Bid(Call call, long guildSeq, int castleIdx, int gold)
    {
        var guild = call.Player.OwnGuild(guildSeq);
        guild.Demand(call.Player, GuildRight.Bid);
        var castles = Castle.All(call);
        var castle = castles.Find(one => one.CastleIdx == castleIdx) ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (!call.IsOpen("GUILD_BID"))
            throw new CallError(ERR_CODE_GUILD_NOT_TENDER_TIME);
        if (guild.JoinedToday(call.Player))
            throw new CallError(ERR_CODE_CANNOT_BID_GUILD_JOIN_TODAY);
        if (castles.Exists(one => one.Lords == guild.Seq))
            throw new CallError(ERR_CODE_GUILD_ALREADY_SIEGING);
        if (castles.Exists(one => one.Bids.Exists(bid => bid.GuildSeq == guild.Seq)))
            throw new CallError(ERR_CODE_GUILD_ALREADY_TENDERED);
        if (gold < call.Tables.Number("GUILD_SIEGE_MIN_AMOUNT"))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        castle.Offer(guild, gold);
        return new() { _0 = true };
    }

    // Admits members of the two guilds to their siege once the entry time has begun. Both guilds share one server
    // instance.
    [Answers]
    static void LeadToSiege(Player player, EntryWanted request)
    {
        if (request.Stage.STAGE_TYPE != Kind)
            return;
        var tx = player.Tx;
        if (FindSiege(player) is not { } found)
            throw new CallError(ERR_CODE_GUILD_NO_TENDERED_INFO);
        if (found.Castle.IsDecided)
            throw new CallError(ERR_CODE_GUILD_ALREADY_HAVE_RESULT);
        if (player.Read<GuildMembership>().WasPaidFor(Kind, found.Castle.Round))
            throw new CallError(ERR_CODE_GUILD_ALREADY_HAVE_RESULT, "이번 공성전은 다른 길드에서 이미 치렀습니다.");
        if (!IsSiegeOpen(tx))
            throw new CallError(ERR_CODE_GUILD_SIEGE_NOT_ENTER_TIME);
        var (castle, battles, delay) = (found.Castle, tx.World.Battles, MillisecondsToSiege(tx));
        if (castle.Server == 0)
            castle.Server = battles.NewPrivateId();
        (request.IsGranted, request.Server, request.Camp) = (true, castle.Server, (uint)found.Side.Camp);
        var (server, step, seconds) = (castle.Server, castle.Step, castle.SecondsFought);
        (tx as Call)?.AfterReply(() => battles.OrderField(server, field =>
        {
            if (field.Rules is not SiegeRules siege)
                return;
            siege.GoOnFrom(step, seconds);
            siege.BeginAfter(delay);
        }));
    }

    /// <summary>Returns the castle whose siege the player's guild takes part in, and the guild's side. Null if there is
    /// none.</summary>
    internal static (Castle Castle, Besieger Side)? FindSiege(Player player)
    {
        if (player.Guild() is { } guild)
            foreach (var castle in Castle.All(player.Tx))
                if (castle.Besiegers.Find(one => one.GuildSeq == guild.Seq) is { } side)
                    return (castle, side);
        return null;
    }

    /// <summary>Throws a `CallError` if the guild's siege is running or the dungeon below its castle is open.</summary>
    internal static void MustNotBeInBattle(Guild guild)
    {
        var castles = Castle.All(guild.Tx);
        if (IsSiegeOpen(guild.Tx)
            && castles.Exists(castle => !castle.IsDecided && castle.Besiegers.Exists(one => one.GuildSeq == guild.Seq)))
            throw new CallError(ERR_CODE_GUILD_CANNOT_DELETE_IN_GUILD_SIEGE_TIME);
        if (guild.Tx.IsOpen("CLASH_ROYAL") && castles.Exists(castle => castle.Lords == guild.Seq))
            throw new CallError(ERR_CODE_GUILD_CANNOT_DELETE_IN_CLASH_ROTAL_TIME);
    }

    /// <summary>Whether players can enter sieges. Entry opens GUILD_SIEGE_ENTER_SEC seconds before the start.</summary>
    internal static bool IsSiegeOpen(Transaction tx)
        => tx.IsOpenWithin(Kind, tx.Tables.Number("GUILD_SIEGE_ENTER_SEC"));

    // Returns the milliseconds until the siege's fight begins. That is at least 12 seconds, so that other players have
    // time to join.
    static long MillisecondsToSiege(Transaction tx)
    {
        const int gathering = 12;
        var seconds = 0;
        while (!tx.IsOpenWithin(Kind, seconds))
            seconds += 10;
        return (seconds + gathering) * 1000L;
    }

    static Castle? CastleOf(Transaction tx, uint server)
        => server == 0 ? null : tx.All<Castle>().ToList().Find(castle => castle.Server == server);

    [OnDeed]
    static void Note(Player player, GateFell deed) => CastleOf(player.Tx, deed.Server)?.NoteFallenGates(deed.Step, deed.Seconds);

    // Ends the siege with the reported result and rewards the player. Every player reports the result, but only the
    // first report decides about the castle.
    [OnDeed]
    static void Settle(Player player, StageEnded deed)
    {
        if (player.Tx.World.Places.Find(deed.StageIdx)?.STAGE_TYPE != Kind || CastleOf(player.Tx, deed.Server) is not { } castle)
            return;
        castle.Decide(isTaken: deed.Result.IsWon == (deed.Camp == Besieger.Attacks));
        GuildBattleEnds.Settle(player, deed, "GUILD_SIEGE_RESULT", "STAGE", $"{deed.StageIdx}",
            isRewarded: player.Get<GuildMembership>().TakePrizeOf(Kind, castle.Round));
    }
}
