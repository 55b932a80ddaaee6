using System.Numerics;

namespace Larkfield;

/// <summary>A projectile that flies from its launcher to a moving target.</summary>
public class ZBulletObject : ZProjectile
{
    protected readonly IPivotPos endPivotTr;
    protected Vector3 beginPos, beginPivotPos;
    readonly IZManagedGameObject endTr;
    ServerProgress progress;

    protected ZBulletObject(IKBattleScript scene, IZManagedGameObject mgo, vq.PosInfo pos,
        IDisplayObject source, IDisplayObject target, string sourceAt, string targetAt) : base(scene, mgo, pos, source)
    {
        beginPos = source.displayPosition;
        beginPivotPos = source.FindPivot2(sourceAt).position;
        endPivotTr = target.FindPivot2(targetAt);
        endTr = target.mgo2;
        progress = new(beginPos);
        // sets the start position, because the projectile is drawn once before its first update
        PlaceBetween(beginPivotPos, endPivotTr.position, 0);
    }

    public static ZBulletObject Create(IKBattleScript scene, Transform? root, bool simul, SceneObject template,
        vq.PosInfo pos, IDisplayObject source, IDisplayObject target, string sourceAt, string targetAt)
        => new(scene, MakeVisual("Bullet", scene, root, simul, template), pos, source, target, sourceAt, targetAt);

    public override void SetMove(vq.GPoint pt, float duration) => progress.SetMove(pt, duration);

    public override bool UpdateFrame()
    {
        if (progress.Step(beginPos, endTr.currentPosition) is { } fraction)
            PlaceBetween(beginPivotPos, endPivotTr.position, fraction);
        return true;
    }
}
