namespace Larkfield.LocalWorld.Battle;

static class TownState
{
    const int Town = 1001;

    // A starting state for tests: the player is in the town and has unlocked everything.
    [StartingState("town")]
    static void Make(StartingPlayer start) => start.World.Store.Use(tx =>
    {
        var player = tx.GetPlayer(start.UserSeq);
        player.Get<BattleState>().LastOpenField = Town;
        QuestStates.OpenAll(player);
    });
}
