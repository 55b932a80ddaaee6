using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The volume that a camera or light covers, as six planes that face inward.</summary>
readonly struct Frustum
{
    readonly Vector4 left, right, bottom, top, near, far;

    public Frustum(in Matrix4x4 worldToClip)
    {
        var m = Matrix4x4.Transpose(worldToClip);
        var (x, y, z, w) = (Row(m, 0), Row(m, 1), Row(m, 2), Row(m, 3));
        (left, right, bottom, top, near, far) = (w + x, w - x, w + y, w - y, w + z, w - z);

        static Vector4 Row(in Matrix4x4 m, int row) => new(m[row, 0], m[row, 1], m[row, 2], m[row, 3]);
    }

    /// <summary>Whether the box may be partly inside the frustum, now or while it moves along `movement`.</summary>
    public bool Touches(in Bounds box, Vector3 movement = default)
        => !IsBehind(left, box, movement) && !IsBehind(right, box, movement) && !IsBehind(bottom, box, movement)
            && !IsBehind(top, box, movement) && !IsBehind(near, box, movement) && !IsBehind(far, box, movement);

    public bool Touches(Vector3 center, float radius)
    {
        foreach (var plane in (ReadOnlySpan<Vector4>)[left, right, bottom, top, near, far])
            if (Vector3.Dot(plane.AsVector3(), center) + plane.W < -radius * plane.AsVector3().Length())
                return false;
        return true;
    }

    static bool IsBehind(Vector4 plane, in Bounds box, Vector3 movement)
    {
        var normal = plane.AsVector3();
        var (center, half) = ((box.Min + box.Max) * 0.5f, (box.Max - box.Min) * 0.5f);
        return Vector3.Dot(normal, center) + Math.Max(0, Vector3.Dot(normal, movement))
            + plane.W < -Vector3.Dot(Vector3.Abs(normal), half);
    }
}
