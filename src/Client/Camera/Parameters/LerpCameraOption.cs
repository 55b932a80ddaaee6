using System.Numerics;

namespace Larkfield;

/// <summary>Camera parameters adjusted to the player's pitch or zoom. Don't keep a reference, because the instance is
/// reused.</summary>
public sealed class LerpCameraOption : ICameraParam
{
    ICameraParam def = null!;
    ICameraOption? bound;
    float share;

    public bool ignoreUserAdjust => false;
    public Vector3 adjust { get; private set; }
    public CameraAngleOption angleOption { get; private set; }
    public float distance { get; private set; }
    public float FieldOfView { get; private set; }
    public Vector3 rotation { get; private set; }
    public float userDPadRotSpeed { get; private set; }
    public float userDPadHORIZONTAL_SPEED { get; private set; }
    public float userDPadVERTICAL_SPEED { get; private set; }
    public float userDPadZOOM_SPEED { get; private set; }
    public float userDPadRotSpeedInAutoMode { get; private set; }
    public float lookAtSpeed { get; private set; }
    public float rotationSpeed { get; private set; }

    /// <summary>Blends the camera parameters `def` with `min` if `t` is negative, or with `max` if it is positive. `t`
    /// is the camera pitch or zoom that the player has chosen, from -1 to 1.</summary>
    public ICameraParam LerpMinMax(ICameraParam def, ICameraOption? min, ICameraOption? max, float t)
    {
        this.def = def;
        bound = t < 0 ? min : t > 0 ? max : null;
        share = Math.Abs(t);
        if (bound is not { } to)
            return def;

        angleOption = def.angleOption;
        lookAtSpeed = Mix(to.isApplyLookAtSpeed, def.lookAtSpeed, to.lookAtSpeed);
        distance = Mix(to.isApplyDistance, def.distance, to.distance);
        adjust = to.isApplyAdjust ? LerpVector3(def.adjust, to.adjust, share) : def.adjust;
        rotation = to.isApplyRotation ? LerpVector3(def.rotation, to.rotation, share) : def.rotation;
        rotationSpeed = Mix(to.isApplyRotationSpeed, def.rotationSpeed, to.rotationSpeed);
        FieldOfView = Mix(to.isApplyFov, def.FieldOfView, to.FieldOfView);
        userDPadRotSpeed = Mix(to.isApplyUserDPadRotSpeed, def.userDPadRotSpeed, to.userDPadRotSpeed);
        userDPadRotSpeedInAutoMode =
            Mix(to.isApplyUserDPadRotSpeedInAutoMode, def.userDPadRotSpeedInAutoMode, to.userDPadRotSpeedInAutoMode);
        userDPadHORIZONTAL_SPEED =
            Mix(to.isApplyUserDPadHorizontalSpeed, def.userDPadHORIZONTAL_SPEED, to.userDPadHORIZONTAL_SPEED);
        userDPadVERTICAL_SPEED =
            Mix(to.isApplyUserDPadVerticalSpeed, def.userDPadVERTICAL_SPEED, to.userDPadVERTICAL_SPEED);
        userDPadZOOM_SPEED = Mix(to.isApplyUserDPadZoomZpeed, def.userDPadZOOM_SPEED, to.userDPadZOOM_SPEED);
        return this;
    }

    public Vector3 TranslateRatioToMe(Vector3 me, Vector3 target)
    {
        var point = def.TranslateRatioToMe(me, target);
        return bound == null ? point : Blend.Lerp(point, bound.TranslateRatioToMe(me, target), share);
    }

    /// <summary>Interpolates between two vectors. Where a component of `d` is infinite, keeps that of `c`.</summary>
    public static Vector3 LerpVector3(Vector3 c, Vector3 d, float t)
    {
        for (var i = 0; i < 3; i++)
            if (!float.IsInfinity(d[i]))
                c[i] = Blend.Lerp(c[i], d[i], t);
        return c;
    }

    float Mix(bool isApplied, float from, float to) => isApplied ? Blend.Lerp(from, to, share) : from;
}
