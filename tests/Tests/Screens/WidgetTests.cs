using System.Numerics;

namespace Larkfield.Tests.Screens;

/// <summary>Tests the small components that are used in layouts.</summary>
public sealed class WidgetTests : GameTest
{
    protected override string[] Layouts =>
    [
        """
        <Layout name="Listening">
          <Hearer /><EventController dataManagerName="LobbyDataManager" eventName="onShowAll" targetObjectName="Hearer" targetMethodName="Hear" />
          <VLEventListener eventName="news" targetObjectName="Hearer" targetMethodName="Hear" Param1="good" />
          <VLEventTrigger actionType="OnDisable" dataManagerName="LobbyDataManager" eventName="onShowAll" />
        </Layout>
        """,
        """<Layout name="Held"><Panel /><Object name="Button" size="100 100"><Sprite spriteName="any" /><BoxCollider /><PressClickController onPress="Hearer.Press" onClick="Hearer.Tap" /><Hearer /></Object></Layout>""",
    ];

    public sealed class Hearer : Component
    {
        [State] public string heard = "";
        void Hear(string text) => heard += text;
        void Hear() => heard += "all ";
        public void Press() => heard += "press ";
        public void Tap() => heard += "tap ";
    }

    [Fact]
    public void Layouts_answer_events_by_name_while_they_are_seen()
    {
        var lobby = new LobbyDataManager();
        MainDataManager.DataManagers["LobbyDataManager"] = lobby;
        var listening = VLAssetManager.Instantiate(VLAssetManager.POPUP, "Listening", true)!;
        var ear = listening.GetComponent<Hearer>()!;
        lobby.Fire("onShowAll");
        MainDataManager.Fire("news");
        Assert.Equal("all good", ear.heard);
        // A hidden object must hear no more events.
        listening.SetActive(false);
        MainDataManager.Fire("news");
        listening.Destroy();
        lobby.Fire("onShowAll");
        Assert.Equal("all good", ear.heard);
        MainDataManager.DataManagers.Clear();
    }

    [Fact]
    public void A_long_press_is_no_tap()
    {
        PopupManager.showPopup("Held");
        Step();
        Press(Place("Held/Button"));
        Step(8);
        Release(Place("Held/Button"));
        Assert.Equal("tap ", Get<Hearer>("Held/Button").heard);
        Press(Place("Held/Button"));
        Step(14);
        Release(Place("Held/Button"));
        Assert.Equal("tap press ", Get<Hearer>("Held/Button").heard);
        // In a slow frame, a quick tap takes as long as a long press.
        Press(Place("Held/Button"));
        Input.Post(new(InputKind.PointerUp, Place("Held/Button")));
        Step(1, 0.3);
        Assert.Equal("tap press tap ", Get<Hearer>("Held/Button").heard);
    }

    [Theory]
    [InlineData(0, 5, false)]
    [InlineData(50, 5, false)]
    [InlineData(51, 4, false)]
    [InlineData(201, 2, false)]
    [InlineData(999, 1, false)]
    [InlineData(1000, 1, true)]
    [InlineData(3001, 0, true)]
    public void Bars_tell_how_long_the_server_takes(int ping, int bars, bool warns)
    {
        var status = Template("DeviceStatus").Instantiate(World.Find("UI Root (DontDestroy)")).GetComponent<EtcInfoController>()!;
        // The test needs an address that is reachable without a network.
        MainDataManager.instance!.server = "127.0.0.1";
        Step(16);
        MainDataManager.socketManager = new();
        MainDataManager.socketManager.SetLatestPingPongMs(ping);
        Step(4, 1);
        Assert.Equal("-", status.networkReachability!.text);
        Step(2, 1);
        Assert.Equal(("WIFI", bars / 5f, warns ? 1 : 0),
            (status.networkReachability.text, status.sliderNetwork!.value, PopupManager.listToast.Count));
        MainDataManager.socketManager = null;
    }

    [Fact]
    public void The_field_loses_its_colours_and_gets_them_back()
    {
        var camera = new SceneObject("Main Camera");
        var util = new SceneObject("Button").AddComponent<ChangeLayerPositionUtil>();
        util.SetGray();
        Assert.True(camera.GetComponent<ColorCorrection>() is { Enabled: true, saturation: 0 });
        util.SetGray();
        Assert.False(Assert.Single(camera.GetComponents<ColorCorrection>()).Enabled);
    }

