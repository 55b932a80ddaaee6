using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Quests;

/// <summary>Kills the program in the middle of the story, as in a power failure, and starts it again. No progress may
/// be lost, and no reward given twice.</summary>
[Takes(seconds: 60)]
public sealed class KilledStoryTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("larkfield-killed-").FullName;
    readonly VirtualScreen screen = new("");

    public void Dispose()
    {
        screen.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    static string SlotOf(int quest) => $"QUEST_INFO__{quest}";

    // Runs `play` in a new program and kills the program afterwards.
    void Play(string state, bool isFirst, Action<Startup.Player> play)
    {
        string[] where = isFirst ? ["--data", folder, "--start", state]
            : ["--data", Path.Combine(folder, "starts", state.Replace(':', '-')), "--enter"];
        using var player = new Startup.Player(screen, where);
        player.SitDown();
        play(player);
        player.Game.Kill();
    }

    // Reads the player's gold and quest progress from the saved world.
    (long Gold, string Quests) Saved(string state)
    {
        using var world = new LocalWorldServer(new()
        {
            DataFolder = Path.Combine(folder, "starts", state.Replace(':', '-'), "world"), ContentFolder = BuiltContent.Folder,
        });
        return world.Store.Use(tx =>
        {
            var player = LocalWorld.Player.Named(tx, worldId: 1, StartingStates.PlayerName)!;
            return (player.Balance("GLD"),
                string.Join(' ', player.Get<QuestLog>().Held.Values.Select(quest => $"{quest.QuestIdx}/{quest.Order}/{quest.Status}")));
        });
    }

    [Fact]
    public void In_a_dialogue_and_right_after_it()
    {
        const string State = "quest:1001";
        Play(State, isFirst: true, player =>
        {
            player.Click(SlotOf(1001));
            player.Read("Page/Name/Text", "옥이");
        });
        var before = Saved(State);
        Assert.Equal("1001/1/OPEN", before.Quests);
        Play(State, isFirst: false, player =>
        {
            player.Click(SlotOf(1001));
            player.Read("Page/Name/Text", "옥이");
            player.Click("Button_QuestSkip");
            player.Read("Quest/Name", "등불에는 기름이");
        });
        Assert.Equal((before.Gold + 100, "1001/2/OPEN"), Saved(State));
        Play(State, isFirst: false, player => player.Read("Quest/Name", "등불에는 기름이"));
        Assert.Equal((before.Gold + 100, "1001/2/OPEN"), Saved(State));
    }

    [Fact]
    public void Before_and_after_the_reward()
    {
        const string State = "quest:1003:7", Take = "QuestInfo/Window/Done/Take";
        Play(State, isFirst: true, player =>
        {
            player.Click(SlotOf(1003));
            player.Read("Page/Name/Text");
            player.Click("Button_QuestSkip");
            player.See(Take);
        });
        var before = Saved(State);
        Assert.Equal("1003/7/DONE", before.Quests);
        Play(State, isFirst: false, player =>
        {
            player.Click(SlotOf(1003));
            player.Click(Take);
            player.Read("Quest/Name", "두루의 수레바퀴");
        });
        Assert.Equal((before.Gold + 1300, "1004/1/OPEN"), Saved(State));
        Play(State, isFirst: false, player => player.Read("Quest/Name", "두루의 수레바퀴"));
        Assert.Equal((before.Gold + 1300, "1004/1/OPEN"), Saved(State));
    }
}
