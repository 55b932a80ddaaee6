using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for the player: sign-in, profile, changes of stage and channel, chat, server events.</summary>
public static class user
{
    // Sign-in, and the queue for entering a full world

    public static void ready_user(Session session, long userSeq, int worldId, Action<ready_user_res, APIError?> cb)
        => session.CallAsList("user.ready_user", NORMAL, cb, userSeq, worldId);
    public struct ready_user_res
    {
        public int _0; public readonly int readyCount => _0;
        public int _1; public readonly int waitSec => _1;
    }

    public static void get_ready_user_count(Session session, Action<get_ready_user_count_res, APIError?> cb)
        => session.CallAsList("user.get_ready_user_count", NORMAL, cb);
    public struct get_ready_user_count_res { public int _0; public readonly int readyCount => _0; }

    public static void cancel_ready(Session session, Action<cancel_ready_res, APIError?> cb)
        => session.CallAsList("user.cancel_ready", NORMAL, cb);
    public struct cancel_ready_res;

    public static void quit(Session session, bool isForce, bool isReadyUser, Action<quit_res, APIError?> cb)
        => session.CallAsList("user.quit", NORMAL, cb, isForce, isReadyUser);
    public struct quit_res;

    /// <summary>Signs in. This is the only call with an encrypted body, because it contains the token.</summary>
    public static void cipher_login(Session session, long userSeq, string? userName, int world_id, string? pid,
        string? common_log_str, string? token, Action<cipher_login_res, APIError?> cb)
        => session.CallAsList("user.cipher_login", CIPHER, cb, userSeq, userName, world_id, pid, common_log_str, token);
    public struct cipher_login_res
    {
        public rk.UserInfo? _0; public readonly rk.UserInfo? info => _0;
        public string? _1; public readonly string? bg_name => _1;
    }

    public static void verify_token(Session session, string? zone, string? pid, string? token,
        Action<verify_token_res, APIError?> cb)
        => session.CallAsList("user.verify_token", NORMAL, cb, zone, pid, token);
    public struct verify_token_res;

    public static void get_lastlogin_user(Session session, string? pid, Action<get_lastlogin_user_res, APIError?> cb)
        => session.CallAsList("user.get_lastlogin_user", NORMAL, cb, pid);
    public struct get_lastlogin_user_res
    {
        public rk.UserLastLoginInfo? _0;
        public readonly rk.UserLastLoginInfo? userLastLoginInfo => _0;
    }

    // Calls about the player's profile, currencies, options and rewards

    public static void get_user_info(Session session, Action<get_user_info_res, APIError?> cb)
        => session.CallAsList("user.get_user_info", NORMAL, cb);
    public struct get_user_info_res { public rk.UserInfo? _0; public readonly rk.UserInfo? info => _0; }

    public static void get_user_info_by_unit_seq(Session session, long unit_seq,
        Action<get_user_info_by_unit_seq_res, APIError?> cb)
        => session.CallAsList("user.get_user_info_by_unit_seq", NORMAL, cb, unit_seq);
    public struct get_user_info_by_unit_seq_res
    {
        public rk.UserInfo? _0; public readonly rk.UserInfo? userInfo => _0;
        public rk.UnitInfo? _1; public readonly rk.UnitInfo? unitInfo => _1;
        public rk.Guild? _2; public readonly rk.Guild? guildInfo => _2;
        public rk.RankInfo? _3; public readonly rk.RankInfo? arena_rankInfo => _3;
        public rk.RankInfo? _4; public readonly rk.RankInfo? field_rankInfo => _4;
    }

    public static void get_user_info_by_user_seq(Session session, long user_seq, long hero_idx,
        Action<get_user_info_by_user_seq_res, APIError?> cb)
        => session.CallAsList("user.get_user_info_by_user_seq", NORMAL, cb, user_seq, hero_idx);
    public struct get_user_info_by_user_seq_res
    {
        public rk.UserInfo? _0; public readonly rk.UserInfo? userInfo => _0;
        public rk.UnitInfo? _1; public readonly rk.UnitInfo? unitInfo => _1;
        public rk.Guild? _2; public readonly rk.Guild? guildInfo => _2;
        public rk.RankInfo? _3; public readonly rk.RankInfo? arena_rankInfo => _3;
        public rk.RankInfo? _4; public readonly rk.RankInfo? field_rankInfo => _4;
    }

    public static void user_resource_list(Session session, Action<user_resource_list_res, APIError?> cb)
        => session.CallAsList("user.user_resource_list", NORMAL, cb);
    public struct user_resource_list_res { public rk.UserResource[]? _0; public readonly rk.UserResource[]? list => _0; }

