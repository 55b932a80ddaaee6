using System.Collections;
using System.Globalization;
using static Larkfield.MainDataProvider;

namespace Larkfield.Tests.StaticData;

/// <summary>Tests the lookups of all data providers with one database. In the expected values, a single field stands
/// for each record: see `Keys`.</summary>
public sealed partial class TableLookupTests : StaticDataTest
{
    // The name of the field that stands for the whole record in the expected values, by record type. Types that are
    // missing here use their first field.
    static readonly Dictionary<Type, string> Keys = new()
    {
        [typeof(rk.Monster)] = "MOB_IDX", [typeof(rk.Achievement)] = "ORDER", [typeof(rk.LevelSt)] = "VALUE",
        [typeof(rk.LevelStatGroup)] = "LEVEL",
        [typeof(rk.WeaponEff)] = "VALUE",
        [typeof(rk.ItemSetEffect)] = "CNT", [typeof(rk.QuestCondition)] = "CONDITION_IDX", [typeof(rk.UniquePassive)] = "LEVEL",
        [typeof(rk.FormulaDef)] = "PRIORITY", [typeof(rk.TalentCondition)] = "LEVEL", [typeof(rk.Area)] = "STAGE_IDX",
        [typeof(rk.Dialogue)] = "DIALOGUE", [typeof(rk.DropRoute)] = "ROUTE_KEY",
        [typeof(rk.DropReward)] = "REWARD_VALUE", [typeof(rk.Emoticon)] = "EMOTICON_TYPE",
    };

    /// <summary>Starts each test without any player data.</summary>
    public TableLookupTests()
    {
        (MainDataManager.unitMgr, MainDataManager.questMgr, MainDataManager.itemMgr, MainDataManager.pvpMgr) =
            (null, null, null, null);
        (MainDataManager.areaNpcMgr, MainDataManager.dungeonMgr, MainDataManager.tryCntMgr) = (null, null, null);
        SettingProvider.GlobalSetting = new();
    }

    static string Show(object? answer) => answer switch
    {
        null => "null",
        string text => text,
        IConvertible value => Convert.ToString(value, CultureInfo.InvariantCulture)!,
        IDictionary all => string.Join(" ", all.Keys.Cast<object>().Select(key => $"{key}={Show(all[key])}")),
        IEnumerable all => string.Join(" ", all.Cast<object?>().Select(Show)),
        _ => Show(MemberTable.Of(answer.GetType()).Find(Keys.GetValueOrDefault(answer.GetType())
            ?? RkTypes.MapFields(answer.GetType()).First().Name)!.Get(answer)),
    };

    // Compares all cases and reports all differences together.
    static void Check(params (string Expected, Func<object?> Answer)[] cases)
    {
        var wrong = cases.Select((c, i) => (c.Expected, Got: Show(c.Answer()), i)).Where(c => c.Got != c.Expected).ToList();
        Assert.True(wrong.Count == 0,
            string.Join("\n", wrong.Select(c => $"case {c.i + 1}: expected \"{c.Expected}\", not \"{c.Got}\"")));
    }

    static rk.UserItem Owned(int item, Action<rk.UserItem>? set = null)
    {
        var owned = new rk.UserItem { ITEM_SEQ = item, ITEM_IDX = item };
        set?.Invoke(owned);
        return owned;
    }

