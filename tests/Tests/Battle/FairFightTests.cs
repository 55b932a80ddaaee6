using System.Numerics;
using Larkfield.LocalWorld.Battle;
using vq;
using static Larkfield.Tests.Battle.Arena;

namespace Larkfield.Tests.Battle;

/// <summary>Tricks that a cheating client could use against other players in its field.</summary>
public sealed class FairFightTests
{
    const int Duel = 1302, War = 1404, Wood = 1301, Capling = 2001, KingCap = 2007, Flower = 2020;

    static HeroSheet Sheet(int userSeq, int level = 12) => HeroSheet.Plain(Built, userSeq, "길손", Haram, level);

    // Adds a hero whose client never reports that it has loaded the level.
    static HeroUnit Silent(Arena arena, uint camp, HeroUnit? before = null)
        => arena.Field.Enter(Sheet(7000), new(arena.Field.Stage.StartOf(camp), camp) { Before = before }, new());

    [Theory]
    [InlineData("trip")]
    [InlineData("stick and trip in one step")]
    [InlineData("stick and chase in one step")]
    [InlineData("stick and trip in turn")]
    [InlineData("a new short trip each step")]
    [InlineData("way points close together")]
    [InlineData("way points a stride and a half apart")]
    public void No_mix_of_walking_commands_is_faster_than_walking(string how)
    {
        const float seconds = 10;
        var arena = new Arena();
        var (seat, far) = (arena.Join(), arena.Join(at: new(1000, 0, 0), camp: 2));
        arena.Play(4);
        var stride = seat.Hero.Speed * 0.05f;
        if (how.StartsWith("way points"))
            seat.Say(WayPoints(how.EndsWith("together") ? 0.45f : 1.49f));
        for (var step = 0; step < seconds * 20; step++, arena.Play(0))
        {
            var at = seat.Hero.Position;
            if (how.StartsWith("stick and") && (!how.EndsWith("turn") || step % 2 == 0))
            {
                seat.StepTo(at + Vector3.UnitX * stride * 1.09f);
                seat.Say(new CMsgStop());
            }
            if (how.EndsWith("chase in one step"))
                seat.Track(far.Hero);
            else if (how == "a new short trip each step")
                seat.TravelTo(at + Vector3.UnitX * stride * 1.49f);
            else if (how == "trip" ? step == 0 : how.EndsWith("trip in one step") || how.EndsWith("turn") && step % 2 == 1)
                seat.TravelTo(new(900, 0, 0));
            else if (how.StartsWith("way points") && !seat.Hero.IsMoving)
                seat.Say(WayPoints(how.EndsWith("together") ? 0.45f : 1.49f));
        }
        // The server allows 10% more than the normal speed, and one second of movement in advance.
        Assert.InRange(seat.Hero.Position.X / seat.Hero.Speed, how == "trip" ? seconds * 0.98 : 1, seconds * 1.1 + 1.1);

        CMsgTrackToSmooth WayPoints(float strides)
        {
            var start = seat.Hero.Position;
            var points = Enumerable.Range(1, 64).Select(n => new GPoint(start + Vector3.UnitX * n * strides * stride)).ToArray();
            return new() { WAY_POINT = points, X = points[^1].X, Y = points[^1].Y, WALK_NOTIFY_ID = 3 };
        }
    }

    [Theory]
    [InlineData(false, 19, true)]
    [InlineData(false, 21, false)]
    [InlineData(true, 1, false)]
    public void In_a_duel_loading_protects_for_a_while_and_once(bool isAgain, int seconds, bool isSafe)
    {
        var arena = new Arena(Duel);
        var honest = arena.Join();
        arena.Join(camp: 2);
        arena.Field.Rules.Start();
        arena.Play(10);
        var silent = Silent(arena, camp: 2);
        if (isAgain)
        {
            arena.Field.Leave(silent);
            silent = Silent(arena, camp: 2, before: silent);
        }
        arena.Play(seconds);
        Assert.Equal(!isSafe, honest.Hero.CanAttack(silent));
        if (!isAgain)
            return;
        silent.Obey(new CLoadedLevel());
        Assert.True(honest.Hero.CanAttack(silent));
    }

