using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Dungeons;

/// <summary>Tests the client's handling of raids, with scripted server replies.</summary>
public sealed class RaidStateTests : GameTest
{
    const int Ferry = 25801;

    static RaidDataManager Raids => MainDataManager.getRaidDataManager()!;
    static MatchDataManager Matches => MainDataManager.getMatchDataManager()!;

    public RaidStateTests() => TestTables.UseContent();

    static void Select() => RaidDataManager.SELECTED_RAID = MainDataProvider.getRaidProvider()!.getInfo(Ferry);

    static string LastToast => PopupManager.listToast.Last(toast => toast.Alive()).GetComponent<ToastAlertMsg>()!.MsgLabel!.text;

    int Sent(string call) => Server.Calls.Count(sent => sent == call);

    [Fact]
    public void Only_the_selected_raid_is_asked_for_and_once_until_the_answer()
    {
        Raids.waitRaid(false);
        Assert.DoesNotContain(Server.Calls, call => call.StartsWith("raid.", StringComparison.Ordinal));
        Select();
        Raids.waitRaid(false);
        Raids.waitRaid(false);
        Assert.Equal(1, Sent($"raid.wait_raid {Ferry}"));
        Server.Answer("raid.wait_raid", "\"_0\":false");
        Step(2);
        Assert.Equal("파티 또는 본인의 입장 조건을 확인하세요.", LastToast);
        Raids.waitRaid(false);
        Server.Answer("raid.wait_raid", error: RkErrors.ERR_CODE_MY_TRY_CNT_OVER);
        Raids.waitRaid(false);
        Raids.waitRaid(true);
        Raids.waitRaid(true);
        Assert.Equal((3, 2), (Sent($"raid.wait_raid {Ferry}"), Sent($"raid.direct_raid {Ferry}")));

        MainDataManager.getPartyDataManager()!.loadPartyInfo();
        Server.Answer("party.get_party", "\"_0\":" + VLJson.ToJson(new rk.PartyInfo
        {
            PARTY_ID = "7", MANAGER = 2,
            MEMBERS = [new() { UserInfo = new() { USER_SEQ = 2 } }, new() { UserInfo = new() { USER_SEQ = 1 } }],
        }));
        Raids.waitRaid(true);
        Step(2);
        Assert.Equal((2, "파티장만 신청할 수 있습니다."), (Sent($"raid.direct_raid {Ferry}"), LastToast));
    }

    void FindMatch()
    {
        Select();
        Matches.MatchStart("RAID", Ferry, false);
        Matches.GetMatchInfo("7");
        var parties = VLJson.ToJson(new[]
        {
            new rk.PartyInfo { MANAGER = 1, MEMBERS = [new() { UserInfo = new() { USER_SEQ = 1, USER_NAME = "종달새" } }] },
        });
        Server.Answer("match.get_match_info", "\"_0\":" + VLJson.ToJson(VLJson.ToJson(
            new rk.MatchInfo { ModeType = "RAID", ModeIdx = Ferry, Data = parties })));
        Step(60, 0.1);
        Assert.True(KBattleScript.IsHoldLoading());
    }

    [Fact]
    public void A_refused_entry_leaves_the_player_free_and_a_granted_one_leads_into_the_stage()
    {
        FindMatch();
        Server.Answer("raid.enter_raid", error: RkErrors.ERR_CODE_MY_TRY_CNT_OVER);
        Assert.False(KBattleScript.IsHoldLoading());

        FindMatch();
        Raids.beginRaid();
        Assert.Equal((false, null), (KBattleScript.IsHoldLoading(), RaidDataManager.SELECTED_RAID));
        Assert.Contains("user.enter_field 1103 0", Server.Calls);
    }

    [Fact]
    public void Each_news_of_who_is_ready_replaces_the_last()
    {
        Assert.False(Raids.readyUser(100));
        Raids.setReadyToFight("100,200");
        Assert.Equal((true, true, false), (Raids.readyUser(100), Raids.readyUser(200), Raids.readyUser(300)));
        Raids.setReadyToFight("300");
        Assert.Equal((false, true), (Raids.readyUser(100), Raids.readyUser(300)));
        Raids.setReadyToFight(null);
        Assert.False(Raids.readyUser(300));
    }

