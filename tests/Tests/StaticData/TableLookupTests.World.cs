using System.Globalization;
using static Larkfield.MainDataProvider;

namespace Larkfield.Tests.StaticData;

public sealed partial class TableLookupTests
{
    [Fact]
    public void Stages_and_their_monsters()
    {
        Load(Tables);
        var (stages, spawns, monsters,
            areas) = (getStageProvider()!, getStageMonsterProvider()!, getMonsterProvider()!, getAreaProvider()!);
        Check(
            ("2", () => stages.GetInfoById("F02")),
            ("3", () => stages.getLobby()),
            ("3", () => stages.getLobbies()),
            ("RVR null", () => new[] { stages.getStageType(4), stages.getStageType(99) }),
            ("F02 ", () => new[] { stages.getStageId(1), stages.getStageId(99) }),
            ("1 2", () => stages.getStageListByBase(1)),
            ("8", () => stages.getDungeonStageList()),
            ("", () => stages.getRaidStageList()),
            ("61=61 62=62", () => stages.getInifniteStageList(["61", "62", "63"])),
            ("", () => stages.getInifniteStageList([])),
            ("5 4", () => stages.getRVRStageOrderList()),
            ("39 0 19 0", () => new[] { 5, 4 }.Select(stages.getInfo).Append(new() { STAGE_TYPE = "RVR" }).Append(new())
                .Select(stage => stages.getRVRCurStageMaxLevel(stage!))),
            ("EASY NORMAL HARD HARD", () => new[] { 0, 19, 20, -5 }.Select(power => StageProvider.getDifficulty(power, 10))),
            ("| NORMAL MODE MODE", () =>
                "|" + string.Join(" ", new[] { "TUTO", "RVR", "DUNGEON", null }.Select(stages.GetPartyGridType))),
            ("True False True", () => new[] { "ANCIENT", "RVR", null }.Select(stages.IsTraceableStage)),
            ("True False", () => new[] { stages.IsAutoChaseStage("ANCIENT"), stages.IsTraceableGuildRvR("GUILD_RVR") }),

            ("101 102 103", () => spawns.getStageMonstersByStageIdx(1)),
            ("null", () => spawns.getStageMonstersByStageIdx(3)),
            ("105 107", () => spawns.getStageMonstersByStageIdx(2)),
            ("4", () => spawns.getBaseMobIdxesByStageIdx(1)),
            ("5 6", () => spawns.getStageMonsterNoDuplicateByStageIdx(1, true).Select(spawn => spawn.MONSTER)),
            ("5", () => spawns.getStageMonsterNoDuplicateByStageIdx(2, false).Select(spawn => spawn.MONSTER)),
            ("1 2", () => spawns.getDropRouteListByItem(10)),
            ("103", () => spawns.getDropRouteListByItem(10)[0].MONSTER_LIST),
            ("104", () => spawns.getDropRouteListByItem(12)[0].MONSTER_LIST),
            ("", () => spawns.getDropRouteListByItem(99)),
            ("120 0", () => new[] { 1, 3 }.Select(spawns.getStageMonsterExp)),
            ("120 0", () => new[] { 1, 3 }.Select(monsters.getStageMonsterExp)),
            ("103", () => spawns.getFieldBossInfo(1, 6)),

            ("5 6", () => monsters.getMonsterListByCategory(1)),
            ("6", () => monsters.getBossList([5, 6])),
            ("", () => monsters.getBossList(null)),
            ("5 6", () => monsters.getMonsterListByNearLevel(10)),
            ("1 3", () => areas.getStageListInArea(1).Distinct()
                .Order(Comparer<rk.Stage>.Create((a, b) => a.STAGE_IDX - b.STAGE_IDX))),
            ("1 x", () => areas.getStageList(100)),
            ("", () => areas.getLocationList(9)),
            ("3 null", () => new[] { areas.getInfo("1"), areas.getInfo("1.5") }),
            ("1 null", () => new[] { areas.getAreaByStageIdx(100, 2, 1), areas.getAreaByStageIdx(100, 3, 0) }));
    }

