using System.Numerics;
using System.Runtime.InteropServices;
using Larkfield.ContentBuilder;
using Larkfield.Tests.Engine;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using Mesh = Larkfield.Engine.Mesh;

namespace Larkfield.Tests.Models;

/// <summary>Tests the model importer. Models from artists and models described in XML are both imported through
/// glTF.</summary>
public class GltfTests : EngineTest
{
    static SourceFile Source(string name, byte[] content) => new("models/" + name, content);

    static Accessor Vertices<T>(ModelRoot model, T[] data, DimensionType size) where T : unmanaged
    {
        var view = model.UseBufferView(MemoryMarshal.AsBytes<T>(data).ToArray(), 0, null, 0, BufferMode.ARRAY_BUFFER);
        var accessor = model.CreateAccessor();
        accessor.SetVertexData(view, 0, data.Length, new AttributeFormat(size));
        return accessor;
    }

    // Creates a glTF file with a triangle that faces forwards (+z). Its right angle is at the lower left, as seen by
    // the viewer.
    static byte[] ArtistsFile()
    {
        var model = ModelRoot.CreateModel();
        var scene = model.UseScene(0);
        foreach (var name in new[] { "Flag_LOD0", "Flag_LOD1" })
        {
            var mesh = model.CreateMesh(name);
            var primitive = mesh.CreatePrimitive();
            primitive.SetVertexAccessor("POSITION",
                Vertices(model, [new Vector3(0, 0, 0), new(1, 0, 0), new(0, 1, 0)], DimensionType.VEC3));
            primitive.Material = model.CreateMaterial("Red");
            primitive.Material.InitializePBRMetallicRoughness();
            var paint = primitive.Material.FindChannel("BaseColor")!.Value;
            paint.Color = new(1, 0.21586f, 0, 1);   // 0.21586 is a linear value and corresponds to 0x80 in sRGB.
            var node = scene.CreateNode(name);
            node.Mesh = mesh;
            node.LocalMatrix = Matrix4x4.CreateTranslation(2, 0, 0);
        }
        var animation = model.CreateAnimation("Wave");
        var half = Quaternion.CreateFromAxisAngle(Vector3.UnitY, 1);
        animation.CreateRotationChannel(scene.VisualChildren.First(),
            new Dictionary<float, Quaternion> { [0] = Quaternion.Identity, [0.5f] = half, [1] = Quaternion.Identity });
        return [.. model.WriteGLB()];
    }

    [Fact]
    public void An_artists_model_becomes_a_layout_with_meshes_clips_and_levels_of_detail()
    {
        var files = GlbImporter.Run(Source("Pole.glb", ArtistsFile()),
            new Cache(Path.Combine(Path.GetTempPath(), "larkfield-" + Guid.NewGuid())));
        Assert.Equal(["Pole_Flag_LOD0.mesh", "Pole_Flag_LOD1.mesh", "Pole.xml"],
            files.Where(f => f.Kind != "clip").Select(f => Path.GetFileName(f.Path)));
        var bundle = new Bundle("models", files, (_, _) => null, isStrict: true);
        var model = bundle.Load<SceneObject>("Pole")!.Instantiate();
        Assert.Equal(2, model.GetComponent<LODGroup>()!.Levels.Length);
        var flag = model.Children[0].GetComponent<MeshRenderer>()!;
        // The importer mirrors the x axis, because glTF uses the opposite handedness.
        Assert.Equal(new Vector3(-2, 0, 0), flag.Transform.Position);
        var mesh = flag.Mesh!;
        var (a, b, c) = (mesh.Vertices[mesh.Indices[0]], mesh.Vertices[mesh.Indices[1]], mesh.Vertices[mesh.Indices[2]]);
        Assert.True(Vector3.Dot(Vector3.Cross(b.Position - a.Position, c.Position - a.Position), Vector3.UnitZ) > 0);
        Assert.Equal(Vector3.UnitZ, MeshVertex.UnpackDirection(c.Normal));
        Assert.Equal(0xFF0080FFu, c.Color);
        var clip = bundle.Load<AnimationClip>("Pole_Wave")!;
        Assert.True(clip.loop);   // The clip loops, because its first and last pose are equal.
        Assert.Equal((1f, 31), (clip.length, clip.rotations.Length));
        Assert.Equal(-1, 2 * MathF.Asin(clip.rotations[15].Y), 0.01f);
    }

    [Fact]
    public void A_file_that_is_no_gltf_is_told_with_its_name()
    {
        var problem = Assert.Throws<Problem>(() => new GltfReader("models/Bad.glb", new byte[100]));
        Assert.Equal("models/Bad.glb", problem.File);
    }

