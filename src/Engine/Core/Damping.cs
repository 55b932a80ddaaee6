using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Moves a value smoothly to a goal, like a critically damped spring: it speeds up, slows down and doesn't
/// overshoot. The goal may change at any time, and the frame rate makes no difference. `time` is about how long it
/// takes, in seconds; the caller keeps `speed` between calls.</summary>
public static class Damping
{
    public static float Follow(float value, ref float speed, float goal, float time, float seconds)
    {
        var pull = 2 / MathF.Max(time, 1e-4f);
        var rest = MathF.Exp(-pull * seconds);
        var distance = value - goal;
        var swing = (speed + pull * distance) * seconds;
        speed = (speed - pull * swing) * rest;
        return goal + (distance + swing) * rest;
    }

    public static Vector3 Follow(Vector3 value, ref Vector3 speed, Vector3 goal, float time, float seconds) => new(
        Follow(value.X, ref speed.X, goal.X, time, seconds),
        Follow(value.Y, ref speed.Y, goal.Y, time, seconds),
        Follow(value.Z, ref speed.Z, goal.Z, time, seconds));

    /// <summary>Like `Follow`, for angles in degrees: turns in the shorter direction.</summary>
    public static float FollowAngle(float value, ref float speed, float goal, float time, float seconds)
        => Follow(value, ref speed, value + Difference(value, goal), time, seconds);

    /// <summary>Returns the turn from one angle to another in degrees, between -180 and 180.</summary>
    public static float Difference(float from, float to) => MathF.IEEERemainder(to - from, 360);
}
