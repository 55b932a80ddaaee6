using HalvernS;
using HalvernS.Internal;

namespace Larkfield.Tests.Platform;

/// <summary>Tests the message handling that all parts of the publisher's SDK share.</summary>
public sealed class BridgeTests : PublisherTest
{
    static void Reply(string text) => CallbackManager.HalvernGameObject!.Object.Send("Callback", text);

    [Fact]
    public void A_reply_reaches_the_handler_of_its_number_again_and_again()
    {
        var heard = new List<string>();
        var first = CallbackManager.AddHandler(m => heard.Add($"first {m.GetResult()?.DetailCode}"));
        var second = CallbackManager.AddHandler(m => heard.Add("second"));
        Assert.Equal(first + 1, second);
        Assert.Equal(0, CallbackManager.AddHandler(null));

        Reply($$"""{ "handlerNum": "{{first}}", "result": { "domain": "X", "code": 5, "detailCode": "-7", "message": "m" } }""");
        Reply($$"""{ "handlerNum": {{first}} }""");
        Reply("""{ "handlerNum": 0 }""");
        Reply("{ }");
        Reply($$"""{ "handlerNum": {{second}} }""");
        Assert.Equal(["first -7", "first ", "second"], heard);
        Assert.Empty(Errors);
        Reply("no JSON");
        Reply($$"""{ "handlerNum": "x" }""");
        Assert.Equal(2, Errors.Count());
    }

    [Fact]
    public void There_is_one_receiver_and_a_lost_one_comes_back()
    {
        var receiver = CallbackManager.HalvernGameObject!;
        Assert.Equal("HVGameObject", receiver.Name);
        var another = new SceneObject("Another");
        another.AddComponent<HVGameObject>();
        Assert.False(another.Alive());
        Scenes.Source = _ => [];
        Scenes.Load("Title");
        Step();
        Assert.Same(receiver, CallbackManager.HalvernGameObject);
        receiver.Object.Destroy();
        Assert.NotNull(Configuration.GetGameCode());
        Assert.Equal("HVGameObject", World.Find("HVGameObject").OrNull()?.Name);
    }

    [Fact]
    public void Results_say_what_they_are()
    {
        Assert.Equal(-1, new Result("X", 5, "m").DetailCode);
        Assert.Equal(0, new Result("X", 0, "m").DetailCode);
        Assert.Equal("[Result] Domain(HALVERNS_DOMAIN), Code(0x00030003),, DetailCode(-1) Message(m)",
            new Result(Result.HALVERNS_DOMAIN, Result.NOT_SUPPORTED, "m").ToString());
        Assert.Null(Utils.ToJson(null));
        Assert.Equal("""[{"WorldID":"3","Notice":1,"Game":2,"NightNotice":0}]""",
            Utils.ToJson(new List<WorldAllowPushNotification>
            {
                new("3", AllowPushNotification.On, AllowPushNotification.Off, AllowPushNotification.None)
            }));
    }

    [Fact]
    public void Without_the_SDK_kits_say_so_once_and_do_nothing()
    {
        NativeClass.ForgetAll();
        Kit.ForgetForms();
        LogLines.Clear();
        Push.GetAllowPushNotification((_, _, _, _) => Assert.Fail("Nobody could answer"));
        Push.DeleteAllNotification();
        Step(6);
        Assert.False(Push.CancelLocalNotification(1));
        Assert.Equal((0, 0, "0.0.0"), (Notice.INTRO, TermsOfService.TERMS_OF_SERVICE, Configuration.GetNativePluginVersion()));
        Assert.True(Configuration.GetUseLog());
        // The test has used four services of the SDK. Each must have logged this line once.
        Assert.Equal(4, LogLines.Count(l => l.Text == "[ClassLoader] Not supported platform"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Settings_are_kept_by_the_SDK()
    {
        Configuration.SetZone("beta");
        Configuration.SetLanguage(Language.French);
        Configuration.SetUseFacebookLoginViewInApp(false);
        Assert.Equal(("beta", Language.French, true, false, "ardent"),
            (Configuration.GetZone(), Configuration.GetLanguage(), Configuration.GetUseFacebookLoginViewInApp(),
                Configuration.GetIsInReview(), Configuration.GetGameCode()));
    }

    [Fact]
    public void Secrets_stay_out_of_the_log()
    {
        Configuration.SetUseLog(true);
        SignIn();
        string? password = null;
        Publisher.nSession!.IssueOTP((_, otp, _) => password = otp);
        Step(6);
        Publisher.nSession!.RequestOTPInfo(password!, (_, info, _) => Assert.Equal(Publisher.nPlayerId, info?.PlayerID));
        Publisher.nSession!.RequestOTPInfo("wrong", (result, info, restricted) =>
            Assert.Equal((Result.OTP_IS_NOT_VALID, null, 1), (result!.Code, info, restricted!.FailCount)));
        var cipher = Publisher.nSession!.GetCipherData(CipherType.AES_128_CBC)!;
        Assert.Equal("등불", cipher.Decrypt(cipher.Encrypt("등불")));
        Messages.Post("HVFBGameObject", "SignIn");
        Step(12);
        Assert.Contains("\"token\":\"" + SocialNetwork.Token!.Text, PublisherFacebook.LastOutcome);
        foreach (var secret in (string[])[password!, cipher.SecretKey!, Publisher.nGameToken, SocialNetwork.Token.Text])
            Assert.DoesNotContain(LogLines, l => l.Text.Contains(secret, StringComparison.Ordinal));
    }
}
