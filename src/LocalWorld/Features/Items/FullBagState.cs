namespace Larkfield.LocalWorld;

static class FullBagState
{
    const int Filler = 11101, Heap = 120, Handful = 12;

    // A starting state for tests and the option `--start`: level 20, in the meadow, with a full bag that contains items
    // of every kind.
    [StartingState("full-bag")]
    static void Make(StartingPlayer start)
    {
        start.Become("meadow:101:20");
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            var (bag, origin) = (player.Get<Bag>(), new Origin("START"));
            player.Grant(new("GLD", 500_000), origin);
            player.Grant(new("GEM", 500), origin);
            foreach (var row in tx.Tables.All<rk.Item>().Where(row => row.Fits(player.MainHero!.HeroIdx) && IsSample(row)))
                player.Grant(Goods.Item(row.ITEM_IDX, !row.IsStack ? 1 : row.USE_TYPE == "HEAL" ? Heap : Handful), origin);
            player.Grant(Goods.Item(Filler, bag.FreeSlots($"INV_{player.MainHero!.HeroIdx}")), origin);
        });
    }

    // Whether a player who starts with the full bag gets this item.
    static bool IsSample(rk.Item row) => row.TAB_TYPE switch
    {
        "ARMOR" => row.GRADE is 2 or 3 or 5,
        "ACCESSORY" => row.GRADE is 1 or 2 or 4,
        "RUNE" or "CRYSTAL" => row.GRADE is 1 or 2 or 3 or 5,
        _ => row.ITEM_TYPE != "RANDOM_OPTION",
    };
}
