using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Voice rooms, which the world's server manages for its players.</summary>
public static class voiceroom
{
    public static void join(Session session, string? room_tag, bool speak, Action<join_res, APIError?> cb)
        => session.CallAsList("voiceroom.join", NORMAL, cb, room_tag, speak);
    public struct join_res { public rk.VoiceSeat[]? _0; public readonly rk.VoiceSeat[]? seats => _0; }

    public static void leave(Session session, Action<leave_res, APIError?> cb)
        => session.CallAsList("voiceroom.leave", NORMAL, cb);
    public struct leave_res { public bool _0; public readonly bool ret => _0; }

    /// <summary>Switches the player's microphone on or off. The reply is false if the player may not speak in this
    /// room.</summary>
    public static void set_speak(Session session, bool speak, Action<set_speak_res, APIError?> cb)
        => session.CallAsList("voiceroom.set_speak", NORMAL, cb, speak);
    public struct set_speak_res { public bool _0; public readonly bool ret => _0; }
}
