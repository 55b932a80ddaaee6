using System.Numerics;

namespace Larkfield;

/// <summary>Camera parameters from a layout that override the defaults: distance, rotation, offset, angle and field of
/// view. Clear the `B_` flag of any value that shouldn't be overridden.</summary>
[LayoutData]
public abstract class CameraOptionBase : ICameraOptionBase
{
    public bool IGNORE_USER_ADJUST, B_RELATIVE;
    public bool B_LOOK_AT_SPEED;
    public float LOOK_AT_SPEED = 1000;
    public bool B_ROT_SPEED;
    public float ROT_SPEED;
    public bool B_DISTANCE = true;
    public float distance = 7;
    public bool B_ROTATION = true;
    public Vector3 rotation;
    public bool B_ADJUST = true;
    public Vector3 adjust;
    public bool B_ANGLE_OPTION = true;
    public CameraAngleOption angleOption;
    public bool B_FOV = true;
    public float FieldOfView;

    public bool ignoreUserAdjust => IGNORE_USER_ADJUST;
    public float lookAtSpeed => LOOK_AT_SPEED;
    public float rotationSpeed => ROT_SPEED;
    float ICameraBaseParam.distance => distance;
    Vector3 ICameraBaseParam.rotation => rotation;
    Vector3 ICameraBaseParam.adjust => adjust;
    CameraAngleOption ICameraBaseParam.angleOption => angleOption;
    float ICameraBaseParam.FieldOfView => FieldOfView;

    public bool isRelativeApply => B_RELATIVE;
    public bool isApplyLookAtSpeed => B_LOOK_AT_SPEED;
    public bool isApplyRotationSpeed => B_ROT_SPEED;
    public bool isApplyDistance => B_DISTANCE;
    public bool isApplyRotation => B_ROTATION;
    public bool isApplyAdjust => B_ADJUST;
    public bool isApplyAdjustAngle => false;
    public bool isApplyAngleOption => B_ANGLE_OPTION;
    public bool isApplyFov => B_FOV;
}

/// <summary>Camera parameters whose look-at point lies at a fixed fraction of the distance from the unit to its
/// target.</summary>
public class CameraOptionXBase : CameraOptionBase
{
    public bool APPLY_RATIO_TO_ME = true;
    public float RATIO_TO_ME;

    public bool isApplyRatioToMe => APPLY_RATIO_TO_ME;

    public Vector3 TranslateRatioToMe(Vector3 me, Vector3 target) => Blend.Lerp(me, target, RATIO_TO_ME);
}

/// <summary>One step of a camera movement that runs without the player's input.</summary>
public interface ICameraWalkStep : ICameraOptionWithDuration
{
    float ICameraParam.userDPadRotSpeedInAutoMode => 0;
    float ICameraParam.userDPadRotSpeed => 0;
    float ICameraParam.userDPadHORIZONTAL_SPEED => 0;
    float ICameraParam.userDPadVERTICAL_SPEED => 0;
    float ICameraParam.userDPadZOOM_SPEED => 0;
    bool ICameraApplyParam.isApplyUserDPadRotSpeed => false;
    bool ICameraApplyParam.isApplyUserDPadRotSpeedInAutoMode => false;
    bool ICameraApplyParam.isApplyUserDPadHorizontalSpeed => false;
    bool ICameraApplyParam.isApplyUserDPadVerticalSpeed => false;
    bool ICameraApplyParam.isApplyUserDPadZoomZpeed => false;
}

/// <summary>One step of the camera movement of a skill.</summary>
public class CameraOptionWithDuration : CameraOptionXBase, ICameraWalkStep
{
    public float DURATION;

    public float duration => DURATION;
}

/// <summary>One step of the camera movement that plays when a field starts.</summary>
public class CameraMovingItem : CameraOptionBase, ICameraWalkStep
{
    public float DURATION;

    public float duration => DURATION;
    public bool isApplyRatioToMe => true;

    public Vector3 TranslateRatioToMe(Vector3 me, Vector3 target) => me;
}

