using System.Text;
using HalvernS;

namespace Larkfield.Tests.Platform;

using static Halvern;

/// <summary>Tests complete calls to the publisher's SDK, from the game's facade to the SDK and back to the
/// caller.</summary>
public sealed class FacadeTests : PublisherTest
{
    (RESULT Result, int Code) Link(CHANNEL channel)
    {
        (RESULT, int)? answer = null;
        Publisher.ConnectToChannel(channel, (result, code) => answer = (result, code));
        Step(6);
        return answer!.Value;
    }

    [Fact]
    public void A_new_player_is_a_guest_who_is_known_again_after_a_restart()
    {
        Assert.Equal("", Publisher.nPlayerId);
        SignIn();
        var player = Publisher.nPlayerId;
        Assert.NotEmpty(player);
        Assert.NotEmpty(Publisher.nGameToken);
        Assert.Equal(player, SDKManager.GetPID());
        Assert.True(Publisher.isSigned && Publisher.isGuestMode);
        Assert.Contains(player, Publisher.nCommonLog);

        var token = Publisher.nGameToken;
        StartProgram();
        SignIn();
        Assert.Equal(player, Publisher.nPlayerId);
        Assert.NotEqual(token, Publisher.nGameToken);   // Each login gets a new token.
        Assert.DoesNotContain(token, File.ReadAllText(Path.Combine(Folder, "publisher.json")));
        Assert.Empty(Errors);
    }

    [Fact]
    public void While_nothing_can_be_saved_a_known_player_signs_in_but_no_new_one()
    {
        SignIn();
        var (player, file) = (Publisher.nPlayerId, Path.Combine(Folder, "publisher.json"));
        File.Delete(file);
        Directory.CreateDirectory(file);   // No file can take the place of a folder.
        StartProgram();
        SignIn();
        Assert.Equal(player, Publisher.nPlayerId);

        File.Delete($"{file}.copy");
        Directory.CreateDirectory($"{file}.copy");
        StartProgram();
        Publisher.Init(Assert.True);
        Assert.False(Await<Result>(done => Publisher.SignIn(done)).IsSuccess());
        Assert.Equal("", Publisher.nPlayerId);
    }

    // Cuts the file short, changes one letter in it, or deletes it. With another id, or without the key, the player would
    // be a stranger to every world.
    [Theory]
    [InlineData("cut")]
    [InlineData("key")]
    [InlineData("name of the key")]
    [InlineData("id")]
    [InlineData("hyphen in the id")]
    [InlineData("name of the id")]
    [InlineData("no letter")]
    [InlineData("missing")]
    public void A_damaged_account_comes_back_from_its_copy(string damage)
    {
        SignIn();
        var (player, file) = (Publisher.nPlayerId, Path.Combine(Folder, "publisher.json"));
        var account = File.ReadAllText(file);
        File.WriteAllText(file, damage switch
        {
            "cut" => account[..100],
            "key" => account.Replace("\"loginKey\": \"MI", "\"loginKey\": \"MZ"),
            "name of the key" => account.Replace("loginKey", "loginKex"),
            "id" => account.Replace(player, $"9{player[1..]}"),
            "hyphen in the id" => account.Replace(player, player.Replace('-', 'm')),
            "name of the id" => account.Replace("playerId", "playerIe"),
            "no letter" => account.Replace("night", "n\u00ffght"),
            _ => account,
        }, Encoding.Latin1);
        if (damage == "missing")
            File.Delete(file);
        StartProgram();
        SignIn();
        Assert.Equal(player, Publisher.nPlayerId);
        Assert.Equal(damage != "missing", DamagedFiles.NextNotice()?.Contains("손상되어 복구했습니다") == true);
        Assert.Equal(damage == "missing" ? 0 : 1, Errors.Count());
    }

    [Fact]
    public void An_account_that_cannot_be_read_is_never_replaced()
    {
        SignIn();
        var (player, file, away) = (Publisher.nPlayerId, Path.Combine(Folder, "publisher.json"), $"{Folder}-away");
        Directory.Move(Folder, away);
        File.WriteAllText(Folder, "");   // The folder is out of reach.
        Assert.Throws<IOException>(StartProgram);
        File.Delete(Folder);
        Directory.Move(away, Folder);
        StartProgram();
        SignIn();
        Assert.Equal(player, Publisher.nPlayerId);

        File.Delete(file);
        File.WriteAllText($"{file}.copy", "damaged");
        StartProgram();
        SignIn();
        Assert.Contains("새로 시작합니다", DamagedFiles.NextNotice());
        Assert.Equal("damaged", File.ReadAllText(Assert.Single(Directory.GetFiles(Folder, "*.damaged"))));
    }

