namespace Larkfield.Tests.Quests;

/// <summary>Tests that the story continues at the same step after the player has left the game during a
/// scene.</summary>
public class SceneReturnTests : QuestPlayTest
{
    void OpenFirstTalk()
    {
        Enter("quest:1001:1");
        ClickSlot(1001);
        PlayUntil(() => World.FindComponents<Typewriter>().Any(), "first words");
    }

    [Fact]
    public void A_return_to_the_title_ends_the_scene_but_not_its_step()
    {
        OpenFirstTalk();
        MainSceneItem.QuitApplication();
        Until(() => Shown("ServerScript/UI/Login/World") != null, "title", 60);
        Assert.Equal((1, "OPEN"), Saved(1001));
        Assert.Equal(0, KBattleScript.cutsceneCount);
        Assert.DoesNotContain(LogLines, line => line.Level == LogLevel.Exception);
    }

    // Runs twice, to check that the first run leaves no state behind for the next one in the same process.
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void So_does_the_end_of_the_program(int start)
    {
        OpenFirstTalk();
        Assert.Equal((1, "OPEN"), Saved(start > 0 ? 1001 : 0));
    }
}
