using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for raids and field bosses.</summary>
public static class raid
{
    public static void wait_raid(Session session, int raid_idx, Action<wait_raid_res, APIError?> cb)
        => session.CallAsList("raid.wait_raid", NORMAL, cb, raid_idx);
    public struct wait_raid_res { public bool _0; public readonly bool result => _0; }

    public static void direct_raid(Session session, int raid_idx, Action<direct_raid_res, APIError?> cb)
        => session.CallAsList("raid.direct_raid", NORMAL, cb, raid_idx);
    public struct direct_raid_res { public bool _0; public readonly bool result => _0; }

    public static void cancel_raid(Session session, int raid_idx, Action<cancel_raid_res, APIError?> cb)
        => session.CallAsList("raid.cancel_raid", NORMAL, cb, raid_idx);
    public struct cancel_raid_res { public bool _0; public readonly bool result => _0; }

    public static void enter_raid(Session session, Action<enter_raid_res, APIError?> cb)
        => session.CallAsList("raid.enter_raid", NORMAL, cb);
    public struct enter_raid_res { public bool _0; public readonly bool result => _0; }

    public static void ready_raid(Session session, Action<ready_raid_res, APIError?> cb)
        => session.CallAsList("raid.ready_raid", NORMAL, cb);
    public struct ready_raid_res { public bool _0; public readonly bool result => _0; }

    public static void cheat_raid(Session session, int raid_idx, Action<cheat_raid_res, APIError?> cb)
        => session.CallAsList("raid.cheat_raid", NORMAL, cb, raid_idx);
    public struct cheat_raid_res { public bool _0; public readonly bool result => _0; }

    public static void get_field_boss_result(Session session, int bossIdx, Action<get_field_boss_result_res, APIError?> cb)
        => session.CallAsList("raid.get_field_boss_result", NORMAL, cb, bossIdx);
    public struct get_field_boss_result_res
    {
        public rk.UserDamageInfo[]? _0; public readonly rk.UserDamageInfo[]? list => _0;
        public Dictionary<string, rk.DiceReward[]>? _1; public readonly Dictionary<string, rk.DiceReward[]>? rewards => _1;
    }
}
