namespace Larkfield;

/// <summary>Shows a unit on the HUD by passing it to every `XUIHeroElement` on this object and its
/// descendants.</summary>
public class XUIHero : XUI
{
    /// <summary>Shows the unit's `UnitInfo` if the unit is one of the player's own heroes. If null, the `DataMapper` on
    /// this object does that.</summary>
    public DataMapper? dm;

    ZUnitObject? _x;

    public void SetHero(ZUnitObject x)
    {
        _x = x;
        updateDataMapper();
        XUIHeroElement.SetBelow(Object, x);
    }

    public void updateDataMapper()
    {
        if (_x == null || _x.x.USER_SEQ != Session.vsession?.userInfo?.USER_SEQ)
            return;
        if ((dm.OrNull() ?? GetComponent<DataMapper>()) is { class_name: "UnitInfo" } mapper
            && MainDataManager.getUnitDataManager()?.getUnitInfo(_x.x.SEQ) is { } hero)
            mapper.setData(hero);
    }

    public override void Clear()
    {
        _x = null;
        XUIHeroElement.ClearBelow(Object);
    }

    public void leaveParty() => PartyDataManager.AskToLeave();

    /// <summary>Clears and destroys this widget. Calls `Clear` itself, because the engine doesn't call `OnDestroyed`
    /// for an object that was never active.</summary>
    internal void Remove()
    {
        Clear();
        Object.Destroy();
    }
}

/// <summary>A template for entries in a list of units. It is used for the units whose `JobConfigSet` has `KEY` as its
/// `TEMPLATE_NAME`.</summary>
[LayoutData]
public class KeyUnitTemplateItem
{
    public string KEY = "";
    public XUIHero? TEMPLATE;

    /// <summary>Returns the template whose `KEY` matches the unit's job, or the first template if none matches. Null
    /// for a unit without a job.</summary>
    internal static XUIHero? For(ZUnitObject unit, KeyUnitTemplateItem[]? items)
        => unit.jobConfigSet is not { } job || items is not [var first, ..] ? null
            : (Array.FindLast(items, item => item.KEY == job.TEMPLATE_NAME) ?? first).TEMPLATE.OrNull();
}
