namespace Larkfield;

/// Where the player is.
public partial class AreaNpcDataManager : DataManager
{
    rk.Stage? curStage;

    /// After each change of the stage, also to the one that it was.
    public event EventManager.VoidDelegate? onCurrentStageChanged;

    /// Fired by name when the stage's NPCs were placed, or some of them hidden.
    public event EventManager.VoidDelegate? onNPCDeployed;

    /// The field that the player is in; none before the first. Entering one closes all popups.
    public rk.Stage? CURRENT_STAGE
    {
        get => curStage;
        set
        {
            curStage = value;
            MainDataManager.userInfoMgr?.setDamageStatistics("");   // those of the field that was left
            if (value != null)
                PopupManager.close(isAll: true);
            onCurrentStageChanged.Raise();
        }
    }

    public override Type getDataType() => typeof(rk.Npc);

    public bool IsIDStage() => CURRENT_STAGE?.FIELD_TYPE == "ID";
    public bool IsTutoStage() => CURRENT_STAGE?.FIELD_NAME?.Contains("F_TerraceofGods_Tuto", StringComparison.Ordinal) == true;

    /// Some stages must be left by their own way out. Tells the player so.
    public bool CheckAvailFieldForTeleport()
    {
        if (CURRENT_STAGE is not { REQ_MATCH: "N" })
            return true;
        PopupManager.ToastAlert(L.T("현재 지역에서는 사용할 수 없습니다."), 2f);
        return false;
    }

    /// Whether leaving now gives up nothing. A dungeon is done when its quests are.
    public bool CheckStageDone() => CURRENT_STAGE is not { IS_MODE_STAGE: "Y" };
}
