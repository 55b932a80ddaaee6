using System.Numerics;

namespace Larkfield;

// Starts automatic walks of the hero to a goal in any stage; stage 0 is the current one. A new walk cancels the
// previous one. The callback is called once: with true at the goal, or with false if the walk fails or is cancelled.
public partial class KBattleScript
{
    public static void MoveToMobInStage(
        int targetStageId, bool explicitCancel, bool isWithFighting, HashSet<int>? mobList, Vector3 nullPos)
    {
        if (PrepareRequest(null) is not { } scene)
            return;
        if (IsHere(targetStageId))
            scene.MoveToMob(mobList, nullPos, explicitCancel, isWithFighting, scene, CurrentStageIdx);
        else if (scene.FindRoute(targetStageId) is { } route)
            scene.Begin(new TrackToStage(scene, targetStageId, explicitCancel, 0, route,
                new TrackToMob(scene, targetStageId, mobList, nullPos, explicitCancel, isWithFighting), null));
    }

    public void MoveToMob(
        HashSet<int>? mobList, Vector3 nullPos, bool explicitCancel, bool isWithFighting, KBattleScript script, int targetStageId)
    {
        CancelPresentTracking();
        Begin(new TrackToMob(script, targetStageId, mobList, nullPos, explicitCancel, isWithFighting));
    }

    /// <summary>Moves the hero to an NPC in any stage. If `npcIndex` is 0, only moves him to that stage.</summary>
    public static void MoveToNPCInStage(
        int targetStageId, int npcIndex, bool explicitCancel, bool isWithFighting, Action<bool>? onReached)
    {
        if (PrepareRequest(onReached) is not { } scene)
            return;
        if (IsHere(targetStageId))
        {
            MoveToNPC8(npcIndex, explicitCancel, isWithFighting, onReached, CurrentStageIdx);
            return;
        }
        if (scene.FindRoute(targetStageId) is not { } route)
        {
            onReached?.Invoke(false);
            return;
        }
        var next = npcIndex == 0 ? null
            : new TrackToNPCInstance(scene, targetStageId, npcIndex, explicitCancel, isWithFighting, onReached);
        var finalLength = FindNpcSpot(targetStageId, npcIndex) is { } spot ? Vector3.Distance(route[^1].dropPos, spot) : 0;
        scene.Begin(new TrackToStage(scene, targetStageId, explicitCancel, finalLength, route, next, onReached));
    }

    public static void MoveToNPC8(int npcIndex, bool explicitCancel, bool isWithFighting, Action<bool>? onDone, int targetStageId)
    {
        if (PrepareRequest(onDone) is { } scene)
            scene.Begin(new TrackToNPCInstance(scene, targetStageId, npcIndex, explicitCancel, isWithFighting, onDone));
    }

    public static void MoveToPlayerInStage(
        int targetStageId, long targetSeq, int chNum, bool explicitCancel, bool isWithFighting, Action<bool>? onReached)
    {
        if (PrepareRequest(onReached) is not { } scene)
            return;
        var stage = IsHere(targetStageId) ? CurrentStageIdx : targetStageId;
        var toPlayer = new TrackToPlayerInstance(scene, stage, targetSeq, chNum, explicitCancel, isWithFighting, onReached);
        if (IsHere(stage))
            scene.Begin(toPlayer);
        else if (scene.FindRoute(stage) is { } route)
            scene.Begin(new TrackToStageForPlayer(
                scene, stage, explicitCancel, 0, route, targetSeq != 0 ? toPlayer : null, onReached, targetSeq));
        else
            onReached?.Invoke(false);
    }

    internal void MoveToSpot(Vector3 spot)
    {
        CancelPresentTracking();
        Begin(new TrackToSpot(this, CurrentStageIdx, spot));
    }

    internal void FightBack(Action? onCancel)
    {
        CancelPresentTracking();
        Begin(new TrackToAttackers(this, CurrentStageIdx, onCancel));
    }

    /// <summary>Finds the ground at or next to (x, z), whose height is unknown. Returns null if the hero can't walk
    /// there.</summary>
    internal Vector3? FindSpotOnFoot(float x, float z)
    {
        // Searches for ground every `step` metres, up to `most` metres above and below the hero.
        const float step = 8, most = 48;
        if (getCurrentUnitObject() is not { } hero)
            return null;
        for (var rise = 0f; rise <= most; rise += step)
            foreach (var y in (ReadOnlySpan<float>)[hero.displayPosition.Y + rise, hero.displayPosition.Y - rise])
            {
                var ground = StickToGroundReturnTooFar(new(x, y, z), out var isFar);
                if (!isFar && !float.IsNaN(FindWalkLengthToPosition(hero.displayPosition, ground)))
                    return ground;
            }
        return null;
    }

    // Cancels the hero's automatic walk, so that a new one can start. If there is no scene or no hero, calls `callback`
    // with false and returns null.
    static KBattleScript? PrepareRequest(Action<bool>? callback)
    {
        var scene = s_instance.OrNull();
        scene.OrNull()?.CancelPresentTracking();
        if (scene.Alive() && scene.getCurrentUnitObject() != null)
            return scene;
        callback?.Invoke(false);
        return null;
    }

    internal void CancelPresentTracking()
    {
        camCon?.startCameraParam = null;
        var tracking = currentTracking;
        currentTracking = null;
        tracking?.OnCancel();
    }

    void Begin(ITrackInstance tracking) => Replace(currentTracking, tracking.BeginTrack());

    static Vector3? FindNpcSpot(int stageIdx, int npcIdx)
        => npcIdx != 0
            && MainDataProvider.getNpcConditionProvider()?.getNowNpcCondition(stageIdx, npcIdx, false) is { DP_YN: "Y" } shown
            ? FindSpotInStage(stageIdx, shown.SPOT_NAME) : null;

    internal static Vector3? FindSpotInStage(int stageIdx, string? spotName)
        => !string.IsNullOrEmpty(spotName) && MainDataProvider.getStageProvider()?.getInfo(stageIdx)?.FIELD_NAME is { } field
            ? BattleProvider.Current?.GetSpot(field, spotName)?.ToWorldPosition() : null;
}
