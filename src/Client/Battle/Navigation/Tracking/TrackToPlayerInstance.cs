using System.Numerics;

namespace Larkfield;

/// <summary>Walks to another player's hero in channel `chNum`. `onDone` is called once: with true if the hero got
/// there, otherwise with false.</summary>
public class TrackToPlayerInstance(
    KBattleScript script, int stageId, long targetSeq, int chNum, bool explicitCancel, bool withFighting, Action<bool>? onDone)
    : TrackFight(script, stageId, explicitCancel, withFighting)
{
    // When the player whom the hero follows has moved this far, in metres, the hero's path is calculated again.
    const float Moved = 5;

    // Seconds until the hero asks again where the player is, who may still be loading the field.
    const double Patience = 1;

    Action<bool>? onDone = onDone;
    ZUnitObject? target;
    int approach;
    Vector3 lastTargetPosition;
    double looksUntil;

    public override ITrackInstance? BeginTrack()
    {
        if (!script.Alive())
            return Finish(ref onDone, false);
        TurnAutoBattleOff();
        target = script.getApproachMinDis2(targetSeq, out approach);
        looksUntil = Clock.RealTime + Patience;
        trackId = 0;
        return this;
    }

    public override ITrackInstance? UpdateTarget2(ZUnitObject? current)
    {
        if (current == null)
            return Finish(ref onDone, false);
        if (script.isFlying || IsFighting(current))
            return this;
        // A portal leads the hero into another channel if his own is full there. He can't find the player in it.
        if (MainDataManager.getUserInfoDataManager()?.getCurrentChannel() != chNum)
            return RestartFollow();
        if (!IsTimeToLook())
            return this;
        target = script.getApproachMinDis2(targetSeq, out approach);
        if (target == null)
            return Clock.RealTime < looksUntil ? this : RestartFollow();
        if (float.IsNaN(KBattleScript.FindWalkLengthToObject(current.displayPosition, target)))
            return this;
        MountOnce(current);
        var goal = target.displayPosition;
        if (trackId == 0 || Vector3.Distance(lastTargetPosition, goal) > Moved
            || goal != lastTargetPosition && !KBattleScript.IsStraight(lastTargetPosition, goal))
        {
            WalkTo(current, goal, approach);
            lastTargetPosition = goal;
        }
        return this;
    }

    // Called when the player whom the hero follows has left the field. Asks the server where that player is now.
    ITrackInstance? RestartFollow()
    {
        MainDataManager.getPartyDataManager()?.followUser(targetSeq, false, null);
        OnCancel();
        return null;
    }

    public override ITrackInstance? OnDoneFromServer(bool v)
    {
        trackId = 0;
        return v ? Finish(ref onDone, true) : this;
    }

    public override ITrackInstance? EnteredNewStage() => Refresh().BeginTrack();

    protected override TrackToStage Along(List<WayResult> route)
        => new TrackToStageForPlayer(script, stageId, isExplicitCancel, 0, route, this,
            isReached => Finish(ref onDone, isReached), targetSeq);

    public override void OnCancel()
    {
        trackId = 0;
        Finish(ref onDone, false);
    }

    public override float GoalDistanceInStage(Vector3 position)
        => target == null ? float.NaN : Vector3.Distance(position, target.displayPosition);
}
