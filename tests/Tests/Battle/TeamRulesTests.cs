using System.Numerics;
using Larkfield.LocalWorld.Battle;
using vq;

namespace Larkfield.Tests.Battle;

/// <summary>Tests team modes in a level with one lane along the x axis. Each of the two camps has a boss and, if the
/// stage has a route, a tower and minions.</summary>
public sealed class TeamRulesTests
{
    const int Capling = 2001, Tower = 2010, Boss = 2012;

    static readonly NavMesh Lane = new("Lane", new()
    {
        Radius = 0.3f, Height = 2, Points = [new(-50, 0, -8), new(50, 0, -8), new(50, 0, 8), new(-50, 0, 8)],
        Polygons = [[0, 1, 2, 3]], Triangles = [0, 1, 2, 0, 2, 3], TrianglesPerPolygon = [2],
    });

    static Arena Match(bool hasLane = false, int score = 0, int time = 0, int holdOn = 0)
    {
        var spots = new Dictionary<string, float> { ["West"] = -30, ["WestTower"] = -12, ["EastTower"] = 12, ["East"] = 30 };
        List<rk.StageMonster> spawns = [Row(Boss, "West", 1), Row(Boss, "East", 2)];
        if (hasLane)
            spawns.AddRange([Row(Tower, "WestTower", 1), Row(Tower, "EastTower", 2),
                Row(Capling, "West", 1, 1), Row(Capling, "East", 2, 1)]);
        var own = new StageRow
        {
            RULES = "Teams", SCORE = score, TIME = time, STARTS = ["1:West", "2:East"], ROUTE = hasLane ? ["West", "East"] : []
        };
        return new(new StagePlan(new() { ON_DEAD = "REBIRTH_AUTO", HOLD_ON_MAX = holdOn }, own,
            spots.ToDictionary(spot => spot.Key, spot => new Spot(Vector3.UnitX * spot.Value, 0)), spawns, [], new(Lane)));

        static rk.StageMonster Row(int mob, string spot, int camp, int wave = 0)
            => new() { MOB_IDX = mob, SPOT_NAME = spot, CAMP = camp, WAVE = wave, SHOW_ALWAYS = "Y" };
    }

    // Lets the heroes attack the nearest enemy until there is a result.
    static List<Fact> Fight(Arena arena, params Seat[] fighters)
    {
        arena.PlayUntil(() =>
        {
            foreach (var seat in fighters.Where(seat => seat.Hero is { IsAlive: true, IsInField: true, Target: null }))
                if (arena.Field.Units.Where(seat.Hero.CanAttack).MinBy(seat.Hero.GapTo) is { } foe)
                    seat.Track(foe);
            return arena.Field.Facts.Exists(fact => fact.Kind == FactKind.Ended);
        }, seconds: 400);
        arena.Play(5);
        return arena.Field.Facts.FindAll(fact => fact.Kind == FactKind.Ended);
    }

    static (int, string)[] Ends(IEnumerable<Fact> facts) => [.. facts.Select(fact => (fact.Result!.Number, fact.Result.Ending))];

    [Fact]
    public void The_first_camp_with_enough_kills_wins_and_who_comes_late_knows_the_score()
    {
        var arena = Match(score: 3);
        var (strong, weak) = (arena.Join(level: 30), arena.Join(level: 5, camp: 2));
        arena.PlayUntil(() =>
        {
            if (strong.Hero.Target == null && strong.Hero.CanAttack(weak.Hero))
                strong.Track(weak.Hero);
            return strong.Hero.Kills == 2;
        }, seconds: 200);
        var late = arena.Join(level: 5, camp: 2);
        arena.Play(0);
        Assert.Equal((1u, 2), late.Got<VMsgCampPointUp>().Select(points => (points.Camp, points.Value)).Single());

        Assert.Equal([(1, "SCORE"), (-1, "SCORE"), (-1, "SCORE")], Ends(Fight(arena, strong, weak, late)));
        Assert.Equal(3, weak.Got<VMsgKillingSpree>().Count());
        Assert.DoesNotContain(weak.Messages, message => message is VMsgCampPointUp);
    }

    [Fact]
    public void A_companion_lies_as_long_as_a_player_each_time()
    {
        var arena = Match();
        var fallen = arena.Field.Enter(arena.Join().Hero.Sheet with { UserSeq = 1 }, new(default), null);
        var brain = new CompanionBrain(fallen);
        for (var fall = 0; fall < 2; fall++)
        {
            fallen.Lose(long.MaxValue, null);
            Assert.InRange(arena.PlayUntil(() =>
            {
                brain.Step();
                return fallen.IsAlive;
            }), 9.9, 10.2);
        }
    }

