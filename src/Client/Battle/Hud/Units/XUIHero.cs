namespace Larkfield;

/// <summary>An entry of a list: a group of elements that show one unit.</summary>
public class XUIHero : XUI
{
    /// <summary>Gets the player's own hero record; by default the mapper on this object.</summary>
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

    /// <summary>Destroys the entry, also one that was never active and so gets no hook.</summary>
    internal void Remove()
    {
        Clear();
        Object.Destroy();
    }
}

/// <summary>The entry that units of one job template get in a list.</summary>
[LayoutData]
public class KeyUnitTemplateItem
{
    public string KEY = "";
    public XUIHero? TEMPLATE;

    /// <summary>The last template with the key of the unit's job, else the first of all; none for a unit without a
    /// job.</summary>
    internal static XUIHero? For(ZUnitObject unit, KeyUnitTemplateItem[]? items)
        => unit.jobConfigSet is not { } job || items is not [var first, ..] ? null
            : (Array.FindLast(items, item => item.KEY == job.TEMPLATE_NAME) ?? first).TEMPLATE.OrNull();
}
