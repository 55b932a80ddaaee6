namespace Larkfield;

[LayoutData]
public class BuffTemplate
{
    /// <summary>The name by which the TEMPLATE column of the buff descriptions selects this icon template.</summary>
    public string NAME = "";
    public SceneObject? TEMPLATE;
}

/// <summary>Shows one icon for each active buff of a unit. A buff is a stat, and active while the stat is above
/// 0.</summary>
public class XUIBuffs : XUIDeferredHeroElement
{
    readonly record struct Q(int statIdx, string? templateName);

    // The buffs by the number of the stat that stands for them (`statNo`), with the STAT_IDX and icon template of each.
    static readonly Dictionary<ushort, Q> s_buffDescCache = [];
    static BuffDescProvider? s_cachedFrom;

    /// <summary>The parent for the icons of ended buffs, which are kept for reuse. If null, they stay where they
    /// are.</summary>
    public Transform? hiddenLayer;
    public BuffTemplate[] TEMPLATES = [];

    // The icons of all buffs so far, by the `STAT_IDX` of the stat that is above 0 while the buff lasts. Icons of ended
    // buffs are hidden.
    readonly Dictionary<int, SceneObject> icons = [];

    protected override void Bind(ZUnitObject x)
    {
        ReadDescriptions();
        x.AddStatChangeEvent(OnStat);
        del += () => x.RemoveStatChangeEvent(OnStat);
        del += DestroyIcons;
        foreach (var statNo in s_buffDescCache.Keys)
            if (x.zValuesByNo.TryGetValue(statNo, out var value))
                OnStat(statNo, value.milliValue);

        void OnStat(ushort statNo, long milliValue) => ShowBuff(x, statNo, milliValue > 0);
    }

    static void ReadDescriptions()
    {
        var table = MainDataProvider.getBuffDescProvider();
        if (table == s_cachedFrom || BattleProvider.Current is not { } battle)
            return;
        s_cachedFrom = table;
        s_buffDescCache.Clear();
        foreach (var row in table?.list ?? [])
            if (row.STAT_IDX != 0 && battle.statIdxToStatNo.TryGetValue(row.STAT_IDX, out var statNo))
                s_buffDescCache[statNo] = new(row.STAT_IDX, row.TEMPLATE);
    }

    void ShowBuff(ZUnitObject x, ushort statNo, bool isOn)
    {
        if (!s_buffDescCache.TryGetValue(statNo, out var buff))
            return;
        if (icons.TryGetValue(buff.statIdx, out var icon))
        {
            icon.SetActive(isOn);
            var parent = isOn || !hiddenLayer.Alive() ? Object : hiddenLayer.Object;
            if (icon.Parent != parent)
                icon.SetParent(parent);
        }
        else if (isOn)
            AddIcon(x, statNo, buff);
        GetComponent<UIGrid>().OrNull()?.repositionNow = true;
    }

    void AddIcon(ZUnitObject x, ushort statNo, Q buff)
    {
        if (Array.FindLast(TEMPLATES, item => item.NAME == buff.templateName)?.TEMPLATE.OrNull() is not { } template)
            return;
        var icon = icons[buff.statIdx] = template.Instantiate(Object);
        foreach (var element in icon.GetComponentsBelow<XUIBuffElement>(includeInactive: true))
            element.OnBuffSet(x, statNo, buff.statIdx);
        SetBelow(icon, x);
    }

    void DestroyIcons()
    {
        foreach (var icon in icons.Values.Where(icon => icon.Alive()))
        {
            foreach (var element in icon.GetComponentsBelow<XUI>(includeInactive: true))
                // Destroying an element that was never active doesn't clear it.
                element.Clear();
            icon.Destroy();
        }
        icons.Clear();
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        CallLater(nameof(GridReposition), 0.1f);
    }

    public void GridReposition() => GetComponent<UIGrid>().OrNull()?.Reposition();
}

/// <summary>Shows its object while any of the stats in `TAGS` is above 0.</summary>
[UnusedHere]
public class XUIBuffsActive : XUIHeroElement
{
    public string[] TAGS = [];

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        var stats = TAGS.Select(x.GetValueByKeyName).OfType<ZValue>().ToList();
        foreach (var stat in stats)
            Follow(stat, Redraw);
        Redraw();

        void Redraw() => Object.SetActive(stats.Exists(static stat => stat.milliValue > 0));
    }
}
