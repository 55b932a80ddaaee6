using Larkfield;

namespace rk;

/// <summary>A limit on how often something can be entered, bought or claimed (table TRY_CNT). `RESET_TYPE` says when
/// the count returns to 0: "DAILY_5" means every day at 5:00.</summary>
public partial class TryCnt
{
    public int TRY_CNT_IDX;
    public string? APPLY_TYPE, KEY_TYPE;
    public int KEY_IDX, CNT;
    public string? VIP_KEY, RESET_TYPE, CATE_TYPE1, CATE_TYPE2, DP_TEXT;
}

/// <summary>How often the player has already used what a `TryCnt` limits, such as the entries to a dungeon.</summary>
public partial class UserTryCnt
{
    public string? DP_RETRIEVE_NAME { get; set; }
    public string? RETRIEVE_TYPE { get; set; }
    public int RETRIEVE_IDX { get; set; }
    public string? RETRIEVE_KEY { get; set; }
    Product? cash_prd, gold_prd;

    public long USER_SEQ;
    public int TRY_CNT_IDX;
    public long APPLY_SEQ;
    public string? APPLY_TYPE;
    public int CNT;
    public DateTime RESET_AT;
    public int YESTERDAY_CNT;
    public long RESET_AT_UNIX;
    public string? RESET_YN;
}

/// <summary>An entry of the mode list: a dungeon, raid or PvP mode.</summary>
public partial class Mode
{
    [ClientState] public string? MODE_GRADE;
    [ClientState] public DateTime S_AT = DateTime.Now;
    int fpaIdx;

    public string? MODE_TYPE;
    public int MODE_IDX;

    public Mode() { }
    public Mode(string? modeType, int modeIdx, string? grade)
        => (MODE_TYPE, MODE_IDX, MODE_GRADE) = (modeType, modeIdx, grade);
}

/// <summary>A party dungeon (table DUNGEON).</summary>
public partial class Dungeon
{
    Stage? stage;
    int checked_lv, d_exp = -1;
    List<Quest>? locQuestList;

    public int DUNGEON_IDX;
    public string? DUNGEON_NAME;
    public int TRY_CNT_IDX;
    public string? TYPE;
    public int OPEN_LV;
    public string? DISPLAY_CONDITION_KEY, DESC;
    public int STAGE_IDX;
    public string? MODE_SPRITE;
    public int CHARGE_TRY_CNT_IDX;
    public string? CHARGE_TYPE, CHARGE_VALUE;
    public int ORDER, RETRIEVE_CASH_IDX, RETRIEVE_GOLD_IDX;
}

/// <summary>A raid (table RAID).</summary>
public partial class Raid
{
    Stage? stage;
    int checked_lv, r_exp = -1;
    List<Quest>? locQuestList;

    public int RAID_IDX;
    public string? RAID_NAME;
    public int TRY_CNT_IDX;
    public string? TYPE;
    public int OPEN_LV;
    public string? DISPLAY_CONDITION_KEY, DESC;
    public int STAGE_IDX;
    public string? MODE_SPRITE;
    public int CHARGE_TRY_CNT_IDX;
    public string? CHARGE_TYPE, CHARGE_VALUE;
    public int ORDER, RETRIEVE_CASH_IDX, RETRIEVE_GOLD_IDX;
}

/// <summary>A challenge, or a floor of the infinite tower (table CHALLENGE and server replies). `OPEN_AT` and
/// `CLOSE_AT` are Unix times in seconds.</summary>
public partial class Challenge
{
    public ChallengeGroup? CHALLENGE_GROUP { get; set; }
    public bool IS_TOWER_SELECTED { get; set; }
    public Stage? INFINITE_STAGE { get; set; }
    List<Quest>? locQuestList;
    int checked_lv, c_exp = -1;

    public int CHALLENGE_SEQ;
    public string? CHALLENGE_TYPE;
    public int DP_ORDER;
    public string? TIME_KEY;
    public long OPEN_AT, CLOSE_AT;
    public int TRY_CNT_IDX, DIFFICULTY;
    public string? NAME, CHALLENGE_DESC;
    public int OPEN_LV;
    public string? DISPLAY_CONDITION_KEY;
    public int STAGE_IDX;
    public string? MODE_SPRITE;
    public int CHARGE_TRY_CNT_IDX;
    public string? CHARGE_TYPE, CHARGE_EXP;
    public int RETRIEVE_CASH_IDX, RETRIEVE_GOLD_IDX;
}

