using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for found matches and their results, and for holding matches back while the player is
/// busy.</summary>
public static class match
{
    /// <summary>Loads the match that the server has found for the player. `result` in the reply is an `rk.MatchInfo` as
    /// JSON.</summary>
    public static void get_match_info(Session session, string? channel, Action<get_match_info_res, APIError?> cb)
        => session.CallAsList("match.get_match_info", NORMAL, cb, channel);
    public struct get_match_info_res { public string? _0; public readonly string? result => _0; }

    public static void get_result(Session session, string? key, Action<get_result_res, APIError?> cb)
        => session.CallAsList("match.get_result", NORMAL, cb, key);
    public struct get_result_res { public string? _0; public readonly string? result => _0; }

    public static void release_hold_all_ready_match(Session session, Action<release_hold_all_ready_match_res, APIError?> cb)
        => session.CallAsList("match.release_hold_all_ready_match", NORMAL, cb);
    public struct release_hold_all_ready_match_res;

    public static void release_hold_ready_match(Session session, Action<release_hold_ready_match_res, APIError?> cb)
        => session.CallAsList("match.release_hold_ready_match", NORMAL, cb);
    public struct release_hold_ready_match_res;

    public static void set_hold_all_ready_match(Session session, int expire, Action<set_hold_all_ready_match_res, APIError?> cb)
        => session.CallAsList("match.set_hold_all_ready_match", NORMAL, cb, expire);
    public struct set_hold_all_ready_match_res;

    public static void set_hold_ready_match(Session session, int expire, Action<set_hold_ready_match_res, APIError?> cb)
        => session.CallAsList("match.set_hold_ready_match", NORMAL, cb, expire);
    public struct set_hold_ready_match_res;
}
