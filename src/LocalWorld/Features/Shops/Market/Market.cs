namespace Larkfield.LocalWorld;

/// <summary>The player has put an item on sale on the market.</summary>
public sealed record Offered(int ItemIdx, int Count) : Deed;
public sealed record BoughtOnMarket(int ItemIdx, int Count) : Deed;

/// <summary>Puts items on sale on the market, sells them and takes them back. Sellers receive the money, and items that
/// nobody bought in time, by mail.</summary>
static class Market
{
    const string SenderName = "거래중개소";
    // The maximum number of old listings of each kind that one `Sweep` removes.
    const int SweptAtOnce = 20;

    public static Listing Offer(Player player, long itemSeq, int count, int priceOne)
    {
        var (tx, bag) = (player.Tx, player.Get<Bag>());
        var item = bag.Spare(itemSeq);
        var row = bag.RowOf(item);
        CheckItem(tx, bag, item, row);
        player.Get<QuestLog>().MustSpare(item, count, use: "OFFERED");
        // Checks the limits again on the server. The client shows the same ones to the player.
        if (priceOne < Math.Max(1, row.TRADE_COST_MIN_VALUE) || priceOne > row.TRADE_COST_MAX_VALUE
            || count < 1 || count > tx.Tables.Number("TRADE_MATERIAL_MAX_CNT", 1) || !row.IsStack && count != 1
            || (long)count * priceOne > int.MaxValue)   // The client's records store the total price as an int.
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        if (count > item.Count)
            throw new CallError(ERR_CODE_ITEM_NOT_ENOUGH);
        if (OnSaleBy(player).Count() >= tx.Tables.Number("TRADE_BASE_REGIST_CNT") + player.VipValue("V_TRADE_ADD_CNT"))
            throw new CallError(ERR_CODE_TRADE_REGISTER_COUNT_OVER);
        var percent = player.VipValue("V_TRADE_COMMISION") is > 0 and var reduced
            ? reduced : tx.Tables.Number("TRADE_BASE_COMMISION");
        var listing = tx.Add(new Listing
        {
            Seller = player.UserSeq, SellerName = player.Name, ItemIdx = row.ITEM_IDX, Tab = row.TAB_TYPE, Grade = row.GRADE,
            PriceOne = priceOne, Currency = row.TRADE_COST_TYPE!, ListedAt = tx.Now, Parcel = bag.Pack(item, count),
            Commission = Math.Min((long)count * priceOne * percent / 100, (long)count * priceOne), WasShared = tx.World.IsShared,
        });
        tx.Get<Stock>().Add(row.ITEM_IDX, 1);
        player.Did(new Offered(row.ITEM_IDX, count));
        return listing;
    }

    // Rejects the call if the item can't be sold on the market.
    static void CheckItem(Transaction tx, Bag bag, Item item, rk.Item row)
    {
        if (row.IsCollection)
            throw new CallError(ERR_CODE_TRADE_CAANOT_REGISTER_COLLECTION_ITEM);
        if (row.TRADE_YN_BASE != "Y" || string.IsNullOrEmpty(row.TRADE_COST_TYPE)
            || item.MaxTier > tx.Tables.Number("ITEM_TRADE_AVAIL_MAX_TIER", int.MaxValue))
            throw new CallError(ERR_CODE_TRADE_CAANOT_REGISTER_BOUNDED_ITEM);
        if (item.Slots.Exists(slot => slot.Index >= 0 && slot.HeldSeq != 0))
            throw new CallError(ERR_CODE_TRADE_CAANOT_REGISTER_CRYSTAL_ATTACHED);
    }

