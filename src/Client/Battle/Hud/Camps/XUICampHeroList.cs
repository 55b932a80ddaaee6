namespace Larkfield;

/// <summary>Shows an entry for each unit of a camp. An update only adds and removes what has changed.</summary>
public class XUICampHeroList : XUICampElement
{
    public bool includeMe = true;

    /// <summary>Whether to list units that no player controls, too. If true, the whole list stays empty except in
    /// tutorial and escort stages.</summary>
    public bool includeAI;
    public KeyUnitTemplateItem[]? templates;

    // One widget for each listed unit, by the unit's object id.
    readonly Dictionary<uint, XUIHero> iii = [];

    public override void OnSetCamp(List<PlayerInfo> players)
    {
        var stage = MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
        if (includeAI && stage is { STAGE_TYPE: not ("TUTO" or "TUTO_BOSS" or "ESCORT" or "ESCORT2") })
        {
            Clear();
            return;
        }
        var stale = iii.Keys.ToHashSet();
        var count = 0;
        foreach (var (id, unit) in players.Where(IsListed).SelectMany(player => player.units))
        {
            if (!IsListed(unit) || KeyUnitTemplateItem.For(unit, templates) is not { } template)
                continue;
            if (!stale.Remove(id))
            {
                iii[id] = template.Instantiate(Object);
                iii[id].Name = $"HERO{count}";
            }
            iii[id].SetHero(unit);
            count++;
        }
        foreach (var id in stale)
            if (iii.Remove(id, out var entry))
                entry.OrNull()?.Remove();
        GetComponent<UIGrid>().OrNull()?.Reposition();
    }

    bool IsListed(PlayerInfo player) => includeMe || player.playerId != KBattleScript.s_instance.OrNull()?.playerId;

    bool IsListed(ZUnitObject unit)
        => !unit.isEnd && (unit.playerId != 0 || includeAI && unit.x.CampIndex == KBattleScript.campId());

    public override void Clear()
    {
        foreach (var entry in iii.Values)
            entry.OrNull()?.Remove();
        iii.Clear();
    }
}
