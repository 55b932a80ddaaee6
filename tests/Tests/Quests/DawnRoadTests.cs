using Larkfield.LocalWorld;

namespace Larkfield.Tests.Quests;

/// <summary>Plays the fourth and fifth chapter by clicking what is visible. The companions and opponents are players
/// simulated by the server, and the heroes fight automatically.</summary>
[Takes(seconds: 60)]
public sealed class DawnRoadTests : StoryPlayTest
{
    const int FirstQuest = 1012, LastQuest = 1018, EndOfStory = 6;

    [Fact]
    public void Two_chapters_are_played_in_one_go()
    {
        Enter($"quest:{FirstQuest}");
        for (var quest = FirstQuest; quest <= LastQuest; quest++)
        {
            // The owl may defeat the hero a few times, so allow half an hour of play.
            PlayStory(quest, quest == LastQuest ? EndOfStory : 0, 1800);
            Picture($"quest-after-{quest}");
            var (level, wanted) = Server.Store.Use(tx => (tx.GetPlayer(UserSeq).MainHero!.Level,
                QuestLog.StepOf(tx.Tables, Math.Min(quest + 1, LastQuest), 1)!.REQUIRE_LV));
            // One level above the required one is fine, because monsters and dungeons also give some experience.
            Assert.InRange(level, wanted, wanted + 1);
        }
    }

    // Heroes 102 and 103 must also be able to beat the owl, a hard opponent, with the gear from the story.
    [Theory]
    [InlineData(102)]
    [InlineData(103)]
    public void The_other_heroes_tire_the_owl_out(int hero)
    {
        Enter($"quest:1017:2:{hero}");
        PlayStory(1017, 3, 600);
    }

    [Fact]
    public void A_hero_finds_out_why_the_scarf_is_so_long()
    {
        Enter("quest:1013");
        PlayStory(20401, 0, 200);
    }

    // The final step of the story only shows a text. It must not block the other functions of the NPC who tells it.
    [Fact]
    public void Grandmother_has_errands_and_takes_gifts_after_the_story()
    {
        const int oki = 3001;
        Enter($"quest:{LastQuest}:{EndOfStory}");
        PopupManager.showNpcPopup(MainDataProvider.getNpcProvider()!.getInfo(oki));
        PlayUntil(() => Shown("UI_NPC2") != null, "her screen", seconds: 10);
    }
}