    [Fact]
    public void A_linked_channel_ends_guest_mode_and_can_be_unlinked()
    {
        SignIn();
        Assert.False(Publisher.isConnectedChannel(CHANNEL.GOOGLEPLUS));
        Assert.Equal((RESULT.COMPLETE, 0), Link(CHANNEL.GOOGLEPLUS));
        Assert.True(Publisher.isConnectedChannel(CHANNEL.GOOGLEPLUS));
        Assert.False(Publisher.isGuestMode);
        Assert.Equal("GOOGLEPLUS", (string?)Told("gameLog").Last()["data"]!["LinkType"]);

        var isTold = false;
        Publisher.ChannelDisconnectEvent = () => isTold = true;
        Messages.Post(SDKManager.instance!.Object.Name, "DisconnectGoogle");
        Step(6);
        Assert.True(isTold);
        Assert.False(Publisher.isConnectedChannel(CHANNEL.GOOGLEPLUS));
    }

    [Fact]
    public void A_channel_of_another_player_leaves_the_choice_and_leads_back_to_that_player()
    {
        SignIn();
        Link(CHANNEL.GOOGLEPLUS);
        var first = Publisher.nPlayerId;
        Publisher.nSession!.ResetSession();   // Simulate another person who plays on the same device.
        Await<Result>(done => Publisher.SignIn(done));
        var second = Publisher.nPlayerId;
        Assert.NotEqual(first, second);

        Assert.Equal((RESULT.USED_CHANNELID, Result.CONNECT_CHANNEL_OPTION_USED_CHANNELID), Link(CHANNEL.GOOGLEPLUS));
        Assert.Equal(first, Publisher.GetSelectChannelOptionPID(ChannelConnectOptionType.LoadChannelConnection));
        Assert.True(Await<bool>(done => Publisher.SelectChannelConnectOption(ChannelConnectOptionType.Cancel, done)));
        Assert.Equal(second, Publisher.nPlayerId);
        Assert.True(
            Await<bool>(
                done => Publisher.SelectChannelConnectOption(ChannelConnectOptionType.LoadChannelConnection, done)));
        Assert.Equal(first, Publisher.nPlayerId);
        Assert.Equal(second, (string?)Told("gameLog").Last()["data"]!["BefPid"]);
    }

    [Theory]
    [InlineData(0x50003, RESULT.NEW_CHANNELID)]
    [InlineData(0x50001, RESULT.CONNECTION_MODIFIED)]
    [InlineData(0x20001, RESULT.FAILED)]
    public void Every_outcome_of_a_link_can_be_scripted(int code, RESULT expected)
    {
        SignIn();
        Script("hvg_session_connectToChannel", $$"""{ "code": {{code}}, "times": 1 }""");
        Assert.Equal((expected, code), Link(CHANNEL.FACEBOOK));
        Assert.Equal((RESULT.COMPLETE, 0), Link(CHANNEL.FACEBOOK));
    }

    [Fact]
    public void Linking_can_be_switched_off_and_a_lost_sign_in_is_not_answered()
    {
        SignIn();
        KeyValueStore.Set("CHANNEL_YN", "N");
        var answers = new List<RESULT>();
        Publisher.ConnectToChannel(CHANNEL.GOOGLEPLUS, (result, code) => answers.Add(result));
        Assert.Equal([RESULT.DISABLED], answers);
        KeyValueStore.Set("CHANNEL_YN", "aYb");
        Script("hvg_session_connectToChannel", """{ "code": 196609 }""");
        Publisher.ConnectToChannel(CHANNEL.GOOGLEPLUS, (result, code) => answers.Add(result));
        Step(6);
        Assert.Single(answers);
        Assert.False(MainDataManager.instance.Alive() && MainDataManager.instance.isBackroundSendPing);
        Publisher.SelectChannelConnectOption(ChannelConnectOptionType.LoadChannelConnection, isDone => Assert.False(isDone));
    }

