namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.

public static partial class GraphicOptionSetter
{
    public static void InitializeLevel(string? recommend, bool suppress) => Log.Info($"Graphics for this device: {recommend}");
    public static void ApplyAll() { }
}

public partial class CameraControl
{
    public static float lastDraggedTime;
    public bool inDraggingCamera;
    public static bool isBackViewMode { get => true; set => KeyValueStore.Set("CameraOptionBackViewMode", value ? 1 : 0); }
    public static float fieldOfView { set => KeyValueStore.Set("CameraOptionDistance", value); }
    public static bool battleCamera { get => true; set => KeyValueStore.Set("CameraOptionBattle", value ? 1 : 0); }
    public static bool autoCamera { set => KeyValueStore.Set("CameraOptionAuto", value ? 1 : 0); }
    public static bool customCamera { set => KeyValueStore.Set("CameraOptionCustom", value ? 1 : 0); }
}

public partial class MobileBloomGlow : Component;

/// What a film tells.
public enum MediaEvent { None, FinishedPlaying }

public partial class MediaPlayerVolume : Component
{
    public void SetVolume(float volume) { }
}
