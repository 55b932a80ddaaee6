using System.Numerics;
using vq;

namespace Larkfield.Tests.Scene;

public sealed class GestureTests : SceneTest
{
    static readonly Vector2 Sky = new(640, 560);

    protected override string[] FieldAssets =>
        ["""<Layout name="Herb"><Object name="Leaves"><SphereCollider radius="0.8" /></Object></Layout>"""];

    List<uint> Targets => [.. Sent<CMsgSetTarget>().Select(message => message.TargetId)];

    [Fact]
    public void A_tap_passes_the_hero_corpses_and_untargetable_units_and_counts_once_a_second()
    {
        Enter();
        AddMonster(20, 30.9f).isDead = true;
        AddMonster(20, 31.5f, change: info => info.Untargetable = true);
        ZUnitObject behind = AddMonster(20, 32.2f), aside = AddMonster(23, 33);

        Tap(PixelOf(behind.displayPosition));
        Tap(PixelOf(aside.displayPosition));
        Assert.Equal([behind.getId], Targets);

        Play(1);
        Tap(Sky);   // a tap that hits nothing must not affect the next one
        Tap(PixelOf(aside.displayPosition));
        Assert.Equal([behind.getId, aside.getId], Targets);
    }

    [Fact]
    public void A_tap_on_a_herb_sends_the_hero_to_gather_it_also_while_he_fights_automatically()
    {
        Enter();
        Receive(new VMsgHerbalInfo { ObjId = 2000, MOB_IDX = 2020, Pos = At(22, 33), Prefab = Asset("Herb") });
        Play(1.1);
        Tap(PixelOf(new(22, 0, 33)));
        Receive(new VMsgUnitTarget { ObjectId = HeroId, TargetId = 2000 });
        Field.SetAutoAttack(PlayerAutoMode.AUTO, stopTracking: false);
        AddMonster(18, 36);
        Play(1.1);

        Assert.Equal((HeroId, 2000u), Sent<CMsgSetTarget>().Select(m => (m.ObjId, m.TargetId)).Single());
    }

    [Fact]
    public void A_tap_on_a_player_of_the_own_camp_asks_for_the_card_and_targets_the_unit()
    {
        Enter();
        var other = Add(22, 32, info => info.SHOW_ALWAYS = true);
        StepUntil(() => other.isRealized);
        Step();
        var calls = Server.Calls.Count;
        Tap(PixelOf(other.displayPosition));

        Assert.Contains($" {other.x.USER_SEQ}", Server.Calls.Skip(calls).Single());
        Assert.Equal([other.getId], Targets);
    }

    [Fact]
    public void A_player_in_front_of_an_NPC_or_an_enemy_leaves_him_the_tap()
    {
        Enter();
        var other = Add(22, 32, info => info.SHOW_ALWAYS = true);
        StepUntil(() => other.isRealized);
        var npc = new SceneObject("Npc");
        npc.Transform.Position = new(22, 0, 33);
        npc.AddComponent<SphereCollider>().radius = 1.5f;
        npc.AddComponent<ObjectIdController>().npcIdx = 1;
        Step();
        Tap(PixelOf(other.displayPosition));
        Assert.DoesNotContain(other.getId, Targets);
        npc.Destroy();
        var enemy = AddMonster(22, 33);
        Play(1.1);
        Tap(PixelOf(other.displayPosition));
        Assert.Equal([enemy.getId], Targets);
        enemy.isDead = true;
        Play(1.1);
        Tap(PixelOf(other.displayPosition));
        Assert.Equal([enemy.getId, other.getId], Targets);
    }

    [Fact]
    public void A_widget_or_a_dialog_over_a_monster_takes_the_click_and_the_wheel()
    {
        Enter();
        var pixel = PixelOf(AddMonster(22, 33).displayPosition);
        var cover = Template("""<Layout name="Cover"><Widget width="2000" height="2000" /><BoxCollider /></Layout>""");
        foreach (var open in (Func<SceneObject>[])[() => cover.Instantiate(World.Find("UI Root (DontDestroy)")),
            () => PopupManager.showAlertPopup("알림", "잠깐")!])
        {
            var inFront = open();
            Play(1);
            Tap(pixel);
            Input.Post(new(InputKind.Wheel, new(0, 1)));
            Play(0.5);
            inFront.Destroy();
        }

        Assert.Empty(Targets);
        Assert.Equal(0, CameraControl.userZoom);
    }

    [Fact]
    public void A_drag_turns_the_camera_and_a_double_tap_on_the_ground_turns_it_back()
    {
        Enter();
        var camera = Field.mainCamera!.Transform;
        Press(Sky);
        Move(Sky, Sky + new Vector2(320, 0));
        Release(Sky + new Vector2(320, 0));
        Play(0.5);
        Assert.Equal(Hero.currentCameraParam!.userDPadHORIZONTAL_SPEED / 4, camera.Euler.Y, 1f);

        Tap(Sky);
        Play(1.1);
        Tap(Sky);
        Assert.NotEqual(0, Field.camCon!.userRotY, 1f);
        Tap(Sky);
        Assert.Equal(Hero.angle, Field.camCon.userRotY);
    }

    [Fact]
    public void The_wheel_zooms_within_limits_and_draws_the_far_plane_in()
    {
        Enter();
        float Distance() => Vector3.Distance(Field.mainCamera!.Transform.Position, Hero.displayPosition);
        var usual = Distance();
        Input.Post(new(InputKind.PointerMove, Sky));
        Step();
        Input.Post(new(InputKind.Wheel, new(0, 30)));
        Play(1);

        Assert.True(Distance() < usual - 1);
        Assert.Equal(Field.minZoom, CameraControl.userZoom);
        Assert.Equal(330 + 85 * (Field.minZoom + 1), Field.mainCamera!.FarPlane, 0.1f);
    }
}
