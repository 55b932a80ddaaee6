using Larkfield;

namespace rk;

/// <summary>A stage: a field, dungeon or battleground (table STAGE). The minimap covers the rectangle from `POS_X1` to
/// `POS_Y2`.</summary>
public partial class Stage
{
    int clearInfo;
    /// <summary>The reason why the last fight in this stage ended, such as "KILL" or "PVP_LEAVE".</summary>
    public string CLEAR_TYPE { get; set; } = "";
    List<Item>? stage_reward_list;
    HashSet<StageMonster>? monster_list_no_duplicate;

    public int STAGE_IDX, BASE_STAGE_IDX;
    public string? IS_NOW;
    public int LOCATION_IDX;
    public string? STAGE_ID, STAGE_NAME, FIELD_NAME, FIELD_TYPE, STAGE_TYPE;
    public string? CHANGE_HERO, REQ_PARTY, REQ_MATCH, IGNORE_STAT, TEAM_TYPE;
    public int CHANNEL_MAX_USER, RECOMMENDED_LEVEL, DEFAULT_CHANNEL_COUNT;
    public string? MINIMAP_SPRITE;
    public int INTRO_EFF, HOLD_ON, HOLD_ON_MAX, EXPIRE;
    public string? ON_DEAD, ON_DEAD_OPT, STAGE_DESC, LOAD_SPRITE, TIP_LIST, LOADING_IMG;
    public int MOB_POWER;
    public string? REWARD_TYPE_KEY, EXIT_BTN_YN;
    public float POS_X1, POS_Y1, POS_X2, POS_Y2, MAP_WIDTH, MAP_HEIGHT;
}

/// <summary>A stage button on the world map, with its area and location (table AREA).</summary>
public partial class Area
{
    public int AREA_IDX;
    public string? AREA_NAME, AREA_NAME_E;
    public int AREA_X, AREA_Y, LOCATION_IDX;
    public string? LOCATION_NAME, LOCATION_NAME_E;
    public int POSITION_X, POSITION_Y;
    public string? STAGE_IDX, MAP_SPRITE;
}

/// <summary>A channel of the current stage, that is one of several copies of it, each with its own players.</summary>
public partial class ChannelInfo
{
    public int CHANNEL_NUM, USER_COUNT;
    public long[]? PARTY_USER_LIST;
}

/// <summary>A goal of the current stage.</summary>
public partial class GoalInfo
{
    public byte Step;
    public uint ObjId;
    public int RefId;
    public bool Done;
}

/// <summary>A kind of monster (table MONSTER).</summary>
public partial class Monster
{
    static KeyValuePair<int, string>[]? s_cached;
    static readonly string[] type_value = ["TYPE_H", "TYPE_S", "TYPE_G", "TYPE_D", "TYPE_A", "TYPE_B"];
    static readonly string[] type_value2 = ["인간형", "정령형", "거인형", "악마형", "동물형", "구조물"];

    public int MOB_CATEGORY_IDX;
    public string? MOB_CATEGORY_NAME;
    public int MOB_IDX;
    public string? MOB_SPRITE;
    public int BASE_MOB_IDX, LEVEL;
    public string? MOB_NAME;
    public int MOB_EXP;
    public string? MOB_TYPE, DP_POWER;

    public bool IS_NAMED => MOB_TYPE == "NAMED";
}

/// <summary>A monster in a stage: where and when it appears, and what it drops (table STAGE_MONSTER).</summary>
public partial class StageMonster
{
    Monster? mon;
    string _monster_type = "", _icon_name = "";

    public int MOB_SEQ, STAGE_IDX, MOB_IDX;
    public string? SPOT_NAME;
    public int CAMP, WAVE, STEP, DROP_REWARD_IDX;
    public string? RESPAWN_TYPE;
    public int GROUP_KEY, CORPSE_DURATION, SPAWN_DELAY, STAY;
    public string? SPAWN_TYPE;
    public int QUEST_IDX, QUEST_ORDER;
    public string? SHOW_ALWAYS, DETECT_TYPE;
    public int[]? DROP_ITEMS;
}

/// <summary>A monster spawn, with the data of its monster and stage that is needed to find who drops an item.</summary>
public class StageMonsterJoin
{
    public int MOB_SEQ, STAGE_IDX, MOB_IDX;
    public string? MOB_TYPE;
    public int BASE_STAGE_IDX;
    public int[]? DROP_ITEMS;
}

/// <summary>One entry of a drop table (table DROP_REWARD).</summary>
public partial class DropReward
{
    public int REWARD_SEQ, DROP_REWARD_IDX;
    public string? DROP_REWARD_NAME, DROP_TYPE;
    public int CONTRIBUTION;
    public string? REWARD_TYPE;
    public int REWARD_VALUE, REWARD_CNT, REWARD_GROUP, WEIGHT, START_PT;
}

/// <summary>A source of an item: a stage, quest or shop.</summary>
public partial class DropRoute
{
    public enum RouteType { STAGE = 0, QUEST = 1, SHOP = 2 }

    [ClientState] public RouteType DROP_ROUTE;
    public int ROUTE_KEY { get; set; }
    public List<StageMonster>? MONSTER_LIST { get; set; }
}
