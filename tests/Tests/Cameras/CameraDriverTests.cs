using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Cameras;

/// <summary>A camera target whose position is set by the test.</summary>
sealed class Focus : IVObjectForCameraEx
{
    public Vector3 displayPosition { get; set; }
    public float angle { get; set; }
    public bool isBattleMode { get; set; }
    public IVObjectForCamera? focusTarget { get; set; }
    public IUserCameraControlParam? userCameraControlParam { get; set; }

    public ICameraParam? currentCameraParam { get; set; } = new CameraOptionEx
    {
        distance = 8,
        rotation = new(-30, 180, 0),
        angleOption = CameraAngleOption.PC_STYLE,
        ROT_SPEED = 180,
    };
}

public sealed class CameraDriverTests : EngineTest
{
    readonly Focus hero = new();
    readonly Camera camera;
    readonly CameraControl driver;

    public CameraDriverTests()
    {
        MotiveConst.DefineLayers();
        CameraControl.LoadOptions();
        camera = new SceneObject("Main Camera").AddComponent<Camera>();
        driver = new(camera, new CBattleCameraConfigPreset());
        driver.SetCurrentUnit(hero);
        driver.SetTo();
        Run(0.02);
    }

    float Yaw => Damping.Difference(0, camera.Transform.Euler.Y);
    float Arm => driver.currentCIR.distance;

    // Creates a camera option that has no effect except for what `set` changes.
    static T Blank<T>(Action<T> set) where T : CameraOptionBase, new()
    {
        var option = new T { B_DISTANCE = false, B_ROTATION = false, B_ADJUST = false, B_ANGLE_OPTION = false, B_FOV = false };
        set(option);
        return option;
    }

    static CameraOptionEx Distance(float metres) => Blank<CameraOptionEx>(o => (o.B_DISTANCE, o.distance) = (true, metres));

    void Run(double seconds)
    {
        for (var frame = 0; frame < Math.Round(seconds * 50); frame++)
        {
            Step(1, 0.02);
            driver.UpdateCamera();
        }
    }

    void StartWalk(IXContext context, bool mustDo, params (float Seconds, float Metres)[] steps) => driver.SetCameraWalk(hero,
        steps.Select(step => Distance(step.Metres).ApplyTo(hero.currentCameraParam)!
            .AddDuration(new CameraMovingItem { DURATION = step.Seconds })),
        context, mustDo);

    [Fact]
    public void It_stands_behind_and_above_and_turns_at_its_speed_but_at_once_under_the_finger()
    {
        Assert.True(Vector3.Distance(new(0, 4, -6.928f), camera.Transform.Position) < 0.01f);
        Assert.Equal(30, camera.Transform.Euler.X, 0.01f);
        // the aspect ratio is 16:9
        Assert.Equal((72, 44), (MathF.Round(camera.HorizontalFieldOfView), MathF.Round(camera.FieldOfView)));

        driver.userRotY = 90;
        Run(0.5);
        Assert.Equal(45, Yaw, 1f);
        Run(0.52);
        Assert.Equal(90, Yaw, 0.01f);

        driver.inDraggingCamera = true;
        driver.userRotY = -60;
        hero.currentCameraParam = Distance(14).ApplyTo(hero.currentCameraParam);
        Run(0.02);
        Assert.Equal(-60, Yaw, 0.01f);
        Assert.Equal(8.06f, Arm, 0.001f);

        hero.angle = 20;
        driver.inDraggingCamera = false;
        driver.SetDefualtAngle();
        Run(0.02);
        Assert.Equal(20, Yaw, 0.01f);
    }

