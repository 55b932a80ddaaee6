using System.Numerics;
using Larkfield.LocalWorld.Battle;
using vq;
using static Larkfield.Tests.Battle.Arena;

namespace Larkfield.Tests.Battle;

/// <summary>Tests walking, automatic routes, visibility and exits on the game's own levels.</summary>
public sealed class MoveTests
{
    const float Stride = 4.6f / 15;

    [Fact]
    public void An_honest_stick_is_echoed_to_its_owner_and_shown_to_the_others()
    {
        var arena = new Arena();
        var (walker, other) = (arena.Join(), arena.Join());
        arena.Play(1);
        for (var step = 1; step <= 150; step++)
        {
            walker.StepTo(new(step * Stride, 0, 0));
            if (step % 6 == 0)   // The server receives six movement steps at once, as over a real connection.
                arena.Play(0.4);
        }
        Assert.Equal((150, 0), (walker.Got<VMsgMyUnitMove>().Count(), walker.Got<VMsgUnitMove>().Count()));
        Assert.Equal(150 * Stride, new StreamAudit().Follow(other.Messages).PlaceOf(walker.Hero.Id).X, 0.01);
    }

    [Fact]
    public void A_stick_that_is_too_fast_gains_nothing()
    {
        var arena = new Arena();
        var seat = arena.Join();
        for (var step = 0; step < 400; step++, arena.Play(0))
            seat.StepTo(seat.Hero.Position + Vector3.UnitX * Stride * 2);
        Assert.InRange(seat.Hero.Position.X, 1, 20 * 4.6 * 1.1);
        Assert.NotEmpty(seat.Got<VMsgSetUnitPosRot>());
    }

    [Theory]
    [InlineData(0, 3, 0)]   // A step of 3 m straight up
    [InlineData(9, 0, 0)]   // 9 m, which is more than a hero can move in one step
    [InlineData(2e6, 0, 2e6)]
    public void A_step_that_is_impossible_is_put_back_and_the_hero_held_for_a_moment(float x, float y, float z)
    {
        var town = new Arena(Town);
        var seat = town.Join();
        town.Play(2);
        var start = seat.Hero.Position;
        seat.Messages.Clear();
        seat.StepTo(start + new Vector3(x, y, z));
        // The client sends another step before it learns that the first one was refused. This step must not move the
        // hero.
        seat.StepTo(start + Vector3.UnitX * Stride);
        town.Play(0.3);
        Assert.Equal(start, seat.Hero.Position);
        Assert.Equal([typeof(VMsgManualImmovable), typeof(VMsgSetUnitPosRot), typeof(VMsgManualMovable)],
            seat.Messages.Select(message => message.GetType()));
    }

    [Fact]
    public void No_step_leads_into_what_stands_in_the_way()
    {
        var town = new Arena(Town);
        var seat = town.Join();
        // The town's fountain blocks the way from here on.
        var edge = town.Field.Ground.Towards(seat.Hero.Position, Vector3.Zero);
        seat.Hero.Place(edge, 0);
        town.Play(2);
        seat.StepTo(edge + Vector3.UnitZ * 0.6f);
        Assert.Equal(edge, seat.Hero.Position);
    }

    [Fact]
    public void Anothers_hero_cannot_be_commanded()
    {
        var arena = new Arena();
        var (rogue, victim, monster) = (arena.Join(), arena.Join(), arena.Add(2001, 9));
        var (id, start) = (victim.Hero.Id, victim.Hero.Position);
        rogue.Say(new CUnitMsgAttack { ObjId = id, Pressing = true }, new CMsgSetTarget { ObjId = id, TargetId = monster.Id },
            new CMsgSetTrackTarget { ObjId = id, TargetId = monster.Id }, new CMsgTauntAll { ObjId = id },
            new CMsgAnimState { ObjId = id, State = Built.State("Emotion_1").No },
            new CMsgAnimState { State = Built.State("Dead").No }, new CUnitMsgAttack { SkillId = 200, Pressing = true });
        arena.Play(5);
        Assert.Empty(victim.Got<VMsgAnimState>().Concat<object>(victim.Got<VMsgUnitTarget>()));
        Assert.Equal(start, victim.Hero.Position);
    }

    [Fact]
    public void A_gesture_ends_the_ride_and_who_comes_later_finds_a_seated_hero_seated()
    {
        var arena = new Arena();
        var rider = arena.Join(HeroSheet.Plain(Built, 4000, "길손", Haram, 12) with { Ride = 10701 });
        rider.Say(new CMsgRideSet());
        Assert.Equal(10701, rider.Hero.Riding);
        rider.Say(new CMsgAnimState { State = Built.State("Emotion_2").No });
        Assert.Equal(0, rider.Hero.Riding);

        rider.Say(new CMsgAnimState { State = Built.State("Sit_Start").No });
        arena.Play(5);
        var late = arena.Join();
        arena.Play(0.1);
        Assert.Equal((rider.Hero.Id, Built.State("Sit_Loop").No),
            late.Got<VMsgAnimState>().Select(state => (state.ObjId, state.State)).Single());
    }

