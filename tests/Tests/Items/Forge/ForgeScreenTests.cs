using Larkfield.LocalWorld;
using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Items.Forge;

/// <summary>Tests every mode of the forge by clicking through it, against the local server. Compares the costs and
/// results that the screen announces with what the server actually does. Screenshots go to build/pictures.</summary>
public sealed class ForgeScreenTests() : StartTest(draws: true)
{
    const string Question2 = "NormalConfirmPopup2/Body/Window/Ok", AlertOk = "NormalAlertPopup/Body/Window/Ok";

    long userSeq;
    string root = "UI_Make/UI Root (Make)", screen = "";

    string Work => $"{screen}/Anvil/Work";
    static rk.UserItem Target => MakeComposeParent.mainTarget;

    void OpenForge()
    {
        userSeq = StartAs("smith");
        Until(() => IsInTown, "town");
        OpenFromMenu("Make");
    }

    // Opens a screen from the menu. Expands the menu first if it is collapsed.
    static void OpenFromMenu(string entry)
    {
        if (FindMenu() == null)
            Click("UI_Default_Battle/UI Root (Battle)/BattleMode/TopRight/Menu");
        Until(() => FindMenu() != null, "menu");
        Click($"{FindMenu()}/{entry}");

        static string? FindMenu() => World.FindComponents<MenuController>().FirstOrDefault().OrNull()?.Object.Path;
    }

    void Choose(string mode)
    {
        Click($"{root}/{mode}Tab");
        screen = $"{root}/{mode}";
    }

    static void Picture(string name)
    {
        Step(40, 0.04);
        Save($"forge-{name}");
    }

    // Clicks the first visible slot with a matching item, and holds it down for this number of frames.
    static void Tap(int itemIdx, Func<rk.UserItem, bool>? which = null, int frames = 1)
    {
        Step(3);
        var slot = World.FindComponents<BagSlotTouch>().First(slot => slot.Object.ActiveInHierarchy
            && slot.Bound<rk.InvenSlot>()?.USER_ITEM is { } ui && ui.ITEM_IDX == itemIdx && which?.Invoke(ui) != false);
        var at = EventCamera.ToPixels(slot.Transform.ToWorld(default), slot.Object.Layer);
        Input.Post(new(InputKind.PointerMove, at));
        Input.Post(new(InputKind.PointerDown, at));
        Step(frames);
        Input.Post(new(InputKind.PointerUp, at));
        Step(2, 0.25);   // On a busy machine, a frame can take longer than a tap should.
    }

    static bool IsSpare(rk.UserItem ui) => !ui.IS_SELECTED_ITEM && !ui.IN_EQUIP_SET;

    T OnServer<T>(Func<LocalWorld.Player, T> read) => Server.Store.Use(tx => read(tx.GetPlayer(userSeq)));
    Item ServerItem(long seq) => OnServer(player => player.Get<Bag>().Find(seq)!);

    Dictionary<int, int> Holdings() => OnServer(player => player.Get<Bag>().Items.Where(item => item.Place != Item.InUse)
        .GroupBy(item => item.ItemIdx).ToDictionary(kind => kind.Key, kind => kind.Sum(item => item.Count)));

    // Returns all materials shown on the anvil: those selected by the player and those of the recipe.
    List<int> MaterialsOnShow() =>
    [
        .. from dm in Shown(Work)!.GetComponentsBelow<DataMapper>()
           where dm.Object.Name.StartsWith("Slot", StringComparison.Ordinal) && dm.data is rk.UserItem { ITEM_SEQ: not 0 }
           select dm.getData<rk.UserItem>()!.ITEM_IDX,
        .. from slot in Shown(Work)!.GetComponentsBelow<TierMaterialSlotController>()
           from unit in Enumerable.Range(0, int.Parse(Read(slot.Object.Path + "/Count").Split('/')[1]))
           select slot.Bound<rk.Item>()!.ITEM_IDX,
    ];

