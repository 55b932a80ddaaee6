using Larkfield;

namespace rk;

// The hero's current and last stage, its party, and its quest progress.
public partial class UnitInfo
{
    static QuestDataManager? Quests => MainDataManager.questMgr;
    static Stage? Here => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;

    public Stage? CURRENT_STAGE => Here;

    bool IsMain => Heroes?.MAIN_UNIT?.HERO_IDX == HERO_IDX;
    int RecentStage => Heroes?.getRecentStageIdx(HERO_IDX) ?? 0;
    static Stage? Find(int stageIdx) => MainDataProvider.getStageProvider()?.getInfo(stageIdx);

    public bool IS_PLAYED => RecentStage > 0;
    public bool CAN_CHANGE_UNIT_IN_NOW_FIELD => Heroes?.getChangeCurrentFieldAvailable(HERO_IDX) == true;
    public string RECENT_FIELD_INFO
        => RecentStage == 0 ? Texts.Fill("플레이 기록 없음") : Find(RecentStage)?.FIELD_INFO ?? Texts.Fill("Stage 정보 없음");
    public string CURRENT_FIELD_INFO => Here?.FIELD_INFO ?? Texts.Fill("Stage 정보 없음");
    public string RECENT_STAGE_NAME_DP => (IS_LEADER ? Here : Find(RecentStage))?.STAGE_NAME ?? "-";

    // --- Party and PvP match

    public bool IN_PARTY => USER_SEQ == Player?.USER_SEQ && MainDataManager.partyMgr?.InParty(includeMode: true) == true;
    public bool IS_MANAGER => MainDataManager.partyMgr?.IsManager(USER_SEQ, includeMode: true) == true;
    public bool IS_MANAGER_AND_DP_ABLE_STAGE_TYPE => IS_MANAGER
        && Here?.STAGE_TYPE is not ("DUNGEON" or "RAID" or "HERO_DUNGEON" or "HERO_RAID" or "GUILD_WAR" or "PVP2");

    /// <summary>Whether the party menu is available. It isn't in dungeons, raids, PvP matches and challenges.</summary>
    public bool PARTY_MENU_AVAIL => Here is { STAGE_IDX: not 0, IS_QUEST_STAGE: false };
    public bool PARTY_MANAGER_AVAIL => PARTY_MENU_AVAIL;

    public int CAMP_ID => (int)(KBattleScript.getSelectedUnitObject()?.x.CampIndex ?? 0);
    public int KILL_CNT => MainDataManager.getPvpDataManager()?.MY_KILL ?? 0;
    public int DEATH_CNT => MainDataManager.getPvpDataManager()?.MY_DEATH ?? 0;

    // --- Quests. `CURRENT_MAIN_QUEST` is the main hero's quest, even if this record describes another hero

    public Quest? CURRENT_MAIN_QUEST => Quests?.getMainQuestList() is [var first, ..] ? first.QUEST : null;
    public bool HAVE_MAIN_QUEST => CURRENT_MAIN_QUEST != null;
    public bool HAVE_MAIN_END_QUEST => CURRENT_MAIN_QUEST?.OPEN_CONDITION_TYPE == "END";
    public string CURRENT_MAIN_QUEST_LEVEL_DP => CURRENT_MAIN_QUEST is { } quest ? Texts.Fill("Lv. {0}", quest.MIN_LV) : "";
    public string CURRENT_MAIN_QUEST_DIFFICULTY => CURRENT_MAIN_QUEST?.DIFFICULTY ?? "";

    // The main quest of this hero, which may not be the main hero.
    Quest? OwnMainQuest => (IsMain ? Quests?.getMainQuestList() : Quests?.getOtherOpenMainQuestList()) is [var first, ..]
        ? first.QUEST : null;
    public string CURRENT_MAIN_QUEST_DP => OwnMainQuest?.DP_QUEST_TITLE ?? "-";
    public string CURRENT_MAIN_QUEST_DP_TYPE => OwnMainQuest?.DP_TYPE ?? "";

    int DoneHeroQuests => Quests?.getDoneHeroQuestList(HERO_IDX).Count ?? 0;
    int HeroQuests => Quests?.getHeroQuestListByHero(HERO_IDX).Count ?? 0;
    public string HERO_QUEST_INFO => $"{DoneHeroQuests}/{HeroQuests}";
    public float HERO_QUEST_EXP => HeroQuests == 0 ? 0 : (float)DoneHeroQuests / HeroQuests;

    /// <summary>Counts the quests of a type. Despite its name, `_doing` receives the number of finished
    /// quests.</summary>
    public void get_quest_progress_value(string type, out int _all, out int _doing)
    {
        var table = MainDataProvider.getQuestProvider();
        _all = ((type == "HERO" ? table?.GetHeroQuestList(HERO_IDX) : table?.getList(type)) ?? [])
            .Where(quest => quest.OPEN_CONDITION_TYPE != "END").Select(quest => quest.QUEST_IDX).Distinct().Count();
        _doing = (IsMain ? Quests?.getAllQuestList() : Quests?.getOtherAllQuestList())?.Count(quest
            => quest.QUEST_TYPE == type && quest.QUEST_STATUS == "REWARD_DONE"
                && (!IsMain || type != "HERO" || quest.QUEST?.NPC_IDX == HERO_IDX)) ?? 0;
    }

    float Progress(string type)
    {
        get_quest_progress_value(type, out var all, out var done);
        return all == 0 ? 0 : (float)done / all;
    }

    string ProgressText(string type, string none, float share)
    {
        get_quest_progress_value(type, out var all, out var done);
        return all == 0 ? Texts.Fill(none) : Texts.Fill("{2:F0}% ({0}/{1})", done, all, (int)(share * 100));
    }

    public float MAIN_QUEST_PROGRESS_SLIDER_VALUE => HAVE_MAIN_QUEST ? Progress("MAIN") : 1;
    public float SUB_QUEST_PROGRESS_SLIDER_VALUE => Progress("SUB");
    public float HERO_QUEST_PROGRESS_SLIDER_VALUE => Progress("HERO");
    public string MAIN_QUEST_PROGRESS_VALUE_DP
        => ProgressText("MAIN", "수행할 수 있는 메인 퀘스트가 없습니다.", MAIN_QUEST_PROGRESS_SLIDER_VALUE);
    public string SUB_QUEST_PROGRESS_VALUE_DP
        => ProgressText("SUB", "수행할 수 있는 서브 퀘스트가 없습니다.", SUB_QUEST_PROGRESS_SLIDER_VALUE);
    public string HERO_QUEST_PROGRESS_VALUE_DP
        => ProgressText("HERO", "수행할 수 있는 영웅 퀘스트가 없습니다.", HERO_QUEST_PROGRESS_SLIDER_VALUE);
}
