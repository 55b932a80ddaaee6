using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Social;

/// <summary>Tests friends and parties using clicks. Screenshots are saved to build/pictures.</summary>
public sealed class FriendPlayTests : CompanyPlayTest
{
    const string Window = "FriendsInfo/Window/";

    static FriendDataManager Friends => MainDataManager.getFriendDataManager()!;

    void Tap(string path)
    {
        PlayUntil(() => Shown(path) != null, path);
        Play(0.3);
        Click(path);
        Play(0.5);
    }

    [Fact]
    public void A_request_is_accepted_and_the_friend_comes_goes_and_is_whispered_to()
    {
        EnterWithFriend();
        Server.Call<friend.request_friend_res>(friend, UserSeq);
        PlayUntil(() => CountChecker.getCount("FRIEND_REQUESTED_CNT") == 1, "request");
        Play(0.5);
        Picture("friends-hud");
        Tap("Field/BottomLeft/Buttons/Friends");
        Tap(Window + "AskedTab");
        Picture("friends-asked");
        Tap(Window + "Asked/List/View/Grid/FriendAskedSlot/Accept");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Friends.getFriendListByStatus("BOTH").Count == 1, "friend");
        Assert.Equal(0, CountChecker.getCount("FRIEND_REQUESTED_CNT"));
        Tap(Window + "FriendTab");
        Picture("friends-list");
        Tap(Window + "Friends/List/View/Grid/FriendSlot/MayGreet/Greet");
        PlayUntil(() => Shown(Window + "Friends/List/View/Grid/FriendSlot/Greeted") != null, "no second point today");
        Assert.Null(Shown(Window + "Friends/List/View/Grid/FriendSlot/MayGreet/Greet"));
        Assert.Equal(1, Friends.getOnlineFriendCnt());
        Server.Store.Use(tx => tx.GetPlayer(friend).GoOffline());
        PlayUntil(() => Friends.getOnlineFriendCnt() == 0, "farewell");
        Server.Store.Use(tx => tx.GetPlayer(friend).GoOnline());
        PlayUntil(() => Friends.getOnlineFriendCnt() == 1, "return");

