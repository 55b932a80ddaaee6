namespace Larkfield.LocalWorld;

/// <summary>Carries out the guild events that are due, such as the growth of a guild's tree or the end of a siege. Runs
/// every minute while anyone is playing.</summary>
static class GuildTimetable
{
    internal static void Update(Transaction tx)
    {
        foreach (var guild in tx.All<Guild>().Where(guild => guild.TreeGrowsUntil > 0 && guild.TreeGrowsUntil <= tx.Now).ToList())
            guild.UpdateTree();
        if (tx.All<Castle>().Any())
            Castle.All(tx);
        KingsDungeon.Close(tx);
        GuildTown.SendStrangersHome(tx);
    }
}
