using vw;

namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: UI_Challenge2

public partial class UserInfoDataManager
{
    public void ChargeTryCount(int try_cnt_idx, string? type, string? cost, Action? cb, Action? afterCharge, bool closeAll)
        => Awaited.Tell();
}

public partial class TryCountDataManager
{
    /// Yesterday's entries that can be bought back.
    public List<rk.UserTryCnt> retList = [];
    public List<rk.UserTryCnt> GetRetrieveList() => retList;
    public void RefreshTryCount(int try_cnt_idx, int stage_idx, string modeType) => Awaited.Tell();
}

public partial class ChallengeInfoController2
{
    public static rk.Challenge? SELECTED_CHALLENGE { set { } }
}
