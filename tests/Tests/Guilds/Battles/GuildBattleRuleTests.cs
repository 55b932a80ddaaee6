using Larkfield.LocalWorld;
using RC;
using static Larkfield.RkErrors;
using Guild = Larkfield.LocalWorld.Guild;

namespace Larkfield.Tests.Guilds;

/// <summary>Tests the server's rules for castles, guild skills and the guild tree, including their opening
/// times.</summary>
public sealed class GuildBattleRuleTests : WorldTest
{
    const int East = 1, West = 2, Least = 10_000;

    void Begin(string state) => new StartingPlayer(Server, UserSeq, "").Become(state);
    Guild Own(Player player) => player.Guild()!;
    long GuildSeq => Read(player => Own(player).Seq);
    long Gold => Read(player => Own(player).Gold);
    TReply Call<TReply>(params object?[] arguments) where TReply : struct => Server.Call<TReply>(UserSeq, arguments);
    int Refused<TReply>(params object?[] arguments) where TReply : struct
        => Assert.Throws<CallError>(() => Call<TReply>(arguments)).Code;

    void Wait(double minutes) => Time.Advance(TimeSpan.FromMinutes(minutes));

    [Fact]
    public void A_guild_bids_once_within_its_means_and_hours()
    {
        Begin("bid-day");
        Assert.Equal(ERR_CODE_COMMON_INVALID_PARAMS, Refused<guild.siege_bidding_res>(GuildSeq, East, Least - 1));
        Assert.Equal(ERR_CODE_GUILD_LACK_OF_GUILD_RESOURCE, Refused<guild.siege_bidding_res>(GuildSeq, East, 2_000_000));
        Assert.Equal(ERR_CODE_GUILD_NOT_THIS_GUILD_MEMBER, Refused<guild.siege_bidding_res>(GuildSeq + 1, East, Least));
        var (before, dolls) = (Gold, Read(player => Own(player).Members.Select(member => member.UserSeq).ToList()));
        Assert.Equal(ERR_CODE_GUILD_NOT_STAFF,
            Assert.Throws<CallError>(() => Server.Call<guild.siege_bidding_res>(dolls[^1], GuildSeq, East, Least)).Code);

        Call<guild.siege_bidding_res>(GuildSeq, East, Least);
        Assert.Equal(before - Least, Gold);
        Assert.Equal(Least, Call<guild.get_siege_bid_info_res>(GuildSeq)._1!.BID_VALUE);
        Assert.Equal(ERR_CODE_GUILD_ALREADY_TENDERED, Refused<guild.siege_bidding_res>(GuildSeq, West, Least));

        Wait(15);
        Assert.Equal(ERR_CODE_GUILD_NOT_TENDER_TIME, Refused<guild.siege_bidding_res>(GuildSeq, West, Least));
        Assert.Equal([1, 2], Call<guild.get_join_siege_guilds_list_res>()._1![East].Select(guild => guild.CAMP));
        Assert.Equal(ERR_CODE_GUILD_SIEGE_NOT_ENTER_TIME, Refused<user.enter_field_res>(1402, 0));
        Wait(5);
        Assert.True(Call<user.enter_field_res>(1402, 0)._0);
    }

    [Fact]
    public void Who_is_late_for_the_guild_battlefield_reads_that_it_is_over()
    {
        const int battlefield = 1403;
        Begin("bid-day");
        Change(player => Own(player).RealmBattleAt = player.Tx.LastWindow("GUILD_RVR")!.Value.Start);
        Assert.True(Call<user.enter_field_res>(battlefield, 0)._0);
        Change(player => player.Tx.All<RealmBattle>().ToList()[0].Winner = 1);
        Assert.Contains("길드 전장은 이미 끝났습니다",
            Assert.Throws<CallError>(() => Call<user.enter_field_res>(battlefield, 0)).Text);
    }

