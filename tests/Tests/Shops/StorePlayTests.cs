using Larkfield.LocalWorld;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Shops;

/// <summary>Tests the in-game shop by playing with the real server. Screenshots of each step are saved to
/// build/pictures.</summary>
public sealed class StorePlayTests() : BagPlayTest(draws: true)
{
    const string Root = "UI Root (Store)/";

    static void Picture(string name) => Save("Store" + name);

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);   // wait for the opening animation of dialogs
        Click(path);
        Settle();
    }

    void OpenStore()
    {
        MainSceneItem.LoadScenes("UI_Store", true, null, true);
        PlayUntil(() => Shown(Root + "Top") != null, "The store");
        Play(1);
    }

    // The first download of a banner's image fails. It must be repeated when the tab is opened again.
    [Fact]
    public void Banners_come_over_the_web_and_lead_to_their_goods()
    {
        Enter("veteran");
        Switches.Next(new() { Method = "/content/banner/StarRain", ErrorCode = 500 });
        PopupManager.showPopup("PeddlerPopup");   // normally opened by talking to the NPC 두루
        Tap("PeddlerPopup/Window/Store");
        Tap(Root + "CashTab");
        Play(1);
        var picture = Shown(Root + "Banner/Picture")!.GetComponent<TextureWidget>()!;
        Assert.False(picture.mainTexture.Alive());
        Tap(Root + "SummonTab");
        Tap(Root + "CashTab");
        PlayUntil(() => picture.mainTexture.Alive(), "The banner's picture");
        Assert.Equal(3, Shown(Root + "Banner/Dots/Grid")!.Children.Count);
        // The banners also advance by themselves every few seconds.
        do
            Tap(Root + "Banner/Next");
        while (Shown(Root + "Banner")!.GetComponent<StoreBannerController>()!.selected_idx != 2);
        Tap(Root + "Banner/Picture");
        Assert.NotNull(Shown(Root + "Goods/Shelf"));
        Picture("Banner");
        Tap(Root + "Purse/Gem/More/Open");
        Assert.NotNull(Shown(Root + "Cash/Money/Products"));
    }

    [Fact]
    public void Before_the_story_opens_the_store_each_way_there_says_so()
    {
        Enter("quest:1002");
        PopupManager.showPopup("PeddlerPopup");
        Tap("PeddlerPopup/Window/Lock/Cover");
        Picture("Closed");
        Assert.EndsWith("열립니다.", Read("ToastAlertPopup/Body/Text"));
        PopupManager.close(true);
        CostUtil.checkCostAndGo("GLD", 5_000_000);
        Play(0.3);
        Picture("Poor");
        Assert.EndsWith("열립니다.", Read("NormalAlertPopup/Body/Message"));
        Tap("NormalAlertPopup/Body/Window/Ok");
        Assert.True(MainSceneItem.IsHome());
    }

    [Fact]
    public void The_shelves_show_their_wares()
    {
        Enter("meadow");
        OpenStore();
        Picture("Summons");
        Tap(Root + "CashTab");
        foreach (var tab in (string[])["Gem", "Pack", "Pass", "Kit", "Gold", "Red", "Vip"])
        {
            Tap($"{Root}Cash/{tab}Tab");
            Play(0.6);
            Picture(tab);
        }
        Tap(Root + "Cash/Members/Open");
        Play(0.4);
        Picture("Members");
        Tap("MembersPopup/Window/Close");
        Tap(Root + "Cash/GemTab");
        Tap(Root + "Cash/Money/Notice/Refund");
        Play(0.4);
        Picture("Refund");
        Assert.StartsWith("이 상점은 시험 상점입니다.\n", Read("CashProductRefundInfoPopup/Body/Message"));
        Tap("CashProductRefundInfoPopup/Body/Window/Ok");
        Tap(Root + "StoreTab");
        foreach (var tab in (string[])["Guild", "Medal", "Friend", "Item"])
        {
            Tap($"{Root}Goods/{tab}Tab");
            Play(0.4);
            Picture(tab);
        }
    }

    [Fact]
    public void Gems_come_once_for_a_payment_and_not_at_all_without_one()
    {
        Enter("meadow");
        OpenStore();
        Tap(Root + "CashTab");
        Tap(Root + "Cash/Money/Products/Grid/CashWare");
        Picture("Ask");
        Click("CashBuyPopup/Window/Ok");
        PlayUntil(() => Shown(Sheet) != null, "The payment sheet");
        Play(0.4);
        Picture("Sheet");
        Click(Sheet + "/Cancel");
        PlayUntil(() => Shown("NormalAlertPopup2") != null, "The news of the failure");
        Assert.False(MainDataManager.IsLoading());
        Assert.Equal(100, Gems);
        Tap("NormalAlertPopup2/Body/Window/Ok");

        Tap(Root + "Cash/Money/Products/Grid/CashWare");
        PlayUntil(() => Shown("CashBuyPopup") != null, "The question");
        Play(0.3);
        Click("CashBuyPopup/Window/Ok");
        Pay();
        Assert.Contains("별조각 한 줌", Read("NormalAlertPopup/Body/Message"));
        Picture("Paid");
        Assert.False(MainDataManager.IsLoading());
        Assert.Equal(400, Gems);
        Assert.Empty(PublisherSdk.State.openPurchases);
    }

    [Fact]
    public void A_full_disk_takes_no_payment_that_it_would_forget_and_none_whose_goods_are_lost()
    {
        Enter("meadow");
        var account = Path.Combine(Folder, "publisher", "publisher.json");
        File.Delete(account);
        Directory.CreateDirectory(account);   // no file can take this place, as on a full disk
        Buy("NormalAlertPopup2");
        Assert.Equal("결제를 실패하였습니다.", Read("NormalAlertPopup2/Body/Message"));
        Assert.Empty(PublisherSdk.State.openPurchases);
        Tap("NormalAlertPopup2/Body/Window/Ok");

        Directory.Delete(account);
        Switches.Next(new() { Method = "payment.verify_billing", ErrorCode = RkErrors.ERR_CODE_COMMON_DB_ERROR });
        Buy("NormalAlertPopup");
        Assert.Contains("사라지지 않습니다", Read("NormalAlertPopup/Body/Message"));
        Tap("NormalAlertPopup/Body/Window/Ok");
        Assert.Equal(100, Gems);
        Tap(Root + "Top/Back");
        PlayUntil(MainSceneItem.IsHome, "The way home");
        OpenStore();
        PlayUntil(() => Gems == 400, "The gems");

        void Buy(string news)
        {
            if (Shown(Root + "CashTab") == null)
                OpenStore();
            Tap(Root + "CashTab");
            Tap(Root + "Cash/Money/Products/Grid/CashWare");
            PlayUntil(() => Shown("CashBuyPopup") != null, "The question");
            Play(0.3);
            Click("CashBuyPopup/Window/Ok");
            PlayUntil(() => Shown(Sheet) != null, "The payment sheet");
            Play(0.4);
            Click(Sheet + "/Ok");
            PlayUntil(() => Shown(news) != null, news);
        }
    }

    [Fact]
    public void A_pass_a_limit_and_the_reward_of_a_member()
    {
        Enter("meadow");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<VipCard>().Add(9_000));
        OpenStore();
        Tap(Root + "CashTab");
        Tap(Root + "Cash/PassTab");
        PlayUntil(() => Shown(Root + "Cash/Money/Passes/Grid/PassWare") != null, "The pass");
        Click(Root + "Cash/Money/Passes/Grid/PassWare");
        PlayUntil(() => Shown("CashBuyPopup") != null, "The question");
        Play(0.3);
        Click("CashBuyPopup/Window/Ok");
        PlayUntil(() => Shown("NormalConfirmPopup") != null, "The advice to guests");
        Play(0.3);
        Click("NormalConfirmPopup/Body/Window/Ok");
        Pay();
        Tap("NormalAlertPopup/Body/Window/Ok");
        PlayUntil(() => Shown("VIPLevelUpResultPopup") != null, "The news of the level");
        Play(0.3);
        Picture("Level");
        Play(4);
        Picture("PassHeld");
        Click(Root + "Cash/Money/Passes/Grid/PassWare");
        Play(0.5);
        Assert.Null(Shown("CashBuyPopup"));

        // Return to the field, because the counter for the event popup's red dot is only updated there.
        MainSceneItem.UnloadAllUI();
        PlayUntil(() => MainSceneItem.IsHome() && CountChecker.getCount("FLATRATE_1_CNT") == 1, "The event's dot");
        PopupManager.showPopup("EventPopup");
        Tap("EventPopup/Window/PassTab");
        Play(0.5);
        Picture("PassEvent");
        Assert.NotNull(Shown("EventPopup/Window/PassTab/Dot/Dot"));
        Tap("EventPopup/Window/Passes/Grid/PassWare/Take");
        Play(0.4);
        Picture("PassToday");
        Tap("CashProductItemReceivePopup/Window/Ok");
        PlayUntil(() => Shown("EventPopup/Window/PassTab/Dot/Dot") == null, "The end of the dot");
        Picture("PassDone");
        PopupManager.close(isAll: true);
        OpenStore();
        Tap(Root + "CashTab");
        Tap(Root + "Cash/GemTab");
        Tap(Root + "Cash/PassTab");   // The tab must show that the player already owns the pass.
        PlayUntil(() => Shown(Root + "Cash/Money/Passes/Grid/PassWare") != null, "The pass again");
        Play(0.3);
        Assert.NotNull(Shown(Root + "Cash/Money/Passes/Grid/PassWare/Done"));

        Tap(Root + "Cash/VipTab");
        Tap(Root + "Cash/Shelf/View/Grid/StoreWare");
        Tap("ProductBuyPopup/Window/Ok");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Play(0.5);
        Picture("SoldOut");
        Tap(Root + "Cash/Members/Open");
        Play(0.4);
        Picture("Member");
        Tap("MembersPopup/Window/Reward/Take");
        Play(0.4);
        Picture("MemberReward");
        Assert.NotNull(Shown("MembersPopup/Window/Reward/Taken"));
    }

    [Fact]
    public void A_ware_for_money_is_back_on_sale_when_its_limit_begins_anew()
    {
        const int Parcels = 27094;
        const string Ware = Root + "Cash/Money/Products/Grid/CashWare/", Mark = Ware + "SoldOut";
        Enter("veteran");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Entries(Parcels).Use(1));
        MainDataManager.tryCntMgr!.loadAllTryCount(null);
        OpenStore();
        Tap(Root + "CashTab");
        Tap(Root + "Cash/KitTab");
        PlayUntil(() => Shown(Mark) != null, "sold out");
        Server.Store.Use(tx => tx.MoveClock(TimeSpan.FromDays(1)));
        Shown(Mark)!.GetComponent<TimerController>()!.stopTimer();   // as if the player had waited for the next day
        PlayUntil(() => Shown(Mark) == null, "next day");
        Assert.Equal("오늘 0/1", Read(Ware + "Left"));
    }

    [Fact]
    public void A_level_package_is_taken_step_by_step()
    {
        Enter("full-bag");
        OpenStore();
        Tap(Root + "CashTab");
        Tap(Root + "Cash/PackTab");
        const string Wares = Root + "Cash/Money/Products/Grid";
        PlayUntil(() => Shown(Wares).OrNull()?.Children.Count(ware => ware.ActiveSelf) == 2, "The packages");
        Shown(Wares)!.Children[1].Name = "Growth";
        Click(Wares + "/Growth");
        PlayUntil(() => Shown("CashBuyPopup") != null, "The question");
        Play(0.3);
        Click("CashBuyPopup/Window/Ok");
        Pay();
        Tap("NormalAlertPopup/Body/Window/Ok");
        Play(4);
        Shown(Wares)!.Children.Last().Name = "Growth";
        Picture("PackageHeld");
        Tap(Wares + "/Growth/Steps/Open");
        Play(0.6);
        Picture("Steps");
        var gems = Gems;
        Tap("EventPopup/Window/Package/Steps/LevelStepSlot/Open/Take");
        PlayUntil(() => PopupManager.LastPopup().OrNull()?.Name == "CashProductItemReceivePopup", "The reward on top");
        Tap("CashProductItemReceivePopup/Window/Ok");
        Picture("StepTaken");
        Assert.Equal(gems + 150, Gems);
        Tap("EventPopup/Window/PassTab");
        PlayUntil(() => Shown("EventPopup/Window/Passes/Grid/PassWare") != null, "The passes");
        Assert.Equal(2, Shown(Wares)!.Children.Count(ware => ware.ActiveSelf));   // The store still shows its packages.
    }

    [Fact]
    public void A_purchase_that_was_begun_in_the_platforms_store_goes_on_in_the_field()
    {
        Enter("meadow");
        Return();
        PlayUntil(() => Shown("NormalConfirmPopup") != null, "The advice to guests");
        Play(0.3);
        Click("NormalConfirmPopup/Body/Window/Ok");
        Pay();
        Assert.Equal(180, Gems);
        Assert.Equal(5 + 3, OnServer(player => player.Get<Bag>().CountOf(10011) + player.Mailbox().Mails
            .Sum(mail => mail.Goods is { Type: Goods.ItemType, Idx: 10011 } feathers ? feathers.Amount : 0)));
        Tap("NormalAlertPopup/Body/Window/Ok");
        Assert.False(MainDataManager.IsLoading());

        Return();   // this second purchase must be refused, because only one a day is allowed
        PlayUntil(() => Shown("NormalAlertPopup") != null, "The refusal");
        Assert.Equal("구매할 수 있는 횟수를 초과하였습니다.", Read("NormalAlertPopup/Body/Message"));
        Assert.Equal(180, Gems);

        void Return()
        {
            CashProductDataManager.StoreKitItemId = "larkfield.kit.lark";
            World.TellPause(true);
            World.TellPause(false);
        }
    }

    [Fact]
    public void Store_and_costume_shop_lead_to_each_other()
    {
        Enter("meadow");
        OpenStore();
        Tap(Root + "CashTab");
        Tap(Root + "Cash/VipTab");
        Tap(Root + "Cash/Members/Open");
        Tap("MembersPopup/Window/Gems");
        PlayUntil(() => Shown(Root + "Cash/Money/Products/Grid/CashWare") != null, "The gems");
        Tap(Root + "Costumes");
        PlayUntil(() => Shown("UI Root (StyleShop)/Shop/Bodies/View/Grid/UI_27511") != null, "The costume shop");
        Tap("UI Root (StyleShop)/Shop/Bodies/View/Grid/UI_27511");
        Tap("UI Root (StyleShop)/Shop/Offer/Buy");
        Tap("CostConfirmGoShopPopup/Body/Window/Ok");
        PlayUntil(() => Shown(Root + "Cash/Shelf/View/Grid/StoreWare") != null, "The red gems");
        Settle();
        Assert.Equal("레드잼 한 줌", Read(Root + "Cash/Shelf/View/Grid/StoreWare/Name"));
        Tap(Root + "Costumes");
        PlayUntil(() => Shown("UI Root (StyleShop)/Top/Back") != null, "The costume shop again");
        Play(0.5);
        Tap("UI Root (StyleShop)/Top/Back");
        PlayUntil(() => Shown(Root + "Top/Back") != null, "The store again");
        Play(0.5);
        Tap(Root + "Top/Back");
        PlayUntil(MainSceneItem.IsHome, "The way home");
    }

    // The program is killed after the payment: once before the server has verified the purchase, and once before its
    // reply has arrived.
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_program_that_is_killed_gets_its_gems_once_after_the_next_start(bool isVerified)
    {
        Enter("meadow");
        OpenStore();
        Tap(Root + "CashTab");
        Tap(Root + "Cash/Money/Products/Grid/CashWare");
        Switches.Next(isVerified ? new() { Method = "payment.verify_billing", After = new TaskCompletionSource().Task }
            : new() { Method = "payment.verify_billing", ErrorCode = 12017 });
        Click("CashBuyPopup/Window/Ok");
        PlayUntil(() => Shown(Sheet) != null, "The payment sheet");
        Play(0.4);
        IsReplyHeldBack = isVerified;
        Click(Sheet + "/Ok");
        Play(0.5);
        PlayUntil(() => Gems == (isVerified ? 400 : 100), "The verification");
        Assert.Single(PublisherSdk.State.openPurchases);

        StartProgram();
        IsReplyHeldBack = false;
        QuickStart.Begin(null, null);
        PlayUntil(() => IsInField && !QuickStart.IsRunning, "The next start");
        Settle();
        Assert.Equal(400, Gems);
        Assert.Empty(PublisherSdk.State.openPurchases);
    }

    [Fact]
    public void Who_has_too_few_gems_is_led_to_those_for_sale_and_nothing_is_sent()
    {
        Enter("meadow");
        OpenStore();
        Shown(Root + "Summons/Ways")!.Children[1].Name = "Ten";
        Tap(Root + "Summons/Ways/Ten");
        Tap("SummonInfoPopup/Window/Ok");
        Tap("SummonBuyPopup/Window/Ok");
        Picture("Short");
        Tap("CostConfirmGoShopPopup/Body/Window/Ok");
        PlayUntil(() => Shown(Root + "Cash/Money/Products/Grid/CashWare") != null, "The gems");
        Assert.Equal(100, Gems);

        Tap(Root + "StoreTab");
        Tap(Root + "Goods/Shelf/View/Grid/StoreWare");
        Tap("ProductBuyPopup/Window/Chooser/Count");
        Input.Post(new(InputKind.Text, Text: "999999999"));
        Play(0.2);
        Assert.Equal(("99", "19,800"), (Read("ProductBuyPopup/Window/Chooser/Count/Text"), Read("ProductBuyPopup/Window/Total/Amount")));
        Picture("Count");
        Tap("ProductBuyPopup/Window/Cancel");
        Tap(Root + "Goods/Shelf/View/Grid/StoreWare");
        Tap("ProductBuyPopup/Window/Chooser/Most");
        // "Most" chooses as many as the player can afford.
        Assert.Equal("10,000", Read("ProductBuyPopup/Window/Total/Amount"));
        Tap("ProductBuyPopup/Window/Chooser/Count");
        Input.Post(new(InputKind.Text, Text: "2"));
        Play(0.2);
        Tap("ProductBuyPopup/Window/Ok");
        PlayUntil(() => Shown("NormalAlertPopup") != null, "The goods");
        Assert.Equal(9600, OnServer(player => player.Balance("GLD")));
        AssertBagsAgree();
    }

    [Fact]
    public void A_free_summon_and_then_ten()
    {
        Enter("meadow");
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(new("GEM", 500), new("TEST")));
        OpenStore();
        var before = OnServer(player => player.Get<Bag>().Items.Select(item => item.Seq).ToHashSet());
        Tap(Root + "Summons/Ways/SummonWare");
        Picture("Chances");
        Tap("SummonInfoPopup/Window/Ok");
        Picture("AskSummon");
        Tap("SummonBuyPopup/Window/Ok");
        PlayUntil(() => Shown("SummonResultPopup/Opening/Far/Star") != null, "The star");
        Play(1.4);
        Picture("StarFalls");
        Assert.Null(Shown("SummonResultPopup/Cards"));
        Click("SummonResultPopup/Opening/Cover");
        Assert.Null(Shown("SummonResultPopup/Opening"));
        PlayUntil(() => Shown("SummonResultPopup/Cards/One/Cards/SummonCard") != null, "The card");
        Play(1.6);
        Picture("CardDown");
        Press(Key.Enter);
        Play(0.1);
        Picture("CardTurns");
        Play(0.8);
        Picture("CardUp");
        Tap("SummonResultPopup/Cards/One/Close");
        Assert.Equal(600, Gems);
        var reminder = Assert.Single(PublisherSdk.State.localPushes);
        reminder.due = default;
        PlayUntil(() => PublisherSdk.State.localPushes.Count == 0, "The reminder");
        Assert.Equal(reminder.message, PopupManager.listToast[^1].GetComponent<ToastAlertMsg>()!.MsgLabel!.text);

        Shown(Root + "Summons/Ways")!.Children[1].Name = "Ten";
        Tap(Root + "Summons/Ways/Ten");
        Tap("SummonInfoPopup/Window/Ok");
        Tap("SummonBuyPopup/Window/Ok");
        PlayUntil(() => Shown("SummonResultPopup/Opening/Far/Star") != null, "The second star");
        PressBack();   // Skips the animation of the falling star. The cards with the summoned items must still appear.
        PlayUntil(() => Shown("SummonResultPopup/Cards/Ten/Cards/SummonCard") != null, "The cards");
        Play(0.3);
        Picture("Star");
        Play(0.5);
        Picture("Cards1");
        Play(2);
        Picture("CardsDown");
        Tap("SummonResultPopup/Cards/Ten/Cards/SummonCard/Card/Back");
        PressBack();   // Turns the other cards. The player must see what he has got before the popup closes.
        Play(1);
        Picture("CardsTurn");
        PlayUntil(() => Shown("SummonResultPopup/Cards/Ten/Close") != null, "The way out");
        Play(1);
        Picture("CardsUp");
        Tap("SummonResultPopup/Cards/Ten/Close");
        Assert.Equal(60, Gems);
        var gained = OnServer(player => player.Get<Bag>().Items
            .Count(item => !before.Contains(item.Seq) && item.Place != Item.InUse));
        Assert.Equal(11, gained);
        AssertBagsAgree();
    }

    const string Sheet = "PublisherPages/PaymentPage/Window";

    long Gems => OnServer(player => player.Balance("GEM"));

    void Pay()
    {
        PlayUntil(() => Shown(Sheet) != null, "The payment sheet");
        Play(0.4);
        Click(Sheet + "/Ok");
        PlayUntil(() => Shown("NormalAlertPopup") != null, "The goods");
        Play(0.4);
    }
}
