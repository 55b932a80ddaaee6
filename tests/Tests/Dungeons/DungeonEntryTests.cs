using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using RC;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the server's checks when a player enters a dungeon, regardless of what the client claims, and how it
/// counts entries and grants rewards.</summary>
public sealed class DungeonEntryTests : WorldTest
{
    const int Mill = 25101, Jars = 25103, Cellar = 1101, Owl = 25802;

    public DungeonEntryTests()
    {
        Change(player => player.GoOnline());
        StartingStates.Apply(Server, UserSeq, "veteran");
    }

    void Pass(int seconds)
    {
        for (var second = 0; second < seconds; second++)
        {
            Time.Advance(TimeSpan.FromSeconds(1));
            Server.Battles.UpdateWorld();
        }
    }

    bool Ask(int dungeon) => Server.Call<dungeon.direct_dungeon_res>(UserSeq, dungeon).result;

    int Refused(int dungeon) => Assert.Throws<CallError>(() => Ask(dungeon)).Code;

    void EnterMill(params long[] party)
    {
        Assert.True(Ask(Mill));
        Pass(2);
        foreach (var player in party)
            Assert.True(Server.Call<dungeon.enter_dungeon_res>(player).result);
        foreach (var player in party)
            Server.Call<user.enter_field_res>(player, Cellar, 0);
        Server.Battles.Step();
    }

