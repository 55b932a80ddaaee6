using System.Numerics;
using Larkfield.LocalWorld.Battle;
using vq;

namespace Larkfield.Tests.Battle;

/// <summary>Tests dungeon rules in a level with two rooms: a corridor along the x axis with a gate at 10 m.</summary>
public sealed class StepRulesTests
{
    const int Capling = 2001, Boss = 2012, Ally = 2005;

    static readonly NavMesh Corridor = new("Corridor", new()
    {
        Radius = 0.3f, Height = 2, Points = [new(-5, 0, -3), new(40, 0, -3), new(40, 0, 3), new(-5, 0, 3)],
        Polygons = [[0, 1, 2, 3]], Triangles = [0, 1, 2, 0, 2, 3], TrianglesPerPolygon = [2],
    });

    static Arena Dungeon(rk.Stage? stage = null, int time = 0, string[]? route = null)
    {
        var spots = new Dictionary<string, float> { ["Start"] = 0, ["Hall"] = 6, ["Gate"] = 10, ["Lair"] = 25, ["Exit"] = 36 };
        List<rk.StageMonster> spawns =
        [
            Row(Capling, "Hall", 1, 1), Row(Capling, "Hall", 1, 1), Row(Capling, "Hall", 1, 2), Row(Boss, "Lair", 2, 1)
        ];
        if (route != null)
            spawns.Add(new() { MOB_IDX = Ally, SPOT_NAME = "Start", CAMP = 1 });
        var own = new StageRow
        {
            RULES = "Steps", GATES = ["1:Gate:8000:1000"], TIME = time, NEXT = 1002, ROUTE = route ?? []
        };
        return new(new StagePlan(stage ?? new() { ON_DEAD = "EXIT" }, own,
            spots.ToDictionary(spot => spot.Key, spot => new Spot(Vector3.UnitX * spot.Value, 0)), spawns, [], new(Corridor)));

        static rk.StageMonster Row(int mob, string spot, int step, int wave)
            => new() { MOB_IDX = mob, SPOT_NAME = spot, CAMP = 2, STEP = step, WAVE = wave };
    }

    // Whoever strikes when a room is cleared goes on to the next monsters, also from the far end of the room.
    [Fact]
    public void A_blow_leads_from_the_second_room_of_a_cellar_to_its_boss()
    {
        const int cellar = 1101, slash = 10101;
        var arena = new Arena(cellar);
        var (seat, field) = (arena.Join(level: 12), arena.Field);
        field.Rules.Start();
        arena.PlayUntil(() =>
        {
            foreach (var foe in field.Units.OfType<MonsterUnit>()
                .Where(foe => foe is { IsAlive: true, Kind: { IsDoor: false, IsBoss: false } }).ToList())
                foe.Lose(foe.Hp, seat.Hero);
            return field.Units.Any(unit => unit is MonsterUnit { Kind.IsBoss: true });
        });
        seat.Hero.Place(field.Ground.Nearest(new(9, 0, -6)), 0);
        arena.Play(0.1);
        seat.Tap(slash);
        arena.PlayUntil(() => seat.Hero.Target is MonsterUnit { Kind.IsBoss: true } boss && seat.Hero.GapTo(boss) < 3, 20);
    }

    static Fact Result(Arena arena, Seat? hunter = null)
    {
        arena.PlayUntil(() =>
        {
            if (hunter is { Hero.Target: null } && arena.Field.Units.FirstOrDefault(hunter.Hero.CanAttack) is { } foe)
                hunter.Track(foe);
            return arena.Field.Facts.Exists(fact => fact.Kind == FactKind.Ended);
        }, seconds: 200);
        arena.Play(5);
        return Assert.Single(arena.Field.Facts, fact => fact.Kind == FactKind.Ended);
    }

    [Fact]
    public void Waves_come_in_turn_then_the_gate_opens_and_the_boss_ends_it()
    {
        var arena = Dungeon(time: 180_000);
        var seat = arena.Join();
        seat.TravelTo(new(20, 0, 0));
        arena.Play(8);
        Assert.InRange(seat.Hero.Position.X, 8, 9.5);
        Assert.Equal(1 + 2, seat.Got<VMsgUnitInfo>().Count());

        var end = Result(arena, seat);
        Assert.Equal((true, 4, 1002), (end.Result!.IsWon, end.Result.Kills, end.ToStage));
        Assert.Equal([1, 2], seat.Got<VMsgSetStepCount>().Select(step => (int)step.WaveCount).Distinct());
        Assert.Equal([(Capling, true), (Boss, false)],
            seat.Got<VMsgStageGoals>().Last().GoalList!.Values.Select(goals => (goals[0].RefId, goals[0].Done)));
        Assert.Equal([true, false], seat.Got<VMsgBossBattle>().Select(battle => battle.Flag));
        Assert.Equal([0.3f, 1], seat.Got<VMsgTimeScaleCheat>().Select(speed => speed.TimeScale));
        Assert.Equal(180, seat.Got<VMsgTimer>().Single().Until);
        // The boss's last clouds still lie there, but can't hurt the winner any more.
        Assert.False(arena.Field.Spawns.All[^1].Unit!.CanAttack(seat.Hero));
    }

