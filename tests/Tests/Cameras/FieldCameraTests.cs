using System.Numerics;
using Larkfield.Tests.Battle;

namespace Larkfield.Tests.Cameras;

/// <summary>Tests the camera with its real settings in the game's levels.</summary>
public sealed class FieldCameraTests : PlayTest
{
    const int Capling = 2001;

    [Theory]
    [InlineData("fresh", true, 1, 1)]   // the camera as low and as far away as the player can set it
    [InlineData("meadow", true, 0, 0)]
    [InlineData("meadow", false, 0, 1)]
    [InlineData("meadow:101:20:1003", true, 1, 1)]   // stage 1003, the old forest
    [InlineData("meadow:101:20:1004", true, 1, 1)]   // hero 101 at level 20 in stage 1004, the ferry
    public void Wherever_the_hero_can_stand_the_camera_is_clear_of_his_head_and_of_the_ground(string place, bool isBackView,
        float pitch, float zoom)
    {
        Enter(place);
        Play(2);
        var scene = KBattleScript.s_instance!;
        var driver = scene.camCon!;
        CameraControl.isBackViewMode = isBackView;
        scene.UpdateCameraMode(true);
        (CameraControl.userRotZ, CameraControl.userZoom, driver.startCameraParam) = (pitch, zoom, null);
        var hero = new Focus
        {
            currentCameraParam = driver.currentUnit!.currentCameraParam,
            userCameraControlParam = driver.currentUnit.userCameraControlParam,
        };
        driver.SetCurrentUnit(hero);

        var (held, chance) = (0, new Random(1));
        for (var spot = 0; spot < 200; spot++)
        {
            // Most of these random points lie inside a house or outside the level. `Sample` moves them to the nearest
            // walkable point, which is often next to a wall.
            var wanted = new Vector3(chance.Next(-600, 600), 0, chance.Next(-600, 600)) / 10;
            if (!Larkfield.Engine.Navigation.Sample(wanted, 60, out var feet))
                continue;
            hero.displayPosition = feet;
            driver.SetTo();
            driver.inDraggingCamera = true;
            for (driver.userRotY = 0; driver.userRotY < 360; driver.userRotY += 20)
            {
                driver.UpdateCamera();
                var (head, eye) = (feet + new Vector3(0, 1.35f, 0), scene.mainCamera!.Transform.Position);
                var apart = Vector3.Distance(head, eye);
                Assert.True(apart > 0.9f, $"At {feet}, looking {driver.userRotY}, the camera is {apart} m from the head");
                Assert.False(Scenery.Raycast(new(head, (eye - head) / apart), out _, apart, CameraClearance.NarrowestWall),
                    $"At {feet}, looking {driver.userRotY}, the camera is behind a wall or under the ground");
                held += apart < driver.currentCIR.distance - 1 ? 1 : 0;
            }
        }
        Assert.True(held > 0, "The walk met nothing that holds the camera off");
    }

    [Fact]
    public void An_enemy_behind_the_camera_comes_into_view_but_not_against_the_player_s_hand()
    {
        Enter("meadow:103:12");
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
        var scene = KBattleScript.s_instance!;
        var camera = scene.camCon!;
        var enemy = PlaceToughEnemy(7, canRun: false);
        scene.SendTargetToServer((ZUnitObject)scene.data.GetDisplayObject(enemy.Id)!);
        Input.Post(new(InputKind.KeyDown, Key: Key.Space));
        Play(1);

        Assert.True(ShowsEnemy());
        Assert.False(ShowsEnemy(() => Hold(Key.W, 0.05)));   // steps between the blows
        Assert.False(ShowsEnemy(DragCamera, pause: 8));
        scene.SetAutoAttack(PlayerAutoMode.AUTO, stopTracking: false);
        Assert.False(ShowsEnemy());
        Input.Post(new(InputKind.KeyUp, Key: Key.Space));

        // Turns the camera away from the enemy, and returns whether it turns back while the player does this.
        bool ShowsEnemy(Action? hand = null, double pause = 0.4)
        {
            camera.userRotY = CameraInterResult.YawBetween(scene.getCurrentUnitObject()!, scene.getTarget()!) + 180;
            camera.SetTo();
            for (var times = 0; times < (pause > 1 ? 1 : 6); times++)
            {
                hand?.Invoke();
                Play(pause);
            }
            return IsInView(enemy);
        }
    }

