using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Rankings over all players.</summary>
public static class totalRank
{
    /// <summary>Loads a board. `at` equals `totalRankAt` when the list that the caller holds is still the
    /// newest.</summary>
    public static void get(Session session, int totalRankIdx, string? totalRankAt, Action<get_res, APIError?> cb)
        => session.CallAsList("totalRank.get", NORMAL, cb, totalRankIdx, totalRankAt);
    public struct get_res
    {
        public rk.TotalRankUser[]? _0; public readonly rk.TotalRankUser[]? list => _0;
        public string? _1; public readonly string? at => _1;
    }
}
