using Larkfield;

namespace rk;

/// <summary>An event that the server runs for a limited time.</summary>
public class EventInfo
{
    public int EVENT_SEQ;
    public string? EVENT_TYPE, EVENT_NAME;
    public int MAX_VALUE;
    public string? CHECK_TYPE, UPDATE_TYPE, TARGET_WORLD_ID, EXCEPT_WORLD_ID, STR_VALUE;
    public long START_AT, END_AT, DP_START_AT, DP_END_AT, NOW_AT;
    public string? TIME_CONDITION, RESTART_YN, RESET_TYPE, OPEN_YN, GOAL_LIST, IS_NOW, RETURN_YN;
}

/// <summary>The player's progress in an event.</summary>
public class UserEvent
{
    public long USER_SEQ;
    public string? EVENT_TYPE;
    public int EVENT_SEQ, INT_VALUE, RECEIVE_GOAL;
    public long U_AT, U_DAY, U_1_DAY, NOW_DAY;
}

/// <summary>A reward of an event. With GOAL 0 it is instead an item that the player must hand in.</summary>
public partial class EventReward
{
    public int EVENT_REWARD_SEQ, EVENT_SEQ, GOAL;
    public string? REWARD_TYPE;
    public int REWARD_VALUE, REWARD_CNT;
    public string? SEND_TYPE;
}

/// <summary>A limited-time event of the game, with the player's progress in it and its rewards.</summary>
public class UserWorldSummary
{
    public UserEvent? USER_EVENT;
    public EventInfo? EVENT_INFO;
    public EventReward[]? REWARDS;
}

/// <summary>The server's reply about an event, such as the attendance calendar: the event, the player's progress in it,
/// and its rewards.</summary>
public class Lua1
{
    public UserEvent? USER_EVENT;
    public EventInfo? EVENT_INFO;
    public EventReward[]? REWARDS;
}

/// <summary>A request from a client script to the server: the method's name, and its argument or result as
/// JSON.</summary>
public class LuaCall
{
    public string? CallUrl, Data;
}

/// <summary>Named values that a script provides for data binding.</summary>
public class LuaData
{
    [ClientState] public Dictionary<string, string>? LUA_DATA;
}

/// <summary>Which events are open, such as ATTEND_28 for daily visits, and for which of them the player can collect a
/// reward (`_REWARD`).</summary>
public class EVENT_CHECK
{
    public string? PLAY_TIME, PLAY_TIME_REWARD, ATTEND_7, ATTEND_7_REWARD, ATTEND_28, ATTEND_28_REWARD;
    public string? RE_ATTEND_28, RE_ATTEND_28_REWARD, NEW_ATTEND, NEW_ATTEND_REWARD, NEW_ATTEND_NAME;
    public string? ATTEND_SPECIAL, ATTEND_SPECIAL_REWARD, ATTEND_SPECIAL_NAME;
    public string? WORLD_SUMMARY, WORLD_SUMMARY_REWARD;
    public long WORLD_SUMMARY_END_AT;
    public string? ITEM_CHANGE, ITEM_CHANGE_REWARD;
    public long ITEM_CHANGE_END_AT;
    public string? ITEM_CHANGE2, ITEM_CHANGE2_NAME, ITEM_CHANGE2_REWARD;
    public long ITEM_CHANGE2_END_AT;
    public string? LVUP, LVUP_REWARD;
    public long LVUP_END_AT;
    public string? LVUP_PKG, LVUP_PKG_REWARD, FLATRATE_1, FLATRATE_1_REWARD;
}

/// <summary>The remaining times and values of the experience and gold boosts that the lobby shows.</summary>
public class IconInfo
{
    public int EXP_HOT_TIME_LEFT_TIME, GOLD_HOT_TIME_LEFT_TIME, EXP_POTION_LEFT_TIME;
    public int GOLD_POTION_LEFT_TIME, GOLD_HOT_TIME_VALUE, EXP_HOT_TIME_VALUE;
}

/// <summary>The boosts that the player has now, by source: `HOTTIME` for those at certain hours, `POTION` and
/// `VIP`.</summary>
public class CONFLICT
{
    public string? HOTTIME, POTION, VIP;
    public float BUFF_VALUE;
}