    // The results must not depend on the device's time zone, so the test sets the server's time.
    [Theory]
    [InlineData("0900 1500 2100", "09:10", true, 1200)]
    [InlineData("0900 1500 2100", "10:00", false, 18000)]
    [InlineData("0900 1500 2100", "22:00", false, 39600)]
    [InlineData("0900 1500 2100", "08:00", false, 3600)]
    [InlineData("0900 1500 2100", "09:30", false, 0)]
    [InlineData("0930 2350", "00:10", true, 600)]   // At 00:10, the boss that appeared at 23:50 is still there.
    [InlineData("0930 2350", "00:30", false, 32400)]
    [InlineData("1230 930", "10:30", false, 7200)]   // Times must be sorted as numbers, not as text.
    [InlineData("1200", "12:10", true, 1200)]
    [InlineData("1200", "13:00", false, 82800)]
    [InlineData("soon", "13:00", false, 0)]
    public void Field_bosses_come_and_go(string spawns, string now, bool isThere, float seconds)
    {
        Load("FIELDBOSS: STAGE_IDX,SPAWN_AT;" + string.Join(";", spawns.Split(' ').Select(at => "1," + at)),
            "SETTING: SETTING_KEY,SETTING_VALUE; SERVER_TIME_ZONE,32400");
        TimerUtil.setServerTime(DateTimeOffset.Parse($"2024-05-06T{now}:00+09:00", CultureInfo.InvariantCulture)
            .ToUnixTimeSeconds());
        Assert.Equal((isThere, seconds),
            (getFieldBossProvider()!.getFieldBossSpawnTime(new() { STAGE_IDX = 1, STAY = 1800 }, out var left), left));
        Assert.Equal((false, 0),
            (getFieldBossProvider()!.getFieldBossSpawnTime(new() { STAGE_IDX = 2, STAY = 1800 }, out left), left));
    }

    [Fact]
    public void Modes_ranks_and_guilds()
    {
        Load(Tables);
        var now = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        TimerUtil.setServerTime(now);
        State.TestPlayer.Load((MainDataManager.dungeonMgr = new()).InitUser, "dungeon.get_time_dungeon_list", true,
            new rk.Challenge[] { new() { CHALLENGE_SEQ = 6, OPEN_AT = now, CLOSE_AT = now } });
        State.TestPlayer.Load((MainDataManager.tryCntMgr = new()).InitUser, "tryCount.load_all_try_count", true,
            new rk.UserTryCnt[] { new() { TRY_CNT_IDX = 1, CNT = 2 } });
        var (challenges, dungeons, ranks,
            counts) = (getChallengeProvider()!, getDungeonProvider()!, getRankProvider()!, getTryCountProvider()!);
        Check(
            ("1 2 3 4 5 6", () => challenges.getList()),
            ("5 6", () => challenges.getLevelUpGuideList()),
            ("4", () => challenges.getInfoByChallengeType("SINGLE")),
            ("1", () => challenges.getInfoByStageIdx(8)),
            ("2", () => challenges.INFINITE_END_FLOOR),
            ("3 null", () => new[] { 1, 2 }.Select(challenges.getInfiniteNextFloor)),
            ("61 62", () => challenges.getInfiniteTowerList().Select(floor => floor.INFINITE_STAGE)),
            ("4 2 6", () => challenges.getChallengeSelectList()),
            ("2 3", () => dungeons.getDungeonSelectList()),
            ("1", () => dungeons.getStageDungeonInfo(8)),
            ("", () => getRaidProvider()!.getRaidSelectList()),
            ("null", () => getRaidProvider()!.getStageRaidInfo(8)),
            ("1 1 null", () => new[]
            {
                getPvpProvider()!.getInfoByType("ARENA"), getPvpProvider()!.getStagePvpInfo(70), getPvpProvider()!
                    .getStagePvpInfo(71)
            }),
            ("레드팀 ", () => new[] { 1, 3 }.Select(PvpProvider.GetCampName)),

            // Row 4 belongs to another ranking than row 3, so its ranks begin at 1 again.
            ("1 2 4 1 0 10 0", () => Enumerable.Range(1, 7).Select(ranks.GetRankMinValue)),
            ("1 2 3", () => ranks.getArenaRankList()),
            ("8 7 null", () => new[]
            {
                ranks.GetRankInfo("GUIDE", 60), ranks.GetRankInfo("GUIDE", 95), ranks.GetRankInfo("ARENA", 5)
            }),
            ("2 레벨", () => getTotalRankProvider()!.GetCategoryList("LEVEL") is [var board]
                ? $"{board.Index} {board.Name}" : null),

            ("2", () => getGuildCastleProvider()!.getFirstInfo()),
            ("2 3 1", () => getGuildCastleProvider()!.getList()),
            ("1 2", () => getGuildSkillProvider()!.getGroupListByIdx(33)),
            ("", () => getGuildSkillProvider()!.getGroupListByIdx(0)),
            ("True False False", () => new[] { "A", "INFINITE_TOWER_SWEEP", "B" }.Select(counts.HasCntByKey)),
            ("2", () => counts.getInfoSweep()));
        Assert.Contains("No Raid!", Errors);
    }

