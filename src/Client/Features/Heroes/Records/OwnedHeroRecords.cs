using Larkfield;

namespace rk;

/// <summary>A hero of a player, with the key UNIT_SEQ. If that is 0 or less, the player doesn't own the hero, and only
/// HERO_IDX is set.</summary>
public partial class UnitInfo
{
    static int _tmpEquipSettingIdx = -1;

    [ClientState] public string? HERO_TYPE;
    internal Hero? hero;
    HeroStat? hero_stat;
    [ClientState] public int LEVEL_INCREMENT;   // Number of levels gained that the experience bar hasn't animated yet.

    public long UNIT_SEQ, USER_SEQ;
    public int HERO_IDX, LEVEL, EXP, TITLE_IDX;
    public DateTime C_AT, S_AT, U_AT;
    public string? LEADER, DELETED, DELETED_TYPE;
    public int UNIT_MAX_EXP, EQUIP_SETTING_IDX, TALENT_PAGE, STONE_LV, STONE_EXP;
    public int PVP_LV, PVP_EXP, PLAY_TIME, LV_PLAY_TIME, BATTLE_POWER;
    public UserItem[]? ITEM_LIST;
    public UserItemOpt[]? ITEM_OPT_LIST;
    public string? STR_CREATE_AT, STR_UPDATE_AT;

    public UnitInfo() { }
    public UnitInfo(long unitSeq) => UNIT_SEQ = unitSeq;

    /// <summary>The equipment set to show instead of the one that a hero wears; -1 for none. All heroes share this
    /// value.</summary>
    public int TEMP_EQUIP_SETTING_IDX { get => _tmpEquipSettingIdx; set => _tmpEquipSettingIdx = value; }
}

/// <summary>The item equipped in one slot of an equipment set. Collection items (skins, pet, mount) use set
/// -1.</summary>
public class UnitEquipSet
{
    public long USER_SEQ;
    public string? INVEN_TYPE;
    public int SETTING_IDX, PART_IDX;
    public long ITEM_SEQ;
    public string? HIDE_YN;
}

/// <summary>The computed stats of a hero in one equipment set, by stat id.</summary>
public partial class UnitStatInfo
{
    public int HERO_IDX { get; set; }
    public int BATTLE_POWER { get; set; }
    public Dictionary<int, int>? STAT { get; set; }
    int hp_max = -1;
    HeroStat? hs;
}

/// <summary>A hero's level in a skill. The skill's variants have the same SKILL_GROUP, and so share this
/// level.</summary>
public class UnitSkill
{
    public long UNIT_SEQ;
    public int SKILL_GROUP, LEVEL;
}

/// <summary>One talent on a hero's talent page.</summary>
public partial class UnitTalent
{
    public int TALENT_CONDITION_HERO_IDX { get; set; }
    public int TALENT_CONDITION_LEVEL_IDX { get; set; }
    /// <summary>The tier that contains this talent.</summary>
    public UnitTalentGroup? TALENT_GROUP { get; set; }
    /// <summary>The level saved on the server. LEVEL is the one that the talent screen edits.</summary>
    public int ORG_LEVEL { get; set; }

    public long USER_SEQ, UNIT_SEQ;
    public int TALENT_IDX, LEVEL, PAGE_NUM;
}

/// <summary>One tier of a talent page, with its talents to choose from.</summary>
public partial class UnitTalentGroup
{
    public long USER_SEQ { get; set; }
    public long UNIT_SEQ { get; set; }
    public int PAGE_NUM { get; set; }
    public TalentCondition? TALENT_COND { get; set; }
    public List<UnitTalent>? UNIT_TALENT_LIST { get; set; }
}

/// <summary>A talent page, which is one of a hero's separate sets of talent choices. `DIC` contains its tiers by
/// LEVEL_IDX.</summary>
public class UnitTalentLevelDic
{
    public SortedDictionary<int, UnitTalentGroup>? DIC { get; set; }
}

/// <summary>The talent pages of a hero, by page number. Each page is a separate choice of talents.</summary>
public class UnitTalentPageDic
{
    public SortedDictionary<int, UnitTalentLevelDic>? DIC { get; set; }
}

/// <summary>The points a hero has spent on one awakening stat.</summary>
public class UnitAwStoneStat
{
    public long USER_SEQ, UNIT_SEQ, AWAKENING_IDX;
    public int STAT_LEVEL;
}

/// <summary>A seal that the player owns for one hero class. It gives the hero a passive skill.</summary>
public class UnitUniqPassive
{
    public long USER_SEQ;
    public int HERO_IDX, UNIQ_PASSIVE_IDX, LEVEL;
    public string? EQUIPED;
}

/// <summary>A hero's levels and experience after a gain, and where the gain came from.</summary>
public class ExpInfo
{
    public int HERO_IDX;
    public string? EXP_TYPE;
    public int LEVEL, LEVEL_INCREMENT, EXP, MAX_EXP, STONE_LV, STONE_EXP, PVP_LV, PVP_EXP;
    public string? LOG_TYPE;
    public long LOG_KEY;
}

/// <summary>The components of the main hero's battle power.</summary>
public class UnitBattlePower
{
    public int UnitPower, EquipScore, TalentScore, AWStoneScore, LevelStScore, EquipItemScore;
    public int EquipRuneScore, EquipCrystalScore, CollectionScore, AchieveScore, PvpScore, NpcScore;
}
