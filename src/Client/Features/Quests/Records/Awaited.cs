namespace rk;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class Quest
{
    public string DP_QUEST_TITLE => QUEST_TITLE ?? "";
    public string DISPLAY_CONDITION_DP_QUEST_TITLE => QUEST_TITLE ?? "";
}
