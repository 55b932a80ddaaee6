using Larkfield.LocalWorld;

namespace Larkfield.Tests.State;

/// <summary>Tests the client with a signed-in player: the displayed profile and possessions, and later messages of the
/// server.</summary>
public sealed class SignedInTests : WorldGameTest
{
    const string Top = "UI_Default_Town/UI Root (Town)/00_Basic/TopCenter/", Mailbox = "UI_Post/UI Root (Post)/Window/";

    static rk.UserResource Gold => MainDataManager.userInfoMgr!.getUserResource("GLD");

    [Fact]
    public void The_login_shows_name_and_balances_and_a_push_changes_them()
    {
        SignIn();
        Assert.Equal("종달새", Read("UI_Default_Town/UI Root (Town)/00_Basic/TopLeft/Status/Player/Name"));
        Assert.Equal("10,000", Read(Top + "Gold/Text"));
        Assert.Equal("100", Read(Top + "Gems/Text"));

        Push(new("USER_RESOURCE_CHANGE", """{"RESOURCE_TYPE":"GLD","ALL_AMT":12345678}"""));
        Until(() => Gold.ALL_AMT != 10_000, "The push");
        Assert.Equal("12,345,678", Read(Top + "Gold/Text"));
    }

    [Fact]
    public void Twelve_mails_arrive_are_counted_and_received()
    {
        SignIn();
        Change(player =>
        {
            var mailbox = player.Mailbox();
            mailbox.Mails.ForEach(player.Tx.Remove);
            for (var i = 1; i <= 12; i++)
                mailbox.Send(new() { From = "보리", Text = $"편지 {i}", Goods = i % 2 == 0 ? new("GLD", 100) : Goods.Item(10002) });
        });
        Until(() => World.Find(Top + "Mail/New").Alive(), "The mark");

        Click(Top + "Mail");
        Until(() => World.Find("UI_Post").Alive() && Read(Mailbox + "Count") == "(12개)", "The list");
        Click(Mailbox + "All");
        Until(() => PopupManager.isPopupOn(), "The gifts");
        // Two pages show seven gifts: six items, and the gold of all mails as one gift.
        for (var page = 0; page < 2; page++)
        {
            Assert.Equal(page == 0 ? 4 : 3, Find("PostReceiveAllPopup/Window/Gifts").Children.Count(slot => slot.ActiveSelf));
            Assert.Equal(page == 0 ? "다음" : "확인", Read("PostReceiveAllPopup/Window/Ok/Text"));
            Until(() => !MainDataManager.IsLoading());   // wait, because the loading cover hides the button
            Step(30);
            Click("PostReceiveAllPopup/Window/Ok");
        }
        Assert.False(PopupManager.isPopupOn());
        Until(() => Gold.ALL_AMT == 10_600 && Read(Mailbox + "Count") == "(0개)");
        Assert.True(World.Find(Mailbox + "Empty").Alive());
        Assert.Equal(0, CountChecker.getCount("POST_CNT"));

        Change(player => player.Mailbox().Send(new() { From = "보리", Text = "늦은 편지" }));
        Until(() => Read(Mailbox + "Count") == "(1개)", "The mail that arrives while the mailbox is open");
    }

    [Fact]
    public void A_reply_that_cant_be_read_is_told_as_an_error()
    {
        SignIn();
        Local.Server.Switches.Next(new() { Method = "post.receive_all_post", Body = "{\"Value\":[[" });
        MainDataManager.userInfoMgr!.receiveAllPost(() => Assert.Fail("Nothing came"));
        Until(() => PopupManager.isPopupOn(), "The message");
        Assert.Matches("[가-힣]", Read("NormalAlertPopup/Body/Message"));
        Assert.False(MainDataManager.IsLoading());
        Assert.Contains(Errors, error => error.StartsWith(nameof(JsonParseError)));
    }

    [Fact]
    public void Another_hero_leads_when_the_player_has_chosen_it()
    {
        var other = Local.Server.Store.Use(tx => tx.GetPlayer(UserSeq).Heroes[1].Seq);
        Change(QuestStates.OpenAll);
        SignIn();
        var heroes = MainDataManager.unitMgr!;
        heroes.setLeaderUnit(heroes.getUnitInfo(other)!, false, false);
        Until(() => heroes.MAIN_UNIT!.UNIT_SEQ == other, "The change");
    }

    [Fact]
    public void A_second_login_of_the_player_puts_the_first_out()
    {
        using var first = new BareClient(Local.Server).Open();
        first.Call(2000, "user.cipher_login", $"""[{UserSeq},"",1,"tester","",""]""");
        first.ReadReply();
        SignIn();
        Assert.Equal("DUPLICATE_LOGIN", first.ReadReply().Body.GetProperty("Type").GetString());
        first.Call(2001, "post.receive_all_post");
        Assert.Equal(7002, first.ReadReply().Body.GetProperty("Err").GetProperty("ErrorCode").GetInt32());

        bool IsOnline() => Local.Server.Store.Use(tx => tx.GetPlayer(UserSeq).IsOnline);
        Assert.True(IsOnline());
        MainDataManager.instance!.Disconnect(isMovePrevScene: false);
        Until(() => !IsOnline(), "The logout");
    }

    [Fact]
    public void The_world_remembers_the_player_when_it_starts_anew()
    {
        SignIn();
        MainDataManager.userInfoMgr!.receiveAllPost(null);
        Until(() => Gold.ALL_AMT == 13_000, "The gift");
        MainDataManager.instance!.Disconnect(isMovePrevScene: true);
        Step(2);
        Assert.True(IsAtTitle);

        Local.Restart();
        StartGame();
        SignIn();
        Assert.Equal(("13,000", "150"), (Read(Top + "Gold/Text"), Read(Top + "Gems/Text")));
        MainDataManager.userInfoMgr!.LoadPostList(null);
        Until(() => MainDataManager.userInfoMgr!.getPostList() != null, "The list");
        Assert.Empty(MainDataManager.userInfoMgr!.getPostList()!);
    }
}
