using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for friends, friend requests and friendship points.</summary>
public static class friend
{
    public static void accept_friend(Session session, long fr_user_seq, Action<accept_friend_res, APIError?> cb)
        => session.CallAsList("friend.accept_friend", NORMAL, cb, fr_user_seq);
    public struct accept_friend_res { public bool _0; public readonly bool ret => _0; }

    public static void cancel_request_friend(Session session, long fr_user_seq, Action<cancel_request_friend_res, APIError?> cb)
        => session.CallAsList("friend.cancel_request_friend", NORMAL, cb, fr_user_seq);
    public struct cancel_request_friend_res { public bool _0; public readonly bool ret => _0; }

    public static void delete_friend(Session session, long fr_user_seq, Action<delete_friend_res, APIError?> cb)
        => session.CallAsList("friend.delete_friend", NORMAL, cb, fr_user_seq);
    public struct delete_friend_res { public bool _0; public readonly bool ret => _0; }

    public static void get_friend_list(Session session, Action<get_friend_list_res, APIError?> cb)
        => session.CallAsList("friend.get_friend_list", NORMAL, cb);
    public struct get_friend_list_res { public rk.Friend[]? _0; public readonly rk.Friend[]? list => _0; }

    public static void get_recommend_friend_list(Session session, long[]? userList,
        Action<get_recommend_friend_list_res, APIError?> cb)
        => session.CallAsList("friend.get_recommend_friend_list", NORMAL, cb, userList);
    public struct get_recommend_friend_list_res
    {
        public rk.UserInfo[]? _0;
        public readonly rk.UserInfo[]? recommendUserInfoList => _0;
    }

    public static void reject_friend(Session session, long fr_user_seq, Action<reject_friend_res, APIError?> cb)
        => session.CallAsList("friend.reject_friend", NORMAL, cb, fr_user_seq);
    public struct reject_friend_res { public bool _0; public readonly bool ret => _0; }

    public static void request_friend(Session session, long fr_user_seq, Action<request_friend_res, APIError?> cb)
        => session.CallAsList("friend.request_friend", NORMAL, cb, fr_user_seq);
    public struct request_friend_res { public bool _0; public readonly bool ret => _0; }

    public static void search_friend_list(Session session, string? search, Action<search_friend_list_res, APIError?> cb)
        => session.CallAsList("friend.search_friend_list", NORMAL, cb, search);
    public struct search_friend_list_res { public rk.UserInfo[]? _0; public readonly rk.UserInfo[]? list => _0; }

    public static void send_friendship_point(Session session, long fr_user_seq, Action<send_friendship_point_res, APIError?> cb)
        => session.CallAsList("friend.send_friendship_point", NORMAL, cb, fr_user_seq);
    public struct send_friendship_point_res { public bool _0; public readonly bool ret => _0; }

    public static void send_friendship_point_all(Session session, Action<send_friendship_point_all_res, APIError?> cb)
        => session.CallAsList("friend.send_friendship_point_all", NORMAL, cb);
    public struct send_friendship_point_all_res
    {
        public int _0; public readonly int fr_cnt => _0;
        public bool _1; public readonly bool ret => _1;
    }
}
