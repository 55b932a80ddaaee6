using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Screens;
using static Larkfield.RkErrors;

namespace Larkfield.Tests.Server;

using Guilds = Larkfield.LocalWorld.Guilds;

/// <summary>Tests that one-time rewards are only paid once, whatever the player does in between, and that nothing is
/// lost.</summary>
public sealed class PaidOnceTests : WorldTest
{
    long Make(string state, string pid, string name) => StartingStates.Make(Server, state, pid, name);

    TReply Call<TReply>(long userSeq, params object?[] arguments) where TReply : struct => Server.Call<TReply>(userSeq, arguments);

    // Creates three guilds that anybody can join, with enough active members for a reward.
    List<long> FoundGuilds() => Server.Store.Use(tx => Enumerable.Range(0, 3).Select(n =>
    {
        Guild? guild = null;
        for (var i = 0; i < 5; i++)
        {
            var member = NewPlayers.Create(tx, $"m{n}{i}", 1, $"사람{n}{i}");
            QuestStates.OpenAll(member);
            if (guild == null)
                guild = Guilds.Found(member, $"길드{n}", Guild.OpenToAll);
            else
                Guilds.Join(guild, member);
            guild.Attend(member.UserSeq);
        }
        return guild!.Seq;
    }).ToList());

    void InEach(List<long> guilds, long userSeq, Action<long> act)
    {
        foreach (var guild in guilds)
        {
            Call<RC.guild.request_join_res>(userSeq, guild, userSeq, "U", "");
            act(guild);
            Call<RC.guild.leave_guild_res>(userSeq);
        }
    }

    // The attachments of the player's mails, oldest first.
    List<Goods> Mails(long userSeq)
        => Server.Store.Use(tx => tx.GetPlayer(userSeq).Mailbox().Mails.ConvertAll(mail => mail.Goods!.Value));

    static int Refused(Action call) => Record.Exception(call) is CallError refusal ? refusal.Code : 0;

    [Fact]
    public void Attending_pays_in_one_guild_a_day()
    {
        var (seq, guilds) = (Make("veteran", "wanderer", "나그네"), FoundGuilds());
        List<int> attended = [], paid = [];
        InEach(guilds, seq, guild => attended.Add(Refused(() => Call<RC.guild.check_attendance_res>(seq, guild))));
        Time.Advance(TimeSpan.FromDays(1));
        InEach(guilds, seq, guild => paid.Add(Refused(() => Call<RC.guild.receive_attendance_reward_res>(seq, guild))));
        Assert.Equal([0, ERR_CODE_GUILD_ALREADY_ATTENDED, ERR_CODE_GUILD_ALREADY_ATTENDED], attended);
        Assert.Equal([0, ERR_CODE_GUILD_ALREADY_RECEIVED, ERR_CODE_GUILD_ALREADY_RECEIVED], paid);
    }

    [Fact]
    public void A_league_of_guild_wars_pays_each_player_once()
    {
        var (seq, guilds) = (Make("veteran", "wanderer", "나그네"), FoundGuilds());
        Call<RC.guild.request_join_res>(seq, guilds[0], seq, "U", "");
        Time.Advance(TimeSpan.FromDays(1));
        Server.Store.Use(tx => guilds.ForEach(guild => tx.League("GUILD_WAR").Record(guild, 30, true)));
        Time.Advance(TimeSpan.FromDays(1));
        var before = Mails(seq).Count;
        Call<RC.guild.get_guild_war_reward_res>(seq, guilds[0]);
        var after = Mails(seq).Count;
        Assert.True(after > before);
        // Changing guilds must not give the player a second reward for the guild war.
        foreach (var next in guilds)
        {
            Call<RC.guild.leave_guild_res>(seq);
            Call<RC.guild.request_join_res>(seq, next, seq, "U", "");
            Time.Advance(TimeSpan.FromDays(1));
            Call<RC.guild.get_guild_war_reward_res>(seq, next);
        }
        Assert.Equal(after, Mails(seq).Count);
    }

