using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Functions that move a value towards another one without overshooting.</summary>
public static class Blend
{
    /// <summary>Interpolates between two values. `t` is clamped to the range from 0 to 1.</summary>
    public static float Lerp(float from, float to, float t) => float.Lerp(from, to, Math.Clamp(t, 0, 1));
    public static Vector3 Lerp(Vector3 from, Vector3 to, float t) => Vector3.Lerp(from, to, Math.Clamp(t, 0, 1));
    public static Vector4 Lerp(Vector4 from, Vector4 to, float t) => Vector4.Lerp(from, to, Math.Clamp(t, 0, 1));

    public static Quaternion Lerp(Quaternion from, Quaternion to, float t)
        => Quaternion.Lerp(from, to, Math.Clamp(t, 0, 1));

    /// <summary>Moves `from` toward `to` by at most `step`.</summary>
    public static float Toward(float from, float to, float step)
        => Math.Abs(to - from) <= step ? to : from + Math.Sign(to - from) * step;

    public static Vector3 Toward(Vector3 from, Vector3 to, float step)
    {
        var distance = Vector3.Distance(from, to);
        return distance <= step || distance == 0 ? to : from + (to - from) * (step / distance);
    }

    /// <summary>Rotates an angle toward another by at most `degrees`, in the shorter direction.</summary>
    public static float TowardAngle(float from, float to, float degrees)
        => Toward(from, from + Damping.Difference(from, to), degrees);

    public static Quaternion Toward(Quaternion from, Quaternion to, float degrees)
    {
        var turn = to * Quaternion.Conjugate(from);
        var sine = new Vector3(turn.X, turn.Y, turn.Z).Length();
        var angle = float.RadiansToDegrees(2 * MathF.Atan2(sine, Math.Abs(turn.W)));
        return angle <= degrees ? to : Quaternion.Normalize(Quaternion.Slerp(from, to, degrees / angle));
    }
}
