using Larkfield.LocalWorld;

namespace Larkfield.Tests.State;

/// <summary>Tests push messages, which the server sends without a request.</summary>
public sealed class PushTests : WorldGameTest
{
    // Push messages that end the session. "MOVE_ZONE" is one of them, because the server that it names doesn't exist
    // here.
    static readonly string[] Ends = ["DUPLICATE_LOGIN", "OP_KICKED", "MOVE_ZONE"];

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
        Assert.NotEmpty(Errors);   // The client must have logged the unreadable messages.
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

    // Push messages that only announce a change, each with the call that the client then makes to load the new data.
    static readonly (string Type, string? Text, string Call)[] news =
    [
        ("USER_RESOURCE_UPDATE", null, "user.user_resource_list"),
        ("USER_VIP_INFO_UPDATE", null, "user.get_user_info"),
        ("USER_ACCOUNT_UPDATE", null, "user.get_user_info"),
        ("INVEN_UPDATE", null, "item.get_changed_item_list"),
        ("TRY_CNT_UPDATED", null, "tryCount.load_all_try_count"),
        ("STAGE_QUEST_UPDATE", null, "quest.get_user_quest"),
        ("FRIEND_STATUS", null, "friend.get_friend_list"),
        ("PARTY_REQUESTED", "party", "party.get_invited_party_info"),
        ("PARTY_UPDATED", "JOIN", "party.get_party"),
        ("MATCH_DONE", null, "match.get_match_info"),
        ("CHECK_NEW_EVENT", null, "user.get_all_access_event_info__lua__"),
        ("GUILD_UPDATE", null, "guild.get_guild_info"),
        ("GUILD_UPDATE", "APPROVE", "guild.get_guild_req_member_list"),
        ("POSITION_CHANGED", null, "guild.get_guild_info"),
        ("GUILD_MEMBER_UPDATE", null, "guild.get_member_list"),
        ("REQUESTED_USER_LIST_UPDATE", null, "guild.get_guild_req_member_list"),
        ("INVITE_USER_UPDATE", "N", "guild.get_guild_req_member_list"),
        ("INVITED_GUILD_LIST_UPDATE", null, "guild.get_user_guild_req"),
        ("GUILD_CLOSED", "REQUESTED", "guild.get_user_guild_req"),
    ];

    [Fact]
    public void What_has_changed_is_asked_for()
    {
        Change(player => Larkfield.LocalWorld.Guilds.Found(player, "종달길드", Guild.OpenToAll));
        SignIn();
        var calls = new List<string>();
        foreach (var (type, text, call) in news)
        {
            Until(() => Session.vsession!.OpenCalls == 0, "The last reply");
            Step(30);
            Local.Server.Switches.OnCall = name =>
            {
                lock (calls) calls.Add(name);
            };
            lock (calls) calls.Clear();
            Push(new(type, text) { StringValue = "1", LongValue = 1, IntValue = 1 });
            Until(() =>
            {
                lock (calls) return calls.Contains(call);
            }, $"{call} after {type}");
        }
    }
}
