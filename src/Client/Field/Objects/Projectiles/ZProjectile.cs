using System.Numerics;

namespace Larkfield;

/// <summary>The base of all projectiles. One exists until the server removes it, also after it has reached its
/// goal.</summary>
public abstract class ZProjectile(IKBattleScript scene, IZManagedGameObject mgo, vq.PosInfo pos, IDisplayObject source)
    : ZObject(scene, mgo, pos, source.displayPosition)
{
    /// <summary>The start of this frame's time step: a flight that begins now has moved when it is first
    /// drawn.</summary>
    protected static double FrameStart => Clock.GameTime - Clock.GameDelta;

    /// <summary>Makes the visual object. Without a template it stays hidden, and never asks for a model.</summary>
    protected static ZManagedGameObject MakeVisual(
        string name, IKBattleScript scene, Transform? root, bool simul, SceneObject? template)
        => new(name, root, new NormalBattlePrefabMgr(template!, false), scene,
            realized: template.Alive(), simul && template.Alive());

    /// <summary>Shows an impact effect for some seconds.</summary>
    protected void LeaveImpact(IZManagedGameObject impact, Vector3 position, float seconds)
    {
        impact.SetPosition3(position);
        manager.ExpireContext(impact, seconds);
    }

    /// <summary>Places the projectile at a fraction of the way between two points, looking at the second.</summary>
    protected void PlaceBetween(Vector3 from, Vector3 to, float fraction)
    {
        var position = Vector3.Lerp(from, to, Math.Clamp(fraction, 0, 1));
        SetDisplayPosition(position);
        if (fraction < 1)
            LookAlong(to - position);
    }

    /// <summary>The server moves a projectile's point along the ground. The client shows only how far it has come,
    /// on the line between the pivots.</summary>
    protected struct ServerProgress(Vector3 start)
    {
        Vector3 current = start, tickBegin = start, tickEnd = start;
        double startTime;
        float duration;

        public void SetMove(vq.GPoint pt, float seconds)
        {
            startTime = FrameStart;
            tickBegin = current;
            tickEnd = pt.ToWorldPosition();
            duration = seconds;
        }

        /// <summary>Advances to now. Returns the fraction of the way that is covered, or null for a way without
        /// length.</summary>
        public float? Step(Vector3 begin, Vector3 goal)
        {
            var elapsed = (float)(Clock.GameTime - startTime);
            current = elapsed >= duration ? tickEnd : Vector3.Lerp(tickBegin, tickEnd, elapsed / duration);
            var covered = Vector3.Distance(begin, current);
            var whole = covered + Vector3.Distance(goal, current);
            return whole == 0 ? null : covered / whole;
        }
    }
}
