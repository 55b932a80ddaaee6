using Larkfield.LocalWorld;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Shops;

/// <summary>Tests the costume shop as a player uses it. Saves screenshots of each step to build/pictures.</summary>
public class CostumeShopTests() : BagPlayTest(draws: true)
{
    const string Root = "UI Root (StyleShop)/Shop/";
    const int Rabbit = 27511, Magpie = 27512, Owlet = 27521, Deer = 27531;

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Settle();
    }

    static int[] Tried => [.. Owned.EQUIP_LIST_IN_STYLE_SHOP.Select(ui => ui.ITEM_IDX).Order()];

    [Fact]
    public void A_player_tries_on_buys_and_walks_out_in_it()
    {
        Enter("market");
        MainSceneItem.LoadScenes("UI_StyleShop", true, null, true);
        PlayUntil(() => Shown(Root + "Bodies/View/Grid/UI_27511") != null, "The shop");
        Play(1);
        Save("Costumes");
        Tap(Root + $"Bodies/View/Grid/UI_{Rabbit}");
        Play(0.5);
        Save("CostumesRabbit");
        Tap(Root + "Bodies/View/Grid/UI_10501");
        Tap(Root + "Emotions/Dance");
        Play(0.7);
        Save("CostumesDance");
        Tap(Root + $"Bodies/View/Grid/UI_{Magpie}");
        Tap(Root + "WeaponTab");
        Tap(Root + "Weapons/View/Grid/UI_27541");
        Play(0.3);
        Save("CostumesWeapon");
        Tap(Root + "Chips/Weapon");   // Stop trying on the weapon.
        Tap(Root + "PetTab");
        Tap(Root + $"Pets/View/Grid/UI_{Owlet}");
        Play(0.5);
        Save("CostumesPet");
        Tap(Root + "RideTab");
        Tap(Root + $"Rides/View/Grid/UI_{Deer}");
        Play(1);
        Save("CostumesRide");
        Assert.Equal([Magpie, Owlet, Deer], Tried);
        // The hero only tries the costume on, so other players must not see it.
        Assert.DoesNotContain(Magpie, ServerHero.Sheet.Gear);

        Buy();
        Tap(Root + "BodyTab");
        Tap(Root + $"Bodies/View/Grid/UI_{Magpie}");
        Buy();
        Save("CostumesBought");
        Assert.Equal(500 - 250 - 200, OnServer(player => player.Balance("GM1")));
        Assert.True(Shown(Root + "Offer/TakeOff") != null);
        AssertBagsAgree();
        Tap(Root + $"Bodies/View/Grid/UI_{Rabbit}");
        Tap(Root + "Offer/Buy");   // The player can't pay, so the game must offer to open the store.
        Assert.NotNull(Shown("CostConfirmGoShopPopup"));
        PopupManager.close(isAll: true);

        // The server must know the new costume, because it shows the hero to the other players.
        Assert.Contains(Magpie, ServerHero.Sheet.Gear);
        Assert.Equal(Deer - 30, ServerHero.Sheet.Ride);
        Tap("UI Root (StyleShop)/Top/Back");
        Play(1.5);
        Save("CostumesInTheField");

        void Buy()
        {
            Tap(Root + "Offer/Buy");
            // On a slow line, the button is still there when the costume is paid.
            var answer = new TaskCompletionSource();
            Switches.Next(new() { Method = "user.get_user_info", After = answer.Task });
            IsReplyHeldBack = true;
            Click("NormalConfirmPopup/Body/Window/Ok");
            Play(0.5);
            Click(Root + "Offer/Buy");
            Play(0.5);
            Assert.Null(Shown("NormalConfirmPopup"));
            answer.SetResult();
            IsReplyHeldBack = false;
            PlayUntil(() => Shown(Root + "Offer/TakeOff") != null, "The new clothes");
        }
    }

    [Theory]
    [InlineData(102, 27514, 27542)]
    [InlineData(103, 27516, 27543)]
    public void Each_hero_has_wares_of_its_own(int hero, int costume, int weapon)
    {
        Enter($"meadow:{hero}:20");
        MainSceneItem.LoadScenes("UI_StyleShop", true, null, true);
        Tap(Root + $"Bodies/View/Grid/UI_{costume}");
        Assert.Equal(3, Shown(Root + "Bodies/View/Grid")!.Children.Count);
        Tap(Root + "WeaponTab");
        Tap(Root + $"Weapons/View/Grid/UI_{weapon}");
        Play(0.5);
        Save($"Costumes{hero}");
        Assert.Equal([costume, weapon], Tried);
    }

    // The other player's client has no graphics, so the costume is checked in a screenshot of this client.
    [Fact]
    public void Others_are_seen_in_what_they_have_bought()
    {
        const int Captain = 27514;
        Enter("market");
        var other = StartingStates.Make(Server, "meadow:102:20", "other", "선장님");
        Server.Store.Use(tx => tx.GetPlayer(other).Grant(new("GM1", 1_000), new("TEST")));
        foreach (var product in (int[])[27504, 27507, 27508])
            Server.Call<RC.store.buy_product_res>(other, product);
        var hero = Server.Store.Use(tx => tx.GetPlayer(other).MainHero!.Seq);
        var bought = Server.Store.Use(tx => tx.GetPlayer(other).Get<Bag>().Items
            .Where(item => item.ItemIdx is Captain or Owlet or Deer).Select(item => item.Seq).ToList());
        Assert.Equal(3, bought.Count);
        foreach (var item in bought)
            Server.Call<RC.item.attach_item_to_unit_res>(other, hero, item, -1);

        using var client = new BareClient(Server).Open().SignIn(other, "other");
        Assert.Equal(0, client.Try("user.enter_field", "[1002,0]"));
        client.SendSyn(20, 100201, []);
        client.SendData(20, [4, .. new byte[32], 7, .. new byte[8]]);
        PlayUntil(() => Server.Battles.HeroOf(other) is { IsLoading: false }, "The other one");
        Hold(Key.A, 0.5);   // Step aside, so that the picture shows both heroes. They have arrived at the same place.
        Hold(Key.S, 0.3);
        Play(1.5);
        Save("CostumesOfOthers");
        Assert.Contains(Captain, Server.Battles.HeroOf(other)!.Sheet.Gear);
    }
}