    [Fact]
    public void An_option_overrides_only_what_it_flags()
    {
        var usual = hero.currentCameraParam!;
        var relative = Distance(150);
        relative.B_RELATIVE = true;
        relative.RATIO_TO_ME = [new() { IS_FAR_THAN = 20, RATIO_TO_ME = 0.5f }, new() { IS_FAR_THAN = 10, RATIO_TO_ME = 0.3f }];
        var over = relative.ApplyTo(usual);
        Assert.Equal((12, usual.rotation, 180), (over.distance, over.rotation, over.rotationSpeed));
        Assert.Equal([12.5f, 4.5f, 0], new[] { 25f, 15, 5 }.Select(x => over.TranslateRatioToMe(default, new(x, 0, 0)).X));

        var yawOnly = Blank<CameraOptionEx>(
            o => (o.B_ROTATION, o.rotation) = (true, new(float.PositiveInfinity, 100, float.PositiveInfinity)));
        var blend = new LerpCameraOption();
        var half = blend.LerpMinMax(usual, yawOnly, Distance(20), -0.5f);
        Assert.Equal((new Vector3(-30, 140, 0), 8), (half.rotation, half.distance));
        Assert.Equal(20, blend.LerpMinMax(usual, yawOnly, Distance(20), 1.5f).distance);
        Assert.Same(usual, blend.LerpMinMax(usual, null, Distance(20), -1));
    }

    [Fact]
    public void A_walk_reaches_each_pose_in_its_time_and_passes_those_without_one()
    {
        StartWalk(new XContext(), false, (0, 2), (1, 12), (0.5f, 4));
        Run(0.5);
        Assert.Equal(7, Arm, 0.01f);
        Run(0.74);
        Assert.Equal(8.16f, Arm, 0.01f);
        Run(0.4);
        Assert.Null(driver.itCameraWalk);
    }

    [Theory]
    [InlineData("option off", false, false)]
    [InlineData("option off", true, true)]
    [InlineData("drag", false, false)]
    [InlineData("drag", true, true)]
    [InlineData("context ends", true, false)]
    public void What_ends_a_walk(string cause, bool mustDo, bool goesOn)
    {
        var context = new XContext();
        StartWalk(context, mustDo, (2, 2));
        Run(0.1);
        if (cause == "option off")
            CameraControl.battleCamera = false;
        else if (cause == "drag")
            driver.inDraggingCamera = true;
        else
            context.setEnd();
        Run(0.02);
        Assert.Equal(goesOn, driver.itCameraWalk != null);
    }

    [Fact]
    public void The_automatic_turn_waits_after_a_drag_and_lock_on_faces_the_target()
    {
        hero.focusTarget = new Focus { displayPosition = new(-5, 0, 0) };
        driver.changeRotYSpeed = 500;
        CameraControl.lastDraggedTime = (float)Clock.RealTime;
        Run(1.9);
        Assert.Equal(0, Yaw, 0.01f);
        Run(0.8);
        Assert.Equal(-90, Yaw, driver.minAngle);

        driver.changeRotYSpeed = 0;
        hero.focusTarget = new Focus { displayPosition = new(3, 0, 3) };
        CameraControl.targetCamera = true;
        Run(1);
        Assert.Equal(45, Yaw, 0.01f);
    }

    [Fact]
    public void Without_parameters_or_camera_it_keeps_its_pose()
    {
        var before = camera.Transform.Position;
        hero.currentCameraParam = null;
        Run(0.1);
        Assert.Equal(before, camera.Transform.Position);
        camera.Object.Destroy();
        Run(0.1);
    }

    [Fact]
    public void A_tagged_wall_fades_and_terrain_pulls_the_camera_in()
    {
        driver.wallHideOption = new SceneObject("Map").AddComponent<MapSettingController>().wallHideOption;
        var (between, beyond) = (Wall(-3, "Hide"), Wall(3, "Hide"));
        Run(0.1);
        Assert.NotNull(between.GetComponent<WallHideController2>());
        Assert.Null(beyond.GetComponent<WallHideController2>());
        Assert.Equal(-6.928f, camera.Transform.Position.Z, 0.01f);
        var around = Wall(0.2f, "Hide");   // A giant with whom the hero fights at close quarters stays well visible.
        Run(0.1);
        Assert.Equal((0.25f, 0.65f), (OpacityOf(between), OpacityOf(around)));
        around.Destroy();

        var hill = Wall(-5.5f, "");
        hill.Layer = MotiveConst.LAYER_TERRAIN_BG;
        Run(0.02);
        Assert.Equal(-5 * 0.8f, camera.Transform.Position.Z, 0.2f);
        hill.Destroy();
        Run(0.1);
        Assert.InRange(camera.Transform.Position.Z, -5, -4);   // the camera moves back slowly after the hill is gone
        Run(2);
        Assert.Equal(-6.928f, camera.Transform.Position.Z, 0.01f);

        static float OpacityOf(SceneObject wall) => wall.GetComponent<WallHideController2>()!.targetAlpha;

        static SceneObject Wall(float z, string tag)
        {
            var wall = new SceneObject("Wall") { Tag = tag };
            wall.Transform.Position = new(0, 0, z);
            var collider = wall.AddComponent<CapsuleCollider>();
            collider.height = 40;
            return wall;
        }
    }

