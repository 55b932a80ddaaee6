using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Raised when the player has raised the hero's stats with points of the awakening stone.</summary>
public sealed record StoneLit : Deed;

/// <summary>Handles the client's calls about the awakening stone, which is unlocked at the maximum hero
/// level.</summary>
static class StoneCalls
{
    [Handler]
    static unit.get_aw_stone_info_res List(Call call, long heroSeq) => new()
    {
        _0 = [.. call.Player.Get<Growth>(call.Player.Hero(heroSeq)).Stones.Select(stone => new UnitAwStoneStat
        {
            USER_SEQ = call.UserSeq, UNIT_SEQ = heroSeq, AWAKENING_IDX = stone.Key, STAT_LEVEL = stone.Value,
        })],
    };

    // Spends points of the awakening stone. `raised` contains a stat once for each point. All are applied before the
    // check, because one stat may unlock another.
    [Handler]
    static unit.set_aw_stone_stat_res Save(Call call, long heroSeq, int[] raised)
    {
        call.Player.MustHaveOpened("AW_STONE");
        var (hero, tables) = (call.Player.Hero(heroSeq), call.Tables);
        var growth = call.Player.Get<Growth>(hero);
        if (hero.Level < tables.Number("UNIT_MAX_LEVEL"))
            throw new CallError(ERR_CODE_UNIT_AWSTONE_STAT_SETTING_FAILED);
        foreach (var idx in raised)
            growth.Stones[idx] = growth.Stones.GetValueOrDefault(idx) + 1;
        if (growth.Stones.Values.Sum() > growth.StonePoints)
            // The client's data is outdated and contains points that the hero no longer has.
            throw new CallError(ERR_CODE_UNIT_AWSTONE_REFRESH);
        if (!Array.TrueForAll(raised, IsAllowed))
            throw new CallError(ERR_CODE_UNIT_AWSTONE_STAT_SETTING_FAILED);
        if (raised.Length > 0)
            call.Player.Did(new StoneLit());
        return new() { _0 = TalentCalls.Changed(call, hero) };

        bool IsAllowed(int idx) => tables.Find<AwStone>(idx) is { } stone
            && growth.Stones[idx] <= stone.MAX_LV && growth.StoneLevel >= stone.OPEN
            && (stone.REQUIRE_LV <= 0 || growth.Stones.GetValueOrDefault(stone.REQUIRE) >= stone.REQUIRE_LV);
    }

    [Handler]
    static unit.reset_aw_stone_stat_res Reset(Call call, long heroSeq)
    {
        var hero = call.Player.Hero(heroSeq);
        var growth = call.Player.Get<Growth>(hero);
        if (growth.Stones.Values.Sum() == 0)
            throw new CallError(ERR_CODE_UNIT_AWSTONE_STAT_RESET_FAILED);
        call.Player.Pay(call.Tables.Setting("AW_STONE_RESET_COST_TYPE") ?? "", call.Tables.Number("AW_STONE_RESET_COST_VALUE"));
        growth.Stones = [];
        return new() { _0 = TalentCalls.Changed(call, hero) };
    }
}
