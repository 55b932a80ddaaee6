namespace Larkfield;

/// <summary>Provides the quests. A quest consists of steps, numbered from 1, with one row each. Lists of quests contain
/// only the first steps.</summary>
public partial class QuestProvider() : DataProviderDicIntPK<rk.Quest>("QUEST_SEQ")
{
    const string First = "QUEST_ORDER = 1 AND ", InOrder = " ORDER BY QUEST_SEQ";

    /// <summary>The columns of a quest that are kept in memory, because they are read often.</summary>
    public sealed class QuestSimple
    {
        public string? QUEST_TYPE;
        public int MAX_QUEST_ORDER, REQUIRE_LV;
    }

    public sealed class QuestSimple2
    {
        public string? QUEST_TYPE, PROCESS_TYPE;
        public int PROCESS_TARGET_IDX;
    }

    // Caches for query results. The data never changes while the game runs.
    readonly Dictionary<int, List<rk.Quest>> chapter_sub_q_list_dic = [];
    readonly Dictionary<string, List<rk.Quest>> stage_name_quest_list = [];
    readonly Dictionary<PairKey<int, int>, rk.Quest?> dp_check_dic = [];
    rk.Quest? lastQuest;

    readonly Dictionary<int, QuestSimple> quest_type_dic = [];
    readonly Dictionary<PairKey<int, int>, QuestSimple2> dic2 = [];

    public override string RESOURCE_NAME => "QUEST";

    public override void ThreadInit()
    {
        foreach (var row in FastQueryOther<rk.QuestSimpleData>("SELECT * FROM QUEST"))
        {
            dic2[PairKey.N(row.QUEST_IDX, row.QUEST_ORDER)]
                = new()
                {
                    QUEST_TYPE = row.QUEST_TYPE, PROCESS_TYPE = row.PROCESS_TYPE,
                    PROCESS_TARGET_IDX = row.PROCESS_TARGET_IDX
                };
            if (!quest_type_dic.TryGetValue(row.QUEST_IDX, out var quest))
                quest_type_dic[row.QUEST_IDX] = quest = new() { QUEST_TYPE = row.QUEST_TYPE, REQUIRE_LV = row.REQUIRE_LV };
            quest.MAX_QUEST_ORDER = Math.Max(quest.MAX_QUEST_ORDER, row.QUEST_ORDER);
        }
    }

    public QuestSimple? GetQuestSimple(int quest_idx) => quest_type_dic.GetValueOrDefault(quest_idx);
    public QuestSimple2? GetQuestSimple2(int quest_idx, int quest_order)
        => dic2.GetValueOrDefault(PairKey.N(quest_idx, quest_order));
    public bool hasQuest(int quest_idx) => quest_type_dic.ContainsKey(quest_idx);

    public static bool IsNullOrEmpty(rk.Quest? quest) => quest is null or { QUEST_IDX: 0 };
    public static rk.Quest GetEmptyIfNull(rk.Quest? quest) => IsNullOrEmpty(quest) ? EMPTY : quest!;

    /// <summary>Returns one of the quest's steps, no matter which. For a certain step, call `getQuestInfo`.</summary>
    public override rk.Quest? getInfo(int idx) => idx == 0 ? null : GetOneRow("QUEST_IDX = ?", idx);

    public rk.Quest? getQuestInfo(int quest_idx, int order)
        => lastQuest?.QUEST_IDX == quest_idx && lastQuest.QUEST_ORDER == order ? lastQuest : lastQuest = Step(quest_idx, order);

    /// <summary>Returns a quest step and caches it, because conditions check the same steps repeatedly.</summary>
    public rk.Quest? getQuestInfoForCheck(int quest_idx, int order)
    {
        var key = PairKey.N(quest_idx, order);
        return dp_check_dic.TryGetValue(key, out var step) ? step : dp_check_dic[key] = Step(quest_idx, order);
    }

