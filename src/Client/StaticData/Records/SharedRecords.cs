namespace rk;

/// A tuned value of the game as text (table SETTING).
public partial class Setting
{
    public string? SETTING_KEY, SETTING_VALUE;
}

/// Display name and icon of a type code (table TYPE_INFO).
public partial class TypeInfo
{
    public string? TYPE, NAME, SPRITE_NAME;
}

/// A tip of the loading screen (table LOADING_TIP).
public partial class LoadingTip
{
    public int TIP_IDX;
    public string? DESC, BG_SPRITE;
}

/// The number of a global key name, such as a stat's (table GUID).
public partial class GUID
{
    public string? GUKEY;
    public int GUIDX;
}

/// A stat: its names, kind and icon (table STAT_DEF).
public partial class StatDef
{
    public int STAT_IDX;
    public string? STAT_NAME, DP_NAME, STAT_LEVEL, STAT_TYPE, STAT_SPRITE;
    public int SERVER_ONLY;
}

/// A named time window (table TIME_CONDITION).
public partial class TimeCondition
{
    public string? TIME_KEY, TIME_CONDITION, NOTICE_PREFAB;

    DateTime time;
}

/// A filter text of a type.
public partial class Filter
{
    public string? TYPE, FILTER;
}

/// One reward: a resource, an item, a title or experience (table REWARD, and replies).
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

/// One price: a currency code or "ITEM", and the amount.
public partial class CostTypeValue
{
    Item? cost_item;
    /// The item that an "ITEM" price is paid with.
    public int REF_ID { get; set; }
    public int CHARGE_TRY_COUNT { get; set; }

    public string? COST_TYPE;
    public int COST_VALUE;
}

/// When a menu, map or mode opens, and what it says until then (table DISPLAY_CONDITION).
public partial class DisplayCondition
{
    public int SEQ;
    public string? SYSTEM_TYPE;
    public int SYSTEM_KEY;
    public string? CHECK_TYPE;
    public int CHECK_VALUE, CHECK_VALUE_2;
    public string? CHECK_STATUS, LOCKED_STRING, OPEN_TYPE;
}

/// Experience and cost of one level of a levelling track (table LEVEL_EXP).
public partial class LevelExp
{
    public int LVEXP_IDX;
    public string? LVEXP_KEY;
    public int LEVEL, EXP;
    public string? COST_TYPE;
    public int COST_VALUE;
}

/// A stat or perk that one level of a track grants (table LEVEL_ST).
public partial class LevelSt
{
    public string? LV_TYPE, LV_KEY;
    public int LEVEL, STAT_IDX, VALUE;
    public string? DP_VALUE;
    public int POWER_TYPE, POWER;
    public string? DESCRIPTION;
}
