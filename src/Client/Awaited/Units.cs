using System.Numerics;

namespace Larkfield;

// Stand-ins for what units and their handlers call. Whoever lands the real member deletes its stand-in.

// --- models
public class PortalNpcConfig : Component { public string LEVEL_NAME = "", SPOT_NAME = ""; }
public class NPCCloser : Component { public int getNPCIdx() => 0; }

// --- scene
public partial class FieldSetting
{
    public CBattleCameraConfigPreset cameraConfig = new();
    public UnitSettingByHeight? BVsmallUnitSetting, QVsmallUnitSetting, BVRidesmallUnitSetting, QVRidesmallUnitSetting,
        BVnormalUnitSetting, QVnormalUnitSetting, BVRidenormalUnitSetting, QVRidenormalUnitSetting,
        BVbigUnitSetting, QVbigUnitSetting, BVRidebigUnitSetting, QVRidebigUnitSetting,
        BVbiggerUnitSetting, QVbiggerUnitSetting, BVRidebiggerUnitSetting, QVRidebiggerUnitSetting;
}
public partial class WorldParams { public ICameraParam? GetCameraOptionOverrideDefault(ushort prefab, ICameraParam? def) => def; }
