using System.Runtime.InteropServices;
using System.Security.Cryptography;
using RC;
using rk;

namespace Larkfield.LocalWorld;

static class BoardCalls
{
    const int FirstPage = 50;

    /// The first page, and the caller's own line when it isn't on it. Nothing when the caller has the newest list.
    [Handler]
    static totalRank.get_res List(Call call, int board, string known)
    {
        if (call.Tables.Get<TotalRank>(board).SUB_CATEGORY is { Length: > 0 })
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        var lines = Boards.Best(call, board, FirstPage);
        if (Boards.Find(call, board, call.UserSeq) is { } own && !lines.Exists(line => line.Seq == own.Seq))
            lines.Add(own);
        var stamp = StampOf(lines);
        return stamp == known ? new() { _0 = [], _1 = stamp } : new() { _0 = Records(call, lines), _1 = stamp };
    }

    /// Differs whenever a line does. Names and levels may be those of an older list.
    static string StampOf(List<BoardLine> lines)
    {
        long[] values = [.. lines.SelectMany(line => new[] { line.Seq, line.Value, line.At })];
        return Convert.ToHexStringLower(SHA256.HashData(MemoryMarshal.AsBytes(values.AsSpan())).AsSpan(0, 8));
    }

    static TotalRankUser[] Records(Call call, List<BoardLine> lines)
    {
        var places = new Dictionary<long, int>();
        return [.. lines.Select((line, i) =>
        {
            var player = call.GetPlayer(line.UserSeq);
            var hero = player.MainHero;
            if (!places.TryGetValue(line.Value, out var place))
                places[line.Value] = place = i < FirstPage ? i + 1 : Boards.PlaceOf(line);
            return new TotalRankUser
            {
                RANK = place, USER_SEQ = player.UserSeq, USER_NAME = player.Name, IDX = hero?.HeroIdx ?? 0, LEVEL = hero?.Level ?? 1,
                VAL = line.Value, AT = DateTimeOffset.FromUnixTimeSeconds(line.At).UtcDateTime,
            };
        })];
    }
}
