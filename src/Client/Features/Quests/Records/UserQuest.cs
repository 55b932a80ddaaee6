using Larkfield;

namespace rk;

public partial class UserQuest
{
    /// The row of the player's step.
    public Quest? QUEST => quest != null && quest.QUEST_ORDER == QUEST_ORDER ? quest
        : quest = MainDataProvider.getQuestProvider()?.getQuestInfo(QUEST_IDX, QUEST_ORDER);

    /// A quest given up counts as not begun.
    public string? CHECK_QUEST_STATUS => QUEST_STATUS == "GIVEUP" ? "CLOSED" : QUEST_STATUS;
}
