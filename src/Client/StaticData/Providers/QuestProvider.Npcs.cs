namespace Larkfield;

// Queries for quests by the NPC who gives them. For hero quests, NPC_IDX contains the hero's index.
public partial class QuestProvider
{
    public List<rk.Quest> getNpcQuestList(int npc_idx) => npc_idx < 1 ? [] : GetRows(First + "NPC_IDX = ?" + InOrder, npc_idx);
    public List<rk.Quest> getHeroQuestlist(int hero_idx)
        => GetRows(First + "QUEST_TYPE = 'HERO' AND NPC_IDX = ?" + InOrder, hero_idx);
    public List<rk.Quest> GetHeroQuestList(int hero_idx) => getHeroQuestlist(hero_idx);

    /// <summary>Returns all steps of the NPC's daily and side quests.</summary>
    public List<rk.Quest> GetDailyQuestListByNpc(int npc_idx)
        => GetRows("NPC_IDX = ? AND QUEST_TYPE IN ('DAILY', 'SUB')" + InOrder, npc_idx);

    public List<rk.Quest> getNpcRepeatQuestList(int npc_idx, int req_lv)
        => npc_idx < 1 ? []
            : GetRows(First + "QUEST_TYPE = 'REPEAT' AND NPC_IDX = ? AND REQUIRE_LV <= ?" + InOrder, npc_idx, req_lv);
    public List<rk.Quest> getRepeatQuestList(int req_lv)
        => GetRows(First + "QUEST_TYPE = 'REPEAT' AND REQUIRE_LV <= ?" + InOrder, req_lv);

    // These return the NPCs with repeatable quests, sorted by level in descending order.

    public List<int> getRepeatNpcList(int lv) => RepeatNpcs("MIN_LV <= ?", lv);
    public List<int> getRepeatNpcListInStage(int stage) => RepeatNpcs("LOC_TARGET_IDX = ?", stage);

    List<int> RepeatNpcs(string where, int value)
        => [.. FastQueryInts(
            $"SELECT NPC_IDX FROM QUEST WHERE QUEST_TYPE = 'REPEAT' AND {where} GROUP BY NPC_IDX ORDER BY MAX(MIN_LV) DESC",
            value)];

    public List<rk.Quest> getNpcSubQuestList() => GetRows(First + "QUEST_TYPE = 'SUB' AND NPC_IDX > 0" + InOrder);

    /// <summary>Returns the side quests of a chapter. Don't modify the cached list.</summary>
    public List<rk.Quest> getNpcSubQuestList(int chapter_idx)
        => chapter_sub_q_list_dic.TryGetValue(chapter_idx, out var known) ? known
            : chapter_sub_q_list_dic[chapter_idx] = getNpcSubQuestList().FindAll(quest => quest.CHAPTER_IDX == chapter_idx);

    /// <summary>Returns the quests by NPC. An NPC without quests has an empty list.</summary>
    public Dictionary<int, List<rk.Quest>> getAllNpcQuestList(List<int> npc_list)
    {
        var quests = npc_list.Distinct().ToDictionary(npc => npc, _ => new List<rk.Quest>());
        foreach (var quest in this.GetRowsIn(First + "NPC_IDX", quests.Keys, InOrder))
            quests[quest.NPC_IDX].Add(quest);
        return quests;
    }

    /// <summary>Returns the first of the hero's quests whose required quests are completed, or 0 if there is
    /// none.</summary>
    public int checkFirstHeroQuest(int hero_idx)
        => getNpcQuestList(hero_idx)
            .Find(quest => IsRewarded(quest.PRE_QUEST1_IDX) && IsRewarded(quest.PRE_QUEST2_IDX))?.QUEST_IDX ?? 0;

    static bool IsRewarded(int quest_idx)
        => quest_idx < 1
            || MainDataManager.getQuestDataManager()?.getUserQuestInfo(quest_idx)?.QUEST_STATUS == "REWARD_DONE";
}
