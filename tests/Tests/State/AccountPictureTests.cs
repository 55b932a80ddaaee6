using System.Globalization;
using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.State;

/// <summary>Saves screenshots in build/pictures: the player's profile, the mailbox, notices, and the messages about a
/// lost connection.</summary>
public sealed class AccountPictureTests : PictureTest
{
    readonly TestSession server = new() { userInfo = new() { USER_SEQ = 1, USER_NAME = "종달새" } };

    public AccountPictureTests()
    {
        TestTables.UseContent();
        Session.vsession = server;
        MainDataManager.instance!.IsLoadedUIDefault = true;
        foreach (var (type, amount) in new[] { ("GLD", 1284500), ("GEM", 320) })
            MainDataManager.userInfoMgr!.Hold(type, amount);
        ShowGround();
    }

    public override void Dispose()
    {
        base.Dispose();
        MainDataManager.Clear();
        Session.vsession = null;
        TestTables.Forget();
    }

    static string Mail(int seq, int npc, string from, string text, string type, int value, int count = 0,
        double days = 30, int hero = 0)
        => $$"""{"SEQ":{{seq}},"FROM_USER_SEQ":{{(npc > 0 ? -npc : 77)}},"FROM_USER_NAME":"{{from}}","MESSAGE":"{{text}}","ATTACH_TYPE":"{{type}}","ATTACH_VALUE":{{value}},"ATTACH_COUNT":{{count}},"BELONG_HERO_IDX":{{hero}},"CLOSE_AT":"{{TimerUtil.getServerDateTime().AddDays(days).ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture)}}"}""";

    static readonly string[] Mails =
    [
        Mail(12, 3001, "", "종달새, 종달마을에 잘 왔다. 등불은 밤새 켜 두마.", "GLD", 3000),
        Mail(11, 3002, "", "갓 끓인 수프예요. 식기 전에 드세요!", "ITEM", 10002, 5, 6.5),
        Mail(10, 0, "달빛나그네", "어제 탑에서 도와줘서 고마워. 다음에는 내가 앞에 설게. 이건 작은 답례야, 꼭 받아 줘!", "FRP", 10, 0, 0.4),
        Mail(9, 3003, "", "길 위에서는 깃털 하나가 열 걸음을 아껴 주지.", "ITEM", 10011, 3, 400),
        Mail(8, 3001, "", "하늘에서 떨어진 조각을 주웠어요.", "GEM", 50, 0, 0.01, 102),
        Mail(7, 0, "솔방울", "오늘 밤 아홉 시, 광장에서 만나!", "", 0, 0, 2),
    ];

    [Fact]
    public void The_mailbox()
    {
        MainSceneItem.LoadScenes("UI_Post", true, null, false);
        Step(4, 0.1);
        server.Answer("post.post_list", $"\"_0\":[{string.Join(',', Mails)}]");
        Step(8, 0.1);
        Save("mail");

        World.Find("UI_Post/UI Root (Post)/Window/List/View/Grid")!.GetComponentBelow<PostMsgInfoController>()!.ReceivePost();
        Step(8, 0.1);
        Save("mail-letter");
        PopupManager.close(isAll: true);

        World.Find("UI_Post/UI Root (Post)/Window")!.GetComponent<PostController>()!.onReceiveAllPost();
        server.Answer("post.receive_all_post", $"\"_0\":[{string.Join(',', Mails)}]");
        server.Answer("post.post_list", "\"_0\":[]");
        Step(8, 0.1);
        Save("mail-all");
        PopupManager.close(isAll: true);
        Step(4, 0.1);
        Save("mail-none");
    }

