namespace Larkfield;

/// <summary>A panel that shows the area selected on the world map, or the stage passed to
/// `updateStageInfo`.</summary>
[UnusedHere]
public class StageInfoController : Component
{
    public SceneObject? questInfo, stageInfo;

    protected override void OnEnabled()
    {
        if (questInfo.Alive() && stageInfo.Alive() && MainDataProvider.getAreaProvider()?.SELECTED_WORLD_AREA is { } area)
            Object.Bind(area);
    }

    public void updateStageInfo(rk.Stage stage)
    {
        stageInfo.Bind(stage);
        questInfo.OrNull()?.SetActive(false);
        stageInfo.OrNull()?.SetActive(true);
    }

    public void goDelegateSkillSetting() => Log.Error("TEAM 삭제중");
    public void goBack() => GetComponentAbove<SubMenuController>().OrNull()?.goBack();
}

/// <summary>A slot that opens the popup of its stage, or of the player's first quest in that stage.</summary>
[UnusedHere]
public class StageSlotController : Component
{
    public string stagePopupName = "", questPopupName = "";

    public void stageSlotClick()
    {
        if (this.Bound<rk.Stage>() is not { } stage)
            return;
        if (MainDataManager.questMgr?.getStageUserQuestList(stage.STAGE_IDX) is [var quest, ..])
            PopupManager.showPopup(questPopupName).Bind(quest);
        else
            PopupManager.showPopup(stagePopupName).Bind(stage);
    }
}
