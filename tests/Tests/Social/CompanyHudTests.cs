using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using RC;

namespace Larkfield.Tests.Social;

/// <summary>Tests emotes, chat news, friend recommendations and party invitations by clicking through the HUD.
/// Screenshots are saved to build/pictures.</summary>
public sealed class CompanyHudTests : CompanyPlayTest
{
    const string Friends = "FriendsInfo/Window/";

    static List<rk.ChatMsg> History => [.. MainDataManager.getChatDataManager()!.message_list.ToArray()];

    [Fact]
    public void The_hero_greets_and_sits_by_the_emote_menu()
    {
        EnterWithFriend();
        Click("Field/BottomLeft/Buttons/Emotes");
        Play(0.3);
        Picture("emotes");
        var figure = KBattleScript.s_instance!.getCurrentUnitObject()!.mgoUnit.gameObject!.GetComponentBelow<Animator>()!;
        foreach (var (button, state) in new[] { ("Dance", "Emotion_5"), ("Sit", "Sit_Loop") })
        {
            Click("Field/BottomLeft/Buttons/Emotes/Menu/" + button);
            Play(1.6);
            Picture("emote-" + button);
            Assert.Equal(Animator.StringToHash(state), figure.CurrentState());
        }
        PressBack();
        Assert.Null(World.Find("Emotes/Menu").OrNull());
    }

    [Fact]
    public void Rare_finds_and_adverts_reach_everybody_and_their_names_lead_on()
    {
        EnterWithFriend();
        var sword = Server.Tables.All<rk.Item>().First(item => item is { ITEM_CATEGORY2: "EQUIP", ITEM_GRADE: "LEGENDARY" });
        Server.Store.Use(tx => tx.GetPlayer(friend).Grant(Goods.Item(sword.ITEM_IDX), new("SUMMON")));
        PlayUntil(() => History.Any(line => line.CHANNEL == "ST"), "news");
        Play(0.5);
        Picture("chat-banner");
        Assert.Contains(sword.ITEM_NAME!, History[^1].MESSAGE);

        Server.Call<user.send_advertisement_res>(friend, 1002, "INDIVIDUAL");
        PlayUntil(() => History[^1].CHANNEL == "ADS", "advert");
        // too soon after the previous advertisement
        Assert.Throws<CallError>(() => Server.Call<user.send_advertisement_res>(friend, 1002, "INDIVIDUAL"));
        // the player has no party
        Assert.Throws<CallError>(() => Server.Call<user.send_advertisement_res>(friend, 1002, "PARTY"));
        for (var i = 0; i < 6; i++)
            Server.Store.Use(tx => tx.GetPlayer(friend).Grant(Goods.Item(sword.ITEM_IDX), new("SUMMON")));
        const string box = "Field/BottomLeft/Chat";
        int Height() => (int)Shown(box)!.GetComponent<Widget>()!.height;
        Play(1);
        var small = Height();
        Click(box + "/Plate/More");
        Play(0.5);
        Picture("chat-box-big");
        Assert.True(Height() > small);
        Click(box + "/Plate/Less");
        Play(0.5);
        Picture("chat-box-small");
        Assert.Equal(small, Height());
        Click(box);
        Play(0.8);
        Click("ChatRoot/Window/All");
        Play(0.5);
        Picture("chat-news");
        var rows = Shown("ChatRoot/Window/Lines/Table")!.Children;
        var advert = rows.First(row => row.Name.EndsWith("_ADS", StringComparison.Ordinal));
        advert.Name = "Advert";
        var link = advert.Find("Name")!.GetComponent<BoxCollider>()!;
        link.center = link.center with { X = 92 };   // click on the name, not on the channel before it
        Click("ChatRoot/Window/Lines/Table/Advert/Name");
        PlayUntil(() => Server.Store.Use(tx => tx.Find<Party>(tx.GetPlayer(UserSeq).Get<PartyMembership>().PartySeq)?.Invited
            .ContainsKey(friend)) == true, "invitation");

        var provider = MainDataProvider.getItemProvider()!;
        var panel = Shown("ChatRoot/Window")!.GetComponent<ChatListController>()!;
        panel.ShowPopup(provider.getInfo(sword.ITEM_IDX)!);
        Play(0.6);
        Picture("chat-item");
        panel.ShowPopup(provider.getInfo(Server.Tables.All<rk.Item>().First(item => item.ITEM_CATEGORY2 == "COLLECTION").ITEM_IDX)!);
        Play(0.6);
        Picture("chat-item-collection");
    }