    [Fact]
    public void The_guild_battlefield_is_fought_against_a_whole_guild_not_against_a_doll_that_was_left_alone()
    {
        Begin("bid-day");
        Change(player =>
        {
            var alone = Enumerable.Range(0, Doll.Count).Select(number => player.Tx.GetPlayer(Doll.Find(player.Tx, number)))
                .First(doll => doll.Guild() == null);
            (Own(player).Level, LocalWorld.Guilds.Found(alone, "빈길드", Guild.OpenToAll).Level) = (5, 5);
            Own(player).RealmBattleAt = player.Tx.LastWindow("GUILD_RVR")!.Value.Start;
        });
        Call<user.enter_field_res>(1403, 0);
        Assert.Equal(5, Read(player => player.Tx.Find<Guild>(player.Tx.All<RealmBattle>().ToList()[0].Guilds[1])!.Members.Count));
    }

    [Fact]
    public void A_newcomer_of_today_may_not_bid()
    {
        Begin("bid-day");
        Change(player => Own(player).Members.RemoveAll(member => member.UserSeq == player.UserSeq));
        Change(player => Own(player).Members.Add(new() { UserSeq = player.UserSeq, JoinedAt = player.Tx.Now, Rank = 1 }));
        Assert.Equal(ERR_CODE_CANNOT_BID_GUILD_JOIN_TODAY, Refused<guild.siege_bidding_res>(GuildSeq, East, Least));
    }

    // After a day without any players, the bids and sieges must be settled as if the server had run.
    [Fact]
    public void Hours_that_the_world_slept_through_are_settled_once()
    {
        Begin("bid-day");
        var rival = Read(player =>
        {
            var castles = Castle.All(player.Tx);
            var other = player.Tx.Find<Guild>(castles[1].Lords)!;
            castles[1].GiveTo(null);
            other.Earn(Least);
            castles[0].Offer(other, Least);
            return other.Seq;
        });
        Call<guild.siege_bidding_res>(GuildSeq, East, Least + 1);
        var paid = Gold;
        Wait(24 * 60);
        for (var i = 0; i < 2; i++)
        {
            var castles = Call<guild.get_siege_castle_list_res>()._0!;
            Assert.DoesNotContain(castles, castle => castle.GUILD_SEQ == GuildSeq);
            Assert.Empty(Call<guild.get_join_siege_guilds_list_res>()._1!);
            Assert.Equal((paid, Least), (Gold, Read(player => player.Tx.Find<Guild>(rival)!.Gold)));
        }
        Call<guild.siege_bidding_res>(GuildSeq, East, Least);
    }

    // The winner owns the castle from the end of the bidding on, even if the server processes this later.
    [Fact]
    public void A_free_castle_is_given_away_when_the_bidding_ends_however_late_anybody_looks()
    {
        Begin("bid-day");
        Change(player => Castle.All(player.Tx)[0].GiveTo(null));
        Call<guild.siege_bidding_res>(GuildSeq, East, Least);
        var end = Read(player => player.Tx.LastWindow("GUILD_BID")!.Value.End);
        Wait(22);
        Assert.Contains(Call<guild.get_siege_castle_list_res>()._0!, castle => (castle.GUILD_SEQ, castle.U_AT) == (GuildSeq, end));
    }

    [Fact]
    public void Who_enters_a_siege_at_the_last_moment_still_wins_the_castle()
    {
        Begin("siege-day");
        Wait(10.9);
        Call<user.enter_field_res>(1402, 0);
        Wait(3.6);
        var siege = Read(player => SiegeCalls.FindSiege(player)!.Value.Castle.Server);
        Change(player => player.Did(new StageEnded(1402, new(true, 210, 1, 1, 1, 0)) { Server = siege, Camp = Besieger.Attacks }));
        Assert.Equal(East, Read(player => Castle.Of(Own(player))?.CastleIdx));
    }

    [Theory]
    [InlineData("siege-day", ERR_CODE_GUILD_CANNOT_DELETE_IN_GUILD_SIEGE_TIME)]
    [InlineData("lord", ERR_CODE_GUILD_CANNOT_DELETE_IN_CLASH_ROTAL_TIME)]
    public void A_guild_is_not_closed_while_it_has_something_to_fight_for(string state, int error)
    {
        Begin(state);
        Change(player => Own(player).Members.RemoveAll(member => member.UserSeq != player.UserSeq));
        Assert.Equal(error, Refused<guild.delete_guild_res>(GuildSeq));
        Wait(20);
        Call<guild.delete_guild_res>(GuildSeq);
    }

