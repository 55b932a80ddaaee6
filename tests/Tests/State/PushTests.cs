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

    /// Who builds a feature takes its pushes off this list.
    [Fact]
    public void Pushes_for_features_that_are_yet_to_come_log_their_type()
    {
        const string Waiting = "DICE_REWARD RAID_ENTER RAID_LOADING_READY DICE_RESULT";
        SignIn();
        foreach (var type in MainDataManager.PushTypes.Except(Ends))
            Push(Forms[0](type));
        Push(new("POST_RECEIVABLE", "78"));
        Until(() => CountChecker.getCount("POST_CNT") == 78, "The last push");
        CountChecker.setCount("POST_CNT", 0);
        Step(60);
        string[] listed = Waiting.Split([' ', '\n']), told = Told();
        Assert.True(listed.Length == told.Length && !listed.Except(told).Any(),
            $"Take off the list: {string.Join(' ', listed.Except(told))}; put on it: {string.Join(' ', told.Except(listed))}");

        string[] Told()
        {
            lock (LogLines)
                return [.. LogLines.Where(line => line.Text.EndsWith("isn't built yet", StringComparison.Ordinal))
                    .Select(line => line.Text.Split(' ')[0]).Distinct()];
        }
        Assert.NotEmpty(Errors);   // some can't read this form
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
