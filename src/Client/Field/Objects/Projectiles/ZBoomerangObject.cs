using System.Numerics;

namespace Larkfield;

/// <summary>A projectile that the server moves. It jumps to each position that the server sends, without
/// interpolation.</summary>
public class ZBoomerangObject : ZProjectile
{
    readonly Vector3 delta;

    ZBoomerangObject(
        IKBattleScript scene, IZManagedGameObject mgo, vq.PosInfo pos, IDisplayObject source, string sourceAt)
        : base(scene, mgo, pos, source)
    {
        var beginPivotPos = source.FindPivot2(sourceAt).position;
        delta = beginPivotPos - source.displayPosition;
        SetDisplayPosition(beginPivotPos);
    }

    public static ZBoomerangObject Create(IKBattleScript scene, Transform? root, bool simul, SceneObject template,
        vq.PosInfo pos, IDisplayObject source, string sourceAt)
        => new(scene, MakeVisual("Boomeranlg", scene, root, simul, template), pos, source, sourceAt);

    public override bool UpdateFrame() => true;
    public override void SetMove(vq.GPoint pt, float duration) => SetDisplayPosition(pt.ToWorldPosition() + delta);

    public override void SetRotation(Quaternion q, float duration)
    {
        Log.Info(q.ToString());
        SetDisplayRotation(q);
    }
}
