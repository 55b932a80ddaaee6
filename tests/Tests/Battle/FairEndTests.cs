using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Guild = Larkfield.LocalWorld.Guild;

namespace Larkfield.Tests.Battle;

/// <summary>Tests who gets the result of a fight if a player changes guild, hero, channel or stage during it.</summary>
public sealed class FairEndTests : ConnectedTest
{
    const int Siege = 1402, Wood = 1301, Duel = 1302, King = 1405, Knothorn = 2002;

    T Read<T>(long userSeq, Func<Player, T> read) => World.Server.Store.Use(tx => read(tx.GetPlayer(userSeq)));

    Castle CastleIn(Transaction tx) => Castle.All(tx)[0];

    uint ServerOf(long userSeq) => Battles.ServerOf(userSeq);

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_siege_is_decided_by_the_camp_that_fought_though_a_fighter_has_gone_over_since(bool isTaken)
    {
        var master = StartingStates.Make(World.Server, "siege-day", "master", "길드장");
        var (client, fighter) = SignIn(state: "veteran");
        var (attackers, lords) = Read(master, player => (player.Guild()!.Seq, CastleIn(player.Tx).Lords));
        World.Server.Store.Use(tx => LocalWorld.Guilds.Join(tx.Find<Guild>(attackers)!, tx.GetPlayer(fighter)));
        Time.Advance(TimeSpan.FromMinutes(2));
        Assert.Equal(0, client.Try("user.enter_field", $"[{Siege},0]"));
        var hero = Connect(client, fighter, ServerOf(fighter));
        Assert.Equal(0, client.Try("guild.leave_guild"));
        Assert.Equal(0, client.Try("guild.request_join", $"[{lords},{fighter},\"U\",\"\"]"));
        Assert.Equal(lords, Read(fighter, player => player.Guild()!.Seq));
        hero.Field.Rules.Start();
        if (isTaken)
            FellGates(hero, steps: 3);
        else
            Step(211 * 20);
        Step(3 * 20);
        Assert.Equal(isTaken ? attackers : lords, World.Server.Store.Use(tx => CastleIn(tx).Lords));
    }

    void FellGates(HeroUnit hero, int steps)
    {
        for (Step(1); steps > 0; steps--, Step(1))
            foreach (var gate in hero.Field.Units.OfType<MonsterUnit>().Where(unit => unit.Kind.IsWall && hero.CanAttack(unit)).ToList())
                gate.Lose(long.MaxValue, hero);
    }

    // A player who is cut off in a challenge gets the entry back, but not in the two seconds between victory and reward.
    [Theory]
    [InlineData(1202, 25202, false)]
    [InlineData(1202, 25202, true)]
    [InlineData(1201, 25201, true)]
    [InlineData(1211, 25206, true)]   // the tower, where a floor can be won only once
    public void A_challenge_that_is_won_costs_its_entry_though_the_link_breaks_or_the_world_ends(int stage, int entries, bool worldEnds)
    {
        var (client, userSeq) = SignIn(state: "veteran");
        Assert.Equal(0, client.Try("user.enter_field", $"[{stage},0]"));
        var (hero, server) = (Connect(client, userSeq, ServerOf(userSeq)), ServerOf(userSeq));
        for (var i = 0; i < 20_000 && !Battles.IsDecided(server); i++, Step(1))
            foreach (var unit in hero.Field.Units.OfType<MonsterUnit>().Where(unit => unit.IsAlive && hero.CanAttack(unit)).ToList())
                unit.Lose(unit.HpMax, hero);
        if (worldEnds)
            World.Restart();
        SignIn(userSeq: userSeq);
        Step(100);
        Assert.Equal((1, 1), Read(userSeq, player => (player.Get<StageReport>().Result, player.Entries(entries).Used)));
    }

