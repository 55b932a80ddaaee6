using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for dungeons and the infinite tower.</summary>
public static class dungeon
{
    public static void wait_dungeon(Session session, int dungeon_idx, Action<wait_dungeon_res, APIError?> cb)
        => session.CallAsList("dungeon.wait_dungeon", NORMAL, cb, dungeon_idx);
    public struct wait_dungeon_res { public bool _0; public readonly bool result => _0; }

    public static void direct_dungeon(Session session, int dungeon_idx, Action<direct_dungeon_res, APIError?> cb)
        => session.CallAsList("dungeon.direct_dungeon", NORMAL, cb, dungeon_idx);
    public struct direct_dungeon_res { public bool _0; public readonly bool result => _0; }

    public static void cancel_dungeon(Session session, int dungeon_idx, Action<cancel_dungeon_res, APIError?> cb)
        => session.CallAsList("dungeon.cancel_dungeon", NORMAL, cb, dungeon_idx);
    public struct cancel_dungeon_res { public bool _0; public readonly bool result => _0; }

    public static void enter_dungeon(Session session, Action<enter_dungeon_res, APIError?> cb)
        => session.CallAsList("dungeon.enter_dungeon", NORMAL, cb);
    public struct enter_dungeon_res { public bool _0; public readonly bool result => _0; }

    public static void ready_dungeon(Session session, Action<ready_dungeon_res, APIError?> cb)
        => session.CallAsList("dungeon.ready_dungeon", NORMAL, cb);
    public struct ready_dungeon_res { public bool _0; public readonly bool result => _0; }

    public static void cheat_dungeon(Session session, int dungeon_idx, Action<cheat_dungeon_res, APIError?> cb)
        => session.CallAsList("dungeon.cheat_dungeon", NORMAL, cb, dungeon_idx);
    public struct cheat_dungeon_res { public bool _0; public readonly bool result => _0; }

    /// <summary>Loads the dungeons that open only at certain hours. `dayDifference` is 0 for today and -1 for
    /// yesterday.</summary>
    public static void get_time_dungeon_list(Session session, int dayDifference, Action<get_time_dungeon_list_res, APIError?> cb)
        => session.CallAsList("dungeon.get_time_dungeon_list", NORMAL, cb, dayDifference);
    public struct get_time_dungeon_list_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.Challenge[]? _1; public readonly rk.Challenge[]? list => _1;
    }

    public static void get_all_unit_infinite_tower_info(Session session,
        Action<get_all_unit_infinite_tower_info_res, APIError?> cb)
        => session.CallAsList("dungeon.get_all_unit_infinite_tower_info", NORMAL, cb);
    public struct get_all_unit_infinite_tower_info_res
    {
        public Dictionary<long, rk.UserInfiniteTowerRecord>? _0;
        public readonly Dictionary<long, rk.UserInfiniteTowerRecord>? dic => _0;
    }

    public static void get_infinite_tower_info(Session session, Action<get_infinite_tower_info_res, APIError?> cb)
        => session.CallAsList("dungeon.get_infinite_tower_info", NORMAL, cb);
    public struct get_infinite_tower_info_res
    {
        public rk.UserInfiniteTowerRecord? _0;
        public readonly rk.UserInfiniteTowerRecord? rec => _0;
    }

    public static void infinite_tower_sweep(Session session, Action<infinite_tower_sweep_res, APIError?> cb)
        => session.CallAsList("dungeon.infinite_tower_sweep", NORMAL, cb);
    public struct infinite_tower_sweep_res;
}