    [Fact]
    public void Heroes_and_collections()
    {
        Load(Tables);
        var (heroes, skills, collections) = (getHeroProvider()!, getHeroSkillProvider()!, getCollectionProvider()!);
        var (talents, tiers) = (getTalentProvider()!, getTalentConditionProvider()!);
        Check(("null", () => collections.getCollectionListAllByType("ITEM")),
            ("0", () => collections.getCollectionListCntByType("ITEM", 9, 9)));
        MainDataManager.unitMgr = new() { MAIN_UNIT = new() { HERO_IDX = 1 } };
        Check(
            ("88 0 0", () => new[]
            {
                heroes.getDefaultItem(1, "HAND"), heroes.getDefaultItem(1, "hand"), heroes.getDefaultItem(2, "HAND")
            }),
            ("WEAPON BODY HAND LEG", () => HeroProvider.getDrawingParts()),
            ("null", () => skills.getListByHero(0)),
            ("1 2 3", () => skills.getListByHero(1)),
            ("True", () => skills.getListByHero(1) == skills.getListByHero(1)),
            ("", () => skills.getListByHero(0)),
            ("2 1", () => skills.getNonTalentedSkillList(1)),
            ("2", () => skills.getNonTalentedSkill(1, 1)),
            ("3", () => skills.getTalentedListBySkillGroup(1, 1)),
            ("2 1", () => skills.getNewSkillList(1, 5)),
            ("6 7", () => talents.getTalentByHeroIdx(1)),
            ("6 8", () => talents.getTalentList([8, 6])),
            ("", () => talents.getTalentList(null)),
            ("True False", () => new[] { 6, 9 }.Select(talents.IsExists)),
            // Finds hero 1's tier 5, which needs level 23, and hero 12's tier 1, which needs level 3. They must not be
            // confused, although hero and level have the digits 123 in both cases.
            ("23 3", () => new[] { tiers.getInfoByHeroIdx_Level(1, 5), tiers.getInfoByHeroIdx_Level(12, 1) }),
            ("null", () => tiers.getInfoByHeroIdx_Level(1, 0)),
            ("3", () => tiers.getInfo("123")),
            ("23 null", () => new[] { tiers.getInfoByTalentIdx(1, 7), tiers.getInfoByTalentIdx(1, 8) }),
            ("23", () => tiers.getListByHeroIdx(1)),
            ("", () => tiers.getListByHeroIdx(12)),
            ("null", () => tiers.getListByHeroIdx(2)),
            ("33 0", () => new[] { 1, 9 }.Select(getBuffProvider()!.GetStatIdx)),
            ("1", () => getBuffDescProvider()!.getByStatIdx(33)),

            ("2 1", () => collections.getCollectionListByType("ITEM", 1, 1)),
            ("4", () => collections.getCollectionListByType("ITEM", 0, 0)),
            ("10 12", () => collections.getCollectionListByType("ITEM", 0, 0)[0].COLLECT_ITEM_LIST),
            ("2", () => collections.getCollectionListCntByType("ITEM", 1, 1)),
            ("True", () =>
                collections.getCollectionListByType("ITEM", 2, 1) == collections.getCollectionListByType("ITEM", 0, 0)),
            ("1 2 4", () => collections.getCollectionListAllByType("ITEM")),
            ("3", () => collections.getCollectionInfo(3)),
            ("40", () => getTitleProvider()!.getRewardTitle(7, 2)!.TITLE_IDX),
            ("null", () => getTitleProvider()!.getRewardTitle(7, 1)));
        MainDataManager.unitMgr = new() { MAIN_UNIT = new() { HERO_IDX = 2 } };
        Check(("3 1", () => collections.getCollectionListByType("ITEM", 1, 1)));
        Assert.Empty(Errors);
        tiers.getInfoByHeroIdx_Level(1, 77);
        Assert.Contains("getInfoByHeroIdx_Level has an error", Errors);
    }

