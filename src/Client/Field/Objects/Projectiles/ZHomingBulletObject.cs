using System.Numerics;

namespace Larkfield;

/// <summary>A projectile that is launched at an angle. As soon as the server sends its first movement, it flies like an
/// ordinary bullet.</summary>
public class ZHomingBulletObject : ZBulletObject
{
    // The launch velocity in metres per second.
    readonly Vector3 startSpeed;
    readonly double expireAt;
    bool shot;

    ZHomingBulletObject(IKBattleScript scene, IZManagedGameObject mgo, vq.PosInfo pos,
        IDisplayObject source, IDisplayObject target, string sourceAt, string targetAt, vq.VMsgHomingBullet message)
        : base(scene, mgo, pos, source, target, sourceAt, targetAt)
    {
        beginPos = message.PinPoint.ToWorldPosition();
        var toTarget = Normalized(endPivotTr.position - beginPivotPos);
        var raised = Turn(toTarget, Normalized(Vector3.Cross(toTarget, Vector3.UnitY)), message.Angle1);
        startSpeed = Turn(raised, toTarget, message.Angle2) * (message.StartSpeed / 1000f);
        expireAt = Clock.GameTime + message.Duration.toTime;
        LookAlong(startSpeed);
    }

    public static ZHomingBulletObject Create(IKBattleScript scene, Transform? root, bool simul, SceneObject template,
        vq.PosInfo pos, IDisplayObject source, IDisplayObject target, string sourceAt, string targetAt,
        vq.VMsgHomingBullet message)
    {
        var mgo = MakeVisual("HBullet", scene, root, simul, template);
        return new(scene, mgo, pos, source, target, sourceAt, targetAt, message);
    }

    static Vector3 Normalized(Vector3 v) => v.LengthSquared() > 1e-12f ? Vector3.Normalize(v) : Vector3.Zero;

    static Vector3 Turn(Vector3 v, Vector3 axis, short tenthsOfDegree) => axis == Vector3.Zero
        ? v
        : Vector3.Transform(v, Quaternion.CreateFromAxisAngle(axis, float.DegreesToRadians(tenthsOfDegree / 10f)));

    public override void SetMove(vq.GPoint pt, float duration)
    {
        if (!shot)
            beginPivotPos = displayPosition;
        shot = true;
        base.SetMove(pt, duration);
    }

    public override bool UpdateFrame()
    {
        if (shot)
            return base.UpdateFrame();
        if (Clock.GameTime <= expireAt)
            SetDisplayPosition(displayPosition + startSpeed * Clock.GameDelta);
        return true;
    }
}
