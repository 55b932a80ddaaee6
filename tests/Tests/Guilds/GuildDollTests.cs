using Larkfield.LocalWorld;
using Larkfield.Tests.Screens;
using RC;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests a human player's guild life among dolls: there must be guilds to join, and dolls must join the
/// player's own guild.</summary>
[Takes(seconds: 35)]
public sealed class GuildDollTests : IDisposable
{
    readonly SteppedTime time = new(new(2030, 5, 1, 3, 0, 0, TimeSpan.Zero));
    readonly TestWorld world;
    readonly BareClient client;
    readonly long userSeq;

    public GuildDollTests()
    {
        world = new(options => options with { ContentFolder = BuiltContent.Folder, Time = time, HasTownsfolk = true });
        userSeq = StartingStates.Make(world.Server, "veteran", "tester");
        client = new(world.Server);
        client.Open().SignIn(userSeq, "tester");
        Pass(20);
    }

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
            world.Server.Townsfolk.Step();
        }
    }

    T Call<T>(params object?[] arguments) where T : struct => world.Server.Call<T>(userSeq, arguments);
    rk.Guild Own => Call<guild.get_guild_info_res>().guildInfo!;

    [Fact]
    public void A_guild_that_has_only_lost_is_last_in_the_league_of_wars()
    {
        world.Server.Store.Use(tx => LocalWorld.Guilds.Found(tx.GetPlayer(userSeq), "달빛모임", Guild.OpenToAll));
        var own = Own.GUILD_SEQ;
        world.Server.Store.Use(tx => tx.League("GUILD_WAR").Record(own, -15, won: false));
        Assert.Equal([1, 2, 3, 4, 5], Call<guild.get_guild_war_ranking_res>()._1!.Select(record => record.GRADE));
        Assert.Equal(own, Call<guild.get_guild_war_ranking_res>()._1![^1].SEQ);
    }

    [Fact]
    public void Four_guilds_of_five_are_there_and_the_one_that_asks_lets_the_player_in()
    {
        var guilds = world.Server.Store.Use(tx => tx.All<Guild>().ToList().ConvertAll(guild => (guild.JoinType, guild.Members.Count)));
        Assert.Equal([("APPROVE", 5), ("IMMEDIATE", 5), ("INVITE", 5), ("INVITE", 5)], guilds.Order());
        Assert.All(world.Server.Store.Use(tx => tx.All<Guild>().ToList().ConvertAll(
            guild => guild.Members.Select(member => tx.GetPlayer(member.UserSeq).MainHero!.HeroIdx).Distinct().Count())),
            heroes => Assert.Equal(3, heroes));
        var open = Call<guild.recommend_guild_res>().list!;
        Assert.Equal(["APPROVE", "IMMEDIATE"], open.Select(guild => guild.JOIN_TYPE).Order());
        var asking = open.Single(guild => guild.JOIN_TYPE == "APPROVE").GUILD_SEQ;
        Call<guild.request_join_res>(asking, userSeq, "U", "");
        Assert.Equal(0, Own.GUILD_SEQ);
        Pass(10);
        Assert.Equal((asking, 6), (Own.GUILD_SEQ, Own.MEMBER_CNT));
    }

    [Fact]
    public void A_doll_that_the_disk_keeps_from_answering_answers_when_there_is_room()
    {
        var asking = Call<guild.recommend_guild_res>().list!.Single(guild => guild.JOIN_TYPE == "APPROVE").GUILD_SEQ;
        Call<guild.request_join_res>(asking, userSeq, "U", "");
        world.RefuseChanges();
        Pass(10);
        world.RefuseChanges(false);
        Assert.Equal(0, Own.GUILD_SEQ);
        Pass(10);
        Assert.Equal(asking, Own.GUILD_SEQ);
    }

    [Fact]
    public void A_doll_also_answers_a_request_that_was_made_just_before_the_world_ended()
    {
        var asking = Call<guild.recommend_guild_res>().list!.Single(guild => guild.JOIN_TYPE == "APPROVE").GUILD_SEQ;
        Call<guild.request_join_res>(asking, userSeq, "U", "");
        world.Restart();
        using var again = new BareClient(world.Server);
        again.Open().SignIn(userSeq, "tester");
        Pass(100);
        Assert.Equal(asking, Own.GUILD_SEQ);
    }

    [Fact]
    public void A_guild_of_dolls_that_a_player_has_joined_grows_and_goes_to_war()
    {
        var open = Call<guild.recommend_guild_res>().list!.Single(guild => guild.JOIN_TYPE == "IMMEDIATE").GUILD_SEQ;
        Call<guild.request_join_res>(open, userSeq, "U", "");
        world.Server.Store.Use(tx => tx.Find<Guild>(open)!.Earn(gold: 9000, exp: 1000));
        time.Advance(TimeSpan.FromMinutes(25));
        Pass(900);
        Assert.True(Call<guild.load_guild_rvr_apply_info_res>()._0);
        Assert.Equal((2, "Y"), (Own.LEVEL, Call<guild.get_guild_tree_res>(open)._1!.LEVEL_UP_STATUS));
    }

    // Otherwise, it would spend on castles what the player has donated, and never grow.
    [Fact]
    public void A_guild_of_dolls_that_a_player_has_joined_saves_for_its_next_level_before_it_bids()
    {
        var open = Call<guild.recommend_guild_res>().list!.Single(guild => guild.JOIN_TYPE == "IMMEDIATE").GUILD_SEQ;
        Call<guild.request_join_res>(open, userSeq, "U", "");
        time.Advance(TimeSpan.FromDays(1));
        Pass(1);
        world.Server.Store.Use(tx => tx.Find<Guild>(open)!.Level = 5);
        world.Server.Store.Use(tx => tx.Find<Guild>(open)!.Earn(gold: 30_000, exp: 10_000));
        Pass(100);
        Assert.Equal(0, Bid());
        world.Server.Store.Use(tx => tx.Find<Guild>(open)!.Earn(gold: 30_000));
        Pass(100);
        Assert.Equal(10_000, Bid());

        int Bid() => Call<guild.get_siege_bid_info_res>(open)._1!.BID_VALUE;
    }

    [Fact]
    public void A_doll_who_is_sub_master_doesnt_bid_the_players_gold()
    {
        new StartingPlayer(world.Server, userSeq, "").Become("bid-day");
        var doll = Call<guild.get_member_list_res>(Own.GUILD_SEQ).list!.First(member => member.USER_SEQ != userSeq).USER_SEQ;
        Call<guild.appoint_position_res>(Own.GUILD_SEQ, doll, GuildMember.SubMaster);
        Pass(300);
        Assert.Equal(0, Call<guild.get_siege_bid_info_res>(Own.GUILD_SEQ)._1!.BID_VALUE);
    }

    [Fact]
    public void Free_dolls_join_the_players_guild_attend_and_donate()
    {
        Call<guild.create_guild_res>("종달길드", "APPROVE");
        Pass(300);
        foreach (var doll in Asking())
            Call<guild.reject_request_res>(doll.USER_SEQ);
        Pass(300);
        Assert.Empty(Asking());
        time.Advance(TimeSpan.FromDays(1));
        Pass(300);
        var asking = Asking();
        Assert.Equal(10, asking.Length);
        foreach (var doll in asking)
            Call<guild.accept_request_res>(doll.USER_SEQ);
        time.Advance(TimeSpan.FromDays(1));
        Pass(500);
        Assert.Equal(10, Call<guild.get_guild_attendance_info_res>(Own.GUILD_SEQ).cur_att_cnt);
        Assert.True(Own.GUILD_GLD >= 10_000, $"{Own.GUILD_GLD}");
        Assert.Equal(300, Call<guild.get_guild_tree_res>(Own.GUILD_SEQ)._1!.TREE_LOVE);

        // Dismissed dolls must not apply again at once, or the master could never empty and close his guild.
        foreach (var doll in asking)
            Call<guild.kick_member_res>(Own.GUILD_SEQ, doll.USER_SEQ);
        Pass(300);
        Assert.Empty(Asking());

        rk.GuildMember[] Asking() => Call<guild.get_guild_req_member_list_res>(Own.GUILD_SEQ, "REQUESTED").list!;
    }

    [Fact]
    public void A_doll_returns_the_guild_to_a_player_who_stays()
    {
        new StartingPlayer(world.Server, userSeq, "").Become("bid-day");
        var doll = Call<guild.get_member_list_res>(Own.GUILD_SEQ).list!.First(member => member.USER_SEQ != userSeq).USER_SEQ;
        Call<guild.appoint_position_res>(Own.GUILD_SEQ, doll, GuildMember.Master);
        Pass(110);
        Assert.Equal(doll, Master());
        Assert.Equal(0, Call<guild.get_siege_bid_info_res>(Own.GUILD_SEQ)._1!.BID_VALUE);   // His gold is still his.
        Pass(40);
        Assert.Equal(userSeq, Master());

        long Master() => world.Server.Store.Use(tx => tx.GetPlayer(userSeq).Guild()!.Master.UserSeq);
    }

    // Nobody could invite him, for dolls never do.
    [Fact]
    public void Who_has_lent_a_guild_for_the_invited_to_a_doll_can_come_back_and_gets_it()
    {
        new StartingPlayer(world.Server, userSeq, "").Become("bid-day");
        var own = Own.GUILD_SEQ;
        var doll = Call<guild.get_member_list_res>(own).list!.First(member => member.USER_SEQ != userSeq).USER_SEQ;
        Call<guild.set_join_type_res>(Guild.InvitesOnly);
        Call<guild.appoint_position_res>(own, doll, GuildMember.Master);
        Call<guild.leave_guild_res>();
        Call<guild.request_join_res>(own, userSeq, "U", "");
        Pass(150);
        Assert.Equal((own, userSeq), (Own.GUILD_SEQ, world.Server.Store.Use(tx => tx.Find<Guild>(own)!.Master.UserSeq)));
    }

    [Fact]
    public void In_a_guild_war_both_sides_are_members_of_one_guild()
    {
        Call<guild.create_guild_res>("종달길드", "IMMEDIATE");
        Pass(300);
        time.Advance(TimeSpan.FromDays(1));
        Call<pvp.wait_pvp_res>("GUILD_WAR");
        time.Advance(TimeSpan.FromSeconds(6));
        world.Server.Store.Use(Matchmaker.Update);
        Assert.Equal([1, 1], world.Server.Store.Use(tx => tx.GetPlayer(userSeq).Match()!.Teams.ConvertAll(
            team => team.Select(member => tx.GetPlayer(member).Guild()?.Seq).Distinct().Count())));
    }

    // A master can leave only if he gives his guild to another member.
    [Fact]
    public void Dolls_who_were_left_behind_ask_to_join_the_players_next_guild()
    {
        Call<guild.create_guild_res>("먼저길드", "IMMEDIATE");
        Pass(300);
        var heir = Call<guild.get_member_list_res>(Own.GUILD_SEQ).list!.First(member => member.USER_SEQ != userSeq).USER_SEQ;
        Call<guild.appoint_position_res>(Own.GUILD_SEQ, heir, GuildMember.Master);
        Call<guild.leave_guild_res>();
        Call<guild.create_guild_res>("나중길드", "APPROVE");
        Pass(300);
        Assert.Equal(9, Call<guild.get_guild_req_member_list_res>(Own.GUILD_SEQ, "REQUESTED").list!.Length);
    }

    [Fact]
    public void Dolls_share_themselves_out_among_the_guilds_in_which_somebody_plays()
    {
        Call<guild.create_guild_res>("먼저길드", "IMMEDIATE");
        Pass(300);
        Assert.Equal(11, Own.MEMBER_CNT);
        var friend = MakeFriendWithGuild();
        Pass(300);
        Assert.Equal((6, 6), (Own.MEMBER_CNT, SizeOf(friend)));
        Assert.Single(world.Server.Store.Use(tx => tx.GetPlayer(userSeq).Mailbox().Mails), mail => mail.Text.Contains("‘나중길드’"));
        time.Advance(TimeSpan.FromDays(15));
        Pass(600);
        Assert.Equal((6, 6), (Own.MEMBER_CNT, SizeOf(friend)));   // Who is away finds his dolls again.
    }

    [Fact]
    public void Dolls_who_get_no_answer_for_a_day_also_ask_another_guild()
    {
        Call<guild.create_guild_res>("먼저길드", "APPROVE");
        Pass(300);
        var friend = MakeFriendWithGuild();
        Pass(300);
        Assert.Equal(1, SizeOf(friend));
        time.Advance(TimeSpan.FromDays(1));
        Pass(300);
        Assert.Equal(6, SizeOf(friend));
    }

    [Fact]
    public void Dolls_leave_a_guild_before_it_is_full_of_people()
    {
        Call<guild.create_guild_res>("종달길드", "IMMEDIATE");
        Pass(300);
        for (var i = 0; i < 39; i++)
        {
            var other = world.CreatePlayer($"other-{i}", $"길손{i}");
            world.Server.Store.Use(tx => LocalWorld.Guilds.Join(tx.GetPlayer(userSeq).Guild()!, tx.GetPlayer(other)));
        }
        Pass(100);
        Assert.Equal(45, Own.MEMBER_CNT);
    }

    long MakeFriendWithGuild()
    {
        var friend = StartingStates.Make(world.Server, "veteran", "friend", "달래");
        world.Server.Store.Use(tx => tx.GetPlayer(friend).GoOnline());
        world.Server.Store.Use(tx => tx.GetPlayer(friend).GoOffline());
        world.Server.Call<guild.create_guild_res>(friend, "나중길드", "IMMEDIATE");
        return friend;
    }

    int SizeOf(long member) => world.Server.Call<guild.get_guild_info_res>(member).guildInfo!.MEMBER_CNT;
}
