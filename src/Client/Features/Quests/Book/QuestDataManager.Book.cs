namespace Larkfield;

public partial class QuestDataManager
{
    /// <summary>Returns the table rows of the quest steps in progress.</summary>
    public List<rk.Quest> getOpenQuestRows() => [.. getAllOpenQuestList2().Select(held => held.QUEST).OfType<rk.Quest>()];
}
