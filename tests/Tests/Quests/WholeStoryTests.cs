using Larkfield.LocalWorld;
using Larkfield.Tests.Startup;

namespace Larkfield.Tests.Quests;

/// The game from an empty folder to the dawn, as one person plays it. `LARKFIELD_HERO=102` or `103` plays another hero.
/// What each quest took lies in build/tests/WholeStoryTests.tsv.
public sealed class WholeStoryTests : StoryPlayTest
{
    const int FirstQuest = 1001, LastQuest = 1018, EndOfStory = 6;

    protected override WorldOptions Change(WorldOptions options) => base.Change(options) with { TellsPrologue = true };

    [Fact]
    public void From_an_empty_folder_to_the_dawn()
    {
        GoToWorlds("Splash");
        Name("새벽별");
        Click(ServerQuestion + "/Body/Window/Ok");
        if (Environment.GetEnvironmentVariable("LARKFIELD_HERO") is { } hero)
            Click("Choice/Names/" + hero);
        ChooseHero();
        PlayBothSides();
        PlayNight();
        Note("night");
        for (var quest = FirstQuest; quest <= LastQuest; quest++)
            PlayQuest(quest, quest == LastQuest ? EndOfStory : 0);
    }
}
