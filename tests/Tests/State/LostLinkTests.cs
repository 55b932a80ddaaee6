using System.Diagnostics;

namespace Larkfield.Tests.State;

/// What a player sees and keeps when the connection breaks.
public sealed class LostLinkTests : WorldGameTest
{
    const string Question = "NetworkConfirmPopup/Body/Window/";

    static bool IsAsked => World.Find("NetworkConfirmPopup").Alive();

    void Break()
    {
        Local.Server.Switches.Away = true;
        Local.Server.Proxy.CutLinks();
    }

    [Fact]
    public void After_15_seconds_away_the_world_answers_a_call_from_before_once()
    {
        SignIn();
        var answers = new List<string?>();
        Local.Server.Switches.Silent = true;
        RC.user.get_user_info(Session.vsession!, (reply, error) => answers.Add(error == null ? reply.info?.USER_NAME : "failed"));
        Until(() => true);
        Break();
        Local.Server.Switches.Silent = false;

        Until(() => IsAsked, "The question");
        for (var left = 10; left > 0; left--)
        {
            Assert.Equal($"{left}초 후 자동으로 연결을 시도합니다.", Read(Question + "Sub"));
            Step(1, 1);
        }
        Assert.False(IsAsked);
        Until(() => IsAsked, "The second question");
        Step(5, 1);
        Local.Server.Switches.Away = false;
        Assert.Empty(answers);
        Step(5, 1);
        Until(() => answers.Count > 0, "The answer");
        Step(50);
        Assert.Equal(["종달새"], answers);
        Assert.False(PopupManager.isPopupOn());
    }

    [Fact]
    public void A_world_that_is_gone_lets_the_player_go_to_the_title()
    {
        SignIn();
        Break();
        Until(() => IsAsked, "The question");
        Step(30);
        Click(Question + "Cancel");
        Step(2);
        Assert.True(IsAtTitle);
        Assert.False(MainDataManager.instance.Alive() || PopupManager.isPopupOn() || MainDataManager.IsLoading());
    }

    /// One more login each time leaves nothing behind.
    [Fact]
    public void Five_logins_with_lost_links_between_them_need_no_more_than_three()
    {
        var after = new List<(int Threads, int Sockets, long Memory)>();
        for (var round = 1; round <= 5; round++)
        {
            SignIn();
            MainDataManager.StartLoading(true, false);   // a request that is never answered
            MainSceneItem.LoadScenes("UI_Post", true, null, false);
            Until(() => World.Find("UI_Post").Alive());
            Break();
            Until(() => IsAsked, "The question");
            Step(30);
            Click(Question + "Cancel");
            Step(2);
            Assert.True(IsAtTitle && !PopupManager.isPopupOn());
            Local.Server.Switches.Away = false;
            Thread.Sleep(50);
            after.Add((Process.GetCurrentProcess().Threads.Count, Sockets(), GC.GetTotalMemory(forceFullCollection: true)));
            StartGame();
        }
        var (third, last) = (after[2], after[^1]);
        Assert.Equal(third.Sockets, last.Sockets);
        Assert.InRange(last.Threads - third.Threads, -100, 2);   // a session has two of its own; the pool's come and go
        Assert.InRange(last.Memory - third.Memory, -100 << 20, 2 << 20);

        SignIn();
        MainSceneItem.LoadScenes("UI_Post", true, null, false);
        Until(() => World.Find("UI_Post").Alive() && !MainDataManager.IsLoading());
        PressBack();
        Until(() => World.Find("UI_Default_Town").Alive() && !World.Find("UI_Post").Alive(), "The way back");
    }

    static int Sockets() => Directory.GetFiles("/proc/self/fd").Count(f => new FileInfo(f).LinkTarget?.StartsWith("socket:", StringComparison.Ordinal) == true);
}