    // Starts the forge, and compares price, materials and result with what the screen announced. Returns whether
    // forging succeeded.
    bool Forge(string name, string popup, bool usesUpPicks = true)
    {
        Picture(name);
        var price = int.Parse(Read($"{Work}/Cost/Amount").Replace(",", ""));
        var (gold, expected, targetIdx) = (OnServer(player => player.Balance("GLD")), Holdings(), Target.ITEM_IDX);
        var outcome = Shown($"{Work}/Outcome").OrNull()?.GetComponent<DataMapper>()!.getData<rk.UserItem>()!.ITEM_IDX;
        var promised = WeftText.StripSymbols(Shown($"{Work}/Forecast/After")!.GetComponent<Label>()!.text).Split('\n',
            StringSplitOptions.RemoveEmptyEntries)
            .Select(line => line.TrimStart('→', ' ')).ToList();
        foreach (var itemIdx in MaterialsOnShow().Where(idx => idx != targetIdx || usesUpPicks))
            expected[itemIdx]--;
        var rate = Read($"{Work}/Rate");

        Click($"{Work}/Go/On");
        if (rate != "100%" && popup != "CollectionResultPopup")
        {
            Assert.StartsWith($"성공률 {rate}", Read("NormalConfirmPopup2/Body/Message"));
            Click(Question2);
        }
        Until(() => Shown(popup) != null && !MainDataManager.itemMgr!.IsForging, popup);
        Until(() => Shown($"{popup}/Window/Succeeded") != null || Shown($"{popup}/Window/Failed") != null, "outcome");
        var succeeded = Shown($"{popup}/Window/Succeeded") != null;
        Picture($"{name}-{(succeeded ? "result" : "failed")}");

        Assert.True(succeeded || rate != "100%");
        Assert.Empty(Shown(screen)!.GetComponent<MakeComposeParent>()!.getSubMaterials());
        if (succeeded && outcome is { } resultIdx)
        {
            expected[targetIdx]--;
            expected[resultIdx] = expected.GetValueOrDefault(resultIdx) + 1;
        }
        Assert.Equal(expected.Where(kind => kind.Value != 0).OrderBy(kind => kind.Key), Holdings().OrderBy(kind => kind.Key));
        Assert.Equal(gold - price, OnServer(player => player.Balance("GLD")));
        var result = Shown($"{popup}/Window/Item")!.GetComponent<DataMapper>()!.getData<rk.UserItem>()!;
        if (succeeded && promised.Count > 0)
            Assert.Contains(result.ALL_OPTIONS[0].OPT_VALUE_DP, promised);
        if (succeeded && outcome != null)
            Assert.Equal(outcome, result.ITEM_IDX);
        Click($"{popup}/Window/Ok");
        return succeeded;
    }

