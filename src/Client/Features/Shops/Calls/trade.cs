using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>The market between players.</summary>
public static class trade
{
    public static void trade_list(Session session, int page, int cate_seq, string? key, string? order_target,
        string? order_type, Action<trade_list_res, APIError?> cb)
        => session.CallAsList("trade.trade_list", NORMAL, cb, page, cate_seq, key, order_target, order_type);
    public struct trade_list_res
    {
        public rk.Trade[]? _0; public readonly rk.Trade[]? trade_list => _0;
        public rk.TradeItem[]? _1; public readonly rk.TradeItem[]? trade_item_list => _1;
        public rk.TradeItemOpt[]? _2; public readonly rk.TradeItemOpt[]? trade_item_opt_list => _2;
        public bool _3; public readonly bool ret => _3;
    }

    public static void my_trade_list(Session session, int page, Action<my_trade_list_res, APIError?> cb)
        => session.CallAsList("trade.my_trade_list", NORMAL, cb, page);
    public struct my_trade_list_res
    {
        public rk.Trade[]? _0; public readonly rk.Trade[]? trade_list => _0;
        public rk.TradeItem[]? _1; public readonly rk.TradeItem[]? trade_item_list => _1;
        public rk.TradeItemOpt[]? _2; public readonly rk.TradeItemOpt[]? trade_item_opt_list => _2;
        public bool _3; public readonly bool ret => _3;
    }

    public static void my_purchase_trade_list(Session session, int page, Action<my_purchase_trade_list_res, APIError?> cb)
        => session.CallAsList("trade.my_purchase_trade_list", NORMAL, cb, page);
    public struct my_purchase_trade_list_res
    {
        public rk.Trade[]? _0; public readonly rk.Trade[]? trade_list => _0;
        public rk.TradeItem[]? _1; public readonly rk.TradeItem[]? trade_item_list => _1;
        public rk.TradeItemOpt[]? _2; public readonly rk.TradeItemOpt[]? trade_item_opt_list => _2;
        public bool _3; public readonly bool ret => _3;
    }

    public static void trade_history_list(Session session, int page, string? key, Action<trade_history_list_res, APIError?> cb)
        => session.CallAsList("trade.trade_history_list", NORMAL, cb, page, key);
    public struct trade_history_list_res
    {
        public rk.Trade[]? _0; public readonly rk.Trade[]? trade_list => _0;
        public rk.TradeItem[]? _1; public readonly rk.TradeItem[]? trade_item_list => _1;
        public rk.TradeItemOpt[]? _2; public readonly rk.TradeItemOpt[]? trade_item_opt_list => _2;
        public bool _3; public readonly bool ret => _3;
    }

    public static void my_trade_history_list(Session session, int page, string? key,
        Action<my_trade_history_list_res, APIError?> cb)
        => session.CallAsList("trade.my_trade_history_list", NORMAL, cb, page, key);
    public struct my_trade_history_list_res
    {
        public rk.Trade[]? _0; public readonly rk.Trade[]? trade_list => _0;
        public rk.TradeItem[]? _1; public readonly rk.TradeItem[]? trade_item_list => _1;
        public rk.TradeItemOpt[]? _2; public readonly rk.TradeItemOpt[]? trade_item_opt_list => _2;
        public bool _3; public readonly bool ret => _3;
    }

    public static void get_total_trade_page(Session session, string? search_type, int cate_seq, string? key,
        Action<get_total_trade_page_res, APIError?> cb)
        => session.CallAsList("trade.get_total_trade_page", NORMAL, cb, search_type, cate_seq, key);
    public struct get_total_trade_page_res
    {
        public int _0; public readonly int total_page_count => _0;
        public bool _1; public readonly bool ret => _1;
    }

    public static void register_trade_item(Session session, long user_item_seq, int trade_cnt, int trade_cost,
        Action<register_trade_item_res, APIError?> cb)
        => session.CallAsList("trade.register_trade_item", NORMAL, cb, user_item_seq, trade_cnt, trade_cost);
    public struct register_trade_item_res { public bool _0; public readonly bool ret => _0; }

    public static void cancel_trade_item(Session session, long trade_seq, Action<cancel_trade_item_res, APIError?> cb)
        => session.CallAsList("trade.cancel_trade_item", NORMAL, cb, trade_seq);
    public struct cancel_trade_item_res { public bool _0; public readonly bool ret => _0; }

    public static void buy_trade_item(Session session, long trade_seq, Action<buy_trade_item_res, APIError?> cb)
        => session.CallAsList("trade.buy_trade_item", NORMAL, cb, trade_seq);
    public struct buy_trade_item_res;

    public static void get_trade_item(Session session, long trade_seq, Action<get_trade_item_res, APIError?> cb)
        => session.CallAsList("trade.get_trade_item", NORMAL, cb, trade_seq);
    public struct get_trade_item_res { public bool _0; public readonly bool ret => _0; }

    public static void load_trade_item_info(Session session, long trade_seq, Action<load_trade_item_info_res, APIError?> cb)
        => session.CallAsList("trade.load_trade_item_info", NORMAL, cb, trade_seq);
    public struct load_trade_item_info_res { public rk.TradeItem? _0; public readonly rk.TradeItem? trade_item_info => _0; }
}