        Tap(Window + "Friends/List/View/Grid/FriendSlot/Face");
        PlayUntil(() => Shown("UserDetailPopup") != null, "details");
        Play(0.5);
        Picture("friends-details");
        Tap("UserDetailPopup/Window/Actions/Whisper/On");
        PlayUntil(() => Shown("ChatRoot/Window/Whisper") != null, "chat");
        Play(0.5);
        Picture("friends-whisper");
        Assert.Null(Shown("FriendsInfo"));
        Click("ChatRoot/Window/Whisper/Input");
        TypeHangul("안녕");
        Click("ChatRoot/Window/Whisper/Send");
        Play(0.5);
        var said = MainDataManager.getChatDataManager()!.LastMsg!;
        Assert.Equal(("W", "안녕"), (said.CHANNEL, said.MESSAGE));
    }

    [Fact]
    public void The_list_of_friends_keeps_its_place_when_one_of_them_changes()
    {
        EnterWithFriend();
        foreach (var other in Enumerable.Range(0, 8).Select(i => Outside.CreatePlayer($"friend{i}", $"친구{i}")).Append(friend))
        {
            Server.Call<friend.request_friend_res>(other, UserSeq);
            Server.Call<friend.accept_friend_res>(UserSeq, other);
        }
        Tap("Field/BottomLeft/Buttons/Friends");
        PlayUntil(() => Friends.getFriendListByStatus("BOTH").Count == 9, "friends");
        Play(1);
        var view = Shown(Window + "Friends/List/View")!.GetComponent<ScrollView>()!;
        view.MoveRelative(new(0, 200, 0));
        var place = view.Transform.LocalPosition;
        Server.Store.Use(tx => tx.GetPlayer(friend).GoOffline());
        PlayUntil(() => Friends.getOnlineFriendCnt() == 0, "farewell");
        Picture("friends-place");
        Assert.Equal(place, view.Transform.LocalPosition);
    }

    [Fact]
    public void A_request_can_be_withdrawn_while_it_waits_for_its_answer()
    {
        const string Ask = Window + "Search/List/View/Grid/FriendFoundSlot/Ask";
        EnterWithFriend();
        Tap("Field/BottomLeft/Buttons/Friends");
        Tap(Window + "SearchTab");
        Friends.SearchFriendList("달래");
        Tap(Ask);
        Tap("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Friends.getFriendListByStatus("REQUEST").Count == 1, "request");
        Picture("friends-found-asked");
        Assert.Null(Shown(Ask));
        Tap(Window + "SentTab");
        Picture("friends-sent");
        Tap(Window + "Sent/List/View/Grid/FriendSentSlot/Withdraw");
        Tap("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => Friends.getFriendListByStatus("REQUEST").Count == 0, "withdrawal");
        PlayUntil(() => Shown(Window + "Sent/Empty") != null, "empty list");
    }

    [Fact]
    public void A_party_shows_its_members_and_its_leader_hands_over()
    {
        EnterWithFriend();
        Server.Call<party.invite_user_res>(UserSeq, friend);
        var own = Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<PartyMembership>().PartySeq);
        Server.Call<party.join_party_res>(friend, $"{own}");
        PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY?.MEMBERS?.Length == 2, "party");
        Server.Store.Use(tx => tx.GetPlayer(friend).Admit(1001, 1, beside: UserSeq));
        Server.Battles.Embody(friend);
        Play(3);
        Picture("party-hud");
        const string Channels = "ChannelPopup/Window/List/View/Table/";
        PopupManager.showPopup("ChannelPopup");
        PlayUntil(() => Shown(Channels + "Party/Caption") != null && Shown(Channels + "Heading") != null, "captions");
        Play(0.5);
        Picture("party-channels");
        Server.Store.Use(tx => tx.GetPlayer(friend).Stage = 1002);
        PopupManager.close(isAll: true);
        PopupManager.showPopup("ChannelPopup");
        Play(0.8);
        Picture("party-channels-elsewhere");
        Assert.True(Shown(Channels + "Party/Caption") == null && Shown(Channels + "Heading") == null);
        PopupManager.close(isAll: true);
        Server.Store.Use(tx => tx.GetPlayer(friend).Stage = 1001);
        VLTabManager.setTabMenu("FRIENDS", "PARTY");
        PopupManager.showPopup("FriendsInfo");
        Play(0.8);
        Picture("party-page");
        Assert.Equal([friend], Server.Call<user.get_recommend_channel_list_res>(UserSeq, 1001).list![0].PARTY_USER_LIST!);
        Tap(Window + "Party/Info/Menu/Door/Join");
        PlayUntil(() => Shown(Window + "Party/Info/Menu/Door/Join/Open") != null, "open party");
        Server.Store.Use(tx => tx.GetPlayer(friend).Grant(Goods.Exp(5_000), new("TEST")));
        var level = Server.Store.Use(tx => tx.GetPlayer(friend).MainHero!.Level);
        PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY!.MEMBERS!.Any(member => member.DETAIL_DP == $"Lv. {level}"), "new level");
        var other = Shown(Window + "Party/Info/List/View/Grid")!.Children.First(
            slot => slot.GetComponent<DataMapper>()!.data is rk.PartyUserInfo { IS_USER: false });
        other.Name = "Other";
        Tap(Window + "Party/Info/List/View/Grid/Other/Others/OutOfModes/Leading/HandOver");
        PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY?.MANAGER == friend, "other leader");
        Play(0.5);
        Picture("party-handed-over");
        Assert.Null(Shown(Window + "Party/Info/Menu/Door/Join"));
        Server.Call<party.change_manager_res>(friend, UserSeq);   // the open window must follow
        PlayUntil(() => Shown(Window + "Party/Info/Menu/Door/Join") != null && Shown(Window + "Party/Info/List/View/Grid")!
            .Children.Any(slot => slot.Find("Others/OutOfModes/Leading") is { ActiveInHierarchy: true }), "leader's buttons");
        Tap(Window + "Party/Info/Menu/Leave");
        PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY == null, "end");
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_companion_is_followed_into_another_stage(int channel)
    {
        EnterWithParty();
        Server.Store.Use(tx => tx.GetPlayer(friend).Admit(1002, channel));
        Server.Battles.Embody(friend);
        Follow();
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_IDX == 1002 && IsInField, "meadow", seconds: 240);
        if (channel != 1)
        {
            Tap("NormalConfirmPopup/Body/Window/Ok");   // the question whether to change the channel
            PlayUntil(() => MainDataManager.userInfoMgr!.getCurrentChannel() == channel && IsInField, "channel");
        }
        // heroes without a client are removed from an empty field, so add the friend again
        Server.Store.Use(tx => tx.GetPlayer(friend).Admit(1002, channel));
        Server.Battles.Embody(friend);
        PlayUntil(() => Server.Battles.HeroOf(friend) is { } other && ServerHero.GapTo(other) < 5000, "friend", seconds: 120);
        Picture("party-followed");
    }

    [Fact]
    public void A_companion_is_followed_into_another_stage_and_channel_though_no_path_leads_there()
    {
        EnterWithParty();
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(1004, 2)));
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_IDX == 1004 && IsInField, "ferry");
        Follow();
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_IDX == 1001 && IsInField, "town");
        Assert.Equal(1, MainDataManager.userInfoMgr!.getCurrentChannel());
    }

    void EnterWithParty()
    {
        EnterWithFriend();
        Server.Store.Use(tx => QuestStates.OpenAll(tx.GetPlayer(UserSeq)));
        Server.Call<party.invite_user_res>(UserSeq, friend);
        var own = Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<PartyMembership>().PartySeq);
        Server.Call<party.join_party_res>(friend, $"{own}");
        PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY?.MEMBERS?.Length == 2, "party");
    }

    // Clicks "follow" in the party's window.
    void Follow()
    {
        VLTabManager.setTabMenu("FRIENDS", "PARTY");
        PopupManager.showPopup("FriendsInfo");
        Play(0.8);
        Shown(Window + "Party/Info/List/View/Grid")!.Children.First(
            slot => slot.GetComponent<DataMapper>()!.data is rk.PartyUserInfo { IS_USER: false }).Name = "Other";
        Tap(Window + "Party/Info/List/View/Grid/Other/Others/OutOfModes/Follow");
        PopupManager.close(isAll: true);
    }
}
