using System.Numerics;

namespace Larkfield;

/// <summary>Walks to a point of the stage, and ends there.</summary>
public class TrackToSpot(KBattleScript script, int stageId, Vector3 spot) : TrackBase(script, stageId, explicitCancel: false)
{
    // The hero has arrived when he is within this distance of the point, in millimetres.
    const int Near = 500;

    public override ITrackInstance? BeginTrack()
    {
        trackId = 0;
        return script.Alive() ? this : null;
    }

    public override ITrackInstance? UpdateTarget2(ZUnitObject? current)
    {
        if (current == null || !KBattleScript.IsHere(stageId))
            return null;
        if (script.isFlying || trackId != 0)
            return this;
        if (float.IsNaN(KBattleScript.FindWalkLengthToPosition(current.displayPosition, spot)))
            return null;
        MountIfFar(current);
        trackId = script.SendTrackToNPCSmooth(0, spot, WayTo(current, spot), Near);
        return this;
    }

    /// <summary>Called when the server has ended the walk. If the hero has arrived (`v`), returns null, which ends the
    /// automatic walk. Otherwise, he walks on.</summary>
    public override ITrackInstance? OnDoneFromServer(bool v)
    {
        trackId = 0;
        if (!v)
            return this;
        script.Send(new vq.CMsgStopTrackTo());   // Otherwise, he would fight there by himself, as on the way.
        return null;
    }

    public override ITrackInstance? EnteredNewStage() => null;
    public override float GoalDistanceInStage(Vector3 position) => Vector3.Distance(position, spot);
}
