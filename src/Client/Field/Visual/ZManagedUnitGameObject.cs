using System.Numerics;

namespace Larkfield;

/// <summary>The visual object of a hero, monster, NPC or pet. Its model is assembled from parts in the background. It
/// is destroyed when the unit is hidden, and rebuilt when it is shown.</summary>
public partial class ZManagedUnitGameObject : ZManagedGameObjectBase
{
    // Named points of the model, such as the one above its head. They exist even while the model isn't loaded.
    readonly Dictionary<string, Transform> shortcutAt3 = [];

    readonly ObjectIdInfo objectIdInfo;

    /// <summary>The index of the NPC that this unit represents, or 0 if it isn't an NPC.</summary>
    public int NpcIdx => objectIdInfo.npcIdx;

    readonly string unitAnimType = "";
    readonly bool isLocalSound = true, forceLOD01, alwaysHighQuaility;

    // The speed in metres per second at which the animation parameter "Vertical" is 1.
    readonly float animWalkSpeed;

    /// <summary>The current walk speed in millimetres per second.</summary>
    public int walkSpeed { get; private set; }

    public readonly int modelIdx;
    public UnitMakerInstance? unitMakerInstance;

    /// <summary>The settings of the model, or null until it has been built.</summary>
    public UnitModelConfig? animConfig { get; set; }

    public ZManagedUnitGameObject(bool alwaysHighQuaility, string name, SoundSetType soundSetType, int modelIdx,
        int equipModelIdx, IEnumerable<int>? equips, int rideIndex, Transform? root, string? unitAnimType,
        IVLObjectMaanger? manager, ObjectIdInfo info, bool realize, bool simul) : base(name, root, manager, simul)
    {
        (this.alwaysHighQuaility, this.modelIdx, objectIdInfo) = (alwaysHighQuaility, modelIdx, info);
        forceLOD01 = !alwaysHighQuaility && GameOptionController.GetOtherUnitQualityOption() == "OFF";
        this.unitAnimType = !string.IsNullOrEmpty(unitAnimType) ? unitAnimType
            : manager.OrNull()?.getUnitAnimType ?? UnitAnimLoader.TOWN;
        isLocalSound = soundSetType == SoundSetType.LOCAL;

        var maker = UnitMaker.GetUnitMaker(forceLOD01, this.unitAnimType, modelIdx, equipModelIdx, equips);
        GeneratePivots(maker.modelConfig);
        animWalkSpeed = maker.modelConfig.ANIM_WALK_SPEED;
        unitMakerInstance = UnitMakerInstance.NewInstance(alwaysHighQuaility, rt!.Object, maker, modelIdx, soundSetType);
        if (rideIndex != 0)
            ChooseRide(rideIndex, soundSetType);
        onEnd(ReleaseBuilders);
        SetHide(!realize);
    }

    /// <summary>Creates a visual unit from the scene objects and attachments of another one.</summary>
    public ZManagedUnitGameObject(int jobSeq, SceneObject model, IVLObjectMaanger? manager, HashSet<IMGOModule>? modules)
        : base(model, manager)
    {
        modelIdx = jobSeq;
        this.modules = modules;
    }

    void GeneratePivots(UnitModelConfig config)
    {
        foreach (var (key, at) in config.pivots ?? [])
        {
            var pivot = new SceneObject(SoftStringIntern.Intern("Pivot_" + key)!, rtRotation!.Object).Transform;
            pivot.LocalPosition = new(at.x, at.y, at.z);
            shortcutAt3[pivot.Name] = pivot;
        }
        Pivot_Top_Gen = shortcutAt3.GetValueOrDefault("Pivot_Top");
        topOnFoot = Pivot_Top_Gen.OrNull()?.LocalPosition ?? default;
        if (shortcutAt3.TryGetValue("Pivot_Top_Ride", out var seated))
            Pivot_Ride_Top_localPosition = new Vector3(0, seated.LocalPosition.Y, 0);
    }

