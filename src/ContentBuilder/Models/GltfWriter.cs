using System.Numerics;
using System.Runtime.InteropServices;
using System.Text.Json.Nodes;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using GltfNode = SharpGLTF.Schema2.Node;

namespace Larkfield.ContentBuilder;

/// <summary>An animation before it is written to a file: the pose of each bone at regular intervals.</summary>
sealed record DraftClip(string Name, bool Loops, float Length, BonePose[][] Poses,
    (float Time, string Method, string Text)[] Events);

/// <summary>A bone's rotation relative to its parent, its offset from the rest position, and its scale.</summary>
record struct BonePose(Quaternion Turn, Vector3 Shift, Vector3 Size);

/// <summary>Writes generated models as glTF, so that they are imported like artists' models and can be opened in the
/// same tools.</summary>
sealed class GltfWriter
{
    readonly ModelRoot model = ModelRoot.CreateModel();
    readonly Scene scene;
    readonly Dictionary<float, Material> materials = [];
    readonly GltfNode[] joints = [];
    readonly Skin? skin;
    readonly Bones? bones;

    public GltfWriter(Bones? bones, float scale = 1)
    {
        this.bones = bones;
        scene = model.UseScene(0);
        if (bones == null)
            return;
        var scaler = scale == 1 ? null : scene.CreateNode(Skeleton.Scaler);
        scaler?.LocalMatrix = Matrix4x4.CreateScale(scale);
        joints = new GltfNode[bones.All.Count];
        for (var i = 0; i < joints.Length; i++)
        {
            var (name, parent, start, _) = bones.All[i];
            joints[i] = parent < 0 ? scaler?.CreateNode(name) ?? scene.CreateNode(name) : joints[parent].CreateNode(name);
            joints[i].LocalMatrix = Matrix4x4.CreateTranslation(
                GltfSpace.Turn(start - (parent < 0 ? Vector3.Zero : bones.All[parent].Start)));
        }
        skin = model.CreateSkin("Bones");
        skin.BindJoints(Matrix4x4.Identity, joints);
    }

    public void Add(string name, Solid solid)
    {
        var mesh = model.CreateMesh(name);
        foreach (var group in solid.Faces.GroupBy(f => f.Glow))
        {
            var faces = group.ToArray();
            var corners = faces.SelectMany(f => new[] { f.A, f.C, f.B }).ToArray();
            var primitive = mesh.CreatePrimitive();
            primitive.Material = MaterialFor(group.Key);
            primitive.SetVertexAccessor("POSITION", Vertices(corners.Select(c => GltfSpace.Turn(c.Position)), DimensionType.VEC3));
            primitive.SetVertexAccessor("NORMAL",
                Vertices(faces.SelectMany(f => Enumerable.Repeat(GltfSpace.Turn(f.Normal), 3)), DimensionType.VEC3));
            primitive.SetVertexAccessor("COLOR_0",
                Vertices(faces.SelectMany(f => Enumerable.Repeat(GltfSpace.ToLinear(f.Color), 3)), DimensionType.VEC4));
            if (skin == null)
                continue;
            primitive.SetVertexAccessor("JOINTS_0",
                Vertices(corners.Select(c => (uint)(c.Bones.A | c.Bones.B << 8 | c.Bones.C << 16 | c.Bones.D << 24)),
                    DimensionType.VEC4, EncodingType.UNSIGNED_BYTE));
            primitive.SetVertexAccessor("WEIGHTS_0", Vertices(corners.Select(c => c.Bones.Weights), DimensionType.VEC4));
        }
        var node = scene.CreateNode(name);
        node.Mesh = mesh;
        node.Skin = skin;
    }

    Material MaterialFor(float glow)
    {
        if (materials.TryGetValue(glow, out var known))
            return known;
        var material = materials[glow] = model.CreateMaterial(glow > 0 ? $"Glow{glow * 100:0}" : "Painted");
        material.InitializePBRMetallicRoughness();
        if (glow > 0 && material.FindChannel("Emissive") is { } channel)
            channel.Color = new(glow, glow, glow, 1);
        return material;
    }

    Accessor Vertices<T>(IEnumerable<T> values, DimensionType size, EncodingType encoding = EncodingType.FLOAT)
        where T : unmanaged
    {
        var data = values.ToArray();
        var view = model.UseBufferView(MemoryMarshal.AsBytes<T>(data).ToArray(), 0, null, 0, BufferMode.ARRAY_BUFFER);
        var accessor = model.CreateAccessor();
        accessor.SetVertexData(view, 0, data.Length, new AttributeFormat(size, encoding));
        return accessor;
    }

    public void Add(DraftClip clip)
    {
        var animation = model.CreateAnimation(clip.Name);
        animation.Extras = new JsonObject
        {
            ["loop"] = clip.Loops,
            ["events"] = new JsonArray(
                [.. clip.Events.Select(
                    e => new JsonObject { ["time"] = e.Time, ["method"] = e.Method, ["text"] = e.Text })]),
        };
        for (var i = 0; i < joints.Length; i++)
        {
            var bone = bones!.All[i];
            var turns = new Dictionary<float, Quaternion>();
            var shifts = new Dictionary<float, Vector3>();
            var sizes = new Dictionary<float, Vector3>();
            for (var step = 0; step < clip.Poses.Length; step++)
            {
                var time = step * clip.Length / Math.Max(1, clip.Poses.Length - 1);
                var pose = clip.Poses[step][i];
                sizes[time] = pose.Size;
                turns[time] = GltfSpace.Turn(pose.Turn);
                shifts[time] = GltfSpace.Turn(bone.Start - (bone.Parent < 0 ? Vector3.Zero : bones.All[bone.Parent].Start)
                    + pose.Shift);
            }
            if (clip.Poses.Any(p => p[i].Turn != Quaternion.Identity))
                animation.CreateRotationChannel(joints[i], turns);
            if (clip.Poses.Any(p => p[i].Shift != Vector3.Zero))
                animation.CreateTranslationChannel(joints[i], shifts);
            if (clip.Poses.Any(p => p[i].Size != Vector3.One))
                animation.CreateScaleChannel(joints[i], sizes);
        }
    }

    public byte[] Write()
    {
        model.MergeBuffers();
        return [.. model.WriteGLB()];
    }
}
