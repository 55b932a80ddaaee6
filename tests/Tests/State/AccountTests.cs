using Larkfield.Tests.Scene;
using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.State;

/// <summary>Tests how the account handles the server's replies: entering stages, channels, resources, NPCs and
/// mail.</summary>
public sealed class AccountTests : GameTest
{
    const string Refused = "NormalAlertPopup/Body/Message";

    readonly RecordedLink link = new();

    static UserInfoDataManager Account => MainDataManager.userInfoMgr!;
    static AreaNpcDataManager Area => MainDataManager.areaNpcMgr!;
    static int Here => Area.CURRENT_STAGE?.STAGE_IDX ?? 0;

    protected override string[] Layouts => ["""<Scene name="03_Scene_Select_Hero" />"""];

    public AccountTests()
    {
        TestTables.Use(
            "STAGE: STAGE_IDX,STAGE_TYPE,STAGE_NAME,CHANNEL_MAX_USER,DEFAULT_CHANNEL_COUNT; 1,LOBBY,다락,1,0; 10,NORMAL,마을,100,3; 11,NORMAL,벌판,100,3; 20,RAID,굴,1,0; 40,RVR,전장,10,1",
            "USER_RESOURCE_TYPE: RESOURCE_TYPE,RESOURCE_NAME,MAX_VALUE; GLD,골드,1000; GEM,별조각,0; GTK,증표,50",
            "HERO: HERO_IDX,HERO_NAME_S; 101,하람; 102,도담",
            "NPC: NPC_IDX,NPC_NAME; 7,보리");
        KBattleNetConnect.TestLink = link;
        MainDataManager.instance!.IsLoadedUIDefault = true;
        Area.CURRENT_STAGE = Stage(10);
    }

    static rk.Stage Stage(int idx) => MainDataProvider.getStageProvider()!.getInfo(idx)!;
    static string Toast => WeftText.StripSymbols(World.Find("ToastAlertPopup/Body/Text")!.GetComponent<Label>()!.ShownText);
    static void Lead(int hero) => MainDataManager.unitMgr!.MAIN_UNIT = new(hero) { HERO_IDX = hero };
    int Count(string call) => Server.Calls.Count(c => c == call);

    // Simulates the end of loading a field, if one is being loaded.
    void FinishLoading()
    {
        LoadingController.SetLoading(false);
        foreach (var call in Server.Open.Where(call => call.StartsWith("match.", StringComparison.Ordinal)))
            Server.Answer(call);
    }

    // --- Entering stages

    [Fact]
    public void A_field_is_entered_once_and_what_waits_for_it_runs_when_it_is_decided()
    {
        var done = "";
        Account.EnterField(Stage(11), () => done += "here ", false, 0);
        Account.AddAfterEnterField(() => done += "after ");
        Account.AddAfterEnterField(() => throw new InvalidDataException("broken on purpose"));
        Account.AddAfterEnterField(() => done += "too ");
        Account.EnterField(Stage(11), null, false, 0);
        Assert.Equal((1, "", 10), (Count("user.enter_field 11 0"), done, Here));

        Server.Answer("user.enter_field", "\"_0\":true,\"_2\":5,\"_3\":2,\"_4\":\"plain\"");
        Assert.Equal(("here after too ", 11, 2, 5u), (done, Here, Account.getCurrentChannel(), MainDataManager.BattleServerId));
        Account.AddAfterEnterField(() => done += "at once");
        Assert.EndsWith("at once", done, StringComparison.Ordinal);
        Assert.Contains("InvalidDataException: broken on purpose", Errors);
    }

    [Fact]
    public void A_refused_field_can_be_tried_again_at_once()
    {
        var isTold = false;
        Account.EnterField(Stage(20), null, false, 0);
        Account.AddAfterEnterField(() => isTold = true);
        Server.Answer("user.enter_field", error: 5555);
        Step();
        Assert.Equal(("오류가 발생했습니다. [ 5555 ]", 10, true), (Read(Refused), Here, isTold));

        Account.EnterField(Stage(20), null, false, 0);
        Account.EnterField(Stage(20), null, false, 0);
        Assert.Equal(2, Count("user.enter_field 20 0"));
    }

