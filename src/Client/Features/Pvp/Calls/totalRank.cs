using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for the rankings of all players.</summary>
public static class totalRank
{
    /// <summary>Loads a ranking. The list in the reply is empty if nothing has changed since `totalRankAt`, the
    /// timestamp of the client's list.</summary>
    public static void get(Session session, int totalRankIdx, string? totalRankAt, Action<get_res, APIError?> cb)
        => session.CallAsList("totalRank.get", NORMAL, cb, totalRankIdx, totalRankAt);
    public struct get_res
    {
        public rk.TotalRankUser[]? _0; public readonly rk.TotalRankUser[]? list => _0;
        public string? _1; public readonly string? at => _1;
    }
}