    public static void set_game_option(Session session, string? key, Action<set_game_option_res, APIError?> cb)
        => session.CallAsList("user.set_game_option", NORMAL, cb, key);
    public struct set_game_option_res { public rk.UserInfo? _0; public readonly rk.UserInfo? user_info => _0; }

    public static void user_achieve_level_up(Session session, Action<user_achieve_level_up_res, APIError?> cb)
        => session.CallAsList("user.user_achieve_level_up", NORMAL, cb);
    public struct user_achieve_level_up_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int newBattlePower => _1;
    }

    public static void receive_vip_reward(Session session, int select_vip_lv, Action<receive_vip_reward_res, APIError?> cb)
        => session.CallAsList("user.receive_vip_reward", NORMAL, cb, select_vip_lv);
    public struct receive_vip_reward_res { public bool _0; public readonly bool result => _0; }

    public static void get_guide_kit_reward(Session session, string? guide_key, Action<get_guide_kit_reward_res, APIError?> cb)
        => session.CallAsList("user.get_guide_kit_reward", NORMAL, cb, guide_key);
    public struct get_guide_kit_reward_res { public bool _0; public readonly bool ret => _0; }

    public static void check_contents_block(Session session, string? contentsName, Action<check_contents_block_res, APIError?> cb)
        => session.CallAsList("user.check_contents_block", NORMAL, cb, contentsName);
    public struct check_contents_block_res;

    public static void get_user_change_event(Session session, string? data, Action<get_user_change_event_res, APIError?> cb)
        => session.CallAsList("user.get_user_change_event", NORMAL, cb, data);
    public struct get_user_change_event_res
    {
        public rk.UserWorldSummary[]? _0;
        public readonly rk.UserWorldSummary[]? ret => _0;
    }

    public static void get_user_change_event_strvalue(Session session, string? data,
        Action<get_user_change_event_strvalue_res, APIError?> cb)
        => session.CallAsList("user.get_user_change_event_strvalue", NORMAL, cb, data);
    public struct get_user_change_event_strvalue_res
    {
        public rk.UserWorldSummary[]? _0;
        public readonly rk.UserWorldSummary[]? ret => _0;
    }

    // Stages and channels

    public static void enter_field(Session session, int stage_idx, int q_idx, Action<enter_field_res, APIError?> cb)
        => session.CallAsList("user.enter_field", NORMAL, cb, stage_idx, q_idx);
    public struct enter_field_res
    {
        public bool _0; public readonly bool ret => _0;
        public bool _1; public readonly bool q_load => _1;
        public uint _2; public readonly uint battleServerId => _2;
        public int _3; public readonly int currChannelNum => _3;
        public string? _4; public readonly string? bg_name => _4;
    }

    public static void enter_lobby(Session session, bool doExitGuildTown, Action<enter_lobby_res, APIError?> cb)
        => session.CallAsList("user.enter_lobby", NORMAL, cb, doExitGuildTown);
    public struct enter_lobby_res
    {
        public bool _0; public readonly bool ret => _0;
        public bool _1; public readonly bool q_load => _1;
        public int _2; public readonly int stageIdx => _2;
        public uint _3; public readonly uint battleServerId => _3;
        public int _4; public readonly int currChannelNum => _4;
        public string? _5; public readonly string? bg_name => _5;
    }

    public static void enter_guild(Session session, Action<enter_guild_res, APIError?> cb)
        => session.CallAsList("user.enter_guild", NORMAL, cb);
    public struct enter_guild_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int stageIdx => _1;
        public uint _2; public readonly uint battleServerId => _2;
        public string? _3; public readonly string? bg_name => _3;
    }

    public static void follow_enter(Session session, long follow_seq, Action<follow_enter_res, APIError?> cb)
        => session.CallAsList("user.follow_enter", NORMAL, cb, follow_seq);
    public struct follow_enter_res
    {
        public bool _0; public readonly bool ret => _0;
        public bool _1; public readonly bool q_load => _1;
        public int _2; public readonly int stageIdx => _2;
        public uint _3; public readonly uint battleServerId => _3;
        public int _4; public readonly int currChannelNum => _4;
        public string? _5; public readonly string? bg_name => _5;
    }

    public static void warp_to(Session session, int stage_idx, int npc_idx, int mob_idx, long target_seq,
        Action<warp_to_res, APIError?> cb)
        => session.CallAsList("user.warp_to", NORMAL, cb, stage_idx, npc_idx, mob_idx, target_seq);
    public struct warp_to_res
    {
        public bool _0; public readonly bool result => _0;
        public bool _1; public readonly bool q_load => _1;
        public bool _2; public readonly bool sameStage => _2;
        public uint _3; public readonly uint battleServerId => _3;
        public int _4; public readonly int chNum => _4;
        public string? _5; public readonly string? bg_name => _5;
        public bool _6; public readonly bool itemUsed => _6;
    }

    public static void give_up(Session session, Action<give_up_res, APIError?> cb)
        => session.CallAsList("user.give_up", NORMAL, cb);
    public struct give_up_res;

    public static void enter_first(Session session, Action<enter_first_res, APIError?> cb)
        => session.CallAsList("user.enter_first", NORMAL, cb);
    public struct enter_first_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int stageIdx => _1;
    }

    public static void get_field(Session session, Action<get_field_res, APIError?> cb)
        => session.CallAsList("user.get_field", NORMAL, cb);
    public struct get_field_res { public int _0; public readonly int stageIdx => _0; }

    public static void user_continue_play(Session session, Action<user_continue_play_res, APIError?> cb)
        => session.CallAsList("user.user_continue_play", NORMAL, cb);
    public struct user_continue_play_res { public bool _0; public readonly bool result => _0; }

    public static void change_channel(Session session, int stage_idx, int channelNum, Action<change_channel_res, APIError?> cb)
        => session.CallAsList("user.change_channel", NORMAL, cb, stage_idx, channelNum);
    public struct change_channel_res
    {
        public bool _0; public readonly bool ret => _0;
        public uint _1; public readonly uint battleServerId => _1;
        public int _2; public readonly int currChannelNum => _2;
        public string? _3; public readonly string? bg_name => _3;
    }

    public static void get_channel_info(Session session, int stageIdx, int chNum, Action<get_channel_info_res, APIError?> cb)
        => session.CallAsList("user.get_channel_info", NORMAL, cb, stageIdx, chNum);
    public struct get_channel_info_res { public int _0; public readonly int userCount => _0; }

    public static void get_recommend_channel_list(Session session, int stageIdx, int curChNum,
        Action<get_recommend_channel_list_res, APIError?> cb)
        => session.CallAsList("user.get_recommend_channel_list", NORMAL, cb, stageIdx, curChNum);
    public struct get_recommend_channel_list_res
    {
        public rk.ChannelInfo[]? _0; public readonly rk.ChannelInfo[]? list => _0;
        public int _1; public readonly int channelCount => _1;
    }

    // Chat, advertisements and loot dice

    public static void send_chat_msg(Session session, string? channel1, long to_user, string? msg, string? emoticon_key,
        Action<send_chat_msg_res, APIError?> cb)
        => session.CallAsList("user.send_chat_msg", NORMAL, cb, channel1, to_user, msg, emoticon_key);
    public struct send_chat_msg_res
    {
        public bool _0; public readonly bool ret => _0;
        public bool _1; public readonly bool useItem => _1;
    }

    public static void change_chat_channel(Session session, string? channel1, string? channel2,
        Action<change_chat_channel_res, APIError?> cb)
        => session.CallAsList("user.change_chat_channel", NORMAL, cb, channel1, channel2);
    public struct change_chat_channel_res { public bool _0; public readonly bool ret => _0; }

    public static void send_advertisement(Session session, int stage_idx, string? ads_type,
        Action<send_advertisement_res, APIError?> cb)
        => session.CallAsList("user.send_advertisement", NORMAL, cb, stage_idx, ads_type);
    public struct send_advertisement_res { public bool _0; public readonly bool ret => _0; }

    public static void do_dice(Session session, string? dice_key, Action<do_dice_res, APIError?> cb)
        => session.CallAsList("user.do_dice", NORMAL, cb, dice_key);
    public struct do_dice_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int dice_no => _1;
    }

    public static void giveup_dice(Session session, string? dice_key, Action<giveup_dice_res, APIError?> cb)
        => session.CallAsList("user.giveup_dice", NORMAL, cb, dice_key);
    public struct giveup_dice_res { public bool _0; public readonly bool ret => _0; }

    // Events for all players, such as attendance rewards and hours with bonuses

    public static void get_all_access_event_info(Session session, string? data,
        Action<get_all_access_event_info_res, APIError?> cb)
        => session.CallAsList("user.get_all_access_event_info", NORMAL, cb, data);
    public struct get_all_access_event_info_res { public rk.EVENT_CHECK? _0; public readonly rk.EVENT_CHECK? retStruct => _0; }

    public static void get_conflict_buff_info(Session session, string? data, Action<get_conflict_buff_info_res, APIError?> cb)
        => session.CallAsList("user.get_conflict_buff_info", NORMAL, cb, data);
    public struct get_conflict_buff_info_res { public rk.CONFLICT? _0; public readonly rk.CONFLICT? ret => _0; }

    public static void get_event_reward_info(Session session, string? data, Action<get_event_reward_info_res, APIError?> cb)
        => session.CallAsList("user.get_event_reward_info", NORMAL, cb, data);
    public struct get_event_reward_info_res { public rk.Lua1? _0; public readonly rk.Lua1? retStruct => _0; }

    public static void get_hottime_booster_info(Session session, string? data, Action<get_hottime_booster_info_res, APIError?> cb)
        => session.CallAsList("user.get_hottime_booster_info", NORMAL, cb, data);
    public struct get_hottime_booster_info_res { public rk.IconInfo? _0; public readonly rk.IconInfo? icon_info => _0; }

    public static void get_user_lvup_event(Session session, string? data, Action<get_user_lvup_event_res, APIError?> cb)
        => session.CallAsList("user.get_user_lvup_event", NORMAL, cb, data);
    public struct get_user_lvup_event_res { public rk.UserWorldSummary[]? _0; public readonly rk.UserWorldSummary[]? ret => _0; }

    public static void get_user_world_summary_event(Session session, string? data,
        Action<get_user_world_summary_event_res, APIError?> cb)
        => session.CallAsList("user.get_user_world_summary_event", NORMAL, cb, data);
    public struct get_user_world_summary_event_res
    {
        public rk.UserWorldSummary[]? _0;
        public readonly rk.UserWorldSummary[]? ret => _0;
    }

    public static void list_chool_check(Session session, string? data, Action<list_chool_check_res, APIError?> cb)
        => session.CallAsList("user.list_chool_check", NORMAL, cb, data);
    public struct list_chool_check_res { public string? _0; public readonly string? ret => _0; }

    public static void receive_event_reward(Session session, string? data, Action<receive_event_reward_res, APIError?> cb)
        => session.CallAsList("user.receive_event_reward", NORMAL, cb, data);
    public struct receive_event_reward_res { public rk.Lua1? _0; public readonly rk.Lua1? retStruct => _0; }

    public static void receive_item_change_event(Session session, int event_seq,
        Action<receive_item_change_event_res, APIError?> cb)
        => session.CallAsList("user.receive_item_change_event", NORMAL, cb, event_seq);
    public struct receive_item_change_event_res
    {
        public bool _0; public readonly bool ret => _0;
        public rk.Reward[]? _1; public readonly rk.Reward[]? received_rewards => _1;
    }

    public static void receive_lvup_event(Session session, int event_seq, Action<receive_lvup_event_res, APIError?> cb)
        => session.CallAsList("user.receive_lvup_event", NORMAL, cb, event_seq);
    public struct receive_lvup_event_res { public bool _0; public readonly bool ret => _0; }

    public static void receive_summary_event(Session session, int event_seq, Action<receive_summary_event_res, APIError?> cb)
        => session.CallAsList("user.receive_summary_event", NORMAL, cb, event_seq);
    public struct receive_summary_event_res { public bool _0; public readonly bool ret => _0; }

    // Requests for the items that tutorials give to the player

    public static void add_tutorial_crystal_equip_item(Session session, string? data,
        Action<add_tutorial_crystal_equip_item_res, APIError?> cb)
        => session.CallAsList("user.add_tutorial_crystal_equip_item", NORMAL, cb, data);
    public struct add_tutorial_crystal_equip_item_res { public string[]? _0; public readonly string[]? item_seq_arr => _0; }

    public static void add_tutorial_item(Session session, string? data, Action<add_tutorial_item_res, APIError?> cb)
        => session.CallAsList("user.add_tutorial_item", NORMAL, cb, data);
    public struct add_tutorial_item_res { public string[]? _0; public readonly string[]? item_seq_arr => _0; }

    public static void add_tutorial_level_up_item(Session session, string? data,
        Action<add_tutorial_level_up_item_res, APIError?> cb)
        => session.CallAsList("user.add_tutorial_level_up_item", NORMAL, cb, data);
    public struct add_tutorial_level_up_item_res { public string[]? _0; public readonly string[]? item_seq_arr => _0; }

    public static void add_tutorial_tier_item(Session session, string? data, Action<add_tutorial_tier_item_res, APIError?> cb)
        => session.CallAsList("user.add_tutorial_tier_item", NORMAL, cb, data);
    public struct add_tutorial_tier_item_res { public string[]? _0; public readonly string[]? item_idx_arr => _0; }

    public static void add_tutorial_upgrade_item(Session session, string? data,
        Action<add_tutorial_upgrade_item_res, APIError?> cb)
        => session.CallAsList("user.add_tutorial_upgrade_item", NORMAL, cb, data);
    public struct add_tutorial_upgrade_item_res { public string[]? _0; public readonly string[]? item_idx_arr => _0; }
}
