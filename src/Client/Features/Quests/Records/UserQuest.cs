using Larkfield;

namespace rk;

public partial class UserQuest
{
    /// <summary>The table row of this quest's current step.</summary>
    public Quest? QUEST => quest != null && quest.QUEST_ORDER == QUEST_ORDER ? quest
        : quest = MainDataProvider.getQuestProvider()?.getQuestInfo(QUEST_IDX, QUEST_ORDER);

    /// <summary>The ids of the quest and of the step that was current when this was first read. It stays the same when
    /// the player reaches the next step.</summary>
    public PairKey<int, int> Q_KEY
    {
        get
        {
            if (!q_keyed)
                (q_key, q_keyed) = (PairKey.N(QUEST_IDX, QUEST_ORDER), true);
            return q_key;
        }
    }

    public bool IS_DONE => QUEST_STATUS is "DONE" or "REWARD_DONE";
    public bool IS_LIST_SHOWABLE => QUEST_STATUS is "OPEN" or "DONE";
    public bool IS_LV_DOABLE => QUEST is { } step && (MainDataManager.getUnitDataManager()?.getMainUnit().LEVEL ?? 0) >= step.REQUIRE_LV;

    /// <summary>Like `QUEST_STATUS`, but a quest that was given up counts as "CLOSED".</summary>
    public string? CHECK_QUEST_STATUS => QUEST_STATUS == "GIVEUP" ? "CLOSED" : QUEST_STATUS;

    /// <summary>The object name of the quest's slot. The field's quest list sorts by it, so that main, random and hero
    /// quests come first.</summary>
    public string QUEST_SLOT_NAME
        => (QUEST_TYPE is "MAIN" or "RANDOM" or "HERO" ? $"00_{QUEST_TYPE}" : $"40_{QUEST_TYPE}") + $"_QUEST_INFO__{QUEST_IDX}";

    public UserQuest clone() => new()
    {
        USER_SEQ = USER_SEQ, QUEST_IDX = QUEST_IDX, QUEST_ORDER = QUEST_ORDER, QUEST_TYPE = QUEST_TYPE, QUEST_STATUS = QUEST_STATUS,
    };
}
