using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>Handles the call with which a player buys one more entry to a dungeon, raid, challenge or PvP mode. The
/// price rises with each purchase.</summary>
static class Charging
{
    const int Minute = 60;

    // `mode_idx` is the stage of a challenge, or the key of a dungeon, raid or PVP mode.
    [Handler]
    static tryCount.update_mode_try_count_and_pay_resource_res Charge(Call call, int mode_idx, string mode_type)
    {
        var (counter, purchases, currency, price) = mode_type switch
        {
            "CHALLENGE" => Challenges.At(call.Player, mode_idx) is { } row && Challenges.IsOpenTo(call.Player, row)
                ? (row.TRY_CNT_IDX, row.CHARGE_TRY_CNT_IDX, row.CHARGE_TYPE, row.CHARGE_EXP)
                : throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS),
            "DUNGEON" => Of(call.Tables.Get<Dungeon>(mode_idx),
                row => (row.TRY_CNT_IDX, row.CHARGE_TRY_CNT_IDX, row.CHARGE_TYPE, row.CHARGE_VALUE)),
            "RAID" => Of(call.Tables.Get<Raid>(mode_idx),
                row => (row.TRY_CNT_IDX, row.CHARGE_TRY_CNT_IDX, row.CHARGE_TYPE, row.CHARGE_VALUE)),
            "PVP" => Of(call.Tables.Get<Pvp>(mode_idx),
                row => (row.TRY_CNT_IDX, row.CHARGE_TRY_CNT_IDX, row.CHARGE_TYPE, row.CHARGE_VALUE)),
            _ => throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS),
        };
        if (purchases == 0 || string.IsNullOrEmpty(currency))
            throw new CallError(ERR_CODE_CHARGE_CNT_FAILED);
        var entries = call.Player.Entries(counter);
        if (entries.EndsAt - call.Now <= call.Tables.Number("CHARGE_TRY_CNT_DELAY") * Minute)
            throw new CallError(ERR_CODE_CHARGE_TRY_CNT_DELAY);
        var bought = call.Player.Entries(purchases);
        entries.Buy(bought, new(currency, Formulas.Value(price, ("TRY_COUNT", bought.Used))));
        return new() { _0 = true };
    }

    static TResult Of<T, TResult>(T row, Func<T, TResult> read) => read(row);
}
