using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Models;

public class MeshTests : EngineTest
{
    static MeshVertex Corner(Vector3 place, Vector3 normal, uint color = uint.MaxValue, int bone = 0)
        => new()
        {
            Position = place, Normal = MeshVertex.PackDirection(normal), Color = color, Bones = (ulong)bone, Weights = 255
        };

    // Describes how the triangles of a mesh look. The last corner of each triangle determines its colour and normal.
    static List<string> Seen(Mesh mesh)
    {
        var seen = new List<string>();
        for (var i = 0; i < mesh.IndexCount; i += 3)
        {
            var places = Enumerable.Range(i, 3).Select(k => mesh.Vertices[mesh.Indices[k]].Position).ToArray();
            var first = Array.IndexOf(places, places.MinBy(p => (p.X, p.Y, p.Z)));
            var last = mesh.Vertices[mesh.Indices[i + 2]];
            seen.Add($"{places[first]} {places[(first + 1) % 3]} {places[(first + 2) % 3]} {last.Color:X} {last.Normal:X}");
        }
        seen.Sort(StringComparer.Ordinal);
        return seen;
    }

    [Fact]
    public void Flat_surfaces_share_corners_and_still_have_their_own_colour_and_normal()
    {
        var (builder, loose) = (new MeshBuilder(), new List<MeshVertex>());
        var random = new Random(3);
        for (var x = 0; x < 12; x++)
            for (var z = 0; z < 12; z++)
                foreach (var (a, b, c) in new[]
                {
                    (new Vector3(x, 0, z), new Vector3(x, 0, z + 1), new Vector3(x + 1, 0, z + 1)),
                    (new(x, 0, z), new(x + 1, 0, z + 1), new(x + 1, 0, z))
                })
                {
                    var (normal, color) =
                        (Vector3.Normalize(new(random.NextSingle(), 1, random.NextSingle())), (uint)random.Next());
                    MeshVertex[] corners = [Corner(a, normal, color), Corner(b, normal, color), Corner(c, normal, color)];
                    builder.Add(0, corners[0], corners[1], corners[2]);
                    loose.AddRange(corners);
                }
        var mesh = builder.Build("Floor");
        var plain = new Mesh();
        plain.Set([.. loose], [.. Enumerable.Range(0, loose.Count)], [new(0, loose.Count)]);
        Assert.True(mesh.Parts[0].IsFaceted);
        Assert.Equal(Seen(plain), Seen(mesh));
        // Far fewer than the 864 corners of all triangles, because neighbours share vertices.
        Assert.InRange(mesh.VertexCount, 288, 330);
    }

    [Fact]
    public void Round_surfaces_keep_a_normal_for_each_corner()
    {
        var builder = new MeshBuilder();
        builder.Add(0, Corner(Vector3.Zero, Vector3.UnitX), Corner(Vector3.UnitY, Vector3.UnitY),
            Corner(Vector3.UnitX, Vector3.UnitZ));
        Assert.False(builder.Build("Round").Parts[0].IsFaceted);
    }

    static Mesh Part(string name, int triangles, params string[] bones)
    {
        var builder = new MeshBuilder();
        for (var i = 0; i < triangles; i++)
            builder.Add(i % 2, Corner(new(i, 0, 0), Vector3.UnitY, bone: bones.Length - 1),
                Corner(new(i, 0, 1), Vector3.UnitY), Corner(new(i + 1, 0, 0), Vector3.UnitY));
        var mesh = builder.Build(name);
        mesh.BoneNames = bones;
        mesh.BindPoses = [.. bones.Select((_, i) => Matrix4x4.CreateTranslation(i, 0, 0))];
        return mesh;
    }

    [Fact]
    public void Parts_put_together_keep_their_order_and_their_own_bones()
    {
        var body = Part("Body", 2, "Hip", "Chest", "Head");
        var hat = Part("Hat", 1, "Head");
        var whole = Mesh.Combine("Whole", [body, hat]);
        Assert.Equal(["Hip", "Chest", "Head", "Head"], whole.BoneNames);
        Assert.Equal([1, 1, 1], whole.Parts.Select(p => p.Count / 3));
        var hatCorner = whole.Vertices[whole.Indices[whole.Parts[2].Start]];
        Assert.Equal(3, hatCorner.BoneAt(0));
        Assert.Equal(new Vector3(2, 0, 1), whole.Bounds.Size);
        Assert.Equal(0, Mesh.Combine("Nothing", []).VertexCount);
    }

    [Fact]
    public void A_mesh_comes_back_from_its_file_and_a_damaged_file_is_refused()
    {
        var mesh = Part("Body", 3, "Hip", "Chest");
        var file = MeshFile.Write(mesh);
        var read = MeshFile.Read("Body", file);
        Assert.True(mesh.Vertices.SequenceEqual(read.Vertices) && mesh.Indices.SequenceEqual(read.Indices));
        Assert.Equal((mesh.Bounds.Max, mesh.BoneNames[1], mesh.BindPoses[1], mesh.Parts[1]),
            (read.Bounds.Max, read.BoneNames[1], read.BindPoses[1], read.Parts[1]));
        foreach (var length in new[] { 0, 3, 20, file.Length - 1 })
            Assert.Throws<InvalidDataException>(() => MeshFile.Read("Body", file.AsMemory(0, length)));
        var wrong = (byte[])file.Clone();
        wrong[^1] = 200;   // An index beyond the last vertex.
        Assert.Throws<InvalidDataException>(() => MeshFile.Read("Body", wrong));
    }

    [Fact]
    public void Meshes_made_at_run_time_can_be_filled_again_without_new_memory()
    {
        var mesh = new Mesh("Digits");
        Vector3[] places = [new(0, 0, 0), new(0, 1, 0), new(1, 1, 0), new(1, 0, 0)];
        Vector2[] uvs = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)];
        int[] triangles = [0, 1, 2, 0, 2, 3];
        void Fill(int corners)
        {
            mesh.Clear();
            mesh.SetVertices(places.AsSpan(0, corners));
            mesh.SetUVs(uvs.AsSpan(0, corners));
            mesh.SetTriangles(triangles.AsSpan(0, corners == 4 ? 6 : 3));
        }
        Fill(4);
        var version = mesh.Version;
        Fill(3);
        Assert.Equal((3, 3, 1), (mesh.VertexCount, mesh.IndexCount, mesh.Parts.Count));
        Assert.True(mesh.Version > version);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Fill(4);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
        Assert.Throws<ArgumentException>(() => mesh.SetUVs(uvs.AsSpan(0, 2)));
    }

    [Fact]
    public void Particles_take_all_their_memory_when_they_begin()
    {
        var leaves = new SceneObject("Leaves").AddComponent<ParticleSystem>();
        (leaves.rate, leaves.life) = (3, new(4, 7));
        leaves.Advance(0);
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 600; i++)
            leaves.Advance(0.1f);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
        Assert.InRange(leaves.Count, 12, 21);
    }
}
