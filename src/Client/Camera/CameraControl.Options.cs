namespace Larkfield;

// The player's camera options. Each is stored the moment it is set.
public partial class CameraControl
{
    const float NarrowestView = 30, WidestView = 100;

    /// <summary>Whether the camera turns towards the hero's target by itself.</summary>
    public static bool autoCamera
    {
        get;
        set => field = Store(CameraOptionController.PREF_AUTO_CAMERA, value);
    }

    /// <summary>Whether the camera uses different settings and movements during fights.</summary>
    public static bool battleCamera
    {
        get;
        set => field = Store(CameraOptionController.PREF_BATTLE_CAMERA, value);
    }

    /// <summary>Whether the camera stays behind the hero; when false, it looks from above (quarter view).</summary>
    public static bool isBackViewMode
    {
        get;
        set => field = Store(CameraOptionController.PREF_BACKVIEW_MODE, value);
    }

    /// <summary>Whether the player may change the camera's pitch.</summary>
    public static bool customCamera
    {
        get;
        set => field = Store(CameraOptionController.PREF_CUSTOM_CAMERA, value);
    }

    /// <summary>The horizontal field of view in degrees. 72 degrees are 44 vertically on a wide screen.</summary>
    public static float fieldOfView
    {
        get;
        set => KeyValueStore.Set(CameraOptionController.PREF_CAMERA_DISTANCE, field = value);
    } = CameraOptionController.WIDE_VIEW;

    /// <summary>Loads the player's camera options. By default, all are on and the view is wide.</summary>
    public static void LoadOptions()
    {
        isBackViewMode = IsOn(CameraOptionController.PREF_BACKVIEW_MODE);
        battleCamera = IsOn(CameraOptionController.PREF_BATTLE_CAMERA);
        autoCamera = IsOn(CameraOptionController.PREF_AUTO_CAMERA);
        customCamera = IsOn(CameraOptionController.PREF_CUSTOM_CAMERA);
        fieldOfView = StoredOption.Float(
            CameraOptionController.PREF_CAMERA_DISTANCE, CameraOptionController.WIDE_VIEW, NarrowestView, WidestView);

        static bool IsOn(string key) => StoredOption.Int(key, 1, 0, 1) == 1;
    }

    [ResetAt(Moment.Exit)]
    static void Forget()
    {
        userRotZ = userZoom = lastDraggedTime = 0;
        targetCamera = MotiveConst.initialized = false;
    }

    static bool Store(string key, bool isOn)
    {
        KeyValueStore.Set(key, isOn ? 1 : 0);
        return isOn;
    }
}
