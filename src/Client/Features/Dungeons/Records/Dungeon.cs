using Larkfield;

namespace rk;

public partial class Dungeon
{
    public string MODE_TYPE => "DUNGEON";

    /// <summary>Always null, because the condition for entering a dungeon isn't stored as a quest. `IS_OPEN` checks
    /// it.</summary>
    public Quest? OPEN_QUEST => null;
    public UserQuest? OPEN_USER_QUEST => null;

    public Stage? STAGE
    {
        get => stage ??= MainDataProvider.getStageProvider()?.getInfo(STAGE_IDX);
        set => stage = value;
    }

    public List<Quest>? LOC_QUEST => locQuestList ??= MainDataProvider.getQuestProvider()?.getLocationQuestList(STAGE_IDX);

    public bool IS_OPEN => ModeGate.IsOpen(DISPLAY_CONDITION_KEY, OPEN_LV);
    public bool IS_LOCKED => ModeGate.IsLocked(DISPLAY_CONDITION_KEY);

    public UserTryCnt USER_TRY_COUNT_INFO => UserTryCnt.Of(TRY_CNT_IDX);
    public UserTryCnt CHARGE_TRY_COUNT_INFO => UserTryCnt.Of(CHARGE_TRY_CNT_IDX);

    /// <summary>The experience that the main hero would gain from this dungeon at his current level.</summary>
    public int EXP => ModeGate.Experience(ref checked_lv, ref d_exp, LOC_QUEST, STAGE_IDX, STAGE);
}

/// <summary>Calculations that dungeons and raids share: whether the player may enter, and how much experience the stage
/// gives.</summary>
static class ModeGate
{
    static UnitInfo? MainHero => MainDataManager.getUnitDataManager()?.MAIN_UNIT;

    public static bool IsOpen(string? condition, int level) => MainHero is { } hero && hero.LEVEL >= level
        && MainDataProvider.getDisplayConditionProvider()?.getDisplayConditionResult(condition, 0) == true;

    /// <summary>Whether content with this display condition hasn't been released yet.</summary>
    public static bool IsLocked(string? condition)
        => MainDataProvider.getDisplayConditionProvider()?.getInfo(condition, 0)?.CHECK_TYPE is "UPDATE" or "LOCK";

    /// <summary>Returns the experience that the main hero gains in a stage. Computes it again only when his level has
    /// changed.</summary>
    public static int Experience(ref int checkedLevel, ref int sum, List<Quest>? quests, int stageIdx, Stage? stage)
    {
        if (MainHero is not { } hero)
            return 0;
        if (hero.LEVEL == checkedLevel)
            return sum;
        (checkedLevel, sum) = (hero.LEVEL, 0);
        if (quests is not [var quest, ..])
        {
            Log.Error("No Quest Error");
            return 0;
        }
        var rewards = MainDataProvider.getRewardProvider();
        var monsters = MainDataProvider.getMonsterProvider();
        var stages = stage is { BASE_STAGE_IDX: >= 1 }
            ? MainDataProvider.getStageProvider()?.getStageListByBase(stage.BASE_STAGE_IDX).Select(one => one.STAGE_IDX) ?? []
            : [stageIdx];
        sum = (rewards?.getRewardExp("QUEST", quest.QUEST_IDX) ?? 0) + (rewards?.getRewardExp("STAGE", stageIdx) ?? 0)
            + stages.Sum(one => monsters?.getStageMonsterExp(one) ?? 0);
        return sum;
    }
}
