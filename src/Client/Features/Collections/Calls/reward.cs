using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for rewards that the publisher grants.</summary>
public static class reward
{
    public static void verify_reward(Session session, string? zone, string? pid, string? store, string? verifyType,
        string? loginFlag, Action<verify_reward_res, APIError?> cb)
        => session.CallAsList("reward.verify_reward", NORMAL, cb, zone, pid, store, verifyType, loginFlag);
    public struct verify_reward_res { public bool _0; public readonly bool result => _0; }
}
