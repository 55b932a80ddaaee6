using Larkfield;

namespace rk;

// Display properties for the quest book. They have the same value for all steps of a quest.
public partial class Quest
{
    /// <summary>The player's current step of the quest: the first one before the quest begins, and the last one after
    /// its end.</summary>
    public Quest CURRENT_STEP => BTN_QUEST?.QUEST ?? this;

    /// <summary>The quest's status. "CLOSED" before it begins, "REWARD_DONE" after it is finished. The last step of the story
    /// stays open for good, but there is nothing left to do.</summary>
    public string BOOK_STATUS => OPEN_USER_QUEST is { QUEST.OPEN_CONDITION_TYPE: "END" } ? "REWARD_DONE"
        : OPEN_USER_QUEST?.CHECK_QUEST_STATUS ?? "CLOSED";

    /// <summary>Whether the player is doing any quest of this chapter. Not so after the end of the story, unlike
    /// `IS_CHAPTER_DOING`.</summary>
    public bool BOOK_CHAPTER_IS_OPEN => QUEST_LIST.Any(quest => quest.BOOK_STATUS == "OPEN");

    /// <summary>The story text of all steps of the quest that the player has reached. Empty before the quest
    /// begins.</summary>
    public string STORY_SO_FAR => BOOK_STATUS == "CLOSED" ? "" : string.Join("\n\n", QUEST_DISC_LIST_BY_ORDER
        .Where(step => step.QUEST_STATUS is not ("CLOSED" or "GIVEUP"))
        .Select(step => step.QUEST_ORDER == 1 ? step.DESCRIPTION : $"[b]{step.QUEST_TITLE}[/b]\n{step.DESCRIPTION}"));

    /// <summary>The sprite of the NPC in the current step. Empty if the story text is too long to leave room for
    /// it.</summary>
    public string BOOK_FIGURE
    {
        get
        {
            const int ShortStory = 95;
            var step = CURRENT_STEP;
            var npc = step.PROCESS_TYPE == "NPC" ? step.PROCESS_TARGET_IDX : step.NPC_IDX;
            return BOOK_STATUS is "OPEN" or "DONE" && STORY_SO_FAR.Length < ShortStory
                && MainDataProvider.getNpcProvider()?.getInfo(npc)?.PORTRAIT_NAME is { Length: > 0 } face ? "Bust" + face : "";
        }
    }

    /// <summary>The rewards of the current step. If the quest isn't active, those of all steps, added up by
    /// type.</summary>
    public List<Reward> BOOK_REWARDS
    {
        get
        {
            if (BOOK_STATUS is "OPEN" or "DONE")
                return CURRENT_STEP.QUEST_CALC_REWARD_LIST;
            var steps = MainDataProvider.getQuestProvider()?.getQuestListByIdx(QUEST_IDX) ?? [];
            return [.. steps.SelectMany(step => step.QUEST_CALC_REWARD_LIST)
                // The value of an "NPC_EXP" reward is an NPC's id, not an amount, so it can't be added up.
                .Where(reward => reward.REWARD_TYPE != "NPC_EXP")
                .GroupBy(reward => (reward.REWARD_TYPE, reward.IS_ITEM_TYPE ? reward.REWARD_VALUE : 0)).Select(Sum)];
        }
    }

    static Reward Sum(IGrouping<(string?, int), Reward> same)
    {
        var (type, item) = same.Key;
        return new()
        {
            REWARD_TYPE = type, REWARD_VALUE = item > 0 ? item : same.Sum(reward => reward.REWARD_VALUE),
            REWARD_CNT = same.Sum(reward => reward.REWARD_CNT),
        };
    }

    /// <summary>The progress of the current step, such as "3/5".</summary>
    public string BOOK_PROGRESS => CURRENT_STEP is { COMPLETE_TYPE: "SUMMARY" } step
        ? string.Join("  ", step.CONDITIONS.Where(condition => condition.CHECK_TYPE == "CHECK").Select(condition =>
        {
            condition.SetKey(step);
            return $"{condition.NOW_VALUE}/{condition.GOAL}";
        })) : "";

    /// <summary>Whether an NPC is currently offering this quest.</summary>
    public bool IS_ON_OFFER => QUEST_TYPE is "SUB" or "REPEAT" or "DAILY" && BOOK_STATUS == "CLOSED" && IS_ACCPTABLE == "Y";

    public string BOOK_CHAPTER => Texts.Fill("제{0}장", CHAPTER_IDX);

    /// <summary>The requirement that must be met before the quest can begin, as text.</summary>
    public string BOOK_LOCK => BOOK_STATUS != "CLOSED" ? ""
        : !IsAfterItsPreQuests ? Texts.Fill("{0} 이야기 다음에 이어집니다.", PreQuestTitle)
        : !IS_POSSIBLE ? Texts.Fill("{0}레벨에 이어집니다.", REQUIRE_LV)
        : QUEST_TYPE == "RANDOM" ? L.T("이야기를 따라가다 보면 저절로 시작합니다.")!
        : Texts.Fill(NPC?.NPC_TYPE == "QUEST_BOARD" ? "{0}에서 시작합니다." : "{0}에게서 시작합니다.", NPC?.NPC_NAME);

    string? PreQuestTitle => MainDataProvider.getQuestProvider()
        ?.getQuestInfo(IsDoneOrNone(PRE_QUEST1_IDX) ? PRE_QUEST2_IDX : PRE_QUEST1_IDX, 1)?.QUEST_TITLE;

    /// <summary>The features that are unlocked by this quest.</summary>
    public List<TypeInfo> OPENS => MainDataProvider.getDisplayConditionProvider()?.GetOpenedBy(QUEST_IDX) ?? [];
    public bool IS_OPENING => OPENS.Count > 0;
}
