namespace Larkfield;

/// <summary>The camera settings of the options screen. Stores each choice and applies it at once.</summary>
public class CameraOptionController : Component
{
    public const string PREF_BACKVIEW_MODE = "CameraOptionBackViewMode", PREF_CAMERA_DISTANCE = "CameraOptionDistance",
        PREF_BATTLE_CAMERA = "CameraOptionBattle", PREF_AUTO_CAMERA = "CameraOptionAuto",
        PREF_CUSTOM_CAMERA = "CameraOptionCustom";

    /// <summary>Fields of view, in degrees.</summary>
    public const float WIDE_VIEW = 72, NORMAL_VIEW = 60;

    /// <summary>Default values of the camera options that are stored as text. An option without an entry here is empty
    /// by default.</summary>
    public static readonly Dictionary<string, string> defaultValue = [];

    public List<GraphicOptionItem?> items = [];
    public CameraOptionTabController? cameraViewTabController, cameraDistanceTabController, cameraBattleTabController,
        cameraAutoTabController, cameraCustomTabController;

    public static string GetOption(string key) => KeyValueStore.GetText(key, defaultValue.GetValueOrDefault(key, ""));

    protected override void OnCreated()
    {
        cameraViewTabController.OrNull()?.onTabChange += onViewChange;
        cameraDistanceTabController.OrNull()?.onTabChange += onDistanceChange;
        cameraBattleTabController.OrNull()?.onTabChange += onBattleChange;
        cameraAutoTabController.OrNull()?.onTabChange += onAutoChange;
        cameraCustomTabController.OrNull()?.onTabChange += onCustomChange;
    }

    protected override void OnEnabled()
    {
        Select(cameraViewTabController, CameraControl.isBackViewMode ? "BACK" : "QUARTER");
        Select(cameraDistanceTabController, CameraControl.fieldOfView == WIDE_VIEW ? "WIDE" : "NORMAL");
        Select(cameraBattleTabController, CameraControl.battleCamera ? "ON" : "OFF");
        Select(cameraAutoTabController, CameraControl.autoCamera ? "ON" : "OFF");
        Select(cameraCustomTabController, CameraControl.customCamera ? "ON" : "OFF");
        updateOption("");
    }

    public void onViewChange(string tabKey)
    {
        if (!Select(cameraViewTabController, tabKey))
            return;
        var changes = CameraControl.isBackViewMode != (tabKey == "BACK");
        CameraControl.isBackViewMode = tabKey == "BACK";
        KBattleScript.s_instance.OrNull()?.UpdateCameraMode(true);
        if (!changes)
            return;
        World.FindComponent<XUICameraModeToggle>().OrNull()?.Active();
        ResetPitch();
        CameraControl.userZoom = 0;
    }

    public void onDistanceChange(string tabKey)
    {
        if (Select(cameraDistanceTabController, tabKey))
            CameraControl.fieldOfView = tabKey == "WIDE" ? WIDE_VIEW : NORMAL_VIEW;
    }

    public void onBattleChange(string tabKey)
    {
        if (Select(cameraBattleTabController, tabKey))
            CameraControl.battleCamera = tabKey == "ON";
    }

    public void onAutoChange(string tabKey)
    {
        if (Select(cameraAutoTabController, tabKey))
            CameraControl.autoCamera = tabKey == "ON";
    }

    public void onCustomChange(string tabKey)
    {
        if (!Select(cameraCustomTabController, tabKey) || CameraControl.customCamera == (tabKey == "ON"))
            return;
        CameraControl.customCamera = tabKey == "ON";
        ResetPitch();
    }

    /// <summary>Updates the displayed value of the option that is stored under `key`. An empty key updates all
    /// options.</summary>
    public void updateOption(string? key) => GraphicOptionItem.UpdateAll(items, key);

    // Does nothing: players choose camera options on tabs, and the items only display the values.
    public void optionItemClicked(string key, string value) { }
    public void setCameraOption(string key, string value) { }

    public void setOption()
    {
        foreach (var (key, value) in defaultValue)
        {
            KeyValueStore.Set(key, value);
            GetComponentBelow<Label>().OrNull()?.text = value;
        }
    }

    // Selects the tab in one row of options. Returns false if the screen has no such row.
    static bool Select(CameraOptionTabController? row, string tabKey)
    {
        row.OrNull()?.resetTab(tabKey);
        return row.Alive();
    }

    static void ResetPitch()
    {
        CameraControl.userRotZ = 0;
        KBattleScript.s_instance.OrNull()?.camCon?.SetDefaultParam();
    }
}
