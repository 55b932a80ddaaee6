namespace Larkfield.Tests.Screens;

public sealed class StackTests : GameTest
{
    static string Screen(string name, string more = "") => $"""
        <Scene name="{name}"><Object name="{name}" layer="UI"><MainSceneItem sceneName="{name}" />
          <Object name="Root of {name}"><UIRoot /><Panel />{more}</Object>
        </Object></Scene>
        """;

    protected override string[] Layouts =>
    [
        Screen("UI_A",
            """<Object name="Handled"><DeviceBackController><d_back back_type="TAB" event_cb="this:VLEventListener.Fire" /></DeviceBackController><VLEventListener eventName="handled" /></Object>"""),
        Screen("UI_C"),
        Screen("UI_Tabs", """
            <Object name="Tabs"><VLTabManager tabGroup="PAGES" />
              <Object name="One"><VLTab TabGroup="PAGES" TabKey="ONE" IsDefault="true" /></Object>
              <Object name="Two"><VLTab TabGroup="PAGES" TabKey="TWO" /></Object>
            </Object>
            """),
        Screen("UI_Taught", """<Object name="Ring"><Sprite spriteName="White" width="80" height="60" /><BoxCollider /></Object>"""),
        """
        <Layout name="Lesson" use="Tutorial"><Object name="Tap" use="TutorialStep">
          <TutorialItemController path="UI_Taught/Root of UI_Taught/Ring" />
        </Object></Layout>
        """,
        """
        <Layout name="HudLesson" use="Tutorial"><Object name="Look" use="TutorialStep">
          <TutorialSpotlight path="UI_Taught/Root of UI_Taught/Ring" />
        </Object></Layout>
        """,
        """<Scene name="Field"><Object name="Main Camera"><Camera /></Object></Scene>""",
        """
        <Layout name="Chat"><PopupConfig /><Object name="Message"><Widget width="220" height="40" /><BoxCollider />
          <InputField label="Message/Text" /><Object name="Text"><Label width="200" height="20" /></Object>
        </Object></Layout>
        """,
    ];

    int home;

    // Puts the player into a field; by default the lobby.
    void Enter(string type = "LOBBY", string? exit = null)
    {
        VLAssetBundleManager.LoadScene("Field", LoadSceneMode.Additive);
        VLAssetBundleManager.LoadScene("UI_Default_Town", LoadSceneMode.Additive);
        MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE = new() { FIELD_TYPE = type, EXIT_BTN_YN = exit };
        Step(3);
    }

    static string[] Stack => [.. MainSceneItem.sceneStack.Reverse()];

    // The names of the active screens.
    static string Visible => string.Join(' ', World.FindComponents<MainSceneItem>().Select(i => i.sceneName));

    static void Open(string scene, Action? then = null)
    {
        MainSceneItem.LoadScenes(scene, true, then, true);
        Step(3);
    }

    static void Wait(double seconds) => Step((int)(seconds * 20), 0.05);

    static void CloseTop()
    {
        MainSceneItem.UnloadUI();
        Step(3);
    }

    [Fact]
    public void The_way_back_leads_through_the_screens_and_home_is_told_once()
    {
        Enter();
        Assert.True(MainSceneItem.IsHome() && MainUIManager.MainUIState);
        var camera = World.Find("Main Camera")!.GetComponent<Camera>()!;
        OptionController.FrameValue = 60;
        Open("UI_A");
        Assert.Equal((0, false), (camera.CullingMask, MainUIManager.MainUIState));
        Assert.Equal((32, "30"), (Clock.TargetFrameRate, KeyValueStore.GetText("FrameLimitValueString")));
        MainSceneItem.AddOnHomeEvent(() => home++);
        Open("UI_C");
        Assert.Equal(["UI_Default_Town", "UI_A", "UI_C"], Stack);
        Assert.Equal("UI_C", Visible);
        Assert.DoesNotContain(World.LoadedScenes, s => s.Name == "UI_A");
        Open("UI_A", () => home += 10);   // "UI_A" is already in the stack, so only the callback runs.
        Assert.Equal(("UI_C", 10), (Visible, home));
        CloseTop();
        Assert.Equal(("UI_A", 10), (Visible, home));
        CloseTop();
        Assert.Equal(("UI_Default_Town", 11, -1), (Visible, home, camera.CullingMask));
        Assert.Equal((60, "FULL"), (Clock.TargetFrameRate, KeyValueStore.GetText("FrameLimitValueString")));
        Assert.True(MainUIManager.MainUIState);
        CloseTop();
        Assert.Equal(["UI_Default_Town"], Stack);

        Open("UI_A");
        Open("UI_C");
        MainSceneItem.AddOnHomeEvent(() => home++);
        MainSceneItem.UnloadAllUI();
        Step(3);
        Assert.Equal(("UI_Default_Town", 12), (Visible, home));
        Assert.False(LoadingController.GetActiveLoadingController());
    }

