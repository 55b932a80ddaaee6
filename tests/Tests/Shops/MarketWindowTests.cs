using System.Globalization;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.Shops;

/// <summary>Lets two players trade with each other, each in their own window of the game.</summary>
[Takes(seconds: 10)]
public sealed class MarketWindowTests : IDisposable
{
    const string Root = "UI Root (Trade)/", Sale = Root + "Sale/", Sword = "새벽 부리";

    readonly TestWorld world = new(options => options with { ContentFolder = Screens.BuiltContent.Folder });
    readonly VirtualScreen left = new("콩떡"), right = new(Sword);

    public void Dispose()
    {
        left.Dispose();
        right.Dispose();
        world.Dispose();
    }

    // Starts the game in a new window for a player with the starting state "market".
    (Startup.Player Player, long UserSeq) SitDown(VirtualScreen screen, string pid, string name)
    {
        var userSeq = StartingStates.Make(world.Server, "market", pid, name);
        var folder = Directory.CreateDirectory(Path.Combine(world.Folder, pid)).FullName;
        Directory.CreateDirectory(Path.Combine(folder, "publisher"));
        File.WriteAllText(Path.Combine(folder, "publisher", "publisher.json"), $$"""{ "playerId": "{{pid}}", "termsAccepted": true }""");
        var player = new Startup.Player(screen, "--data", folder, "--server", world.Server.InfoAddress, "--certificate",
            world.Server.CertificateFile, "--open", "UI_Trade");
        player.SitDown();
        return (player, userSeq);
    }

    long Gold(long user) => world.Server.Store.Use(tx => tx.GetPlayer(user).Balance("GLD"));

    [Fact]
    public void What_one_offers_the_other_finds_buys_and_fetches()
    {
        var (seller, sellerSeq) = SitDown(left, "seller", "콩떡");
        using var first = seller;
        var (buyer, buyerSeq) = SitDown(right, "buyer", "느루");
        using var second = buyer;
        var before = Gold(buyerSeq);

        seller.Click(Root + "SaleTab");
        seller.Click(Sale + "Bag/WEAPON/View/Grid/TradeBagSlot");
        var price = int.Parse(seller.Read(Sale + "Gear/Price/Number/Text"), CultureInfo.InvariantCulture);
        seller.Picture("market-seller");
        seller.Click(Sale + "Gear/Offer");
        seller.Click("TradeRegistConfirmPopup/Window/Ok");
        seller.Read(Sale + "Own/Count", "1/10");

        buyer.Click(Root + "Search/Find");   // a search without a name lists all offers, newest first
        buyer.Read(Root + "Search/List/View/Grid/TradeItemSlot/Offer/Note", "콩떡");
        buyer.Picture("market-buyer");
        buyer.Click(Root + "Search/List/View/Grid/TradeItemSlot");
        buyer.Click("SellingTradeEquipItemInfoPopup/Window/Buy");
        buyer.Click("TradeBuyConfirmPopup/Window/Ok");
        buyer.Click(Root + "PurchaseTab");
        buyer.Click(Root + "Purchases/List/View/Grid/TradePurchaseSlot/Take");
        buyer.Read(Root + "Purchases/List/Empty/Text");
        buyer.Picture("market-bought");
        Assert.Equal(before - price, Gold(buyerSeq));
        Assert.Contains(world.Server.Store.Use(tx => tx.GetPlayer(sellerSeq).Mailbox().Mails.ToList()),
            mail => mail.Goods == new Goods("GLD", price - price * 5 / 100));
    }
}
