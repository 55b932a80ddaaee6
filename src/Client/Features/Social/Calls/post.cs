using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Calls to the server about the player's mailbox.</summary>
public static class post
{
    public static void get_post(Session session, long seq, Action<get_post_res, APIError?> cb)
        => session.CallAsList("post.get_post", NORMAL, cb, seq);
    public struct get_post_res { public rk.Message? _0; public readonly rk.Message? msg => _0; }

    public static void get_post_attach(Session session, long seq, Action<get_post_attach_res, APIError?> cb)
        => session.CallAsList("post.get_post_attach", NORMAL, cb, seq);
    public struct get_post_attach_res { public bool _0; public readonly bool ret => _0; }

    public static void load_user_post_cnt(Session session, Action<load_user_post_cnt_res, APIError?> cb)
        => session.CallAsList("post.load_user_post_cnt", NORMAL, cb);
    public struct load_user_post_cnt_res { public bool _0; public readonly bool ret => _0; }

    public static void post_list(Session session, int page, Action<post_list_res, APIError?> cb)
        => session.CallAsList("post.post_list", NORMAL, cb, page);
    public struct post_list_res { public rk.Message[]? _0; public readonly rk.Message[]? list => _0; }

    public static void receive_all_post(Session session, Action<receive_all_post_res, APIError?> cb)
        => session.CallAsList("post.receive_all_post", NORMAL, cb);
    public struct receive_all_post_res { public rk.Message[]? _0; public readonly rk.Message[]? postList => _0; }
}
