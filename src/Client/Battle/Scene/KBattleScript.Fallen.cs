namespace Larkfield;

// The player's hero has fallen in a stage that revives nobody. While companions fight on there, the camera follows one
// of them.
public partial class KBattleScript
{
    ZUnitObject? watched;

    /// <summary>Finds the nearest living hero on the side of the player's; null when there is none.</summary>
    public ZUnitObject? FindCompanion()
    {
        var (hero, nearest, least) = (getCurrentUnitObject(), (ZUnitObject?)null, float.PositiveInfinity);
        foreach (var o in data.vobjects.Values)
            if (hero != null && o is ZUnitObject { isDead: false, x.USER_SEQ: not 0 } unit && unit != hero
                && unit.x.CampIndex == hero.x.CampIndex && unit.DistanceTo(hero) < least)
                (nearest, least) = (unit, unit.DistanceTo(hero));
        return nearest;
    }

    void WatchCompanions(ZUnitObject hero)
    {
        var hasFallen = hero.isDead && MainDataManager.areaNpcMgr?.CURRENT_STAGE?.ON_DEAD == "RESULT";
        var isWatching = watched is { isDead: false } && data.GetDisplayObject(watched.getId) == watched;
        if (hasFallen ? isWatching : watched == null)
            return;
        watched = hasFallen ? FindCompanion() : null;
        camCon?.SetCurrentUnit(watched ?? hero);
    }
}
