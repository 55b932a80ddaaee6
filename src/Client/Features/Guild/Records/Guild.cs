using Larkfield;

namespace rk;

// Display properties and rules of a guild. Main thread only, because they read the state managers.
public partial class Guild
{
    const string LevelKey = "GUILD", AttendanceRewards = "GUILD_ATTENDANCE";
    const int LastLevel = 50;

    static long OwnSeq => Session.vsession?.userInfo?.USER_SEQ ?? 0;
    static SettingProvider? Settings => MainDataProvider.getSettingProvider();
    static LevelExpProvider? Levels => MainDataProvider.getLevelExpProvider();

    // --- The player's role, and joining the guild

    public string CHECK_LEADER => MASTER_SEQ == OwnSeq ? "Y" : "N";

    /// <summary>The player's rank in his own guild, even if this record is another guild.</summary>
    public int USER_STAFF_LEVEL
        => MainDataManager.getGuildDataManager()?.getUserGuildMember() is { } own && own.USER_SEQ == OwnSeq ? own.STAFF_LEVEL : 0;

    public string IS_REQUESTED => MainDataManager.getGuildDataManager()?.isApplying(GUILD_SEQ) == true ? "Y" : "N";

    public string JOIN_TYPE_NAME => JOIN_TYPE switch
    {
        "IMMEDIATE" => L.T("즉시 가입") ?? "",
        "INVITE" => L.T("초대 한정") ?? "",
        "APPROVE" => L.T("확인 후 가입") ?? "",
        _ => "",
    };

    public string CREATE_DATE => $"{C_AT.Year}년 {C_AT.Month}월 {C_AT.Day}일";
    public string EMBLEM_SPRITE_NAME => Emblem.SpriteOf(EMBLEM_IDX);
    public string GUILD_GOLD_SPRITE => MainDataProvider.getUserResourceTypeProvider()?.getInfo("GUILD_GLD")?.SPRITE_NAME ?? "";

    /// <summary>Whether the player belongs to any guild, not necessarily this one.</summary>
    public bool HAVE_GUILD => MainDataManager.getUserInfoDataManager()?.getUserInfo()?.GUILD_SEQ > 0;
    public bool CHECK_MEMBER_LIMIT => MEMBER_CNT < Number("GUILD_MAX_MEMBER", 50);
    public bool IS_TREE_RECEIVABLE => MainDataManager.getGuildDataManager()?.isTreeReceivable() == true;

    // --- The guild's level

    int ExpNeeded => Levels?.getLevelExp(LevelKey, LEVEL) ?? -1;

    public LevelExp? GUILD_LEVELUP_COST => Levels?.getInfoByKeyLv(LevelKey, LEVEL);
    public bool IS_MAX_LEVEL => LEVEL >= LastLevel;

    public string LEVEL_UP_POSSIBILITY
        => GUILD_SEQ != 0 && Levels?.getInfoByKeyLv(LevelKey, LEVEL + 1) != null && GUILD_EXP >= ExpNeeded ? "Y" : "N";

    /// <summary>Whether the player is allowed to raise his guild's level and the guild can afford it.</summary>
    public bool CAN_LEVEL_UP => MainDataManager.getGuildDataManager()?.isLevelUpAvail() == true;

    public string GUILD_EXP_DP => Texts.Fill("길드 경험치: {0}", GUILD_EXP);

    public int EXP_PERC => GUILD_SEQ == 0 ? 0 : (int)Math.Clamp((float)GUILD_EXP / ExpNeeded * 100, 0, 100);

    public string EXP_MAX_EXP_DP => GUILD_SEQ == 0 ? "0 / 0"
        : IS_MAX_LEVEL ? L.T("MAX") ?? ""
        : Texts.Fill("{0:#,0} / {1:#,0} ({2}%) ", GUILD_EXP, ExpNeeded, EXP_PERC);