    [Fact]
    public void A_failure_is_told_and_tried_again()
    {
        Script("hvg_session_createSession", """{ "code": 65538 }""");
        Publisher.Init(isThere => Assert.False(isThere));
        Publisher.SignIn(_ => Assert.Fail("There is no session"));
        Script("hvg_session_createSession", null);
        Publisher.Init(isThere => Assert.True(isThere));

        Script("hvg_session_signIn", """{ "code": 65539, "message": "offline" }""");
        var result = Await<Result>(done => Publisher.SignIn(done));
        Assert.Equal((Result.NETWORK_UNAVAILABLE, "offline", -1), (result.Code, result.Message, result.DetailCode));
        Assert.False(Publisher.isSigned);
    }

    [Fact]
    public void The_first_run_is_logged_once_when_the_terms_were_really_shown()
    {
        SignIn();
        Script("hvg_uiview_show", """{ "states": [1] }""");
        Accept();
        Assert.Empty(FirstRuns());
        Script("hvg_uiview_show", """{ "states": [0, 1] }""");
        Accept();
        Assert.Single(FirstRuns());
        Script("hvg_uiview_show", """{ "states": [0, 2] }""");
        Assert.Equal("failed", Show());

        void Accept() => Assert.Equal("success", Show());
        string Show() => Await<string>(done => Publisher.ShowTermsOfService(() => done("success"), () => done("failed")));
        IEnumerable<object> FirstRuns() => Told("gameLog").Where(l => (int)l["logId"]! == 1 && (int)l["detailId"]! == 1);
    }

    [Fact]
    public void Push_switches_and_reminders_survive_a_restart()
    {
        SignIn();
        Publisher.SetAllowPushNoti(AllowPushNotification.None, AllowPushNotification.Off, AllowPushNotification.On, null);
        Publisher.ScheduleLocalPushNotification("COOLTIME_FREE_SUMMON_WEAPON", 60, "상점에 들어가보세요!");
        Step(6);
        StartProgram();
        SignIn();
        Assert.Equal("On Off On", Switches());
        PublisherSdk.State.localPushes[0].due = default;
        Step(70);
        // The notification is due, but it is kept until toasts can be shown.
        Assert.Single(PublisherSdk.State.localPushes);
        Publisher.SetAllowPushNoti(AllowPushNotification.Off, AllowPushNotification.None, AllowPushNotification.None, null);
        // Turning off notifications about news also turns off those at night.
        Assert.Equal("Off Off Off", Switches());

        Publisher.flagNotice = false;
        Publisher.ResetSignIn(false);
        Assert.Empty(PublisherSdk.State.localPushes);
        Assert.True(Publisher.flagNotice && Publisher.isGuestMode);
        Publisher.CancelLocalPushNotification("never scheduled");

        string Switches()
            => Await<string>(
                done => Publisher.GetAllowPushNoti((notice, game, night, result) => done($"{notice} {game} {night}")));
    }

    [Fact]
    public void The_world_is_in_the_log_fields_before_the_login_goes_on()
    {
        SignIn();
        Assert.Contains("\"I_World\":\"3\"", Await<string>(done => Publisher.SetWorld("3", done)));
        Publisher.SetCharacter("3_17");
        Assert.Equal("3_17", PublisherSdk.State.characterId);
    }

    [Theory]
    [InlineData("Y", 100)]
    [InlineData("y", 50)]
    public void The_main_promotion_can_be_exchanged(string setting, int expected)
    {
        KeyValueStore.Set("FAKEAD_YN", setting);
        Configuration.SetUseLog(true);
        Publisher.ShowPromotion(Promotion.MAIN, null);
        Publisher.ShowPromotion(6, null);
        Assert.Equal([$"[UIView] Show: {expected}", "[UIView] Show: 6"],
            LogLines.Select(l => l.Text).Where(t => t.StartsWith("[UIView]", StringComparison.Ordinal)));
    }

    [Fact]
    public void Channels_have_their_codes()
    {
        Assert.Equal([CHANNEL.EVERYHALVERN, CHANNEL.FACEBOOK, CHANNEL.NONE, CHANNEL.NONE, CHANNEL.NONE, CHANNEL.GOOGLEPLUS,
            CHANNEL.GAMECENTER, CHANNEL.NONE],
            Enumerable.Range(0, 8).Select(GetChannelCode));
        Assert.Equal(-1, GetChannelCode(CHANNEL.EVERYHALVERN));
    }
}
