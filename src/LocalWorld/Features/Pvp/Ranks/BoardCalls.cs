using System.Runtime.InteropServices;
using System.Security.Cryptography;
using RC;
using rk;

namespace Larkfield.LocalWorld;

static class BoardCalls
{
    const int FirstPage = 50;

    // An entry of a ranking. `Seq` is the key of the player or guild. `At` is when the value was reached.
    readonly record struct Line(long Seq, long Value, long At);

    // Returns the first page of a ranking and the caller's own entry. The list is empty if nothing has changed since
    // the client got its list, which `known` identifies.
    [Handler]
    static totalRank.get_res List(Call call, int board, string known)
    {
        var row = call.Tables.Get<TotalRank>(board);
        if (row.SUB_CATEGORY is { Length: > 0 })
            throw new CallError(ERR_CODE_COMMON_INVALID_PARAMS);
        var isOfGuilds = row.SUMMARY_KEY is "GUILD_LEVEL" or "GUILD_WAR";
        var lines = isOfGuilds ? Guilds(call, row.SUMMARY_KEY!) : [.. Players(call, board)];
        var stamp = StampOf(lines);
        return stamp == known ? new() { _0 = [], _1 = stamp }
            : new() { _0 = isOfGuilds ? GuildRecords(call, lines) : Records(call, row, lines), _1 = stamp };
    }

    static IEnumerable<Line> Players(Call call, int board)
    {
        var lines = Boards.Best(call, board, FirstPage);
        if (Boards.Find(call, board, call.UserSeq) is { } own && !lines.Exists(line => line.Seq == own.Seq))
            lines.Add(own);
        return lines.Select(line => new Line(line.UserSeq, line.Value, line.At));
    }

    // Returns the best guilds for a ranking, by their score in the guild war or by their level.
    static List<Line> Guilds(Call call, string key) => key == "GUILD_WAR"
        ? [.. call.League(key).Best(FirstPage).Select(
            line => new Line(line.OwnerSeq, line.Score, Math.Max(line.ChangedAt, Morning.BeginOfDay(call))))]
        : [.. call.All<Guild>().OrderByDescending(guild => guild.Level).OrderByDescending(guild => guild.Exp).Page(0, FirstPage)
            .Select(guild => new Line(guild.Seq, guild.Level, guild.FoundedAt))];

    // Returns a hash that changes when the ranking does. Names and levels aren't included.
    static string StampOf(List<Line> lines)
    {
        long[] values = [.. lines.SelectMany(line => new[] { line.Seq, line.Value, line.At })];
        return Convert.ToHexStringLower(SHA256.HashData(MemoryMarshal.AsBytes(values.AsSpan())).AsSpan(0, 8));
    }

    static TotalRankUser[] Records(Call call, TotalRank board, List<Line> lines)
        => [.. lines.Select((line, i) =>
        {
            var player = call.GetPlayer(line.Seq);
            // A hero's own board shows him, whichever hero his player has chosen since.
            var hero = player.Heroes.Find(own => own.HeroIdx == board.HERO_IDX) ?? player.MainHero;
            var guild = player.Guild();
            return new TotalRankUser
            {
                RANK = i < FirstPage ? PlaceIn(lines, i) : Boards.PlaceOf(Boards.Find(call, board.TOTAL_RANK_IDX, line.Seq)!),
                USER_SEQ = player.UserSeq, USER_NAME = player.Name, IDX = hero?.HeroIdx ?? 0, LEVEL = hero?.Level ?? 1,
                GUILD_SEQ = guild?.Seq ?? 0, GUILD_NAME = guild?.Name, VAL = line.Value, AT = At(line),
            };
        })];

    // Creates the records for a ranking of guilds.
    static TotalRankUser[] GuildRecords(Call call, List<Line> lines)
        => [.. lines.Select((line, i) => (Line: line, Place: PlaceIn(lines, i), Guild: call.Find<Guild>(line.Seq)))
            .Where(entry => entry.Guild != null).Select(entry => new TotalRankUser
            {
                RANK = entry.Place, IDX = entry.Guild!.Emblem, LEVEL = entry.Guild.Level, GUILD_SEQ = entry.Guild.Seq,
                GUILD_NAME = entry.Guild.Name, VAL = entry.Line.Value, AT = At(entry.Line),
            })];

    // Returns the rank of line `i`, counted from 1. Lines with equal values share a rank.
    static int PlaceIn(List<Line> lines, int i) => lines.FindIndex(line => line.Value == lines[i].Value) + 1;

    static DateTime At(Line line) => DateTimeOffset.FromUnixTimeSeconds(line.At).UtcDateTime;
}
