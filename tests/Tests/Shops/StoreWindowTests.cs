using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Shops;

/// <summary>Tests that the player gets a paid purchase exactly once, even if the program is killed during the
/// payment.</summary>
[Takes(seconds: 15)]
public sealed class StoreWindowTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("larkfield-store-").FullName;
    readonly VirtualScreen screen = new("새벽별");

    public void Dispose()
    {
        screen.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    string Publisher => Path.Combine(folder, "starts", "fresh", "publisher", "publisher.json");

    [Fact]
    public void A_program_that_is_killed_at_the_payment_gets_its_gems_once()
    {
        using (var player = new Player(screen, "--data", folder, "--start", "fresh", "--open", "UI_Store"))
        {
            player.SitDown();
            player.Click("UI Root (Store)/CashTab");
            player.Click("Products/Grid/CashWare");
            player.Click("CashBuyPopup/Window/Ok");
            player.Read("PaymentPage/Window/Notice", "돈이 나가지 않습니다");
            player.Click("PaymentPage/Window/Ok");
            // Wait until the purchase is paid. The goods may have been delivered by then, too.
            Patience.Until(() => File.ReadAllText(Publisher).Contains("transactionId") || player.Sees("Purse/Gem/Text", "400"));
            player.Game.Kill();
        }
        using (var player = new Player(screen, "--data", Path.Combine(folder, "starts", "fresh"), "--open", "UI_Store"))
        {
            player.SitDown();
            player.Click("UI Root (Store)/CashTab");
            player.Read("Purse/Gem/Text", "400 gems", says => says == "400");
            player.Picture("store-again");
            // The program closes the purchase only after it has shown the gems.
            Patience.Until(() => File.ReadAllText(Publisher).Contains("\"openPurchases\": []"), "The purchase stays open.");
        }
    }
}
