using System.Numerics;

namespace Larkfield;

/// <summary>The source of the camera's yaw.</summary>
public enum CameraAngleOption
{
    /// <summary>The facing of the unit in focus.</summary>
    UNIT_ANGLE,
    /// <summary>The player's own yaw.</summary>
    PC_STYLE,
    FIXED_ANGLE,
    /// <summary>The direction from the unit to its target.</summary>
    BOSS_STYLE,
}

/// <summary>The camera sits at the end of an arm that starts at the look-at point.</summary>
public interface ICameraBaseParam
{
    /// <summary>Whether the player's pitch and zoom are ignored.</summary>
    bool ignoreUserAdjust { get; }

    /// <summary>How fast the look-at point and the camera follow, in metres and degrees a second.</summary>
    float lookAtSpeed { get; }
    float rotationSpeed { get; }

    /// <summary>The arm's length and its Euler angles: (-30, 180, 0) is behind and above the unit.</summary>
    float distance { get; }
    Vector3 rotation { get; }

    /// <summary>The offset from the unit's feet to the look-at point, turned by the camera's yaw.</summary>
    Vector3 adjust { get; }
    CameraAngleOption angleOption { get; }
    float FieldOfView { get; }
}

public interface ICameraParam : ICameraBaseParam
{
    /// <summary>The point between a unit and its target that the camera looks at.</summary>
    Vector3 TranslateRatioToMe(Vector3 me, Vector3 target);

    // Speeds at which the player's input turns, pitches and zooms.
    float userDPadRotSpeedInAutoMode { get; }
    float userDPadRotSpeed { get; }
    float userDPadHORIZONTAL_SPEED { get; }
    float userDPadVERTICAL_SPEED { get; }
    float userDPadZOOM_SPEED { get; }
}

/// <summary>Something that controls the camera for some time.</summary>
public interface ICameraParamDuration
{
    /// <summary>The duration in seconds.</summary>
    float duration { get; }
}

/// <summary>A step of a camera walk.</summary>
public interface ICameraParamWithDuration : ICameraParam, ICameraParamDuration;

/// <summary>Flags for the values that an option sets.</summary>
public interface ICameraApplyBaseParam
{
    /// <summary>Whether the distance is a percentage of the default's.</summary>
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

/// <summary>Camera parameters with a flag for each: laid over others, it replaces only the flagged ones.</summary>
public interface ICameraOption : ICameraOptionBase, ICameraParam, ICameraApplyParam;

public interface ICameraOptionWithDuration : ICameraOption, ICameraParamWithDuration;

/// <summary>The ends of the ranges in which the player pitches and zooms.</summary>
public interface IUserCameraControlParam
{
    ICameraOption? upCameraOption { get; }
    ICameraOption? downCameraOption { get; }
    ICameraOption? zoomInCameraOption { get; }
    ICameraOption? zoomOutCameraOption { get; }
}
