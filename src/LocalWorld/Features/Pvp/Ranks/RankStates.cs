namespace Larkfield.LocalWorld;

static class RankStates
{
    // A starting state for tests and the option `--start`: the player has fought other players yesterday and today, and
    // can claim the reward of yesterday's league.
    [StartingState("league")]
    static void Fought(StartingPlayer start)
    {
        start.Become("veteran");
        Fight(start, 90, -20, 60);
        start.World.Store.Use(tx => tx.MoveClock(TimeSpan.FromDays(1)));
        Fight(start, 20, -15, 25);
    }

    static void Fight(StartingPlayer start, params int[] changes) => start.World.Store.Use(tx =>
    {
        var player = tx.GetPlayer(start.UserSeq);
        foreach (var change in changes)
        {
            player.AddPvpScore("ARENA", change, won: change > 0);
            player.AddPvpScore("FIELD", change / 2, won: change > 0);
        }
    });
}
