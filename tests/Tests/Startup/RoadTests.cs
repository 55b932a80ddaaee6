using HalvernS;

namespace Larkfield.Tests.Startup;

/// <summary>Tests errors that can occur before the game starts. Each must tell the player what to do and offer a way to
/// continue. Screenshots of the dialogs are saved to build/pictures.</summary>
public sealed class RoadTests() : StartTest(draws: true)
{
    const string Ok = "/Body/Window/Ok", Cancel = "/Body/Window/Cancel", Message = "/Body/Message";

    string? opened;

    static void Agree()
    {
        Click("PublisherPages/TermsPage/Window/Agree");
        UntilShown(Detailed);
    }

    static void See(string dialog, string picture, string part)
    {
        UntilShown(dialog);
        Step(10, 0.04);
        Save(picture);
        Assert.Contains(part, Read(dialog + Message));
    }

    [Fact]
    public void Maintenance_is_told_and_those_on_the_white_list_play()
    {
        Announce = info => (info.NOTIFY_YN, info.NOTIFY_MESSAGE) = ("Y", "등불에 기름을 채우고 있습니다.\n[E2B04A]오후 6시[-]에 다시 만나요!");
        Scenes.Load("Patch");
        See(Alert, "maintenance-new", "기름을 채우고");
        Announce = null;
        Click(Alert + Ok);
        Click("PublisherPages/TermsPage/Window/Agree");
        UntilShown(Detailed);
        Announce = info => (info.NOTIFY_YN, info.NOTIFY_MESSAGE) = ("Y", "등불에 기름을 채우고 있습니다.\n[E2B04A]오후 6시[-]에 다시 만나요!");
        Click(Detailed + Cancel);
        Until(() => Shown(Detailed).Alive() && Read(Detailed + Message).Contains("기름"), "notice");
        See(Detailed, "maintenance", "기름을 채우고");
        Click(Detailed + Cancel);
        See(Alert, "copied", "복사에 성공");
        Assert.Equal(SDKManager.GetPID(), Screen.Clipboard.Text);
        Click(Alert + Ok);
        UntilShown(Detailed);
        Switches.Next(new() { Method = "/info/getclientinfo", Body = """{"CODE":1}""" });
        Click(Detailed + Ok);
        Until(() => Shown(Detailed).Alive() && Read(Detailed + Message).Contains("다운로드"), "download");
    }

    [Fact]
    public void An_update_is_wanted_or_recommended()
    {
        var browser = Larkfield.Platform.Browser;
        Larkfield.Platform.Browser = url => opened = url;
        Announce = info => info.MIN_VERSION = info.MAX_VERSION = "1.1.0";
        Scenes.Load("Patch");
        See(Question, "update-needed", "최신 버전으로 업데이트가 필요합니다");
        Click(Question + Ok);
        UntilShown(Alert);
        Assert.EndsWith("/content/store", opened);
        Announce = info => info.MAX_VERSION = "1.1.0";
        // Simulates that the player returns from the store to the game's window. The game then checks its version
        // again.
        World.TellFocus(true);
        See(Question, "update-recommended", "최신 권장 버전이 존재합니다");
        Assert.False(Shown(Alert).Alive());
        Click(Question + Cancel);
        UntilShown("PublisherPages/TermsPage");
        Larkfield.Platform.Browser = browser;
    }

    [Fact]
    public void A_download_that_fails_goes_on_where_it_was()
    {
        Scenes.Load("Patch");
        Agree();
        Switches.Next(new() { Method = null, DelayMs = 300, Times = 3 });
        Click(Detailed + Ok);
        Until(() => Shown("Patch/Main/UI/Total").Alive() && VLAssetBundleManager.GetCountDownload() > 1, "download");
        Save("downloading");
        Switches.Next(new() { Method = null, ErrorCode = 503, Times = 1 });
        See(Detailed, "download-failed", "다운로드 중 오류가 발생했습니다");
        var bar = Shown("Patch/Main/UI/Total/Bar")!.GetComponent<ProgressBar>()!;
        var before = bar.value;
        Assert.InRange(before, 0.01f, 0.99f);
        Click(Detailed + Ok);
        Assert.True(bar.value >= before - 0.05f);
        UntilWorldIsChosen();
    }

    /// <summary>So long that nobody in the queue of a full game server is admitted until a test moves the
    /// clock.</summary>
    protected override TimeSpan QueueStep => TimeSpan.FromHours(1);

