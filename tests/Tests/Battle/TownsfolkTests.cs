using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Battle;

/// <summary>Tests the dolls together with one real player, who uses a simple socket client.</summary>
public sealed class TownsfolkTests : IDisposable
{
    const uint Meadow = 100201;
    const byte Line = 20;

    // A rule for dolls that exists only in this test: on the push "TEST_GREETING", each tries to open a mail.
    [DollRules]
    static class Test
    {
        public static readonly List<long> Heard = [];

        static readonly DollRule[] Rules =
        [
            DollRule.On("TEST_GREETING", seconds: 2, (doll, push) =>
            {
                // refused, because this mail doesn't exist
                Assert.Null(doll.Call<RC.post.get_post_attach_res>(12345L));
                Heard.Add(doll.UserSeq);
            }),
        ];
    }

    readonly SteppedTime time = new(new(2030, 5, 1, 12, 0, 0, TimeSpan.Zero));
    readonly TestWorld world;
    readonly BareClient client;
    readonly long userSeq;

    public TownsfolkTests()
    {
        world = new(options => options with
        {
            ContentFolder = BuiltContent.Folder,
            Time = time,
            HasTownsfolk = true,
            Cheats = true,
            ExtraFeatures = [typeof(Test)],
        });
        userSeq = StartingStates.Make(world.Server, "meadow:101:3", "tester");
        client = new(world.Server);
    }

    BattleServer Battles => world.Server.Battles;
    Townsfolk Dolls => world.Server.Townsfolk;
    List<HeroUnit> Company => Battles.Inspect(() => Battles.HeroOf(userSeq)?.Field.Heroes
        .Where(hero => hero.Sheet.UserSeq != userSeq).ToList()) ?? [];

    public void Dispose()
    {
        client.Dispose();
        world.Dispose();
    }

    void Pass(double seconds)
    {
        for (var quarters = seconds * 4; quarters > 0; quarters--)
        {
            time.Advance(TimeSpan.FromMilliseconds(250));
            for (var i = 0; i < 5; i++)
                Battles.Step();
            Dolls.Step();
        }
    }

    void EnterMeadow()
    {
        client.Open().SignIn(userSeq, "tester");
        Assert.Equal(0, client.Try("user.enter_field", "[1002,0]"));
        client.SendSyn(Line, Meadow, []);
        client.SendData(Line, [4, .. new byte[32], 7, .. new byte[8]]);
        ConnectedTest.StepUntil(Battles, () => Battles.HeroOf(userSeq) is { IsLoading: false });
    }

    [Fact]
    public void They_wake_when_somebody_comes_answer_as_clients_do_and_nobody_else_may_have_their_names()
    {
        Pass(5);
        Assert.Empty(Dolls.Awake);
        EnterMeadow();
        Pass(10);
        Assert.Equal(30, Dolls.Awake.Distinct().Count());
        var levels = world.Server.Store.Use(tx => Dolls.Awake.Select(doll => tx.GetPlayer(doll).MainHero!.Level).Order().ToList());
        Assert.Equal((5, 30), (levels[0], levels[^1]));

        var greeted = Dolls.Awake.First();
        world.Server.Push(new("TEST_GREETING"), greeted);
        Pass(1);
        Assert.Empty(Test.Heard);
        Pass(2);
        Assert.Equal([greeted], Test.Heard);
        Assert.Contains("1013", world.Info("getuserseq", ("userId", "x"), ("worldId", "1"), ("name", "인형극")));
    }

    [Fact]
    public void One_asks_for_friendship_first_and_those_who_are_called_come_along_and_sit_in_the_voice_room()
    {
        EnterMeadow();
        Pass(10);
        var server = world.Server;
        server.Store.Use(tx => tx.GetPlayer(userSeq).Did(new QuestBegun(1005)));
        Pass(60);
        Assert.Equal("REQUESTED", server.Call<RC.friend.get_friend_list_res>(userSeq).list!.Single().STATUS);

        server.Call<RC.user.send_advertisement_res>(userSeq, 1002, "INDIVIDUAL");
        Pass(4);
        var party = server.Store.Use(tx => tx.All<Party>().ToList().First(party => party.Invited.ContainsKey(userSeq)).Id);
        server.Call<RC.party.join_party_res>(userSeq, party);
        Pass(5);
        Assert.Single(server.Store.Use(tx => tx.All<VoiceSeat>().ToList()));
        // a doll never begins a dungeon, so it must not lead a person, not even one who asks it to
        long Leader() => server.Call<RC.party.get_party_res>(userSeq)._0!.MANAGER;
        Assert.Equal(userSeq, Leader());
        var doll = server.Store.Use(tx => tx.GetPlayer(userSeq).Companions().First().UserSeq);
        server.Call<RC.party.change_manager_res>(userSeq, doll);
        Assert.Equal(doll, Leader());
        Pass(5);
        Assert.Equal(userSeq, Leader());
    }