    [Theory]
    [InlineData(false, false, true)]
    [InlineData(false, true, false)]
    [InlineData(true, false, false)]   // he comes into view by himself
    public void While_the_hero_is_led_the_camera_turns_to_his_enemy_late_and_only_once(bool canRun, bool isDragged, bool turns)
    {
        var enemy = MeetOneEnemy(5, canRun);
        var camera = KBattleScript.s_instance!.camCon!;
        var away = TurnAwayFrom(enemy);
        Assert.True(TraceUtil.BeginTraceMob(1002, [Capling], false, true, false));
        PlayUntil(() => enemy.Hp < enemy.HpMax, "first shot");
        if (isDragged)
        {
            DragCamera();
            Play(0.5);
            away = camera.userRotY;
        }
        Play(2);
        Assert.Equal(away, camera.userRotY, 1f);
        Play(6);
        Assert.Equal(turns, Math.Abs(Damping.Difference(away, camera.userRotY)) > 90);
        Assert.Equal(turns || canRun, IsInView(enemy));

        away = TurnAwayFrom(enemy);
        Play(8);
        Assert.Equal(away, camera.userRotY, 1f);
    }

    [Fact]
    public void When_a_led_hero_stops_to_shoot_the_camera_finishes_the_turn_that_his_walk_has_begun()
    {
        var enemy = MeetOneEnemy(13, canRun: false);
        TurnAwayFrom(enemy);
        Assert.True(TraceUtil.BeginTraceMob(1002, [Capling], false, true, false));
        PlayUntil(() => enemy.Hp < enemy.HpMax, "first shot");
        Assert.False(IsInView(enemy));
        Play(1.5);
        Assert.True(IsInView(enemy));
    }

    [Fact]
    public void Who_stands_between_the_camera_and_the_fighting_hero_or_his_target_is_see_through()
    {
        var enemy = MeetOneEnemy(1, canRun: false);
        var unit = (ZUnitObject)KBattleScript.getObjectById(enemy.Id)!;
        PlayUntil(() => unit.isRealized && unit.isBattleMode, "fight");
        TurnAwayFrom(enemy);
        Play(1);
        Assert.InRange(Opacity(), 0.3f, 0.5f);
        KBattleScript.s_instance!.camCon!.userRotY += 90;
        Play(1);
        Assert.Equal(1, Opacity());

        KBattleScript.s_instance.camCon.userRotY += 90;   // The enemy now stands behind the hero.
        var target = PlaceToughEnemy(1.8f, canRun: false);
        AimAt(enemy);
        Assert.Equal(1, Opacity());
        AimAt(target);
        Assert.InRange(Opacity(), 0.3f, 0.5f);

        void AimAt(LocalWorld.Battle.Unit foe)
        {
            for (var i = 0; i < 20; i++)
            {
                // Again and again, because the hero turns to whoever strikes him.
                KBattleScript.s_instance!.getCurrentUnitObject()!.SetTarget((ZUnitObject)KBattleScript.getObjectById(foe.Id)!);
                Play(0.05);
            }
        }

        float Opacity() => unit.mgoUnit.gameObject!.GetComponentsBelow<WallHideController2>().Min(part => part.cAlpha);
    }

