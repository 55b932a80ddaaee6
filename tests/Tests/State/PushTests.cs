using Larkfield.LocalWorld;

namespace Larkfield.Tests.State;

/// What the server tells unasked.
public sealed class PushTests : WorldGameTest
{
    static readonly string[] Ends = ["DUPLICATE_LOGIN", "OP_KICKED", "MOVE_ZONE"];   // the last: to a server that isn't there

    static readonly Func<string, Push>[] Forms =
    [
        type => new(type, "1")
        {
            IntValue = 1, IntValue2 = 1, IntValue3 = 1, LongValue = 1, LongValue2 = 1, StringValue = "1",
            StringValue2 = "1", StringValue3 = "1"
        },
        type => new(type, "{}") { StringValue = "{}", StringValue2 = "{}" },
        type => new(type, "{\"")
        {
            IntValue = int.MinValue, LongValue = long.MinValue, StringValue = "[[", StringValue2 = "99999999999999999999"
        },
        type => new(type),
    ];

    [Fact]
    public void None_of_the_90_pushes_stops_the_client_in_whatever_form_it_comes()
    {
        SignIn();
        Assert.Equal(90, MainDataManager.PushTypes.Count);
        foreach (var type in MainDataManager.PushTypes.Except(Ends).Append("NO_SUCH_TYPE").Append(""))
            foreach (var form in Forms)
                Push(form(type));
        var got = 0L;
        Push(new("POST_RECEIVABLE", "77"));
        Until(() => CountChecker.getCount("POST_CNT") == 77, "The last push");
        RC.user.get_user_info(Session.vsession!, (reply, _) => got = reply.info!.USER_SEQ);
        Until(() => got != 0, "The answer");
        Step(60);
        Assert.Equal(UserSeq, got);
        Assert.True(MainDataManager.instance!.Enabled);
        CountChecker.setCount("POST_CNT", 0);
        Assert.NotEmpty(Errors);   // unreadable ones are logged
    }

    [Theory]
    [InlineData("OP_KICKED", "{\"", "{\"")]
    [InlineData("DUPLICATE_LOGIN", null, "중복 로그인입니다.")]
    public void Two_of_them_end_the_session_and_the_player_can_come_again(string type, string? text, string expected)
    {
        SignIn();
        Push(new(type, text));
        Until(() => World.Find("NetworkAlertPopup").Alive(), "The message");
        Step(30, 1);
        Assert.Equal(expected, Read("NetworkAlertPopup/Body/Message"));
        Click("NetworkAlertPopup/Body/Window/Ok");
        Step(2);
        Assert.True(IsAtTitle);
        StartGame();
        SignIn();
        Assert.False(PopupManager.isPopupOn());
    }
}
