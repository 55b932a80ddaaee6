using System.Numerics;
using Larkfield.Tests.Rendering;

namespace Larkfield.Tests.Models;

/// <summary>Tests the rendering of objects 5 m in front of a camera, which stands at the origin and looks along z. The
/// picture has 640 by 360 pixels, so its centre is (320, 180).</summary>
public partial class DrawingTests : RenderTest
{
    readonly Camera camera;
    readonly PropertyBlock block = new();

    public DrawingTests()
    {
        camera = new SceneObject("Camera").AddComponent<Camera>();
        camera.FieldOfView = 40;
        Light(Vector4.One, Vector4.Zero);
    }

    // Sets up uniform ambient light, and a sun that shines from behind the camera.
    static void Light(Vector4 around, Vector4 sun)
    {
        var air = new SceneObject("Air").AddComponent<Atmosphere>();
        air.skyLight = air.groundLight = around;
        (air.fogStart, air.fogEnd) = (1000, 2000);
        var light = new SceneObject("Sun").AddComponent<DirectionalLight>();
        (light.color, light.shadowDistance) = (sun, 20);
    }

    static MeshRenderer Cube(Vector3 place, Vector4 color, float size = 1)
    {
        var renderer = Shapes.Create(Shapes.Cube).GetComponent<MeshRenderer>()!;
        renderer.Transform.LocalPosition = place;
        renderer.Transform.LocalScale = new(size);
        renderer.Material!.SetColor("_Color", color);
        return renderer;
    }

    static readonly Vector4 red = new(1, 0, 0, 1), green = new(0, 1, 0, 1), blue = new(0, 0, 1, 1);

    [Fact]
    public void Models_hide_what_is_behind_them_and_only_their_layers_are_seen()
    {
        Cube(new(0, 0, 5), red);
        var behind = Cube(new(0, 0, 8), green, 3);
        Step();
        Assert.Equal(("FF0000FF", "00FF00FF", "000000FF"), (PixelAt(320, 180), PixelAt(320, 240), PixelAt(10, 10)));
        behind.Object.Layer = 3;
        camera.CullingMask = ~(1 << 3);
        Step();
        Assert.Equal("000000FF", PixelAt(320, 240));
        camera.Transform.LocalEuler = new(0, 180, 0);
        Step();
        Assert.Equal("000000FF", PixelAt(320, 180));
    }

    [Fact]
    public void A_shader_that_the_driver_refuses_is_tried_once_and_costs_only_what_needs_it()
    {
        Cube(new(-1, 0, 5), red).Material = new(Shader.Read("broken.glsl", "//! shader Broken\nthis is no GLSL"));
        Cube(new(1, 0, 6), green);
        var effect = camera.Object.AddComponent<Turn>();
        effect.render = (source, target) =>
        {
            ImagePass.Copy(source, target, new(Shader.Find("Broken")!));
            return true;
        };
        Step(3);
        Assert.Equal("00FF00FF", PixelAt(400, 180));
        // The model and the image effect with the broken shader log one error each, and not one per frame.
        Assert.Equal(2, LogLines.Count(line => line.Text.Contains("Broken", StringComparison.Ordinal)));
    }

    [Fact]
    public void Programs_are_used_before_they_are_needed_and_leave_no_trace()
    {
        Cube(new(0, 0, 5), red);
        Step();
        var before = Renderer.Read();
        while (Scene3D.UseNextProgram(Renderer)) { }
        Assert.Equal(before, Renderer.Read());
        Step();
        Assert.Equal(before, Renderer.Read());

        var (figure, _) = Skinned();
        figure.Material = new(Shader.Find("Unit")!);
        Step();
        var programs = ((ModelShader)figure.Material.Shader.Gpu!).programs;
        var count = programs.Count;
        block.SetFloat("_OutlineBorder", 2);
        figure.SetProperties(block);
        Step();
        Assert.Equal(count, programs.Count);
    }