    [Fact]
    public void In_peace_only_who_stands_right_before_the_camera_is_see_through()
    {
        Enter("town");
        var field = ServerHero.Field;
        var neighbour = field.Enter(LocalWorld.Battle.HeroSheet.Plain(field.Content, 77, "이웃", 102, 1),
            new(new(ServerHero.Position - 2.5f * Vector3.UnitZ, 0), Camp: ServerHero.Camp), null);
        PlayUntil(() => KBattleScript.getObjectById(neighbour.Id) is ZUnitObject { isRealized: true }, "neighbour");
        var camera = KBattleScript.s_instance!.camCon!;
        (camera.startCameraParam, camera.userRotY) = (null, 0);
        Assert.InRange(Opacity(zoom: -1), 0.3f, 0.5f);
        Assert.Equal(1, Opacity(zoom: 0));

        float Opacity(float zoom)
        {
            CameraControl.userZoom = zoom;
            Play(2);
            return ((ZUnitObject)KBattleScript.getObjectById(neighbour.Id)!).mgoUnit.gameObject!
                .GetComponentsBelow<WallHideController2>().Select(part => part.cAlpha).DefaultIfEmpty(1).Min();
        }
    }

    // Leaves the hero alone in the meadow with an enemy who survives the test.
    LocalWorld.Battle.Unit MeetOneEnemy(float metres, bool canRun)
    {
        Enter("meadow:103:12");
        PlayUntil(() => !ServerHero.IsSafe, "end of the hero's protection");
        foreach (var other in ServerHero.Field.Units.OfType<LocalWorld.Battle.MonsterUnit>().ToList())
            other.Lose(other.Hp, null);
        return PlaceToughEnemy(metres, canRun);
    }

    // Turns the camera so that the enemy is behind it, and returns its direction.
    static float TurnAwayFrom(LocalWorld.Battle.Unit enemy)
    {
        var camera = KBattleScript.s_instance!.camCon!;
        camera.userRotY = CameraInterResult.YawBetween(KBattleScript.s_instance.getCurrentUnitObject()!,
            (ZUnitObject)KBattleScript.getObjectById(enemy.Id)!) + 180;
        camera.SetTo();
        return camera.userRotY;
    }

    static bool IsInView(LocalWorld.Battle.Unit unit)
        => KBattleScript.s_instance!.mainCamera!.WorldToViewport(unit.Position) is { X: > 0.1f and < 0.9f, Y: > 0.1f, Z: > 0 };

    // Places an enemy east of the hero who survives the test.
    LocalWorld.Battle.Unit PlaceToughEnemy(float metres, bool canRun)
    {
        var field = ServerHero.Field;
        var tough = field.Content.Monsters[Capling] with { Stats = [.. field.Content.Monsters[Capling].Stats] };
        tough.Stats[field.Content.Stat.Hp] = tough.Stats[field.Content.Stat.HpMax] *= 1000;
        if (!canRun)
            tough.Stats[field.Content.Stat.Speed] = 0;
        var enemy = field.Spawns.Place(tough, new(ServerHero.Position + new Vector3(metres, 0, 0), 0), camp: 2);
        Play(0.2);
        return enemy;
    }

    void DragCamera()
    {
        var pixel = new Vector2(600, 200);
        Input.Post(new(InputKind.PointerDown, pixel));
        for (var frame = 0; frame < 5; frame++)
        {
            Play(0.05);
            Input.Post(new(InputKind.PointerMove, pixel += new Vector2(9, 0)));
        }
        Input.Post(new(InputKind.PointerUp, pixel));
    }

    [Fact]
    public void The_trees_of_the_meadow_fade_and_leave_the_camera_where_it_is()
    {
        Enter();
        Play(2);
        var driver = KBattleScript.s_instance!.camCon!;
        var hero = new Focus { currentCameraParam = driver.currentUnit!.currentCameraParam };
        driver.SetCurrentUnit(hero);
        var grove = World.FindComponents<MeshRenderer>().Where(r => r.Name.Contains("_Apart"));
        var tree = grove.MinBy(r => Vector3.Distance(r.WorldBounds.Center, new(-26, 0, -20)))!;

        // The camera looks north, so a hero north of the tree is hidden by it.
        hero.displayPosition = KBattleScript.StickToGround(tree.WorldBounds.Center with { Y = 0 } + new Vector3(0, 0, 3));
        (driver.userRotY, driver.instantSet) = (0, true);
        Play(1);
        Assert.Equal("Scenery_Alpha", tree.Material!.Shader.Name);
        Assert.True(Vector3.Distance(driver.currentCIR.GetResult().pos, driver.mainCamera!.Transform.Position) < 0.05f);
    }

