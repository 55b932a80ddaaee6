using Larkfield;

namespace rk;

// Looks up the table rows that belong to a quest step, and the player's progress. Use it only on the main thread,
// because the rows are cached without a lock.
public partial class Quest
{
    static QuestDataManager? Quests => MainDataManager.getQuestDataManager();
    static Stage? CurrentStage => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
    static UnitInfo? MainHero => MainDataManager.getUnitDataManager()?.getMainUnit();

    // --- Data rows that belong to the quest step

    public bool IS_NPC_NULL => npc == null;
    public Npc? NPC { get => npc ??= MainDataProvider.getNpcProvider()?.getInfo(NPC_IDX); set => npc = value; }
    public Area? AREA => null;
    public Stage? STAGE
        => PROCESS_TYPE == "STAGE" ? MainDataProvider.getStageProvider()?.getInfo(PROCESS_TARGET_IDX) : null;

    public List<QuestCondition> CONDITIONS => condition_list
        ??= MainDataProvider.getQuestConditionProvider()?.getConditionList(QUEST_IDX, QUEST_ORDER) ?? [];

    /// <summary>The quests that are listed together with this one, because they have the same chapter and display
    /// type.</summary>
    public List<Quest> QUEST_LIST => q_list ??= [.. (MainDataProvider.getQuestProvider()
        ?.getQuestListByChapterDpType(DP_TYPE ?? "", CHAPTER_IDX) ?? []).OrderBy(quest => quest.QUEST_SEQ)];

    /// <summary>The quest's steps as shown to the player. Steps that are displayed as one appear only once.</summary>
    public List<Quest> QUEST_DISC_LIST_BY_ORDER
        => [.. (MainDataProvider.getQuestProvider()?.getQuestListByIdx(QUEST_IDX) ?? []).DistinctBy(step => step.UI_ORDER)];

    // --- Progress

    /// <summary>The player's record of this quest, with the status of this step: "REWARD_DONE" if the player is past
    /// the step, "CLOSED" if he hasn't reached it yet.</summary>
    public UserQuest? USER_QUEST => Quests?.getUserQuestInfo(QUEST_IDX, QUEST_ORDER);
    public UserQuest? CURRENT_USER_QUEST => USER_QUEST;

    /// <summary>The player's progress in the quest as a whole, whichever step this row describes.</summary>
    public UserQuest? OPEN_USER_QUEST => Quests?.getUserQuestInfo(QUEST_IDX);

    public string QUEST_STATUS => USER_QUEST?.QUEST_STATUS ?? "";
    public string QUEST_STATUS2 => OPEN_USER_QUEST?.QUEST_STATUS ?? "";

    public bool IS_QUEST_DONE => CONDITIONS.All(condition => condition.CHECK_CONDITION);
    public bool IS_CHAPTER_DOING => QUEST_LIST.Any(quest => quest.QUEST_STATUS2 == "OPEN");
    public bool IS_SUB_COMPLETE_CHAPTER => (MainDataProvider.getQuestProvider()?.getNpcSubQuestList(CHAPTER_IDX) ?? [])
        .All(quest => quest.QUEST_STATUS == "REWARD_DONE");
    public int GET_AVAIL_SUB_QUEST_CNT => Quests?.GetAvailSubQuestCount(CHAPTER_IDX) ?? 0;

    /// <summary>"Y" if the player can accept the quest. "N1" or "N2" if PRE_QUEST1_IDX or PRE_QUEST2_IDX must be
    /// finished first. "N" for any other reason.</summary>
    public string IS_ACCPTABLE => QUEST_STATUS is not ("CLOSED" or "GIVEUP") ? "N"
        : MainDataProvider.getNpcConditionProvider()?.getAvailNpcCondition(NPC_IDX) == null ? "N"
        : !IsDoneOrNone(PRE_QUEST1_IDX) ? "N1"
        : !IsDoneOrNone(PRE_QUEST2_IDX) ? "N2"
        : IS_POSSIBLE ? "Y" : "N";

    internal static bool IsDoneOrNone(int quest_idx) => quest_idx <= 0 || Quests?.getUserQuestInfo(quest_idx)?.IS_DONE == true;
    internal bool IsAfterItsPreQuests => IsDoneOrNone(PRE_QUEST1_IDX) && IsDoneOrNone(PRE_QUEST2_IDX);

    public bool IS_POSSIBLE => (MainHero?.LEVEL ?? 0) >= REQUIRE_LV;
    public string IS_GIVE_UP => YesNo(QUEST_STATUS2 == "OPEN" && QUEST_TYPE is "SUB" or "DAILY" or "REPEAT");
    public string IS_SELECTED => YesNo(QUEST_IDX != 0 && Quests?.SELECTED_QUEST.QUEST_IDX == QUEST_IDX);
    public string IS_CURRENT_FIELD => YesNo(CurrentStage?.STAGE_IDX == LOC_TARGET_IDX);
    public string IS_QUEST_FIELD => YesNo(IS_CURRENT_FIELD == "Y" || PROCESS_TYPE == "ALL");

    static string YesNo(bool value) => value ? "Y" : "N";

    /// <summary>The action of the main button in the quest's popup, such as "FIND_NPC".</summary>
    public string POPUP_BTN_STATUS
    {
        get
        {
            if (OPEN_USER_QUEST is not { } held)
                return "";
            if (held.QUEST_STATUS == "DONE")
                return "QUEST_DONE";
            if (CurrentStage?.STAGE_IDX != LOC_TARGET_IDX)
                return "STAGE_MOVE";
            if (PROCESS_TYPE != "NPC")
                return "DO_QUEST";
            return MainDataProvider.getNpcProvider()?.getInfo(PROCESS_TARGET_IDX)?.NPC_TYPE is "NPC" or "NPC_PEGASUS"
                ? "FIND_NPC" : "MOVE_NPC";
        }
    }

    /// <summary>The player's record of the quest's current step, on which the quest's button acts.</summary>
    public UserQuest? BTN_QUEST => QUEST_DISC_LIST_BY_ORDER.Select(step => step.USER_QUEST)
        .FirstOrDefault(held => held?.QUEST_STATUS is "OPEN" or "GIVEUP" or "DONE") ?? OPEN_USER_QUEST;

    public string DP_QUEST_STATUS => OPEN_USER_QUEST?.QUEST_STATUS switch
    {
        null => L.T("미완료")!,
        "OPEN" => L.T("진행 중")!,
        "DONE" or "REWARD_DONE" => L.T("완료")!,
        _ => "",
    };

    public string EQUAL_ORDER_QUEST_STATUS => L.T(QUEST_STATUS switch
    {
        "CLOSED" or "GIVEUP" => "미완료",
        "OPEN" or "DONE" => "진행중",
        _ => "완료",
    })!;

    public int STATUS_SORT_KEY => QUEST_STATUS switch { "CLOSED" or "GIVEUP" => 101, "OPEN" or "DONE" => 100, _ => 110 };
    public int NPC_SORT_KEY => MIN_LV + (QUEST_STATUS == "DONE" ? 10000 : 0);

    public Quest clone()
    {
        var copy = (Quest)MemberwiseClone();
        (copy.npc, copy.q_list, copy.condition_list, copy.IS_SELECTED2, copy.MapperUpdate) = (null, null, null, false, null);
        return copy;
    }
}
