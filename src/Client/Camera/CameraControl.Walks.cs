using System.Collections;

namespace Larkfield;

// Camera walks: scripted moves that replace the normal pose while they run.
public partial class CameraControl
{
    public IEnumerator? itCameraWalk;

    /// <summary>Places the camera at the unit without a transition, and starts the field's opening camera walk if there
    /// is one.</summary>
    public void InitialCamera(IVObjectForCameraEx focus, IEnumerable<ICameraOptionWithDuration?>? items)
    {
        if (focus.currentCameraParam is not { } param)
            return;
        var yaw = 0f;
        currentCIR = new(ref yaw, false, param, focus, null, false);
        if (items != null)
            SetCameraWalk(focus, items.Select(item => item?.ApplyTo(param).AddDuration(item)), new XContext(), false);
    }

    /// <summary>Starts a scripted camera movement. Without `mustDo`, the player can turn it off in the options, or end
    /// it by dragging the camera.</summary>
    public void SetCameraWalk(IVObjectForCameraEx focus, IEnumerable<ICameraParamWithDuration?> items,
        ISkillContextEndCheck context, bool mustDo)
    {
        CancelCameraWalk();
        itCameraWalk = Walk(focus, items, context, mustDo);
    }

    public void CancelCameraWalk()
    {
        (itCameraWalk as IDisposable)?.Dispose();
        itCameraWalk = null;
    }

    /// <summary>Continues a scripted camera movement by one frame. Returns false if there is none, or if it has just
    /// ended.</summary>
    public bool UpdateCameraWalk()
    {
        if (itCameraWalk != null && itCameraWalk.MoveNext())
            return true;
        CancelCameraWalk();
        return false;
    }

    // Moves the camera from pose to pose. A long frame may skip short poses.
    IEnumerator Walk(IVObjectForCameraEx focus, IEnumerable<ICameraParamWithDuration?> items,
        ISkillContextEndCheck context, bool mustDo)
    {
        var elapsed = Clock.GameDelta;
        var from = currentCIR;
        foreach (var item in items)
            while (item != null)
            {
                if (context.isEnd || inDraggingCamera && !mustDo)
                {
                    Log.Info($"End CAN WALK BY CANCEL{context.isEnd} {inDraggingCamera} {mustDo}");
                    yield break;
                }
                if (mustDo)
                    inDraggingCamera = false;
                else if (battleCamera)
                    CheckAutoCamera(focus.focusTarget);
                else
                    break;

                var to = PoseOf(item, focus, out var lookAtSpeed);
                if (elapsed >= item.duration)
                {
                    from = to;
                    elapsed -= item.duration;
                    break;
                }
                currentCIR.SetFromLerp2(from, to, elapsed / item.duration, cameraSpeedSetting, lookAtSpeed);
                yield return null;
                elapsed += Clock.GameDelta;
            }
    }

    CameraInterResult PoseOf(ICameraParam step, IVObjectForCameraEx focus, out float lookAtSpeed)
    {
        var yaw = 0f;
        if (!step.ignoreUserAdjust)
        {
            step = ApplyUserParam(step, focus.userCameraControlParam, useRotZ: true, useZoom: true);
            yaw = userRotY;
        }
        lookAtSpeed = step.lookAtSpeed;
        return new(ref yaw, inDraggingCamera, step, focus, focus.focusTarget, false);
    }
}
