using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Models;

/// Draws the places and figures of content/models into build/pictures. Look at them when you have changed one.
public sealed class FigurePictureTests : EngineTest
{
    const int Row = 220, Poses = 8;
    GameWindow? window;

    public FigurePictureTests() => BuiltContent.Open();

    public override void Dispose()
    {
        base.Dispose();
        window?.Dispose();
        BuiltContent.Close();
        Renderer.Samples = 0;
        Screen.SetSize(1280, 720);
    }

    static Bundle Models => Bundles.Find("models")!;

    void Open(int height)
    {
        window = new("Models", 1280, height, "offscreen");
        Screen.SetSize(1280, height);
        Renderer.Samples = 4;
    }

    static Camera Look(Vector3 from, Vector3 to, float fieldOfView)
    {
        var camera = new SceneObject("Camera").AddComponent<Camera>();
        (camera.ClearFlags, camera.FieldOfView, camera.FarPlane, camera.Transform.Position) = (ClearFlags.Sky, fieldOfView, 300, from);
        camera.Transform.LookAt(to);
        return camera;
    }

    static SceneObject Add(string layout, Vector3 at = default, float turn = 0)
    {
        var made = Models.Load<SceneObject>(layout)!.Instantiate();
        (made.Transform.LocalPosition, made.Transform.LocalEuler) = (at, new(0, turn, 0));
        return made;
    }

    static void Add(string figure, Vector3 at, float turn, string state, float time, float pace = 0.3f)
    {
        var animator = Add(figure, at, turn).GetComponent<Animator>()!;
        animator.Play(state, from: time);
        animator.SetFloat("Vertical", pace);
    }

    void Save(string name, int frames = 2)
    {
        Step(frames);
        Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures"));
        Assert.True(Screenshot.Save(Path.Combine(BuiltContent.Root, "build", "pictures", name + ".png")));
        Assert.True(Renderer.Current!.Read().Distinct().Count() > 200);
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_town_square()
    {
        Open(720);
        Look(new(7.5f, 3.2f, -13.5f), new(-1.5f, 2.1f, 3), 48);
        Add("TownSquare");
        Add("HeroTraveller", new(2.5f, 0, -7.5f), 150, "Locomotion", 0, pace: 0);
        Add("HeroStargazer", new(1.2f, 0, -6.6f), 135, "Locomotion", 0, pace: 0);
        Add("Baker", new(-7.4f, 0, -2.6f), 95, "Emotion_1", 0.3f);
        Add("HeroGuard", new(4.4f, 0, -2.6f), -130, "Locomotion", 0);
        Save("square", 30);
    }

    [Fact]
    public void The_meadow()
    {
        Open(720);
        Look(new(2.5f, 2.6f, -24), new(-0.5f, 1.9f, 0), 50);
        Add("Meadow");
        Add("HeroTraveller", new(1.4f, 0.05f, -18), -25, "Locomotion", 0, pace: 0);
        Add("Capling", new(-0.3f, 0.05f, -14.8f), 150, "Skill_1", 0.2f);
        Add("Barkbeast", new(-3.6f, 0, -11.5f), 155, "Locomotion", 0);
        Save("meadow", 30);
    }

    [Fact]
    public void All_figures_from_near()
    {
        Open(720);
        Look(new(0, 1.7f, -15.2f), new(0, 1.35f, -8), 36);
        Add("TownSquare");
        Add("Capling", new(-2.75f, 0, -9.3f), 160, "Locomotion", 0, pace: 0);
        Add("HeroStargazer", new(-1.5f, 0, -9.6f), 165, "Locomotion", 0, pace: 0);
        Add("HeroTraveller", new(-0.35f, 0, -10), 180, "Locomotion", 0, pace: 0);
        Add("HeroGuard", new(0.85f, 0, -9.6f), 200, "Locomotion", 0, pace: 0);
        Add("Baker", new(-3.9f, 0, -6.4f), 150, "Emotion_1", 0.2f);
        Add("Barkbeast", new(3.4f, 0, -6.2f), 205, "Locomotion", 0, pace: 0);
        Save("figures", 10);
    }

    /// A row for each clip, from its beginning to its end.
    [Theory]
    [InlineData("HeroTraveller", 1.8f)]
    [InlineData("HeroGuard", 1.8f)]
    [InlineData("HeroStargazer", 1.8f)]
    [InlineData("Baker", 1.8f)]
    [InlineData("Capling", 1.3f)]
    [InlineData("Barkbeast", 3.4f)]
    public void All_that_a_figure_does(string figure, float size)
    {
        var clips = FigureTests.ClipsOf(Models.Load<SceneObject>(figure)!);
        Assert.True(clips.Length >= 5);
        Open(clips.Length * Row);
        var sun = new SceneObject("Sun").AddComponent<DirectionalLight>();
        (sun.shadowDistance, sun.Transform.LocalEuler) = (size * 18, new(40, -30, 0));
        new SceneObject("Air").AddComponent<Atmosphere>().figureLight = new(0.6f, 0.55f, 0.45f, 1);
        var ground = Shapes.Create(Shapes.Cube);
        (ground.Transform.LocalScale, ground.Transform.LocalPosition) = (new(400, 1, 4000), new(0, -0.5f, 1000));
        ground.GetComponent<MeshRenderer>()!.OwnMaterial()!.SetColor("_Color", new(0.47f, 0.52f, 0.42f, 1));
        for (var row = 0; row < clips.Length; row++)
        {
            var middle = new Vector3(0, size * 0.5f, row * 100);   // each clip has a place and a camera of its own
            var camera = Look(middle + new Vector3(0, size, -size * 14), middle, 5);
            camera.FarPlane = 90;
            camera.Viewport = new(0, 1 - (row + 1f) / clips.Length, 1, 1f / clips.Length);
            for (var pose = 0; pose < Poses; pose++)
                Pose(Add(figure, middle with { X = (pose - (Poses - 1) / 2f) * size * 0.9f, Y = 0 }, 125), clips[row], pose / (Poses - 1f));
        }
        Save(figure);
    }

    static void Pose(SceneObject figure, AnimationClip clip, float time)
    {
        figure.GetComponent<Animator>()!.Enabled = false;
        var player = figure.AddComponent<ClipPlayer>();
        player.speed = 0;
        player.Play(clip);
        player.Time = clip.length * time;
        Assert.All(clip.turning.Concat(clip.moving), bone => Assert.NotNull(figure.FindBone(bone)));
    }
}
