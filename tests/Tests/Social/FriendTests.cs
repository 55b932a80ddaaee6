using Larkfield.LocalWorld;
using RC;
using GuildList = Larkfield.LocalWorld.Guilds;

namespace Larkfield.Tests.Social;

/// <summary>Tests friendships on the server, from the view of both players, who have chosen different worlds on the
/// title.</summary>
public sealed class FriendTests : WorldTest
{
    readonly long friend;

    public FriendTests()
    {
        friend = Local.CreatePlayer("friend", "달래", worldId: 2);
        foreach (var seq in (long[])[UserSeq, friend])
            Server.Store.Use(tx => tx.GetPlayer(seq).GoOnline());
    }

    T Call<T>(long userSeq, params object?[] arguments) where T : struct => Server.Call<T>(userSeq, arguments);

    // The status of the friendship as each of the two players sees it.
    (string? Own, string? Others) Status => (StatusOf(UserSeq), StatusOf(friend));
    string? StatusOf(long seq) => Call<friend.get_friend_list_res>(seq).list!.SingleOrDefault()?.STATUS;

    void Befriend()
    {
        Call<friend.request_friend_res>(UserSeq, friend);
        Call<friend.accept_friend_res>(friend, UserSeq);
    }

    [Fact]
    public void A_request_is_answered_withdrawn_or_ended()
    {
        Assert.False(Call<friend.accept_friend_res>(UserSeq, friend).ret);   // there is no request to accept
        Assert.True(Call<friend.request_friend_res>(UserSeq, friend).ret);
        Assert.Equal(("REQUEST", "REQUESTED"), Status);
        // only the other player can accept the request
        Assert.False(Call<friend.accept_friend_res>(UserSeq, friend).ret);
        Call<friend.cancel_request_friend_res>(UserSeq, friend);
        Assert.Equal(("CANCEL", "CANCELED"), Status);
        Call<friend.request_friend_res>(UserSeq, friend);
        Call<friend.reject_friend_res>(friend, UserSeq);
        Assert.Equal(("REJECTED", "REJECT"), Status);
        Befriend();
        Assert.Equal(("BOTH", "BOTH"), Status);
        Assert.Equal("달래", Call<friend.get_friend_list_res>(UserSeq).list![0].FR_USER_INFO!.USER_NAME);
        Assert.Null(Call<friend.get_friend_list_res>(UserSeq).list![0].FR_USER_INFO!.PID);
        Assert.True(Call<friend.delete_friend_res>(friend, UserSeq).ret);
        Assert.Equal(("DELETED", "DELETE"), Status);
        Assert.Equal(RkErrors.ERR_CODE_CANNOT_REQUEST_OWN,
            Assert.Throws<CallError>(() => Call<friend.request_friend_res>(UserSeq, UserSeq)).Code);
    }

    [Fact]
    public void Two_who_ask_each_other_are_friends_and_friends_only_so_many()
    {
        Call<friend.request_friend_res>(UserSeq, friend);
        Call<friend.request_friend_res>(friend, UserSeq);
        Assert.Equal(("BOTH", "BOTH"), Status);
        Change(player =>
        {
            for (var i = 1; i < player.Tx.Tables.Number("FRIEND_MAX_COUNT"); i++)
                player.Get<FriendBook>().Set(-i, FriendBook.Friends);
        });
        var third = Local.CreatePlayer("third", "솔이");
        Assert.Equal(RkErrors.ERR_CODE_MY_FRIEND_ACCEPT_CNT_OVER,
            Assert.Throws<CallError>(() => Call<friend.request_friend_res>(UserSeq, third)).Code);
        Assert.Equal(RkErrors.ERR_CODE_OTHER_USER_FRIEND_CNT_OVER,
            Assert.Throws<CallError>(() => Call<friend.request_friend_res>(third, UserSeq)).Code);
    }

    [Fact]
    public void A_point_a_day_for_each_friend_and_a_few_farewells()
    {
        Befriend();
        Assert.Equal((1, true), (Call<friend.send_friendship_point_all_res>(UserSeq).fr_cnt, Balance("FRP") > 0));
        Assert.Equal(RkErrors.ERR_CODE_FRIENDSHIP_POINT_CANNOT_SEND,
            Assert.Throws<CallError>(() => Call<friend.send_friendship_point_res>(UserSeq, friend)).Code);
        // The day counts on for those who part, also after many others.
        Call<friend.delete_friend_res>(friend, UserSeq);
        Time.Advance(TimeSpan.FromSeconds(1));
        Change(player =>
        {
            for (var other = 1; other <= 50; other++)
                player.Get<FriendBook>().Set(other, "CANCEL");
        });
        Befriend();
        Assert.Throws<CallError>(() => Call<friend.send_friendship_point_res>(UserSeq, friend));
        Time.Advance(TimeSpan.FromDays(1.01));
        Assert.True(Call<friend.send_friendship_point_res>(UserSeq, friend).ret);

        for (var i = 0; i < Server.Tables.Number("FRIEND_DAILY_DELETE_COUNT"); i++)
        {
            Assert.True(Call<friend.delete_friend_res>(UserSeq, friend).ret);
            Befriend();
        }
        Assert.Equal(RkErrors.ERR_CODE_FRIEND_DAILY_DELETE_COUNT_OVER,
            Assert.Throws<CallError>(() => Call<friend.delete_friend_res>(UserSeq, friend)).Code);
    }

    [Fact]
    public void Players_are_found_by_a_part_of_their_name()
    {
        Assert.Equal(["달래"], Call<friend.search_friend_list_res>(UserSeq, "달래").list!.Select(found => found.USER_NAME));
        Assert.Empty(Call<friend.search_friend_list_res>(UserSeq, "종달").list!);   // players don't find themselves
        Assert.Empty(Call<friend.search_friend_list_res>(UserSeq, "%%").list!);
        Assert.Equal(["달래"], Call<friend.get_recommend_friend_list_res>(UserSeq, new[] { UserSeq, friend, 99L })
            .recommendUserInfoList!.Select(found => found.USER_NAME));
    }

    [Fact]
    public void In_a_guilds_voice_room_the_master_speaks_and_whoever_leaves_the_guild_hears_no_more()
    {
        var room = Server.Store.Use(tx =>
        {
            var guild = GuildList.Found(tx.GetPlayer(UserSeq), "종달길드", Guild.OpenToAll);
            GuildList.Join(guild, tx.GetPlayer(friend));
            return GuildRecords.VoiceTag(guild).Replace("-", "");
        });
        var third = Local.CreatePlayer("third", "솔이");
        Assert.Throws<CallError>(() => Call<voiceroom.join_res>(third, room, true));
        Call<voiceroom.join_res>(UserSeq, room, true);
        Assert.Equal([true, false], Call<voiceroom.join_res>(friend, room, true).seats!.OrderBy(seat => seat.USER_SEQ)
            .Select(seat => seat.SPEAK));
        Assert.False(Call<voiceroom.set_speak_res>(friend, true).ret);
        Server.Store.Use(tx => GuildList.Leave(tx.GetPlayer(friend)));
        Assert.Equal([UserSeq], Server.Store.Use(tx => tx.All<VoiceSeat>().Keys()));
    }
}
