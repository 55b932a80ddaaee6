using System.Numerics;
using System.Text;

namespace Larkfield;

public interface IDisplayPosition
{
    /// <summary>The position at which the object is drawn in the battle field, in metres.</summary>
    Vector3 displayPosition { get; }
}

/// <summary>An object that a hero can target: a unit or a herb.</summary>
public interface ITargetableObject : IDisplayPosition
{
    uint getId { get; }
    int mobIdx { get; }
}

/// <summary>An object with a limited lifetime that is updated in every frame, such as an effect.</summary>
public interface IUpdateFrame : IXContext, IUpdateAtFrame;

/// <summary>The display, animation and server position of an object in the field, such as a unit or a
/// projectile.</summary>
public interface IBaseDisplayObject : IXContext, IDisplayPosition
{
    Quaternion displayRotation { get; }

    IPivotPos FindPivot2(string at);
    IMGOInstance Insert3At(Transform? broot, string? at, IBattlePrefabMgr mgr, bool asChild);
    void XApplyShaderWork(IXShaderConfig config, IXContext context);
    void SetDontDestroyMGO();

    void SetAnimState(int State);
    void SetAnimFloat(int key, float value, float damp);
    void SetAnimTrigger(int key);
    void SetAnimBool(int key, bool value);
    void PlayAnimation();
    void StopAnimation();

    vq.PosInfo ServerPosResolveDelta(sbyte dx, sbyte dy);
    vq.PosInfo ServerPosResolveDeltaFull(sbyte dx, sbyte dy, sbyte dz, sbyte ddAngle);
    void UpdateServerPos(vq.PosInfo posInfo);
    void UpdateServerPosPosition(vq.GPoint point);
    void UpdateServerPosPositionAngle(vq.GPoint point, short dangle);
}

/// <summary>An entry of the battle's object table: anything that server messages address by id.</summary>
public interface IDisplayObject : IBaseDisplayObject
{
    IZManagedGameObject mgo2 { get; }

    /// <summary>The id of the player who owns the object, or 0 if it has no owner.</summary>
    uint playerId { get; }

    /// <summary>Moves the object to the position `pt` from the server over `duration` seconds.</summary>
    void SetMove(vq.GPoint pt, float duration);
    void SetPosition(vq.GPoint pt);
    void SetRotation(Quaternion q, float duration);
    void ApplyScaleWork(CScaleEffectModel model, IXContext context);
    void ApplyShakeWork(CShakeEffectModel model, IXContext context);
    void Dump(StringBuilder text, HashSet<string>? filter);
}
