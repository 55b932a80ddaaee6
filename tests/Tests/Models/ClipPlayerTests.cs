using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Models;

public class ClipPlayerTests : EngineTest
{
    class Lamp : Component
    {
        public float alpha = 1;
        public int count = 1;
        public List<string> heard = [];
        void FadeInEnd() => heard.Add("end");
    }

    static ClipTrack Track(string path, string member, string curve)
        => new() { path = path, member = member, curve = Curve.Parse(curve) };

    [Theory]
    [InlineData("0:0 1:10", 0.5f, 5)]
    [InlineData("linear 0:0 1:10 3:0", 2, 5)]
    [InlineData("step 0:1 1:4", 0.99f, 1)]
    [InlineData("step 0:1 1:4", 1, 4)]
    // Between two keyframes with the same value, the curve must not rise above this value.
    [InlineData("0:0 1:10 2:10 3:0", 1.5f, 10)]
    [InlineData("0:3", 7, 3)]
    public void Curves_go_through_their_keys(string text, float time, float value)
        => Assert.Equal(value, Curve.Parse(text).Evaluate(time), 0.01f);

    [Theory]
    [InlineData("0:0 1")]
    [InlineData("1:0 0:1")]
    [InlineData("round 0:0")]
    public void Curves_that_make_no_sense_are_refused(string text) => Assert.Throws<FormatException>(() => Curve.Parse(text));

    [Fact]
    public void A_clip_moves_places_members_and_flags_and_calls_methods_at_its_end()
    {
        var o = new SceneObject("Fade", active: false);
        var lamp = o.AddComponent<Lamp>();
        var end = new SceneObject("End", o, active: false);
        var player = o.AddComponent<ClipPlayer>();
        var finished = 0;
        player.onFinished.Add(() => finished++);
        player.clip = new()
        {
            length = 1,
            tracks =
            [
                Track("", "alpha", "linear 0:0 1:1"), Track("", "Lamp.count", "linear 0:0 1:8"), Track("", "turnY",
                    "linear 0:0 1:90"), Track("End", "active", "step 0:false 0.9:true")
            ],
            events = [new() { time = 1, method = "FadeInEnd" }],
        };
        o.SetActive(true);
        Assert.Equal(0, lamp.alpha);   // Before its first step, the clip must already show its first pose.
        player.Step(0.5f);
        Assert.Equal((0.5f, 4, false), (lamp.alpha, lamp.count, end.ActiveSelf));
        Assert.Equal(45, o.Transform.LocalEuler.Y, 0.1f);
        player.Step(0.6f);
        Assert.True(end.ActiveSelf);
        Assert.Equal((1, 1, false), (lamp.heard.Count, finished, player.IsPlaying));
        o.SetActive(false);
        o.SetActive(true);
        Assert.Equal((0f, true), (lamp.alpha, player.IsPlaying));
    }

    [Fact]
    public void A_track_that_leads_nowhere_is_named_and_the_others_play()
    {
        var o = new SceneObject("Fade");
        var lamp = o.AddComponent<Lamp>();
        o.AddComponent<ClipPlayer>().Play(new AnimationClip
        {
            length = 1, tracks = [Track("Gone", "alpha", "0:0"), Track("", "alpha", "0:0.25")]
        });
        Assert.Equal(0.25f, lamp.alpha);
        Assert.Contains(LogLines, l => l.Text.Contains("Gone alpha"));
    }

    [Fact]
    public void A_path_leads_smoothly_through_its_points_and_says_when_it_is_over()
    {
        var path = new SceneObject("Path", active: false).AddComponent<PathPlayer>();
        path.Transform.LocalPosition = new(0, 10, 0);
        path.moved = new SceneObject("Camera").Transform;
        path.points =
        [
            new() { at = Vector3.Zero }, new() { at = new(4, 0, 0), turn = new(0, 90, 0), seconds = 1 }, new()
            {
                at = new(8, 0, 0), turn = new(0, 270, 0), seconds = 1
            }
        ];
        var finished = 0;
        path.onFinished.Add(() => finished++);
        path.Object.SetActive(true);
        Step(2, 0.5);
        Assert.Equal(new Vector3(4, 10, 0), path.moved.Position);
        Assert.Equal(90, path.moved.Euler.Y, 0.1f);
        path.Pause();
        Step(4, 0.5);
        Assert.Equal(4, path.moved.Position.X, 0.01f);
        path.Play();
        Step(3, 0.5);
        Assert.Equal((8f, 1, false), (path.moved.Position.X, finished, path.IsPlaying));
    }

    [LayoutData]
    class Waiting : StateAction
    {
        public int frames = 2;
        int left;
        public override void Reset() => left = frames;
        public override void Update() { if (--left <= 0) Finish(); }
    }

    class Stage : Component
    {
        public string seen = "";
        void Load(Component what) => seen += what.Name;
    }

    [Fact]
    public void A_state_machine_goes_on_when_all_actions_are_finished_or_an_event_asks_for_it()
    {
        var stage = new SceneObject("Stage").AddComponent<Stage>();
        var machine = new SceneObject("Machine", active: false).AddComponent<StateMachine>();
        machine.states =
        [
            new() { name = "Begin", actions = [new Waiting(), new CallAction { target = stage, method = "Load",
                argument = new SceneObject("Hero").Transform }], next = [new() { to = "Talk" }] },
            new() { name = "Talk", actions = [new Waiting { frames = 1000 }],
                next = [new() { on = "Skip", to = "Begin" }, new() { to = "Begin" }] },
        ];
        machine.Object.SetActive(true);
        Step();
        Assert.Equal(("Begin", "Hero"), (machine.CurrentState, stage.seen));
        Step();
        Assert.Equal("Talk", machine.CurrentState);
        machine.SendEvent("Unknown");
        machine.SendEvent("Skip");
        Step();
        Assert.Equal(("Begin", "HeroHero"), (machine.CurrentState, stage.seen));
    }

    class Leading : StateAction
    {
        public override void Enter() => Machine.SendEvent("Skip");
    }

    [Fact]
    public void A_state_that_is_left_while_it_is_entered_starts_nothing_more()
    {
        var (machine, late) = (new SceneObject("Machine", active: false).AddComponent<StateMachine>(), new Counting());
        machine.states =
        [
            new() { name = "Begin", actions = [new Leading(), late], next = [new() { on = "Skip", to = "End" }] },
            new() { name = "End" }
        ];
        machine.Object.SetActive(true);
        Assert.Equal(("End", 0), (machine.CurrentState, late.entered));
    }

    class Counting : StateAction
    {
        public int entered;
        public override void Enter() => entered++;
    }

    [Fact]
    public void A_wheel_turns_all_the_way_round_about_x()
    {
        var player = new SceneObject("Wheel").AddComponent<ClipPlayer>();
        player.Play(new AnimationClip { length = 1, tracks = [Track("", "turnX", "linear 0:0 1:360")] });
        for (var frame = 1; frame < 60; frame++)
        {
            Step();
            Assert.Equal(1,
                MathF.Abs(Quaternion.Dot(Angles.ToRotation(new(frame * 6, 0, 0)), player.Transform.LocalRotation)), 0.001f);
        }
    }
}