    [Theory]
    [InlineData(1, "user.enter_lobby", "\"_2\":1,\"_3\":5")]
    [InlineData(20, "user.enter_field", "\"_0\":true,\"_2\":5")]
    public void The_field_behind_a_portal_stays_open_although_the_portal_led_there_on_the_way_to_another(int stage, string call,
        string reply)
    {
        if (stage == 1)
            Account.EnterLobby(null);
        else
            Account.EnterField(Stage(stage), null, false, 0);
        Account.ZoneMoved(9, 11, 1, "", "");
        Server.Answer(call, reply);
        FinishLoading();
        Account.EnterField(Stage(11), null, false, 0);
        Assert.Equal((stage, 1), (Here, Count("user.enter_field 11 0")));
    }

    [Fact]
    public void Whoever_buys_several_hears_of_those_that_were_bought_before_a_refusal()
    {
        var told = (0, false);
        Account.BuyProduct(new() { PRODUCT_IDX = 3 }, 5, (bought, isMailed) => told = (bought, isMailed));
        Server.Answer("store.buy_product", "\"_0\":true,\"_1\":true");
        Server.Answer("store.buy_product", "\"_0\":true");
        Server.Answer("store.buy_product", error: 5555);
        Server.Answer("user.get_user_info");
        Assert.Equal(((2, true), false), (told, MainDataManager.IsLoading()));
    }

    // The first request has no callback. The second one, after a change of hero, must still load the new hero's data.
    [Theory]
    [InlineData("", 5555)]
    [InlineData("\"_0\":true,\"_2\":77", 0)]
    public void A_hero_who_isnt_let_into_the_lobby_is_loaded_where_he_stands(string reply, int error)
    {
        Lead(101);
        var loaded = 0;
        Account.EnterLobby(null);
        Account.EnterFirst(false, () => loaded++, false);
        Server.Answer("user.enter_lobby", reply, error);
        Assert.Equal((1, 10), (loaded, Here));
    }

    [Fact]
    public void The_server_hears_that_the_player_leaves_the_guild_s_town_also_if_he_is_on_his_way_to_the_lobby()
    {
        var entries = 0;
        Account.EnterLobby(false, () => entries++);
        Account.EnterLobby(true, () => entries++);
        Account.EnterLobby(false, () => entries++);
        Assert.Equal(0, Count("user.enter_lobby True"));
        Server.Answer("user.enter_lobby", "\"_2\":1,\"_3\":5");
        FinishLoading();
        Assert.Equal((2, 1), (entries, Count("user.enter_lobby True")));
        Server.Answer("user.enter_lobby", "\"_2\":1,\"_3\":5");
        FinishLoading();
        Assert.Equal((3, 2), (entries, Server.Calls.Count(call => call.StartsWith("user.enter_lobby", StringComparison.Ordinal))));
    }

    // Nothing else leads out of a siege.
    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void Who_has_lost_his_guild_leaves_its_siege_for_the_lobby(bool isVisit, int entries)
    {
        Account.EnterGuild(isVisit, null);
        Server.Answer("user.enter_guild", error: RkErrors.ERR_CODE_GUILD_NOT_IN_GUILD);
        Assert.Equal(entries, Count("user.enter_lobby False"));
    }

    [Fact]
    public void A_player_without_a_hero_chooses_one()
    {
        Account.EnterFirst(false, () => Assert.Fail("There is no way in yet"), true);
        Step(2);
        Assert.Equal("03_Scene_Select_Hero", World.ActiveScene.Name);
        Assert.Empty(Server.Calls);
    }

