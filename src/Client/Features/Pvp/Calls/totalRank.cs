using Larkfield;
using static Larkfield.Session.PacketType;

namespace RC;

/// <summary>Server calls for the rankings of all players.</summary>
public static class totalRank
{
    /// <summary>Loads a ranking. `totalRankAt` is the stamp of the client's list. If the reply's `at` is the same, that
    /// list is still current and the reply contains none.</summary>
    public static void get(Session session, int totalRankIdx, string? totalRankAt, Action<get_res, APIError?> cb)
        => session.CallAsList("totalRank.get", NORMAL, cb, totalRankIdx, totalRankAt);
    public struct get_res
    {
        public rk.TotalRankUser[]? _0; public readonly rk.TotalRankUser[]? list => _0;
        public string? _1; public readonly string? at => _1;
    }
}
