using Larkfield;

namespace rk;

public partial class TryCnt
{
    /// <summary>How often the player may do what this row limits, such as enter a dungeon. Includes the bonus for his
    /// VIP level.</summary>
    public int MAX_TRY_CNT => string.IsNullOrEmpty(VIP_KEY) ? CNT : CNT + VipBonus;

    int VipBonus => MainDataProvider.getLevelStatProvider()
        ?.getLevelStat("VIP", VIP_KEY, Session.vsession?.userInfo?.VIP_LV ?? 0)?.VALUE ?? 0;

    /// <summary>When the player's number of tries is reset, as text: a time of day or an interval. Empty if it is never
    /// reset.</summary>
    public string DP_RESET_TIME => Reset("DAILY_", "매일 {0}시") ?? Reset("HOURLY_", "{0}시간") ?? Reset("DAYS_", "{0}일") ?? "";

    string? Reset(string period, string format)
        => RESET_TYPE?.Contains(period) == true ? Texts.Fill(format, RESET_TYPE.Replace(period, "")) : null;
}

public partial class UserTryCnt
{
    /// <summary>Returns the player's counter with this number. If there is none, the result is a shared object, which
    /// the next call changes.</summary>
    internal static UserTryCnt Of(int tryCntIdx)
    {
        if (MainDataManager.getTryCountDataManager()?.GetInfo(tryCntIdx) is { } count)
            return count;
        TryCountDataManager.EMPTY.TRY_CNT_IDX = tryCntIdx;
        return TryCountDataManager.EMPTY;
    }

    /// <summary>The limit for what this object counts, such as the player's visits to a dungeon. If the table has no
    /// row for it, the limit is 0.</summary>
    public TryCnt TRY_CNT => MainDataProvider.getTryCountProvider()?.getInfo(TRY_CNT_IDX) ?? TryCountProvider.EMPTY;

    public bool IS_HAVE_COUNT => CNT < TRY_CNT.MAX_TRY_CNT;
    public int REMAIN_CNT => Math.Max(0, TRY_CNT.MAX_TRY_CNT - CNT);

    /// <summary>How many of yesterday's tries the player didn't use. He can buy them back.</summary>
    public int DP_YESTERDAY_CNT => Math.Max(0, TRY_CNT.MAX_TRY_CNT - YESTERDAY_CNT);
}
