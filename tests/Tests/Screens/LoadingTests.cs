namespace Larkfield.Tests.Screens;

public sealed class LoadingTests : GameTest
{
    protected override string[] Layouts =>
    [
        """<Scene name="Patch" />""", """<Scene name="Server" />""",
        """<Scene name="UI_A"><Object name="UI_A" layer="UI"><MainSceneItem sceneName="UI_A" /></Object></Scene>""",
    ];

    int done;

    static bool IsUp => LoadingController.GetActiveLoadingController();

    [Fact]
    public void Work_waits_for_the_end_of_a_load()
    {
        LoadingController.AddLoadingDoneEvent(() => done++);
        Assert.Equal((1, false), (done, IsUp));
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = new() { STAGE_NAME = "안개 낀 숲" };
        Action each = () => done += 100;
        LoadingController.s_instance!.AddNoResetEvent(each);
        for (var i = 0; i < 2; i++)
        {
            LoadingController.SetLoading(true);
            if (i == 0)
                LoadingController.AddLoadingDoneEvent(() => done++);
            Assert.True(IsUp && LoadingController.isLoadingStatus());
            Assert.Equal("안개 낀 숲", Read("Loading/Art/Name"));
            LoadingController.SetLoadingOnlyUI(false);
            Assert.True(IsUp);
            LoadingController.SetLoading(false);
        }
        Assert.Equal((202, false), (done, IsUp));
        LoadingController.s_instance.RemoveNoResetEvent(each);

        LoadingController.SetCloseByServer(true);
        LoadingController.s_instance.onLoadingClose += () => done++;
        LoadingController.SetLoading(true);
        LoadingController.SetLoading(false);
        Assert.Equal((202, true), (done, IsUp));
        LoadingController.SetLoadingOnlyUI(false);
        Assert.Equal((203, false), (done, IsUp));
    }

    [Fact]
    public void The_first_end_unloads_what_the_start_needed_and_a_named_screen_follows()
    {
        foreach (var scene in (string[])["Patch", "Server", "UI_Default_Town"])
            Scenes.LoadAdditive(scene);
        Step(3);
        Assert.DoesNotContain(World.LoadedScenes, s => s.Name is "Patch" or "Server");
        Scenes.LoadAdditive("Patch");
        LoadingController.SetLoading(true);
        LoadingController.SetAfterLoadingScene("UI_A");
        LoadingController.SetLoading(false);
        Assert.True(IsUp);
        Step(3);
        Assert.Equal(("UI_A", false), (MainSceneItem.peek_scene(), IsUp));
        Assert.Contains(World.LoadedScenes, s => s.Name == "Patch");
    }

    [Fact]
    public void The_indicator_remembers_the_text_it_replaced()
    {
        var indicator = LoadingIndicatorController.s_instance!;
        Assert.False(indicator.IsActive());
        indicator.Show("A");
        indicator.Show("A");
        indicator.Show("B");
        Assert.Equal("B", indicator.GetText());
        indicator.HiddenCheckPrevIndicatorText();
        Assert.Equal(("A", true), (indicator.GetText(), indicator.IsActive()));
        indicator.Hidden();
        indicator.Show(MainDataManager.PREFIX_CHECK_NETWORK_TEXT + " 3");
        indicator.HiddenIfNotCheckNetworkText();
        indicator.Show("C");
        indicator.HiddenCheckPrevIndicatorText();
        Assert.False(indicator.IsActive());

        indicator.Show("D");
        var hub = MainDataManager.instance!;
        hub.isCheckLoadingIndicatorText = true;
        hub.StartRoutine(hub.checkLoadingIndicator());
        Assert.Equal(("D", false), (hub.loadingIndicatorText, indicator.IsActive()));
        hub.isCheckLoadingIndicatorText = false;
    }

    [Fact]
    public void The_loading_popup_shows_while_a_request_is_out()
    {
        MainDataManager.StartLoading(true, false);
        MainDataManager.StartLoading(true, true);
        MainDataManager.StartLoading(false, false);
        Assert.True(PopupManager.IsActiveLoadingPopup() && MainDataManager.IsLoading());
        MainDataManager.StartLoading(false, false);
        MainDataManager.StartLoading(false, false);
        Assert.False(PopupManager.IsActiveLoadingPopup());
        MainDataManager.StartLoading(true, false);
        MainDataManager.EndLoading();
        Assert.False(PopupManager.IsActiveLoadingPopup() || MainDataManager.IsLoading());
    }

    [Fact]
    public void Timed_actions_run_when_their_condition_begins_to_hold()
    {
        string condition = "", next;
        var before = TimerUtil.TimeConditionRow;
        TimerUtil.TimeConditionRow = key => key == "open" ? new() { TIME_CONDITION = condition } : null;
        Clock.SetWallClock(() => new(2026, 1, 1, 10, 15, 40, default));
        TimerUtil.setServerTime(new DateTimeOffset(2026, 1, 1, 10, 58, 30, default).ToUnixTimeSeconds());
        try
        {
            condition = next = $"DAILY_{TimerUtil.getServerZoneTime().AddHours(1):HH}";
            var hub = MainDataManager.instance!;
            hub.AddOnTimeAction("open", () => done++);
            hub.AddOnTimeAction("none", () => done += 100);
            Step(2, 0.01);
            Step(20, 1);
            Assert.Equal(0, done);
            Step(60, 1);
            Assert.Equal(0, done);   // By the server's clock, it is 10:59:50. The action is due at 11:00.
            Step(12, 1);
            Assert.Equal(1, done);
            Step(120, 1);
            condition = "DAILY_";
            Step(60, 1);
            condition = next;
            Step(60, 1);
            Assert.Equal(2, done);
        }
        finally
        {
            TimerUtil.TimeConditionRow = before;
        }
    }

    [Fact]
    public void Timed_actions_pass_over_what_held_already_at_the_sign_in()
    {
        var before = TimerUtil.TimeConditionRow;
        TimerUtil.TimeConditionRow = _ => new() { TIME_CONDITION = "DAILY_20" };
        var evening = new DateTimeOffset(2026, 1, 1, 20, 30, 0, VLUtil.ToServerZone(DateTime.UnixEpoch) - DateTime.UnixEpoch);
        try
        {
            TimerUtil.setServerTime(0);
            // Add the action before the server's time is known, as the game does before the sign-in.
            MainDataManager.instance!.AddOnTimeAction("open", () => done++);
            Step();
            TimerUtil.setServerTime(evening.ToUnixTimeSeconds());
            MainDataManager.instance.PassOverOpenTimes();
            Step(130, 1);
            Assert.True(TimerUtil.CheckKey("open"));
            Assert.Equal(0, done);
        }
        finally
        {
            TimerUtil.TimeConditionRow = before;
        }
    }
}
