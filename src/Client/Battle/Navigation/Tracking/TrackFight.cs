using System.Numerics;

namespace Larkfield;

/// <summary>A tracking within one stage. With `withFighting` the hero fights the enemies that it meets before it walks
/// on.</summary>
public abstract class TrackFight(KBattleScript script, int stageId, bool explicitCancel, bool withFighting)
    : TrackBase(script, stageId, explicitCancel)
{
    // Milliseconds after which the position of a moving goal is checked again during a walk.
    const int tickms = 300;

    public readonly bool isWithFighting = withFighting;

    /// <summary>The hero, as of the last step.</summary>
    protected ZUnitObject? player;

    double lastLook = Clock.RealTime;
    bool sendRide;

    /// <summary>Returns true while the hero has an enemy to fight. Sends him to the nearest one if he has no
    /// target.</summary>
    public bool CheckWithFight(ZUnitObject current)
    {
        var near = current.target is { } target && current.DistanceTo(target) < script.detectRadiusInAuto ? target : null;
        if (script.IsChasing(near))
            return true;
        var enemy = near != null && KBattleScript.IsEnemy(current, near) ? near : script.FindShortestTargetCB(
            current.displayPosition, script.currentDetectRadius,
            candidate => candidate is ZUnitObject unit && KBattleScript.IsEnemy(current, unit));
        if (enemy == null)
            return false;
        trackId = 0;   // the end of this chase is not the end of the walk
        ShowTarget(current, enemy);
        script.SendTrackedTargetToServer2(enemy, [enemy.mobIdx]);
        script.IsStopped = false;
        return true;
    }

    protected bool IsFighting(ZUnitObject hero) => isWithFighting && CheckWithFight(hero);

    /// <summary>Shows the target at once, without waiting for the server.</summary>
    protected void ShowTarget(ZUnitObject hero, ITargetableObject? target)
        => script.CMD_UnitTarget(new() { ObjectId = hero.getId, TargetId = target?.getId ?? 0 });

    protected bool IsTimeToLook()
    {
        if (trackId != 0 && (Clock.RealTime - lastLook) * 1000 < tickms)
            return false;
        lastLook = Clock.RealTime;
        return true;
    }

    protected void MountOnce(ZUnitObject hero) => sendRide = sendRide || MountIfFar(hero);

    /// <summary>Asks for the walk that was measured last. `approach` is in millimetres.</summary>
    protected void WalkTo(ZUnitObject hero, Vector3 goal, int approach)
        => trackId = script.SendTrackToNPCSmooth(0, goal, WayTo(hero, goal), approach);

    /// <summary>Returns this tracking when the goal is in this stage, else a route that ends with it. Neither has begun
    /// yet.</summary>
    public ITrackInstance Refresh() => script.FindRoute(stageId) is [_, ..] route ? Along(route) : this;

    protected abstract TrackToStage Along(List<WayResult> route);
}
