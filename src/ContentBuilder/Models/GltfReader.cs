using System.Numerics;
using Larkfield.Engine;
using SharpGLTF.Schema2;
using GltfNode = SharpGLTF.Schema2.Node;
using Mesh = Larkfield.Engine.Mesh;

namespace Larkfield.ContentBuilder;

/// <summary>Converts glTF data to the game's meshes and clips. A vertex colour is the product of the vertex's own
/// colour, the material's colour and the texture's colour at that point. Materials that emit light become glowing
/// faces.</summary>
sealed class GltfReader
{
    readonly ModelRoot model;
    readonly Dictionary<Image, SkiaSharp.SKBitmap> pictures = [];

    public GltfReader(string file, ReadOnlyMemory<byte> glb)
    {
        try
        {
            model = ModelRoot.ParseGLB(glb.ToArray());
        }
        catch (Exception e) when (e is SharpGLTF.Validation.ModelException or InvalidDataException
            or System.Text.Json.JsonException or ArgumentException or IOException)
        {
            throw new Problem(file, 1, $"This glTF can't be read: {e.Message}. Export it as binary glTF (.glb) again");
        }
    }

    public IEnumerable<GltfNode> Roots => model.DefaultScene?.VisualChildren ?? [];

    public Mesh ReadMesh(GltfNode node, string name)
    {
        var builder = new MeshBuilder();
        var used = new List<int>();
        foreach (var primitive in node.Mesh.Primitives)
            Read(primitive, node.Skin != null, builder, used);
        var mesh = builder.Build(name);
        if (node.Skin == null)
            return mesh;
        mesh.BoneNames = [.. used.Select(j => node.Skin.Joints[j].Name)];
        mesh.BindPoses = [.. used.Select(j => GltfSpace.Turn(node.Skin.InverseBindMatrices[j]))];
        return mesh;
    }

    // Adds the triangles of one part of the mesh to `builder`, and the bones that move them to `used`.
    void Read(MeshPrimitive primitive, bool isSkinned, MeshBuilder builder, List<int> used)
    {
        var positions = primitive.GetVertexAccessor("POSITION").AsVector3Array();
        var normals = primitive.GetVertexAccessor("NORMAL")?.AsVector3Array();
        var colors = primitive.GetVertexAccessor("COLOR_0")?.AsColorArray();
        var uvs = primitive.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
        var joints = isSkinned ? primitive.GetVertexAccessor("JOINTS_0")?.AsVector4Array() : null;
        var weights = isSkinned ? primitive.GetVertexAccessor("WEIGHTS_0")?.AsVector4Array() : null;
        var paint = primitive.Material?.FindChannel("BaseColor");
        var glow = primitive.Material?.FindChannel("Emissive") is { } light
            ? Math.Clamp(Math.Max(light.Color.X, Math.Max(light.Color.Y, light.Color.Z)), 0, 1) : 0;
        foreach (var (a, b, c) in primitive.GetTriangleIndices())
        {
            var flat = Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
            if (flat.LengthSquared() > 0)
                builder.Add(0, Corner(a, flat), Corner(c, flat), Corner(b, flat));
        }

        MeshVertex Corner(int i, Vector3 flat)
        {
            var color = GltfSpace.ToScreen((colors?[i] ?? Vector4.One) * (paint?.Color ?? Vector4.One)) * PictureAt(
                paint, uvs?[i]);
            var vertex = new MeshVertex
            {
                Position = GltfSpace.Turn(positions[i]),
                Normal = MeshVertex.PackDirection(GltfSpace.Turn(Vector3.Normalize(normals?[i] ?? flat))),
                Color = MeshVertex.PackColor(color with { W = 1 - glow }),
                UV = uvs is { } uv ? new(uv[i].X, 1 - uv[i].Y) : default,
            };
            if (joints != null && weights != null)
                (vertex.Bones, vertex.Weights) = PackBones(joints[i], weights[i], used);
            return vertex;
        }
    }

    static (ulong, uint) PackBones(Vector4 joints, Vector4 weights, List<int> used)
    {
        ulong slots = 0;
        uint shares = 0;
        var left = 255;
        var sum = weights.X + weights.Y + weights.Z + weights.W;
        for (var i = 0; i < 4; i++)
        {
            var share = Math.Min(left, (int)MathF.Round(weights[i] / Math.Max(sum, 1e-6f) * 255));
            if (share == 0)
                continue;
            left -= share;
            var slot = used.IndexOf((int)joints[i]);
            if (slot < 0)
            {
                slot = used.Count;
                used.Add((int)joints[i]);
            }
            slots |= (ulong)slot << i * 16;
            shares |= (uint)share << i * 8;
        }
        return (slots, left > 0 && shares != 0 ? AddRest(shares, left) : shares);
    }

