using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Raised when the main hero has made a seal or upgraded it to this level.</summary>
public sealed record SealMade(int SealIdx, int Level) : Deed;

public sealed record SealWorn(int SealIdx) : Deed;

/// <summary>Server calls for seals (unique passives). They are made and upgraded with recipes, and a hero can wear
/// one.</summary>
static class SealCalls
{
    static Hero Main(Call call) => call.Player.MainHero ?? throw new CallError(ERR_CODE_UNIT_LOAD_FAILED);

    static UnitUniqPassive Record(Call call, Hero hero, int seal)
    {
        var growth = call.Player.Get<Growth>(hero);
        return new()
        {
            USER_SEQ = call.UserSeq, HERO_IDX = hero.HeroIdx, UNIQ_PASSIVE_IDX = seal, LEVEL = growth.Seals[seal],
            EQUIPED = growth.WornSeal == seal ? "Y" : "N",
        };
    }

    [Handler]
    static unit.get_all_uniq_passive_res List(Call call) => new()
    {
        _0 = [.. from hero in call.Player.Heroes from seal in call.Player.Get<Growth>(hero).Seals.Keys
                 select Record(call, hero, seal)],
    };

    [Handler]
    static unit.make_uniq_passive_res Make(Call call, int seal)
    {
        call.Player.MustHaveOpened("SEAL");
        var hero = Main(call);
        var growth = call.Player.Get<Growth>(hero);
        var level = growth.Seals.GetValueOrDefault(seal) + 1;
        var recipe = call.Tables.Where((Recipe row) => row.RECIPE_TYPE, "UNIQ_PASSIVE")
            .FirstOrDefault(row => row.ITEM_IDX == seal && row.TIER == level);
        if (recipe == null || growth.RowOfSeal(seal, level) == null)
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        foreach (var (itemIdx, count) in recipe.Materials())
            call.Player.Pay(Goods.Item(itemIdx, count));
        call.Player.Pay(recipe.COST_TYPE ?? "", recipe.COST_VALUE);
        growth.Seals[seal] = level;
        call.Player.Did(new SealMade(seal, level));
        call.Player.RefreshSheet();
        return new() { _0 = true, _1 = Record(call, hero, seal) };
    }

    [Handler]
    static unit.set_unit_uniq_passive_res Wear(Call call, int seal)
    {
        var hero = Main(call);
        var growth = call.Player.Get<Growth>(hero);
        if (!growth.Seals.ContainsKey(seal))
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        growth.WornSeal = seal;
        call.Player.Did(new SealWorn(seal));
        call.Player.RefreshSheet();
        return new() { _0 = true, _1 = Record(call, hero, seal) };
    }
}
