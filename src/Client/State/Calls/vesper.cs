using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Developer commands. The server decides who may use them.</summary>
public static class vesper
{
    public static void enter_siege_Cheat(Session session, Action<enter_siege_Cheat_res, APIError?> cb)
        => session.CallAsList("vesper.enter_siege_Cheat", NORMAL, cb);
    public struct enter_siege_Cheat_res
    {
        public int _0; public readonly int stageIdx => _0;
        public uint _1; public readonly uint battleServerId => _1;
        public string? _2; public readonly string? bg_name => _2;
    }

    public static void guild_rvr_match_cheat(Session session, Action<guild_rvr_match_cheat_res, APIError?> cb)
        => session.CallAsList("vesper.guild_rvr_match_cheat", NORMAL, cb);
    public struct guild_rvr_match_cheat_res;

    public static void guild_rvr_match_cheat3(Session session, Action<guild_rvr_match_cheat3_res, APIError?> cb)
        => session.CallAsList("vesper.guild_rvr_match_cheat3", NORMAL, cb);
    public struct guild_rvr_match_cheat3_res;

    public static void level_down_Cheat(Session session, Action<level_down_Cheat_res, APIError?> cb)
        => session.CallAsList("vesper.level_down_Cheat", NORMAL, cb);
    public struct level_down_Cheat_res;

    public static void level_up_Cheat(Session session, Action<level_up_Cheat_res, APIError?> cb)
        => session.CallAsList("vesper.level_up_Cheat", NORMAL, cb);
    public struct level_up_Cheat_res;

    public static void reset_quest_Cheat(Session session, int quest_idx, Action<reset_quest_Cheat_res, APIError?> cb)
        => session.CallAsList("vesper.reset_quest_Cheat", NORMAL, cb, quest_idx);
    public struct reset_quest_Cheat_res;
}
