using System.Text.Json;
using RC;
using rk;

namespace Larkfield.LocalWorld;

/// <summary>An order for a product that costs real money. Its key is the order number, which the store also
/// uses.</summary>
[Saved("billing_orders")]
[Index(nameof(UserSeq), nameof(DeliveredSeq))]
sealed class BillingOrder : Entity
{
    public long UserSeq { get; init; }
    public int ProductSeq { get; init; }

    /// <summary>The CASH_PRODUCT_SEQ of the delivered product, or 0 until the order is paid. May differ from
    /// `ProductSeq`: see `Billing.StandInFor`.</summary>
    public int DeliveredSeq { get; set; }
}

/// <summary>Purchases with real money. The client opens an order, pays for it in the store and sends the store's
/// receipt. If the receipt is valid, the goods are delivered exactly once. Prices and goods come from the server's
/// tables.</summary>
static class Billing
{
    const string Market = "AOS";

    // A player can have this many unpaid orders. A further one replaces the oldest if that is at least a day old.
    const int MostUnpaid = 20, UnpaidDays = 1;

    // The maximum length of a receipt in characters.
    const int MostJson = 8000;

    // The result codes for a purchase: delivered now, or already delivered earlier. In both cases, the client closes
    // the purchase in the store.
    const int HandedOver = 0, HandedOverBefore = 2;

    [Handler]
    static payment.get_product_list_res List(Call call, string market, string types)
        => new() { _0 = [.. Offered(call, market).Where(row => types.Split(',').Contains(row.PRODUCT_TYPE))] };

    [Handler(KeepsNull = true)]
    static payment.get_product_info_res Describe(Call call, string productId)
        => new() { _0 = Offered(call, Market).FirstOrDefault(row => row.PRODUCT_ID == productId) ?? new() };

    /// <summary>Returns the products that are on sale in a market, such as "AOS".</summary>
    public static IEnumerable<CashProduct> Offered(Call call, string market)
        => call.Tables.All<CashProduct>().Where(row => row.DISPLAY_YN == "Y" && row.OS == market).OrderBy(row => row.ORDER);

    public static CashProduct ProductOf(Tables tables, int seq)
        => tables.Find<CashProduct>(seq) ?? throw new CallError(ERR_CODE_PURCHASE_HV_INITIALIZE_NO_PRODUCT);

    [Handler]
    static payment.initialize_billing_res OpenOrder(Call call, string zone, string pid, string store, string market,
        string productId)
    {
        var row = Offered(call, market).FirstOrDefault(row => row.PRODUCT_ID == productId)
            ?? throw new CallError(ERR_CODE_PURCHASE_HV_INITIALIZE_NO_PRODUCT);
        if (call.Player.Entries(row.TRY_CNT_IDX).Left == 0)
            throw new CallError(ERR_CODE_SUMMON_TRY_CNT_MAX);
        if (call.Player.Get<Passes>().Find(row.CASH_PRODUCT_SEQ) != null)
            throw new CallError(ERR_CODE_PURCHASE_HV_INITIALIZE_DURATION, "아직 남은 날이 있는 상품입니다.");
        MakeRoom(call);
        var order = call.Add(new BillingOrder
        {
            Seq = NumberOf(call), UserSeq = call.UserSeq, ProductSeq = row.CASH_PRODUCT_SEQ,
        });
        return new()
        {
            _0 = JsonSerializer.Serialize(new
            {
                resCode = 0, transactionId = order.Seq, applicationId = "larkfield", productId, amount = (int)row.PAYMENT_VALUE,
                productName = row.TITLE, productTypeCd = row.PRODUCT_TYPE,
            }, Json.Wire),
        };
    }

    // Deletes the player's oldest unpaid orders if there are too many. Rejects the call if those are too recent.
    static void MakeRoom(Call call)
    {
        var unpaid = call.All<BillingOrder>().Where(order => order.UserSeq == call.UserSeq && order.DeliveredSeq == 0).ToList();
        foreach (var order in unpaid.OrderBy(order => order.Seq).Take(unpaid.Count - MostUnpaid + 1))
        {
            if (order.Seq >= FirstNumberOf(call.Time.AddDays(-UnpaidDays)))
                throw new CallError(ERR_CODE_COMMON_CONTINUE_REQUEST_ERROR, "결제하지 않은 주문이 너무 많습니다. 이틀 뒤에 다시 해 주세요.");
            call.Remove(order);
        }
    }

