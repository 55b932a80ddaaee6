using System.Numerics;
using vq;

namespace Larkfield.Tests.Scene;

/// <summary>Replaces the display of a capture pole, and only records what it is told to show.</summary>
public sealed class NotedPole : PoleController
{
    [State] public string told = "";

    public override void SetValue(byte k, int v) => told += $"{k}={v} ";
    public override void SetText(byte k, string? v) => told += $"{k}:{v} ";
}

public sealed class StageTests : SceneTest
{
    protected override string[] FieldAssets =>
    [
        """<Layout name="Pole"><Object name="Hidden" active="false"><NotedPole /></Object></Layout>""",
        """<Layout name="Beacon"><PoleControllerTest /></Layout>""",
    ];

    public StageTests() => Enter();

    static bool Shows(string text)
        => World.FindComponents<Label>().Exists(label => WeftText.StripSymbols(label.text).Contains(text));

    [Fact]
    public void A_pole_hears_its_numbers_and_texts_and_shows_its_progress_on_the_bar()
    {
        Receive(
            new VMsgPoleCreated
            {
                ObjId = 2000, Pos = At(22, 33), Prefab = Asset("Pole"), Numbers = new() { [3] = 0 }, Texts = new() { [1] = "망루" }
            },
            new VMsgPoleCreated { ObjId = 2001 },
            new VMsgPoleNumber { ObjId = 2000, Key = 0, Value = 2 },
            new VMsgPoleText { ObjId = 2000, Key = 1, Value = "탑" },
            new VMsgPoleNumber { ObjId = 2001 });
        var pole = World.FindComponents<NotedPole>(includeInactive: true).Single();
        Assert.Equal("3=0 1:망루 0=2 1:탑 ", pole.told);
        Near(new(22, 0, 33), pole.Transform.Position);

        Field.updateUiPole(2, 0.25f);
        var bar = Field.GetShortCut("PoleTest")!.GetComponent<ProgressBar>()!;
        Assert.Equal((0.25f, new Vector4(0, 0, 1, 1)), (bar.value, bar.foreground!.color));
    }

    [Fact]
    public void The_bar_shows_the_pole_nearest_to_the_hero()
    {
        VMsgPoleCreated Pole(uint id, float x, int camp) => new()
        {
            ObjId = id, Pos = At(x, 30), Prefab = Asset("Beacon"), Texts = [],
            Numbers = new() { [(byte)PoleStatus.POLE_CONQUERED] = camp },
        };
        Receive(Pole(2000, 21, camp: 2), Pole(2001, 40, camp: 1));
        Step(2);
        var bar = Field.GetShortCut("PoleTest")!.GetComponent<ProgressBar>()!;
        Assert.Equal((1, new Vector4(0, 0, 1, 1)), (bar.value, bar.foreground!.color));
        Receive(new VMsgPoleNumber { ObjId = 2001, Key = (byte)PoleStatus.POLE_CONQUERYING, Value = 2 });
        Play(1);
        Assert.Equal((1, new Vector4(0, 0, 1, 1)), (bar.value, bar.foreground!.color));
    }

    [Fact]
    public void Timers_news_and_goals_reach_the_hud()
    {
        var monster = AddMonster(22, 33);
        Receive(new VMsgTimer { Tag = "STAGE", Until = 94.5f },
            new VMsgBroadcastMessage { code = 2003, values = ["성문", "이"] },
            new VMsgStageGoals(),
            new VMsgStageGoals { GoalList = new() { [0] = [new() { Step = 0, ObjId = monster.getId, RefId = Capling }] } });
        Step(2);
        // The last digit of the timer may already have changed, so don't check it.
        Assert.True(Shows("1:3") && Shows("성문이 파괴되었습니다."));
        Assert.Single(World.FindComponents<XUIStageGoal>(includeInactive: true));

        Field.StopTimers();
        Play(6);
        Assert.False(Shows("1:2"));
    }

    [Fact]
    public void A_step_is_told_also_when_it_stays_the_same()
    {
        var steps = new List<int>();
        EventManager.VoidDelegate listener = () => steps.Add(Field.GetStepCount());
        Field.addStepCountDelegate(listener);
        Receive(new VMsgSetStepCount { WaveCount = 1 }, new VMsgSetStepCount { WaveCount = 1 });
        Field.delStepCountDelegate(listener);
        Receive(new VMsgSetStepCount { WaveCount = 2 });

        Assert.Equal([1, 1], steps);
        Assert.False(World.Find("GuildSiegeStartPopup").Alive());
    }

