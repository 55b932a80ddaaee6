using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;
using SkiaSharp;

namespace Larkfield.Tests.Levels;

/// <summary>Renders each level through the field's camera to build/pictures/level-NAME.png. Uses the default graphics
/// settings for software rendering. Check the pictures after changing a level.</summary>
[Takes(seconds: 20)]
public sealed class LevelPictureTests : EngineTest
{
    const int Width = 640, Height = 360, Columns = 3;
    readonly GameWindow window = new("Levels", Width, Height, "offscreen");

    public LevelPictureTests()
    {
        BuiltContent.Open();
        Screen.SetSize(Width, Height);
    }

    public override void Dispose()
    {
        base.Dispose();
        window.Dispose();
        BuiltContent.Close();
        (Atmosphere.FogIsOn, DirectionalLight.ShadowDistanceOfAll) = (true, null);
    }

    // A view is the hero's position and heading (degrees from north): "x z heading".
    [Theory]
    [InlineData("TownSquare", "0 -12 0, 0 14 0, 0 24 180, 15 0 90, 0 -16 180, 23 -9 200, 9 -24 270, -20 -14 330, -24 6 20, "
        + "-14 22 80, 14 22 130, 22 2 270")]
    [InlineData("Meadow", "0 -40 0, 0 -38 180, 0 -8 0, 14 -20 60, 20 -30 120, -12 -20 310, -12 -34 240, 0 15 330, -38 10 280, "
        + "2 37 180, 44 16 330, -28 -10 260")]
    [InlineData("OldWood", "0 -50 0, 0 -46 180, -14 -32 320, -24 -18 250, -22 2 0, -14 26 20, -6 40 0, 16 6 0, 22 -8 40, "
        + "12 -30 30, -4 40 160, 28 -4 240")]
    [InlineData("Ferry", "0 -42 0, 0 -36 150, 0 -20 0, 0 0 0, -8 4 270, -36 6 300, 12 -2 100, 0 24 0, 0 42 30, 0 44 180, "
        + "32 -8 60, -4 -38 230")]
    [InlineData("MeadowMorning", "0 -40 0, 0 -8 0, 2 37 180")]
    [InlineData("MeadowNight", "0 -40 0, 0 -8 0, -12 -20 310")]
    [InlineData("OldWoodNight", "0 -50 0, -14 26 20, 22 -8 40")]
    [InlineData("Ring", "0 -10 0, 0 6 0, 4 0 120")]
    [InlineData("Castle", "0 -50 0, 6 -38 30, 0 -26 0, 0 -12 0, -14 0 90, 14 6 250, 0 14 0, 0 34 0, 0 52 180")]
    [InlineData("Cellar", "0 -38 0, 0 -24 0, -4 -30 150, 0 -13 0, -10 0 90, 10 -2 280, 0 13 0, 0 26 0, 6 34 210")]
    public void A_level_is_seen_from_all_round(string level, string views)
    {
        Scenes.Load(level);
        Step(10);
        (Atmosphere.FogIsOn, DirectionalLight.ShadowDistanceOfAll) = (false, 15);
        var config = Bundles.Find("res")!.Load<SceneObject>("FieldCamera")!.GetComponent<CBattleCameraConfigPreset>()!;
        var lens = World.FindWithTag("MainCamera")!.GetComponent<Camera>()!;
        lens.GetComponent<PostProcessing>()!.Enabled = false;
        var figure = Bundles.Find("models")!.Load<SceneObject>("HaramA")!.Instantiate().Transform;
        var all = views.Split(',').Select(view => LayoutValues.ParseVector3(view.Trim())).ToList();
        using var sheet = SKSurface.Create(new SKImageInfo(Width * Columns, Height * ((all.Count + Columns - 1) / Columns)));
        foreach (var (i, view) in all.Index())
        {
            Assert.True(Navigation.Sample(new(view.X, 2, view.Y), 8, out var feet), $"One can't stand near {view}");
            (figure.Position, figure.LocalEuler) = (feet, new(0, view.Z, 0));
            Look(lens, config, feet, view.Z);
            var pixels = Renderer.Current!.Read();
            Assert.True(pixels.Distinct().Count() > 100, $"Next to nothing is seen from {view}");
            using var picture = SKImage.FromPixelCopy(new(Width, Height, SKColorType.Rgba8888, SKAlphaType.Opaque), pixels);
            sheet.Canvas.DrawImage(picture, i % Columns * Width, i / Columns * Height, SKSamplingOptions.Default);
        }
        var folder = Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures"));
        Screenshot.Write(sheet.Snapshot(), Path.Combine(folder.FullName, $"level-{level}.png"));
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("Cellar", 0.7f, -13.9f, 0)]   // behind an arch with a lantern
    [InlineData("OldWood", -6.8f, 50.8f, 135)]   // beside the great tree
    [InlineData("TownSquare", -20, -14, 330)]   // behind a lamp
    public void What_stands_close_before_the_camera_fades_instead_of_filling_the_view(string level, float x, float z, float heading)
    {
        Scenes.Load(level);
        Step(5);
        var config = Bundles.Find("res")!.Load<SceneObject>("FieldCamera")!.GetComponent<CBattleCameraConfigPreset>()!;
        var lens = World.FindWithTag("MainCamera")!.GetComponent<Camera>()!;
        Assert.True(Navigation.Sample(new(x, 2, z), 8, out var feet));
        Look(lens, config, feet, heading);

        var (rays, hidden, found) = (0, 0, new List<MeshRenderer>());
        var halfWay = Vector3.Distance(lens.Transform.Position, feet) / 2;
        for (var right = 0.05f; right < 1; right += 0.1f)
            for (var up = 0.05f; up < 1; up += 0.1f, rays++)
            {
                var ray = lens.ScreenRay(new(right * Width, up * Height));
                found.Clear();
                Scenery.FindBetween(ray.Origin, ray.At(halfWay), CameraClearance.NarrowestWall, found);
                hidden += found.Exists(thing => thing.GetComponent<WallHideController2>().OrNull()?.cAlpha is not < 0.3f) ? 1 : 0;
            }
        Assert.InRange(hidden, 0, rays / 50);
    }

    // Points the camera at a hero, and waits until objects that hide him have faded.
    static void Look(Camera lens, CBattleCameraConfigPreset config, Vector3 feet, float heading)
    {
        var camera = new CameraControl(lens, config);
        camera.SetCurrentUnit(new Viewpoint(config, feet, heading));
        camera.SetDefaultAngleY();
        camera.SetTo();
        for (var frame = 0; frame < 4; frame++)
        {
            camera.UpdateCamera();
            Step(1, 0.3);
        }
    }

    sealed class Viewpoint(CBattleCameraConfigPreset config, Vector3 feet, float heading) : IVObjectForCameraEx
    {
        public Vector3 displayPosition => feet;
        public float angle => heading;
        public bool isBattleMode => false;
        public IVObjectForCamera? focusTarget => null;
        public IUserCameraControlParam? userCameraControlParam => config.CAMERA_CONTROL_NORMAL;

        public ICameraParam? currentCameraParam { get; }
            = config.CAMERA_NORMAL_HERO!.getCameraOption.ApplyTo(config.DEFAULT_CAMERA!.getCameraOption);
    }
}
