using System.Numerics;

namespace Larkfield;

/// <summary>The visual part of a field object: its scene objects, its model and its attachments.</summary>
public interface IZManagedGameObject : IXContext
{
    /// <summary>Whether a preview screen positions the object. Positions and rotations from the field are then
    /// ignored.</summary>
    bool isSimulated { get; set; }

    void XApplyShaderWork(IXShaderConfig config, IXContext context);
    void Destroy();
    void SetHide(bool hide);
    bool IsHide { get; }

    void SetAnimState(int state);
    void SetAnimFloat(int key, float value, float damp);
    void SetAnimFloatDelay(int key, float value, float delay);
    void SetAnimTrigger(int key);
    void SetAnimBool(int key, bool value);

    Vector3 currentPosition { get; }
    Vector3 currentScale { get; }
    Quaternion currentRotation { get; }
    void SetPosition3(Vector3 t);
    void SetScale(Vector3 s);
    void SetRotation3(Quaternion s);

    IPivotPos FindPivot2(string at);

    /// <summary>The model, or null until it has been created.</summary>
    SceneObject? gameObject { get; }

    void StopAnimation();
    void PlayAnimation();
    void LookAt(Vector3 target);
    void SetParticleSystemRendererLength(float length);

    bool IsRealized { get; }
    void AddOnRealizedChanged(Action r);

    IMGOInstance Insert3At(Transform? root, string? at, IBattlePrefabMgr mgr, bool asChild);
    void ApplyScaleWork(CScaleEffectModel model, IXContext context);
    void ApplyShakeWork(CShakeEffectModel model, IXContext context);
    bool UpdateFrame();
}

/// <summary>The world position of an attachment point. If that is destroyed, its last position remains.</summary>
public interface IPivotPos
{
    Vector3 position { get; }
}

/// <summary>An object that is created from a prefab and attached to a unit or another object of the field, such as a
/// health bar or an effect.</summary>
public interface IMGOBase : ISkillContextEndCheck
{
    /// <summary>Makes the widgets of the attached object, such as a health bar, show this unit's data.</summary>
    void SetUnit(ZUnitObject? unit);
    void SetRotation(Quaternion q);

    /// <summary>Sets the callback that receives the attached object each time it is created. If the object already
    /// exists, the callback also runs immediately.</summary>
    void SetOnCreate(Action<SceneObject>? onCreated);
}

/// <summary>An attachment that lives as long as its visual object, and is only visible while that object has a
/// model.</summary>
public interface IMGOModule : IMGOBase
{
    void OnVisibleObject(bool visible);
}

public interface IMGOInstance : IMGOBase;