    /// <summary>The progress to the next level, from 0 to 1. Negative if the level has no data row.</summary>
    public float EXP_SLIDER_DP => GUILD_SEQ == 0 || GUILD_EXP == 0 ? 0
        : IS_MAX_LEVEL ? 1
        : Math.Min(1, (float)GUILD_EXP / ExpNeeded);

    public string NEXT_GUILD_LEVEL_DP => $"{LEVEL} → {LEVEL + 1}";
    public string NEXT_GUILD_LEVEL_EXP_NEED_DP => GUILD_LEVELUP_COST is { } cost ? Texts.Fill("{0:#,0} 필요", cost.EXP) : "";
    public int NEXT_GUILD_LEVEL => IS_MAX_LEVEL ? LEVEL : LEVEL + 1;

    // --- How many members attended yesterday and today, and the guild's rewards for it

    public string PAST_ATT_CNT_DP => Texts.Fill("{0} 명", PAST_ATT_CNT);
    public string CURRENT_ATT_CNT_DP => Texts.Fill("{0} 명", CUR_ATT_CNT);

    /// <summary>The attendance rewards. SYSTEM_KEY is the number of members that must attend.</summary>
    public List<Reward> GUILD_ATT_REWARD_LIST => [.. AttendanceRows().OrderBy(row => row.SYSTEM_KEY)];

    /// <summary>The attendance rewards to display, only one for each required number of members.</summary>
    public List<Reward> GUILD_ATT_REWARD_LIST_DP
        => [.. AttendanceRows().GroupBy(row => row.SYSTEM_KEY).Select(same => same.Last()).OrderBy(row => row.SYSTEM_KEY)];

    /// <summary>The reward for the number of guild members who attended yesterday. Null if there were too
    /// few.</summary>
    public Reward? RECEIVE_GUILD_ATT_REWARD
        => GUILD_ATT_REWARD_LIST.Where(row => row.SYSTEM_KEY <= PAST_ATT_CNT).MaxBy(row => row.SYSTEM_KEY);

    static List<Reward> AttendanceRows() => MainDataProvider.getRewardProvider()?.getList(AttendanceRewards) ?? [];

    // --- Requirements for founding a guild

    public bool REQUIRE_CONDITION1 => MainDataManager.getUnitDataManager()?.getUnitMaxLv() >= FounderLevel;
    public bool REQUIRE_CONDITION2 => CostUtil.checkCost(CostType, Cost);

    /// <summary>Whether the player can pay for a new guild. Ignores the required hero level.</summary>
    public bool CHECK_REQUIRE => REQUIRE_CONDITION2;

    public string REQUIRE_CONDITION1_DP
        => (L.T(REQUIRE_CONDITION1 ? "1. 계정 내 보유 영웅 레벨 _LV_ 이상 (완료)" : "1. 계정 내 보유 영웅 레벨 _LV_ 이상") ?? "")
            .Replace("_LV_", $"{FounderLevel}");

    public string REQUIRE_CONDITION2_DP
        => (L.T(REQUIRE_CONDITION2 ? "길드 생성 자금 : _COST_ _RES_TYPE_ (완료)" : "길드 생성 자금 : _COST_ _RES_TYPE_") ?? "")
            .Replace("_COST_", $"{Cost}").Replace("_RES_TYPE_", CostUtil.getCostTypeName(CostType));

    static int FounderLevel => Number("GUILD_REQUIRED_LEVEL", 30);
    static int Cost => Number("COST_GUILD_MAKE", 50000);
    static string CostType => Settings?.getStringValue("COST_TYPE_GUILD_MAKE", "GLD") ?? "GLD";

    internal static int Number(string setting, int otherwise) => Settings?.getIntValue(setting, otherwise) ?? otherwise;
}

public partial class GuildAttendance
{
    public bool ATTEND => CUR_ATT == "Y";
    public bool REWARD => RWD_DONE == "Y";

    /// <summary>Whether the player hasn't claimed the guild's attendance reward yet.</summary>
    public bool IS_REWARD_CHECK => !REWARD;
}
