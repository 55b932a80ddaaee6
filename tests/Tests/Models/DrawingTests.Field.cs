using System.Numerics;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Models;

// Tests how texts in the world, graphics options and lighting are drawn.
public partial class DrawingTests
{
    [Fact]
    public void A_text_in_the_world_has_its_bounds_at_once_and_hides_behind_walls_unless_it_is_above_all()
    {
        BuiltContent.Open();
        var text = new SceneObject("Name", active: false).AddComponent<TextMesh>();
        (text.font, text.size, text.color, text.text) = (Font.Default, 1, red, "■");
        BuiltContent.Close();
        var one = text.WorldBounds.Size;
        text.text = "보리■보리\n■";
        Assert.InRange(text.WorldBounds.Size.X / one.X, 4, 5.5f);
        Assert.Equal((2 * one.Y, Vector3.Zero), (text.WorldBounds.Size.Y, text.WorldBounds.Center));
        (text.text, text.Transform.LocalPosition) = ("■", new(0, 0, 8));
        text.Object.SetActive(true);
        var copy = text.Object.Instantiate().GetComponent<TextMesh>()!;
        copy.text = "";
        Step();
        Assert.Equal("FF0000FF", PixelAt(320, 180));
        Cube(new(0, 0, 5), green);
        Step();
        Assert.Equal("00FF00FF", PixelAt(320, 180));
        text.isAboveAll = true;
        Step();
        Assert.Equal("FF0000FF", PixelAt(320, 180));
    }

    [Fact]
    public void Widgets_can_stand_in_the_world()
    {
        var bar = new SceneObject("Bar");
        bar.AddComponent<Larkfield.Engine.Panel>();
        (bar.Transform.LocalPosition, bar.Transform.LocalScale) = (new(1, 0, 5), new(0.01f));
        var fill = new SceneObject("Fill", bar).AddComponent<TextureWidget>();
        (fill.mainTexture, fill.width, fill.height) = (new("Red", 1, 1, TextureFormat.Color, [255, 0, 0, 255]), 50, 20);
        Step(2);
        Assert.Equal(("000000FF", "FF0000FF"), (PixelAt(320, 180), PixelAt(419, 180)));
    }

    [Theory]
    [InlineData("Picture")]
    [InlineData("Scenery")]
    public void Pictures_on_models_stand_upright_whether_loaded_or_drawn(string shader)
    {
        var map = new SceneObject("Map").AddComponent<Camera>();
        (map.Target, map.Depth, map.Background, map.Transform.LocalPosition) = (new("Map", 32, 32), -1, blue, new(100, 0, 0));
        Cube(new(100, 2.5f, 5), red, 4);
        var board = Shapes.Create(Shapes.Square).GetComponent<MeshRenderer>()!;
        board.Transform.LocalPosition = new(0, 0, 2);
        foreach (var picture in new Texture[]
        {
            map.Target, new("Loaded", 1, 2, TextureFormat.Color, [255, 0, 0, 255, 0, 0, 255, 255])
        })
        {
            board.Material = new(Shader.Find(shader)!) { Texture = picture };
            Step();
            Assert.Equal(("FF0000FF", "0000FFFF"), (PixelAt(320, 280), PixelAt(320, 80)));
        }
    }

    [Fact]
    public void Pictures_that_are_packed_into_one_are_found_at_their_places()
    {
        Texture Plain(int size, byte r, byte g)
            => new("Plain", size, size, TextureFormat.Color,
                [.. Enumerable.Repeat<byte[]>([r, g, 0, 255], size * size).SelectMany(p => p)]);
        var atlas = new Texture("Atlas", 64, 64, TextureFormat.Color);
        // together too large for the atlas, so both are shrunk to half their size
        var places = atlas.Pack([Plain(32, 255, 0), null, Plain(64, 0, 255)]);
        Assert.Equal((0.25f, 0f, 0.5f), (places[0].Z, places[1].Z, places[2].Z));
        var board = Shapes.Create(Shapes.Square).GetComponent<MeshRenderer>()!;
        (board.Transform.LocalPosition, board.Material!.Texture) = (new(0, 0, 2), atlas);
        Step();
        Assert.Equal(("FF0000FF", "00FF00FF"), (At(places[0]), At(places[2])));

        string At(Vector4 place)
            => camera.WorldToScreen(new(place.X + place.Z / 2 - 0.5f, place.Y + place.W / 2 - 0.5f, 2)) is var p
                ? PixelAt((int)p.X, (int)p.Y) : "";
    }

