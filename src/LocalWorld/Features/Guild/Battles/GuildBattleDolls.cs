using RC;

namespace Larkfield.LocalWorld;

/// <summary>Lets dolls take part in guild battles. They bid for castles, and join a battle of their guild when a real
/// player is in it.</summary>
[DollRules]
static class GuildBattleDolls
{
    internal const int MostASide = 5;

    // The number of the camp (team) to which all heroes belong in a field where they fight only monsters.
    const uint OwnCamp = 1;

    static readonly DollRule[] Rules =
    [
        DollRule.Every(seconds: 60, Bid),
        DollRule.Every(seconds: 4, Fight),
    ];

    static void Bid(DollHand doll)
    {
        if (doll.Use(BidFor) is var (guildSeq, castleIdx, gold))
            doll.Call<guild.siege_bidding_res>(guildSeq, castleIdx, gold);
    }

    // Returns the bid for a castle that a doll should make for its guild now, or null for none.
    static (long GuildSeq, int CastleIdx, int Gold)? BidFor(Player doll)
    {
        if (doll.Guild() is not { } guild || !guild.IsLedByDoll() || !guild.Allows(doll.UserSeq, GuildRight.Bid)
            || !doll.Tx.IsOpen("GUILD_BID"))
            return null;
        var gold = doll.Tx.Tables.Number("GUILD_SIEGE_MIN_AMOUNT");
        if (guild.Gold < gold + guild.Savings())
            return null;
        var castles = Castle.All(doll.Tx);
        if (castles.Exists(castle => castle.Lords == guild.Seq || castle.Bids.Exists(bid => bid.GuildSeq == guild.Seq)))
            return null;
        var choice = castles[(int)(guild.Seq % castles.Count)];
        return (guild.Seq, choice.CastleIdx, gold);
    }

    // Sends a doll to a battle in which a real player of its guild takes part.
    static void Fight(DollHand doll)
    {
        var stage = doll.Use(player => FieldOf(player) is var (stageIdx, server, camp) && IsWanted(player, stageIdx, server, camp)
            ? stageIdx : 0);
        if (stage != 0 && doll.Call<user.enter_field_res>(stage, 0) != null)
            doll.Embody();
    }

    // Returns where the doll's guild is fighting now: the stage, the id of the battle server, and the guild's side
    // (camp). Returns null if it isn't fighting.
    static (int StageIdx, uint Server, uint Camp)? FieldOf(Player doll)
    {
        if (doll.Guild() is not { } guild)
            return null;
        var places = doll.Tx.World.Places;
        if (SiegeCalls.FindSiege(doll) is { Castle: { Server: not 0, IsDecided: false } castle } siege && SiegeCalls.IsSiegeOpen(doll.Tx))
            return (places.FirstOfType("GUILD_SIEGE")!.STAGE_IDX, castle.Server, (uint)siege.Side.Camp);
        if (doll.Tx.IsOpen("GUILD_RVR_ENTER") && RealmBattles.Find(guild) is { Winner: null } battle)
            return (places.FirstOfType("GUILD_RVR")!.STAGE_IDX, battle.Server, (uint)Array.IndexOf(battle.Guilds, guild.Seq) + 1);
        return KingsDungeon.OpenFor(doll) is var (dungeon, server) ? (dungeon, server, OwnCamp) : null;
    }

    // Whether this doll should join the battle. A real player must be there, and the doll's side must have room for
    // another hero.
    static bool IsWanted(Player doll, int stageIdx, uint server, uint camp)
        => doll.Match() == null && doll.Tx.World.Battles.ServerOf(doll.UserSeq) != server
            && doll.Tx.World.Battles.CrowdOf(server, camp) is (true, < MostASide);
}
