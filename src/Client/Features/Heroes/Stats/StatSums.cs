using System.Text;

namespace Larkfield;

/// <summary>Builds a formula for each of a hero's stats, such as "LV*2+10+5", by adding the contributions of everything
/// that affects the stat. Uses no provider or manager, so a server can use it too.</summary>
public sealed class StatSums
{
    readonly OrderedDictionary<int, StringBuilder> texts = [];

    /// <summary>The ids of all stats to which formulas have been added, in the order in which they were first
    /// added.</summary>
    public IEnumerable<int> Stats => texts.Keys;

    public string? TextOf(int stat) => texts.GetValueOrDefault(stat)?.ToString();

    public void Add(int stat, string formula)
    {
        if (texts.TryGetValue(stat, out var text))
            text.Append('+').Append(formula);
        else
            texts[stat] = new(formula);
    }

    public void Add(int stat, int value) => Add(stat, value.ToString());

    /// <summary>Adds the base stats of a hero class or a monster, which are formulas, to the sums.</summary>
    public void AddBase(rk.HeroStat? row)
    {
        foreach (var (stat, formula) in row?.StatInfo ?? [])
            Add(stat, formula);
    }

    /// <summary>Adds an item's stats, including the bonuses of its level, tier and fusion. `tabType` is the item's
    /// TAB_TYPE, such as "ARMOR".</summary>
    public void AddItem(rk.Item row, string? tabType, int level, int tier, int fusion, ItemBonuses bonuses)
    {
        Add(row.ORI_OPT1_TYPE_IDX, Grown(row.ORI_OPT1_VALUE));
        Add(row.ORI_OPT2_TYPE_IDX, Grown(row.ORI_OPT2_VALUE));
        Add(row.ORI_OPT3_TYPE_IDX, row.ORI_OPT3_VALUE + bonuses.OfSecondFusion(tabType, fusion, row.ORI_OPT3_VALUE));
        foreach (var option in row.ITEM_OPTION_LIST ?? [])
            Add(option.ITEM_OPT_TYPE_IDX, option.OPT_VALUE + bonuses.OfTier(row.ITEM_TYPE, tier, option.OPT_VALUE));

        int Grown(int ori) => ori + bonuses.OfLevel(tabType, level, ori) + bonuses.OfTier(row.ITEM_TYPE, tier, ori)
            + bonuses.OfFusion(tabType, fusion, ori);
    }

    public void AddLevelStats(IEnumerable<rk.LevelSt> rows)
    {
        foreach (var row in rows)
            Add(row.STAT_IDX, row.VALUE);
    }
}
