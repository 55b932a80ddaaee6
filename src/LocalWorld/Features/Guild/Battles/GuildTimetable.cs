namespace Larkfield.LocalWorld;

/// <summary>Processes the scheduled guild events: trees, castles, the dungeons below them, and guild towns. Runs every
/// minute while anyone is playing. Trees and castles are also updated when a player requests them.</summary>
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
