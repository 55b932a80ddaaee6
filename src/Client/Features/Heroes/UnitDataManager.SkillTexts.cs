using System.Text.RegularExpressions;

namespace Larkfield;

// The lists of the skill screens: a row for each group, whether it is open, and texts with the numbers of the skill's
// level.
public partial class UnitDataManager
{
    public List<rk.HeroSkill>? getSkillListByHero(rk.UnitInfo? unit)
        => unit == null ? null : MainDataProvider.getHeroSkillProvider()?.getListByHero(unit.HERO_IDX);

    public List<rk.HeroSkill>? getSkillListByHero2(string hero_idx_str)
        => MainDataProvider.getHeroSkillProvider()?.getListByHero(int.TryParse(hero_idx_str, out var hero) ? hero : 0);

    /// <summary>The hero's skills: the chosen variant of each group, with its level. Only the main hero's levels are
    /// known; another one's read 0.</summary>
    public List<rk.HeroSkill>? getSkillListByUnit(rk.UnitInfo? unit)
    {
        if (getSkillListByHero(unit) is not { } rows)
            return null;
        var isMain = IsMainUnit(unit);
        var chosen = isMain ? skillTalented ??= SavedVariants(rows) : SavedVariants(rows);
        var list = rows.FindAll(row => row.TALENT_IDX == chosen.GetValueOrDefault(row.SKILL_GROUP));
        foreach (var row in list)
            row.SKILL_LEVEL = isMain ? GetSkillLevel(row.SKILL_GROUP) : 0;
        return list;
    }

    Dictionary<int, int> SavedVariants(List<rk.HeroSkill> rows)
    {
        var chosen = new Dictionary<int, int>();
        foreach (var row in rows)
            if (row.TALENT_IDX > 0 && IsTalentActivated(row.TALENT_IDX))
                chosen[row.SKILL_GROUP] = row.TALENT_IDX;
            else
                chosen.TryAdd(row.SKILL_GROUP, 0);
        return chosen;
    }

    // --- Which are open

    public bool checkSkillAvailable(rk.HeroSkill skill) => checkSkillAvailable(skill, mainUnitStat ??= getUnitStatMap(MAIN_UNIT));
    public bool checkSkillAvailable(rk.HeroSkill skill, rk.UnitInfo unit) => checkSkillAvailable(skill, getUnitStatMap(unit));

    /// <summary>Whether a skill's condition holds. "X.LV" in it means the stat "LV", unless there is a stat of the
    /// whole name.</summary>
    public bool checkSkillAvailable(rk.HeroSkill skill, Dictionary<string, ZValue> stat)
        => new VLExpression(skill.OPEN_CONDITION, 0).EvalToInt(name =>
        {
            if (!stat.TryGetValue(name, out var value) && name.Split('.') is [_, var second, ..])
                stat.TryGetValue(second, out value);
            return VLExpression.BindConstant(value?.Eval(null) ?? 0);
        }) >= 1;

    /// <summary>The skills that the hero's last level has opened.</summary>
    public List<rk.HeroSkill>? getNewSkills(rk.UnitInfo? unit)
    {
        if (getSkillListByUnit(unit) is not { } list)
            return null;
        var now = getUnitStatMap(unit);
        var before = new Dictionary<string, ZValue>(now) { ["LV"] = new("LV", unit!.LEVEL * 1000L - 1000) };
        return list.FindAll(skill => checkSkillAvailable(skill, now) && !checkSkillAvailable(skill, before));
    }

    /// <summary>The skills to announce at the hero's level, a row for each group.</summary>
    public List<rk.HeroSkill>? getNewSkills2(rk.UnitInfo? unit)
        => unit == null ? null
            : MainDataProvider.getHeroSkillProvider()?.getNewSkillList(unit.HERO_IDX, unit.LEVEL).DistinctBy(row => row.SKILL_GROUP)
                .ToList();

