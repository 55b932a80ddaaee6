namespace Larkfield.LocalWorld;

/// <summary>Test states shortly before or during guild battles. In each, the player is the master of a guild that was
/// founded yesterday. The other members are dolls, and guilds of dolls own the castles.</summary>
static class GuildBattleStates
{
    const int Members = 6, GuildSize = 5, FullChest = 200_000;

    static readonly string[] lords = ["새벽지기", "노을지기"];

    // Test state in which guilds can bid for the castles.
    [StartingState("bid-day")]
    static void BidDay(StartingPlayer start) => Prepare(start, minute: 5, _ => { });

    // Test state in which the player's guild has won the bidding for a castle, and the siege starts in one minute.
    [StartingState("siege-day")]
    static void SiegeDay(StartingPlayer start)
    {
        Prepare(start, minute: 5, guild => Castle.All(guild.Tx)[0].Offer(guild, 50_000));
        start.World.Store.Use(tx => tx.MoveClock(TimeSpan.FromMinutes(24)));
    }

    // Test state in which the player's guild owns the eastern castle, and the dungeon below it is open.
    [StartingState("lord")]
    static void Lord(StartingPlayer start)
        => Prepare(start, minute: 41, guild => Castle.All(guild.Tx)[0].GiveTo(guild));

    static void Prepare(StartingPlayer start, int minute, Action<Guild> then)
    {
        start.Become("veteran");
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            var guild = Guilds.Found(player, "종달길드", Guild.OpenToAll);
            guild.Earn(FullChest);
            var dolls = Enumerable.Range(0, Doll.Count).Reverse().Select(number => tx.GetPlayer(Doll.Find(tx, number)))
                .Where(doll => doll.Guild() == null).ToList();
            var free = new Queue<Player>(dolls);
            for (var i = 0; i < Members; i++)
                Guilds.Join(guild, free.Dequeue());
            foreach (var (name, castle) in lords.Zip(Castle.All(tx)))
                castle.GiveTo(Guilds.Named(tx, name) ?? FoundByDolls(name, free));
            tx.MoveClock(TimeSpan.FromMinutes(24 * 60 + (minute - tx.Time.Minute + 60) % 60) - TimeSpan.FromSeconds(tx.Time.Second));
        });
        start.World.Store.Use(tx => then(tx.GetPlayer(start.UserSeq).Guild()!));
    }

    static Guild FoundByDolls(string name, Queue<Player> free)
    {
        var guild = Guilds.Found(free.Dequeue(), name, Guild.OpenToAll);
        while (guild.Members.Count < GuildSize)
            Guilds.Join(guild, free.Dequeue());
        return guild;
    }
}
