using System.Numerics;
using System.Text;

namespace Larkfield;

/// <summary>The logical part of an object in the field. It stores the latest server position and owns a visual object.
///
/// `UpdateFrame` is called each frame until it returns false or the object ends. Ending the object also destroys the
/// visual object. Server moves are ignored unless a subclass handles them. Use it on the main thread only.</summary>
public abstract class ZObject : XContext, IUpdateFrame, IVObjectForCamera, IDisplayObject
{
    // Server position deltas are sent in units of 10 mm.
    const int StepUnit = 10;

    /// <summary>The object's pet; only units have one.</summary>
    public ZObject? pet;
    public vq.PosInfo serverPosInfo;
    bool dontDestroy;

    public IZManagedGameObject mgo2 { get; set; }
    public IKBattleScript manager { get; }
    public uint playerId { get; protected init; }

    public Vector3 displayPosition => mgo2.currentPosition;
    public Quaternion displayRotation => mgo2.currentRotation;

    /// <summary>The yaw in degrees, from 0 up to 360.</summary>
    public float angle => Angles.FromRotation(mgo2.currentRotation).Y;
    public bool isRealized => mgo2.IsRealized;

    protected ZObject(IKBattleScript manager, IZManagedGameObject mgo, vq.PosInfo serverPosInfo, Vector3 pos)
    {
        this.manager = manager;
        this.serverPosInfo = serverPosInfo;
        mgo2 = mgo;
        SetDisplayPosition(pos);
        manager?.RegisterUpdateFrame(this);   // `manager` is null when a screen shows an NPC outside a battle scene.
        onEnd(Release);
    }

    void Release()
    {
        manager?.UnregisterUpdateFrame(this);
        if (!dontDestroy)
            mgo2.Destroy();
    }

    /// <summary>Keeps the visual object when this object ends.</summary>
    public void SetDontDestroyMGO() => dontDestroy = true;

    public abstract bool UpdateFrame();
    public virtual void SetMove(vq.GPoint pt, float duration) { }
    public virtual void SetPosition(vq.GPoint pt) { }
    public virtual void SetRotation(Quaternion q, float duration) { }
    public void Dump(StringBuilder text, HashSet<string>? filter) { }

    // --- The object's position as last reported by the server

    public void UpdateServerPos(vq.PosInfo posInfo) => serverPosInfo = posInfo;
    public void UpdateServerPosPosition(vq.GPoint point) => serverPosInfo.Point = point;

    public void UpdateServerPosPositionAngle(vq.GPoint point, short dangle)
    {
        serverPosInfo.Point = point;
        serverPosInfo.DAngle = dangle;
    }

    public vq.PosInfo ServerPosResolveDelta(sbyte dx, sbyte dy) => ServerPosResolveDeltaFull(dx, dy, 0, 0);

    /// <summary>Moves the server position by a small step and returns the new position. The direction wraps around at
    /// 16 bits.</summary>
    public vq.PosInfo ServerPosResolveDeltaFull(sbyte dx, sbyte dy, sbyte dz, sbyte ddAngle)
    {
        serverPosInfo.Point += new vq.GPoint(dx, dy, dz) * StepUnit;
        serverPosInfo.DAngle += ddAngle;
        return serverPosInfo;
    }

    // --- The visual object

    public void SetDisplayPosition(Vector3 pos) => mgo2.SetPosition3(pos);
    public void SetDisplayRotation(Quaternion q) => mgo2.SetRotation3(q);

    /// <summary>Rotates the object to face a direction. Ignores a zero vector.</summary>
    protected void LookAlong(Vector3 direction)
    {
        if (direction.LengthSquared() > 1e-12f)
            SetDisplayRotation(Angles.LookRotation(direction));
    }

    public IPivotPos FindPivot2(string at) => mgo2.FindPivot2(at);

    public IMGOInstance Insert3At(Transform? broot, string? at, IBattlePrefabMgr mgr, bool asChild)
        => mgo2.Insert3At(broot, at, mgr, asChild);

    public void XApplyShaderWork(IXShaderConfig config, IXContext context) => mgo2.XApplyShaderWork(config, context);
    public void ApplyScaleWork(CScaleEffectModel model, IXContext context) => mgo2.ApplyScaleWork(model, context);
    public void ApplyShakeWork(CShakeEffectModel model, IXContext context) => mgo2.ApplyShakeWork(model, context);
    public void SetAnimState(int State) => mgo2.SetAnimState(State);
    public void SetAnimFloat(int key, float value, float damp) => mgo2.SetAnimFloat(key, value, damp);
    public void SetAnimTrigger(int key) => mgo2.SetAnimTrigger(key);
    public void SetAnimBool(int key, bool value) => mgo2.SetAnimBool(key, value);
    public void PlayAnimation() => mgo2.PlayAnimation();
    public void StopAnimation() => mgo2.StopAnimation();
}
