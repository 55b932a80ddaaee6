namespace Larkfield.LocalWorld;

/// <summary>Prepared game states for trying out gifts, channels and the field boss.</summary>
static class WorldStates
{
    const int Town = 1001, Tea = 10001, Cap = 10101, LampOil = 10102, BakersRing = 12701;

    // The player is in town, and his bag contains gifts that the NPCs there like.
    [StartingState("gifts")]
    static void WithGifts(StartingPlayer start)
    {
        start.Become("town");
        start.World.Store.Use(tx =>
        {
            foreach (var gift in (Goods[])[Goods.Item(Tea, 6), Goods.Item(Cap, 40), Goods.Item(LampOil, 12),
                Goods.Item(BakersRing)])
                tx.GetPlayer(start.UserSeq).Grant(gift, new("START"));
        });
    }

    // A starting state in which the second channel of the town is full.
    [StartingState("crowded")]
    static void Crowded(StartingPlayer start)
    {
        start.Become("town");
        start.World.Store.Use(tx =>
        {
            for (var i = 1; i <= tx.Tables.Get<rk.Stage>(Town).CHANNEL_MAX_USER; i++)
            {
                var guest = NewPlayers.Create(tx, $"guest-{i}", tx.GetPlayer(start.UserSeq).WorldId, $"손님{i}");
                guest.GoOnline();
                guest.Admit(Town, channel: 2);
            }
        });
    }

    // A starting state like "meadow", with the same arguments, but at the time when the field boss appears.
    [StartingState("boss")]
    static void AtBossTime(StartingPlayer start)
    {
        start.Become($"meadow:{start.Argument}");
        start.World.Store.Use(tx =>
        {
            var minute = int.Parse(tx.Tables.All<rk.FieldBossSetting>()[0].SPAWN_AT!) % 100;
            tx.MoveClock(TimeSpan.FromMinutes((minute - tx.Time.Minute + 60) % 60));
        });
    }
}
