namespace Larkfield.Tests.Quests;

/// The story as players see it: a click on a quest in the list of the field, and the hero does the rest.
public sealed class QuestRoadTests : QuestPlayTest
{
    [Fact]
    public void The_first_evening()
    {
        Enter("quest:1001");
        PlayStory(1001, 2);
        PlayUntil(() => Slot(1001) is { main_quest.QUEST_ORDER: 2 }, "second slot");
        PlayStory(1001, 3);
        PlayUntil(() => Slot(1001) is { main_quest.QUEST_ORDER: 3 }, "third slot");
        PlayUntil(() => { if (!Slot(1001)!.IS_FOCUSED()) ClickOn(Slot(1001)!.Object); return ServerHero.Target != null; }, "fight");
        Play(3);
        Picture("quest-hunt");
        PlayStory(1001, 4);
        PlayStory(1001, 5);
        Play(2);
        Picture("quest-wear");
        PlayStory(1001, 6);
        Play(2);
        Picture("quest-forge");
        PlayStory(1001, 0);
        Play(2);
        Picture("quest-next");
    }
}
