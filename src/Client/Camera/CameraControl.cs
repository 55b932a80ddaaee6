using System.Numerics;

namespace Larkfield;

/// <summary>Drives the field's camera. The scene calls `UpdateCamera` once a frame, after the units have moved, and
/// writes the player's input into `userRotY`, `userRotZ` and `userZoom`. A frame allocates nothing.</summary>
public partial class CameraControl
{
    // Seconds after a drag in which the camera doesn't turn by itself.
    const float RestAfterDrag = 2;

    /// <summary>The player's pitch and zoom, from -1 to 1. They are kept between fields.</summary>
    public static float userRotZ, userZoom;

    /// <summary>`Clock.RealTime` of the last camera drag, in seconds.</summary>
    public static float lastDraggedTime;

    /// <summary>Whether the lock-on is set, which makes the camera face the target.</summary>
    public static bool targetCamera;

    /// <summary>Whether the next update jumps to the target pose without blending.</summary>
    public bool instantSet;
    public Camera? mainCamera;
    public readonly List<IEnumerator<Vector3>> cameraShakes = [];
    public CameraInterResult currentCIR = new() { rotation = Quaternion.Identity };
    public bool started, moving, inDraggingCamera;
    public IVObjectForCameraEx? currentUnit;

    /// <summary>The NPC that the player talks to, or null. During the conversation, the camera looks at this NPC and
    /// uses the parameters in `npcCamera`.</summary>
    public IVObjectForCamera? currentNPC;
    public ICameraParam? npcCamera;

    /// <summary>The camera parameters with which a field starts. They override all others until the scene clears
    /// them.</summary>
    public ICameraParam? startCameraParam;

    /// <summary>How long the camera's automatic turn towards the target takes, in milliseconds. 0 disables the turn. If
    /// negative, the turn has the speed `userDPadRotSpeedInAutoMode`.</summary>
    public float changeRotYSpeed;
    public float changeRotToY;
    public ICameraSpeedSetting cameraSpeedSetting;

    /// <summary>`userRotY` is the direction in which the player has turned the camera, in degrees. The others are the
    /// camera's values at the start of a drag.</summary>
    public float userRotY, userBaseRotY, userBaseRotZ, userBaseZoom;
    public Transform? mainAutoListenerTransform;

    /// <summary>The speed of the camera's automatic turn towards the target, in degrees per second, and the remaining
    /// angle at which the turn ends.</summary>
    public float toTargetSpeed, minAngle = 5;

    readonly LerpCameraOption updownLerpCamera = new(), zoomLerpCamera = new();

    public CameraControl(Camera? camera, ICameraSpeedSetting speedSetting)
    {
        mainCamera = camera;
        cameraSpeedSetting = speedSetting;
        wallHideOption = MapSettingController.instance.OrNull()?.wallHideOption;
        mainAutoListenerTransform = camera.OrNull()?.GetComponentBelow<AudioListener>().OrNull()?.Transform;
    }

    public bool DEBUG_useNPCCamera => npcCamera != null;

    public void SetCurrentUnit(IVObjectForCameraEx? unit) => currentUnit = unit ?? currentUnit;
    public void SetMainCamera(Camera? camera) => mainCamera = camera;
    public void GetCIR(CameraControl other) => currentCIR = other.currentCIR;
    public void SetTo() => instantSet = true;

    public void SetNPC(IVObjectForCamera? npc, ICameraOption? co)
    {
        currentNPC = npc;
        npcCamera = co.ApplyTo(currentUnit?.currentCameraParam);
        startCameraParam = null;
    }

    public void ClearNPC()
    {
        currentNPC = null;
        npcCamera = null;
    }

    public void SetDefaultAngleY() => userRotY = currentUnit?.angle ?? userRotY;

    /// <summary>Moves the camera behind the unit at once, without blending.</summary>
    public void SetDefualtAngle()
    {
        SetDefaultAngleY();
        instantSet = true;
    }

    public void SetDefaultParam()
    {
        userRotZ = 0;
        SetDefualtAngle();
    }

    /// <summary>Turns the camera towards the unit's facing direction by one frame's step.</summary>
    public void ToUnitAngle()
    {
        if (currentUnit?.currentCameraParam is { } param)
            userRotY = Blend.TowardAngle(userRotY, currentUnit.angle, Clock.GameDelta * param.userDPadRotSpeedInAutoMode);
    }

    public void UpdateCamera()
    {
        var snaps = instantSet;
        instantSet = false;
        if (currentUnit is not { } unit)
            return;

        // If no camera is configured for the unit, the camera keeps its pose.
        if (!UpdateCameraWalk() && (startCameraParam ?? npcCamera ?? unit.currentCameraParam) is { } param)
            Follow(unit, param, snaps);
        if (mainCamera.Alive())
            Place(mainCamera, unit, snaps);

        // The audio listener may be a child of the camera, so place it only after the camera has moved.
        mainAutoListenerTransform.OrNull()?.Position = unit.displayPosition;
    }

