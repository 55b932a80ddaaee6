using System.Numerics;
using Larkfield.LocalWorld.Battle;
using vq;
using static Larkfield.Tests.Battle.Arena;

namespace Larkfield.Tests.Battle;

/// <summary>Tests guild wars and sieges in their real castle, with fights between server-controlled heroes.</summary>
public sealed class SiegeAndPoleTests
{
    const int Forest = 1301, Siege = 1402, Realm = 1403, War = 1404, Level = 26;

    // A simple player: attacks nearby enemies, and otherwise goes to the current objective.
    sealed class Soldier(HeroUnit hero)
    {
        const float Sight = 18;

        public HeroUnit Hero => hero;

        public void Think()
        {
            if (!hero.IsAlive || hero.Target is { IsAlive: true } present && hero.CanAttack(present))
                return;
            var foe = hero.Field.Units.Where(unit => hero.CanAttack(unit) && hero.GapTo(unit) < Sight)
                .MinBy(hero.GapTo);
            if (foe != null)
                hero.Obey(new CMsgSetTrackTarget { TargetId = foe.Id, MobIdx = [1] });
            else if (hero.Field.Rules.GoalOf(hero) is { } place && Flat.Distance(hero.Position, place) > 5)
                hero.Obey(new CMsgTrackTo { X = new GPoint(place).X, Y = new GPoint(place).Y, Z = new GPoint(place).Z });
        }
    }

    static (Arena Arena, Seat Witness) Fight(int stage, int defenders, int attackers, int seed = 1)
    {
        var arena = new Arena(stage, seed: seed);
        var soldiers = new List<Soldier>();
        var witness = arena.Join(Haram, Level, camp: 2);
        soldiers.Add(new(witness.Hero));
        for (var i = 1; i < defenders + attackers; i++)
        {
            var camp = i < attackers ? 2u : 1u;
            var sheet = HeroSheet.Plain(arena.Field.Content, 6000 + i, $"인형{i}", Haram + i % 3, Level);
            soldiers.Add(new(arena.Field.Enter(sheet, new(arena.Field.Stage.StartOf(camp), camp), null)));
        }
        arena.Field.Rules.Start();
        arena.PlayUntil(() =>
        {
            if (arena.Field.Now % 500 == 0)
                soldiers.ForEach(soldier => soldier.Think());
            return arena.Field.Facts.Exists(fact => fact.Kind == FactKind.Ended);
        }, seconds: 260);
        return (arena, witness);
    }

    [Theory]
    [InlineData(Siege, 2, 2)]
    [InlineData(Forest, 1001, 2)]
    [InlineData(Siege, 2, 1)]
    [InlineData(Siege, 2, 1, 14)]
    public void On_automatic_a_hero_finds_the_way_to_the_fight_also_after_a_revival(int stage, uint camp, byte mode, int mates = 0)
    {
        var arena = new Arena(stage);
        for (var i = 0; i < mates; i++)
            arena.Join(Haram, Level, camp: camp);
        var seat = arena.Join(Haram, Level, camp: camp);
        var start = seat.Hero.Position;
        arena.Field.Rules.Start();
        seat.Say(new CMsgSetAutoMode { Auto = mode });
        arena.PlayUntil(() => Flat.Distance(seat.Hero.Position, start) > 12, 20);
        seat.Hero.Lose(seat.Hero.Hp, null);
        arena.Play(1);
        seat.Hero.Revive(atStart: true);
        arena.PlayUntil(() => Flat.Distance(seat.Hero.Position, start) > 12, 20);
    }

    // They can't get to the outer gate, because the inner one is closed, too.
    [Fact]
    public void Defenders_wait_side_by_side_behind_the_inner_gate()
    {
        var arena = new Arena(Siege);
        var seats = Enumerable.Range(0, 4).Select(_ => arena.Join(Haram, Level, camp: 1)).ToList();
        arena.Field.Rules.Start();
        seats.ForEach(seat => seat.Say(new CMsgSetAutoMode { Auto = 2 }));
        arena.Play(12);
        var places = seats.ConvertAll(seat => seat.Hero.Position);
        Assert.All(places, place => Assert.InRange(place.Z, 20, 30));
        Assert.All(places, place => Assert.Single(places, other => Flat.Distance(place, other) < 1));
    }