    [Fact]
    public void A_full_world_has_a_queue_that_falls()
    {
        InstallContent();
        GoToWorlds();
        Click("ServerScript/UI/Login/World/Recommended");
        UntilShown("ServerScript/UI/Login/Worlds");
        Click("ServerScript/UI/Login/Worlds/List/View/Grid/WorldSelectSlot");
        foreach (var slot in Shown("ServerScript/UI/Login/Worlds/List/View/Grid")!.Children.ToArray())
            // Chooses the worlds one after the other. The last one is full, and the one before it is closed.
            slot.GetComponent<WorldSelectInfoController>()!.EnterWorld();
        See(ServerAlert, "closed-world", "안개 나루는 점검 중입니다.\n다른 서버를");
        Click(ServerAlert + Ok);
        Click("ServerScript/UI/Login/Worlds/Window/Ok");
        Assert.Equal("황금 갈대숲", Read("ServerScript/UI/Login/World/Normal/Name"));
        Name("달빛");
        Click(ServerQuestion + Ok);
        UntilShown("ServerScript/Queue");
        var counts = new List<string>();
        Until(() =>
        {
            if (Shown("ServerScript/Queue").Alive() && Read("ServerScript/Queue/Window/Count") is { Length: > 0 } count
                && counts.LastOrDefault() != count)
            {
                counts.Add(count);
                Server.Store.Use(tx => tx.MoveClock(QueueStep));
                if (counts.Count == 2)
                    Save("queue");
            }
            return Shown("Choice") != null;
        }, "choice of a hero");
        ChooseHero();
        Until(() => IsInTown, "town");
        Assert.Equal(["3", "2", "1", "입장"], counts.Where(count => count != "0"));
    }

    [Fact]
    public void A_name_that_is_taken_is_asked_for_again()
    {
        Outside.CreatePlayer("somebody", "새벽별");
        InstallContent();
        GoToWorlds();
        Name("별");
        See(ServerAlert, "name-short", "최소 2글자");
        Click(ServerAlert + Ok);
        TypeHangul("별빛");   // the text field must have the focus
        Click("UserNameInputPopup/Window/Ok");
        See(ServerQuestion, "name-ask", "생성하시겠습니까");
        Click(ServerQuestion + Cancel);
        TypeHangul("새벽별");
        Click("UserNameInputPopup/Window/Ok");
        See(ServerAlert, "name-taken", "이미");
        Click(ServerAlert + Ok);
        TypeHangul("새벽달");
        Click("UserNameInputPopup/Window/Ok");
        Click(ServerQuestion + Ok);
        ChooseHero();
        Until(() => IsInTown, "town");
    }

    [Theory]
    [InlineData(Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID, "불러오기")]
    [InlineData(Result.CONNECT_CHANNEL_OPTION_NEW_CHANNELID, "새 게임 시작")]
    public void On_the_first_run_an_account_may_bring_its_game(int account, string choice)
    {
        Answers.Script("hvg_session_connectToChannel", new() { ["code"] = account, ["times"] = 1 });
        Scenes.Load("Patch");
        Click("PublisherPages/TermsPage/Window/Agree");
        See(Question, $"account-{account}", "현재 게임데이터를 보관하시려면");
        Assert.Equal(choice, Read(Question + Ok));
        var before = SDKManager.GetPID();
        Click(Question + Ok);
        See(Alert, "account-linked", "계정 연동에 성공");
        Click(Alert + Ok);
        UntilShown(Detailed);
        Assert.NotEqual(before, SDKManager.GetPID());
    }

    [Theory]
    [InlineData(Result.NOT_AUTHENTICATED)]
    [InlineData(Result.CONNECT_CHANNEL_OPTION_CHANNEL_CONNECTION_MODIFIED)]
    public void An_account_that_refuses_leaves_a_guest(int refusal)
    {
        Answers.Script("hvg_session_connectToChannel", new() { ["code"] = refusal, ["times"] = 1 });
        Scenes.Load("Patch");
        Click("PublisherPages/TermsPage/Window/Agree");
        See(Alert, "guest", "게스트 로그인으로 진행합니다");
        Click(Alert + Ok);
        UntilShown(Detailed);
    }

    [Fact]
    public void Developers_choose_a_server_and_an_id()
    {
        InstallContent();
        GoToWorlds();
        var script = Shown("ServerScript")!.GetComponent<ServerScript>()!;
        script.btns = new SceneObject("Servers", script.Object);
        var local = new SceneObject("Local", script.btns);
        var test = new SceneObject("Test", script.btns);
        script.initServerBtns();
        script.addConnectHandler(local, "", "", true);
        script.addConnectHandler(test, KeyValueStore.GetText("SERVER_ADDR"), "127.0.0.1:1", false);
        local.GetComponent<UIButtonHandler>()!.handler!();
        Assert.Contains("로컬 서버에 접속 할 수 없습니다", Read(ServerAlert + Message));
        Click(ServerAlert + Ok);
        test.GetComponent<UIButtonHandler>()!.handler!();
        Assert.False(script.btns.ActiveSelf);
        Assert.Equal("127.0.0.1:1", KeyValueStore.GetText("PROXY_SERVER_ADDR"));
        Click("ServerScript/UI/Login/Developer/Enter");
        UntilWorldIsChosen();
    }
}
