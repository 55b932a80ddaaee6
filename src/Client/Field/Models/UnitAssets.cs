namespace Larkfield;

/// <summary>A model's skeleton and body parts, each in three levels of detail.</summary>
[LayoutData]
public sealed class UnitBoneScriptableObject
{
    public SceneObject? prefab, prefab_Lod01, prefab_Lod02;
    public UnitPartConfig? normal, normal_Lod01, normal_Lod02;
    public UnitPartConfig? hair, hair_Lod01, hair_Lod02;
    public UnitPartConfig? tail, tail_Lod01, tail_Lod02;

    /// <summary>Ignored by the game, which shows the weapons that the hero wears. Only tools use it.</summary>
    public BoneWeapon[]? weapons;

    public static string GetAssetName(long modelIdx) => $"{modelIdx}_bone";
}

[LayoutData]
public sealed class BoneWeapon
{
    public SceneObject? weapon;
    public string at = "";
}

/// <summary>The appearance of one item on one model.</summary>
[LayoutData]
public sealed class UnitPartScriptableObject
{
    public PartFrag[]? partFrags = [];

    public static string GetAssetName(long equipModelIdx, long itemIdx) => $"{equipModelIdx}_{itemIdx}";
}

/// <summary>A part of an item: skinned meshes, an object attached to a pivot, or both.</summary>
[LayoutData]
public sealed class PartFrag
{
    /// <summary>The name of this part of the item. For weapons, it begins with "WEAPON".</summary>
    public string PART_NAME = "";
    public UnitPartConfig normal = new(), normal_Lod01 = new(), normal_Lod02 = new();
    public SceneObject? slot, slot_Lod01, slot_Lod02;

    /// <summary>The name of the pivot on the unit's model to which the object in `slot` is attached.</summary>
    public string SHORTCUT_NAME = "";

    public override int GetHashCode() => PART_NAME.GetHashCode();
}

/// <summary>Skinned meshes. `bones` lists the bone names of all meshes in order, and `materials` has one material per
/// submesh.</summary>
[LayoutData]
public sealed class UnitPartConfig
{
    public Mesh?[] meshes = [];
    public string[]? bones = [];
    public Material?[] materials = [];
}

/// <summary>The animations of a model for one situation, such as "battle" or "town".</summary>
[LayoutData]
public sealed class UnitAnimScriptableObject : IUnpack<AnimationController>
{
    public AnimationController? animationContoller;

    public AnimationController? UnpackAsset() => animationContoller;

    public static string GetAssetName(long modelIdx, string type) => $"{modelIdx}__{type}";
}

/// <summary>A placeholder for bundles without an animation set.</summary>
[LayoutData]
[UnusedHere]
public sealed class DummyAsseetAnim;
