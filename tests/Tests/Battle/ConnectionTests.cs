using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Screens;
using vq;

namespace Larkfield.Tests.Battle;

/// <summary>Tests the battle server's connections through real sockets.</summary>
public sealed class ConnectionTests : ConnectedTest
{
    void AssertClosed(BareClient client, byte line = Line)
    {
        var closing = Task.Run(() => client.ReadUntil(BareClient.Fin));
        StepUntil(() => closing.IsCompleted);
        Assert.Equal(line, closing.Result[^1]);
    }

    public static TheoryData<byte[]> Garbage => new(
        [200],
        [16, .. new byte[12], .. Enumerable.Repeat((byte)255, 20_000)],   // a message with a text that never ends
        // a path that claims to have two million points
        [35, .. Enumerable.Repeat((byte)255, 9000), 0, .. new byte[9000]]);

    [Theory, MemberData(nameof(Garbage), DisableDiscoveryEnumeration = true)]
    public void Garbage_closes_its_own_connection_only(byte[] bytes)
    {
        var ((rogue, rogueSeq), (_, otherSeq)) = (Enter("까마귀"), Enter());
        foreach (var part in bytes.Chunk(4000))
            rogue.SendData(Line, part);
        AssertClosed(rogue);
        StepUntil(() => Battles.HeroOf(rogueSeq) == null);
        Assert.Same(Battles.HeroOf(otherSeq), Battles.HeroOf(otherSeq)!.Field.Heroes.Single());
        Assert.Equal(0, rogue.Try("user.get_field"));
    }

    [Fact]
    public void A_flood_of_commands_closes_its_connection()
    {
        var (client, userSeq) = Enter();
        client.SendData(Line, [.. Enumerable.Repeat((byte)3, 4000)]);
        Assert.Equal(Line, client.ReadUntil(BareClient.Fin)[^1]);
        StepUntil(() => Battles.HeroOf(userSeq) == null);
    }

    [Fact]
    public void A_steady_flood_that_never_piles_up_closes_its_connection_too()
    {
        var (client, userSeq) = Enter();
        for (var step = 0; step < 30 && Battles.HeroOf(userSeq) != null; step++)
        {
            client.SendData(Line, [.. Enumerable.Repeat((byte)23, 200)]);
            client.Ask("user.get_field");   // this reply shows that the server has read the commands
            Step(1);
        }
        Assert.Null(Battles.HeroOf(userSeq));
    }

    [Fact]
    public void No_command_with_any_values_breaks_a_field()
    {
        var random = new Random(5);
        var arena = new Arena(Arena.Meadow);
        var seat = arena.Join();
        for (var round = 0; round < 30_000; round++)
        {
            var bytes = Enumerable.Range(0, 600).Select(
                _ => (byte)(random.Next(3) switch { 0 => random.Next(256), 1 => 0, _ => random.Next(4) })).ToArray();
            bytes[0] = (byte)random.Next(1, 40);
            if (random.Next(2) == 0)
                // Use the id 0 in half of the messages. It stands for the player's own hero, so these messages have an
                // effect.
                Array.Clear(bytes, 1, 4);
            try
            {
                seat.Say(ClientMessages.Read(new(bytes)));
            }
            catch (Exception e) when (e is InvalidDataException or EndOfStreamException)
            {
                continue;
            }
            if (round % 4 == 0)
                arena.Play(0);
            Assert.True(arena.Field.Ground.Sample(seat.Hero.Position, 0.2f, out _));
        }
        new StreamAudit().Follow(seat.Messages);
    }

    [Theory]
    [InlineData("no ticket")]
    [InlineData("another field's ticket")]
    [InlineData("no login")]
    [InlineData("no CConnAuth")]
    public void A_field_is_closed_to_who_has(string what)
    {
        var (_, host) = Enter("주인");
        var client = what == "no login" ? new BareClient(World.Server).Open() : SignIn().Client;
        Clients.Add(client);
        if (what is "another field's ticket" or "no CConnAuth")
            client.Ask("user.enter_field", what == "no CConnAuth" ? "[1002,0]" : "[1001,0]");
        client.SendSyn(Line, Meadow, []);
        client.SendData(Line, what == "no CConnAuth" ? Loaded : Auth);
        AssertClosed(client);
        Assert.Single(Battles.HeroOf(host)!.Field.Heroes);
    }

