using System.Numerics;

namespace Larkfield;

public abstract class CTimedCameraModel : CPresetModel
{
    public float DURATION;

    /// <summary>Ends the camera effect after `DURATION` seconds. If `LINK_DURATION` is set, the server ends the effect,
    /// and a `DURATION` of 0 means that there is no other limit.</summary>
    public void Expire(IXShortcutProvider pri, IXContext context)
    {
        if (!LINK_DURATION || DURATION > 0.01f)
            pri.ExpireContext(context, DURATION);
    }
}

public class CCameraShakeModel : CTimedCameraModel
{
    /// <summary>The amplitude of the shaking on each axis, in metres.</summary>
    public Vector3 DISTANCE;

    /// <summary>The frequency of the shaking, in cycles a second.</summary>
    public float FREQUENCY;
}

/// <summary>Shakes the camera, unless the player has turned the battle camera off.</summary>
public class CCameraShakePreset : CSkillPreset<CCameraShakeModel>
{
    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
    {
        model.Expire(pri, context);
        pri.ApplyCameraShake(Shake(context));
    }

    IEnumerator<Vector3> Shake(IXContext context)
    {
        var start = Clock.GameTime - Clock.GameDelta;
        while (!context.isEnd && CameraControl.battleCamera)
            yield return model.DISTANCE * (float)Math.Sin((Clock.GameTime - start) * model.FREQUENCY * Math.Tau);
    }
}

public class CCameraWalkModel : CPresetModel
{
    public CameraOptionWithDuration[] ITEMS = [];

    /// <summary>Whether the player can't turn this camera move off, nor interrupt it by dragging.</summary>
    public bool MUST_DO;
}

public class CCameraWalkPreset : CSkillPreset<CCameraWalkModel>
{
    public bool mustDo => model.MUST_DO;

    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
    {
        Log.Info("_____________");
        pri.SetCamWalk(go, model.ITEMS, context, mustDo);
    }
}

public class CCameraMotionBlurModel : CTimedCameraModel;

/// <summary>Has no visible effect, and only ends after its duration. To blur the picture, enable a `RadialBlurStEx`
/// with a `CCameraComponentSetPreset`.</summary>
public class CCameraMotionBlurPreset : CSkillPreset<CCameraMotionBlurModel>
{
    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
        => model.Expire(pri, context);
}

/// <summary>The name of a field or property to set, and its new value.</summary>
[LayoutData]
public class CompoentSetItem<T>
{
    public string NAME = "";
    public T? VALUE;
}

public class CComponentSetItemBool : CompoentSetItem<bool>;
public class CComponentSetItemFloat : CompoentSetItem<float>;
public class CComponentSetItemColor : CompoentSetItem<Vector4>;

public class CCameraComponentSetModel : CTimedCameraModel
{
    /// <summary>The object whose component `COMPONENT_NAME` this preset changes: "-" for the main camera, otherwise the
    /// name of a HUD object.</summary>
    public string SHORTCUT_NAME = "-";
    public string COMPONENT_NAME = "";

    /// <summary>Whether the component, for example an image effect, is enabled while the preset lasts and disabled
    /// afterwards.</summary>
    public bool COMPONENT_TOGGLE;
    public CComponentSetItemBool[] BOOLS = [];
    public CComponentSetItemFloat[] FLOATS = [];
    public CComponentSetItemColor[] COLORS = [];

    public CCameraComponentSetModel() => LINK_DURATION = true;
}

/// <summary>Changes a component for the duration of a skill's effect, such as an image effect of the camera. Then
/// restores the component's values.</summary>
public class CCameraComponentSetPreset : CSkillPreset<CCameraComponentSetModel>
{
    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context)
    {
        if (pri.GetShortCut(model.SHORTCUT_NAME).OrNull()?.GetComponent(model.COMPONENT_NAME) is not { } component)
            return;
        if (model.COMPONENT_TOGGLE)
        {
            component.Enabled = true;
            context.onEnd(() => SwitchOff(component));
        }
        Set(component, model.BOOLS, context);
        Set(component, model.COLORS, context);
        Set(component, model.FLOATS, context);
        model.Expire(pri, context);
    }

    static void SwitchOff(Component component)
    {
        if (!component.Alive())
            return;
        component.Enabled = false;
        component.GetComponent<UIBlur>().OrNull()?.KeepOff(component);
    }

    static void Set<T>(Component component, CompoentSetItem<T>[] items, IXContext context)
    {
        foreach (var item in items)
        {
            if (MemberTable.Of(component.GetType()).Find(item.NAME) is not { CanRead: true, CanWrite: true } member)
                continue;
            var before = member.Get(component);
            member.Set(component, item.VALUE);
            context.onEnd(() => member.Set(component, before));
        }
    }
}
