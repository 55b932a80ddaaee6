using rk;

namespace Larkfield.LocalWorld;

static class MorningState
{
    const int FirstFloor = 1211, Floors = 3, Training = 25202, TrainingEntries = 2;

    // Lets a new player begin on the morning after a busy day, with rewards to collect from a pass, attendance and the
    // league, and with yesterday's unused dungeon entries, whose rewards can be bought.
    [StartingState("morning")]
    static void Wake(StartingPlayer start)
    {
        start.Become("quest:1015");
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            player.Grant(new("GLD", 60_000), new("START"), WhenFull.Drop);
            player.Grant(new("GEM", 400), new("START"), WhenFull.Drop);
            player.Grant(new("GM1", 60), new("START"), WhenFull.Drop);
            if (tx.Tables.All<CashProduct>().FirstOrDefault(row => row.FLATRATE_DAY > 0) is { } pass)
                player.Get<Passes>().Begin(pass);
            player.Entries(Training).Use(TrainingEntries);
            for (var floor = FirstFloor; floor < FirstFloor + Floors; floor++)
                player.Did(new StageEnded(floor, new(true, 40, 0, 0, 0, 0)));
            player.AddPvpScore("ARENA", 40, won: true);
            player.AddPvpScore("FIELD", -10, won: false);
            tx.MoveClock(TimeSpan.FromDays(1));
        });
    }
}
