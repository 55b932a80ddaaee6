using Larkfield;

namespace rk;

/// <summary>One step of an achievement, mission or collection goal (table ACHIEVEMENT).</summary>
public partial class Achievement : HaveMapperUpdate
{
    [ClientState] public bool IS_SELECTED;

    public int ACHIEVEMENT_IDX, ORDER;
    public string? TYPE;
    public int CATEGORY_IDX, SUB_CATEGORY_IDX;
    public string? CATEGORY_NAME, SUB_CATEGORY_NAME, TITLE, SUB_TITLE;
    public long GOAL;
    public string? TARGET, SUMMARY_KEY;
    public int SORT_IDX;
    public string? GOAL_DP_TYPE, RESULT_DP_TYPE, RESET_TYPE, RESET_GOAL, REPEAT_YN;
    public int ACHIEVE_POINT;
    public string? TOTAL_CLEAR_KEY, ACHIEVE_SPRITE, ACTION_TYPE, G_KEY;
}

/// <summary>The player's progress on an achievement.</summary>
public partial class UserAchievement
{
    List<Reward>? reward_list;
    StageMonster? collection_monster;

    public long USER_SEQ;
    public int ACHIEVEMENT_IDX, ACHIEVE_ORDER;
    public string? ACHIEVE_TYPE;
    public long NOW_VALUE;
    public string? ACHIEVE_STATUS;
    public DateTime U_AT, C_AT;
    public long LAST_AT, RESET_AT, NOW_TIME;
    public int CATEGORY_IDX, SUB_CATEGORY_IDX;
    public string? SUMMARY_KEY;
}

/// <summary>A node of a category tree (table CATEGORY).</summary>
public partial class Category
{
    public int CATEGORY_SEQ;
    public string? CATEGORY_TYPE;
    public int PARENT_CATEGORY_IDX, CATEGORY_IDX;
    public string? CATEGORY_TITLE, TARGET_TYPE;
    public int TARGET_IDX;
    public string? TARGET_KEY;
}

/// <summary>A title and what unlocks it (table TITLE).</summary>
public partial class Title
{
    public int TITLE_SEQ, TITLE_IDX;
    public string? TITLE_NAME, CONDITION_TYPE;
    public int CONDITION_IDX, CONDITION_ORDER;
}

/// <summary>A set of items to collect for a reward (table COLLECTION).</summary>
public partial class Collection
{
    List<Reward>? reward_list;
    List<Collection>? main_list;
    int main_total_cnt, sub_total_cnt;

    public int COLLECTION_IDX;
    public string? TYPE;
    public int HERO_IDX, CATEGORY_IDX;
    public string? CATEGORY_NAME;
    public int SUB_CATEGORY_IDX;
    public string? SUB_CATEGORY_NAME, COLLECTION_TITLE, IDX_LIST;
    public int[]? COL_ITEM_IDX_LIST;
    public int SORT_BASE_IDX;
}

/// <summary>A collection whose reward the player has received.</summary>
public class UserCollection
{
    public long USER_SEQ;
    public int HERO_IDX, COLLECTION_IDX;
    public DateTime U_AT;
}

/// <summary>A collectible item that a hero has owned at least once. The codex lists these items.</summary>
public class UserCollectionSummary
{
    public long USER_SEQ;
    public int HERO_IDX;
    public string? TYPE;
    public int COLLECT_IDX;
    public DateTime U_AT;
}