    [Fact]
    public void Who_starts_the_program_again_can_still_roll_for_loot()
    {
        const string roll = "LootPartyRewardSlot/Ask/Buttons/Roll";
        EnterWithFriend();
        Server.Store.Use(tx => DiceRolls.Open(tx, [UserSeq, friend], Goods.Item(13501)));
        PlayUntil(() => Shown(roll) != null, "dice", 5);
        StartProgram();
        SignInAgain();
        PlayUntil(() => Shown(roll) != null, "dice again", 5);
        Play(1);
        Picture("dice-again");
        Click(roll);
        PlayUntil(() => Server.Store.Use(tx => tx.All<DiceRoll>().ToList().Single().Answers.ContainsKey(UserSeq)), "answer", 5);
    }

    [Fact]
    public void People_nearby_are_recommended_and_a_party_is_made_from_the_invite_list()
    {
        EnterWithFriend();
        Server.Store.Use(tx => tx.GetPlayer(friend).Admit(1001, 1, beside: UserSeq));
        Server.Battles.Embody(friend);
        Play(2);
        VLTabManager.setTabMenu("FRIENDS", "SEARCH");
        PopupManager.showPopup("FriendsInfo");
        PlayUntil(() => Shown(Friends + "Search/Empty/Around/List/View/Grid/FriendNearSlot") != null, "stranger");
        Play(0.5);
        Picture("friends-near");
        Click(Friends + "Search/Empty/Around/List/View/Grid/FriendNearSlot/Face");
        Play(0.5);
        Picture("friends-new-face");
        Click("NewFriendInfoPopup/Window/More");
        PlayUntil(() => Shown("UserDetailPopup/Window/Actions/Whisper/On") != null, "details");
        Play(0.5);
        Click("UserDetailPopup/Window/Actions/Whisper/On");
        PlayUntil(() => Shown("ChatRoot/Window/Whisper") != null, "chat");
        Play(0.5);
        Picture("friends-new-face-whisper");
        Assert.Equal(["ChatRoot", "FriendsInfo"], PopupManager.list.ConvertAll(popup => popup.Name));
        Click("ChatRoot/Window/Close");
        Play(0.3);
        Click(Friends + "PartyTab");
        Play(0.5);
        Picture("party-invite-none");
        Click(Friends + "Party/Invite/Make");
        Play(0.5);
        Picture("party-make");
        Click("PartyMakePopup/Window/Ok");
        Play(0.3);
        Click(Friends + "Party/Invite/Input");
        TypeHangul("달래");
        Hold(Key.Enter, 0.1);
        PlayUntil(() => Shown(Friends + "Party/Invite/List/View/Grid/PartyInviteSlot") != null, "found player");
        Play(0.3);
        Picture("party-invite-found");
        Click(Friends + "Party/Invite/List/View/Grid/PartyInviteSlot/Invite");
        var own = "";
        PlayUntil(() => (own = $"{Server.Store.Use(tx => tx.GetPlayer(UserSeq).Get<PartyMembership>().PartySeq)}") != "0",
            "invitation");
        Server.Call<party.join_party_res>(friend, own);
        PlayUntil(() => Shown(Friends + "Party/Info/Menu/Leave") != null, "party page");

        const string companion = "Field/TopLeft/Party/PartyHudSlot";
        PopupManager.close(true);
        PlayUntil(() => Shown(companion) != null, "companion");
        Play(1);
        Click(companion);
        PlayUntil(() => ServerHero.Target is HeroUnit { Sheet.UserSeq: var seq } && seq == friend, "target");
        Click(companion + "/Face");
        PlayUntil(() => Shown("UserDetailPopup") != null, "details");
    }

