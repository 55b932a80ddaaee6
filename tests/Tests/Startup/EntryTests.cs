using System.Text.Json.Nodes;
using Larkfield.LocalWorld;
using Result = HalvernS.Result;

namespace Larkfield.Tests.Startup;

/// <summary>Tests refused requests, the back key and the entry queue. After each of them, the player must still be able
/// to reach the game.</summary>
public sealed class EntryTests : StartTest
{
    const string Ok = "/Body/Window/Ok", Message = "/Body/Message", Enter = "ServerScript/UI/Login/World/Enter",
        Count = "ServerScript/Queue/Window/Count";

    // Returns to the world selection as a player who already has a hero in the first world.
    void BeKnown()
    {
        GoToWorlds();
        Outside.CreatePlayer(SDKManager.GetPID());
        Scenes.Load("Patch");
        UntilTitle();
        UntilWorldIsChosen();
    }

    static void UntilTitle() => Until(() => Shown("ServerScript") == null, "title");

    [Fact]
    public void The_services_hear_of_a_first_start_in_its_order()
    {
        var begin = Clock.RealTime;
        Scenes.Load("Splash");
        UntilShown("Splash/Film");
        UntilShown("Splash/Sign/Sound");
        Assert.Null(Shown("Splash/Film"));
        UntilShown("Patch");
        // the opening screens must stay long enough to read, but not so long that they annoy
        Assert.InRange(Clock.RealTime - begin, 2, 3.5);
        Click("PublisherPages/TermsPage/Window/Agree");
        Click(Detailed + Ok);
        UntilWorldIsChosen();
        Name("달빛");
        Click(ServerQuestion + Ok);
        // the popup must be closed, so that a second click can't send the name again
        Assert.Null(Shown("UserNameInputPopup"));
        Until(() => Shown(ServerAlert) != null || Shown("Choice/Info/Begin") != null, "choice");
        Assert.Null(Shown(ServerAlert));
        ChooseHero();
        Until(() => IsInTown && SDKManager.FacebookLogQueue.Count == 0, "town");

        var lines = File.ReadLines(ServiceLog.FilePath).Select(line => JsonNode.Parse(line)!).ToArray();
        string Told(string call, string field)
            => string.Join(' ', lines.Where(l => (string?)l["call"] == call).Select(l => l[field]));
        Assert.StartsWith("APP_OPEN SET_PID CDN_DOWNLOAD_START CDN_PATCH_FINISH SERVER_SCENE MAKE_NICKNAME",
            Told("logEvent", "name"));
        Assert.Equal("1 10 10 30 31", Told("gameLog", "detailId"));
        Assert.StartsWith("cdn_complete login", Told("measureEvent", "name"));
        Assert.StartsWith("app_open_event cdn_complete login", Told("sendEvent", "name"));
    }

    [Fact]
    public void The_back_key_is_no_consent_and_undoes_one_step_at_a_time()
    {
        Scenes.Load("Patch");
        UntilShown("PublisherPages/TermsPage");
        PressBack();
        UntilShown("Patch/Main/UI/Terms");
        Assert.False(SDKManager.instance!.halvernMgr!.isSigned);
        Click("Patch/Main/UI/Terms");
        Click("PublisherPages/TermsPage/Window/Agree");
        Click(Detailed + Ok);
        UntilWorldIsChosen();

        Name("별");
        BackFrom(ServerAlert);
        Pointers.Select(null);   // otherwise the back key would only remove the focus from the text field
        BackFrom("UserNameInputPopup");
        Click("ServerScript/UI/Login/World/Recommended");
        BackFrom("ServerScript/UI/Login/Worlds");
        Click("ServerScript/UI/Channels");
        BackFrom("ServerScript/ChannelPopup");
        PressBack();
        BackFrom("PublisherPages/ExitPage");
        Assert.True(Shown(Enter).Alive());

        static void BackFrom(string path)
        {
            UntilShown(path);
            Step(2);
            PressBack();
            Assert.False(Shown(path).Alive(), path);
            Assert.False(Shown("PublisherPages").Alive());
        }
    }

