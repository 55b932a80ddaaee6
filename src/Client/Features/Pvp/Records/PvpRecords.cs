using Larkfield;

namespace rk;

/// <summary>A PvP mode (table PVP).</summary>
public partial class Pvp
{
    public int PVP_IDX;
    public string? PVP_TYPE, PVP_NAME, PVP_ICON, MATCH_TYPE;
    public int WAIT_TIME, MAX_REALM, USER_PER_REALM, UNIT_PER_USER, STAGE_IDX, MATCH_INTERVAL, MATCH_RANGE;
    public string? MATCH_BONUS_EQ, POINT_TYPE, MODE_SPRITE;
    public int TRY_CNT_IDX, CHARGE_TRY_CNT_IDX;
    public string? CHARGE_TYPE, CHARGE_VALUE;
    public int RESET_TIME_GAP;
}

/// <summary>The equipment of a hero class in PvP and tutorial stages (table PVP_EQUIP).</summary>
public class PvpEquip
{
    public int PVP_IDX;
    public string? PVP_TYPE;
    public int HERO_IDX, STEP;
    public string? ITEM_TYPE;
    public int ITEM_IDX;
}

/// <summary>The player's equipment levels on the PvP battlefield.</summary>
public partial class PvpUserEquip
{
    public int WEAPON, BODY, HAND, LEG;
}

/// <summary>A kill in a PvP battle.</summary>
public partial class KillInfo
{
    public int KillerCamp, KillerHero;
    public long KillerSeq;
    public string? KillerName, KillerGuild;
    public int VictimCamp, VictimHero;
    public long VictimSeq;
    public string? VictimName, VictimGuild;
    public int MultiKill, ChainKill;
    public bool Shutdown;
}

/// <summary>The player's record in a PvP mode.</summary>
public class UserPvpRecord
{
    public long USER_SEQ, UNIT_SEQ, PVP_IDX;
    public int SCORE, ACC_WIN, WIN_CNT, DRAW_CNT, LOSE_CNT;
}

/// <summary>How a match has changed the player's points.</summary>
public partial class PointChangeInfo
{
    public string? PointType;
    public int Before, Change, After, AccWin;
}

/// <summary>A tier of a ranking (table RANK). RANK_TYPE defines whether RANK_VALUE1 and RANK_VALUE2 limit the tier by
/// rank, points or percentage.</summary>
public partial class Rank
{
    public int RANK_IDX;
    public string? RANK_KEY, RANK_NAME, RANK_ICON, RANK_TYPE;
    public int RANK_VALUE1, RANK_VALUE2, RESET_POINT;

    public bool IS_MY_REWARD { get; set; }
}

/// <summary>An entry of a ranking.</summary>
public partial class RankInfo
{
    [ClientState] public int REWARD_RANK_IDX;   // the ranking tier whose reward the player can claim
    [ClientState] public bool RECEIVED;
    public int RESET_POINT { get; set; }
    public string? RANK_TYPE { get; set; }

    public long SEQ;
    public string? NAME;
    public long GRADE;
    public double SCORE;
    public long TOTAL_COUNT;
    public int RANK_IDX, HERO_IDX;
}

/// <summary>A ranking, or a category that contains rankings (table TOTAL_RANK).</summary>
public class TotalRank
{
    public int TOTAL_RANK_IDX;
    public string? CATEGORY, SUB_CATEGORY;
    public long HERO_IDX;
    public string? NAME, DESC, POSTFIX_VAL, USE_TIME_YN, SUMMARY_KEY;
}

/// <summary>An entry of the category menu in the ranking screen.</summary>
public partial class TotalRankCategory
{
    public int Index;
    public string? SubCategory, Name, Desc;
}

/// <summary>An entry of a ranking: a player or a guild.</summary>
public partial class TotalRankUser
{
    public int RANK;
    public long USER_SEQ;
    public string? USER_NAME;
    public long IDX;
    public int LEVEL;
    public long GUILD_SEQ;
    public string? GUILD_NAME;
    public long VAL;
    public DateTime AT;
}