    // The HUD shows the result, and hears nothing while a screen covers it. The player would be stuck in the stage.
    [Theory]
    [InlineData("UserInfoDataManager", "onStageDone", true)]
    [InlineData("PvpDataManager", "onPvpDone", false)]
    public void The_result_of_a_fight_closes_a_screen_that_was_opened_at_the_last_moment(string manager, string news, bool isStage)
    {
        Enter();
        var seen = "";
        MainDataManager.getDataManager(manager)!.setVoidDelegate(news, () => seen = Visible);
        MainDataManager.getMatchDataManager()!.GetResult(isStage, 1, "", "7", null);
        Open("UI_A");
        Server.Answer("match.get_result");
        Assert.Contains("UI_Default_Town", seen);
    }

    // It closes the chat. The syllable isn't a part of the field's value yet.
    [Theory]
    [InlineData("STAGE_RESULT", true, 1)]
    [InlineData("STAGE_RESULT", false, 10)]
    [InlineData("STAGE_DICE_RESULT", true, 1)]
    public void The_result_of_a_fight_waits_for_the_message_that_the_player_is_writing(string result, bool isSent, double seconds)
    {
        Enter();
        var field = PopupManager.showPopup("Chat")!.GetComponentBelow<InputField>()!;
        field.isSelected = true;
        Step();
        Input.Post(new(InputKind.Composition, Text: "네"));
        Step();
        MainDataManager.ReceivedPushMessage(new() { Type = result, Msg = "7" });
        Wait(3);
        Assert.True(field.Alive());
        if (isSent)
            field.value = "";   // as after Enter; the chat stays open
        Wait(seconds);
        Assert.False(field.Alive());
    }

    [Fact]
    public void A_screen_keeps_its_tab_under_another_one_but_not_after_it_was_closed()
    {
        Enter();
        Open("UI_Tabs");
        Assert.Equal("ONE", Tab());
        VLTabManager.changeTabMenu("PAGES", "TWO");
        Open("UI_C");
        CloseTop();
        Assert.Equal("TWO", Tab());
        Open("UI_C");
        MainSceneItem.UnloadAllUI();
        Step(3);
        Open("UI_Tabs");
        Assert.Equal("ONE", Tab());
        VLTabManager.changeTabMenu("PAGES", "TWO");
        Open("UI_C");
        MainSceneItem.UnloadUI();
        MainSceneItem.UnloadAllUI();   // while the screen with the tabs is still loading
        Step(3);
        Open("UI_Tabs");
        Assert.Equal("ONE", Tab());

        static string Tab() => World.FindComponents<VLTabManager>().Single().now_tabKey;
    }

