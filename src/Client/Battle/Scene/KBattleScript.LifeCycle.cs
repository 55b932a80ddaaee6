using System.Collections;
using vq;

namespace Larkfield;

// A field from its beginning to its end:
//
//   BeginBattle    connects, behind the loading screen
//   VMsgLoadLevel  loads the level; the scene is disabled and later messages wait
//   VMsgSetupUI    starts HUD and camera; when the units' models are loaded, the server is told and the hero lands
//   EndBattle      by the next BeginBattle
public partial class KBattleScript
{
    const string SceneObjectName = "MAINBATTLE", MainCameraName = "Main Camera";
    const string NoNextField = "필드 이동 중 서버와의 연결에 실패하여\n타이틀 화면으로 돌아갑니다.";

    // The longest time in seconds for which the server holds back a new match while the client loads a field.
    const int MatchHoldTime = 60;

    // How many real seconds to wait for the camera of a loaded level before giving up.
    const double CameraPatience = 5;

    /// <summary>The hero's model from the previous field, shown until the model in the next field is loaded.</summary>
    public SceneObject? saved;

    // The name of the level that was loaded last.
    string currentSettings = "";
    string[] currentScenes = [];

    /// <summary>Leaves the current field and connects to the server `MainDataManager.BattleServerId`.</summary>
    public static void BeginBattle(bool no_loading_sprite)
    {
        if (MainDataManager.BattleServerId == 0)
        {
            GiveUp(NoNextField);
            return;
        }
        var matches = MainDataManager.getMatchDataManager();
        matches?.SetHoldReadyMatch(MatchHoldTime, null);
        MainSceneItem.ClearOnHome();
        s_instance.OrNull()?.EndBattle();
        PooledBattlePrefabMgr.ReleasePool();
        MainSceneItem.UnloadAllUI(true, true);

        s_immovableCount = 0;
        s_immovableFlag = false;
        landing = true;
        var isInTheAir = s_instance.OrNull()?.flyingObject?.riding.Alive() == true;
        LoadingController.SetLoading(true, !isInTheAir, no_loading_sprite);
        if (matches != null)
            LoadingController.AddLoadingDoneEvent(matches.ReleaseHoldReadyMatch);
        OpenField().Connect(MainDataManager.BattleServerId);
    }

    /// <summary>Creates the battle scene if needed, and resets it for a new field. The caller must open the returned
    /// connection to the server.</summary>
    internal static KBattleNetConnect OpenField()
    {
        if (!s_instance.Alive())
        {
            var host = new SceneObject(SceneObjectName);
            host.AddComponent<DontDestroyObject>();
            s_instance = host.AddComponent<KBattleScript>();
        }
        s_instance.data = new(s_instance) { net = new() };
        s_instance.Enabled = true;
        return s_instance.data.net;
    }

    // Shows a message and then returns to the title.
    static void GiveUp(string text) => MainDataManager.instance.OrNull()?.DisconnectPopup(L.T(text));

    void GiveUpField(string reason)
    {
        Log.Error(reason);
        // Stops this component, because it can't handle the server's messages without a loaded field.
        Enabled = false;
        data?.net?.holdNetwork = true;
        GiveUp("필드를 불러오지 못하여\n타이틀 화면으로 돌아갑니다.");
    }

    // --- The server's first messages

    void CMD_StartupTables(VMsgStartupTables x) => Log.Info("----START");
    void CMD_FieldDefault(VMsgFieldDefault x) { }
    void CMD_SetupUI(VMsgSetupUI x) => SetupUI();
    void CMD_CloseLoading(VMsgCloseLoading x) => LoadingController.SetLoadingOnlyUI(false, true);

    void CMD_PlayerId(VMsgPlayerId x)
    {
        Log.Info($"PlayerId = {x.PlayerId} {x.CampIndex} ");
        playerId = x.PlayerId;
        campIndex = x.CampIndex;
        guildSeq = x.GuildSeq;
        partyId = x.PartyId;
    }

    void CMD_LoadLevel(VMsgLoadLevel x)
    {
        var name = x.FieldName ?? "";
        if (Tables?.GetFieldConfig(name) is not { } config)
        {
            GiveUpField("No " + name);
            return;
        }
        try
        {
            fieldSetting = new(name, config);
        }
        catch (InvalidDataException e)
        {
            GiveUpField(e.Message);
            return;
        }
        data.net!.holdNetwork = true;
        Enabled = false;
        TakeShowLimits(fieldSetting.cameraConfig);
        StartRoutine(LoadLevel(config.MainSceneName ?? "", config.Scenes ?? []));
    }

    IEnumerator LoadLevel(string level, string[] scenes)
    {
        worldParam.FreeEffectCache();
        WorldParams.s_fieldLoadNo++;
        yield return null;

        if (level == currentSettings && (!scenes.SequenceEqual(currentScenes) || NewQuestSceneManager.IsSceneFileOpen))
            // The level stays the same, but its HUD changes, or a quest scene still hides its camera. All of them can only be
            // loaded and unloaded together, so load the level again.
            VLSceneManager.ForgetLevel();
        else if (level == currentSettings)   // The level isn't loaded again, so raise the event for the new stage here.
            LoadingController.AddLoadingDoneEvent(() => MainDataManager.areaNpcMgr?.Fire("onCurrentStageChanged"));
        (currentSettings, currentScenes) = (level, scenes);
        yield return VLSceneManager.LoadScenesAsync(level, scenes, null);

        var giveUpAt = Clock.RealTime + CameraPatience;
        Camera? camera;
        while (!(camera = FindLevelCamera(level)).Alive() && Clock.RealTime < giveUpAt)
            yield return null;
        yield return null;   // Let the level's objects start first.

        if (!camera.Alive() || !Guard.Run(() => EnterLevel(camera)))
        {
            GiveUpField($"The level {level} could not be entered");
            yield break;
        }
        Guard.Run(data.DeployNPC);
        Enabled = true;
        data.net?.holdNetwork = false;
    }