    [Fact]
    public void The_sun_throws_shadows()
    {
        Light(new(0.2f, 0.2f, 0.2f, 1), new(0.6f, 0.6f, 0.6f, 1));
        World.Find("Sun")!.Destroy();
        var sun = World.FindComponent<DirectionalLight>()!;
        sun.Transform.LocalEuler = new(90, 0, 0);
        camera.Transform.LocalPosition = new(0, 8, 0);
        camera.Transform.LocalEuler = new(90, 0, 0);
        Cube(new(0, -5, 0), Vector4.One, 10);
        // The roof is above the camera, so the picture shows only its shadow.
        var roof = Cube(new(0, 20, 0), red, 2);
        Step();
        var (shaded, lit) = (PixelAt(320, 180), PixelAt(320, 30));
        Assert.Equal("333333FF", shaded);
        Assert.Equal("CCCCCCFF", lit);
        sun.shadowColor = new(0, 0, 0.4f, 1);
        Step();
        Assert.Equal("333370FF", PixelAt(320, 180));
        DirectionalLight.ShadowsAreOn = false;
        Step();
        DirectionalLight.ShadowsAreOn = true;
        Assert.Equal("CCCCCCFF", PixelAt(320, 180));
        roof.CastsShadows = false;
        Step();
        Assert.Equal("CCCCCCFF", PixelAt(320, 180));
    }

    // Shadows must stay complete while the camera moves, although the shadow map of static objects is then redrawn over
    // several frames.
    [Fact]
    public void Shadows_stay_while_the_camera_glides_and_come_and_go_with_their_things()
    {
        Light(new(0.2f, 0.2f, 0.2f, 1), new(0.6f, 0.6f, 0.6f, 1));
        World.Find("Sun")!.Destroy();
        World.FindComponent<DirectionalLight>()!.Transform.LocalEuler = new(90, 0, 0);
        camera.Transform.LocalPosition = new(-2, 8, 0);
        camera.Transform.LocalEuler = new(90, 0, 0);
        Cube(new(0, -5, 0), Vector4.One, 10);
        for (var i = 0; i < 12; i++)
            Cube(new(i * 3, 20, 20), red);
        var roof = Cube(new(0, 20, 0), red);
        for (var frame = 0; frame < 80; frame++)
        {
            Step();
            Assert.Equal(("333333FF", "CCCCCCFF"), (Ground(0), Ground(1)));
            camera.Transform.LocalPosition += new Vector3(0.05f, 0, 0);
        }
        Cube(new(1, 20, 0), red);
        Step();
        Assert.Equal("333333FF", Ground(1));
        roof.Object.Destroy();
        Step(10);
        Assert.Equal(("CCCCCCFF", "333333FF"), (Ground(0), Ground(1)));

        string Ground(float x)
        {
            var pixel = camera.WorldToScreen(new(x, 0, 0));
            return PixelAt((int)pixel.X, (int)pixel.Y);
        }
    }

    [Fact]
    public void What_lies_beyond_the_reach_of_shadows_is_in_the_sun()
    {
        Light(Vector4.Zero, Vector4.One);
        World.FindComponents<DirectionalLight>().ToList().ForEach(s => s.Transform.LocalEuler = new(20, 0, 0));
        var floor = Cube(new(0, -2.5f, 0), Vector4.One);
        floor.Transform.LocalScale = new(400, 1, 400);
        Step();
        // Only one of these points is covered by the shadow map, but both must be lit alike.
        Assert.Equal(PixelAt(320, 60), PixelAt(320, 170));
    }

    // Creates a cube that is fully attached to one bone, and returns both.
    static (SkinnedMeshRenderer Skin, Transform Bone) Skinned()
    {
        var cube = Cube(new(0, 0, 5), blue);
        var mesh = new Mesh("Skin") { BoneNames = ["Bone"], BindPoses = [Matrix4x4.Identity] };
        mesh.Set([.. Shapes.Cube.Vertices.ToArray().Select(v => v with { Weights = 255 })], Shapes.Cube.Indices.ToArray(),
            [.. Shapes.Cube.Parts]);
        mesh.Bounds = new(Vector3.Zero, new(20));
        var bone = new SceneObject("Bone", cube.Object);
        cube.Enabled = false;
        var skin = cube.Object.AddComponent<SkinnedMeshRenderer>();
        (skin.Mesh, skin.Material) = (mesh, cube.Material);
        skin.Bind(cube.Object);
        return (skin, bone.Transform);
    }