    [Fact]
    public void Behind_its_tower_a_boss_is_safe_and_its_fall_decides()
    {
        var arena = Match(hasLane: true);
        var hero = arena.Join(level: 30);
        Seat[] rivals = [.. Enumerable.Range(0, 5).Select(_ => arena.Join(level: 1, camp: 2))];
        arena.Play(4);
        MonsterUnit[] foes = [.. arena.Field.Units.OfType<MonsterUnit>().Where(unit => unit.Camp == 2)];
        var (boss, tower) = (foes.Single(unit => unit.Kind.IsBoss), foes.Single(unit => unit.Kind.Row.MOB_TYPE == "NAMED"));
        Assert.Equal((false, true), (hero.Hero.CanAttack(boss), hero.Hero.CanAttack(tower)));

        foreach (var rival in rivals)
            rival.Hero.Lose(long.MaxValue, hero.Hero);
        Assert.Equal((1, "NEXUS"), Ends(Fight(arena, [hero, .. rivals]))[0]);
        Assert.False(tower.IsAlive);
        Assert.Contains(arena.Field.Facts, fact => fact is { Kind: FactKind.TeamGrew, Level: 2, UserSeq: 5000 });
        Assert.Contains(rivals[0].Got<VMsgPvpFieldExpUp>(), growth => growth is { Camp: 1, Level: 2 });
    }

    [Fact]
    public void Waves_meet_on_the_lane_and_come_again()
    {
        var arena = Match(hasLane: true);
        arena.Join(camp: 1);
        arena.Join(camp: 2);
        var minions = arena.Field.Spawns.All.Where(spawn => spawn.Row.WAVE > 0).ToList();
        arena.PlayUntil(() => minions.Exists(minion => minion.Unit?.Target is MonsterUnit));
        var first = minions.Select(minion => minion.Unit!.Id).ToList();
        arena.PlayUntil(() => minions.Exists(minion => !first.Contains(minion.Unit!.Id)), seconds: 120);
    }

    [Theory]
    [InlineData(0, 0, "KILL")]
    [InlineData(1, 1, "KILL")]
    [InlineData(2, -1, "KILL")]
    public void When_time_is_up_the_higher_score_wins(uint killersCamp, int resultOfFirst, string ending)
    {
        var arena = Match(time: 20_000);
        Seat[] seats = [arena.Join(), arena.Join(camp: 2)];
        arena.Play(1);
        if (killersCamp != 0)
            seats[2 - killersCamp].Hero.Lose(long.MaxValue, seats[killersCamp - 1].Hero);
        Assert.Equal([(resultOfFirst, ending), (-resultOfFirst, ending)], Ends(Fight(arena)));
    }

    [Fact]
    public void Who_leaves_loses_and_the_others_play_on()
    {
        var arena = Match();
        var (stays, leaves, rival) = (arena.Join(), arena.Join(), arena.Join(camp: 2));
        Assert.NotEqual(stays.Hero.Position, leaves.Hero.Position);
        arena.Play(1);
        arena.Field.Leave(leaves.Hero);
        arena.Play(20);
        Assert.Empty(Ends(arena.Field.Facts));
        arena.Field.Leave(rival.Hero);
        // both sides get a result, even the one that has left
        Assert.Equal([(1, "PVP_LEAVE"), (-1, "PVP_LEAVE")], Ends(Fight(arena)));
    }

    [Fact]
    public void Who_left_amid_a_fight_and_returns_from_another_field_is_there_once()
    {
        var arena = Match();
        var (hero, rival) = (arena.Join().Hero, arena.Join(camp: 2).Hero);
        arena.Play(1);
        hero.Lose(1, rival);
        arena.Field.Leave(hero);
        Assert.Contains(hero, arena.Field.Heroes);
        var back = arena.Join(hero.Sheet).Hero;
        Assert.Equal([rival, back], arena.Field.Heroes);
    }

    [Fact]
    public void Before_its_start_nobody_can_be_hurt_and_a_banner_never()
    {
        var arena = Match(holdOn: 30);
        var (hero, rival) = (arena.Join(), arena.Join(camp: 2));
        arena.Play(10);
        Assert.False(hero.Hero.CanAttack(rival.Hero));
        Assert.DoesNotContain(hero.Messages, message => message is VMsgCloseLoading);
        arena.Field.Rules.Start();
        arena.Play(1);
        Assert.True(hero.Hero.CanAttack(rival.Hero));
        Assert.Single(hero.Got<VMsgCloseLoading>());
        Assert.All(hero.Got<VMsgUnitInfo>().Where(unit => unit.PlayerId == 0), banner => Assert.True(banner.Untargetable));
        Assert.DoesNotContain(arena.Field.Units, unit => unit is MonsterUnit && hero.Hero.CanAttack(unit));
    }
}
