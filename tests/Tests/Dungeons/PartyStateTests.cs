using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the client's handling of parties, with scripted server replies.</summary>
public sealed class PartyStateTests : GameTest
{
    static PartyDataManager Parties => MainDataManager.getPartyDataManager()!;

    public PartyStateTests()
    {
        SettingProvider.GlobalSetting.PARTY_REQUEST_COOLTIME = 10;
        SettingProvider.GlobalSetting.PARTY_REJECTED_COOLTIME = 60;
    }

    // Returns the data of a party whose leader is player 2.
    static string PartyJson(string id, string name) => VLJson.ToJson(new rk.PartyInfo
    {
        PARTY_ID = id, PARTY_NAME = name, MANAGER = 2,
        MEMBERS = [Member(2), Member(3)],
    });

    static rk.PartyUserInfo Member(long seq) => new()
    {
        UserInfo = new() { USER_SEQ = seq }, UnitInfo = new() { USER_SEQ = seq, hero = new() { HERO_NAME_S = "하람" } },
    };

    void Invite(string id, string name)
    {
        Parties.GetInvitedParty(id, 2);
        Server.Answer("party.get_invited_party_info", $"\"_0\":{VLJson.ToJson(PartyJson(id, name))}");
    }

    void LoadParty(string party)
    {
        Parties.loadPartyInfo();
        Server.Answer("party.get_party", $"\"_0\":{party}");
    }

    [Fact]
    public void Two_invitations_at_once_are_asked_one_after_the_other_and_both_answered()
    {
        Invite("11", "달래");
        Invite("12", "솔이");
        Step(10);
        Assert.Equal("<달래>님이 파티에 초대하였습니다", Read("TimerConfirmPopup2/Body/Message"));
        Click("TimerConfirmPopup2/Body/Window/Ok");
        Assert.Equal("party.join_party 11", Server.Calls[^1]);
        Step(30);
        Assert.Equal("<솔이>님이 파티에 초대하였습니다", Read("TimerConfirmPopup2/Body/Message"));
        for (var i = 0; i < 60; i++)
            Step(6, 0.1);   // The player doesn't answer the invitation before its time limit ends.
        Assert.Equal("party.refuse_party 12 1", Server.Calls[^1]);
        Assert.Single(Server.Calls, call => call.StartsWith("party.refuse_party", StringComparison.Ordinal));
    }

    [Fact]
    public void An_invitation_that_a_change_of_the_field_closes_is_asked_again()
    {
        Invite("11", "달래");
        Step(10);
        PopupManager.close(isAll: true);
        Step(30);
        Assert.DoesNotContain(Server.Calls, call => call.StartsWith("party.refuse_party", StringComparison.Ordinal));
        Click("TimerConfirmPopup2/Body/Window/Ok");
        Assert.Equal("party.join_party 11", Server.Calls[^1]);

        Step(30);
        Invite("12", "솔이");
        Step(10);
        PopupManager.close(isAll: true);
        Step(1, 20);   // The next level loads so long that the server wouldn't accept the answer any more.
        Step();
        Assert.Equal("party.refuse_party 12 1", Server.Calls[^1]);
    }

    [Fact]
    public void An_invitation_does_not_come_back_over_the_end_of_the_session()
    {
        Invite("11", "달래");
        Step(10);
        MainDataManager.ReceivedPushMessage(new() { Type = "DUPLICATE_LOGIN" });
        Step(30);
        Assert.Equal("NetworkAlertPopup", Assert.Single(PopupManager.list).Name);
    }

    [Fact]
    public void Who_accepts_but_cant_come_hasnt_declined()
    {
        Invite("11", "달래");
        Step(10);
        Click("TimerConfirmPopup2/Body/Window/Ok");
        Server.Answer("party.join_party", "\"_0\":false");
        Assert.Equal("party.refuse_party 11 1", Server.Calls[^1]);
    }

    [Fact]
    public void Two_who_have_invited_each_other_need_only_one_answer()
    {
        Invite("11", "달래");
        Step(10);
        LoadParty(PartyJson("12", "종달새"));
        Click("TimerConfirmPopup2/Body/Window/Ok");
        Assert.DoesNotContain("party.join_party 11", Server.Calls);
    }

    [Fact]
    public void Who_has_declined_is_left_in_peace_for_a_while()
    {
        MainDataManager.instance!.IsLoadedUIDefault = true;
        Assert.True(Parties.inviteUser(5));
        Assert.True(MainDataManager.IsLoading());   // or the second half of a double click would be told that he is invited already
        Server.Answer("party.invite_user", "\"_0\":true");
        Assert.Equal(("INVITING", 1), (Parties.checkPartyStatus(5), Parties.getCountInviting()));
        Parties.requestRefused(5, true);
        Assert.Equal(("REFUSED", 0), (Parties.checkPartyStatus(5), Parties.getCountInviting()));
        Assert.False(Parties.inviteUser(5));
        SettingProvider.GlobalSetting.PARTY_REJECTED_COOLTIME = -1;
        Assert.Equal("INVITE", Parties.checkPartyStatus(5));
    }

    [Fact]
    public void The_mode_party_goes_first_and_keeps_a_leaver_only_while_the_own_party_does()
    {
        var updates = 0;
        Parties.onPartyUpdated += () => updates++;
        LoadParty("{\"PARTY_ID\":\"\"}");
        Assert.Equal((0, false), (updates, Parties.InParty(false)));
        LoadParty(PartyJson("7", "달래"));
        Assert.Equal((1, true, true), (updates, Parties.IsManager(2, true), Parties.IsPartyMember(3, true)));

        Parties.MODE_PARTY = new() { MANAGER = 3, MEMBERS = [Member(3), Member(4)] };
        Assert.Equal((false, true, false), (Parties.IsManager(2, true), Parties.IsManager(3, true), Parties.IsPartyMember(2, true)));
        Assert.Equal([3, 4, 2], Parties.GetMembersEverywhere().ConvertAll(member => member.USER_INFO!.USER_SEQ));
        Parties.RemoveModePartyUser(3);
        Parties.RemoveModePartyUser(4);
        Assert.True(Assert.Single(Parties.getMemberList()!).IS_MODE_LEAVED);
        LoadParty("{\"PARTY_ID\":\"\"}");
        Assert.Empty(Parties.getMemberList()!);
    }
}
