namespace Larkfield;

public partial class QuestDataManager
{
    /// <summary>The steps in progress, for lists that show quests.</summary>
    public List<rk.Quest> getOpenQuestRows() => [.. getAllOpenQuestList2().Select(held => held.QUEST).OfType<rk.Quest>()];
}
