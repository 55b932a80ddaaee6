using System.Collections.Concurrent;
using Larkfield.LocalWorld;

namespace Larkfield.Tests.Quests;

/// <summary>Plays the whole game like a single player, from an empty data folder to the end of the story. Set
/// `LARKFIELD_HERO` to 102 or 103 to use another hero, and `LARKFIELD_SHARED` to 1 to play as a guest in a world for
/// friends. The statistics for each quest are written to build/tests/WholeStoryTests.tsv.</summary>
[Takes(seconds: 160)]
public sealed class WholeStoryTests : StoryPlayTest
{
    const int FirstQuest = 1001, LastQuest = 1018, EndOfStory = 6, EndOfFirstChapter = 1002;

    // The server's threads add to it.
    static readonly ConcurrentQueue<(long UserSeq, int Quest)> finished = [];

    [OnDeed]
    static void Note(LocalWorld.Player player, QuestFinished deed) => finished.Enqueue((player.UserSeq, deed.QuestIdx));

    protected override WorldOptions Change(WorldOptions options)
        => base.Change(options) with
        {
            TellsPrologue = true,
            ExtraFeatures = [typeof(WholeStoryTests)],
            IsShared = Environment.GetEnvironmentVariable("LARKFIELD_SHARED") == "1",
        };

    [Fact]
    public void From_an_empty_folder_to_the_dawn()
    {
        finished.Clear();
        GoToWorlds("Splash");
        ChooseSecondWorld();
        Name("새벽별");
        Click(ServerQuestion + "/Body/Window/Ok");
        if (Environment.GetEnvironmentVariable("LARKFIELD_HERO") is { } hero)
            Click("Choice/Names/" + hero);
        ChooseHero();
        PlayBothSides();
        PlayNight();
        Write("night");
        var heaps = new List<double>();
        for (var quest = FirstQuest; quest <= LastQuest; quest++)
        {
            PlayQuest(quest, quest == LastQuest ? EndOfStory : 0);
            if (quest is EndOfFirstChapter or LastQuest)
                heaps.Add(WriteHeap());
            var (level, wanted) = Server.Store.Use(tx => (tx.GetPlayer(UserSeq).MainHero!.Level,
                QuestLog.StepOf(tx.Tables, Math.Min(quest + 1, LastQuest), 1)!.REQUIRE_LV));
            // Up to two levels above the required one are fine, because monsters and dungeons also give some
            // experience.
            Assert.InRange(level, wanted, wanted + 2);
        }
        Assert.Equal(Enumerable.Range(FirstQuest - 1, LastQuest - FirstQuest + 1),
            finished.Where(of => of.UserSeq == UserSeq && of.Quest is >= FirstQuest - 1 and <= LastQuest).Select(of => of.Quest));
        Assert.True(heaps[1] <= 1.3 * heaps[0], $"The heap has grown from {heaps[0]:0} to {heaps[1]:0} MB");
        Assert.True(World.FindComponent<Daybreak>()!.Object.Children.All(light => light.ActiveInHierarchy), "It is evening still.");
        Picture("whole-story");
        // Neither the program nor the world may have logged an exception.
        Assert.DoesNotContain(LogLines, line => line.Level == LogLevel.Exception);
    }

    // The dolls, without whom parts of the story can't be done, live in the first world, which the title recommends. The
    // story must be the same in all worlds.
    static void ChooseSecondWorld()
    {
        const string Worlds = "ServerScript/UI/Login/Worlds", Slots = Worlds + "/List/View/Grid";
        Click("ServerScript/UI/Login/World/Recommended");
        UntilShown(Slots + "/WorldSelectSlot");
        Shown(Slots)!.Children[1].GetComponent<WorldSelectInfoController>()!.EnterWorld();
        Click(Worlds + "/Window/Ok");
        Assert.Equal("등불 언덕", Read("ServerScript/UI/Login/World/Normal/Name"));
    }
}
