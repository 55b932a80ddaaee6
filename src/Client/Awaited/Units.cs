using System.Numerics;

namespace Larkfield;

// Stand-ins for what units and their handlers call. Whoever lands the real member deletes its stand-in.

// --- models
public class PortalNpcConfig : Component { public string LEVEL_NAME = "", SPOT_NAME = ""; }
public class NPCCloser : Component { public int getNPCIdx() => 0; }

// --- lead
public partial interface ITrackInstance
{
    byte trackId { get; }
    ITrackInstance? UpdateTarget2(ZUnitObject currentTarget);
    void SetTarget(ZUnitObject? target);
    ITrackInstance? OnDoneFromServer(bool v);
}
public partial class KBattleScript
{
    /// The handlers rely on the real setter to tell the listeners when tracking turns on or off.
    public ITrackInstance? currentTracking { get; set; }
    public void NotifySetTrackingOnoffChanged() { }
    public static float FindWalkLengthToObject(Vector3 o, IDisplayPosition t) => Vector3.Distance(o, t.displayPosition);
}

// --- camera
public interface IVObjectForCamera : IDisplayPosition { float angle { get; } }
public interface IVObjectForCameraEx : IVObjectForCamera;
public interface ICameraParam { float distance { get; } Vector3 rotation { get; } }
public interface IUserCameraControlParam
{
    ICameraParam? upCameraOption { get; }
    ICameraParam? downCameraOption { get; }
    ICameraParam? zoomInCameraOption { get; }
    ICameraParam? zoomOutCameraOption { get; }
}
public class UnitSettingByHeight { public ICameraParam? cameraOption; public IUserCameraControlParam? inBattleControlParam, nonBattleControlParam; }
public class CombatTeamSetting { public SceneObject? ALLY_NAME, ENEMY_NAME, ALLY_HPBAR, ENEMY_HPBAR, ALLY_FOCUS, ENEMY_FOCUS; }
public class CBattleCameraConfigPreset
{
    public SceneObject? MiniMapMyArrow, MiniMapMobArrow, MiniMapNpcArrow, MiniMapPartyArrow, MiniMapGuildArrow;
    public SceneObject? HPBAR_ME, HPBAR_ENEMY, USER_NAME_ALLY, USER_NAME_ENEMY, USER_NAME_NPC;
    public bool SHOW_MY_NAME, SHOW_OTHER_USER_NAME, SHOW_NPC_NAME, SHOW_MOB_NAME;
    public CombatTeamSetting[] CAMP_SETTINGS = [];
}
public partial class CameraControl
{
    public static bool targetCamera;
    public bool moving, instantSet;
    public ICameraParam? startCameraParam;
    public void SetDefaultAngleY() { }
}
public partial class GameOptionController { public static string? GetShowOtherEquipOption() => GetOption(SHOW_OTHER_EQUIP); }
public class CSkillPreset : Component { public void OnInvoke(IXShortcutProvider scene, IDisplayObject target, IXContext context) { } }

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
