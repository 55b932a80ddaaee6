using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;
using RC;

namespace Larkfield.Tests.Shops;

/// <summary>Tests that the market also works for a single player: dolls offer items and buy cheap ones.</summary>
public sealed class MarketDollTests : IDisposable
{
    readonly SteppedTime time = new(new(2030, 5, 1, 12, 0, 0, TimeSpan.Zero));
    readonly TestWorld world;
    readonly BareClient client;
    readonly long userSeq;
    bool isShared;

    public MarketDollTests()
    {
        world = new(options => options with { ContentFolder = BuiltContent.Folder, Time = time, HasTownsfolk = true, IsShared = isShared });
        userSeq = world.CreatePlayer("tester");
        world.Server.Store.Use(tx => QuestStates.OpenAll(tx.GetPlayer(userSeq)));
        client = new BareClient(world.Server).Open().SignIn(userSeq);
    }

    public void Dispose()
    {
        client.Dispose();
        world.Dispose();
    }

    void Pass(int seconds)
    {
        for (var quarters = seconds * 4; quarters > 0; quarters--)
        {
            time.Advance(TimeSpan.FromMilliseconds(250));
            world.Server.Townsfolk.Step();
        }
    }

    long Offer(int itemIdx, int price)
    {
        var item = world.Server.Store.Use(tx =>
        {
            var sword = tx.GetPlayer(userSeq).Get<Bag>().Create(tx.Tables.Get<rk.Item>(itemIdx));
            sword.MaxTier = 5;
            return sword.Seq;
        });
        world.Server.Call<trade.register_trade_item_res>(userSeq, item, 1, price);
        return world.Server.Call<trade.my_trade_list_res>(userSeq, 1).trade_list![0].TRADE_SEQ;
    }

    [Fact]
    public void They_fill_the_stalls_and_buy_bargains_only()
    {
        Pass(90);
        Assert.Equal(60, world.Server.Store.Use(tx => tx.Get<Stock>().OnSale.Values.Sum()));
        Assert.Equal(6, world.Server.Call<trade.get_total_trade_page_res>(userSeq, "SEARCH", 0, "").total_page_count);
        var wares = world.Server.Store.Use(tx => tx.All<Listing>().ToList().ConvertAll(ware => (ware.Grade, ware.PriceOne,
            tx.Tables.Get<rk.Item>(ware.ItemIdx).IsStack)));
        Assert.Equal(4, wares.Max(ware => ware.Grade));
        // To make such an item from a rare one costs 20,000 gold in the forge.
        Assert.All(wares.Where(ware => ware is { Grade: 4, IsStack: false }), ware => Assert.InRange(ware.PriceOne, 3_500, 13_000));

        var (cheap, dear) = (Offer(13101, 390), Offer(13101, 900));
        Pass(20);
        Assert.Equal(2, world.Server.Call<trade.my_trade_list_res>(userSeq, 1).trade_list!.Length);
        Pass(90);
        Assert.Equal(dear, Assert.Single(world.Server.Call<trade.my_trade_list_res>(userSeq, 1).trade_list!).TRADE_SEQ);
        Assert.Equal(cheap, Assert.Single(world.Server.Call<trade.my_trade_history_list_res>(userSeq, 1, "").trade_list!).TRADE_SEQ);
    }

    // It may be meant for a friend, such as the world's owner, who next plays alone.
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void In_a_shared_world_they_leave_a_bargain_to_people_for_a_day(bool staysShared)
    {
        isShared = true;
        world.Restart();
        using var seller = new BareClient(world.Server).Open().SignIn(userSeq);
        Pass(90);
        Offer(13101, 390);
        isShared = staysShared;
        world.Restart();
        using var again = new BareClient(world.Server).Open().SignIn(userSeq);
        Pass(120);
        Assert.Single(world.Server.Call<trade.my_trade_list_res>(userSeq, 1).trade_list!);
        time.Advance(TimeSpan.FromDays(1));
        Pass(60);
        Assert.Empty(world.Server.Call<trade.my_trade_list_res>(userSeq, 1).trade_list!);
    }

    [Fact]
    public void An_old_market_loses_the_best_wares_of_the_dolls_but_none_of_the_players()
    {
        world.Server.Store.Use(tx =>
        {
            foreach (var seller in (long[])[userSeq, Doll.Find(tx, 3)])
            {
                var sword = tx.GetPlayer(seller).Get<Bag>().Create(tx.Tables.Get<rk.Item>(16101));
                sword.MaxTier = 0;
                Market.Offer(tx.GetPlayer(seller), sword.Seq, 1, 20_000);
            }
        });
        world.Server.Store.Database.Execute("PRAGMA user_version = 4");
        world.Restart();
        Assert.Equal((userSeq, 1), world.Server.Store.Use(tx => (tx.All<Listing>().ToList().Single().Seller, tx.Get<Stock>()[16101])));
    }
}
