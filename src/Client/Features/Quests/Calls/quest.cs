using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for quests, achievements and collections.</summary>
public static class quest
{
    // --- Loading, accepting, completing and sharing quests

    public static void get_user_quest(Session session, bool is_first, Action<get_user_quest_res, APIError?> cb)
        => session.CallAsList("quest.get_user_quest", NORMAL, cb, is_first);
    public struct get_user_quest_res
    {
        public rk.UserQuest[]? _0; public readonly rk.UserQuest[]? list => _0;
        public int[]? _1; public readonly int[]? reward_done_list => _1;
        public long _2; public readonly long bef_reset_at => _2;
    }

    public static void get_user_quest_by_hero_idx(Session session, long hero_idx,
        Action<get_user_quest_by_hero_idx_res, APIError?> cb)
        => session.CallAsList("quest.get_user_quest_by_hero_idx", NORMAL, cb, hero_idx);
    public struct get_user_quest_by_hero_idx_res
    {
        public rk.UserQuest[]? _0; public readonly rk.UserQuest[]? list => _0;
        public int[]? _1; public readonly int[]? reward_done_list => _1;
    }

    public static void check_have_quest(Session session, int quest_idx, int quest_order,
        Action<check_have_quest_res, APIError?> cb)
        => session.CallAsList("quest.check_have_quest", NORMAL, cb, quest_idx, quest_order);
    public struct check_have_quest_res { public bool _0; public readonly bool ret => _0; }

    public static void load_quest_condition(Session session, int quest_idx, int quest_order,
        Action<load_quest_condition_res, APIError?> cb)
        => session.CallAsList("quest.load_quest_condition", NORMAL, cb, quest_idx, quest_order);
    public struct load_quest_condition_res { public bool _0; public readonly bool ret => _0; }

    public static void recieve_quest(Session session, int quest_idx, int quest_order, Action<recieve_quest_res, APIError?> cb)
        => session.CallAsList("quest.recieve_quest", NORMAL, cb, quest_idx, quest_order);
    public struct recieve_quest_res { public bool _0; public readonly bool ret => _0; }

    public static void quest_done(Session session, int quest_idx, int quest_order, Action<quest_done_res, APIError?> cb)
        => session.CallAsList("quest.quest_done", NORMAL, cb, quest_idx, quest_order);
    public struct quest_done_res { public bool _0; public readonly bool ret => _0; }

    public static void quest_receive_reward(Session session, int quest_idx, int quest_order,
        Action<quest_receive_reward_res, APIError?> cb)
        => session.CallAsList("quest.quest_receive_reward", NORMAL, cb, quest_idx, quest_order);
    public struct quest_receive_reward_res { public bool _0; public readonly bool ret => _0; }

    public static void give_up_quest(Session session, int quest_idx, Action<give_up_quest_res, APIError?> cb)
        => session.CallAsList("quest.give_up_quest", NORMAL, cb, quest_idx);
    public struct give_up_quest_res { public bool _0; public readonly bool ret => _0; }

    public static void reset_quest_by_stage_exit(Session session, int stage_idx,
        Action<reset_quest_by_stage_exit_res, APIError?> cb)
        => session.CallAsList("quest.reset_quest_by_stage_exit", NORMAL, cb, stage_idx);
    public struct reset_quest_by_stage_exit_res { public bool _0; public readonly bool ret => _0; }

    public static void send_share_quest_done(Session session, int quest_idx, int quest_order,
        Action<send_share_quest_done_res, APIError?> cb)
        => session.CallAsList("quest.send_share_quest_done", NORMAL, cb, quest_idx, quest_order);
    public struct send_share_quest_done_res { public bool _0; public readonly bool ret => _0; }

    public static void share_quest_done(Session session, int quest_idx, int quest_order,
        Action<share_quest_done_res, APIError?> cb)
        => session.CallAsList("quest.share_quest_done", NORMAL, cb, quest_idx, quest_order);
    public struct share_quest_done_res { public bool _0; public readonly bool ret => _0; }

    // --- Loading achievements and claiming their rewards

    public static void get_user_achievement(Session session, Action<get_user_achievement_res, APIError?> cb)
        => session.CallAsList("quest.get_user_achievement", NORMAL, cb);
    public struct get_user_achievement_res { public rk.UserAchievement[]? _0; public readonly rk.UserAchievement[]? list => _0; }

    public static void get_update_user_achievement(Session session, long last,
        Action<get_update_user_achievement_res, APIError?> cb)
        => session.CallAsList("quest.get_update_user_achievement", NORMAL, cb, last);
    public struct get_update_user_achievement_res
    {
        public rk.UserAchievement[]? _0;
        public readonly rk.UserAchievement[]? list => _0;
    }

    public static void get_user_reset_update_achievement(Session session,
        Action<get_user_reset_update_achievement_res, APIError?> cb)
        => session.CallAsList("quest.get_user_reset_update_achievement", NORMAL, cb);
    public struct get_user_reset_update_achievement_res { public bool _0; public readonly bool result => _0; }

    public static void get_guild_achievement(Session session, Action<get_guild_achievement_res, APIError?> cb)
        => session.CallAsList("quest.get_guild_achievement", NORMAL, cb);
    public struct get_guild_achievement_res { public rk.UserAchievement[]? _0; public readonly rk.UserAchievement[]? list => _0; }

    public static void receive_achievement_reward(Session session, int achievement_idx,
        Action<receive_achievement_reward_res, APIError?> cb)
        => session.CallAsList("quest.receive_achievement_reward", NORMAL, cb, achievement_idx);
    public struct receive_achievement_reward_res
    {
        public bool _0; public readonly bool ret => _0;
        public string? _1; public readonly string? status => _1;
        public int _2; public readonly int order => _2;
        public int _3; public readonly int newBattlePower => _3;
        public long _4; public readonly long now_value => _4;
        public int _5; public readonly int summary_cnt => _5;
    }

    public static void set_achieve_push_status(Session session, bool push, Action<set_achieve_push_status_res, APIError?> cb)
        => session.CallAsList("quest.set_achieve_push_status", NORMAL, cb, push);
    public struct set_achieve_push_status_res { public bool _0; public readonly bool ret => _0; }

    // --- Sets of items that the player collects for a reward

    public static void get_user_collection(Session session, bool is_first, Action<get_user_collection_res, APIError?> cb)
        => session.CallAsList("quest.get_user_collection", NORMAL, cb, is_first);
    public struct get_user_collection_res
    {
        public rk.UserCollection[]? _0; public readonly rk.UserCollection[]? list => _0;
        public bool _1; public readonly bool ret => _1;
    }

    public static void get_user_collection_summary(Session session, bool is_first,
        Action<get_user_collection_summary_res, APIError?> cb)
        => session.CallAsList("quest.get_user_collection_summary", NORMAL, cb, is_first);
    public struct get_user_collection_summary_res
    {
        public rk.UserCollectionSummary[]? _0; public readonly rk.UserCollectionSummary[]? list => _0;
        public bool _1; public readonly bool ret => _1;
    }

    public static void recieve_user_collection_reward(Session session, int collection_idx,
        Action<recieve_user_collection_reward_res, APIError?> cb)
        => session.CallAsList("quest.recieve_user_collection_reward", NORMAL, cb, collection_idx);
    public struct recieve_user_collection_reward_res
    {
        public rk.UserCollection? _0; public readonly rk.UserCollection? user_collection => _0;
        public bool _1; public readonly bool ret => _1;
    }
}