    /// <summary>The hero's first active skill; 0 for none.</summary>
    public int getFirstActiveSkillIdx(long unit_seq)
        => unit_seq <= 0 ? 0
            : getSkillListByHero(unitList?.Find(hero => hero.UNIT_SEQ == unit_seq))?.Find(row => row.IS_ACTIVE)?.SKILL_IDX ?? 0;

    public List<rk.HeroSkill>? getActiveSkillListByHero(int hero_idx)
    {
        Log.Error("Deprecated ??? getActiveSkillListByHero ");
        return null;
    }

    public void sortSkillByType(ref List<rk.HeroSkill> list)
    {
        var order = SettingProvider.GlobalSetting.SORT_ORDER_SKILL_TYPE ?? [];
        int PlaceOf(rk.HeroSkill skill) => Array.IndexOf(order, skill.SKILL_TYPE?.ToUpperInvariant());
        list.Sort((a, b) => PlaceOf(a).CompareTo(PlaceOf(b)) is not 0 and var byType ? byType
            : string.Compare(a.SKILL_NAME, b.SKILL_NAME, StringComparison.CurrentCulture));
    }

    // --- Numbers and texts

    /// <summary>Writes the numbers of the skill's level into its row. Entries with a letter are formulas of that level,
    /// "SLV".</summary>
    public void UpdateSkillValue(rk.HeroSkill skill)
    {
        var entries = (skill.VALUE ?? "").Split(',');
        skill.EX_VALUE = At(skill.SKILL_LEVEL);
        skill.NEXT_EX_VALUE = At(skill.SKILL_LEVEL + 1);

        string At(int level) => string.Join(',', entries.Select(entry => !entry.Any(char.IsAsciiLetter) ? entry
            : new VLExpression(entry, 0).Eval(name => name == "SLV" ? VLExpression.BindConstant(level) : null).ToString("G7")));
    }

    [GeneratedRegex(@"\{[^\}]*\}")]
    private static partial Regex Placeholder();

    /// <summary>A skill's description with its numbers, which are highlighted.</summary>
    public string? GetDpSkillInfo(string? info, string? ex_value)
    {
        if (string.IsNullOrEmpty(info) || string.IsNullOrEmpty(ex_value))
            return info;
        object[] values = [.. ex_value.Split(',').Select(entry => float.TryParse(entry, out var number) ? number : (object)entry)];
        var text = Placeholder().Replace(info, $"[{SettingProvider.GlobalSetting.SKILL_INFO_HIGHLIGHT_COLOR}]$0[-]");
        try
        {
            return string.Format(text, values);
        }
        catch (FormatException error)
        {
            Log.Error("CRASHED : SKILL_INFO_LONG ");
            Log.Exception(error);
            return text;
        }
    }

    /// <summary>The skill's stats, a line for each name. Values that are missing stay empty.</summary>
    public List<rk.HeroSkillStat> GetDpSkillStatInfoList(string? stat_info, string? ex_value, string? next_ex_value,
        string? dp_format)
    {
        if (string.IsNullOrEmpty(stat_info) || string.IsNullOrEmpty(ex_value))
            return [];
        var (now, formats) = (ex_value.Split(','), (dp_format ?? "").Split(','));
        var next = string.IsNullOrEmpty(next_ex_value) ? null : next_ex_value.Split(',');
        var lines = new List<rk.HeroSkillStat>();
        foreach (var (i, name) in stat_info.Split(',').Index())
            if (name.Length > 0)
                lines.Add(new() { SKILL_STAT_NAME = name, EX_VALUE = Write(now, i), NEXT_EX_VALUE = next == null ? "" : Write(next, i) });
        return lines;

        string? Write(string[] values, int i) => float.TryParse(values.ElementAtOrDefault(i), out var value)
            ? string.Format(getSkillFormat(formats.ElementAtOrDefault(i)), value) : null;
    }

    public string getSkillFormat(string? formats) => formats switch
    {
        "P" => SettingProvider.GlobalSetting.SKILL_FORMAT_P,
        "S" => SettingProvider.GlobalSetting.SKILL_FORMAT_S,
        _ => SettingProvider.GlobalSetting.SKILL_FORMAT_D,
    } ?? "{0}";
}
