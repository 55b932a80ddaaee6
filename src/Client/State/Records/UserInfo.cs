/*
 * Works out what screens show about a player, anew at each read. Some properties combine this
 * record's own fields with the state managers, which hold the signed-in player's party, guild,
 * friends, ranks and current stage. Others look up thresholds, costs and bonuses for the record's
 * level in the static level tables. Without a manager, the properties fall back to a neutral value
 * such as null, false, 0 or a placeholder text, but the level tables must be loaded before the
 * experience, achievement and VIP properties are read.
 */
using Larkfield;

namespace rk;

// Display properties of a player. Many of them always describe the signed-in player, even on another player's record.
// Use them only on the main thread, because they read the state managers.
public partial class UserInfo
{
    const string NoRankIcon = "ui_common_icon_Rank_01,AL_Common";
    /// <summary>
    /// Keys that select the achievement or the VIP entries in both level providers, `Levels` and
    /// `Grants`.
    /// </summary>
    const string Achievement = "ACHIEVEMENT", Vip = "VIP";

    // --- Identity

    public bool IS_USER => USER_SEQ == Session.vsession?.userInfo?.USER_SEQ;

    /// <summary>The hero with whom this player plays. Must be set on the records of other players, because otherwise it
    /// is the signed-in player's main hero.</summary>
    public UnitInfo? LEADER_UNIT_INFO
    {
        // Setting null brings the fallback back, because the main hero is looked up at each read
        // and not stored here.
        get => leader_unit_info ?? MainDataManager.getUnitDataManager()?.getMainUnit();
        set => leader_unit_info = value;
    }

    public Hero? LEADER_HERO => LEADER_UNIT_INFO?.HERO;

    // --- The player's ranks in PvP

    public RankInfo? ARENA_RANK_INFO => MainDataManager.getPvpDataManager()?.getUserArenaRank();
    public RankInfo? CLASSIC_RANK_INFO => MainDataManager.getPvpDataManager()?.getUserFieldRank();
    /// <summary>
    /// The PvP manager only knows the signed-in player's ranks here, so for anyone else the rank
    /// must already be in the SELECT_USER fields. The icons and labels below go through this
    /// choice, while ARENA_RANK_INFO and CLASSIC_RANK_INFO don't.
    /// </summary>
    RankInfo? ArenaRank => IS_USER ? ARENA_RANK_INFO : SELECT_USER_ARENA_RANK;
    RankInfo? FieldRank => IS_USER ? CLASSIC_RANK_INFO : SELECT_USER_FIELD_RANK;

    public string? ARENA_RANK_ICON => IconOf(ArenaRank);
    public string? ARENA_RANK_LABEL => LabelOf(ArenaRank);
    public string? CLASSIC_RANK_ICON => IconOf(FieldRank);
    public string? CLASSIC_RANK_LABEL => LabelOf(FieldRank);

    /// <summary>
    /// A missing rank and a rank with an empty icon are treated alike, so this never returns null
    /// or an empty text.
    /// </summary>
    static string? IconOf(RankInfo? rank) => string.IsNullOrEmpty(rank?.RANK_ICON) ? NoRankIcon : rank.RANK_ICON;
    static string? LabelOf(RankInfo? rank) => string.IsNullOrEmpty(rank?.RANK_LABEL) ? L.T("기록없음") : rank.RANK_LABEL;

    // --- Party, guild and friends

    public bool IN_PARTY => IS_USER && MainDataManager.getPartyDataManager()?.InParty(true) == true;
    /// <summary>
    /// Looks for this record's USER_SEQ among the members of the signed-in player's party, so it
    /// also works on other players' records, for which IN_PARTY is false.
    /// </summary>
    public string DS_IN_PARTY
        => MainDataManager.getPartyDataManager()?.CURRENT_PARTY?.MEMBERS?.Any(
            m => m.USER_INFO?.USER_SEQ == USER_SEQ) == true ? "IN_PARTY" : "NOT_PARTY";
    public bool IS_PARTY_MANAGER => MainDataManager.getPartyDataManager()?.IsManager(USER_SEQ, true) == true;