    [Fact]
    public void After_a_scene_the_clock_shows_the_time_that_is_left()
    {
        var arena = Dungeon(time: 180_000);
        var seat = arena.Join();
        arena.Play(10);
        seat.Say(new CMsgCutScene { IsScene = true });
        arena.Play(30);
        seat.Say(new CMsgCutScene());
        arena.Play(0.2);
        Assert.InRange(seat.Got<VMsgTimer>().Last().Until, 169, 171);
    }

    [Fact]
    public void The_goal_stays_open_while_one_of_its_wave_lives()
    {
        var arena = Dungeon();
        var seat = arena.Join();
        arena.Play(1);
        var first = Fell();
        Assert.NotEqual(first, Fell());

        uint Fell()
        {
            var goal = Assert.Single(seat.Got<VMsgStageGoals>().Last().GoalList!).Value[0];
            Assert.False(goal.Done);
            var foe = Assert.Single(arena.Field.Units, unit => unit.Id == goal.ObjId && unit.IsAlive);
            foe.Lose(long.MaxValue, null);
            arena.Play(0.3);
            return foe.Id;
        }
    }

    // A hero who fights by himself has nobody who drinks a potion for him.
    [Theory]
    [InlineData(0, 0.9, 1)]
    [InlineData(80_000, 0.2, 0.6)]
    public void A_wounded_automatic_hero_recovers_before_the_boss_if_there_is_time(int time, double least, double most)
    {
        var arena = Dungeon(time: time);
        var hero = arena.Join(level: 20).Hero;
        var mate = new CompanionBrain(arena.Field.Enter(hero.Sheet with { UserSeq = 1 }, new(default), null));
        hero.Obey(new CMsgSetAutoMode { Auto = 2 });
        PlayUntil(() => Lord() != null);
        hero.Lose(hero.Hp - hero.HpMax / 4, null);
        PlayUntil(() => Lord()!.Target != null);
        Assert.InRange((double)hero.Hp / hero.HpMax, least, most);

        MonsterUnit? Lord() => arena.Field.Units.OfType<MonsterUnit>().FirstOrDefault(unit => unit.Kind.Row.MOB_IDX == Boss);

        // Chooses the hero's targets as his client would.
        void PlayUntil(Func<bool> isSo) => arena.PlayUntil(() =>
        {
            if (hero.Target is not { IsAlive: true } && arena.Field.Units.FirstOrDefault(hero.CanAttack) is { } foe)
                hero.Obey(new CMsgSetTarget { TargetId = foe.Id });
            mate.Step();
            return isSo();
        });
    }

    [Fact]
    public void A_companion_helps_a_hero_who_fights_far_ahead_of_one_who_has_stopped()
    {
        var arena = new Arena();
        arena.Join();
        var fighter = arena.Join(at: new(40, 0, 0));
        var mate = arena.Field.Enter(fighter.Hero.Sheet with { UserSeq = 1 }, new(default), null);
        var (brain, foe) = (new CompanionBrain(mate), arena.Add(Boss, x: 42));
        fighter.Track(foe);
        arena.PlayUntil(() =>
        {
            brain.Step();
            return mate.Target == foe;
        });
    }

    [Fact]
    public void It_is_lost_when_time_is_up()
    {
        var arena = Dungeon(time: 20_000);
        arena.Join();
        var end = Result(arena);
        Assert.Equal((false, StepRules.ByTime, 20, 0), (end.Result!.IsWon, end.Result.Ending, end.Result.Seconds, end.ToStage));
    }

    [Theory]
    [InlineData("EXIT", true, false)]
    [InlineData("REBIRTH_FREE", false, false)]
    [InlineData("REBIRTH_AUTO", false, true)]
    public void The_death_of_all_heroes_loses_it_unless_revival_is_offered(string onDead, bool isLost, bool isRevived)
    {
        var arena = Dungeon(new() { ON_DEAD = onDead });
        var seat = arena.Join();
        seat.Hero.Lose(long.MaxValue, null);
        arena.Play(9.9);
        Assert.False(seat.Hero.IsAlive);
        arena.Play(0.5);
        Assert.Equal((isLost, isRevived), (arena.Field.Facts.Exists(fact => fact.Result is { IsWon: false }), seat.Hero.IsAlive));
    }

