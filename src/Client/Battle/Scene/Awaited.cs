using System.Numerics;

namespace Larkfield;

// The scene's own members that wait for units, models and the camera. "scene" replaces them.

public partial class FieldSetting(string fieldName, vq.FieldConfigToClientCompact def)
{
    public const byte TownType = 1;
    public readonly string fieldName = fieldName;
    public readonly vq.FieldConfigToClientCompact def = def;
}

public partial class KBattleScript
{
    public partial class FlyingObject
    {
        public ZManagedUnitGameObject? gameObject;
    }

    public static bool s_immovableFlag, s_IsPlayerCommand;
    public static int s_immovableCount, cutsceneCount;
    public static double s_lastCommandTime;
    public static NavAgent? navAgent;

    public FlyingObject? flyingObject;
    public SceneObject? saved;
    public bool bookRealize, bookRecalShowPriority, IsStopped, haveStop;
    public double lastUnitActiveTime = double.MaxValue;
    public readonly List<ZUnitObject> realizedObjects = [];

    public bool isFlying => flyingObject != null;

    public static int campId() => 0;
    public static void StartUnitEff(string pop_name, int value, string? tid) { }
    public static bool GetLandingStatus() => false;
    public void CancelNPCCamera() { }
    public void CancelIdleCamera() { }
    public void ToUnitAngle() { }
    public void UpdateCameraMode(bool instant) { }
    public void ChangeCameraLockState2() { }
    public void ResetIdle(float lockTime) { }
    public void ReturnToDeadPos() { }
    public void CalcShowPrioirty(ZUnitObject z) { }
    public void SetShowMaxUnit(int iPercent) { }
    public void onCampUpdate() { }
    public void SetCutScene(bool flag) { }
    public static void SetCutSceneMode(bool v) { }
    public ZUnitObject? GetCampBoss(uint camp) => null;
    public void updateUiPole(int camp, float ratio) { }
    public void addStepCountDelegate(EventManager.VoidDelegate cb) { }
    public void delStepCountDelegate(EventManager.VoidDelegate cb) { }
    public int GetStepCount() => 0;
    public bool NeedMustSyncLoad(uint casterId, uint objId) => true;
    public void SendIdleAnimation(uint stateId, float dur) { }
    public void ApplyCameraShake(IEnumerator<Vector3> it) { }
    public void SetCustomBG(SceneObject? go, IXContext context) { }
    public void SetLayer(string name, bool value, IXContext context) { }
    public void SetCamWalk(IDisplayObject? ob, IEnumerable<CameraOptionWithDuration> items, ISkillContextEndCheck context,
        bool mustDo) { }
}
