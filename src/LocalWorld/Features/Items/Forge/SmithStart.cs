namespace Larkfield.LocalWorld;

/// <summary>The starting state "smith" for tests and the option `--start`: the player has a lot of gold, and items for
/// every mode of the forge.</summary>
static class SmithStart
{
    const int RareSword = 13101, MythicSword = 16101;

    static readonly (int ItemIdx, int Count)[] Supplies =
    [
        // Materials for raising the levels of items.
        (10111, 20), (10112, 20), (10113, 20), (11101, 2), (12101, 2), (12201, 1), (12701, 1),
        (10121, 6), (10123, 8),   // Materials with which the forge raises the grade of items.
        (10102, 99), (10103, 80), (10104, 60), (10105, 12),   // Materials for recipes.
        (16121, 3), (16131, 2),   // Items for fusing equipment.
        // Items whose grade the forge can raise: runes, crystals, skins and a pet.
        (10311, 7), (10321, 2), (10411, 7), (10421, 2), (10501, 6), (10511, 1), (10601, 1),
    ];

    [StartingState("smith")]
    static void Make(StartingPlayer start) => start.World.Store.Use(tx =>
    {
        var player = tx.GetPlayer(start.UserSeq);
        QuestStates.OpenAll(player);
        player.Grant(new("GLD", 500_000), new("START"));
        foreach (var (itemIdx, count) in Supplies)
            player.Grant(Goods.Item(itemIdx, count), new("START"), WhenFull.Exceed);
        var topLevel = tx.Tables.Number("ITEM_LEVELUP_MAX");
        Forge(RareSword, topLevel, tier: 0);
        Forge(RareSword, level: 1, tier: 5);
        Forge(MythicSword, topLevel, tx.Tables.Number("ITEM_MASTERPIECE_TIER"));

        void Forge(int itemIdx, int level, int tier)
        {
            var gear = player.Get<Bag>().Create(tx.Tables.Get<rk.Item>(itemIdx));
            (gear.Level, gear.Tier) = (level, tier);
        }
    });
}
