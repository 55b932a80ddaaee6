using System.Numerics;

namespace Larkfield;

/// <summary>Handles taps on a stage's map. On the current stage, a tap sends the hero to that position or to the NPC
/// there. On another stage, it sends the hero to that stage. The origin is the centre of the map.</summary>
public class StageMapTap : Component
{
    /// <summary>How far from an NPC's icon a tap still selects the NPC, in map units.</summary>
    public float iconRadius = 14;

    public void OnClick()
    {
        if (WorldmapStageController.GetStage() is not { MAP_WIDTH: > 0, MAP_HEIGHT: > 0 } stage)
            return;
        var tap = Transform.ToLocal(Pointers.WorldPosition);
        if (!stage.IS_CURRENT_STAGE)
            PopupManager.GetPopupFromExistList("WorldMapInfo2").OrNull()?
                .GetComponentBelow<WorldmapInfoController>().OrNull()?.Walk();
        else if (NpcAt(tap, stage) is { } npc)
            Leave(TraceUtil.BeginTraceNpc(stage.STAGE_IDX, npc.NPC_IDX, explicitCancel: false, isWithFighting: false,
                cancelQuest: true, NpcVisit.TalkOnArrival(npc)));
        else
            Leave(TraceUtil.BeginTraceSpot(
                stage.POS_X1 + (tap.X / stage.MAP_WIDTH + 0.5f) * (stage.POS_X2 - stage.POS_X1),
                stage.POS_Y1 + (tap.Y / stage.MAP_HEIGHT + 0.5f) * (stage.POS_Y2 - stage.POS_Y1)));
    }

    rk.Npc? NpcAt(Vector3 tap, rk.Stage stage)
    {
        if (MainDataProvider.getNpcConditionProvider() is not { } conditions)
            return null;
        foreach (var row in conditions.getNowNpcConditionDic(stage.STAGE_IDX, check_lv: true).Values)
            if (row is { DP_YN: not "N" } && BattleProvider.Current?.GetSpot(stage.FIELD_NAME ?? "", row.SPOT_NAME ?? "") is { } spot
                && Vector3.Distance(VLUtil.ToMinimapPos(spot, stage), tap with { Z = 0 }) <= iconRadius)
                return MainDataProvider.getNpcProvider()?.getInfo(row.NPC_IDX);
        return null;
    }

    void Leave(bool hasBegun)
    {
        if (hasBegun)
            GetComponentAbove<WorldmapController>().OrNull()?.Close();
    }
}
