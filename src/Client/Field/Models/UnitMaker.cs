using System.Text;

namespace Larkfield;

/// <summary>A unit model with its equipment and animations, shared by all units that look the same. Every
/// `GetUnitMaker` needs one `Release`. Callbacks of `OnReady` must call `SetLoadLock`, or the meshes are freed
/// afterwards. Main thread only.</summary>
public sealed partial class UnitMaker
{
    public const int QUALITY_HIGH = 3, QUALITY_MEDIUM = 2, QUALITY_LOW = 1, LOAD_LOCK_COUNT = 1000;

    /// <summary>The 3D object of a worn item, in three levels of detail. `at` is the name of the point on the unit's
    /// model to which it is attached.</summary>
    public readonly record struct SlotInfo(float scale, string at, bool isWeapon,
        SceneObject? prefab_lod00, SceneObject? prefab_Lod01, SceneObject? prefab_Lod02);

    readonly record struct loadBlock_t(int modelIdx, int equipModelIdx, string unitAnimType, int[] equips);

    internal static readonly Dictionary<string, UnitMaker> cachedUnitMaker = [];

    /// <summary>A shared buffer for composing the cache keys of variants and baked meshes.</summary>
    internal static readonly StringBuilder keyBuilder = new();

    readonly loadBlock_t loadBlock;
    bool loaded;

    // The callbacks that wait until the unit model is loaded. Null when it isn't being loaded.
    List<Action>? onReadies2;

    /// <summary>The number of references to this model. `SetLoadLock`, which keeps the model in memory, adds
    /// `LOAD_LOCK_COUNT` to it.</summary>
    public int refCount { get; private set; } = 1;

    public readonly UnitModelConfig modelConfig;
    public readonly bool hideHair, hideTail, hideWeapon;

    /// <summary>Whether to use the medium level of detail in place of the highest.</summary>
    public readonly bool forceLOD01;

    public AnimationController? animatorOverrideController;
    public SceneObject? bonePrefab_lod00, bonePrefab_lod01, bonePrefab_lod02;
    public MeshBone? lod00, lod01, lod02;
    public List<SlotInfo>? slots;

    public bool isLoaded => loaded;

    UnitMaker(bool forceLOD01, loadBlock_t request, bool hideHair, bool hideTail, bool hideWeapon)
    {
        (this.forceLOD01, loadBlock) = (forceLOD01, request);
        (this.hideHair, this.hideTail, this.hideWeapon) = (hideHair, hideTail, hideWeapon);
        modelConfig = GetModelConfig(request.modelIdx);
    }

    /// <summary>Finds or creates the model of a unit that wears these items, and adds a reference to it.
    /// `equipModelIdx` selects another model's versions of the items; 0 selects those of `modelIdx`.</summary>
    public static UnitMaker GetUnitMaker(bool forceLOD01, string unitAnimType, int modelIdx, int equipModelIdx,
        IEnumerable<int>? equips)
    {
        InitConfig();
        var request = new loadBlock_t(modelIdx, equipModelIdx != 0 ? equipModelIdx : modelIdx, unitAnimType,
            [.. (equips ?? []).Order()]);
        var (hideHair, hideTail, hideWeapon) = (false, false, false);
        foreach (var item in request.equips)
        {
            var skin = GetSkinConfig(modelIdx, item);
            hideTail |= IsHideTail(modelIdx, item);
            hideHair |= skin is { HIDE_HAIR: true };
            hideWeapon |= skin is { HIDE_WEAPON: true };
        }

        keyBuilder.Clear().Append($"{forceLOD01}{hideHair},{hideTail},{unitAnimType},{modelIdx},{request.equipModelIdx},");
        foreach (var item in request.equips)
            keyBuilder.Append(item).Append(',');
        var key = keyBuilder.ToString();
        if (cachedUnitMaker.TryGetValue(key, out var maker) && maker.refCount > 0)
        {
            maker.refCount++;
            return maker;
        }
        if (MeshBone.s_somethingRelease)
        {
            MeshBone.s_somethingRelease = false;
            MainDataManager.ClearMemory();
        }
        return cachedUnitMaker[key] = new(forceLOD01, request, hideHair, hideTail, hideWeapon);
    }

