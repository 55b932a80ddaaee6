namespace Larkfield;

/// <summary>A slot in a list of NPCs. Its button sends the hero to the NPC.</summary>
public class NpcNaviController : Component, ISelectableSlot
{
    static NpcNaviController? selectedSlot;
    static rk.Npc? selectedNpc;

    /// <summary>`focusLayer` is shown while the hero walks to this NPC, `selectedLayer` while this slot is selected in
    /// the list.</summary>
    public SceneObject? focusLayer, selectedLayer;

    GridMapper? gm;
    rk.Npc? npc;

    [ResetAt(Moment.Title)]
    static void Forget() => (selectedSlot, selectedNpc) = (null, null);

    public static rk.Npc? getSelectedNpc() => selectedNpc;

    protected override void OnStarted()
    {
        gm = GetComponentAbove<GridMapper>();
        npc = this.Bound<rk.Npc>();
        if (npc == null || npc.NPC_IDX != selectedNpc?.NPC_IDX)
            return;
        SetFocus(true);
        selectedSlot = this;
    }

    public void clickNpc() => TraceUtil.Toggle(!focusLayer.Alive() || focusLayer.ActiveSelf, goNpc, stopNpc);

    public void goNpc()
    {
        if (npc is not { } goal)
            return;
        MainDataManager.questMgr?.CancelQuest(false);
        StopNpcTracking();
        (selectedSlot, selectedNpc) = (this, goal);
        // Highlight the NPC before the walk starts: a walk that is refused ends at once and removes the highlight.
        SetFocus(true);
        // The list over the field would hide the hero and the button for an instant move, and later the talk.
        var list = GetComponentAbove<DeviceBackController>();
        Action<bool> closeList = isGoing =>
        {
            if (isGoing)
                list.OrNull()?.RunEvent();
        };
        var onEnd = closeList + NpcVisit.TalkOnArrival(goal) + (_ => EndWalkTo(goal));
        if (WorldmapStageController.GetStage() is not { } shown)
        {
            NPCFactory.MoveToNpc(goal.NPC_IDX, onEnd);
            closeList(selectedNpc == goal);
        }
        else if (TraceUtil.BeginTraceNpc(shown.STAGE_IDX, goal.NPC_IDX, explicitCancel: true, false, cancelQuest: false, onEnd))
            UIOnOffManager.SetByTag("SET_MAP", true);
    }

    // Removes the highlight from the NPC's list entry after the walk to the NPC.
    static void EndWalkTo(rk.Npc goal)
    {
        if (selectedNpc != goal)
            return;
        selectedSlot.OrNull()?.SetFocus(false);
        Forget();
    }

    public void stopNpc()
    {
        StopNpcTracking();
        // Also reset this slot. `selectedSlot` may be a slot for the same NPC in another list.
        SetFocus(false);
    }

    public static void StopNpcTracking()
    {
        selectedSlot.OrNull()?.SetFocus(false);
        if (selectedNpc != null)
            TraceUtil.StopTrace(init: true, ignoreOnCancel: false);
        Forget();
    }

    public void SelectNpc()
    {
        gm.OrNull()?.SelectedSlot = this;
        if (npc != null)
            WorldmapStageController.SetMinimapFocus(npc);
    }

    public void SetFocus(bool isActive) => focusLayer.OrNull()?.SetActive(isActive);
    public void OnSelected(bool flag) => selectedLayer.OrNull()?.SetActive(flag);
    public void SetEnd() => WorldmapStageController.InitFocus();
}

/// <summary>A button that sends the hero to an NPC, preferably of the current stage.</summary>
public class MoveToNpcController : Component
{
    /// <summary>The NPC's index. If it is 0, the first NPC of type `NpcType` is used.</summary>
    public int NpcIdx;
    public string NpcType = "";

    /// <summary>Shown while the hero is walking to the NPC.</summary>
    public SceneObject? focusLayer;

    public void ClickNpc() => TraceUtil.Toggle(!focusLayer.Alive() || focusLayer.ActiveSelf, GoToNpc, StopChaseNpc);

    // If no such NPC is here, as in the guild's town, goes to the nearest one elsewhere or says that there is no way.
    void GoToNpc()
    {
        if (FindNpc() == null && MainDataProvider.getNpcProvider()?.GetRows("NPC_TYPE = ?", NpcType) is [var elsewhere, ..])
            NpcVisit.BeginAtNearestPlace(elsewhere);
        else
            MoveToNpc();
    }

    rk.Npc? FindNpc() => NpcIdx >= 1 ? MainDataProvider.getNpcProvider()?.getInfo(NpcIdx)
        : NpcType != "" ? NPCFactory.getNowNPCList().Find(other => other.NPC_TYPE == NpcType) : null;

    /// <summary>Sends the hero to the NPC, if it is in the current stage.</summary>
    public void MoveToNpc()
    {
        if (FindNpc() is not { } npc)
            return;
        MainDataManager.questMgr?.CancelQuest(false);
        SetFocus(true);
        Action<bool> onEnd = EndWalk;
        NPCFactory.MoveToNpc(npc.NPC_IDX, onEnd + NpcVisit.TalkOnArrival(npc));
    }

    void EndWalk(bool isReached)
    {
        if (isReached)
            StopChaseNpc();
        else
            SetFocus(false);
    }

    public void StopChaseNpc()
    {
        if (!focusLayer.Alive() || !focusLayer.ActiveSelf)
            return;
        SetFocus(false);
        TraceUtil.StopTrace(init: true, ignoreOnCancel: false);
    }

    public void SetFocus(bool flag) => focusLayer.OrNull()?.SetActive(flag);
}

/// <summary>Sends the hero to an NPC in any stage. Both are given either by their names in the table GUID (`NpcId`,
/// `StageId`) or by their numbers.</summary>
[UnusedHere]
public class VLNpcFinder : Component
{
    public string NpcId = "", StageId = "";
    public int npc_idx, stage_idx;

    protected override void OnStarted()
    {
        if (NpcId != "")
            npc_idx = IndexOf(NpcId);
        if (StageId != "")
            stage_idx = IndexOf(StageId);
    }

    static int IndexOf(string key) => MainDataProvider.getGuidProvider()?.getInfoByKey2(key) ?? 0;

    public void StartTraceById(string npc_id, string stage_id) => StartTraceByIdx(IndexOf(npc_id), IndexOf(stage_id));

    public void StartTraceByIdx(int npc_idx, int stage_idx)
    {
        (this.npc_idx, this.stage_idx) = (npc_idx, stage_idx);
        StartTrace();
    }

    public void StartTrace()
    {
        if (MainDataProvider.getNpcProvider()?.getInfo(npc_idx) is not { } npc)
            return;
        MainDataManager.questMgr?.CancelQuest(false);
        NPCFactory.MoveToNpc(stage_idx, npc_idx, NpcVisit.TalkOnArrival(npc));
    }
}
