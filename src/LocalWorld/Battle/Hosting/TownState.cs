namespace Larkfield.LocalWorld.Battle;

static class TownState
{
    const int Town = 1001;

    // Starts in the town, with everything that the story unlocks. The state "fresh" starts in the lobby instead, which
    // has no NPCs.
    [StartingState("town")]
    static void Make(StartingPlayer start) => start.World.Store.Use(tx =>
    {
        var player = tx.GetPlayer(start.UserSeq);
        player.Get<BattleState>().LastOpenField = Town;
        QuestStates.OpenAll(player);
    });
}