    [Fact]
    public void A_pillar_beside_the_line_of_sight_fades_only_in_a_fight()
    {
        driver.wallHideOption = new SceneObject("Map").AddComponent<MapSettingController>().wallHideOption;
        var pillar = Shapes.Create(Shapes.Cube);
        (pillar.Transform.Position, pillar.Transform.LocalScale) = (new(2.2f, 2, -2.4f), new(0.8f, 6, 0.8f));
        Run(0.1);
        Assert.Null(pillar.GetComponent<WallHideController2>());
        hero.isBattleMode = true;
        Run(0.1);
        Assert.NotNull(pillar.GetComponent<WallHideController2>());
    }

    [Fact]
    public void A_gate_behind_the_hero_fades_while_it_hides_whom_he_fights()
    {
        driver.wallHideOption = new SceneObject("Map").AddComponent<MapSettingController>().wallHideOption;
        var roof = Shapes.Create(Shapes.Cube);
        (roof.Transform.Position, roof.Transform.LocalScale) = (new(0, 2.8f, 2), new(4, 1.2f, 0.6f));
        hero.isBattleMode = true;
        Run(0.1);
        Assert.Null(roof.GetComponent<WallHideController2>());
        hero.focusTarget = new Focus { displayPosition = new(0, 0, 8) };
        Run(0.1);
        Assert.NotNull(roof.GetComponent<WallHideController2>());
    }

    [Theory]
    [InlineData(3.6f, true)]
    [InlineData(2.7f, false)]   // There, it hardly has to rise for his head, and would nod at each step.
    public void Over_a_high_wall_the_camera_sees_the_heros_body_too(float height, bool seesBody)
    {
        driver.wallHideOption = new SceneObject("Map").AddComponent<MapSettingController>().wallHideOption;
        var wall = Shapes.Create(Shapes.Cube);
        (wall.Transform.Position, wall.Transform.LocalScale) = (new(0, height / 2, -3.2f), new(12, height, 0.4f));
        driver.SetTo();
        Run(0.1);
        Assert.True(IsSeen(1.35f));
        Assert.Equal(seesBody, IsSeen(0.45f));

        bool IsSeen(float aboveFeet)
        {
            var way = camera.Transform.Position - new Vector3(0, aboveFeet, 0);
            return !Scenery.Raycast(new(new(0, aboveFeet, 0), Vector3.Normalize(way)), out _, way.Length());
        }
    }

    [Theory]
    [InlineData(0.22f, true)]
    [InlineData(-0.22f, true)]
    [InlineData(0.8f, false)]
    public void A_lamp_fades_if_it_hides_half_of_the_heros_face(float x, bool fades)
    {
        driver.wallHideOption = new SceneObject("Map").AddComponent<MapSettingController>().wallHideOption;
        var lamp = Shapes.Create(Shapes.Cube);
        (lamp.Transform.Position, lamp.Transform.LocalScale) = (new(x, 1.5f, -3), new(0.2f, 3, 0.2f));
        Run(0.1);
        Assert.Equal(fades, lamp.GetComponent<WallHideController2>() != null);
    }

    [Theory]
    [InlineData("7", "500")]
    [InlineData("yes", "wide")]
    [InlineData("-1", "NaN")]
    public void Stored_camera_options_that_make_no_sense_give_the_defaults(string flag, string view)
    {
        KeyValueStore.Set(CameraOptionController.PREF_BACKVIEW_MODE, flag);
        KeyValueStore.Set(CameraOptionController.PREF_CAMERA_DISTANCE, view);
        KeyValueStore.Set(CameraOptionController.PREF_AUTO_CAMERA, 0);
        CameraControl.LoadOptions();
        Assert.Equal((true, 72f, false), (CameraControl.isBackViewMode, CameraControl.fieldOfView, CameraControl.autoCamera));
    }
}
