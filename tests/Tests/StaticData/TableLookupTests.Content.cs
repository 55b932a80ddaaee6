using System.Reflection;
using static Larkfield.MainDataProvider;

namespace Larkfield.Tests.StaticData;

// Tests with the actual game database.
public sealed partial class TableLookupTests
{
    [Fact]
    public void The_games_own_database_answers()
    {
        TestTables.UseContent();
        Assert.Empty(Errors);
        Play(quest: 1002, order: 1, status: "OPEN", level: 3);
        var (items, quests, spawns,
            battle) = (getItemProvider()!, getQuestProvider()!, getStageMonsterProvider()!, instance!.battleProv!);
        var conditions = getDisplayConditionProvider()!;
        Check(
            ("1 TownSquare", () => getStageProvider()!.getLobby() is { } lobby
                ? $"{lobby.STAGE_IDX} {battle.GetFieldConfig(lobby.FIELD_NAME!)!.MainSceneName}" : null),
            ("1001 1002 1003", () => getAreaProvider()!.getStageListInLocation(1)),
            ("101 102 103", () => getHeroProvider()!.getList()),
            ("WEAPON BODY HAND LEG", () => HeroProvider.getDrawingParts()
                .Select(part => items.getInfo(getHeroProvider()!.getDefaultItem(102, part))!.ITEM_TYPE)),
            ("10101 10102 10103 10104 10105", () => getHeroSkillProvider()!.getNonTalentedSkillList(101)),
            ("True", () => BattleProvider.GetSkillInfo(10305)!.ULTIMATE),
            ("411 412 413", () => getTalentProvider()!.getTalentByHeroIdx(101).OrderBy(talent => talent.TALENT_IDX).Take(3)),
            ("HP_MAX P_ATT", () =>
                getStatDefProvider()!.getList().Take(2).Select(stat => BattleProvider.GetStatName(stat.STAT_IDX))),
            ("F_MOVE_SPEED", () => BattleProvider.GetStatName(BattleProvider.GetStatIDxFromStatNo(battle.STAT_NO_F_MOVE_SPEED))),

            ("401 402", () => new[] { ItemProvider.DEFAULT_PET, ItemProvider.DEFAULT_RIDE }),
            ("True True False", () =>
                new[] { 11101, 12701, 10001 }.Select(idx => ItemProvider.IsEquip(items.getInfo(idx)!.ITEM_TYPE))),
            ("1100", () => ItemProvider.GetItemFinalStat(Owned(10601, pet => pet.TIER = 1), 1000)),
            ("2 3", () => getItemSetEffectProvider()!.getItemSetEffectList([Owned(13201), Owned(13301), Owned(13401)])),
            ("True", () => getGachaProvider()!.IsItemGacha(Owned(10201), out _)),
            ("3000 17000 75000", () => getProductProvider()!.getListByMarket(27002)!
                .Select(product => getRewardProvider()!.getProductList(product.PRODUCT_IDX)[0].REWARD_VALUE)),

            ("1000 1001 1002", () => quests.getMainQuestlistByChapter(1).Select(quest => quest.QUEST_IDX)),
            ("6 6 3", () => new[] { 1001, 1002, 2001 }.Select(idx => quests.GetQuestSimple(idx)!.MAX_QUEST_ORDER)),
            ("한 소절의 아침|심지 목걸이|빵집 반지|꿀차|짚 팔찌|두루의 장신구함|꿀차|골드|영웅 경험치", () =>
                string.Join("|", getRewardProvider()!.getQuestRewardListByAllOrder(1002).Select(reward => reward.DP_NAME))),
            ("2001", () => getQuestConditionProvider()!.getMonsterQuestCondition(1001, 3, 10102)),
            ("5", () => getDialogueProvider()!.getList("D_OKIGREETS").Count),
            ("Campfire N", () =>
                $"{getNpcConditionProvider()!.getNowNpcCondition(1002, 3001, true)!.SPOT_NAME} {getNpcConditionProvider()!.getNowNpcCondition(1001, 3001, true)!.DP_YN}"),
            ("-18000", () => battle.GetSpot("F_LarkField", "Campfire")!.X),
            ("30", () => getCommunityProvider()!.getFavorItemPt(3001, 10102)),
            // The NPC likes the item and its type, so the item's own points are only a part of the figure on its screen.
            ("8 41", () => new[] { items.getInfo(10102)!.NPC_PT, getCommunityProvider()!.getInfo(3001)!.FAVOR_ITEM_LIST![0].GIFT_POINT }),
            ("True False", () => new[] { "SKILL", "TALENT" }.Select(menu => conditions.getDisplayConditionResult(menu, 0))),
            ("[메인 퀘스트]첫 번째 불빛 퀘스트를 마치면 열립니다.", () => conditions.getInfo("MAIN_FORGE", 0)!.LOCKED_STRING_DP),

            ("2001 2002", () => spawns.getBaseMobIdxesByStageIdx(1002)!.Take(2)),
            // The stage also contains a gate, which the list of its monsters must leave out.
            ("성 앞의 까마귀", () => spawns.getStageMonsterNoDuplicateByStageIdx(1007, false)
                .Select(spawn => spawn.MONSTER!.MOB_NAME)),
            ("True", () => spawns.getDropRouteListByItem(10104).SelectMany(route => route.MONSTER_LIST!)
                .Any(spawn => spawn.MONSTER!.MOB_NAME == "옹이뿔")),
            ("0015 0115", () => getFieldBossProvider()!.getFieldBossListByStage(1002)!.Take(2).Select(spawn => spawn.SPAWN_AT)),
            ("EASY NORMAL HARD", () => new[] { 1300, 1000, 700 }.Select(power => StageProvider.getDifficulty(1000, power))),
            ("True", () => BattleProvider.GetMapPathConfig().Portals!.Count() >= 5));
        Assert.Empty(Errors);
    }

    // An SQL statement that names a missing column fails only when it is executed. So call every lookup once.
    [Fact]
    public void No_lookup_fails_on_the_games_own_database()
    {
        TestTables.UseContent();
        Play(quest: 1001, order: 2, status: "OPEN", level: 3);
        var lookups = (from provider in typeof(MainDataProvider).GetFields().Where(field => !field.IsStatic)
            .Select(field => field.GetValue(instance)).OfType<DataProvider>()
                       from method in provider.GetType()
                           .GetMethods(BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static)
                       where method.ReturnType != typeof(void)
                           && (method.DeclaringType == provider.GetType() || method.Name == "getInfo")
                       where method.GetParameters().All(parameter => Sample(parameter.ParameterType, 0) != null)
                       select (provider, method)).ToList();
        Assert.Contains(lookups, lookup => lookup.method.Name == nameof(QuestProvider.getQuestListByChapterDpTypeOrdered));
        Assert.All(lookups, lookup =>
        {
            foreach (var key in (int[])[0, -1, 1, 101, 1002, 3001])
                lookup.method.Invoke(lookup.provider,
                    [.. lookup.method.GetParameters().Select(parameter => Sample(parameter.ParameterType, key))]);
        });

        static object? Sample(Type type, int key)
            => Array.Find<object>([key, (long)key, (uint)key, (float)key, key > 1, $"{key}", new List<int> { key },
                new[] { key }, new[] { $"{key}" }], type.IsInstanceOfType);
    }
}
