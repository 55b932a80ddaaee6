using Larkfield;

namespace rk;

// Records for the tabs of the level-up guide, which suggest ways to gain experience. Their properties read the current
// state at each call.

public class LvUpConflictStage
{
    const int KillsAnHour = 1200;

    public bool PLAY_POSSIBLE => MainDataProvider.getDisplayConditionProvider()?.getInfo("MAIN_CONFLICT", 0) is not { IS_OPEN: false };
    public Stage? CONFLICT_STAGE => PLAY_POSSIBLE ? MainDataManager.getAreaNpcDataManager()?.getRVRCanEnterStage() : null;
    public bool HAVE_CONFLICT_STAGE => CONFLICT_STAGE != null;
    public string DP_QUEST_1001 => CONFLICT_STAGE?.REGION_A_QUEST_PROGRESS_VALUE_DP ?? "";
    public string DP_QUEST_1002 => CONFLICT_STAGE?.REGION_B_QUEST_PROGRESS_VALUE_DP ?? "";

    public string EXP_RATIO => CONFLICT_STAGE is not { } stage ? "" : LvUpContents.ExpText(KillsAnHour
        * (MainDataProvider.getStageMonsterProvider()?.getStageMonsterNoDuplicateByStageIdx(stage.STAGE_IDX, true)
            .Select(place => place.MONSTER?.MOB_EXP ?? 0).DefaultIfEmpty().Max() ?? 0));
}

public class LvUpContents
{
    internal static string ExpText(int exp) => Texts.Fill("획득 가능한 경험치 : {0:#,0}", exp);

    static int Used(int try_cnt_idx) => MainDataManager.getTryCountDataManager()?.GetInfo(try_cnt_idx)?.CNT ?? 0;

    public bool HAVE_GUILD => MainDataManager.getUserInfoDataManager()?.getUserInfo()?.GUILD_SEQ > 0;

    public int AVAIL_SCROLL_CNT
        => MainDataProvider.getTryCountProvider()?.getInfoByKey("BUY_LIMIT_GUILD1") is { } row ? row.CNT - Used(row.TRY_CNT_IDX) : 0;

    public string SCROLL_EXP
    {
        get
        {
            var rewards = MainDataProvider.getRewardProvider();
            var scroll = ProductsOf("STORE_GUILD_TK")?.SelectMany(product => rewards?.getProductList(product.PRODUCT_IDX) ?? [])
                .FirstOrDefault(reward => reward.REWARD_TYPE == "HERO_EXP");
            return scroll == null ? "" : ExpText((rewards?.GetCalcedReward(scroll) ?? scroll).REWARD_VALUE);
        }
    }

    static List<Product>? ProductsOf(string key)
    {
        if (MainDataProvider.getMarketProvider()?.getMarketInfo(key) is { } market)
            return MainDataProvider.getProductProvider()?.getListByMarket(market.MARKET_IDX);
        Log.Error("No marKet Info");
        return null;
    }

    static List<Achievement> Missions => MainDataProvider.getAchievementProvider()?.getMissionList() ?? [];

    static int ExpOf(Achievement mission)
        => MainDataProvider.getRewardProvider()?.getRewardExp("ACHIEVEMENT", mission.ACHIEVEMENT_IDX) ?? 0;

    /// <summary>The number of missions that grant experience and that the player hasn't finished since their last
    /// reset.</summary>
    public int AVAIL_MISSION_CNT => Missions.Count(mission => ExpOf(mission) > 0) - Missions.Count(IsFinished);

    static bool IsFinished(Achievement mission)
        => MainDataManager.getQuestDataManager()?.getUserAchievement(mission.ACHIEVEMENT_IDX) is { } record
            && record.ACHIEVE_STATUS is "DONE" or "REWARD_DONE" && record.RESET_AT > record.NOW_TIME;

    public string AVAIL_MISSION_CNT_DP => $"{AVAIL_MISSION_CNT}/{Missions.Count}";

    public string DAILY_MISSION_EXP
    {
        get
        {
            if (MainDataProvider.getAchievementProvider()?.getDailyMissionList() is [var first, ..])
                return ExpText(ExpOf(first));
            Log.Error("No DailyMission");
            return "";
        }
    }

    public int AVAIL_EXP_BOOSTER_CNT
    {
        get
        {
            var count = 0;
            foreach (var product in ProductsOf("STORE_USEITEM") ?? [])
                foreach (var reward in MainDataProvider.getRewardProvider()?.getProductList(product.PRODUCT_IDX) ?? [])
                {
                    if (reward.REWARD_TYPE != "ITEM" || MainDataProvider.getItemProvider()?.getInfo(reward.REWARD_VALUE)
                        is not { ITEM_TYPE: "POTION", USE_TYPE: "EXP_POTION" })
                        continue;
                    if (MainDataProvider.getTryCountProvider()?.getInfo(product.TRY_CNT_IDX) is not { } row)
                    {
                        Log.Error("No Try Count");
                        return 0;
                    }
                    count += row.CNT - Used(row.TRY_CNT_IDX);
                }
            return count;
        }
    }

    public bool HAVE_CONTENTS => AVAIL_SCROLL_CNT > 0 || AVAIL_MISSION_CNT > 0 || AVAIL_EXP_BOOSTER_CNT > 0;
}

public class LvUpSubQuest
{
    public int AVAIL_SUB_QUEST_CNT
        => MainDataProvider.getQuestProvider()?.getNpcSubQuestList().Count(quest => quest.IS_ACCPTABLE == "Y") ?? 0;

    public int AVAIL_REPEAT_QUEST_CNT
    {
        get
        {
            if (MainDataProvider.getTryCountProvider()?.getInfoByKey("REPEAT_QUEST") is { } row)
                return row.CNT - (MainDataManager.getTryCountDataManager()?.GetInfo(row.TRY_CNT_IDX)?.CNT ?? 0);
            Log.Error("No TryCount Info");
            return 0;
        }
    }

    public bool HAVE_TRY_COUNT => AVAIL_REPEAT_QUEST_CNT > 0;
}