    [Fact]
    public void Whatever_fails_on_the_way_in_the_next_try_gets_there()
    {
        BeKnown();
        (AnswerRule Rule, string Told, bool Stays)[] failures =
        [
            (new() { Method = "/info/getproxyserver", Body = "<html>" }, "[PS]", true),
            (new() { Method = "/info/getproxyserver", Body = "{}" }, "[PS2]", true),
            (new() { Method = "/info/getproxyserver", Body = """{"RESULT":"nowhere"}""" }, "[2]", false),
            (new() { Method = "user.cipher_login", ErrorCode = 7003 }, RkErrors.ErrString[7003], false),
            (new() { Method = "user.cipher_login", ErrorCode = 1 }, "[2]", false),
            (new() { Method = "user.cipher_login", ErrorCode = 1, ErrorMsg = "저장 공간이 부족합니다." }, "[2]\n저장 공간이 부족합니다.", false),
            (new() { Method = "user.cipher_login", ErrorCode = 7005 }, RkErrors.ErrString[7005], true),
        ];
        foreach (var (rule, told, stays) in failures)
        {
            Switches.Next(rule);
            Click(Enter);
            UntilShown(ServerAlert);
            Assert.EndsWith(told, Shown(ServerAlert + Message)!.GetComponent<Label>()!.text);
            var scene = Shown("ServerScript");
            Click(ServerAlert + Ok);
            Assert.True(stays == scene.Alive(), told);
            UntilWorldIsChosen();
        }
        Click(Enter);
        Until(() => IsInTown, "town");
        Assert.DoesNotContain(LogLines, l => l.Level == LogLevel.Exception && !l.Text.Contains("Json"));
        Assert.Contains(Errors, error => error.StartsWith(nameof(JsonParseError)));
    }

    [Fact]
    public void Heroes_that_cannot_be_read_lead_back_to_the_title()
    {
        BeKnown();
        Switches.Next(new() { Method = "unit.get_unit_list", Body = """{"Value":{"_0":[null],"_1":1}}""" });
        Click(Enter);
        UntilShown(ServerAlert);
        Assert.EndsWith("타이틀 화면으로 돌아갑니다.", Shown(ServerAlert + Message)!.GetComponent<Label>()!.text);
        Click(ServerAlert + Ok);
        UntilWorldIsChosen();
        Assert.Single(Errors, error => error.Contains("Exception"));   // caused by the invalid reply
        Click(Enter);
        Until(() => IsInTown, "town");
    }

    [Fact]
    public void Maintenance_that_has_begun_meanwhile_is_told_before_the_login()
    {
        BeKnown();
        Announce = info => (info.NOTIFY_YN, info.NOTIFY_MESSAGE) = ("Y", "곧 돌아옵니다");
        Click(Enter);
        UntilShown(ServerQuestion);
        Assert.Equal("곧 돌아옵니다", Read(ServerQuestion + Message));
        Assert.Null(Session.vsession);
        Announce = null;
        Click(ServerQuestion + Ok);
        UntilWorldIsChosen();
        Click(Enter);
        Until(() => IsInTown, "town");
    }

    [Fact]
    public void A_queue_that_the_server_counts_down_can_be_left_and_joined_again()
    {
        BeKnown();
        Join();
        Click("ServerScript/Queue/Window/Cancel");
        Click(ServerQuestion + Ok);
        UntilTitle();
        UntilWorldIsChosen();
        Join();
        Server.Push(new("READY_USER_COUNT") { IntValue = 7 });
        Until(() => Read(Count) == "7", "shorter queue");
        Server.Push(new("ENTER_WORLD"));
        Until(() => Read(Count) == "입장", "entry");
        Until(() => IsInTown, "town");

        void Join()
        {
            Switches.Next(new()
            {
                Method = "/info/getproxyserver", Body = $$"""{"RESULT":"{{Server.ProxyAddress}}","DATA":"MAX"}"""
            });
            Switches.Next(new() { Method = "user.ready_user", Body = """{"Value":{"_0":1234,"_1":-1}}""" });
            Click(Enter);
            Until(() => Shown(Count).Alive() && Read(Count) == "1,234", "queue");
        }
    }

    [Theory]
    [InlineData("hvg_session_createSession", "[ -1 ]")]
    [InlineData("hvg_session_signIn", "[ 65539 -1 ]")]
    public void A_publisher_that_fails_is_asked_again_after_a_restart(string call, string told)
    {
        Answers.Script(call, new() { ["code"] = Result.NETWORK_UNAVAILABLE, ["times"] = 1 });
        PublisherPages.AcceptTerms(nightNotice: false);
        Scenes.Load("Patch");
        UntilShown(Alert);
        Assert.EndsWith(told, Read(Alert + Message));
        Click(Alert + Ok);
        UntilShown(Detailed);
        Assert.Contains("다운로드하시겠습니까", Read(Detailed + Message));
    }

    [Fact]
    public void Without_a_publisher_there_are_no_terms_and_a_typed_id_plays()
    {
        Scenes.Load("Patch");
        UntilShown("SDK");
        Shown("SDK")!.Destroy();
        Click(Detailed + Ok);
        UntilWorldIsChosen();
        var login = Shown("ServerScript/UI/Login")!.GetComponent<LoginController>()!;
        login.MotiveStart();
        login.userIdInput!.value = "a \"developer\"";
        Click("ServerScript/UI/Login/Developer/Enter");
        UntilWorldIsChosen();
        Name("달빛");
        Click(ServerQuestion + Ok);
        ChooseHero();
        Until(() => IsInTown, "town");
        Assert.Equal("a \"developer\"", Server.Store.Use(tx => tx.All<LocalWorld.Player>().ToList().Single().Pid));
    }
}