/// <summary>A group of challenges. It has no stored fields, only display properties.</summary>
public partial class ChallengeGroup;

/// <summary>The floor of the infinite tower that a hero plays next.</summary>
public class UserInfiniteTowerRecord
{
    public long USER_SEQ, UNIT_SEQ;
    public int HERO_IDX, FLOOR;
}

/// <summary>A match that the server has put together. `Data` holds the parties that take part, as JSON.</summary>
public class MatchInfo
{
    public string? ModeType;
    public int ModeIdx;
    public string? Data, PointData;
}

/// <summary>A party of players.</summary>
public partial class PartyInfo
{
    public string? PARTY_ID, PARTY_NAME;
    public long MANAGER;
    public int STAGE_IDX;
    public PartyUserInfo[]? MEMBERS;
    public long[]? INVITING;
    public string[]? REQUESTING;
    public DateTime LastInviteTime;
    public int EMBLEM_IDX, CAMP;
    public bool AUTO_JOIN;
}

/// <summary>A member of a party of players.</summary>
public partial class PartyUserInfo
{
    public UserInfo? UserInfo;
    public UnitInfo? UnitInfo;

    /// <summary>Whether the member has left the game mode that the party is playing, but not the party
    /// itself.</summary>
    public bool IS_MODE_LEAVED { get; set; }
}

/// <summary>The position of a party member.</summary>
public class UserPos
{
    public long USER_SEQ;
    public string? USER_NAME;
    public int STAGE_IDX, X, Y, Z;
    public short DAngle;
}

/// <summary>The field boss that the server has announced.</summary>
public class FieldBossInfo
{
    int stageIdx;
    Stage? stage;
    int bossIdx;
    bool alive, isKilled;
    long until;   // When the boss disappears, in Unix seconds.

    public int BOSS_IDX => bossIdx;
    public Stage? STAGE { get => stage ??= MainDataProvider.getStageProvider()?.getInfo(stageIdx); set => stage = value; }
    public bool IS_KILLED => isKilled;
    public DateTime UNTIL => VLUtil.FromUnixTime(until);

    /// <summary>Whether the boss is alive and its time isn't up yet. On guild battlefields, there is no time
    /// limit.</summary>
    public bool IS_ALIVE
        => alive && (STAGE?.STAGE_TYPE == "GUILD_RVR" || UNTIL >= TimerUtil.getServerDateTime().ToUniversalTime());

    public FieldBossInfo() { }
    public FieldBossInfo(int stageIdx, int bossIdx, bool alive, bool isKilled, long until)
        => (this.stageIdx, this.bossIdx, this.alive, this.isKilled, this.until) = (stageIdx, bossIdx, alive, isKilled, until);
}

/// <summary>The spawn time of a field boss (table FIELDBOSS). `SPAWN_AT` is HHMM in server time.</summary>
public class FieldBossSetting
{
    public int STAGE_IDX, MOB_IDX;
    public string? SPAWN_AT;
    public int CHANNEL;
    public DateTime DIE_AT;
}

/// <summary>Kills, damage and healing of a participant of a battle.</summary>
public class DamageStatistics
{
    public int Kill, Death;
    public long ReceiveDamage, ApplyDamage, Heal, Aggro, Start, BattleTime;
}

/// <summary>A participant of a battle, with the hero played and the battle statistics.</summary>
public partial class UserDamageInfo
{
    public long UserSeq;
    public int Camp;
    public string? UserName;
    public UnitInfo? UnitInfo;
    public DamageStatistics? DamageStat;
    public bool IsBestKiller, IsFreeRider;
}

/// <summary>A reward for fighting a field boss. It isn't won by dice, despite the name.</summary>
public partial class DiceReward
{
    string _dp_name = "";

    public string? REWARD_TYPE;
    public int REWARD_VALUE, REWARD_CNT;
}

/// <summary>Loot that the party rolls dice for.</summary>
public partial class DiceRewardToast
{
    [ClientState] public long ITEM_SEQ;
    [ClientState] public string? USER_NAME;
    [ClientState] public long USER_SEQ;
    [ClientState] public int MAX_DICE_NO;
    [ClientState] public bool DISASSEMBLED;
    Reward? r;

    public string? STATUS, REWARD_TYPE;
    public int REWARD_VALUE, NO;
    public string? DICE_KEY;
}
