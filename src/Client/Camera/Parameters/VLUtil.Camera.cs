/*
 * Layers camera parameters without copying them. `ApplyTo` wraps a base and an option in a
 * `CameraParamOverride`, which picks one of the two for each property by the option's flags; with
 * only one of them present, it returns that one unwrapped. The result can be the base of another
 * `ApplyTo`, so overrides stack, and `AddDuration` can then make it a timed step. Both wrappers
 * read their sources at each access, so later changes to a source show through.
 */
using System.Diagnostics.CodeAnalysis;
using System.Numerics;

namespace Larkfield;

public static partial class VLUtil
{
    /// <summary>Returns the camera parameters `def`, with the changes that the option makes to them.</summary>
    [return: NotNullIfNotNull(nameof(def))]
    public static ICameraParam? ApplyTo(this ICameraOption? th, ICameraParam? def)
        => th == null ? def : def == null ? th : new CameraParamOverride(def, th);

    /// <summary>
    /// Takes only the seconds from `duration`. If that object also holds camera settings, they have
    /// no effect unless `th` already includes them.
    /// </summary>
    public static ICameraParamWithDuration AddDuration(this ICameraParam th, ICameraParamDuration duration)
        => new CameraParamAddDuration(th, duration);

    /// <summary>The parameters `def`, except for those that `over` is marked to replace.</summary>
    public sealed class CameraParamOverride(ICameraParam def, ICameraOption over) : ICameraParam
    {
        /// <summary>
        /// Has no flag of its own: the option decides this even when it overrides nothing else.
        /// </summary>
        public bool ignoreUserAdjust => over.ignoreUserAdjust;
        public float lookAtSpeed => Of(over.isApplyLookAtSpeed).lookAtSpeed;
        public float rotationSpeed => Of(over.isApplyRotationSpeed).rotationSpeed;
        /// <summary>
        /// One flag covers all three axes, so an option can't replace the pitch and keep the yaw of
        /// `def`.
        /// </summary>
        public Vector3 rotation => Of(over.isApplyRotation).rotation;
        public Vector3 adjust => Of(over.isApplyAdjust).adjust;
        public CameraAngleOption angleOption => Of(over.isApplyAngleOption).angleOption;
        public float FieldOfView => Of(over.isApplyFov).FieldOfView;
        public float userDPadRotSpeed => Of(over.isApplyUserDPadRotSpeed).userDPadRotSpeed;
        public float userDPadHORIZONTAL_SPEED => Of(over.isApplyUserDPadHorizontalSpeed).userDPadHORIZONTAL_SPEED;
        public float userDPadVERTICAL_SPEED => Of(over.isApplyUserDPadVerticalSpeed).userDPadVERTICAL_SPEED;
        public float userDPadZOOM_SPEED => Of(over.isApplyUserDPadZoomZpeed).userDPadZOOM_SPEED;

        public float userDPadRotSpeedInAutoMode
            => Of(over.isApplyUserDPadRotSpeedInAutoMode).userDPadRotSpeedInAutoMode;

        /// <summary>
        /// A relative distance is a percentage: 150 over a base of 7 m gives 7 * 150 / 100 = 10.5
        /// m. Without `isApplyDistance`, the relative flag is ignored and the base distance stays.
        /// </summary>
        public float distance => over.isApplyDistance && over.isRelativeApply
            ? def.distance * over.distance / 100
            : Of(over.isApplyDistance).distance;

        /// <summary>
        /// The chosen side computes the whole point; the two results aren't blended.
        /// </summary>
        public Vector3 TranslateRatioToMe(Vector3 me, Vector3 target)
            => Of(over.isApplyRatioToMe).TranslateRatioToMe(me, target);

        ICameraParam Of(bool isApplied) => isApplied ? over : def;
    }

    public sealed class CameraParamAddDuration(ICameraParam camParam, ICameraParamDuration durationParam)
        : ICameraParamWithDuration
    {
        public float duration => durationParam.duration;
        public bool ignoreUserAdjust => camParam.ignoreUserAdjust;
        public float lookAtSpeed => camParam.lookAtSpeed;
        public float rotationSpeed => camParam.rotationSpeed;
        public float distance => camParam.distance;
        public Vector3 rotation => camParam.rotation;
        public Vector3 adjust => camParam.adjust;
        public CameraAngleOption angleOption => camParam.angleOption;
        public float FieldOfView => camParam.FieldOfView;
        public float userDPadRotSpeed => camParam.userDPadRotSpeed;
        public float userDPadRotSpeedInAutoMode => camParam.userDPadRotSpeedInAutoMode;
        public float userDPadHORIZONTAL_SPEED => camParam.userDPadHORIZONTAL_SPEED;
        public float userDPadVERTICAL_SPEED => camParam.userDPadVERTICAL_SPEED;
        public float userDPadZOOM_SPEED => camParam.userDPadZOOM_SPEED;

        public Vector3 TranslateRatioToMe(Vector3 me, Vector3 target) => camParam.TranslateRatioToMe(me, target);
    }
}
