using Larkfield.LocalWorld;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Shops;

/// <summary>Tests the market as a player uses it. Saves screenshots of each step to build/pictures.</summary>
public class MarketScreenTests() : BagPlayTest(draws: true)
{
    const string Root = "UI Root (Trade)/", Sale = Root + "Sale/";
    const int Sword = 13101, GreenSword = 12101, Powder = 10111, Ruby = 10411;

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);   // Wait until a dialog's opening animation has ended.
        Click(path);
        Settle();
    }

    void TapItem(string list, int itemIdx)
    {
        SceneObject? slot = null;
        PlayUntil(() => (slot = Shown(list + "/View/Grid").OrNull()?.Children.FirstOrDefault(child => child.ActiveSelf
            && child.GetComponent<DataMapper>()!.getData<rk.InvenSlot>()?.ITEM_IDX == itemIdx)) != null, "The slot");
        slot!.Name = "Wanted";
        Tap(list + "/View/Grid/Wanted");
        slot.OrNull()?.Name = "Slot";
    }

    void Open()
    {
        MainSceneItem.LoadScenes("UI_Trade", true, null, true);
        PlayUntil(() => Shown(Root + "Search/List") != null, "The market");
        Play(0.5);
        Settle();
    }

    void Type(string path, string text)
    {
        Tap(path);
        Input.Post(new(InputKind.KeyDown, Key: Key.End));
        for (var i = 0; i < 10; i++)
            Input.Post(new(InputKind.KeyDown, Key: Key.Backspace));
        Play(0.1);
        Input.Post(new(InputKind.Text, Text: text));
        Play(0.1);
        Input.Post(new(InputKind.KeyDown, Key: Key.Enter));
        Input.Post(new(InputKind.KeyUp, Key: Key.Enter));
        Play(0.2);
        Settle();
    }

    void OfferBySomebody(int itemIdx, int listings = 1)
    {
        var somebody = Outside.CreatePlayer("somebody", "콩떡");
        for (var i = 0; i < listings; i++)
            Server.Store.Use(tx =>
            {
                var item = tx.GetPlayer(somebody).Get<Bag>().Create(tx.Tables.Get<rk.Item>(itemIdx));
                item.MaxTier = 5;
                Market.Offer(tx.GetPlayer(somebody), item.Seq, 1, 230);
            });
    }

    long Gold(long user) => Server.Store.Use(tx => tx.GetPlayer(user).Balance("GLD"));
    int SlotsOf(string list) => Shown(list + "/List/View/Grid")!.Children.Count;

    [Fact]
    public void Seller_and_buyer_see_to_which_set_a_piece_belongs()
    {
        const int Coat = 13201;
        Enter("market");
        Open();
        Tap(Root + "SaleTab");
        Tap(Sale + "Bag/ARMORTab");
        TapItem(Sale + "Bag/ARMOR", Coat);
        Assert.Equal("노을길 2세트", Read(Sale + "Gear/Set/TradeSetSlot/Name"));
        Save("MarketSaleSet");
        OfferBySomebody(Coat);
        Tap(Root + "SearchTab");
        Type(Root + "Search/Search", "노을길 외투");
        Shown(Root + "Search/List/View/Grid")!.Children[0].Name = "First";
        Tap(Root + "Search/List/View/Grid/First");
        Play(0.4);
        Assert.Equal("노을길 2세트", Read("SellingTradeEquipItemInfoPopup/Window/Set/SetEffectSlot/Name"));
        Save("MarketDetailsSet");
    }

    [Fact]
    public void A_player_sells_and_buys_by_clicks()
    {
        Enter("market");
        var neighbour = Server.Store.Use(tx => LocalWorld.Player.Named(tx, 1, "달래")!.UserSeq);
        Open();
        Save("Market");

        // Offer a sword. A price above the limit is reduced to the limit.
        Tap(Root + "SaleTab");
        Save("MarketSaleEmpty");
        TapItem(Sale + "Bag/WEAPON", Sword);
        Type(Sale + "Gear/Price/Number", "999999999");
        Assert.Equal("20000", Read(Sale + "Gear/Price/Number"));
        Type(Sale + "Gear/Price/Number", "1500");
        Assert.Equal("75", Read(Sale + "Gear/Fee"));
        Save("MarketSaleGear");
        Tap(Sale + "Gear/Offer");
        Play(0.3);
        Save("MarketOffer");
        Tap("TradeRegistConfirmPopup/Window/Ok");
        PlayUntil(() => SlotsOf(Sale + "Own") == 1, "The listing");
        Assert.DoesNotContain(Owned.getItemList(), owned => owned.ITEM_IDX == Sword);
        AssertBagsAgree();

        // Offer a stack of powder for sale on the market, then withdraw the offer.
        Tap(Sale + "Bag/MATERIALTab");
        TapItem(Sale + "Bag/MATERIAL", Powder);
        Tap(Sale + "Stack/Count/Most");
        Save("MarketSaleStack");
        Tap(Sale + "Stack/Offer");
        Tap("TradeRegistConfirmPopup/Window/Ok");
        PlayUntil(() => SlotsOf(Sale + "Own") == 2, "The second listing");
        Save("MarketSale");
        var powder = Shown(Sale + "Own/List/View/Grid")!.Children.First(slot
            => slot.GetComponent<TradeItemSlotController>()!.trade_info!.TRADE_ITEM_IDX == Powder);
        powder.Name = "Powder";
        Tap(Sale + "Own/List/View/Grid/Powder");
        Play(0.4);
        Save("MarketOwnDetails");
        Tap("HistoryTradeItemInfoPopup/Window/Buy");
        Tap(Sale + "Own/List/View/Grid/Powder/Withdraw");
        Play(0.3);
        Save("MarketWithdraw");
        Tap("TradeCancelRegistConfirmPopup/Window/Ok");
        PlayUntil(() => SlotsOf(Sale + "Own") == 1, "The end of the withdrawal");
        Assert.Equal(40, Held(Powder).ITEM_CNT);

        // Another player buys the sword.
        var listing = Owned.getMyTradeList()![0];
        Server.Store.Use(tx =>
        {
            QuestStates.OpenAll(tx.GetPlayer(neighbour));
            tx.GetPlayer(neighbour).Grant(new("GLD", 5_000), new("TEST"));
        });
        Server.Call<RC.trade.buy_trade_item_res>(neighbour, listing.TRADE_SEQ);
        Assert.Contains(OnServer(player => player.Mailbox().Mails.ToList()), mail => mail.Goods == new Goods("GLD", 1425));
        PlayUntil(() => SlotsOf(Sale + "Own") == 0, "The end of the sale");

        // The player searches for an item by name, buys it and collects it.
        Tap(Root + "SearchTab");
        Shown(Root + "Search/Categories/Tree/View")!.Children[1].Name = "Weapons";
        Tap(Root + "Search/Categories/Tree/View/Weapons");
        Assert.All(Owned.getTradeList()!, offer => Assert.Equal("WEAPON", offer.ITEM_TYPE));
        Save("MarketCategory");
        OfferBySomebody(GreenSword);
        Type(Root + "Search/Search", "저녁놀 검");
        Assert.All(Owned.getTradeList()!, offer => Assert.Equal(GreenSword, offer.TRADE_ITEM_IDX));
        Save("MarketFound");
        var gold = Gold(UserSeq);
        var bought = Owned.getTradeList()![0];
        Shown(Root + "Search/List/View/Grid")!.Children[0].Name = "First";
        Tap(Root + "Search/List/View/Grid/First");
        Play(0.4);
        Save("MarketDetails");
        Tap("SellingTradeEquipItemInfoPopup/Window/Buy");
        Play(0.3);
        Save("MarketBuy");
        Tap("TradeBuyConfirmPopup/Window/Ok");
        Assert.Equal(gold - bought.PRICE_ALL, Gold(UserSeq));
        PlayUntil(() => Shown(Root + "PurchaseTab/New/Dot") != null, "The dot for what waits");
        Tap(Root + "PurchaseTab");
        Save("MarketPurchases");
        Shown(Root + "Purchases/List/View/Grid")!.Children[0].Name = "First";
        Tap(Root + "Purchases/List/View/Grid/First");
        Play(0.4);
        Save("MarketPurchaseDetails");
        Tap("HistoryTradeEquipItemInfoPopup/Window/Buy");
        Tap(Root + "Purchases/List/View/Grid/First/Take");
        PlayUntil(() => Owned.getItemList().Exists(owned => owned.ITEM_IDX == bought.TRADE_ITEM_IDX), "The goods");
        AssertBagsAgree();
        Tap(Root + "HistoryTab");
        Save("MarketHistory");
        Tap(Root + "History/OwnTab");
        Assert.Equal(2, Shown(Root + "History/Own/List/View/Grid")!.Children.Count);
        Save("MarketOwnHistory");
    }

    [Fact]
    public void A_listing_that_somebody_else_has_just_bought_goes()
    {
        Enter("market");
        OfferBySomebody(GreenSword, listings: 2);
        Open();
        Type(Root + "Search/Search", "저녁놀 검");
        var offers = SlotsOf(Root + "Search");
        Shown(Root + "Search/List/View/Grid")!.Children[0].Name = "First";
        Tap(Root + "Search/List/View/Grid/First");
        Tap("SellingTradeEquipItemInfoPopup/Window/Buy");
        Server.Store.Use(tx =>
        {
            var rival = LocalWorld.Player.Named(tx, 1, "달래")!;
            rival.Grant(new("GLD", 5_000), new("TEST"));
            Market.Buy(rival, Owned.getTradeList()![0].TRADE_SEQ);
        });
        Tap("TradeBuyConfirmPopup/Window/Ok");
        PlayUntil(() => Shown("NormalAlertPopup") != null, "message");
        Play(0.5);
        Click("NormalAlertPopup/Body/Window/Ok");
        Play(0.5);
        Assert.Null(Shown("SellingTradeEquipItemInfoPopup"));
        Assert.Equal(offers - 1, SlotsOf(Root + "Search"));
    }

    [Fact]
    public void The_message_after_a_purchase_leaves_a_full_page_usable()
    {
        Enter("market");
        OfferBySomebody(GreenSword, listings: 10);
        Open();
        Shown(Root + "Search/List/View/Grid")!.Children[0].Name = "First";
        Tap(Root + "Search/List/View/Grid/First");
        Tap("SellingTradeEquipItemInfoPopup/Window/Buy");
        Tap("TradeBuyConfirmPopup/Window/Ok");
        PlayUntil(() => Shown("ToastAlertPopup") != null, "message");
        Play(0.5);
        Assert.True(SlotsOf(Root + "Search") >= 10);
        Assert.NotNull(Shown("ToastAlertPopup"));
        Save("MarketFullPage");
    }

    [Fact]
    public void A_crystal_comes_out_before_its_sword_is_offered()
    {
        Enter("market");
        OnServer(player =>
        {
            var bag = player.Get<Bag>();
            var sword = bag.Items.First(item => item.ItemIdx == Sword);
            if (sword.Slots.Find(slot => slot.Index == 0) is not { } socket)
                sword.Slots.Add(socket = new() { Seq = player.Tx.NextSeq(), ItemSeq = sword.Seq, Index = 0, Condition = "ALL" });
            bag.PutCrystal(socket, bag.Create(player.Tx.Tables.Get<rk.Item>(Ruby)));
            return true;
        });
        Open();
        Tap(Root + "SaleTab");
        TapItem(Sale + "Bag/WEAPON", Sword);
        Save("MarketCrystal");
        Tap(Sale + "Gear/Offer");
        Play(0.3);
        Save("MarketCrystalRefused");
        Assert.Null(Shown("TradeRegistConfirmPopup"));
        Tap("NormalAlertPopup/Body/Window/Ok");

        var gold = Gold(UserSeq);
        Shown(Sale + "Gear/Sockets")!.Children.First(socket => socket.Transform.Bound<rk.UserItemOpt>()!.OPT_ITEM_SEQ != 0).Name = "Ruby";
        Tap(Sale + "Gear/Sockets/Ruby");
        Play(0.3);
        Save("MarketCrystalCost");
        Tap("RuneCrystalCostConfirmPopup/Body/Window/Ok");
        Play(0.5);
        Save("MarketCrystalOut");
        Assert.True(Gold(UserSeq) < gold);
        AssertBagsAgree();
        Tap(Sale + "Gear/Offer");
        Tap("TradeRegistConfirmPopup/Window/Ok");
        PlayUntil(() => SlotsOf(Sale + "Own") == 1, "The listing");
        AssertBagsAgree();
    }

    // Taps the last line of an item's sources, which is the market.
    void TapMarket(string sources)
    {
        PlayUntil(() => Shown(sources + "/Lines/ItemSourceSlot") != null, sources);
        Shown(sources + "/Lines")!.Children[^1].Name = "Market";
        Tap(sources + "/Lines/Market");
    }

    [Fact]
    public void An_items_own_page_leads_to_those_on_sale()
    {
        const string Gear = "UI Root (HeroEquip)/Gear/", Soup = "보리의 따끈한 수프";
        Enter("market");
        MainSceneItem.LoadScenes("UI_Hero_Equip", true, null, true);
        Tap(Gear + "Bag/SuppliesTab");
        TapItem(Gear + "Bag/Supplies", 10002);
        TapMarket(Gear + "Layers/Item/Details/List/View/Sections/Sources");
        PlayUntil(() => Shown(Root + "Search/Search") != null, "The market");
        Settle();
        Assert.Equal(Soup, Shown(Root + "Search/Search")!.GetComponent<InputField>()!.value);
        Assert.All(Owned.getTradeList()!, offer => Assert.Equal(Soup, offer.ITEM!.ITEM_NAME));
        Save("MarketLedTo");

        // The market may be open already, for example if the player clicks an item in the chat.
        Shown(Root + "Search/Search")!.GetComponent<InputField>()!.value = "";
        Tap(Root + "Search/Find");
        PlayUntil(() => Owned.getTradeList()!.Exists(offer => offer.ITEM!.ITEM_NAME != Soup), "all offers");
        PopupManager.showPopup("ItemProvPopup_C2", isFirst: true).Bind(MainDataProvider.getItemProvider()!.getInfo(10002)!);
        Play(0.5);
        TapMarket("ItemProvPopup_C2/Window/Sources");
        PlayUntil(() => Owned.getTradeList()!.TrueForAll(offer => offer.ITEM!.ITEM_NAME == Soup), "the search");
    }
}
