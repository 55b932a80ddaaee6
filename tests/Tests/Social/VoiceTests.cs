using Larkfield.LocalWorld;
using RC;

namespace Larkfield.Tests.Social;

/// <summary>Tests voice chat rooms using clicks. Screenshots are saved to build/pictures.</summary>
public sealed class VoiceTests : CompanyPlayTest
{
    const string Page = "VoiceTalkPopup/Window/Party/";

    static VoiceTalkDataManager Voices => MainDataManager.getVoiceTalkDataManager()!;
    static VoiceTalkType Room => VoiceTalkDataManager.currentTalkRoom.talkType;

    VoiceSeat? Seat(long userSeq) => Server.Store.Use(tx => tx.Find<VoiceSeat>(userSeq));

    void JoinParty()
    {
        Server.Call<party.invite_user_res>(UserSeq, friend);
        var own = Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<PartyMembership>().PartySeq);
        Server.Call<party.join_party_res>(friend, $"{own}");
        PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY?.MEMBERS?.Length == 2, "party");
    }

    void ClickRow(int number, string button)
    {
        Shown(Page + "List/View/Grid")!.Children.ElementAt(number).Name = "Wanted";
        Click(Page + "List/View/Grid/Wanted/" + button);
    }

    string PartyId => MainDataManager.partyMgr!.CURRENT_PARTY!.PARTY_ID!;

    [Fact]
    public void The_panel_leads_into_the_partys_room_and_shows_who_is_there()
    {
        EnterWithFriend();
        JoinParty();
        Play(1);
        Assert.Equal(VoiceTalkType.None, Room);   // joining a party must not start voice chat
        VLTabManager.setTabMenu("FRIENDS", "PARTY");
        PopupManager.showPopup("FriendsInfo");
        Play(0.8);
        Picture("party-page");
        Click("FriendsInfo/Window/Party/Info/Voice");
        Play(0.8);
        Picture("voice-outside");
        Assert.Equal("입장", Read(Page + "Action/Text"));
        Click(Page + "Action");
        PlayUntil(() => Room == VoiceTalkType.Party, "room");
        PlayUntil(() => Shown("NormalAlertPopup2") != null, "notice");
        Play(0.3);
        Picture("voice-notice");
        Click("NormalAlertPopup2/Body/Window/Ok");
        Server.Call<voiceroom.join_res>(friend, PartyId, true);
        PlayUntil(() => Voices.getPartyVoiceTalkProfileList().Count == 2, "friend");
        Play(0.5);
        Picture("voice-room");
        Assert.Equal(2, Shown(Page + "List/View/Grid")!.Children.Count(row => row.ActiveSelf));
        Assert.Equal("퇴장", Read(Page + "Action/Text"));
        Assert.Equal(["종달새", "달래"], Voices.getPartyVoiceTalkProfileList().Select(row => row.USER_NAME));

        Assert.True(Seat(UserSeq)!.Speaks);
        ClickRow(0, "Own/Switch");
        PlayUntil(() => !Seat(UserSeq)!.Speaks, "silence");
        Play(0.3);
        ClickRow(1, "Other/Mute");
        Assert.False(Voices.getPartyVoiceTalkProfileList()[1].TALK_STATE);
        Assert.True(Seat(friend)!.Speaks);   // The friend is only muted on this player's device, and can still speak.
        Play(0.3);
        Picture("voice-muted");
        Click(Page + "Action");
        PlayUntil(() => Room == VoiceTalkType.None, "way out");
        Assert.Null(Seat(UserSeq));

        Click(Page + "Action");
        PlayUntil(() => Room == VoiceTalkType.Party, "room again");
        Voices.setMuteVoiceTalkUser(Voices.getVoiceTalkProfile($"{friend}"));   // switches the friend's sound on again
        Play(0.5);
        PopupManager.close(isAll: true);
        Play(0.5);
        Picture("voice-hud");
        Assert.NotNull(Shown("Field/TopLeft/Party/PartyHudSlot/Voice/Heard/Quiet"));
    }

    [Fact]
    public void With_the_option_a_party_brings_its_room_and_a_kick_amid_the_joining_leaves_none()
    {
        EnterWithFriend();
        OptionController.VoiceTalkAutoJoin = true;
        Server.Call<party.invite_user_res>(friend, UserSeq);
        var theirs = $"{Server.Store.Use(tx => tx.GetPlayer(friend).Get<PartyMembership>().PartySeq)}";
        var held = new TaskCompletionSource();
        Server.Switches.Next(new() { Method = "voiceroom.join", After = held.Task });
        IsReplyHeldBack = true;
        Server.Call<party.join_party_res>(UserSeq, theirs);
        PlayUntil(() => Voices.voiceTalkTryToJoin && Seat(UserSeq) != null, "request");
        Server.Call<party.kick_user_res>(friend, UserSeq);
        PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY == null, "farewell");
        held.SetResult();
        IsReplyHeldBack = false;
        PlayUntil(() => !Voices.voiceTalkTryToJoin, "answer");
        Play(1);
        Assert.Equal((VoiceTalkType.None, VoiceTalkType.None), (Room, VoiceTalkDataManager.requestTalkRoom.talkType));
        Assert.Null(Seat(UserSeq));

        JoinParty();
        PlayUntil(() => Room == VoiceTalkType.Party, "room");
        Assert.Equal(PartyId, Seat(UserSeq)!.Tag);
        Assert.Throws<CallError>(() => Server.Call<voiceroom.join_res>(Outside.CreatePlayer("stranger", "솔이"), PartyId, true));
        Server.Call<party.leave_party_res>(friend);
        PlayUntil(() => Room == VoiceTalkType.None, "end");
    }

    [Fact]
    public void The_room_outlives_a_nap_but_the_microphone_no_headset_and_nothing_outlives_the_session()
    {
        EnterWithFriend();
        OptionController.VoiceTalkAutoJoin = true;
        JoinParty();
        PlayUntil(() => Room == VoiceTalkType.Party, "room");
        Voices.LeaveAfterSoftClosing();
        Assert.Equal(VoiceTalkType.None, Room);
        Voices.CheckLeavedVoiceTalkRoom();
        Assert.Equal(VoiceTalkType.Party, Room);

        Voices.LeaveAfterSoftClosing();
        Server.Call<voiceroom.leave_res>(UserSeq);
        Server.Push(new("VOICE_ROOM", ""), UserSeq);
        PlayUntil(() => Room == VoiceTalkType.Party && Seat(UserSeq) is { Speaks: true }, "the same room again");

        Answers.Script("GetisHeadsetPlug", new() { ["code"] = 1 });
        SDKManager.instance!.vlNativeMgr!.ReceiveHeadsetPlug("false");
        PlayUntil(() => !Seat(UserSeq)!.Speaks, "silence");
        Assert.False(Voices.getUserSpeakVoiceTalk());

        MainDataManager.instance!.Disconnect(isMovePrevScene: true);
        Until(() => Room == VoiceTalkType.None && Seat(UserSeq) == null, "end");
    }
}
