using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for PvP matches and rankings. `rank_type` is "ARENA" or "FIELD".</summary>
public static class pvp
{
    public static void cancel_pvp(Session session, int pvp_idx, Action<cancel_pvp_res, APIError?> cb)
        => session.CallAsList("pvp.cancel_pvp", NORMAL, cb, pvp_idx);
    public struct cancel_pvp_res { public bool _0; public readonly bool result => _0; }

    public static void cheat_pvp(Session session, int pvpIdx, Action<cheat_pvp_res, APIError?> cb)
        => session.CallAsList("pvp.cheat_pvp", NORMAL, cb, pvpIdx);
    public struct cheat_pvp_res { public bool _0; public readonly bool result => _0; }

    public static void cheat_pvp_bot(Session session, Action<cheat_pvp_bot_res, APIError?> cb)
        => session.CallAsList("pvp.cheat_pvp_bot", NORMAL, cb);
    public struct cheat_pvp_bot_res { public bool _0; public readonly bool result => _0; }

    public static void enter_pvp(Session session, Action<enter_pvp_res, APIError?> cb)
        => session.CallAsList("pvp.enter_pvp", NORMAL, cb);
    public struct enter_pvp_res { public bool _0; public readonly bool result => _0; }

    public static void get_friend_pvp_ranking(Session session, string? rank_type,
        Action<get_friend_pvp_ranking_res, APIError?> cb)
        => session.CallAsList("pvp.get_friend_pvp_ranking", NORMAL, cb, rank_type);
    public struct get_friend_pvp_ranking_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.RankInfo[]? _1; public readonly rk.RankInfo[]? rankInfoList => _1;
    }

    public static void get_pvp_reward(Session session, string? rank_type, Action<get_pvp_reward_res, APIError?> cb)
        => session.CallAsList("pvp.get_pvp_reward", NORMAL, cb, rank_type);
    public struct get_pvp_reward_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int rewardRankIdx => _1;
        public double _2; public readonly double resetLeftSeconds => _2;
        public bool _3; public readonly bool received => _3;
    }

    public static void get_result_score(Session session, int pvp_idx, Action<get_result_score_res, APIError?> cb)
        => session.CallAsList("pvp.get_result_score", NORMAL, cb, pvp_idx);
    public struct get_result_score_res { public rk.PointChangeInfo? _0; public readonly rk.PointChangeInfo? result => _0; }

    public static void get_total_pvp_ranking(Session session, string? rank_type, Action<get_total_pvp_ranking_res, APIError?> cb)
        => session.CallAsList("pvp.get_total_pvp_ranking", NORMAL, cb, rank_type);
    public struct get_total_pvp_ranking_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.RankInfo[]? _1; public readonly rk.RankInfo[]? rankInfoList => _1;
    }

    public static void get_user_pvp_record_info(Session session, string? rank_type,
        Action<get_user_pvp_record_info_res, APIError?> cb)
        => session.CallAsList("pvp.get_user_pvp_record_info", NORMAL, cb, rank_type);
    public struct get_user_pvp_record_info_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.RankInfo? _1; public readonly rk.RankInfo? rankInfo => _1;
        public rk.UserPvpRecord? _2; public readonly rk.UserPvpRecord? recInfo => _2;
        public int _3; public readonly int rewardRankIdx => _3;
        public double _4; public readonly double resetLeftSeconds => _4;
        public bool _5; public readonly bool received => _5;
    }

    /// <summary>Upgrades a piece of equipment. `equip` is 1 for the weapon, 2 for body, 3 for hands and 4 for
    /// legs.</summary>
    public static void pvp_field_upgrade_equip(Session session, int equip, Action<pvp_field_upgrade_equip_res, APIError?> cb)
        => session.CallAsList("pvp.pvp_field_upgrade_equip", NORMAL, cb, equip);
    public struct pvp_field_upgrade_equip_res { public rk.PvpUserEquip? _0; public readonly rk.PvpUserEquip? pvpEquip => _0; }

    public static void ready_pvp(Session session, Action<ready_pvp_res, APIError?> cb)
        => session.CallAsList("pvp.ready_pvp", NORMAL, cb);
    public struct ready_pvp_res { public bool _0; public readonly bool result => _0; }

    public static void wait_pvp(Session session, string? pvp_type, Action<wait_pvp_res, APIError?> cb)
        => session.CallAsList("pvp.wait_pvp", NORMAL, cb, pvp_type);
    public struct wait_pvp_res { public bool _0; public readonly bool result => _0; }
}
