namespace Larkfield;

// Handles the back key. Tries these in order: a popup above a quest's scene, handlers with precedence over popups, the front
// popup, the screen's own handlers, and the screen itself. The screen closes or, if it is the base screen, asks whether to
// leave the field.
public partial class MainSceneItem
{
    const float ToastTime = 2;

    public static readonly List<DeviceBackController> First_Device_Back = [], Device_Back = [];

    // The open dialog that asks whether to leave the field.
    SceneObject? g;

    // Whether the back key is ignored, because a toast already says that the player can't leave.
    bool onToast;
    bool isBackDoing;

    // The back key that is pressed during a request takes effect after it, unless the request takes longer than this many
    // seconds.
    const double RequestTime = 1;

    // When the back key was pressed, in seconds of real time, and what was in front at that time.
    double backPressedAt = double.NegativeInfinity;
    (object? Popup, object? Handler) backPressedOver;

    // The front popup, and the handler that precedes it. As plain objects, because a destroyed popup equals null.
    static (object? Popup, object? Handler) Front => (PopupManager.LastPopup(), First_Device_Back.LastOrDefault());

    public static List<DeviceBackController> getFirst_Device_Back() => First_Device_Back;
    public static List<DeviceBackController> getDevice_Back() => Device_Back;

    public static void AddEvent_DeviceBack(DeviceBackController? dbc)
    {
        if (!dbc.Alive())
            return;
        RemoveEvent_DeviceBack(dbc);
        var handlers = dbc.be_first_than_popup ? First_Device_Back : Device_Back;
        handlers.Insert(dbc.isLastResort ? 0 : handlers.Count, dbc);
    }

    public static void RemoveEvent_DeviceBack(DeviceBackController? dbc)
    {
        First_Device_Back.RemoveAll(d => ReferenceEquals(d, dbc));
        Device_Back.RemoveAll(d => ReferenceEquals(d, dbc));
    }

    public void GoBack()
    {
        backLogic();
        CancelNPCCamera();
    }

    // Goes back one step. Ignores calls from within itself, because closing a screen may call `GoBack` again.
    void backLogic()
    {
        if (isBackDoing || Object.Scene is not { IsLoaded: true })
            return;
        isBackDoing = true;
        try
        {
            _backLogic();
        }
        finally
        {
            isBackDoing = false;
        }
    }

    void _backLogic()
    {
        if (Object.Parent.Alive() || MainDataManager.IsLoading() || PopupManager.IsActiveLoadingPopup() || onToast)
            return;
        if (Scenes.Coming is { } coming)
            Log.Warning("Input backKey In Scene Loading : " + coming);
        else if (g.Alive())
            CloseQuestion();
        else if (PopupManager.AboveScene is { } question)
            ClosePopup(question);
        else if (First_Device_Back.Count > 0)
            RunLast(First_Device_Back);
        else if (PopupManager.ForBackKey is { } popup)
            ClosePopup(popup);
        else if (Device_Back.Count > 0)
            RunLast(Device_Back);
        else if (MainDataManager.getAreaNpcDataManager()?.CURRENT_STAGE is { } stage)
            LeaveScreen(stage);
        else if (sceneStack.Count > 1)
            CloseScreen();   // There is no field yet: the screen was opened while the player chooses the first hero.
    }

    void CloseQuestion()
    {
        PopupManager.close(g);
        g = null;
    }

    static void RunLast(List<DeviceBackController> handlers) => handlers.FindLast(h => h.HasEvent).OrNull()?.RunEvent();

    static void ClosePopup(SceneObject popup)
    {
        if (popup.GetComponent<PopupConfirmHandler>() is { } handler)
        {
            if (handler.onBack is { } answer)
            {
                answer();
                return;
            }
            if (handler.IgnoreDeviceBack)
                return;
        }
        if (popup.GetComponent<PopupConfig>() is { IgnoreDeviceBack: true })
            return;
        if (popup == PopupManager.LastPopup())
            PopupManager.close(isAll: false);
        else
            PopupManager.close(popup);
    }

    void LeaveScreen(rk.Stage stage)
    {
        if (sceneName == Battle && stage.FIELD_TYPE == "MMO" || sceneName == Town && stage.FIELD_TYPE == "LOBBY")
            SDKManager.instance.OrNull()?.halvernMgr.OrNull()?.ShowExit(null);
        else if (!IsDefaultUIScene(sceneName) || string.IsNullOrEmpty(stage.EXIT_BTN_YN))
            CloseScreen();
        else if (stage.EXIT_BTN_YN == "Y")
            AskToLeave(stage.STAGE_TYPE);
        else
            TellNoWayOut();
    }

    static void CloseScreen()
    {
        var top = peek_scene();
        if (loaded.ContainsKey(top))
            UnloadUI();
        else
            Log.Error("this scene is not loaded" + top);
    }

    void AskToLeave(string? stageType)
        => g = PopupManager.showConfirmPopup(L.T("나가기"), L.T("현재 필드에서 나가시겠습니까?"), () => LeaveField(stageType),
            CloseQuestion, "ExitStagePopup", noClose: true);

    void LeaveField(string? stageType)
    {
        if (MainDataManager.getUserInfoDataManager() is not { } user)
            return;
        switch (stageType)
        {
            case "GUILD_TOWN":
                user.EnterLobby(true, Forget);
                break;
            case "GUILD_SIEGE" or "CLASH_ROYAL":
                MainDataManager.getVoiceTalkDataManager()?.LeaveTalkRoom(VoiceTalkType.Guild);
                user.EnterGuild(false, Forget);
                break;
            default:
                MainDataManager.getMatchDataManager()?.ReturnModeLoadUI();
                user.EnterLobbyWithQuestCheck(Forget);
                break;
        }

        void Forget() => g = null;   // The dialog in `g` was closed when the player entered the field, so forget it.
    }

    void TellNoWayOut()
    {
        PopupManager.ToastAlert(L.T("현재 지역에서는 이용할 수 없습니다."), ToastTime);
        onToast = MainDataManager.instance.Alive();
        VLUtil.Invoke2(this, () => onToast = false, ToastTime, "");
    }
}
