using static Larkfield.MainDataProvider;

namespace Larkfield.Tests.StaticData;

public sealed partial class TableLookupTests
{
    [Fact]
    public void Quests_and_people()
    {
        Load(Tables);
        Play(quest: 7, order: 3, status: "OPEN", level: 5);
        var (quests, conditions, npcs) = (getQuestProvider()!, getQuestConditionProvider()!, getNpcProvider()!);
        var (guides, achievements) = (getGrowthGuideProvider()!, getAchievementProvider()!);
        Check(
            ("MAIN 3 9", () => quests.GetQuestSimple(7) is { } q
                ? $"{q.QUEST_TYPE} {q.MAX_QUEST_ORDER} {q.REQUIRE_LV}" : null),
            ("STAGE", () => quests.GetQuestSimple2(7, 2)!.PROCESS_TYPE),
            ("True False", () => new[] { quests.hasQuest(7), quests.hasQuest(70) }),
            ("2", () => quests.getQuestInfo(7, 2)),
            ("null", () => quests.getQuestInfo(7, 9)),
            ("1", () => quests.getQuestInfoForCheck(7, 1)),
            ("1 2 3", () => quests.getQuestListByIdx(7)),
            ("2 4", () => quests.getAvailQuestList(new() { [7] = 2, [8] = 1, [9] = 5 })),
            ("", () => quests.getAvailQuestList([])),
            ("4 5", () => quests.getList("SUB")),
            ("4 5", () => quests.getChapterList("SUB")),
            ("1", () => quests.getMainQuestlistByChapter(1)),
            ("5", () => quests.getSubQuestlistByChapter(2)),
            ("5", () => quests.getNpcSubQuestList(2)),
            ("1 6", () => quests.getNpcQuestList(5)),
            ("", () => quests.getNpcQuestList(0)),
            ("6", () => quests.getNpcRepeatQuestList(5, 1)),
            ("6", () => quests.getRepeatQuestList(1)),
            ("4 5", () => quests.GetDailyQuestListByNpc(9)),
            ("9 5", () => quests.getRepeatNpcList(10)),
            ("5", () => quests.getRepeatNpcList(5)),
            ("9 5", () => quests.getRepeatNpcListInStage(1)),
            ("5=1 6 6= 9=4 5 7", () => quests.getAllNpcQuestList([5, 6, 9])),
            ("2 3", () => quests.getStageQuestList(1)),
            ("3 6 7 4", () => quests.getLocationQuestList("등불 숲")),
            ("5 5 9 9", () => quests.getLocationQuestList("등불 숲").Select(quest => quest.NPC)),
            ("11", () => quests.checkFirstHeroQuest(9)),
            ("0", () => QuestProvider.GetEmptyIfNull(new())),

            ("1", () => conditions.getConditionList(7, 1)),
            ("1 2", () => conditions.getConditionList2(7, 1)),
            ("0", () => conditions.getConditionByAllType(8, 1)),
            ("2", () => conditions.getMonsterQuestCondition(7, 1, 10)),
            ("5 9", () => npcs.getListByStage(1)),
            ("5", () => npcs.getNpcListByIdx([5, 6])),
            ("9", () => npcs.getRepeatNPCListByStage(2)),
            ("True False", () => new[] { npcs.HasNpc(5), npcs.HasNpc(6) }),
            ("안녕 하세요", () => getDialogueProvider()!.getList("TALK")),
            ("", () => getDialogueProvider()!.getList("SILENCE")),
            ("3", () => getSceneProvider()!.getInfo(3)),
            ("1", () => getCommunityProvider()!.getInfoByKey("SMITH")),
            ("4 0 0", () => new[]
            {
                getCommunityProvider()!.getFavorItemPt(5, 12), getCommunityProvider()!.getFavorItemPt(5, 0),
                getCommunityProvider()!.getFavorItemPt(6, 12)
            }),
            ("12", () => getCommunityProvider()!.getInfo(5)!.FAVOR_ITEM_LIST!.Select(favor => favor.IDX)),
            ("", () => getCommunityProvider()!.getInfo(5)!.FAVOR_ITEM_TYPE_LIST),
            ("20 30 0", () => new[] { 25, 30, 5 }.SelectMany(guides.GetGuidesByLevel)),
            ("0 0", () => new[] { "ITEM_TIER", "ANYTHING" }.Select(type => guides.GetUserValue(type, 1, null))),
            ("1", () => getGameGuideProvider()!.getInfoByKey("HELP")),

            ("2", () => achievements.getAchievementInfo(7, 2)),
            ("2 0", () => new[] { achievements.getAchieveMaxOrder(7), achievements.getAchieveMaxOrder(70) }),
            ("2 0", () => new[] { achievements.getSubCateAchieveCount(1), achievements.getSubCateAchieveCount(9) }),
            ("2", () => achievements.getAchievementListByIdxOrder(["7_2"])),
            ("2", () => achievements.getGuildAchievementList([702])),
            ("", () => achievements.getGuildAchievementList([])),
            ("1 2 1", () => achievements.getListByStringIdxes(["7", "8"])),
            ("1 2", () => achievements.getDefaultAchiveList()),
            ("1", () => achievements.getDefaultMissionList()),
            ("", () => achievements.getDefaultGuildList()),
            ("", () => achievements.getDefaultCollectionList("COLLECTION_X")),
            ("2 0", () => new[] { "COLLECTION_F", "X" }.Select(achievements.getFirstSubCateIdx)),
            ("True False", () => new[] { 2, 3 }.Select(achievements.hasCollectionStage)),
            ("7", () => achievements.getSubCateAchievementBySubName("전투")!.ACHIEVEMENT_IDX),
            ("101", () => achievements.GetMonster(achievements.getAchievementInfo(7, 1))),
            ("null", () => achievements.GetMonster(achievements.getAchievementInfo(8, 1))),
            ("107", () => achievements.GetMonster(
                new() { TYPE = "COLLECTION_F", SUB_CATEGORY_IDX = 2, SUMMARY_KEY = "D_KILL_WOLF_F" })),
            ("6 5", () => new[]
            {
                getFormulaDefProvider()!.getInfo(1)!.PRIORITY, getFormulaDefProvider()!.getList()[0].PRIORITY
            }));
        Assert.Contains("NO DIALOGUE KEY [SILENCE]", Errors);

        Play(quest: 7, order: 3, status: "REWARD_DONE", level: 5);
        // Quest 8 can't be the hero's first one, because it requires another quest.
        Assert.Equal(9, quests.checkFirstHeroQuest(9));
    }