    [Theory]
    [InlineData("\"_0\":true,\"_2\":true", 0, "arrived", 10)]
    [InlineData("\"_0\":true,\"_3\":5,\"_4\":2", 0, "arrived", 11)]
    [InlineData("\"_0\":false", 0, "held", 10)]
    [InlineData("", 5555, "held", 10)]
    public void While_a_warp_is_decided_other_moves_wait_and_it_ends_them_unless_it_is_refused(string reply, int error,
        string expected, int stage)
    {
        var done = "";
        Account.WarpTo(11, 7, 0, 0, () => done = "arrived");
        KBattleScript.CheckHold(() => done = "held");
        Assert.Equal("", done);
        Server.Answer("user.warp_to", reply, error);
        Account.DoAfterEff();
        Account.DoAfterEff();
        FinishLoading();
        Assert.Equal((expected, stage, false), (done, Here, KBattleScript.IsHoldLoading()));
    }

    // The reply and the end of the effect arrive through different connections, so their order varies.
    [Fact]
    public void A_warp_arrives_also_when_its_effect_ends_before_its_reply()
    {
        var done = "";
        Account.WarpTo(11, 7, 0, 0, () => done = "arrived");
        Account.DoAfterEff();
        Server.Answer("user.warp_to", "\"_0\":true,\"_2\":true");
        Assert.Equal(("arrived", false), (done, KBattleScript.IsHoldLoading()));
    }

    [Fact]
    public void A_warp_that_was_never_decided_holds_no_moves_of_the_next_session()
    {
        var moved = "";
        Account.WarpTo(11, 7, 0, 0, () => { });
        KBattleScript.CheckHold(() => moved += "old ");
        MainDataManager.Clear();
        KBattleScript.CheckHold(() => moved += "new");
        Assert.Equal("new", moved);
    }

    [Fact]
    public void The_server_moves_the_player_to_another_zone()
    {
        MainDataManager.ReceivedPushMessage(new() { Type = "MOVE_ZONE", LongValue = 9, IntValue = 11, IntValue2 = 3 });
        Assert.Equal((11, 3, 9u), (Here, Account.getCurrentChannel(), MainDataManager.BattleServerId));
        MainDataManager.ReceivedPushMessage(new() { Type = "MOVE_ZONE", LongValue = 9, IntValue = 99 });
        Assert.Equal(11, Here);
    }

    [Fact]
    public void A_portal_is_asked_for_once_until_the_player_has_arrived()
    {
        int Sent() => link.Sent.OfType<vq.CMsgMoveZone>().Count();
        KBattleScript.OpenField().Connect(1);
        Account.EnterFieldByMsg("Meadow", "Gate");
        Account.EnterFieldByMsg("Meadow", "Well");
        Account.EnterFieldByMsg("Cave", "Gate");
        Assert.Equal(1, Sent());
        Account.ZoneMoved(9, 11, 1, "", "");
        FinishLoading();
        Account.EnterFieldByMsg("Meadow", "Gate");
        Assert.Equal(2, Sent());
    }

    // --- Other players

    [Theory]
    [InlineData("\"_0\":{\"USER_SEQ\":8},\"_1\":{\"HERO_IDX\":102},\"_2\":{\"NAME\":\"등불\"}", 0, "event found 도담 등불")]
    [InlineData("\"_0\":{\"USER_SEQ\":0}", 0, "nobody")]
    [InlineData("", 5555, "")]
    public void Another_players_profile_is_chosen_only_when_there_is_one(string reply, int error, string expected)
    {
        var told = "";
        Account.onSelectedUserInfoChanged += () => told += "event ";
        Account.loadUserInfoBySeq(8, 0,
            () => told += $"found {Account.SELECTED_USER!.LEADER_HERO!.HERO_NAME_S} {Account.SELECTED_USER.SELECT_USER_GUILD_NAME}", () => told += "nobody");
        Server.Answer("user.get_user_info_by_user_seq", reply, error);
        Assert.Equal((expected, false, false), (told, MainDataManager.IsLoading(), PopupManager.isPopupOn()));
    }

    // --- Choosing a channel, which is one of several copies of a stage