    [Theory]
    [InlineData(1002)]
    [InlineData(1202)]   // a challenge, which is a field of his own
    public void A_client_that_is_sent_elsewhere_while_it_connects_is_only_refused_by_the_first_field(int stage)
    {
        var (client, userSeq) = SignIn(state: "morning");
        client.Ask("user.enter_field", $"[{stage},0]");
        var first = Battles.ServerOf(userSeq);
        client.Ask("user.enter_field", "[1001,0]");
        Step(1);
        client.SendSyn(Line, first, []);
        client.ReadUntil(BareClient.SynAck);
        client.SendData(Line, Auth);
        AssertClosed(client);
    }

    [Fact]
    public void What_heroes_do_while_the_disk_is_full_counts_when_there_is_room()
    {
        const int kills = 500;
        var (client, userSeq) = Enter();
        List<string?> Banners() => Pushes(client, "LUA").ConvertAll(push => push.GetProperty("StringValue2").GetString());
        World.RefuseChanges();
        for (var kill = 1; kill <= kills; kill++)
        {
            Battles.HeroOf(userSeq)!.Field.Facts.Add(
                new(FactKind.Killed, userSeq, 1002) { MobIdx = 2001, Share = 100, Corpse = (uint)kill, Damage = kill });
            Step(kill % 10 == 0 ? 5 : 0);
        }
        Battles.HeroOf(userSeq)!.Obey(new CNpcMonsterMove { NpcKey = "guest" });
        Step(5);
        Assert.Single(Pushes(client, "NPC_MOVE_DONE"));   // A scene must not wait for the disk.
        Assert.False(Battles.TrySaveAll());
        Assert.InRange(Battles.WaitingKinds, 1, 20);   // Days of fighting must not fill the memory.
        World.RefuseChanges(false);
        Assert.True(Battles.TrySaveAll());
        Assert.Equal(kills, Pushes(client, "UNIT_EXP_UP").Count);

        Assert.Single(Banners());
        Step(250);
        Assert.Contains("다시 저장할 수 있습니다", Banners()[1]);
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void A_portal_that_a_full_disk_has_closed_later_moves_only_who_stands_there(bool leaves, bool returns)
    {
        var (client, userSeq) = Enter();
        var hero = Battles.HeroOf(userSeq)!;
        World.RefuseChanges();
        EnterPortal();
        if (leaves)
            GoTo("Barami");
        Step(5);
        if (returns)
            EnterPortal();
        Step(250);
        Assert.Single(Pushes(client, "LUA"));   // Nobody says that the disk has room again.
        World.RefuseChanges(false);
        Step(5);
        Assert.Equal(leaves && !returns ? 0 : 1, Pushes(client, "MOVE_ZONE").Count);

        void GoTo(string spot) => hero.Place(hero.Field.Ground.Nearest(hero.Field.Stage.SpotOf(spot).Position), 0);

        void EnterPortal()
        {
            GoTo("SouthGate");
            hero.Obey(new CMsgMoveZone { LEVEL_NAME = "F_LarkTown", SPOT_NAME = "FromField" });
            Step(5);
        }
    }

    // Matches, among others, are only made once all of it is saved.
    [Fact]
    public void A_busy_world_saves_in_one_update_all_that_has_happened()
    {
        const int kills = 500;
        var (client, userSeq) = Enter();
        for (var kill = 1; kill <= kills; kill++)
            Battles.HeroOf(userSeq)!.Field.Facts.Add(
                new(FactKind.Killed, userSeq, 1002) { MobIdx = 2001, Share = 100, Corpse = (uint)kill });
        Step(5);
        Assert.Equal(kills, Pushes(client, "UNIT_EXP_UP").Count);
    }

    [Fact]
    public void Who_leaves_while_the_disk_is_full_is_signed_out_when_there_is_room()
    {
        var (client, userSeq) = SignIn();
        World.RefuseChanges();
        client.Send(BareClient.Fin, [.. BareClient.U64(client.Cookie), BareClient.Api]);
        Patience.Until(() => World.Server.Api.FramesSentTo(userSeq) == null);
        World.RefuseChanges(false);
        Time.Advance(TimeSpan.FromSeconds(1));
        Battles.UpdateWorld();
        Assert.False(World.Server.Store.Use(tx => tx.GetPlayer(userSeq).IsOnline));
    }

    [Fact]
    public void Who_vanishes_without_a_word_is_shown_as_away_and_finds_his_party_and_place_again()
    {
        var ((client, userSeq), (friend, friendSeq)) = (Enter("까마귀"), Enter());
        Assert.Equal(0, friend.Try("party.invite_user", $"[{userSeq}]"));
        var party = World.Server.Store.Use(tx => tx.GetPlayer(friendSeq).Get<PartyMembership>().PartySeq);
        Assert.Equal(0, client.Try("party.join_party", $"[\"{party}\"]"));
        var hero = Battles.HeroOf(userSeq);
        string Presence()
        {
            Time.Advance(TimeSpan.FromSeconds(1));
            Battles.UpdateWorld();
            return string.Join(' ', friend.Ask("party.get_party").GetProperty("Value").GetProperty("_0").GetProperty("MEMBERS")
                .EnumerateArray().Select(member => member.GetProperty("UserInfo").GetProperty("IS_ONLINE").GetBoolean()));
        }
        Assert.Equal("True True", Presence());

        // The friend's client is heard between the checks, so only the other link is cut.
        for (var check = 0; check < 7; check++)
        {
            friend.Ask("user.get_field");
            World.Server.Proxy.CheckSilence();
        }
        Patience.Until(() => Presence() == "True False");
        Assert.Equal(RkErrors.ERR_CODE_PARTY_LOG_OUT, friend.Try("party.invite_user", $"[{userSeq}]"));

        // The party waits for him at first, and then goes into a dungeon without him.
        int Applicants() => World.Server.Store.Use(tx =>
        {
            var leader = tx.GetPlayer(friendSeq);
            Assert.True(leader.Apply(new("TEST", 1, 1101, 4), isDirect: true));
            var count = tx.All<MatchApplication>().ToList().Single().Members.Count;
            leader.CancelMatch("TEST", 1);
            return count;
        });
        Assert.Equal(2, Applicants());
        Time.Advance(TimeSpan.FromSeconds(20));
        Assert.Equal(1, Applicants());
        Assert.Equal(RkErrors.ERR_CODE_PARTY_LOG_OUT, friend.Try("user.send_chat_msg", $"[\"W\",{userSeq},\"안녕\",\"\"]"));

        client.Connect().SendResyn();
        client.ReadUntil(BareClient.ResynAck);
        Assert.Equal("True True", Presence());
        Assert.Same(hero, Battles.HeroOf(userSeq));
    }

    // Whoever enters a field gets the newest tables. A build may have replaced them while others play there.
    [Fact]
    public void A_build_ends_no_field_in_which_somebody_plays()
    {
        Content = World.Content;
        Directory.CreateSymbolicLink(Path.Combine(Directory.CreateDirectory(Content).FullName, "ways"),
            Path.Combine(BuiltContent.Folder, "ways"));
        Build('a');
        World.Restart();
        var (_, userSeq) = Enter("까마귀");
        Build('b');
        Enter();
        Assert.Equal(2, Battles.HeroOf(userSeq)!.Field.Heroes.Count);

        void Build(char name)
        {
            var (built, made) = (new ContentFolder(BuiltContent.Folder), Directory.CreateDirectory(Path.Combine(Content, "resource")));
            var file = Path.Combine(made.FullName, new(name, 64));
            File.Copy(built.FindDatabase(built.Database!)!, file);
            File.SetLastWriteTimeUtc(file, DateTime.UtcNow);
        }
    }

    [Fact]
    public void A_new_connection_replaces_the_old_one_without_healing_or_moving_the_hero()
    {
        var (client, userSeq) = Enter();
        var old = Battles.HeroOf(userSeq)!;
        old.Place(old.Field.Ground.Nearest(new(5, 0, -36)), 0);
        old.Lose(old.Hp - 1, old.Field.Spawns.All[0].Unit);
        Connect(client, userSeq, line: Line + 1);
        AssertClosed(client);
        Step();
        var hero = Assert.Single(old.Field.Heroes);
        Assert.True(hero != old && hero.Hp < hero.HpMax / 2 && Flat.Distance(hero.Position, old.Position) < 0.01f);
    }

    [Fact]
    public void Connecting_anew_is_no_rest_in_a_fight()
    {
        var (client, userSeq) = Enter();
        var old = Battles.HeroOf(userSeq)!;
        old.Lose(old.Hp / 2, old.Field.Spawns.All[0].Unit);
        client.SendSyn(Line + 1, Meadow, []);
        client.SendData(Line + 1, Auth);   // connect again, but never report that the level has been loaded
        StepUntil(() => Battles.HeroOf(userSeq) is { } now && now != old);
        var hero = Battles.HeroOf(userSeq)!;
        var health = hero.Hp;
        Step(10 * 20);
        Assert.Equal(health, hero.Hp);
    }

    [Fact]
    public void A_kill_is_saved_and_pushed_with_its_corpse_and_a_level_reaches_the_field()
    {
        var (client, userSeq) = Enter();
        var hero = Battles.HeroOf(userSeq)!;
        var gold = World.Server.Store.Use(tx => tx.GetPlayer(userSeq).Balance("GLD"));
        var beast = hero.Field.Spawns.All.Single(spawn => spawn.Kind.IsElite).Unit!;
        List<MonsterUnit> prey =
        [
            beast, .. hero.Field.Spawns.All.Where(spawn => spawn.Row.MOB_IDX == 2001).Select(spawn => spawn.Unit!)
        ];
        prey.ForEach(monster => monster.Lose(long.MaxValue, hero));
        Step(10);

        var coins = Pushes(client, "LOOT_REWARD").FindAll(push => push.GetProperty("Msg").GetString() == "GLD");
        Assert.Equal(prey.Select(monster => monster.Id.ToString()).Order(),
            coins.Select(push => push.GetProperty("StringValue").GetString()).Order());
        Assert.Equal(prey.Sum(monster => monster.Kind.Row.MOB_EXP),
            Pushes(client, "UNIT_EXP_UP").Sum(push => push.GetProperty("IntValue").GetInt32()));
        Assert.Equal(4, hero.Level);
        World.Restart();
        Assert.Equal(gold + 400 + 14 * 12, World.Server.Store.Use(tx => tx.GetPlayer(userSeq).Balance("GLD")));
    }

    // The computer's clock may be some hours ahead until the restart.
    [Theory]
    [InlineData(0, 10)]
    [InlineData(9, BattleOrders.PenaltyTime)]
    public void A_free_revival_is_at_the_start_and_its_penalty_outlasts_a_restart(int hoursAhead, int secondsLeft)
    {
        Time.Set(Time.GetUtcNow().AddHours(hoursAhead));
        var (_, userSeq) = Enter();
        var hero = Battles.HeroOf(userSeq)!;
        var start = hero.Position;
        hero.Place(hero.Field.Ground.Nearest(new(5, 0, -36)), 0);
        hero.Lose(long.MaxValue, null);
        Step(1);
        Assert.True(Battles.IsDead(userSeq));
        World.Server.Store.Use(tx => tx.GetPlayer(userSeq).Revive(isFree: true));
        // the hero must count as alive at once, or the player could pay for a second revival
        Assert.False(Battles.IsDead(userSeq));
        Step(1);
        Assert.InRange(Flat.Distance(start, hero.Position), 0, 0.1f);
        Assert.Equal((hero.HpMax, true), (hero.Hp, hero.HasBuff(17009)));

        Time.Advance(TimeSpan.FromSeconds(BattleOrders.PenaltyTime - 10));
        Time.Set(Time.GetUtcNow().AddHours(-hoursAhead));
        World.Restart();
        Enter(userSeq: userSeq);
        Assert.True(Battles.HeroOf(userSeq)!.HasBuff(17009));
        Step(secondsLeft * 20);
        Assert.False(Battles.HeroOf(userSeq)!.HasBuff(17009));
    }

    [Fact]
    public void A_paid_revival_also_lifts_the_penalty_of_an_earlier_free_one()
    {
        var (_, userSeq) = Enter();
        var hero = Battles.HeroOf(userSeq)!;
        foreach (var isFree in (bool[])[true, false])
        {
            hero.Lose(long.MaxValue, null);
            Step(1);
            World.Server.Store.Use(tx => tx.GetPlayer(userSeq).Revive(isFree));
            Step(1);
            Assert.Equal((true, isFree), (hero.IsAlive, hero.HasBuff(17009)));
        }
    }

    [Fact]
    public void Changing_the_channel_is_no_way_around_the_penalty()
    {
        var (client, userSeq) = Enter();
        Battles.HeroOf(userSeq)!.Lose(long.MaxValue, null);
        Step(1);
        client.Ask("user.change_channel", "[1002,2]");
        Connect(client, userSeq, Meadow + 1, Line + 1);
        Assert.True(Battles.HeroOf(userSeq) is { IsAlive: true } hero && hero.HasBuff(17009));
    }

    [Fact]
    public void Changing_the_channel_ends_no_cooldown_and_is_no_way_out_of_a_fight()
    {
        var (client, userSeq) = Enter();
        var hero = Battles.HeroOf(userSeq)!;
        hero.Slots[1].ReadyAt = hero.Field.Now + 3_600_000;
        var boss = hero.Field.Spawns.Place(hero.Field.Content.Monsters[2007], new(hero.Position, 0), camp: 2);
        hero.Lose(1, boss);
        foreach (var (call, args) in new[] { ("user.change_channel", "[1002,2]"), ("user.warp_to", "[1001,0,0,0]") })
            Assert.Equal(1023, client.Try(call, args));
        boss.Lose(boss.Hp, null);
        Step(5 * 20);
        Assert.Equal(0, client.Try("user.change_channel", "[1002,2]"));
        Connect(client, userSeq, Meadow + 1, Line + 1);
        hero = Battles.HeroOf(userSeq)!;
        Assert.True(hero.Slots[1].ReadyAt > hero.Field.Now);
    }

    [Fact]
    public void Connecting_anew_ends_no_stun_and_what_the_hero_has_done_counts()
    {
        const int stun = 17002;
        var (client, userSeq) = Enter();
        var old = Battles.HeroOf(userSeq)!;
        var beast = old.Field.Spawns.All.Single(spawn => spawn.Kind.IsElite).Unit!;
        beast.Lose(beast.Hp / 2, old);
        old.AddBuff(old.Field.Content.Buffs[stun], beast, 0, 60_000);
        Connect(client, userSeq, line: Line + 1);
        var hero = Battles.HeroOf(userSeq)!;
        Assert.Equal((true, beast.HpMax / 2), (hero.HasBuff(stun), hero.DamageDealt));
    }

    [Fact]
    public void A_dead_hero_that_connects_anew_is_still_dead_and_its_skills_still_cool_down()
    {
        var (client, userSeq) = Enter();
        var old = Battles.HeroOf(userSeq)!;
        old.Slots[1].ReadyAt = old.Field.Now + 3_600_000;
        old.Lose(long.MaxValue, null);
        Step(1);
        Connect(client, userSeq, line: Line + 1);
        Step(40);
        var hero = Battles.HeroOf(userSeq)!;
        Assert.Equal((0, true), (hero.Hp, hero.Slots[1].ReadyAt > hero.Field.Now));
        Assert.True(World.Server.Call<RC.unit.rebirth_res>(userSeq, true)._0);
        Step(1);
        Assert.True(hero.IsAlive && hero.HasBuff(17009));
    }

    [Theory]
    [InlineData("closes its connection")]
    [InlineData("signs in again")]
    [InlineData("restarts the world")]
    public void A_dead_player_gets_the_penalty_although_it(string does)
    {
        var (client, userSeq) = Enter();
        Battles.HeroOf(userSeq)!.Lose(long.MaxValue, null);
        Step(1);
        if (does == "closes its connection")
        {
            client.SendData(Line, [200]);
            StepUntil(() => Battles.HeroOf(userSeq) == null);
            client.Ask("user.enter_field", "[1002,0]");
            Connect(client, userSeq, line: Line + 1);
        }
        else
        {
            if (does == "restarts the world")
                World.Restart();
            Enter(userSeq: userSeq);
        }
        Assert.True(Battles.HeroOf(userSeq) is { IsAlive: true } hero && hero.HasBuff(17009));
        Assert.False(Battles.IsDead(userSeq));
    }

    [Fact]
    public void A_login_leads_to_the_last_open_field_and_its_exit_to_the_town()
    {
        var (_, userSeq) = Enter();
        SignIn(userSeq: userSeq);
        int Leave() => World.Server.Call<RC.user.enter_lobby_res>(userSeq, false).stageIdx;
        Assert.Equal([Arena.Meadow, Arena.Town], [Leave(), Leave()]);
    }

    [Fact]
    public void A_portal_pushes_the_next_field_with_a_ticket_for_its_spot()
    {
        var (client, userSeq) = Enter();
        var hero = Battles.HeroOf(userSeq)!;
        hero.Place(hero.Field.Ground.Nearest(hero.Field.Stage.SpotOf("SouthGate").Position), 0);
        for (var i = 0; i < 2; i++)   // as when he dismounts in the portal
            hero.Obey(new CMsgMoveZone { LEVEL_NAME = "F_LarkTown", SPOT_NAME = "FromField" });
        Step();
        var zone = Pushes(client, "MOVE_ZONE").Single();
        Connect(client, userSeq, zone.GetProperty("LongValue").GetUInt32(), Line + 1);
        hero = Battles.HeroOf(userSeq)!;
        Assert.Equal(Arena.Town, hero.Field.Stage.Idx);
        Assert.InRange(Flat.Distance(hero.Position, hero.Field.Stage.SpotOf("FromField").Position), 0, 1);
    }

    [Fact]
    public void A_warp_within_the_stage_places_the_hero_at_the_npc()
    {
        var (client, userSeq) = Enter();
        Assert.Equal(0, client.Try("user.warp_to", "[1002,3004,0,0]"));
        var hero = Battles.HeroOf(userSeq)!;
        StepUntil(() => Flat.Distance(hero.Position, hero.Field.Stage.SpotOf("Barami").Position) < 3);
    }

    // In the old field, no portal would let him out any more.
    [Fact]
    public void Who_warps_while_a_portal_lets_him_out_goes_to_the_next_field()
    {
        var (client, userSeq) = Enter();
        World.Server.Store.Use(tx => tx.GetPlayer(userSeq).Admit(Arena.Town));
        var reply = client.Ask("user.warp_to", $"[{Arena.Town},3001,0,0]").GetProperty("Value");
        Assert.False(reply.GetProperty("_2").GetBoolean());
    }

    // The server must not keep empty lobbies, because a client could create thousands of them in a minute.
    [Fact]
    public void A_lobby_that_its_only_player_has_left_for_another_ends_at_once()
    {
        var (client, userSeq) = SignIn(state: "fresh");
        uint Enter()
        {
            client.Ask("user.enter_lobby", "[false]");
            Connect(client, userSeq, Battles.ServerOf(userSeq));
            return Battles.ServerOf(userSeq);
        }
        var first = Enter();
        Assert.NotEqual(first, Enter());
        client.SendSyn(Line + 1, first, []);
        client.ReadUntil(BareClient.SynFailed);
    }

    // The old session has opened its connection before the player signs in elsewhere. It must not control the hero any
    // more.
    [Fact]
    public void A_session_that_was_signed_out_doesnt_take_the_hero_back()
    {
        var (old, userSeq) = SignIn();
        old.Ask("user.enter_field", "[1002,0]");
        old.SendSyn(Line, Meadow, []);
        old.ReadUntil(BareClient.SynAck);
        var (fresh, _) = SignIn(userSeq: userSeq);
        Step();
        fresh.Ask("user.enter_field", "[1002,0]");
        var hero = Connect(fresh, userSeq);
        old.SendData(Line, [.. Auth, .. Loaded]);
        old.Try("user.get_field");   // waits until the server has read the bytes sent before
        Step();
        Assert.Same(hero, Battles.HeroOf(userSeq));
    }

    [Fact]
    public void An_exception_ends_its_own_field_and_sends_the_players_to_a_lobby_that_ends_when_it_stays_empty()
    {
        var ((client, userSeq), (townsman, townsmanSeq)) = (Enter(), SignIn("마을이"));
        townsman.Ask("user.enter_field", "[1001,0]");
        Connect(townsman, townsmanSeq, 100101);
        Battles.Order(userSeq, _ => throw new InvalidOperationException("A fault in a rule."));
        Step();
        Assert.Equal((false, true), (Battles.HeroOf(userSeq) != null, Battles.HeroOf(townsmanSeq) != null));
        var lobby = Pushes(client, "MOVE_ZONE").Single().GetProperty("LongValue").GetUInt32();
        Assert.True(lobby > BattleServer.FirstPrivateId);

        Connect(client, userSeq, lobby);
        client.Send(BareClient.Fin, [.. BareClient.U64(client.Cookie), Line]);
        StepUntil(() => Battles.HeroOf(userSeq) == null);
        Step(61 * 20);
        client.SendSyn(Line + 1, lobby, []);
        client.ReadUntil(BareClient.SynFailed);
    }
}