    public bool IN_GUILD => GUILD_SEQ != 0;
    public string SELECT_USER_GUILD_NAME => SELECT_USER_GUILD_INFO?.NAME ?? "";
    /// <summary>
    /// This record's GUILD_SEQ decides whether there is a name, but the name is that of the
    /// signed-in player's guild. For other players use OTHER_GUILD_NAME_DP, which looks the name up
    /// by GUILD_SEQ.
    /// </summary>
    public string? GUILD_NAME_DP => IN_GUILD ? MainDataManager.getGuildDataManager()?.getUserGuild()?.NAME : "";
    public string? OTHER_GUILD_NAME_DP => IN_GUILD ? MainDataManager.getGuildDataManager()?.getOtherGuildName(GUILD_SEQ) : "";
    public int REQUESTED_CNT => MainDataManager.getGuildDataManager()?.getRequestedGuildList().Count ?? 0;
    public int INVITED_CNT => MainDataManager.getGuildDataManager()?.getInvitedGuildList().Count ?? 0;

    public bool IS_BLOCK => false;
    /// <summary>
    /// "NONE" means that the player isn't in the friend list or that there is no list yet. An entry
    /// without a status gives an empty text instead.
    /// </summary>
    public string FR_STATUS
        => MainDataManager.getFriendDataManager() is { } friends && friends.CheckFriendExistInList(USER_SEQ)
            ? friends.getFriendByUserSeq(USER_SEQ)?.STATUS ?? "" : "NONE";
    /// <summary>
    /// Stricter than being in the friend list: only entries with the status "BOTH" count, so a
    /// player can have another FR_STATUS and still not be a friend.
    /// </summary>
    public bool IS_FRIEND
        => MainDataManager.getFriendDataManager()?.getFriendListByStatus("BOTH")
            .Exists(friend => friend.FR_USER_SEQ == USER_SEQ) == true;

    // --- The stage and the channel that the player is in

    public Stage? CURRENT_STAGE => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
    /// <summary>
    /// 0 stands for no known channel; CURRENT_STAGE_DP then leaves the channel out.
    /// </summary>
    public int CURRENT_CHANNEL => MainDataManager.getUserInfoDataManager()?.getCurrentChannel() ?? 0;
    public int CURRENT_STAGE_CHANNEL_COUNT => MainDataManager.getUserInfoDataManager()?.getChannelCount() ?? 0;
    public int RECOMMNED_CHANNEL_COUNT => SettingProvider.GlobalSetting.RECOMMEND_CHANNEL_COUNT;

    /// <summary>
    /// The order of the cases matters: an RVR stage shows the camp even if it also has channels.
    /// Other stages show the channel only if they have a default channel count and the current
    /// channel is known, so channel 3 adds " Ch.3" and channel 0 adds nothing.
    /// </summary>
    public string? CURRENT_STAGE_DP => CURRENT_STAGE switch
    {
        null => "",
        { STAGE_TYPE: "RVR" } stage => $"{stage.STAGE_NAME} [{CampName()}]",
        { DEFAULT_CHANNEL_COUNT: > 0 } stage when CURRENT_CHANNEL > 0 => $"{stage.STAGE_NAME} Ch.{CURRENT_CHANNEL}",
        { } stage => stage.STAGE_NAME,
    };

    /// <summary>
    /// Any other camp id gives an empty text, which leaves empty brackets after the stage name.
    /// </summary>
    static string? CampName() => KBattleScript.campId() switch
    {
        1001 => L.T("구원자"),
        1002 => L.T("심판자"),
        _ => "",
    };

    // --- Wins and losses

    const string Fights = "{0}승 {1}무 {2}패", InARow = "{0}연승";

    /// <summary>
    /// Null until the manager, the membership and its record all exist; the texts below then show
    /// zeros.
    /// </summary>
    static GuildMemberRecord? WarRecord => MainDataManager.getGuildDataManager()?.getUserGuildMember()?.GUILD_MEMBER_RECORD;
    static UserPvpRecord? PvpRecord => MainDataManager.getPvpDataManager()?.GetUserPvPRecord();

