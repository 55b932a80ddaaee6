namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class QuestDataManager
{
    /// No quest can be finished yet, so the item screens don't wait for one.
    public static bool CannotBeMetYet(rk.DisplayCondition? condition) => condition?.CHECK_TYPE == "QUEST";

    public rk.UserQuest getMaxMainQuestList() => new();
    public rk.Achievement? SELECTED_ACHIEVE { get; set; }
    public List<rk.UserAchievement> getCollectionRewardDoneList() => [];
    public rk.UserQuest? getNpcDialogQuest(rk.Npc npc) => null;
    public List<rk.Quest> getQuestListByNpc(string npc_idx) => [];
    public List<rk.UserQuest> getAllOpenQuestList() => UserQuests.FindAll(held => held.QUEST_STATUS == "OPEN");
    public List<rk.UserQuest> getAllOpenQuestList2() => getAllOpenQuestList();
    public List<rk.Quest> getStageUserQuestList(int stage_idx) => [];
    public string getQuestTypeByStage(int stage_idx) => "";
    public List<rk.UserQuest> getNpcDialogQuestList(rk.Npc npc) => [];
    public void StartDialogueScene(rk.UserQuest quest) => Awaited.Tell();

    public bool IS_CHASE_QUEST => false;
    public bool checkHaveStartSceneQuest() => false;
    public void ReleaseQuestAll() { }   // none is shown yet
    public void UserAchiveRewardListReset() { }
    public NewQuestManager? GetNewQuestManager() => null;
    public List<rk.UserQuest>? getStageQuestList() => null;
    public void CancelQuest(bool setAuto) { }   // nothing is chased yet
    public void UpdateResetATypeQuest() { }
    public void ExitCheck(Action cb) => cb();
    public void setQuestConditionInfo(string? key, int value) => Awaited.Tell();
    public void setQuestConditionDone(string? quest, int order) => Awaited.Tell();
    public void showQuestReward(int quest, string? order, string? rewards) => Awaited.Tell();
    public void checkShareQuestDone(int quest, int order) => Awaited.Tell();
    public void QuestFail(int quest) => Awaited.Tell();
    public void NpcMoveDone(string? npc) => Awaited.Tell();
    public void checkAchivementUpdate(int achievement, long value) => Awaited.Tell();
    public void checkAchivementDone(int achievement, long value) => Awaited.Tell();
    public void checkGuildAchivementDone(int achievement, long value) => Awaited.Tell();
}

public partial class NewQuestManager
{
    public void ChaseRebirthGuide() { }
    public DefaultQuestController? GetQuestCtrl(int quest_idx) => null;
}

public partial class DefaultQuestController
{
    public void dododo() { }
}

public partial class NewQuestSceneManager
{
    public static void Clear() { }
    public static bool InCutScene() => false;
}

public partial class TutorialCloser : Component;

public partial class TutorialHoldController : Component;

public partial class OpenTutorialController : Component
{
    public void setTypeInfo(List<rk.TypeInfo> opened) { }
}

public partial class QuestConditionInfoController : Component
{
    public void setUserQuest(rk.Quest qinfo) { }
}

public partial class QuestInfoPopupController : Component
{
    public void setQuestInfo(rk.UserQuest user_quest) { }
}
