namespace Larkfield;

/// <summary>A widget that shows something of one unit.</summary>
public abstract class XUIHeroElement : XUI
{
    public abstract void OnSetHero(ZUnitObject x);

    /// <summary>Binds the elements on an object and below it.</summary>
    public static void SetBelow(SceneObject top, ZUnitObject x, bool includeInactive = true)
    {
        foreach (var element in top.GetComponentsBelow<XUIHeroElement>(includeInactive))
            if (element.Alive())   // the icons of a buff row go when the row is bound again
                element.OnSetHero(x);
    }

    /// <summary>Clears all elements below an object, also inactive ones, which may be bound, too.</summary>
    public static void ClearBelow(SceneObject top)
    {
        foreach (var element in top.GetComponentsBelow<XUIHeroElement>(includeInactive: true))
            element.Clear();
    }
}

/// <summary>An element that subscribes only while it can be seen: a unit handed over earlier waits until it is
/// enabled.</summary>
public abstract class XUIDeferredHeroElement : XUIHeroElement
{
    ZUnitObject? pendingSet;

    protected virtual bool CanBind => Object.ActiveInHierarchy;

    protected abstract void Bind(ZUnitObject x);

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        pendingSet = CanBind ? null : x;
        if (pendingSet == null)
            Bind(x);
    }

    protected override void OnEnabled()
    {
        if (pendingSet != null)
            OnSetHero(pendingSet);
    }
}
