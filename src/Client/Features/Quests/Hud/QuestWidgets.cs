using System.Numerics;

namespace Larkfield;

/// <summary>A list of quests that scrolls to the first one in progress.</summary>
[UnusedHere]
public class QuestFocusListController : ListController
{
    const float Delay = 0.1f;

    public ScrollView? sv;

    /// <summary>How many quests the list shows at once.</summary>
    public int MaxDrawNum = 5;
    List<SceneObject>? drawQuestList;

    public void AddQuestSlot(SceneObject? slot)
    {
        if (slot.Alive())
            (drawQuestList ??= []).Add(slot);
    }

    public override void drawList()
    {
        base.drawList();
        if (!IsCallPending(nameof(FocusingQuestSlot)))
            CallLater(nameof(FocusingQuestSlot), Delay);
    }

    public void FocusingQuestSlot()
    {
        if (!sv.Alive() || drawQuestList is not { Count: > 0 } drawn)
            return;
        drawQuestList = null;
        var excess = drawn.Count - MaxDrawNum;
        if (excess <= 0)
            return;
        for (var i = 0; i < drawn.Count; i++)
        {
            if (!drawn[i].Alive() || drawn[i].GetComponent<DataMapper>().OrNull()?.getData<rk.Quest>() is not { } quest)
                continue;
            if (i <= excess)
                ScrollTo(drawn[i]);
            if (quest.QUEST_STATUS is "OPEN" or "DONE")
                return;
        }
        if (drawn.Find(slot => slot.Alive()) is { } first)
            ScrollTo(first);
    }

    void ScrollTo(SceneObject slot)
    {
        var y = slot.Transform.LocalPosition.Y;
        sv!.Panel.clipOffset = new(0, y);
        sv.Object.Transform.LocalPosition = new Vector3(0, -y, 0);
    }
}

/// <summary>Shows an object only while a quest has the status `OPEN_STATUS`. If that is empty, shows it unless the
/// quest has the status `CLOSE_STATUS`.</summary>
[UnusedHere]
public class LayerDpController : Component
{
    /// <summary>The object to show or hide. Null means this component's own object.</summary>
    public SceneObject? DisplayTarget;
    public string QUEST_NAME = "", OPEN_STATUS = "", CLOSE_STATUS = "";

    Action? update;

    protected override void OnEnabled()
    {
        SetDisplay();
        MainDataManager.getQuestDataManager()?.setVoidDelegate("onQuestListUpdate", update ??= SetDisplay);
    }

    protected override void OnDisabled()
    {
        // If this component has hidden its own object, it must still be told when quests change. Otherwise, it could
        // never show the object again.
        if (update != null && (!this.Alive() || Target != Object))
            MainDataManager.getQuestDataManager()?.removeVoidDelegate("onQuestListUpdate", update);
    }

    SceneObject Target => DisplayTarget.Alive() ? DisplayTarget : Object;
    int QuestIdx => MainDataProvider.getGuidProvider()?.getInfoByKey2(QUEST_NAME) ?? 0;
    string Status => MainDataManager.getQuestDataManager()?.getUserQuestInfo(QuestIdx)?.QUEST_STATUS ?? "CLOSED";
    bool IsQuest => MainDataProvider.getQuestProvider()?.hasQuest(QuestIdx) == true;

    public void SetDisplay()
    {
        if (OPEN_STATUS == "")
            SetClose();
        else
            SetOpen();
    }

    public void SetOpen()
    {
        if (QuestIdx != 0 && IsQuest)
            Target.SetActive(Status == OPEN_STATUS);
    }

    public void SetClose()
    {
        if (IsQuest)
            Target.SetActive(Status != CLOSE_STATUS);
    }
}

/// <summary>A row in the HUD's quest list. It is shown while the player can collect a VIP reward.</summary>
public class VipQuestSlotController : Component
{
    public SceneObject? controller;
    NewQuestManager? questMgr;

    protected override void OnStarted()
    {
        Init();
        CheckVipReward();
    }

    public void Init()
    {
        questMgr = GetComponentAbove<NewQuestManager>();
        controller.OrNull()?.SetActive(false);
    }

    public void CheckVipReward()
    {
        var isWaiting = MainDataManager.getUserInfoDataManager()?.CheckVipReward() == true;
        if (!controller.Alive() || controller.ActiveSelf == isWaiting)
            return;
        controller.SetActive(isWaiting);
        questMgr.OrNull()?.TableReposition();
    }

    public void OnClick() => PopupManager.showPopup("MembersPopup", false, false);
}

/// <summary>Runs `cb` when its object is destroyed. Used to enter the field after a time-travel scene.</summary>
public class WarpEndController : Component
{
    public Action? cb;

    protected override void OnDestroyed()
    {
        var then = cb;
        cb = null;
        then?.Invoke();
    }
}
