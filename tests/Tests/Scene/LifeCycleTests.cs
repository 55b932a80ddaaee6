using System.Reflection;
using vq;

namespace Larkfield.Tests.Scene;

public sealed class LifeCycleTests : SceneTest
{
    [Fact]
    public void A_field_is_entered_behind_the_loading_screen_and_moves_wait_for_the_holds()
    {
        var moves = "";
        Connect();
        KBattleScript.CheckHold(() => moves += "first ");
        KBattleScript.CheckHold(() => throw new InvalidDataException("broken on purpose"));
        KBattleScript.CheckHold(() => moves += "second");
        Welcome();
        Assert.Equal((true, false, ""), (LoadingController.GetActiveLoadingController(), Field.Enabled, moves));
        Assert.Empty(Field.data.vobjects);   // the message about the hero isn't processed until the level is loaded

        Server.Answer("match.set_hold_ready_match");
        StepUntil(() => !LoadingController.GetActiveLoadingController());

        Assert.Equal("first second", moves);
        Assert.Equal([typeof(CMsgLockOnTarget), typeof(CMsgSetAutoMode), typeof(CLoadedLevel)],
            Link.Sent.Select(message => message.GetType()).Take(3));
        Assert.True(Hero.isRealized && Field.camCon!.started && KBattleScript.IsHoldLoading());
        Server.Answer("match.release_hold_ready_match");
        Assert.False(KBattleScript.IsHoldLoading());
        Assert.Contains("InvalidDataException: broken on purpose", Errors);
    }

    [Theory, InlineData(Town, 1, "town"), InlineData(Meadow, 2, "battle")]
    public void The_next_field_reuses_the_scene_and_ends_all_of_the_last(int stage, int stageChanges, string animations)
    {
        Enter();
        var (scene, oldLink, monster) = (Field, Link, AddMonster(22, 33));
        var changes = 0;
        MainDataManager.areaNpcMgr!.onCurrentStageChanged += () => changes++;

        Enter(stage);

        Assert.Same(scene, Field);
        Assert.True(oldLink.IsClosed && monster.isEnd && !Field.saved.Alive());
        Assert.Equal([HeroId], Field.data.vobjects.Keys);
        Assert.Equal((stageChanges, animations), (changes, Field.getUnitAnimType));
        Assert.Equal(stage == Meadow, Field.CheckPreLoad(MyPlayer));
    }

    [Theory]
    [InlineData("field"), InlineData("camera configuration"), InlineData("camera"), InlineData("hero"), InlineData("server")]
    public void A_field_that_lacks_something_ends_in_a_message_in_front_of_the_loading_screen(string missing)
    {
        Connect();
        var field = MainDataManager.areaNpcMgr!.CURRENT_STAGE!.FIELD_NAME!;
        var config = Tables.GetFieldConfig(field)!;
        var levels = Scenes.Source!;
        if (missing == "camera configuration")
            config.CAMERA_CONFIG = 0;
        if (missing == "camera")
            Scenes.Source = name => name == config.MainSceneName ? [] : levels(name);
        if (missing == "server")
        {
            MainDataManager.BattleServerId = 0;
            KBattleScript.BeginBattle(false);
        }
        else if (missing == "hero")
        {
            Receive(new VMsgLoadLevel { FieldName = field }, new VMsgSetupUI());
        }
        else
        {
            Welcome(missing == "field" ? "Nowhere" : null);
        }
        Play(6);

        Assert.False(LoadingController.GetActiveLoadingController());
        Assert.Contains(World.FindComponents<Label>(), label => label.text.EndsWith("타이틀 화면으로 돌아갑니다."));
        Assert.Empty(Sent<CLoadedLevel>());
        GC.KeepAlive(config);   // Keep this row alive until here, because the tables drop rows that nobody uses.
    }

    [Fact]
    public void A_match_keeps_the_loading_screen_up_until_the_server_closes_it()
    {
        LoadingController.SetCloseByServer(true);
        Enter();
        Assert.True(LoadingController.GetActiveLoadingController());

        Receive(new VMsgCloseLoading());
        Assert.False(LoadingController.GetActiveLoadingController());
    }

