/*
 * Checks how units move on screen in answer to movement messages, and how the walks in
 * currentTracking follow one another. Apply handles a message at once, whereas gliding and turning
 * happen in the frames that Step runs, so the checks depend on the time that has passed. The
 * server position in serverPosInfo is kept apart from the displayed one, and compact steps add to
 * it. Points in messages are in millimetres and angles in tenths of a degree: a DAngle of 0 shows
 * as 90 degrees, 900 as 0 and 1800 as 270.
 */
using System.Numerics;
using vq;

namespace Larkfield.Tests.Units;

public class MovementTests : FieldObjectTest
{
    static VMsgUnitMove Move(ZUnitObject unit, PosInfo to, ushort milliseconds)
        => new() { ObjId = unit.getId, Pos = to, Duration = milliseconds };

    [Fact]
    public void A_full_move_glides_and_turns_over_its_duration()
    {
        var unit = Add(4, 2);
        Assert.Equal(90, unit.angle, 0.1f);
        Apply(new VMsgUnitMoveStart { ObjId = unit.getId, Pos = At(4, 4, 900), Duration = 400 });
        // Half of the 400 ms passes, so the unit is halfway between z = 2 and z = 4 and halfway
        // between 90 and 0 degrees.
        Step(2, 0.1);
        Near(new(4, 0, 3), unit.displayPosition);
        Assert.Equal(45, unit.angle, 0.1f);

        Apply(Move(unit, At(6, 3, 1800), 200));   // The new move must start from the displayed position.
        Step(1, 0.1);
        Near(new(5, 0, 3), unit.displayPosition);
        Step(2, 0.1);
        Near(new(6, 0, 3), unit.displayPosition);
        Assert.Equal(270, unit.angle, 0.1f);
    }

    /// <summary>
    /// Holds, for each message type, the duration of its step in seconds, the expected change of
    /// height in millimetres, and 1 if the step turns the unit.
    /// </summary>
    public static TheoryData<string, double, int, int> Steps => new()
    {
        { nameof(VMsgUnitMoveFirst_Simple_TICK), 0.033, 0, 0 },
        { nameof(VMsgUnitMoveFirst_Simple_MOVE_TICK), 0.05, 0, 0 },
        { nameof(VMsgUnitMove_Simple_TICK), 0.033, 0, 0 },
        { nameof(VMsgUnitMove_Simple_MOVE_TICK), 0.05, 0, 0 },
        { nameof(VMsgUnitMove_By10_TICK), 0.033, -10, 1 },
        { nameof(VMsgUnitMove_By10_MOVE_TICK), 0.05, -10, 1 },
    };

    [Theory, MemberData(nameof(Steps))]
    public void A_compact_step_adds_signed_bytes_to_the_server_position(string kind, double seconds, int dz, int turn)
    {
        var unit = Add(4, 2, info => info.PosL.DAngle = short.MaxValue);
        var type = typeof(VMsgUnitMove).Assembly.GetType("vq." + kind)!;
        var step = (IServerMessage)Activator.CreateInstance(type)!;
        type.GetField("ObjId")!.SetValue(step, unit.getId);
        // The bytes are signed and count units of 10 mm: 0x80 is -128 and gives -1280, 0x7F gives
        // 1270 and 0xFF gives -10. A type that lacks one of the fields skips it. The turn of 1
        // takes the angle past short.MaxValue, so it must wrap.
        foreach (var (field, value) in ((string, byte)[])[("DX10", 0x80), ("DY10", 0x7F), ("DZ10", 0xFF), ("DDAngle", 1)])
            type.GetField(field)?.SetValue(step, value);

        Apply(step);

        Assert.Equal(new GPoint(4000 - 1280, 2000 + 1270, dz), unit.serverPosInfo.Point);
        Assert.Equal(turn == 0 ? short.MaxValue : short.MinValue, unit.serverPosInfo.DAngle);
        Step(1, seconds / 2);
        Near(new(4 - 0.64f, 0, 2 + 0.635f), unit.displayPosition);
    }

