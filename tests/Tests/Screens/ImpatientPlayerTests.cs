using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Battle;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Screens;

/// <summary>Tests that whatever costs or gives something does so once if each answer of the server takes three seconds, and the
/// player clicks on until he is told the result.</summary>
[Takes(seconds: 40)]
public sealed class ImpatientPlayerTests : BagPlayTest
{
    // Something that costs or gives something. `Order` is the call for it, `Open` leads to the first of the `Buttons`, and the last
    // of them sends the call. A "*" in a path stands for the first slot that has what follows.
    sealed record Thing(string Order, Action Open, params string[] Buttons);

    const double AnswerTime = 3;
    const int MostClicks = 60;
    const int Meadow = 1002, Capling = 2001, Oki = 3001, Healer = 3007;
    const int Tea = 10001, SidePocket = 10014, Hat = 10101, LampOil = 10102, Pouch = 10202, Ruby = 10412, Sword = 13101;

    const string Yes = "NormalConfirmPopup/Body/Window/Ok", TakeOut = "RuneCrystalCostConfirmPopup/Body/Window/Ok",
        Market = "UI Root (Trade)/", Gifts = "UI Root (Npc)/Gifts/", Revival = "RebirthPopup/Window/Choices/",
        Gear = "UI Root (HeroEquip)/Gear/", Details = Gear + "Layers/Item/", Runes = "UI Root (HeroRune)/",
        Socket = Details + "Details/List/View/Sections/Sockets/Lines/SocketButton",
        Guild = "UI Root (Guild)/Own/Home/Info/", Skill = "GuildSkillPopup/Window/Skills/GuildSkillSlot/",
        Tree = "UI Root (Function)/", Siege = "UI Root (GuildSiege)/Page/", Goals = "UI Root (Quest)/", Mail = "UI Root (Post)/Window/",
        Events = "EventPopup/Window/", Album = "UI Root (Collection)/Things/Album/View/Grid/*/Take/Button";

    readonly FieldTime time = new();
    readonly Queue<(double Due, TaskCompletionSource Arrival)> replies = new();
    readonly List<string> calls = [];
    double now;

