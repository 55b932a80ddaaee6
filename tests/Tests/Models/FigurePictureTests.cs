using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Models;

/// <summary>Renders the places and characters of content/models into build/pictures. Check these images after changing
/// a model.</summary>
[Takes(seconds: 35)]
public sealed class FigurePictureTests : EngineTest
{
    const int Row = 150, Poses = 9;
    GameWindow? window;

    public FigurePictureTests() => BuiltContent.Open();

    public override void Dispose()
    {
        base.Dispose();
        window?.Dispose();
        BuiltContent.Close();
        Renderer.Samples = 0;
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
        (camera.ClearFlags, camera.FieldOfView, camera.FarPlane, camera.Transform.Position) =
            (ClearFlags.Sky, fieldOfView, 300, from);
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
        Add("HaramA", new(2.5f, 0, -7.5f), 150, "Locomotion", 0, pace: 0);
        Add("MirinaeA", new(1.2f, 0, -6.6f), 135, "Locomotion", 0, pace: 0);
        Add("Baker", new(-7.4f, 0, -2.6f), 95, "Emotion_1", 0.3f);
        Add("DodamA", new(4.4f, 0, -2.6f), -130, "Locomotion", 0);
        Save("square", 30);
    }

    [Fact]
    public void The_meadow()
    {
        Open(720);
        Look(new(2.5f, 2.6f, -24), new(-0.5f, 1.9f, 0), 50);
        Add("Meadow");
        Add("HaramA", new(1.4f, 0.05f, -18), -25, "Locomotion", 0, pace: 0);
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
        Add("MirinaeA", new(-1.5f, 0, -9.6f), 165, "Locomotion", 0, pace: 0);
        Add("HaramA", new(-0.35f, 0, -10), 180, "Locomotion", 0, pace: 0);
        Add("DodamA", new(0.85f, 0, -9.6f), 200, "Locomotion", 0, pace: 0);
        Add("Baker", new(-3.9f, 0, -6.4f), 150, "Emotion_1", 0.2f);
        Add("Barkbeast", new(3.4f, 0, -6.2f), 205, "Locomotion", 0, pace: 0);
        Save("figures", 10);
    }

    // Renders each figure, such as a hero or a monster, in its own cell of the picture, as large as possible.
    [Theory]
    [InlineData("all-figures", 9, 160, 14)]
    [InlineData("heroes", 4, 165, 8)]
    [InlineData("heroes-from-behind", 4, 20, 28)]
    [InlineData("costumes", 4, 165, 8)]
    [InlineData("costumes-from-behind", 4, 20, 28)]
    [InlineData("folk", 5, 160, 14)]
    [InlineData("monsters", 5, 155, 18)]
    public void A_sheet_of_figures(string sheet, int columns, float turn, float pitch)
    {
        string[] names = sheet switch
        {
            "all-figures" => Figures.All,
            "costumes" or "costumes-from-behind" => [.. Figures.Costumes, "Eunbi", "Boreum"],
            "folk" => [.. Figures.Folk, .. Figures.Animals],
            "monsters" => [.. Figures.Monsters, .. Figures.Things],
            _ => Figures.Heroes,
        };
        var rows = (names.Length + columns - 1) / columns;
        OpenStudio(rows * 1500 / columns, 60);
        for (var i = 0; i < names.Length; i++)
        {
            var figure = Add(names[i], new(0, 0, i * 100), turn);
            var size = figure.FindBone("Top")!.Transform.Position.Y;
            var middle = figure.Transform.Position with { Y = size * 0.5f };
            var back = Vector3.Transform(-Vector3.UnitZ, Angles.ToRotation(new(pitch, 0, 0)));
            var camera = Look(middle + back * size * 5, middle, 13);
            camera.FarPlane = 60;
            camera.Viewport = new(i % columns / (float)columns, 1 - (i / columns + 1f) / rows, 1f / columns, 1f / rows);
        }
        Save(sheet);
    }

    [Fact]
    public void Heroes_on_their_rides()
    {
        OpenStudio(720, 30);
        Look(new(0, 4.5f, -11), new(0, 1.7f, 0), 36);
        Ride("HaramA", "Mongsil", new(-4, 0, -1), 120);
        Ride("DodamB", "Mongsil", new(-2, 0, -1.5f), 160);
        Ride("MirinaeMoonlit", "Eunbi", new(0, 0, -1.5f), 140);
        Ride("HaramB", "GreatLark", new(3.4f, 0, 1), 125);
        Add("Porong", new(-3, 0, -3), 130, "Locomotion", 0, pace: 1);
        Save("rides", 10);

        static void Ride(string hero, string ride, Vector3 at, float turn)
        {
            var (rider, mount) = (Add(hero), Add(ride, at, turn));
            rider.SetParent(mount.FindBone("RidePivot"));
            rider.GetComponent<Animator>()!.Play("Ride");
            mount.GetComponent<Animator>()!.Play("Ride");
        }
    }

