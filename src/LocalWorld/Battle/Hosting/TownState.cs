namespace Larkfield.LocalWorld.Battle;

static class TownState
{
    const int Town = 1001;

    // Lets the player start in the town, with everything unlocked that the story unlocks.
    [StartingState("town")]
    static void Make(StartingPlayer start) => start.World.Store.Use(tx =>
    {
        var player = tx.GetPlayer(start.UserSeq);
        player.Get<BattleState>().LastOpenField = Town;
        QuestStates.OpenAll(player);
    });
}
