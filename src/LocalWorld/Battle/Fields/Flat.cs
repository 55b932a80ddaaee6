using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Geometry on the horizontal plane. Headings are in radians from +x toward +z.</summary>
public static class Flat
{
    public static float Distance(Vector3 a, Vector3 b) => MathF.Sqrt((a.X - b.X) * (a.X - b.X) + (a.Z - b.Z) * (a.Z - b.Z));

    /// <summary>Returns the heading from one point to another, or `otherwise` if both are the same.</summary>
    public static float Heading(Vector3 from, Vector3 to, float otherwise = 0)
        => Distance(from, to) < 0.01f ? otherwise : MathF.Atan2(to.Z - from.Z, to.X - from.X);

    public static Vector3 Direction(float heading) => new(MathF.Cos(heading), 0, MathF.Sin(heading));

    /// <summary>Returns the position of a point relative to an origin and heading: the distance ahead (X) and the
    /// absolute distance to the side (Y).</summary>
    public static Vector2 Relative(Vector3 origin, float heading, Vector3 point)
    {
        var (ahead, offset) = (Direction(heading), point - origin);
        return new(offset.X * ahead.X + offset.Z * ahead.Z, MathF.Abs(offset.Z * ahead.X - offset.X * ahead.Z));
    }

    public static float FromWire(int tenthsOfDegree) => tenthsOfDegree * (MathF.PI / 1800);

    public static short ToWire(float heading) => (short)MathF.Round(MathF.IEEERemainder(heading, MathF.Tau) * (1800 / MathF.PI));
}