    [Fact]
    public void A_described_figure_moves_with_its_bones_the_way_it_was_told()
    {
        const string bones = """
            <Skeleton name="Post">
              <Bone name="Hips" at="0 1 0"><Bone name="Chest" at="0 1.5 0" end="0 2 0" /><Bone name="Wing.R" at="0.3 1.4 0" end="0.8 1.4 0" /></Bone>
              <Motion name="Bow" length="1"><Key at="0" Chest="0 0 0" /><Key at="1" Chest="90 0 0" Wing.R="0 0 45" /><Event at="0.5" call="Creak" /></Motion>
            </Skeleton>
            """;
        const string model = """
            <Model name="Scare" bones="Post" levels="1">
              <Colors wood="#804020" />
              <Part name="All"><Block at="0 1.9 0" size="0.2 0.2 0.2" color="wood" vary="0" bones="Chest" /><Block at="0.6 1.4 0" size="0.4 0.1 0.1" bones="Wing.R" mirror="true" /></Part>
              <Look name="Scarecrow" parts="All" />
            </Model>
            """;
        var content = Directory.CreateTempSubdirectory("larkfield");
        Directory.CreateDirectory(Path.Combine(content.FullName, "models"));
        File.WriteAllText(Path.Combine(content.FullName, "models", "Post.xml"), bones);
        var cache = new Cache(Path.Combine(content.FullName, "cache"));
        BundledFile[] files =
        [
            .. new ModelGenerator(new(content.FullName))
                .Run(Source("Scare.xml", System.Text.Encoding.UTF8.GetBytes(model)), cache),
            .. new SkeletonGenerator().Run(Source("Post.xml", System.Text.Encoding.UTF8.GetBytes(bones)), cache),
        ];
        content.Delete(recursive: true);
        var bundle = new Bundle("models", files, (_, _) => null, isStrict: true);
        var figure = bundle.Load<SceneObject>("Scarecrow")!.Instantiate();
        var skin = figure.GetComponentBelow<SkinnedMeshRenderer>()!;
        Assert.Equal(["Chest", "Wing.L", "Wing.R"], skin.Mesh!.BoneNames.Order(StringComparer.Ordinal));
        Assert.Equal(new Vector3(1.6f, 0.65f, 0.2f), skin.Mesh.Bounds.Size, (a, b) => Vector3.Distance(a, b) < 0.02f);
        var clip = bundle.Load<AnimationClip>("Post_Bow")!;
        Assert.Equal("Creak", clip.events.Single().method);
        figure.AddComponent<ClipPlayer>().Play(clip);
        figure.GetComponent<ClipPlayer>()!.Time = 1;
        Assert.Equal(new Vector3(0, 1.5f, 0.4f), Moved(skin, new(0, 1.9f, 0)), (a, b) => Vector3.Distance(a, b) < 0.01f);
        figure.GetComponent<ClipPlayer>()!.Stop();
    }

    // Its line would otherwise be missing: the normals of a skirt's two sides cancel each other out.
    [Fact]
    public void The_outline_of_a_skirt_with_an_inner_side_grows_outwards_and_at_its_hems()
    {
        const string skirt = """
            <Model name="Skirt"><Part><Tube inside="#202020" ends="open open">
              <Ring size="2" /><Ring at="0 1 0" size="2" /><Ring at="0 2 0" size="2" />
            </Tube></Part></Model>
            """;
        Assert.All(Generated("Skirt", skirt).Vertices.ToArray(), vertex =>
        {
            var outward = MeshVertex.UnpackDirection(vertex.Outward);
            Assert.True(Vector3.Dot(outward, Vector3.Normalize(vertex.Position with { Y = 0 })) > 0.7f);
            Assert.Equal(vertex.Position.Y - 1, outward.Y, 0.6f);   // down at the lower hem, up at the upper one
        });
    }

    // It would otherwise be pinched where it bends, as if it were twisted.
    [Fact]
    public void A_tube_that_bends_from_lying_to_standing_stays_as_thick()
    {
        const string tail = """
            <Model name="Tail"><Part><Tube>
              <Ring at="0 0 0" size="0.5" /><Ring at="0 0 -2" size="0.5" /><Ring at="0 -1 -4" size="0.5" />
              <Ring at="0 -3 -5" size="0.5" /><Ring at="0 -5 -5" size="0.5" />
            </Tube></Part></Model>
            """;
        var mesh = Generated("Tail", tail);
        Vector3 Corner(int i) => mesh.Vertices[mesh.Indices[i]].Position;
        var volume = Enumerable.Range(0, mesh.IndexCount / 3)
            .Sum(i => Vector3.Dot(Corner(3 * i), Vector3.Cross(Corner(3 * i + 1), Corner(3 * i + 2)))) / 6;
        Assert.Equal(6, MathF.Abs(volume), 0.3f);   // an octagon of 0.71 m² along 8.5 m
    }

    static Mesh Generated(string name, string model)
    {
        var folder = Path.Combine(Path.GetTempPath(), "larkfield-" + Guid.NewGuid());
        var files = new ModelGenerator(new(folder)).Run(Source(name + ".xml", System.Text.Encoding.UTF8.GetBytes(model)),
            new Cache(folder));
        return new Bundle("models", files, (_, _) => null, isStrict: true).Load<Mesh>(name)!;
    }

    // Returns the current position of a point that is given for the mesh in its rest pose.
    static Vector3 Moved(SkinnedMeshRenderer skin, Vector3 place)
    {
        var slot = Array.IndexOf(skin.Mesh!.BoneNames, "Chest");
        return Vector3.Transform(place, skin.Mesh.BindPoses[slot] * skin.Bones[slot]!.LocalToWorld);
    }
}
