using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The base class of everything that cameras draw: meshes, skinned meshes, particles and trails.</summary>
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

    /// <summary>Cameras that are farther away than this, in metres, don't draw the renderer. 0 means no
    /// limit.</summary>
    public float DrawDistance;

    /// <summary>Whether the renderer casts a shadow even with a transparent material.</summary>
    [State] public bool keepsShadow;

    /// <summary>Whether the renderer is drawn without the outline that its shader properties describe.</summary>
    [State] public bool hidesOutline;

    /// <summary>The drawing order among renderers of the same queue. Lower ones are drawn first.</summary>
    public int SortingOrder;

    /// <summary>The level-of-detail group of this renderer, if any.</summary>
    internal LODGroup? group;
    internal int levels;

    /// <summary>The frame in which a camera last saw this renderer.</summary>
    internal int LastSeen = -1;

    /// <summary>Whether a camera saw this renderer in the current or the previous frame.</summary>
    public bool IsVisible => LastSeen >= 0 && Clock.Frame - LastSeen <= 1;

    /// <summary>The materials, which may be shared with other renderers. To change one, assign a new array: changed
    /// elements of the old one may be ignored.</summary>
    public Material?[] Materials
    {
        get => materials.Length == 0 && DefaultMaterial is { } byDefault ? [byDefault] : materials;
        set => materials = value;
    }

    /// <summary>The first material. Setting it replaces all materials.</summary>
    public Material? Material
    {
        get => MaterialOf(0);
        set => materials = [value];
    }

    /// <summary>Returns a material that only this renderer uses. It is copied from the shared one on the first
    /// call.</summary>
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

    /// <summary>Overrides property values of the materials. The values are copied, so the caller can reuse the block.
    /// Null removes them.</summary>
    public void SetProperties(PropertyBlock? block)
    {
        if (block != null)
            (properties ??= new()).CopyFrom(block);
        else
            properties?.Clear();
    }

    internal PropertyBlock? Properties => properties is { IsEmpty: false } ? properties : null;

    /// <summary>Returns the material of a part. Missing materials are replaced by the last one, or by a default if
    /// there are none.</summary>
    internal Material? MaterialOf(int part)
        => materials.Length == 0 ? DefaultMaterial : materials[Math.Min(part, materials.Length - 1)];

    private protected virtual Material? DefaultMaterial => null;

    /// <summary>The bounds of everything that the renderer can draw, in local space.</summary>
    public abstract Bounds LocalBounds { get; }

    /// <summary>The bounds from which the level of detail is chosen. For animated models, these are the bounds in the
    /// rest pose.</summary>
    internal virtual Bounds RestBounds => LocalBounds;

    /// <summary>Whether the renderer belongs to a character or to something that a character carries.</summary>
    internal bool IsCarried => GetComponentAbove<Animator>().Alive();

    /// <summary>Whether this renderer is part of the level of detail that the camera needs.</summary>
    internal bool IsChosenFor(Camera camera)
        => group is not { IsDestroyed: false } || (levels & 1 << group.LevelFor(camera)) != 0;

    /// <summary>Whether the mesh has world coordinates, independent of the object's transform.</summary>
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

    /// <summary>Whether the renderer hasn't moved for this many frames. Always false for skinned meshes, and true for a
    /// new renderer until it first moves. Must be called in every frame.</summary>
    internal bool HasBeenStill(int frames)
    {
        if (this is SkinnedMeshRenderer)
            return false;
        if (seenRevision != BoundsRevision)
            (seenRevision, movedIn) = (BoundsRevision, seenRevision == 0 ? movedIn : Clock.Frame);
        return Clock.Frame - movedIn > frames;
    }

    /// <summary>Changes whenever the world bounds may have changed, because the object has moved or its mesh has
    /// changed.</summary>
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

    /// <summary>Gives a renderer that generates its mesh, such as a trail, a mesh of its own. Without this, a copied
    /// component would still use the mesh of the original.</summary>
    private protected void MakeMesh()
    {
        if (!own.Alive())
            own = new(Name);
        mesh = own;
    }

    static readonly Material scenery = new(Shader.Find("Scenery")!);

    private protected override Material? DefaultMaterial => scenery;

    public override Bounds LocalBounds => mesh.Alive() ? mesh.Bounds : default;

    // Combines the revisions of the transform and the mesh. The large odd factors prevent two changes from cancelling
    // each other out. `HashCode` would be slower, and each ray test reads this for everything in the level.
    internal override int BoundsRevision
        => mesh.Alive() ? unchecked(Transform.Revision + mesh.Id * (int)0x9E3779B1 + mesh.Version * (int)0x85EBCA6B) : 0;
}

/// <summary>Draws a mesh that is deformed by bones. `Bones` has one transform for each slot of the mesh. Vertices whose
/// bone is missing follow this object.</summary>
public sealed class SkinnedMeshRenderer : MeshRenderer
{
    internal int rowFrame = -1, firstRow;
    static readonly Material unit = new(Shader.Find("Unit")!);

    private protected override Material? DefaultMaterial => unit;

    // The bounds must contain the model in all its animations. So they extend `Reach` times as far as its farthest
    // vertex, but at least `LeastReach` metres.
    const float Reach = 1.5f, LeastReach = 2.8f;

    [Kept] Transform?[] bones = [];

    public Transform?[] Bones
    {
        get => bones;
        set => (bones, mover, hasLookedForMover) = (value, null, false);
    }

    // The animator that moves the bones. It only animates while this mesh reports that it is visible.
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

    /// <summary>Large enough for every pose, even if the figure falls over.</summary>
    public override Bounds LocalBounds
    {
        get
        {
            var rest = RestBounds;
            return new(Vector3.Zero,
                new(2 * Math.Max(LeastReach, Vector3.Max(Vector3.Abs(rest.Min), Vector3.Abs(rest.Max)).Length() * Reach)));
        }
    }

    /// <summary>Binds the mesh to the bones of its character, if it has no bones yet.</summary>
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

    /// <summary>Binds the mesh to the bones below an object. Finds them by the names in the mesh.</summary>
    public void Bind(SceneObject skeleton)
    {
        var names = Mesh.Alive() ? Mesh.BoneNames : [];
        var found = new Transform?[names.Length];
        for (var i = 0; i < found.Length; i++)
            found[i] = skeleton.FindBone(names[i]) is { } bone ? bone.Transform : null;
        Bones = found;
    }

    /// <summary>Writes a matrix for each bone, which moves vertices from the rest pose to the bone's current place in
    /// the world. The shader reads it as three rows of four numbers.</summary>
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
