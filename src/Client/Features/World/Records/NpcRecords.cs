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

/// <summary>The position, model and visibility of an NPC at a certain state of a quest (table NPC_CONDITION).</summary>
public class NpcCondition
{
    public int SEQ, NPC_IDX, STAGE_IDX, JOB_IDX;
    public string? ANIM_TYPE, SPOT_NAME, DEFAULT_YN, DP_YN;
    public int QUEST_IDX, QUEST_ORDER;
    public string? QUEST_STATUS;
}

/// <summary>A hero's affinity with an NPC.</summary>
public partial class UserNpc
{
    /// <summary>The number of ranks that the hero has gained with the NPC and that the affinity bar must still
    /// animate.</summary>
    public int SLIDER_LEVEL { get; set; }

    public long USER_SEQ;
    public int NPC_IDX, HERO_IDX, RANK, EXP;
    public DateTime U_AT;
    public int DONE_CNT, DOING_CNT;
}

/// <summary>The affinity points that the player gains with an NPC by giving a certain item, or any item of a
/// type.</summary>
public partial class FAVOR_INFO
{
    public string? TYPE;
    public int IDX, POINT;
}

/// <summary>The gifts that an NPC likes (table COMMUNITY). The keys of its dialogue lines begin with
/// `COMMUNITY_KEY`.</summary>
public partial class Community
{
    public int COMMUNITY_SEQ, NPC_IDX;
    public string? COMMUNITY_KEY, FAVOR_ITEM_IDX, FAVOR_ITEM_PT, FAVOR_ITEM_TYPE_IDX, FAVOR_ITEM_TYPE_PT;
    public FAVOR_INFO[]? FAVOR_ITEM_LIST, FAVOR_ITEM_TYPE_LIST;
}
