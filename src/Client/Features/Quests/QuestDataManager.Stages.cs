namespace Larkfield;

// Decides in which stages a quest appears in the quest list.
public partial class QuestDataManager
{
    static rk.Stage? StageOf(int? stage_idx) => stage_idx is >= 1 ? MainDataProvider.getStageProvider()?.getInfo(stage_idx.Value) : null;

    // Whether this is a field or town where the player can stay as long as he likes.
    static bool IsFreeStage(rk.Stage stage) => stage.STAGE_TYPE is "NORMAL" or "ESCORT" or "LOBBY" or "GUILD_TOWN" or "RVR";

    /// <summary>Whether quests can lead the hero out of the current stage, because it isn't a dungeon or match.</summary>
    internal bool IsInFreeStage => CurrentStage is { } here && IsFreeStage(here);

    /// <summary>Whether the quest list shows a quest in the current stage. Open fields, lobbies and guild towns show all
    /// quests, dungeons and matches only their own. The wood of two sides and the tower, which has no end, also show main
    /// quests.</summary>
    public bool CheckQuestSlotByStage(rk.UserQuest main_quest)
    {
        var (here, step) = (CurrentStage, main_quest.QUEST);
        var place = StageOf(step?.LOC_TARGET_IDX);
        var answer = true;
        if (here != null && main_quest.QUEST_STATUS != "DONE")
        {
            var npcStage = StageOf(step?.NPC_IDX);
            var isNpcHere = npcStage?.STAGE_IDX == here.STAGE_IDX;
            answer = LeadsOutOf(here, main_quest) || MainDataManager.getAreaNpcDataManager()!.IsTutoStage()
                ? npcStage == null || isNpcHere
                : isNpcHere || place != null && (place.STAGE_IDX == here.STAGE_IDX || step!.QUEST_TYPE == "STAGE"
                    && here.BASE_STAGE_IDX >= 1 && here.BASE_STAGE_IDX == place.BASE_STAGE_IDX);
        }
        if (place?.STAGE_TYPE == "RVR" && main_quest.QUEST_STATUS == "OPEN" && step!.QUEST_TYPE == "DAILY")
            answer = here?.STAGE_IDX == place.STAGE_IDX && step.NPC?.CAMP_ID == KBattleScript.campId();
        return step?.OPEN_CONDITION_TYPE == "END" ? here is { STAGE_TYPE: "NORMAL" or "ESCORT" } : answer;
    }

    // Whether the quest can be continued from this stage, even if its goal is in another one.
    static bool LeadsOutOf(rk.Stage here, rk.UserQuest quest) => here.STAGE_TYPE switch
    {
        "NORMAL" or "ESCORT" => true,
        "LOBBY" or "GUILD_TOWN" => quest.QUEST_TYPE != "STAGE",
        "RVR" or "INFINITE" => quest.QUEST_TYPE == "MAIN",
        _ => false,
    };

    /// <summary>Returns the name of the scene object that shows the first main quest in the quest list, or "" if there
    /// is no such quest.</summary>
    public string MainQuestSlotName() => getMainQuestList().Where(held => held.QUEST?.DP_TYPE == "1")
        .MinBy(held => held.QUEST!.QUEST_SEQ) is { } first ? "00_999_" + first.QUEST_SLOT_NAME : "";
}
