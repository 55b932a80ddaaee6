namespace Larkfield.LocalWorld;

/// <summary>The starting state "market": the player has level 20, money and items to sell, and six other players offer
/// items.</summary>
static class MarketStart
{
    const int Level = 20;

    static readonly string[] Neighbours = ["방앗간솔", "느티", "달래", "마루", "조약돌", "반달"];

    // The items that the player has in this starting state.
    static readonly (int ItemIdx, int Count)[] Supplies =
        [(12101, 1), (13101, 1), (13201, 1), (12601, 1), (13701, 1), (10413, 1), (10312, 1), (10111, 40), (10103, 25), (10002, 30)];

    [StartingState("market")]
    static void Make(StartingPlayer start)
    {
        start.Become($"meadow:101:{Level}");
        start.World.Store.Use(tx =>
        {
            var player = tx.GetPlayer(start.UserSeq);
            player.Grant(new("GLD", 200_000), new("START"));
            player.Grant(new("GEM", 2_000), new("START"));
            player.Grant(new("GM1", 500), new("START"));
            foreach (var (itemIdx, count) in Supplies)
                Give(player, tx.Tables.Get<rk.Item>(itemIdx), count);
            if (tx.All<Listing>().Where(listing => listing.SoldAt == 0).Any())
                // The market already has items for sale, so don't create simulated sellers.
                return;
            var neighbours = Neighbours
                .Select(name => NewPlayers.Create(tx, $"neighbour-{name}", player.WorldId, name)).ToList();
            for (var stalls = tx.Tables.Number("TRADE_BASE_REGIST_CNT"); stalls > 0; stalls--)
                neighbours.ForEach(OfferSomething);
        });
    }

    // Offers a random item on the market for a doll, at 2.5 to 7 times the price that a shop pays for it.
    static void OfferSomething(Player neighbour)
    {
        var tx = neighbour.Tx;
        var wares = tx.Tables.All<rk.Item>().Where(row => row is { KEEP_TYPE: "ALL", IsCollection: false, GRADE: < 6 }).ToList();
        var row = tx.Chance.Pick(wares, row => 7 - row.GRADE);
        var count = row.IsStack ? tx.Chance.Between(2, 30) : 1;
        var price = (int)((long)row.SELL_COST_VALUE * tx.Chance.Between(250, 700) / 1000 * 10);
        Market.Offer(neighbour, Give(neighbour, row, count).Seq, count,
            Math.Clamp(price, row.TRADE_COST_MIN_VALUE, row.TRADE_COST_MAX_VALUE));
    }

    // Gives a player an item to sell. Gear gets a random level, and a random tier that the market allows.
    static Item Give(Player player, rk.Item row, int count)
    {
        var (bag, chance) = (player.Get<Bag>(), player.Tx.Chance);
        player.Grant(Goods.Item(row.ITEM_IDX, count), new("START"));
        var item = bag.Items.Last(item => item.ItemIdx == row.ITEM_IDX);
        if (!row.IS_EQUIP_ITEM)
            return item;
        item.MaxTier = Math.Min(item.MaxTier, player.Tx.Tables.Number("ITEM_TRADE_AVAIL_MAX_TIER"));
        (item.Level, item.Tier) = (chance.Between(1, 8), Math.Min(chance.Between(0, 3), item.MaxTier));
        return item;
    }
}
