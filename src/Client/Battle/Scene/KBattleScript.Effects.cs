using System.Globalization;
using System.Numerics;
using vq;

namespace Larkfield;

// Handlers for the server's messages about effects, marks on the ground and sounds.
public partial class KBattleScript
{
    // Gold and experience appear this many metres above the unit that gives them.
    const float RewardHeight = 2;
    const string RewardPivot = "Pivot/Center";

    // How strong the effects that don't matter to the player are while his hero fights.
    const float StrengthBesideTheFight = 0.4f;

    // The handlers convert similar effect messages to these two types. The objects are reused to avoid allocations.
    readonly VMsgOpenEffect effectSingle = new();
    readonly VMsgOpenClientEffect ceffectVar = new();

    /// <summary>Whether an effect's asset must be loaded at once, instead of skipping the effect until it is loaded.
    /// True for the player's hero, bosses and previews.</summary>
    public bool NeedMustSyncLoad(uint casterId, uint objId)
        => data.IsSelectedUnit(casterId) || isSimulObject(objId)
            || data.GetDisplayObject(casterId) is ZUnitObject { isBoss: true };

    void CMD_CloseEffect(VMsgCloseEffect x) => data.ExpireEffectContext(x.EffectId);

    // Returns the manager that creates the effect's objects: new ones for previews, otherwise reused ones from a pool.
    static IBattlePrefabMgr ManagerFor(uint effectId, SceneObject template, bool isMine)
        => isSimulEffect(effectId) ? new NormalBattlePrefabMgr(template, true) : new PooledBattlePrefabMgr(template, isMine);

    void CMD_OpenEffect(VMsgOpenEffect x)
    {
        if (data.GetDisplayObject(x.ObjId) is not ZUnitObject unit)
            return;
        var mustLoad = NeedMustSyncLoad(x.CasterId, x.ObjId);
        if (!mustLoad && x.ShowOption != (byte)EffectShowOption.ALWAYS
            && GameOptionController.GetShowOtherEffectOption() == "OFF")
            return;
        if (worldParam.GetPrefab<SceneObject>(x.Prefab, true, mustLoad) is not { } template)
            return;
        var rotation = Angles.ToRotation(new(x.Rotation.X, x.Rotation.Y, x.Rotation.Z));
        if (x.Independent)
            rotation *= Angles.ToRotation(new(0, 90 - x.DAngle / 10f, 0));
        var manager = ManagerFor(x.EffectId, template, data.IsSelectedUnit(x.CasterId));
        var pivot = BattleProvider.GetPivotString(x.At) ?? "";

        var effect = unit.mgoUnit.Insert3At(RootOf(x.EffectId), pivot, manager, asChild: !x.Independent);
        if (isSimulEffect(x.EffectId))
            effect.SetOnCreate(MoveToPreviewLayer);
        else if (IsBesideTheFight(x.CasterId, unit, isHit: x.Independent))
            effect.SetOnCreate(MakeFaint);
        effect.SetRotation(rotation);
        effect.SetUnit(unit);
        var context = data.fieldContext.Derive();
        context.onEnd(effect.setEnd);
        data.RegisterEffectContext(x.EffectId, context);
    }

    // Whether the player's hero is fighting, and an effect comes from a companion and isn't for him, or is the flash where a blow
    // of somebody else has hit. At one place, the effects of ten heroes would hide whom he fights, and the flashes of those who
    // hit him would hide himself. What enemies cast stays as it is, because it can hurt him.
    bool IsBesideTheFight(uint casterId, ZUnitObject? receiver, bool isHit = false)
        => data.selectedUnitObject is { isBattleMode: true } hero
            && data.GetDisplayObject(casterId) is ZUnitObject caster && caster != hero
            && (isHit && receiver != caster
                || receiver != hero && caster.playerId != 0 && caster.x.CampIndex == hero.x.CampIndex);

    static void MakeFaint(SceneObject effect)
    {
        foreach (var part in effect.GetComponentsBelow<EffectRenderer>())
            part.strength = StrengthBesideTheFight;
        foreach (var veil in effect.GetComponentsBelow<UvMaskAni>())
            veil.strength = StrengthBesideTheFight;
    }

