namespace Larkfield;

// What this folder and the screens call of classes that are being built elsewhere. Each goes when the real one arrives.

// The battle and the field

public partial class XUIHero : Component;

[LayoutData]
public partial class KeyUnitTemplateItem
{
    public string KEY = "";
    public XUIHero? TEMPLATE;
}

public partial class CameraControl
{
    public static float lastDraggedTime;
    public bool inDraggingCamera;
    public static bool isBackViewMode { set => KeyValueStore.Set("CameraOptionBackViewMode", value ? 1 : 0); }
    public static float fieldOfView { set => KeyValueStore.Set("CameraOptionDistance", value); }
    public static bool battleCamera { set => KeyValueStore.Set("CameraOptionBattle", value ? 1 : 0); }
    public static bool autoCamera { set => KeyValueStore.Set("CameraOptionAuto", value ? 1 : 0); }
    public static bool customCamera { set => KeyValueStore.Set("CameraOptionCustom", value ? 1 : 0); }
}
