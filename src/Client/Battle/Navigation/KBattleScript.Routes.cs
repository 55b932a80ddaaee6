namespace Larkfield;

// Finds routes to other stages through the portals that the player can use now.
public partial class KBattleScript
{
    static MapPathFinder? s_mapPathFinder;

    // The position and visibility of NPCs, by their id, in the stage that `CheckPathNpc` checked last.
    Dictionary<int, rk.NpcCondition?> npcDic = [];
    int lastStageIdx;

    internal static int CurrentStageIdx => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX ?? 0;

    // Drops the cached route finder, because the next session may load other portal tables.
    [ResetAt(Moment.Title)]
    static void ForgetRoutes() => s_mapPathFinder = null;

    /// <summary>Returns the portals to take from a point in the current stage to another stage. Empty if that is the
    /// current stage, null if there is no way.</summary>
    public static List<WayResult>? GetMapPath(vq.GPoint point, int targetStageIndex, Func<int, int, bool>? check)
    {
        if (targetStageIndex == 0)
            return null;
        if (targetStageIndex == CurrentStageIdx)
            return [];
        s_mapPathFinder ??= new(BattleProvider.GetMapPathConfig());
        return s_mapPathFinder.FindWayToStage(CurrentStageIdx, point, targetStageIndex, check);
    }

    /// <summary>Finds the route from the hero's position to a stage.</summary>
    internal List<WayResult>? FindRoute(int stageIdx)
    {
        lastStageIdx = 0;   // Invalidate the cache: a level-up or a quest may have opened a portal.
        return getCurrentUnitObject() is { } hero ? GetMapPath(hero.serverPosInfo.Point, stageIdx, CheckPathNpc) : null;
    }

    public bool CheckPathNpc(int stage_idx, int npc_idx)
    {
        if (stage_idx != lastStageIdx)
        {
            lastStageIdx = stage_idx;
            npcDic = MainDataProvider.getNpcConditionProvider()?.getNowNpcConditionDic(stage_idx, true) ?? [];
        }
        return npcDic.GetValueOrDefault(npc_idx)?.DP_YN == "Y";
    }

    /// <summary>Returns 1 for the current stage, -1 if there is no route, and otherwise a larger number for a longer
    /// route. It isn't a real distance, so use it only for comparison.</summary>
    public static int GetDistanceToNPCInStage(int targetStageId, int npcIndex)
        => IsHere(targetStageId) ? 1 : s_instance.OrNull()?.FindRoute(targetStageId)?.Sum(hop => hop.length) ?? -1;

    public static int GetDistanceToMobInStage(int targetStageId, HashSet<int>? mobList)
        => GetDistanceToNPCInStage(targetStageId, 0);

    /// <summary>Whether the index means the current stage, as 0 does.</summary>
    internal static bool IsHere(int stageIdx) => stageIdx == 0 || stageIdx == CurrentStageIdx;
}
