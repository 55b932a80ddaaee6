using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Counters that limit dungeon and raid entries and purchases.</summary>
public static class tryCount
{
    public static void get_try_count(Session session, int tryCntIdx, Action<get_try_count_res, APIError?> cb)
        => session.CallAsList("tryCount.get_try_count", NORMAL, cb, tryCntIdx);
    public struct get_try_count_res { public rk.UserTryCnt? _0; public readonly rk.UserTryCnt? userTryCnt => _0; }

    public static void load_all_try_count(Session session, Action<load_all_try_count_res, APIError?> cb)
        => session.CallAsList("tryCount.load_all_try_count", NORMAL, cb);
    public struct load_all_try_count_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.UserTryCnt[]? _1; public readonly rk.UserTryCnt[]? list => _1;
    }

    public static void load_try_counts(Session session, int[]? tryCntIdxList, bool isForceReset,
        Action<load_try_counts_res, APIError?> cb)
        => session.CallAsList("tryCount.load_try_counts", NORMAL, cb, tryCntIdxList, isForceReset);
    public struct load_try_counts_res { public rk.UserTryCnt[]? _0; public readonly rk.UserTryCnt[]? list => _0; }

    /// <summary>Buys the reward of a challenge that the player could have played yesterday but didn't. `retrieveNum` is
    /// 1 to pay with cash and 2 with gold.</summary>
    public static void retrieve(Session session, string? retrieveType, int retrieveNum, int retrieveIdx,
        Action<retrieve_res, APIError?> cb)
        => session.CallAsList("tryCount.retrieve", NORMAL, cb, retrieveType, retrieveNum, retrieveIdx);
    public struct retrieve_res
    {
        public rk.UserTryCnt? _0; public readonly rk.UserTryCnt? userTryCnt => _0;
        public bool _1; public readonly bool newTryCount => _1;
    }

    public static void retrieve_all(Session session, int retrieveNum, Action<retrieve_all_res, APIError?> cb)
        => session.CallAsList("tryCount.retrieve_all", NORMAL, cb, retrieveNum);
    public struct retrieve_all_res { public bool _0; public readonly bool result => _0; }

    public static void update_mode_try_count_and_pay_resource(Session session, int mode_idx, string? mode_type,
        Action<update_mode_try_count_and_pay_resource_res, APIError?> cb)
        => session.CallAsList("tryCount.update_mode_try_count_and_pay_resource", NORMAL, cb, mode_idx, mode_type);
    public struct update_mode_try_count_and_pay_resource_res { public bool _0; public readonly bool result => _0; }
}
