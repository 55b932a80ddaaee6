using RC;

namespace Larkfield;

/// <summary>Counts how often the player has entered, bought or claimed things with a limit in the TRY_CNT table.
/// Callers share the counter objects, whose values may change.</summary>
public partial class TryCountDataManager : DataManager
{
    /// <summary>A counter at 0, for something that the player has never used.</summary>
    public static rk.UserTryCnt EMPTY { get; } = new();

    // The player's counters for everything with a limit, such as entries to a dungeon or purchases of a product.
    List<rk.UserTryCnt> list = [];

    // Counts how often something with a limit was used, such as the entries to a dungeon. The key is the limit's
    // `TRY_CNT_IDX` and the player's `USER_SEQ` or, for limits that each hero has separately, the hero's `UNIT_SEQ`.
    readonly Dictionary<(int, long), rk.UserTryCnt> dic = [];

    public event EventManager.VoidDelegate? onTryCountUpdate;

    public override void InitUser() => loadAllTryCount(base.InitUser);

    /// <summary>Returns how often the player has done what this row of TRY_CNT limits, such as enter a dungeon. Null if
    /// he never has.</summary>
    public rk.UserTryCnt? GetInfo(int try_cnt_idx)
    {
        if (getKey(try_cnt_idx) is not { } key || !dic.TryGetValue(key, out var count))
            return null;
        if (TimerUtil.getLeftToResetTime(count.RESET_AT_UNIX) < TimeSpan.Zero)
            count.CNT = 0;
        return count;
    }

    static (int, long)? getKey(int try_cnt_idx) => MainDataProvider.getTryCountProvider()?.getInfo(try_cnt_idx) switch
    {
        null => null,
        { APPLY_TYPE: "UNIT" } => MainDataManager.unitMgr?.MAIN_UNIT is { } hero ? (try_cnt_idx, hero.UNIT_SEQ) : null,
        _ => (try_cnt_idx, Server.userInfo?.USER_SEQ ?? 0),
    };

    void setResetListDic(rk.UserTryCnt utc, bool isSetList)
    {
        dic[(utc.TRY_CNT_IDX, utc.APPLY_SEQ)] = utc;
        var at = isSetList
            ? list.FindIndex(old => old.TRY_CNT_IDX == utc.TRY_CNT_IDX && old.APPLY_SEQ == utc.APPLY_SEQ) : -1;
        if (at >= 0)
            list[at] = utc;
    }

    // --- Loading how often the player has used things with a limit, such as entries to a dungeon

    public void loadAllTryCount(Action? cb)
        => tryCount.load_all_try_count(Server, OnReply<tryCount.load_all_try_count_res>(reply =>
    {
        list = [.. reply.list ?? []];
        dic.Clear();
        retList.Clear();
        foreach (var count in list)
            setResetListDic(count, false);
        cb?.Invoke();
        onTryCountUpdate.Raise();
    }));

    /// <summary>Reloads how often the player has used something with a limit, such as the entries to a dungeon. Until
    /// the server replies, `GetInfo` returns null for this limit.</summary>
    public void LoadTryCount(int tryCntIdx, bool isForceReset, Action? cbSuccess, Action? cbFail)
    {
        if (tryCntIdx == 0)
        {
            cbSuccess?.Invoke();
            return;
        }
        var key = getKey(tryCntIdx) ?? default;
        dic.Remove(key, out var old);
        loadTryCounts([tryCntIdx], isForceReset, cbSuccess, () =>
        {
            if (old != null)
                dic.TryAdd(key, old);
            cbFail?.Invoke();
        });
    }

    public void loadTryCounts(int[] tryCntIdxList, bool isForceReset, Action? cbSuccess, Action? cbFail)
        => tryCount.load_try_counts(Server, tryCntIdxList, isForceReset,
            OnReply<tryCount.load_try_counts_res>(reply => Take(reply.list ?? [], cbSuccess), cbFail));

    /// <summary>Loads one of the player's counters, such as the entries to a dungeon used today. Also calls `cb` after
    /// an error, so that the result of a finished stage is always shown.</summary>
    public void getTryCount(int try_cnt_idx, Action? cb)
    {
        Log.Error("getTryCount " + try_cnt_idx);
        var next = Once(cb);
        if (try_cnt_idx == 0)
            next();
        else
            tryCount.get_try_count(Server, try_cnt_idx, OnReply<tryCount.get_try_count_res>(
                reply => Take(reply.userTryCnt is { } count ? [count] : [], next), next));
    }

    void Take(rk.UserTryCnt[] counts, Action? cb)
    {
        retList.Clear();
        foreach (var count in counts)
            setResetListDic(count, true);
        cb?.Invoke();
        onTryCountUpdate.Raise();
    }
}
