namespace Larkfield;

public enum BACK_TYPE
{
    NONE, TAB, STATIC_POPUP, TAG, DICE_POPUP, SELECT_HERO, DIALOGUE, TUTORIAL, MOVIE_SCENE, ETC, CLOSE, WORLDMAP
}

/// <summary>What the back key does while the object of a `DeviceBackController` is enabled.</summary>
[LayoutData]
public class Device_Back
{
    public BACK_TYPE back_type;
    public EventList event_cb = new();
}

/// <summary>Overrides the back key while its object is enabled. If there are several, the one enabled last is used.
/// Call `RefreshSetting` after changing `d_back` or `be_first_than_popup`.</summary>
public class DeviceBackController : Component
{
    /// <summary>The actions for the back key that come before the closing of popups.</summary>
    public static readonly List<BACK_TYPE> FIRST_LIST = [BACK_TYPE.DICE_POPUP, BACK_TYPE.TUTORIAL, BACK_TYPE.DIALOGUE,
        BACK_TYPE.MOVIE_SCENE];

    // Seconds at the start of a scene during which the back key doesn't skip it. A scene often begins when the player closes a
    // screen, and he may press the key once more than he needs to.
    const float SceneWait = 0.8f;

    public Device_Back d_back = new();
    public bool be_first_than_popup;

    double enabledAt;

    /// <summary>Whether this controller is used only if there is no other, even if it was enabled last.</summary>
    internal bool isLastResort;

    internal bool HasEvent => !d_back.event_cb.IsEmpty;

    bool IsSceneNew => d_back.back_type is BACK_TYPE.DIALOGUE or BACK_TYPE.MOVIE_SCENE && Clock.RealTime - enabledAt < SceneWait;

    /// <summary>Runs the action for the back key, unless the action's target is hidden or a scene that has just begun.</summary>
    internal void RunEvent()
    {
        if (IsSceneNew)
            return;
        if (d_back.event_cb.bindings is [{ target: { } target }, ..] && target.Alive() && !target.Object.ActiveInHierarchy)
            return;
        d_back.event_cb.Run();
    }

    protected override void OnEnabled()
    {
        enabledAt = Clock.RealTime;
        be_first_than_popup |= FIRST_LIST.Contains(d_back.back_type);
        MainSceneItem.AddEvent_DeviceBack(this);
    }

    protected override void OnDisabled() => MainSceneItem.RemoveEvent_DeviceBack(this);

    public void RefreshSetting() => OnEnabled();

    /// <summary>Asks the player whether to quit the game.</summary>
    public void OpenClosePopup()
    {
        if (SDKManager.instance.OrNull()?.halvernMgr.OrNull() is { } publisher)
            publisher.ShowExit(null);
        else
            PopupManager.showConfirmPopup(L.T("게임 종료"), L.T("게임을 종료하시겠습니까?"), MainSceneItem.QuitApplication);
    }

    /// <summary>Simulates a tap on this object.</summary>
    public void SendClick() => Object.Send("OnClick");
}