    // The camera looks from behind the heroes, and nothing fades before it until they fight.
    [Theory]
    [InlineData(Realm)]
    [InlineData(War)]
    public void The_guilds_flags_hide_nobody_who_arrives(int stage)
    {
        const int Flag = 23002;
        var arena = new Arena(stage);
        var heroes = Enumerable.Range(0, 10).Select(i => arena.Join(Haram, Level, camp: i < 5 ? 1u : 2).Hero).ToList();
        arena.Field.Rules.Start();
        arena.Play(0.1);
        var flags = arena.Field.Units.OfType<MonsterUnit>().Where(unit => unit.Kind.Row.MOB_IDX == Flag).ToList();
        Assert.Equal(2, flags.Count);
        Assert.All(flags, flag => Assert.All(heroes, hero => Assert.True(MathF.Abs(flag.Position.X - hero.Position.X) > 2)));
    }

    static StageResult ResultOf(Arena arena, HeroUnit hero)
        => arena.Field.Facts.Single(fact => fact.Kind == FactKind.Ended && fact.UserSeq == hero.Sheet.UserSeq).Result!;

    [Theory]
    [InlineData(1, 5, true, SiegeRules.ByGates)]
    [InlineData(5, 1, false, SiegeRules.ByTime)]
    public void The_castle_falls_with_its_last_gate_or_stands_when_time_is_up(int defenders, int attackers, bool isTaken,
        string ending)
    {
        var (arena, witness) = Fight(Siege, defenders, attackers);
        var result = ResultOf(arena, witness.Hero);
        Assert.Equal((isTaken, ending), (result.IsWon, result.Ending));
        Assert.All(arena.Field.Heroes, hero => Assert.Equal(isTaken == (hero.Camp == 2), ResultOf(arena, hero).IsWon));
        if (!isTaken)
            return;
        Assert.Equal([1, 2, 3, 4], witness.Got<VMsgSetStepCount>().Select(step => (int)step.WaveCount));
        var news = witness.Got<VMsgBroadcastMessage>().ToLookup(message => message.code);
        Assert.Equal(["성문", "성문", "성의 등불"], news[RkMessages.MSG_CODE_GUILD_SIEGE_DESTROYED].Select(message => message.values![0]));
    }

    [Fact]
    public void Between_equal_sides_either_may_win()
    {
        // The attackers win about every third siege. The test ends as soon as both sides have won one.
        var results = Enumerable.Range(1, 40).Select(seed =>
        {
            var (arena, witness) = Fight(Siege, 5, 5, seed);
            return ResultOf(arena, witness.Hero).IsWon;
        });
        Assert.Equal(2, results.Distinct().Take(2).Count());
    }

    [Fact]
    public void An_attacked_gate_alarms_the_defenders_only()
    {
        var arena = new Arena(Siege);
        var (attacker, defender) = (arena.Join(Haram, Level, camp: 2), arena.Join(Haram, Level, camp: 1));
        arena.Field.Rules.Start();
        arena.Play(1);
        var gate = arena.Field.Units.First(attacker.Hero.CanAttack);
        attacker.Say(new CMsgSetTrackTarget { TargetId = gate.Id, MobIdx = [1] });
        arena.PlayUntil(() => HasAlarm(defender), 30);
        Assert.False(HasAlarm(attacker));

        static bool HasAlarm(Seat seat)
            => seat.Got<VMsgBroadcastMessage>().Any(message => message.code == RkMessages.MSG_CODE_GUILD_SIEGE_UNDER_ATTACK);
    }

    [Fact]
    public void A_closed_gate_stops_everybody_and_only_the_first_can_be_hurt()
    {
        var arena = new Arena(Siege);
        var seat = arena.Join(camp: 2);
        arena.Field.Rules.Start();
        seat.TravelTo(new(0, 0, 0));
        arena.Play(12);
        Assert.InRange(seat.Hero.Position.Z, -23, -18);
        var gates = arena.Field.Units.OfType<MonsterUnit>().Where(unit => unit.Kind.IsWall).ToList();
        Assert.Equal([true, false, false], gates.Select(seat.Hero.CanAttack));
    }

