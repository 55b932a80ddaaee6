using Larkfield.Tests.Screens;
using Larkfield.Tests.Widgets;

namespace Larkfield.Tests.Scripts;

/// <summary>Tests a scripted popup with the built content and a real server. Saves a screenshot to
/// build/pictures.</summary>
public sealed class LanternNewsTests : ScreenTest
{
    const string Popup = "LanternNews/Window";

    readonly GameWindow window = new("News", 1280, 720, "offscreen");
    readonly ServerLink server;

    public LanternNewsTests()
    {
        UI.Destroy();
        World.Find("UI Camera").Destroy();
        BuiltContent.Open();
        new SceneObject("Hub").AddComponent<MainDataManager>();
        Bundles.BuiltIn!.Load<SceneObject>("UICamera")!.Instantiate(prepare: o => o.Name = "UI Camera");
        Bundles.Find("prefabs")!.Load<SceneObject>("PersistentUI")!.Instantiate(prepare: o => o.Name = "UI Root (DontDestroy)");
        MainDataManager.RegisterLUAType<Label>();
        server = new();
    }

    public override void Dispose()
    {
        server.Dispose();
        PopupManager.Clear(true);
        DontDestroyObject.objectRegistered.Clear();
        base.Dispose();
        window.Dispose();
        BuiltContent.Close();
    }

    [Fact]
    public void The_news_come_from_the_server_one_after_the_other()
    {
        PopupManager.showPopup("LanternNews");
        Assert.Equal("", Read(Popup + "/Headline"));
        StepUntil(() => Read(Popup + "/Headline") != "");
        Assert.Equal(["다리가 다시 열렸습니다", "3분 전"], [Read(Popup + "/Headline"), Read(Popup + "/Age")]);

        var bothClicks = new TaskCompletionSource();
        server.Switches.Next(new() { Method = "news.next__lua__", After = bothClicks.Task });
        Click(Popup + "/Next");
        Click(Popup + "/Next");   // Click again before the reply to the first click has arrived.
        bothClicks.SetResult();
        StepUntil(() => Read(Popup + "/Headline") != "다리가 다시 열렸습니다");
        Assert.Equal(["등불 기름이 모자랍니다", "1시간 전"], [Read(Popup + "/Headline"), Read(Popup + "/Age")]);
        Step(30);
        Directory.CreateDirectory(Path.Combine(BuiltContent.Root, "build", "pictures"));
        Assert.True(Screenshot.Save(Path.Combine(BuiltContent.Root, "build", "pictures", "lantern-news.png")));

        // Holds back the reply until the popup is closed. The late reply must then be ignored.
        var closed = new TaskCompletionSource();
        server.Switches.Next(new() { Method = "news.next__lua__", After = closed.Task });
        Click(Popup + "/Next");
        Click(Popup + "/Close");
        Assert.Null(World.Find("LanternNews"));
        Step(10);
        closed.SetResult();
        var isLater = false;
        server.Switches.Next(new() { Method = "later__lua__", DelayMs = 100 });
        Session.vsession!.CallLua("later", Session.PacketType.NORMAL, "{}", (_, _) => isLater = true);
        StepUntil(() => isLater);
        Assert.Equal(["Awake LanternNews  LanternNews"], Errors);
    }
}