    [Fact]
    public void In_a_tutorial_the_back_key_asks_before_it_skips_and_still_closes_popups_above_it()
    {
        Enter();
        Open("UI_Taught");
        var lesson = PopupManager.showTutorialPopup("Lesson")!;
        Wait(1.5);
        PressBack();
        Assert.Equal("튜토리얼을 건너뛰시겠습니까?", Read("TutorialClosePopup/Panel/Window/Message"));
        Wait(0.5);
        PressBack();
        Assert.False(PopupManager.isPopupOn());
        Wait(0.5);
        PopupManager.showAlertPopup("A", "a");
        Wait(0.5);
        PressBack();
        Assert.False(PopupManager.isPopupOn());
        Assert.Equal((true, "UI_Taught"), (lesson.Alive(), Visible));
        Open("UI_C");
        PressBack();
        Wait(0.5);
        Assert.Equal((false, "UI_Taught"), (PopupManager.isPopupOn(), Visible));
    }

    [Fact]
    public void The_back_key_closes_a_screen_that_hides_what_a_tutorial_explains()
    {
        Enter();
        Open("UI_Taught");
        PopupManager.showTutorialPopup("HudLesson");
        Open("UI_C");
        PressBack();
        Wait(0.5);
        Assert.Equal(("UI_Taught", false), (Visible, PopupManager.isPopupOn()));
        PressBack();
        Assert.True(PopupManager.hasPopup("TutorialClosePopup"));
    }

    [Fact]
    public void Screens_opened_in_haste_leave_one_on_show()
    {
        Enter();
        MainSceneItem.LoadScenes("UI_A", true, null, false);
        MainSceneItem.LoadScenes("UI_C", true, null, false);
        Step(4);
        Assert.Equal("UI_C", Visible);
        MainSceneItem.UnloadUI();
        MainSceneItem.UnloadUI();
        Step(4);
        Assert.Equal("UI_Default_Town", Visible);
        MainSceneItem.LoadScenes("UI_A", true, null, false);
        Step();
        MainSceneItem.UnloadUI();
        MainSceneItem.LoadScenes("UI_A", true, null, false);
        Step(4);
        Assert.Equal("UI_A", Visible);
        // Add a callback for the next loaded scene. Opening a scene that doesn't exist must then not cause an error.
        VLSceneManager.addOnSceneLoadDone(() => { });
        Open("UI_Nowhere");
        Assert.Equal(("UI_A", false), (Visible, LoadingController.GetActiveLoadingController()));
        Assert.Equal(["UI_Default_Town", "UI_A"], Stack);
    }

    [Fact]
    public void The_back_key_closes_one_thing_after_the_other()
    {
        Enter();
        Open("UI_A");
        var heard = "";
        MainDataManager.AddEvent("handled", () => heard += "screen ");
        PopupManager.showConfirmPopup("A", "a", () => heard += "ok ", () => heard += "cancel ");
        var first = new SceneObject("First").AddComponent<DeviceBackController>();
        first.d_back = new() { back_type = BACK_TYPE.TUTORIAL };
        first.d_back.event_cb.Add(() => heard += "first ");
        first.RefreshSetting();
        MainDataManager.StartLoading(true, false);
        PressBack();
        Assert.Equal("", heard);
        MainDataManager.StartLoading(false, false);
        PressBack();
        first.Object.Destroy();
        PressBack();
        Assert.Equal("first cancel ", heard);
        Assert.False(PopupManager.isPopupOn());
        PressBack();
        Assert.Equal("first cancel screen ", heard);
        World.Find("Handled")!.SetActive(false);
        PressBack();
        Step(2);
        Assert.Equal("UI_Default_Town", Visible);
        PublisherSdk.Install(null);
        new SceneObject("SDK").AddComponent<SDKManager>();
        HalvernS.Configuration.SetUseLog(true);
        PressBack();
        Assert.Contains(LogLines, l => l.Text == $"[UIView] Show: {HalvernS.Exit.EXIT}");
        PublisherSdk.Remove();
    }