    public static void Buy(Player player, long seq)
    {
        var (tx, listing) = (player.Tx, Find(player.Tx, seq));
        if (listing.SoldAt != 0)
            throw new CallError(ERR_CODE_TRADE_ALREADY_SELLED);
        if (listing.Seller == player.UserSeq)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS, "자신이 등록한 상품은 구매할 수 없습니다.");
        CheckTime(tx, listing);
        player.Pay(listing.Currency, listing.Price);
        (listing.SoldAt, listing.Buyer) = (tx.Now, player.UserSeq);
        tx.Get<Stock>().Add(listing.ItemIdx, -1);
        if (tx.FindPlayer(listing.Seller) is { } seller)
            seller.Mailbox().Send(new()
            {
                From = SenderName, Text = "TRADE_SELL_GOLD", Goods = new(listing.Currency, listing.Price - listing.Commission),
            });
        player.Did(new BoughtOnMarket(listing.ItemIdx, listing.Count));
    }

    /// <summary>Puts an item that the player has bought into the main hero's bag.</summary>
    public static void Collect(Player player, long seq)
    {
        var (bag, listing) = (player.Get<Bag>(), Find(player.Tx, seq));
        if (listing.Buyer != player.UserSeq || listing.IsCollected)
            throw new CallError(ERR_CODE_TRADE_NO_ITEM);
        var heroIdx = player.MainHero?.HeroIdx ?? 0;
        if (!bag.RowOf(listing.Parcel.Item).Fits(heroIdx))
            throw new CallError(ERR_CODE_CANNOT_RECEIVE_THIS_HERO);
        Return(bag, listing, heroIdx);
        listing.IsCollected = true;
        player.Did(new Gained(Goods.Item(listing.ItemIdx, listing.Count), new("TRADE", seq)));
    }

    /// <summary>Takes an unsold item of the player off the market, and puts it back into the bag of its hero.</summary>
    public static void Withdraw(Player player, long seq)
    {
        var listing = Find(player.Tx, seq);
        if (listing.Seller != player.UserSeq)
            throw new CallError(ERR_CODE_TRADE_NO_ITEM);
        if (listing.SoldAt != 0)
            throw new CallError(ERR_CODE_TRADE_ALREADY_SELLED);
        CheckTime(player.Tx, listing);
        Return(player.Get<Bag>(), listing, listing.Parcel.Item.HeroIdx);
        Drop(player.Tx, listing);
    }

    public static Query<Listing> OnSaleBy(Player player)
        => player.Tx.All<Listing>().Where(listing => listing.Seller == player.UserSeq && listing.SoldAt == 0);

    /// <summary>Returns items that weren't sold in time to their sellers. Deletes old sales whose item was collected.
    /// Processes only a limited number per call.</summary>
    public static void Sweep(Transaction tx)
    {
        var listedBefore = EndedBefore(tx);
        foreach (var listing in tx.All<Listing>().Where(listing => listing.SoldAt == 0 && listing.ListedAt < listedBefore)
            .Page(0, SweptAtOnce))
        {
            tx.FindPlayer(listing.Seller)?.Mailbox().Send(new()
            {
                From = SenderName, Text = "TRADE_REGISTER_TIME_OUT", Goods = Goods.Item(listing.ItemIdx, listing.Count),
                Parcel = listing.Parcel, ForHero = listing.Parcel.Item.HeroIdx,
            });
            Drop(tx, listing);
        }
        var soldBefore = tx.Now - Math.Max(Days(tx, "TRADE_HISTORY_DAY"), Days(tx, "TRADE_MY_HISTORY_DAY"));
        foreach (var old in tx.All<Listing>().Where(listing => listing.IsCollected && listing.SoldAt > 0
            && listing.SoldAt < soldBefore).Page(0, SweptAtOnce))
            tx.Remove(old);
    }

    // Rejects the call if the listing has expired. The client may still show it until `Sweep` removes it.
    static void CheckTime(Transaction tx, Listing listing)
    {
        if (listing.ListedAt < EndedBefore(tx))
            throw new CallError(ERR_CODE_TRADE_KEEP_TIME_OVER);
    }

    static long EndedBefore(Transaction tx) => tx.Now - Days(tx, "TRADE_REGISTER_KEEP_TIME");

    /// <summary>Reads a setting given in days and returns it in seconds.</summary>
    public static long Days(Transaction tx, string setting) => (long)TimeSpan.FromDays(tx.Tables.Number(setting, 7)).TotalSeconds;

    static Listing Find(Transaction tx, long seq) => tx.Find<Listing>(seq) ?? throw new CallError(ERR_CODE_TRADE_NO_ITEM);

    // Puts a listing's item into a hero's bag. Rejects the call if there is no room.
    static void Return(Bag bag, Listing listing, int heroIdx)
    {
        if (!bag.HasRoomFor(listing.Parcel, heroIdx))
            throw new CallError(ERR_CODE_ITEM_NO_INVEN_SPACE);
        bag.Unpack(listing.Parcel, heroIdx);
    }

    /// <summary>Deletes an offer together with its item.</summary>
    public static void Drop(Transaction tx, Listing listing)
    {
        tx.Get<Stock>().Add(listing.ItemIdx, -1);
        tx.Remove(listing);
    }

    [OnDeed]
    static void SweepAtSignIn(Player player, SignedIn deed) => Sweep(player.Tx);
}