    [Fact]
    public void Placing_and_turning_leave_the_server_position_for_the_next_step()
    {
        var unit = Add(4, 2);
        Apply(new VMsgSetUnitPos { ObjId = unit.getId, Point = Point(8, 6) });
        Near(new(8, 0, 6), unit.displayPosition);
        Apply(new VMsgSetUnitPosRot { ObjId = unit.getId, PosInfo = At(9, 6, 1800) });
        Assert.Equal(270, unit.angle, 0.1f);
        Apply(new VMsgRotateTo { ObjId = unit.getId, DAngle = -900 });
        Step();
        Assert.Equal(180, unit.angle, 0.1f);

        // The step of 10 times 10 mm starts from the server position, still (4, 2), and not from
        // (9, 6), where the unit was placed.
        Apply(new VMsgUnitMove_Simple_TICK { ObjId = unit.getId, DX10 = 10 });
        Step(3);
        Near(new(4.1f, 0, 2), unit.displayPosition);
    }

    [Fact]
    public void The_echo_of_the_own_steering_moves_only_the_server_position()
    {
        // This unit has the hero's player and camp but another id. Its move is displayed, while
        // the hero's is not.
        var second = AddHero(change: info => info.ObjId = 900);
        var hero = AddHero();
        foreach (var unit in (ZUnitObject[])[hero, second])
        {
            Apply(new VMsgWalkSpeed { ObjId = unit.getId, Value = 4000 },
                new VMsgMyUnitMove { ObjId = unit.getId, Pos = At(3, 2), Duration = 50 });
        }
        Step(30);
        Assert.Equal(Point(3, 2), hero.serverPosInfo.Point);
        Near(new(2, 0, 2), hero.displayPosition);
        Near(new(3, 0, 2), second.displayPosition);

        // The unit has arrived, but keeps its speed until the server resets it.
        Assert.Equal(4000, second.mgoUnit.walkSpeed);
        Apply(new VMsgWalkSpeed { ObjId = second.getId });
        Assert.Equal((0, false), (second.mgoUnit.walkSpeed, second.isMyUnItMove));
    }

    [Fact]
    public void A_hidden_unit_is_placed_at_once()
    {
        var unit = Add(change: info => info.SHOW_ALWAYS = false);
        // Without SHOW_ALWAYS the move skips its duration of 1000 ms: no frame runs before the
        // check.
        Apply(Move(unit, At(7, 2), 1000));
        Near(new(7, 0, 2), unit.displayPosition);
    }

    [Fact]
    public void The_walk_animation_stops_when_moves_stop_coming()
    {
        var unit = Add();
        Apply(new VMsgWalkSpeed { ObjId = unit.getId, Value = 3000 }, Move(unit, At(4.1f, 2), 50));
        // The move ends after 50 ms, but the speed is still set at 120 ms and gone by 240 ms.
        // Short pauses between moves therefore don't interrupt the walk.
        Step(3, 0.04);
        Assert.Equal(3000, unit.mgoUnit.walkSpeed);
        Step(3, 0.04);
        Assert.Equal(0, unit.mgoUnit.walkSpeed);
    }

    [Fact]
    public void A_long_walk_over_the_bridge_keeps_the_feet_on_it()
    {
        var unit = Add(33, 21.5f);
        foreach (var goal in (GPoint[])[Point(46, 21.5f, 4), Point(59, 21.5f)])
        {
            Apply(new VMsgUnitLongWalk { ObjId = unit.getId, Target = goal, Speed = 6500, Ticks = 40 });
            for (var frame = 0; frame < 121; frame++)
            {
                Step();
                var (x, y) = (unit.displayPosition.X, unit.displayPosition.Y);
                // The ramps rise by 1 m every 2 m, from x = 35 and from x = 58, up to the deck at
                // 4 m. At x = 39, for example, min(4, 19) / 2 gives 2 m.
                Assert.Equal(Math.Clamp(Math.Min(x - 35, 58 - x) / 2, 0, 4), y, 0.25f);
            }
            Near(goal.ToWorldPosition(), unit.displayPosition);
        }
    }

    [Theory]
    [InlineData(6.5f, 6)]
    // The end point is more than a metre away from where the unit is displayed, so the unit jumps there.
    [InlineData(8, 8)]
    public void The_end_of_a_long_walk_stops_the_unit(float endX, float shownX)
    {
        var unit = Add(4, 2);
        Apply(new VMsgUnitLongWalk { ObjId = unit.getId, Target = Point(12, 2), DAngle = 10, Speed = 4000, Ticks = 40 });
        Step(5, 0.1);
        Apply(new VMsgUnitLongWalkEnd { ObjId = unit.getId, Target = Point(endX, 2) });
        Step(5, 0.1);
        Near(new(shownX, 0, 2), unit.displayPosition);
        Assert.Equal((0, 10), (unit.mgoUnit.walkSpeed, unit.serverPosInfo.DAngle));
    }

