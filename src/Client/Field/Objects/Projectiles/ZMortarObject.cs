using System.Numerics;

namespace Larkfield;

/// <summary>Flies an arc from its launcher's feet to a point, by the client's clock. Its impact shows when it is
/// removed.</summary>
public class ZMortarObject : ZProjectile
{
    const float ShortestFlight = 0.1f, ImpactSeconds = 3;

    readonly Vector3 beginPos, endPos;
    readonly double st = Clock.GameTime;
    readonly float elapseTime, GRAVITY;

    // The vertical speed at the start, and the average velocity from start to goal.
    readonly float v;
    readonly Vector3 dh;

    ZMortarObject(IKBattleScript scene, IZManagedGameObject mgo, vq.PosInfo pos, IDisplayObject source,
        Vector3 dest, float elapseTime, short Angle) : base(scene, mgo, pos, source)
    {
        this.elapseTime = elapseTime;
        beginPos = source.displayPosition;
        endPos = dest;
        var seconds = Math.Max(elapseTime, ShortestFlight);
        dh = (endPos - beginPos) / seconds;
        GRAVITY = 2 * MathF.Tan(Angle / 10f) * dh.Length() / seconds / seconds;   // this angle is in tenths of a radian
        v = dh.Y + GRAVITY * seconds / 2;   // so that it comes down at the goal's height, and not at the launcher's
    }

    /// <summary>Creates a shell. Without a template it is unseen, and its impact still shows.</summary>
    public static ZMortarObject Create(IKBattleScript scene, Transform? root, bool simul, SceneObject? template,
        vq.PosInfo pos, IDisplayObject source, SceneObject? impact, Vector3 dest, float elapseTime, short Angle)
    {
        var mgo = MakeVisual("Mortar", scene, root, simul, template);
        var shell = new ZMortarObject(scene, mgo, pos, source, dest, elapseTime, Angle);
        shell.onEnd(() =>
        {
            if (impact.Alive() && root.Alive())   // the root is gone when the shell ends with the field
                shell.LeaveImpact(MakeVisual("Mortar Ex", scene, root, simul, impact), dest, ImpactSeconds);
        });
        return shell;
    }

    Vector3 GetPos(float t)
        => Vector3.Lerp(beginPos, endPos, t / elapseTime) with { Y = beginPos.Y + v * t - GRAVITY * t * t / 2 };

    public override bool UpdateFrame()
    {
        var t = (float)(Clock.GameTime - st);
        SetDisplayPosition(t < elapseTime ? GetPos(t) : endPos);
        LookAlong(dh with { Y = v - t * GRAVITY });
        return true;
    }
}