    // Adds what rounding has cut off to one of the weights, so that they add up to 255.
    static uint AddRest(uint shares, int left)
    {
        for (var i = 0; i < 4; i++)
            if ((shares >> i * 8 & 255) is > 0 and var share && share + left <= 255)
                return shares + ((uint)left << i * 8);
        return shares;
    }

    // Returns the texture's colour at a vertex. One colour per vertex is enough, because low-poly models have small
    // textures with plain colours.
    Vector4 PictureAt(MaterialChannel? paint, Vector2? uv)
    {
        if (paint?.Texture?.PrimaryImage is not { } image || uv is not { } at)
            return Vector4.One;
        if (!pictures.TryGetValue(image, out var picture))
            pictures[image] = picture = SkiaSharp.SKBitmap.Decode(image.Content.Content.ToArray());
        var color = picture.GetPixel((int)((at.X - MathF.Floor(at.X)) * (picture.Width - 1)),
            (int)((at.Y - MathF.Floor(at.Y)) * (picture.Height - 1)));
        return new Vector4(color.Red, color.Green, color.Blue, 255) / 255;
    }

    public IEnumerable<AnimationClip> ReadClips(string prefix)
    {
        foreach (var animation in model.LogicalAnimations)
            yield return ReadClip(animation, prefix + animation.Name);
    }

    static AnimationClip ReadClip(Animation animation, string name)
    {
        var steps = Math.Max(1, (int)MathF.Ceiling(animation.Duration * AnimationClip.PosesPerSecond - 0.01f));
        var moved = animation.Channels.Select(c => c.TargetNode).OfType<GltfNode>().Distinct().ToArray();
        var clip = new AnimationClip { Name = name, length = animation.Duration };
        Sample(moved, n => animation.FindRotationChannel(n)?.GetRotationSampler(), steps, animation.Duration,
            GltfSpace.Turn, out clip.rotatedBones, out clip.rotations);
        Sample(moved, n => animation.FindTranslationChannel(n)?.GetTranslationSampler(), steps, animation.Duration,
            GltfSpace.Turn, out clip.movedBones, out clip.positions);
        Sample(moved, n => animation.FindScaleChannel(n)?.GetScaleSampler(), steps, animation.Duration,
            size => size, out clip.scaledBones, out clip.scales);
        KeepSides(clip);
        ReadExtras(animation, clip);
        return clip;
    }

    // Reads the animated values of the nodes at each step of the clip. `keysOf` selects what is animated, such as the
    // rotation.
    static void Sample<T>(GltfNode[] nodes, Func<GltfNode, IAnimationSampler<T>?> keysOf, int steps, float length,
        Func<T, T> turn, out string[] names, out T[] values)
    {
        var moved = Array.FindAll(nodes, n => keysOf(n) != null);
        var curves = Array.ConvertAll(moved, n => keysOf(n)!.CreateCurveSampler(isolateMemory: true));
        names = Array.ConvertAll(moved, n => n.Name);
        values = new T[moved.Length * (steps + 1)];
        for (var step = 0; step <= steps; step++)
            for (var i = 0; i < moved.Length; i++)
                values[step * moved.Length + i] = turn(
                    curves[i].GetPoint(Math.Min(step / AnimationClip.PosesPerSecond, length)));
    }

    // q and -q are the same rotation. Gives successive keys matching signs, because the game interpolates linearly
    // between them.
    static void KeepSides(AnimationClip clip)
    {
        for (var i = clip.rotatedBones.Length; i < clip.rotations.Length; i++)
            if (Quaternion.Dot(clip.rotations[i - clip.rotatedBones.Length], clip.rotations[i]) < 0)
                clip.rotations[i] = -clip.rotations[i];
    }

    // Reads the custom properties of an animation: "loop", and "events" with time, method and text. If "loop" is
    // missing, the clip loops if its first and last poses are equal.
    static void ReadExtras(Animation animation, AnimationClip clip)
    {
        var extras = animation.Extras as System.Text.Json.Nodes.JsonObject;
        clip.loop = (bool?)extras?["loop"] ?? EndsAsItBegins(clip);
        if (extras?["events"] is System.Text.Json.Nodes.JsonArray events)
            clip.events =
            [
                .. events.Select(e => new ClipEvent
                {
                    time = (float)e!["time"]!, method = (string)e["method"]!,
                    text = (string?)e["text"] is { Length: > 0 } text ? text : null
                })
            ];
    }

    static bool EndsAsItBegins(AnimationClip clip)
    {
        for (var i = 0; i < clip.rotatedBones.Length; i++)
            if (MathF.Abs(Quaternion.Dot(clip.rotations[i], clip.rotations[^(clip.rotatedBones.Length - i)])) < 0.9999f)
                return false;
        return clip.length > 0.1f;
    }
}
