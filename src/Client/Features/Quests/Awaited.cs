namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public partial class NewQuestManager : Component
{
    public void ChaseRebirthGuide() { }
    public DefaultQuestController? GetQuestCtrl(int quest_idx) => null;
    public SceneObject? getMainQuestObject() => null;
    public void RemoveQuest(rk.UserQuest uq) { }
    public void TableReposition() { }
    public void StartDialgueScene(rk.UserQuest uq) { }
    public void DoQuest(rk.UserQuest uq) { }
    public void DoQuest() { }
    public void releaseQuestDic(bool destroy) { }
    public void CancelAutoQuest() { }
    public bool IS_SELECTED_CHASING() => false;
    public void StopChase() { }
    public void StartChase() { }
    public bool HaveStartSceneQuest() => false;
    public void DoRepeatQuest() { }
    public void NpcCastingCancel(int npc_idx) { }
    public void EndQuest(rk.UserQuest uq) { }
    public void CheckShareQuestDone(int quest_idx, int quest_order) { }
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

public partial class QuestConditionInfoController : Component
{
    public void setUserQuest(rk.Quest qinfo) { }
}

public partial class QuestInfoPopupController : Component
{
    public void setQuestInfo(rk.UserQuest user_quest) { }
}

public partial class QuestDataManager
{
    public bool CheckQuestSlotByStage(rk.UserQuest uq) => true;
}

public class QuestFocusListController : ListController
{
    public void AddQuestSlot(SceneObject? slot) { }
}