    [Fact]
    public void A_skinned_mesh_goes_with_its_bones()
    {
        var (_, bone) = Skinned();
        Step();
        Assert.Equal(("0000FFFF", "000000FF"), (PixelAt(320, 180), PixelAt(500, 180)));
        bone.LocalPosition = new(1.8f, 0, 0);
        Step();
        Assert.Equal(("000000FF", "0000FFFF"), (PixelAt(320, 180), PixelAt(500, 180)));
    }

    [Fact]
    public void Bones_rest_while_no_camera_sees_what_they_move()
    {
        var (skin, bone) = Skinned();
        var animator = skin.Object.AddComponent<Animator>();
        var turns = Enumerable.Range(0, 31).Select(i => Angles.ToRotation(new(0, i * 3, 0)));
        animator.Controller = new()
        {
            clips = [new() { Name = "Turn", length = 1, rotatedBones = ["Bone"], rotations = [.. turns] }],
            layers = [new() { states = [new() { name = "Turn", clip = "Turn" }] }],
        };
        Step(6);
        Assert.InRange(bone.LocalEuler.Y, 8, 10);
        camera.CullingMask = 0;
        Step(5);   // Wait until the model counts as invisible, which takes a few frames.
        var rest = bone.LocalEuler.Y;
        Step(20);
        Assert.Equal(rest, bone.LocalEuler.Y);
        animator.MovesUnseen = true;
        Step();
        Assert.InRange(bone.LocalEuler.Y, 46, 50);
        animator.MovesUnseen = false;
        Step(10);
        camera.CullingMask = -1;
        Step();
        // The pose must be up to date at once when the model is visible again.
        Assert.InRange(bone.LocalEuler.Y, 63, 66);
    }

    [Fact]
    public void Tints_outlines_and_see_through_twins_come_from_the_renderers_block()
    {
        Cube(new(0, 0, 10), green, 8);
        var cube = Cube(new(0, 0, 5), Vector4.One);
        block.SetColor("_Color", red);
        block.SetFloat("_OutlineBorder", 8);
        block.SetColor("_OutlineColor", blue);
        cube.SetProperties(block);
        Step();
        var edge = Enumerable.Range(320, 200).First(x => PixelAt(x, 180) != "FF0000FF");
        Assert.Equal(("0000FFFF", "00FF00FF"), (PixelAt(edge + 2, 180), PixelAt(edge + 40, 180)));
        cube.hidesOutline = true;
        Step();
        Assert.Equal("00FF00FF", PixelAt(edge + 2, 180));
        cube.Material = new(cube.Material!) { Shader = Shader.Find("Scenery_Alpha")! };
        block.Clear();
        block.SetColor("_Color", red);
        block.SetFloat("_Alpha", 0.5f);
        cube.SetProperties(block);
        Step();
        Assert.Equal("807F00FF", PixelAt(320, 180));
        cube.SetProperties(null);
        Step();
        Assert.Equal("FFFFFFFF", PixelAt(320, 180));
    }

    [Fact]
    public void Light_behind_a_see_through_figure_shines_through_it()
    {
        var figure = Cube(new(0, 0, 5), Vector4.One);
        figure.Material = SeeThrough(red);
        Cube(new(0, 0, 8), blue, 3).Material = new(Shader.Find("Flare")!);
        Step();
        Assert.NotEqual("00", PixelAt(320, 180)[4..6]);
    }

    static Material SeeThrough(Vector4 color)
    {
        var material = new Material(Shader.Find("Unit_Alpha")!);
        material.SetColor("_Color", color);
        material.SetFloat("_Alpha", 0.5f);
        return material;
    }

