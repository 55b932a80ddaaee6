using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Heroes;

/// <summary>Tests that other players' heroes are shown with their actual equipment.</summary>
public sealed class OtherPlayerTests() : BagPlayTest(draws: true)
{
    const int Sword = 13101, Ruby = 10412;

    [Fact]
    public void A_tap_on_another_player_in_the_field_opens_the_card()
    {
        var other = Outside.CreatePlayer("other", "달맞이");
        Enter("town");
        var scene = KBattleScript.s_instance!;
        var ahead = Vector3.Normalize(scene.mainCamera!.Transform.Forward with { Y = 0 });
        var side = scene.mainCamera.Transform.Right;
        var hero = ServerHero.Field.Enter(ServerHero.Sheet with { UserSeq = other },
            new(new(ServerHero.Position + 2 * ahead - 1.5f * side, 0)), null);
        PlayUntil(() => KBattleScript.getObjectById(hero.Id) is ZUnitObject { isRealized: true }, "other hero");
        Play(0.5);
        var body = ((ZUnitObject)KBattleScript.getObjectById(hero.Id)!).FindPivot2("Pivot_Center").position;
        var pixel = scene.mainCamera!.WorldToScreen(body).AsVector2();
        foreach (var kind in (InputKind[])[InputKind.PointerMove, InputKind.PointerDown, InputKind.PointerUp])
            Input.Post(new(kind, pixel));
        PlayUntil(() => Shown("UserDetailPopup/Window/Hero/Name") != null, "card");
        Play(1);
        Save("other-tapped");
        Assert.Equal("달맞이", Read("UserDetailPopup/Window/Title"));
    }

    [Fact]
    public void Another_players_gear_can_be_looked_at()
    {
        var other = Outside.CreatePlayer("other", "달맞이");
        Server.Store.Use(tx =>
        {
            var (player, bag) = (tx.GetPlayer(other), tx.GetPlayer(other).Get<Bag>());
            player.AddPvpScore("ARENA", 45, won: true);
            var sword = bag.Create(tx.Tables.Find<rk.Item>(Sword)!);
            bag.Wear(player.MainHero!, 1, sword);
            bag.PutCrystal(sword.Slots.First(slot => slot.Index >= 0), bag.Create(tx.Tables.Find<rk.Item>(Ruby)!));
        });
        Enter("town");
        MainDataManager.userInfoMgr!.loadUserInfoBySeq(other, 0, () => PopupManager.showPopup("UserDetailPopup"), null);
        PlayUntil(() => Shown("UserDetailPopup/Window/Hero/Name") != null, "card");
        Play(1);
        Save("other-player");
        Assert.Equal("등불", Read("UserDetailPopup/Window/Fights"));
        Assert.Equal("달맞이", Read("UserDetailPopup/Window/Title"));
        Click("UserDetailPopup/Window/Weapon");
        Play(1);
        Save("other-item");
        Assert.Equal("새벽 부리", Read("OtherEquipUserItemInfoPopup/Window/Details/Row/Name"));
        PopupManager.close(isAll: true);
        Play(0.5);
        Assert.DoesNotContain(World.FindComponents<Camera>(includeInactive: true), camera => camera.Object.Path.Contains("Stand"));
    }
}