    // Renders one row per animation clip, with poses from its start to its end.
    [Theory]
    [InlineData("HaramA", 2.2f)]
    [InlineData("DodamB", 2.4f)]
    [InlineData("MirinaeA", 2.2f)]
    [InlineData("Capling", 1.4f)]
    [InlineData("Barkbeast", 4.4f)]
    [InlineData("Scarecrow", 2f)]
    [InlineData("Ferryman", 4.2f)]
    [InlineData("Crow", 2f)]
    [InlineData("Owl", 5.5f)]
    [InlineData("Mongsil", 1.7f)]
    public void All_that_a_figure_does(string figure, float size)
    {
        var clips = FigureTests.ClipsOf(Models.Load<SceneObject>(figure)!);
        if (!Figures.Heroes.Contains(figure))
            // Leave out the last motions, which are for peaceful areas. Only heroes need them.
            clips = [.. clips.Take(14)];
        OpenStudio(clips.Length * Row, size * 10);
        Renderer.Samples = 0;
        for (var row = 0; row < clips.Length; row++)
        {
            // Each clip has its own copy of the character and its own camera, placed far apart.
            var middle = new Vector3(0, size * 0.5f, row * 100);
            var camera = Look(middle + new Vector3(0, size * 0.6f, -size * 7), middle, 10);
            camera.FarPlane = 60;
            camera.Viewport = new(0, 1 - (row + 1f) / clips.Length, 1, 1f / clips.Length);
            for (var pose = 0; pose < Poses; pose++)
            {
                var at = middle with { X = (pose - (Poses - 1) / 2f) * size * 0.95f, Y = 0 };
                Pose(Add(figure, at, 125), clips[row], pose / (Poses - 1f));
            }
        }
        Save(figure);
    }

    // Renders one row per effect of content/res/Effects, at six points in time, from roughly the distance of the
    // player's camera.
    [Theory]
    [InlineData("hits", 5, 0.05f, "HitSlash HitBlunt HitStar SwordArc ShoveArc")]
    [InlineData("skills", 13, 0.12f, "DashTrail WhirlRing FireWhirlRing SunBeam ShoutRing QuakeRing FrostBloom StarRain")]
    [InlineData("monsters", 13, 0.12f, "SwipeArc MistWave PoisonCloud NightBurst SummonPuff DeathPuff Enraged")]
    [InlineData("states", 6, 0.2f, "GuardAura ShieldBubble StunStars Chilled Burning Poisoned")]
    [InlineData("lights", 8, 0.2f, "HealLight LevelUpLight ReviveLight WarpLight LanternFlowerHerb")]
    [InlineData("moments", 15, 0.24f, "HeroFalls BossFalls Collapse VictoryLights")]
    public void A_sheet_of_effects(string sheet, float distance, float interval, string effects)
    {
        const int Moments = 6;
        var names = effects.Split(' ');
        OpenStudio(names.Length * 200, 0, ground: new(0.2f, 0.27f, 0.22f, 1));
        Renderer.Samples = 0;
        // Each column shows a later moment of the effects. Those of the last column must play longest, so start them
        // first.
        for (var moment = Moments - 1; moment >= 0; moment--)
        {
            for (var row = 0; row < names.Length; row++)
            {
                var at = new Vector3(0, 0, (row * Moments + moment) * 100);
                var height = names[row].StartsWith("Hit") ? 1 : names[row] == "StunStars" ? 2 : 0;
                Add("HaramA", at);
                var effect = Bundles.Find("res")!.Load<SceneObject>(names[row])!.Instantiate();
                effect.Transform.Position = at with { Y = height };
                var camera = Look(at + new Vector3(0.25f, 0.55f, -0.8f) * distance, at + Vector3.UnitY, 45);
                camera.FarPlane = 60;
                camera.Viewport = new(moment / (float)Moments, 1 - (row + 1f) / names.Length, 1f / Moments, 1f / names.Length);
            }
            Step(4, interval / 4);
        }
        Save("effects-" + sheet, frames: 0);
    }

    void OpenStudio(int height, float shadowDistance, Vector4? ground = null)
    {
        Open(height);
        var sun = new SceneObject("Sun").AddComponent<DirectionalLight>();
        (sun.shadowDistance, sun.Transform.LocalEuler) = (shadowDistance, new(40, -30, 0));
        new SceneObject("Air").AddComponent<Atmosphere>().figureLight = new(0.6f, 0.55f, 0.45f, 1);
        var floor = Shapes.Create(Shapes.Cube);
        (floor.Transform.LocalScale, floor.Transform.LocalPosition) = (new(400, 1, 10000), new(0, -0.5f, 4000));
        floor.GetComponent<MeshRenderer>()!.OwnMaterial()!.SetColor("_Color", ground ?? new(0.47f, 0.52f, 0.42f, 1));
    }

    static void Pose(SceneObject figure, AnimationClip clip, float time)
    {
        figure.GetComponent<Animator>()!.Enabled = false;
        var player = figure.AddComponent<ClipPlayer>();
        player.speed = 0;
        player.Play(clip);
        player.Time = clip.length * time;
        Assert.All(clip.rotatedBones.Concat(clip.movedBones), bone => Assert.NotNull(figure.FindBone(bone)));
    }
}
