namespace Larkfield;

// The records of the bundle "unit".

/// A model's skeleton and its own parts, each in three levels of detail.
[LayoutData]
public sealed class UnitBoneScriptableObject
{
    public SceneObject? prefab, prefab_Lod01, prefab_Lod02;
    public UnitPartConfig? normal, normal_Lod01, normal_Lod02;
    public UnitPartConfig? hair, hair_Lod01, hair_Lod02;
    public UnitPartConfig? tail, tail_Lod01, tail_Lod02;

    /// For tools: weapons in the game come with items.
    public BoneWeapon[]? weapons;

    public static string GetAssetName(long modelIdx) => $"{modelIdx}_bone";
}

[LayoutData]
public sealed class BoneWeapon
{
    public SceneObject? weapon;
    public string at = "";
}

/// What one item looks like on one model.
[LayoutData]
public sealed class UnitPartScriptableObject
{
    public PartFrag[]? partFrags = [];

    public static string GetAssetName(long equipModelIdx, long itemIdx) => $"{equipModelIdx}_{itemIdx}";
}

/// A piece of an item: meshes that bend with the skeleton, an object held at a pivot, or both.
[LayoutData]
public sealed class PartFrag
{
    /// The names of weapons begin with "WEAPON".
    public string PART_NAME = "";
    public UnitPartConfig normal = new(), normal_Lod01 = new(), normal_Lod02 = new();
    public SceneObject? slot, slot_Lod01, slot_Lod02;

    /// The pivot at which the slot object is held.
    public string SHORTCUT_NAME = "";

    public override int GetHashCode() => PART_NAME.GetHashCode();
}

/// Skinned meshes with the names of their bone slots, mesh after mesh, and one material for each submesh.
[LayoutData]
public sealed class UnitPartConfig
{
    public Mesh?[] meshes = [];
    public string[]? bones = [];
    public Material?[] materials = [];
}

/// A model's animation set of one type.
[LayoutData]
public sealed class UnitAnimScriptableObject : IUnpack<AnimationController>
{
    public AnimationController? animationContoller;

    public AnimationController? UnpackAsset() => animationContoller;

    public static string GetAssetName(long modelIdx, string type) => $"{modelIdx}__{type}";
}

/// Takes the place of an animation set in a bundle that has none.
[LayoutData]
public sealed class DummyAsseetAnim;
