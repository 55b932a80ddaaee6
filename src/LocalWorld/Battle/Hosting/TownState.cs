namespace Larkfield.LocalWorld.Battle;

static class TownState
{
    const int Town = 1001;

    /// A new hero among the town's NPCs. "fresh" begins in the lobby, which has none.
    [StartingState("town")]
    static void Make(StartingPlayer start)
        => start.World.Store.Use(tx => tx.GetPlayer(start.UserSeq).Get<BattleState>().LastOpenField = Town);
}
