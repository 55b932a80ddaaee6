using System.Numerics;

namespace Larkfield.Engine;

/// <summary>What cameras see of an object: a mesh, a skinned mesh, particles, a trail. Each part of it is drawn with
/// one material.</summary>
public abstract class ModelRenderer : Component
{
    static readonly List<ModelRenderer> all = [];

    static ModelRenderer() => Scene3D.Enter();

    [Kept] Material?[] materials = [];
    PropertyBlock? properties;
    int slot = -1;
    Bounds worldBounds;
    int boundsRevision = -1;

    /// <summary>Every renderer that is shown, in no order.</summary>
    internal static IReadOnlyList<ModelRenderer> All => all;

    public bool CastsShadows = true, ReceivesShadows = true;

    /// <summary>Cameras farther than this many metres from its bounds leave it out. 0 is no limit.</summary>
    public float DrawDistance;

    /// <summary>Its shadow stays while a material lets one look through it.</summary>
    [State] public bool keepsShadow;

    /// <summary>Among renderers of the same queue, lower ones are drawn first.</summary>
    public int SortingOrder;

    /// <summary>The level-of-detail group that decides when this is drawn.</summary>
    internal LODGroup? group;
    internal int levels;

    /// <summary>The frame in which a camera last saw it.</summary>
    internal int LastSeen = -1;

    /// <summary>A camera saw it in this frame or the one before.</summary>
    public bool IsVisible => LastSeen >= 0 && Clock.Frame - LastSeen <= 1;

    /// <summary>Shared with other renderers; without any given, the usual one of its kind. Set it to change it: changes
    /// of the array itself may go unnoticed.</summary>
    public Material?[] Materials
    {
        get => materials.Length == 0 && UsualMaterial is { } usual ? [usual] : materials;
        set => materials = value;
    }

    /// <summary>The first one; setting it sets it for all parts.</summary>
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

    /// <summary>Values that stand before those of the materials. They are copied, so the block can be used again. None
    /// removes them.</summary>
    public void SetProperties(PropertyBlock? block)
    {
        if (block != null)
            (properties ??= new()).CopyFrom(block);
        else
            properties?.Clear();
    }

    internal PropertyBlock? Properties => properties is { IsEmpty: false } ? properties : null;

    /// <summary>More parts than materials share the last one; without any there is the usual one.</summary>
    internal Material? MaterialOf(int part)
        => materials.Length == 0 ? UsualMaterial : materials[Math.Min(part, materials.Length - 1)];

    private protected virtual Material? UsualMaterial => null;

    /// <summary>Around everything it can show, in its own space.</summary>
    public abstract Bounds LocalBounds { get; }

    /// <summary>How large it is for levels of detail.</summary>
    internal virtual Bounds RestBounds => LocalBounds;

    /// <summary>A figure holds or wears it.</summary>
    internal bool IsCarried => GetComponentAbove<Animator>().Alive();

    /// <summary>Whether its level of detail is the one for a camera.</summary>
    internal bool IsChosenFor(Camera camera)
        => group is not { IsDestroyed: false } || (levels & 1 << group.LevelFor(camera)) != 0;

    /// <summary>Its mesh is given in the world's space, wherever the object stands.</summary>
    internal virtual bool StandsInWorld => false;

    public Bounds WorldBounds
    {
        get
        {
            if (StandsInWorld)
                return LocalBounds;
            ref readonly var place = ref Transform.LocalToWorld;
            if (boundsRevision != BoundsRevision)
            {
                worldBounds = LocalBounds.Transformed(place);
                boundsRevision = BoundsRevision;
            }
            return worldBounds;
        }
    }

    int seenRevision, movedIn = int.MinValue / 2;

    /// <summary>Another number whenever it was moved or its mesh changed.</summary>
    internal int PlaceRevision => BoundsRevision;

    /// <summary>Whether it hasn't moved for so many frames; asked in every frame. A new one counts as still until it
    /// moves.</summary>
    internal bool HasBeenStill(int frames)
    {
        if (this is SkinnedMeshRenderer)
            return false;
        if (seenRevision != BoundsRevision)
            (seenRevision, movedIn) = (BoundsRevision, seenRevision == 0 ? movedIn : Clock.Frame);
        return Clock.Frame - movedIn > frames;
    }

    /// <summary>Changes whenever the bounds in the world may have.</summary>
    private protected virtual int BoundsRevision => Transform.Revision;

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

/// <summary>Draws a mesh where its object stands.</summary>
public class MeshRenderer : ModelRenderer
{
    [Kept] Mesh? mesh;

    public Mesh? Mesh
    {
        get => mesh.OrNull();
        set => mesh = value;
    }

    Mesh? own;

    /// <summary>For renderers that make up their mesh themselves: a copy of one must not write into the same mesh.</summary>
    private protected void MakeMesh()
    {
        if (!own.Alive())
            own = new(Name);
        mesh = own;
    }

    static readonly Material scenery = new(Shader.Find("Scenery")!);

    private protected override Material? UsualMaterial => scenery;

    public override Bounds LocalBounds => mesh.Alive() ? mesh.Bounds : default;
    private protected override int BoundsRevision
        => mesh.Alive() ? HashCode.Combine(Transform.Revision, mesh.Id, mesh.Version) : 0;
}

/// <summary>Draws a mesh that moves with bones: transforms anywhere, one for each slot of the mesh. A missing one
/// leaves its corners where the object stands.</summary>
public sealed class SkinnedMeshRenderer : MeshRenderer
{
    internal int rowFrame = -1, firstRow;
    static readonly Material unit = new(Shader.Find("Unit")!);

    private protected override Material? UsualMaterial => unit;

    // How far limbs and leaps may reach, by the farthest corner of the mesh at rest; boots alone get as far as their wearer.
    const float Reach = 1.5f, LeastReach = 2.8f;

    [Kept] Transform?[] bones = [];

    public Transform?[] Bones
    {
        get => bones;
        set => (bones, mover, hasLookedForMover) = (value, null, false);
    }

    // The one that moves these bones needn't while nobody looks.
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

    /// <summary>As far to every side as the figure is tall: it may fall flat, and its hair with it.</summary>
    public override Bounds LocalBounds
    {
        get
        {
            var rest = RestBounds;
            return new(Vector3.Zero,
                new(2 * Math.Max(LeastReach, Vector3.Max(Vector3.Abs(rest.Min), Vector3.Abs(rest.Max)).Length() * Reach)));
        }
    }

    /// <summary>One that was not given any bones takes those of the figure that it belongs to.</summary>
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

    /// <summary>Takes the bones by the names in the mesh from the tree below an object.</summary>
    public void Bind(SceneObject skeleton)
    {
        var names = Mesh.Alive() ? Mesh.BoneNames : [];
        var found = new Transform?[names.Length];
        for (var i = 0; i < found.Length; i++)
            found[i] = skeleton.FindBone(names[i]) is { } bone ? bone.Transform : null;
        Bones = found;
    }

    /// <summary>From the mesh at rest into the world, for each slot: three rows of four, as the shader takes them.</summary>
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
