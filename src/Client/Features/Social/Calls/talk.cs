using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Calls to the server about the chat rooms of the in-game messenger.</summary>
public static class talk
{
    public static void enter_room(Session session, string? room_id, Action<enter_room_res, APIError?> cb)
        => session.CallAsList("talk.enter_room", NORMAL, cb, room_id);
    public struct enter_room_res { public bool _0; public readonly bool ret => _0; }

    public static void get_msg_list(Session session, string? room_id, long last_at, Action<get_msg_list_res, APIError?> cb)
        => session.CallAsList("talk.get_msg_list", NORMAL, cb, room_id, last_at);
    public struct get_msg_list_res { public rk.TalkMsg[]? _0; public readonly rk.TalkMsg[]? msg_list => _0; }

    public static void get_room_msg(Session session, string? room_id, Action<get_room_msg_res, APIError?> cb)
        => session.CallAsList("talk.get_room_msg", NORMAL, cb, room_id);
    public struct get_room_msg_res { public rk.TalkMsg[]? _0; public readonly rk.TalkMsg[]? msg_list => _0; }

    public static void get_room_name(Session session, string? strIds, Action<get_room_name_res, APIError?> cb)
        => session.CallAsList("talk.get_room_name", NORMAL, cb, strIds);
    public struct get_room_name_res
    {
        public string? _0; public readonly string? roomName => _0;
        public rk.BASIC_USER_INFO[]? _1; public readonly rk.BASIC_USER_INFO[]? list => _1;
    }

    public static void get_room_user_list(Session session, string? room_id, Action<get_room_user_list_res, APIError?> cb)
        => session.CallAsList("talk.get_room_user_list", NORMAL, cb, room_id);
    public struct get_room_user_list_res { public rk.TalkRoom[]? _0; public readonly rk.TalkRoom[]? talk_room_list => _0; }

    public static void get_talk_room_list(Session session, Action<get_talk_room_list_res, APIError?> cb)
        => session.CallAsList("talk.get_talk_room_list", NORMAL, cb);
    public struct get_talk_room_list_res { public rk.TalkRoomMsg[]? _0; public readonly rk.TalkRoomMsg[]? msg_list => _0; }

    public static void get_user_talk_list(Session session, Action<get_user_talk_list_res, APIError?> cb)
        => session.CallAsList("talk.get_user_talk_list", NORMAL, cb);
    public struct get_user_talk_list_res { public rk.USER_TALK[]? _0; public readonly rk.USER_TALK[]? list => _0; }

    public static void get_uuid(Session session, Action<get_uuid_res, APIError?> cb)
        => session.CallAsList("talk.get_uuid", NORMAL, cb);
    public struct get_uuid_res { public string? _0; public readonly string? room_id => _0; }

    public static void invite_user_room(Session session, string? room_id, string? room_title, long[]? user_list,
        Action<invite_user_room_res, APIError?> cb)
        => session.CallAsList("talk.invite_user_room", NORMAL, cb, room_id, room_title, user_list);
    public struct invite_user_room_res { public bool _0; public readonly bool ret => _0; }

    public static void leave_room(Session session, string? roomId, Action<leave_room_res, APIError?> cb)
        => session.CallAsList("talk.leave_room", NORMAL, cb, roomId);
    public struct leave_room_res;

    public static void make_room(Session session, string? room_title, long[]? user_list, Action<make_room_res, APIError?> cb)
        => session.CallAsList("talk.make_room", NORMAL, cb, room_title, user_list);
    public struct make_room_res { public string? _0; public readonly string? room_id => _0; }

    public static void no_read_cnt(Session session, Action<no_read_cnt_res, APIError?> cb)
        => session.CallAsList("talk.no_read_cnt", NORMAL, cb);
    public struct no_read_cnt_res { public int _0; public readonly int unread_cnt => _0; }

    public static void send_msg(Session session, string? room_id, string? msg, Action<send_msg_res, APIError?> cb)
        => session.CallAsList("talk.send_msg", NORMAL, cb, room_id, msg);
    public struct send_msg_res { public bool _0; public readonly bool ret => _0; }

    public static void update_user_talk(Session session, string? roomId, long lastViewIndex,
        Action<update_user_talk_res, APIError?> cb)
        => session.CallAsList("talk.update_user_talk", NORMAL, cb, roomId, lastViewIndex);
    public struct update_user_talk_res;
}
