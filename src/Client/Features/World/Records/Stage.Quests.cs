using Larkfield;

namespace rk;

// Lists the player's quests in a stage, and counts how many of the stage's quests he has finished.
public partial class Stage
{
    const int CampA = 1002, CampB = 1001;

    public List<UserQuest> IN_STAGE_OPEN_QUEST_LIST
        => MainDataManager.getQuestDataManager()?.getAllOpenQuestList2().FindAll(open
            => open.QUEST?.LOC_TARGET_IDX is { } target and not 0 && (target == STAGE_IDX || target == BASE_STAGE_IDX)) ?? [];

    /// <summary>The open quests that the maps show in this stage: those that lead here or to a variant of this stage, such as the
    /// wood at night, and those that lead to a place which is on no map, such as a dungeon, if the NPC who sends the hero there
    /// lives here.</summary>
    internal List<UserQuest> QuestsOnMap
        => MainDataManager.getQuestDataManager()?.getAllOpenQuestList3().FindAll(open
            => open.QUEST is { LOC_TARGET_IDX: not 0 } step && IsShownHere(step)) ?? [];

    bool IsShownHere(Quest step)
    {
        var goal = step.LOC_TARGET_IDX;
        var goalBase = MainDataProvider.getStageProvider()?.getInfo(goal)?.BASE_STAGE_IDX ?? 0;
        return goal == STAGE_IDX || goal == BASE_STAGE_IDX || goalBase == STAGE_IDX
            || !IsOnMaps(goal) && !IsOnMaps(goalBase) && IsHomeOf(step.NPC_IDX);
    }

    static bool IsOnMaps(int stage) => MainDataProvider.getStageProvider()?.getInfo(stage)?.AREA_INFO.AREA_IDX > 0;

    bool IsHomeOf(int npc)
        => MainDataProvider.getNpcConditionProvider()?.getNowNpcCondition(STAGE_IDX, npc, check_lv: true) is { DP_YN: not "N" };

    public bool IS_EXIST_OPEN_QUEST => IN_STAGE_OPEN_QUEST_LIST.Count > 0;
    public bool HAVE_DISPLAY_CONDITION => Gate != null;

    public string DISPLAYCONDITION_QUEST_TITLE_DP
        => MainDataProvider.getDisplayConditionProvider()?.getInfo("MAP", STAGE_IDX)?.QUEST?.DP_QUEST_TITLE ?? "";

    public float MAIN_QUEST_PROGRESS_SLIDER_VALUE => ProgressOf("MAIN").Share;
    public float SUB_QUEST_PROGRESS_SLIDER_VALUE => ProgressOf("SUB").Share;
    public float HERO_QUEST_PROGRESS_SLIDER_VALUE => ProgressOf("HERO").Share;
    public float REGION_A_QUEST_PROGRESS_SLIDER_VALUE => ProgressOf("DAILY", CampA).Share;
    public float REGION_B_QUEST_PROGRESS_SLIDER_VALUE => ProgressOf("DAILY", CampB).Share;

    public string? MAIN_QUEST_PROGRESS_VALUE_DP => ProgressOf("MAIN").Describe("이 지역의 메인 퀘스트가 없습니다.");
    public string? SUB_QUEST_PROGRESS_VALUE_DP => ProgressOf("SUB").Describe("이 지역의 서브 퀘스트가 없습니다.");
    public string? HERO_QUEST_PROGRESS_VALUE_DP => ProgressOf("HERO").Describe("[39555FFF]이 지역의 영웅 퀘스트가 없습니다.[-]");

    public string? REGION_A_QUEST_PROGRESS_VALUE_DP
        => ProgressOf("DAILY", CampA).Describe("[39555FFF]심판자 퀘스트가 없습니다.[-]", MidpointRounding.AwayFromZero);

    public string? REGION_B_QUEST_PROGRESS_VALUE_DP
        => ProgressOf("DAILY", CampB).Describe("[39555FFF]구원자 퀘스트가 없습니다.[-]", MidpointRounding.AwayFromZero);

    readonly record struct Progress(int Done, int Count)
    {
        public float Share => Count == 0 ? 0 : (float)Done / Count;

        public string? Describe(string withoutQuests, MidpointRounding rounding = MidpointRounding.ToZero)
            => Count == 0 ? L.T(withoutQuests) : Texts.Fill("{2:F0}% ({0}/{1})", Done, Count, MathF.Round(Share * 100, rounding));
    }

    Progress ProgressOf(string type, int camp = 0)
    {
        var quests = (MainDataProvider.getQuestProvider()?.getLocationQuestList(STAGE_NAME ?? "") ?? [])
            .FindAll(quest => quest.QUEST_TYPE == type && type switch
            {
                "HERO" => quest.NPC != null && quest.NPC_IDX == MainDataManager.getUnitDataManager()?.MAIN_UNIT?.HERO_IDX,
                "DAILY" => quest.NPC?.CAMP_ID == camp,
                _ => true,
            });
        return new(quests.Count(IsFinished), quests.Count);
    }

    // Whether the player has finished this quest. A daily quest must have been finished since its last reset.
    static bool IsFinished(Quest last)
    {
        var held = MainDataManager.getQuestDataManager()?.getUserQuestInfoByCondition(last.QUEST_IDX, last.QUEST_ORDER);
        if (held is not { QUEST_STATUS: "REWARD_DONE" })
            return false;
        var dayAgo = VLUtil.ToUnixTime(TimerUtil.getServerDateTime().AddDays(-1).ToUniversalTime());
        return last.QUEST_TYPE != "DAILY" || held.BEF_RS_AT < held.S_AT && held.BEF_RS_AT > dayAgo;
    }
}
