using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for the affinity with NPCs and for gifts to them.</summary>
public static class npc
{
    public static void donate_item(Session session, int npc_idx, rk.InvenSlot[]? inv_list, Action<donate_item_res, APIError?> cb)
        => session.CallAsList("npc.donate_item", NORMAL, cb, npc_idx, inv_list);
    public struct donate_item_res
    {
        public bool _0; public readonly bool ret => _0;
        public int _1; public readonly int newBattlePower => _1;
        public int _2; public readonly int npc_pt => _2;
        public rk.UserNpc? _3; public readonly rk.UserNpc? user_npc => _3;
        public Dictionary<int, int>? _4; public readonly Dictionary<int, int>? reward_map => _4;
    }

    public static void get_user_npc(Session session, int npc_idx, Action<get_user_npc_res, APIError?> cb)
        => session.CallAsList("npc.get_user_npc", NORMAL, cb, npc_idx);
    public struct get_user_npc_res { public rk.UserNpc? _0; public readonly rk.UserNpc? user_npc => _0; }

    public static void get_user_npc_list(Session session, Action<get_user_npc_list_res, APIError?> cb)
        => session.CallAsList("npc.get_user_npc_list", NORMAL, cb);
    public struct get_user_npc_list_res { public rk.UserNpc[]? _0; public readonly rk.UserNpc[]? list => _0; }
}
