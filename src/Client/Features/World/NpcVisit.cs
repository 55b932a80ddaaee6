namespace Larkfield;

/// <summary>Walks the hero to an NPC and then opens the NPC's popup.</summary>
static class NpcVisit
{
    /// <summary>Creates a callback for the walk that opens the NPC's popup on arrival.</summary>
    public static Action<bool> TalkOnArrival(rk.Npc npc) => isReached =>
    {
        if (isReached)
            PopupManager.showNpcPopup(npc);
    };

    /// <summary>Starts walking to the NPC in the nearest stage that has it, and closes all screens. Enters the stage
    /// directly if no portals lead there. Shows a message and returns false if no such stage can be reached.</summary>
    public static bool BeginAtNearestPlace(rk.Npc npc)
    {
        var stages = from row in MainDataProvider.getNpcConditionProvider()?.getAvailNpcConditionList(npc.NPC_IDX) ?? []
                     where row.DEFAULT_YN == "Y" || row.DP_YN == "Y"
                     let isOffTheRoads = TraceUtil.IsOffTheRoads(row.STAGE_IDX)
                     where isOffTheRoads || TraceUtil.IsTracable(row.STAGE_IDX, no_toast: true)
                     orderby isOffTheRoads, KBattleScript.GetDistanceToNPCInStage(row.STAGE_IDX, npc.NPC_IDX)
                     select row;
        if (stages.FirstOrDefault() is not { } nearest)
        {
            MainDataManager.Toast(rk.Texts.Fill("현재 [{0}]은 추적할 수 없습니다.", npc.NPC_NAME));
            return false;
        }
        PopupManager.close(isAll: true);
        MainSceneItem.UnloadAllUI(true, true);
        TraceUtil.TravelTo(nearest.STAGE_IDX, () => TraceUtil.BeginTraceNpc(nearest.STAGE_IDX, npc.NPC_IDX, explicitCancel: false,
            isWithFighting: false, cancelQuest: true, TalkOnArrival(npc)));
        return true;
    }
}