    rk.Quest? Step(int quest_idx, int order)
        => quest_idx == 0 ? null : GetOneRow("QUEST_IDX = ? AND QUEST_ORDER = ?", quest_idx, order);

    /// <summary>Returns all steps of the quest in order.</summary>
    public List<rk.Quest> getQuestListByIdx(int idx) => GetRows("QUEST_IDX = ? ORDER BY QUEST_ORDER", idx);

    /// <summary>Returns the steps for these pairs of quest id and step number.</summary>
    public List<rk.Quest> getAvailQuestList(Dictionary<int, int> dic)
        => this.GetRowsIn("QUEST_IDX || '_' || QUEST_ORDER", dic.Select(step => $"{step.Key}_{step.Value}"));

    // --- Quests by type and chapter

    public List<rk.Quest> getList(string type) => GetRows(First + "QUEST_TYPE = ?" + InOrder, type);
    public List<rk.Quest> getChapterList(string type) => GetRows(First + "QUEST_TYPE = ? GROUP BY CHAPTER_IDX" + InOrder, type);
    public List<rk.Quest> getQuestListByChapter(string quest_type, int chapter_idx)
        => GetRows(First + "QUEST_TYPE = ? AND CHAPTER_IDX = ?" + InOrder, quest_type, chapter_idx);
    public List<rk.Quest> getMainQuestlistByChapter(int chapter_idx) => getQuestListByChapter("MAIN", chapter_idx);
    public List<rk.Quest> getSubQuestlistByChapter(int chapter_idx) => getQuestListByChapter("SUB", chapter_idx);
    public List<rk.Quest> getQuestListByChapterDpType(string dp_type, int chapter_idx)
        => GetRows(First + "DP_TYPE = ? AND CHAPTER_IDX = ?" + InOrder, dp_type, chapter_idx);
    public List<rk.Quest> getQuestListByChapterDpTypeOrdered(string dp_type)
        => Query(
            "SELECT * FROM (SELECT * FROM QUEST WHERE DP_TYPE = ? AND QUEST_ORDER = 1 ORDER BY QUEST_SEQ DESC) GROUP BY CHAPTER_IDX", dp_type);

    // --- Quests by location

    public List<rk.Quest> getStageQuestList(int stage_idx)
        => GetRows("PROCESS_TYPE IN ('STAGE', 'SCENE') AND PROCESS_TARGET_IDX = ?" + InOrder, stage_idx);
    public List<rk.Quest> getLocationQuestList(int stage_idx) => GetRows("LOC_TARGET_IDX = ?", stage_idx);
    public List<rk.Quest> getQuestListByTypeAndLoc(string type, int loc_idx)
        => GetRows("QUEST_TYPE = ? AND LOC_TARGET_IDX = ?", type, loc_idx);

    /// <summary>Returns the quests that take place in stages with this name, each as the row of its last step there.
    /// Don't modify the cached list.</summary>
    public List<rk.Quest> getLocationQuestList(string stage_name)
    {
        if (stage_name_quest_list.TryGetValue(stage_name, out var known))
            return known;
        List<rk.Quest> latest = [.. from stage in MainDataProvider.getStageProvider()!.getStageListByStageName(stage_name)
                                    from step in getLocationQuestList(stage.STAGE_IDX)
                                    group step by step.QUEST_IDX into quest
                                    select quest.MaxBy(step => step.QUEST_ORDER)];
        var withoutNpc = latest.FindAll(quest => quest.IS_NPC_NULL);
        var npcs = MainDataProvider.getNpcProvider()!.getNpcListByIdx(withoutNpc.Select(quest => quest.NPC_IDX).Distinct())
            .ToLookup(npc => npc.NPC_IDX);
        foreach (var quest in withoutNpc)
            quest.NPC = npcs[quest.NPC_IDX].FirstOrDefault();
        return stage_name_quest_list[stage_name] = latest;
    }
}