    [Theory]
    [InlineData(3, "")]
    [InlineData(4, TeamRules.ByLeaving)]
    public void A_duel_is_lost_by_who_cuts_the_link_again_and_again(int times, string ending)
    {
        var arena = new Arena(Duel);
        arena.Join();
        var cheat = arena.Join(camp: 2).Hero;
        arena.Field.Rules.Start();
        for (; times > 0; times--)
        {
            arena.Play(1);
            arena.Field.Leave(cheat);
            arena.Play(4.5);
            cheat = Silent(arena, camp: 2, before: cheat);
        }
        arena.Play(3);
        Assert.Equal(ending, arena.Field.Facts.FirstOrDefault(fact => fact.Kind == FactKind.Ended).Result?.Ending ?? "");
    }

    // A slow computer may need longer to load than the match waits. Dolls must not start without that player, or they
    // would lose to the boss.
    [Fact]
    public void Dolls_begin_no_raid_before_somebody_has_loaded()
    {
        var arena = new Arena(1103);
        var person = Silent(arena, camp: 1);
        var brains = Enumerable.Range(1, 3).Select(n => new CompanionBrain(
            arena.Field.Enter(Sheet(7000 + n, level: 17), new(arena.Field.Stage.StartOf(1)), null))).ToList();
        for (var step = 0; step < 120 * 20; step++, arena.Play(0))
            brains.ForEach(brain => brain.Step());
        Assert.All(arena.Field.Heroes, hero => Assert.Equal(hero.HpMax, hero.Hp));
        Assert.DoesNotContain(arena.Field.Units, unit => unit is MonsterUnit { Kind.IsBoss: true });
        person.Obey(new CLoadedLevel());
        arena.PlayUntil(() => arena.Field.Units.Any(unit => unit is MonsterUnit { Kind.IsBoss: true }), seconds: 10);
    }

    [Fact]
    public void Who_has_not_loaded_takes_no_pole()
    {
        var arena = new Arena(War);
        arena.Join(camp: 1);
        var silent = Silent(arena, camp: 2);
        arena.Field.Rules.Start();
        silent.Place(arena.Field.Stage.SpotOf("Yard").Position, 0);
        arena.Play(15);
        Assert.DoesNotContain(arena.Field.Facts, fact => fact.Kind == FactKind.Ended);
        var late = arena.Join(camp: 1);
        arena.Play(0);
        Assert.DoesNotContain(late.Got<VMsgPoleCreated>(), pole => pole.Numbers!.Count > 1);
    }

    [Theory]
    [InlineData(10253, 0)]   // skill 10253, which hits everything around the hero, and no seal
    [InlineData(10202, 0)]   // a skill that taunts monsters
    [InlineData(0, 17161)]   // a passive skill (seal) that damages nearby enemies every 3 seconds
    public void Who_is_left_alone_hurts_nobody(int skill, int seal)
    {
        var arena = new Arena();
        var sheet = HeroSheet.Plain(Built, 5000, "길손", Dodam, 30, talents: new HashSet<int>(Built.HeroSkills[Dodam]
            .Where(row => row.SKILL_IDX == skill).Select(row => row.TALENT_IDX)));
        var (seat, monster) = (arena.Join(sheet with { Seal = seal }), arena.Add(KingCap, 2));
        seat.Say(new CMsgPeace { IsPeace = true });
        arena.Play(4);
        if (skill == 0)
        {
            Assert.Equal(monster.HpMax, monster.Hp);
            return;
        }
        Assert.Null(monster.Target);
        seat.Tap(skill);
        arena.Play(1);
        Assert.Contains(seat.Got<VMsgSkillUsed>(), use => use.SkillIdx == seat.SlotOf(skill));
        Assert.Same(seat.Hero, monster.Target);
    }

    [Fact]
    public void One_herb_is_one_reward()
    {
        var arena = new Arena();
        var (herb, monster) = (arena.Add(Flower, 1), arena.Add(KingCap, 30));
        Seat[] seats = [arena.Join(), arena.Join(at: new(0, 0, 0.5f))];
        seats[0].Track(herb);
        arena.Play(0.3);
        seats[1].Track(herb);
        arena.Play(0.3);
        // Selecting a monster must not interrupt the gathering.
        seats[1].Hero.SetTarget(monster);
        arena.Play(3);
        Assert.Equal([seats[0].Hero.Sheet.UserSeq],
            arena.Field.Facts.Where(fact => fact.Kind == FactKind.Gathered).Select(fact => fact.UserSeq));
    }