    public string GUILD_WAR_WIN_LOSE_DP
        => Texts.Fill(Fights, WarRecord?.WIN_CNT ?? 0, WarRecord?.DRAW_CNT ?? 0, WarRecord?.LOSE_CNT ?? 0);
    public string GUILD_ACC_WIN_DP => Texts.Fill(InARow, WarRecord?.ACC_WIN ?? 0);
    public string PVP_WIN_LOSE_DP
        => Texts.Fill(Fights, PvpRecord?.WIN_CNT ?? 0, PvpRecord?.DRAW_CNT ?? 0, PvpRecord?.LOSE_CNT ?? 0);
    public string PVP_ACC_WIN_DP => Texts.Fill(InARow, PvpRecord?.ACC_WIN ?? 0);
    public string GUILD_RVR_WIN_DRAW_LOSE_DP => Texts.Fill(Fights, GUILD_RVR_WIN_CNT, GUILD_RVR_DRAW_CNT, GUILD_RVR_LOSE_CNT);
    public int GUILD_RVR_TOTAL_COUNT => GUILD_RVR_WIN_CNT + GUILD_RVR_DRAW_CNT + GUILD_RVR_LOSE_CNT;

    // --- The account's experience and achievement level

    static LevelExpProvider Levels => MainDataProvider.getLevelExpProvider()!;
    /// <summary>
    /// The exclamation mark only silences the compiler. If the provider is missing, the properties
    /// that use it throw, unlike those that read the managers.
    /// </summary>
    static LevelStatProvider Grants => MainDataProvider.getLevelStatProvider()!;

    /// <summary>
    /// The cast comes before the division, because dividing whole numbers would give 0 until the
    /// bar is full.
    /// </summary>
    public float SLIDER_EXP => (float)ACCOUNT_EXP / ACCOUNT_MAX_EXP;

    public string ACHIEVE_LEVEL => ACHIEVE_LV.ToString();
    public int ACHIEVE_MAX_LEVEL => Levels.getMaxLevel(Achievement);
    public bool IS_MAX_ACHIEVE => ACHIEVE_LV == ACHIEVE_MAX_LEVEL;
    /// <summary>
    /// The experience needed to leave the current level, not the total for the next one, since it
    /// is looked up with ACHIEVE_LV.
    /// </summary>
    public int NEXT_ACHV_POINT => Levels.getLevelExp(Achievement, ACHIEVE_LV);
    public int NEXT_ACHV_LEVEL => ACHIEVE_LV + 1;
    /// <summary>
    /// What is left after a level-up, negative while there isn't enough. With 120 experience and
    /// 100 needed it is 20, and with 70 it is -30.
    /// </summary>
    public int RESULT_ACHV_POINT => ACHIEVE_EXP - NEXT_ACHV_POINT;
    /// <summary>
    /// The highest level is checked first, so its table value is never used as a divisor. Below it,
    /// the result passes 1 when a level-up is waiting: 120 of 100 gives 1.2.
    /// </summary>
    public float ACHIEVE_POINT_SLIDER => IS_MAX_ACHIEVE ? 1 : (float)ACHIEVE_EXP / NEXT_ACHV_POINT;
    public string? ACHIEVE_POINT_DP => IS_MAX_ACHIEVE ? L.T("MAX") : Texts.Fill("{0:#,0}/{1:#,0}", ACHIEVE_EXP, NEXT_ACHV_POINT);
    /// <summary>
    /// Reaching the threshold exactly is enough, but at the highest level it stays false however
    /// much experience there is.
    /// </summary>
    public bool IS_ACHIEVE_LEVEL_UP => !IS_MAX_ACHIEVE && ACHIEVE_EXP >= NEXT_ACHV_POINT;
    public string ACHIEVE_LEVEL_DP => Texts.Fill("업적 {0}단계", ACHIEVE_LV);
    public string CURRENT_LEVEL_DP => Texts.Fill("현재 {0}단계", ACHIEVE_LV);
    public string NEXT_LEVEL_DP => Texts.Fill("승급 시 {0}단계", NEXT_ACHV_LEVEL);
    public List<LevelSt> CURRENT_ACHV_STAT_LIST => Grants.getLevelStatList(Achievement, "", ACHIEVE_LV);
    public List<LevelSt> NEXT_ACHV_STAT_LIST => Grants.getLevelStatList(Achievement, "", NEXT_ACHV_LEVEL);
    /// <summary>
    /// The cost of a level-up is stored with the level being left. Without an entry, the type is
    /// empty and the cost 0.
    /// </summary>
    public string ACHV_LEVEL_UP_COST_TYPE => Levels.getInfoByKeyLv(Achievement, ACHIEVE_LV)?.COST_TYPE ?? "";
    public int ACHV_LEVEL_UP_COST => Levels.getInfoByKeyLv(Achievement, ACHIEVE_LV)?.COST_VALUE ?? 0;
    public string COST_ICON_DP => CostUtil.getCostSprite(ACHV_LEVEL_UP_COST_TYPE);

