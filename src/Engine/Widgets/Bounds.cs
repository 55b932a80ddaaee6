using System.Numerics;

namespace Larkfield.Engine;

/// A box along the axes. It has a size of zero at the origin until it takes something in.
public struct Bounds
{
    public Vector3 Min, Max;

    public Bounds(Vector3 center, Vector3 size) => (Min, Max) = (center - size * 0.5f, center + size * 0.5f);

    /// Holds nothing: the first point taken in becomes the whole of it.
    public static Bounds Nothing => new() { Min = new(float.MaxValue), Max = new(float.MinValue) };

    public readonly bool IsNothing => Min.X > Max.X;

    public Vector3 Center
    {
        readonly get => (Min + Max) * 0.5f;
        set => this = new(value, Size);
    }

    public readonly Vector3 Size => Max - Min;

    public void Enclose(Vector3 point)
    {
        Min = Vector3.Min(Min, point);
        Max = Vector3.Max(Max, point);
    }

    public void Enclose(in Bounds other)
    {
        Min = Vector3.Min(Min, other.Min);
        Max = Vector3.Max(Max, other.Max);
    }

    /// What encloses this box after it was moved by a matrix.
    public readonly Bounds Transformed(in Matrix4x4 by)
    {
        if (IsNothing)
            return this;
        var result = Nothing;
        for (var i = 0; i < 8; i++)
            result.Enclose(Vector3.Transform(new((i & 1) == 0 ? Min.X : Max.X, (i & 2) == 0 ? Min.Y : Max.Y, (i & 4) == 0 ? Min.Z : Max.Z), by));
        return result;
    }
}
