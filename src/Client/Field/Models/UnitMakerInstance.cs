namespace Larkfield;

/// <summary>Creates the model of one unit from a `UnitMaker`, which all units of the same look share. When the unit
/// gets another `UnitMaker`, updates the model's equipment.</summary>
public sealed partial class UnitMakerInstance : Component
{
    static readonly float[] hightQualityLOD = [0.05f, 0.03f, 0.01f], usualLOD = [0.5f, 0.23f, 0.07f];

    UnitMaker? loadLockedMaker;
    SoundHandler? soundHandler;
    Animator? animator;
    Dictionary<string, Transform>? shortcutAt2;
    SkinnedMeshRenderer? skinnedMeshRendererLOD0, skinnedMeshRendererLOD1, skinnedMeshRendererLOD2;

    // The renderers of the skeleton that aren't deformed by bones, for each level of detail.
    List<ModelRenderer> boneWeapons_LOD00 = [], boneWeapons_LOD01 = [], boneWeapons_LOD02 = [];
    bool alwaysLod00;

    [State] public SceneObject? rootGameObject;

    /// <summary>Whether the scene object already shows the model and equipment of `unitMaker`. Reset when `unitMaker`
    /// changes.</summary>
    [State] public bool applied;

    public UnitMaker? unitMaker { get; private set; }
    public bool isLoaded => unitMaker is { isLoaded: true };
    public UnitModelConfig? modelConfig => unitMaker?.modelConfig;

    /// <summary>Adds a component to `go` that shows the model of `unitMaker`. Takes over the caller's reference to
    /// `unitMaker`. Returns null if `go` is destroyed.</summary>
    public static UnitMakerInstance? NewInstance(bool alwaysLod00, SceneObject? go, UnitMaker unitMaker,
        int modelIdxForSound, SoundSetType soundSetType)
    {
        LocalSettingScript.Load();
        if (!go.Alive())
        {
            unitMaker.Release();
            return null;
        }
        var builder = go.AddComponent<UnitMakerInstance>();
        builder.alwaysLod00 = alwaysLod00;
        builder.unitMaker = unitMaker;
        builder.soundHandler = BattleSoundManager.Load(modelIdxForSound, soundSetType);
        return builder;
    }

    protected override void OnDestroyed() => ReleaseHoldings();

    /// <summary>Releases the model, meshes and sounds that this unit shares with others. Can safely be called
    /// twice.</summary>
    internal void ReleaseHoldings()
    {
        unitMaker?.Release();
        unitMaker = null;
        ReleaseLoadLock();
        soundHandler?.Release();
        soundHandler = null;
    }

    public void SetUnitMaker2(bool forceLOD01, string unitAnimType, int modelIdx, IEnumerable<int>? equips)
        => SetUnitMaker(UnitMaker.GetUnitMaker(forceLOD01, unitAnimType, modelIdx, 0, equips));

    /// <summary>Changes how the unit looks. This object takes over `newMaker` and releases it later, so the caller must
    /// not.</summary>
    public void SetUnitMaker(UnitMaker newMaker)
    {
        applied &= newMaker == unitMaker;
        unitMaker?.Release();
        unitMaker = newMaker;
    }

    public void OnReady(Action callBack) => unitMaker?.OnReady(callBack);

    /// <summary>Keeps the unit's loaded meshes in memory until it needs others.</summary>
    public void SetLoadLock()
    {
        if (unitMaker is not { isLoaded: true })
            return;
        unitMaker.SetLoadLock();
        ReleaseLoadLock();
        loadLockedMaker = unitMaker;
    }

    void ReleaseLoadLock()
    {
        loadLockedMaker?.ReleaseLoadLock();
        loadLockedMaker = null;
    }

    /// <summary>Creates the unit's 3D model with its equipment, or a sphere if the model's skeleton is
    /// missing.</summary>
    public SceneObject createBone(ObjectIdInfo objectIdInfo, bool isLocalSound)
    {
        shortcutAt2 = null;
        animator = null;
        if (unitMaker?.bonePrefab_lod00.OrNull() is not { } template)
            return rootGameObject = Shapes.Create(Shapes.Sphere);

        // Create the model inactive, because its identity and its animation set must be assigned before its components
        // start.
        var model = rootGameObject = template.Instantiate(active: false);
        animator = model.FirstActivePart<Animator>();
        if (animator.Alive())
        {
            var events = animator.Object.GetOrAddComponent<AnimEvent>();
            events.isLocalSound = isLocalSound;
            events.onLocomition = OnLocomotion;
            if (unitMaker.animatorOverrideController.Alive())
                animator.Controller = unitMaker.animatorOverrideController;
        }
        var bones = BoneMap(model);
        foreach (var shortcut in model.GetComponentsBelow<ShortCutAtBase>(includeInactive: true))
        {
            shortcut.AddPivotsTo(ref shortcutAt2);
            shortcut.Destroy();
        }
        boneWeapons_LOD00 = ExtracBoneWeaponAndReparent(model, true, bones);
        boneWeapons_LOD01 = ExtracBoneWeaponAndReparent(unitMaker.bonePrefab_lod01, false, bones);
        boneWeapons_LOD02 = ExtracBoneWeaponAndReparent(unitMaker.bonePrefab_lod02, false, bones);
        Identify(model, objectIdInfo);
        UpdateEquip();
        model.SetActive(true);
        return model;
    }