    // Returns the number for a new order: the date, followed by a unique number.
    static long NumberOf(Call call) => FirstNumberOf(call.Time) + call.NextSeq();

    static long FirstNumberOf(DateTimeOffset day) => long.Parse($"{day:yyyyMMdd}") * 10_000_000_000;

    [Handler]
    static payment.verify_billing_res Verify(Call call, string zone, string pid, string store, string verifyType,
        [Longest(MostJson)] string purchase, string market)
    {
        var receipt = Receipt.Read(call.Tables, purchase);
        if (call.Find<BillingOrder>(receipt.Order) is not { } order)
            throw new CallError(ERR_CODE_PURCHASE_HV_VERIFY_NONE);
        if (order.UserSeq != call.UserSeq)
            throw new CallError(ERR_CODE_SUPPLY_PAYMENT_DIFFERENT_USER_SEQ);
        var row = ProductOf(call.Tables, order.ProductSeq);
        if (row.PRODUCT_ID != receipt.ProductId)
            throw new CallError(ERR_CODE_PURCHASE_HV_VERIFY_UNKNOWN);
        // Already delivered, but the purchase is still open in the store. The reply to the first call may have been
        // lost.
        if (order.DeliveredSeq != 0)
            return new() { _0 = false, _1 = ConsumeOrder(order, HandedOverBefore), _2 = "" };
        var given = StandInFor(call, row) ?? row;
        order.DeliveredSeq = given.CASH_PRODUCT_SEQ;
        Deliver(call.Player, given);
        call.Player.Get<VipCard>().Add((int)row.PAYMENT_VALUE);
        return new() { _0 = true, _1 = ConsumeOrder(order, HandedOver), _2 = given == row ? "" : given.TITLE };
    }

    static string ConsumeOrder(BillingOrder order, int result) => JsonSerializer.Serialize(
        new { resCode = 0, results = new[] { new { transactionId = order.Seq, result } } }, Json.Wire);

    // Returns the product to deliver in place of `row` if the player has already reached its purchase limit, otherwise
    // null. This happens when he pays for the last available unit twice.
    static CashProduct? StandInFor(Call call, CashProduct row)
        => row.SUBSTITUTE_CASH_PRODUCT_SEQ != 0 && call.Player.Entries(row.TRY_CNT_IDX).Left == 0
            ? ProductOf(call.Tables, row.SUBSTITUTE_CASH_PRODUCT_SEQ) : null;

    static void Deliver(Player player, CashProduct row)
    {
        var counter = player.Entries(row.TRY_CNT_IDX);
        counter.Use(Math.Min(1, counter.Left));
        GiveRewards(player, row.CASH_REWARD_SEQ);
        if (row.FLATRATE_DAY > 0)
            player.Get<Passes>().Begin(row);
        if (row.PRODUCT_TYPE == "LV")
            player.Get<LevelPackages>().Bought.Add(row.CASH_PRODUCT_SEQ);
    }

    /// <summary>Grants the goods of a purchase and returns them. Sends goods by mail if there is no room for
    /// them.</summary>
    public static Reward[] GiveRewards(Player player, int cashRewardSeq)
    {
        Reward[] rewards = [.. player.Tx.Tables.Where((Reward row) => (row.SYSTEM_TYPE, row.SYSTEM_KEY), ("CASH", cashRewardSeq))];
        foreach (var reward in rewards)
            player.Grant(Goods.From(reward, player.MainHero?.Level ?? 1), new("CASH", cashRewardSeq), WhenFull.Mail);
        return rewards;
    }

    [Handler]
    static payment.get_cash_product_res TellDelivered(Call call, string transactionId)
        => long.TryParse(transactionId, out var seq) && call.Find<BillingOrder>(seq) is { DeliveredSeq: not 0 } order
            && order.UserSeq == call.UserSeq
            ? new() { _0 = ProductOf(call.Tables, order.DeliveredSeq) } : throw new CallError(ERR_CODE_SUPPLY_PAYMENT_NOT_EXIST);

    // Always rejects the call: products for real money can be bought only through a store.
    [Handler]
    static payment.buy_cash_product_res BuyUnpaid(Call call) => throw new CallError(ERR_CODE_PURCHASE_HV_INITIALIZE_PAYMENT);
}
