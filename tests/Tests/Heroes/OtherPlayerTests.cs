using Larkfield.LocalWorld;
using Larkfield.Tests.Items;

namespace Larkfield.Tests.Heroes;

/// Another player's hero, seen in what it wears.
public sealed class OtherPlayerTests() : BagPlayTest(draws: true)
{
    const int Sword = 13101, Ruby = 10412;

    [Fact]
    public void Another_players_gear_can_be_looked_at()
    {
        var other = Outside.CreatePlayer("other", "달맞이");
        Server.Store.Use(tx =>
        {
            var (player, bag) = (tx.GetPlayer(other), tx.GetPlayer(other).Get<Bag>());
            var sword = bag.Create(tx.Tables.Find<rk.Item>(Sword)!);
            bag.Wear(player.MainHero!, 1, sword);
            bag.Insert(sword.Slots.First(slot => slot.Index >= 0), bag.Create(tx.Tables.Find<rk.Item>(Ruby)!));
        });
        Enter("town");
        MainDataManager.userInfoMgr!.loadUserInfoBySeq(other, 0, () => PopupManager.showPopup("UserDetailPopup"), null);
        PlayUntil(() => Shown("UserDetailPopup/Window/Hero/Name") != null, "card");
        Play(1);
        Save("other-player");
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