    [Fact]
    public void Items()
    {
        // Earlier tests may have set the default mount, and loading tables without mounts doesn't change it.
        ItemProvider.DEFAULT_RIDE = 0;
        Load(Tables);
        var items = getItemProvider()!;
        var gacha = getGachaProvider()!;
        var sets = getItemSetEffectProvider()!;
        var recipes = getRecipeProvider()!;
        Check(
            ("10", () => items.getInfo(10)),
            ("null", () => items.getInfo(9)),
            ("10", () => items.getInfo("10")),
            ("null", () => items.getInfo("x10")),
            ("True", () => items.getInfo(10) == items.getInfo(10)),
            ("True False", () => new[] { items.IsExists(10), items.IsExists(9) }),
            ("12", () => items.getItemInfoByUseIdx(900)),
            ("SKIN_BODY", () => items.getItemTypeInfo(5)!.ITEM_TYPE),
            ("null", () => items.getItemTypeInfo(99)),
            ("12 13", () => items.getInfoByItemType("PET")),
            ("11 12", () => items.getInfoByGroupIdx(50)),
            ("10 11 15", () => items.getInfoBySetEffectIdx(7)),
            ("15 10", () => items.getItemListByGrade(1, "RARE")),
            ("12 13", () => items.getItemListInStyleShop(1, "PET")),
            ("10 12", () => items.getItemListByIdx([12, 10, 10, 99])),
            ("", () => items.getItemListByIdx([])),
            ("11 12", () => items.getItemListInGroupIdxes([50, 51])),
            // More indexes than a single SQL statement can take as parameters.
            ("10 15", () => items.getItemListByIdx([10, .. Enumerable.Range(1000, 998), 15])),
            ("900 0", () => new[] { ItemProvider.DEFAULT_PET, ItemProvider.DEFAULT_RIDE }),
            (" I X ", () => new[] { 0, 1, 10, 11 }.Select(ItemProvider.GetRomanNumber)),
            ("True True False False", () => new[] { "WEAPON", "BOW", "weapon", "BODY" }.Select(ItemProvider.IsWeapon)),

            ("12 11 10", () => gacha.getAvailItemListByGachaIdx(30)),
            ("10", () => gacha.getHeroAvailItemListByGachaIdx1(30, 1)),
            ("", () => gacha.getAvailItemListByGachaIdx(31)),
            ("True False", () => new[] { gacha.IsItemGacha(Owned(14), out var isCol), isCol }),
            ("False False", () => new[] { gacha.IsItemGacha(Owned(10), out var isCol), isCol }),

            ("2 4 6", () => sets.getItemSetEffectList(7)),
            ("null", () => sets.getItemSetEffectList(9)),
            ("| 2| 2 4| 2 6", () =>
                string.Join("|", new[] { 1, 3, 4,
                    6 }.Select(n => string.Concat(sets.getItemSetEffect(7, n).Select(step => $" {step.CNT}"))))),
            ("3", () => sets.getItemSetEffect(8, 5)),
            ("10", () => sets.getItemSetEffectScore([Owned(10), Owned(12), Owned(11)])),
            ("0", () => sets.getItemSetEffectScore([])),

            ("TIER_5_1=TIER TIER_5_2=TIER", () => recipes.getTierRecipeCheck([5, 6])),
            ("91", () => recipes.getMasterPieceRecipeCheck([501])["MASTERPIECE_501"].ITEM_IDX),
            ("", () => recipes.getFusionRecipeCheck([5])),
            ("True False", () => new[] { recipes.HasRecipeByItem("TIER", 5, 2), recipes.HasRecipeByItem("FUSION", 5, 2) }),
            ("True", () => recipes.HasRecipeByMat1("MASTERPIECE", 501, 0)),
            ("UNIQ_PASSIVE", () => recipes.getRecipeByUniqPassive(3, 2)),
            ("null", () => recipes.getRecipeByUniqPassive(3, 3)),
            ("True False", () => new[] { recipes.checkRecipeExist(90), recipes.checkRecipeExist(501) }),

            ("2 3 1", () => getProductProvider()!.getListByMarket(2)),
            ("null", () => getProductProvider()!.getListByMarket(3)),
            ("3 4", () => getProductProvider()!.getTryCntIdxProducts()),
            ("4", () => getProductProvider()!.getFreeTryCntIdxList()),
            // Product 2 is free too, but isn't returned, because product 1 has the same purchase limit and comes first.
            ("3", () => getProductProvider()!.getFreeProductByMarketIdx(2)),
            ("null", () => getProductProvider()!.getRetrieveProductInfo(0)),
            ("0", () => getProductProvider()!.getRetrieveProductInfo(77)),
            ("2", () => getMarketProvider()!.getMarketInfo("GACHA")),

            ("0 6", () => new[]
            {
                getBuildupRateProvider()!.getInfo(0), getBuildupRateProvider()!.build_up_rate["BODY"]["RARE"][2]
            }),
            ("1", () => getBuildupRateProvider()!.build_up_rate["BODY"]["RARE"].Count),
            ("3", () => getWeaponEffProvider()!.GetEffList(1, "TIER", 5)),
            ("1 2", () => getAwStoneProvider()!.getListByCategory("ATK")),
            ("False True", () => new[] { 1, 2 }.Select(getAwStoneProvider()!.isSpecialStat)),
            ("1", () => getUniqPassiveProvider()!.getInfo(3)),
            ("2", () => getUniqPassiveProvider()!.getUnitPassive(3, 2)),
            ("null", () => getUniqPassiveProvider()!.getUnitPassive(3, 4)),
            ("1 1", () => getUniqPassiveProvider()!.getUnitPassiveList()),

            ("11", () => getCategoryProvider()!.getFirstSubCategory("TRADE", 1)),
            ("null", () => getCategoryProvider()!.getFirstSubCategory("TRADE", 2)),
            ("null", () => getCategoryProvider()!.getFirstSubCategory("X", 2)),
            ("0 1 2 3", () => getCategoryProvider()!.getCategoryIdxDicByType("TRADE")!.Keys.Order()),
            ("20", () => getCategoryProvider()!.getCollectionCategoryListByType("WOLF_F")),
            ("null", () => getCategoryProvider()!.getCollectionCategoryByIdx(6)),
            ("1 3", () => getListSourceProvider()!.getListBySeqs([3, 1])),
            ("null", () => getListSourceProvider()!.getListBySeqs([])),
            ("CAT", () => getEmoticonProvider()!.getEmoticonByKey("CAT_1")));
        Assert.Contains("Category Seq Error", Errors);
    }

