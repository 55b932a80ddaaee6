namespace Larkfield;

/// <summary>Base class of widgets that show data of one unit.</summary>
public abstract class XUIHeroElement : XUI
{
    public abstract void OnSetHero(ZUnitObject x);

    /// <summary>Makes all `XUIHeroElement`s on an object and its descendants show a unit.</summary>
    public static void SetBelow(SceneObject top, ZUnitObject x, bool includeInactive = true)
    {
        foreach (var element in top.GetComponentsBelow<XUIHeroElement>(includeInactive))
            // An earlier element may have destroyed this one. For example, a row of buffs destroys its old icons.
            if (element.Alive())
                element.OnSetHero(x);
    }

    /// <summary>Detaches every `XUIHeroElement` on an object and its descendants from the unit that it shows.</summary>
    public static void ClearBelow(SceneObject top)
    {
        foreach (var element in top.GetComponentsBelow<XUIHeroElement>(includeInactive: true))
            element.Clear();
    }
}

/// <summary>An element that binds to its unit only while it is active. A unit set earlier is bound when the element is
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