    static void MoveToPreviewLayer(SceneObject o)
    {
        if (o.Layer != MotiveConst.LAYER_FOGGY_LIGHT)
            o.Layer = MotiveConst.LAYER_UI_UNIT;
        foreach (var child in o.Children)
            MoveToPreviewLayer(child);
    }

    void CMD_OpenEffectTemplate(VMsgOpenEffectTemplate x)
    {
        if (Tables?.GetEffectTempalte(x.TemplateId) is not { } template)
            return;
        var effect = effectSingle;
        (effect.EffectId, effect.CasterId, effect.ObjId, effect.DAngle) = (x.EffectId, x.CasterId, x.ObjId, x.DAngle);
        effect.At = template.EFFECT_AT;
        effect.Rotation = new(template.ROTATION_X, template.ROTATION_Y, template.ROTATION_Z);
        effect.Prefab = template.PREFAB;
        effect.ShowOption = template.SHOW_OPTION;
        effect.Independent = !template.AS_TARGET_CHILD;
        CMD_OpenEffect(effect);
    }

    void CMD_OpenStaticEffect(VMsgOpenStaticEffect x)
    {
        if (worldParam.GetPrefab<SceneObject>(x.Prefab, true, true) is not { } template)
            return;
        var isPreview = isSimulEffect(x.EffectId);
        var visual = new ZManagedGameObject(isPreview ? "--" : "---", RootOf(x.EffectId),
            ManagerFor(x.EffectId, template, isMine: false), this, realized: true, isPreview);
        data.fieldContext.AsDerive(visual);
        visual.SetPosition3(x.Point.toVector3);
        if (!isPreview && visual.gameObject.Alive() && IsBesideTheFight(x.ObjId, receiver: null))
            MakeFaint(visual.gameObject);
        data.RegisterEffectContext(x.EffectId, visual);
    }

    // --- Running effect presets when the server asks for them

    void CMD_OpenClientEffect(VMsgOpenClientEffect x) => OpenClientEffect_Sub(null, x);

    void CMD_OpenClientEffect2(VMsgOpenClientEffect2 x)
        => OpenPresets(x.EffectId, x.CasterId, x.ObjId, x.Prefab1, x.Prefab2);

    void CMD_OpenClientEffect3(VMsgOpenClientEffect3 x)
        => OpenPresets(x.EffectId, x.CasterId, x.ObjId, x.Prefab1, x.Prefab2, x.Prefab3);

    void CMD_OpenClientEffect4(VMsgOpenClientEffect4 x)
        => OpenPresets(x.EffectId, x.CasterId, x.ObjId, x.Prefab1, x.Prefab2, x.Prefab3, x.Prefab4);

    void OpenPresets(uint effectId, uint casterId, uint objId, params ReadOnlySpan<ushort> presets)
    {
        (ceffectVar.EffectId, ceffectVar.CasterId, ceffectVar.ObjId) = (effectId, casterId, objId);
        IXContext? shared = null;
        foreach (var preset in presets)
        {
            ceffectVar.Prefab = preset;
            shared = OpenClientEffect_Sub(shared, ceffectVar);
        }
    }

    /// <summary>Runs one effect preset of a message. Pass the result to the next call, because all presets of a message
    /// share a context.</summary>
    public IXContext? OpenClientEffect_Sub(IXContext? context, VMsgOpenClientEffect x)
    {
        if (data.GetDisplayObject(x.ObjId) is not { } target
            || worldParam.GetPrefab<CSkillPreset>(x.Prefab, true, NeedMustSyncLoad(x.CasterId, x.ObjId)) is not { } preset)
            return context;
        var isForAll = preset.showOption == EffectShowOption.ALWAYS;
        if (!isForAll && !data.IsSelectedUnit(x.CasterId))
            return context;
        var run = isForAll ? new XContext() : data.selectedUnitObject!.Derive();
        preset.OnInvoke(this, target, run);
        if (!preset.IsLinkDuration)
            return context;
        var shared = context ?? new XContext();
        shared.onEnd(run.setEnd);
        if (context == null)
            data.RegisterEffectContext(x.EffectId, shared);
        return shared;
    }