    [Fact]
    public void Channels_come_with_the_players_own_first_and_then_the_emptiest()
    {
        Account.EnterField(Stage(11), null, false, 0);
        Server.Answer("user.enter_field", "\"_0\":true,\"_2\":5,\"_3\":1");
        Account.GetStageChannelList(Stage(11));
        Server.Answer("user.get_recommend_channel_list", """
            "_0":[{"CHANNEL_NUM":3,"USER_COUNT":60,"PARTY_USER_LIST":[8]},{"CHANNEL_NUM":1,"USER_COUNT":100,"PARTY_USER_LIST":[7,9]},{"CHANNEL_NUM":2,"USER_COUNT":4,"PARTY_USER_LIST":[]}],"_1":3
            """);
        Assert.Equal(["1 포화", "2 쾌적", "3 보통"], Account.getChannelList()!.Select(c => $"{c.CHANNEL_NUM} {c.CHANNEL_STATE_DP}"));
        Assert.Equal([1, 3], Account.getPartyChannelInfo()!.Select(c => c.CHANNEL_NUM));
        Assert.Equal("벌판 Ch.1", Server.userInfo!.CURRENT_STAGE_DP);

        Account.ChangeChannel(1);
        Step();
        Assert.Equal("현재 입장 중인 채널입니다.", Toast);
        Account.ChangeChannel(2);
        Assert.True(MainDataManager.IsLoading());
        Server.Answer("user.change_channel", "\"_0\":true,\"_1\":6,\"_2\":2");
        Assert.Equal((2, 6u, 11, false),
            (Account.getCurrentChannel(), MainDataManager.BattleServerId, Here, MainDataManager.IsLoading()));
        Assert.Equal(1, Server.Calls.Count(c => c.StartsWith("user.change_channel", StringComparison.Ordinal)));
    }

    // --- The player's gold, gems and other currencies

    [Fact]
    public void The_player_is_warned_once_of_a_purse_that_has_just_filled_up()
    {
        void Load(int gold, int tokens, bool checkMax = true)
        {
            Account.loadUserResource(null, checkMax, showLoading: true);
            Server.Answer("user.user_resource_list", $$"""
                "_0":[{"RESOURCE_TYPE":"GLD","ALL_AMT":{{gold}}},{"RESOURCE_TYPE":"GEM","ALL_AMT":5},{"RESOURCE_TYPE":"GTK","ALL_AMT":{{tokens}}}]
                """);
            Step();
        }
        Load(1000, 50);
        // The first load must not warn that the gold is at its maximum, because it may have been there for a long time.
        Assert.False(PopupManager.isPopupOn());
        Load(999, 49);
        Load(1000, 51, checkMax: false);
        Load(999, 50);
        Assert.False(PopupManager.isPopupOn());
        Load(1000, 50);
        Assert.StartsWith("[골드]\n최대 보유 한도", Read("NormalAlertPopup2/Body/Message"), StringComparison.Ordinal);
        PopupManager.close(isAll: true);
        Account.checkUserResourceMax();
        Step();
        Assert.StartsWith("[골드,증표]\n", Read("ResourceMaxPopup/Body/Message"), StringComparison.Ordinal);
        Assert.False(MainDataManager.IsLoading());
    }

    [Fact]
    public void Amounts_are_shortened_and_an_unknown_resource_is_empty()
    {
        Account.Hold("GLD", 999_999_999);
        Assert.Equal(("999,999,999", "Y"), (Account.getUserResource("GLD").ALL_AMT_DP, Account.getUserResource("GLD").IS_OVER));
        Account.Hold("GLD", 1_234_567_890);
        Assert.Equal("1,234,567k", Account.getUserResource("GLD").ALL_AMT_DP);
        Assert.Equal(0, Account.getUserResource("NONE").ALL_AMT);
    }

    // --- The affinity with NPCs, which each hero has for himself

