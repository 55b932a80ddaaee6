using System.Numerics;

namespace Larkfield;

/// <summary>Leads the hero through portals to another stage, where `next` continues the walk. If `next` is null,
/// `onReached` gets true on arrival. It gets false if he doesn't arrive.</summary>
public class TrackToStage(
    KBattleScript script, int stageId, bool explicitCancel, float finalLength, List<WayResult> result,
    ITrackInstance? next, Action<bool>? onReached) : TrackBase(script, stageId, explicitCancel)
{
    protected readonly ITrackInstance? nextTrack = next;
    protected Action<bool>? onReached = onReached;

    // The portal to the next stage on the way, which is an NPC, and the stage in which it stands.
    int targetNpcIndex;
    protected int currentStageId;
    NPCUnitObject? targetNPC;
    int minDis;

    // Distance left to walk in the stages after the current one, in metres.
    float remainToStage;

    public override ITrackInstance? BeginTrack()
    {
        if (!script.Alive())
            return Fail();
        TurnAutoBattleOff();
        if (script.getCurrentUnitObject() is { } hero)
            ShowTarget(hero, null);   // Otherwise, the strip with the goal would name the last monster.
        (targetNpcIndex, currentStageId) = (result[0].npcIndex, result[0].stageIndex);
        targetNPC = script.getApproachMinDis(targetNpcIndex, out minDis);
        if (minDis < 0)
            return Fail();
        remainToStage = result.Zip(result.Skip(1), (before, hop) => Vector3.Distance(before.dropPos, hop.pos.toVector3)).Sum();
        trackId = 0;
        return this;
    }

    public override ITrackInstance? UpdateTarget2(ZUnitObject? current)
    {
        if (current == null)
            return Fail();
        if (current.target is { } left && current.DistanceTo(left) > script.currentDetectRadius)
            ShowTarget(current, null);
        if (isLoading(currentStageId) || trackId != 0)
            return this;
        if (targetNPC == null)
            return Fail();
        var portal = targetNPC.displayPosition;
        if (float.IsNaN(KBattleScript.FindWalkLengthToObject(current.displayPosition, targetNPC)))
        {
            Log.Warning($"No path to the portal {targetNpcIndex} at {portal}");
            return Fail();
        }
        trackId = script.SendTrackToNPCSmooth(targetNpcIndex, portal, WayTo(current, portal), minDis);
        MountIfFar(current);
        return this;
    }

    /// <summary>Opens the portal's popup when the hero has reached it. Keeps `trackId` set, so that he doesn't start
    /// another walk meanwhile.</summary>
    public override ITrackInstance? OnDoneFromServer(bool v)
    {
        if (!v)
            trackId = 0;
        else if (targetNpcIndex == 0)
            return Fail();
        else if (MainDataProvider.getNpcProvider()?.getInfo(targetNpcIndex) is { } portal)
            PopupManager.showNpcPopup(portal, true, 0);
        return this;
    }

    public override ITrackInstance? EnteredNewStage()
    {
        if (script.currentTracking != this)
            return script.currentTracking;
        if (result.Count == 0)
            return Fail();
        if (result[0].dropStageIndex != KBattleScript.CurrentStageIdx)
            return Refresh() is { } anew ? HandOver(anew) : Fail();
        result.RemoveAt(0);
        if (result.Count > 0)
            return BeginTrack();
        return nextTrack != null ? HandOver(nextTrack) : Finish(ref onReached, true);
    }

    /// <summary>Returns a new route from the hero's current position, or null if there is none. The caller must start
    /// it with `BeginTrack`.</summary>
    public TrackToStage? Refresh() => script.FindRoute(stageId) is [_, ..] route ? Along(route) : null;

    protected virtual TrackToStage Along(List<WayResult> route)
        => new(script, stageId, isExplicitCancel, 0, route, nextTrack, onReached);

    /// <summary>Lets `successor` continue this walk. From then on, only `successor` reports the result.</summary>
    protected ITrackInstance? HandOver(ITrackInstance successor)
    {
        onReached = null;
        return successor.BeginTrack();
    }

    protected ITrackInstance? Fail() => Finish(ref onReached, false);

    public override void OnCancel() => Fail();

    public override float GoalDistanceInStage(Vector3 position)
        => result.Count > 0 ? Vector3.Distance(position, result[0].pos.toVector3) : float.NaN;

    public override float GoalDistance(Vector3 position) => GoalDistanceInStage(position) + remainToStage + finalLength;
}

/// <summary>Walks towards the stage of another player. Once that player is in sight, `next` takes over.</summary>
public class TrackToStageForPlayer(
    KBattleScript script, int stageId, bool explicitCancel, float finalLength, List<WayResult> result,
    ITrackInstance? next, Action<bool>? onReached, long targetSeq)
    : TrackToStage(script, stageId, explicitCancel, finalLength, result, next, onReached)
{
    public override ITrackInstance? UpdateTarget2(ZUnitObject? current)
    {
        // `nextTrack` is null if there is no player to look for. `targetSeq` is then 0, which would match any monster.
        if (current == null || isLoading(currentStageId) || nextTrack == null
            || script.getApproachMinDis2(targetSeq, out _) == null)
            return base.UpdateTarget2(current);
        return HandOver(nextTrack);
    }

    protected override TrackToStage Along(List<WayResult> route)
        => new TrackToStageForPlayer(script, stageId, isExplicitCancel, 0, route, nextTrack, onReached, targetSeq);
}