    [Theory]
    [InlineData(1, 5, true)]
    [InlineData(5, 1, false)]
    public void The_war_is_won_by_who_holds_the_poles(int north, int south, bool isWon)
    {
        var (arena, witness) = Fight(War, north, south);
        var result = ResultOf(arena, witness.Hero);
        Assert.Equal(isWon, result.IsWon);
        Assert.Equal(3, witness.Got<VMsgPoleCreated>().Count());
        Assert.Contains(witness.Got<VMsgPoleNumber>(), pole => pole.Key == (byte)PoleStatus.POLE_CONQUERED);
        Assert.True(witness.Got<VMsgCampPointUp>().Where(points => points.Camp == (isWon ? 2 : 1)).Sum(points => points.Value) > 30);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_winners_of_a_realm_battle_meet_its_boss_who_leaves_if_they_cant_fell_him(bool isFelled)
    {
        var (arena, witness) = Fight(Realm, 1, 5);
        Assert.True(ResultOf(arena, witness.Hero).IsWon);
        MonsterUnit? boss = null;
        arena.PlayUntil(() => (boss = arena.Field.Units.OfType<MonsterUnit>().FirstOrDefault(unit => unit.Kind.IsBoss
            && !arena.Field.Rules.IsBanner(unit))) != null);
        Assert.True(witness.Hero.CanAttack(boss!));
        if (isFelled)
            boss!.Lose(boss.Hp, witness.Hero);
        arena.Play(isFelled ? 9 : 99);   // Play until the battle has closed, which takes longer if the boss survives.
        Assert.Contains(arena.Field.Facts, fact => fact is { Kind: FactKind.TeamScored, IsLast: true });
        Assert.Equal(!isFelled, witness.Got<VMsgFieldBoss>().Any(news => news is { Alive: false, IsKilled: false }));
    }

    [Fact]
    public void The_boss_of_a_realm_battle_waits_until_the_winner_has_read_his_result_and_losers_can_hurt_nobody()
    {
        var (arena, winner) = Fight(Realm, 2, 5);
        var loser = arena.Join(Haram, Level, at: winner.Hero.Position, camp: 1);
        winner.Say(new CMsgCutScene { IsScene = true });
        loser.Say(new CMsgCutScene { IsScene = true });
        arena.Play(60);
        Assert.DoesNotContain(arena.Field.Units, IsGuest);
        winner.Say(new CMsgCutScene());
        loser.Say(new CMsgCutScene());
        arena.PlayUntil(() => arena.Field.Units.Any(IsGuest), seconds: 12);
        Assert.Equal([loser.Hero], arena.Field.Heroes.Where(hero => hero.Camp == 1));
        loser.Track(winner.Hero);
        arena.Play(5);
        Assert.Equal(0, loser.Hero.DamageDealt);
        Assert.False(winner.Hero.CanAttack(loser.Hero));

        static bool IsGuest(Unit unit) => unit is MonsterUnit { Spawn.IsFieldBoss: true };
    }

    [Fact]
    public void A_realm_battle_closes_although_its_only_player_never_puts_his_result_away()
    {
        var (arena, winner) = Fight(Realm, 1, 5);
        winner.Say(new CMsgCutScene { IsScene = true });
        arena.PlayUntil(() => arena.Field.Facts.Exists(fact => fact is { Kind: FactKind.TeamScored, IsLast: true }), seconds: 900);
    }

    // The client's progress bar fills up in nine seconds by itself, so the server must take as long.
    [Fact]
    public void A_pole_is_taken_in_nine_seconds_without_rivals()
    {
        var arena = new Arena(War);
        var (own, rival) = (arena.Join(camp: 1), arena.Join(camp: 2));
        arena.Field.Rules.Start();
        arena.Play(0.1);
        var pole = arena.Field.Stage.SpotOf("Yard").Position;
        var id = own.Got<VMsgPoleCreated>().Single(made => Vector3.Distance(made.Pos.Point.toVector3, pole) < 1).ObjId;
        own.TravelTo(pole);
        arena.PlayUntil(() => Last().Key == (byte)PoleStatus.POLE_CONQUERYING && Last().Value == 1);
        Assert.InRange(arena.PlayUntil(() => Last() is ((byte)PoleStatus.POLE_CONQUERED, 1)), 8.8, 9.2);

        own.TravelTo(pole - Vector3.UnitZ * 14);
        rival.TravelTo(pole);
        arena.PlayUntil(() => Last() is ((byte)PoleStatus.POLE_CONQUERYING, 2));
        arena.Play(4);
        own.TravelTo(pole);
        arena.PlayUntil(() => Last().Key == (byte)PoleStatus.POLE_CONFLICT);

        (byte Key, int Value) Last() => own.Got<VMsgPoleNumber>().LastOrDefault(number => number.ObjId == id) is { } last
            ? (last.Key, last.Value) : (byte.MaxValue, 0);
    }
}