    /// <summary>The icon of the achievement level. It changes every two levels.</summary>
    public string ACHIEVE_TIER_ICON => $"UI_Common_Icon_AchieveTier_0{Math.Clamp(ACHIEVE_LV / 2 + 1, 1, 6)},AL_Common";

    // --- VIP membership

    int VipExpOfLevel => Levels.getLevelExp(Vip, VIP_LV);

    public bool IS_VIP => VIP_LV > 0;
    public int MAX_VIP_LEVEL => Levels.getMaxLevel(Vip);
    public bool IS_MAX_VIP => VIP_LV == MAX_VIP_LEVEL;
    /// <summary>
    /// Players without VIP get an empty record instead of null, so the boost below can read VALUE
    /// directly. A VALUE of 10 gives (0.1 + 1) * 2, shown as "X 2.2".
    /// </summary>
    public LevelSt VIP_EXP_ST => IS_VIP ? Grants.getLevelStat(Vip, "V_EXP_BUFF", VIP_LV) : new();
    /// <summary>
    /// A threshold of -1 marks a level with nothing above it. The bar is then full, and
    /// VIP_PERCENT_DP turns exactly 100 into "MAX".
    /// </summary>
    public float VIP_SLIDER_VALUE => VipExpOfLevel == -1 ? 1 : (float)VIP_EXP / VipExpOfLevel;

    /// <summary>The progress to the next VIP level in percent, at most 99. "MAX" at the highest level.</summary>
    public string? VIP_PERCENT_DP => (VIP_SLIDER_VALUE * 100) switch
    {
        100 => L.T("MAX"),
        < 99.5f and var percent => Texts.Fill("{0:F0}%", percent),
        _ => Texts.Fill("{0:F0}%", 99f),
    };

    /// <summary>
    /// Must test for -1 before subtracting. With 500 needed and 120 collected, it asks for 380 more
    /// points for level VIP_LV + 1.
    /// </summary>
    public string? NEXT_VIP_CHARGE_COST_DP => VipExpOfLevel == -1
        ? L.T("최종단계입니다.")
        : Texts.Fill("다음 멤버스 {0} 등급까지 {1:#,0}PT가 필요합니다.", VIP_LV + 1, VipExpOfLevel - VIP_EXP);

    /// <summary>The factor of the experience boost: 2, or more for VIP members.</summary>
    public string CONFLICT_EXP_BUFF_RATE_DP => Texts.Fill("X {0:0.##}", Math.Round((VIP_EXP_ST.VALUE * 0.01f + 1) * 2, 1));

    // --- Online status

    static TimeSpan Since(long unixTime) => TimerUtil.getLeftToServerTime(TimerUtil.UnixTimestampToDateTime(unixTime));

    /// <summary>
    /// Counts whole days since the last login, so 30 hours show as 1 and anything under a day as 0.
    /// The sort key below uses the last logout for offline players instead.
    /// </summary>
    public string? LAST_LOGIN_AT_DP => IS_ONLINE ? L.T("접속 중") : Texts.Fill("최종 접속 {0}일 전", Since(LAST_LOGIN_AT).Days);

    /// <summary>Sort key that puts online players first.</summary>
    public int USER_LIST_SORT_IDX => IS_ONLINE ? 110000 - Since(LAST_LOGIN_AT).Minutes : 200000 + Since(LAST_LOGOUT_AT).Days;
}
