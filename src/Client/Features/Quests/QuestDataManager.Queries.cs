namespace Larkfield;

// Queries about the player's quests. In a HERO quest, NPC_IDX is the number of the hero it belongs to.
public partial class QuestDataManager
{
    static rk.UnitInfo? MainHero => MainDataManager.getUnitDataManager()?.getMainUnit();
    static rk.Stage? CurrentStage => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;

    List<rk.UserQuest> OpenQuests => open_quest_list ?? [];
    static bool IsOwnHeroQuest(rk.UserQuest held) => held.QUEST_TYPE == "HERO" && held.QUEST?.NPC_IDX == MainHero?.HERO_IDX;

    static List<rk.UserQuest> InOrder(IEnumerable<rk.UserQuest> list)
        => [.. list.OrderBy(held => held.QUEST?.DP_TYPE, StringComparer.Ordinal).ThenBy(held => held.QUEST?.QUEST_SEQ)];

    public List<rk.UserQuest> getMainQuestList() => OpenQuests.FindAll(held => held.QUEST_TYPE == "MAIN");

    /// <summary>Whether a step of the story has an unfinished condition of this type.</summary>
    internal bool DoesStoryWaitFor(string conditionType) => WhatStoryWaitsFor(conditionType) != null;

    /// <summary>Whether the story waits until the hero has won this dungeon or fought in this match.</summary>
    internal bool DoesStoryWaitForFightIn(rk.Stage stage) => stage.STAGE_TYPE == "PVP" ? DoesStoryWaitFor("PVP_SCORED")
        : WhatStoryWaitsFor("STAGE")?.CONDITION_IDX == stage.STAGE_IDX;

    /// <summary>Returns the unfinished condition of this type in a step of the story, or null.</summary>
    internal rk.QuestCondition? WhatStoryWaitsFor(string conditionType) => StorySteps.SelectMany(step => step.CONDITIONS)
        .FirstOrDefault(row => row.CONDITION_TYPE == conditionType && !row.CHECK_CONDITION);

    /// <summary>Whether the player has done what the story asks of him on a screen. The step ends when he is back in the
    /// field.</summary>
    internal bool IsStoryErrandDone
        => StorySteps.Any(step => step is { PROCESS_TYPE: "ALL", CONDITIONS.Count: > 0, IS_QUEST_DONE: true });

    // The steps of the story on which the player can work now.
    IEnumerable<rk.Quest> StorySteps
    {
        get
        {
            foreach (var held in getMainQuestList())
                if (held is { QUEST_STATUS: "OPEN", IS_LV_DOABLE: true, QUEST: { } step })
                {
                    // Where the quest list doesn't show the conditions, their progress would count as 0 without this.
                    step.CONDITIONS.ForEach(condition => condition.SetKey(step));
                    yield return step;
                }
        }
    }

    public rk.UserQuest getMaxMainQuestList() => max_main_quest ?? max_hero_quest ?? new();
    public List<rk.UserQuest>? getOpenQuestListByType(string type) => open_quest_list?.FindAll(held => held.QUEST_TYPE == type);
    public rk.UserQuest? getOpenQuestByDPType(string dp_type) => OpenQuests.Find(held => held.QUEST?.DP_TYPE == dp_type);

    public List<rk.UserQuest> getAllOpenQuestList()
        => [.. OpenQuests.Where(held => held.QUEST_TYPE != "HERO"), .. getOpenHeroQuestByCurrentHero()];

    public List<rk.UserQuest> getAllOpenQuestList2()
        => InOrder(OpenQuests.Where(held => held.QUEST_TYPE is "MAIN" or "SUB" or "REPEAT" or "DAILY" || IsOwnHeroQuest(held)));

    /// <summary>Returns the open quests, but no unfinished daily quests that are meant for lower levels than the
    /// hero's.</summary>
    public List<rk.UserQuest> getAllOpenQuestList3()
        => InOrder(OpenQuests.Where(held => held.QUEST_TYPE is "MAIN" or "SUB" or "REPEAT" or "RANDOM"
            || held.QUEST_TYPE == "DAILY" && (held.QUEST_STATUS == "DONE" || held.QUEST?.MAX_LV >= MainHero?.LEVEL)
            || IsOwnHeroQuest(held)));

    public List<rk.UserQuest> getOpenHeroQuestList() => InOrder(getOpenHeroQuestByCurrentHero());
    public List<rk.UserQuest> getOpenHeroQuestByCurrentHero() => OpenQuests.FindAll(IsOwnHeroQuest);
    public List<rk.UserQuest> getSubQuestList() => sub_quest_list ?? [];
    public List<rk.UserQuest>? getStageQuestList() => stage_quest_list;

