using RC;
using rk;

namespace Larkfield.LocalWorld;

static class MarketCalls
{
    const string System = "MAIN_TRADE";
    // How many of a player's latest sales, and of his latest purchases, the server reads for their list. Two friends could
    // trade with each other all day, and all players would wait for that list.
    const int MostOwnTrades = 500;

    [Handler]
    static trade.trade_list_res Search(Call call, int page, int category, string name, string orderBy, string direction)
    {
        Market.Sweep(call);
        var listings = new MarketSearch(call, category, name).Page(page, orderBy, direction == "DESC");
        return new() { _0 = Records(call, listings), _1 = Items(listings), _2 = Slots(listings), _3 = true };
    }

    [Handler]
    static trade.my_trade_list_res ListOwn(Call call, int page)
    {
        Market.Sweep(call);
        // Return all listings on the first page, because the client counts them to calculate how many more the player
        // can offer.
        // The newest come first: `SoldAt` is 0 for all of them, and equal entities are sorted by `Seq`.
        var listings = Market.OnSaleBy(call.Player).OrderByDescending(listing => listing.SoldAt).ToList();
        if (page > 1)
            listings.Clear();
        return new() { _0 = Records(call, listings), _1 = Items(listings), _2 = Slots(listings), _3 = true };
    }

    [Handler]
    static trade.my_purchase_trade_list_res ListPurchases(Call call, int page)
    {
        var listings = PageOf(call, Purchases(call), page, "BUY_LIST");
        return new() { _0 = Records(call, listings), _1 = Items(listings), _2 = Slots(listings), _3 = true };
    }

    [Handler]
    static trade.trade_history_list_res ListSales(Call call, int page, string name)
    {
        var listings = PageOf(call, Sales(call, name), page, "HISTORY");
        return new() { _0 = Records(call, listings), _1 = Items(listings), _2 = Slots(listings), _3 = true };
    }

    [Handler]
    static trade.my_trade_history_list_res ListOwnTrades(Call call, int page, string name)
    {
        var listings = OwnTrades(call, name).Chunk(MarketSearch.PageSize(call, "MY_HISTORY"))
            .ElementAtOrDefault(Math.Max(1, page) - 1) ?? [];
        return new() { _0 = Records(call, listings), _1 = Items(listings), _2 = Slots(listings), _3 = true };
    }

    [Handler]
    static trade.get_total_trade_page_res CountPages(Call call, string list, int category, string name)
    {
        var pages = list switch
        {
            "SEARCH" => new MarketSearch(call, category, name).Pages,
            "BUY_LIST" => PagesFor(Purchases(call).Count()),
            "HISTORY" => PagesFor(Sales(call, name).Count()),
            "MY_HISTORY" => PagesFor(OwnTrades(call, name).Count),
            _ => 1,
        };
        return new() { _0 = pages, _1 = true };

        int PagesFor(int count) => MarketSearch.PagesFor(count, MarketSearch.PageSize(call, list));
    }

    [Handler]
    static trade.register_trade_item_res Offer(Call call, long itemSeq, int count, int price)
    {
        call.Player.MustHaveOpened(System);
        Market.Offer(call.Player, itemSeq, count, price);
        return new() { _0 = true };
    }

    [Handler]
    static trade.buy_trade_item_res Buy(Call call, long seq)
    {
        call.Player.MustHaveOpened(System);
        Market.Buy(call.Player, seq);
        return new();
    }

    [Handler]
    static trade.cancel_trade_item_res Withdraw(Call call, long seq)
    {
        Market.Withdraw(call.Player, seq);
        return new() { _0 = true };
    }

    [Handler]
    static trade.get_trade_item_res Collect(Call call, long seq)
    {
        Market.Collect(call.Player, seq);
        return new() { _0 = true };
    }

    [Handler]
    static trade.load_trade_item_info_res Describe(Call call, long seq)
        => new() { _0 = Items([call.Find<Listing>(seq) ?? throw new CallError(ERR_CODE_TRADE_NO_ITEM)])[0] };

    // --- Lists of purchases and sales

    static List<Listing> PageOf(Call call, Query<Listing> listings, int page, string list)
    {
        var size = MarketSearch.PageSize(call, list);
        return listings.OrderByDescending(listing => listing.SoldAt).Page((Math.Max(1L, page) - 1) * size, size);
    }

    // Returns the items that the player has bought but not yet collected.
    static Query<Listing> Purchases(Call call)
        => call.All<Listing>().Where(listing => listing.Buyer == call.UserSeq && listing.SoldAt > 0 && !listing.IsCollected);

    // Returns the items that were recently sold on the market and whose name contains the text.
    static Query<Listing> Sales(Call call, string name)
    {
        var since = call.Now - Market.Days(call, "TRADE_HISTORY_DAY");
        var sales = call.All<Listing>().Where(listing => listing.SoldAt > since);
        if (MarketSearch.Named(call, name)?.Select(item => item.ITEM_IDX).ToList() is { } named)
            sales = sales.Where(listing => named.Contains(listing.ItemIdx));
        return sales;
    }

