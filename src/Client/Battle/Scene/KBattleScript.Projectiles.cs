using System.Numerics;
using vq;

namespace Larkfield;

// Handlers that launch projectiles. The server then moves and removes them like any other object.
// A message whose source, target, pivot name or template is missing is dropped.
public partial class KBattleScript
{
    // The parameters that all launches of projectiles have in common.
    readonly record struct Launch(Transform? Root, bool Simul, SceneObject Template, IDisplayObject Source, string At)
    {
        public PosInfo Pos => Source.ServerPosResolveDelta(0, 0);
    }

    Launch? FindLaunch(uint id, ushort prefab, uint sourceId, ushort sourceAt)
        => FindObject(sourceId) is { } source && BattleProvider.GetPivotString(sourceAt) is { } at
            && GetTemplate(prefab) is { } template
            ? new(RootOf(id), isSimulObject(id), template, source, at)
            : null;

    void CMD_Bullet(VMsgBullet m)
    {
        if (FindLaunch(m.ObjId, m.Prefab, m.SourceObjId, m.SourceAt) is not { } shot
            || FindObject(m.TargetObjId) is not { } target || BattleProvider.GetPivotString(m.TargetAt) is not { } at)
            return;
        AddObject(m.ObjId, ZBulletObject.Create(
            this, shot.Root, shot.Simul, shot.Template, shot.Pos, shot.Source, target, shot.At, at));
    }

    void CMD_HomingBullet(VMsgHomingBullet m)
    {
        if (FindLaunch(m.ObjId, m.Prefab, m.SourceObjId, m.SourceAt) is not { } shot
            || FindObject(m.TargetObjId) is not { } target || BattleProvider.GetPivotString(m.TargetAt) is not { } at)
            return;
        AddObject(m.ObjId, ZHomingBulletObject.Create(
            this, shot.Root, shot.Simul, shot.Template, shot.Pos, shot.Source, target, shot.At, at, m));
    }

    void CMD_Boomerang(VMsgBoomerang m)
    {
        Log.Info("BOOOOO");
        if (FindLaunch(m.ObjId, m.Prefab, m.SourceObjId, m.SourceAt) is not { } shot)
            return;
        AddObject(m.ObjId, ZBoomerangObject.Create(
            this, shot.Root, shot.Simul, shot.Template, shot.Pos, shot.Source, shot.At));
    }

    void CMD_Mortar(VMsgMortar m)
    {
        if (FindObject(m.SourceObjId) is not { } source)
            return;
        AddObject(m.ObjId, ZMortarObject.Create(this, RootOf(m.ObjId), isSimulObject(m.ObjId), GetTemplate(m.Prefab),
            source.ServerPosResolveDelta(0, 0), source, GetTemplate(m.DestroyPrefab), m.Dest.ToWorldPosition(),
            m.ElapsedTime.toTime, m.Angle));
    }

    void CMD_PierceBullet(VMsgPierceBullet m)
    {
        if (FindLaunch(m.ObjId, m.Prefab, m.SourceObjId, m.SourceAt) is not { } shot)
            return;
        var (dest, stayY) = FindPierceEnd(m.TargetId, m.TargetAt, m.TargetPos);
        AddObject(m.ObjId, ZPierceBulletObject.Create(
            this, shot.Root, shot.Simul, shot.Template, shot.Pos, shot.Source, shot.At, dest, stayY, m.SourceObjId));
    }

    void CMD_PierceBullet2(VMsgPierceBullet2 m)
    {
        if (FindLaunch(m.ObjId, m.Prefab, m.SourceObjId, m.SourceAt) is not { } shot)
            return;
        var (dest, stayY) = FindPierceEnd(m.TargetId, m.TargetAt, m.TargetPos);
        AddObject(m.ObjId, ZPierceBulletObject2.Create(this, shot.Root, shot.Simul, shot.Template, shot.Pos,
            shot.Source, shot.At, dest, stayY, m.Duration, m.SourceObjId));
    }

    // Returns where a piercing shot ends: at the target or, without one, at `point`. With `StayY`, the shot stays at
    // the height at which it starts.
    (Vector3 Dest, bool StayY) FindPierceEnd(uint targetId, ushort targetAt, GPoint point)
        => FindObject(targetId) is { } target
            ? (target.FindPivot2(BattleProvider.GetPivotString(targetAt) ?? "").position, false)
            : (point.ToWorldPosition(), true);

    void CMD_PierceBulletDestroy(VMsgPierceBulletDestroy m)
    {
        if (GetTemplate(m.Prefab) is not { } impact)
            Log.Info("Pierce Destroy ~~~");
        else if (FindObject(m.ObjId) is ZPiercingProjectile shot)
            shot.Destroy(impact, m.Duration.toTime);
        else
            Log.Error("Pierce Destroy Error");
    }
}
