namespace Larkfield;

/// <summary>The HUD frame with the data of the unit that the player controls.</summary>
public class XUICurrentHero : XUIRoot
{
    // The unit to show as soon as the HUD becomes visible. `SetHero` reaches only visible elements.
    ZUnitObject? pendingSet;

    public void SetHero(ZUnitObject? x)
    {
        pendingSet = Object.ActiveInHierarchy ? null : x;
        if (x != null)
            XUIHeroElement.SetBelow(Object, x, includeInactive: false);
    }

    protected override void OnEnabled() => SetHero(pendingSet);

    public override void Clear()
    {
        pendingSet = null;
        XUIHeroElement.ClearBelow(Object);
    }
}

/// <summary>A HUD frame for one unit, such as the current target. Hidden while no unit is set.</summary>
public abstract class XUIUnitFrame : XUIRoot
{
    public virtual void SetHero(ZUnitObject? x)
    {
        Object.SetActive(x != null);
        if (x != null)
            XUIHeroElement.SetBelow(Object, x);
    }

    public override void Clear() => XUIHeroElement.ClearBelow(Object);
}

/// <summary>Shows the unit that the hero has targeted.</summary>
public class XUICurrentTarget : XUIUnitFrame
{
    /// <summary>Elements elsewhere in the HUD that also show the hero's target.</summary>
    public XUIHeroElement?[]? additionalSet;

    public override void SetHero(ZUnitObject? x)
    {
        base.SetHero(x);
        if (x == null)
            return;
        foreach (var element in additionalSet ?? [])
            element.OrNull()?.OnSetHero(x);
    }
}

/// <summary>Shows the unit that is targeted by the hero's target.</summary>
public class XUICurrentToT : XUIUnitFrame;

/// <summary>Shows the announced field boss on the HUD while the boss is in view.</summary>
public class XUIFieldBossTarget : XUIUnitFrame
{
    protected override void OnEnabled() => Refresh();

    public void Refresh()
    {
        if (MainDataManager.getAreaNpcDataManager()?.FIELD_BOSS is { } boss
            && MainDataProvider.getMonsterProvider()?.getInfo(boss.BOSS_IDX) is { } monster)
            SetHero(KBattleScript.getUnitByBaseMobIdx(monster.BASE_MOB_IDX));
    }
}
