using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.State;

/// <summary>Tests that the screen is covered from a click that costs or changes something until the player sees the result, so
/// that an impatient one doesn't pay twice. Whatever goes wrong meanwhile leaves no cover or busy flag behind.</summary>
public sealed class LockTests : GameTest
{
    const string Done = "\"_0\":true", Nothing = "\"_0\":[]";
    const int Hero = 5;

    static ItemDataManager Items => MainDataManager.itemMgr!;
    static UnitDataManager Heroes => MainDataManager.unitMgr!;
    static GuildDataManager Guilds => MainDataManager.guildMgr!;
    static UserInfoDataManager Account => MainDataManager.userInfoMgr!;
    static TryCountDataManager Entries => MainDataManager.tryCntMgr!;

    static readonly (string, string)[] newItems = [("item.get_item_list", Nothing), ("item.get_item_opt_list", Nothing)];

    // For each case: what the player does, the calls that this causes until he sees the result, and the replies to them.
    static readonly Dictionary<string, (Action Act, (string Call, string Reply)[] Replies)> cases = new()
    {
        ["sale"] = (() => Items.AutoSellItem2([], () => throw new InvalidDataException("broken on purpose")),
            [("item.auto_sell_item2", Done), .. newItems]),
        ["forge"] = (() => Items.doAlchemy(1, [], "GEAR", null), [("item.alchemy", Done), .. newItems]),
        ["runes"] = (() => Items.removeAllRuneFromUnit(null), [("item.detach_all_rune_from_unit", "")]),
        ["gear"] = (() => Items.attachItemListToUnit(Hero, [1], 1, 0, null),
            [("item.attach_item_list_to_unit", ""), .. newItems, ("unit.get_unit_equip_set_list", Nothing), ("unit.get_unit_info", "")]),
        ["gear set"] = (() => Heroes.updateUnitEquipSet(Hero, 2, null),
            [("unit.update_equip_set", ""), ("unit.get_changed_unit_list", Nothing)]),
        ["skills"] = (() => Heroes.SkillLevelUp(new() { [1] = 2 }, null),
            [("unit.skill_level_up", Done), ("unit.get_skill_level", Done)]),
        ["skill reset"] = (() => Heroes.ResetSkillPoint(null), [("unit.reset_skill_level", Done)]),
        ["skill point"] = (() => Heroes.AddSkillPoint(1), [("unit.add_skill_point", "")]),
        ["seal"] = (() => Heroes.makeUniqPassive(1, null), [("unit.make_uniq_passive", "")]),
        ["stone reset"] = (() => Heroes.ResetUnitAwStoneStat(), [("unit.reset_aw_stone_stat", "")]),
        ["revival"] = (() => Heroes.Rebirth(true, false), [("unit.rebirth", Done)]),
        ["hero"] = (() => Heroes.setLeaderUnit(new(5), true, false),
            [("unit.set_leader_unit", Done), ("unit.get_changed_unit_list", Nothing)]),
        ["new hero"] = (() => Heroes.buyHero(1), [("unit.buy_unit", Done), ("unit.get_changed_unit_list", Nothing),
            ("unit.get_unit_equip_set_list", Nothing), ("unit.get_unit_info", ""), ("unit.get_unit_talent_list", Nothing)]),
        ["purchase"] = (() => Account.BuyProduct(new() { PRODUCT_IDX = 3, TRY_CNT_IDX = 25202 }, null),
            [("store.buy_product", Done), ("user.get_user_info", ""), ("tryCount.load_try_counts", Nothing)]),
        ["summon"] = (() => Account.SummonProduct(new() { PRODUCT_IDX = 3 }, 0, null), [("store.summon_product", "")]),
        ["market"] = (() => Items.buyTradeItem(new(), null), [("trade.buy_trade_item", "")]),
        ["offer"] = (() => Items.RegisterTradeItem(new(), null), [("trade.register_trade_item", Done), .. newItems]),
        ["entry"] = (() => Entries.RefreshTryCount(1, 1202, "CHALLENGE"),
            [("tryCount.update_mode_try_count_and_pay_resource", Done), ("tryCount.load_try_counts", Nothing)]),
        ["missed entry"] = (() => Entries.Retrieve("CHALLENGE", 1, 1, ""), [("tryCount.retrieve", "")]),
        ["missed entries"] = (() => Entries.RetrieveAll(1), [("tryCount.retrieve_all", "")]),
        ["sweep"] = (() => MainDataManager.dungeonMgr!.InfiniteTowerSweep(null), [("dungeon.infinite_tower_sweep", "")]),
        ["achievement level"] = (() => Account.AchieveLevelUp(() => Account.LoadPaidAccount(null)),
            [("user.user_achieve_level_up", Done), ("user.get_user_info", "")]),
        ["guild"] = (() => Guilds.makeGuild("새벽", "IMMEDIATE"), [("guild.create_guild", Done), ("guild.get_guild_info", "")]),
        ["attendance"] = (() => Guilds.AttendanceComplete(null),
            [("guild.check_attendance", Done), ("guild.get_guild_attendance_info", "")]),
        ["guild level"] = (() => Guilds.GuildLevelUp(null), [("guild.guild_level_up", Done), ("guild.get_guild_info", "")]),
        ["guild skill"] = (() => Guilds.UpgradeGuildSkill(1, null), [("guild.upgrade_guild_skill", Done),
            ("guild.get_guild_resource", Done), ("guild.get_guild_skill_list", Done)]),
        ["guild boon"] = (() => Guilds.UseGuildSkill(1, null), [("guild.use_guild_skill", Done), ("guild.get_guild_skill_list", Done)]),
        ["guild tree"] = (() => Guilds.GuildTreeDonate(1000, null), [("guild.guild_tree_donate", Done), ("guild.get_guild_tree", Done)]),
        ["tree care"] = (() => Guilds.ApplyGuildTreeLove(1, null),
            [("guild.apply_guild_tree_love", Done), ("tryCount.get_try_count", ""), ("guild.get_guild_tree", Done)]),
        ["siege"] = (() => Guilds.SiegeBidding(1000, 1, null), [("guild.siege_bidding", Done),
            ("guild.get_guild_resource", Done), ("guild.get_siege_bid_info", Done)]),
        ["errand"] = (() => MainDataManager.questMgr!.giveUpQuest(new() { QUEST_IDX = 1 }, null),
            [("quest.give_up_quest", Done), ("quest.get_user_quest", "")]),
        ["warp"] = (() => Account.WarpTo(1002, 0, 0, 0, () => { }), [("user.warp_to", "")]),
        ["field"] = (() =>
        {
            Account.ClearEnterFieldStageIdx();
            Account._EnterField(new() { STAGE_IDX = 1002 }, null, 0);
        }, [("user.enter_field", "")]),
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
        Heroes.MAIN_UNIT = new(Hero);
        Guilds.getUserGuild().GUILD_SEQ = 7;
        MainSceneItem.push_scene("UI_Hero");   // In the open field, new gear covers the screen only until the items are there.
        var (act, replies) = cases[name];
        // First everything goes well. Then each reply in turn is an error, or can't be handled.
        Do(fails: -1, null);
        for (var fails = 0; fails < replies.Length; fails++)
        {
            Do(fails, call => Server.Answer(call, error: 1018));
            Do(fails, call =>
            {
                MainDataManager.BeforeReplyIsUsed = () => throw new InvalidDataException("broken on purpose");
                Guard.Run(() => Server.Answer(call, replies[fails].Reply));
                MainDataManager.BeforeReplyIsUsed = null;
            });
        }

        void Do(int fails, Action<string>? fail)
        {
            var asked = Server.Calls.Count;
            act();
            Assert.StartsWith(replies[0].Call, Server.Calls[asked], StringComparison.Ordinal);
            for (var i = 0; i < replies.Length; i++)
            {
                Assert.True(MainDataManager.IsLoading(), $"The screen is open before the reply to {replies[i].Call}.");
                if (i == fails)
                {
                    fail!(replies[i].Call);
                    break;
                }
                Server.Answer(replies[i].Call, replies[i].Reply);
            }
            // The replies can lead to further calls. They need an answer, too.
            while (Server.Open.FirstOrDefault() is { } call)
                Server.Answer(call);
            Assert.False(MainDataManager.IsLoading(), $"Covered after {(fails < 0 ? "success" : replies[fails].Call)}");
            PopupManager.close(isAll: true);
        }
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