    [Fact]
    public void Owned_items_get_their_rows_bonuses_and_order()
    {
        Load(Tables);
        var unknown = Owned(99);
        var owned = getItemProvider()!.setItem([Owned(10, o => o.LEVEL = 5), Owned(15, o => o.TIER = 2), Owned(10), unknown]);
        Assert.Equal((10, 15, true, null),
            (owned[0].ITEM!.ITEM_IDX, owned[1].ITEM!.ITEM_IDX, owned[0].ITEM == owned[2].ITEM, unknown.ITEM));
        // The first item's stat is raised by its level, the second one's by its tier.
        Assert.Equal((150, 300), (ItemProvider.GetItemFinalStat(owned[0], 100), ItemProvider.GetItemFinalStat(owned[1], 100)));

        SettingProvider.GlobalSetting.SORT_ORDER_ITEM_BASE = ["NEW", "SORT_ORDER_ITEM", "SEQ"];
        SettingProvider.GlobalSetting.SORT_ORDER_ITEM = ["GRADE", "LEVEL", "TIER"];
        MainDataManager.itemMgr = new();
        List<rk.UserItem> list =
        [
            .. new[] { (2, 0), (1, 3), (1, 2), (1, 2),
                (0, 0) }.Select((values, i) => Owned(i + 1, o => (o.LEVEL, o.TIER) = values))
        ];
        list[4].IS_NEW = true;
        string Sorted(string tab, RollingGridMapper.SortOrder order)
        {
            MainDataManager.itemMgr!.sortOrder = order;
            ItemProvider.InitSortSetting(tab);
            list.Sort(ItemProvider.DoCompare);
            return string.Concat(list.Select(item => item.ITEM_SEQ));
        }
        Assert.Equal("43215", Sorted("LEVEL", RollingGridMapper.SortOrder.None));
        Assert.Equal("12435", Sorted("LEVEL", RollingGridMapper.SortOrder.Ascend));
        Assert.Equal("43215", Sorted("LEVEL", RollingGridMapper.SortOrder.Descend));
        Assert.Equal("14325", Sorted("TIER", RollingGridMapper.SortOrder.Descend));
    }