    void Place(Camera camera, IVObjectForCameraEx unit, bool snaps)
    {
        var pose = currentCIR.GetResult();
        pose.ApplyShakes(cameraShakes);
        KeepUnitInSight(unit, ref pose, snaps);
        camera.Transform.Position = pose.pos;
        camera.Transform.Rotation = pose.rot;
        camera.HorizontalFieldOfView = fieldOfView;
    }

    void Follow(IVObjectForCameraEx unit, ICameraParam co, bool snaps)
    {
        var target = currentNPC ?? unit.focusTarget;
        if (!co.ignoreUserAdjust)
            co = ApplyUserParam(co, unit.userCameraControlParam, customCamera, useZoom: true);
        CheckAutoCamera(target);
        var goal = new CameraInterResult(ref userRotY, inDraggingCamera, co, unit, target, targetCamera && autoCamera);
        if (snaps)
            currentCIR = goal;
        else
            currentCIR.Toward(goal, cameraSpeedSetting, RotationSpeed(co, target), co.lookAtSpeed, inDraggingCamera);
    }

    float RotationSpeed(ICameraParam co, IVObjectForCamera? target)
    {
        var facesTarget = co.angleOption == CameraAngleOption.BOSS_STYLE || targetCamera;
        if (facesTarget && (DPadController.hitPosWithKey == null || changeRotYSpeed != 0))
            return co.rotationSpeed;
        if (target != null && autoCamera && !targetCamera)
            return changeRotYSpeed != 0 ? toTargetSpeed : co.rotationSpeed;
        return cameraSpeedSetting.rotatation;
    }

    /// <summary>Returns the camera parameters changed by the pitch and zoom that the player has chosen. The next call
    /// overwrites the result.</summary>
    public ICameraParam ApplyUserParam(ICameraParam co, IUserCameraControlParam? unitSetting, bool useRotZ, bool useZoom)
    {
        var scene = KBattleScript.s_instance;
        var pitch = scene.Alive() ? Share(userRotZ, scene.minZ, scene.maxZ) : userRotZ;
        var zoom = scene.Alive() ? Share(userZoom, scene.minZoom, scene.maxZoom) : userZoom;
        if (useRotZ && unitSetting is { downCameraOption: { } down, upCameraOption: { } up })
            co = updownLerpCamera.LerpMinMax(co, down, up, pitch);
        if (useZoom && unitSetting is { zoomInCameraOption: { } near, zoomOutCameraOption: { } far })
            co = zoomLerpCamera.LerpMinMax(co, near, far, zoom);
        return co;
    }

    static float Share(float value, float min, float max)
        => value > 0 && max > 0 ? value / max : value < 0 && min < 0 ? value / -min : value;

    /// <summary>Stores the camera's current pitch as the one that the player has chosen.</summary>
    public void SetRotZ(ICameraParam co, IUserCameraControlParam? unitSetting)
    {
        if (unitSetting is not { downCameraOption: { } down, upCameraOption: { } up })
            return;
        var pitch = Damping.Difference(0, Angles.FromRotation(currentCIR.rotation).X);
        var usual = co.rotation.X;
        var range = usual < pitch ? up.rotation.X - usual : usual - down.rotation.X;
        userRotZ = range == 0 ? 0 : Math.Clamp((pitch - usual) / range, -1, 1);
        Log.Info($"{pitch}");
    }

    public void CheckAutoCamera(IVObjectForCamera? focusTarget)
    {
        if (focusTarget == null || !autoCamera || changeRotYSpeed == 0 || ToTargetAngle(focusTarget, changeRotYSpeed))
            toTargetSpeed = 0;
    }

    /// <summary>Turns towards the target by one frame's step; the whole turn takes `time` milliseconds. Returns whether
    /// the turn is complete.</summary>
    public bool ToTargetAngle(IVObjectForCamera? focusTarget, float time)
    {
        if (time < 0)
            toTargetSpeed = currentUnit?.currentCameraParam?.userDPadRotSpeedInAutoMode ?? 0;
        if (inDraggingCamera)
        {
            toTargetSpeed = 0;
            return false;
        }
        if (focusTarget == null || currentUnit == null)
            return true;

        var goal = CameraInterResult.YawBetween(currentUnit, focusTarget);
        if (time > 0 && toTargetSpeed <= 0)
        {
            var turn = Math.Abs(Damping.Difference(userRotY, goal));
            if (turn < minAngle)
                return true;
            toTargetSpeed = turn * 1000 / time;
        }
        if (Clock.RealTime - lastDraggedTime > RestAfterDrag)
            userRotY = Blend.TowardAngle(userRotY, goal, Clock.GameDelta * toTargetSpeed);

        // The camera's stored rotation is opposite to its viewing direction, so add 180 degrees.
        return Math.Abs(Damping.Difference(goal + 180, Angles.FromRotation(currentCIR.rotation).Y)) < minAngle;
    }
}