    // Between the last blow and the result lie two seconds, in which players see the boss fall.
    [Fact]
    public void A_boss_of_the_story_who_has_fallen_when_the_game_is_closed_is_beaten_and_a_letter_tells_what_was_won()
    {
        const int raid = 1104, quest = 1017;
        var (client, userSeq) = SignIn(state: $"quest:{quest}:2");
        var gold = Read(userSeq, player => player.Balance("GLD"));
        var hero = Begin(new("RAID", 25802, raid, 1), [[userSeq]], (client, userSeq))[0];
        StepUntil(() => hero.Field.Units.Any(hero.CanAttack));
        for (; !hero.Field.Rules.IsDecided; Step(1))
            hero.Field.Units.Where(hero.CanAttack).ToList().ForEach(foe => foe.Lose(long.MaxValue, hero));
        for (var i = 0; i < 2; i++)
        {
            World.Restart();
            SignIn(userSeq: userSeq);
            var won = Read(userSeq, player => player.Balance("GLD")) - gold;
            Assert.True(won > 10_000);
            var letter = Assert.Single(Read(userSeq, player => player.Mailbox().Mails.FindAll(mail => mail.Text.Contains("승리로"))));
            Assert.Contains(FormattableString.Invariant($"골드 {won:#,0}"), letter.Text);
            Assert.DoesNotContain(raid, Read(userSeq, player => player.Get<QuestLog>().StagesToWin().ToList()));
        }
    }

