namespace Larkfield;

/// <summary>The popup beside a stage's map. Lists the player's quests there and has buttons to walk to the stage or to
/// enter it directly.</summary>
public class WorldmapInfoController : Component
{
    static readonly string[] leftBeforeTravel = ["NORMAL", "CLASH_ROYAL", "GUILD_SIEGE"];

    /// <summary>The buttons of this popup. `Button_OK` and `Button_OK2` make the hero walk to the stage. `Button_ImOK`
    /// ("immediately") enters it at once.</summary>
    public SceneObject? Button_OK, Button_OK2, Button_ImOK, Button_Close;
    public UIGrid? QuestGrid;

    /// <summary>The template of the quest grid's slots.</summary>
    public string WorldmapQuestSlot = "";
    public SceneObject? WorldMapQuestInfo;

    List<rk.Quest> Stage_Quest_list = [];

    // `a` is the area to which the popup's buttons take the hero, and `s` the stage that the popup shows.
    rk.Area? a;
    rk.Stage? s;
    Action? close_cb;

    /// <summary>Fills the popup with the data of the stage that is bound to it. `cb` runs each time the popup is
    /// hidden.</summary>
    public void Init(Action? cb)
    {
        s = this.Bound<rk.Stage>();
        a = MainDataProvider.getAreaProvider()?.SELECTED_WORLD_AREA;
        close_cb = cb ?? close_cb;
        setQuestList();
        closeWorldMapQuestInfo();
        if (GetComponentAbove<UIAnimationController>() is { } tweens)
        {
            tweens.UITweenerON();
            Button_Close.OrNull()?.GetComponent<UIButtonHandler>().OrNull()?.handler = tweens.UITweenerON_Reverse;
        }
        ShowWalk();
        TravelOnClick(Button_OK, WalkToStage);
        TravelOnClick(Button_OK2, WalkToStage);
        TravelOnClick(Button_ImOK, () =>
        {
            MainDataManager.questMgr?.CancelQuest(false);
            StageEnter();
        });
    }

    protected override void OnDisabled() => close_cb?.Invoke();

    // --- Travel

    // Shows the walk buttons only if the stage can be reached on foot. Some stages have no portals.
    void ShowWalk()
    {
        if (!Button_OK.Alive() || a?.STAGE is not { } stage)
            return;
        Button_OK.SetActive(TraceUtil.IsWalkable(stage.STAGE_IDX));
        Button_OK.Parent.OrNull()?.GetComponent<UIGrid>().OrNull()?.Reposition();
    }

    void TravelOnClick(SceneObject? button, Action travel)
        => button.OrNull()?.GetOrAddComponent<UIButtonHandler>().handler = () => Check(a, travel);

    /// <summary>Walks to the stage, like the walk button.</summary>
    public void Walk() => Check(a, WalkToStage);

    /// <summary>Runs `cb` if the player may travel to the area's stage; otherwise shows the reason.</summary>
    public void Check(rk.Area? area, Action cb)
    {
        if (s is { IS_CURRENT_STAGE: true })
            MainDataManager.Toast(L.T("현재 위치한 지역입니다."));
        else if (area?.STAGE is { } stage && !AreaNpcDataManager.TellIfLocked("MAP", stage.STAGE_IDX)
            && MainDataManager.areaNpcMgr is { } place && place.CheckAvailFieldForTeleport())
            place.LeaveInstanceFirst(leftBeforeTravel, cb);
    }

    void WalkToStage()
    {
        if (a?.STAGE is not { } stage
            || !TraceUtil.BeginTraceNpc(stage.STAGE_IDX, 0, explicitCancel: false, isWithFighting: false,
                cancelQuest: true, null))
            return;
        PopupManager.close(isAll: true);
        UIOnOffManager.SetByTag("SET_NORMAL", true);
    }

    public void StageEnter()
    {
        if (!this.Alive())
        {
            Log.Error("CRASHED : no gameObject");
            return;
        }
        if (a?.STAGE is not { } stage)
            return;
        Object.Bind(stage);
        // The server may have refused this stage before. Without this call, another attempt to enter it would be
        // ignored.
        MainDataManager.userInfoMgr?.ClearEnterFieldStageIdx();
        Object.GetOrAddComponent<BattleStartController>().startStageBattle();
        // Closes the map now, so that it doesn't stay open if the server doesn't let the player into the stage.
        UIOnOffManager.SetByTag("SET_NORMAL", true);
    }

    // --- Listing the stage's quests and showing their details

    public void setQuestList()
    {
        if (s == null)
            return;
        Stage_Quest_list = [.. s.QuestsOnMap.Select(open => open.QUEST!)];
        drawStageQuestList();
    }

    public void drawStageQuestList()
    {
        if (!QuestGrid.Alive())
            return;
        QuestGrid.Object.DestroyChildren();
        foreach (var (i, quest) in Stage_Quest_list.Index())
        {
            if (PrefabMananger.SlotInstantiateToParentLocalPos(WorldmapQuestSlot, QuestGrid.Transform, default,
                false) is not { } slot)
                continue;
            slot.Bind(quest);
            slot.Name = $"QUEST_{i:000}";
            slot.SetActive(true);
            slot.GetComponent<WorldMapInfoQuestSlotController>().OrNull()?.DisplayPopupQuest();
        }
        QuestGrid.Reposition(true);
    }

    public void showWorldMapQuestInfo(rk.UserQuest uq)
    {
        WorldMapQuestInfo.OrNull()?.SetActive(true);
        WorldMapQuestInfo.OrNull()?.GetComponent<QuestInfoPopupController>().OrNull()?.setQuestInfo(uq);
    }

    public void closeWorldMapQuestInfo() => WorldMapQuestInfo.OrNull()?.SetActive(false);
}

/// <summary>A slot that shows one step of a quest and its conditions.</summary>
public class WorldMapInfoQuestSlotController : Component
{
    public Transform? QuestCondition;

    public void DisplayPopupQuest()
    {
        if (this.Bound<rk.Quest>() is { } quest)
            QuestCondition.OrNull()?.GetComponent<QuestConditionInfoController>().OrNull()?.setUserQuest(quest);
    }
}

/// <summary>A slot that opens the details of one of the player's quests.</summary>
public class WorldmapInfoQuestSlotController2 : Component
{
    public void ShowQuestInfoPopup()
    {
        if (this.Bound<rk.UserQuest>() is { } quest)
            GetComponentAbove<WorldmapInfoController>().OrNull()?.showWorldMapQuestInfo(quest);
    }
}