    [Fact]
    public void Each_hero_is_known_to_people_by_themselves()
    {
        Lead(101);
        Account.LoadAllUserNpc(null);
        Server.Answer("npc.get_user_npc_list",
            """ "_0":[{"HERO_IDX":101,"NPC_IDX":7,"RANK":1},{"HERO_IDX":102,"NPC_IDX":7,"RANK":5},{"HERO_IDX":101,"NPC_IDX":7,"RANK":2}] """);
        Assert.Equal([2], Account.getUserNpcList()!.Select(n => n.RANK));

        var told = "";
        Account.onUserNpcUpdate += () => told += "event ";
        Account.updateUserNpc(7, 30, 3, () => told += "done ");
        Assert.Equal(("event done ", 3), (told, Account.getUserNPC(7)!.RANK));
        Account.updateUserNpc(8, 10, 1, () => told = "loaded");
        Server.Answer("npc.get_user_npc", """ "_0":{"HERO_IDX":101,"NPC_IDX":8,"RANK":4} """);
        Assert.Equal(("loaded", 4), (told, Account.getUserNPC(8)!.RANK));

        Lead(102);
        Assert.Equal(5, Account.getUserNPC(7)!.RANK);
        Assert.Null(Account.getUserNPC(8));
    }

    [Fact]
    public void The_thanks_for_an_errand_are_seen_by_who_already_knew_the_person()
    {
        Lead(101);
        Account.LoadAllUserNpc(null);
        Server.Answer("npc.get_user_npc_list", """ "_0":[{"HERO_IDX":101,"NPC_IDX":7,"RANK":1}] """);
        MainDataManager.questMgr!.showQuestReward(1, "1", """[{"REWARD_TYPE":"NPC_EXP","REWARD_VALUE":7,"REWARD_CNT":30}]""");
        Server.Answer("npc.get_user_npc_list", """ "_0":[{"HERO_IDX":101,"NPC_IDX":7,"RANK":1,"EXP":30}] """);
        Assert.Equal(30, Account.getUserNPC(7)!.EXP);
    }

    // --- The player's mailbox

    [Theory]
    [InlineData("\"_0\":true", 0, 0, null, 1)]
    [InlineData("\"_0\":false", 0, 102, "[도담]으로 수령할 수 있습니다.", 0)]
    [InlineData("", 7007, 101, "[하람]으로 수령할 수 있습니다.", 0)]
    [InlineData("", 6059, 0, "유효하지 않은 아이템 입니다. 우편함을 갱신합니다.", 1)]
    [InlineData("", 7016, 0, "보관 날짜가 지났습니다. 우편함을 갱신합니다.", 1)]
    [InlineData("", 5555, 0, "오류가 발생했습니다. [ 5555 ]", 0)]
    public void A_mail_that_cant_be_taken_says_why(string reply, int error, int hero, string? expected, int refreshed)
    {
        var count = 0;
        Account.onPostReceived += () => count++;
        Account.ReceiveResourcePost(new() { SEQ = 3, BELONG_HERO_IDX = hero }, null);
        Server.Answer("post.get_post_attach", reply, error);
        Step();
        Assert.Equal((expected, refreshed, false),
            (PopupManager.isPopupOn() ? Read(Refused) : null, count, MainDataManager.IsLoading()));
    }

    [Fact]
    public void A_mailbox_that_cant_be_loaded_keeps_what_was_there()
    {
        Account.LoadPostList(null);
        Server.Answer("post.post_list", """ "_0":[{"SEQ":1,"MESSAGE":"INVEN_OVERFLOW"},{"SEQ":2,"MESSAGE":"안녕"}] """);
        Account.LoadPostList(null);
        Server.Answer("post.post_list", error: 5555);
        Assert.Equal(["인벤토리 초과", "안녕"], Account.getPostList()!.Select(mail => mail.MESSAGE));
        Assert.Equal(2, CountChecker.getCount("POST_CNT"));
        Account.CheckPostCntMark("0");
    }

