using EngineLog = Larkfield.Engine.Log;
using HalvernS;
using HalvernS.Internal;

namespace Larkfield.Tests.Platform;

/// <summary>Tests the calls to the device's functions, and the events sent to third-party services.</summary>
public sealed class DeviceTests : PublisherTest
{
    static VLNativeManager Device => SDKManager.instance!.vlNativeMgr!;

    sealed class OldPhone
    {
        public int GetAndroidBuildVersion() => VLAOSBuildCode.LOLLIPOP_MR1;
        public int GetNetworkReachability() => 7;
    }

    [Fact]
    public void Permissions_are_asked_for_and_answered_once()
    {
        var answers = new List<string>();
        Device.RequestPermission("first", "why", () => answers.Add("first"), null);
        Device.RequestPermission("second", "why", () => answers.Add("granted"), () => answers.Add("refused"));
        Step(2);
        Assert.Equal(["granted"], answers);
        Device.RequestPermission("third", "why", () => answers.Add("granted"), () => answers.Add("refused"));
        Device.CallBackRequestPermission("True");
        Assert.Equal(["granted", "refused"], answers);

        NativeClass.Register("com.halvern.ardentVL.VLMainActivity", new OldPhone());
        Device.Init();
        Device.RequestPermission("old", "why", () => answers.Add("at once"), null);
        Assert.Equal("at once", answers[^1]);
        Assert.True(Device.CheckSelfPermission("any"));
        Assert.Equal("", Device.GetNetworkReachability());
    }

    [Fact]
    public void One_host_stays_and_the_patcher_finds_it_signed_in()
    {
        SignIn();
        var first = SDKManager.instance;
        var second = new SceneObject("SDK");
        second.AddComponent<SDKManager>();
        Assert.False(second.Alive());
        Assert.Same(first, SDKManager.instance);
        SDKManager.SetVLPID("developer");
        Assert.Equal("developer", SDKManager.GetPID());
        SDKManager.Clear();
        Assert.Equal(Publisher.nPlayerId, SDKManager.GetPID());
    }

    [Fact]
    public void App_events_leave_one_a_second_in_their_order()
    {
        VLLogUtil.SendCheckFunnelLog("APP_OPEN");
        VLLogUtil.SendLevelupLog(20, 3);
        Assert.Empty(Told("logEvent"));
        Step(1, 1);
        Assert.Equal(["APP_OPEN"], Names());
        Step(1, 1);
        Assert.Equal(["APP_OPEN", "HERO_LEVEL_UP"], Names());
        Assert.Equal(20, (int)Told("logEvent").Last()["parameters"]!["LEVEL"]!);

        IEnumerable<string> Names() => Told("logEvent").Select(l => (string)l["name"]!);
    }

    [Fact]
    public void Logs_carry_the_player_but_neither_the_cookie_nor_broken_JSON()
    {
        SDKManager.SetVLPID("a\"b");
        Assert.Equal("a\"b",
            System.Text.Json.JsonDocument.Parse(VLLogUtil.GetTempCommonLog()).RootElement.GetProperty("I_PID").GetString());
        Assert.StartsWith("{\"I_CountryCD\": \"KR\",\"I_PID\": \"", VLLogUtil.GetTempCommonLog());

        VLLogUtil.SendTutorialLog(1, 33, "T", "FirstSteps");
        var log = Told("gameLog").Single();
        Assert.Equal("0", (string?)log["pcSeq"]);
        Assert.Equal("Now SessionId SkipState TutorialName", string.Join(' ', log["data"]!.AsObject().Select(m => m.Key)));

        new SceneObject("Hub").AddComponent<MainDataManager>();
        MainDataManager.socketManager = new();
        MainDataManager.socketManager.SetCookie(1234567890123);
        Assert.DoesNotContain("1234567890123", VLLogUtil.GetSessionId());
        Assert.True(ulong.TryParse(VLLogUtil.GetSessionId(), out _));
        MainDataManager.socketManager = null;
    }

