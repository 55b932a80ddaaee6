using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The base of all that cameras draw: meshes, skinned meshes, particles, trails. Each part is drawn with one
/// material.</summary>
public abstract class ModelRenderer : Component
{
    static readonly List<ModelRenderer> all = [];

    static ModelRenderer() => Scene3D.Enter();

    [Kept] Material?[] materials = [];
    PropertyBlock? properties;
    int slot = -1;
    Bounds worldBounds;
    int boundsRevision = -1;

    /// <summary>All enabled renderers, in no order.</summary>
    internal static IReadOnlyList<ModelRenderer> All => all;

    public bool CastsShadows = true, ReceivesShadows = true;

    /// <summary>Cameras farther than this many metres from its bounds leave it out. 0 is no limit.</summary>
    public float DrawDistance;

    /// <summary>Whether it casts a shadow even with a transparent material.</summary>
    [State] public bool keepsShadow;

    /// <summary>Among renderers of the same queue, lower ones are drawn first.</summary>
    public int SortingOrder;

    /// <summary>The level-of-detail group that it belongs to.</summary>
    internal LODGroup? group;
    internal int levels;

    /// <summary>The frame in which a camera last saw it.</summary>
    internal int LastSeen = -1;

    /// <summary>Whether a camera saw it in this frame or the previous one.</summary>
    public bool IsVisible => LastSeen >= 0 && Clock.Frame - LastSeen <= 1;

    /// <summary>Shared with other renderers; by default one for its kind. Assign a new array to change them: changes of
    /// its elements may go unnoticed.</summary>
    public Material?[] Materials
    {
        get => materials.Length == 0 && DefaultMaterial is { } byDefault ? [byDefault] : materials;
        set => materials = value;
    }

    /// <summary>The first material; setting it replaces all.</summary>
    public Material? Material
    {
        get => MaterialOf(0);
        set => materials = [value];
    }

    /// <summary>A material that only this renderer uses: a copy, made when it is first asked for.</summary>
    public Material? OwnMaterial(int index = 0)
    {
        var now = Materials;
        if (index >= now.Length || now[index] is not { IsDestroyed: false } shared)
            return null;
        if (shared.Owner == this)
            return shared;
        (materials = [.. now])[index] = new(shared) { Owner = this };
        return materials[index];
    }

    /// <summary>Overrides values of the materials. They are copied, so the block can be used again. Null removes
    /// them.</summary>
    public void SetProperties(PropertyBlock? block)
    {
        if (block != null)
            (properties ??= new()).CopyFrom(block);
        else
            properties?.Clear();
    }

    internal PropertyBlock? Properties => properties is { IsEmpty: false } ? properties : null;

    /// <summary>The material of a part: the last one if there are too few, a default one if there are none.</summary>
    internal Material? MaterialOf(int part)
        => materials.Length == 0 ? DefaultMaterial : materials[Math.Min(part, materials.Length - 1)];

    private protected virtual Material? DefaultMaterial => null;

    /// <summary>The bounds of everything it can show, in its own space.</summary>
    public abstract Bounds LocalBounds { get; }

    /// <summary>The bounds by which levels of detail are chosen.</summary>
    internal virtual Bounds RestBounds => LocalBounds;

    /// <summary>Whether it belongs to a figure or something that a figure carries.</summary>
    internal bool IsCarried => GetComponentAbove<Animator>().Alive();

    /// <summary>Whether its level of detail is the one for a camera.</summary>
    internal bool IsChosenFor(Camera camera)
        => group is not { IsDestroyed: false } || (levels & 1 << group.LevelFor(camera)) != 0;

    /// <summary>Whether its mesh is in world space, whatever the object's transform.</summary>
    internal virtual bool StandsInWorld => false;

    public Bounds WorldBounds
    {
        get
        {
            if (StandsInWorld)
                return LocalBounds;
            ref readonly var toWorld = ref Transform.LocalToWorld;
            if (boundsRevision != BoundsRevision)
            {
                worldBounds = LocalBounds.Transformed(toWorld);
                boundsRevision = BoundsRevision;
            }
            return worldBounds;
        }
    }

    int seenRevision, movedIn = int.MinValue / 2;

    /// <summary>Whether it hasn't moved for so many frames, which is never so for skinned meshes. Must be called in
    /// every frame. A new one counts as still until it moves.</summary>
    internal bool HasBeenStill(int frames)
    {
        if (this is SkinnedMeshRenderer)
            return false;
        if (seenRevision != BoundsRevision)
            (seenRevision, movedIn) = (BoundsRevision, seenRevision == 0 ? movedIn : Clock.Frame);
        return Clock.Frame - movedIn > frames;
    }

    /// <summary>Changes whenever the world bounds may have changed: it was moved, or its mesh changed.</summary>
    internal virtual int BoundsRevision => Transform.Revision;