    [Fact]
    public void Only_the_nearest_surface_of_a_see_through_figure_is_seen()
    {
        Cube(new(0, 0, 9), blue, 5);
        var figure = Cube(new(0, 0, 5), Vector4.One);
        figure.Material = SeeThrough(red);
        Step();
        var empty = PixelAt(320, 180);

        figure.Mesh = BodyAndClothes();
        figure.Materials = [SeeThrough(green), SeeThrough(red)];
        Step();
        Assert.Equal(empty, PixelAt(320, 180));

        var mesh = BodyAndClothes();
        mesh.Set(mesh.Vertices.ToArray(), mesh.Indices.ToArray(), [new(0, mesh.IndexCount, mesh.Parts[0].IsFaceted)]);
        figure.Mesh = mesh;
        figure.Materials = [SeeThrough(red)];
        Step();
        Assert.Equal(empty, PixelAt(320, 180));
    }

    [Fact]
    public void Layers_of_shade_add_up()
    {
        var shade = new Material(Shader.Find("Shade")!);
        shade.SetFloat("_Alpha", 0.5f);
        var disc = Cube(new(0, 0, 5), Vector4.One);
        disc.Mesh = BodyAndClothes();
        disc.Materials = [shade, shade];
        Step();
        Assert.Equal(("C0C0C0FF", "808080FF"), (PixelAt(320, 180), PixelAt(370, 180)));
    }

    static Mesh BodyAndClothes()
    {
        var body = Mesh.Combine("Body", [Shapes.Cube]);
        body.SetVertices([.. Shapes.Cube.Vertices.ToArray().Select(corner => corner.Position * 0.8f)]);
        return Mesh.Combine("Figure", [body, Shapes.Cube]);
    }

    [Fact]
    public void Marks_are_painted_on_the_ground_and_not_on_what_takes_no_shadows()
    {
        camera.Transform.LocalPosition = new(0, 10, 0);
        camera.Transform.LocalEuler = new(90, 0, 0);
        Cube(new(0, -5, 0), new(0.5f, 0.5f, 0.5f, 1), 10);
        var marker = new SceneObject("Mark").AddComponent<GroundProjector>();
        marker.Transform.LocalEuler = new(90, 0, 0);
        marker.orthographicSize = 2;
        marker.Material = new(Shader.Find("MarkerCircle")!);
        marker.Material.SetColor("_Color", red);
        Step();
        // The red marker is transparent, so the grey ground shows through.
        Assert.Equal("B84848FF", PixelAt(320, 180));
        var figure = Cube(new(0, 0.2f, 0), green, 0.4f);
        figure.ReceivesShadows = false;
        Step();
        Assert.Equal("00FF00FF", PixelAt(320, 180));
        figure.ReceivesShadows = true;
        // The red marker must not be drawn on an object with an `Animator`, because that is a character and not the
        // ground.
        figure.Object.AddComponent<Animator>();
        Step();
        Assert.Equal("00FF00FF", PixelAt(320, 180));
        figure.Object.Destroy();
        Assert.Equal("808080FF", PixelAt(320, 20));
        // This point is in the square on which the marker is drawn, but outside its circle.
        Assert.Equal("808080FF", PixelAt(225, 275));
        marker.reach = 0.5f;
        marker.Transform.LocalPosition = new(0, 3, 0);
        Step();
        Assert.Equal("808080FF", PixelAt(320, 180));
    }

    class Turn : ImageEffect
    {
        public Func<RenderTexture, RenderTexture, bool>? render;
        public override void Render(RenderTexture source, RenderTexture target) => render!(source, target);
    }

    [Fact]
    public void Image_effects_work_one_after_the_other_and_a_broken_one_shows_the_picture_as_it_is()
    {
        Cube(new(0, 0, 5), new(1, 0.5f, 0, 1));
        var gray = camera.Object.AddComponent<ColorCorrection>();
        gray.saturation = 0;
        var last = camera.Object.AddComponent<Turn>();
        last.render = (_, _) => throw new InvalidOperationException("broken");
        Step();
        var pixel = PixelAt(320, 180);
        Assert.Equal((pixel[..2], pixel[..2]), (pixel[2..4], pixel[4..6]));
        Assert.Contains(Errors, e => e.Contains("broken"));
        gray.Enabled = last.Enabled = false;
        Step();
        Assert.Equal("FF8000FF", PixelAt(320, 180));
    }

