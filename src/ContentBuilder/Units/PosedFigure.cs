using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>The triangles of a unit in its idle pose, from which its portrait is drawn.</summary>
sealed class PosedFigure
{
    /// <summary>A corner of a triangle. `Color.W` is 1 if the surface is lit, and 0 if it glows by itself.</summary>
    public readonly record struct Vertex(Vector3 Position, Vector3 Normal, Vector4 Color);

    // The width of a portrait, relative to the size of the head or of the whole figure.
    const float AroundHead = 1.5f, AroundAll = 1.2f;

    // The width of a costume's picture, as a fraction of the figure's height. With this value the picture ends above
    // the knees.
    const float AroundCostume = 0.68f;

    // How far the chin is below the joint of the head, as a fraction of the joint's height above the ground.
    const float BelowJoint = 0.12f;

    Bounds head = Bounds.Nothing;

    /// <summary>The vertices of the posed unit's triangles, three for each triangle.</summary>
    public List<Vertex> Vertices { get; } = [];

    /// <summary>The centre of the portrait, and its width in metres.</summary>
    public Vector3 Focus { get; }
    public float Width { get; }

    /// <summary>The height of the hair or hat above the ground, in metres.</summary>
    public float TopOfHead => head.Max.Y;

    /// <summary>Whether the portrait shows the whole figure rather than only its head.</summary>
    public bool ShowsAll { get; private set; }

    /// <summary>Poses the unit for a picture. With a `costume`, it wears only that and is shown down to the knees. If
    /// the costume is only held, such as a weapon, the picture shows that alone.</summary>
    public PosedFigure(UnitDescription unit, UnitDescription.Wear? costume = null)
    {
        unit.Pose("Locomotion");
        var shown = UnitDescription.Ids(unit.Node, "shows");
        var worn = costume != null ? [costume] : unit.Wears.Where(wear => wear.Items.Intersect(shown).Any()).ToArray();
        var hidden = worn.SelectMany(wear => wear.Hides).ToArray();
        string[] parts =
        [
            .. unit.Body, .. hidden.Contains("hair") ? [] : unit.Hair, .. hidden.Contains("tail") ? [] : unit.Tail,
            .. worn.SelectMany(wear => wear.Parts),
        ];
        var isHeld = costume is { Parts.Length: 0 };
        foreach (var part in isHeld ? [] : parts)
            AddSkinned(unit.MeshOf(part, 0), unit.Skeleton);
        foreach (var (mesh, transform) in isHeld ? [] : UnitDescription.RigidMeshes(unit.Skeleton))
            Add(mesh, _ => transform);
        if (!isHeld)
            (Focus, Width) = costume == null ? Frame(unit.Node) : FrameCostume();
        foreach (var held in worn.SelectMany(wear => isHeld ? wear.Holds.Take(1) : wear.Holds))
            foreach (var (mesh, transform) in UnitDescription.RigidMeshes(held.Template))
                Add(mesh, _ => transform * held.Point.LocalToWorld);
        if (isHeld)
            (Focus, Width) = FrameHeld();
    }

    (Vector3, float) Frame(Node node)
    {
        var face = node.Text("face", head.IsNothing ? "all" : "head");
        if (face == "head")
            return (head.Center - new Vector3(0, head.Size.Y * 0.1f, 0), Math.Max(head.Size.X, head.Size.Y) * AroundHead);
        if (face == "all")
        {
            ShowsAll = true;
            return FrameAll();
        }
        var given = node.Numbers("face", 4);
        return (new(given[0], given[1], given[2]), given[3]);
    }

    // Returns the centre and width of the picture of an item that heroes hold in the hand. For a long item, such as a
    // staff, the picture shows only the upper half.
    (Vector3, float) FrameHeld()
    {
        var all = Bounds.Nothing;
        Vertices.ForEach(vertex => all.Enclose(vertex.Position));
        if (all.Size.Y < 2.5f * all.Size.X)
            return FrameAll();
        var width = all.Size.Y * 0.5f;
        return (all.Center with { Y = all.Max.Y - width * 0.47f }, width);
    }

    /// <summary>Returns the centre and width of a picture that shows the whole figure. An `around` above 1 leaves a
    /// margin.</summary>
    public (Vector3, float) FrameAll(float around = AroundAll)
    {
        var all = Bounds.Nothing;
        Vertices.ForEach(vertex => all.Enclose(vertex.Position));
        return (all.Center, Math.Max(all.Size.X, all.Size.Y) * around);
    }

    (Vector3, float) FrameCostume()
    {
        var all = Bounds.Nothing;
        Vertices.ForEach(vertex => all.Enclose(vertex.Position));
        var width = all.Size.Y * AroundCostume;
        return (new(0, all.Max.Y - width * 0.47f, 0), width);
    }

    void AddSkinned(Mesh mesh, SceneObject skeleton)
    {
        Matrix4x4[] bones =
        [
            .. mesh.BoneNames.Select((name, i) => mesh.BindPoses[i] * skeleton.FindBone(name)!.Transform.LocalToWorld)
        ];
        Add(mesh, Blend);
        var chin = skeleton.FindBone("Head") is { } joint ? joint.Transform.Position.Y * (1 - BelowJoint) : 0;
        foreach (var vertex in mesh.Vertices)
        {
            var position = Vector3.Transform(vertex.Position, Blend(vertex));
            if (mesh.BoneNames[vertex.BoneAt(0)] == "Head" && position.Y > chin)
                head.Enclose(position);
        }

        Matrix4x4 Blend(MeshVertex vertex)
        {
            var blend = default(Matrix4x4);
            for (var i = 0; i < 4; i++)
                if ((byte)(vertex.Weights >> i * 8) is > 0 and var weight)
                    blend += bones[vertex.BoneAt(i)] * (weight / 255f);
            return blend;
        }
    }

    void Add(Mesh mesh, Func<MeshVertex, Matrix4x4> transformOf)
    {
        foreach (var part in mesh.Parts)
            for (var i = part.Start; i < part.Start + part.Count; i++)
            {
                var vertex = mesh.Vertices[mesh.Indices[i]];
                var surface = part.IsFaceted ? mesh.Vertices[mesh.Indices[i / 3 * 3 + 2]] : vertex;
                var normal = Vector3.TransformNormal(MeshVertex.UnpackDirection(surface.Normal), transformOf(surface));
                var color = new Vector4((byte)surface.Color, (byte)(surface.Color >> 8), (byte)(surface.Color >> 16),
                    surface.Color >> 24);
                Vertices.Add(new(Vector3.Transform(vertex.Position, transformOf(vertex)), Vector3.Normalize(normal), color / 255));
            }
    }
}
