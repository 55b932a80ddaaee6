using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The guild's town, a field shared by its members. It has the same `Seq` as the guild.</summary>
[Saved("guild_towns", UntilRestart = true)]
public sealed class GuildTown : Entity
{
    // How many seconds a player may stay in the town after leaving the guild.
    const int TimeToLeave = 30;

    /// <summary>The number of the town's field on the battle server; 0 until a guild member has entered the
    /// town.</summary>
    public uint Server { get; set; }

    [Handler]
    static user.enter_guild_res Enter(Call call)
    {
        var (player, guild) = (call.Player, call.Player.OwnGuild());
        Gates.MustMayGoHome(player);
        var stage = call.Tables.Where((Stage row) => row.STAGE_TYPE, "GUILD_TOWN").First();
        var town = call.FindOrAdd<GuildTown>(guild.Seq);
        if (town.Server == 0)
            town.Server = call.World.Battles.NewPrivateId();
        var to = player.Admit(stage.STAGE_IDX, server: town.Server);
        return new() { _0 = true, _1 = to.StageIdx, _2 = to.Server, _3 = to.Level };
    }

    /// <summary>Sends players to the public town if they are in the town of a guild that isn't their own.</summary>
    internal static void SendStrangersHome(Transaction tx)
    {
        var (battles, towns) = (tx.World.Battles, tx.All<GuildTown>().ToList());
        foreach (var stage in tx.Tables.Where((Stage row) => row.STAGE_TYPE, "GUILD_TOWN"))
            foreach (var guest in tx.All<Player>()
                .Where(player => player.IsOnline && player.Stage == stage.STAGE_IDX).ToList())
            {
                var own = guest.Get<GuildMembership>();
                var town = towns.Find(town => town.Server == battles.ServerOf(guest.UserSeq));
                if (town == null || town.Seq == own.GuildSeq || own.LeftAt + TimeToLeave > tx.Now)
                    continue;
                guest.SendToTown();
            }
    }
}
