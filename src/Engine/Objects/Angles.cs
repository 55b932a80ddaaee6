using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Converts between quaternions and Euler angles in degrees. The rotation is applied about z first, then x,
/// then y.</summary>
public static class Angles
{
    const float ToRadians = MathF.PI / 180, ToDegrees = 180 / MathF.PI;

    public static Quaternion ToRotation(Vector3 degrees)
        => Quaternion.CreateFromYawPitchRoll(degrees.Y * ToRadians, degrees.X * ToRadians, degrees.Z * ToRadians);

    public static Vector3 FromRotation(Quaternion q)
    {
        q = Quaternion.Normalize(q);
        var sinX = 2 * (q.W * q.X - q.Y * q.Z);
        // Looking straight up or down (gimbal lock): y and z rotate about the same axis, so z is set to 0.
        if (MathF.Abs(sinX) > 0.99999f)
            return new(MathF.CopySign(90, sinX), Wrap(2 * MathF.Atan2(q.Y, q.W) * ToDegrees), 0);
        return new(
            Wrap(MathF.Asin(sinX) * ToDegrees),
            Wrap(MathF.Atan2(2 * (q.X * q.Z + q.W * q.Y), 1 - 2 * (q.X * q.X + q.Y * q.Y)) * ToDegrees),
            Wrap(MathF.Atan2(2 * (q.X * q.Y + q.W * q.Z), 1 - 2 * (q.X * q.X + q.Z * q.Z)) * ToDegrees));
    }

    /// <summary>Normalizes an angle to the range from 0 to 360 degrees.</summary>
    public static float Wrap(float degrees)
    {
        degrees %= 360;
        return degrees < 0 ? degrees + 360 : degrees;
    }

    /// <summary>Returns the rotation whose z axis points along `forward`. Its y axis points as far towards `up` as
    /// possible.</summary>
    public static Quaternion LookRotation(Vector3 forward, Vector3? up = null)
    {
        var z = Vector3.Normalize(forward);
        var x = Vector3.Cross(up ?? Vector3.UnitY, z);
        if (x.LengthSquared() < 1e-10f)
            x = Vector3.Cross(z.Y > 0 ? -Vector3.UnitZ : Vector3.UnitZ, z);
        x = Vector3.Normalize(x);
        var y = Vector3.Cross(z, x);
        return Quaternion.CreateFromRotationMatrix(new(
            x.X, x.Y, x.Z, 0,
            y.X, y.Y, y.Z, 0,
            z.X, z.Y, z.Z, 0,
            0, 0, 0, 1));
    }
}
