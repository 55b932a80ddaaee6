namespace Larkfield;

/// <summary>The player's current stage, with its NPCs, its boss, and the loot collected since entering.</summary>
public partial class AreaNpcDataManager : DataManager
{
    rk.Stage? curStage;

    // The selected option of the rank filter on the NPC screen.
    int search_rank_key;

    /// <summary>Raised each time the stage is set, even to the same stage or to null.</summary>
    public event EventManager.VoidDelegate? onCurrentStageChanged;

    /// <summary>Raised when the NPCs of the stage appear or disappear.</summary>
    public event EventManager.VoidDelegate? onNPCDeployed;

    /// <summary>The stage that the player is in; null before the first one. Entering a stage closes all
    /// popups.</summary>
    public rk.Stage? CURRENT_STAGE
    {
        get => curStage;
        set
        {
            curStage = value;
            MainDataManager.ForgetRealmBattle();
            MainDataManager.userInfoMgr?.setDamageStatistics("");   // Clear the statistics of the previous field.
            if (value != null)
                PopupManager.close(isAll: true);
            onCurrentStageChanged.Raise();
        }
    }

    public override Type getDataType() => typeof(rk.Npc);

    /// <summary>Returns the current stage, or an empty row if the player hasn't entered any stage yet.</summary>
    public rk.Stage GetCurrentStage() => StageProvider.GetEmptyIfNull(curStage);

    public bool IsIDStage() => curStage?.FIELD_TYPE == "ID";

    /// <summary>Whether the stage exists for a single fight, such as a dungeon, a siege or a PvP match.</summary>
    public bool IsFightStage() => IsIDStage() && curStage!.STAGE_TYPE != "GUILD_TOWN" || curStage?.STAGE_TYPE == "RVR";

    public bool IsTutoStage() => curStage?.FIELD_NAME?.Contains("F_TerraceofGods_Tuto", StringComparison.Ordinal) == true;

    /// <summary>Whether the player can teleport out of the current stage. Shows a message if not.</summary>
    public bool CheckAvailFieldForTeleport()
    {
        if (curStage is not { REQ_MATCH: "N" })
            return true;
        MainDataManager.Toast(L.T("현재 지역에서는 사용할 수 없습니다."));
        return false;
    }

    /// <summary>Whether leaving the stage costs the player no progress: it belongs to no game mode, or is a dungeon in
    /// which he has no quests to do.</summary>
    public bool CheckStageDone()
        => curStage is not { IS_MODE_STAGE: "Y" }
            || curStage.STAGE_TYPE == "DUNGEON"
                && MainDataManager.questMgr?.getStageUserQuestList(curStage.STAGE_IDX) is null or [];

    public List<rk.Npc> getNowNpcList() => NPCFactory.getNowNPCList();
    public int getNPCRankKey() => search_rank_key;
    public void setNPCRankKey(int key) => search_rank_key = key;

    /// <summary>Sends the hero to the NPC of a row in the table COMMUNITY.</summary>
    public void TraceNPCForAchieve(string community_key)
    {
        if (MainDataProvider.getCommunityProvider()?.getInfoByKey(community_key) is not { } community)
            Log.Error("No Community Data");
        else if (MainDataProvider.getNpcProvider()?.getInfo(community.NPC_IDX) is not { } npc)
            Log.Error("No Npc");
        else
            NpcVisit.BeginAtNearestPlace(npc);
    }

    // --- The realm war

    /// <summary>Returns the realm war stage for the main hero's level, or null if the level is too low for all of
    /// them.</summary>
    public rk.Stage? getRVRCanEnterStage()
    {
        if (MainDataManager.unitMgr?.MAIN_UNIT is { } hero)
            return MainDataProvider.getStageProvider()?.getRVRStageOrderList()
                .FindLast(stage => stage.RECOMMENDED_LEVEL <= hero.LEVEL);
        Log.Error("mainUnit is Null");
        return null;
    }

    /// <summary>Sends the hero back to the lobby if his level is too high for the current realm war stage. At the
    /// stage's maximum level, only warns him.</summary>
    public void RVRLevelCorrectCheck()
    {
        if (curStage is not { STAGE_TYPE: "RVR" })
            return;
        if (curStage.IS_RVR_MAX_LEVEL)
        {
            Calm.Then(() => PopupManager.showPopup("RVRMaxLevelAlertPopup"));
            return;
        }
        if (getRVRCanEnterStage() is not { } fitting || fitting.STAGE_IDX == curStage.STAGE_IDX)
            return;
        LoadingController.SetAfterLoadingScene("UI_Conflict");
        MainDataManager.userInfoMgr?.EnterLobby(() => LoadingController.AddLoadingDoneEvent(()
            => PopupManager.showAlertPopup(L.T("분쟁지역 강제 퇴장"), L.T("이전 분쟁지역의 최고레벨을 초과하여 강제 퇴장 되었습니다."))));
    }
}
