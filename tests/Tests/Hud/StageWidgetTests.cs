using vq;

namespace Larkfield.Tests.Hud;

public sealed class StageWidgetTests : WidgetTest
{
    const string Cast = Root + "Field/BottomCenter/Casting/Bar", Goals = Root + "StageQuestInfo/BesideMap/Goals";

    public StageWidgetTests() => Enter();

    static VMsgCastingStart Casting(uint id)
        => new() { EffId = id, Duration = Ms(2000), CastingTemplate = Pivot("CastingBar"), Text = "따는 중" };

    [Fact]
    public void The_casting_bar_fills_waits_for_its_own_end_and_hides()
    {
        Receive(Casting(1));
        Play(1);
        Assert.Equal(0.5, Get<ProgressBar>(Cast).value, 0.02);
        Receive(new VMsgCastingCanceled { EffId = 1, Text = "취소" });
        Assert.Equal((0, "취소"), (Get<ProgressBar>(Cast).value, Read(Cast + "/Text")));

        Receive(Casting(2), new VMsgCastingDone { EffId = 1, Text = "늦은 완료" });
        Play(3);
        Assert.Equal((1, "따는 중"), (Get<ProgressBar>(Cast).value, Read(Cast + "/Text")));
        Receive(new VMsgCastingDone { EffId = 2, Text = "완료" });
        Play(0.4);
        Assert.Equal("완료", Read(Cast + "/Text"));
        Play(0.2);
        Assert.Null(World.Find(Cast));
    }

    [Fact]
    public void A_cast_ends_with_its_field()
    {
        Receive(Casting(1));
        Enter();
        Assert.Null(World.Find(Cast));
    }

    [Fact]
    public void Goals_follow_their_units_and_the_step_and_lead_on_to_the_next()
    {
        var (first, second) = (AddMonster(5, 5), AddMonster(9, 5, Barkbeast));
        var goals = new[] { Goal(0, 7, Capling), Goal(1, first.getId, Capling), Goal(2, second.getId, Barkbeast) };
        Receive(new VMsgStageGoals { GoalList = new() { [1] = [.. goals] } });
        string States() => string.Join(' ', Find(Goals).Children
            .Select(entry => ((string[])["Open", "Current", "Done"]).Single(state => entry.Find(state)!.ActiveSelf)));
        Assert.Equal("Done Open Open", States());
        Click($"{Goals}/1GOAL{first.getId}");
        Assert.Equal("종달벌이 아직 시작되지 않았습니다.", Read("ToastAlertPopup/Body/Text"));

        Receive(new VMsgSetStepCount { WaveCount = 1 });
        Click($"{Goals}/1GOAL{first.getId}");
        Assert.Equal(("Done Current Open", true), (States(), TraceUtil.CheckTrace(Capling)));
        Receive(new VMsgObjectDestroyed { ObjectId = first.getId });
        Assert.Equal(("Done Done Open", true), (States(), TraceUtil.CheckTrace(Barkbeast)));
        Receive(new VMsgObjectDestroyed { ObjectId = second.getId });
        Assert.Equal(("Done Done Done", false), (States(), Field.IsAutoTracking()));
    }

    static GoalInfo Goal(byte step, uint id, int monster) => new() { Step = step, ObjId = id, RefId = monster };

    [Fact]
    public void The_next_step_may_come_before_the_last_ones_monster_is_taken_away()
    {
        var (first, second) = (AddMonster(5, 5), AddMonster(9, 5, Barkbeast));
        Receive(new VMsgSetStepCount { WaveCount = 1 },
            new VMsgStageGoals { GoalList = new() { [1] = [Goal(1, first.getId, Capling)] } });
        Click($"{Goals}/1GOAL{first.getId}");
        Assert.True(TraceUtil.CheckTrace(Capling));
        var fallen = Goal(1, first.getId, Capling);
        fallen.Done = true;
        Receive(new VMsgSetStepCount { WaveCount = 2 },
            new VMsgStageGoals { GoalList = new() { [1] = [fallen], [2] = [Goal(2, second.getId, Barkbeast)] } });
        Receive(new VMsgObjectDestroyed { ObjectId = first.getId });
        Assert.Equal((false, true), (TraceUtil.CheckTrace(Capling), TraceUtil.CheckTrace(Barkbeast)));
    }

