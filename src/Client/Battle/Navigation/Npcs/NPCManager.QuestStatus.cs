namespace Larkfield;

// Chooses the quest mark over an NPC's head.
public sealed partial class NPCManager
{
    public void SetQuestMark()
    {
        MarkUpdates++;
        unitObject?.UpdateQMark(getQuestStatus());
    }

    /// <summary>The number of updates of quest marks so far. If it hasn't changed, all marks are still the
    /// same.</summary>
    internal static int MarkUpdates { get; private set; }

    /// <summary>Returns the mark above the NPC: "main_star" if a quest waits for a talk with him, "open" if he offers a
    /// quest, "star" if he has a reward, "community" if he accepts gifts, or an empty text.</summary>
    public string getQuestStatus()
    {
        if (npc == null || MainDataManager.getQuestDataManager() is not { } quests)
            return "";
        if (quests.getNpcDialogQuest(npc) != null)
            return "main_star";
        if (!NPCFactory.ServesPlayer(npc))
            return "";
        foreach (var quest in quests.getQuestListByNpc(npc_idx.ToString()))
        {
            var progress = quests.getUserQuestInfo(quest.QUEST_IDX);
            if (progress is { QUEST_STATUS: "DONE" })
                return "star";
            if (CanBeTaken(progress))
                return "open";
        }
        return MainDataProvider.getCommunityProvider()?.getInfo(npc_idx) != null ? "community" : "";
    }

    internal static bool CanBeTaken(rk.UserQuest? progress) => progress switch
    {
        // A finished daily quest can be accepted again if there was a daily reset after its start.
        { QUEST_TYPE: "DAILY", QUEST_STATUS: "REWARD_DONE" } => progress.BEF_RS_AT > progress.S_AT,
        { QUEST_STATUS: "OPEN" or "REWARD_DONE" } => false,
        { QUEST_TYPE: "REPEAT" } => HasRepeatsLeft(),
        _ => true,
    };

    // Whether the player can repeat quests any more today. Without a limit in the tables, always true.
    static bool HasRepeatsLeft()
        => MainDataProvider.getTryCountProvider()?.getInfoByKey("REPEAT_QUEST") is not { } limit
            || MainDataManager.getTryCountDataManager()?.GetInfo(limit.TRY_CNT_IDX) is not { } used || used.CNT < limit.CNT;
}
