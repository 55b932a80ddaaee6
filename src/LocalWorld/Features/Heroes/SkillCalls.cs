using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Raised when the player has saved skill levels and spent at least one point.</summary>
public sealed record SkillsTrained : Deed;

/// <summary>Server calls for the main hero's skills: levels, variants and skill points.</summary>
static class SkillCalls
{
    static Hero Main(Call call) => call.Player.MainHero ?? throw new CallError(ERR_CODE_UNIT_LOAD_FAILED);
    static string PointsOf(Hero hero) => $"SKP_{hero.HeroIdx}";

    [Handler]
    static unit.get_skill_level_res List(Call call)
    {
        if (call.Player.MainHero is not { } hero)
            return new() { _0 = true, _1 = [] };
        var levels = call.Player.Get<Growth>(hero).SkillLevels;
        return new()
        {
            _0 = true,
            _1 = levels.ToDictionary(level => level.Key,
                level => new UnitSkill { UNIT_SEQ = hero.Seq, SKILL_GROUP = level.Key, LEVEL = level.Value }),
        };
    }

    // Saves skill levels and variants. Groups missing from `levels` keep their level; variants missing from `variants`
    // are removed.
    [Handler]
    static unit.skill_level_up_res Save(Call call, Dictionary<int, int> levels, Dictionary<int, int> variants)
    {
        call.Player.MustHaveOpened("SKILL");
        var (hero, tables) = (Main(call), call.Tables);
        var growth = call.Player.Get<Growth>(hero);
        var rows = tables.Where((HeroSkill row) => row.HERO_IDX, hero.HeroIdx).ToList();
        foreach (var (group, level) in levels)
        {
            var skill = rows.Find(row => row.SKILL_GROUP == group && row.TALENT_IDX == 0)
                ?? throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
            if (level > skill.MAX_LEVEL)
                throw new CallError(ERR_CODE_UNIT_MAX_SKILL_LEVEL);
            if (level > 0 && Formulas.Value(skill.OPEN_CONDITION, ("LV", hero.Level)) < 1)
                throw new CallError(ERR_CODE_UNIT_SKILL_LV_UP_UNAVAIL);
            growth.SkillLevels[group] = level;
        }
        if (growth.SkillLevels.Values.Sum() > hero.Level + call.Player.Balance(PointsOf(hero)))
            throw new CallError(ERR_CODE_UNIT_SKILL_NOT_ENOUGH_POINT);

        var chosen = variants.Where(variant => variant.Value != 0).ToList();
        if (chosen.Count > 0)
            call.Player.MustHaveOpened("SKILL_VARIANT");
        if (!chosen.TrueForAll(variant => IsAllowed(variant.Key, variant.Value)))
            throw new CallError(ERR_CODE_UNIT_SKILL_LV_UP_UNAVAIL);
        growth.Variants = [.. chosen.Select(variant => variant.Value)];
        if (growth.SkillLevels.Values.Sum() > 0)
            call.Player.Did(new SkillsTrained());
        return new() { _0 = true, _1 = TalentCalls.Changed(call, hero) };

        bool IsAllowed(int group, int talent) => hero.Level >= tables.Number("SKILL_TALENT_AVAIL_LEVEL")
            && rows.Find(row => row.SKILL_GROUP == group && row.TALENT_IDX == talent) is { } variant
            && growth.SkillLevels.GetValueOrDefault(group) >= variant.MAX_LEVEL;
    }

    // Does nothing, because `Save` has already applied the new skill levels.
    [Handler]
    static unit.apply_skill_lv_res Apply(Call call) => new();

    [Handler]
    static unit.reset_skill_level_res Reset(Call call)
    {
        var hero = Main(call);
        var growth = call.Player.Get<Growth>(hero);
        if (growth.SkillLevels.Values.Sum() == 0)
            throw new CallError(ERR_CODE_UNIT_SKILL_DID_NOT_USE_POINT);
        (growth.SkillLevels, growth.Variants) = ([], []);
        return new() { _0 = true, _1 = TalentCalls.Changed(call, hero) };
    }

    [Handler]
    static unit.add_skill_point_res BuyPoints(Call call, [Between(1, 9999)] int count)
    {
        var tables = call.Tables;
        call.Player.Pay(tables.Setting("SKILL_ADD_POINT_COST_TYPE") ?? "", (long)tables.Number("SKILL_ADD_POINT_COST") * count);
        call.Player.Grant(new(PointsOf(Main(call)), count), new("SKILL_POINT"));
        return new() { _0 = true };
    }
}