    [Fact]
    public void A_stroll_and_a_dash_take_their_time_from_their_speed()
    {
        var unit = Add(4, 2);
        Apply(new VMsgUnitIdleTo { ObjId = unit.getId, Target = Point(2, 2), Speed = 1000 });
        Step(1, 0.5);
        Near(new(3.5f, 0, 2), unit.displayPosition);
        Assert.Equal((270, 1000), (MathF.Round(unit.angle), unit.mgoUnit.walkSpeed));

        Apply(new VMsgUnitShortMove { ObjId = unit.getId, Target = Point(9.5f, 2), DistancePerTick = 400 });
        // The unit sets off from x = 3.5. A tick is 1/30 s, so 400 mm per tick make 12 m/s, and
        // 0.25 s cover 3 m.
        Step(1, 0.25);
        Near(new(6.5f, 0, 2), unit.displayPosition);
    }

    [Theory]
    [InlineData(4)]
    [InlineData(6)]
    public void A_move_at_speed_0_arrives_at_once(float x)
    {
        ZUnitObject stroller = Add(4, 2), dasher = Add(4, 2);
        // Speed and DistancePerTick are left at 0. With x = 4 the distance is 0 as well, so
        // neither the time nor the direction can come from a plain division.
        Apply(new VMsgUnitIdleTo { ObjId = stroller.getId, Target = new(stroller.displayPosition with { X = x }) },
            new VMsgUnitShortMove { ObjId = dasher.getId, Target = Point(x, 2) });
        Step();
        Near(new(x, 0, 2), stroller.displayPosition);
        Near(new(x, 0, 2), dasher.displayPosition);
        Assert.True(float.IsFinite(stroller.angle));
    }

    [Theory]
    [InlineData(9, 7)]   // The unit comes to a stop after 3 m, before it reaches the goal.
    [InlineData(5.5f, 5.5f)]
    public void A_knockback_slows_down_and_never_passes_its_goal(float goalX, float endX)
    {
        var unit = Add(4, 2);
        // The unit moves at its current speed in a frame and then slows by 2 m/s, so frames of 0.1
        // s cover 1, 0.8, 0.6, 0.4 and 0.2 m, 3 m in all. A goal at 5.5 cuts the second frame
        // short.
        Apply(new VMsgUnitKnockBack { ObjId = unit.getId, Target = Point(goalX, 2), Speed = 10000, Acc = 20000 });
        Step(1, 0.1);
        Near(new(5, 0, 2), unit.displayPosition);
        Step(8, 0.1);
        Near(new(endX, 0, 2), unit.displayPosition);
        Assert.Equal(ZUnitObject.LongWalkMode.NONE, unit.longWalkMode);
    }

    [Fact]
    public void A_placement_ends_a_knockback()
    {
        var unit = Add(4, 2);
        Apply(new VMsgUnitKnockBack { ObjId = unit.getId, Target = Point(9, 2), Speed = 10000, Acc = 20000 },
            new VMsgSetUnitPosRot { ObjId = unit.getId, PosInfo = At(20, 30) });
        Step(8, 0.1);
        Near(new(20, 0, 30), unit.displayPosition);
    }

    [Fact]
    public void A_lifted_unit_flies_an_arc_and_lands_on_the_ground()
    {
        var unit = Add();
        Apply(new VMsgAirBoneStart { ObjId = unit.getId, Velocity = 5000 });
        // The change in height shrinks by 0.1 m with each frame, from 0.5 m through 0 to -0.4 m,
        // which is a gravity of 10 m/s per second.
        foreach (var height in (float[])[0.5f, 0.9f, 1.2f, 1.4f, 1.5f, 1.5f, 1.4f, 1.2f, 0.9f, 0.5f])
        {
            Step(1, 0.1);
            Near(new(4, height, 2), unit.displayPosition);
            // The height of 1.5 m comes up twice, so the message is sent twice. It doesn't cut the
            // flight short: the unit still falls along the arc.
            if (height == 1.5f)
                Apply(new VMsgAirBoneEnd { ObjId = unit.getId });
        }
        Step(1, 0.2);
        Near(new(4, 0, 2), unit.displayPosition);
        Assert.False(unit.isAirbone);
    }

