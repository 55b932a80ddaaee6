namespace Larkfield.LocalWorld;

/// <summary>What the guilds' hours bring by themselves. Each minute while anybody plays; the rest is made up for by who
/// looks.</summary>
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
