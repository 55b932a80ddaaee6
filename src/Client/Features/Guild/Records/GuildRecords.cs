namespace rk;

/// <summary>A guild. GUILD_SEQ 0 means no guild.</summary>
public partial class Guild
{
    public int ONLINE_MEMBER_CNT { get; set; }
    public RankInfo GUILD_WAR_RANK { get; set; } = new();

    public long GUILD_SEQ, MASTER_SEQ, SUB_MASTER_SEQ;
    public string? MASTER_NAME, SUB_MASTER_NAME, NAME;
    public int EMBLEM_IDX;
    public DateTime C_AT;
    public string? JOIN_TYPE;
    public int LEVEL;
    public string? NOTICE;
    public int MEMBER_CNT;
    public string? UUID, DELETED;
    public int WORLD_ID, PAST_ATT_CNT, CUR_ATT_CNT;
    public long GUILD_GLD, GUILD_EXP;
}

/// <summary>A guild member, an applicant, or a player whom the guild has invited.</summary>
public partial class GuildMember
{
    public long GUILD_SEQ, USER_SEQ;
    public int UNIT_CNT;
    public DateTime JOIN_AT;
    public int STAFF_LEVEL;
    public string? MESSAGE, STATUS;
    public int DONATION, DAILY_DONATION, EXP_ACTIVITY, DAILY_EXP_ACTIVITY;
    public DateTime U_AT;
    public GuildMemberRecord? GUILD_MEMBER_RECORD;
    public UserInfo? USER_INFO;
    public UnitInfo? UNIT_INFO;
}

/// <summary>Whether the player has checked in at the guild today (`CUR_ATT`) and yesterday (`PAST_ATT`), and has
/// claimed the reward for it (`RWD_DONE`).</summary>
public partial class GuildAttendance
{
    public long USER_SEQ, GUILD_SEQ;
    public string? CUR_ATT, PAST_ATT;
    public DateTime ATT_AT;
    public string? RWD_DONE;
    public DateTime RWD_AT, JOIN_AT;
}

/// <summary>An entry of the donation ranking.</summary>
public class GuildMemberDonate
{
    public int RANK;
    public long GUILD_SEQ, USER_SEQ;
    public string? USER_NAME;
    public int ALL_AMT;
}

/// <summary>An emblem that guilds and parties can use (table EMBLEM).</summary>
public partial class Emblem
{
    public int EMBLEM_IDX;
    public string? SPRITE, GET_PLACE, COST_TYPE;
    public int COST;
}

/// <summary>An emblem that a guild owns.</summary>
public partial class GuildEmblem
{
    public bool IS_SELECTED { get; set; }
    Emblem? e;

    public long EMBLEM_SEQ, GUILD_SEQ;
    public int EMBLEM_IDX;
    public string? EMBLEM_NAME, C_TYPE;
    public DateTime C_AT;
}

/// <summary>The state of the guild's tree. GUILD_SEQ is 0 until it is loaded.</summary>
public partial class UserGuildTree
{
    /// <summary>How much gold the player wants to donate to the tree. `DECREASE_LEVEL_UP_TIME` is the growth time that
    /// this saves, in seconds.</summary>
    public int TREE_DONATE_GLD { get; set; }
    public int DECREASE_LEVEL_UP_TIME { get; set; }

    public long GUILD_SEQ;
    public int TREE_LEVEL, TREE_LOVE;
    public DateTime U_AT, LEVEL_UP_TIME;
    public string? LEVEL_UP_STATUS;
    public int BEFORE_TREE_LOVE;
    public DateTime TREE_LOVE_RESET_AT;
    public string? RESET_YN, RESET_ZERO_YN, LEVEL_UP_YN;
}

/// <summary>One level of the guild tree; LEVELUP_TIME is in minutes (table GUILD_TREE).</summary>
public class GuildTree
{
    public int TREE_IDX, OPEN_LEVEL;
    public string? LEVELUP_TYPE;
    public int LEVELUP_VALUE, LEVELUP_TIME;
    public string? PREFAB;
}

/// <summary>Something that players can do for their guild's tree to raise its affection (table
/// GUILD_TREE_ACTION).</summary>
public partial class GuildTreeAction
{
    public int TREE_ACTION_IDX;
    public string? TREE_ACTION_NAME, COST_TYPE;
    public int COST_VALUE, INCREASE_LOVE;
    public string? DESCRIPTION, POPUP_TEXT, DIRECTION_TEXT, TREE_ACTION_SPRITE;
}

/// <summary>One level of a guild skill (table GUILD_SKILL). SKILL_IDX is also the key of the skill's buff.</summary>
public partial class GuildSkill
{
    public int SKILL_IDX, SKILL_LEVEL, OPEN_LEVEL;
    public string? LEVELUP_TYPE;
    public int LEVELUP_VALUE;
    public string? COST_TYPE;
    public int COST_VALUE;
}

/// <summary>A skill that the guild owns, with its level. UNTIL is the expiry in Unix seconds.</summary>
public partial class GuildSkillNative
{
    public long GUILD_SEQ;
    public int SKILL_IDX, STAT_IDX;
    public long UNTIL;
}

/// <summary>A castle that guilds besiege (table GUILD_CASTLE).</summary>
public partial class GuildCastle
{
    public int CASTLE_IDX;
    public string? DESCRIPTION, ATLAS_NAME, SPRITE_NAME;
    public int REGION;
    public string? REGION_NAME;
    public int CAMP;
}

/// <summary>A guild's entry into the siege of a castle. CAMP 1 is the defender.</summary>
public partial class GuildSiege
{
    public long SIEGE_SEQ;
    public int CASTLE_IDX;
    public long GUILD_SEQ;
    public int CAMP;
    public string? UUID, RESULT;
    public long U_AT;
    public string? NAME, MASTER_NAME;
    public int EMBLEM_IDX;
}

/// <summary>A guild's bid for a castle.</summary>
public partial class GuildSiegeBidInfo
{
    public long BID_SEQ, GUILD_SEQ;
    public int CASTLE_IDX, BID_VALUE;
    public string? REFUND;
    public DateTime C_AT;
}

/// <summary>The guild that owns a castle.</summary>
public partial class GuildSiegeCastleInfo
{
    GuildCastle? castle;

    public int CASTLE_IDX;
    public long GUILD_SEQ;
    public string? GUILD_NAME, MASTER_NAME;
    public int EMBLEM_IDX;
    public long U_AT;
}

/// <summary>A member's results in guild wars.</summary>
public class GuildMemberRecord
{
    public long USER_SEQ, GUILD_SEQ;
    public int SCORE, ACC_WIN, WIN_CNT, LOSE_CNT, DRAW_CNT;
    public string? LAST_RESET_TIME, RECEIVE_YN;
    public DateTime RESET_AT;
    public int TOTAL_SCORE;
}

/// <summary>The id and the name of a guild.</summary>
public class GuildName
{
    public long GUILD_SEQ;
    public string? GUILD_NAME;
}

/// <summary>The two sides of a guild realm battle.</summary>
public partial class GuildRvrInfo
{
    public GuildRvrRecord? GUILD_RVR1, GUILD_RVR2;
    public string? GUILD_NAME1, GUILD_NAME2;
}

/// <summary>One side of a guild realm battle.</summary>
public partial class GuildRvrRecord
{
    public string GUILD_NAME { get; set; } = "";
    List<Reward>? guild_rvr_reward_list;

    public long GUILD_SEQ, MATCH_GUILD_SEQ;
    public string? BATTLE_KEY;
    public long C_AT;
    public string? STATUS;
    public int SCORE;
    public long E_AT;
    public bool IS_WORKOVER;
}
