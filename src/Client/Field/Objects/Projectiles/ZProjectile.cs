using System.Numerics;

namespace Larkfield;

/// <summary>The base class of projectiles. A projectile exists until the server removes it, even if it has already
/// reached its destination.</summary>
public abstract class ZProjectile(IKBattleScript scene, IZManagedGameObject mgo, vq.PosInfo pos, IDisplayObject source)
    : ZObject(scene, mgo, pos, source.displayPosition)
{
    /// <summary>The game time of the previous frame. Projectiles start to move at this time, so that they already
    /// advance in the current frame.</summary>
    protected static double FrameStart => Clock.GameTime - Clock.GameDelta;

    /// <summary>Creates the visual object. Without a template it stays hidden and never loads a model.</summary>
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

    /// <summary>Places the projectile on the line between two points, at the given fraction, and points it at the
    /// second.</summary>
    protected void PlaceBetween(Vector3 from, Vector3 to, float fraction)
    {
        var position = Vector3.Lerp(from, to, Math.Clamp(fraction, 0, 1));
        SetDisplayPosition(position);
        if (fraction < 1)
            LookAlong(to - position);
    }

    /// <summary>Calculates how far a projectile has flown on the server, as a fraction of its whole way.</summary>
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

        /// <summary>Moves the projectile. Returns which fraction of the way from `begin` to `goal` it has covered, or
        /// null if both are the same point.</summary>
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