    [Fact]
    public void Slow_motion_lasts_until_another_speed_or_another_field()
    {
        Receive(new VMsgTimeScaleCheat { TimeScale = 0.5f }, new VMsgTimeScaleCheat { TimeScale = 0 });
        Step(2);
        Assert.Equal(0.5f, Clock.Scale);

        Enter();
        Assert.Equal(1, Clock.Scale);
    }

    [Fact]
    public void A_camps_points_and_level_are_those_of_its_boss()
    {
        var banner = AddMonster(22, 36, Barkbeast);
        Receive(new VMsgCampPointUp { Camp = MonsterCamp, Value = 5 }, new VMsgCampPointUp { Camp = MonsterCamp, Value = -2 },
            new VMsgCampPointUp { Camp = 9, Value = 7 }, new VMsgPvpFieldExpUp { Camp = MonsterCamp, Level = 2, Exp = 10 });
        var changes = 0;
        banner.expRatio!.onChanged_t += () => changes++;
        Receive(new VMsgPvpFieldExpUp { Camp = MonsterCamp, Level = 2, Exp = 40 });

        Assert.Equal((3, 2, 1), (banner.POINT.value, banner.LEVEL.value, changes));
        Assert.Equal(0.4f, banner.expRatio.ex.Eval(null), 0.001f);
        // The player isn't in the camp that has reached a new level, so he must not be asked to choose equipment for
        // it.
        Assert.DoesNotContain(Errors, error => error.Contains("PvpFieldSelectEquipPopup"));
        Assert.Equal((int)MyCamp, KBattleScript.campId());
    }

    [Fact]
    public void A_field_boss_that_is_gone_leaves_the_target_frame()
    {
        var boss = AddMonster(22, 36, Barkbeast, info => info.Name = "옹이뿔");
        Receive(new VMsgUnitTarget { ObjectId = HeroId, TargetId = boss.getId }, new VMsgBossBattle { Flag = true },
            new VMsgFieldBoss { StageIdx = Meadow, BossIdx = Barkbeast, Alive = true });
        bool IsFramed() => Array.Exists(Field.uiCache.currentTarget, frame => frame.GetComponentBelow<Label>().Alive());
        Assert.True(IsFramed());
        Assert.Equal(Barkbeast, MainDataManager.areaNpcMgr!.FIELD_BOSS!.BOSS_IDX);

        Receive(new VMsgFieldBoss { StageIdx = Meadow, BossIdx = Barkbeast, IsKilled = true });
        Assert.False(IsFramed());
    }

    [Fact]
    public void A_units_text_slot_takes_no_empty_text()
    {
        ushort key = Pivot("Pivot_Top"), text = Pivot("Pivot_Center");
        Receive(new VMsgSetText { ObjId = HeroId, Key = key, Value = text }, new VMsgSetText { ObjId = HeroId, Key = key },
            new VMsgSetText { ObjId = HeroId, Value = key });
        Assert.Equal("Pivot_Center", Hero.text["Pivot_Top"]);
        Assert.DoesNotContain("", Hero.text.Keys);
    }

    [Fact]
    public void A_refused_portal_says_why_and_can_be_tried_again()
    {
        MainDataManager.userInfoMgr!.EnterFieldByMsg("Town", "Gate");
        Receive(new VMsgMoveZoneCanceled());
        MainDataManager.userInfoMgr.EnterFieldByMsg("Town", "Gate");

        Assert.True(Shows("전투 중일 때에는 이용할 수 없습니다."));
        Assert.Equal(2, Sent<CMsgMoveZone>().Count);
    }

    [Fact]
    public void Cut_scenes_do_not_nest_and_only_the_last_action_waits_for_their_end()
    {
        var done = "";
        KBattleScript.CheckCutScene(() => done += "at once ");
        KBattleScript.SetCutSceneMode(true);
        Field.SetCutScene(true);
        KBattleScript.CheckCutScene(() => done += "replaced ");
        KBattleScript.CheckCutScene(KBattleScript.BeginWave);
        KBattleScript.SetCutSceneMode(false);
        KBattleScript.SetCutSceneMode(false);

        Assert.Equal("at once ", done);
        Assert.Equal([true, true, false, false], Sent<CMsgCutScene>().Select(message => message.IsScene));
        Assert.Equal(HeroId, Sent<CMsgTauntAll>().Single().ObjId);
    }
}
