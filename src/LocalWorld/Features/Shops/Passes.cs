using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>The passes that a player has bought. Each gives goods once a day until it expires. Days begin at
/// 05:00.</summary>
[Saved("passes")]
sealed class Passes : PlayerState
{
    internal sealed class Pass
    {
        public long Seq { get; init; }
        public int ProductSeq { get; init; }
        public long BoughtAt { get; init; }

        /// <summary>The last day on which the pass is valid, in days since 1970.</summary>
        public long LastDay { get; set; }

        /// <summary>The last day on which the player collected goods from this pass, in days since 1970. 0 if there is
        /// none.</summary>
        public long TakenOn { get; set; }
    }

    const int Hour = 3600;

    public List<Pass> Held { get; } = [];

    long Today => Morning.DayOf(Tx);

    IEnumerable<Pass> Current => Held.Where(pass => pass.LastDay >= Today);

    /// <summary>Whether one of the passes that the player has bought still has goods for him to collect
    /// today.</summary>
    public bool HasGoods => Current.Any(pass => pass.TakenOn != Today);

    public Pass? Find(int productSeq) => Current.FirstOrDefault(pass => pass.ProductSeq == productSeq);

    /// <summary>Adds a pass that the player has bought, which gives him goods every day from today on. If he already
    /// has this pass, extends it. A pass bought in the last hour of a day lasts a day longer, because hardly any time is
    /// left to collect that day's goods.</summary>
    public void Begin(CashProduct row)
    {
        if (Find(row.CASH_PRODUCT_SEQ) is { } held)
        {
            held.LastDay += row.FLATRATE_DAY;
            return;
        }
        Held.RemoveAll(pass => pass.LastDay < Today);
        Held.Add(new()
        {
            Seq = Tx.NextSeq(), ProductSeq = row.CASH_PRODUCT_SEQ, BoughtAt = Tx.Now,
            LastDay = Morning.DayOf(Tx, Tx.Now + Hour) + row.FLATRATE_DAY - 1,
        });
    }

    Reward[] Take(long seq)
    {
        var pass = Current.FirstOrDefault(pass => pass.Seq == seq)
            ?? throw new CallError(ERR_CODE_SUPPLY_PAYMENT_FLATERATE_NOT_EXIST);
        if (pass.TakenOn == Today)
            throw new CallError(ERR_CODE_SUPPLY_PAYMENT_FLATERATE_ALREADY_RECEIVED);
        pass.TakenOn = Today;
        return Billing.GiveRewards(Player, Billing.ProductOf(Tx.Tables, pass.ProductSeq).FLATRATE_CASH_REWARD_SEQ);
    }

    // Returns 1 if the player can still collect today's goods, otherwise 0.
    int ReceivableFlag(Pass pass) => pass.TakenOn == Today ? 0 : 1;
    static string DateOf(long day) => DateTime.UnixEpoch.AddDays(day).ToString("yyyyMMdd");

    // Returns a copy of a product's row with the state of the player's pass. A copy, because the rows of tables are
    // shared.
    CashProduct WithState(CashProduct row)
    {
        if (Find(row.CASH_PRODUCT_SEQ) is not { } pass)
            return row;
        var copy = row.Copy();
        (copy.USER_PAYMENT_SEQ, copy.IS_RECEIVABLE) = (pass.Seq, ReceivableFlag(pass));
        (copy.LAST_RECEIVABLE_DATE, copy.LEFT_DAYS) = (DateOf(pass.LastDay), (int)(pass.LastDay - Today) + 1);
        return copy;
    }

    // Lists the passes on sale, always with those that the player owns. The client calls this with both values of
    // `isNeedUserPayment` and shows the reply that arrives last.
    [Handler]
    static payment.get_flatrate_product_list_res List(Call call, string market, bool isNeedUserPayment) => new()
    {
        _0 = [.. Billing.Offered(call, market).Where(row => row.PRODUCT_TYPE == "FLATRATE").Select(call.Player.Get<Passes>().WithState)],
        _1 = [],
    };