    [Fact]
    public void A_hero_who_hunts_by_himself_goes_on_when_a_step_ends()
    {
        var last = AddMonster(5, 5);
        Receive(new VMsgSetStepCount { WaveCount = 1 },
            new VMsgStageGoals { GoalList = new() { [1] = [Goal(1, last.getId, Capling)] } });
        Field.SetAutoAttack(PlayerAutoMode.AUTO, stopTracking: false);
        Receive(new VMsgObjectDestroyed { ObjectId = last.getId });
        Assert.Equal(PlayerAutoMode.AUTO, Field.getNowAttackMode());
    }

    [Fact]
    public void Announcements_stack_up_and_the_oldest_goes()
    {
        var panel = Find(Root + "Field/TopCenter/Lane/Broadcast");
        Receive([.. ((string[])["하나", "둘", "셋", "넷"]).Select(what => new VMsgBroadcastMessage { code = 2003, values = [what] })]);
        Play(0.6);
        Assert.Equal([("셋 파괴되었습니다.", -36), ("넷 파괴되었습니다.", 0)],
            panel.Children.Select(line => (line.GetComponentBelow<Label>()!.text, (int)line.Transform.LocalPosition.Y)));
        Play(6);
        Assert.Empty(panel.Children);
        Receive(new VMsgBroadcastMessage { code = 2004, values = ["2"] });
        Assert.Single(panel.Children);
    }

    [Fact]
    public void What_has_ended_while_a_screen_hid_the_hud_is_gone()
    {
        var hud = Find(Root + "BattleMode").Parent!;
        Receive(new VMsgTimer { Tag = "STAGE", Until = 3 }, new VMsgBroadcastMessage { code = 2004, values = ["2"] });
        Play(0.2);
        hud.SetActive(false);
        Receive(new VMsgBroadcastMessage { code = 2004, values = ["1"] });
        Play(4);
        hud.SetActive(true);
        Play(0.2);
        Assert.Null(World.Find(Root + "BattleMode/TopCenter/Timer/Plate"));
        Assert.Empty(Find(Root + "Field/TopCenter/Lane/Broadcast").Children);
    }

    [Fact]
    public void The_timer_answers_to_its_tag_only()
    {
        const string Plate = Root + "BattleMode/TopCenter/Timer/Plate";
        Receive(new VMsgTimer { Tag = "OTHER", Until = 30 });
        Assert.Null(World.Find(Plate));
        Receive(new VMsgTimer { Tag = "STAGE", Until = 30 }, new VMsgTimer { Tag = "STAGE", Until = 90.5f });
        Play(1);
        Assert.Equal("1:29", Read(Plate + "/Time"));
        var hud = World.Find(Root + "BattleMode")!;
        hud.SetActive(false);   // The HUD is hidden, as when another screen covers it. The timer must keep running.
        Play(10);
        hud.SetActive(true);
        Play(0.1);
        Assert.Equal("1:19", Read(Plate + "/Time"));
        Field.uiCache.timers[0].StopTimer();
        Assert.Null(World.Find(Plate));
    }

    [Theory]
    [InlineData("000", "12", 5, -2.7f, 2.7f)]
    [InlineData("", "-5", 1, -1.05f, -0.05f)]
    public void A_bitmap_text_is_centred_and_skips_what_its_strip_lacks(
        string prefix, string text, int quads, float left, float right)
    {
        var digits = Put($"""<BitmapTextAtlas /><BitmapTextMesh atlas="." prefix="{prefix}" />""")
            .GetComponent<BitmapTextMesh>()!;
        digits.text = "999999";
        digits.text = text;
        var mesh = digits.GetComponent<MeshRenderer>()!.Mesh!;
        Assert.Equal((quads * 4, quads * 6), (mesh.VertexCount, mesh.IndexCount));
        Near(new(left, -0.5f, 0), mesh.Vertices[0].Position, 0.001f);
        Near(new(right, 0.5f, 0), mesh.Vertices[^2].Position, 0.001f);
        Assert.Equal((text[^1] - '0' + 1) / 10f, mesh.Vertices[^2].UV.X, 3);
        digits.Object.Destroy();
        Assert.False(mesh.Alive());
    }
}
