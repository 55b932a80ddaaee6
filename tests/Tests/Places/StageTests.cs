using Larkfield.Tests.Screens;
using Larkfield.Tests.StaticData;

namespace Larkfield.Tests.Places;

/// <summary>Tests the current stage and its related records with small data tables.</summary>
public sealed class StageTests : GameTest
{
    const int Field = 1, Raid = 2, RaidVariant = 3, Dungeon = 4, LowWar = 5, HighWar = 6, Battlefield = 7;
    const int Capling = 11, Boss = 12, QuestMob = 13, Tea = 21, Sword = 22;

    static AreaNpcDataManager Area => MainDataManager.getAreaNpcDataManager()!;
    static rk.Stage Stage(int idx) => MainDataProvider.getStageProvider()!.getInfo(idx)!;

    public StageTests()
    {
        StartGame();
        TimerUtil.setServerTime(1_900_000_000);
        TestTables.Use(
            """
            STAGE:STAGE_IDX,BASE_STAGE_IDX,STAGE_NAME,FIELD_TYPE,STAGE_TYPE,RECOMMENDED_LEVEL,DEFAULT_CHANNEL_COUNT
            1,0,들,MMO,NORMAL,1,1
            2,0,굴,ID,RAID,1,0
            3,2,깊은 굴,ID,HERO_RAID,1,0
            4,0,방,ID,DUNGEON,1,0
            5,0,앞,ID,RVR,30,0
            6,0,뒤,ID,RVR,40,0
            7,0,전장,ID,GUILD_RVR,1,0
            """,
            "RAID:RAID_IDX,STAGE_IDX,TYPE;1,2,NORMAL",
            "MONSTER:MOB_IDX,MOB_NAME,MOB_TYPE,LEVEL,MOB_EXP;11,갓,NORMAL,3,2000000;12,뿔,FIELDBOSS,9,1;13,탈,NORMAL,1,1",
            """
            STAGE_MONSTER:MOB_SEQ,STAGE_IDX,MOB_IDX,SPAWN_TYPE,QUEST_IDX,QUEST_ORDER,STAY,DROP_ITEMS
            1,1,11,ALWAYS,0,0,0,22 21
            2,1,11,ALWAYS,0,0,0,21
            3,1,12,ALWAYS,0,0,900,21
            4,1,13,QUEST,31,2,0,21
            """,
            "FIELDBOSS:STAGE_IDX,MOB_IDX,SPAWN_AT;1,12,0030;1,12,0330",
            "ITEM:ITEM_IDX,ITEM_TYPE;21,POTION;22,WEAPON",
            "QUEST:QUEST_SEQ,QUEST_IDX,QUEST_ORDER,QUEST_TYPE,LOC_TARGET_IDX;1,31,1,MAIN,1;2,31,2,MAIN,1;3,32,1,MAIN,1;4,33,1,MAIN,1");
    }

    static void Hold(int quest, int order, string status) => MainDataManager.questMgr!.Take(new()
    {
        _0 = [.. MainDataManager.questMgr.getAllQuestList() ?? [], new() { QUEST_IDX = quest, QUEST_ORDER = order, QUEST_STATUS = status }],
    }, isFirst: false);

    [Fact]
    public void A_variant_plays_the_mode_of_its_base()
    {
        Assert.Equal(("Y", true, 1),
            (Stage(RaidVariant).IS_MODE_STAGE, Stage(RaidVariant).IS_RAID, Stage(RaidVariant).RAID_INFO!.RAID_IDX));
        Assert.Equal("N", Stage(Field).IS_MODE_STAGE);
        Area.CURRENT_STAGE = Stage(Raid);
        Assert.False(Area.CheckStageDone());
        Assert.Equal(("Lv. 30 ~ Lv. 39", "Lv. 40"),
            (Stage(LowWar).CURRENT_RVR_MAX_LEVEL_DP, Stage(HighWar).CURRENT_RVR_MAX_LEVEL_DP));
    }

