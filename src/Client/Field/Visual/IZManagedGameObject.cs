using System.Numerics;

namespace Larkfield;

/// <summary>The visible half of a field object: its scene objects, its model and what is attached to it.</summary>
public interface IZManagedGameObject : IXContext
{
    /// <summary>Whether a preview screen places the object, so that positions and rotations from the field are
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

    /// <summary>The model; null until it is realized.</summary>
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

/// <summary>A pivot's world position. It keeps its last value when the pivot is destroyed.</summary>
public interface IPivotPos
{
    Vector3 position { get; }
}

/// <summary>A template instance that is attached to a visual object.</summary>
public interface IMGOBase : ISkillContextEndCheck
{
    /// <summary>Binds the instance's hero widgets to a unit.</summary>
    void SetUnit(ZUnitObject? unit);
    void SetRotation(Quaternion q);

    /// <summary>Sets what happens with each instance that is made. `onCreated` is called at once if there is
    /// one.</summary>
    void SetOnCreate(Action<SceneObject>? onCreated);
}

/// <summary>An attachment that lives as long as its visual object and shows only while that has a model.</summary>
public interface IMGOModule : IMGOBase
{
    void OnVisibleObject(bool visible);
}

public interface IMGOInstance : IMGOBase;
