namespace Larkfield.LocalWorld.Battle;

static class TownState
{
    const int Town = 1001;

    // A new hero among the town's NPCs, with everything open that waits for the story. "fresh" begins in the lobby, which
    // has no NPCs, before the first quest.
    [StartingState("town")]
    static void Make(StartingPlayer start) => start.World.Store.Use(tx =>
    {
        var player = tx.GetPlayer(start.UserSeq);
        player.Get<BattleState>().LastOpenField = Town;
        QuestStates.OpenAll(player);
    });
}
