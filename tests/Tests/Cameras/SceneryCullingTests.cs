using System.Numerics;
using Larkfield.Tests.Rendering;

namespace Larkfield.Tests.Cameras;

/// <summary>Tests the culling with three cubes: one in front of the camera, one hidden by the first, and one behind the
/// camera.</summary>
public sealed class SceneryCullingTests : RenderTest
{
    readonly Camera camera;
    readonly MeshRenderer[] cubes;

    public SceneryCullingTests()
    {
        MotiveConst.DefineLayers();
        camera = new SceneObject("Main Camera") { Tag = "MainCamera" }.AddComponent<Camera>();
        camera.CullingMask = ~Layers.Mask("StaticBatch");
        camera.Transform.Position = new(0, 0.5f, 0);
        var group = new SceneObject("Houses", new SceneObject("_Static"));
        cubes = [.. new[] { 1.2f, 40, -60 }.Select(z =>
        {
            var cube = Shapes.Create(Shapes.Cube, group);
            cube.Transform.Position = new(0, 0, z);
            return cube.GetComponent<MeshRenderer>()!;
        })];
    }

    bool[] Drawn => [.. cubes.Select(cube => cube.Enabled)];

    [Theory]
    [InlineData(typeof(VLGridCullingGroup))]
    [InlineData(typeof(VLBatchMaker2))]
    public void What_is_out_of_view_is_switched_off(Type culling)
    {
        new SceneObject("Culling").AddComponent(culling);
        Step(2);
        Assert.Equal([true, true, false], Drawn);
        camera.Transform.LocalEuler = new(0, 180, 0);
        camera.Transform.Position = new(0, 0, -30);
        Step(2);
        Assert.Equal([false, false, true], Drawn);
    }

    [Fact]
    public void A_batch_draws_what_its_objects_drew()
    {
        cubes[0].Transform.LocalEuler = new(10, 30, 0);
        camera.Transform.Position = new(0, 1, -2);
        Step();
        var before = Renderer.Read();
        var root = new SceneObject("Batches");
        root.Transform.Position = new(3, 1, 2);
        root.AddComponent<VLGridCullingGroup1>();
        Step(2);
        Assert.Equal([false, false, false], Drawn);
        Assert.True(before.Zip(Renderer.Read()).Count(pair => Math.Abs(pair.First - pair.Second) > 3) < 50);
    }

    [Fact]
    public void Occlusion_cameras_keep_on_only_what_they_see()
    {
        var maker = Occlusion("Far").Object.AddComponent<VLBatchMaker>();
        (maker.cam, maker.near_cam) = (maker.GetComponent<Camera>(), Occlusion("Near"));
        maker.near_cam.Object.SetParent(camera.Object);
        maker.material2 = new(Shader.Find("VertexColor")!);
        Step(12);
        Assert.Equal([true, false, false], Drawn);

        camera.Transform.Position = new(0, 0.5f, 35);
        Step(12);
        // The first cube is out of view now, but is hidden only after some more visibility checks.
        Assert.Equal([true, true, false], Drawn);
        Step(30);
        Assert.Equal([false, true, false], Drawn);

        static Camera Occlusion(string name)
        {
            var made = new SceneObject(name).AddComponent<Camera>();
            (made.Target, made.Background, made.CullingMask) = (new(name, 64, 64), Vector4.One, Layers.Mask("StaticBatch"));
            return made;
        }
    }

    [Fact]
    public void Packed_meshes_share_a_material_and_keep_to_their_part_of_it()
    {
        var root = new SceneObject("Signs", active: false);
        var signs = new[] { 16, 32 }.Select(size =>
        {
            var sign = Shapes.Create(Shapes.Square, root).GetComponent<MeshRenderer>()!;
            sign.Material = new() { Texture = new("Sign", size, size, TextureFormat.Color) };
            return sign;
        }).ToArray();
        root.AddComponent<TexturePacker>().textureSize = 64;
        root.SetActive(true);
        Step();
        Assert.Same(signs[0].Material, signs[1].Material);
        Assert.Equal([new(0.25f), new(0.5f)], signs.Select(sign => sign.Mesh!.Vertices[2].UV - sign.Mesh.Vertices[0].UV));
        Assert.Equal(Vector2.One, Shapes.Square.Vertices[2].UV);
    }
}