    [Fact]
    public void A_trip_crosses_the_meadow_on_the_mesh_and_only_the_newest_request_is_ended()
    {
        var meadow = new Arena(Meadow);
        var seat = meadow.Join(Dodam, level: 30);
        var goal = meadow.Field.Stage.SpotOf("Barami").Position;
        seat.TravelTo(new(20, 0, -30), walkId: 4);
        meadow.Play(1);
        seat.Say(new CMsgTrackToSmooth
        {
            WAY_POINT = [new(900_000, 0, 0)], X = (int)(goal.X * 1000), Y = (int)(goal.Z * 1000), MIN_DIS = 2000,
            WALK_NOTIFY_ID = 5,
        });
        meadow.PlayUntil(() =>
        {
            Assert.True(meadow.Field.Ground.Sample(seat.Hero.Position, 0.1f, out _));
            return seat.Got<VMsgDoneMoveTo>().Any();
        });
        Assert.Equal((5, false), seat.Got<VMsgDoneMoveTo>().Select(done => (done.WALK_ID, done.IS_CACNEL)).Single());
        Assert.Equal(2, Flat.Distance(seat.Hero.Position, goal), 0.1);
        Assert.Empty(seat.Got<VMsgMyUnitMove>());
    }

    [Theory]
    [InlineData("stick")]
    [InlineData("death")]
    [InlineData("wall")]
    [InlineData("no way")]
    public void A_trip_is_cancelled(string by)
    {
        var town = new Arena(by == "no way" ? Town : 0);
        var seat = town.Join();
        seat.TravelTo(new(120, 0, 0));
        town.Play(1);
        if (by == "stick")
            seat.StepTo(seat.Hero.Position);
        else if (by == "death")
            seat.Hero.Lose(long.MaxValue, null);
        else if (by == "wall")
            seat.Say(new CMsgCreateWall { Name = "Gate", Pos = new(10_000, 0, 0), SizeX = 6, SizeY = 1, RotY = 900 });
        town.Play(20);
        Assert.True(Assert.Single(seat.Got<VMsgDoneMoveTo>()).IS_CACNEL);
        Assert.InRange(seat.Hero.Position.X, 1, by == "no way" ? 100 : 9.5);
    }

    [Fact]
    public void Compact_steps_never_drift_also_after_a_push_and_for_a_late_viewer()
    {
        var arena = new Arena();
        var (seat, crow) = (arena.Join(Dodam, level: 3000), arena.Add(2001, 3));
        arena.Play(3.1);
        crow.Taunt(seat.Hero);
        Seat? late = null;
        var chased = 0;
        for (var step = 0; step < 600; step++)
        {
            seat.StepTo(seat.Hero.Position + Flat.Direction(step * 0.03f) * 0.19f);
            if (step == 200)
                crow.Push(1, 2);
            late = step == 300 ? arena.Join(at: new(30, 0, 0)) : late;
            var before = seat.Got<VMsgUnitMove_Simple_MOVE_TICK>().Count();
            arena.Play(0);
            if (seat.Got<VMsgUnitMove_Simple_MOVE_TICK>().Count() == before || ++chased % 10 != 0)
                continue;
            foreach (var viewer in new[] { seat, late }.OfType<Seat>())
                Assert.InRange(Flat.Distance(new StreamAudit().Follow(viewer.Messages).PlaceOf(crow.Id), crow.Position), 0, 0.01);
        }
        Assert.True(chased > 100);
    }

    [Fact]
    public void A_unit_comes_into_view_at_45_metres_and_leaves_at_50_with_its_effects()
    {
        var arena = new Arena(Plain with { Row = new() { FIELD_TYPE = "MMO" } });
        var (watcher, guard) = (arena.Join(), arena.Join(Dodam, at: new(47, 0, 0)));
        (bool Unit, int Effects) SeenAt(float x)
        {
            guard.Hero.Place(new(x, 0, 0), 0);
            arena.Play(0.3);
            var audit = new StreamAudit().Follow(watcher.Messages);
            return (audit.Units.Contains(guard.Hero.Id), audit.Effects.Count);
        }

        guard.Tap(10203);
        arena.Play(1);
        Assert.Equal([(false, 0), (true, 1), (true, 1), (false, 0)], [SeenAt(46), SeenAt(44), SeenAt(49), SeenAt(51)]);
        watcher.Track(guard.Hero);
        Assert.Null(watcher.Hero.Target);
    }

