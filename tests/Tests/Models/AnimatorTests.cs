using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Models;

/// <summary>Tests the animator with a figure of two bones, "Hip" and "Arm". The clips rotate the arm about z by some
/// degrees.</summary>
public class AnimatorTests : EngineTest
{
    static readonly List<string> heard = [];

    class Listener : Component
    {
        void Say(string text) => heard.Add(text);
        void Count(int number) => heard.Add($"{number}");
    }

    [LayoutData]
    class Watch : AnimationMark
    {
        public override void OnEnter(Animator animator) => heard.Add("enter");
        public override void OnLeave(Animator animator) => heard.Add("leave");
    }

    static AnimatorTests() => TypeTable.Add(typeof(AnimatorTests).Assembly);

    readonly SceneObject figure;
    readonly Transform arm;
    readonly Animator animator;

    public AnimatorTests()
    {
        heard.Clear();
        figure = new("Figure", active: false);
        arm = new SceneObject("Arm", new SceneObject("Hip", figure)).Transform;
        figure.AddComponent<Listener>();
        animator = figure.AddComponent<Animator>();
    }

    // Creates a clip that keeps the arm at one angle or, with `to`, rotates it from one angle to another.
    static AnimationClip Clip(string name, float degrees, float? to = null, float length = 1, bool loop = true,
        params ClipEvent[] events)
    {
        var steps = (int)(length * AnimationClip.PosesPerSecond);
        return new()
        {
            Name = name, length = length, loop = loop, events = events, rotatedBones = ["Arm"],
            rotations = [.. Enumerable.Range(0, steps + 1)
                .Select(i => Angles.ToRotation(new(0, 0, float.Lerp(degrees, to ?? degrees, i / (float)steps))))],
        };
    }

    static AnimationState State(string name, params AnimationTransition[] next) => new() { name = name, clip = name, transitions = next };

    void Use(AnimationState[] states, AnimationClip[] clips, string[]? floats = null, string[]? bools = null,
        string[]? triggers = null, AnimationTransition[]? always = null)
    {
        animator.Controller = new()
        {
            Name = "Test", clips = clips, floats = floats ?? [], bools = bools ?? [], triggers = triggers ?? [],
            layers = [new() { states = states, transitions = always ?? [] }],
        };
        figure.SetActive(true);
    }

    float ArmTurn => arm.LocalEuler.Z > 180 ? arm.LocalEuler.Z - 360 : arm.LocalEuler.Z;
    static int Hash(string name) => Animator.StringToHash(name);

    [Fact]
    public void Names_have_the_same_number_everywhere()
    {
        Assert.Equal(0, Hash(""));
        Assert.Equal(Hash("Locomotion"), Hash(string.Concat("Loco", "motion")));
        // This value must never change, because stored data depends on it.
        Assert.Equal(1_989_750_836, Hash("Locomotion"));
        Assert.Equal(5, new[] { "Ride", "Sit_Loop", "Sit_Start", "Vertical", "BattleMode" }.Select(Hash).Distinct().Count());
    }

    [Fact]
    public void A_cross_fade_leads_from_one_pose_to_the_other_and_reports_the_old_state_until_then()
    {
        Use([State("Down"), State("Up")], [Clip("Down", 0), Clip("Up", 80)]);
        animator.Play(Hash("Up"), 0.4f);
        Assert.Equal(Hash("Down"), animator.CurrentState());
        animator.Step(0.2f);
        Assert.Equal(40, ArmTurn, 1f);
        Assert.Equal(Hash("Down"), animator.CurrentState());
        animator.Step(0.2f);
        Assert.Equal(80, ArmTurn, 0.1f);
        Assert.Equal(Hash("Up"), animator.CurrentState());
        animator.Play(Hash("Down"));   // Without a fade, the new pose must appear immediately.
        animator.Step(0);
        Assert.Equal(0, ArmTurn, 0.1f);
    }

    [Fact]
    public void A_fade_that_is_interrupted_goes_on_from_where_the_pose_is()
    {
        Use([State("Down"), State("Up"), State("Back")], [Clip("Down", 0), Clip("Up", 80), Clip("Back", -60)]);
        animator.Play("Up", 0.4f);
        animator.Step(0.2f);
        animator.Play("Back", 0.4f);
        animator.Step(0.001f);
        Assert.Equal(40, ArmTurn, 1f);   // The new fade must start from the present pose, without a jump.
        animator.Step(1);
        Assert.Equal(-60, ArmTurn, 0.1f);
        Assert.False(animator.IsFading());
    }

