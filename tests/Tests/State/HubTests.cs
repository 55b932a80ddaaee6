using Larkfield.Tests.Screens;

namespace Larkfield.Tests.State;

/// What players read when the server refuses something, and that every end leads to the title.
public sealed class HubTests : GameTest
{
    const string Alert = "NormalAlertPopup/Body/", End = "NetworkAlertPopup/Body/", Ask = "UI/Ask/Body/";

    protected override string[] Layouts =>
    [
        """<Scene name="Patch"><Object name="Title"><QuietTitle /></Object></Scene>""",
        """<Scene name="Server"><Object name="UI" layer="UI"><UIRoot /><Panel /><QuietServer popup="./Ask" /><Object name="Ask" use="NormalAlertPopup" active="false" /></Object></Scene>""",
    ];

    static MainDataManager Hub => MainDataManager.instance!;

    public HubTests() => Hub.IsLoadedUIDefault = true;

    static APIError Error(int code, string? text = null) => new() { ErrorType = 1, ErrorCode = code, ErrorMsg = text };

    [Theory]
    [InlineData(5555, null, "오류가 발생했습니다. [ 5555 ]")]
    [InlineData(5555, "오늘은 쉽니다.", "오늘은 쉽니다.")]
    [InlineData(1023, "오늘은 쉽니다.", "오늘은 쉽니다.")]
    [InlineData(7003, null, null)]
    public void A_refusal_is_told_in_the_servers_words_or_in_those_of_its_code(int code, string? text, string? expected)
    {
        Assert.True(Hub.IsError(Error(code, text)));
        Step();
        Assert.Equal(expected ?? RkErrors.ErrString[code], Read(Alert + "Message"));
        Step(30);
        Click(Alert + "Window/Ok");
        Assert.False(PopupManager.isPopupOn());
        Assert.True(Hub.Enabled);
    }

    [Fact]
    public void Some_refusals_are_told_in_passing_or_not_at_all()
    {
        Assert.False(Hub.IsError(null));
        Assert.True(Hub.IsError(Error(999, "nobody reads this")));
        Step();
        Assert.False(PopupManager.isPopupOn() || World.Find("ToastAlertPopup").Alive());
        Assert.True(Hub.IsError(Error(1023)));
        Step();
        Assert.Equal(RkErrors.ErrString[1023], Read("ToastAlertPopup/Body/Text"));
        Assert.False(PopupManager.isPopupOn());
    }

    [Fact]
    public void Before_the_game_has_begun_a_refusal_leads_back_to_the_title()
    {
        Hub.IsLoadedUIDefault = false;
        Scenes.Load("Server");
        Step(2);
        Hub.IsError(Error(7003));
        Step();
        Assert.Equal(RkErrors.ErrString[7003], Read(Ask + "Message"));
        Step(30);
        Click(Ask + "Window/Ok");
        Step(2);
        Assert.Equal("Patch", World.ActiveScene.Name);
        Assert.False(MainDataManager.instance.Alive());
    }

    public enum Fault { Refusal, Unreadable, Exception, ExceptionInTheFirstLoad }

    [Theory]
    [InlineData(Fault.Refusal, "오늘은 쉽니다.")]
    [InlineData(Fault.Unreadable, "데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다.")]
    [InlineData(Fault.Exception, "데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다.")]
    [InlineData(Fault.ExceptionInTheFirstLoad, "데이터를 불러오지 못했습니다.\n타이틀 화면으로 돌아갑니다.")]
    public void A_load_that_fails_ends_in_a_message_and_at_the_title(Fault fault, string expected)
    {
        if (fault is Fault.Exception or Fault.ExceptionInTheFirstLoad)
            MainDataManager.getDataManagerList()[5] = new Failing();
        if (fault == Fault.ExceptionInTheFirstLoad)
            Hub.load(() => { });
        else
            Hub.loadUser(() => { });
        if (fault is Fault.Refusal or Fault.Unreadable)
        {
            SpinWait.SpinUntil(() => Server.HasOpen("user.user_resource_list"), 5000);
            if (fault == Fault.Refusal)
                Server.Answer("user.user_resource_list", error: 5555, text: expected);
            else
                Server.Answer("user.user_resource_list", "\"_0\":[null]");
        }
        SpinWait.SpinUntil(() =>
        {
            Step();
            return PopupManager.isPopupOn();
        }, 5000);
        Assert.Equal(expected, Read(End + "Message"));

        PopupManager.close(isAll: true);   // a screen that opens only now
        Step(30);
        Click(End + "Window/Ok");
        Step(2);
        Assert.Equal("Patch", World.ActiveScene.Name);
        Assert.False(PopupManager.isPopupOn() || MainDataManager.IsLoading());
    }

    sealed class Failing : DataManager
    {
        public override void Init() => throw new InvalidDataException("broken on purpose");
        public override void InitUser() => throw new InvalidDataException("broken on purpose");
    }

    [Theory]
    [InlineData("DUPLICATE_LOGIN", null, "중복 로그인입니다.")]
    [InlineData("OP_KICKED", null, "운영자에 의해 접속 종료되었습니다.")]
    [InlineData("OP_KICKED", "점검이 시작됩니다.", "점검이 시작됩니다.")]
    public void The_server_can_end_the_session(string type, string? text, string expected)
    {
        Hub.ShowConfirmReconnect();
        MainDataManager.ReceivedPushMessage(new() { Type = type, Msg = text });
        Step(15, 1);   // the question's countdown is over with it
        Assert.Equal(expected, Read(End + "Message"));
        Click(End + "Window/Ok");
        Step(2);
        Assert.Equal("Patch", World.ActiveScene.Name);
    }

    [Fact]
    public void Work_from_other_threads_is_done_in_order_and_a_fault_stops_only_itself()
    {
        var done = new List<int>();
        Task.Run(() =>
        {
            for (var i = 0; i < 100; i++)
            {
                var number = i;
                MainDataManager.AddMainAction(() =>
                {
                    if (number == 50)
                        throw new InvalidDataException("broken on purpose");
                    done.Add(number);
                });
            }
        }).Wait();
        MainDataManager.AddMainAction(() => MainDataManager.AddMainAction(() => done.Add(1000)));
        Step();
        Assert.Equal(Enumerable.Range(0, 100).Where(i => i != 50), done);
        Step();
        Assert.Equal(1000, done[^1]);
    }
}

/// The login's scene without a login.
public sealed class QuietServer : ServerScript
{
    protected override void OnStarted() { }
    protected override void OnUpdate() { }
}