    [Fact]
    public void A_stage_lists_its_boss_first_and_a_quests_monster_only_at_its_step()
    {
        int[] Listed() => [.. Stage(Field).MONSTER_ORDER_LIST.Select(spawn => spawn.MOB_IDX)];
        Hold(31, 1, "OPEN");
        Assert.Equal([Boss, Capling], Listed());
        MainDataManager.questMgr!.getAllQuestList()![^1].QUEST_ORDER = 2;
        Assert.Equal([Boss, QuestMob, Capling], Listed());

        Assert.Equal([Sword, Tea], Stage(Field).REWARD_LIST.Select(item => item.ITEM_IDX));
        Assert.Equal("획득 가능한 경험치 : 2,400,000,000", Stage(Field).MONSTER_ORDER_LIST[2].EXP_RATIO);
        Assert.Equal("매 시간 30분에 등장하며,\n3시간마다 등장합니다.", Stage(Field).MONSTER_ORDER_LIST[0].FIELD_BOSS_SPAWN_DP);
        Hold(32, 1, "REWARD_DONE");
        Hold(33, 1, "REWARD_DONE");
        Assert.Equal("66% (2/3)", Stage(Field).MAIN_QUEST_PROGRESS_VALUE_DP);
    }

    [Fact]
    public void Loot_is_counted_from_the_first_reset_and_only_equipment_stays_apart()
    {
        Area.AddTotalGoldInStage(5);
        Area.InitTotalStageReward();
        foreach (var (item, count) in ((int, int)[])[(Tea, 3), (Sword, 1), (Tea, 2), (Sword, 1)])
            Area.AddTotalItemInStage(new() { ITEM_IDX = item, ITEM_CNT = count });
        Area.AddTotalGoldInStage(7);
        Assert.Equal([(Tea, 5), (Sword, 1), (Sword, 1)],
            Stage(Field).TOTAL_REWARD_ITEM.Select(item => (item.ITEM_IDX, item.ITEM_CNT)));
        Assert.Equal(7, Stage(Field).TOTAL_REWARD_GOLD);
    }

    [Fact]
    public void A_field_boss_is_not_announced_in_an_instance()
    {
        Area.CURRENT_STAGE = Stage(Dungeon);
        Area.SetFieldBossStage("", Field, Boss);
        Assert.Null(Area.FIELD_BOSS);
        Area.CURRENT_STAGE = Stage(Field);
        Area.SetFieldBossStage("", Field, Boss);
        Assert.Equal((Boss, Field), (Area.FIELD_BOSS!.BOSS_IDX, Area.FIELD_BOSS_STAGE!.STAGE_IDX));
    }

    [Fact]
    public void An_announced_field_boss_stays_its_time_though_the_clock_is_a_moment_behind()
    {
        const long now = 1_900_000_000;
        const int stay = 900;
        var provider = MainDataProvider.getFieldBossProvider()!;
        Assert.False(provider.getFieldBossSpawnTime(new() { STAGE_IDX = Field, STAY = stay }, out var left));
        TimerUtil.setServerTime(now + (long)left - 1);
        Area.CURRENT_STAGE = Stage(Field);
        Area.SetFieldBossStage("", Field, Boss);
        Assert.Equal(now + (long)left + stay, VLUtil.ToUnixTime(Area.FIELD_BOSS!.UNTIL));
    }

    [Theory]
    [InlineData(Battlefield, true)]
    [InlineData(Field, false)]
    public void A_lost_guild_battle_sends_to_the_lobby_only_who_is_still_there(int whereThen, bool isSent)
    {
        var told = 0;
        Area.setVoidDelegate("onGuildBossUpdate", () => told++);
        Area.CURRENT_STAGE = Stage(Battlefield);
        Area.GUILD_RVR_BOSS = new(Battlefield, Boss, alive: false, isKilled: false, 0);
        Area.CURRENT_STAGE = Stage(whereThen);
        Step(60, 0.1);
        Assert.Equal((1, isSent), (told, Server.Calls.Contains("user.enter_lobby False")));
    }
}