    [Theory]
    [InlineData("ITEM", 10203, 1, "두루의 장신구함", "OpenChest", "")]
    [InlineData("ITEM", 10203, 3, "두루의 장신구함 x3", "OpenChest", "3")]
    [InlineData("ITEM", 1, 3, "1", "", "3")]
    [InlineData("GLD", 25000, 0, "25,000", null, "25,000")]
    public void A_reward_says_what_and_how_much(string type, int value, int count, string text, string? sprite, string corner)
    {
        var won = new rk.DiceReward { REWARD_TYPE = type, REWARD_VALUE = value, REWARD_CNT = count };
        Assert.Equal((text, sprite ?? CostUtil.getCostSprite(type), corner), (won.DP_VALUE, won.DP_SPRITE_NAME, won.DP_COUNT));
    }

    // Regression test: the loot feed once stopped permanently when loading the inventory failed.
    [Fact]
    public void Loot_floats_up_line_by_line_whatever_becomes_of_the_bag()
    {
        var root = new SceneObject("Feed");
        root.AddComponent<UIRoot>();
        var feed = Template("LootFeed").Instantiate(root, active: true);
        Step(2);
        var items = MainDataManager.itemMgr!;
        foreach (var item in (int[])[10101, 10102, 10103, 10103, 10103])
            items.AddQuestRewardLootItem("ITEM", item, 1, 0, 0, 0, "LOOT", 0);
        items.AddQuestRewardLootItem("GEM", 7, 0, 0, 0, 0, "LOOT", 0);
        Step(2);
        Server.Answer(Server.Open[^1], error: 10001);
        Step();
        Assert.Equal("갓동이 갓", Line());
        Step(17, 0.1);
        // The next item isn't shown yet, because the feed waits for the bag to load.
        Assert.Equal("", Line());
        Step(35, 0.1);
        Assert.Equal("등불 기름", Line());
        var lines = new HashSet<string>();
        for (var left = 90; Line() != "7"; left--)
        {
            Assert.True(left > 0, "The feed has stopped.");
            Step(1, 0.1);
            lines.Add(Line());
        }
        Assert.Contains("옛숲 껍질 x3", lines);

        string Line() => string.Concat(feed.Children.Where(line => line.ActiveSelf)
            .Select(line => line.Find("Thing/Name")!.GetComponent<Label>()!.text));
    }

    [Fact]
    public void Loot_waits_for_an_offer_that_takes_its_place()
    {
        const int Sword = 13101;
        var root = new SceneObject("Feed");
        root.AddComponent<UIRoot>();
        var feed = Template("LootFeed").Instantiate(root, active: true);
        var shown = feed.GetComponent<QuestRewardLootController>()!;
        shown.besideOffer = shown.offerAt;
        MainDataManager.unitMgr!.MAIN_UNIT = new(1) { HERO_IDX = 101 };
        Step(2);
        MainDataManager.itemMgr!.AddQuestRewardLootItem("ITEM", Sword, 1, 0, 0, 0, "LOOT", 0);
        MainDataManager.itemMgr.AddQuestRewardLootItem("GEM", 7, 0, 0, 0, 0, "LOOT", 0);
        Step(2);
        rk.UserItem[] bag = [new() { ITEM_SEQ = 1, ITEM_IDX = Sword, ITEM_CNT = 1 }];
        Server.Answer("item.get_item_list", "\"_0\":" + VLJson.ToJson(bag));
        Server.Answer("item.get_item_opt_list");
        Step(4, 0.1);
        Assert.Equal("새벽 부리", Line());
        shown.endFloat();
        Step();
        Assert.Equal("7", Line());

        string Line() => string.Concat(feed.Children.Where(line => line.ActiveSelf)
            .Select(line => line.Find("Thing/Name")!.GetComponent<Label>()!.text));
    }

    [Fact]
    public void Gains_in_the_field_overlap_and_money_takes_no_line()
    {
        var root = new SceneObject("Gains");
        root.AddComponent<UIRoot>();
        var feed = Template("FieldLoot").Instantiate(root, active: true);
        Step(2);
        for (var i = 0; i < 7; i++)
            MainDataManager.itemMgr!.AddLootItem(i == 1 ? "GLD" : "ITEM", 10101);
        Step(4, 0.1);
        Assert.InRange(Lines(), 1, 2);
        Step(6, 0.1);
        Assert.InRange(Lines(), 3, 4);
        Step(40, 0.1);
        Assert.Equal((0, 5), (Lines(), feed.Children.Count));

        int Lines() => feed.Children.Count(line => line.ActiveSelf);
    }
}