    [Fact]
    public void It_is_lost_for_the_dead_when_the_last_living_hero_leaves()
    {
        var arena = Dungeon();
        var (fallen, deserter) = (arena.Join(), arena.Join());
        fallen.Hero.Lose(long.MaxValue, null);
        arena.Field.Leave(deserter.Hero);
        Assert.Equal((false, StepRules.ByDeath), Result(arena).Result is var end ? (end!.IsWon, end.Ending) : default);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_escorted_ally_must_reach_the_end_of_its_route_alive(bool lives)
    {
        var arena = Dungeon(route: ["Lair", "Exit"]);
        var seat = arena.Join(level: 30);
        arena.Play(1);
        var ally = arena.Field.Spawns.All[^1].Unit!;
        if (!lives)
            ally.Lose(long.MaxValue, null);
        var end = Result(arena, seat).Result!;
        Assert.Equal((lives, lives ? "" : StepRules.ByAlly), (end.IsWon, end.Ending));
        Assert.Equal(lives, ally.Position.X > 32);
    }

    [Fact]
    public void An_enemy_that_comes_back_for_a_quest_can_be_fought_although_the_stage_is_won()
    {
        const int owlsRoost = 1009, prologue = 1000, owl = 6;
        var arena = new Arena(owlsRoost);
        var seat = arena.Join(HeroSheet.Plain(arena.Field.Content, 5000, "길손", Arena.Haram, 1) with { QuestSteps = [(prologue, owl)] });
        arena.PlayUntil(() => arena.Field.Rules.IsDecided, 900);   // His allies win without him.
        arena.PlayUntil(() => arena.Field.Units.Any(seat.Hero.CanAttack), 20);
    }

    // Otherwise, a hero who hunts the last enemy's kind would leave the ally, and run back to where others of it have stood.
    [Fact]
    public void No_goal_is_left_while_an_escorted_ally_walks_the_last_stretch()
    {
        var arena = Dungeon(route: ["Lair", "Exit"]);
        var seat = arena.Join();
        arena.PlayUntil(() =>
        {
            foreach (var foe in arena.Field.Units.Where(seat.Hero.CanAttack).ToList())
                foe.Lose(foe.Hp, null);
            return seat.Got<VMsgStageGoals>().LastOrDefault()?.GoalList!.Values.All(goals => goals[0].Done) == true;
        });
        Assert.False(arena.Field.Rules.IsDecided);
    }

    // Otherwise, the hero would have to turn back for the ally, and go the same way again. He also walks as slowly as the
    // ally, instead of stopping at every step to wait for him.
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_hero_on_his_way_to_the_next_enemies_stays_with_an_escorted_ally(bool isAutomatic)
    {
        const int nightPath = 1006;
        var arena = new Arena(nightPath);
        var (seat, field) = (arena.Join(level: 13), arena.Field);
        field.Rules.Start();
        arena.Play(1);
        Foes().ForEach(foe => foe.Lose(foe.Hp, null));
        arena.PlayUntil(() => Foes().Count > 0);
        var (ally, next) = (field.Rules.Escorted!, Foes()[0]);
        if (isAutomatic)
            seat.Hero.Obey(new CMsgSetAutoMode { Auto = 2 });
        else
            seat.TravelTo(next.Position);
        var (stops, wasMoving) = (0, false);
        arena.PlayUntil(() =>
        {
            Assert.InRange(seat.Hero.GapTo(ally), -1, 9);
            stops += wasMoving && !seat.Hero.IsMoving ? 1 : 0;
            wasMoving = seat.Hero.IsMoving;
            return ally.GapTo(next) < 15;
        }, 60);
        Assert.InRange(stops, 0, 20);

        List<Unit> Foes() => [.. field.Units.Where(seat.Hero.CanAttack)];
    }

    // The ally walks on while heroes are near, and may arrive before all enemies are dead.
    [Fact]
    public void Heroes_leave_an_escorted_ally_at_his_goal_to_fight_the_enemies_that_are_left()
    {
        var arena = Dungeon(route: ["Start"]);
        Assert.True(Result(arena, arena.Join(level: 30)).Result!.IsWon);
    }

    [Fact]
    public void A_match_waits_for_its_start_but_not_for_ever()
    {
        var arena = Dungeon(new() { HOLD_ON_MAX = 20 });
        var seat = arena.Join();
        Assert.Equal(20, arena.PlayUntil(() => seat.Got<VMsgCloseLoading>().Any()), 0.06);
    }
}