    // The first victory is needed for the player's quest, so that run must not use up an entry. The later ones must.
    [Fact]
    public void The_story_leads_into_its_dungeon_for_nothing_until_it_is_won()
    {
        var seq = Make("quest:1005:4", "reader", "나그네");
        Server.Store.Use(tx => tx.GetPlayer(seq).GoOnline());
        var left = new List<int>();
        for (var run = 0; run < 3; run++)
        {
            Call<RC.dungeon.direct_dungeon_res>(seq, 25101);
            Time.Advance(TimeSpan.FromSeconds(2));
            Server.Store.Use(Matchmaker.Update);
            Call<RC.dungeon.enter_dungeon_res>(seq);
            Call<RC.user.enter_field_res>(seq, 1101, 0);
            Server.Store.Use(tx => BattleFacts.Apply(tx, new Fact(FactKind.Ended, seq, 1101) { Result = new(true, 60, 1, 1, 1, 0) }));
            Server.Store.Use(tx => tx.GetPlayer(seq).Admit(1001));
            left.Add(Server.Store.Use(tx => tx.GetPlayer(seq).Entries(25101).Left));
        }
        Assert.Equal([3, 2, 1], left);
    }

    [Fact]
    public void The_result_of_a_raid_names_also_its_prize()
    {
        const int raid = 25801, stage = 1103, powder = 10203;
        var seq = Make("veteran", "rower", "나그네");
        Server.Store.Use(tx => tx.GetPlayer(seq).GoOnline());
        Call<RC.raid.direct_raid_res>(seq, raid);
        Time.Advance(TimeSpan.FromSeconds(2));
        Server.Store.Use(Matchmaker.Update);
        Call<RC.raid.enter_raid_res>(seq);
        Call<RC.user.enter_field_res>(seq, stage, 0);
        Server.Store.Use(tx => BattleFacts.Apply(tx, new Fact(FactKind.Ended, seq, stage) { Result = new(true, 60, 1, 1, 1, 0) }));
        Assert.Contains(Server.Store.Use(tx => tx.GetPlayer(seq).Get<StageReport>().Gains.ToList()), gain => gain.Idx == powder);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Who_wasnt_in_the_raid_hasnt_won_it(bool isInAnother)
    {
        const int quest = 1011, step = 2, raid = 1103, town = 1001;
        var (winner, idler) = (Make($"quest:{quest}:{step}", "winner", "종달"), Make($"quest:{quest}:{step}", "idler", "까치"));
        Server.Store.Use(tx =>
        {
            var party = Parties.Open(tx.GetPlayer(winner));
            Parties.Join(party, tx.GetPlayer(idler));
            foreach (var player in ((long[])[winner, idler]).Select(tx.GetPlayer))
            {
                player.GoOnline();
                player.Admit(isInAnother ? raid : town);
            }
            tx.GetPlayer(winner).Did(new StageEnded(raid, new(true, 60, 1, 1, 1, 0)));
        });
        Call<RC.quest.quest_done_res>(winner, quest, step);
        Call<RC.quest.send_share_quest_done_res>(winner, quest, step);
        Assert.NotEqual(0, Refused(() => Call<RC.quest.quest_done_res>(idler, quest, step)));
    }

    [Fact]
    public void A_win_is_the_heros_who_fought_though_another_leads_by_then()
    {
        var seq = Make("veteran", "climber", "나그네");
        var (floors, before) = Server.Store.Use(tx =>
        {
            var player = tx.GetPlayer(seq);
            var floor = tx.Tables.All<rk.Challenge>().First(row => row.CHALLENGE_TYPE == "INFINITE" && row.DP_ORDER == player.TowerFloor());
            var fighter = player.Heroes.First(hero => !hero.IsLeader);
            player.GoOnline();
            BattleFacts.Apply(tx, new Fact(FactKind.Ended, seq, floor.STAGE_IDX)
            {
                HeroSeq = fighter.Seq, Result = new(true, 60, 1, 1, 1, 0),
            });
            return ((player.TowerFloor(), player.Get<TowerClimb>(fighter).Floor), floor.DP_ORDER);
        });
        Assert.Equal((before, before + 1), floors);
    }

    // The bag has no free slot, but the items that the market returns fit on a stack in it.
    [Fact]
    public void Receiving_all_mail_takes_what_fits_and_leaves_the_rest()
    {
        var seq = Make("veteran", "trader", "나그네");
        void Change(Action<Player> change) => Server.Store.Use(tx => change(tx.GetPlayer(seq)));
        Change(player =>
        {
            player.Mailbox().Mails.ForEach(player.Tx.Remove);
            var bag = player.Get<Bag>();
            player.Grant(Goods.Item(10112, 40 - bag.CountOf(10112) % 40 + 40), new("x"), WhenFull.Exceed);
            Market.Offer(player, bag.Items.First(item => item.ItemIdx == 10112).Seq, 5, 30);
        });
        Time.Advance(TimeSpan.FromDays(8));
        Server.Store.Use(Market.Sweep);
        Change(player =>
        {
            player.Mailbox().Send(new() { From = "x", Text = "y", Goods = new("GLD", 777) });
            // More than the cap for this resource.
            player.Mailbox().Send(new() { From = "x", Text = "y", Goods = new("FRP", 1_000_000) });
            player.Grant(Goods.Item(12201, player.Get<Bag>().FreeSlots("INV_101") + 1), new("x"), WhenFull.Exceed);
            player.Grant(Goods.Item(12201), new("FIELD"), WhenFull.Mail);
        });
        var came = Call<RC.post.receive_all_post_res>(seq).postList!.Select(mail => mail.ATTACH_TYPE);
        Assert.Equal(["FRP", "GLD", "ITEM"], came);
        Assert.Equal(["FRP", "ITEM"], Mails(seq).Select(goods => goods.Type));
    }

    [Fact]
    public void Loot_that_finds_no_room_waits_in_one_mail_for_each_thing()
    {
        var seq = Make("full-bag", "hunter", "나그네");
        var before = Mails(seq).Count;
        for (var i = 0; i < 1200; i++)
            Server.Store.Use(tx => BattleFacts.Loot(tx.GetPlayer(seq), Goods.Item(12201 + i % 2), new("FIELD")));
        Assert.Equal(before + 2, Mails(seq).Count);
        Assert.Equal([600, 600], Mails(seq).TakeLast(2).Select(goods => goods.Amount));
    }

    [Fact]
    public void A_siege_goes_on_after_a_restart_in_a_field_of_its_own()
    {
        var master = Make("siege-day", "master", "나그네");
        Time.Advance(TimeSpan.FromMinutes(2));
        Call<RC.user.enter_field_res>(master, 1402, 0);
        Local.Restart();
        var lobby = Read(player => player.Admit(1).Server);
        var siege = Call<RC.user.enter_field_res>(master, 1402, 0);
        Assert.True(siege.ret);
        Assert.NotEqual(lobby, siege.battleServerId);
        Assert.Equal(siege.battleServerId, Server.Store.Use(tx => Castle.All(tx)[0].Server));
    }

    // Sleeping at the inn moves the clock of the whole world, which would harm other players with something in
    // progress.
    [Theory]
    [InlineData(-1, true)]
    [InlineData(0, false)]
    [InlineData(6, false)]
    [InlineData(8, true)]
    public void The_inn_lets_time_pass_where_nobody_else_has_played_for_a_week(int daysSinceVisit, bool sleeps)
    {
        if (daysSinceVisit >= 0)
        {
            using var visitor = new BareClient(Server).Open().SignIn(Make("fresh", "visitor", "손님"), "visitor");
            visitor.Send(BareClient.Fin, [.. BareClient.U64(visitor.Cookie), BareClient.Api]);
            Patience.Until(() => !Server.Api.HasPeople);
            Time.Advance(TimeSpan.FromDays(daysSinceVisit));
        }
        using var client = SignedInClient();
        var before = Server.Clock.Now;
        client.Ask("inn.sleep__lua__", "[60]");
        Assert.Equal(sleeps, Server.Clock.Now > before);
    }

    [Fact]
    public void Nobody_lets_time_pass_in_a_shared_world_but_a_night_at_the_inn_counts()
    {
        const int story = 1012, yesterday = 20103, night = 2;
        using var shared = new TestWorld(options => options with { ContentFolder = BuiltContent.Folder, IsShared = true, Time = Time });
        var player = shared.CreatePlayer();
        shared.Server.Store.Use(tx =>
        {
            var log = tx.GetPlayer(player).Get<QuestLog>();
            log.SkipTo(story, withRewards: true);
            log.Accept(yesterday);
            log.SkipSteps(yesterday, night);
        });
        using var client = new BareClient(shared.Server).Open().SignIn(player);
        Assert.Contains("refusal", $"{client.Ask("inn.sleep__lua__", "[60]")}");
        Assert.Equal(Time.GetUtcNow(), shared.Server.Clock.Now);
        shared.Server.Call<RC.quest.quest_done_res>(player, yesterday, night);
    }
}
