using Larkfield.Tests.Startup;

namespace Larkfield.Tests.State;

/// <summary>Repeats the way from the title into the town and, after a lost connection, back to the title.</summary>
[Takes(seconds: 60)]
public sealed class ManyLoginsTests : StartTest
{
    const string GiveUp = "NetworkConfirmPopup/Body/Window/Cancel";

    readonly Dictionary<string, string> threadsBefore = Threads();

    [Fact]
    public void Five_logins_with_lost_links_between_them_need_no_more_than_three()
    {
        InstallContent();
        GoToWorlds();
        Name("새벽별");
        Click(ServerQuestion + "/Body/Window/Ok");
        ChooseHero();
        var after = new List<(int Sockets, long Memory)>();
        for (var round = 1; round <= 5; round++)
        {
            Until(() => IsInTown, "town");
            Assert.False(PopupManager.isPopupOn() || MainDataManager.IsLoading() || PopupManager.IsActiveLoadingPopup());
            OpenMailbox();
            PressBack();
            Until(() => Shown("UI_Post") == null, "way back");
            Assert.Contains("VirtualTCPSende", GameThreads());

            OpenMailbox();
            Switches.Next(new() { Method = "post.receive_all_post", Never = true });
            // The request shows a loading cover, which is visible when the connection breaks.
            MainDataManager.userInfoMgr!.receiveAllPost(null);
            Server.Proxy.CutLinks();
            UntilShown(GiveUp);
            Step(30);
            Click(GiveUp);
            Until(() => !IsInTown, "title");
            UntilWorldIsChosen();

            Assert.True(SpinWait.SpinUntil(() => GameThreads().Length == 0, Patience.Limit),
                string.Join(", ", GameThreads()));
            LogLines.Clear();
            // Loading images are chosen at random and stay cached, so clear them before measuring the memory.
            SharedFiles.ForgetDecoded();
            Bundles.ReleaseUnused();
            after.Add((Sockets(), GC.GetTotalMemory(forceFullCollection: true)));
            Click("ServerScript/UI/Login/World/Enter");
        }
        TestContext.Current.TestOutputHelper!.WriteLine($"Sockets and bytes after each round: {string.Join(' ', after)}");
        // A single increase may have another cause: data that is loaded late, or a web request that needed a second
        // connection. A leak increases every value, so check the smaller increase.
        long SmallerIncrease(Func<(int Sockets, long Memory), long> of)
            => Math.Min(of(after[3]) - of(after[2]), of(after[4]) - of(after[3]));
        Assert.InRange(SmallerIncrease(round => round.Sockets), long.MinValue, 0);
        Assert.InRange(SmallerIncrease(round => round.Memory), long.MinValue, 1_000_000);
    }

    static void OpenMailbox()
    {
        Step(30);
        MainSceneItem.LoadScenes("UI_Post", true, null, true);
        Until(() => Shown("UI_Post") != null && !MainDataManager.IsLoading(), "mailbox");
        Step(30);
    }

    // Returns the names of the game's threads, without those of the runtime and the server.
    string[] GameThreads() => [.. Threads().Where(thread => !threadsBefore.ContainsKey(thread.Key)).Select(thread => thread.Value)
        .Where(name => !name.StartsWith(".NET", StringComparison.Ordinal)
            && name is not ("Kestrel Timer" or "Battle steps" or "Battle facts"))];

    static Dictionary<string, string> Threads()
    {
        var threads = new Dictionary<string, string>();
        foreach (var task in Directory.GetDirectories("/proc/self/task"))
            try
            {
                threads[task] = File.ReadAllText(task + "/comm").Trim();
            }
            catch (IOException)
            {
                // The thread has ended before its name could be read.
            }
        return threads;
    }

    static int Sockets()
        => Directory.GetFiles("/proc/self/fd")
            .Count(f => new FileInfo(f).LinkTarget?.StartsWith("socket:", StringComparison.Ordinal) == true);
}