    [Fact]
    public void Bloom_and_blur_keep_to_the_names_that_effects_use()
    {
        Cube(new(0, 0, 5), Vector4.One);
        var effect = camera.Object.AddComponent<Turn>();
        var (blur, bloom) = (new Material(Shader.Find("Blur")!), new Material(Shader.Find("Bloom")!));
        effect.render = (source, target) =>
        {
            var small = RenderTexture.Temporary(source.Width / 4, source.Height / 4);
            var other = RenderTexture.Temporary(source.Width / 4, source.Height / 4);
            bloom.SetVector("_OffsetsA", new(0.03f, 0.03f, -0.03f, 0.03f));
            bloom.SetVector("_OffsetsB", new(-0.03f, -0.03f, 0.03f, -0.03f));
            ImagePass.Copy(source, small, bloom, 1);
            ImagePass.CopyTaps(small, other, blur, new Vector2(-2, -2), new Vector2(-2, 2), new Vector2(2, 2),
                new Vector2(2, -2));
            ImagePass.Copy(other, small, bloom, 2);
            bloom.SetTexture("_Bloom", small);
            ImagePass.Copy(source, target, bloom);
            RenderTexture.GiveBack(small);
            RenderTexture.GiveBack(other);
            return true;
        };
        Step();
        var edge = Enumerable.Range(320, 200).First(x => PixelAt(x, 180) != "FFFFFFFF");
        Assert.NotEqual("000000FF", PixelAt(edge + 3, 180));   // The glow extends beyond the edge of the bright area.
        Assert.Equal("000000FF", PixelAt(5, 5));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Models_stand_between_the_panels_of_an_interface()
    {
        using var below = new Panel(1, Call(Quad(0, 0, 640, 360, 0xFF800000)));
        using var above = new Panel(2, Call(Quad(300, 0, 640, 360, 0xFF008000)));
        var (first, last) = (AddPixelCamera(-1), AddPixelCamera(2));
        (first.CullingMask, last.CullingMask, last.ClearFlags) = (1 << 1, 1 << 2, ClearFlags.Depth);
        (camera.Depth, camera.ClearFlags, camera.CullingMask) = (1, ClearFlags.Depth, 1);
        Cube(new(0, 0, 5), red);
        foreach (var samples in new[] { 1, 4 })
        {
            Renderer.Samples = samples;
            Step();
            Assert.Equal(("000080FF", "FF0000FF", "008000FF"), (PixelAt(20, 180), PixelAt(280, 180), PixelAt(330, 180)));
        }
        Renderer.Samples = 0;
    }

    [Fact]
    public void A_camera_can_draw_models_on_a_clear_picture()
    {
        Cube(new(0, 0, 5), red);
        camera.Target = new("Portrait", 200, 100);
        camera.Background = Vector4.Zero;
        var told = 0;
        camera.onDrawn += _ => told++;
        Step();
        Assert.Equal(("FF0000FF", "00000000", 1), (PixelAt(100, 50, camera.Target), PixelAt(2, 2, camera.Target), told));
    }

    [Fact]
    public void Particles_and_trails_appear_where_things_were_and_fade()
    {
        var sparks = new SceneObject("Sparks").AddComponent<ParticleSystem>();
        sparks.Transform.LocalPosition = new(0, 0, 5);
        (sparks.burst, sparks.rate, sparks.life, sparks.size, sparks.speed) = (3, 0, new(0.5f), new(2), new(0));
        sparks.Object.SetActive(false);
        sparks.Object.SetActive(true);
        Step();
        Assert.NotEqual("000000FF", PixelAt(320, 180));
        // Particles that have already been emitted stay where they are.
        sparks.Transform.LocalPosition = new(0, 50, 5);
        Step();
        Assert.NotEqual("000000FF", PixelAt(320, 180));
        Step(40);
        Assert.Equal((0, "000000FF"), (sparks.Count, PixelAt(320, 180)));

        var trail = new SceneObject("Trail").AddComponent<Trail>();
        (trail.width, trail.life) = (0.5f, 0.3f);
        for (var x = -3f; x < 3; x += 0.5f)
        {
            trail.Transform.LocalPosition = new(x, 0, 5);
            Step();
        }
        Assert.NotEqual("000000FF", PixelAt(400, 180));
        Step(30);
        Assert.Equal("000000FF", PixelAt(400, 180));
    }
}