    protected override void OnEnabled()
    {
        slot = all.Count;
        all.Add(this);
    }

    protected override void OnDisabled()
    {
        if (slot < 0)
            return;
        all[slot] = all[^1];
        all[slot].slot = slot;
        all.RemoveAt(all.Count - 1);
        slot = -1;
    }
}

/// <summary>Draws a mesh at its object's transform.</summary>
public class MeshRenderer : ModelRenderer
{
    [Kept] Mesh? mesh;

    public Mesh? Mesh
    {
        get => mesh.OrNull();
        set => mesh = value;
    }

    Mesh? own;

    /// <summary>Gives a renderer that generates its mesh one of its own, for a copied component still has that of the
    /// original.</summary>
    private protected void MakeMesh()
    {
        if (!own.Alive())
            own = new(Name);
        mesh = own;
    }

    static readonly Material scenery = new(Shader.Find("Scenery")!);

    private protected override Material? DefaultMaterial => scenery;

    public override Bounds LocalBounds => mesh.Alive() ? mesh.Bounds : default;

    // Large odd factors keep a change of one from hiding that of another. Rays ask this of everything in a level, and
    // `HashCode` took an eighth of their time.
    internal override int BoundsRevision
        => mesh.Alive() ? unchecked(Transform.Revision + mesh.Id * (int)0x9E3779B1 + mesh.Version * (int)0x85EBCA6B) : 0;
}

/// <summary>Draws a mesh that is deformed by bones: any transforms, one for each slot of the mesh. Vertices of a
/// missing bone follow the object itself.</summary>
public sealed class SkinnedMeshRenderer : MeshRenderer
{
    internal int rowFrame = -1, firstRow;
    static readonly Material unit = new(Shader.Find("Unit")!);

    private protected override Material? DefaultMaterial => unit;

    // The bounds as a factor of the farthest vertex at rest, and at least so many metres: animations move limbs, and
    // boots go as far as their wearer's legs.
    const float Reach = 1.5f, LeastReach = 2.8f;

    [Kept] Transform?[] bones = [];

    public Transform?[] Bones
    {
        get => bones;
        set => (bones, mover, hasLookedForMover) = (value, null, false);
    }

    // The animator that moves the bones. It does so only while the mesh is reported as seen.
    Animator? mover;
    bool hasLookedForMover;

    internal void TellSeen()
    {
        if (!hasLookedForMover)
        {
            hasLookedForMover = true;
            foreach (var bone in bones)
                if (bone.Alive())
                {
                    mover = bone.GetComponentAbove<Animator>();
                    break;
                }
        }
        if (mover.Alive())
            mover.TellSeen();
    }

    internal override Bounds RestBounds => base.LocalBounds;

    /// <summary>Extends to every side by the figure's height, for it may fall down.</summary>
    public override Bounds LocalBounds
    {
        get
        {
            var rest = RestBounds;
            return new(Vector3.Zero,
                new(2 * Math.Max(LeastReach, Vector3.Max(Vector3.Abs(rest.Min), Vector3.Abs(rest.Max)).Length() * Reach)));
        }
    }

    /// <summary>Binds to the bones of the figure that it belongs to, if it has none yet.</summary>
    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (bones.Length > 0 || Mesh is not { IsSkinned: true } mesh)
            return;
        if (GetComponentAbove<Animator>() is { } animator)
            Bind(animator.Object);
        else
            Bind(Object.FindBone(mesh.BoneNames[0]).Alive() || !Object.Parent.Alive() ? Object : Object.Parent);
    }

    /// <summary>Finds the bones that the mesh names in the tree below an object.</summary>
    public void Bind(SceneObject skeleton)
    {
        var names = Mesh.Alive() ? Mesh.BoneNames : [];
        var found = new Transform?[names.Length];
        for (var i = 0; i < found.Length; i++)
            found[i] = skeleton.FindBone(names[i]) is { } bone ? bone.Transform : null;
        Bones = found;
    }

    /// <summary>Writes the matrix from the mesh at rest into the world for each slot: three rows of four, as the shader
    /// takes them.</summary>
    internal void WriteBones(Span<Vector4> rows)
    {
        var poses = Mesh!.BindPoses;
        for (var i = 0; i < poses.Length; i++)
        {
            var bone = i < bones.Length && bones[i].Alive() ? poses[i] * bones[i]!.LocalToWorld : Transform.LocalToWorld;
            rows[i * 3] = new(bone.M11, bone.M21, bone.M31, bone.M41);
            rows[i * 3 + 1] = new(bone.M12, bone.M22, bone.M32, bone.M42);
            rows[i * 3 + 2] = new(bone.M13, bone.M23, bone.M33, bone.M43);
        }
    }
}
