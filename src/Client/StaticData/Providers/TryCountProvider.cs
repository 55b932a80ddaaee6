namespace Larkfield;

/// <summary>Provides the limits on how often a player can enter a dungeon or claim a reward.</summary>
public class TryCountProvider() : DataProviderDicInt<rk.TryCnt>(row => row.TRY_CNT_IDX)
{
    const string SWEEP_KEY = "INFINITE_TOWER_SWEEP";

    Dictionary<string, rk.TryCnt> dicKey = [];

    public override string RESOURCE_NAME => "TRY_CNT";

    public override void ThreadInit()
    {
        base.ThreadInit();
        dicKey = list.IndexBy(row => row.KEY_TYPE);
    }

    public static bool IsNullOrEmpty(rk.TryCnt? row) => row is null or { TRY_CNT_IDX: 0 };
    public static rk.TryCnt GetEmptyIfNull(rk.TryCnt? row) => IsNullOrEmpty(row) ? EMPTY : row!;

    public rk.TryCnt? getInfoByKey(string key) => dicKey.GetValueOrDefault(key);
    public rk.TryCnt? getInfoSweep() => getInfoByKey(SWEEP_KEY);

    /// <summary>Whether the player has a try left at an activity with limited tries, such as "REPEAT_QUEST". Extra
    /// tries for VIP members don't count.</summary>
    public bool HasCntByKey(string key)
        => getInfoByKey(key) is { } row
            && row.CNT > (MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX)?.CNT ?? 0);
}