    [Fact]
    public void They_say_what_they_are_become_friends_and_remark_on_what_happens()
    {
        EnterMeadow();
        Pass(10);
        var doll = Dolls.Awake.First();
        world.Server.Call<RC.user.send_chat_msg_res>(userSeq, "W", doll, "누구세요?", "");
        world.Server.Call<RC.friend.request_friend_res>(userSeq, doll);
        Pass(3);
        Assert.Equal("BOTH", world.Server.Call<RC.friend.get_friend_list_res>(userSeq).list!.Single().STATUS);
        Assert.Contains("인형", Heard("W")[^1]);

        for (var i = 0; i < 300 && Company.Count == 0; i++)
            Pass(1);
        for (var i = 0; i < 60; i++)
        {
            world.Server.Store.Use(tx => tx.GetPlayer(userSeq).Did(new JoinedParty()));
            Pass(2);
        }
        // The dolls comment in the chat on a player who joins a party, but at most every two minutes. The 60 joins
        // above take two minutes.
        Assert.InRange(Heard("CH").Count, 1, 2);

        var speaker = Company[0].Sheet.UserSeq;
        var remarks = Enumerable.Range(0, 4).Select(_ =>
        {
            time.Advance(TimeSpan.FromMinutes(3));
            return world.Server.Store.Use(tx =>
            {
                tx.GetPlayer(userSeq).Did(new LevelReached(tx.GetPlayer(userSeq).MainHero!, 4));
                return tx.Get<TownTalk>().RemarkOf(tx.GetPlayer(speaker), new(1));
            });
        }).ToList();
        // After three different remarks on a new level, they have nothing new to say for a day.
        Assert.DoesNotContain(null, remarks[..3]);
        Assert.Distinct(remarks);

        List<string> Heard(string channel)
        {
            client.Ask("post.load_user_post_cnt");
            return [.. client.Pushes.Where(push => push.GetProperty("Type").GetString() == "M"
                && push.GetProperty("StringValue2").GetString() == channel).Select(push => push.GetProperty("Msg").GetString()!)];
        }
    }

    [Fact]
    public void Some_hunt_where_people_are_but_not_their_prey_and_go_when_the_people_have_gone()
    {
        EnterMeadow();
        var person = Battles.HeroOf(userSeq)!;
        var (most, fights) = (0, new HashSet<long>());
        for (var i = 0; i < 240; i++)
        {
            Pass(0.5);
            if (person.Hp == 0)
                person.Revive(atStart: true);
            most = Math.Max(most, Company.Count);
            foreach (var doll in Company.Where(doll => doll.Target != null))
            {
                fights.Add(doll.Sheet.UserSeq);
                Assert.NotEqual(person.Target ?? person, doll.Target);
            }
        }
        Assert.Equal(4, most);
        Assert.True(fights.Count > 1, "The dolls only stand about.");
        Assert.Contains(Company, doll => doll.Kills > 0);
        Assert.All(Company, doll => Assert.Contains(10599, doll.Sheet.Gear));

        var field = person.Field;
        Battles.Forget(userSeq);
        Pass(1);
        Assert.Empty(field.Heroes);
    }

    [Fact]
    public void The_first_comes_soon_to_whoever_is_alone()
    {
        EnterMeadow();
        Pass(10);
        for (var i = 0; i < 10; i++)
        {
            foreach (var doll in Company)
                Battles.Forget(doll.Sheet.UserSeq);
            Pass(3);
            Assert.NotEmpty(Company);
        }
    }

