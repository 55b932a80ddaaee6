using HalvernS;

namespace Larkfield.Tests.Platform;

/// <summary>Tests methods for the publisher's SDK that the game itself never calls. They contain the names of the SDK's
/// functions as strings, which the compiler can't check.</summary>
public sealed class KitTests : PublisherTest
{
    [Fact]
    public void Tags_profiles_and_push_switches_come_back_as_they_were_given()
    {
        SignIn();
        Await<Result>(done => Profile.SetTag("player", r => done(r)));
        Await<Result>(done => Profile.SetTag("hero", "1_7", r => done(r)));
        Assert.Equal(["player"], Await<List<string?>>(done => Profile.RequestMyTag((_, tags) => done(tags))));
        Assert.Equal(["hero"], Await<List<string?>>(done => Profile.RequestMyTag("1_7", (_, tags) => done(tags))));

        Google.SetAddPlusScope(true);
        Assert.True(Google.GetAddPlusScope());
        Assert.True(Await<Result>(done => Google.Authenticate(r => done(r))).IsSuccess());
        Await<Halvern.RESULT>(done => Publisher.ConnectToChannel(Halvern.CHANNEL.GOOGLEPLUS, (outcome, _) => done(outcome)));
        Assert.Equal(Publisher.nPlayerId, Await<GoogleProfile>(done => Google.RequestMyProfile((_, me) => done(me))).PlayerID);
        Script("hvg_google_requestFriends",
            """{"appFriendProfileList":[{"playerId":"2","googleId":"g","nickname":"보리","profileImageUrl":""}]}""");
        Assert.Equal("보리", Await<List<GoogleProfile>>(done => Google.RequestFriends((_, friends, _) => done(friends)))
            .Single().Nickname);

        WorldAllowPushNotification world = new("3", AllowPushNotification.On, AllowPushNotification.Off,
            AllowPushNotification.On);
        Await<Result>(done => Push.SetWorldsAllowPushNotification([world], r => done(r)));
        Assert.Equal(world.ToString(),
            Await<List<WorldAllowPushNotification>>(done => Push.GetWorldsAllowPushNotification((_, list) => done(list)))
                .Single().ToString());
        Await<Result>(done => Push.SetUseLocalPushNotification(false, 4, r => done(r)));
        Assert.False(Await<bool>(done => Push.GetUseLocalPushNotificationList((_, use) => done(use))));
        Await<Result>(done => Push.SendPushNotification("모여라", null, r => done(r)));
        Await<Result>(done => Push.SendPushNotification("모여라", 4, ["2"], r => done(r)));
        Assert.Equal([0, 4], Told("send").Select(l => (int)l["notificationId"]!));

        AppEvents.SetDeepLinkDelegate(_ => { });
        AppEvents.SetRewardDelegate(() => { });
        Assert.Equal(0, Notification.GetNewNotificationCount("notice"));
        Assert.NotEmpty(Util.GetHVDeviceKey()!);
        Assert.NotEmpty(Util.GetTimeZone()!);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData("SignIn", null, null,
        """{"result":{"domain":"HALVERNS_DOMAIN","code":0,"message":"Success."},"userID":"100000000000001","token":"TOKEN"}""")]
    [InlineData("SignIn", "facebook_logIn", """{"code":131073}""",
        """{"result":{"domain":"HALVERNS_DOMAIN","code":131073,"message":"User Canceled."}}""")]
    [InlineData("SignIn", "facebook_get", """{"code":1,"message":"down"}""",
        """{"result":{"domain":"HALVERNS_DOMAIN","code":65538,"message":"down"}}""")]
    [InlineData("AutoSignIn", "facebook_refreshToken", """{"code":1,"message":"old"}""",
        """{"result":{"domain":"HALVERNS_DOMAIN","code":65538,"message":"old"}}""")]
    [InlineData("SignOut", null, null, """{"result":{"domain":"HALVERNS_DOMAIN","code":0,"message":"Success."}}""")]
    public void The_social_network_is_asked_by_message_and_its_token_stays_out_of_the_log(string message, string? call,
        string? answer, string expected)
    {
        Publisher.nUseLog = true;
        if (call != null)
            Script(call, answer);
        Messages.Post("HVFBGameObject", message);
        Step(5);
        var token = SocialNetwork.Token?.Text ?? "none";
        Assert.Equal(expected.Replace("TOKEN", token), PublisherFacebook.LastOutcome);
        Assert.DoesNotContain(LogLines, l => l.Text.Contains(token));
    }

    [Fact]
    public void Descriptors_of_kits_are_gathered_and_name_no_other_classes_than_settings()
    {
        var kits = Directory.CreateDirectory(Path.Combine(Folder, "HalvernS", "Kits", "Core")).FullName;
        File.WriteAllText(Path.Combine(kits, "a.hvplugin"),
            """{"Core":{"Setting":"CoreKitSetting","Android":{"Gradle":"one"},"iOS":{"UiView":{"Exit":"E"}}}}""");
        File.WriteAllText(Path.Combine(kits, "b.hvplugin"),
            """{"Core":{"Setting":"GoogleKitSetting","Android":{"Gradle":"two"}},"Other":{"Setting":"Session"}}""");
        var before = HalvernS.HVGPlugin.Setting.ProjectFolder;
        HalvernS.HVGPlugin.Setting.ProjectFolder = Folder;
        var all = new HalvernS.HVGPlugin.Setting();
        all.refreshKits();
        HalvernS.HVGPlugin.Setting.ProjectFolder = before;
        Assert.IsType<CoreKitSetting>(Assert.Single(all.kits).Value);
        Assert.Equal(["one", "two"], all.pluginAndroid["Gradle"].Select(v => v.GetString()));
    }
}