    [Fact]
    public void What_all_mails_brought_comes_four_a_page_with_resources_added_up()
    {
        Account.receiveAllPost(null);
        Server.Answer("post.receive_all_post");
        Step();
        Assert.Equal("수령할 수 있는 우편이 없습니다.", Toast);
        Account.receiveAllPost(null);
        var items = string.Join(',', Enumerable.Range(1, 7).Select(i => $$"""{"ATTACH_TYPE":"ITEM","ATTACH_VALUE":{{i}}}"""));
        Server.Answer("post.receive_all_post",
            $$""" "_0":[{"ATTACH_TYPE":"GLD","ATTACH_VALUE":5},{{items}},{"ATTACH_TYPE":"GEM","ATTACH_VALUE":1},{"ATTACH_TYPE":"GLD","ATTACH_VALUE":7}] """);
        var pages = new List<string>();
        do
            pages.Add(string.Join(' ', Account.getReceivedMsgList().Select(mail => mail.ATTACH_TYPE + mail.ATTACH_VALUE)));
        while (Account.getOverFlowMsg());
        Assert.Equal(["ITEM1 ITEM2 ITEM3 ITEM4", "ITEM5 ITEM6 ITEM7 GLD12", "GEM1"], pages);
    }

    [Theory]
    [InlineData(400 * 86400, "무제한")]
    [InlineData(365 * 86400 + 2 * 3600 + 5 * 60, "365일2시간5분 후 삭제")]
    [InlineData(2 * 3600, "2시간0분 후 삭제")]
    [InlineData(3599, "59분 후 삭제")]
    [InlineData(59, "59초 후 삭제")]
    public void A_letter_tells_how_long_it_is_kept(int seconds, string expected)
        => Assert.Equal(expected,
            new rk.Message { CLOSE_AT = TimerUtil.getServerDateTime().AddSeconds(seconds + 0.9) }.DP_CLOSE_DT_INFO);

    [Fact]
    public void A_letter_tells_who_wrote_it_and_what_lies_in_it()
    {
        string Of(rk.Message mail)
            => $"{mail.DP_FROM_USER_SEQ}|{mail.ATTACH_TITLE}|{mail.DP_ATTACH_VALUE}|{mail.DP_BELONG_HERO_NAME}";
        Assert.Equal(
            ["보리|12,345 골드|12,345|[도담]으로 획득 가능", "달빛|||", "77|BOX||"],
            new rk.Message[]
            {
                new() { FROM_USER_SEQ = -7, ATTACH_TYPE = "GLD", ATTACH_VALUE = 12345, BELONG_HERO_IDX = 102 },
                new() { FROM_USER_SEQ = 77, FROM_USER_NAME = "달빛", ATTACH_TYPE = "ITEM", ATTACH_VALUE = 99, ATTACH_COUNT = 3 },
                new() { FROM_USER_SEQ = 77, ATTACH_TYPE = "BOX" },
            }.Select(Of));
    }

    // --- Results and rewards that are kept until the player has seen or taken them

    [Fact]
    public void The_result_of_a_fight_is_kept_until_it_was_seen()
    {
        var done = 0;
        Account.onStageDone += () => done++;
        Account.resultStage(1, "TIME", """[{"Camp":1},{"Camp":2},{"Camp":1}]""");
        Assert.Equal([2, 0], new[] { "1", "9" }.Select(camp => Account.getDamageStatisticsByCamp(camp)!.Count));
        Assert.Null(Account.getDamageStatisticsByCamp("left"));
        Account.resultStage(1, "TIME", "");
        Assert.Null(Account.getDamageStatisticsByCamp("1"));
        Assert.Equal(2, done);
        Account.setLastReward([new()]);
        Assert.Single(Account.getLastReward()!);
        Assert.Null(Account.getLastReward());
    }

    [Fact]
    public void A_reward_of_the_players_level_waits_until_it_was_taken()
    {
        Server.userInfo!.VIP_LV = 2;
        Account.Hold("VRL", 1);
        Assert.True(Account.CheckVipReward());
        Account.ReceiveVIPReward(2, () => Assert.Fail("It was refused"));
        Server.Answer("user.receive_vip_reward", error: 5555);
        Assert.DoesNotContain(Server.Calls, call => call.StartsWith("user.user_resource_list", StringComparison.Ordinal));
        Account.Hold("VRL", 2);
        Assert.False(Account.CheckVipReward());
    }
}
