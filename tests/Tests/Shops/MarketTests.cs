using Larkfield.LocalWorld;
using RC;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Shops;

/// <summary>Tests the market's rules through its server calls: what can be listed, who receives what, and that nothing
/// is lost or duplicated.</summary>
public sealed class MarketTests : WorldTest
{
    const int Sword = 13101, CommonSword = 11101, Staff = 13103, Ore = 10111, Ruby = 10411, Skin = 10501;
    const int Everything = 27100, WeaponCategory = 27111, RareWeapons = 27114, Materials = 27161;

    long Seller => UserSeq;
    readonly long buyer, rival;

    public MarketTests()
    {
        (buyer, rival) = (Local.CreatePlayer("buyer", "보리"), Local.CreatePlayer("rival", "두루"));
        foreach (var user in (long[])[Seller, buyer, rival])
            Server.Store.Use(tx =>
            {
                var player = tx.GetPlayer(user);
                QuestStates.OpenAll(player);
                player.Grant(new("GLD", 100_000 - player.Balance("GLD")), new("TEST"));
            });
    }

    T Call<T>(long user, params object?[] arguments) where T : struct => Server.Call<T>(user, arguments);
    T Of<T>(long user, Func<LocalWorld.Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(user)));

    void Refused<T>(int code, long user, params object?[] arguments) where T : struct
        => Assert.Equal(code, Assert.Throws<CallError>(() => Call<T>(user, arguments)).Code);

    long Give(long user, int itemIdx, int count = 1) => Of(user, player =>
    {
        player.Grant(Goods.Item(itemIdx, count), new("TEST"));
        var given = player.Get<Bag>().Items.Last(item => item.ItemIdx == itemIdx);
        // Use a fixed upgrade limit. It is random for a new item, and items with a high limit can't be sold on the
        // market.
        given.MaxTier = 5;
        return given.Seq;
    });

    long List(long user, long item, int count, int price)
    {
        Call<trade.register_trade_item_res>(user, item, count, price);
        return Call<trade.my_trade_list_res>(user, 1).trade_list![0].TRADE_SEQ;
    }

    rk.Trade[] Search(int category = 0, string name = "", string order = "", string direction = "", int page = 1)
        => Call<trade.trade_list_res>(buyer, page, category, name, order, direction).trade_list!;

    int CountOf(long user, int itemIdx) => Of(user, player => (int)player.Get<Bag>().CountOf(itemIdx));

    [Fact]
    public void A_forged_sword_changes_hands_and_the_seller_gets_the_price_less_the_commission()
    {
        var sword = Give(Seller, Sword);
        Of(Seller, player => player.Get<Bag>().Find(sword)!.Level = 7);
        var options = Of(Seller, player => player.Get<Bag>().HeldBy(player.Get<Bag>().Find(sword)!).Select(o => o.ItemIdx).ToList());
        var listing = List(Seller, sword, 1, 9_990);
        Assert.Equal(0, CountOf(Seller, Sword));

        Local.Restart();
        Assert.Equal(listing, Assert.Single(Search(RareWeapons)).TRADE_SEQ);
        Call<trade.buy_trade_item_res>(buyer, listing);
        Refused<trade.buy_trade_item_res>(ERR_CODE_TRADE_ALREADY_SELLED, rival, listing);
        Assert.Equal((100_000 - 9_990, 100_000), (Of(buyer, p => p.Balance("GLD")), Of(rival, p => p.Balance("GLD"))));
        Assert.Empty(Search());

        Refused<trade.get_trade_item_res>(ERR_CODE_TRADE_NO_ITEM, rival, listing);
        Call<trade.get_trade_item_res>(buyer, listing);
        Refused<trade.get_trade_item_res>(ERR_CODE_TRADE_NO_ITEM, buyer, listing);
        var (level, held) = Of(buyer, player => player.Get<Bag>() is var bag && bag.Items.Single(i => i.ItemIdx == Sword) is var got
            ? (got.Level, bag.HeldBy(got).Select(o => o.ItemIdx).ToList()) : default);
        Assert.Equal(7, level);
        Assert.Equal(options, held);

        var mail = Call<post.post_list_res>(Seller, 1)._0!.First(mail => mail.MESSAGE == "TRADE_SELL_GOLD");
        Assert.Equal(("GLD", 9_990 - 499), (mail.ATTACH_TYPE, mail.ATTACH_VALUE));
        Assert.Equal("FINISHED", Assert.Single(Call<trade.my_trade_history_list_res>(Seller, 1, "").trade_list!).STATUS);
    }

    [Fact]
    public void What_may_not_be_listed_is_refused_and_so_are_prices_beyond_the_limits()
    {
        var sword = Give(Seller, Sword);
        void Fails(int code, long item, int count, int price)
            => Refused<trade.register_trade_item_res>(code, Seller, item, count, price);

        foreach (var price in (int[])[0, 199, 20_001, int.MaxValue])
            Fails(ERR_CODE_COMMON_INVALID_PARAMS, sword, 1, price);
        Fails(ERR_CODE_COMMON_INVALID_PARAMS, sword, 2, 1_000);
        Fails(ERR_CODE_COMMON_INVALID_PARAMS, sword, 0, 1_000);
        Fails(ERR_CODE_ITEM_NOT_ENOUGH, Give(Seller, Ore, 5), 6, 20);
        Fails(ERR_CODE_TRADE_CAANOT_REGISTER_BOUNDED_ITEM, Give(Seller, CommonSword), 1, 100);
        Fails(ERR_CODE_TRADE_CAANOT_REGISTER_COLLECTION_ITEM, Give(Seller, Skin), 1, 1_000);
        Fails(ERR_CODE_ITEM_NOT_IN_INVEN_OR_UNIT, Give(buyer, Sword), 1, 1_000);

        Call<item.item_Lock_res>(Seller, sword);
        Fails(ERR_CODE_ITEM_NO_ITEM_INFO, sword, 1, 1_000);
        Call<item.item_Lock_res>(Seller, sword);
        Of(Seller, player =>
        {
            var (bag, item) = (player.Get<Bag>(), player.Get<Bag>().Find(sword)!);
            item.Slots.RemoveAll(slot => slot.Index >= 0);
            item.Slots.Add(new() { Seq = player.Tx.NextSeq(), ItemSeq = sword, Index = 0, Condition = "ALL" });
            bag.PutCrystal(item.Slots[^1], bag.Create(player.Tx.Tables.Get<rk.Item>(Ruby)));
            return true;
        });
        Fails(ERR_CODE_TRADE_CAANOT_REGISTER_CRYSTAL_ATTACHED, sword, 1, 1_000);
        Of(Seller, player => { player.Get<Bag>().TakeCrystal(player.Get<Bag>().Find(sword)!.Slots.Last(s => s.Index >= 0)); return true; });
        Call<unit.get_unit_equip_set_list_res>(Seller);
        Call<item.attach_item_to_unit_res>(Seller, Of(Seller, p => p.MainHero!.Seq), sword, 1);
        Fails(ERR_CODE_ITEM_NO_ITEM_INFO, sword, 1, 1_000);

        for (var i = 0; i < 10; i++)
            Call<trade.register_trade_item_res>(Seller, Give(Seller, Ore), 1, 20);
        Fails(ERR_CODE_TRADE_REGISTER_COUNT_OVER, Give(Seller, Ore), 1, 20);
    }

    [Fact]
    public void A_search_finds_by_category_name_and_order_on_several_pages()
    {
        foreach (var (user, idx, price) in ((long, int, int)[])
            [(Seller, Sword, 900), (Seller, Staff, 700), (rival, Sword, 800), (rival, Ore, 20), (Seller, Ore, 30)])
            List(user, Give(user, idx), 1, price);
        for (var i = 0; i < 8; i++)
            List(rival, Give(rival, Ore), 1, 40 + i);
        Assert.Equal([700, 800, 900], Search(WeaponCategory, order: "PRICE_ONE", direction: "ASC").Select(t => t.PRICE_ONE));
        Assert.Equal([900, 800], Search(name: "새벽 부리", order: "PRICE_ONE", direction: "DESC").Select(t => t.PRICE_ONE));
        Assert.Equal([20, 30, 40], Search(order: "GRADE", direction: "ASC").Select(t => t.PRICE_ONE).Take(3));
        Assert.Equal([3, 3, 3, 1], Search(order: "GRADE", direction: "DESC").Select(t => t.GRADE).Take(4));
        Assert.Equal((10, 3, 0), (Search().Length, Search(page: 2).Length, Search(page: 3).Length));
        Assert.Equal((10, 2), (Search(Everything).Length, Pages(Everything, "")));
        Assert.Equal((2, 1, 1), (Pages(0, ""), Pages(WeaponCategory, ""), Pages(0, "새벽 부리")));
        Refused<trade.trade_list_res>(ERR_CODE_TRADE_SEARCH_KEY_LENGTH_OVER, buyer, 1, 0, "검", "", "");
        Assert.Empty(Search(name: "솔"));

        int Pages(int category, string name)
            => Call<trade.get_total_trade_page_res>(buyer, "SEARCH", category, name).total_page_count;
    }

    [Fact]
    public void What_nobody_buys_comes_home_as_it_was()
    {
        var sword = Give(Seller, Sword);
        Of(Seller, player => player.Get<Bag>().Find(sword)!.Tier = 3);
        var withdrawn = List(Seller, sword, 1, 1_000);
        Refused<trade.cancel_trade_item_res>(ERR_CODE_TRADE_NO_ITEM, rival, withdrawn);
        Call<trade.cancel_trade_item_res>(Seller, withdrawn);
        Assert.Equal(3, Of(Seller, player => player.Get<Bag>().Items.Single(item => item.ItemIdx == Sword).Tier));

        List(Seller, Of(Seller, player => player.Get<Bag>().Items.Single(item => item.ItemIdx == Sword).Seq), 1, 1_000);
        Time.Advance(TimeSpan.FromDays(8));
        Assert.Empty(Search());
        var mail = Call<post.post_list_res>(Seller, 1)._0!.First(mail => mail.MESSAGE == "TRADE_REGISTER_TIME_OUT");
        Call<post.get_post_attach_res>(Seller, mail.SEQ);
        Assert.Equal(3, Of(Seller, player => player.Get<Bag>().Items.Single(item => item.ItemIdx == Sword).Tier));
    }

    [Fact]
    public void After_a_thousand_random_trades_items_and_money_add_up()
    {
        long[] users = [Seller, buyer, rival];
        int[] kinds = [Ore, Sword, Ruby];
        var random = new Random(7);
        foreach (var user in users)
            foreach (var kind in kinds)
                Give(user, kind, kind == Sword ? 12 : 60);
        var (items, money) = Totals();
        for (var i = 0; i < 1000; i++)
        {
            var user = users[random.Next(3)];
            try
            {
                switch (random.Next(5))
                {
                    case 0 or 1: Offer(user); break;
                    case 2 when Any(Search()) is { } found: Call<trade.buy_trade_item_res>(user, found.TRADE_SEQ); break;
                    case 3 when Any(Call<trade.my_purchase_trade_list_res>(user, 1).trade_list!) is { } bought:
                        Call<trade.get_trade_item_res>(user, bought.TRADE_SEQ);
                        break;
                    case 4 when random.Next(3) == 0 && Any(Call<trade.my_trade_list_res>(user, 1).trade_list!) is { } own:
                        Call<trade.cancel_trade_item_res>(user, own.TRADE_SEQ);
                        break;
                }
            }
            catch (CallError)
            {
                // The server refuses some of these random calls. A refused call must not change the totals that are
                // checked below.
            }
        }
        var sales = Of(Seller, player => player.Tx.All<Listing>().Where(l => l.SoldAt > 0).ToList()
            .Select(l => (l.Price, l.Commission)).ToList());
        Assert.True(sales.Count > 100, $"{sales.Count} sales");
        Assert.Equal((items, money - sales.Sum(sale => sale.Commission)), Totals());
        Assert.Equal(Of(Seller, p => p.Tx.All<Listing>().Where(l => l.SoldAt == 0).Count()),
            Of(Seller, p => p.Tx.Get<Stock>().OnSale.Values.Sum()));

        T? Any<T>(T[] choices) where T : class => choices.Length == 0 ? null : choices[random.Next(choices.Length)];

        void Offer(long user)
        {
            var item = Of(user, player => Any(player.Get<Bag>().Items.Where(i => kinds.Contains(i.ItemIdx)).ToArray()) is { } own
                ? (own.Seq, Count: random.Next(1, own.Count + 2)) : default);
            Call<trade.register_trade_item_res>(user, item.Seq, item.Count, random.Next(10, 500));
        }

        (string, long) Totals() => Server.Store.Use(tx =>
        {
            var open = tx.All<Listing>().ToList();
            var counts = kinds.Select(kind => users.Sum(user => tx.GetPlayer(user).Get<Bag>().Items.Where(i => i.ItemIdx == kind)
                .Sum(i => i.Count)) + open.Where(l => l.ItemIdx == kind && !l.IsCollected).Sum(l => l.Count));
            var gold = users.Sum(user => tx.GetPlayer(user).Balance("GLD") + tx.GetPlayer(user).Mailbox().Mails
                .Sum(mail => mail.Goods is { Type: "GLD" } sum ? sum.Amount : 0));
            return (string.Join(' ', counts), gold);
        });
    }
}