    [Fact]
    public void Each_mode_of_the_forge_takes_and_gives_what_it_shows()
    {
        OpenForge();
        Choose("LEVELUP");
        Picture("empty");
        Tap(16101, frames: 20);
        Picture("card");
        PressBack();
        Tap(16101);
        Assert.Equal("더 이상 레벨업이 불가능한 장비 입니다.", Read("NormalAlertPopup/Body/Message"));
        Click(AlertOk);

        Tap(11101, ui => ui.IN_EQUIP_SET);
        var (worn, power) = (Target.ITEM_SEQ, MainDataManager.unitMgr!.MAIN_UNIT!.BATTLE_POWER);
        Tap(10111);
        Tap(10111);
        Tap(11101, IsSpare);
        Tap(10112);
        Click(Question2);   // Confirm the warning about a material of a higher grade.
        Tap(16101);
        Assert.StartsWith("○ 강화가 된 장비\n○ 레벨업이 된 장비\n○ 메인 장비보다", Read("ItemWarningsPopup/Body/Window/Sub"));
        Picture("warnings");
        Click("ItemWarningsPopup/Body/Window/Cancel");
        Tap(11101, ui => ui.IS_SELECTED_ITEM && ui.ITEM_SEQ != worn);
        Click($"{Work}/Slot1");
        Tap(12101);
        Click(Question2);
        Assert.Equal([10111, 10112, 12101], MaterialsOnShow());
        var changed = Shown($"{Work}/Changed")!.GetComponent<DataMapper>()!.getData<rk.UserItem>()!;
        Forge("levelup", "LevelUpResultPopup");
        Assert.Equal((changed.LEVEL, changed.LEVEL_EXP), (ServerItem(worn).Level, ServerItem(worn).Exp));
        Assert.Equal((worn, changed.LEVEL), (Target.ITEM_SEQ, Target.LEVEL));
        Assert.True(MainDataManager.unitMgr.MAIN_UNIT.BATTLE_POWER > power);

        // The item needs only three materials for its maximum level, so "Auto" must not select more.
        Click($"{Work}/Auto");
        Picture("auto");
        Click("AutoSelectPopup/Window/RARE");
        Assert.Equal([10113, 10113, 10113], MaterialsOnShow());
        Forge("levelup-top", "LevelUpResultPopup");
        Picture("refusal");

        Choose("GRADE");
        Tap(10121);
        Picture("grade-missing");
        Assert.Equal("재료 1개 더 필요", Read($"{Work}/Go/Off/Text"));
        Tap(11101, IsSpare);
        Forge("grade", "GradeupResultPopup");
        Assert.Equal(12101, ServerItem(worn).ItemIdx);

        Choose("TRANSMISSION");
        Tap(13101, ui => ui.TIER == 0);
        var heir = Target.ITEM_SEQ;
        Tap(13101, ui => ui.TIER == 5);
        Forge("transmission", "TierTransmissionResultPopup", usesUpPicks: false);
        Assert.Equal(5, ServerItem(heir).Tier);

        Choose("TIER");
        var outcomes = new HashSet<bool>();
        for (Tap(13101, ui => ui.TIER == 5); outcomes.Count < 2;)
        {
            Restock(heir, tier: 6);
            var succeeded = Forge("tier", "TierupResultPopup");
            Assert.Equal(succeeded ? 7 : 6, Target.TIER);
            outcomes.Add(succeeded);
        }

        Choose("CHANGE");
        Tap(16101);
        var options = Target.RAND_OPTIONS!.ConvertAll(option => option.OPT_SEQ);
        Forge("options", "ItemRandOptResultPopup");
        Assert.Empty(Target.RAND_OPTIONS!.IntersectBy(options, option => option.OPT_SEQ));
        Assert.Equal(Target.RAND_OPTION_LINES, Read($"{Work}/Options/Lines"));

        Choose("MASTERPIECE");
        Forge("masterpiece", "MasterPieceResultPopup", usesUpPicks: false);

        Choose("FUSION");
        Tap(16111);
        Tap(16121);
        Tap(16121, IsSpare);   // The only slot for this kind of item is taken, so a second one must be ignored.
        // A click on the empty slot shows which item belongs there.
        Click($"{screen}/Anvil/Work/Sealed/Slot1");
        Until(() => Shown("MaterialInfoPopup") != null, "source of the piece");
        Assert.Equal("봉인된 무기", PopupManager.list[^1].GetComponent<DataMapper>()!.getData<rk.UserItem>()!.Row.ITEM_NAME);
        PopupManager.close();
        Tap(16131);
        Forge("fusion", "FusionResultPopup");
        Assert.Equal(1, Target.FUSION_LV);
        // The only log lines allowed are those that a change of battle power writes, which contain three numbers.
        Assert.All(Errors, line => Assert.Matches(@"^\d+ \d+ \d+$", line));
    }

    [Fact]
    public void The_forge_opens_on_a_tab_with_gear()
    {
        userSeq = StartAs("smith");
        Until(() => IsInTown, "town");
        Server.Store.Use(tx =>
        {
            var bag = tx.GetPlayer(userSeq).Get<Bag>();
            foreach (var weapon in bag.Items.Where(item => bag.RowOf(item).TAB_TYPE == "WEAPON").ToList())
                bag.Remove(weapon, weapon.Count);
        });
        Sync();
        OpenFromMenu("Make");
        UntilShown($"{root}/LEVELUP/Bag/Armor");
        Picture("without-weapons");
    }

