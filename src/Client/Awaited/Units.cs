using System.Numerics;

namespace Larkfield;

// Stand-ins for what units and their handlers call. Whoever lands the real member deletes its stand-in.

// --- models
public interface IPivotPos { Vector3 position { get; } }
public interface IMGOInstance { void SetUnit(ZUnitObject unit); void SetOnCreate(Action<SceneObject> onCreated); }
public interface IZManagedGameObject : IXContext
{
    Vector3 currentPosition { get; }
    Quaternion currentRotation { get; }
    bool IsRealized { get; }
    void SetPosition3(Vector3 t);
    void SetRotation3(Quaternion q);
    void Destroy() => setEnd();
    IPivotPos FindPivot2(string at) => throw new NotSupportedException();
    IMGOInstance Insert3At(Transform? root, string? at, IBattlePrefabMgr mgr, bool asChild) => throw new NotSupportedException();
    void XApplyShaderWork(IXShaderConfig config, IXContext context) { }
    void ApplyScaleWork(CScaleEffectModel model, IXContext context) { }
    void ApplyShakeWork(CShakeEffectModel model, IXContext context) { }
    void SetAnimState(int state) { }
    void SetAnimFloat(int key, float value, float damp) { }
    void SetAnimTrigger(int key) { }
    void SetAnimBool(int key, bool value) { }
    void PlayAnimation() { }
    void StopAnimation() { }
    void LookAt(Vector3 target) { }
    void SetParticleSystemRendererLength(float length) { }
}
public partial class ZManagedGameObjectBase : XContext, IZManagedGameObject
{
    public Transform? rt, rtRotation;
    public Vector3 currentPosition { get; set; }
    public Quaternion currentRotation { get; set; }
    public bool IsRealized => true;
    public void SetPosition3(Vector3 t) => currentPosition = t;
    public void SetRotation3(Quaternion q) => currentRotation = q;
    public void SetHide(bool hide) { }
    public void SetScale(Vector3 s) { }
    public void SetAnimState(int state) { }
    public void SetAnimFloat(int key, float value, float damp) { }
    public void SetAnimFloatDelay(int key, float value, float delay) { }
    public Transform? FindPivot(string at) => null;
}
public class ZManagedGameObject : ZManagedGameObjectBase
{
    public ZManagedGameObject(string name, Transform? root, IBattlePrefabMgr prefabMgr, IVLObjectMaanger manager, bool realized, bool simul) { }
}
public enum SoundSetType { LOCAL, REMOTE }
public struct ObjectIdInfo { public uint id, playerId; public bool self; }
public class ObjectIdController : Component { public int npcIdx; public bool self; }
public partial class ZManagedUnitGameObject : ZManagedGameObjectBase
{
    public int walkSpeed;
    public void SetWalkSpeed(int speed) => walkSpeed = speed;
    public void SetRideAsync(int seq, Action? onDone) { }
    public static ZManagedUnitGameObject CreateUnitDisplay4(bool high, string name, SoundSetType sounds, int jobSeq, int[] equips,
        int ride, Transform? root, IVLObjectMaanger manager, ObjectIdInfo info, bool realize, bool highQuaility) => new();
    public static ZManagedUnitGameObject CreateUnitDisplay22(bool high, string name, int jobSeq, int[] equips, Transform? root,
        string unitAnimType, IVLObjectMaanger manager, ObjectIdInfo info, bool realize) => new();
}
public class PetConfig { public float SIZE, STAY_RADIUS, NEAR_RADIUS, NEAR_SPD, FAR_RADIUS, FAR_SPD, TP_RADIUS; }
public partial class UnitMaker { public static PetConfig? GetPetConfig(int idx) => null; }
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
public interface IXShaderConfig;
public class CScaleEffectModel;
public class CShakeEffectModel;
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
