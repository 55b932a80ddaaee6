namespace Larkfield;

/// <summary>A list with one entry for each of the player's units.</summary>
public class XUIHeroList : XUIRoot
{
    public KeyUnitTemplateItem[]? templates;

    // The entries of this list, by the object id of the unit that each one shows.
    readonly Dictionary<uint, XUIHero> iii = [];

    public void SetPlayerInfo(PlayerInfo playerInfo)
    {
        Clear();
        foreach (var (id, unit) in playerInfo.units)
        {
            if (KeyUnitTemplateItem.For(unit, templates) is not { } template)
                continue;
            var entry = template.Instantiate(Object);
            entry.Name = $"HERO{iii.Count}";
            iii[id] = entry;
            entry.SetHero(unit);
            entry.Object.GetOrAddComponent<UIButtonHandler>();
        }
    }

    public void SelectUnit(ZUnitObject? unit)
    {
        if (unit != null && iii.TryGetValue(unit.x.ObjId, out var entry))
            entry.OrNull()?.GetComponent<Toggle>().OrNull()?.value = true;
    }

    public void UpdateDataMapper()
    {
        foreach (var entry in iii.Values)
            entry.OrNull()?.updateDataMapper();
    }

    protected override void OnEnabled() => UpdateDataMapper();

    public override void Clear()
    {
        foreach (var entry in iii.Values)
            entry.OrNull()?.Remove();
        iii.Clear();
    }
}
