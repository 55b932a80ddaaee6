namespace Larkfield.Tests.State;

/// <summary>Tests what the player sees, and which data is kept, after the connection is lost.</summary>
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
        void GoBack() => World.Find("NetworkConfirmPopup")!.GetComponent<PopupConfirmHandler>()!.onBack!();
        GoBack();   // was meant for what the question has covered
        Assert.True(IsAsked);
        Step(2, 1);
        GoBack();
        Step(2);
        Assert.True(IsAtTitle);
        Assert.False(MainDataManager.instance.Alive() || PopupManager.isPopupOn() || MainDataManager.IsLoading());
    }

    [Fact]
    public void A_world_that_has_forgotten_the_session_says_so_and_leads_to_the_title()
    {
        SignIn();
        Local.Server.Switches.RefuseResyn(2000);
        Local.Server.Proxy.CutLinks();
        Until(() => IsAsked, "The question");
        Step(30);
        Click(Question + "Ok");
        Until(() => World.Find("NetworkAlertPopup").Alive(), "The message");
        Step(30, 1);
        Assert.Equal("서버와의 재연결에 실패하여\n타이틀 화면으로 돌아갑니다.", Read("NetworkAlertPopup/Body/Message"));
        Click("NetworkAlertPopup/Body/Window/Ok");
        Step(2);
        Assert.True(IsAtTitle);
    }
}