    [Fact]
    public void What_nobody_caught_is_reported_whatever_its_type()
    {
        HVCrashAndroid.OnUncaught(this, new(new InvalidOperationException("lost"), true));
        EngineLog.Exception(new FormatException("logged"));
        EngineLog.Error("no crash");
        Assert.Equal(["lost", "FormatException: logged"], Told("report").Select(l => (string)l["message"]!));
        HVCrash.SetOptOut(true);
        Assert.True(HVCrash.GetOptOut());
        Assert.DoesNotContain("3b9d07e2c4a1f85b60d2e7c9a3f1b48e05c7d2a9", File.ReadAllText(ServiceLog.FilePath));
    }

    [Fact]
    public void Only_web_pages_are_opened()
    {
        var opened = new List<string>();
        Larkfield.Platform.Browser = opened.Add;
        foreach (var address in (string?[])["https://example.com/a", "file:///bin/sh", "/bin/sh", "steam://run/1", "", null])
            Larkfield.Platform.OpenURL(address);
        Assert.Equal(["https://example.com/a"], opened);
    }

    [Fact]
    public void Pictures_come_from_the_cache_folder_only()
    {
        Directory.CreateDirectory(Larkfield.Platform.CacheFolder);
        File.WriteAllText(Path.Combine(Folder, "secret.png"), "x");
        File.WriteAllText(Path.Combine(Larkfield.Platform.CacheFolder, "face.png"), "no picture");
        Assert.Null(Load("../secret.png"));
        Assert.Null(Load("absent.png"));
        Assert.Equal((8, 4), Load("face.png") is { } image ? (image.Width, image.Height) : default);

        static Texture? Load(string name)
        {
            Texture? loaded = null;
            var number = GameCenterCallback.SetLoadProfileImageCallback((_, image) => loaded = image);
            CallbackManager.HalvernGameObject!.Callback(
                $$"""{ "handlerNum": {{number}}, "imageFileName": "{{name}}", "imageWidth": 8, "imageHeight": 4 }""");
            return loaded;
        }
    }

    [Fact]
    public void A_screen_that_was_turned_is_set_right()
    {
        new SceneObject("Screen").AddComponent<VLScreenManager>();
        Step();
        ScreenRotation.Orientation = ScreenOrientation.Portrait;
        Screen.SetSize(720, 1280);
        World.TellFocus(false);
        World.TellFocus(true);
        Assert.Equal((1280, 720, ScreenOrientation.LandscapeLeft), (Screen.Width, Screen.Height, ScreenRotation.Orientation));

        VLScreenManager.StartPortraitMode();
        Assert.True(ScreenRotation.Portrait);
        ScreenRotation.Orientation = ScreenOrientation.Portrait;
        VLScreenManager.EndPortraitMode();
        Assert.Equal((false, ScreenOrientation.LandscapeLeft), (ScreenRotation.Portrait, ScreenRotation.Orientation));
    }

    [Fact]
    public void Pages_have_the_look_that_the_game_gives_them()
    {
        Assert.Equal(
            """{"useTitleBar":false,"useDetailTitleBar":true,"strokeColor":"#FFCC00","useDim":true,"useControllerBar":false,"controllerBarConfiguration":{"useBack":true,"useForward":true,"useRefresh":true,"useBrowser":true,"useShare":true},"useRotation":true,"useProgressBar":true,"useNotShowToday":false,"useLocalData":false,"useImmersiveSticky":0}""",
            new NoticeViewConfiguration().ToJsonString());
        Assert.DoesNotContain("useDetailTitleBar", new CouponViewConfiguration().ToJsonString());
        SignIn();
        Promotion.SetViewConfiguration(new() { UseRotation = true });
        Assert.Equal([false, true, true, false], ((int[])[0, 1, 19, 20]).Select(UIViewRotation.Instance.GetRotaton));
        Script("hvg_uiview_show", """{ "states": [0] }""");
        UIView.Show(Promotion.MAIN, _ => { });
        Step(2);
        Assert.True(ScreenRotation.IsAutomatic && ScreenRotation.Portrait);
        Script("hvg_uiview_show", """{ "states": [1] }""");
        UIView.Show(Promotion.MAIN, _ => { });
        Step(2);
        Assert.False(ScreenRotation.Portrait);
    }
}
