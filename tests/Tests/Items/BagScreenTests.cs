using Larkfield.LocalWorld;

namespace Larkfield.Tests.Items;

/// <summary>Tests the bag screen by clicking through it. Screenshots of each step go to build/pictures.</summary>
public class BagScreenTests() : BagPlayTest(draws: true)
{
    const string Root = "UI Root (HeroEquip)/", Gear = Root + "Gear/", Layer = Gear + "Layers/Item/", WornLayer = Gear
        + "Layers/Worn/";
    const int Sword = 11101, RareSword = 13101, Ruby = 10412, Tea = 10001, Pouch = 10202, SidePocket = 10014;

    static void Picture(string name) => Save("Bag" + name);

    // Waits until the object is visible, clicks it, and waits for the requests that follow.
    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);   // Wait for the opening animation of dialogs.
        Click(path);
        Settle();
    }

    void TapSlot(string list, Predicate<rk.InvenSlot> which)
    {
        SceneObject? slot = null;
        PlayUntil(() => (slot = Shown(list + "/View/Grid").OrNull()?.Children
            .FirstOrDefault(child => child.ActiveSelf && which(child.GetComponent<DataMapper>()!.getData<rk.InvenSlot>()!)))
            != null, "The slot");
        slot!.Name = "Wanted";
        Tap(list + "/View/Grid/Wanted");
        slot.OrNull()?.Name = "Slot";
    }

    void TypeDigits(string digits)
    {
        Input.Post(new(InputKind.Text, Text: digits));
        Play(0.1);
    }

    // Returns the maximum HP that the panel with the best gear shows: "Before" or "After" the change.
    int BestLife(string when) => int.Parse(Read($"{Gear}Layers/Best/{when}/HP_MAX"), System.Globalization.NumberStyles.AllowThousands);

    static int Life() => MainDataManager.unitMgr!.GetEquipSetStat(MainHero.EQUIP_SETTING_IDX)!.getVal("HP_MAX");

    void OpenBag()
    {
        MainSceneItem.LoadScenes("UI_Hero_Equip", true, null, true);
        PlayUntil(() => Shown(Gear + "Bag") != null, "The bag");
        Play(0.5);
    }

    static bool ModelHolds(string part)
        => Shown("UI_Hero_Equip/Stand")!.GetComponentsBelow<Transform>().Exists(t => t.Name.StartsWith(part));

    [Fact]
    public void An_offer_of_better_gear_stays_while_other_loot_passes_until_it_is_declined_or_outdated()
    {
        const int BetterSword = 14101, Ring = 13301, AncientNecklace = 16621;   // Ancient pieces are only materials.
        Enter("meadow");
        Loot(Goods.Item(RareSword), Goods.Item(Tea), Goods.Item(Sword), Goods.Item(AncientNecklace));
        PlayUntil(() => Offered() == RareSword, "offer");
        PlayUntil(() => Lines().Count == 2, "other loot");
        Play(0.3);
        Picture("LootBesideOffer");
        Play(20);
        Assert.Equal([RareSword], Lines());

        Loot(Goods.Item(Ring), Goods.Item(BetterSword));
        PlayUntil(() => Offered() == BetterSword, "better offer");
        Play(3);
        Assert.Equal([BetterSword], Lines());
        Click("Better/Decline");
        Play(0.5);
        Assert.Equal([Ring], Lines());
        Click("Better/Wear");
        PlayUntil(() => Lines().Count == 0, "end of the offers");

        void Loot(params Goods[] goods) => Server.Store.Use(tx =>
        {
            foreach (var thing in goods)
                BattleFacts.Loot(tx.GetPlayer(UserSeq), thing, new("FIELD"));
        });
        int Offered() => Lines().FirstOrDefault();
        // The items on show, from the bottom of the screen.
        static List<int> Lines() => [.. World.FindComponents<LootItemInfoController>().Where(line => line.Object.ActiveInHierarchy)
            .OrderBy(line => line.Transform.Position.Y).Select(line => line.Bound<rk.LootItem>()!.VALUE)];
    }

    [Fact]
    public void Loot_is_marked_new_tried_on_and_worn_and_the_fight_follows()
    {
        Enter("meadow");
        var (power, stats) = (MainHero.BATTLE_POWER, ServerHero.Sheet.Stats);
        Server.Store.Use(tx => BattleFacts.Loot(tx.GetPlayer(UserSeq), Goods.Item(RareSword), new("FIELD")));
        PlayUntil(() => Shown("LOOT_0999999/Better/Wear") != null, "The loot line with its offer");
        Play(0.3);
        Picture("Loot");

        OpenBag();
        Assert.True(Held(RareSword).IS_NEW);
        Assert.NotNull(Shown(Gear + "Bag/WeaponsTab/New/Dot"));
        TapSlot(Gear + "Bag/Weapons", slot => slot.ITEM_IDX == RareSword);
        Assert.True(ModelHolds("HaramSwordB"));
        Picture("TryOn");
        Tap(Layer + "Close");
        Assert.False(ModelHolds("HaramSwordB"));

        TapSlot(Gear + "Bag/Weapons", slot => slot.ITEM_IDX == RareSword);
        Tap(Layer + "Wearable/Wear");
        PlayUntil(() => Shown(Layer + "Close") == null, "The end of the wearing");
        Picture("Worn");
        Assert.True(ModelHolds("HaramSwordB"));
        Assert.Equal(power + Held(RareSword).ITEM_EQUIP_SCORE_SUM - Held(Sword).ITEM_EQUIP_SCORE_SUM, MainHero.BATTLE_POWER);
        Assert.Equal($"{MainHero.BATTLE_POWER:#,0}", Read(Gear + "Sheet/Hero/Power"));
        Assert.Contains(RareSword, ServerHero.Sheet.Gear);
        var attack = MainDataManager.unitMgr!.GetEquipSetStat(1)!.P_ATT;
        Assert.Equal($"{attack}", Read(Gear + "Sheet/Stats/P_ATT/Value"));
        // The battle server must use the same attack value that the bag screen shows.
        Assert.Contains((long)attack, ServerHero.Sheet.Stats);
        Assert.DoesNotContain((long)attack, stats);

        OnServer(player => player.Grant(Goods.Exp(50_000), new("TEST")));
        PlayUntil(() => Read(Gear + "Sheet/Hero/Level") == $"Lv. {OnServer(player => player.MainHero!.Level)}", "new level");

        Tap(Root + "Top/Back");
        Assert.False(Owned.haveNewItem());
        AssertBagsAgree();
    }

    [Fact]
    public void Loot_leaves_the_details_of_an_item_where_the_player_reads_them()
    {
        Enter("full-bag");
        OpenBag();
        TapSlot(Gear + "Bag/Weapons", slot => slot.ITEM_IDX == RareSword);
        var view = Shown(Layer + "Details/List/View")!.GetComponent<ScrollView>()!;
        view.MoveRelative(new(0, 40, 0));
        var place = view.Transform.LocalPosition;
        OnServer(player => player.Grant(Goods.Item(Tea), new("QUEST")));
        var tea = Held(Tea).ITEM_CNT;
        PlayUntil(() => Held(Tea).ITEM_CNT > tea, "Loot");
        Settle();
        Assert.Equal(place, view.Transform.LocalPosition);
    }

    [Fact]
    public void A_full_bag_is_sorted_out_by_sale_sockets_boxes_and_runes()
    {
        Enter("full-bag");
        OpenBag();
        Picture("Full");

        TapSlot(Gear + "Bag/Weapons", slot => slot.ITEM_IDX == RareSword);
        Tap(Layer + "Lockable/Lock");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Tap(Layer + "Sell");
        Assert.Equal("잠금된 장비는 판매할 수 없습니다.", Read("NormalAlertPopup/Body/Message"));
        Tap("NormalAlertPopup/Body/Window/Ok");

        Tap(Layer + "Details/List/View/Sections/Sockets/Lines/SocketButton");
        Picture("Crystals");
        TapSlot(Layer + "Crystals/List", slot => slot.ITEM_IDX == Ruby);
        Tap("NormalConfirmPopup2/Body/Window/Ok");
        Assert.Equal(Held(RareSword).ITEM_SEQ, Held(Ruby).PARENT_SEQ);
        Tap(Layer + "Details/List/View/Sections/Sockets/Lines/SocketButton");
        Picture("TakeOut");
        Tap("RuneCrystalCostConfirmPopup/Body/Window/Ok");
        Assert.Equal(0, Held(Ruby).PARENT_SEQ);

        const string filter = "AutoSellPopup2/Window/FilterLayer/Filter/";
        Tap(Gear + "Bag/Sell");
        ChooseSupplies();
        Assert.Contains(AutoFunctionParent.selectList, slot => slot.TAB_TYPE == "MATERIAL");
        Assert.DoesNotContain(AutoFunctionParent.selectList, slot => slot.ITEM_IDX == Tea);
        ChooseSupplies();   // no longer
        Tap(Gear + "Bag/SuppliesTab");
        TapSlot(Gear + "Bag/Supplies", slot => slot.ITEM_IDX == Pouch);
        Tap("SellConfirmPopup3/Window/Count");
        TypeDigits("5");   // The field already contains a 1, which this digit must replace.
        Assert.Equal("150", Read("SellConfirmPopup3/Window/Item/Price"));
        TypeDigits("0");   // The count is now 50. The player has only 12 pouches, so it changes to 12.
        Assert.Equal(("12", "360"), (Read("SellConfirmPopup3/Window/Count/Text"), Read("SellConfirmPopup3/Window/Item/Price")));
        Tap("SellConfirmPopup3/Window/Ok");
        Assert.Contains(AutoFunctionParent.selectList, slot => slot.ITEM_IDX == Pouch);
        TapSlot(Gear + "Bag/Supplies", slot => slot.ITEM_IDX == Pouch);   // takes the whole stack out again
        Assert.DoesNotContain(AutoFunctionParent.selectList, slot => slot.ITEM_IDX == Pouch);
        TapSlot(Gear + "Bag/Supplies", slot => slot.ITEM_IDX == Pouch);
        Tap("SellConfirmPopup3/Window/Most");
        Tap("SellConfirmPopup3/Window/Least");
        Tap("SellConfirmPopup3/Window/More");
        Picture("Count");
        Tap("SellConfirmPopup3/Window/Ok");
        Picture("BulkSale");
        Tap("AutoSellPopup2/Window/Conditions");
        Picture("Filter");
        var cheap = Read("AutoSellPopup2/Window/Price");
        Tap(filter + "Grades/Mythic");
        Tap(filter + "Kinds/Material");   // adds the other pouches
        Tap(filter + "Apply");
        Assert.NotEqual(cheap, Read("AutoSellPopup2/Window/Price"));
        Assert.DoesNotContain(AutoFunctionParent.selectList, slot => slot.USER_ITEM.IS_UPGRADE);
        Tap("AutoSellPopup2/Window/Conditions");
        Tap(filter + "Grades/Common");
        Tap(filter + "Kinds/Material");
        Tap(filter + "Apply");
        // The filter must not remove items from the sale that the player has selected by hand.
        Assert.Equal(cheap, Read("AutoSellPopup2/Window/Price"));
        var (gold, price) = (OnServer(player => player.Balance("GLD")), Read("AutoSellPopup2/Window/Price"));
        Tap("AutoSellPopup2/Window/Sell");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        Assert.Equal(price, Read("SellAlertPopup/Body/Message"));
        Assert.Equal(price, $"{OnServer(player => player.Balance("GLD")) - gold:#,0}");
        Assert.Equal(10, Held(Pouch).ITEM_CNT);
        Picture("Sold");
        Tap("SellAlertPopup/Body/Window/Ok");

        TapSlot(Gear + "Bag/Supplies", slot => slot.ITEM_IDX == Pouch);
        Picture("Box");
        Tap(Layer + "Usable/Use");
        Tap("StackCountPopup/Window/Ok");
        Play(0.4);
        Picture("Opened");
        while (Shown("UseItemResultAllPopup") != null)
            Tap("UseItemResultAllPopup/Window/Ok");
        TapSlot(Gear + "Bag/Supplies", slot => slot.ITEM.ITEM_SUB_TYPE == "PICK");
        Tap(Layer + "Usable/Use");
        Tap("SelectItemFromBoxPopup/Window/Choices/BoxChoiceSlot");
        Picture("Choice");
        Tap("SelectItemFromBoxPopup/Window/Ok");
        Tap("NormalConfirmPopup2/Body/Window/Ok");
        Tap("UseItemResultAllPopup/Window/Ok");

        Tap(Gear + "Best");
        Play(0.6);
        var (life, promised) = (Life(), BestLife("After") - BestLife("Before"));
        Hold(Key.Enter, 0.05);
        PlayUntil(() => Owned.isEquipedBestItem(), "the best gear");
        Settle();
        Assert.Equal(promised, Life() - life);
        foreach (var set in (int[])[2, 1])
        {
            Tap($"{Gear}Sets/{set}");
            Play(1);
            Assert.Equal(set == 2, Shown(Gear + "Best/Now") != null);
        }
        Tap(Gear + "Bag/ArmourTab");
        Tap(Gear + "Bag/Sort");
        Picture("Sort");
        Tap("ItemSortPopup/Window/Ok");
        Tap(Gear + "Weapon");
        Picture("Best");
        Tap(WornLayer + "Lockable/Lock");
        Tap("NormalAlertPopup/Body/Window/Ok");
        Assert.NotNull(Shown(Gear + "Weapon/Locked/Mark"));
        Picture("WornLock");
        Tap(WornLayer + "Wearable/Wear");
        Tap(Gear + "Best");
        UntilShown(Gear + "Layers/Best");
        Tap(Gear + "Sets/2");
        // The list compares items with those of the previous equipment set, so it must close when the set changes.
        Assert.Null(Shown(Gear + "Layers/Best"));
        Assert.Equal(2, OnServer(player => player.Get<Bag>().ActiveSet(player.MainHero!)));

        Tap(Root + "CollectionTab");
        foreach (var tab in (string[])["Skins", "Pets", "Rides"])
        {
            Tap($"{Root}Collection/Bag/{tab}Tab");
            TapSlot($"{Root}Collection/Bag/{tab}", slot => slot.ITEM_IDX is 10501 or 10601 or 10701);
            Tap(Root + "Collection/Layers/Item/Wearable/Wear");
        }
        Play(3);
        Picture("Collection");
        Assert.Equal((401, 402), (ServerHero.Sheet.Pet, ServerHero.Sheet.Ride));
        Assert.Equal([Sword, 10501], ServerHero.Sheet.Gear);
        Tap(Root + "GearTab");
        Assert.Single(Shown(Gear + "Bag")!.Children, tab => tab.GetComponent<Toggle>() is { value: true });

        const string Runes = "UI Root (HeroRune)/";
        Tap(Root + "Runes");
        for (var i = 0; i < 2; i++)
        {
            TapSlot(Runes + "Bag/Attack", _ => true);
            Tap(Runes + "Layers/Item/Wearable/Wear");
        }
        Play(3);
        Picture("Runes");
        Assert.Equal(2, Owned.getEquipedRuneAttackCnt());
        Tap(Runes + "TakeOff");
        Tap("RuneCrystalCostConfirmPopup/Body/Window/Ok");
        Assert.Empty(Owned.getEquipedRuneList());
        Tap(Runes + "Top/Back");
        Tap(Root + "Top/Back");

        var tea = Held(Tea).ITEM_CNT;
        ServerHero.Lose(ServerHero.Hp / 2, null);
        Play(0.1);
        Tap("Potion");
        Assert.Equal(tea - 1, Held(Tea).ITEM_CNT);
        PopupManager.CloseToast();
        Play(0.5);
        Owned.useItem(Held(Tea).ITEM_SEQ, null);   // as from the bag, which doesn't show the cooldown
        Play(0.3);
        Assert.EndsWith("초 뒤에 다시 마실 수 있습니다.", Read("ToastAlertPopup"), StringComparison.Ordinal);

        // A quest's reward fits into a full bag, too. The player can then still make room by a bigger bag.
        var tooMany = Owned.getInvenLeftSlotSize() + 1;
        OnServer(player => player.Grant(Goods.Item(Sword, tooMany), new("QUEST"), WhenFull.Exceed));
        PlayUntil(() => Owned.getInvenLeftSlotSize() < 0, "overfull bag");
        var isUsed = false;
        Owned.useItem(Held(SidePocket).ITEM_SEQ, () => isUsed = true);
        PlayUntil(() => isUsed, "bigger bag");
        Assert.True(Owned.getInvenLeftSlotSize() > 0);
        AssertBagsAgree();

        void ChooseSupplies()
        {
            Tap("AutoSellPopup2/Window/Conditions");
            Tap(filter + "Kinds/Material");
            Tap(filter + "Apply");
        }
    }
}