    [Fact]
    public void A_unit_thrown_out_of_the_ground_s_reach_comes_down_on_the_slope_that_it_was_pushed_to()
    {
        var unit = Add(34, 21.5f);
        Apply(new VMsgAirBoneStart { ObjId = unit.getId, Velocity = 20000 });
        Step(90);
        // The target is 16 m above the ramp, which is 2 m high at x = 39. The unit must still find
        // that slope when it comes down.
        Apply(new VMsgUnitKnockBack { ObjId = unit.getId, Target = Point(39, 21.5f, 18), Speed = 20000 });
        Step(240);
        Near(new(39, 2, 21.5f), unit.displayPosition, 0.2f);
    }

    [Fact]
    public void The_arrival_action_runs_once_and_may_begin_the_next_move()
    {
        var unit = Add(4, 2);
        var arrivals = new List<float>();
        unit.SetMove(Point(5, 2), 0.1f);
        // The action has to be taken off before it runs. Otherwise the second one, registered
        // inside it, would be lost or the first would run again.
        unit.OnMoveEnd(() =>
        {
            arrivals.Add(unit.displayPosition.X);
            unit.SetMove(Point(6, 2), 0.1f);
            unit.OnMoveEnd(() => arrivals.Add(unit.displayPosition.X));
        });
        Step(30);
        Assert.Equal([5, 6], arrivals.Select(x => MathF.Round(x)));
    }

    // A test double for a walk with the id 7. Records how it ended, and then continues with `next`.
    sealed class Walk(ITrackInstance? next = null) : ITrackInstance
    {
        public bool? Arrived;
        public byte trackId => 7;

        public ITrackInstance? OnDoneFromServer(bool v)
        {
            Arrived = v;
            return next;
        }

        public ITrackInstance? BeginTrack() => this;
        public ITrackInstance? EnteredNewStage() => this;
        public ITrackInstance? UpdateTarget2(ZUnitObject? currentTarget) => this;
        public float GoalDistance(Vector3 position) => 0;
        public float GoalDistanceInStage(Vector3 position) => 0;
        public void SetTarget(ZUnitObject? target) { }
        public void OnCancel() { }
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, true)]
    public void The_end_of_the_pending_walk_leads_to_its_next_leg_unless_another_began(bool isCancelled, bool anotherBegins)
    {
        AddHero();
        Walk nextLeg = new(), another = new(), walk = new(nextLeg);
        Scene.autoMode = PlayerAutoMode.AUTO;
        Scene.currentTracking = walk;
        Apply(new VMsgDoneMoveTo { WALK_ID = 6 });
        Assert.Same(walk, Scene.currentTracking);

        Apply(new VMsgDoneMoveTo { WALK_ID = 7, IS_CACNEL = isCancelled });
        // The scene drops the walk and the automatic mode at once, but reports the end to the walk
        // in a queued call, so Arrived is still null.
        Assert.Equal((null, null, PlayerAutoMode.MANUAL), (Scene.currentTracking, walk.Arrived, Scene.autoMode));
        if (anotherBegins)
            Scene.currentTracking = another;
        Scene.calls.Dequeue()();   // The scene would run this call at the end of the frame. Here, the test runs it.
        // The old walk learns its result in both cases, but its next leg must not replace a walk
        // that has begun in the meantime.
        Assert.Equal((anotherBegins ? another : nextLeg, !isCancelled), (Scene.currentTracking, walk.Arrived));
    }

    // The field boss may fall in the moment in which the hero's chase ends.
    [Theory]
    [InlineData(true)]
    [InlineData(false)]   // A quest step that has ended stops him, too.
    public void A_hero_who_is_stopped_between_two_walks_stays_where_he_is(bool forgetsGoal)
    {
        AddHero();
        Walk walk = new(new Walk());
        Scene.currentTracking = walk;
        Apply(new VMsgDoneMoveTo { WALK_ID = 7 });
        // currentTracking is already null here, while the queued call could still start the next
        // leg. The stop has to prevent that, though the walk is still told that it arrived.
        TraceUtil.StopTrace(forgetsGoal, ignoreOnCancel: false);
        Scene.calls.Dequeue()();
        Assert.Equal((null, true), (Scene.currentTracking, walk.Arrived));
    }

    [Fact]
    public void The_server_roots_and_frees_the_hero()
    {
        var hero = AddHero();
        // The CanRotate messages leave immovable as it is, so the first message of each pair
        // decides.
        Apply(new VMsgManualImmovable { ObjId = HeroId }, new VMsgManualMovableCanRotate { ObjId = HeroId });
        Assert.True(hero.immovable);
        Apply(new VMsgManualMovable { ObjId = HeroId }, new VMsgManualImmovableCanRotate { ObjId = HeroId });
        Assert.False(hero.immovable);
    }
}
