namespace Larkfield;

// Spectating. When the player's hero dies in a stage without revival, the camera follows a companion who still fights.
public partial class KBattleScript
{
    ZUnitObject? watched;

    /// <summary>Finds the nearest living hero in the same camp as the player's hero; null if there is none.</summary>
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