    [Fact]
    public void Battles_read_their_records_by_numbers()
    {
        Load([.. Tables,
            "B_A: KIND,ID,NAME,TIME; STATE,3,Locomotion,0; STATE,4,Skill_2,0.2; FLOAT,3,BattleMode,0.5; BOOL,1,fast,; TRIGGER,2,Jump,",
            "B_PVS: NAME; Head; Hand",
            "B_FC: FIELD_NAME,MainSceneName,Scenes,FieldType,NPC_CAMERA,QMark,CAMERA_CONFIG; Forest,forest,a b,1,5:100:x:y:x:y,main:x,y",
            "B_FS: FIELD_NAME,SPOT_NAME,X,Y,Z,DAngle; Forest,Gate,1000,2000,3000,900",
            "B_JOB: JOB_IDX,SPRITE_NAME,NO_MARKER,CAMERA_WALK_QUARTER_VIEW,TRACK_RADIUS; 1,hero,1,x:x:x:y,-7",
            "B_SKILL: SKILL_IDX,TEMPLATE_NAME,ON_OUT_RANGE_TARGET,SKILL_MSG; 5,Slot,2,Hand",
            "B_ET: TEMPLATE_IDX,PREFAB,ROTATION_Y,SHOW_OPTION; 8,x,1.5,2",
            "B_E: EFFECT_LIST_IDX,ASSETS; 9,x y x; 10,"]);
        var battle = instance!.battleProv!;
        var field = battle.GetFieldConfig("Forest")!;
        var (x, y) = (field.NPC_CAMERA![0].CAMERA_FOR_SMALL, field.NPC_CAMERA[0].CAMERA_FOR_NORMAL);
        Assert.Equal(("forest", 1, 100, x, y),
            (field.MainSceneName, field.FieldType, field.NPC_CAMERA[0].APPROACH_DISTANCE, field.QMark!["main"],
                field.CAMERA_CONFIG));
        Assert.Equal(2, battle.MapPrefab2.Select(key => key.GetHexCode()).Distinct().Count());
        var (spot, job, skill, effect) = (battle.GetSpot("Forest",
            "Gate")!, battle.GetJobConfig(1)!, BattleProvider.GetSkillInfo(5)!, battle.GetEffectTempalte(8)!);
        Assert.Equal((new(1, 3, 2), 900), (spot.ToWorldPosition(), spot.DAngle));
        Assert.Equal(("hero", true, y, -7),
            (job.SPRITE_NAME, job.NO_MARKER, job.CAMERA_WALK_QUARTER_VIEW!.BIGGER_TARGET, job.TRACK_RADIUS));
        Assert.Equal(("Slot", 2, "Hand"),
            (skill.TEMPLATE_NAME, skill.ON_OUT_RANGE_TARGET, BattleProvider.GetPivotString(skill.SKILL_MSG)));
        Assert.Equal((x, 1.5f, 2), (effect.PREFAB, effect.ROTATION_Y, effect.SHOW_OPTION));
        Assert.Equal([x, y, x], BattleProvider.GetEffects(9)!);
        Assert.Same(field, battle.GetFieldConfig("Forest"));
        Check(
            ("null null", () => new object?[] { battle.GetFieldConfig("X"), battle.GetSpot("Forest", "X") }),
            ("null null null", () => new object?[]
            {
                battle.GetJobConfig(2), battle.GetEffectTempalte(1), BattleProvider.GetEffects(1)
            }),
            ("", () => BattleProvider.GetEffects(10)),
            ("0 0.07 0.2", () => new[] { battle.animStates[3], 1, battle.animStates[4] }.Select(battle.GetAnimStateTransition)),
            ("4 0.5", () => $"{battle.animStatesString["Skill_2"]} {battle.floats[3].damp}"),
            ("True", () => battle.bools.ContainsKey(1) && battle.triggers.ContainsKey(2) && battle.bools.Count == 1),
            ("|Head|null", () =>
                string.Join("|", new uint[] { 0, 1, 3 }.Select(id => BattleProvider.GetPivotString(id) ?? "null"))),
            ("0 1 3 0", () => new[] { -1, 0, 2, 3 }.Select(BattleProvider.GetStatIDxFromStatNo)),
            ("0 1 2", () => new[] { battle.STAT_NO_HP, battle.STAT_NO_F_MOVE_SPEED, battle.STAT_NO_B_MON }),
            ("HP Unknown 123", () => new[] { 1, 123 }.Select(BattleProvider.GetStatName)),
            ("2", () => BattleProvider.GetStatIdxByName("F_MOVE_SPEED")));
    }
}