    [Handler]
    static payment.get_payment_flatrate_res ListHeld(Call call)
    {
        var passes = call.Player.Get<Passes>();
        return new()
        {
            _0 = [.. passes.Current.Select(pass => new USER_PAYMENT
            {
                USER_PAYMENT_SEQ = pass.Seq, USER_SEQ = call.UserSeq, CASH_PRODUCT_SEQ = pass.ProductSeq, CANCEL_YN = "N",
                C_AT = DateTimeOffset.FromUnixTimeSeconds(pass.BoughtAt).UtcDateTime, IS_RECEIVABLE = passes.ReceivableFlag(pass),
                LAST_RECEIVABLE_DATE = DateOf(pass.LastDay), LEFT_DAYS = (int)(pass.LastDay - passes.Today) + 1,
                TODAY = DateOf(passes.Today),
            })],
        };
    }

    [Handler]
    static payment.supply_payment_flatrate_res TakeToday(Call call, long seq) => new() { _0 = call.Player.Get<Passes>().Take(seq) };
}

/// <summary>The level packages that a player has bought. Each gives goods when a hero reaches certain levels.</summary>
[Saved("level_packages")]
sealed class LevelPackages : PlayerState
{
    public HashSet<int> Bought { get; } = [];

    /// <summary>The rewards that the player has collected, such as "27004:10" for the reward of product 27004 at hero
    /// level 10.</summary>
    public HashSet<string> Taken { get; } = [];

    /// <summary>Whether the player can collect anything now from the level packages that he has bought. They give goods
    /// when a hero reaches certain levels.</summary>
    public bool HasGoods => Tx.Tables.Of<CASH_PRODUCT_VAL>("CASH_PRODUCT_VAL")
        .Any(step => Bought.Contains(step.CASH_PRODUCT_SEQ) && Level >= step.VAL
            && !Taken.Contains(KeyOf(step.CASH_PRODUCT_SEQ, step.VAL)));

    // The level of the player's highest-level hero.
    int Level => Player.Heroes.Select(hero => hero.Level).DefaultIfEmpty().Max();

    static string KeyOf(int productSeq, int level) => $"{productSeq}:{level}";

    static IEnumerable<CASH_PRODUCT_VAL> StepsOf(Call call, int productSeq)
        => call.Tables.Of<CASH_PRODUCT_VAL>("CASH_PRODUCT_VAL").Where(step => step.CASH_PRODUCT_SEQ == productSeq);

    [Handler]
    static payment.get_product_val_res ListSteps(Call call, int productSeq) => new() { _0 = [.. StepsOf(call, productSeq)] };

    // Returns a package that gives goods at certain hero levels, with a row for each level. STATUS is "COMPLETE" if the
    // player has collected the goods, "OPEN" if he can collect them, otherwise "LOCKED".
    [Handler(KeepsNull = true)]
    static payment.get_supplied_user_payment_lv_res ListWithState(Call call, int productSeq, string market)
    {
        var state = call.Player.Get<LevelPackages>();
        var isBought = state.Bought.Contains(productSeq);
        return new()
        {
            _0 = isBought,
            _1 = Billing.Offered(call, market).FirstOrDefault(row => row.CASH_PRODUCT_SEQ == productSeq),
            _2 = [.. StepsOf(call, productSeq).Select(step => new CASH_PRODUCT_VAL
            {
                CASH_PRODUCT_SEQ = step.CASH_PRODUCT_SEQ, VAL = step.VAL, CASH_REWARD_SEQ = step.CASH_REWARD_SEQ,
                TITLE = step.TITLE, SUB_TITLE = step.SUB_TITLE, PRODUCT_SPRITE = step.PRODUCT_SPRITE,
                STATUS = state.Taken.Contains(KeyOf(productSeq, step.VAL)) ? "COMPLETE"
                    : isBought && state.Level >= step.VAL ? "OPEN" : "LOCKED",
            })],
        };
    }

    [Handler]
    static payment.supply_user_payment_lv_res TakeStep(Call call, int productSeq, string market, int level)
    {
        var state = call.Player.Get<LevelPackages>();
        if (!state.Bought.Contains(productSeq) || state.Level < level
            || StepsOf(call, productSeq).FirstOrDefault(step => step.VAL == level) is not { } step)
            throw new CallError(ERR_CODE_SUPPLY_PAYMENT_NOT_EXIST);
        if (!state.Taken.Add(KeyOf(productSeq, level)))
            throw new CallError(ERR_CODE_SUPPLY_PAYMENT_ALREADY_RECEIVED);
        return new() { _0 = Billing.GiveRewards(call.Player, step.CASH_REWARD_SEQ) };
    }
}
