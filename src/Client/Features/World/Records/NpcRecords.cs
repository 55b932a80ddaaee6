namespace rk;

/// <summary>A non-player character (table NPC).</summary>
public partial class Npc
{
    string comment = "";

    public int NPC_IDX;
    public string? NPC_NAME, JOB_NAME, SKILL_CLASS;
    public int SLOT_BASE, SLOT_MAX;
    public string? NPC_TYPE;
    public int STAGE_IDX;
    public string? SPOT_NAME, PREFAB_NAME, PORTRAIT_NAME, MARKER_NAME;
    public int CAMP_ID;
    public string? CASTING_MSG;
    public int CASTING_DUR;
}

/// <summary>An NPC's position while a quest has some state (table NPC_CONDITION).</summary>
public partial class NpcCondition
{
    public int SEQ, NPC_IDX, STAGE_IDX, JOB_IDX;
    public string? ANIM_TYPE, SPOT_NAME, DEFAULT_YN, DP_YN;
    public int QUEST_IDX, QUEST_ORDER;
    public string? QUEST_STATUS;
}

/// <summary>A hero's affinity with an NPC.</summary>
public partial class UserNpc
{
    /// <summary>Ranks that the affinity bar has yet to pass.</summary>
    public int SLIDER_LEVEL { get; set; }

    public long USER_SEQ;
    public int NPC_IDX, HERO_IDX, RANK, EXP;
    public DateTime U_AT;
    public int DONE_CNT, DOING_CNT;
}

/// <summary>Affinity points that an item, or any item of a type, gives.</summary>
public partial class FAVOR_INFO
{
    public string? TYPE;
    public int IDX, POINT;
}

/// <summary>What an NPC likes and says (table COMMUNITY).</summary>
public partial class Community
{
    public int COMMUNITY_SEQ, NPC_IDX;
    public string? COMMUNITY_KEY, FAVOR_ITEM_IDX, FAVOR_ITEM_PT, FAVOR_ITEM_TYPE_IDX, FAVOR_ITEM_TYPE_PT;
    public FAVOR_INFO[]? FAVOR_ITEM_LIST, FAVOR_ITEM_TYPE_LIST;
}
