/*
 * Sends the guild requests of the client. Each method hands its own name with the prefix "guild.",
 * the packet type NORMAL, the callback and then its remaining parameters, in their declared order,
 * to Session.CallAsList. Nothing is returned directly: the outcome arrives in the callback as a
 * reply struct and an optional APIError. A reply keeps its values in fields numbered by position,
 * and readonly properties give them names, so callers should read the names. No state is kept and
 * no argument is checked here, so limits, costs and ranks have to be tested by the caller or the
 * server.
 */
using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Guilds: members, staff, growth, sieges and wars.</summary>
public static class guild
{
    // Guilds and their members

    public static void get_guild_info(Session session, Action<get_guild_info_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_info", NORMAL, cb);
    /// <summary>
    /// The field numbers are the positions of the values, so inserting or reordering a field shifts
    /// the meaning of those after it. The guild and the member record are separate and either can
    /// be null, so test both before use.
    /// </summary>
    public struct get_guild_info_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.Guild? _1; public readonly rk.Guild? guildInfo => _1;
        public rk.GuildMember? _2; public readonly rk.GuildMember? myGuildMemberInfo => _2;
    }

    /// <summary>
    /// Takes the guild explicitly, unlike get_guild_info, so the caller decides whose members are
    /// listed.
    /// </summary>
    public static void get_member_list(Session session, long guild_seq, Action<get_member_list_res, APIError?> cb)
        => session.CallAsList("guild.get_member_list", NORMAL, cb, guild_seq);
    public struct get_member_list_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.GuildMember[]? _1; public readonly rk.GuildMember[]? list => _1;
    }

    /// <summary>
    /// Both numbers are of type long, so swapping guild and member would still compile. Keep the
    /// guild first, as in the other calls that take both.
    /// </summary>
    public static void get_member_info(Session session, long guild_seq, long member_seq,
        Action<get_member_info_res, APIError?> cb)
        => session.CallAsList("guild.get_member_info", NORMAL, cb, guild_seq, member_seq);
    public struct get_member_info_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.GuildMember? _1; public readonly rk.GuildMember? info => _1;
    }

    public static void get_member_online_cnt(Session session, Action<get_member_online_cnt_res, APIError?> cb)
        => session.CallAsList("guild.get_member_online_cnt", NORMAL, cb);
    /// <summary>
    /// Carries no success flag. A default reply reads as 0 members online, so look at the APIError
    /// before trusting the count.
    /// </summary>
    public struct get_member_online_cnt_res { public int _0; public readonly int onlineCnt => _0; }

    public static void get_other_guild_info(Session session, long guild_seq, Action<get_other_guild_info_res, APIError?> cb)
        => session.CallAsList("guild.get_other_guild_info", NORMAL, cb, guild_seq);
    /// <summary>
    /// Like get_guild_info_res but without a member record, as the request names a guild and no
    /// member.
    /// </summary>
    public struct get_other_guild_info_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.Guild? _1; public readonly rk.Guild? guildInfo => _1;
    }

    public static void get_other_guild_name(Session session, long guild_seq, Action<get_other_guild_name_res, APIError?> cb)
        => session.CallAsList("guild.get_other_guild_name", NORMAL, cb, guild_seq);
    /// <summary>
    /// The name record takes position 0, where many other replies have their flag. Whether a name
    /// was found shows only in its being null or not.
    /// </summary>
    public struct get_other_guild_name_res { public rk.GuildName? _0; public readonly rk.GuildName? guild_name => _0; }

    public static void recommend_guild(Session session, Action<recommend_guild_res, APIError?> cb)
        => session.CallAsList("guild.recommend_guild", NORMAL, cb);
    public struct recommend_guild_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.Guild[]? _1; public readonly rk.Guild[]? list => _1;
    }

    /// <summary>
    /// The name is passed on as it is, even if null or empty, so a caller that wants a minimum
    /// length must test it first.
    /// </summary>
    public static void find_guild(Session session, string? name, Action<find_guild_res, APIError?> cb)
        => session.CallAsList("guild.find_guild", NORMAL, cb, name);
    public struct find_guild_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.Guild[]? _1; public readonly rk.Guild[]? list => _1;
    }

    /// <summary>Checks a guild name. `result` is true if the name is already taken.</summary>
    public static void check_guild_name(Session session, string? guild_name, Action<check_guild_name_res, APIError?> cb)
        => session.CallAsList("guild.check_guild_name", NORMAL, cb, guild_name);
    /// <summary>
    /// Here true is the bad news. A default reply holds false, which reads as a free name, so test
    /// the APIError before accepting the name.
    /// </summary>
    public struct check_guild_name_res { public bool _0; public readonly bool result => _0; }

    public static void create_guild(Session session, string? guild_name, string? join_type,
        Action<create_guild_res, APIError?> cb)
        => session.CallAsList("guild.create_guild", NORMAL, cb, guild_name, join_type);
    /// <summary>
    /// Tells only whether the guild was created. The new guild's record isn't part of the reply and
    /// needs a call such as get_guild_info.
    /// </summary>
    public struct create_guild_res { public bool _0; public readonly bool result => _0; }

    public static void delete_guild(Session session, long guild_seq, Action<delete_guild_res, APIError?> cb)
        => session.CallAsList("guild.delete_guild", NORMAL, cb, guild_seq);
    public struct delete_guild_res { public bool _0; public readonly bool result => _0; }

    /// <summary>
    /// Names neither guild nor member, so the session alone has to tell who leaves. To remove
    /// somebody else, use kick_member, which names both.
    /// </summary>
    public static void leave_guild(Session session, Action<leave_guild_res, APIError?> cb)
        => session.CallAsList("guild.leave_guild", NORMAL, cb);
    public struct leave_guild_res { public bool _0; public readonly bool result => _0; }

    /// <summary>
    /// Two long values again, guild first and member second. The compiler can't notice an exchange.
    /// </summary>
    public static void kick_member(Session session, long guild_seq, long member_seq, Action<kick_member_res, APIError?> cb)
        => session.CallAsList("guild.kick_member", NORMAL, cb, guild_seq, member_seq);
    public struct kick_member_res { public bool _0; public readonly bool result => _0; }

    // Applications and invitations

    /// <summary>Applies to join a guild if `req_from` is "U", or invites a player to it if `req_from` is "G". If the
    /// reply's `joinType` is "IMMEDIATE", the player has joined at once.</summary>
    public static void request_join(Session session, long guild_seq, long target_seq, string? req_from, string? message,
        Action<request_join_res, APIError?> cb)
        => session.CallAsList("guild.request_join", NORMAL, cb, guild_seq, target_seq, req_from, message);
    /// <summary>
    /// `result` alone doesn't tell whether the player is now a member. Read `joinType` too, and
    /// allow for null.
    /// </summary>
    public struct request_join_res
    {
        public bool _0; public readonly bool result => _0;
        public string? _1; public readonly string? joinType => _1;
    }

    /// <summary>
    /// Withdraws the player's own application, so only the guild is named. cancel_invite is the
    /// counterpart on the guild's side and names the invited member as well.
    /// </summary>
    public static void cancel_request(Session session, long guild_seq, Action<cancel_request_res, APIError?> cb)
        => session.CallAsList("guild.cancel_request", NORMAL, cb, guild_seq);
    public struct cancel_request_res { public bool _0; public readonly bool result => _0; }

    /// <summary>Loads the guilds that the player has applied to ("REQUESTED"), or that invite him
    /// ("INVITED").</summary>
    public static void get_user_guild_req(Session session, string? status, Action<get_user_guild_req_res, APIError?> cb)
        => session.CallAsList("guild.get_user_guild_req", NORMAL, cb, status);
    /// <summary>
    /// The entries are plain guild records, and the reply doesn't repeat the requested status. A
    /// caller that loads both lists has to remember which callback belongs to which.
    /// </summary>
    public struct get_user_guild_req_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.Guild[]? _1; public readonly rk.Guild[]? list => _1;
    }

    public static void accept_invite(Session session, long guild_seq, Action<accept_invite_res, APIError?> cb)
        => session.CallAsList("guild.accept_invite", NORMAL, cb, guild_seq);
    /// <summary>
    /// Returns the joined guild's record along with the flag, so the caller can show it without a
    /// further request. The record can still be null.
    /// </summary>
    public struct accept_invite_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.Guild? _1; public readonly rk.Guild? guildInfo => _1;
    }

    public static void reject_invite(Session session, long guild_seq, Action<reject_invite_res, APIError?> cb)
        => session.CallAsList("guild.reject_invite", NORMAL, cb, guild_seq);
    public struct reject_invite_res { public bool _0; public readonly bool result => _0; }

    /// <summary>Loads the players who have applied to the guild ("REQUESTED"), or whom it has invited
    /// ("INVITED").</summary>
    public static void get_guild_req_member_list(Session session, long guild_seq, string? status,
        Action<get_guild_req_member_list_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_req_member_list", NORMAL, cb, guild_seq, status);
    /// <summary>
    /// Mirrors get_user_guild_req_res from the guild's side: the same two statuses, but the entries
    /// are members instead of guilds. Here too the status isn't in the reply.
    /// </summary>
    public struct get_guild_req_member_list_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.GuildMember[]? _1; public readonly rk.GuildMember[]? list => _1;
    }

    /// <summary>
    /// Only the applicant is named. The guild isn't an argument, so it can only follow from the
    /// session, while cancel_invite has to be given it.
    /// </summary>
    public static void accept_request(Session session, long member_seq, Action<accept_request_res, APIError?> cb)
        => session.CallAsList("guild.accept_request", NORMAL, cb, member_seq);
    public struct accept_request_res { public bool _0; public readonly bool result => _0; }

    public static void reject_request(Session session, long member_seq, Action<reject_request_res, APIError?> cb)
        => session.CallAsList("guild.reject_request", NORMAL, cb, member_seq);
    public struct reject_request_res { public bool _0; public readonly bool result => _0; }

    public static void cancel_invite(Session session, long guild_seq, long member_seq, Action<cancel_invite_res, APIError?> cb)
        => session.CallAsList("guild.cancel_invite", NORMAL, cb, guild_seq, member_seq);
    public struct cancel_invite_res { public bool _0; public readonly bool result => _0; }

    // Ranks, settings, level and emblem of a guild

    /// <summary>Appoints a member. `position` is 2 for the master and 1 for a sub-master.</summary>
    public static void appoint_position(Session session, long guild_seq, long target_seq, int position,
        Action<appoint_position_res, APIError?> cb)
        => session.CallAsList("guild.appoint_position", NORMAL, cb, guild_seq, target_seq, position);
    public struct appoint_position_res { public bool _0; public readonly bool result => _0; }

    /// <summary>
    /// Changes the setting that create_guild sets at the start. No guild is named here, nor in
    /// set_notice, in contrast to guild_level_up and set_emblem.
    /// </summary>
    public static void set_join_type(Session session, string? join_type, Action<set_join_type_res, APIError?> cb)
        => session.CallAsList("guild.set_join_type", NORMAL, cb, join_type);
    public struct set_join_type_res { public bool _0; public readonly bool result => _0; }

    public static void set_notice(Session session, string? notice, Action<set_notice_res, APIError?> cb)
        => session.CallAsList("guild.set_notice", NORMAL, cb, notice);
    public struct set_notice_res { public bool _0; public readonly bool result => _0; }

    public static void guild_level_up(Session session, long guild_seq, Action<guild_level_up_res, APIError?> cb)
        => session.CallAsList("guild.guild_level_up", NORMAL, cb, guild_seq);
    /// <summary>
    /// The new level and the remaining funds aren't in the reply. A display that shows them needs
    /// fresh data after a success.
    /// </summary>
    public struct guild_level_up_res { public bool _0; public readonly bool result => _0; }

    public static void get_guild_resource(Session session, long guild_seq, Action<get_guild_resource_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_resource", NORMAL, cb, guild_seq);
    /// <summary>
    /// Both amounts are long, so exchanging the two positions would compile and quietly show one as
    /// the other. A default reply gives 0 for both, which only the flag and the error tell apart
    /// from an empty store.
    /// </summary>
    public struct get_guild_resource_res
    {
        public bool _0; public readonly bool result => _0;
        public long _1; public readonly long GUILD_GLD => _1;
        public long _2; public readonly long GUILD_EXP => _2;
    }

    public static void get_emblem_list(Session session, long guild_seq, Action<get_emblem_list_res, APIError?> cb)
        => session.CallAsList("guild.get_emblem_list", NORMAL, cb, guild_seq);
    public struct get_emblem_list_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.GuildEmblem[]? _1; public readonly rk.GuildEmblem[]? list => _1;
    }

    /// <summary>
    /// The emblem is an int and the guild a long, so passing long and int variables in the wrong
    /// order fails to compile, unlike in kick_member.
    /// </summary>
    public static void set_emblem(Session session, long guild_seq, int emblem_idx, Action<set_emblem_res, APIError?> cb)
        => session.CallAsList("guild.set_emblem", NORMAL, cb, guild_seq, emblem_idx);
    public struct set_emblem_res { public bool _0; public readonly bool result => _0; }

    // Attendance and donations

    public static void check_attendance(Session session, long guild_seq, Action<check_attendance_res, APIError?> cb)
        => session.CallAsList("guild.check_attendance", NORMAL, cb, guild_seq);
    public struct check_attendance_res { public bool _0; public readonly bool result => _0; }

    public static void get_guild_attendance_info(Session session, long guild_seq,
        Action<get_guild_attendance_info_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_attendance_info", NORMAL, cb, guild_seq);
    /// <summary>
    /// Has no success flag, and its first two values are both counts: the current one comes first,
    /// the past one second. `attInfo` can be null while the counts are filled, so test it
    /// separately.
    /// </summary>
    public struct get_guild_attendance_info_res
    {
        public int _0; public readonly int cur_att_cnt => _0;
        public int _1; public readonly int past_att_cnt => _1;
        public rk.GuildAttendance? _2; public readonly rk.GuildAttendance? attInfo => _2;
    }

    public static void receive_attendance_reward(Session session, long guild_seq,
        Action<receive_attendance_reward_res, APIError?> cb)
        => session.CallAsList("guild.receive_attendance_reward", NORMAL, cb, guild_seq);
    /// <summary>
    /// Says only whether the claim succeeded. What was received isn't part of the reply, in
    /// contrast to get_guild_tree_reward_res.
    /// </summary>
    public struct receive_attendance_reward_res { public bool _0; public readonly bool result => _0; }

    public static void get_donation_list(Session session, long guild_seq, Action<get_donation_list_res, APIError?> cb)
        => session.CallAsList("guild.get_donation_list", NORMAL, cb, guild_seq);
    public struct get_donation_list_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.GuildMemberDonate[]? _1; public readonly rk.GuildMemberDonate[]? list => _1;
    }

    // Listing, upgrading and activating the guild's skills

    public static void get_guild_skill_list(Session session, long guild_seq, Action<get_guild_skill_list_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_skill_list", NORMAL, cb, guild_seq);
    /// <summary>
    /// Each entry names the held level by its SKILL_IDX. Costs, effect texts and the next level
    /// aren't sent but looked up in the client's tables by GuildSkillNative's properties, which
    /// yield null or empty text if a row is missing.
    /// </summary>
    public struct get_guild_skill_list_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.GuildSkillNative[]? _1; public readonly rk.GuildSkillNative[]? list => _1;
    }

    /// <summary>
    /// `skill_idx` identifies one level of a skill, because each level has its own row.
    /// GuildSkillSlotController starts the upgrade with the level that is held, not with the one to
    /// be reached.
    /// </summary>
    public static void upgrade_guild_skill(Session session, long guild_seq, int skill_idx,
        Action<upgrade_guild_skill_res, APIError?> cb)
        => session.CallAsList("guild.upgrade_guild_skill", NORMAL, cb, guild_seq, skill_idx);
    public struct upgrade_guild_skill_res { public bool _0; public readonly bool result => _0; }

    /// <summary>
    /// Takes the same kind of index as upgrade_guild_skill, but buys the effect for a limited time
    /// and leaves the level alone.
    /// </summary>
    public static void use_guild_skill(Session session, long guild_seq, int skill_idx, Action<use_guild_skill_res, APIError?> cb)
        => session.CallAsList("guild.use_guild_skill", NORMAL, cb, guild_seq, skill_idx);
    public struct use_guild_skill_res { public bool _0; public readonly bool result => _0; }

    // Caring for the guild's tree, making it grow, and collecting its reward

    public static void get_guild_tree(Session session, long guild_seq, Action<get_guild_tree_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_tree", NORMAL, cb, guild_seq);
    /// <summary>
    /// The record also has the fields in which GuildTreeGrowthController adds up a donation before
    /// it is sent. Keep that in mind when replacing a held record with this one.
    /// </summary>
    public struct get_guild_tree_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.UserGuildTree? _1; public readonly rk.UserGuildTree? info => _1;
    }

    /// <summary>
    /// Sends which action was chosen, not how many points it gives. The number in the client's
    /// toast is worked out locally and isn't confirmed by the reply.
    /// </summary>
    public static void apply_guild_tree_love(Session session, long guild_seq, int action_idx,
        Action<apply_guild_tree_love_res, APIError?> cb)
        => session.CallAsList("guild.apply_guild_tree_love", NORMAL, cb, guild_seq, action_idx);
    public struct apply_guild_tree_love_res { public bool _0; public readonly bool result => _0; }

    /// <summary>
    /// Sends the whole entered amount in one request, not single units. The seconds it saves aren't
    /// sent, so the client's figure is only for its own display and limits.
    /// </summary>
    public static void guild_tree_donate(Session session, long guild_seq, int donate_gld,
        Action<guild_tree_donate_res, APIError?> cb)
        => session.CallAsList("guild.guild_tree_donate", NORMAL, cb, guild_seq, donate_gld);
    public struct guild_tree_donate_res { public bool _0; public readonly bool result => _0; }

    /// <summary>
    /// Starts the growth and names no target level. The client always treats the level after the
    /// current one as the target.
    /// </summary>
    public static void guild_tree_level_up(Session session, long guild_seq, Action<guild_tree_level_up_res, APIError?> cb)
        => session.CallAsList("guild.guild_tree_level_up", NORMAL, cb, guild_seq);
    public struct guild_tree_level_up_res { public bool _0; public readonly bool result => _0; }

    public static void get_guild_tree_reward(Session session, Action<get_guild_tree_reward_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_tree_reward", NORMAL, cb);
    /// <summary>
    /// `item_idx` is 0 in a default reply, so check the flag and the error before looking up the
    /// item.
    /// </summary>
    public struct get_guild_tree_reward_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int item_idx => _1;
    }

    // Sieges of castles: who holds the castles, which guilds take part, and the bids for a place

    public static void get_siege_castle_list(Session session, Action<get_siege_castle_list_res, APIError?> cb)
        => session.CallAsList("guild.get_siege_castle_list", NORMAL, cb);
    /// <summary>
    /// The list sits at position 0 and there is no flag. Null means that no list came, which
    /// differs from an empty list.
    /// </summary>
    public struct get_siege_castle_list_res
    {
        public rk.GuildSiegeCastleInfo[]? _0;
        public readonly rk.GuildSiegeCastleInfo[]? list => _0;
    }

    public static void get_join_siege_guilds_list(Session session, Action<get_join_siege_guilds_list_res, APIError?> cb)
        => session.CallAsList("guild.get_join_siege_guilds_list", NORMAL, cb);
    /// <summary>
    /// The guilds are grouped under an int key. Reading an absent key with the indexer throws, so
    /// use TryGetValue, and test the dictionary itself for null first.
    /// </summary>
    public struct get_join_siege_guilds_list_res
    {
        public bool _0; public readonly bool result => _0;
        public Dictionary<int, rk.GuildSiege[]>? _1; public readonly Dictionary<int, rk.GuildSiege[]>? dic => _1;
    }

    public static void get_siege_bid_info(Session session, long guild_seq, Action<get_siege_bid_info_res, APIError?> cb)
        => session.CallAsList("guild.get_siege_bid_info", NORMAL, cb, guild_seq);
    /// <summary>
    /// A record doesn't prove that a bid was made: GuildSiegeBidInfo counts the guild as having bid
    /// only if BID_VALUE is above 0. Treat a null record as unknown rather than as no bid.
    /// </summary>
    public struct get_siege_bid_info_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.GuildSiegeBidInfo? _1; public readonly rk.GuildSiegeBidInfo? bidInfo => _1;
    }

    /// <summary>
    /// Castle and bid are neighbouring int values, so an exchange compiles and would bid the
    /// castle's number on another castle. Keep the castle first.
    /// </summary>
    public static void siege_bidding(Session session, long guild_seq, int castle_idx, int value,
        Action<siege_bidding_res, APIError?> cb)
        => session.CallAsList("guild.siege_bidding", NORMAL, cb, guild_seq, castle_idx, value);
    public struct siege_bidding_res { public bool _0; public readonly bool result => _0; }

    // Guild war and realm battle

    public static void get_guild_war_ranking(Session session, Action<get_guild_war_ranking_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_war_ranking", NORMAL, cb);
    /// <summary>
    /// Uses the same entry type as get_guild_member_ranking_res, so an entry's type doesn't show
    /// whether it ranks a guild or a member. Keep the two lists apart.
    /// </summary>
    public struct get_guild_war_ranking_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.RankInfo[]? _1; public readonly rk.RankInfo[]? rankInfoList => _1;
    }

    public static void get_guild_member_ranking(Session session, long guild_seq,
        Action<get_guild_member_ranking_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_member_ranking", NORMAL, cb, guild_seq);
    public struct get_guild_member_ranking_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.RankInfo[]? _1; public readonly rk.RankInfo[]? rankInfoList => _1;
    }

    public static void get_guild_war_record_info(Session session, long guild_seq,
        Action<get_guild_war_record_info_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_war_record_info", NORMAL, cb, guild_seq);
    /// <summary>
    /// Combines the guild's rank, a member's record and the state of the reward. `resetLeftSeconds`
    /// is a length of time, not a moment, so a countdown has to start from when the reply arrived.
    /// Both records can be null independently of the numbers.
    /// </summary>
    public struct get_guild_war_record_info_res
    {
        public bool _0; public readonly bool result => _0;
        public rk.RankInfo? _1; public readonly rk.RankInfo? rankInfo => _1;
        public rk.GuildMemberRecord? _2; public readonly rk.GuildMemberRecord? recInfo => _2;
        public int _3; public readonly int rewardRankIdx => _3;
        public double _4; public readonly double resetLeftSeconds => _4;
        public bool _5; public readonly bool received => _5;
    }

    /// <summary>Claims the reward of the last guild war. `rewardRankIdx` is 0 if the claim period is over.</summary>
    public static void get_guild_war_reward(Session session, long guild_seq, Action<get_guild_war_reward_res, APIError?> cb)
        => session.CallAsList("guild.get_guild_war_reward", NORMAL, cb, guild_seq);
    /// <summary>
    /// Repeats the last three values of get_guild_war_record_info_res, but at positions 1 to 3
    /// instead of 3 to 5. Code that used the numbered fields would mix them up, while the names are
    /// the same in both.
    /// </summary>
    public struct get_guild_war_reward_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int rewardRankIdx => _1;
        public double _2; public readonly double resetLeftSeconds => _2;
        public bool _3; public readonly bool received => _3;
    }

    public static void load_guild_rvr_apply_info(Session session, Action<load_guild_rvr_apply_info_res, APIError?> cb)
        => session.CallAsList("guild.load_guild_rvr_apply_info", NORMAL, cb);
    /// <summary>
    /// The value at position 0 is the answer itself, not a sign of success. False can therefore
    /// mean a default reply as well as no application, and the APIError has to tell them apart.
    /// </summary>
    public struct load_guild_rvr_apply_info_res { public bool _0; public readonly bool isApply => _0; }

    public static void load_guild_rvr_info(Session session, Action<load_guild_rvr_info_res, APIError?> cb)
        => session.CallAsList("guild.load_guild_rvr_info", NORMAL, cb);
    /// <summary>
    /// Without a flag, a default reply looks just like a record of 0 wins, 0 draws and 0 losses.
    /// The order is wins, draws, losses, and all three are int, so a mix-up wouldn't be caught.
    /// </summary>
    public struct load_guild_rvr_info_res
    {
        public int _0; public readonly int winCnt => _0;
        public int _1; public readonly int drawCnt => _1;
        public int _2; public readonly int loseCnt => _2;
    }

    // Holding back guild messages during a cut scene

    public static void set_hold_guild_push_message(Session session, int expire,
        Action<set_hold_guild_push_message_res, APIError?> cb)
        => session.CallAsList("guild.set_hold_guild_push_message", NORMAL, cb, expire);
    /// <summary>
    /// Has no values, but the callback's type still needs a reply type. Only the APIError can tell
    /// that the call failed.
    /// </summary>
    public struct set_hold_guild_push_message_res;

    public static void release_hold_guild_push_message(Session session, Action<release_hold_guild_push_message_res, APIError?> cb)
        => session.CallAsList("guild.release_hold_guild_push_message", NORMAL, cb);
    /// <summary>
    /// Empty like the reply to the hold request. Each hold should be matched by a release when the
    /// cut scene ends, and `expire` is passed only with the hold.
    /// </summary>
    public struct release_hold_guild_push_message_res;
}