    [Fact]
    public void The_lords_may_enter_the_dungeon_below_their_castle_until_it_closes()
    {
        Begin("lord");
        Assert.Equal(ERR_CODE_COMMON_ENTER_LEVEL_ERROR, Refused<user.enter_field_res>(1406, 0));
        Assert.True(Call<user.enter_field_res>(1405, 0)._0);
        Wait(20);
        Change(player => player.Stage = 1001);
        Assert.Equal(ERR_CODE_GUILD_CLASH_ROYAL_NOT_TIME, Refused<user.enter_field_res>(1405, 0));
        Change(player => Castle.Of(Own(player))!.GiveTo(null));
        Assert.Equal(ERR_CODE_GUILD_NO_CASTLE, Refused<user.enter_field_res>(1405, 0));
    }

    // The errand names the eastern dungeon, but the lords of the west can only enter their own.
    [Fact]
    public void The_king_below_the_western_castle_counts_for_the_errand_too()
    {
        const int king = 20413;
        Begin("lord");
        Change(player =>
        {
            Castle.All(player.Tx)[0].GiveTo(null);
            Castle.All(player.Tx)[1].GiveTo(Own(player));
        });
        Call<quest.recieve_quest_res>(king, 1);
        Call<user.enter_field_res>(1406, 0);
        Call<quest.quest_done_res>(king, 1);
    }

    [Fact]
    public void A_skill_is_bought_for_a_while_and_raised_by_the_staff()
    {
        Begin("bid-day");
        var song = Call<guild.get_guild_skill_list_res>(GuildSeq)._1![0].SKILL_IDX;
        Assert.Equal(ERR_CODE_GUILD_SKILL_OPEN_CONDITION_DISSATISFIED, Refused<guild.upgrade_guild_skill_res>(GuildSeq, song));
        Change(player => Own(player).Level = 2);
        var (gold, chest) = (Balance(), Gold);
        Call<guild.use_guild_skill_res>(GuildSeq, song);
        Assert.Equal(ERR_CODE_GUILD_HIGHER_SKILL_EXIST, Refused<guild.use_guild_skill_res>(GuildSeq, song));
        Call<guild.upgrade_guild_skill_res>(GuildSeq, song);
        Assert.Equal((gold - 1000, chest - 5000), (Balance(), Gold));
        Assert.True(Call<guild.get_guild_skill_list_res>(GuildSeq)._1![0] is var held && held.SKILL_IDX == song + 1
            && held.UNTIL == Read(player => player.Tx.Now) + 3600);
        Wait(61);
        Call<guild.use_guild_skill_res>(GuildSeq, song + 1);
    }

    [Fact]
    public void The_tree_is_cared_for_grows_and_gives_once_a_day()
    {
        const int water = 23301, item = 10002;
        Begin("bid-day");
        Change(player => Own(player).Level = 2);
        Call<guild.apply_guild_tree_love_res>(GuildSeq, water);
        Assert.Equal(ERR_CODE_GUILD_LOVE_TRY, Refused<guild.apply_guild_tree_love_res>(GuildSeq, water));

        Assert.Equal(ERR_CODE_GUILD_TREE_NOT_LEVELING, Refused<guild.guild_tree_donate_res>(GuildSeq, 1000));
        Call<guild.guild_tree_level_up_res>(GuildSeq);
        Assert.Equal(ERR_CODE_GUILD_TREE_LEVELING, Refused<guild.guild_tree_level_up_res>(GuildSeq));
        Call<guild.guild_tree_donate_res>(GuildSeq, 1000);
        Wait(49.9);
        Assert.Equal((1, "Y"), Tree());
        Wait(0.2);
        Assert.Equal((2, "N"), Tree());

        Change(player => Own(player).CareForTree(100));
        Wait(24 * 60);
        Assert.Equal(item, Call<guild.get_guild_tree_reward_res>()._1);
        Assert.Equal(ERR_CODE_GUILD_TREE_ALREADY_RECEIVED, Refused<guild.get_guild_tree_reward_res>());
        Assert.Contains(Call<post.post_list_res>(1)._0!, mail => mail.DP_FROM_USER_SEQ == "티아란의 나무");

        (int, string?) Tree() => Call<guild.get_guild_tree_res>(GuildSeq)._1 is { } tree
            ? (tree.TREE_LEVEL, tree.LEVEL_UP_STATUS) : default;
    }
}