    [Fact]
    public void A_statue_that_vanished_before_the_camera_stays_away_until_the_camera_has_turned_past_it()
    {
        Enter("fresh");
        Play(2);
        var driver = KBattleScript.s_instance!.camCon!;
        var hero = new Focus { currentCameraParam = driver.currentUnit!.currentCameraParam };
        driver.SetCurrentUnit(hero);
        var statue = World.FindComponents<MeshRenderer>().First(r => r.Name == "Lark");
        hero.displayPosition = KBattleScript.StickToGround(statue.WorldBounds.Center with { Y = 0 } + new Vector3(0, 0, 5));
        (driver.userRotY, driver.instantSet) = (-90, true);
        Play(2);

        var (returns, last, wasFading) = (0, 1f, false);
        for (; driver.userRotY < 90; driver.userRotY += 1.5f)
        {
            Play(0.05);
            var alpha = statue.GetComponent<WallHideController2>().OrNull()?.cAlpha ?? 1;
            if (alpha > last && wasFading)
                returns++;
            wasFading = alpha < last || alpha == last && wasFading;
            last = alpha;
        }
        Assert.Equal(1, returns);
    }

    [Theory]
    [InlineData("meadow", "Land/Stones", 0)]   // where the field boss falls
    [InlineData("meadow", "Land/Bridge", -3.2f)]   // in the lane below the bridge
    [InlineData("meadow:101:20:1003", "Land/Ground/OldWoodGround_Apart67", 0)]   // a wide tree
    public void What_stands_amid_a_place_fades_and_never_pushes_the_camera(string state, string name, float height)
    {
        Enter(state);
        Play(1);
        var driver = KBattleScript.s_instance!.camCon!;
        driver.startCameraParam = null;
        var hero = new Focus { currentCameraParam = driver.currentUnit!.currentCameraParam };
        driver.SetCurrentUnit(hero);
        driver.inDraggingCamera = true;
        var thing = World.FindComponents<MeshRenderer>().Single(r => r.Object.Path == name);
        var (middle, hidden) = (thing.WorldBounds.Center, new List<MeshRenderer>());
        for (var spot = 0; spot < 12; spot++)
        {
            var (east, north) = MathF.SinCos(spot * MathF.PI / 6);
            if (!Larkfield.Engine.Navigation.Sample(new(middle.X + 3 * east, height, middle.Z + 3 * north), 1, out var feet))
                continue;
            hero.displayPosition = feet;
            for (driver.userRotY = 0; driver.userRotY < 360; driver.userRotY += 30)
            {
                var eye = LookWith(true);
                Scenery.FindBetween(eye, feet + new Vector3(0, 1.35f, 0), 1000, hidden);
                Assert.Equal(LookWith(false), eye);
            }
        }
        Assert.Contains(thing, hidden);

        Vector3 LookWith(bool isThere)
        {
            thing.Enabled = isThere;
            driver.SetTo();
            driver.UpdateCamera();
            return driver.mainCamera!.Transform.Position;
        }
    }

    [Fact]
    public void A_bridge_stays_visible_under_the_hero_also_from_the_side()
    {
        Enter();
        Play(1);
        var driver = KBattleScript.s_instance!.camCon!;
        var hero = new Focus
        {
            currentCameraParam = driver.currentUnit!.currentCameraParam,
            userCameraControlParam = driver.currentUnit.userCameraControlParam,
            displayPosition = KBattleScript.StickToGround(new(0, 1, 6)),
        };
        driver.SetCurrentUnit(hero);
        (CameraControl.userRotZ, driver.userRotY, driver.startCameraParam, driver.instantSet) = (1, 90, null, true);
        Play(1);
        var bridge = World.FindComponents<MeshRenderer>().Single(r => r.Object.Path == "Land/Bridge");
        Assert.Equal(1, bridge.GetComponent<WallHideController2>().OrNull()?.cAlpha ?? 1);
    }
}