    [Fact]
    public void A_state_goes_on_when_it_is_played_again_and_starts_over_when_told_to()
    {
        Use([State("Swing")], [Clip("Swing", 0, 90, length: 1, loop: false)]);
        animator.Step(0.5f);
        animator.Play("Swing", 0.2f);
        Assert.Equal(0.5f, animator.CurrentTime(), 0.01f);
        animator.Play("Swing", 0, from: 0);
        animator.Step(0.1f);
        Assert.Equal(9, ArmTurn, 1f);
        animator.Step(5);   // The clip must stay at its last pose.
        Assert.Equal(90, ArmTurn, 0.1f);
    }

    [Fact]
    public void Parameters_blend_clips_and_can_take_their_time()
    {
        var walk = new AnimationState
        {
            name = "Locomotion", by = "Vertical", children =
            [
                new() { clip = "Idle" }, new() { clip = "Walk", at = 0.5f }, new() { clip = "Run", at = 1 }
            ]
        };
        Use([walk], [Clip("Idle", 0), Clip("Walk", 40), Clip("Run", 60)], floats: ["Vertical"]);
        foreach (var (speed, turn) in new[] { (-1f, 0f), (0.25f, 20f), (0.75f, 50f), (3f, 60f) })
        {
            animator.SetFloat(Hash("Vertical"), speed);
            animator.Step(0);
            Assert.Equal(turn, ArmTurn, 0.5f);
        }
        animator.SetFloat("Vertical", 1, seconds: 2);
        animator.Step(1);
        Assert.Equal(2, animator.GetFloat("Vertical"), 0.01f);
        animator.Step(1.5f);
        Assert.Equal(1, animator.GetFloat("Vertical"));
    }

    [Fact]
    public void Steps_are_taken_by_time_by_flags_and_by_triggers_which_they_use_up()
    {
        Use([State("Idle"), State("Hit", new AnimationTransition { to = "Idle", after = 1, fade = 0 }),
            State("Ride", new AnimationTransition { to = "Idle", when = ["!Ride"], fade = 0 })],
            [Clip("Idle", 0), Clip("Hit", 30, loop: false), Clip("Ride", 60)], bools: ["Ride"], triggers: ["Hit"],
            always: [new() { to = "Hit", when = ["Hit"], fade = 0 }, new() { to = "Ride", when = ["Ride"], fade = 0 }]);
        animator.SetTrigger("Hit");
        animator.Step(0.1f);
        Assert.Equal(Hash("Hit"), animator.CurrentState());
        animator.Step(1);
        Assert.Equal(Hash("Idle"), animator.CurrentState());
        animator.Step(0.1f);
        Assert.Equal(Hash("Idle"), animator.CurrentState());
        animator.SetBool("Ride", true);
        animator.Step(0.1f);
        Assert.Equal(Hash("Ride"), animator.CurrentState());
        animator.SetBool("Ride", false);
        animator.Step(0.1f);
        Assert.Equal(Hash("Idle"), animator.CurrentState());
    }

    [Fact]
    public void Events_come_once_each_round_with_their_argument_and_only_from_the_newest_state()
    {
        Use([State("Walk"), State("Stand")],
            [Clip("Walk", 0, events: [new() { time = 0, method = "Say", text = "left" },
                new() { time = 0.5f, method = "Count", number = 2 }]), Clip("Stand", 0,
                    events: new ClipEvent { time = 0, method = "Say", text = "stand" })]);
        for (var i = 0; i < 20; i++)
            animator.Step(0.1f);
        Assert.Equal(["left", "2", "left", "2", "left"], heard);
        heard.Clear();
        animator.Play("Stand", 2);
        animator.Step(0.6f);
        Assert.Equal(["stand"], heard);
    }

    [Fact]
    public void Marks_hear_when_their_state_begins_and_ends()
    {
        Use([new() { name = "Locomotion", clip = "A", marks = ["Watch"] }, State("A")], [Clip("A", 0)]);
        animator.Step(0.1f);
        animator.Play("A", 0.2f);
        animator.Step(0.1f);
        animator.Play("Locomotion", 0.2f);
        animator.Step(0.1f);
        Assert.Equal(["enter", "leave", "enter"], heard);
    }

    [Fact]
    public void A_set_replaces_clips_of_the_shared_controller_and_can_be_taken_off_again()
    {
        Use([State("Idle"), State("Run")], [Clip("Idle", 10), Clip("Run", 20)]);
        var shared = animator.Controller;
        animator.Controller = new AnimationSet { controller = shared, prefix = "Cat_", clips = [Clip("Cat_Idle", 70)] };
        animator.Step(0);
        Assert.Equal(70, ArmTurn, 0.1f);
        animator.Play("Run");
        animator.Step(0);
        Assert.Equal(20, ArmTurn, 0.1f);
        animator.Controller = new AnimationSet { controller = shared, clips = [Clip("Idle", 70)], otherwise = "Idle" };
        animator.Play("Run");
        animator.Step(0);
        Assert.Equal(70, ArmTurn, 0.1f);
        animator.Controller = shared;
        animator.Step(0);
        Assert.Equal(10, ArmTurn, 0.1f);
    }