    // Returns the player's recent purchases and sales whose item name contains the text, latest first.
    static List<Listing> OwnTrades(Call call, string name)
    {
        var since = call.Now - Market.Days(call, "TRADE_MY_HISTORY_DAY");
        var named = MarketSearch.Named(call, name)?.Select(item => item.ITEM_IDX).ToHashSet();
        var sold = Latest(call.All<Listing>().Where(listing => listing.Seller == call.UserSeq && listing.SoldAt > since));
        var bought = Latest(call.All<Listing>().Where(listing => listing.Buyer == call.UserSeq && listing.SoldAt > since));
        return [.. sold.Concat(bought).Where(listing => named?.Contains(listing.ItemIdx) != false)
            .OrderByDescending(listing => (listing.SoldAt, listing.Seq))];

        static List<Listing> Latest(Query<Listing> trades) => trades.OrderByDescending(listing => listing.SoldAt).Page(0, MostOwnTrades);
    }

    // --- Conversion to the client's records

    static Trade[] Records(Call call, IEnumerable<Listing> listings) => [.. listings.Select(listing => new Trade
    {
        TRADE_SEQ = listing.Seq,
        SELLER_USER_SEQ = listing.Seller,
        SELLER_USER_NAME = listing.SellerName,
        BUYER_USER_SEQ = listing.Buyer,
        TRADE_ITEM_IDX = listing.ItemIdx,
        TRADE_ITEM_SEQ = listing.Parcel.Item.Seq,
        ITEM_CNT = listing.Count,
        PRICE_ONE = listing.PriceOne,
        PRICE_ALL = int.CreateSaturating(listing.Price),
        STATUS = listing.SoldAt == 0 ? "SELLING" : listing.IsCollected ? "FINISHED" : "BUYED",
        BUYER_STATUS = listing.SoldAt == 0 ? "" : listing.IsCollected ? "FINISHED" : "BUYED",
        C_AT = AsDate(listing.ListedAt),
        U_AT = AsDate(Math.Max(listing.ListedAt, listing.SoldAt)),
        B_AT = AsDate(listing.SoldAt),
        GRADE = listing.Grade,
        MAX_TIER = listing.Parcel.Item.MaxTier,
        EXPIRE_YN = "N",   // Always "N", because `Market.Sweep` removes expired listings.
        ITEM_TYPE = call.Tables.Find<rk.Item>(listing.ItemIdx)?.ITEM_TYPE,
    })];

    // Describes the listed items for the client. Each is followed by its random options, which are stored as items too.
    static TradeItem[] Items(IEnumerable<Listing> listings) => [.. listings.SelectMany(listing => listing.Parcel.Options
        .Select(option => Record(listing, option, listing.Parcel.Item.Seq)).Prepend(Record(listing, listing.Parcel.Item, 0)))];

    static TradeItem Record(Listing listing, Item item, long parentSeq)
    {
        var row = listing.Tx.Tables.Find<rk.Item>(item.ItemIdx) ?? new();
        return new()
        {
            TRADE_ITEM_SEQ = item.Seq,
            TRADE_SEQ = listing.Seq,
            USER_SEQ = listing.Seller,
            ITEM_IDX = item.ItemIdx,
            ITEM_TYPE_IDX = row.ITEM_TYPE_IDX,
            ITEM_GRADE = row.GRADE,
            ITEM_CNT = item.Count,
            PARENT_SEQ = parentSeq,
            LEVEL = item.Level,
            LEVEL_EXP = item.Exp,
            TIER = item.Tier,
            MAX_TIER = item.MaxTier,
            C_AT = AsDate(listing.ListedAt),
            DELETED = "N",
            INVEN_TYPE = item.Place,
            STACK_TYPE = row.STACK_TYPE ?? "",
            STATUS_AT = AsDate(listing.ListedAt),
            ITEM_EQUIP_SCORE = Gear.ScoreOf(listing.Tx.Tables, item),
        };
    }

    static TradeItemOpt[] Slots(IEnumerable<Listing> listings)
        => [.. from listing in listings
               from slot in listing.Parcel.Item.Slots
               select new TradeItemOpt
               {
                   OPT_SEQ = slot.Seq,
                   TRADE_SEQ = listing.Seq,
                   TRADE_ITEM_SEQ = slot.ItemSeq,
                   USER_SEQ = listing.Seller,
                   SLOT_IDX = slot.Index,
                   SLOT_CONDITION = slot.Condition,
                   OPT_ITEM_SEQ = slot.HeldSeq,
                   DELETED = "N",
                   U_AT = AsDate(listing.ListedAt),
               }];

    static DateTime AsDate(long seconds) => DateTimeOffset.FromUnixTimeSeconds(seconds).UtcDateTime;
}
