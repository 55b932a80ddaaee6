/*
 * Checks which messages the zones of a scene send to the server as units walk through them. Place
 * puts a zone's layout at x 20, z 30, and Walk moves units along that same z, so only x decides
 * who is inside. What the zones sent is then read from Sent, which keeps growing during a test, so
 * later counts include earlier messages.
 */
using System.Numerics;
using vq;

namespace Larkfield.Tests.Units;

public class ZoneTests : FieldObjectTest
{
    static SceneObject Place(string layout, SceneObject? parent = null)
        => VLAssetManager.Load<SceneObject>("res", layout)!.InstantiateAt(new(20, 0, 30), parent);

    /// <summary>
    /// Moves the unit as the server would, then steps on so that the zones can notice it before the
    /// caller looks at Sent.
    /// </summary>
    void Walk(ZUnitObject unit, float x)
    {
        Apply(new VMsgSetUnitPos { ObjId = unit.getId, Point = Point(x, 30) });
        Step(2);
    }

    /// <summary>
    /// The query runs anew at each use, so it also sees messages sent since the last look.
    /// </summary>
    IEnumerable<(string?, string?)> Moves => Sent.OfType<CMsgMoveZone>().Select(move => (move.LEVEL_NAME, move.SPOT_NAME));

    [Fact]
    public void A_safe_area_reports_the_own_hero_coming_and_going_and_nobody_else()
    {
        ZUnitObject hero = AddHero(), monster = Add(), other = AddPlayer(2);
        Place("SafeZoneArea");
        // The step from 20 to 21 stays inside and must not be reported again. The cast below fails
        // on any other kind of message, so it also proves that nothing else was sent.
        foreach (var unit in (ZUnitObject[])[monster, other, hero])
        {
            Walk(unit, 20);
            Walk(unit, 21);
            Walk(unit, 40);
        }
        Assert.Equal([true, false], Sent.Cast<CMsgPeace>().Select(peace => peace.IsPeace));
    }

    [Fact]
    public void A_portal_asks_once_for_its_level_and_again_when_the_hero_returns_or_it_is_refreshed()
    {
        ZUnitObject hero = AddHero(), monster = Add();
        var portal = Place("PortalZone").GetComponent<ZonePortal>()!;
        (portal.LEVEL_NAME, portal.SPOT_NAME) = ("F_LarkTown", "Gate");
        Walk(monster, 20);
        Assert.Empty(Moves);
        Walk(hero, 22);   // The portal must already react at this distance, because an automatic walk ends here.
        Walk(hero, 21);
        Assert.Equal([("F_LarkTown", "Gate")], Moves);
        Walk(hero, 40);
        Walk(hero, 21);
        Assert.Equal(2, Moves.Count());

        // The hero still stands inside at 21. The refresh alone must lead to a third request,
        // without a walk out and back.
        MainDataManager.getUserInfoDataManager()!.clearEnter();
        ZonePortal.RefreshCollider();
        Step(2);
        Assert.Equal(3, Moves.Count());
    }

    [Fact]
    public void A_portal_in_an_NPC_s_model_leads_where_the_NPC_leads()
    {
        var hero = AddHero();
        // The portal gets no names of its own here; it has to find them on the NPC object above
        // it.
        var npc = new SceneObject().AddComponent<PortalNpcConfig>();
        (npc.LEVEL_NAME, npc.SPOT_NAME) = ("F_LarkField", "Start");
        Place("PortalZone", npc.Object);
        Walk(hero, 20);
        Assert.Equal([("F_LarkField", "Start")], Moves);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_wall_is_reported_and_withdrawn_unless_the_server_removed_it(bool isRemovedByServer)
    {
        var gate = new SceneObject("Gate", Scene.broot!.Object);
        gate.Transform.LocalPosition = new(10, 0, 30);
        // Angles are sent in tenths of a degree and cut: 359.95 gives 3599, not 3600. The sizes
        // are cut too, 2.9 to 2 and the depth of 0.5 to 0, and the height of 3 isn't sent.
        gate.Transform.LocalEuler = new(0, 359.95f, 0);
        var bars = new SceneObject("Bars", gate);
        bars.AddComponent<NavObstacle>().Size = new Vector3(2.9f, 3, 0.5f);
        // The wall sits on the bars but is reported with the name, place and rotation of the gate
        // above them.
        var wall = bars.AddComponent<ZoneWall>();
        Step(3);
        var created = Assert.IsType<CMsgCreateWall>(Assert.Single(Sent));
        Assert.Equal(("Gate", Point(10, 30), 2, 0, 3599),
            (created.Name, created.Pos, created.SizeX, created.SizeY, created.RotY));

        // This must come before the gate is switched off, because switching it off is what sends
        // the removal. A wall that the server itself removed must not be reported back to it.
        wall.SetFromServer(isRemovedByServer);
        gate.SetActive(false);
        Assert.Equal(isRemovedByServer ? [] : ["Gate"], Sent.OfType<CMsgRemoveWall>().Select(removed => removed.Name));
    }
}