    [Fact]
    public void Objects_live_as_long_as_they_are_told_to()
    {
        static T Make<T>(string name, Action<T>? prepare = null) where T : Component, new()
        {
            var o = new SceneObject(name, active: false);
            var made = o.AddComponent<T>();
            prepare?.Invoke(made);
            o.SetActive(true);
            return made;
        }
        var first = Make<DontDestroyObject>("Kept");
        Assert.False(Make<DontDestroyObject>("Kept").Alive());
        Assert.Equal("DontDestroy", first.Object.Scene!.Name);
        first.DestoryThis();
        Assert.True(Make<DontDestroyObject>("Kept").Alive());

        var (gone, hidden, clock) = (Make<Self_destroy>("A", s => s.LifeTime = 1), Make<Self_destroy>("B",
            s => (s.LifeTime, s.InActive) = (1, true)), Make<DelayedInactiveScript>("C", d => d.duration = 3));
        var delayed = Make<VLDelayDestory>("D", d => d.DelayTime = 2);
        Step(60);
        Assert.True(gone.Alive() && clock.Object.ActiveSelf);
        clock.Object.SetActive(false);
        Step(2);
        Assert.True(!gone.Alive() && hidden.Alive() && !hidden.Object.ActiveSelf && delayed.Alive());
        clock.Object.SetActive(true);
        Step(170);
        Assert.True(clock.Object.ActiveSelf && !delayed.Alive());
        Step(20);
        Assert.False(clock.Object.ActiveSelf);
        Assert.Equal(("hand", "root"),
            (PivotAt.GetPivot(Make<PivotAt>("E", p => p.pivotAt = " hand "),
                "root"), PivotAt.GetPivot(Make<PivotAt>("F", p => p.pivotAt = "  "), "root")));
    }

    [Fact]
    public void An_opening_ends_in_its_result()
    {
        var screen = new SceneObject("Result", active: false);
        var controller = screen.AddComponent<UIEffectRenderController>();
        (controller.OpeningPanel, controller.ResultPanel) = (new("Opening", screen), new("Done", screen));
        var closed = 0;
        controller.onDisable = () => closed++;
        screen.SetActive(true);
        Step(60 * 4);
        Assert.True(controller.OpeningPanel.ActiveSelf && !controller.ResultPanel.ActiveSelf);
        Step(40);
        Assert.True(!controller.OpeningPanel.ActiveSelf && controller.ResultPanel.ActiveSelf);
        screen.SetActive(false);
        screen.SetActive(true);
        screen.SetActive(false);
        Assert.Equal(1, closed);
    }

    [Fact]
    public void A_hero_in_a_screen_has_a_light_of_its_own()
    {
        var field = new SceneObject("Field").AddComponent<Atmosphere>();
        var camera = new SceneObject("Unit").AddComponent<VLUnitUICamera>();
        Assert.Equal(new Vector4(0.5f, 0.5f, 0.5f, 1), Atmosphere.Current.skyLight);
        camera.Object.SetActive(false);
        Assert.Same(field, Atmosphere.Current);

        var wall = new SceneObject("Wall").AddComponent<MeshRenderer>();
        wall.Material = new(Shader.Find("Unit_Alpha")!);
        var step = wall.Object.AddComponent<StepProcessController>();
        Step();
        step.ProcessStep(0);
        step.ProcessStep(1);
        Step(30);
        Assert.Equal(0.5f, wall.Material!.GetFloat("_Alpha"), 0.05f);
        Step(32);
        Assert.False(wall.Object.ActiveSelf);
    }

    [Fact]
    public void An_arrow_points_to_somebody_who_is_far()
    {
        var arrow = new SceneObject("Arrow").AddComponent<NPCGuideArraowController>();
        var shape = arrow.Object.AddComponent<MeshRenderer>();
        arrow.SetNPC(3, 10, 0);
        Step();
        Assert.False(shape.Enabled);
        arrow.SetNPC(3.01f, 0, 0);
        Step();
        Assert.Equal((true, 90), (shape.Enabled, MathF.Round(arrow.Transform.Euler.Y)));
    }

    [Fact]
    public void Developers_objects_are_never_on_show()
    {
        var o = new SceneObject("Tools", active: false);
        o.AddComponent<VLOnlyDevMode>();
        var child = new SceneObject("Child", o);
        o.SetActive(true);
        Assert.False(child.ActiveInHierarchy);
        o.SetActive(true);
        Step();
        Assert.True(child.ActiveInHierarchy);
    }

    [Fact]
    public void A_flight_carries_its_unit_and_tells_its_end_once()
    {
        var fly = new SceneObject("Fly").AddComponent<FlyController>();
        fly.cpa = new SceneObject("Path", fly.Object, active: false).AddComponent<PathPlayer>();
        fly.cpa.points = [new(), new() { at = new(10, 0, 0), seconds = 1 }];
        fly.cpa.onFinished.Add(fly.OnFlyEnd);
        var model = new SceneObject("Hero");
        fly.oo = new(new ZManagedUnitGameObject(101, model, null, null));
        var done = 0;
        fly.onFlyDone = (_, _, level, spot) => done++;
        Step(30);
        Assert.InRange(model.Transform.LocalPosition.X, 4, 6);
        Step(40);
        fly.OnFlyEnd();
        Assert.Equal(1, done);
        Assert.Equal(10, model.Transform.LocalPosition.X, 0.5f);
        fly.Object.Destroy();
        Assert.False(World.Find("Carrier").Alive());
    }
}
