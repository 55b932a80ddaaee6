using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>A `&lt;Unit>` element, which defines the figure that is shown for a model number. Lengths are in metres,
/// before `Scale` is applied.</summary>
sealed class UnitDescription
{
    /// <summary>An object without bones, such as a weapon, that is attached to a point of the figure's
    /// skeleton.</summary>
    public sealed record Held(string Name, SceneObject Template, Transform Point);

    /// <summary>The parts and objects that certain items add to this model. If `Picture` isn't empty, a sprite with
    /// this name is made of the figure wearing them.</summary>
    public sealed record Wear(int[] Items, string[] Parts, Held[] Holds, string[] Hides, float Size, string Picture);

    /// <summary>The child elements of a `&lt;Unit>` that contain settings. All others become parts of its
    /// model.</summary>
    public static readonly string[] OwnElements = ["Wear", "Set", "Pet", "Preview"];

    const float HeadRoom = 0.2f, LeastRadius = 0.4f;

    readonly BuiltAssets assets;

    public Node Node { get; }
    public int Model { get; }
    public string Figure { get; }
    public float Scale { get; }

    /// <summary>An object with the figure's bones, but without its meshes. If the figure has no bones, this is the
    /// whole figure.</summary>
    public SceneObject Skeleton { get; }
    public bool HasBones { get; }

    public string[] Body { get; }
    public string[] Hair { get; }
    public string[] Tail { get; }
    public Wear[] Wears { get; }

    /// <summary>The bounds of the unit's model in its rest pose, without the equipment that it wears.</summary>
    public Bounds Bounds { get; }

    /// <summary>The height above the ground at which the unit's name and marks are shown.</summary>
    public float Height { get; }
    public float Radius { get; }

    public UnitDescription(Node node, BuiltAssets assets)
    {
        if (node.Kind != "Unit")
            throw node.Error($"<Units> has <Unit>s, but no <{node.Kind}>");
        node.AllowOnly("model", "figure", "body", "hair", "tail", "speed", "scale", "radius", "fades", "material", "sounds",
            "shows", "face");
        (Node, this.assets) = (node, assets);
        Model = Ids(node, "model") is [var model] ? model : throw node.Error("A <Unit> has one model number");
        Figure = node.Text("figure");
        Scale = node.Number("scale", 1);
        var bones = assets.Load<SceneObject>(Figure + "_Bones");
        HasBones = bones.Alive();
        Skeleton = bones.OrNull() ?? assets.Load<SceneObject>(Figure).OrNull()
            ?? throw node.Error($"There is no figure {Figure}");
        Body = Parts(node, "body", HasBones ? "All" : "");
        Hair = Parts(node, "hair");
        Tail = Parts(node, "tail");
        Wears = [.. Elements("Wear").Select(ReadWear)];
        if (Wears.SelectMany(w => w.Items).CountBy(item => item).FirstOrDefault(c => c.Value > 1) is { Value: > 1 } twice)
            throw node.Error($"The item {twice.Key} stands in two <Wear>s of the model {Model}");

        Bounds = Measure();
        Height = Skeleton.Find("Pivot/Top") is { } top ? top.Transform.Position.Y : Bounds.Max.Y + HeadRoom;
        Radius = node.Number("radius", Math.Max(LeastRadius, (Bounds.Size.X + Bounds.Size.Z) / 5 * Scale)) / Scale;
    }

    public IEnumerable<Node> Elements(string kind) => Node.Children.Where(child => child.Kind == kind);

    public static string[] Words(Node node, string name, string fallback = "")
        => node.Text(name, fallback).Split(' ', StringSplitOptions.RemoveEmptyEntries);

    public static int[] Ids(Node node, string name)
        => Array.ConvertAll(Words(node, name), word => int.TryParse(word, out var id) && id > 0 ? id
            : throw node.Error($"{name}: \"{word}\" is no id"));

    /// <summary>Returns the mesh of a part for a level of detail. If the level is missing, returns the next finer
    /// one.</summary>
    public Mesh MeshOf(string part, int level)
        => assets.Load<Mesh>($"{Figure}_{part}{(level > 0 ? level : "")}").OrNull() ?? MeshOf(part, level - 1);

    string[] Parts(Node node, string name, string fallback = "")
    {
        var parts = Words(node, name, fallback);
        if (Array.Find(parts, part => assets.Load<Mesh>($"{Figure}_{part}") is not { IsSkinned: true }) is { } missing)
            throw node.Error($"{name}: the figure {Figure} has no part {missing} that hangs on bones");
        return parts;
    }

    Wear ReadWear(Node node)
    {
        node.AllowOnly("items", "parts", "holds", "hides", "size", "picture");
        var hides = Words(node, "hides");
        if (hides.Except(["hair", "tail", "weapon"]).FirstOrDefault() is { } wrong)
            throw node.Error($"An item can hide hair, tail and weapon, but no {wrong}");
        return new(Ids(node, "items"), Parts(node, "parts"), [.. Words(node, "holds").Select(text => ReadHeld(node, text))],
            hides, node.Number("size", 1), node.Text("picture", ""));
    }

    Held ReadHeld(Node node, string text)
    {
        if (text.Split('@') is not [var thing, var point])
            throw node.Error($"\"{text}\" should read Thing@Point");
        return new(thing, assets.Load<SceneObject>(thing).OrNull() ?? throw node.Error($"There is no layout {thing}"),
            (Skeleton.FindBone(point).OrNull() ?? throw node.Error($"{Figure} has no point {point}")).Transform);
    }

    /// <summary>Returns the layout's meshes without bones, each with its transform within the layout.</summary>
    public static IEnumerable<(Mesh Mesh, Matrix4x4 Transform)> RigidMeshes(SceneObject layout)
        => layout.GetComponentsBelow<MeshRenderer>().Where(r => r.Mesh is { IsSkinned: false, VertexCount: > 0 })
            .Select(r => (r.Mesh!, r.Transform.LocalToWorld));

    Bounds Measure()
    {
        var box = Bounds.Nothing;
        foreach (var part in Body.Concat(Hair))
            box.Enclose(MeshOf(part, 0).Bounds);
        foreach (var (mesh, transform) in RigidMeshes(Skeleton))
            box.Enclose(mesh.Bounds.Transformed(transform));
        return box.IsNothing ? throw Node.Error($"There is nothing to see of the figure {Figure}") : box;
    }

    /// <summary>Puts the skeleton into the first pose of an animation state. Returns false if the figure doesn't have
    /// the state.</summary>
    public bool Pose(string state)
    {
        if (Skeleton.GetComponent<Animator>() is not { } animator || !animator.Has(Animator.StringToHash(state)))
            return false;
        animator.Play(state, 0, from: 0);
        animator.Step(0);
        return true;
    }

    /// <summary>Returns the figure's height in its riding pose.</summary>
    public float MeasureSeatedHeight()
    {
        if (Skeleton.FindBone("Head") is not { } head || !Pose("Locomotion"))
            return Height;
        var standing = head.Transform.Position.Y;
        return Pose("Ride") ? Height + head.Transform.Position.Y - standing : Height;
    }
}