    Thing[] ThingsOf(string state) => state switch
    {
        "smith" =>
        [
            Forge("item.item_levelup", "Make", "LEVELUP", 12101, 10111),
            Forge("item.tier_transmission", "Make", "TRANSMISSION", Sword, Sword),
            Forge("item.upgrade_tier", "Make", "TIER", 12101),
            Forge("item.change_random_option", "Make", "CHANGE", 16101),
            Forge("item.item_fusion", "Make", "FUSION", 16101, 16121, 16131),
            Forge("item.item_masterpiece", "Make", "MASTERPIECE", 16101),
            Forge("item.alchemy", "Compose", "RUNE", 10311, 10311, 10311),
            Forge("item.compose_collection", "Compose", "COLLECTION", 10501, 10501, 10501),
        ],
        "market" =>
        [
            new("trade.buy_trade_item", () =>
            {
                Open("UI_Trade");
                ClickSlot<TradeItemSlotController>(slot => slot.trade_info!.ITEM is { OWN_HERO_IDX: 0, IS_EQUIP_ITEM: false });
            }, "SellingTradeItemInfoPopup/Window/Buy", "TradeBuyConfirmPopup/Window/Ok"),
            new("trade.get_trade_item", () => Open("UI_Trade", Market + "PurchaseTab"), Market + "Purchases/List/View/Grid/*/Take"),
            new("trade.register_trade_item", () =>
            {
                Open("UI_Trade", Market + "SaleTab");
                Pick(Sword);
            }, Market + "Sale/Gear/Offer", "TradeRegistConfirmPopup/Window/Ok"),
            new("trade.cancel_trade_item", () => Open("UI_Trade", Market + "SaleTab"),
                Market + "Sale/Own/List/View/Grid/*/Withdraw", "TradeCancelRegistConfirmPopup/Window/Ok"),
        ],
        "gifts" =>
        [
            new("npc.donate_item", () =>
            {
                PopupManager.showNpcPopup(MainDataProvider.getNpcProvider()!.getInfo(Oki));
                PlayUntil(() => Shown(Gifts + "Affinity/Rank") != null && Read(Gifts + "Affinity/Rank") == "[1단계]", "affinity");
                Pick(LampOil);
                Tap(Gifts + "Count/Window/Ok");
            }, Gifts + "Bag/Give"),
        ],
        "full-bag" =>
        [
            new("item.extend_inven_size", OpenBag, Gear + "Bag/Room/More", "CostConfirmPopup/Body/Window/Ok"),
            new("item.attach_crystal_to_item", () =>
            {
                OpenBag();
                Pick(Sword);
                Tap(Socket);
                Pick(Ruby);
            }, "NormalConfirmPopup2/Body/Window/Ok"),
            new("item.detach_crystal_from_item", () =>
            {
                OpenBag();
                Pick(Sword);
            }, Socket, TakeOut),
            new("item.use_items", () => OpenBag(Pouch), Details + "Usable/Use", "StackCountPopup/Window/Ok"),
            new("item.use_item", () => OpenBag(SidePocket), Details + "Usable/Use", Yes),
            new("item.sell_item", () => OpenBag(10203), Details + "Sell", "SellConfirmPopup2/Window/Ok"),
            new("item.attach_rune_to_unit", () =>
            {
                Open("UI_Hero_Rune");
                Pick(10311);
            }, Runes + "Layers/Item/Wearable/Wear"),
            new("item.detach_all_rune_from_unit", () => Open("UI_Hero_Rune"), Runes + "TakeOff", TakeOut),
        ],
        "bid-day" =>
        [
            new("guild.use_guild_skill", () => Open("UI_GUILD", Guild + "Right/Places/Entries/Skills"), Skill + "Off/Use", Yes),
            new("guild.upgrade_guild_skill", () => Open("UI_GUILD", Guild + "Right/Places/Entries/Skills"), Skill + "More/Raise", Yes),
            new("store.buy_product", () => Open("UI_GUILD", Guild + "Left/Donate"),
                "GuildDonationPopup/Window/Wares/GuildGiftSlot/Give", "ProductBuyPopup/Window/Ok"),
            new("guild.apply_guild_tree_love", () => Open("UI_NPC_Function", Tree + "CareTab"),
                Tree + "Care/Ways/List/TreeActionSlot/Do", Yes),
            new("guild.get_guild_tree_reward", () => Open("UI_NPC_Function", Tree + "CareTab"), Tree + "Care/Ways/Fruit/Ripe/Pick"),
            new("guild.guild_tree_level_up", () => Open("UI_NPC_Function", Tree + "GrowthTab"),
                Tree + "Growth/Ask/Resting/Grow", Yes),
            new("guild.guild_tree_donate", () => Open("UI_NPC_Function", Tree + "GrowthTab"),
                Tree + "Growth/Ask/Growing/Hurry", "GuildTreeDonatePopup/Window/Gift/Give"),
            new("guild.siege_bidding", () =>
            {
                Open("UI_GuildSiege", Siege + "Castles/West/GuildCastleSlot");
                Tap(Siege + "Bid/Open/Ask/Amount");
                TypeHangul("12000");
            }, Siege + "Bid/Open/Ask/Offer", Yes),
        ],
        "veteran" =>
        [
            new("quest.receive_achievement_reward", () => Open("UI_Quest", Goals + "AchieveTab"),
                Goals + "Achieve/Goals/List/View/Grid/*/Take/Button"),
            new("quest.receive_achievement_reward", () => Open("UI_Quest", Goals + "MissionTab"),
                Goals + "Mission/Board/View/Grid/*/Take/Button"),
            new("post.get_post_attach", () => Open("UI_Post"), Mail + "List/View/Grid/*/Open", "PostReceivePopup/Letter/Ok"),
            new("post.receive_all_post", () => Open("UI_Post"), Mail + "All"),
            new("quest.recieve_user_collection_reward", () =>
            {
                GoHome();
                MainDataManager.collectMgr!.MoveCollectionUI(Tea);
            }, Album, "CollectItemReceivePopup/Page/Ok"),
            new("user.receive_event_reward__lua__", () => OpenEvents("AttendTab"), Events + "Attend/Take"),
            new("user.receive_item_change_event__lua__", () => OpenEvents("ChangeTab"), Events + "Change/Cards/Card1/Go"),
            new("unit.rebirth", Die, Revival + "Ok"),
            new("unit.rebirth", Die, Revival + "Cancel"),
            new("unit.delete_rebirth_debuff", () =>
            {
                GoHome();
                PlayUntil(() => NPCFactory.getNowNPCList().Exists(npc => npc.NPC_IDX == Healer), "healer", seconds: 5);
                var guide = new SceneObject("Guide").AddComponent<MoveToNpcController>();
                guide.NpcType = "NPC_REBIRTH";
                guide.MoveToNpc();
            }, "RebirthDebuffPopup/Body/Window/Ok"),
        ],
        "morning" =>
        [
            new("dungeon.infinite_tower_sweep", () =>
            {
                VLTabManager.setTabMenu("MODE_LIST", "INFINITE");
                Open("UI_Challenge2");
            }, "UI Root (Challenge)/Tower/Ask/Sweep"),
        ],
        _ => throw new ArgumentException(state),
    };