    [Fact]
    public void The_details_of_an_item_lead_to_the_forge_whose_bag_serves_a_bulk_sale()
    {
        const string Layer = "UI Root (HeroEquip)/Gear/Layers/Item";
        OpenForge();
        Click($"{root}/Top/Back");
        OpenFromMenu("Bag");
        Until(() => World.FindComponents<BagSlotTouch>().Any(slot => slot.Object.ActiveInHierarchy), "bag");
        Step(10);
        Tap(12101);
        Click($"{Layer}/Forgeable/Forge");
        screen = $"{root}/LEVELUP";
        UntilShown(Work);
        Assert.Equal(12101, Target.ITEM_IDX);

        // Choosing another forge mode must deselect the material, but keep the target.
        Tap(10111);
        Choose("TIER");
        Assert.Equal([Target.ITEM_SEQ], MakeComposeParent.countDic.Values.SelectMany(counts => counts.Keys));
        Click($"{Work}/Recipe/Slots/Slot1");
        Picture("material");
        PressBack();

        Click($"{screen}/Anvil/Origin");
        Click($"{root}/Sell");
        UntilShown("AutoSellPopup2");
        Tap(13101, ui => ui.TIER == 5);
        Picture("sale");
        Assert.Contains(AutoFunctionParent.selectList, slot => slot.USER_ITEM.TIER == 5);
        Assert.Equal(0, Target.ITEM_SEQ);
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_details_of_a_crystal_and_of_a_skin_lead_to_alchemy()
    {
        const string Bag = "UI Root (HeroEquip)";
        OpenForge();
        Click($"{root}/Top/Back");
        root = "UI_Compose/UI Root (Compose)";
        foreach (var (tab, itemIdx, mode) in ((string, int, string)[])[("StonesTab", 10421, "CRYSTAL"),
            ("CollectionTab", 10501, "COLLECTION")])
        {
            if (Shown(Bag) == null)
                OpenFromMenu("Bag");
            UntilShown(Bag);
            Step(10);
            Click(World.FindComponents<VLTab>()
                .First(found => found.Object.Name == tab && found.Object.ActiveInHierarchy).Object.Path);
            Step(10);
            Tap(itemIdx);
            Click(Shown(Bag)!.GetComponentsBelow<Button>().First(button => button.Object.Name == "Compose").Object.Path);
            screen = $"{root}/{mode}";
            UntilShown(Work);
            Assert.Equal(itemIdx, Target.ITEM_IDX);
            Tap(itemIdx, IsSpare);
            Assert.Equal([itemIdx], MaterialsOnShow());
            Picture($"from-details-{mode.ToLowerInvariant()}");
            Click($"{root}/Top/Back");
            Step(10);
            Assert.Empty(MakeComposeParent.countDic.Values.SelectMany(counts => counts.Keys));
        }
        Assert.Empty(Errors);
    }

    [Fact]
    public void Loot_leaves_the_lists_at_the_tab_and_the_place_that_the_player_has_chosen()
    {
        OpenForge();
        Find(11101, 30);
        Choose("LEVELUP");
        FindKeepsPlace("Bag/Weapon");
        Tap(12101);
        FindKeepsPlace("Fitting/List");

        Click($"{root}/Compose");
        root = "UI_Compose/UI Root (Compose)";
        Choose("RUNE");
        Tap(10311);
        Click($"{screen}/Fitting/DefenceTab");
        Find(10001);
        Assert.NotNull(Shown($"{screen}/Fitting/Defence"));

        void Find(int itemIdx, int count = 1)
        {
            Server.Store.Use(tx => tx.GetPlayer(userSeq).Grant(Goods.Item(itemIdx, count), new("TEST")));
            Sync();
        }
        void FindKeepsPlace(string list)
        {
            var view = Shown($"{screen}/{list}/View")!.GetComponent<ScrollView>()!;
            view.MoveRelative(new(0, 300, 0));
            var (place, things) = (view.Transform.LocalPosition, Listed());
            Find(10001);
            Assert.Equal(place, view.Transform.LocalPosition);
            Assert.Equal(things, Listed());
            view.ResetPosition();

            // The grid lists from the first visible slot on, so this also tells what a click would hit.
            List<long> Listed() => [.. view.Object.GetComponentBelow<GridMapper>()!.getDrawedDataMapperList()
                .Take(12).Select(slot => slot.getData<rk.InvenSlot>()!.ITEM_SEQ)];
        }
    }

    [Fact]
    public void A_VIP_pays_the_lower_prices_shown_from_the_moment_of_becoming_one()
    {
        OpenForge();
        Choose("TIER");
        Tap(13101, ui => ui.TIER == 5);
        Assert.Equal("1,200", Read($"{Work}/Cost/Amount"));
        // Reading `IS_AVAIL_TIER` writes the discounted price into the shared recipe. Reading it again must not
        // discount the price twice.
        Assert.True(Target.IS_AVAIL_TIER);
        Server.Store.Use(tx => tx.GetPlayer(userSeq).VipLevel = 3);
        MainDataManager.userInfoMgr!.getUserInfo()!.VIP_LV = 3;
        Assert.True(Target.IS_AVAIL_TIER);

        Choose("LEVELUP");
        Tap(10113);
        Assert.Equal("504", Read($"{Work}/Cost/Amount"));
        Forge("vip-levelup", "LevelUpResultPopup");
        Choose("TIER");
        Assert.Equal(("840", 5 + 4), (Read($"{Work}/Cost/Amount"), MaterialsOnShow().Count));
        Forge("vip-tier", "TierupResultPopup");
    }

    [Fact]
    public void A_second_press_before_the_reply_sends_nothing_and_the_automatic_pick_keeps_its_options()
    {
        OpenForge();
        Choose("LEVELUP");
        Tap(12101);
        Tap(10111);
        var reply = new TaskCompletionSource();
        Switches.Next(new() { Method = "item.item_levelup", After = reply.Task });
        var levelUp = Shown(screen)!.GetComponent<ItemLevelUpController>()!;
        levelUp.GoLevelUp();
        levelUp.GoLevelUp();
        reply.SetResult();
        UntilShown("LevelUpResultPopup");
        Sync();
        Assert.Equal(19, Holdings()[10111]);
        PressBack();
        Assert.False(PopupManager.isPopupOn());

        Click($"{Work}/Auto");
        Assert.False(PowderFirst().activated);
        Click(PowderFirst().Object.Path);
        Click("AutoSelectPopup/Window/COMMON");
        Assert.Equal(10111, MaterialsOnShow()[0]);
        Click($"{Work}/Unpick");
        Click($"{Work}/Auto");
        Assert.True(PowderFirst().activated);

        static AutoFunctionToggleSlot PowderFirst() => Shown("AutoSelectPopup")!.GetComponentsBelow<AutoFunctionToggleSlot>()
            .First(option => option.VALUE_KEY == "ABRASIVE_FIRST");
    }

    [Theory]
    [InlineData("Weapon", 11101)]
    // 12201 is a tunic. The gloves must not become material for it: their score is lower, but the hero can wear both.
    [InlineData("Armor", 12201)]
    public void The_automatic_pick_leaves_what_the_hero_would_rather_wear(string tab, int target)
    {
        const int gloves = 12301;
        OpenForge();
        Server.Store.Use(tx => tx.GetPlayer(userSeq).Grant(Goods.Item(gloves, 1), new("TEST")));
        Sync();
        Choose("LEVELUP");
        Click($"{screen}/Bag/{tab}Tab");
        Tap(target);
        Click($"{Work}/Auto");
        Click("AutoSelectPopup/Window/UNCOMMON");
        Assert.All(MaterialsOnShow(), material => Assert.Equal(10112, material));
        Assert.NotEmpty(MaterialsOnShow());
    }

    [Fact]
    public void Each_mode_works_again_after_its_command_has_failed()
    {
        OpenForge();
        FailThenForge("TRANSMISSION", "tier_transmission", "TierTransmissionResultPopup", 13101, [13101], ui => ui.TIER == 0);
        FailThenForge("GRADE", "item_upgrade", "GradeupResultPopup", 13101, [10123, 10123, 10123, 10123], ui => ui.LEVEL == 10);
        FailThenForge("TIER", "upgrade_tier", "TierupResultPopup", 12101, []);
        FailThenForge("CHANGE", "change_random_option", "ItemRandOptResultPopup", 16101, []);
        FailThenForge("FUSION", "item_fusion", "FusionResultPopup", 16101, [16121, 16131]);
        FailThenForge("MASTERPIECE", "item_masterpiece", "MasterPieceResultPopup", 16101, []);
        Click($"{root}/Compose");
        root = "UI_Compose/UI Root (Compose)";
        FailThenForge("RUNE", "alchemy", "AlchemyResultPopup", 10311, [10311, 10311]);
        FailThenForge("COLLECTION", "compose_collection", "CollectionResultPopup", 10501, [10501, 10501]);
    }

    void FailThenForge(string mode, string call, string popup, int targetIdx, int[] materials,
        Func<rk.UserItem, bool>? which = null)
    {
        Choose(mode);
        if (Target.ITEM_SEQ != 0)
            Click($"{screen}/Anvil/Origin");
        Tap(targetIdx, which);
        var (seq, before) = (Target.ITEM_SEQ, Holdings());
        PickMaterials();
        Switches.Next(new() { Method = $"item.{call}", ErrorCode = RkErrors.ERR_CODE_COMMON_DB_ERROR });
        Click($"{Work}/Go/On");
        if (Shown(Question2) != null)
            Click(Question2);
        Click(AlertOk);

        Assert.False(PopupManager.isPopupOn());
        Assert.Equal(before, Holdings());
        Assert.Equal([seq], MakeComposeParent.countDic.Values.SelectMany(counts => counts.Keys));
        PickMaterials();
        Forge("after-error", popup, usesUpPicks: mode is not ("TRANSMISSION" or "MASTERPIECE"));

        void PickMaterials() => Array.ForEach(materials, itemIdx => Tap(itemIdx, ui => ui.IS_AVAIL && ui.LEFT_CNT > 0));
    }

    // Resets the item's tier and adds the materials for another upgrade.
    void Restock(long seq, int tier)
    {
        Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(userSeq);
            var item = player.Get<Bag>().Find(seq)!;
            item.Tier = tier;
            player.Get<Bag>().Changed(item);
            player.Grant(Goods.Item(10102, 8), new("TEST"));
            player.Grant(Goods.Item(10103, 6), new("TEST"));
        });
        Sync();
    }

    static void Sync()
    {
        var isDone = false;
        MainDataManager.itemMgr!.loadItemListWithOpt(() => isDone = true, false, false);
        Until(() => isDone, "sync");
        Step(2);
    }

    [Theory]
    [InlineData("RUNE", 10311, "AlchemyResultPopup")]
    [InlineData("CRYSTAL", 10411, "AlchemyResultPopup")]
    [InlineData("COLLECTION", 10501, "CollectionResultPopup")]
    public void Composing_succeeds_and_fails_at_the_price_shown(string mode, int itemIdx, string popup)
    {
        OpenForge();
        Click($"{root}/Compose");
        root = "UI_Compose/UI Root (Compose)";
        Choose(mode);
        for (var outcomes = new HashSet<bool>(); outcomes.Count < 2;)
        {
            for (var picks = 0; picks < 3; picks++)
                Tap(itemIdx, IsSpare);
            Assert.Equal("60%", Read($"{Work}/Rate"));
            var succeeded = Forge(mode.ToLowerInvariant(), popup);
            outcomes.Add(succeeded);
            Server.Store.Use(tx => tx.GetPlayer(userSeq).Grant(Goods.Item(itemIdx, succeeded ? 3 : 2), new("TEST")));
            Sync();
        }
        if (mode == "COLLECTION")
        {
            Choose("CHANGE");
            Tap(10511);
            Forge("skin-options", "ItemRandOptResultPopup");
        }
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("item.item_levelup", 20)]
    [InlineData("item.get_changed_item_list", 18)]
    [InlineData("item.get_changed_item_opt_list", 18)]
    public void An_error_leaves_the_screen_usable_and_true(string failingCall, int powderLeft)
    {
        OpenForge();
        Choose("LEVELUP");
        Tap(12101);
        var seq = Target.ITEM_SEQ;
        Tap(10111);
        Tap(10111);
        Switches.Next(new() { Method = failingCall, ErrorCode = RkErrors.ERR_CODE_COMMON_DB_ERROR });
        Click($"{Work}/Go/On");
        Click(AlertOk);

        Until(() => MainDataManager.itemMgr!.getUserItemCountByInvenType(10111, "") == powderLeft, "true bag");
        Step(2);
        Assert.False(PopupManager.isPopupOn());
        Assert.Empty(MaterialsOnShow());
        Assert.Equal([seq], MakeComposeParent.countDic.Values.SelectMany(counts => counts.Keys));
        Assert.Equal(ServerItem(seq).Level, Target.LEVEL);
        Tap(10112);
        Forge("after-error", "LevelUpResultPopup");
    }
}