    [Fact]
    public void Level_story_hours_and_entries_are_checked()
    {
        Time.Advance(TimeSpan.FromMinutes(55));
        Assert.Equal(RkErrors.ERR_CODE_DUNGEON_ANCIENT_IMPOSSIBLE_TIME, Refused(Jars));
        Change(player => player.Entries(Mill).Use(3));
        Assert.Equal(RkErrors.ERR_CODE_MY_TRY_CNT_OVER, Refused(Mill));
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Refused(4711));
        StartingStates.Apply(Server, UserSeq, "quest:1003");
        Assert.Equal(RkErrors.ERR_CODE_COMMON_INVALID_PARAMS, Refused(Mill));
    }

    [Theory]
    [InlineData("quest:1017:2", true)]
    [InlineData("quest:1017:3", false)]
    [InlineData("veteran", true)]
    public void The_owl_is_left_to_sleep_until_the_story_reaches_the_morning(string start, bool mayFight)
    {
        StartingStates.Apply(Server, UserSeq, start);
        var refusal = Record.Exception(() => Server.Call<raid.direct_raid_res>(UserSeq, Owl));
        Assert.Equal(mayFight, refusal == null);
    }

    [Fact]
    public void A_leader_reads_which_quest_his_companion_has_to_finish_first()
    {
        const int Ferry = 25801;
        Invite("quest:1011:1");
        StartingStates.Apply(Server, UserSeq, "quest:1011:2");
        var refusal = Assert.Throws<CallError>(() => Server.Call<raid.direct_raid_res>(UserSeq, Ferry));
        Assert.Equal("<달래>님은 지금 입장할 수 없습니다.\n사공의 빈 배 퀘스트를 마치면 열립니다.", refusal.Text);
    }

    void Invite(string start)
    {
        var friend = Local.CreatePlayer("friend", "달래");
        Server.Store.Use(tx => tx.GetPlayer(friend).GoOnline());
        StartingStates.Apply(Server, friend, start);
        Server.Call<party.invite_user_res>(UserSeq, friend);
        Server.Call<party.join_party_res>(friend, Read(player => $"{player.Get<PartyMembership>().PartySeq}"));
    }

    [Theory]
    [InlineData("quest:1017:2")]
    [InlineData("veteran")]
    public void The_owl_wakes_up_for_a_party_in_which_somebody_else_may_fight_him(string start)
    {
        Invite(start);
        StartingStates.Apply(Server, UserSeq, "quest:1017:3");
        Assert.True(Server.Call<raid.direct_raid_res>(UserSeq, Owl).result);
    }

    // A player's own program contains the server, so killing it ends the dungeon, too. When he plays on somebody else's
    // server, only his client is gone, and the dungeon waits for him.
    [Fact]
    public void An_entry_is_lost_only_to_a_dungeon_that_the_player_has_seen()
    {
        int Left() => Read(player => player.Entries(Mill).Left);
        string Letter() => Read(player => player.Mailbox().Mails[^1].Text);
        void SignInAgain() => Change(player =>
        {
            player.GoOffline(isReplaced: true);
            player.GoOnline();
        });
        void Enter(bool seesIt)
        {
            EnterMill(UserSeq);
            if (seesIt)
                Assert.True(Server.Call<dungeon.ready_dungeon_res>(UserSeq).result);
            Assert.Equal(2, Left());
        }
        void KillAll()
        {
            Local.Restart();
            SignInAgain();
            Assert.NotEqual(Cellar, Server.Call<user.enter_lobby_res>(UserSeq)._2);
        }

        for (var i = 0; i < 2; i++)
        {
            Enter(seesIt: false);
            KillAll();
            Assert.Equal(3, Left());
            Assert.Contains("돌려드렸어요", Letter());
        }
        Enter(seesIt: false);
        SignInAgain();
        Assert.Equal((Cellar, 2), (Server.Call<user.enter_lobby_res>(UserSeq)._2, Left()));
        Change(player => player.Did(new StageLoaded(Cellar)));
        KillAll();
        Assert.Equal(3, Left());   // He could avoid every defeat in this way, so it works only once a day.
        Enter(seesIt: true);
        KillAll();
        Assert.Equal(2, Left());
        Assert.Contains("그대로 세었어요", Letter());
    }

    // Otherwise he could win, take the treasure, kill his program before the result comes, and do it all again.
    [Theory]
    [InlineData(Cellar, 25107, 0)]   // the boss
    [InlineData(1203, 25206, 0)]   // the golden beast
    [InlineData(1253, 25226, 0)]
    [InlineData(1202, 25205, 1)]   // the last foe in the training, who has no treasure
    public void Who_has_taken_the_treasure_has_had_his_entry(int stage, int owner, int givenBack)
    {
        if (stage == Cellar)
            EnterMill(UserSeq);
        else
            Server.Call<user.enter_field_res>(UserSeq, stage, 0);
        var entries = Read(player => player.Get<PaidEntry>().TryCntIdx);
        var left = Read(player => player.Entries(entries).Left);
        Change(player => player.Did(new StageLoaded(stage)));
        Change(player => player.Did(new Killed(owner, stage)));
        Local.Restart();
        Change(player => player.GoOnline());
        Assert.Equal(left + givenBack, Read(player => player.Entries(entries).Left));
    }

    // The client itself adds up what a dungeon brings, and has forgotten it after a restart.
    [Fact]
    public void Who_starts_the_game_again_in_a_dungeon_hears_what_he_has_gained_there()
    {
        const int tea = 10001, sword = 11101;
        Change(player => BattleFacts.Loot(player, new("GLD", 1000), new("FIELD")));   // before the dungeon
        EnterMill(UserSeq);
        Change(player =>
        {
            player.Grant(Goods.Exp(30), new("FIELD"));
            player.Grant(new("GLD", 500), new("MAIL"));
            foreach (var goods in (Goods[])[new("GLD", 70), Goods.Item(tea, 2), Goods.Item(sword)])
                for (var i = 0; i < 2; i++)
                    BattleFacts.Loot(player, goods, new("FIELD"));
        });
        using var client = new BareClient(Server).Open().SignIn(UserSeq);
        Assert.Equal(0, client.Try("user.enter_lobby", "[false]"));
        Assert.Equal(0, client.Try("match.get_match_info", "[\"\"]"));
        Assert.Empty(Loot());   // The client begins to count when it has the reply.
        client.Ask("user.get_field");
        Assert.Equal([("HERO_EXP", 30, 0), ("GLD", 140, 0), ("ITEM", tea, 4), ("ITEM", sword, 1), ("ITEM", sword, 1)], Loot());

        IEnumerable<(string?, int, int)> Loot() => client.Pushes.Where(push => push.GetProperty("Type").GetString() == "LOOT_REWARD")
            .Select(push => (push.GetProperty("Msg").GetString(), Number(push, "IntValue"), Number(push, "IntValue2")));
        static int Number(JsonElement push, string name) => push.TryGetProperty(name, out var value) ? value.GetInt32() : 0;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_was_cut_off_while_his_friends_won_has_his_entry_back_if_he_never_got_in(bool hasLoaded)
    {
        var friend = Local.CreatePlayer("friend", "달래");
        void Friend(Action<Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(friend)));
        Friend(player => player.GoOnline());
        StartingStates.Apply(Server, friend, "veteran");
        Server.Call<party.invite_user_res>(UserSeq, friend);
        Server.Call<party.join_party_res>(friend, Read(player => $"{player.Get<PartyMembership>().PartySeq}"));
        EnterMill(UserSeq, friend);
        if (hasLoaded)
            Friend(player => player.Did(new StageLoaded(Cellar)));
        Friend(player => player.GoOffline());
        Change(player => player.Did(new StageEnded(Cellar, new(true, 60, 1, 1, 1, 0))));
        Friend(player => player.GoOnline());
        var gold = 0L;
        Friend(player =>
        {
            Assert.Equal(hasLoaded ? 2 : 3, player.Entries(Mill).Left);
            Assert.Contains(hasLoaded ? "그대로 세었어요" : "돌려드렸어요", player.Mailbox().Mails[^1].Text);
            gold = player.Balance("GLD");
        });
        // His old ticket still leads into the dungeon, but he may not be paid for a visit that has cost him nothing.
        Friend(player => player.Did(new StageEnded(Cellar, new(true, 60, 1, 1, 1, 0))));
        Friend(player => Assert.Equal(gold, player.Balance("GLD")));
    }

    [Fact]
    public void An_entry_is_counted_and_paid_once()
    {
        Assert.True(Ask(Mill));
        Pass(2);
        Assert.Equal(3, Read(player => player.Entries(Mill).Left));
        Assert.True(Server.Call<dungeon.enter_dungeon_res>(UserSeq).result);
        for (var i = 0; i < 2; i++)   // Enters twice, like a client that reconnects. This must use up only one entry.
            Server.Call<user.enter_field_res>(UserSeq, Cellar, 0);
        Assert.Equal(2, Read(player => player.Entries(Mill).Left));
        var before = Balance();
        Change(player => player.Did(new StageEnded(Cellar, new(true, 60, 1, 1, 1, 0))));
        Assert.Equal(before + 2500, Balance());
        Change(player => player.Did(new StageEnded(Cellar, new(true, 60, 1, 1, 1, 0))));
        Assert.Equal(before + 2500, Balance());

        var server = Read(player => player.Match()!.Server);
        // Entering again must lead the player back to the same dungeon instance, not to a new one.
        Assert.Equal(server, Server.Call<user.enter_field_res>(UserSeq, Cellar, 0)._2);
        Change(player => player.Admit(1001));
        Assert.Throws<CallError>(() => Server.Call<user.enter_field_res>(UserSeq, Cellar, 0));
    }
}