    // SQL injection test: texts must be passed as parameters, whatever they contain.
    [Fact]
    public void Texts_cannot_change_a_question()
    {
        Load(Tables);
        var achievements = getAchievementProvider()!;
        Check(
            ("30", () => achievements.getFullPartyAchievement("D01")),
            ("0", () => achievements.getFullPartyAchievement("' OR '1'='1")),
            ("", () => achievements.getListByStringIdxes(["0) OR (1=1"])),
            ("1", () => achievements.getListByStringIdxes([.. Enumerable.Range(100, 1200).Select(i => $"{i}"), "30"])));
    }

    static void Play(int quest, int order, string status, int level)
    {
        MainDataManager.questMgr = new();
        MainDataManager.questMgr.Take(new() { _0 = [new() { QUEST_IDX = quest, QUEST_ORDER = order, QUEST_STATUS = status }] },
            isFirst: false);
        MainDataManager.unitMgr = new() { MAIN_UNIT = new() { HERO_IDX = 1, LEVEL = level } };
    }

    [Fact]
    public void Npcs_stand_where_the_quests_put_them()
    {
        Load(Tables);
        var npcs = getNpcConditionProvider()!;
        Play(quest: 7, order: 3, status: "OPEN", level: 9);
        MainDataManager.areaNpcMgr = new() { CURRENT_STAGE = new() { STAGE_IDX = 1 } };
        Check(
            ("4", () => npcs.getAvailNpcCondition(5)),
            ("1", () => npcs.getAvailFirstNpcCondition(5)),
            ("9", () => npcs.getAvailNpcCondition(6)),
            ("null", () => npcs.getAvailNpcCondition(7)),
            ("6", () => npcs.getAvailNpcConditionList(5)),
            ("8", () => npcs.getAvailNpcConditionList(9)),
            // The table has no rows for NPC 7.
            ("null", () => npcs.getAvailNpcConditionList(7)),
            ("5=4 9=null 6=9", () => npcs.getNowNpcConditionDic(1, true)),
            ("5=4", () => npcs.getAllNowCondition([5, 7])),
            ("", () => npcs.getAllNowCondition([])),
            ("null", () => npcs.getNowCondition(9, true)));
        Play(quest: 7, order: 3, status: "GIVEUP", level: 2);
        // The row's quest needs level 9, but the hero has only level 2. `false` ignores the level.
        Check(("1", () => npcs.getNowCondition(5, true)), ("4", () => npcs.getNowCondition(5, false)));
    }

