using System.Numerics;

namespace Larkfield;

/// <summary>A projectile that flies straight to a fixed point and passes through obstacles.</summary>
public abstract class ZPiercingProjectile : ZProjectile
{
    protected readonly Vector3 beginPivotPos, endPivotPos;
    readonly Transform? broot;
    readonly bool simul;
    readonly uint shooterId;

    /// <summary>Launches the projectile. With `stayY` it stays at the height of the launcher's pivot.</summary>
    protected ZPiercingProjectile(string name, IKBattleScript scene, Transform? root, bool simul, SceneObject template,
        vq.PosInfo pos, IDisplayObject source, string sourceAt, Vector3 dest, bool stayY, uint shooterId)
        : base(scene, MakeVisual(name, scene, root, simul, template), pos, source)
    {
        broot = root;
        this.simul = simul;
        this.shooterId = shooterId;
        beginPivotPos = source.FindPivot2(sourceAt).position;
        endPivotPos = stayY ? dest with { Y = beginPivotPos.Y } : dest;
        PlaceBetween(beginPivotPos, endPivotPos, 0);
    }

    /// <summary>Shows an impact effect at the projectile's position. Despite its name, it doesn't remove the
    /// projectile.</summary>
    public void Destroy(SceneObject template, float seconds)
    {
        if (!manager.Alive())
            return;
        var pool = new PooledBattlePrefabMgr(template, KBattleScript.IsSelectedUnitId(shooterId));
        LeaveImpact(new ZManagedGameObject("---", broot, pool, manager, true, simul), displayPosition, seconds);
    }
}

/// <summary>A piercing projectile whose progress comes from the server.</summary>
public class ZPierceBulletObject : ZPiercingProjectile
{
    readonly Vector3 beginPos, endPos;
    ServerProgress progress;

    ZPierceBulletObject(IKBattleScript scene, Transform? root, bool simul, SceneObject template, vq.PosInfo pos,
        IDisplayObject source, string sourceAt, Vector3 dest, bool stayY, uint shooterId)
        : base("PierceBullet", scene, root, simul, template, pos, source, sourceAt, dest, stayY, shooterId)
    {
        beginPos = source.displayPosition;
        endPos = dest;
        progress = new(beginPos);
    }

    public static ZPierceBulletObject Create(IKBattleScript scene, Transform? root, bool simul, SceneObject template,
        vq.PosInfo pos, IDisplayObject source, string sourceAt, Vector3 dest, bool stayY, uint shooterId)
        => new(scene, root, simul, template, pos, source, sourceAt, dest, stayY, shooterId);

    public override void SetMove(vq.GPoint pt, float duration) => progress.SetMove(pt, duration);

    public override bool UpdateFrame()
    {
        if (progress.Step(beginPos, endPos) is { } fraction)
            PlaceBetween(beginPivotPos, endPivotPos, fraction);
        return true;
    }
}

/// <summary>A piercing projectile whose flight the client calculates.</summary>
public class ZPierceBulletObject2 : ZPiercingProjectile
{
    readonly double startTime = FrameStart;
    readonly float duration;

    ZPierceBulletObject2(IKBattleScript scene, Transform? root, bool simul, SceneObject template, vq.PosInfo pos,
        IDisplayObject source, string sourceAt, Vector3 dest, bool stayY, int milliseconds, uint shooterId)
        : base("PB2", scene, root, simul, template, pos, source, sourceAt, dest, stayY, shooterId)
    {
        duration = milliseconds / 1000f;
        UpdateFrame();
    }

    public static ZPierceBulletObject2 Create(IKBattleScript scene, Transform? root, bool simul, SceneObject template,
        vq.PosInfo pos, IDisplayObject source, string sourceAt, Vector3 dest, bool stayY, int milliseconds,
        uint shooterId)
        => new(scene, root, simul, template, pos, source, sourceAt, dest, stayY, milliseconds, shooterId);

    public sealed override bool UpdateFrame()
    {
        var elapsed = (float)(Clock.GameTime - startTime);
        PlaceBetween(beginPivotPos, endPivotPos, elapsed >= duration ? 1 : elapsed / duration);
        return true;
    }
}
