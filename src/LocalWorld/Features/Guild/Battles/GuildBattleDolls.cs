using RC;

namespace Larkfield.LocalWorld;

/// <summary>Dolls whose guild has no castle bid the least for one, and all fight beside their guild, five a
/// side.</summary>
[DollRules]
static class GuildBattleDolls
{
    const int MostASide = 5;

    static readonly DollRule[] Rules =
    [
        DollRule.Every(seconds: 60, Bid),
        DollRule.Every(seconds: 4, Fight),
    ];

    static void Bid(DollHand doll)
    {
        var bid = doll.Use(player => player.Guild() is { } guild && guild.Allows(player.UserSeq, GuildRight.Bid)
            && player.Tx.IsOpen("GUILD_BID") && Castle.All(player.Tx, player.WorldId) is var castles
            && !castles.Exists(castle => castle.Lords == guild.Seq || castle.Bids.Exists(bid => bid.GuildSeq == guild.Seq))
                ? (guild.Seq, castles[(int)(guild.Seq % castles.Count)].CastleIdx, player.Tx.Tables.Number("GUILD_SIEGE_MIN_AMOUNT"))
                : default);
        if (bid.Seq != 0)
            doll.Call<guild.siege_bidding_res>(bid.Seq, bid.CastleIdx, bid.Item3);
    }

    // Sends a doll into the field that a person's guild has entered.
    static void Fight(DollHand doll)
    {
        var stage = doll.Use(player => FieldOf(player) is var (stageIdx, server, camp) && IsWanted(player, stageIdx, server, camp)
            ? stageIdx : 0);
        if (stage != 0 && doll.Call<user.enter_field_res>(stage, 0) != null)
            doll.Embody();
    }

    static (int StageIdx, uint Server, uint Camp)? FieldOf(Player doll)
    {
        if (doll.Guild() is not { } guild)
            return null;
        var places = doll.Tx.World.Places;
        if (SiegeCalls.FindSiege(doll) is { Castle: { Server: not 0, IsDecided: false } castle } siege && SiegeCalls.IsSiegeOpen(doll.Tx))
            return (places.FirstOfType("GUILD_SIEGE")!.STAGE_IDX, castle.Server, (uint)siege.Side.Camp);
        if (doll.Tx.IsOpen("GUILD_RVR_ENTER") && RealmBattles.Find(guild) is { Winner: null } battle)
            return (places.FirstOfType("GUILD_RVR")!.STAGE_IDX, battle.Server, (uint)Array.IndexOf(battle.Guilds, guild.Seq) + 1);
        return null;
    }

    // Whether a side of the field has a person to fight beside or against, and a free seat.
    static bool IsWanted(Player doll, int stageIdx, uint server, uint camp)
        => doll.Match() == null && doll.Tx.World.Battles.ServerOf(doll.UserSeq) != server
            && doll.Tx.World.Battles.CrowdOf(server, camp) is (true, < MostASide);
}
