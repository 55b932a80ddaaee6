namespace Larkfield.LocalWorld;

/// <summary>The starting state "member" for tests and `./play --start`: a new game in which the player already belongs
/// to a guild.</summary>
static class GuildStates
{
    // A starting state in which the player joined a guild yesterday as an ordinary member.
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

    // Returns the guild's founder, an offline player who has unlocked the whole game. Created on the first call.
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
