using System.Numerics;
using vq;

namespace Larkfield.Tests.Scene;

public sealed class SteeringTests : SceneTest
{
    static readonly Vector3 Start = new(20, 0, 30);

    [Fact]
    public void A_second_of_the_stick_is_fifteen_steps_shown_smoothly_and_one_stop()
    {
        Enter();
        Down(Key.W);
        var places = new List<float>();
        for (var frame = 0; frame < 59; frame++)
        {
            Step();
            places.Add(Hero.displayPosition.Z);
        }
        Up(Key.W);
        Play(0.5);

        var steps = Sent<CMsgWalkTo>();
        Assert.Equal(15, steps.Count);
        Assert.All(steps, step => Assert.Equal(1, step.FrameCount));
        Assert.All(steps, step => Assert.InRange(step.DAngle, 899, 900));
        Assert.All(steps, step => Assert.InRange(step.WalkSpeed, 4999, 5000));
        Assert.Single(Sent<CMsgStop>());
        var strides = places.Zip(places.Skip(1), (from, to) => to - from).ToList();
        Assert.InRange(strides.Min(), 0.082f, 0.084f);
        Assert.InRange(strides.Max() - strides.Min(), 0, 0.002f);
        Assert.InRange(steps[^1].Y / 1000f - Hero.displayPosition.Z, 0, 0.34f);
    }

    [Fact]
    public void Half_a_push_goes_at_half_the_speed_and_a_long_frame_as_far_as_short_ones()
    {
        Enter();
        Field.mainCamera!.Transform.LocalRotation = Quaternion.Identity;
        Assert.Equal(1, Field.MoveUnit2(0, 50));
        Assert.Equal((2500, 30166), (Sent<CMsgWalkTo>()[0].WalkSpeed, Sent<CMsgWalkTo>()[0].Y));

        Down(Key.W);
        Step(1, 0.21);
        Assert.Equal(4, Sent<CMsgWalkTo>().Count);
        Assert.Equal(30.88f, Hero.displayPosition.Z, 0.01f);
    }

    [Fact]
    public void A_wall_stops_the_hero()
    {
        Enter();
        Receive(new VMsgSetUnitPosRot { ObjId = HeroId, PosInfo = At(28, 20) });
        Field.ChangeCameraLockState2();
        Step();
        Hold(Key.W, 2);

        Assert.InRange(Hero.displayPosition.X, 29, 30);
        Assert.All(Sent<CMsgWalkTo>(), step => Assert.True(step.X < 30_000));
    }

    [Theory, InlineData("rooted"), InlineData("holding"), InlineData("released")]
    public void A_hero_that_may_not_move_only_asks_to_turn(string why)
    {
        Enter();
        if (why == "rooted")
            Receive(new VMsgManualImmovable { ObjId = HeroId });
        KBattleScript.s_immovableFlag = why == "holding";
        KBattleScript.s_immovableCount = why == "released" ? 1 : 0;
        Down(Key.D);
        Step(2);
        Assert.Single(Sent<CMsgRotateTo>());

        // The hero now turns by 45 degrees. The client sends such a large turn immediately, without the usual delay.
        Down(Key.W);
        Step();
        Assert.Equal(2, Sent<CMsgRotateTo>().Count);
        Up(Key.D);
        Up(Key.W);
        Play(0.2);
        Assert.Single(Sent<CMsgStop>());
        Assert.Empty(Sent<CMsgWalkTo>());
        Near(Start, Hero.displayPosition);
    }

    [Theory, InlineData("dialog"), InlineData("screen"), InlineData("text field"), InlineData("cut scene")]
    public void What_comes_in_front_of_the_field_takes_the_keys_and_stops_the_hero(string what)
    {
        Enter();
        Down(Key.W);
        Play(0.2);
        if (what == "dialog")
            PopupManager.showAlertPopup("알림", "잠깐");
        else if (what == "screen")
            MainSceneItem.LoadScenes("UI_Post", true, null, true);
        else if (what == "text field")
            Pointers.Select(Template("Input").Instantiate(World.Find("UI Root (DontDestroy)")));
        else
            KBattleScript.SetCutSceneMode(true);
        Step(5);
        var stoppedAt = Hero.displayPosition;
        Play(0.5);

        Assert.Single(Sent<CMsgStop>());
        Assert.Equal(stoppedAt, Hero.displayPosition);
    }

    [Fact]
    public void A_hero_in_town_idles_sits_and_stands_up_before_walking()
    {
        Enter(Town);
        string Asked() => Tables.animStatesString.First(state => state.Value == Sent<CMsgAnimState>()[^1].State).Key;
        void Grant() => Receive(new VMsgAnimState { ObjId = HeroId, State = Sent<CMsgAnimState>()[^1].State });
        var idleTime = Hero.mgoUnit.animConfig!.idleTime;
        Field.ResetIdle(5);
        Step(1, idleTime + 4.9);
        Assert.Empty(Link.Sent);
        Play(0.2);
        Assert.Matches("^Idle_[234]$", Asked());

        Field.SetIdleEmotion("Sit");
        Assert.Equal("Sit_Start", Asked());
        Grant();
        Play(2);
        Hold(Key.W, 0.1);
        Assert.Equal("Sit_End", Asked());
        Assert.Empty(Sent<CMsgWalkTo>());

        Grant();
        Hold(Key.W, 2);
        Assert.NotEmpty(Sent<CMsgWalkTo>());
    }

    [Theory]
    [InlineData("2", "CMsgAnimState CMsgStop"), InlineData("1", ""), InlineData("99", ""), InlineData("Jump", "CMsgStop")]
    public void Only_an_emotion_that_the_figure_has_is_asked_for(string key, string expected)
    {
        Enter();
        Step(1, 600);   // no idle animation outside of towns, even after 10 minutes
        Field.SetIdleEmotion(key);
        Assert.Equal(expected, string.Join(' ', Link.Sent.Select(message => message.GetType().Name)));
    }
}
