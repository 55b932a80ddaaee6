using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for the store in which players pay with in-game currency.</summary>
public static class store
{
    public static void buy_product(Session session, int product_idx, Action<buy_product_res, APIError?> cb)
        => session.CallAsList("store.buy_product", NORMAL, cb, product_idx);
    public struct buy_product_res
    {
        public bool _0; public readonly bool ret => _0;
        public bool _1; public readonly bool send_over_mail => _1;
    }

    public static void get_store_banner_list(Session session, Action<get_store_banner_list_res, APIError?> cb)
        => session.CallAsList("store.get_store_banner_list", NORMAL, cb);
    public struct get_store_banner_list_res
    {
        public bool _0; public readonly bool ret => _0;
        public rk.StoreBannerInfo[]? _1; public readonly rk.StoreBannerInfo[]? list => _1;
    }

    /// <summary>Buys a summon, a random item draw. `clientCost` is the price that the player was shown; 0 for a free
    /// summon.</summary>
    public static void summon_product(Session session, int product_idx, int clientCost, Action<summon_product_res, APIError?> cb)
        => session.CallAsList("store.summon_product", NORMAL, cb, product_idx, clientCost);
    public struct summon_product_res
    {
        public bool _0; public readonly bool ret => _0;
        public rk.UserItem[]? _1; public readonly rk.UserItem[]? rewardItems => _1;
    }
}
