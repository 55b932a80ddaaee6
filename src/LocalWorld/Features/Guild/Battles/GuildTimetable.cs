namespace Larkfield.LocalWorld;

/// <summary>Begins and ends what guilds do at fixed hours. It runs each minute while anybody plays; what was missed
/// then is done when a player next asks for it.</summary>
static class GuildTimetable
{
    internal static void Update(Transaction tx)
    {
        foreach (var guild in tx.All<Guild>().Where(guild => guild.TreeGrowsUntil > 0 && guild.TreeGrowsUntil <= tx.Now).ToList())
            guild.SeeToTree();
        foreach (var world in Worlds.All)
            if (tx.All<Castle>().Where(castle => castle.WorldId == world.WORLD_ID).Count() > 0)
                Castle.All(tx, world.WORLD_ID);
        KingsDungeon.Close(tx);
        GuildTown.SendStrangersHome(tx);
    }
}
