using RC;
using rk;

namespace Larkfield.LocalWorld;

static class EntryCalls
{
    [Handler]
    static tryCount.load_all_try_count_res LoadAll(Call call)
    {
        var counts = call.Player.Get<EntryCounts>();
        return new()
        {
            _0 = true,
            _1 = [.. counts.Counts.Select(count => (Row: call.Tables.Find<TryCnt>(count.TryCntIdx), count))
                .Where(known => known.Row != null).Select(known => Record(counts, known.Row!, known.count))],
        };
    }

    // Ignores `isForced`: only the server's clock decides when a counter is reset.
    [Handler]
    static tryCount.load_try_counts_res LoadSome(Call call, int[] tryCntIdxList, bool isForced)
        => new() { _0 = [.. tryCntIdxList.Distinct().Select(idx => Load(call, idx))] };

    [Handler]
    static tryCount.get_try_count_res LoadOne(Call call, int tryCntIdx) => new() { _0 = Load(call, tryCntIdx) };

    static UserTryCnt Load(Call call, int tryCntIdx) => Load(call.Player, tryCntIdx);

    internal static UserTryCnt Load(Player player, int tryCntIdx)
    {
        var (row, counts) = (player.Tx.Tables.Get<TryCnt>(tryCntIdx), player.Get<EntryCounts>());
        return Record(counts, row, counts.Of(row));
    }

    // Whether the player needs a win in this mode for the main story. The entry is then free.
    static bool IsFreeNow(Player player, TryCnt row)
    {
        var (tables, idx) = (player.Tx.Tables, row.TRY_CNT_IDX);
        return player.Get<QuestLog>().StagesToWin().Any(stage
            => tables.Where((Dungeon mode) => mode.STAGE_IDX, stage).Any(mode => mode.TRY_CNT_IDX == idx)
                || tables.Where((Raid mode) => mode.STAGE_IDX, stage).Any(mode => mode.TRY_CNT_IDX == idx)
                || tables.Where((Challenge mode) => mode.STAGE_IDX, stage).Any(mode => mode.TRY_CNT_IDX == idx));
    }

    static UserTryCnt Record(EntryCounts counts, TryCnt row, EntryCounts.Count count)
    {
        counts.Renew(count, row);
        return new()
        {
            USER_SEQ = counts.Player.UserSeq,
            TRY_CNT_IDX = row.TRY_CNT_IDX,
            APPLY_SEQ = count.Owner,
            APPLY_TYPE = row.APPLY_TYPE,
            CNT = IsFreeNow(counts.Player, row) ? Math.Min(count.Used, Math.Max(0, row.CNT - 1)) : count.Used,
            YESTERDAY_CNT = count.UsedBefore,
            RESET_AT = DateTimeOffset.FromUnixTimeSeconds(count.EndsAt).UtcDateTime,
            RESET_AT_UNIX = count.EndsAt,
            RESET_YN = "N",
        };
    }
}
