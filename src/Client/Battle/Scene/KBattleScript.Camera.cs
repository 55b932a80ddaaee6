using System.Numerics;
using vq;

namespace Larkfield;

// Methods by which the HUD, presets, quest scenes and the server control the camera.
public partial class KBattleScript
{
    // The camera's far plane when it is zoomed in completely, as a fraction of the map's far plane.
    const float farPlaneMinRatio = 0.66f;

    public CameraLayerController? layerController
        => mainCamera.OrNull()?.Object.GetOrAddComponent<CameraLayerController>();

    public void SetLayer(string name, bool value, IXContext context)
        => layerController.OrNull()?.SetLayer(name, value, context);

    public void SetCustomBG(SceneObject? go, IXContext context) => layerController.OrNull()?.SetCustomBG(go, context);

    /// <summary>Selects the hero's camera again after the player has switched the view.</summary>
    public void UpdateCameraMode(bool instant)
    {
        if (getCurrentUnitObject() is not { } hero)
            return;
        if (instant)
            camCon?.instantSet = true;
        // Discard the camera parameters for the start of the stage, because they don't fit the new view.
        camCon?.startCameraParam = null;
        hero.SetTarget(hero.target);
    }

    public void ToUnitAngle()
    {
        if (getCurrentUnitObject() != null)
            camCon?.ToUnitAngle();
    }

    public void CancelIdleCamera()
    {
        userCameraParam.Clear();
        camCon?.ClearNPC();
    }

    public void CancelNPCCamera() => camCon?.ClearNPC();
    public void ChangeCameraLockState2() => camCon?.SetDefualtAngle();
    public void AddLock(int elapsed) { }
    public void ApplyCameraShake(IEnumerator<Vector3> it) => camCon?.cameraShakes.Add(it);

    /// <summary>Moves the camera through the poses of a scripted camera movement. Each pose overrides the unit's own
    /// camera settings.</summary>
    public void SetCamWalk(IDisplayObject? ob, IEnumerable<CameraOptionWithDuration> items,
        ISkillContextEndCheck context, bool mustDo)
    {
        if (ob is not ZUnitObject unit)
            return;
        Log.Info("CAM WALK");
        if (unit.currentCameraParam is { } own)
            camCon?.SetCameraWalk(unit, items.Select(item => item.ApplyTo(own)?.AddDuration(item)), context, mustDo);
    }

    /// <summary>Moves the camera through a skill's camera sequence.</summary>
    public void SetOverrideCameraOption(ZUnitObject current, IEnumerable<ZUnitSkillCameraItem> items,
        ISkillContextEndCheck context)
    {
        if (current.currentCameraParam is not { } own)
            return;
        var walk = items.Select(item => worldParam.GetCameraOptionOverrideDefault(item.CAMERA, own)?.AddDuration(item));
        camCon?.SetCameraWalk(current, walk, context, false);
    }

    /// <summary>Moves the far plane closer as the camera zooms in, because a shorter view distance is then
    /// enough.</summary>
    public void ChangeCameraFarPlane()
    {
        if (MapSettingController.instance.OrNull() is not { UseCameraFar: false } map || !mainCamera.Alive())
            return;
        var zoomedOut = Math.Clamp(CameraControl.userZoom * 0.5f + 0.5f, 0, 1);
        mainCamera.FarPlane = map.CameraFar * float.Lerp(farPlaneMinRatio, 1, zoomedOut);
    }

    void CMD_CameraFix(VMsgCameraFix x) => camCon?.instantSet = true;

    void CMD_CameraRotFix(VMsgCameraRotFix x)
    {
        camCon?.changeRotYSpeed = x.DAnglePerSec / 10f;
        camCon?.changeRotToY = x.ToDAngle / 10f;
    }

    void CMD_SetCameraOption(VMsgSetCameraOption x)
    {
        if (data.selectedUnitObject is not { } hero || hero.x.ObjId != x.ObjId)
            return;
        var context = hero.Derive();
        data.RegisterEffectContext(x.EffId, context);
        SetOverrideCameraOption(hero, x.Items ?? [], context);
    }
}