    [Theory]
    [InlineData("NorthGate", "F_LarkField", "FromTown", false, true)]
    [InlineData("Start", "F_LarkField", "FromTown", false, false)]
    [InlineData("NorthGate", "F_LarkField", "Barami", false, false)]
    [InlineData("NorthGate", "F_LarkField", "FromTown", true, false)]
    public void A_zone_is_entered_at_its_portal_and_not_to_flee_a_boss(string at, string level, string spot,
        bool isHit, bool goes)
    {
        var town = new Arena(Town);
        var seat = town.Join(at: town.Field.Stage.SpotOf(at).Position);
        if (isHit)
            seat.Hero.Lose(1, town.Add(2007, 0));
        for (var i = 0; i < 2; i++)   // as when he dismounts in the portal
            seat.Say(new CMsgMoveZone { LEVEL_NAME = level, SPOT_NAME = spot });
        town.Play(0);
        Assert.Equal(goes, town.Field.Facts is [{ Kind: FactKind.WantsZone, ToStage: Meadow, Name: "FromTown" }, ..]);
        Assert.Equal(!goes, seat.Got<VMsgMoveZoneCanceled>().Any());
    }

    [Fact]
    public void A_flight_goes_where_its_npc_says_and_a_trip_to_a_casting_npc_ends_after_the_cast()
    {
        var lark = new rk.Npc
        {
            NPC_IDX = 8, NPC_TYPE = "NPC_PEGASUS", PREFAB_NAME = "ToFerry", STAGE_IDX = 1004, CASTING_DUR = 2
        };
        var arena = new Arena(Plain with { Npcs = [new(lark, 3008, new(new(20, 0, 0), 0))] });
        var seat = arena.Join();
        seat.Say(new CMsgFlyStart { PREFAB_NAME = "ToFerry" }, new CMsgFlyDone());
        seat.TravelTo(new(20, 0, 0), stopShort: 2000, npc: 8);
        arena.PlayUntil(() => seat.Got<VMsgNpcCastingStart>().Any());
        Assert.Equal(2, arena.PlayUntil(() => seat.Got<VMsgDoneMoveTo>().Any()), 0.06);
        Assert.Empty(arena.Field.Facts);

        seat.Say(new CMsgFlyStart { PREFAB_NAME = "ToFerry" }, new CMsgFlyDone { LEVEL_NAME = "F_Treasury" });
        arena.Play(0);
        Assert.Equal((3008, 1004), (seat.Got<VMsgFly>().Single().PegasusId, arena.Field.Facts.Single().ToStage));
    }

    [Fact]
    public void A_scenes_npcs_are_few_harmless_seen_by_their_owner_only_and_report_their_arrival()
    {
        var arena = new Arena();
        var (owner, other) = (arena.Join(), arena.Join());
        for (var i = 0; i < 30; i++)
            owner.Say(new CNewNpcMonster { NpcIdx = 2007, NpcKey = $"guest{i}", Pos = new(1000, 0, 0) });
        owner.Say(new CNpcMonsterMove { NpcKey = "guest0", PosList = [new(4000, 0, 0), new(4000, 4000, 0)] });
        arena.Play(10);
        Assert.Equal((2 + 16, 2), (owner.Got<VMsgUnitInfo>().Count(), other.Got<VMsgUnitInfo>().Count()));
        Assert.Equal((FactKind.SceneNpcArrived, "guest0"), arena.Field.Facts.Select(fact => (fact.Kind, fact.Name)).Single());
        arena.Field.Leave(owner.Hero);
        arena.Play(0);
        Assert.Same(other.Hero, Assert.Single(arena.Field.Units));
    }

    [Theory]
    [InlineData(10101, "Locomotion")]
    [InlineData(10103, "Skill_3")]
    public void Running_off_cuts_a_blow_short_but_not_a_whirl(int skill, string state)
    {
        var arena = new Arena();
        var seat = arena.Join();
        seat.Tap(skill);
        for (var step = 1; step < 10; step++, arena.Play(0.05))
            seat.StepTo(new(step * 0.2f, 0, 0));
        Assert.Equal(Built.State(state).No, seat.Got<VMsgAnimState>().Last().State);
    }

    [Fact]
    public void A_mount_speeds_the_hero_up_until_it_attacks()
    {
        var arena = new Arena();
        var seat = arena.Join();
        seat.Hero.ChangeSheet(seat.Hero.Sheet with { Ride = 10701 });
        seat.Say(new CMsgRideSet());
        Assert.Equal(4.6f * 1.6f, seat.Hero.Speed, 0.01);
        seat.Tap(10101);
        arena.Play(1.5);
        Assert.Equal(10701, seat.Hero.Riding);   // Nobody gets off to strike the air.
        arena.Add(2001, 1);
        seat.Tap(10101);
        arena.Play(0);
        Assert.Equal([10701, 0], seat.Got<VMsgRide>().Select(ride => ride.RideId));
        Assert.Equal(4.6f, seat.Hero.Speed);
    }
}