    [Fact]
    public void A_layer_can_end_nearer_than_the_others_and_what_was_destroyed_is_not_drawn()
    {
        var cube = Cube(new(0, 0, 10), red);
        cube.Object.Layer = 2;
        foreach (var (distances, seen) in new (float[], string)[]
        {
            ([0, 0, 9], "000000FF"), ([9, 9], "FF0000FF"), ([0, 0, 11], "FF0000FF")
        })
        {
            camera.LayerDistances = distances;
            Step();
            Assert.Equal(seen, PixelAt(320, 180));
        }
        cube.Mesh = Mesh.Combine("Own", [Shapes.Cube]);
        Step();
        cube.Mesh.Destroy();
        Step();
        Assert.Equal("000000FF", PixelAt(320, 180));
    }

    [Fact]
    public void A_culling_group_tells_each_change_once()
    {
        var told = new List<(int, bool)>();
        var group = new CullingGroup
        {
            Camera = camera, Spheres = [new(new(0, 0, 9), 1), new(new(0, 0, -9), 1), new(new(20, 0, 9), 15)],
            OnChanged = (i, seen) => told.Add((i, seen))
        };
        Step(2);
        camera.Transform.LocalEuler = new(0, 180, 0);
        Step(2);
        group.Dispose();
        camera.Transform.LocalEuler = default;
        Step();
        Assert.Equal([(0, true), (2, true), (0, false), (1, true), (2, false)], told);
    }

    [Fact]
    public void A_profile_lets_bright_things_shine_and_grades_the_colours()
    {
        Cube(new(0, 0, 5), Vector4.One);
        var profile = camera.Object.AddComponent<PostProcessing>().profile = new();
        Step();
        var beside = Enumerable.Range(320, 200).First(x => PixelAt(x, 180) == "000000FF") + 3;
        profile.bloom = true;
        Step();
        Assert.NotEqual("000000FF", PixelAt(beside, 180));
        (profile.colorGrading, profile.tint) = (true, green);
        Step();
        Assert.Equal(("00FF00FF", "000000FF"), (PixelAt(320, 180), PixelAt(5, 5)));
        Assert.Matches("^00(?!00)..00FF$", PixelAt(beside, 180));
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_light_for_figures_leaves_the_scenery_dark()
    {
        Light(Vector4.Zero, Vector4.Zero);
        Atmosphere.Current.figureLight = red;
        Cube(new(-1, 0, 5), Vector4.One);
        Cube(new(1, 0, 5), Vector4.One).Material!.Shader = Shader.Find("Unit")!;
        Step();
        Assert.Equal("000000FF", PixelAt(210, 180));
        Assert.Matches("^[C-F].0000FF$", PixelAt(430, 180));
    }

    [Fact]
    public void What_reaches_out_of_its_bounds_leaves_no_shadow_behind()
    {
        Light(Vector4.Zero, new(0.8f, 0.8f, 0.8f, 1));
        Cube(new(0, 0, 20), Vector4.One, 20);
        var (skin, bone) = Skinned();
        skin.Mesh!.Bounds = new(default, Vector3.One);
        Step();
        bone.LocalPosition = new(5, 0, 0);
        Step();
        bone.LocalPosition = default;
        Step();
        Assert.Equal("CCCCCCFF", PixelAt(567, 180));
    }

    [Fact]
    public void Sparks_from_a_pool_begin_where_they_are_put_after_they_were_shown()
    {
        var sparks = new SceneObject("Sparks", active: false).AddComponent<ParticleSystem>();
        (sparks.burst, sparks.rate, sparks.size, sparks.speed) = (3, 0, new(2), new(0));
        sparks.Object.SetActive(true);
        sparks.Transform.LocalPosition = new(0, 0, 5);
        Step();
        Assert.Equal(5, sparks.WorldBounds.Center.Z, 0.2f);
    }
}
