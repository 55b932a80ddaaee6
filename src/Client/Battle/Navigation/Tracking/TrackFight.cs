using System.Numerics;

namespace Larkfield;

/// <summary>Base class for automatic walks within one stage. With `withFighting`, the hero fights enemies on the way
/// before he walks on.</summary>
public abstract class TrackFight(KBattleScript script, int stageId, bool explicitCancel, bool withFighting)
    : TrackBase(script, stageId, explicitCancel)
{
    // Milliseconds between two checks of a moving goal's position while the hero walks.
    const int tickms = 300;

    public readonly bool isWithFighting = withFighting;

    /// <summary>The player's hero, as passed to the last update.</summary>
    protected ZUnitObject? player;

    double lastLook = Clock.RealTime;
    bool sendRide;

    /// <summary>Returns whether the hero has an enemy to fight. If he has no target, sends him to the nearest
    /// enemy.</summary>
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
        // The fight interrupts the walk. Forget the walk's id, so that the hero starts a new walk after the fight.
        trackId = 0;
        ShowTarget(current, enemy);
        script.SendTrackedTargetToServer2(enemy, [enemy.mobIdx]);
        script.IsStopped = false;
        return true;
    }

    protected bool IsFighting(ZUnitObject hero) => isWithFighting && CheckWithFight(hero);

    protected bool IsTimeToLook()
    {
        if (trackId != 0 && (Clock.RealTime - lastLook) * 1000 < tickms)
            return false;
        lastLook = Clock.RealTime;
        return true;
    }

    protected void MountOnce(ZUnitObject hero) => sendRide = sendRide || MountIfFar(hero);

    /// <summary>Requests a walk along the path that was searched last. `approach` is the stopping distance in
    /// millimetres.</summary>
    protected void WalkTo(ZUnitObject hero, Vector3 goal, int approach)
        => trackId = script.SendTrackToNPCSmooth(0, goal, WayTo(hero, goal), approach);

    /// <summary>Returns the tracking to continue with: a route if the goal is in another stage, otherwise this
    /// one.</summary>
    public ITrackInstance Refresh() => script.FindRoute(stageId) is [_, ..] route ? Along(route) : this;

    protected abstract TrackToStage Along(List<WayResult> route);
}
