using System.Numerics;

namespace Larkfield;

/// Where the camera's yaw comes from.
public enum CameraAngleOption
{
    /// The facing of the unit in focus.
    UNIT_ANGLE,
    /// The player's own yaw.
    PC_STYLE,
    FIXED_ANGLE,
    /// The direction from the unit to its target.
    BOSS_STYLE,
}

/// The camera sits at the end of an arm that starts at the look-at point.
public interface ICameraBaseParam
{
    /// The player's pitch and zoom do not apply.
    bool ignoreUserAdjust { get; }

    /// Metres and degrees a second.
    float lookAtSpeed { get; }
    float rotationSpeed { get; }

    /// The arm's length and its Euler angles: (-30, 180, 0) is behind and above the unit.
    float distance { get; }
    Vector3 rotation { get; }

    /// From the unit's feet to the look-at point, turned by the camera's yaw.
    Vector3 adjust { get; }
    CameraAngleOption angleOption { get; }
    float FieldOfView { get; }
}

public interface ICameraParam : ICameraBaseParam
{
    /// The point between a unit and its target that the camera looks at.
    Vector3 TranslateRatioToMe(Vector3 me, Vector3 target);

    // How fast the player's input turns, pitches and zooms.
    float userDPadRotSpeedInAutoMode { get; }
    float userDPadRotSpeed { get; }
    float userDPadHORIZONTAL_SPEED { get; }
    float userDPadVERTICAL_SPEED { get; }
    float userDPadZOOM_SPEED { get; }
}

/// Something that has the camera for a while.
public interface ICameraParamDuration
{
    /// In seconds.
    float duration { get; }
}

/// A step of a camera walk.
public interface ICameraParamWithDuration : ICameraParam, ICameraParamDuration;

/// Which of its values an option means.
public interface ICameraApplyBaseParam
{
    /// The distance is a percentage of the default's.
    bool isRelativeApply { get; }
    bool isApplyLookAtSpeed { get; }
    bool isApplyRotationSpeed { get; }
    bool isApplyDistance { get; }
    bool isApplyRotation { get; }
    bool isApplyAdjust { get; }
    bool isApplyAdjustAngle { get; }
    bool isApplyAngleOption { get; }
    bool isApplyFov { get; }
}

public interface ICameraApplyParam : ICameraApplyBaseParam
{
    bool isApplyRatioToMe { get; }
    bool isApplyUserDPadRotSpeed { get; }
    bool isApplyUserDPadRotSpeedInAutoMode { get; }
    bool isApplyUserDPadHorizontalSpeed { get; }
    bool isApplyUserDPadVerticalSpeed { get; }
    bool isApplyUserDPadZoomZpeed { get; }
}

public interface ICameraOptionBase : ICameraBaseParam, ICameraApplyBaseParam;

/// Camera parameters with a flag for each: laid over others, it replaces only the flagged ones.
public interface ICameraOption : ICameraOptionBase, ICameraParam, ICameraApplyParam;

public interface ICameraOptionWithDuration : ICameraOption, ICameraParamWithDuration;

/// The ends of the ranges in which the player pitches and zooms.
public interface IUserCameraControlParam
{
    ICameraOption? upCameraOption { get; }
    ICameraOption? downCameraOption { get; }
    ICameraOption? zoomInCameraOption { get; }
    ICameraOption? zoomOutCameraOption { get; }
}