    [Fact]
    public void A_change_of_the_set_goes_on_in_the_same_state_and_eases_into_the_new_pose()
    {
        Use([State("Idle"), State("Run")], [Clip("Idle", 10), Clip("Run", 20)], floats: ["Speed"]);
        animator.Play("Run", from: 0.2f);
        animator.SetFloat("Speed", 3);
        animator.Step(0.1f);
        animator.ChangeSet(new AnimationSet { controller = animator.Controller, prefix = "Cat_", clips = [Clip("Cat_Run", 70)] });
        animator.Step(0);
        Assert.Equal(20, ArmTurn, 0.1f);
        animator.Step(0.15f);
        Assert.InRange(ArmTurn, 25, 65);
        animator.Step(0.3f);
        animator.Step(0);
        Assert.Equal(70, ArmTurn, 0.1f);
        Assert.Equal((Hash("Run"), 3), (animator.CurrentState(), animator.GetFloat("Speed")));
        Assert.Equal(0.75f, animator.CurrentTime(), 0.01f);
    }

    [Fact]
    public void What_the_controller_does_not_know_is_ignored_and_logged_once()
    {
        Use([State("Idle")], [Clip("Idle", 0)]);
        for (var i = 0; i < 3; i++)
        {
            animator.Play("Fly");
            animator.SetBool("Wings", true);
        }
        Assert.Equal(0, animator.GetFloat("Wings"));
        Assert.Equal(2, LogLines.Count(l => l.Text.Contains("Figure: the controller Test has no")));
        // An animator without a controller must simply do nothing.
        new SceneObject("Bare").AddComponent<Animator>().Play("Idle");
    }

    [Fact]
    public void It_moves_in_every_frame_and_starts_anew_when_it_is_shown_again()
    {
        Use([State("Idle"), State("Up")], [Clip("Idle", 5), Clip("Up", 80)], floats: ["Vertical"]);
        animator.Play("Up", 0.1f);
        animator.SetFloat("Vertical", 1);
        Step(20);
        Assert.Equal(80, ArmTurn, 0.1f);
        animator.Speed = 0;
        var time = animator.CurrentTime();
        Step(5);
        Assert.Equal(time, animator.CurrentTime());
        figure.SetActive(false);
        figure.SetActive(true);
        Assert.Equal((Hash("Idle"), 0f), (animator.CurrentState(), animator.GetFloat("Vertical")));
    }

    [Fact]
    public void Bones_that_no_clip_moves_keep_their_place_and_rebinding_finds_new_ones()
    {
        Use([State("Idle"), State("Up")], [Clip("Idle", 0), Clip("Up", 80)]);
        arm.LocalPosition = new(1, 2, 3);
        animator.Play("Up");
        animator.Step(0);
        // A bone that other code has moved must return to its rest position.
        Assert.Equal(new Vector3(0, 0, 0), arm.LocalPosition);
        arm.Object.Destroy();
        animator.Step(0);
        var other = new SceneObject("Arm", figure);
        animator.Rebind();
        animator.Play("Up");
        animator.Step(0);
        Assert.Equal(80, other.Transform.LocalEuler.Z, 0.1f);
    }

    [Fact]
    public void A_long_step_catches_up_through_the_states_that_ended_meanwhile()
    {
        Use([State("Start", new AnimationTransition { to = "Loop", after = 1 }), State("Loop")],
            [Clip("Start", 0, loop: false), Clip("Loop", 0, to: 80)]);
        animator.Step(3.5f);
        Assert.Equal((Hash("Loop"), false), (animator.CurrentState(), animator.IsFading()));
        Assert.Equal(40, ArmTurn, 0.5f);
    }

    [Fact]
    public void One_that_hides_itself_by_an_event_costs_the_next_one_no_frame()
    {
        Use([State("Idle")], [Clip("Idle", 0, events: new ClipEvent { time = 0.05f, method = "Say", text = "" })]);
        var other = figure.Instantiate().GetComponent<Animator>()!;
        figure.AddComponent<Hider>();
        Step(30);
        Assert.False(figure.ActiveSelf);
        Assert.Equal(0.5f, other.CurrentTime(), 0.001f);
    }

    class Hider : Component
    {
        void Say(string text) => Object.SetActive(false);
    }
}