    [Fact]
    public void A_party_that_seeks_members_stands_in_the_list_and_is_joined_from_it()
    {
        EnterWithFriend();
        var third = Outside.CreatePlayer("third", "솔이");
        Server.Store.Use(tx => tx.GetPlayer(third).GoOnline());
        Server.Call<party.invite_user_res>(friend, third);
        Server.Call<party.join_party_res>(third, PartyOf(friend));
        Server.Call<user.send_advertisement_res>(friend, 1002, "PARTY");
        // joining requires the leader's approval
        Assert.Throws<CallError>(() => Server.Call<party.join_party_res>(UserSeq, PartyOf(friend)));
        Server.Call<party.change_auto_join_res>(friend);
        Play(1);
        VLTabManager.setTabMenu("FRIENDS", "PARTY");
        PopupManager.showPopup("FriendsInfo");
        Play(0.5);
        Click(Friends + "Party/InfoTab");
        const string slot = Friends + "Party/Info/Empty/Open/View/Grid/PartySlot";
        PlayUntil(() => Shown(slot) != null, "party");
        Play(0.5);
        Picture("party-open");
        Click(slot + "/Join");
        Play(0.5);
        Picture("party-join");
        Click("NormalConfirmPopup/Body/Window/Ok");
        PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY?.MEMBERS?.Length == 3, "party of three");
    }

    const string PartyQuestion = "TimerConfirmPopup2";
    const int Talk = 21011, Lesson = 21911, Movie = 21007;

    // Above a scene, the keys are meant for the question: they neither go on with the scene nor skip it.
    [Theory]
    [InlineData(Talk, Key.None)]
    [InlineData(Talk, Key.Enter)]
    [InlineData(Talk, Key.Escape)]
    [InlineData(Lesson, Key.Enter)]
    [InlineData(Lesson, Key.Escape)]
    [InlineData(Movie, Key.Enter)]
    [InlineData(Movie, Key.Escape)]
    public void An_invitation_is_answered_above_a_scene_which_goes_on(int scene, Key key)
    {
        const string question = PartyQuestion;
        var isOver = false;
        EnterWithFriend();
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, scene, () => isOver = true,
            scene == Lesson ? "TUTORIAL" : "END");
        Play(4);
        var line = Line();
        Server.Call<party.invite_user_res>(friend, UserSeq);
        PlayUntil(() => Shown(question) != null, "question", 3);
        Play(0.5);
        Picture($"invited-{scene}");
        Hold(Key.Space, 0.1);
        Hold(Key.Escape, 0.1);   // too early to be meant for the question
        for (var press = 0; press < 2; press++)
        {
            if (scene != Lesson)
                Hold(Key.Enter, 0.1);   // He still reads on, and hasn't noticed the question.
            Assert.NotNull(Shown(question));
            Play(press == 0 ? 1.3 : 1.6);
        }
        if (key == Key.None)
            Click(question + "/Body/Window/Ok");
        else
            Hold(key, 0.1);
        PlayUntil(() => Shown(question) == null, "answer", 1);
        if (key != Key.Escape)
            PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY != null, "party", 3);
        Play(0.5);
        Assert.Equal(key != Key.Escape, MainDataManager.partyMgr!.CURRENT_PARTY != null);
        Assert.Equal((false, line), (isOver, Line()));
        PressBack();
        Play(1);
        Assert.True(isOver || Shown("TutorialClosePopup") != null);   // The key now skips the scene, or asks whether to.

        static int Line() => World.FindComponent<QuestDialogueController>().OrNull()?.dialogue_idx ?? 0;
    }

    [Fact]
    public void Who_accepts_two_invitations_in_a_talk_joins_the_first_party_and_the_second_friend_is_told()
    {
        EnterWithFriend();
        var third = Outside.CreatePlayer("third", "솔이");
        Server.Store.Use(tx => tx.GetPlayer(third).GoOnline());
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, Talk, () => { }, "END");
        Play(4);
        foreach (var inviter in new[] { friend, third })
            Server.Call<party.invite_user_res>(inviter, UserSeq);
        foreach (var name in new[] { "달래", "솔이" })
        {
            PlayUntil(() => Shown(PartyQuestion + "/Body/Message") is { } message
                && message.GetComponent<Label>()!.text.Contains(name), name, 3);
            Play(1);
            Click(PartyQuestion + "/Body/Window/Ok");
        }
        PlayUntil(() => !IsInvitedBy(third), "answer to the second friend", 3);
        Assert.NotNull(Shown("ToastAlertPopup"));
        Assert.True(PopupManager.IsDialogueOpen);
        Assert.Single(PopupManager.list);   // An alert would lie below the talk, where it can't be clicked.
        Assert.True(MainDataManager.partyMgr!.CURRENT_PARTY!.Has(friend));
    }

    // During the talk, the alert's button would be visible, but couldn't be clicked.
    [Theory]
    [InlineData("full")]
    [InlineData("voice")]
    [InlineData("expelled")]
    public void What_comes_unasked_during_a_talk_is_told_after_it(string news)
    {
        var isOver = false;
        EnterWithFriend();
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, Talk, () => isOver = true, "END");
        Play(4);
        switch (news)
        {
            case "full":
                Server.Store.Use(tx => tx.GetPlayer(UserSeq).Grant(new("FRP", 9999), new("SUMMON"), WhenFull.Drop));
                break;
            case "voice":
                OptionController.VoiceTalkAutoJoin = true;
                Server.Call<party.invite_user_res>(friend, UserSeq);
                PlayUntil(() => Shown(PartyQuestion) != null, "question", 3);
                Play(1);
                Click(PartyQuestion + "/Body/Window/Ok");
                PlayUntil(() => MainDataManager.partyMgr!.CURRENT_PARTY != null, "party", 3);
                break;
            case "expelled":
                MainDataManager.ReceivedPushMessage(new() { Type = "GUILD_KICKED", Msg = "종달길드" });
                break;
        }
        Play(1.5);
        Picture($"talk-{news}");
        Assert.False(isOver);
        Assert.Single(PopupManager.list);
        PressBack();
        PlayUntil(() => isOver && PopupManager.LastPopup() != null, "news", 3);
        Play(0.5);
        Picture($"talk-{news}-after");
        Click(PopupManager.LastPopup()!.Name + "/Body/Window/Ok");
        Play(0.5);
        Assert.False(PopupManager.isPopupOn());
    }

    [Fact]
    public void A_friend_is_told_that_the_player_has_entered_a_dungeon_before_he_accepted()
    {
        const int cellar = 1101;
        EnterWithFriend();
        Server.Call<party.invite_user_res>(friend, UserSeq);
        PlayUntil(() => Shown(PartyQuestion) != null, "question", 3);
        Server.Store.Use(tx => tx.GetPlayer(UserSeq).PushZone(tx.GetPlayer(UserSeq).Admit(cellar)));
        PlayUntil(() => MainDataManager.areaNpcMgr!.CURRENT_STAGE?.STAGE_IDX == cellar && IsInField && Shown(PartyQuestion) != null,
            "question in the dungeon");
        Play(1);
        Click(PartyQuestion + "/Body/Window/Ok");
        PlayUntil(() => !IsInvitedBy(friend), "answer", 3);
    }

    [Fact]
    public void Who_arrives_during_a_talk_does_not_stand_before_its_camera()
    {
        EnterWithFriend();
        NewQuestSceneManager.SetQuestScene(new() { QUEST_IDX = 1, QUEST_ORDER = 1 }, Talk, () => { }, "END");
        Play(3);
        Server.Store.Use(tx => tx.GetPlayer(friend).Admit(1001, 1, beside: UserSeq));
        Server.Battles.Embody(friend);
        PlayUntil(() => Figure() != null, "friend", 5);
        Play(1);
        Picture("talk-newcomer");
        Assert.Equal(Layers.Find("Hero"), Figure()!.Layer);
        PressBack();
        Play(1);
        Assert.NotEqual(Layers.Find("Hero"), Figure()!.Layer);

        SceneObject? Figure() => KBattleScript.s_instance!.data!.vobjects.Values.OfType<ZUnitObject>()
            .FirstOrDefault(unit => unit.playerId != 0 && unit.playerId != KBattleScript.getSelectedUnitObject()!.playerId)
            ?.mgoUnit.rt.OrNull()?.Object;
    }

    bool IsInvitedBy(long userSeq) => Server.Store.Use(tx
        => tx.Find<Party>(tx.GetPlayer(userSeq).Get<PartyMembership>().PartySeq)?.Invited.ContainsKey(UserSeq) == true);

    string PartyOf(long userSeq) => $"{Server.Store.Use(tx => tx.GetPlayer(userSeq).Get<PartyMembership>().PartySeq)}";
}
