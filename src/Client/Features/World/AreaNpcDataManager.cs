namespace Larkfield;

/// <summary>The player's present stage, with its NPCs, its boss, and the loot of this visit.</summary>
public partial class AreaNpcDataManager : DataManager
{
    rk.Stage? curStage;

    // The chosen entry of the NPC screen's rank filter.
    int search_rank_key;

    /// <summary>Raised whenever the stage is set, also to the same one or to null.</summary>
    public event EventManager.VoidDelegate? onCurrentStageChanged;

    /// <summary>Fired by name when the stage's NPCs were placed, or some of them hidden.</summary>
    public event EventManager.VoidDelegate? onNPCDeployed;

    /// <summary>The field that the player is in; none before the first. Entering one closes all popups.</summary>
    public rk.Stage? CURRENT_STAGE
    {
        get => curStage;
        set
        {
            curStage = value;
            MainDataManager.userInfoMgr?.setDamageStatistics("");   // these statistics are of the field that was left
            if (value != null)
                PopupManager.close(isAll: true);
            onCurrentStageChanged.Raise();
        }
    }

    public override Type getDataType() => typeof(rk.Npc);

    /// <summary>The present stage; the empty row before the first entry.</summary>
    public rk.Stage GetCurrentStage() => StageProvider.GetEmptyIfNull(curStage);

    public bool IsIDStage() => curStage?.FIELD_TYPE == "ID";

    /// <summary>Whether the hero came to this place for one fight, as a dungeon, a siege or a match between players.</summary>
    public bool IsFightStage() => IsIDStage() && curStage!.STAGE_TYPE != "GUILD_TOWN" || curStage?.STAGE_TYPE == "RVR";

    public bool IsTutoStage() => curStage?.FIELD_NAME?.Contains("F_TerraceofGods_Tuto", StringComparison.Ordinal) == true;

    /// <summary>Whether the stage can be left by a teleport. If not, shows a message.</summary>
    public bool CheckAvailFieldForTeleport()
    {
        if (curStage is not { REQ_MATCH: "N" })
            return true;
        MainDataManager.Toast(L.T("현재 지역에서는 사용할 수 없습니다."));
        return false;
    }

    /// <summary>Whether leaving now gives up nothing. A dungeon is done when its quests are.</summary>
    public bool CheckStageDone()
        => curStage is not { IS_MODE_STAGE: "Y" }
            || curStage.STAGE_TYPE == "DUNGEON"
                && MainDataManager.questMgr?.getStageUserQuestList(curStage.STAGE_IDX) is null or [];

    public List<rk.Npc> getNowNpcList() => NPCFactory.getNowNPCList();
    public int getNPCRankKey() => search_rank_key;
    public void setNPCRankKey(int key) => search_rank_key = key;

    /// <summary>Sends the hero to the NPC of a community row, and leaves all screens.</summary>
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

    /// <summary>The stage for the main hero's level; none for a hero who is below all of them.</summary>
    public rk.Stage? getRVRCanEnterStage()
    {
        if (MainDataManager.unitMgr?.MAIN_UNIT is { } hero)
            return MainDataProvider.getStageProvider()?.getRVRStageOrderList()
                .FindLast(stage => stage.RECOMMENDED_LEVEL <= hero.LEVEL);
        Log.Error("mainUnit is Null");
        return null;
    }

    /// <summary>Warns a hero at a stage's last level, and takes one who has outgrown it to the lobby.</summary>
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