    /// <summary>Calls `callBack` when the unit model is loaded, or at once if it already is. The first call starts
    /// loading.</summary>
    public void OnReady(Action callBack)
    {
        if (loaded)
        {
            callBack();
            return;
        }
        if (onReadies2 == null)
        {
            onReadies2 = OPool.s_lAction.Get();
            UnitAsyncLoader.AddJob2(Load(loadBlock.modelIdx, loadBlock.equipModelIdx, loadBlock.unitAnimType, loadBlock.equips));
        }
        onReadies2.Add(callBack);
    }

    public void Release()
    {
        if (--refCount <= 0)
            Destroy();
    }

    public void SetLoadLock() => refCount += LOAD_LOCK_COUNT;

    public void ReleaseLoadLock()
    {
        refCount -= LOAD_LOCK_COUNT;
        Destroy();
    }

    /// <summary>Frees the model's meshes, unless a unit that called `SetLoadLock` still needs them. They are loaded
    /// again when needed.</summary>
    public void Destroy()
    {
        if (refCount >= LOAD_LOCK_COUNT || !loaded)
            return;
        loaded = false;
        lod00?.Relase();
        lod01?.Relase();
        lod02?.Relase();
        (lod00, lod01, lod02) = (null, null, null);
        (bonePrefab_lod00, bonePrefab_lod01, bonePrefab_lod02) = (null, null, null);
        (slots, animatorOverrideController) = (null, null);
        MeshBone.s_somethingRelease = true;
    }

    /// <summary>Removes unit models and baked meshes from the caches if nothing refers to them any more.</summary>
    public static void CleanUp()
    {
        foreach (var (key, maker) in cachedUnitMaker)
            if (maker.refCount <= 0)
            {
                maker.Destroy();
                cachedUnitMaker.Remove(key);
            }
        UnitPartBuilder.Clean();
    }

    public void Set_Lod00(SkinnedMeshRenderer renderer, Dictionary<string, Transform> bones)
        => SetInternal(renderer, bones, lod00, modelConfig.receiveShadowLod0);

    public void Set_Lod01(SkinnedMeshRenderer renderer, Dictionary<string, Transform> bones)
        => SetInternal(renderer, bones, lod01, modelConfig.receiveShadowLod1);

    public void Set_Lod02(SkinnedMeshRenderer renderer, Dictionary<string, Transform> bones)
        => SetInternal(renderer, bones, lod02, modelConfig.receiveShadowLod2);

    void SetInternal(SkinnedMeshRenderer renderer, Dictionary<string, Transform> bones, MeshBone? mesh, bool receiveShadow)
    {
        renderer.Mesh = mesh?.mesh;
        if (mesh?.materials != null)
            renderer.Materials = mesh.materials;
        if (mesh?.bones != null)
            renderer.Bones = Array.ConvertAll(mesh.bones, bones.GetValueOrDefault);
        renderer.CastsShadows = modelConfig.shadowCastingMode;
        renderer.ReceivesShadows = receiveShadow;
        if (modelConfig.hideConfig is { } shape)
            MakeHideable(renderer.Object, shape);
        else
            renderer.Object.GetComponent<WallHideController2>().OrNull()?.ReadMaterials();
    }

    static void MakeHideable(SceneObject skin, UnitModelConfigHideConfig shape)
    {
        var capsule = skin.GetOrAddComponent<CapsuleCollider>();
        capsule.center = new(shape.x, shape.y, shape.z);
        capsule.height = shape.height;
        capsule.radius = shape.radius;
        skin.Tag = WallHideController2.Tag;
        var fade = skin.GetOrAddComponent<WallHideController2>();
        fade.targetAlpha = shape.alpha;
        fade.ReadMaterials();
        fade.Enabled = false;
    }
}
