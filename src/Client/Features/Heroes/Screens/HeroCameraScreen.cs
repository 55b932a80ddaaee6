using System.Numerics;

namespace Larkfield;

/// <summary>A screen with a hero's model, whose camera can move to another position for a while to show a
/// skill.</summary>
public abstract class HeroCameraScreen : Component
{
    public Transform? UnitCameraTf;

    /// <summary>The painted stone on which the model stands. It is hidden while the camera is away from its first position,
    /// where it would look wrong.</summary>
    public SceneObject? stone;

    /// <summary>The speed: the fraction of the remaining distance per second.</summary>
    public float cameraPosLerp = 1, cameraRotLerp = 1;

    /// <summary>The camera's position in the layout, and its target. Rotations are in degrees.</summary>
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