    static Dictionary<string, Transform> BoneMap(SceneObject model)
    {
        var bones = new Dictionary<string, Transform>();
        foreach (var bone in model.ActiveParts<Transform>())
            bones[bone.Name] = bone;
        return bones;
    }

    static void Identify(SceneObject model, ObjectIdInfo info)
    {
        if (info is { id: 0, npcIdx: 0, playerId: 0 })
        {
            model.GetComponent<ObjectIdController>().Destroy();
            return;
        }
        var tag = model.GetOrAddComponent<ObjectIdController>();
        (tag.id, tag.playerId, tag.npcIdx, tag.self) = (info.id, info.playerId, info.npcIdx, info.self);
    }

    // Returns the rigid parts of a unit's model, such as weapons: the parts themselves if `isMain` is set, otherwise
    // copies attached to `bones`.
    static List<ModelRenderer> ExtracBoneWeaponAndReparent(SceneObject? template, bool isMain,
        Dictionary<string, Transform> bones)
    {
        if (!template.Alive())
            return [];
        var rigid = template.ActiveParts<ModelRenderer>();
        rigid.RemoveAll(renderer => renderer is SkinnedMeshRenderer || renderer.Object.Tag == "SimpleShadow");
        if (isMain)
            return rigid;
        var copies = new List<ModelRenderer>();
        foreach (var piece in rigid.Select(renderer => renderer.Object).Distinct())
            if (piece.Parent.Alive() && bones.TryGetValue(piece.Parent.Name, out var bone) && !IsPartOfPiece(piece))
                copies.AddRange(piece.Instantiate(bone.Object).GetComponentsBelow<ModelRenderer>(includeInactive: true));
        return copies;

        bool IsPartOfPiece(SceneObject part)
        {
            for (var above = part.Parent; above.Alive() && above != template; above = above.Parent)
                if (above.GetComponent<ModelRenderer>().Alive())
                    return true;
            return false;
        }
    }

    /// <summary>Changes the unit's equipment to that of the current `unitMaker`, without interrupting its
    /// animation.</summary>
    public void UpdateEquip()
    {
        if (unitMaker is not { isLoaded: true } maker || !animator.Alive() || !rootGameObject.Alive())
            return;
        SetLoadLock();
        RemoveSlots();
        var bones = BoneMap(rootGameObject);
        var isFirstBuild = !skinnedMeshRendererLOD0.Alive() || skinnedMeshRendererLOD0.Object.Parent != animator.Object;
        if (isFirstBuild)
        {
            skinnedMeshRendererLOD0 = NewSkin("Skin0", animator);
            skinnedMeshRendererLOD1 = NewSkin("Skin1", animator);
            skinnedMeshRendererLOD2 = NewSkin("Skin2", animator);
        }
        List<ModelRenderer> high = [.. boneWeapons_LOD00, skinnedMeshRendererLOD0!];
        List<ModelRenderer> medium = [.. boneWeapons_LOD01, skinnedMeshRendererLOD1!];
        List<ModelRenderer> low = [.. boneWeapons_LOD02, skinnedMeshRendererLOD2!];
        foreach (var slot in maker.slots ?? [])
        {
            AddWeapon(slot.prefab_lod00, high, slot, maker.modelConfig.receiveShadowLod0);
            AddWeapon(slot.prefab_Lod01, medium, slot, maker.modelConfig.receiveShadowLod1);
            AddWeapon(slot.prefab_Lod02, low, slot, maker.modelConfig.receiveShadowLod2);
        }
        maker.Set_Lod00(skinnedMeshRendererLOD0!, bones);
        maker.Set_Lod01(skinnedMeshRendererLOD1!, bones);
        maker.Set_Lod02(skinnedMeshRendererLOD2!, bones);
        LodGroupMake2(animator.Object, maker.modelConfig.LOD_DISTANCE, high, medium, low);
        if (!isFirstBuild)
            return;
        animator.Rebind();
        animator.Enabled = true;
    }

    static SkinnedMeshRenderer NewSkin(string name, Animator animator)
        => new SceneObject(name, animator.Object).AddComponent<SkinnedMeshRenderer>();

    void LodGroupMake2(SceneObject go, float[]? distances, params List<ModelRenderer>[] levels)
    {
        var heights = alwaysLod00 ? hightQualityLOD : distances is { Length: 3 } ? distances : usualLOD;
        var group = go.GetOrAddComponent<LODGroup>();
        group.Levels = [.. levels.Select((renderers, i) => new LODLevel { height = heights[i], renderers = [.. renderers] })];
        group.RecalculateBounds();
    }

    public void DestroyBone()
    {
        rootGameObject.Destroy();
        (rootGameObject, shortcutAt2) = (null, null);
        ReleaseLoadLock();
    }

    /// <summary>Returns the pivot that the skeleton lists under this name.</summary>
    public Transform? FindShortcut(string at) => shortcutAt2.Find(at);

    /// <summary>Returns the pivot with this name, or else the object at this path in the model, or else the model's
    /// centre.</summary>
    public Transform? FindPivot(string at)
        => FindShortcut(at).OrNull() ?? rootGameObject.FindPlace(at).OrNull() ?? FindShortcut("Pivot_Center");
}
