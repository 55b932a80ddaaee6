namespace Larkfield.LocalWorld;

/// <summary>Does what is due for guilds at fixed times: trees, castles, the dungeons below them, and the guild towns.
/// Runs each minute while anybody plays. Trees and castles also catch up when a player asks for them.</summary>
static class GuildTimetable
{
    internal static void Update(Transaction tx)
    {
        foreach (var guild in tx.All<Guild>().Where(guild => guild.TreeGrowsUntil > 0 && guild.TreeGrowsUntil <= tx.Now).ToList())
            guild.UpdateTree();
        foreach (var world in Worlds.All)
            if (tx.All<Castle>().Where(castle => castle.WorldId == world.WORLD_ID).Count() > 0)
                Castle.All(tx, world.WORLD_ID);
        KingsDungeon.Close(tx);
        GuildTown.SendStrangersHome(tx);
    }
}
