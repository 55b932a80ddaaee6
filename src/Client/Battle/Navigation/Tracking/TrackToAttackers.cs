using System.Numerics;

namespace Larkfield;

/// <summary>Lets the hero fight those who attack him, the nearest first, until there are none. Calls `onCancel` if it is
/// cancelled before.</summary>
public class TrackToAttackers(KBattleScript script, int stageId, Action? onCancel)
    : TrackBase(script, stageId, explicitCancel: false)
{
    public override ITrackInstance? BeginTrack()
    {
        if (!script.Alive())
            return null;
        TurnAutoBattleOff();
        return this;
    }

    public override ITrackInstance? UpdateTarget2(ZUnitObject? current)
    {
        if (current == null || !KBattleScript.IsHere(stageId))
            return null;
        if (current.target is { isDead: false } present && script.IsChasing(present))
            return this;
        if (NearestAttacker(current) is not { } attacker)
            return null;
        ShowTarget(current, attacker);
        script.SendTrackedTargetToServer2(attacker, [attacker.mobIdx]);
        return this;
    }

    public override ITrackInstance? OnDoneFromServer(bool v) => this;
    public override ITrackInstance? EnteredNewStage() => null;
    public override void OnCancel() => onCancel?.Invoke();

    public override float GoalDistanceInStage(Vector3 position)
        => script.getTarget() is { } foe ? Vector3.Distance(position, foe.displayPosition) : float.NaN;
}
