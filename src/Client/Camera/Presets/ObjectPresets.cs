using System.Numerics;

namespace Larkfield;

[UnusedHere]
public enum ZEffectRotateType { NONE, SELF_DIRECTION, SELF_TARGET, TARGET_DIRECTION }

public class CEffectModel : CPresetModel
{
    public SceneObject? PREFAB;
    public float DURATION;

    /// <summary>Whether the effect follows the pivot; otherwise it stays where it appeared.</summary>
    public bool AS_TARGET_CHILD = true;
    public string EFFECT_AT = "Pivot/Top";

    // Not used by this preset. They exist because the effect templates set them.
    public ZEffectRotateType ROTATE_TYPE;
    public bool EFFECT_TO_CASTER;
    public Vector3 ROTATION;
}

/// <summary>Spawns an effect at a pivot of the object, for `DURATION` seconds at the most.</summary>
public class CEffectPreset : CSkillPreset<CEffectModel>
{
    public override bool IsLinkDuration => false;

    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
    {
        if (!model.PREFAB.Alive())
            return;
        var copies = new NormalBattlePrefabMgr(model.PREFAB, false);
        var spawned = go.Insert3At(null, model.EFFECT_AT, copies, model.AS_TARGET_CHILD);
        if (model.LINK_DURATION)
            context.onEnd(spawned.setEnd);
        pri.ExpireContext(spawned, model.DURATION);
    }
}

[LayoutData]
public class CScaleEffectModel
{
    public bool LINK_DURATION = true;

    /// <summary>The object grows for `TRANSITION_DURATION` seconds, stays until `DURATION` has passed in all, and
    /// shrinks for another `TRANSITION_DURATION`.</summary>
    public float TRANSITION_DURATION = 0.5f, DURATION = 2;
    public Vector3 SCALE = Vector3.One;
}

public class CScaleEffectPreset : CSkillPreset
{
    public CScaleEffectModel Model = new();

    public override EffectShowOption showOption => EffectShowOption.ALWAYS;
    public override bool IsLinkDuration => Model.LINK_DURATION;

    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
        => go.ApplyScaleWork(Model, context);
}

[LayoutData]
public class CShakeEffectModel
{
    public bool LINK_DURATION = true;
    public float TRANSITION_DURATION = 0.5f, DURATION = 2;

    /// <summary>The amplitude of the shaking on each axis, in metres.</summary>
    public Vector3 DISTANCE = new(0.1f);

    /// <summary>The frequency of the shaking, in cycles a second.</summary>
    public float FREQUENCY = 1;
}

/// <summary>Shakes the object on which the effect is played, unless it is already shaking.</summary>
public class CShakeEffectPreset : CSkillPreset
{
    public CShakeEffectModel Model = new();

    public override EffectShowOption showOption => EffectShowOption.ALWAYS;
    public override bool IsLinkDuration => Model.LINK_DURATION;

    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
        => go.ApplyShakeWork(Model, context);
}

public class CCustomBGModel : CPresetModel
{
    public float DURATION;

    /// <summary>Prefabs of backdrops, which are attached to the camera.</summary>
    public SceneObject?[] PREFABS = [];
    public string[] ON_LAYERS = [], OFF_LAYERS = [];
}

/// <summary>Shows a custom background: adds backdrops and switches layers of the camera on and off.</summary>
public class CCustomBGPreset : CSkillPreset<CCustomBGModel>
{
    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
    {
        if (!model.LINK_DURATION || model.DURATION > float.Epsilon)
            pri.ExpireContext(context, model.DURATION);
        foreach (var backdrop in model.PREFABS)
            if (backdrop.Alive())
                pri.SetCustomBG(backdrop, context);
        foreach (var layer in model.OFF_LAYERS)
            pri.SetLayer(layer, false, context);
        foreach (var layer in model.ON_LAYERS)
            pri.SetLayer(layer, true, context);
    }
}