    // Releases the model and sound data that the unit and its mount share with other units. Needed because the engine
    // doesn't call `OnDestroyed`, which also does this, for an object that was never active.
    void ReleaseBuilders()
    {
        if (!ReferenceEquals(unitMakerInstance, null))
            unitMakerInstance.ReleaseHoldings();
        if (!ReferenceEquals(rideMakerInstance, null))
            rideMakerInstance.ReleaseHoldings();
    }

    protected override void OnHideChanged()
    {
        if (!IsHide)
        {
            unitMakerInstance.OrNull()?.OnReady(OnReady);
            rideMakerInstance.OrNull()?.OnReady(OnReady);
            return;
        }
        // Removes the attached effects and widgets before the model is destroyed, so that they can be reused.
        ShowModules(false);
        foreach (var builder in (ReadOnlySpan<UnitMakerInstance?>)[unitMakerInstance, rideMakerInstance])
            if (builder.Alive())
            {
                builder.applied = false;
                builder.DestroyBone();
            }
        gameObject.Destroy();
        rideObject.Destroy();
        (gameObject, animator, rideObject, rideAnimator) = (null, null, null, null);
        NotifyRealized();
    }

    // Builds the model once the parts of both the unit and its mount are loaded, so that they appear together. Called
    // when either of them is loaded.
    void OnReady()
    {
        if (IsHide)
            return;
        if (!unitMakerInstance.Alive() || !unitMakerInstance.isLoaded)
        {
            rideMakerInstance.OrNull()?.SetLoadLock();
            return;
        }
        unitMakerInstance.SetLoadLock();
        if (rideMakerInstance.Alive() && !rideMakerInstance.isLoaded)
            return;
        if (!unitMakerInstance.applied)
            BuildOrDress(unitMakerInstance);
        if (rideMakerInstance.Alive() && !rideMakerInstance.applied && gameObject.Alive())
            Mount(rideMakerInstance, gameObject);
        SetWalkSpeed(walkSpeed);
    }

    void BuildOrDress(UnitMakerInstance builder)
    {
        builder.applied = true;
        animConfig = builder.modelConfig;
        if (IsRealized)
            builder.UpdateEquip();
        else
            SetRealized(builder.createBone(objectIdInfo, isLocalSound));
    }

    /// <summary>Changes the equipped items. The model keeps its old equipment and its animation until the new parts are
    /// loaded.</summary>
    public void SetEquip(IEnumerable<int>? equips)
    {
        if (!unitMakerInstance.Alive())
            return;
        unitMakerInstance.SetUnitMaker2(forceLOD01, unitAnimType, modelIdx, equips);
        if (!IsHide)
            unitMakerInstance.OnReady(OnReady);
    }

    protected override void ReleaseInstantiated(SceneObject model) => model.Destroy();
    protected override void BuildShortCutAt() { }

    /// <summary>Replaces the unit's own model with a building or other structure, such as the guild tree.</summary>
    public void ReplaceNpcUnit(SceneObject model) => ReplaceGameObject(model);

    /// <summary>Finds a pivot by name: first among the generated pivots, then in the model. Returns the unit's root if
    /// there is none.</summary>
    public override Transform? FindPivot(string at)
        => shortcutAt3.Find(at).OrNull() ?? (unitMakerInstance.OrNull()?.FindPivot(at)).OrNull()
            ?? gameObject.FindPlace(at).OrNull() ?? rt;

    /// <summary>Moves the finished model and its attachments to a new `ZManagedUnitGameObject`, and returns that.
    /// Returns null if there is no model yet.</summary>
    public ZManagedUnitGameObject? Clone2()
    {
        if (!IsRealized || Detach() is not { } chain)
            return null;
        var attached = modules;
        modules = null;
        return new(modelIdx, chain, manager, attached);
    }

    /// <summary>Separates the unit's scene objects from this object, so that they remain when it is destroyed. Returns
    /// their root.</summary>
    public SceneObject? Detach()
    {
        if (!rt.Alive())
            return null;
        ClearAllShaderModify();   // Nothing would end an outline or a flash any more.
        var chain = rt.Object;
        (rt, rtRotation, rtActive, gameObject, animator) = (null, null, null, null, null);
        (unitMakerInstance, rideMakerInstance, rideObject, rideAnimator) = (null, null, null, null);
        return chain;
    }
}
