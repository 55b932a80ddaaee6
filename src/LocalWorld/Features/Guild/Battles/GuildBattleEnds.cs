using rk;

namespace Larkfield.LocalWorld;

/// <summary>Rewards the players after a guild war or siege, and tells them the result.</summary>
static class GuildBattleEnds
{
    /// <summary>Gives a player the rewards for the battle's result (1 won, 0 draw, -1 lost), and sends the result to
    /// the client. `push` is the type of this message. `system` and `key` select the rows of the table
    /// REWARD. Without `isRewarded`, the player only learns the result.</summary>
    internal static void Settle(Player player, StageEnded deed, string push, string system, string key, bool isRewarded = true)
    {
        var result = deed.Result.Number;
        var goods = player.Tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SUB_SYSTEM_TYPE), (system, key))
            .Where(row => isRewarded && row.SYSTEM_KEY == result).Select(row => Goods.From(row, player.MainHero?.Level ?? 1)).ToList();
        foreach (var one in goods)
            player.Grant(one, new("GUILD_BATTLE", deed.StageIdx), WhenFull.Mail);
        player.TellResult(push, result, deed.Result.Ending, StageStatistics.Text(player.Tx, deed.Result), goods);
    }

    /// <summary>Sends a message to everybody in the guild's town.</summary>
    internal static void TellTown(this Guild guild, vq.IServerMessage message)
    {
        if (guild.Tx.Find<GuildTown>(guild.Seq) is not { Server: not 0 and var server })
            return;
        var battles = guild.Tx.World.Battles;
        guild.Tx.AfterCommit(() => battles.OrderField(server, field => field.TellAll(message)));
    }
}