    [Fact]
    public void Content_opens_with_quests_and_levels()
    {
        Load([.. Tables, """
            DISPLAY_CONDITION: SEQ,SYSTEM_TYPE,SYSTEM_KEY,CHECK_TYPE,CHECK_VALUE,CHECK_VALUE_2,CHECK_STATUS,LOCKED_STRING
            1,MAP,2,QUEST,7,3,REWARD_DONE,{0} 완료 후 {1}{2}
            2,RUNE,0,UNITLV,10,0,,Lv.{0}
            3,SKILL,0,QUEST,7,0,OPEN,
            4,SKILL,1,NEVER,0,0,,곧
            5,MAP,4,UNITLV,99,0,,
            6,SKILL,0,UNITLV,1,0,,
            7,SKILL,0,UNITLV,50,0,,
            8,MAP,7,QUEST,7,2,REWARD_DONE,
            """]);
        var conditions = getDisplayConditionProvider()!;
        bool Map() => conditions.getDisplayConditionResult("MAP", 2);
        Play(quest: 7, order: 3, status: "OPEN", level: 9);
        Check(
            ("True", () => conditions.getDisplayConditionResult("PVP", 0)),   // Content without a rule is always open.
            ("False", () => conditions.getDisplayConditionResult("SKILL", 1)),
            ("False False", () => new[] { Map(), conditions.getDisplayConditionResult("RUNE", 0) }),
            ("7", () => conditions.getInfo("SKILL", 0)),
            ("6", () => conditions.getInfoTrue("SKILL", 0)),
            ("7 4", () => conditions.getInfoBySystemType("SKILL")),
            ("null", () => conditions.getInfo("", 0)),
            ("Lv.10", () => conditions.GetLockedString(conditions.getInfo("RUNE", 0)!)),
            (" 완료 후 등불 숲으로", () => conditions.GetLockedString(conditions.getInfo("MAP", 2)!)),
            // `CheckStage` refuses a stage only if the table has a text that says why. Stage 4 has none.
            ("False True True", () => new[] { 2, 3, 4 }.Select(stage => conditions.CheckStage(stage, false))));
        Play(quest: 7, order: 3, status: "REWARD_DONE", level: 10);
        Assert.True(Map() && conditions.getDisplayConditionResult("RUNE", 0));
        Play(quest: 7, order: 3, status: "OPEN", level: 10);
        // Stage 7 only requires step 2 of the quest, and the player is already at step 3.
        Assert.True(conditions.getDisplayConditionResult("MAP", 7));
    }

    [Fact]
    public void What_opens_is_announced_when_its_own_condition_comes_true()
    {
        Load([.. Tables, """
            DISPLAY_CONDITION: SEQ,SYSTEM_TYPE,SYSTEM_KEY,CHECK_TYPE,CHECK_VALUE,CHECK_VALUE_2,CHECK_STATUS,OPEN_TYPE
            1,BOOK,0,UNITLV,11,0,,ACHIEVEMENT
            2,BOOK,1,QUEST,7,3,DONE,ACHIEVEMENT
            3,BOOK,2,UNITLV,12,0,,RUNE
            """, "TYPE_INFO: TYPE,NAME; ACHIEVEMENT,업적; RUNE,룬"]);
        int Announced(string type, int value, int value2)
        {
            Play(quest: 7, order: 3, status: "DONE", level: 11);
            var count = 0;
            MainDataManager.questMgr!.onAchievementDone += () => count++;
            getDisplayConditionProvider()!.CheckNewContents(type, value, value2);
            return count;
        }
        Assert.Equal([1, 0, 0, 1, 0], [Announced("UNITLV", 11, 0), Announced("UNITLV", 10, 0), Announced("UNITLV", 12, 0),
            Announced("QUEST", 7, 3), Announced("QUEST", 7, 2)]);
    }
}
