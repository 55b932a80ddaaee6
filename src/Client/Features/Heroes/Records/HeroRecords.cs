using Larkfield;

namespace rk;

/// <summary>A hero class (table HERO).</summary>
public partial class Hero
{
    string[]? statProgressList;

    public int HERO_IDX;
    public string? HERO_ID, HERO_NAME_S, HERO_NAME_L, HERO_TYPE, TYPE_ICON_SPRITE;
    public string? HERO_IMG_SPRITE, JOB, JOB_NAME, HERO_WEAPON, HERO_ARMOR;
    public int DEFAULT_WEAPON_IDX, DEFAULT_BODY_IDX, DEFAULT_HAND_IDX, DEFAULT_LEG_IDX;
    public int EQUIP_WEAPON_IDX, EQUIP_BODY_IDX, EQUIP_LEG_IDX, EQUIP_HAND_IDX;
    public string? GET_PLACE, DP_GET_PLACE, CONSTELLATION, HERO_INFO, COST_TYPE;
    public int COST_VALUE;
    public string? STAT_PROGRESS, HERO_DESC;
}

/// <summary>The stat formulas of a hero class or monster, by stat id (table HERO_STAT).</summary>
public class HeroStat : IAfterJsonOverwrite
{
    public int HERO_IDX;
    public string? STAT_JSON;
    public Dictionary<int, string>? StatInfo;
    public StatDetail[]? StatInfoKV;

    /// <summary>Converts the stat formulas from a list of pairs to a dictionary.</summary>
    public void OnAfterDeserialize()
    {
        if (StatInfoKV == null) return;
        StatInfo = new(StatInfoKV.Length);
        foreach (var stat in StatInfoKV)
            StatInfo[stat.K] = stat.V ?? "";
        StatInfoKV = null;
    }
}

/// <summary>A stat id and its formula.</summary>
public class StatDetail
{
    public int K;
    public string? V;
}

/// <summary>A formula that calculates a stat (table FORMULA_DEF). Formulas run in rising order of PRIORITY, so each can
/// use the stats calculated before it.</summary>
public class FormulaDef
{
    public int NAME_IDX, PRIORITY;
    public string? STAT;
}

/// <summary>A skill, or a variant of a skill that a talent unlocks (table HERO_SKILL). When a screen sets SKILL_LEVEL,
/// it also sets the values of that level and the next one.</summary>
public partial class HeroSkill
{
    public string? EX_VALUE { get; set; }
    public int SKILL_LEVEL { get; set; }
    public string? NEXT_EX_VALUE { get; set; }
    Talent? talent;
    List<HeroSkill>? talented_skill_list;

    public int SKILL_IDX;
    public string? SKILL_NAME;
    public int HERO_IDX;
    public string? SKILL_TYPE, DP_SKILL_TYPE;
    public int SKILL_GROUP, PRIORITY, CHAIN_PREV, TALENT_IDX, TALENT_ORDER;
    public string? SKILL_SPRITE, COOLDOWN;
    public int LOCKED_STRING;
    public string? OPEN_CONDITION;
    public int MAX_LEVEL;
    public string? SKILL_INFO_S, SKILL_INFO_L, SKILL_LV_SUMMARY, VALUE, SKILL_DP, SKILL_DP_FORMAT;
}

/// <summary>A buff and the stat that it changes (table BUFF).</summary>
public partial class Buff
{
    public int BUFF_IDX;
    public string? APPLY_TYPE, DP_NAME, GROUP, BUFF_SPRITE;
    public int STAT_IDX, STAT_VALUE, DURATION;
    public string? INFO;
    public int PASSIVE_IDX;
    public string? PASSIVE_NAME, ONDEAD_END, ONEND_RESET_STAT;
}

/// <summary>How the battle screen displays a buff (table BUFF_DESC).</summary>
public class BuffDesc
{
    public int BUFF_IDX;
    public string? BUFF_NAME, DESC, SPRITE, TEMPLATE;
    public int STAT_IDX;
    public string? CONDITION;
}

/// <summary>The visual effect that a weapon shows from a certain tier upward (table WEAPON_EFF).</summary>
public class WeaponEff
{
    public int HERO_IDX;
    public string? TYPE;
    public int VALUE, NAME_IDX;
    public string? PREFAB;
    public int PRIORITY;
    public string? SHORTCUT_NAME;
}

/// <summary>A talent (table TALENT).</summary>
public partial class Talent
{
    public int TALENT_IDX;
    public string? TALENT_NAME, SPRITE;
    public int LEVEL_MAX;
    public string? INFO;
    public int TALENT_STAT_IDX;
    public string? VALUE;
}

/// <summary>One tier of a hero's talent tree: its choices, and the hero level that unlocks it (table
/// TALENT_CONDITION).</summary>
public partial class TalentCondition
{
    public int HERO_IDX, LEVEL, TALENT1_IDX, TALENT2_IDX, TALENT3_IDX, POINT_MAX;
    public string? DP, DP_TYPE;
    public int REQUIRE_POINT, LEVEL_IDX, POWER_TYPE, POWER;
}

/// <summary>A stat that the player can raise with the points of his hero's awakening stone (table AW_STONE).</summary>
public partial class AwStone
{
    // The amount that the main hero's awakening stone currently adds to this stat.
    [ClientState] public int CURRENT_STAT;

    public int AWAKENING_IDX;
    public string? NAME, CATEGORY, SPRITE;
    public int MAX_LV, STAT_IDX, VALUE, POWER_TYPE, POWER, OPEN, REQUIRE, REQUIRE_LV, ORDER;
}

/// <summary>One level of a seal, which gives a hero a permanent buff (table UNIQUE_PASSIVE).</summary>
public partial class UniquePassive : HaveMapperUpdate
{
    int list_lv = -1;
    List<UniquePassiveMaterial> mat_list = [];
    public bool SELECTED_BG { get; set; }

    public int UNIQ_PASSIVE_IDX;
    public string? PASSIVE_NAME;
    public int LEVEL, BUFF_IDX;
    public string? LOCATION, PASSIVE_ID;
}

/// <summary>A material needed to craft the next level of a unique passive.</summary>
public partial class UniquePassiveMaterial
{
    public static readonly UniquePassiveMaterial EMPTY = new();

    public int UNIQ_PASSIVE_IDX, MATERIAL_IDX, MATERIAL_CNT;

    public UniquePassiveMaterial() { }
    public UniquePassiveMaterial(int passiveIdx, int materialIdx, int count)
        => (UNIQ_PASSIVE_IDX, MATERIAL_IDX, MATERIAL_CNT) = (passiveIdx, materialIdx, count);
}
