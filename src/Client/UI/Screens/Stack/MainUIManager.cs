namespace Larkfield;

/// <summary>The HUD of a field. While another screen is open, the tags of `UIOnOffManager` decide which parts of the
/// HUD are hidden.</summary>
public class MainUIManager : Component
{
    /// <summary>The top object of the HUD.</summary>
    public SceneObject? rootObject;

    /// <summary>Whether the HUD has been turned on. Other screens can still hide parts of it.</summary>
    public static bool MainUIState;
    public static MainUIManager? instance;

    /// <summary>Whether the main camera may draw the field. False while a backdrop replaces it on the hero's flight to
    /// another field.</summary>
    public static bool onMainCamera = true;

    static SceneObject? _root, _mainCamera;
    static bool no_scene_loading;

    // The last session may have ended while a warp or cut scene was hiding the field, so show it again.
    [ResetAt(Moment.Title)]
    static void Clear() => (onMainCamera, no_scene_loading, MainUIState) = (true, false, false);

    static readonly Action showAll = () => ShowTag("SHOW_ALL"), showMap = () => ShowTag("SET_MAP");

    // Over the backdrop of a flight the HUD stays hidden. It is shown when the hero lands.
    static void ShowTag(string tag)
    {
        UIOnOffManager.SetByTag(onMainCamera ? tag : "HIDE_ALL", true);
        MainUIState = true;
    }

    protected override void OnCreated()
    {
        _root = rootObject;
        if (_root.Alive())
            _root.SetActive(false);
        OffMainUI();
        if (!instance.Alive())
            instance = this;
    }

    /// <summary>With `true`, other code can't show or hide parts of the HUD. Used while a cut scene controls
    /// it.</summary>
    public static void SetNoSceneLoading(bool status) => no_scene_loading = status;
    public static bool GetNoSceneLoading() => no_scene_loading;

    public static void OnMainUI()
    {
        if (!HasRoot())
            return;
        _root!.SetActive(true);
        if (no_scene_loading)
            Log.Error("No Scene Loading");
        else
            ShowAtHome(showAll);
    }

    public static void OnMainUIWithMiniMap()
    {
        if (!HasRoot())
            return;
        _root!.SetActive(true);
        ShowAtHome(showMap);
    }

    static void ShowAtHome(Action show)
    {
        if (PopupManager.ShowLayer is { } popups)
            popups.SetActive(true);
        MainSceneItem.AddOnHomeEvent(show);
    }

    public static void OffMainUI()
    {
        if (!HasRoot())
            return;
        UIOnOffManager.SetByTag("HIDE_ALL", true);
        MainUIState = false;
    }

    static bool HasRoot()
    {
        if (!_root.Alive())
            Log.Info("_root is null");
        return _root.Alive();
    }

    public static void OnOffMainCamera(bool IsOn)
    {
        if (!_mainCamera.Alive())
            _mainCamera = World.Find("Main Camera");
        if (!_mainCamera.Alive())
            Log.Info("_mainCamera is null");
        else if (_mainCamera.GetComponent<Camera>() is { } camera)
            camera.Enabled = IsOn && onMainCamera;
    }

    // --- Letting the player leave the current stage, such as a dungeon

    static UserInfoDataManager? User => MainDataManager.getUserInfoDataManager();
    static rk.Stage? Stage => MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE;
    static bool IsInParty => MainDataManager.getPartyDataManager()?.InParty(true) == true;
    static bool IsStageDone => MainDataManager.getAreaNpcDataManager()?.CheckStageDone() != false;
    static bool IsLeavingEarly => IsInParty && Stage?.IS_MODE_STAGE == "Y" && !IsStageDone;

    /// <summary>Whether leaving the stage now would also remove the player from his own party, not only from one that
    /// the server has formed for a match.</summary>
    static bool LeavingEndsParty => MainDataManager.getPartyDataManager()?.InParty(false) == true
        && IsLeavingEarly && Stage?.STAGE_TYPE is not ("PVP" or "CLASH_ROYAL" or "GUILD_SIEGE");

    static void LeavePartyFirst(Action? then) => MainDataManager.getPartyDataManager()?.ResetParty(then);
    static void EnterLobby() => User?.EnterLobby(null);

    public void GoLobby()
    {
        if (!IsInParty || IsStageDone)
            EnterLobby();
        else
            PopupManager.showConfirmPopup(L.T("플레이 중단하기"), L.T("파티에서 탈퇴처리 됩니다. 그래도 나가시겠습니까?"), () => LeavePartyFirst(EnterLobby));
    }

    public void GiveUp()
        => PopupManager.showConfirmPopup(L.T("플레이 중단하기"), L.T("경기를 포기하고 마을로 이동하시겠습니까?"), () => User?.GiveUp());

    /// <summary>Asks whether to leave the stage. If the player agrees, calls `cb` or, without one, moves him to the
    /// lobby.</summary>
    public void ExitStage(Action? cb)
    {
        var dialog = PopupManager.showConfirmPopup(L.T("나가기"), L.T("현재 필드에서 나가시겠습니까?"), () => _ExitStage(cb), null,
            "ExitStagePopup", noClose: true);
        // The back key opens the same dialog, but leaves the player in his party.
        if (LeavingEndsParty)
            dialog.OrNull()?.GetComponentBelow<ExitNote>().OrNull()?.TellEndOfParty();
    }

    public void ExitStageNoConfirm() => _ExitStage(null);

    static void _ExitStage(Action? cb)
    {
        var type = Stage?.STAGE_TYPE ?? "";
        var leavesParty = IsLeavingEarly;
        if (cb != null && leavesParty && type != "PVP")
            LeavePartyFirst(cb);
        else if (cb != null)
            cb();
        else if (type is "CLASH_ROYAL" or "GUILD_SIEGE")
        {
            MainDataManager.getVoiceTalkDataManager()?.LeaveTalkRoom(VoiceTalkType.Guild);
            User?.EnterGuild(false, null);
        }
        else if (type == "PVP")
            User?.GiveUp();
        else if (leavesParty)
            LeavePartyFirst(EnterLobby);
        else if (type == "GUILD_TOWN")
            User?.EnterLobby(true, null);
        else
            ReturnToModes();
    }

    static void ReturnToModes()
    {
        MainDataManager.getMatchDataManager()?.ReturnModeLoadUI();
        User?.EnterLobbyWithQuestCheck(null);
    }
}

/// <summary>Marks the root object of a secondary UI. Has no behaviour of its own.</summary>
[UnusedHere]
public class SubUIRoot : Component;

/// <summary>The town's HUD.</summary>
public class LobbyController : Component
{
    public void Disconnect() => MainDataManager.instance.OrNull()?.Disconnect(true);
}

/// <summary>The field's HUD.</summary>
public class BattleSceneController : Component
{
    /// <summary>The part of the HUD with information about the stage.</summary>
    public SceneObject? battleMode;
    public BattlePvpController? pvpMode;

    protected override void OnEnabled() => LoadingController.AddLoadingDoneEvent(ShowStage);

    void ShowStage()
    {
        if (!this.Alive() || MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is not { } stage)
            return;
        if (battleMode.Alive() && battleMode.GetComponent<DataMapper>() is { } mapper)
            mapper.setData(stage);
        if (stage.IS_PVP && pvpMode.Alive())
            pvpMode.initPvpBattle();
        if (stage.IS_RAID)
            PopupManager.CloseToast();
    }

    public void ReturnToLobby() => MainDataManager.getUserInfoDataManager()?.EnterLobby(null);
}
