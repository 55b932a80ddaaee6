using System.Numerics;

namespace Larkfield;

/// <summary>Walks to one NPC in the current stage. `onDone` is called once: with true if the hero got there, otherwise
/// with false.</summary>
public class TrackToNPCInstance(
    KBattleScript script, int stageId, int npcIndex, bool explicitCancel, bool withFighting, Action<bool>? onDone)
    : TrackFight(script, stageId, explicitCancel, withFighting)
{
    const int SpreadAttempts = 7, MostBlindWalks = 3;

    Action<bool>? onDone = onDone;
    NPCUnitObject? target;

    // How close the hero must get to the NPC, in millimetres.
    int approach;

    // Set when the server cancels the walk: the hero first fights back against attackers, then walks on.
    bool isRevengeMode;

    // How many times in a row the client has asked the server for a path, because it found none itself.
    int blindWalks;

    public override ITrackInstance? BeginTrack()
    {
        target = script.OrNull()?.getApproachMinDis(npcIndex, out approach);
        trackId = 0;
        return target != null && KBattleScript.IsHere(stageId) ? this : Finish(ref onDone, false);
    }

    public override ITrackInstance? UpdateTarget2(ZUnitObject? current)
    {
        if (current == null)
            return Finish(ref onDone, false);
        if (isLoading(stageId))
            return this;
        if (script.IsStopped || KBattleScript.s_IsPlayerCommand)
        {
            ShowTarget(current, null);
            script.IsStopped = false;
        }
        if (IsFighting(current) || isRevengeMode && FightsBack(current))
            return this;
        player = current;
        isRevengeMode = false;
        if (trackId == 0 && target != null)
            RequestWalk(current, target);
        return this;
    }

    bool FightsBack(ZUnitObject hero)
        => hero.target?.target == hero || !KBattleScript.s_IsPlayerCommand && KBattleScript.CheckRevenge(player);

    void RequestWalk(ZUnitObject hero, NPCUnitObject npc)
    {
        var goal = npc.displayPosition;
        if (float.IsNaN(KBattleScript.FindWalkLengthToObject(hero.displayPosition, npc)))
        {
            blindWalks++;
            // the client has found no path, so let the server search for one
            trackId = script.SendTrackToNPC(npcIndex, goal, approach);
        }
        else
        {
            blindWalks = 0;
            MountIfFar(hero);
            var way = WayTo(hero, goal);
            if (way.Count > 0 && GoalDistanceInStage(hero.displayPosition) > Tuning.SPREAD_TO_NPC_FAT_THAN)
                SpreadArrival(way, hero.displayPosition, approach);
            trackId = script.SendTrackToNPCSmooth(npcIndex, goal, way, approach);
        }
        KBattleScript.s_IsPlayerCommand = script.IsStopped = false;
    }

    /// <summary>Adds a random way point near the end of the path, so that heroes don't all stop on the same spot.
    /// `approach` is the distance from the end at which they stop, in millimetres.</summary>
    internal static void SpreadArrival(List<Vector3> way, Vector3 start, int approach)
    {
        var (last, previous) = (way[^1], way.Count > 1 ? way[^2] : start);
        if (Vector3.Distance(last, previous) <= approach / 1000)
            return;
        var back = KBattleScript.DirectionOf(previous - last) * (approach / 1000f);
        for (var attempt = 1; ; attempt++)
        {
            var angle = float.DegreesToRadians((Random.Shared.NextSingle() * 2 - 1) * Tuning.SPREAD_TO_NPC_ANGLE);
            var point = KBattleScript.StickToGround(last + Vector3.Transform(back, Matrix4x4.CreateRotationY(angle)));
            if (attempt == SpreadAttempts || KBattleScript.IsStraight(previous, point) && KBattleScript.IsStraight(point, last))
            {
                way.Insert(way.Count - 1, point);
                return;
            }
        }
    }

    public override ITrackInstance? OnDoneFromServer(bool v)
    {
        trackId = 0;
        if (!v && blindWalks >= MostBlindWalks)
            return Finish(ref onDone, false);
        if (!v)
        {
            isRevengeMode = true;
            return this;
        }
        Finish(ref onDone, true);
        if (player != null)
            ShowTarget(player, null);
        script.IsStopped = false;
        return null;
    }

    public override ITrackInstance? EnteredNewStage() => isExplicitCancel ? Refresh().BeginTrack() : Finish(ref onDone, false);

    /// <summary>Creates the route to the NPC's stage.</summary>
    protected override TrackToStage Along(List<WayResult> route)
        => new(script, stageId, isExplicitCancel, 0, route, this, isReached => Finish(ref onDone, isReached));

    public override void OnCancel()
    {
        trackId = 0;
        Finish(ref onDone, false);
    }

    public override float GoalDistanceInStage(Vector3 position)
        => target == null ? float.NaN : Vector3.Distance(position, target.displayPosition);
}