    [Fact]
    public void They_come_along_when_asked_and_are_free_for_others_when_the_person_has_left()
    {
        EnterMeadow();
        Pass(10);
        var invited = Dolls.Awake.Take(3).ToList();
        foreach (var doll in invited)
            world.Server.Call<RC.party.invite_user_res>(userSeq, doll);
        Pass(3);
        Assert.Equal(4, world.Server.Call<RC.party.get_party_res>(userSeq)._0!.MEMBERS!.Length);

        world.Server.Call<RC.party.leave_party_res>(userSeq);
        Pass(6);
        Assert.All(invited, doll => Assert.Null(world.Server.Store.Use(tx => tx.GetPlayer(doll).Party())));
    }

    [Fact]
    public void Whoever_is_back_from_a_dungeon_can_be_invited_again_and_come_along_to_the_next()
    {
        const int Mill = 1101, Terrace = 1009;
        EnterMeadow();
        Pass(10);
        var doll = Dolls.Awake.First(Battles.IsFree);
        world.Server.Store.Use(tx => tx.GetPlayer(doll).Admit(Mill));
        Battles.Embody(doll);
        ConnectedTest.StepUntil(Battles, () => !Battles.IsFree(doll));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_CANT_INVITE_STAGE_OTHER, Assert.Throws<CallError>(Invite).Code);

        Battles.Expel(doll);
        ConnectedTest.StepUntil(Battles, () => Battles.IsFree(doll));
        Invite();
        world.Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(userSeq);
            Parties.Join(Parties.Open(player), tx.GetPlayer(doll));
            Assert.True(player.Apply(new("PVP", 1, Terrace, SideSize: 3)));
        });

        void Invite() => world.Server.Call<RC.party.invite_user_res>(userSeq, doll);
    }

    [Fact]
    public void They_fill_the_empty_seats_of_a_match_and_fight_in_its_field()
    {
        const int terrace = 1009;
        EnterMeadow();
        Pass(10);
        world.Server.Store.Use(tx => tx.GetPlayer(userSeq).Apply(new("PVP", 1, terrace, SideSize: 3)));
        Pass(4);
        Assert.Null(Match());   // real players are matched first, so there is no match yet
        Pass(3);
        Assert.Equal(3, Match()!.Players.Count());
        Pass(3);
        Assert.Equal(2, Match()!.Accepted.Count);

        world.Server.Call<RC.pvp.enter_pvp_res>(userSeq);
        var server = world.Server.Call<RC.user.enter_field_res>(userSeq, terrace, 0)._2;
        Pass(5);   // the dolls enter before this client has connected
        Connect(Line);
        Assert.Equal(2, Company.Count);
        world.Server.Call<RC.pvp.ready_pvp_res>(userSeq);
        Assert.Equal(3, Match()!.Ready.Count);

        // The hero loses half of his health, and entering the stage again must not heal him.
        Battles.HeroOf(userSeq)!.Lose(Battles.HeroOf(userSeq)!.HpMax / 2, null);
        world.Server.Call<RC.user.enter_field_res>(userSeq, terrace, 0);
        Connect(Line + 1);
        Assert.InRange(Battles.HeroOf(userSeq)!.Hp, 1, Battles.HeroOf(userSeq)!.HpMax * 3 / 4);

        void Connect(byte line)
        {
            var before = Battles.HeroOf(userSeq);
            client.SendSyn(line, server, []);
            client.SendData(line, [4, .. new byte[32], 7, .. new byte[8]]);
            ConnectedTest.StepUntil(Battles,
                () => Battles.HeroOf(userSeq) is { } hero && hero != before && hero.Field.Stage.Idx == terrace);
        }
    }

    [Fact]
    public void A_developer_needs_not_wait_for_people()
    {
        const int arena = 26001;
        EnterMeadow();
        Pass(10);
        // Use up the matches that dolls may play today. The developer's command must bring them into a match all the
        // same.
        foreach (var doll in Dolls.Awake)
            world.Server.Store.Use(tx => tx.GetPlayer(doll).Entries(arena).Use(10));
        Assert.False(world.Server.Call<RC.pvp.cheat_pvp_bot_res>(userSeq).result);
        Assert.True(world.Server.Call<RC.pvp.cheat_pvp_res>(userSeq, arena).result);
        Pass(1.5);
        Assert.Equal(2, Match()!.Players.Count());
        Pass(3);
        Assert.Single(Match()!.Accepted);
    }

    Match? Match() => world.Server.Store.Use(tx => tx.GetPlayer(userSeq).Match());
}
