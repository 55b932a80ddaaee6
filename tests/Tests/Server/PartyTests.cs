using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Server;

/// <summary>Tests the server's rules for parties.</summary>
public sealed class PartyTests : WorldTest
{
    readonly long friend, stranger;

    public PartyTests()
    {
        friend = Local.CreatePlayer("friend", "달래");
        stranger = Local.CreatePlayer("stranger", "솔이");
        foreach (var player in (long[])[UserSeq, friend, stranger])
            Server.Store.Use(tx => tx.GetPlayer(player).GoOnline());
    }

    T Call<T>(long userSeq, params object?[] arguments) where T : struct => Server.Call<T>(userSeq, arguments);

    rk.PartyInfo PartyOf(long userSeq) => Call<party.get_party_res>(userSeq)._0!;

    string Invite(long inviter, long guest)
    {
        Call<party.invite_user_res>(inviter, guest);
        return Server.Store.Use(tx => $"{tx.GetPlayer(inviter).Get<PartyMembership>().PartySeq}");
    }

    static int Refusal(Action call) => Assert.Throws<CallError>(call).Code;

    [Fact]
    public void An_invitation_is_for_one_and_for_a_while_and_makes_a_party_once_accepted()
    {
        var id = Invite(UserSeq, friend);
        Assert.Null(PartyOf(UserSeq).PARTY_ID);   // The party doesn't exist until somebody accepts.
        Assert.Equal(RkErrors.ERR_CODE_PARTY_EXPIRED_INVITE, Refusal(() => Call<party.join_party_res>(stranger, id)));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_EXPIRED_INVITE,
            Refusal(() => Call<party.get_invited_party_info_res>(stranger, id, UserSeq)));
        Assert.Contains("종달새", Call<party.get_invited_party_info_res>(friend, id, UserSeq)._0);
        Time.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_EXPIRED_INVITE, Refusal(() => Call<party.join_party_res>(friend, id)));

        Invite(UserSeq, friend);
        var returned = Invite(friend, UserSeq);
        var other = Invite(stranger, friend);
        Assert.True(Call<party.join_party_res>(friend, id)._0);
        Assert.True(Call<party.join_party_res>(UserSeq, returned)._0);   // he is already with the friend who has invited him
        Assert.Equal(RkErrors.ERR_CODE_PARTY_HAVE, Refusal(() => Call<party.join_party_res>(friend, other)));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_HAVE, Refusal(() => Call<party.join_party_res>(friend, returned)));
        Assert.Equal((id, UserSeq, 2), (PartyOf(friend).PARTY_ID, PartyOf(friend).MANAGER, PartyOf(friend).MEMBERS!.Length));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_ALREADY_PARTY_MEMBER, Refusal(() => Invite(stranger, friend)));
    }

    [Fact]
    public void Only_the_leader_invites_expels_and_hands_over_and_a_party_of_one_is_none()
    {
        var id = Invite(UserSeq, friend);
        Call<party.join_party_res>(friend, id);
        Assert.Equal(RkErrors.ERR_CODE_PARTY_NO_MANAGER, Refusal(() => Invite(friend, stranger)));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_NO_MANAGER, Refusal(() => Call<party.kick_user_res>(friend, UserSeq)));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_NO_MEMBER, Refusal(() => Call<party.kick_user_res>(UserSeq, stranger)));

        Call<party.join_party_by_ads_res>(stranger, $"{id}_1002");
        Assert.True(Call<party.enlist_user_in_party_res>(UserSeq, id, stranger)._0);
        Assert.False(Call<party.enlist_user_in_party_res>(UserSeq, id, stranger)._0);
        Call<party.change_manager_res>(UserSeq, friend);
        Call<party.kick_user_res>(friend, UserSeq);
        Assert.Equal((null, friend), (PartyOf(UserSeq).PARTY_ID, PartyOf(stranger).MANAGER));

        Call<party.leave_party_res>(friend);
        Server.Store.Use(tx => tx.GetPlayer(friend).GoOffline());
        Assert.Null(PartyOf(stranger).PARTY_ID);
        Assert.Equal(RkErrors.ERR_CODE_PARTY_NO_PARTY, Refusal(() => Call<party.leave_party_res>(stranger)));
        Assert.Equal(RkErrors.ERR_CODE_PARTY_LOG_OUT, Refusal(() => Invite(stranger, friend)));
    }

    [Theory]
    [InlineData(1001, 1, true, false)]
    [InlineData(1001, 2, false, true)]
    [InlineData(1002, 2, true, false)]   // the way there leads to a channel anyway
    [InlineData(1301, 2, true, false)]   // the wood of the two realms, which isn't on the map
    public void A_member_is_followed_into_another_channel_only_within_the_same_stage(
        int stageIdx, int channel, bool isFollowed, bool isElsewhere)
    {
        Call<party.join_party_res>(friend, Invite(UserSeq, friend));
        Server.Store.Use(tx =>
        {
            QuestStates.OpenAll(tx.GetPlayer(UserSeq));
            tx.GetPlayer(UserSeq).MainHero!.Level = 20;
            tx.GetPlayer(UserSeq).Admit(1001, 1);
            tx.GetPlayer(friend).Admit(stageIdx, channel);
        });
        var reply = Call<party.follow_user_res>(UserSeq, friend);
        Assert.Equal((isFollowed, stageIdx, channel, isElsewhere), (reply.result, reply.stageIdx, reply.chNum, reply.diffCh));
        Assert.True(Call<user.follow_enter_res>(UserSeq, friend)._0);
    }

    [Fact]
    public void Who_signs_out_has_two_minutes_to_come_back()
    {
        Call<party.join_party_res>(friend, Invite(UserSeq, friend));
        void Sign(bool isIn) => Server.Store.Use(tx =>
        {
            if (isIn)
                tx.GetPlayer(UserSeq).GoOnline();
            else
                tx.GetPlayer(UserSeq).GoOffline();
        });
        foreach (var (seconds, isLeft) in ((int, bool)[])[(110, false), (110, false), (130, true)])
        {
            Sign(isIn: false);
            Assert.Equal([false, true], PartyOf(friend).MEMBERS!.Select(member => member.USER_INFO!.IS_ONLINE));
            Assert.Equal(RkErrors.ERR_CODE_PARTY_LOG_OUT, Refusal(() => Call<party.follow_user_res>(friend, UserSeq)));
            Time.Advance(TimeSpan.FromSeconds(seconds));
            Server.Battles.UpdateWorld();
            Assert.Equal(isLeft, PartyOf(friend).PARTY_ID == null);
            Sign(isIn: true);
        }
    }

    [Fact]
    public void Who_was_put_out_of_a_party_open_to_all_or_leaves_it_soon_comes_back_by_invitation_only()
    {
        var id = Invite(UserSeq, friend);
        Call<party.join_party_res>(friend, id);
        Call<party.change_auto_join_res>(UserSeq);
        Assert.True(Call<party.join_party_by_ads_res>(stranger, $"{id}_1002")._0);
        Call<party.kick_user_res>(UserSeq, stranger);
        Assert.NotEqual(0, Refusal(() => Call<party.join_party_by_ads_res>(stranger, $"{id}_1002")));
        Assert.NotEqual(0, Refusal(() => Call<party.join_party_res>(stranger, id)));
        Assert.Equal(2, PartyOf(UserSeq).MEMBERS!.Length);
        Invite(UserSeq, stranger);
        Assert.True(Call<party.join_party_res>(stranger, id)._0);
        Call<party.leave_party_res>(stranger);
        Assert.NotEqual(0, Refusal(() => Call<party.join_party_by_ads_res>(stranger, $"{id}_1002")));
        Time.Advance(TimeSpan.FromMinutes(1));
        Assert.True(Call<party.join_party_by_ads_res>(stranger, $"{id}_1002")._0);
        Time.Advance(TimeSpan.FromMinutes(1));
        Call<party.leave_party_res>(stranger);   // This time it may have been a mistake.
        Assert.True(Call<party.join_party_by_ads_res>(stranger, $"{id}_1002")._0);
    }

    [Fact]
    public void Nobody_is_asked_again_and_again()
    {
        var id = Invite(UserSeq, friend);
        Assert.Equal(RkErrors.ERR_CODE_PARTY_IN_BUSY, Refusal(() => Invite(UserSeq, friend)));
        Call<party.refuse_party_res>(friend, id, 0);
        Time.Advance(TimeSpan.FromSeconds(15));
        // The friend has refused, so the same player can't ask again yet.
        Assert.Equal(RkErrors.ERR_CODE_PARTY_IN_BUSY, Refusal(() => Invite(UserSeq, friend)));
        // The refusal only applies to the player who asked, so another player can still invite the friend.
        Invite(stranger, friend);
        Time.Advance(TimeSpan.FromSeconds(60));
        Invite(UserSeq, friend);
        Call<party.join_party_res>(friend, id);

        Call<party.join_party_by_ads_res>(stranger, $"{id}_1002");
        Call<party.reject_request_res>(UserSeq, id, stranger);
        Assert.Equal(RkErrors.ERR_CODE_PARTY_IN_BUSY, Refusal(() => Call<party.join_party_by_ads_res>(stranger, $"{id}_1002")));
        Call<party.kick_user_res>(UserSeq, friend);
        Invite(UserSeq, friend);   // A player who has been in the party can be invited again at once.
    }
}