    [Fact]
    public void The_player_on_the_main_screen_and_in_full()
    {
        MainDataManager.unitMgr!.MAIN_UNIT = new(5) { HERO_IDX = 101, LEVEL = 12, BATTLE_POWER = 1840 };
        server.userInfo!.ACHIEVE_LV = 3;
        MainDataManager.areaNpcMgr!.CURRENT_STAGE = MainDataProvider.getStageProvider()!.getInfo(1001);
        MainDataManager.userInfoMgr!.CheckPostCntMark("3");
        VLAssetBundleManager.LoadScene("UI_Default_Town", LoadSceneMode.Additive);
        Step(8, 0.1);
        Save("town");
        var profile = PopupManager.showPopup("ProfilePopup")!;
        Step(8, 0.1);
        Save("profile");
        server.Answer("pvp.get_user_pvp_record_info", """ "_0":true,"_1":{},"_2":{"WIN_CNT":3,"LOSE_CNT":1} """);
        Assert.Equal("3승 0무 1패", profile.Find("Window/Fights")!.GetComponent<Label>()!.text);
        MainDataManager.userInfoMgr.CheckPostCntMark("0");
    }

    [Fact]
    public void Notices_are_shown_one_after_the_other()
    {
        MainDataManager.RegisterLUAType<Label>();
        MainDataManager.RegisterLUAType(typeof(VLLuaUtil));
        foreach (var (slot, text) in ((string?, string)[])[(null, "오늘 밤 아홉 시, 광장의 큰 등불에 불을 붙입니다."),
            ("../slot/NoticeBanner", "길이 아닙니다."), ("NoticeBanner", "곧 점검이 있습니다.")])
            MainDataManager.ReceivedPushMessage(new()
            {
                Type = "LUA", Msg = "NoticeMsgDisplayer", StringValue = slot, StringValue2 = text, IntValue = 3
            });
        // Three notices have arrived, but only one has been shown so far. The chat must contain only that one.
        Assert.Single(MainDataManager.chatMgr!.message_list.ToArray());
        Step(10, 0.1);
        Save("notice");
        Assert.Equal(["오늘 밤 아홉 시, 광장의 큰 등불에 불을 붙입니다."], Shown());
        Step(35, 0.1);
        Assert.Equal(["곧 점검이 있습니다."], Shown());
        Step(50, 0.1);
        Assert.Empty(Shown());
        Assert.Equal(["NT", "NT", "NT"], MainDataManager.chatMgr.message_list.ToArray().Select(line => line.CHANNEL));

        static IEnumerable<string> Shown()
            => PopupManager.NoticeLayer!.Children.Select(banner => banner.GetComponentBelow<Label>()!.text);
    }

    [Fact]
    public void A_notice_too_long_for_its_line_runs_through_it()
    {
        MainDataManager.RegisterLUAType<Label>();
        MainDataManager.RegisterLUAType(typeof(VLLuaUtil));
        var text = string.Join(" ", Enumerable.Repeat("안개 나루의 배가 오늘 밤 다시 뜹니다. 등불을 하나씩 들고 와 주세요.", 3));
        MainDataManager.ReceivedPushMessage(
            new() { Type = "LUA", Msg = "NoticeMsgDisplayer", StringValue = "NoticeBanner", StringValue2 = text, IntValue = 3 });
        Step(40, 0.1);
        Save("notice-long");
        var ticker = PopupManager.NoticeLayer!.Children[0].Find("Body/View/Ticker")!;
        var before = ticker.Transform.LocalPosition.X;
        Step(10, 0.1);
        Assert.InRange(before - ticker.Transform.LocalPosition.X, 80, 250);
        Step(250, 0.1);
        Assert.Empty(PopupManager.NoticeLayer!.Children);
    }

    [Fact]
    public void What_a_lost_link_shows()
    {
        var hub = MainDataManager.instance!;
        hub.ShowConfirmReconnect();
        Step(4, 1);
        Save("link-lost");
        hub.showDisconnectPopup("안내", "서버와의 연결이 끊어졌습니다.\n타이틀 화면으로 돌아갑니다.", null);
        Step(8, 0.1);
        Save("link-over");
    }
}
