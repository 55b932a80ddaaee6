using System.Numerics;

namespace Larkfield;

/// <summary>The source of the camera's yaw.</summary>
public enum CameraAngleOption
{
    /// <summary>The direction in which the unit in focus faces.</summary>
    UNIT_ANGLE,
    /// <summary>The direction in which the player has turned the camera.</summary>
    PC_STYLE,
    FIXED_ANGLE,
    /// <summary>The camera's yaw is the direction from the unit to its target.</summary>
    BOSS_STYLE,
}

/// <summary>The camera sits at the end of an arm that starts at the look-at point.</summary>
public interface ICameraBaseParam
{
    /// <summary>Whether the player's pitch and zoom are ignored.</summary>
    bool ignoreUserAdjust { get; }

    /// <summary>`lookAtSpeed` is how fast the camera follows the unit, in metres per second; `rotationSpeed` is how
    /// fast it turns, in degrees per second.</summary>
    float lookAtSpeed { get; }
    float rotationSpeed { get; }

    /// <summary>The distance in metres from the camera to the point at which it looks. `rotation` is the direction from
    /// this point to the camera, in degrees; (-30, 180, 0) is behind and above the unit.</summary>
    float distance { get; }
    Vector3 rotation { get; }

    /// <summary>The offset from the unit's feet to the look-at point, turned by the camera's yaw.</summary>
    Vector3 adjust { get; }
    CameraAngleOption angleOption { get; }
    float FieldOfView { get; }
}

public interface ICameraParam : ICameraBaseParam
{
    /// <summary>Returns the point between the unit (`me`) and its target at which the camera looks.</summary>
    Vector3 TranslateRatioToMe(Vector3 me, Vector3 target);

    // Speeds at which the player's input rotates, pitches and zooms the camera.
    float userDPadRotSpeedInAutoMode { get; }
    float userDPadRotSpeed { get; }
    float userDPadHORIZONTAL_SPEED { get; }
    float userDPadVERTICAL_SPEED { get; }
    float userDPadZOOM_SPEED { get; }
}

/// <summary>Camera settings that apply for a limited time.</summary>
public interface ICameraParamDuration
{
    /// <summary>For how many seconds these camera settings apply.</summary>
    float duration { get; }
}

/// <summary>One step of a scripted camera move.</summary>
public interface ICameraParamWithDuration : ICameraParam, ICameraParamDuration;

/// <summary>Tells which camera parameters an `ICameraOption` overrides.</summary>
public interface ICameraApplyBaseParam
{
    /// <summary>Whether the option gives the camera's distance as a percentage of the default distance.</summary>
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

/// <summary>Camera parameters that override others. Only those with their `isApply…` flag set take effect.</summary>
public interface ICameraOption : ICameraOptionBase, ICameraParam, ICameraApplyParam;

public interface ICameraOptionWithDuration : ICameraOption, ICameraParamWithDuration;

/// <summary>The camera parameters for when the player has turned the camera fully up or down, or zoomed fully in or
/// out.</summary>
public interface IUserCameraControlParam
{
    ICameraOption? upCameraOption { get; }
    ICameraOption? downCameraOption { get; }
    ICameraOption? zoomInCameraOption { get; }
    ICameraOption? zoomOutCameraOption { get; }
}