    [Fact]
    public void A_handler_that_throws_costs_one_message_and_an_unknown_code_the_rest_of_a_frame()
    {
        Enter();
        Receive(new VMsgTimeScaleCheat { TimeScale = float.NaN }, new VMsgSetStepCount { WaveCount = 1 }, null,
            new VMsgSetStepCount { WaveCount = 2 });
        Assert.Equal((1, 1f), (Field.GetStepCount(), Clock.Scale));
        Assert.Single(Errors, error => error.StartsWith(nameof(InvalidDataException), StringComparison.Ordinal));

        Step();
        Assert.Equal(2, Field.GetStepCount());
    }

    static IEnumerable<Type> ServerMessages
        => typeof(VMsgSetupUI).Assembly.GetTypes().Where(type => type.GetInterfaces().Contains(typeof(IServerMessage))
            && type.IsDefined(typeof(CodeAttribute), inherit: false));

    [Fact]
    public void Each_message_has_one_handler_but_for_those_that_are_dropped()
    {
        var handled = KBattleScript.HandledMessages.ToList();
        var dropped = ServerMessages.Except(handled).Select(type => (int)type.GetCustomAttribute<CodeAttribute>()!.Code);

        Assert.Equal([40, 54, 55, 59, 62, 63, 84, 85, 126, 135, 141], dropped.Order());
        Assert.Equal(handled.Count, handled.Distinct().Count());
    }

    [Fact]
    public void An_empty_message_of_any_kind_leaves_the_field_running()
    {
        Enter();
        Type[] beginnings = [typeof(VMsgLoadLevel), typeof(VMsgPlayerId), typeof(VMsgDebugDPS)];
        foreach (var type in KBattleScript.HandledMessages.Except(beginnings))
            Receive(Activator.CreateInstance(type));
        PopupManager.close(isAll: true);
        Hold(Key.W, 0.2);

        Assert.DoesNotContain(LogLines, line => line.Level == LogLevel.Exception);
        Assert.NotEmpty(Sent<CMsgWalkTo>());
    }

    [Fact]
    public void Contexts_expire_at_their_time_and_deferred_calls_run_in_the_late_step()
    {
        Enter();
        XContext soon = new(), later = new(), added = new();
        soon.onEnd(() => Field.ExpireContext(added, 0));
        Field.ExpireContext(soon, 0);
        Field.ExpireContext(later, 0.5f);
        var calls = "";
        Field.calls.Enqueue(() => Field.calls.Enqueue(() => calls += "nested"));
        Step();
        Assert.Equal((true, false, false, "nested"), (soon.isEnd, added.isEnd, later.isEnd, calls));

        Play(0.4);
        Assert.Equal((true, false), (added.isEnd, later.isEnd));
        Play(0.2);
        Assert.True(later.isEnd);
    }

    [Fact]
    public void The_title_leaves_nothing_of_the_field_to_the_next_player()
    {
        Enter();
        KBattleScript.SetCutSceneMode(true);
        Receive(new VMsgTimeScaleCheat { TimeScale = 0.25f });
        var hero = Hero;

        ReturnToTitle();

        Assert.True(Link.IsClosed && hero.isEnd);
        Assert.Equal((null, 0, 1f), (KBattleScript.s_instance, KBattleScript.cutsceneCount, Clock.Scale));
    }

    [Fact]
    public void A_camera_without_its_own_preset_falls_back_only_for_riding()
    {
        Enter();
        var config = Template("""
            <Layout name="Config">
              <CBattleCameraConfigPreset DEFAULT_CAMERA="Default" CAMERA_BIG_HERO="Big" />
              <Object name="Default"><CameraKeyExPreset><cameraOption distance="8" /></CameraKeyExPreset></Object>
              <Object name="Big">
                <CameraKeyExPreset><cameraOption B_RELATIVE="true" distance="150" /></CameraKeyExPreset>
              </Object>
            </Layout>
            """).GetComponent<CBattleCameraConfigPreset>()!;
        var field = new FieldSetting("Test", new(), config);

        Assert.Equal(12, field.BVbigUnitSetting.cameraOption!.distance);
        Assert.Equal(12, field.BVRidebigUnitSetting.cameraOption!.distance);
        Assert.Null(field.QVbigUnitSetting.cameraOption);
        Assert.Null(field.BVbigUnitSetting.startCameraOption);
    }
}