    [Fact]
    public void Damage_before_a_lost_link_counts()
    {
        var arena = new Arena(Meadow);
        var (seat, other) = (arena.Join(), arena.Join());
        arena.Play(0);
        var monster = arena.Field.Spawns.All.First(spawn => spawn.Kind.IsElite).Unit!;
        monster.Lose(monster.HpMax * 3 / 4, seat.Hero);
        arena.Field.Leave(seat.Hero);
        arena.Field.Enter(seat.Hero.Sheet, new(default) { Before = seat.Hero }, new());
        monster.Lose(monster.Hp, other.Hero);
        Assert.Equal([(5000L, 75, true), (5001L, 25, false)], arena.Field.Facts.Select(fact => (fact.UserSeq, fact.Share, fact.MayLoot)));
    }

    [Theory]
    [InlineData(Duel, "North", false)]
    [InlineData(1101, "Gate2", true)]
    public void Nobody_rides_or_draws_all_foes_in_a_match(int stage, string farSpot, bool isAllowed)
    {
        var arena = new Arena(stage);
        var seat = arena.Join(Sheet(5000) with { Ride = 10701 }, arena.Field.Stage.StartOf(1));
        arena.Field.Rules.Start();
        var monster = arena.Field.Spawns.Place(Built.Monsters[Capling], arena.Field.Stage.SpotOf(farSpot), camp: 2);
        arena.Play(4);
        seat.Say(new CMsgRideSet(), new CMsgTauntAll());
        arena.Play(0.1);
        Assert.Equal((isAllowed ? 10701 : 0, isAllowed ? seat.Hero : null), (seat.Hero.Riding, monster.Target));
    }

    [Theory]
    [InlineData("SunCamp", true)]
    [InlineData("MoonCamp", false)]
    public void In_the_wood_of_two_realms_only_the_own_camp_is_a_safe_zone(string spot, bool isSafe)
    {
        var arena = new Arena(Wood);
        var (hero, rival) = (arena.Join(at: arena.Field.Stage.SpotOf(spot).Position, camp: 1001), arena.Join(camp: 1002));
        hero.Say(new CMsgPeace { IsPeace = true });
        arena.Play(4);
        Assert.Equal(!isSafe, rival.Hero.CanAttack(hero.Hero));
    }

    [Theory]
    [InlineData(Wood, 1001, 1002)]
    [InlineData(Duel, 1, 2)]
    public void Closing_the_connection_is_no_way_out_of_a_fight_between_players(int stage, uint own, uint other)
    {
        var arena = new Arena(stage);
        var (hero, rival) = (arena.Join(camp: own).Hero, arena.Join(camp: other).Hero);
        arena.Field.Rules.Start();
        arena.Play(4);
        hero.Lose(1, rival);
        arena.Field.Leave(hero);
        arena.Play(4);
        Assert.True(hero.IsInField && rival.CanAttack(hero));
        arena.Play(1.1);
        Assert.False(hero.IsInField);
    }
    [Theory]
    [InlineData(Wood, 1001, 1002)]
    [InlineData(Duel, 1, 2)]
    public void Connecting_anew_dodges_no_attack_of_another_player(int stage, uint own, uint other)
    {
        var arena = new Arena(stage);
        var (before, rival) = (Silent(arena, own), arena.Join(camp: other).Hero);
        before.Obey(new CLoadedLevel());
        arena.Field.Rules.Start();
        arena.Play(4);
        rival.Place(arena.Field.Ground.Nearest(before.Position + Vector3.UnitX * 3), 0);
        rival.SetTarget(before);
        var arrow = Built.Skills.Values.First(
            skill => skill.Acts.Any(act => act is { FLIGHT: Flight.Bullet, WHO: Side.Foe, DO: Outcome.Damage }));
        arena.Field.Blows.Begin(arrow, new(100, 0, 0), rival, before, 0, canBeBroken: false);
        arena.Field.Leave(before);
        var hero = Silent(arena, own, before);
        hero.Obey(new CLoadedLevel());
        arena.Play(2);
        Assert.Same(hero, rival.Target);
        Assert.NotEqual(0, hero.DamageTaken);
    }
}
