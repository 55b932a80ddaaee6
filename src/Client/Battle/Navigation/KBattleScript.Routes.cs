namespace Larkfield;

// Routes to other stages, through the portals that are open to the player now.
public partial class KBattleScript
{
    static MapPathFinder? s_mapPathFinder;

    // The NPCs of the stage that `CheckPathNpc` was last asked about.
    Dictionary<int, rk.NpcCondition?> npcDic = [];
    int lastStageIdx;

    internal static int CurrentStageIdx => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE?.STAGE_IDX ?? 0;

    // Drops the route finder with its table of portals: the next session may have other tables.
    [ResetAt(Moment.Title)]
    static void ForgetRoutes() => s_mapPathFinder = null;

    /// <summary>Finds the hops from a point of the current stage to another one: an empty list for the current stage,
    /// null for stage 0 and for a stage without a route.</summary>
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
        lastStageIdx = 0;   // a level or a quest may have opened a portal since the last search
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

    /// <summary>The distance to an NPC's stage: 1 for the current one, -1 without a route. Other results are only good
    /// for comparisons, because they add up lengths that are already totals.</summary>
    public static int GetDistanceToNPCInStage(int targetStageId, int npcIndex)
        => IsHere(targetStageId) ? 1 : s_instance.OrNull()?.FindRoute(targetStageId)?.Sum(hop => hop.length) ?? -1;

    public static int GetDistanceToMobInStage(int targetStageId, HashSet<int>? mobList)
        => GetDistanceToNPCInStage(targetStageId, 0);

    /// <summary>0 stands for the current stage.</summary>
    internal static bool IsHere(int stageIdx) => stageIdx == 0 || stageIdx == CurrentStageIdx;
}
