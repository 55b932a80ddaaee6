using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Raised when a hero's talents have been saved with at least one chosen.</summary>
public sealed record TalentsChosen : Deed;

/// <summary>Server calls for a hero's talents. A hero can have several sets of chosen talents, called pages, of which
/// one is active.</summary>
static class TalentCalls
{
    // Returns the talents of all heroes. If a hero has chosen a talent on a page, this includes the page's other
    // talents, because the client needs the whole page.
    [Handler]
    static unit.get_unit_talent_list_res List(Call call) => new()
    {
        _0 = [.. from hero in call.Player.Heroes
                 from talent in Offered(call.Tables, hero, call.Player.Get<Growth>(hero))
                 select new UnitTalent
                 {
                     USER_SEQ = call.UserSeq, UNIT_SEQ = hero.Seq, TALENT_IDX = talent.Idx, LEVEL = talent.Level, PAGE_NUM = talent.Page,
                 }],
    };

    static IEnumerable<TakenTalent> Offered(Tables tables, Hero hero, Growth growth)
    {
        foreach (var page in growth.Talents.Select(talent => talent.Page).Distinct())
            foreach (var tier in TiersOf(tables, hero))
                foreach (var idx in (int[])[tier.TALENT1_IDX, tier.TALENT2_IDX, tier.TALENT3_IDX])
                    if (idx != 0)
                        yield return new(page, idx, growth.Talents.Find(taken => taken.Page == page && taken.Idx == idx).Level);
        foreach (var variant in growth.Variants)
            yield return new(growth.TalentPage, variant, 1);
    }

    [Handler]
    static unit.set_unit_talent_list_res Save(Call call, long heroSeq, [Between(1, int.MaxValue)] int page, int[] talents,
        int[] levels)
    {
        call.Player.MustHaveOpened("TALENT");
        var hero = call.Player.Hero(heroSeq);
        CheckPage(call, page);
        if (talents.Length != levels.Length || talents.Distinct().Count() != talents.Length)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        var taken = talents.Zip(levels, (idx, level) => new TakenTalent(page, idx, level)).Where(talent => talent.Level > 0).ToList();
        Check(call.Tables, hero, taken);
        var growth = call.Player.Get<Growth>(hero);
        growth.Talents.RemoveAll(talent => talent.Page == page);
        growth.Talents.AddRange(taken);
        if (taken.Count > 0)
            call.Player.Did(new TalentsChosen());
        return new() { _0 = true, _1 = Changed(call, hero) };
    }

    static void Check(Tables tables, Hero hero, List<TakenTalent> taken)
    {
        foreach (var talent in taken)
            if (TierOf(tables, hero, talent.Idx) is not { } tier || talent.Level > tables.Get<Talent>(talent.Idx).LEVEL_MAX)
                throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
            else if (tier.LEVEL > hero.Level)
                throw new CallError(ERR_CODE_UNIT_LEVEL_NOT_SATISFIED, "영웅 레벨이 낮아 아직 고를 수 없는 특성입니다.");
        if (taken.Sum(talent => (long)talent.Level) > tables.Formula("HERO_TALENT_POINT", ("LV", hero.Level)))
            throw new CallError(ERR_CODE_UNIT_TALENT_NOT_ENOUGH_POINT);
        var byTier = taken.ToLookup(talent => TierOf(tables, hero, talent.Idx)!);
        foreach (var tier in byTier)
        {
            if (tier.Sum(talent => talent.Level) > tier.Key.POINT_MAX)
                throw new CallError(ERR_CODE_UNIT_TALENT_OVERFLOW_IN_ROW);
            var below = byTier.Where(other => other.Key.LEVEL_IDX < tier.Key.LEVEL_IDX).Sum(t => t.Sum(talent => talent.Level));
            if (below < tier.Key.REQUIRE_POINT)
                throw new CallError(ERR_CODE_UNIT_TALENT_NO_LOWER_POINT);
        }
    }

    static IEnumerable<TalentCondition> TiersOf(Tables tables, Hero hero)
        => tables.Where((TalentCondition row) => row.HERO_IDX, hero.HeroIdx).Where(row => row.DP == "Y");

    /// <summary>Returns the tier that contains a talent in the hero's tree, or null.</summary>
    internal static TalentCondition? TierOf(Tables tables, Hero hero, int talent) => talent == 0 ? null : TiersOf(tables, hero)
        .FirstOrDefault(row => row.TALENT1_IDX == talent || row.TALENT2_IDX == talent || row.TALENT3_IDX == talent);

    [Handler]
    static unit.set_unit_talent_page_res Activate(Call call, long heroSeq, [Between(1, int.MaxValue)] int page)
    {
        var hero = call.Player.Hero(heroSeq);
        CheckPage(call, page);
        call.Player.Get<Growth>(hero).TalentPage = page;
        return new() { _0 = true, _1 = page, _2 = Changed(call, hero) };
    }

    [Handler]
    static unit.set_unit_talent_reset_res Clear(Call call, long heroSeq, [Between(1, int.MaxValue)] int page)
    {
        var hero = call.Player.Hero(heroSeq);
        CheckPage(call, page);
        call.Player.Get<Growth>(hero).Talents.RemoveAll(talent => talent.Page == page);
        return new() { _0 = true, _1 = Changed(call, hero) };
    }

    static void CheckPage(Call call, int page)
    {
        if (page > call.Tables.Number("UNIT_TALENT_MAX_PAGE"))
            throw new CallError(ERR_CODE_UNIT_TALENT_MAX_PAGE);
    }

    /// <summary>Sends a hero's changed stats to the battle server, and returns the new battle power.</summary>
    internal static int Changed(Call call, Hero? hero)
    {
        call.Player.RefreshSheet();
        return HeroCalls.Power(call.Player, hero);
    }
}
