namespace Larkfield.LocalWorld;

/// <summary>Starting states in which the player belongs to a guild or can found one.</summary>
static class GuildStates
{
    // The player has level 16 and has been an ordinary member of a guild since yesterday.
    [StartingState("member")]
    static void Member(StartingPlayer start)
    {
        start.Become("quest:1010");
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            var founder = Founder(tx, player.WorldId);
            var guild = founder.Guild() ?? Guilds.Found(founder, "등불지기", Guild.OpenToAll);
            guild.Notice = "등불은 문 앞에 하나씩. 기름은 금고 옆 선반에 있습니다.";
            Guilds.Join(guild, player);
            tx.MoveClock(TimeSpan.FromDays(1));
        });
    }

    // Creates another person's player, who has finished the story and is offline.
    static Player Founder(Transaction tx, int worldId)
    {
        const string pid = "guild-founder";
        if (Player.OfAccount(tx, pid).FirstOrDefault() is { } known)
            return known;
        var founder = NewPlayers.Create(tx, pid, worldId, "등대지기");
        QuestStates.OpenAll(founder);
        founder.GoOnline();
        founder.GoOffline();
        return founder;
    }
}
