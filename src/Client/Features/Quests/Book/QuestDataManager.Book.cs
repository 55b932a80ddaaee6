namespace Larkfield;

public partial class QuestDataManager
{
    /// <summary>Returns the table rows of the quest steps in progress. Leaves out the last step of the story, which stays
    /// open for good.</summary>
    public List<rk.Quest> getOpenQuestRows() => [.. getAllOpenQuestList2().Select(held => held.QUEST).OfType<rk.Quest>()
        .Where(step => step.OPEN_CONDITION_TYPE != "END")];
}