    // Visits for the story are free, so he could otherwise do that again and again.
    [Fact]
    public void Who_kills_the_program_before_the_victory_is_saved_gets_the_loot_of_the_storys_boss_only_once()
    {
        const int raid = 1104;
        var userSeq = StartingStates.Make(World.Server, "quest:1017:2", "종달새", "종달새");
        Assert.Equal([true, false, true], new uint[] { 1, 2, 3 }.Select(visit => World.Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(userSeq);
            var gold = player.Balance("GLD");
            var boss = tx.Tables.Where((rk.StageMonster row) => row.STAGE_IDX, raid)
                .First(row => tx.Tables.Get<rk.Monster>(row.MOB_IDX).IS_BOSS);
            if (visit == 3)
                player.Get<QuestLog>().SkipTo(int.MaxValue, withRewards: false);   // Now a visit costs an entry.
            BattleFacts.Apply(tx, new(FactKind.Killed, userSeq, raid)
            {
                HeroSeq = player.MainHero!.Seq, MobIdx = boss.MOB_IDX, DropIdx = boss.DROP_REWARD_IDX,
                Share = 100, MayLoot = true, Server = visit,
            });
            return player.Balance("GLD") > gold;
        })));
    }

    [Fact]
    public void A_siege_goes_on_after_a_restart_of_the_world()
    {
        var (client, master) = SignIn(state: "siege-day");
        Time.Advance(TimeSpan.FromMinutes(2));
        client.Ask("user.enter_field", $"[{Siege},0]");
        var hero = Connect(client, master, ServerOf(master));
        hero.Field.Rules.Start();
        FellGates(hero, steps: 1);
        Step();
        World.Restart();
        (var stranger, var other) = SignIn("길손");
        stranger.Ask("user.enter_lobby");
        (client, _) = SignIn(userSeq: master);
        Assert.Equal(0, client.Try("user.enter_field", $"[{Siege},0]"));
        Assert.NotEqual(ServerOf(other), ServerOf(master));
        hero = Connect(client, master, ServerOf(master));
        StepUntil(() => hero.Field.Units.OfType<MonsterUnit>().Any(hero.CanAttack));
        Assert.Equal([false, true, false], hero.Field.Spawns.All.Where(spawn => spawn.Kind.IsWall)
            .Select(gate => hero.CanAttack(gate.Unit!)));
    }

    [Fact]
    public void A_field_boss_is_felled_where_he_was_fought_and_stays_away()
    {
        var userSeq = StartingStates.Make(World.Server, "boss:101:20", "hunter", "사냥꾼");
        (var client, _) = SignIn("hunter", userSeq);
        client.Ask("user.enter_field", "[1002,0]");
        Battles.KeepsTimetable = true;
        Time.Advance(TimeSpan.FromMinutes(1));
        var hero = Connect(client, userSeq);
        MonsterUnit? Boss() => hero.Field.Units.OfType<MonsterUnit>()
            .FirstOrDefault(unit => unit.Kind.Row.MOB_IDX == Knothorn && unit.IsAlive);
        StepUntil(() => Boss() != null);
        // The client gets permission to enter channel 2 of the stage, but never goes there.
        Assert.Equal(0, client.Try("user.change_channel", "[1002,2]"));
        Boss()!.Lose(long.MaxValue, hero);
        Step(25 * 20);
        client.Ask("user.change_channel", "[1002,1]");
        Step(5 * 20);
        Assert.Null(Boss());
        Assert.Equal([(1, 1), (2, 0), (3, 0)], World.Server.Store.Use(tx => tx.Get<FieldBosses>().Visits
            .Where(visit => visit.MobIdx == Knothorn).Select(visit => (visit.Channel, visit.Hunters.Count)).ToList()));
    }

    [Fact]
    public void Experience_goes_to_the_hero_who_has_fought()
    {
        var (client, userSeq) = SignIn(state: "meadow:101:12");
        client.Ask("user.enter_field", "[1002,0]");
        var hero = Connect(client, userSeq);
        var weak = Read(userSeq, player => player.Heroes.First(one => one.HeroIdx == 102).Seq);
        Assert.Equal(0, client.Try("unit.set_leader_unit", $"[{weak},true,false]"));
        var before = Read(userSeq, player => player.Heroes.ToDictionary(one => one.HeroIdx, one => (one.Level, one.Exp)));
        hero.Field.Spawns.All.First(spawn => spawn.Kind.IsElite).Unit!.Lose(long.MaxValue, hero);
        Step(10);
        var after = Read(userSeq, player => player.Heroes.ToDictionary(one => one.HeroIdx, one => (one.Level, one.Exp)));
        Assert.Equal([101], after.Keys.Where(idx => after[idx] != before[idx]));
    }

    [Fact]
    public void Who_stays_in_the_kings_dungeon_finds_no_prey_and_is_sent_out()
    {
        var (client, userSeq) = SignIn(state: "lord");
        Assert.Equal(0, client.Try("user.enter_field", $"[{King},0]"));
        var hero = Connect(client, userSeq, ServerOf(userSeq));
        Step(4 * 20);
        Assert.Contains(hero.Field.Units, hero.CanAttack);
        Battles.KeepsTimetable = true;
        Time.Advance(TimeSpan.FromMinutes(20));
        Step();
        Assert.NotEmpty(Pushes(client, "CLASH_ROYAL_RESULT"));
        Step();
        Assert.DoesNotContain(hero.Field.Units, hero.CanAttack);
        Time.Advance(TimeSpan.FromMinutes(1));
        Step();
        Assert.Null(Battles.HeroOf(userSeq));
        Assert.Equal(1001, Pushes(client, "MOVE_ZONE").Single().GetProperty("IntValue").GetInt32());
    }

    [Theory]
    [InlineData("dungeon")]
    [InlineData("world")]
    [InlineData("guild")]
    [InlineData("world, and the clock is set right")]
    public void The_king_stays_away_though_his_killer_has_left(string what)
    {
        var clockIsWrong = what.Contains("clock");
        if (clockIsWrong)
            Time.Set(Time.GetUtcNow().AddHours(9));
        var (client, userSeq) = SignIn(state: "lord");
        client.Ask("user.enter_field", $"[{King},0]");
        var hero = Connect(client, userSeq, ServerOf(userSeq));
        var guild = Read(userSeq, player => player.Guild()!.Seq);
        if (what == "guild")
        {
            World.Server.Store.Use(tx => tx.Find<Guild>(guild)!.HandOver(tx.Find<Guild>(guild)!.Members[^1].UserSeq));
            Assert.Equal(0, client.Try("guild.leave_guild"));
        }
        KingNear(hero)!.Lose(long.MaxValue, hero);
        Step();
        if (what == "guild")
            Assert.Equal(0, client.Try("guild.request_join", $"[{guild},{userSeq},\"U\",\"\"]"));
        if (what.StartsWith("world"))
        {
            if (clockIsWrong)
                Time.Set(Time.GetUtcNow().AddHours(-9));
            World.Restart();
            (client, _) = SignIn(userSeq: userSeq);
        }
        else
        {
            GoToTown((client, userSeq));
        }
        client.Ask("user.enter_field", $"[{King},0]");
        hero = Connect(client, userSeq, ServerOf(userSeq));
        Step(280 * 20);
        Assert.Null(KingNear(hero));
        Step(40 * 20);
        Assert.NotNull(KingNear(hero));
    }

    static MonsterUnit? KingNear(HeroUnit hero) => hero.Field.Units.OfType<MonsterUnit>()
        .FirstOrDefault(unit => unit is { Kind.IsBoss: true, IsAlive: true });

    // Time stands still in a field that waits for a player who has started the game again.
    [Theory]
    [InlineData(10, 100)]
    [InlineData(200, 115)]   // The king should have returned meanwhile.
    public void The_king_returns_on_time_though_nobody_was_in_his_dungeon_for_a_while(int secondsThere, int secondsAway)
    {
        const int absence = 310;
        var (client, master) = SignIn(state: "lord");
        var (friend, member) = SignIn("길손", state: "veteran");
        World.Server.Store.Use(tx => LocalWorld.Guilds.Join(tx.GetPlayer(master).Guild()!, tx.GetPlayer(member)));
        client.Ask("user.enter_field", $"[{King},0]");
        var hero = Connect(client, master, ServerOf(master));
        KingNear(hero)!.Lose(long.MaxValue, hero);
        Pass(secondsThere);
        SignIn(userSeq: master);
        Step();
        Assert.Null(Battles.HeroOf(master));
        Time.Advance(TimeSpan.FromSeconds(secondsAway));
        friend.Ask("user.enter_field", $"[{King},0]");
        hero = Connect(friend, member, ServerOf(member));
        var left = Math.Max(0, absence - secondsThere - secondsAway);
        if (left > 0)
        {
            Pass(left - 10);
            Assert.Null(KingNear(hero));
        }
        Pass(20);
        Assert.NotNull(KingNear(hero));

        void Pass(int seconds)
        {
            Time.Advance(TimeSpan.FromSeconds(seconds));
            Step(seconds * 20);
        }
    }

    [Theory]
    [InlineData("stays", 20, -15)]
    [InlineData("the winner leaves after the last blow", 20, -15)]
    [InlineData("the loser leaves after the last blow", 20, -15)]
    [InlineData("the winner closes the game after the last blow", 20, -15)]
    [InlineData("the winner gives up before", -15, 20)]
    public void A_duel_counts_once_for_each(string what, int forFirst, int forSecond)
    {
        (BareClient Client, long UserSeq)[] both = [SignIn("하나", state: "veteran"), SignIn("둘이", state: "veteran")];
        var heroes = Begin(new("PVP", 26001, Duel, 1, 2), [[both[0].UserSeq], [both[1].UserSeq]], both);
        Step(4 * 20);
        // The first player leaves the field before the duel is decided, but stays connected to the battle server.
        if (what.EndsWith("before"))
            both[0].Client.Ask("user.enter_lobby");
        while (!heroes[0].Field.Rules.IsDecided)
        {
            Step(1);
            if (heroes[0].IsInField && heroes[0].CanAttack(heroes[1]))
                heroes[1].Lose(long.MaxValue, heroes[0]);
        }
        if (what.Contains("leaves"))
            both[what.Contains("loser") ? 1 : 0].Client.Ask("user.enter_lobby");
        else if (what.Contains("closes"))
            both[0].Client.Dispose();
        Step(6 * 20);
        Assert.Equal([League.FirstScore + forFirst, League.FirstScore + forSecond],
            both.Select(one => World.Server.Store.Use(tx => tx.League("ARENA").Peek(one.UserSeq)!.Score)));
    }

    // Who plays in a world of his own ends it by closing the game. In a shared one, the players can't help it.
    [Theory]
    [InlineData(false, false, -15, -15, 1)]
    [InlineData(true, false, 0, 0, 0)]
    [InlineData(true, true, 20, -15, 1)]
    public void A_duel_broken_off_by_the_end_of_a_shared_world_counts_for_nobody(
        bool isShared, bool isDecided, int forFirst, int forSecond, int entries)
    {
        IsShared = isShared;
        World.Restart();
        (BareClient Client, long UserSeq)[] both = [SignIn("하나", state: "veteran"), SignIn("둘이", state: "veteran")];
        var heroes = Begin(new("PVP", 26001, Duel, 1, 2), [[both[0].UserSeq], [both[1].UserSeq]], both);
        Step(4 * 20);
        for (; isDecided && !heroes[0].Field.Rules.IsDecided; Step(1))
            if (heroes[0].CanAttack(heroes[1]))
                heroes[1].Lose(long.MaxValue, heroes[0]);
        World.Restart();
        SignIn("하나", both[0].UserSeq);
        SignIn("둘이", both[1].UserSeq);
        Assert.Equal([(forFirst, entries), (forSecond, entries)], both.Select(one => Read(one.UserSeq, player =>
            ((player.Tx.League("ARENA").Peek(one.UserSeq)?.Score ?? League.FirstScore) - League.FirstScore, player.Entries(26001).Used))));
    }

    // The battlefield goes on without him, and its end reaches him in another match.
    [Fact]
    public void Who_has_left_two_matches_is_not_paid_for_the_first_nor_thrown_out_of_the_third()
    {
        const int battlefield = 1303;
        const string league = "FIELD";
        var dungeon = new MatchPlan("DUNGEON", 25101, 1101, 1);
        (BareClient Client, long UserSeq)[] all = [.. new[] { "떠난이", "남은이", "맞수" }.Select(name => SignIn(name, state: "veteran"))];
        var (leaver, friend) = (all[0], all[1]);
        Begin(new("PVP", 26002, battlefield, 2, 2), [[leaver.UserSeq, friend.UserSeq], [all[2].UserSeq]], all);
        Begin(dungeon, [[leaver.UserSeq]], leaver);
        GoToTown(leaver);
        Begin(dungeon, [[leaver.UserSeq]], leaver);
        var before = Read(leaver.UserSeq, State);
        GoToTown(friend);
        Step(10 * 20);
        Assert.Equal(1, Read(all[2].UserSeq, player => player.Get<StageReport>().Result));
        Assert.Equal(before, Read(leaver.UserSeq, State));
        GoToTown(all[2]);
        GoToTown(leaver);
        Assert.Single(Read(leaver.UserSeq, player => player.Get<MatchPlace>().GivenUp));   // or it would grow for ever

        static (int, long, bool) State(Player player) => (player.Tx.League(league).Peek(player.UserSeq)!.Score,
            player.Balance("GLD"), player.Match() is { IsOver: false });
    }

    // A siege keeps a hero who has just been hit, so its end can reach his player in the next dungeon.
    [Fact]
    public void The_end_of_a_siege_throws_nobody_out_of_his_dungeon()
    {
        (BareClient Client, long UserSeq)[] both = [SignIn(state: "siege-day"), SignIn("길벗", state: "veteran")];
        var userSeq = both[0].UserSeq;
        World.Server.Store.Use(tx => LocalWorld.Guilds.Join(tx.GetPlayer(userSeq).Guild()!, tx.GetPlayer(both[1].UserSeq)));
        Time.Advance(TimeSpan.FromMinutes(2));
        var heroes = Array.ConvertAll(both, one =>
        {
            Assert.Equal(0, one.Client.Try("user.enter_field", $"[{Siege},0]"));
            return Connect(one.Client, one.UserSeq, ServerOf(one.UserSeq));
        });
        var hero = heroes[0];
        hero.Field.Rules.Start();
        Step(4 * 20);
        var rival = hero.Field.Enter(hero.Sheet with { UserSeq = 7000 }, new(new(hero.Position, 0), hero.Camp ^ 3), null);
        hero.Lose(1, rival);
        Battles.OnStepped = _ => hero.Lose(hero.IsInField ? 1 : 0, rival);
        GoToTown(both[0]);
        Begin(new("DUNGEON", 25101, 1101, 1), [[userSeq]], both[0]);
        Assert.True(hero.IsInField);
        FellGates(heroes[1], steps: 3);
        Step(3 * 20);
        Assert.Equal(1, Read(userSeq, player => player.Get<StageReport>().Result));
        Assert.True(Read(userSeq, player => player.Match() is { IsOver: false }));
    }

    // A fight between players keeps the hero until it is over. Whoever comes back before that finds him as he is.
    [Theory]
    [InlineData(Siege, "siege-day", false)]
    [InlineData(Wood, "veteran", true)]
    public void A_detour_through_the_town_saves_nobody_from_a_fight(int stage, string state, bool signsInAgain)
    {
        var (client, userSeq) = SignIn(state: state);
        var (friend, friendSeq) = SignIn("길벗", state: "veteran");   // The fight goes on while he is there.
        if (stage == Siege)
            World.Server.Store.Use(tx => LocalWorld.Guilds.Join(tx.GetPlayer(userSeq).Guild()!, tx.GetPlayer(friendSeq)));
        Time.Advance(TimeSpan.FromMinutes(2));
        Enter(friend, friendSeq);
        var before = Enter(client, userSeq);
        before.Field.Rules.Start();
        Step(4 * 20);
        var rival = before.Field.Enter(before.Sheet with { UserSeq = 7000 }, new(new(before.Position, 0), before.Camp ^ 3), null);
        rival.SetTarget(before);
        before.Lose(before.Hp / 2, rival);
        Battles.OnStepped = _ => before.Lose(before.IsInField ? 1 : 0, rival);   // so that it doesn't matter how slow the test is
        if (signsInAgain)
        {
            (client, _) = SignIn(userSeq: userSeq);
            Step(1);
        }
        GoToTown((client, userSeq));
        Assert.True(before.IsInField);
        var after = Enter(client, userSeq);
        Assert.Equal([after], before.Field.Heroes.Where(hero => hero.Sheet.UserSeq == userSeq));
        Assert.Same(after, rival.Target);
        Assert.InRange(after.Hp, 1, after.HpMax * 0.6);
        Assert.True(after.DamageTaken > 0);

        HeroUnit Enter(BareClient client, long userSeq)
        {
            Assert.Equal(0, client.Try("user.enter_field", $"[{stage},0]"));
            return Connect(client, userSeq, ServerOf(userSeq));
        }
    }

    // Players may look for a match while they play in the wood, and would lose one that they couldn't enter.
    [Fact]
    public void A_fight_in_the_wood_keeps_nobody_from_the_match_that_was_found_for_him()
    {
        var (client, userSeq) = SignIn(state: "veteran");
        Assert.Equal(0, client.Try("user.enter_field", $"[{Wood},0]"));
        var hero = Connect(client, userSeq, ServerOf(userSeq));
        hero.Lose(1, hero.Field.Enter(hero.Sheet with { UserSeq = 7000 }, new(new(hero.Position, 0), hero.Camp ^ 3), null));
        Assert.Equal(RkErrors.ERR_CODE_COMMON_IN_BATTLE, client.Try("user.enter_lobby"));
        Begin(new("DUNGEON", 25101, 1101, 1), [[userSeq]], (client, userSeq));
    }

    // Time stands still in a field without players, so a fight there would wait for him for ever.
    [Fact]
    public void Who_comes_back_to_a_field_that_everybody_has_left_begins_anew()
    {
        var (client, userSeq) = SignIn(state: "veteran");
        var before = Enter();
        var rival = before.Field.Enter(before.Sheet with { UserSeq = 7000 }, new(new(before.Position, 0), before.Camp ^ 3), null);
        before.Lose(before.Hp / 2, rival);
        (client, _) = SignIn(userSeq: userSeq);
        Step();
        GoToTown((client, userSeq));
        Time.Advance(TimeSpan.FromDays(1));
        var after = Enter();
        Assert.Equal((after.HpMax, 0, before.Field), (after.Hp, after.DamageTaken, after.Field));

        HeroUnit Enter()
        {
            Assert.Equal(0, client.Try("user.enter_field", $"[{Wood},0]"));
            return Connect(client, userSeq, ServerOf(userSeq));
        }
    }

    void GoToTown((BareClient Client, long UserSeq) player)
    {
        player.Client.Ask("user.enter_lobby");
        Connect(player.Client, player.UserSeq, ServerOf(player.UserSeq));
    }

    // Lets players accept and enter a match, and load its stage. Returns their heroes there.
    HeroUnit[] Begin(MatchPlan plan, List<List<long>> teams, params (BareClient Client, long UserSeq)[] players)
    {
        World.Server.Store.Use(tx => Matches.Call(tx, plan, teams));
        World.Server.Store.Use(tx => Array.ForEach(players, one => Assert.True(tx.GetPlayer(one.UserSeq).EnterMatch(plan.Type))));
        var heroes = Array.ConvertAll(players, one =>
        {
            Assert.Equal(0, one.Client.Try("user.enter_field", $"[{plan.StageIdx},0]"));
            return Connect(one.Client, one.UserSeq, ServerOf(one.UserSeq));
        });
        World.Server.Store.Use(tx => Array.ForEach(players, one => Assert.True(tx.GetPlayer(one.UserSeq).ReadyForMatch())));
        return heroes;
    }
}