    // Finds the level's camera. Returns null if the level failed to load, because the search would then find the camera
    // of the previous level.
    static Camera? FindLevelCamera(string level)
        => Scenes.Find(level) == null ? null : World.Find(MainCameraName).OrNull()?.GetComponent<Camera>();

    void EnterLevel(Camera camera)
    {
        // Not `LockOn`, because the list of targets may have forced that on in the last field.
        SetLockOn(XUIBattleSettingLockOn.wasLockOn, true);
        uiCache.Init();
        if (!broot.Alive())
            broot = new SceneObject("broot").Transform;
        navAgent.OrNull()?.Object.Destroy();
        navAgent = new SceneObject("NavAgent").AddComponent<NavAgent>();
        navAgent.Radius = 1;
        mainCamera = camera;
        camera.GetComponent<CameraLayerController>().OrNull()?.Clear();
        camCon = new(camera, fieldSetting!.cameraConfig);
    }

    // --- HUD and camera

    /// <summary>Starts the HUD and the camera. Called when the level is loaded and the player's units exist.</summary>
    public void SetupUI()
    {
        if (camCon == null || data.myPlayerInfo.currentUnitObject is not { } hero)
        {
            GiveUpField("CRASHED : data.selectedUnitContext.unitObject is null");
            return;
        }
        bookRealize = true;
        if (isFlying)
            UIOnOffManager.SetEventMode(true);
        data.setupUI = true;
        data.selectedUnitObject = hero;
        Guard.Run(() => BindHud(hero));   // If a widget fails, the field must still finish loading.
        StartCamera(camCon, hero);
        var field = data;
        UnitAsyncLoader.SetLoadingDone(() =>
        {
            if (this.Alive() && data == field)
                OnModelsLoaded();
        });
    }

    void BindHud(ZUnitObject hero)
    {
        foreach (var settings in uiCache.settings)
            settings.Set(this);
        foreach (var bar in uiCache.skills)
            bar.SetUnits(data.GetUnitsByPlayerId(playerId));
        foreach (var list in uiCache.unitList)
            list.SetPlayerInfo(data.myPlayerInfo);
        OnSelectedUnit(hero);
        foreach (var button in uiCache.unlockCamera)
            button.SetClick(ChangeCameraLockState2);
    }

    void StartCamera(CameraControl camera, ZUnitObject hero)
    {
        camera.instantSet = true;
        camera.SetCurrentUnit(hero);
        camera.startCameraParam = hero.unitSetting?.startCameraOption;
        var move = currentTracking == null ? fieldSetting!.GetInitialCameraMovingPreset(hero.jobConfigSet.HEIGHT_TYPE) : null;
        camera.InitialCamera(hero, move.OrNull()?.model.items);
        camera.started = true;
        camera.userRotY = hero.angle;
        CancelIdleCamera();
    }

    void OnModelsLoaded()
    {
        Send(new CLoadedLevel());
        UnitMaker.CleanUp();
        MainDataManager.ClearMemory();
        Bundles.ReleaseWhenGrown();
        foreach (var settings in uiCache.settings)
            Guard.Run(() => settings.Init(this));
        StartRoutine(IterToLanding());
        MainDataManager.CheckNotice();
    }

    // --- Leaving the field

    public void EndBattle()
    {
        if (data == null)
            return;
        ClearSimulSkill();
        history2.Clear();
        KeepHeroModel();
        UIOnOffManager.FindObject("SHOW_HUD", "HUD").OrNull()?.DestroyChildren();
        uiCache.ClearStageDisplays();
        realizedObjects.Clear();
        data.currentTargetContext?.setEnd();
        data.fieldContext.setEnd();
        MainDataManager.SetBossBattleMode(false);   // The next field may keep this level, and with it the boss theme.
        NPCFactory.clear();
        Enabled = false;
        StopRoutines();
        data.Dispose();
        data = null!;
        broot.OrNull()?.Object.Destroy();
        broot = null;
        updateFrames2.Clear();
        lateUpdatesModule.Clear();
        calls.Clear();
        ms = MoveState_t.NONE;
        haveStop = false;
        s_heldSkill = null;
        if (Lead.By == Wish.Entry)
            Lead.By = Wish.Player;
        (autoMode, nextMode) = (ChosenMode, null);
        (idleSince, idleTime) = (null, IdleTime);
        foreach (var list in uiCache.unitList)
            list.OrNull()?.Clear();
    }

    void KeepHeroModel()
    {
        if (data.GetUnitsByPlayerId(playerId).FirstOrDefault()?.mgoUnit?.Detach() is not { } model)
            return;
        saved.Destroy();
        saved = model;
        model.SetParent(null, keepWorldTransform: true);
    }

    /// <summary>Clears all state of the field when the player returns to the title screen.</summary>
    protected override void OnDestroyed()
    {
        EndBattle();
        saved.Destroy();
        flyingObject?.Destroy();
        if (!ReferenceEquals(s_instance, this))
            return;
        s_instance = null;
        landing = false;
        cutsceneCount = 0;
        afterCutScene = null;
        s_lastCommandTime = 0;
        Clock.Scale = 1;
    }
}
