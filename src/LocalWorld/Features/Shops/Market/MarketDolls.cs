namespace Larkfield.LocalWorld;

/// <summary>The behaviour of dolls on the market. Each doll always offers two items, and buys cheap items from real
/// players.</summary>
[DollRules]
static class MarketDolls
{
    // A doll offers `Stalls` items at a time, and looks for cheap items among the `Seen` newest offers, half of which may be
    // the dolls' own. Percentages refer to the price that the game itself pays for an item. TradeSalePage tells the players
    // `BargainInPercent`.
    const int Stalls = 2, LevelsPerGrade = 6, PriceInPercent = 400, BargainInPercent = 200, Seen = 120;
    // The price that the game pays grows much more slowly with the grade than an item's worth. So for gear, runes and
    // crystals, dolls double their price with each grade above `CheapGrade`, and don't sell the best ones.
    const int CheapGrade = 2, HighestGrade = 4;
    // Dolls leave a new listing to real players for `PatienceSeconds`, and in a shared world for `SharedPatienceSeconds`,
    // because there it may be meant for a friend, also if he is the world's owner and next plays alone. They are given the
    // money for any item that costs up to `HighestPrice`.
    const long PatienceSeconds = 30, SharedPatienceSeconds = 24 * 3600, HighestPrice = 200_000;

    static readonly Origin Found = new("DOLL");

    static readonly DollRule[] Rules = [DollRule.Every(10, Offer), DollRule.Every(30, Shop), DollRule.Every(60, Fetch)];

    static void Offer(DollHand doll)
    {
        for (var free = Stalls - doll.Use(player => Market.OnSaleBy(player).Count()); free > 0; free--)
            if (doll.Use(player => Choose(player, doll.Chance)) is { Item: not 0 } ware)
                doll.Call<RC.trade.register_trade_item_res>(ware.Item, ware.Count, ware.Price);
    }

    // Takes off the market what dolls offer above `HighestGrade`. Old worlds have no such limit.
    [Upgrade(5)]
    static void WithdrawBest(Transaction tx)
    {
        foreach (var ware in tx.All<Listing>().Where(ware => ware.SoldAt == 0 && ware.Grade > HighestGrade).ToList())
            if (tx.Find<Doll>(ware.Seller) != null)
                Market.Drop(tx, ware);
    }

    // Chooses an item that a doll will sell on the market. If his bag contains nothing to sell, adds a random item
    // first. `Item` is 0 if the bag is full.
    static (long Item, int Count, int Price) Choose(Player doll, Random chance)
    {
        var (tables, bag) = (doll.Tx.Tables, doll.Get<Bag>());
        var item = bag.Items.FirstOrDefault(item => IsWare(bag.RowOf(item)) && item.Place != Item.InUse && !bag.IsWorn(item));
        if (item == null)
        {
            var best = 1 + (doll.MainHero?.Level ?? 1) / LevelsPerGrade;
            var wares = tables.All<rk.Item>().Where(row => IsWare(row) && row.GRADE <= best).ToList();
            var found = wares[chance.Next(wares.Count)];
            doll.Grant(Goods.Item(found.ITEM_IDX, found.IsStack ? chance.Next(2, 30) : 1), Found, WhenFull.Drop);
            item = bag.Items.LastOrDefault(item => item.ItemIdx == found.ITEM_IDX);
        }
        if (item == null)
            return default;
        var row = bag.RowOf(item);
        item.MaxTier = Math.Min(item.MaxTier, tables.Number("ITEM_TRADE_AVAIL_MAX_TIER"));
        var price = PriceOf(row) * chance.Next(80, 130) / 100;
        return (item.Seq, Math.Min(item.Count, tables.Number("TRADE_MATERIAL_MAX_CNT", 1)),
            Math.Clamp(price, row.TRADE_COST_MIN_VALUE, row.TRADE_COST_MAX_VALUE));
    }

    static int PriceOf(rk.Item row)
        => row.SELL_COST_VALUE * PriceInPercent / 100 << (row.IsStack ? 0 : Math.Max(0, row.GRADE - CheapGrade));

    static bool IsWare(rk.Item row)
        => row is { TRADE_YN_BASE: "Y", IsCollection: false, SELL_COST_VALUE: > 0, GRADE: <= HighestGrade };

    // Makes a doll buy a cheap item that a real player offers.
    static void Shop(DollHand doll)
    {
        var bargain = doll.Use(player =>
        {
            var tx = player.Tx;
            var sharedBefore = tx.Now - SharedPatienceSeconds;
            var listedBefore = tx.World.IsShared ? sharedBefore : tx.Now - PatienceSeconds;
            var found = tx.All<Listing>().Where(listing => listing.SoldAt == 0 && listing.ListedAt <= listedBefore)
                .OrderByDescending(listing => listing.ListedAt).Page(0, Seen).Find(listing => tx.Find<Doll>(listing.Seller) == null
                    && (!listing.WasShared || listing.ListedAt <= sharedBefore)
                    && listing.Price <= HighestPrice && tx.Tables.Find<rk.Item>(listing.ItemIdx) is { } ware
                    && (long)listing.PriceOne * 100 <= (long)ware.SELL_COST_VALUE * BargainInPercent);
            if (found != null && player.Balance(found.Currency) < found.Price)
                // Dolls earn no money, so give this one the price of the item that it wants to buy.
                player.Grant(new(found.Currency, found.Price), Found, WhenFull.Drop);
            return found?.Seq ?? 0;
        });
        if (bargain != 0)
            doll.Call<RC.trade.buy_trade_item_res>(bargain);
    }

    static void Fetch(DollHand doll)
    {
        foreach (var listing in doll.Call<RC.trade.my_purchase_trade_list_res>(1)?.trade_list ?? [])
            doll.Call<RC.trade.get_trade_item_res>(listing.TRADE_SEQ);
    }
}
