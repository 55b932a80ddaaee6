using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.State;

/// <summary>Tests that the screen is covered until the last reply, and that one that can't be handled leaves no loading cover
/// or busy flag behind, so that the player can try again.</summary>
public sealed class LockTests : GameTest
{
    const string Done = "\"_0\":true", Broken = "\"_0\":[null]";

    static ItemDataManager Items => MainDataManager.itemMgr!;

    // For each case: what the player does, the calls that this causes, and the replies to these calls.
    static readonly Dictionary<string, (Action Act, (string Call, string Reply)[] Replies)> cases = new()
    {
        ["sale"] = (() => Items.AutoSellItem2([], () => throw new InvalidDataException("broken on purpose")),
            [("item.auto_sell_item2", Done)]),
        ["forge"] = (() => Items.doAlchemy(1, [], "GEAR", null), [("item.alchemy", Done), ("item.get_item_list", Broken)]),
        ["hero"] = (() => MainDataManager.unitMgr!.setLeaderUnit(new(5), true, false),
            [("unit.set_leader_unit", Done), ("unit.get_changed_unit_list", Broken)]),
        ["purchase"] = (() => MainDataManager.userInfoMgr!.BuyProduct(new() { PRODUCT_IDX = 3, TRY_CNT_IDX = 25202 }, null),
            [("store.buy_product", Done), ("user.get_user_info", ""), ("tryCount.load_try_counts", Broken)]),
        ["entry"] = (() => MainDataManager.tryCntMgr!.RefreshTryCount(1, 1202, "CHALLENGE"),
            [("tryCount.update_mode_try_count_and_pay_resource", Done), ("tryCount.load_try_counts", Broken)]),
        ["skills"] = (() => MainDataManager.unitMgr!.SkillLevelUp(new() { [1] = 2 }, null),
            [("unit.skill_level_up", Done), ("unit.get_skill_level", "\"_0\":false")]),
        ["gear set"] = (() => MainDataManager.unitMgr!.updateUnitEquipSet(5, 2, null),
            [("unit.update_equip_set", Done), ("unit.get_changed_unit_list", Broken)]),
        ["errand"] = (() => MainDataManager.questMgr!.giveUpQuest(new() { QUEST_IDX = 1 }, null),
            [("quest.give_up_quest", Done), ("quest.get_user_quest", Broken)]),
    };

    public static TheoryData<string> Cases => [.. cases.Keys];

    [Theory]
    [MemberData(nameof(Cases))]
    public void A_reply_that_breaks_locks_nothing(string name)
    {
        // Turns off the check at the test's end that fails if an exception was logged, because this test provokes some.
        ChecksShow = false;
        TestTables.UseContent();
        MainDataManager.instance!.IsLoadedUIDefault = true;
        var (act, replies) = cases[name];
        for (var times = 1; times <= 2; times++)
        {
            act();
            Assert.Equal(times, Server.Calls.Count(call => call.StartsWith(replies[0].Call, StringComparison.Ordinal)));
            foreach (var (call, reply) in replies)
            {
                Assert.True(MainDataManager.IsLoading());
                Server.Answer(call, reply);
            }
            // The replies can lead to further calls. They need an answer, too.
            while (Server.Open.FirstOrDefault() is { } call)
                Server.Answer(call);
            Assert.False(MainDataManager.IsLoading());
            PopupManager.close(isAll: true);
        }
        Assert.False(Items.IsForging);
    }

    [Fact]
    public void A_reply_takes_away_only_its_own_cover()
    {
        MainDataManager.instance!.IsLoadedUIDefault = true;
        // Another request is still waiting for its reply. Until then, the loading indicator must stay.
        MainDataManager.StartLoading(true, false);
        MainDataManager.questMgr!.ReceiveGuildAchievement(1, null, null);
        MainDataManager.questMgr!.ReceiveAchievement(1, null, null);
        Server.Answer("quest.receive_achievement_reward", error: 1018);
        Server.Answer("quest.receive_achievement_reward", error: 1018);
        Assert.True(MainDataManager.IsLoading());
        MainDataManager.StartLoading(false, false);
        Assert.False(MainDataManager.IsLoading());
    }
}
