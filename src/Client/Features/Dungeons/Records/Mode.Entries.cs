using System.Globalization;
using Larkfield;

namespace rk;

// How often the player may still enter the game mode, what it costs to enter more often, and the wait for a match.
public partial class Mode
{
    // The value of `DP_TRY_COUNT` for a mode without an entry limit.
    const int Unlimited = -100;

    static UserInfo? Player => Session.vsession?.userInfo;

    public int TRY_CNT_IDX => Read(dungeon => dungeon.TRY_CNT_IDX, raid => raid.TRY_CNT_IDX, pvp => pvp.TRY_CNT_IDX, 0);
    public TryCnt? TRY_COUNT_INFO => MainDataProvider.getTryCountProvider()?.getInfo(TRY_CNT_IDX);
    public UserTryCnt USER_TRY_COUNT_INFO => UserTryCnt.Of(TRY_CNT_IDX);
    public int TRY_COUNT => UsedOf(TRY_CNT_IDX);
    public int LEFT_TRY_COUNT => TRY_COUNT_INFO is { } row ? row.CNT - TRY_COUNT : 0;
    public int DP_TRY_COUNT => TRY_COUNT_INFO?.CNT switch
    {
        null or -1 => 0,
        0 => Unlimited,
        { } most => most - TRY_COUNT,
    };
    public bool HAVE_TRY_COUNT => TRY_COUNT_INFO is not { TRY_CNT_IDX: not 0 } row || TRY_COUNT < row.CNT;
    public string IS_FREE_PASS => DP_TRY_COUNT == Unlimited ? "OK" : "";
    public string? TOTAL_AND_DP_TRY_COUNT => IS_FREE_PASS == "OK" ? null : $"{DP_TRY_COUNT} / {TRY_COUNT_INFO?.CNT ?? 0}";

    static int UsedOf(int tryCntIdx) => MainDataManager.getTryCountDataManager()?.GetInfo(tryCntIdx)?.CNT ?? 0;

    // --- Buying more visits to the game mode when the free ones are used up

    public int CHARGE_TRY_CNT_IDX
        => Read(dungeon => dungeon.CHARGE_TRY_CNT_IDX, raid => raid.CHARGE_TRY_CNT_IDX, pvp => pvp.CHARGE_TRY_CNT_IDX, 0);
    public int CHARGE_TRY_COUNT_IDX => CHARGE_TRY_CNT_IDX;
    public int CHARGE_TRY_COUNT => UsedOf(CHARGE_TRY_CNT_IDX);
    public UserTryCnt CHARGE_TRY_COUNT_INFO => UserTryCnt.Of(CHARGE_TRY_CNT_IDX);

    TryCnt? ChargeRow => MainDataProvider.getTryCountProvider()?.getInfo(CHARGE_TRY_CNT_IDX);

    public string TOTAL_AND_DP_CHARGE_TRY_COUNT => (ChargeRow?.CNT ?? 0) - CHARGE_TRY_COUNT is not 0 and var left
        ? string.Format(CultureInfo.InvariantCulture, "충전 가능 횟수 ({0})", left) : L.T("금일 입장 불가")!;
    public bool CAN_CHARGE => ChargeRow is { } row && CHARGE_TRY_COUNT < row.CNT || IS_FREE_PASS == "OK";
    public string CHARGE_TYPE => Read(dungeon => dungeon.CHARGE_TYPE, raid => raid.CHARGE_TYPE, pvp => pvp.CHARGE_TYPE, "") ?? "";
    public string CHARGE_VALUE
        => Read(dungeon => dungeon.CHARGE_VALUE, raid => raid.CHARGE_VALUE, pvp => pvp.CHARGE_VALUE, "") ?? "";
    public string COST_SPRITE => CHARGE_TYPE == "" ? "" : CostUtil.getCostSprite(CHARGE_TYPE);

    /// <summary>Returns the price of the next entry after `try_count` entries were bought.</summary>
    public int Calc_COST_VALUE(int try_count) => Formulas.Value(CHARGE_VALUE, ("TRY_COUNT", try_count));
    public int COST_VALUE_NOW => Calc_COST_VALUE(CHARGE_TRY_COUNT);

    // --- Matchmaking

    public bool IS_MATCHING => MainDataManager.getMatchDataManager()?.IsWaiting(MODE_TYPE, MODE_IDX) == true;
    public bool IS_MACHTING
    {
        get
        {
            Log.Error("use IS_MATCHING instead");
            return IS_MATCHING;
        }
    }

    public string MATCHING_TIME_DP => MainDataManager.getMatchDataManager()?.GetMatchingInfo(MODE_TYPE, MODE_IDX) is { } wait
        ? Texts.WaitingTime(DateTime.Now - wait.S_AT) : "00:00";

    /// <summary>The text of the matchmaking button: "Matching" for party members who can't cancel, else "Cancel
    /// matching".</summary>
    public string MODE_MATCH_DP => L.T(Player is { IN_PARTY: true, IS_PARTY_MANAGER: false } ? "매칭중" : "매칭 취소")!;
}
