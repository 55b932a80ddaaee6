using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for the party.</summary>
public static class party
{
    public static void change_auto_join(Session session, Action<change_auto_join_res, APIError?> cb)
        => session.CallAsList("party.change_auto_join", NORMAL, cb);
    public struct change_auto_join_res { public bool _0; public readonly bool result => _0; }

    public static void change_manager(Session session, long new_manager, Action<change_manager_res, APIError?> cb)
        => session.CallAsList("party.change_manager", NORMAL, cb, new_manager);
    public struct change_manager_res { public bool _0; public readonly bool result => _0; }

    public static void enlist_user_in_party(Session session, string? partyId, long enlist_user_seq,
        Action<enlist_user_in_party_res, APIError?> cb)
        => session.CallAsList("party.enlist_user_in_party", NORMAL, cb, partyId, enlist_user_seq);
    public struct enlist_user_in_party_res { public bool _0; public readonly bool result => _0; }

    public static void follow_user(Session session, long follow_seq, Action<follow_user_res, APIError?> cb)
        => session.CallAsList("party.follow_user", NORMAL, cb, follow_seq);
    public struct follow_user_res
    {
        public bool _0; public readonly bool result => _0;
        public int _1; public readonly int stageIdx => _1;
        public int _2; public readonly int chNum => _2;
        public bool _3; public readonly bool diffCh => _3;
    }

    /// <summary>Loads the party that the player is invited to. `result` is the JSON text of an
    /// `rk.PartyInfo`.</summary>
    public static void get_invited_party_info(Session session, string? party_id, long from_user_seq,
        Action<get_invited_party_info_res, APIError?> cb)
        => session.CallAsList("party.get_invited_party_info", NORMAL, cb, party_id, from_user_seq);
    public struct get_invited_party_info_res { public string? _0; public readonly string? result => _0; }

    public static void get_member_pos(Session session, Action<get_member_pos_res, APIError?> cb)
        => session.CallAsList("party.get_member_pos", NORMAL, cb);
    public struct get_member_pos_res { public rk.UserPos[]? _0; public readonly rk.UserPos[]? posList => _0; }

    public static void get_party(Session session, Action<get_party_res, APIError?> cb)
        => session.CallAsList("party.get_party", NORMAL, cb);
    public struct get_party_res { public rk.PartyInfo? _0; public readonly rk.PartyInfo? partyInfo => _0; }

    public static void invite_user(Session session, long to_user_seq, Action<invite_user_res, APIError?> cb)
        => session.CallAsList("party.invite_user", NORMAL, cb, to_user_seq);
    public struct invite_user_res
    {
        public bool _0; public readonly bool result => _0;
        public string? _1; public readonly string? userName => _1;
    }

    public static void join_party(Session session, string? partyId, Action<join_party_res, APIError?> cb)
        => session.CallAsList("party.join_party", NORMAL, cb, partyId);
    public struct join_party_res { public bool _0; public readonly bool result => _0; }

    /// <summary>Joins a party through its chat advertisement. `partyId_stageIdx` holds both ids, joined by
    /// "_".</summary>
    public static void join_party_by_ads(Session session, string? partyId_stageIdx, Action<join_party_by_ads_res, APIError?> cb)
        => session.CallAsList("party.join_party_by_ads", NORMAL, cb, partyId_stageIdx);
    public struct join_party_by_ads_res
    {
        public bool _0; public readonly bool result => _0;
        public bool _1; public readonly bool is_auto => _1;
    }

    public static void kick_user(Session session, long kick_seq, Action<kick_user_res, APIError?> cb)
        => session.CallAsList("party.kick_user", NORMAL, cb, kick_seq);
    public struct kick_user_res { public bool _0; public readonly bool result => _0; }

    public static void leave_party(Session session, Action<leave_party_res, APIError?> cb)
        => session.CallAsList("party.leave_party", NORMAL, cb);
    public struct leave_party_res { public bool _0; public readonly bool result => _0; }

    /// <summary>Declines an invitation. `refuseType` is 0 if the player declined and 1 if the invitation
    /// expired.</summary>
    public static void refuse_party(Session session, string? partyId, int refuseType, Action<refuse_party_res, APIError?> cb)
        => session.CallAsList("party.refuse_party", NORMAL, cb, partyId, refuseType);
    public struct refuse_party_res { public bool _0; public readonly bool result => _0; }

    public static void reject_request(Session session, string? partyId, long target_user_seq,
        Action<reject_request_res, APIError?> cb)
        => session.CallAsList("party.reject_request", NORMAL, cb, partyId, target_user_seq);
    public struct reject_request_res { public bool _0; public readonly bool result => _0; }
}
