/*
 * Sends the payment calls to the server, from product lists to the check of a purchase and the
 * supply of rewards. Each method passes its arguments to session.CallAsList under the name
 * "payment." plus its own name. It returns nothing: the answer reaches cb as a result struct
 * together with an optional APIError. The structs hold the answer's values in numbered fields and
 * name them through read-only properties. No state is kept here, so the order of the calls is up
 * to the caller.
 */
using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for products that are sold for real money.</summary>
public static class payment
{
    /// <summary>
    /// The arguments after cb are passed without their names, so their order matters: first the
    /// product's number, then the market.
    /// </summary>
    public static void buy_cash_product(Session session, int cashProductSeq, string? market,
        Action<buy_cash_product_res, APIError?> cb)
        => session.CallAsList("payment.buy_cash_product", NORMAL, cb, cashProductSeq, market);
    public struct buy_cash_product_res
    {
        /// <summary>
        /// A default struct also has ret false, so look at the APIError before taking false for the
        /// server's answer.
        /// </summary>
        public bool _0; public readonly bool ret => _0;
        public string? _1; public readonly string? substituteCashProductTitle => _1;
    }

    /// <summary>
    /// Looks a product up by transaction, while get_product_info does so by product id. Both give a
    /// rk.CashProduct that can be null.
    /// </summary>
    public static void get_cash_product(Session session, string? transactionId, Action<get_cash_product_res, APIError?> cb)
        => session.CallAsList("payment.get_cash_product", NORMAL, cb, transactionId);
    public struct get_cash_product_res { public rk.CashProduct? _0; public readonly rk.CashProduct? cashProduct => _0; }

    public static void get_flatrate_product_list(Session session, string? market, bool isNeedUserPayment,
        Action<get_flatrate_product_list_res, APIError?> cb)
        => session.CallAsList("payment.get_flatrate_product_list", NORMAL, cb, market, isNeedUserPayment);
    public struct get_flatrate_product_list_res
    {
        public rk.CashProduct[]? _0; public readonly rk.CashProduct[]? list => _0;
        /// <summary>
        /// Check this for null separately from list. Nothing here ties the length of one array to
        /// that of the other.
        /// </summary>
        public int[]? _1; public readonly int[]? affectedUserTryCntIdxList => _1;
    }

    /// <summary>
    /// Needs only the session, and gives USER_PAYMENT rows, not products as
    /// get_flatrate_product_list does.
    /// </summary>
    public static void get_payment_flatrate(Session session, Action<get_payment_flatrate_res, APIError?> cb)
        => session.CallAsList("payment.get_payment_flatrate", NORMAL, cb);
    public struct get_payment_flatrate_res { public rk.USER_PAYMENT[]? _0; public readonly rk.USER_PAYMENT[]? list => _0; }

    public static void get_product_info(Session session, string? productId, Action<get_product_info_res, APIError?> cb)
        => session.CallAsList("payment.get_product_info", NORMAL, cb, productId);
    public struct get_product_info_res { public rk.CashProduct? _0; public readonly rk.CashProduct? cashProduct => _0; }

    /// <summary>Loads the products for sale. `productType` may contain several types, separated by commas.</summary>
    public static void get_product_list(Session session, string? market, string? productType,
        Action<get_product_list_res, APIError?> cb)
        => session.CallAsList("payment.get_product_list", NORMAL, cb, market, productType);
    /// <summary>
    /// The array can be null as well as empty, so test it before looping over it.
    /// </summary>
    public struct get_product_list_res { public rk.CashProduct[]? _0; public readonly rk.CashProduct[]? list => _0; }

    public static void get_product_val(Session session, int cashProductSeq, Action<get_product_val_res, APIError?> cb)
        => session.CallAsList("payment.get_product_val", NORMAL, cb, cashProductSeq);
    public struct get_product_val_res { public rk.CASH_PRODUCT_VAL[]? _0; public readonly rk.CASH_PRODUCT_VAL[]? list => _0; }

    public static void get_supplied_user_payment_lv(Session session, int cashProductSeq, string? market,
        Action<get_supplied_user_payment_lv_res, APIError?> cb)
        => session.CallAsList("payment.get_supplied_user_payment_lv", NORMAL, cb, cashProductSeq, market);
    /// <summary>
    /// Joins a flag, a product and the same type of rows that get_product_val returns. The product
    /// and the rows can be null whatever the flag says.
    /// </summary>
    public struct get_supplied_user_payment_lv_res
    {
        public bool _0; public readonly bool isPay => _0;
        public rk.CashProduct? _1; public readonly rk.CashProduct? cashProduct => _1;
        public rk.CASH_PRODUCT_VAL[]? _2; public readonly rk.CASH_PRODUCT_VAL[]? list => _2;
    }

    /// <summary>
    /// All five values are strings, so the compiler can't catch a swap. The market comes fourth
    /// here but last in verify_billing.
    /// </summary>
    public static void initialize_billing(Session session, string? zone, string? pid, string? store, string? market,
        string? itemid, Action<initialize_billing_res, APIError?> cb)
        => session.CallAsList("payment.initialize_billing", NORMAL, cb, zone, pid, store, market, itemid);
    /// <summary>
    /// The answer is handed over as plain text and isn't parsed here.
    /// </summary>
    public struct initialize_billing_res { public string? _0; public readonly string? res => _0; }

    /// <summary>
    /// Takes a long, unlike the int cashProductSeq of other calls. An int product number would also
    /// compile here, so check which number is passed.
    /// </summary>
    public static void supply_payment_flatrate(Session session, long userPaymentSeq,
        Action<supply_payment_flatrate_res, APIError?> cb)
        => session.CallAsList("payment.supply_payment_flatrate", NORMAL, cb, userPaymentSeq);
    public struct supply_payment_flatrate_res { public rk.Reward[]? _0; public readonly rk.Reward[]? send_reward_list => _0; }

    /// <summary>
    /// The value of lv is sent as given, so the caller is responsible for its range.
    /// </summary>
    public static void supply_user_payment_lv(Session session, int cashProductSeq, string? market, int lv,
        Action<supply_user_payment_lv_res, APIError?> cb)
        => session.CallAsList("payment.supply_user_payment_lv", NORMAL, cb, cashProductSeq, market, lv);
    public struct supply_user_payment_lv_res { public rk.Reward[]? _0; public readonly rk.Reward[]? send_reward_list => _0; }

    /// <summary>
    /// `purchase` is text, so a purchase object must be serialized before the call.
    /// </summary>
    public static void verify_billing(Session session, string? zone, string? pid, string? store, string? verifyType,
        string? purchase, string? market, Action<verify_billing_res, APIError?> cb)
        => session.CallAsList("payment.verify_billing", NORMAL, cb, zone, pid, store, verifyType, purchase, market);
    public struct verify_billing_res
    {
        /// <summary>
        /// The flag and the text in res are separate values, and nothing here derives one from the
        /// other.
        /// </summary>
        public bool _0; public readonly bool result => _0;
        public string? _1; public readonly string? res => _1;
        public string? _2; public readonly string? substituteCashProductTitle => _2;
    }
}