    // Tells the HUD that a unit has used a skill.
    void CMD_OpenClientSkillEffect(VMsgOpenClientSkillEffect x)
    {
        if (data.GetDisplayObject(x.CasterId) is not ZUnitObject { skills: { } skills } caster)
            return;
        var handlers = skills.Values.Where(skill => skill.sk.SkillGIdx == x.SkillIdx)
            .SelectMany(skill => skill.activatedHandler).ToArray();
        if (handlers.Length == 0)
            return;
        var context = new XContext();
        data.RegisterEffectContext(x.EffectId, context);
        foreach (var handler in handlers)
            handler.OnInvoked(this, caster, context);
    }

    void CMD_OpenAreaClientEffect(VMsgOpenAreaClientEffect x)
    {
        if (data.GetDisplayObject(x.CasterId) is not ZUnitObject caster)
            return;
        var isMine = data.IsSelectedUnit(x.CasterId);

        // Load the preset immediately. Otherwise, the player wouldn't see the first warning of an area attack.
        if (worldParam.GetPrefab<CSkillAreaEffectPreset>(x.Prefab, true, mustLoad: true) is not { } preset)
            return;
        var isWanted = isMine
            ? GameOptionController.GetMySkillOption() != "OFF"
            : caster.isBoss || GameOptionController.GetUserSkillOption() != "OFF"
                || preset.showOption == EffectShowOption.ALWAYS;
        if (!isWanted)
            return;
        var context = new XContext();
        // If an area effect with this id is still shown, the new one replaces it.
        data.ExpireEffectContext(x.EffectId);
        data.RegisterEffectContext(x.EffectId, context);
        preset.OnInvokeArea(this, data.GetDisplayObject(x.ObjId), caster, x.Point.toVector3, x.Duration.toTime, x, context);
    }

    // --- Lines between two objects, such as a chain

    void CMD_ThreadEffect(VMsgThreadEffect x)
    {
        if (data.GetDisplayObject(x.Source) is not { } source || data.GetDisplayObject(x.Target) is not { } target
            || BattleProvider.GetPivotString(x.SourceAt) is not { } sourceAt
            || BattleProvider.GetPivotString(x.TargetAt) is not { } targetAt)
            return;
        if (worldParam.GetPrefab<SceneObject>(x.Prefab, true, false) is not { } template)
        {
            Log.Info($"No Prefab {x.Prefab}");
            return;
        }
        var visual = new ZManagedGameObject("Thread", RootOf(x.ObjId), new NormalBattlePrefabMgr(template, false), this,
            realized: true, isSimulObject(x.ObjId));
        var tether = new ZThreadObject(this, visual, source.FindPivot2(sourceAt), target.FindPivot2(targetAt));
        tether.SetHeadTail(x.HeadRatio, x.TailRatio);
        AddObject(x.ObjId, tether);
    }

    void CMD_ThreadEffectUpdate(VMsgThreadEffectUpdate x)
        => (data.GetDisplayObject(x.ObjId) as ZThreadObject)?.SetHeadTail(x.HeadRatio, x.TailRatio);

    // --- Sounds and rewards

    void CMD_PlaySound(VMsgPlaySound x)
    {
        if (data.GetDisplayObject(x.ObjId) is not ZUnitObject { mgoUnit.IsRealized: true } unit
            || BattleProvider.GetPivotString(x.Name) is not { Length: > 0 } name)
            return;
        if (isSimulObject(x.ObjId))
            SoundGroups.Play(name);   // A preview is not where the player hears the field.
        else
            SoundGroups.PlayAt(unit.displayPosition, unit.isLocalSound ? name : "Remote_" + name);
    }

    /// <summary>Makes a gold or experience reward pop up over the object with the id `tid` and fly to the
    /// hero.</summary>
    public static void StartUnitEff(string pop_name, int value, string? tid)
    {
        if (!uint.TryParse(tid, NumberStyles.None, CultureInfo.InvariantCulture, out var id)
            || getObjectById(id) is not { } source || getSelectedUnitObject() is not { } hero
            || !hero.mgoUnit.FindPivot(RewardPivot).Alive())
            return;
        var pop = VLAssetManager.InstantiateXToParent<SceneObject>(VLAssetManager.SLOT, pop_name, s_instance!.broot!, true);
        if (!pop.Alive())
            return;
        pop.Transform.Position = source.displayPosition + new Vector3(0, RewardHeight, 0);
        if (pop.GetComponent<RewardPopParam>() is not { } flight)
            return;
        flight.pos = hero.FindPivot2(RewardPivot);
        flight.unit = hero;
        flight.value = value;
    }
}
