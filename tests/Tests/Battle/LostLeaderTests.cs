using Larkfield.LocalWorld;

namespace Larkfield.Tests.Battle;

/// <summary>Tests who leads a party whose leader has lost the connection or signed out. All members are real sockets.</summary>
public sealed class LostLeaderTests : ConnectedTest
{
    readonly BareClient leaderClient, secondClient, thirdClient;
    readonly long leader, second, third;

    public LostLeaderTests()
    {
        ((leaderClient, leader), (secondClient, second), (thirdClient, third)) = (SignIn("하나"), SignIn("두리"), SignIn("세나"));
        foreach (var (client, userSeq) in new[] { (secondClient, second), (thirdClient, third) })
        {
            Assert.Equal(0, leaderClient.Try("party.invite_user", $"[{userSeq}]"));
            Assert.Equal(0, client.Try("party.join_party", $"[\"{Of(leader, player => player.Get<PartyMembership>().PartySeq)}\"]"));
        }
    }

    long Leader => Of(third, player => player.Party()!.Leader);

    T Of<T>(long userSeq, Func<Player, T> read) => World.Server.Store.Use(tx => read(tx.GetPlayer(userSeq)));

    void Pass(int seconds)
    {
        for (; seconds > 0; seconds--)
        {
            Time.Advance(TimeSpan.FromSeconds(1));
            Battles.UpdateWorld();
        }
    }

    // Ends the socket as a killed program does, and waits until the others see the player as away.
    void Vanish(BareClient client, long userSeq)
    {
        client.Dispose();
        WaitFor(userSeq, isPresent: false);
    }

    void Return(BareClient client, long userSeq)
    {
        client.Connect().SendResyn();
        client.ReadUntil(BareClient.ResynAck);
        WaitFor(userSeq, isPresent: true);
    }

    void WaitFor(long userSeq, bool isPresent) => Patience.Until(() =>
    {
        Pass(1);
        return Of(userSeq, player => player.IsPresent) == isPresent;
    });

    static List<long> NewLeaders(BareClient client) => Pushes(client, "PARTY_UPDATED")
        .FindAll(push => push.GetProperty("Msg").GetString() == "CHANGE_MANAGER")
        .ConvertAll(push => push.GetProperty("LongValue").GetInt64());

    [Fact]
    public void A_leader_who_is_gone_for_two_minutes_is_replaced_by_who_is_there_and_returns_as_a_member()
    {
        Vanish(secondClient, second);
        Vanish(leaderClient, leader);
        Pass(Absences.Longest - 5);
        Return(leaderClient, leader);
        Pass(Absences.Longest);
        Assert.Equal(leader, Leader);
        Assert.Empty(NewLeaders(thirdClient));

        Vanish(leaderClient, leader);
        Pass(Absences.Longest - 5);
        Assert.Equal(leader, Leader);
        Pass(5);
        Assert.Equal(third, Leader);
        Assert.Equal([third], NewLeaders(thirdClient));
        Assert.True(Of(third, player => player.Apply(new("TEST", 1, 1101, 4), isDirect: true)));

        Return(leaderClient, leader);
        SignIn("두리", second);
        Pass(5);
        Assert.Equal((third, 3), (Leader, Of(leader, player => player.Party()!.Members.Count)));
        Assert.Equal([third], NewLeaders(leaderClient));
    }

    [Fact]
    public void A_search_waits_a_moment_for_who_is_gone_and_then_ends_for_all()
    {
        void Search() => Assert.True(Of(leader, player => player.Apply(new("TEST", 1, 1101, 4), isDirect: true)));
        bool IsWaiting() => Of(leader, player => player.IsWaitingFor("TEST", 1));
        Vanish(thirdClient, third);
        Search();
        Pass(5);
        Assert.Equal((true, null), (IsWaiting(), Of(leader, player => player.Match())));
        Return(thirdClient, third);
        Pass(1);
        Assert.NotNull(Of(third, player => player.Match()));

        Of(leader, player =>
        {
            player.CancelMatch("TEST", 1);
            return true;
        });
        Vanish(thirdClient, third);
        Search();
        Pass(20);
        Assert.False(IsWaiting());
        Assert.Equal("세나", Pushes(secondClient, "MATCH_CANCELED")[^1].GetProperty("Msg").GetString());
        Search();
        Pass(1);
        Assert.Equal([leader, second], Of(leader, player => player.Match()!.Players.ToList()));
    }

    [Fact]
    public void Nobody_asks_a_leader_who_is_gone_to_join_his_party()
    {
        var (stranger, _) = SignIn("나그네");
        Vanish(leaderClient, leader);
        Assert.Equal(RkErrors.ERR_CODE_PARTY_LOG_OUT,
            stranger.Try("party.join_party_by_ads", $"[\"{Of(third, player => player.Party()!.Id)}_1002\"]"));
    }

    [Fact]
    public void If_all_are_gone_for_long_the_first_to_return_leads()
    {
        foreach (var (client, userSeq) in new[] { (leaderClient, leader), (secondClient, second), (thirdClient, third) })
            Vanish(client, userSeq);
        Pass(Absences.Longest);
        Assert.Equal(leader, Leader);
        SignIn("두리", second);
        Pass(1);
        Assert.Equal(second, Leader);
    }

    [Fact]
    public void A_leader_who_signs_out_is_replaced_at_once_but_not_by_who_is_gone()
    {
        Vanish(secondClient, second);
        Of(leader, player =>
        {
            player.GoOffline();
            return true;
        });
        Assert.Equal(third, Leader);
        Assert.Equal(RkErrors.ERR_CODE_PARTY_LOG_OUT, thirdClient.Try("party.change_manager", $"[{second}]"));
    }
}