    // Prepares what the new player needs for the things of his starting state.
    static void Prepare(string state, LocalWorld.Player player)
    {
        switch (state)
        {
            case "full-bag":
                player.Get<Bag>().Take(11101, 30);
                break;
            case "bid-day":
                player.Guild()!.Level = 2;
                break;
            case "veteran":
                for (var i = 0; i < 10; i++)
                    player.Did(new Killed(Capling, Meadow));
                foreach (var thing in (int[])[Tea, Hat, LampOil])
                    player.Grant(Goods.Item(thing, 20), new("FIELD"));
                player.Mailbox().Keep(Goods.Item(Tea, 2), 0, isLoot: false);
                break;
        }
    }

    [Theory]
    [InlineData("smith")]
    [InlineData("market")]
    [InlineData("gifts")]
    [InlineData("full-bag")]
    [InlineData("bid-day")]
    [InlineData("veteran")]
    [InlineData("morning")]
    public void What_costs_or_gives_something_does_so_once(string state)
    {
        Enter(state);
        ChecksShow = false;   // other tests check the appearance of the screens
        Server.Store.Use(tx => Prepare(state, tx.GetPlayer(UserSeq)));
        Switches.OnCall = call =>
        {
            lock (calls)
                calls.Add(call);
        };
        List<string> faults = [];
        foreach (var thing in ThingsOf(state))
        {
            PopupManager.close(isAll: true);
            thing.Open();
            var before = Wealth();
            ClickImpatiently(thing);
            var orders = calls.Count(call => call == thing.Order);
            if (orders != 1 || Wealth() == before)
                faults.Add($"{thing.Order}: {orders} times, {(Wealth() == before ? "without" : "with")} effect");
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    // Returns all that an order can change.
    string Wealth() => Server.Store.Use(tx =>
    {
        var player = tx.GetPlayer(UserSeq);
        var money = tx.Tables.All<rk.UserResourceType>().Select(type => $"{type.RESOURCE_TYPE} {player.Balance(type.RESOURCE_TYPE!)}");
        var things = player.Get<Bag>().Items.Select(item => $"{item.ItemIdx} x{item.Count} {item.Place}");
        return string.Join(", ", [.. money, .. things, $"{player.Guild()?.Gold}", $"{player.Entries("GUILD_LOVE").Used}",
            $"{player.Mailbox().Mails.Count()} letters", $"{player.IsDead()}"]);
    });

    // --- Opening the screens

    Thing Forge(string order, string house, string mode, params int[] items)
    {
        var root = $"UI_{house}/UI Root ({house})/";
        var go = $"{root}{mode}/Anvil/Work/Go/On";
        return new(order, () =>
        {
            Open($"UI_{house}", $"{root}{mode}Tab");
            Array.ForEach(items, Pick);
        }, mode == "RUNE" ? [go, "NormalConfirmPopup2/Body/Window/Ok"] : [go]);
    }

    void GoHome()
    {
        MainSceneItem.UnloadAllUI();
        PlayUntil(() => IsInField && MainSceneItem.IsHome(), "way home");
    }

    void Open(string scene, string? tab = null)
    {
        GoHome();
        MainSceneItem.LoadScenes(scene, true, null, true);
        PlayUntil(() => MainSceneItem.peek_scene() == scene && !LoadingController.GetActiveLoadingController(), scene);
        Settle();
        if (tab != null)
            Tap(tab);
    }

    void OpenBag() => Open("UI_Hero_Equip", Gear + "Bag/WeaponsTab");

    void OpenBag(int supply)
    {
        Open("UI_Hero_Equip", Gear + "Bag/SuppliesTab");
        Pick(supply);
    }

    void OpenEvents(string tab)
    {
        GoHome();
        PopupManager.showPopup("EventPopup");
        Play(1);
        Tap(Events + tab);
    }

    void Die()
    {
        GoHome();
        ServerHero.Lose(ServerHero.Hp, null);
        PlayUntil(() => Shown(Revival + "Ok") != null, "offer to rise");
        Play(1);   // so that he has noticed it
    }

    // --- Clicking

    static SceneObject? Find(string path) => path.Split("/*/") is not [var grid, var part] ? Shown(path)
        : Shown(grid).OrNull()?.Children.Select(slot => slot.Find(part).OrNull())
            .FirstOrDefault(found => found is { ActiveInHierarchy: true });

    static Vector2 PlaceOf(SceneObject o)
        => EventCamera.ToPixels(o.Transform.ToWorld(o.GetComponent<BoxCollider>() is { } box ? box.center : default), o.Layer);

    void ClickAt(Vector2 place)
    {
        Input.Post(new(InputKind.PointerMove, place));
        Input.Post(new(InputKind.PointerDown, place));
        Play(0.05);
        Input.Post(new(InputKind.PointerUp, place));
        Play(0.05);
    }

    // Waits until a button is there and no longer moves, and returns its place.
    Vector2 Await(string path)
    {
        PlayUntil(() => Find(path) != null, path, seconds: 10);
        Play(0.5);
        return PlaceOf(Find(path)!);
    }

    void Tap(string path)
    {
        ClickAt(Await(path));
        Settle();
        Play(0.3);
        if (Shown("TutorialConfirmPopup/Window/Cancel") != null)
            Tap("TutorialConfirmPopup/Window/Cancel");
    }

    void ClickSlot<T>(Func<T, bool> isMeant, Func<T, int>? order = null) where T : Component
    {
        T? slot = null;
        PlayUntil(() => (slot = World.FindComponents<T>().Where(slot => isMeant(slot) && Pointers.IsInReach(slot.Object))
            .MinBy(order ?? (_ => 0))).Alive(), "slot", seconds: 10);
        ClickAt(PlaceOf(slot!.Object));
        Play(0.5);
        Settle();
    }

    // Clicks the least upgraded item of this kind that is neither worn nor chosen yet.
    void Pick(int itemIdx) => ClickSlot<DataMapper>(slot => ItemIn(slot) is { IS_SELECTED_ITEM: false, IN_EQUIP_SET: false } item
        && item.ITEM_IDX == itemIdx, slot => ItemIn(slot)!.TIER);

    static rk.UserItem? ItemIn(DataMapper slot) => (slot.data as rk.InvenSlot)?.USER_ITEM;

    // Presses the buttons. From the last one on, each answer takes three seconds. The player clicks it twice at once, then all of
    // them in turn, and tries the back key, until a message tells him the result or nothing more is on its way.
    void ClickImpatiently(Thing thing)
    {
        List<Vector2> places = [];
        HashSet<string> known = [];
        foreach (var button in thing.Buttons)
        {
            if (places.Count > 0)
                Tap(thing.Buttons[places.Count - 1]);
            places.Insert(0, Await(button));
            known.UnionWith(PopupManager.list.Select(popup => popup.Name));
        }
        PopupManager.CloseToast();
        lock (calls)
            calls.Clear();
        Switches.Next(new() { OnlyCalls = true, Times = int.MaxValue, Delay = Travel });
        (Pointers.GuardsDoubleClicks, IsReplyHeldBack) = (true, true);
        ClickAt(places[0]);
        for (var clicks = 0; clicks < MostClicks; clicks++)
        {
            ClickAt(places[clicks % places.Count]);
            if (clicks == 2)
                Press(Key.Escape);
            var quiet = 0;
            for (var steps = 0; steps < 8; steps++)
            {
                Play(0.05);
                quiet = MainDataManager.IsLoading() || Session.vsession!.OpenCalls > 0 ? 0 : quiet + 1;
            }
            if (quiet > 3 || !MainDataManager.IsLoading() && IsTold())
                break;
        }
        Switches.Clear();
        // The server may get a call just now, and delay its answer.
        PlayUntil(() => replies.Count == 0 && Session.vsession!.OpenCalls == 0, "last answer");
        (Pointers.GuardsDoubleClicks, IsReplyHeldBack) = (false, false);
        Settle();

        bool IsTold() => PopupManager.listToast.Exists(toast => toast.Alive())
            || PopupManager.list.Exists(popup => popup.Alive() && !known.Contains(popup.Name));
    }

    // --- The slow line

    // Returns a task that ends when a reply that is sent now should arrive.
    Task Travel()
    {
        var arrival = new TaskCompletionSource();
        lock (replies)
            replies.Enqueue((now + AnswerTime, arrival));
        return arrival.Task;
    }

    protected override WorldOptions Change(WorldOptions options) => options with { Time = time };

    protected override void OnWorldStep()
    {
        time.Advance();
        now += 0.05;
        lock (replies)
            if (replies.TryPeek(out var next) && next.Due <= now)
                replies.Dequeue().Arrival.SetResult();   // only one in each step, so that they keep their order
    }
}
