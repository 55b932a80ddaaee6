using System.Numerics;

namespace Larkfield;

/// <summary>A projectile that flies in an arc from its launcher's feet to a fixed point. The client calculates the
/// flight. The impact appears when the server removes the projectile.</summary>
public class ZMortarObject : ZProjectile
{
    const float ShortestFlight = 0.1f, ImpactSeconds = 3;

    readonly Vector3 beginPos, endPos;
    readonly double st = Clock.GameTime;
    readonly float elapseTime, GRAVITY;

    // The shell's vertical speed at the start, in metres a second.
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
        // `Angle` is in tenths of a radian here, not in tenths of a degree as elsewhere.
        GRAVITY = 2 * MathF.Tan(Angle / 10f) * dh.Length() / seconds / seconds;
        // The vertical speed at the start with which the shell lands at the height of its destination.
        v = dh.Y + GRAVITY * seconds / 2;
    }

    /// <summary>Creates a mortar shell. Without `template`, the shell is invisible, but its impact is still
    /// shown.</summary>
    public static ZMortarObject Create(IKBattleScript scene, Transform? root, bool simul, SceneObject? template,
        vq.PosInfo pos, IDisplayObject source, SceneObject? impact, Vector3 dest, float elapseTime, short Angle)
    {
        var mgo = MakeVisual("Mortar", scene, root, simul, template);
        var shell = new ZMortarObject(scene, mgo, pos, source, dest, elapseTime, Angle);
        shell.onEnd(() =>
        {
            // Closing the stage also ends a flying shell. Then `root` is destroyed, and no impact is needed.
            if (impact.Alive() && root.Alive())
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
