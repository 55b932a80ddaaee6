using Larkfield.LocalWorld;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests hiring another hero and switching to it. The model, skills, bag and HUD must change
/// accordingly.</summary>
public sealed class HeroChangeTests() : BagPlayTest(draws: true)
{
    const string Root = "UI Root (HeroChange)/", Choice = "HeroChangeFieldSelectPopup/Window/";
    const int Haram = 101, Dodam = 102, Sword = 11101, Shield = 11102;

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.4);
        Click(path);
        Settle();
    }

    // Clicks the hero's entry in the list.
    void TapHero(int heroIdx)
    {
        SceneObject? slot = null;
        bool IsWanted(SceneObject child)
            => child.GetComponent<DataMapper>().OrNull()?.getData<rk.UnitInfo>()?.HERO_IDX == heroIdx && child.ActiveSelf;
        PlayUntil(() => (slot = Shown(Root + "Heroes").OrNull()?.Children.FirstOrDefault(IsWanted)) != null, "hero");
        slot!.Name = "Wanted";
        Tap(Root + "Heroes/Wanted");
        slot.OrNull()?.Name = "Slot";
    }

    [Fact]
    public void A_hero_is_hired_and_played_and_all_follows_also_after_a_restart()
    {
        Enter("one-hero");
        MainSceneItem.LoadScenes("UI_Hero", true, null, true);
        Tap("UI Root (Hero)/Page/Card/Change");
        PlayUntil(() => Shown(Root + "Info/Name") != null, "gallery");
        Play(1);
        Save("gallery");
        TapHero(Dodam);
        Play(1);
        Save("gallery-hire");
        Tap(Root + "Info/New/Buy");
        Save("gallery-price");
        Tap("CostConfirmPopup/Body/Window/Ok");
        Assert.Equal((7_000, 2), (OnServer(player => player.Balance("GLD")), OnServer(player => player.Heroes.Count)));
        Play(1);
        Save("gallery-hired");
        // On a slow line, the player chooses his own hero before the other one is shown.
        var answer = new TaskCompletionSource();
        Switches.Next(new() { Method = "item.get_equip_items_by_hero", After = answer.Task });
        IsReplyHeldBack = true;
        TapHero(Dodam);
        TapHero(Haram);
        answer.SetResult();
        IsReplyHeldBack = false;
        Play(0.5);
        Assert.Equal(Haram, World.FindComponents<HeroChangeController>().Single().unitInfo!.HERO_IDX);
        TapHero(Dodam);

        Tap(Root + "Info/Other/Change");
        Play(0.5);
        Save("gallery-place");
        var at = ServerHero.Position;
        Tap(Choice + "Here/Can/Go");
        PlayUntil(() => IsInField && ServerHero.Sheet.HeroIdx == Dodam && MainHero.HERO_IDX == Dodam, "other hero");
        Settle();
        Play(2);
        Save("gallery-played");
        Assert.True((ServerHero.Position - at).Length() < 1);
        Assert.Equal(Shield, Held(Shield).ITEM_IDX);
        Assert.DoesNotContain(Owned.getItemList(), item => item.ITEM_IDX == Sword);
        Assert.Equal(Dodam, KBattleScript.getSelectedUnitObject()!.x.HERO_IDX);
        AssertBagsAgree();

        Server.Store.Use(tx => Assert.Equal(Dodam, tx.GetPlayer(UserSeq).MainHero!.HeroIdx));
    }

    // In the wood of two realms, nobody goes home for 5 seconds after a blow.
    [Theory, InlineData(true, Haram), InlineData(false, Dodam)]
    public void Whoever_cant_leave_a_fight_has_the_bag_of_the_main_hero(bool isHit, int heroIdx)
    {
        Enter("meadow:101:20:1301");
        if (isHit)
            Server.Battles.Inspect(() => ServerHero.Suffer(ServerHero, 1, null));
        else   // The blow falls after the change.
            Server.Switches.Next(new() { Method = "user.enter_lobby", ErrorCode = RkErrors.ERR_CODE_COMMON_IN_BATTLE });
        var heroes = MainDataManager.unitMgr!;
        heroes.setLeaderUnit(heroes.getInfoByHero(Dodam)!, false, false);
        Play(4);
        Settle();
        Assert.Equal(heroIdx, MainHero.HERO_IDX);
        AssertBagsAgree();
    }

    // The town square uses the same level as the town, but another HUD.
    [Fact]
    public void The_square_beside_the_town_has_its_HUD()
    {
        const string Square = "UI Root (Town)/00_Basic/BottomCenter/MainMenu";
        Enter("town");
        Assert.Null(Shown(Square));
        MainDataManager.userInfoMgr!.EnterLobby(null);
        PlayUntil(() => IsInField && Shown(Square) != null, "square");
        Settle();
        Play(1);
        Save("square-hud");
        MainDataManager.userInfoMgr.EnterLobby(null);
        PlayUntil(() => IsInField && Shown(Square) == null, "town");
        Settle();
        Play(1);
        Save("town-hud");
    }
}
