using System.Numerics;

namespace Larkfield;

/// <summary>Base of the screens that show a hero's model. The camera can move to another position while the hero
/// performs a skill.</summary>
public abstract class HeroCameraScreen : Component
{
    public Transform? UnitCameraTf;

    /// <summary>The painted stone under the model. Hidden while the camera is away from its original position, because
    /// it looks right only from there.</summary>
    public SceneObject? stone;

    /// <summary>Camera speed, as the fraction of the remaining distance covered per second.</summary>
    public float cameraPosLerp = 1, cameraRotLerp = 1;

    /// <summary>The camera's original position and rotation, and those to which it moves now. Rotations are in
    /// degrees.</summary>
    [State] public Vector3 unitCameraOriginPos, unitCameraOriginRot, targetPos, targetRot;
    [State] public bool cameraMoveStart;

    protected override void OnCreated()
    {
        if (UnitCameraTf.Alive())
            (unitCameraOriginPos, unitCameraOriginRot) = (UnitCameraTf.LocalPosition, UnitCameraTf.LocalEuler);
    }

    public void DoSkillUnitCamera(Vector3 pos, Vector3 rot) => (targetPos, targetRot, cameraMoveStart) = (pos, rot, true);
    public void RecoveryUnitCamera() => DoSkillUnitCamera(unitCameraOriginPos, unitCameraOriginRot);

    protected override void OnLateUpdate()
    {
        if (!UnitCameraTf.Alive() || !cameraMoveStart)
            return;
        UnitCameraTf.LocalRotation = Blend.Lerp(UnitCameraTf.LocalRotation, Angles.ToRotation(targetRot),
            Clock.GameDelta * cameraRotLerp);
        UnitCameraTf.LocalPosition = Blend.Lerp(UnitCameraTf.LocalPosition, targetPos, Clock.GameDelta * cameraPosLerp);
        stone.OrNull()?.SetActive(Vector3.Distance(UnitCameraTf.LocalPosition, unitCameraOriginPos) < 0.1f);
    }
}
