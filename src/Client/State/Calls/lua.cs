using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls made by scripts.</summary>
public static class lua
{
    public static void call_server(Session session, rk.LuaCall? param, Action<call_server_res, APIError?> cb)
        => session.CallAsList("lua.call_server", NORMAL, cb, param);
    public struct call_server_res { public rk.LuaCall? _0; public readonly rk.LuaCall? ret => _0; }
}