    [Theory]
    [InlineData("Y", "GUILD_TOWN", "user.enter_lobby True")]
    [InlineData("Y", "RAID", "user.enter_lobby False")]
    [InlineData("Y", "CLASH_ROYAL", "user.enter_guild")]
    [InlineData("N", "RAID", null)]
    public void In_a_field_the_back_key_asks_to_leave_it(string exit, string type, string? asked)
    {
        Enter("ID", exit);
        MainDataManager.getAreaNpcDataManager()!.CURRENT_STAGE!.STAGE_TYPE = type;
        PressBack();
        if (asked == null)
        {
            PressBack();
            Assert.Single(PopupManager.listToast);
            Step(130);
            PressBack();
            Assert.Equal("현재 지역에서는 이용할 수 없습니다.", Read("ToastAlertPopup/Body/Text"));
            return;
        }
        PressBack();
        Assert.False(PopupManager.isPopupOn());
        PressBack();
        Step(30);
        Click("ExitStagePopup/Body/Window/Ok");
        Assert.Equal([asked], Server.Calls.Where(call => call.StartsWith("user.", StringComparison.Ordinal)));
    }

    [Fact]
    public void A_screen_with_changes_asks_before_it_closes()
    {
        Enter();
        Open("UI_A");
        Open("UI_C");
        var saved = 0;
        MenuChangeChecker.AddChecker("저장", "저장할까요?", go => { saved++; go(); }, _ => { });
        MainSceneItem.UnloadAllUI(true, true);
        Step(30);
        Click("NormalConfirmPopup/Body/Window/Cancel");
        Assert.Equal(["UI_Default_Town", "UI_A", "UI_C"], Stack);
        CloseTop();
        Assert.Equal("UI_C", Visible);
        Step(30);
        Click("NormalConfirmPopup/Body/Window/Ok");
        Step(3);
        Assert.Equal(("UI_A", 1), (Visible, saved));
    }

    static void LeaveScenes()
    {
        foreach (var scene in World.LoadedScenes.ToArray())
            if (scene.Name != "")
                Scenes.Unload(scene.Name);
        Step(2);
    }

    // A new session must not take over the screen, the camera's state or the notification counts of the last player.
    [Fact]
    public void The_next_player_has_the_field_in_view_and_no_marks()
    {
        Enter();
        LoadingController.SetAfterLoadingScene("UI_A");
        MainUIManager.onMainCamera = false;
        CountChecker.setCount("POST_CNT", 3);
        LeaveScenes();
        ReturnToTitle();
        StartGame();
        Enter();
        LoadingController.SetLoading(false);
        Step(3);
        MainUIManager.OnOffMainCamera(false);
        MainUIManager.OnOffMainCamera(true);
        Assert.Equal(("UI_Default_Town", true, 0),
            (Visible, World.Find("Main Camera")!.GetComponent<Camera>()!.Enabled, CountChecker.getCount("POST_CNT")));
    }

    [Fact]
    public void After_a_return_to_the_title_all_works_as_at_first()
    {
        for (var start = 0; start < 3; start++)
        {
            Enter();
            Open("UI_A");
            MainSceneItem.AddOnHomeEvent(() => home++);
            PopupManager.showConfirmPopup("A", "a");
            PopupManager.showAlertPopup("B", "b");
            PopupManager.ShowContentsOpen("GuildWarAlertPopup", "now");
            PopupManager.ToastAlert("one", 5f);
            Step(40);
            Assert.Equal(2, PopupManager.listToast.Count(t => t.Alive()));
            PressBack();
            PressBack();
            Assert.False(PopupManager.isPopupOn());
            PressBack();   // The object "Handled" on the screen takes the back key, so nothing else happens.
            World.Find("Handled")!.SetActive(false);
            PressBack();
            Step(3);
            Assert.Equal(("UI_Default_Town", start + 1), (Visible, home));
            Open("UI_C");
            PopupManager.showConfirmPopup("left", "open");
            PopupManager.ShowContentsOpen("GuildWarAlertPopup", "left");

            MainSceneItem.QuitApplication();
            LeaveScenes();
            ReturnToTitle();
            Assert.Single(World.FindComponents<EventCamera>(includeInactive: true));
            Assert.False(World.Find("UI Root (DontDestroy)").Alive());
            StartGame();
            Assert.Single(World.FindComponents<EventCamera>(includeInactive: true));
            Assert.Single(World.FindComponents<LoadingIndicatorController>(includeInactive: true));
        }
    }
}
