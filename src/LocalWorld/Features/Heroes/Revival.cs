using RC;

namespace Larkfield.LocalWorld;

/// <summary>Revives dead heroes: on the spot for a price, or for free at the start of the field. The free revival adds
/// a debuff, which can be removed for gold. If there is nothing to do, a call returns false and costs
/// nothing.</summary>
static class Revival
{
    [Handler]
    static unit.rebirth_res Revive(Call call, bool isFree)
    {
        var (player, tables) = (call.Player, call.Tables);
        var wanted = isFree ? "REBIRTH_FREE" : "REBIRTH_PAID";
        if (!player.IsDead() || tables.Find<rk.Stage>(player.Stage) is not { } stage
            || stage.ON_DEAD != wanted && stage.ON_DEAD_OPT != wanted)
            return new() { _0 = false };
        var ember = tables.Where((rk.Item row) => row.ITEM_TYPE, "REBIRTH")
            .FirstOrDefault(row => player.CanPay(Goods.Item(row.ITEM_IDX)));
        if (!isFree)
            player.Pay(ember != null
                ? Goods.Item(ember.ITEM_IDX)
                : new(tables.Setting("COST_TYPE_REBIRTH") ?? "", tables.Number("COST_REBIRTH")));
        player.Revive(isFree);
        return new() { _0 = true, _1 = !isFree && ember != null };
    }

    [Handler]
    static unit.delete_rebirth_debuff_res RemoveDebuff(Call call)
    {
        var (player, tables) = (call.Player, call.Tables);
        if (player.MainHero is not { } hero || !player.HasPenalty())
            return new() { _0 = false };
        var discount = tables.Where((rk.LevelSt row) => row.LV_KEY, "V_REBIRTH_DISCOUNT")
            .FirstOrDefault(row => row.LV_TYPE == "VIP" && row.LEVEL == player.VipLevel)?.VALUE ?? 0;
        var cost = tables.Formula("COST_DEL_REBIRTH_DEBUFF", ("LV", hero.Level));
        player.Pay(tables.Setting("COST_TYPE_DEL_REBIRTH_DEBUFF") ?? "", cost - cost * discount / 100);
        player.LiftPenalty();
        return new() { _0 = true };
    }
}
