using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Moves a value smoothly to a target, like a critically damped spring, without overshooting. The target may
/// change at any time, and the result doesn't depend on the frame rate. `time` is the approximate duration in seconds.
/// The caller stores `speed` between calls.</summary>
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

    /// <summary>Returns the rotation from one angle to another, in degrees from -180 to 180.</summary>
    public static float Difference(float from, float to) => MathF.IEEERemainder(to - from, 360);
}