    [Fact]
    public void Levels_and_rewards()
    {
        Load(Tables);
        MainDataManager.unitMgr = new() { MAIN_UNIT = new() { HERO_IDX = 1, LEVEL = 6 } };
        var (levels, stats, rewards,
            drops) = (getLevelExpProvider()!, getLevelStatProvider()!, getRewardProvider()!, getDropRewardProvider()!);
        (int, int) Reached(int amount)
        {
            levels.getLevelAndExpByAmount("K", 1, amount, out var level, out var exp);
            return (level, exp);
        }
        Check(
            ("150 -1 -1", () => new[] { levels.getLevelExp("K", 2), levels.getLevelExp("K", 9), levels.getLevelExp("X", 1) }),
            ("4 0", () => new[] { levels.getMaxLevel("K"), levels.getMaxLevel("X") }),
            ("0 100 250 0", () => new[] { 1, 2, 3, 4 }.Select(level => levels.getAccInfoByUserItem("K", level))),
            ("2 3 4", () => levels.getLevelExpListbyKey("K")),
            ("(2, 20)", () => Reached(120).ToString()),
            ("(0, 0)", () => Reached(1000).ToString()),
            ("20", () => stats.getLevelStat("VIP", "GOLD", 2)),
            ("0", () => stats.getLevelStat("VIP", "GOLD", 3).VALUE),
            ("1 2", () => stats.getLevelStatGroupList("VIP", "GOLD")),
            ("15 7", () => stats.getLevelStatByTypeLevel("VIP", 1)),
            ("00002 20", () => stats.getLevelStatGroupList("VIP", "GOLD")[1] is { } group
                ? group.LEVEL_STR + " " + Show(group.LIST) : null),
            ("골드 GEM", () => new[] { "GLD", "GEM" }.Select(getUserResourceTypeProvider()!.getResourceTypeName)),
            ("False", () => getUserResourceTypeProvider()!.isUserResource("gld")),

            ("3 4", () => rewards.getList("QUEST", "7", 2)),
            ("9", () => rewards.getProductList(2)),
            ("null", () => rewards.getReward("PRODUCT", "0", 9)),
            ("2", () => rewards.getRewardByRewardValue(10)),
            ("102", () => rewards.getRewardExp("QUEST", 7)),
            ("0", () => rewards.getRewardExp("QUEST", 8)),
            ("TITLE 1 0, ITEM 10 2, GLD 300 1, HERO_EXP 102 4",
                () => string.Join(", ", rewards.getQuestRewardListByAllOrder(7)
                    .Select(r => $"{r.REWARD_TYPE} {r.REWARD_VALUE} {r.REWARD_SEQ}"))),
            ("5 6", () => new[] { rewards.getInfiniteReward(61), rewards.getInfiniteSweepReward(61) }),
            ("", () => rewards.getInfiniteSweepRewards(1)),
            ("6", () => rewards.getInfiniteSweepRewards(100)),
            ("0 10 30 30", () => new[] { 0, 1, 3, 7 }.Select(count => RewardProvider.getBouns([10, 20, 30], count))),
            ("null", () => drops.getItemListByDropRewardIdx(0)),
            ("11 10 null", () => drops.getItemListByDropRewardIdx(4)));
        SettingProvider.GlobalSetting.ITEM_LEVELUP_MAX = 3;
        Assert.Equal((3, 200), Reached(1000));
    }

    [Fact]
    public void Looking_at_a_battles_points_counts_the_win_once()
    {
        Load("SETTING: SETTING_KEY,SETTING_VALUE; ARENA_POINT,REWARD+ARENA_ACC_WIN_PT; ARENA_ACC_WIN_PT,\"10,20,30\"");
        var record = State.TestPlayer.Fought(new() { ACC_WIN = 1 });
        var won = new rk.Reward { REWARD_TYPE = "ARENA_POINT", REWARD_VALUE = 100, SYSTEM_KEY = 1 };
        Assert.Equal((120, 120, 2), (won.CALC_REWARD_VALUE, won.CALC_REWARD_VALUE, record.ACC_WIN));
        var wonAgain = new rk.Reward { REWARD_TYPE = "ARENA_POINT", REWARD_VALUE = 100, SYSTEM_KEY = 1 };
        Assert.Equal((130, 3), (wonAgain.CALC_REWARD_VALUE, record.ACC_WIN));
        Assert.Equal((5, 0), (new rk.Reward { REWARD_TYPE = "ARENA_POINT", REWARD_VALUE = 5 }.CALC_REWARD_VALUE, record.ACC_WIN));
    }

    [Fact]
    public void What_is_kept_in_memory_needs_no_database()
    {
        Load(Tables);
        DataProvider.Clear();
        SQLiteDBFullPath = Path.Combine(Folder, "gone.db");
        Assert.Throws<SQLiteException>(() => getItemProvider()!.getInfo(10));
        Check(
            ("null null null", () => new object?[]
            {
                getItemProvider()!.getInfo(0), getStageProvider()!.getInfo(0), getNpcProvider()!.getInfo(0)
            }),
            ("null null null", () => new object?[]
            {
                getMonsterProvider()!.getInfo(0), getQuestProvider()!.getInfo(0), getSceneProvider()!.getInfo("0")
            }),
            ("1 40", () => new object?[] { getHeroProvider()!.getInfo(1), getTitleProvider()!.getInfo(40)!.TITLE_IDX }),
            ("", () => getQuestProvider()!.getAllNpcQuestList([])),
            ("", () => getNpcProvider()!.getNpcListByIdx([])));
    }
}
