using Larkfield;

namespace rk;

/// <summary>One step of a quest (table QUEST). QUEST_IDX identifies the quest, QUEST_ORDER the step. In yes/no columns
/// only "Y" means yes.</summary>
public partial class Quest : HaveMapperUpdate
{
    Npc? npc;
    List<Quest>? q_list;
    List<QuestCondition>? condition_list;
    [ClientState] public bool IS_SELECTED2;

    public int QUEST_SEQ, QUEST_IDX;
    public string? QUEST_TITLE, QUEST_TYPE;
    public int QUEST_ORDER, CHAPTER_IDX;
    public string? CHAPTER_TITLE;
    public int NPC_IDX, REQUIRE_LV, MIN_LV, MAX_LV;
    public int START_SCENE_IDX, START_SCENE_LOC_IDX, TUTORIAL_SCENE_IDX, END_SCENE_IDX;
    public string? PURPOSE, DESCRIPTION, DIALOGUE;
    public int DIALOGUE_IDX;
    public string? COMPLETE_TYPE, COMPLETE_CONDITION, COMPLETE_MESSAGE;
    public int RESULT_DP_TYPE, PRE_QUEST1_IDX, PRE_QUEST2_IDX;
    public string? OPEN_CONDITION_TYPE;
    public int OPEN_CONDITION_VALUE;
    public string? PROCESS_TYPE;
    public int PROCESS_TARGET_IDX, LOC_TARGET_IDX;
    public string? RESET_TYPE, COST_TYPE;
    public int COST_VALUE;
    public string? ENTER_NOW, SHARE_YN, AUTO_COMPLETE, FIGHT_YN, C_TYPE;
    public int UI_ORDER;
    public string? GUIDE_YN, SPOT, ESCORT_YN, DP_TYPE;
}

/// <summary>The columns of the table QUEST that stay in memory for all quest steps.</summary>
public class QuestSimpleData
{
    public int QUEST_SEQ, QUEST_IDX;
    public string? QUEST_TYPE;
    public int QUEST_ORDER;
    public string? PROCESS_TYPE;
    public int PROCESS_TARGET_IDX, REQUIRE_LV;
}

/// <summary>A condition for completing a quest step (table QUEST_CONDITION).</summary>
public partial class QuestCondition
{
    // Identifies this condition in the player's quest progress, from which `NOW_VALUE` is read. Set by the code that
    // shows the condition.
    [ClientState] public string? KEY;
    List<int>? item_mob_list;

    public int QUEST_IDX, QUEST_ORDER;
    public string? CONDITION_TYPE;
    public int CONDITION_IDX;
    public string? CONDITION_VALUE;
    public int GOAL;
    public string? MOB_IDXS, CHECK_TYPE, CHG_TYPE;
    public int CHG_IDX;
}

/// <summary>The player's progress in a quest. `S_AT` is when the quest was started, and `BEF_RS_AT` is when its last
/// daily reset was, both in Unix seconds.</summary>
public partial class UserQuest
{
    Quest? quest;
    PairKey<int, int> q_key;
    bool q_keyed;

    public long USER_SEQ;
    public int OWNER_HERO_IDX, QUEST_IDX, QUEST_ORDER;
    public string? QUEST_TYPE, QUEST_STATUS;
    public DateTime U_AT, C_AT;
    public long S_AT, BEF_RS_AT;
}

/// <summary>One line of a dialogue (table DIALOGUE).</summary>
public partial class Dialogue
{
    public int DIALOGUE_IDX;
    public string? DIALOGUE_PREFAB, TITLE, FACE_SPRITE, DIALOGUE, UNIT_ID, EMOTION;
    public int DURATION;
    public string? LOOP_YN, SOUND_PREFAB, SOUND_KEY;
}

/// <summary>A scene of a quest: the resource to show, and its type (table SCENE).</summary>
public class Scene
{
    public int SCENE_IDX;
    public string? SCENE_TITLE, RESOURCE_NAME, TYPE;
}

/// <summary>A recommendation for heroes of a certain level: what to improve, and the screen for it (table
/// GROWTH_GUIDE).</summary>
public partial class GrowthGuide
{
    public int LEVEL;
    public string? DP_NAME, CHECK_TYPE;
    public int CHECK_VALUE, MOVE_TO, PRIORITY_VALUE;
    public string? DESCRIPTION;
}

/// <summary>Empty, because the client never reads this record. Only the declaration of a server call needs the
/// type.</summary>
public class GrowthGuideGroup;

/// <summary>A page of the online game guide. The player gets a reward for reading it (table GAME_GUIDE).</summary>
public partial class GameGuide
{
    List<Reward>? guide_reward_list;

    public int GUIDE_IDX;
    public string? GUIDE_KEY, GUIDE_ID;
    public int TRY_CNT_IDX;
}
