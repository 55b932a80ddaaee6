using System.Text.RegularExpressions;

namespace Larkfield;

// Data for the skill screens: one row per skill group, whether it is unlocked, and descriptions with the values of the
// current level.
public partial class UnitDataManager
{
    public List<rk.HeroSkill>? getSkillListByHero(rk.UnitInfo? unit)
        => unit == null ? null : MainDataProvider.getHeroSkillProvider()?.getListByHero(unit.HERO_IDX);

    public List<rk.HeroSkill>? getSkillListByHero2(string hero_idx_str)
        => MainDataProvider.getHeroSkillProvider()?.getListByHero(int.TryParse(hero_idx_str, out var hero) ? hero : 0);

    /// <summary>Returns the hero's skills: the chosen variant of each group, with its level. Only the main hero's
    /// levels are known. For other heroes the level is 0.</summary>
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

    // --- Unlocked skills

    public bool checkSkillAvailable(rk.HeroSkill skill) => checkSkillAvailable(skill, mainUnitStat ??= getUnitStatMap(MAIN_UNIT));
    public bool checkSkillAvailable(rk.HeroSkill skill, rk.UnitInfo unit) => checkSkillAvailable(skill, getUnitStatMap(unit));

    /// <summary>Whether a hero with these stats fulfils the skill's unlock condition.</summary>
    public bool checkSkillAvailable(rk.HeroSkill skill, Dictionary<string, ZValue> stat)
        => new VLExpression(skill.OPEN_CONDITION, 0).EvalToInt(name =>
        {
            if (!stat.TryGetValue(name, out var value) && name.Split('.') is [_, var second, ..])
                stat.TryGetValue(second, out value);
            return VLExpression.BindConstant(value?.Eval(null) ?? 0);
        }) >= 1;

    /// <summary>Returns the skills unlocked by the hero's latest level.</summary>
    public List<rk.HeroSkill>? getNewSkills(rk.UnitInfo? unit)
    {
        if (getSkillListByUnit(unit) is not { } list)
            return null;
        var now = getUnitStatMap(unit);
        var before = new Dictionary<string, ZValue>(now) { ["LV"] = new("LV", unit!.LEVEL * 1000L - 1000) };
        return list.FindAll(skill => checkSkillAvailable(skill, now) && !checkSkillAvailable(skill, before));
    }

    /// <summary>Returns the skills that the hero gains at its current level, one for each skill group.</summary>
    public List<rk.HeroSkill>? getNewSkills2(rk.UnitInfo? unit)
        => unit == null ? null
            : MainDataProvider.getHeroSkillProvider()?.getNewSkillList(unit.HERO_IDX, unit.LEVEL).DistinctBy(row => row.SKILL_GROUP)
                .ToList();

    /// <summary>Returns the id of the hero's first active skill, or 0 if there is none.</summary>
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

    // --- The values of skills, and the descriptions that contain them

    /// <summary>Computes the skill's values for its current and next level and stores them in the row. Entries of
    /// `VALUE` that contain letters are formulas, in which "SLV" is the skill's level.</summary>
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

    /// <summary>Replaces the placeholders in a skill's description with the comma-separated values of `ex_value`, and
    /// highlights them.</summary>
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

    /// <summary>Returns the skill's stats, one entry for each stat name. Missing values stay empty.</summary>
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
