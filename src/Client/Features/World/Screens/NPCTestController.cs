namespace Larkfield;

/// <summary>A developer tool: shows an NPC or the main hero at a spot of the current field, and lets it walk to another
/// spot.</summary>
[UnusedHere]
public class NPCTestController : Component
{
    public int npcIdx;
    public string spotName = "", goalSpotName = "";

    /// <summary>The walking speed in millimetres a second.</summary>
    public int speed = 2000;

    [State] public NPCUnitObject? unit;

    public void PlaceNpc()
    {
        Remove();
        if (KBattleScript.s_instance.OrNull() is not { } scene || KBattleScript.GetSpotPos(spotName) is not { } spot
            || MainDataProvider.getNpcConditionProvider()?.GetNpcCondByNpc(npcIdx) is not { } row)
            return;
        unit = NPCUnitObject.CreateNPCUnit(npcIdx, row.JOB_IDX, scene.broot, row.ANIM_TYPE);
        unit.SetPosition(new(spot.X, spot.Y, spot.Z));
    }

    public void PlaceHero()
    {
        Remove();
        if (KBattleScript.s_instance.OrNull() is { } scene && KBattleScript.GetSpotPos(spotName) is { } spot
            && MainDataManager.unitMgr?.MAIN_UNIT is { } hero)
            unit = NPCUnitObject.CreateNPCUnit2(scene, hero.HERO_IDX, spot, new());
    }

    /// <summary>Moves the unit to the goal spot in a straight line.</summary>
    public void Walk()
    {
        if (unit is not { } walker || KBattleScript.GetSpotPos(goalSpotName)?.ToWorldPosition() is not { } goal)
            return;
        walker.SetIdleTo(goal, speed);
        walker.OnMoveEnd(() => walker.SetWalkSpeed(0));
    }

    public void Remove()
    {
        unit?.setEnd();
        unit = null;
    }

    protected override void OnDisabled() => Remove();
}
