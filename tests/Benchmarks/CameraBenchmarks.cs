using System.Numerics;

namespace Larkfield.Benchmarks;

/// <summary>Measures drawing the town at each graphics level, without the HUD, and the time of the camera's
/// update.</summary>
public static class CameraBenchmarks
{
    [Measure("graphics-levels")]
    public static void DrawLevels()
    {
        // draw on one core, which is least affected by other processes
        SDL.SDL3.SDL_setenv_unsafe("LP_NUM_THREADS", "0", 1);
        using var window = new GameWindow("Bench", 1280, 720, "offscreen");
        Screen.SetSize(1280, 720);
        var (camera, _) = OpenTown();
        camera.UpdateCamera();

        var gl = Renderer.Current!.GL;
        var times = Bench.InTurns(40, [.. Enumerable.Range(0, GraphicOptionSetter.maxLevel + 1).Select(level => (Func<double>)(() =>
        {
            GraphicOptionSetter.SetLevel(level);
            Frame.Step();   // not measured, because it also applies the level
            return Bench.Work(() => { Frame.Step(); gl.Finish(); });
        }))]);
        World.Reset();
        Bench.Against("graphics-levels: a frame of the town at FASTEST against BEST, on one core", times[0], times[^1], 0.6);
        Bench.Against("graphics-levels: at FAST, which a first start in software gets", times[1], times[^1], 0.6);
        Bench.Against("graphics-levels: at NORMAL", times[2], times[^1], 1);
    }

    [Measure("camera-step")]
    public static void StepCamera()
    {
        var (camera, hero) = OpenTown();
        CameraControl.userRotZ = 0.3f;
        CameraControl.userZoom = 0.5f;

        // Walk along the houses while turning the view, so that walls push the camera and objects in front of it fade.
        var step = 0;
        void Walk()
        {
            var (sin, cos) = MathF.SinCos(step++ % 360 * MathF.PI / 180);
            hero.displayPosition = new(sin * 13, 0, cos * 13);
            camera.userRotY = step * 7;
            camera.SetTo();
            camera.UpdateCamera();
        }

        Frame.Step();
        Bench.Beside("camera-step: along the town's walls", () => Bench.Work(Walk, calls: 360), 0.04, Yardstick.Steps);
        Bench.Within("camera-step: allocated", Bench.Allocated(Walk, calls: 720), 1, "bytes");
        World.Reset();
    }

    static (CameraControl Camera, Hero Hero) OpenTown()
    {
        World.Reset();
        ProgramContent.OpenAll("build/content");
        Scenes.Load("TownSquare");
        for (var i = 0; i < 10; i++)
            Frame.Step();
        CameraControl.LoadOptions();
        var config = Bundles.Find("res")!.Load<SceneObject>("FieldCamera")!.GetComponent<CBattleCameraConfigPreset>()!;
        var hero = new Hero(config) { displayPosition = new(0, 0, -12) };
        var camera = new CameraControl(World.FindWithTag("MainCamera")!.GetComponent<Camera>(), config);
        camera.SetCurrentUnit(hero);
        camera.SetTo();
        return (camera, hero);
    }

    sealed class Hero(CBattleCameraConfigPreset config) : IVObjectForCameraEx
    {
        public Vector3 displayPosition { get; set; }
        public float angle => 0;
        public bool isBattleMode => false;
        public IVObjectForCamera? focusTarget => null;
        public IUserCameraControlParam? userCameraControlParam => config.CAMERA_CONTROL_NORMAL;

        public ICameraParam? currentCameraParam { get; }
            = config.CAMERA_NORMAL_HERO!.getCameraOption.ApplyTo(config.DEFAULT_CAMERA!.getCameraOption);
    }
}