/// <summary>A set of camera parameters, such as the distance and the rotation. It is loaded from a `CameraKeyExPreset`
/// asset.</summary>
public class CameraOptionEx : CameraOptionBase, ICameraOption
{
    public bool APPLY_RATIO_TO_ME = true;

    /// <summary>The point between the unit (0) and its target (1) at which the camera looks, for each minimum distance
    /// between the two. Sort by distance, largest first.</summary>
    public RatioToMeItem[] RATIO_TO_ME = [];
    public UserCameraControlModel userControl = new();

    public bool isApplyRatioToMe => APPLY_RATIO_TO_ME;
    public bool isApplyUserDPadRotSpeed => userControl.B_USER_DPAD_ROT_SPEED;
    public bool isApplyUserDPadRotSpeedInAutoMode => userControl.B_USER_DPAD_ROT_SPEED_IN_AUTOMODE;
    public bool isApplyUserDPadHorizontalSpeed => userControl.B_USER_DPAD_HORIZONTAL_SPEED;
    public bool isApplyUserDPadVerticalSpeed => userControl.B_USER_DPAD_VERTICAL_SPEED;
    public bool isApplyUserDPadZoomZpeed => userControl.B_USER_DPAD_ZOOM_SPEED;
    public float userDPadRotSpeed => userControl.USER_DPAD_ROT_SPEED;
    public float userDPadRotSpeedInAutoMode => userControl.USER_DPAD_ROT_SPEED_IN_AUTOMODE;
    public float userDPadHORIZONTAL_SPEED => userControl.USER_DPAD_HORIZONTAL_SPEED;
    public float userDPadVERTICAL_SPEED => userControl.USER_DPAD_VERTICAL_SPEED;
    public float userDPadZOOM_SPEED => userControl.USER_DPAD_ZOOM_SPEED;

    public Vector3 TranslateRatioToMe(Vector3 me, Vector3 target)
    {
        var apart = Vector3.Distance(me, target);
        foreach (var band in RATIO_TO_ME)
            if (apart >= band.IS_FAR_THAN)
                return Blend.Lerp(me, target, band.RATIO_TO_ME);
        return me;
    }
}

[LayoutData]
public class RatioToMeItem
{
    public float IS_FAR_THAN, RATIO_TO_ME;
}

/// <summary>How fast the player's input turns and moves the camera. Each speed only applies if the flag with the same
/// name after `B_` is true.</summary>
[LayoutData]
public class UserCameraControlModel
{
    /// <summary>Whether `USER_DPAD_ROT_SPEED` applies: how fast the direction pad turns the camera, in degrees per
    /// second.</summary>
    public bool B_USER_DPAD_ROT_SPEED;
    public float USER_DPAD_ROT_SPEED;

    /// <summary>Whether to use `USER_DPAD_ROT_SPEED_IN_AUTOMODE`: how fast the camera turns while the unit walks
    /// automatically, in degrees per second.</summary>
    public bool B_USER_DPAD_ROT_SPEED_IN_AUTOMODE;
    public float USER_DPAD_ROT_SPEED_IN_AUTOMODE = 30;

    /// <summary>Whether `USER_DPAD_HORIZONTAL_SPEED` applies: by how many degrees the camera turns when the player
    /// drags across the whole screen.</summary>
    public bool B_USER_DPAD_HORIZONTAL_SPEED;
    public float USER_DPAD_HORIZONTAL_SPEED;

    /// <summary>Whether to use `USER_DPAD_VERTICAL_SPEED`: the degrees by which the camera tilts when the player drags
    /// across half the screen's height.</summary>
    public bool B_USER_DPAD_VERTICAL_SPEED;
    public float USER_DPAD_VERTICAL_SPEED;

    /// <summary>Whether to use `USER_DPAD_ZOOM_SPEED`: the fraction of the zoom range that a pinch across the screen
    /// covers.</summary>
    public bool B_USER_DPAD_ZOOM_SPEED;
    public float USER_DPAD_ZOOM_SPEED;
}
