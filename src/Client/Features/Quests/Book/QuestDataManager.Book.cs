namespace Larkfield;

public partial class QuestDataManager
{
    /// The steps in progress, for lists that show quests.
    public List<rk.Quest> getOpenQuestRows() => [.. getAllOpenQuestList2().Select(held => held.QUEST).OfType<rk.Quest>()];
}
