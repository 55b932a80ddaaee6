namespace Larkfield;

// Chooses the mark over an NPC's head.
public sealed partial class NPCManager
{
    public void SetQuestMark()
    {
        MarkUpdates++;
        unitObject?.UpdateQMark(getQuestStatus());
    }

    /// <summary>Rises whenever any NPC's mark is worked out anew.</summary>
    internal static int MarkUpdates { get; private set; }

    /// <summary>"main_star": a quest waits for a talk with the NPC. "open": it has a quest to give. "star": it has a
    /// reward to give. "community": it takes gifts. Otherwise empty.</summary>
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
        { QUEST_TYPE: "DAILY", QUEST_STATUS: "REWARD_DONE" } => progress.BEF_RS_AT > progress.S_AT,   // reset since
        { QUEST_STATUS: "OPEN" or "REWARD_DONE" } => false,
        { QUEST_TYPE: "REPEAT" } => HasRepeatsLeft(),
        _ => true,
    };

    // Whether the quest can be repeated once more today; without a row there is no limit.
    static bool HasRepeatsLeft()
        => MainDataProvider.getTryCountProvider()?.getInfoByKey("REPEAT_QUEST") is not { } limit
            || MainDataManager.getTryCountDataManager()?.GetInfo(limit.TRY_CNT_IDX) is not { } used || used.CNT < limit.CNT;
}
