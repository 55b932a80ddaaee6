using System.Net;

namespace Larkfield.Tests.Scripts;

/// A scripted screen with its real pictures and a real server. The picture lies in build/pictures afterwards.
public sealed class LanternNewsTests : ScriptTest
{
    readonly GameWindow window = new("News", 1280, 720, "offscreen");
    readonly TestWorld world = new();

    public override void Dispose()
    {
        Session.vsession?.Disconnect();
        Session.vsession = null;
        MainDataManager.socketManager?.StopThread();
        MainDataManager.socketManager?.Close();
        MainDataManager.socketManager = null;
        base.Dispose();
        window.Dispose();
        world.Dispose();
    }

    static void StepUntil(Func<bool> isSo)
    {
        for (var i = 0; i < 5000 && !isSo(); i++, Thread.Sleep(1))
            Step();
        Assert.True(isSo());
    }

    void Connect()
    {
        MainDataManager.RegisterLUAType<Label>();
        Cert.connectCert = File.ReadAllBytes(world.Server.CertificateFile);
        var proxy = IPEndPoint.Parse(world.Server.ProxyAddress);
        Hub.Connect(proxy.Address.ToString(), proxy.Port, null);
        StepUntil(() => Session.vsession != null);
    }

    [Fact]
    public void The_news_come_from_the_server_one_after_the_other()
    {
        ProgramContent.Open(Path.Combine(Root, "build", "content"));
        Connect();
        Show("LanternNews");
        Assert.Equal("", Read("Window/Headline"));
        StepUntil(() => Read("Window/Headline") != "");
        Assert.Equal("다리가 다시 열렸습니다", Read("Window/Headline"));
        Assert.Equal("3분 전", Read("Window/Age"));
        world.Server.Switches.Next(new() { Method = "news.next__lua__", DelayMs = 100 });
        Click("Window/Next");
        Click("Window/Next");   // while the answer is on its way
        StepUntil(() => Read("Window/Headline") != "다리가 다시 열렸습니다");
        Assert.Equal("등불 기름이 모자랍니다", Read("Window/Headline"));
        Assert.Equal("1시간 전", Read("Window/Age"));
        Step(30);
        Directory.CreateDirectory(Path.Combine(Root, "build", "pictures"));
        Assert.True(Screenshot.Save(Path.Combine(Root, "build", "pictures", "lantern-news.png")));
        Click("Window/Close");
        Assert.False(Shown.Alive());
        Step(10);
        Assert.Equal(["Awake LanternNews  LanternNews"], Errors);
    }

    [Fact]
    public void Each_way_to_the_server_brings_its_answer_or_nothing()
    {
        Connect();
        world.Server.Switches.Next(new() { Method = "gone__lua__", ErrorCode = 7 });
        var lua = Run("""
            heard = ""
            function Start()
              DataManager:SendLuaCall("gone", "{}", "Failed")
              DataManager:SendCall("old", "{}", "Heard")
              DataManager:SendCall("old", "{}", "")
            end
            function Heard(text) heard = heard .. "old " .. text end
            function Failed(text) heard = heard .. "gone " .. tostring(text) DataManager:SendLuaCall("unheard", "{}", "Missing") end
            function Tell() return heard end
            """);
        StepUntil(() => lua.script!.Call("Tell").String.Length > 10);
        Assert.Equal("gone nilold {}", lua.script!.Call("Tell").String);
        StepUntil(() => Errors.Contains("No Callback LUA API []"));
        Assert.DoesNotContain(LogLines, l => l.Level == LogLevel.Exception);
    }
}
