using Larkfield;

namespace rk;

// Display properties of a PvP mode. They are calculated on each access.
public partial class Pvp
{
    const string Mode = "PVP";

    // The mode's row in the table PVP; null if the table has no such mode.
    Pvp? Row => MainDataProvider.getPvpProvider()?.getInfo(PVP_IDX);

    static UserInfo? Player => MainDataManager.getUserInfoDataManager()?.getUserInfo();

    public Stage? STAGE => MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX);
    public bool IS_PARTY_MANAGER => Player?.IS_PARTY_MANAGER == true;

    /// <summary>The label of the match button. It offers to cancel, except to party members who aren't the
    /// leader.</summary>
    public string MATCHING_DP => L.T(Player is { IN_PARTY: true, IS_PARTY_MANAGER: false } ? "매칭중" : "매칭취소")!;

    // --- How often the player can enter this PvP mode

    static TryCnt? CounterOf(int idx)
        => idx != 0 && MainDataProvider.getTryCountProvider()?.getInfo(idx) is { TRY_CNT_IDX: not 0 } row ? row : null;

    public UserTryCnt USER_TRY_CNT
    {
        get
        {
            if (Row is not { } row)
                return TryCountDataManager.EMPTY;
            if (MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX) is { } used)
                return used;
            // The player hasn't entered this PvP mode yet, so there is no counter. Tell the shared empty one which
            // limit applies, because it calculates the remaining entries from that.
            TryCountDataManager.EMPTY.TRY_CNT_IDX = row.TRY_CNT_IDX;
            return TryCountDataManager.EMPTY;
        }
    }

    public int TRY_COUNT => USER_TRY_CNT.CNT;
    public int DP_TRY_COUNT => USER_TRY_CNT.REMAIN_CNT;
    public int TRY_COUNT_INCLUSION_VIP => USER_TRY_CNT.TRY_CNT.MAX_TRY_CNT;
    public bool HAVE_TRY_COUNT
        => Row is { } row && (CounterOf(row.TRY_CNT_IDX) == null || TRY_COUNT < TRY_COUNT_INCLUSION_VIP);

    /// <summary>"OK" for a mode without an entry limit, otherwise an empty string.</summary>
    public string IS_FREE_PASS => USER_TRY_CNT.TRY_CNT.CNT == 0 ? "OK" : "";
    public string? TOTAL_AND_DP_TRY_COUNT
        => IS_FREE_PASS == "OK" ? null : Texts.Fill("매칭 {0} / {1}", DP_TRY_COUNT, TRY_COUNT_INCLUSION_VIP);

    // --- Buying additional entries to this mode

    public int CHARGE_TRY_COUNT
        => Row is { } row ? MainDataManager.getTryCountDataManager()?.GetInfo(row.CHARGE_TRY_CNT_IDX)?.CNT ?? 0 : 0;
    public bool CAN_CHARGE => Row is { } row && CounterOf(row.CHARGE_TRY_CNT_IDX) is { } counter
        && (CHARGE_TRY_COUNT < counter.CNT || IS_FREE_PASS == "OK");

    /// <summary>Calculates the price of another entry to this PvP mode if the player has already bought
    /// `try_count`.</summary>
    public int Calc_COST_VALUE(int try_count) => (int)MathF.Floor(new VLExpression((Row ?? this).CHARGE_VALUE ?? "0")
        .Eval(name => name == "TRY_COUNT" ? VLExpression.BindConstant(try_count) : null));

    public int COST_VALUE_NOW => Calc_COST_VALUE(CHARGE_TRY_COUNT);
    public string? COST_SPRITE => Row is { } row ? CostUtil.getCostSprite(row.CHARGE_TYPE) : null;

    public string TOTAL_AND_DP_CHARGE_TRY_COUNT
    {
        get
        {
            var most = CounterOf(CHARGE_TRY_CNT_IDX)?.CNT ?? 0;
            return most == CHARGE_TRY_COUNT
                ? L.T("금일 입장 불가")! : string.Format("충전 가능 횟수 ({0})", most - CHARGE_TRY_COUNT);
        }
    }

    // --- Stages of the realm battle, sorted by level

    public List<Stage> RVR_ORDER_LIST => MainDataProvider.getStageProvider()?.getRVRStageOrderList() ?? [];

    /// <summary>The realm battle stage for the main hero's level; null if the level is too low for any stage.</summary>
    public Stage? CURRENT_RVR_STAGE_INFO
    {
        get
        {
            if (MainDataManager.getUnitDataManager()?.MAIN_UNIT is { } hero)
                return RVR_ORDER_LIST.FindLast(stage => stage.RECOMMENDED_LEVEL <= hero.LEVEL);
            Log.Error("mainUnit is Null");
            return null;
        }
    }

    /// <summary>The highest hero level for which the current realm battle stage is recommended. 0 for the last stage,
    /// which has no such level.</summary>
    public int CURRENT_RVR_MAX_LEVEL
    {
        get
        {
            var stages = RVR_ORDER_LIST;
            var next = CURRENT_RVR_STAGE_INFO is { } own ? stages.FindIndex(stage => stage.STAGE_IDX == own.STAGE_IDX) + 1 : 0;
            return next < stages.Count ? stages[next].RECOMMENDED_LEVEL - 1 : 0;
        }
    }

    public string CURRENT_RVR_MAX_LEVEL_DP => CURRENT_RVR_STAGE_INFO is not { } stage ? ""
        : $"Lv.{stage.RECOMMENDED_LEVEL}" + (CURRENT_RVR_MAX_LEVEL is not 0 and var most ? $" ~ Lv.{most}" : "");

    // --- Match queue

    public bool IS_MATCHING => MainDataManager.getMatchDataManager()?.IsWaiting(Mode, PVP_IDX) == true;
    public string MATCHING_TIME_DP => MainDataManager.getMatchDataManager()?.GetMatchingInfo(Mode, PVP_IDX) is { } wait
        ? Texts.WaitingTime(DateTime.Now - wait.S_AT) : "00:00";

    /// <summary>Whether the player can register the guild for the realm battle now. This requires guild staff
    /// rank.</summary>
    public bool IS_GUILD_RVR_APPLY_CONDITION
        => Player is { IN_GUILD: true } && MainDataManager.getGuildDataManager()?.getUserGuild()?.USER_STAFF_LEVEL > 0
            && TimerUtil.CheckKey("GUILD_RVR_APPLY");
}
