using System.Numerics;

namespace Larkfield;

public interface IVObjectForCamera : IDisplayPosition
{
    /// <summary>The direction that the object faces, in degrees: 0 is north (+Z), 90 is east (+X).</summary>
    float angle { get; }
}

/// <summary>An object that the camera can follow, such as a unit.</summary>
public interface IVObjectForCameraEx : IVObjectForCamera
{
    /// <summary>The unit's target, or null when it is too far away to be kept in view.</summary>
    IVObjectForCamera? focusTarget { get; }
    IUserCameraControlParam? userCameraControlParam { get; }
    ICameraParam? currentCameraParam { get; }
    bool isBattleMode { get; }
}

/// <summary>The camera's pose as a look-at point, and the distance and direction from there to the camera. These values
/// blend smoothly.</summary>
public struct CameraInterResult
{
    public Vector3 lookAt;
    public float distance;
    public Quaternion rotation;
    public float FieldOfView;

    /// <summary>Computes the pose in which the camera shows the unit `focus`. `adjustAngle` is the camera's yaw in
    /// degrees. In the style `BOSS_STYLE`, it is set to the direction of `focusTarget`.</summary>
    public CameraInterResult(ref float adjustAngle, bool forceFixed, ICameraParam param, IVObjectForCamera focus,
        IVObjectForCamera? focusTarget, bool forceBossStyle)
    {
        var style = forceBossStyle ? CameraAngleOption.BOSS_STYLE : param.angleOption;
        var point = focus.displayPosition;
        if (focusTarget != null)
        {
            if (style == CameraAngleOption.BOSS_STYLE && !forceFixed)
                adjustAngle = YawBetween(focus, focusTarget);
            point = param.TranslateRatioToMe(point, focusTarget.displayPosition);
        }
        var yaw = Angles.ToRotation(new(0, style == CameraAngleOption.UNIT_ANGLE ? focus.angle : adjustAngle, 0));
        lookAt = point + Vector3.Transform(param.adjust, yaw);
        distance = param.distance;
        rotation = yaw * Angles.ToRotation(param.rotation);
        FieldOfView = param.FieldOfView;
    }

    public static float YawBetween(IDisplayPosition from, IDisplayPosition to)
    {
        var way = to.displayPosition - from.displayPosition;
        return float.RadiansToDegrees(MathF.Atan2(way.X, way.Z));
    }

    public readonly CameraResult GetResult()
    {
        var back = Vector3.Transform(Vector3.UnitZ, rotation);
        return new()
        {
            pos = lookAt + back * distance,
            rot = Angles.LookRotation(-back, Vector3.Transform(Vector3.UnitY, rotation)),
            fieldOfView = FieldOfView,
        };
    }

    /// <summary>Moves this camera pose one frame closer to the pose `to`. If `maxRotation` is true, takes over its
    /// rotation immediately.</summary>
    public void Toward(in CameraInterResult to, ICameraSpeedSetting speed, float customRotSpeed, float lookAtSpeed,
        bool maxRotation)
    {
        var seconds = Clock.GameDelta;
        lookAt = Blend.Toward(lookAt, to.lookAt, seconds * lookAtSpeed);
        distance = Blend.Toward(distance, to.distance, seconds * speed.distance);
        rotation = maxRotation ? to.rotation : Blend.Toward(rotation, to.rotation, seconds * customRotSpeed);
        FieldOfView = Blend.Toward(FieldOfView, to.FieldOfView, seconds * speed.fov);
    }

    public void SetFromLerp(in CameraInterResult a, in CameraInterResult b, float t)
    {
        lookAt = Blend.Lerp(a.lookAt, b.lookAt, t);
        distance = Blend.Lerp(a.distance, b.distance, t);
        rotation = Blend.Lerp(a.rotation, b.rotation, t);
        FieldOfView = Blend.Lerp(a.FieldOfView, b.FieldOfView, t);
    }

    /// <summary>Blends two camera poses. `t` applies to everything except the look-at point, which moves towards that
    /// of `b` at `lookAtSpeed` metres a second.</summary>
    public void SetFromLerp2(in CameraInterResult a, in CameraInterResult b, float t, ICameraSpeedSetting? speed,
        float lookAtSpeed)
    {
        var point = Blend.Toward(lookAt, b.lookAt, Clock.GameDelta * lookAtSpeed);
        SetFromLerp(a, b, t);
        lookAt = point;
    }
}

/// <summary>The camera's pose as the position and rotation of its transform.</summary>
public struct CameraResult
{
    public Vector3 pos;
    public Quaternion rot;
    public float fieldOfView;

    /// <summary>Advances every shake by one frame, adds its offset to the position, and removes finished
    /// shakes.</summary>
    public void ApplyShakes(List<IEnumerator<Vector3>> shakes)
    {
        for (var i = 0; i < shakes.Count;)
        {
            var shake = shakes[i];
            if (shake.MoveNext())
            {
                pos += shake.Current;
                i++;
                continue;
            }
            shake.Dispose();
            shakes.RemoveAt(i);
        }
    }
}
