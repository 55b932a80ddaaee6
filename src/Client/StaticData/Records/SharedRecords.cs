namespace rk;

/// <summary>A balancing setting of the game, stored as text (table SETTING).</summary>
public class Setting
{
    public string? SETTING_KEY, SETTING_VALUE;
}

/// <summary>A name and an icon that screens look up by a code, such as an item's type (table TYPE_INFO).</summary>
public partial class TypeInfo
{
    public string? TYPE, NAME, SPRITE_NAME;
}

/// <summary>A tip of the loading screen (table LOADING_TIP).</summary>
public class LoadingTip
{
    public int TIP_IDX;
    public string? DESC, BG_SPRITE;
}

/// <summary>A name, such as that of a stat, and the number that stands for it in the other data tables (table
/// GUID).</summary>
public class GUID
{
    public string? GUKEY;
    public int GUIDX;
}

/// <summary>A stat definition with its names, type and icon (table STAT_DEF).</summary>
public class StatDef
{
    public int STAT_IDX;
    public string? STAT_NAME, DP_NAME, STAT_LEVEL, STAT_TYPE, STAT_SPRITE;
    public int SERVER_ONLY;
}

/// <summary>A period of time with a name, for example the opening hours of an event (table TIME_CONDITION).</summary>
public partial class TimeCondition
{
    public string? TIME_KEY, TIME_CONDITION, NOTICE_PREFAB;

    DateTime time;
}

/// <summary>Unused, but scripts can use it.</summary>
public class Filter
{
    public string? TYPE, FILTER;
}

/// <summary>One reward: a resource, an item, a title or experience (table REWARD, and replies).</summary>
public partial class Reward
{
    Item? item;
    string _dp_name = "", _value = "";
    public List<Reward>? INFINITE_SWEEP_REWARDS { get; set; }

    public int REWARD_SEQ;
    public string? SYSTEM_TYPE, SUB_SYSTEM_TYPE;
    public int SYSTEM_KEY;
    public string? REWARD_TYPE;
    public int REWARD_VALUE;
    public string? REWARD_CALC;
    public int REWARD_CNT;
    public long REWARD_B_VALUE;
    public string? SEND_TYPE;
    public long REL_SEQ;
    public int CHGED_REWARD_VALUE;
    public bool IS_CASH;
    public int REWARD_MAX_TIER;
}

/// <summary>A price: the code of a currency, and the amount. If the code is "ITEM", the player pays with the item
/// `REF_ID`.</summary>
public partial class CostTypeValue
{
    Item? cost_item;
    /// <summary>For an "ITEM" price: the id of the item to pay with.</summary>
    public int REF_ID { get; set; }
    public int CHARGE_TRY_COUNT { get; set; }

    public string? COST_TYPE;
    public int COST_VALUE;
}

/// <summary>The condition that unlocks a menu, map or mode, and the text shown while it is locked (table
/// DISPLAY_CONDITION).</summary>
public partial class DisplayCondition
{
    public int SEQ;
    public string? SYSTEM_TYPE;
    public int SYSTEM_KEY;
    public string? CHECK_TYPE;
    public int CHECK_VALUE, CHECK_VALUE_2;
    public string? CHECK_STATUS, LOCKED_STRING, OPEN_TYPE;
}

/// <summary>Experience and cost of one level, for one of several level systems (table LEVEL_EXP).</summary>
public partial class LevelExp
{
    public int LVEXP_IDX;
    public string? LVEXP_KEY;
    public int LEVEL, EXP;
    public string? COST_TYPE;
    public int COST_VALUE;
}

/// <summary>A stat or perk that one level of a level system grants (table LEVEL_ST).</summary>
public partial class LevelSt
{
    public string? LV_TYPE, LV_KEY;
    public int LEVEL, STAT_IDX, VALUE;
    public string? DP_VALUE;
    public int POWER_TYPE, POWER;
    public string? DESCRIPTION;
}
