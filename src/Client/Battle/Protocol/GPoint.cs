using System.Numerics;
using Larkfield;

namespace vq;

/// <summary>A position in a field, as battle messages hold it: in millimetres, with Z upwards.</summary>
public struct GPoint
{
    public const float RATIO = 1000;
    public const int TICKS_PER_SECOND = 30;

    public int X, Y, Z;

    public GPoint(int x, int y, int z) => (X, Y, Z) = (x, y, z);
    public GPoint(Vector3 position) => SetFromVector3(position);
    public GPoint(BinaryReader from) : this(from.ReadInt32(), from.ReadInt32(), from.ReadInt32()) { }

    public readonly Vector3 toVector3 => new(X / RATIO, Z / RATIO, Y / RATIO);
    public readonly Vector3 ToWorldPosition() => toVector3;

    public readonly int maginitude2D => Floor(MathF.Sqrt((long)X * X + (long)Y * Y));
    public readonly int maginitude => Floor(MathF.Sqrt((long)X * X + (long)Y * Y + (long)Z * Z));
    public readonly float angle2DRad => MathF.Atan2(Y, X);
    public readonly int angle2D => Floor(angle2DRad * 57.29578f);

    public void SetFromVector3(Vector3 position)
        => (X, Y, Z) = (Floor(position.X * RATIO), Floor(position.Z * RATIO), Floor(position.Y * RATIO));

    public void Rotate2DByRadian(float radians)
    {
        var (sin, cos) = MathF.SinCos(radians);
        (X, Y) = (Floor(cos * X - sin * Y), Floor(cos * Y + sin * X));
    }

    public readonly void EncodeBody(BinaryWriter to) => BattleCodec.Write(to, this);

    public static GPoint operator +(GPoint a, GPoint b) => new(a.X + b.X, a.Y + b.Y, a.Z + b.Z);
    public static GPoint operator -(GPoint a, GPoint b) => new(a.X - b.X, a.Y - b.Y, a.Z - b.Z);
    public static GPoint operator *(GPoint a, int factor) => new(a.X * factor, a.Y * factor, a.Z * factor);
    public static GPoint operator /(GPoint a, int divisor) => new(a.X / divisor, a.Y / divisor, a.Z / divisor);

    /// <summary>Returns the point that lies the fraction a/b of the distance from `from` to `to`.</summary>
    public static GPoint Lerp(GPoint from, GPoint to, int a, int b) => from + (to - from) * a / b;

    public override readonly string ToString() => $"({X}, {Y}, {Z})";

    static int Floor(float value) => (int)MathF.Floor(value);
}

/// <summary>A position, and a heading in tenths of a degree from +X towards +Y.</summary>
public struct PosInfo(GPoint point, short dAngle)
{
    public GPoint Point = point;
    public short DAngle = dAngle;
}

[UnusedHere]
public struct ZVector3(float x, float y, float z)
{
    public float X = x, Y = y, Z = z;
}