    public int getOpenSubQuestCnt() => open_sub_list?.Count ?? 0;
    public int getRVRSubQuestCnt(rk.Stage stage)
        => open_sub_list?.Count(step => step.LOC_TARGET_IDX == stage.STAGE_IDX && step.PROCESS_TYPE == "STAGE") ?? 0;
    public int getRepeatQuestCount() => repeat_list?.Count ?? 0;

    public string getQuestTypeByStage(int stage_idx) => userQuestStageDic.GetValueOrDefault(stage_idx, "");
    public int getQuestConditionInfo(string? key) => key == null ? 0 : userQuestConditionDic.GetValueOrDefault(key);
    public int getQuestDone(int quest_idx) => doneQuest.GetValueOrDefault(quest_idx, -1);

    /// <summary>Returns the player's record of a quest. If the player hasn't started it, returns a new record of its
    /// first step with the status CLOSED. Returns null if the quest doesn't exist.</summary>
    public rk.UserQuest? getUserQuestInfo(int quest_idx)
        => userQuestDic.TryGetValue(quest_idx, out var held) ? held : Closed(quest_idx, 1);

    static rk.UserQuest? Closed(int quest_idx, int order) => Rows?.GetQuestSimple(quest_idx) is { } row
        ? new() { QUEST_IDX = quest_idx, QUEST_TYPE = row.QUEST_TYPE, QUEST_ORDER = order, QUEST_STATUS = "CLOSED" } : null;

    /// <summary>Returns a new record for one step of a quest. Steps before the player's current one have the status
    /// REWARD_DONE, later steps CLOSED.</summary>
    public rk.UserQuest? getUserQuestInfo(int quest_idx, int quest_order)
    {
        if (!userQuestDic.TryGetValue(quest_idx, out var held))
            return Closed(quest_idx, quest_order);
        return new()
        {
            QUEST_IDX = quest_idx, QUEST_TYPE = held.QUEST_TYPE, QUEST_ORDER = quest_order,
            QUEST_STATUS = held.QUEST_STATUS == "REWARD_DONE" || quest_order < held.QUEST_ORDER ? "REWARD_DONE"
                : quest_order > held.QUEST_ORDER ? "CLOSED" : held.QUEST_STATUS,
            S_AT = held.S_AT, BEF_RS_AT = held.BEF_RS_AT,
        };
    }

    public rk.UserQuest? getUserQuestInfoByCondition(int quest_idx, int quest_order) => getUserQuestInfo(quest_idx, quest_order);
    public bool isUserQuestDone(int quest_idx, int quest_order) => getUserQuestInfo(quest_idx, quest_order)?.IS_DONE == true;

    public rk.UserQuest? getNextSubUserQuest(rk.UserQuest? userQuest) => Turn(userQuest, 1);
    public rk.UserQuest? getPrevSubUserQuest(rk.UserQuest? userQuest) => Turn(userQuest, -1);

    // Returns the side quest `by` positions after `from`, wrapping around at the ends. Compares quest numbers, because
    // each load creates new record objects.
    rk.UserQuest? Turn(rk.UserQuest? from, int by) => getSubQuestList() is { Count: > 0 } list
        ? list[(Math.Max(0, list.FindIndex(held => held.QUEST_IDX == from?.QUEST_IDX)) + by + list.Count) % list.Count] : null;

    public List<rk.UserQuest>? getOtherOpenMainQuestList() => OtherOpen("MAIN");
    public List<rk.UserQuest>? getOtherOpenSubQuestList() => OtherOpen("SUB");
    public List<rk.UserQuest>? getOtherOpenHeroQuestList() => OtherOpen("HERO");
    List<rk.UserQuest>? OtherOpen(string type) => other_open_quest_list?.FindAll(held => held.QUEST_TYPE == type);

    // --- Quests that the player completes by talking to an NPC

    List<rk.UserQuest> DialogQuests(rk.Npc npc) => (dialog_npc_dic.GetValueOrDefault(npc.NPC_IDX) ?? [])
        .FindAll(held => held.QUEST_STATUS == "OPEN" && held.IS_LV_DOABLE);

    /// <summary>Returns the quest for a conversation with the NPC: preferably a main quest, then one of the hero's own,
    /// then the latest other quest.</summary>
    public rk.UserQuest? getNpcDialogQuest(rk.Npc npc)
    {
        var held = DialogQuests(npc);
        return held.Find(quest => quest.QUEST_TYPE == "MAIN") ?? held.Find(IsOwnHeroQuest)
            ?? held.FindLast(quest => quest.QUEST_TYPE is not ("MAIN" or "HERO"));
    }

    public List<rk.UserQuest> getNpcDialogQuestList(rk.Npc npc)
    {
        var held = DialogQuests(npc);
        var own = held.Find(IsOwnHeroQuest);
        return held.FindAll(quest => quest.QUEST_TYPE != "HERO" || quest == own);
    }
}
