using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A box or capsule in world space. A sphere is a capsule of length 0.</summary>
struct ContactShape
{
    /// <summary>The shape's axis-aligned bounding box.</summary>
    public Vector3 Min, Max;

    bool isBox;
    Vector3 middle, x, y, z, half;   // For a box: its centre, axes, and half its size along each axis.
    Vector3 from, to;   // For a capsule: the end points of its centre line.
    float radius;

    public static ContactShape Capsule(Vector3 from, Vector3 to, float radius) => new()
    {
        from = from, to = to, radius = radius,
        Min = Vector3.Min(from, to) - new Vector3(radius),
        Max = Vector3.Max(from, to) + new Vector3(radius),
    };

    public static ContactShape Box(in Bounds box, Transform transform)
    {
        var rotation = transform.Rotation;
        var made = new ContactShape
        {
            isBox = true,
            middle = transform.ToWorld(box.Center),
            half = Vector3.Abs(box.Size * transform.WorldScale) * 0.5f,
            x = Vector3.Transform(Vector3.UnitX, rotation),
            y = Vector3.Transform(Vector3.UnitY, rotation),
            z = Vector3.Transform(Vector3.UnitZ, rotation),
        };
        var extent = Vector3.Abs(made.x) * made.half.X + Vector3.Abs(made.y) * made.half.Y + Vector3.Abs(made.z) * made.half.Z;
        (made.Min, made.Max) = (made.middle - extent, made.middle + extent);
        return made;
    }

    public readonly bool IsNear(in ContactShape other)
        => Min.X <= other.Max.X && Max.X >= other.Min.X && Min.Y <= other.Max.Y && Max.Y >= other.Min.Y
            && Min.Z <= other.Max.Z && Max.Z >= other.Min.Z;

    public readonly bool Touches(in ContactShape other)
    {
        if (!IsNear(other))
            return false;
        if (isBox && other.isBox)
            return !IsApart(this, other);
        if (isBox)
            return other.Touches(this);
        var radii = radius + other.radius;
        return (other.isBox ? ToBox(other) : ToCapsule(other)) <= radii * radii;
    }

    // Converts a vector from world axes to the box's own axes.
    readonly Vector3 ToBoxAxes(Vector3 vector) => new(Vector3.Dot(vector, x), Vector3.Dot(vector, y), Vector3.Dot(vector, z));

    // Returns the squared distance between the capsule's centre line and a box. Searches for the point of the line that
    // is nearest to the box.
    readonly float ToBox(in ContactShape box)
    {
        Vector3 a = box.ToBoxAxes(from - box.middle), b = box.ToBoxAxes(to - box.middle), size = box.half;
        var (low, high) = (0f, 1f);
        for (var i = 0; i < 24 && a != b; i++)
        {
            float one = low + (high - low) / 3, two = high - (high - low) / 3;
            if (At(one) < At(two))
                high = two;
            else
                low = one;
        }
        return MathF.Min(At((low + high) / 2), MathF.Min(At(0), At(1)));

        float At(float share)
        {
            var p = Vector3.Lerp(a, b, share);
            return Vector3.DistanceSquared(p, Vector3.Clamp(p, -size, size));
        }
    }

    // Returns the squared distance between the centre lines of two capsules.
    readonly float ToCapsule(in ContactShape other)
    {
        Vector3 u = to - from, v = other.to - other.from, w = from - other.from;
        float a = u.LengthSquared(), b = Vector3.Dot(u, v), c = v.LengthSquared(), d = Vector3.Dot(u, w), e = Vector3.Dot(v, w);
        var area = a * c - b * b;
        var s = area > 1e-9f ? Math.Clamp((b * e - c * d) / area, 0, 1) : 0;
        var t = c > 0 ? Math.Clamp((b * s + e) / c, 0, 1) : 0;
        s = a > 0 ? Math.Clamp((b * t - d) / a, 0, 1) : 0;
        return (w + u * s - v * t).LengthSquared();
    }

    // Separating axis test: two boxes don't touch if an axis of one of them, or the cross product of an axis of each,
    // separates them.
    static bool IsApart(in ContactShape a, in ContactShape b)
    {
        ReadOnlySpan<Vector3> ofA = [a.x, a.y, a.z], ofB = [b.x, b.y, b.z];
        foreach (var axis in ofA)
            if (IsSeparatingAxis(a, b, axis))
                return true;
        foreach (var axis in ofB)
            if (IsSeparatingAxis(a, b, axis))
                return true;
        foreach (var one in ofA)
            foreach (var two in ofB)
            {
                var axis = Vector3.Cross(one, two);
                if (axis.LengthSquared() > 1e-6f && IsSeparatingAxis(a, b, axis))
                    return true;
            }
        return false;
    }

    static bool IsSeparatingAxis(in ContactShape a, in ContactShape b, Vector3 axis)
        => MathF.Abs(Vector3.Dot(b.middle - a.middle, axis)) > a.HalfExtentAlong(axis) + b.HalfExtentAlong(axis);

    readonly float HalfExtentAlong(Vector3 axis)
        => MathF.Abs(Vector3.Dot(x, axis)) * half.X + MathF.Abs(Vector3.Dot(y, axis)) * half.Y
            + MathF.Abs(Vector3.Dot(z, axis)) * half.Z;

    /// <summary>Finds the point where a ray enters the shape. A ray that starts inside doesn't hit.</summary>
    public readonly bool Hit(in Ray ray, float reach, out float distance, out Vector3 normal)
        => isBox ? HitBox(ray, reach, out distance, out normal) : HitCapsule(ray, reach, out distance, out normal);

    readonly bool HitBox(in Ray ray, float reach, out float distance, out Vector3 normal)
    {
        Vector3 start = ToBoxAxes(ray.Origin - middle), direction = ToBoxAxes(ray.Direction);
        (distance, normal) = (float.MinValue, default);
        var leaves = reach;
        for (var axis = 0; axis < 3; axis++)
        {
            if (MathF.Abs(direction[axis]) < 1e-9f)
            {
                if (MathF.Abs(start[axis]) > half[axis])
                    return false;
                continue;
            }
            var side = MathF.Sign(direction[axis]);
            var enters = (-side * half[axis] - start[axis]) / direction[axis];
            leaves = MathF.Min(leaves, (side * half[axis] - start[axis]) / direction[axis]);
            if (enters > distance)
                (distance, normal) = (enters, (axis == 0 ? x : axis == 1 ? y : z) * -side);
        }
        return distance >= 0 && distance <= leaves;
    }

    readonly bool HitCapsule(in Ray ray, float reach, out float distance, out Vector3 normal)
    {
        (distance, normal) = (float.MaxValue, default);
        if (ToCapsule(Capsule(ray.Origin, ray.Origin, 0)) < radius * radius)
            return false;
        HitBall(ray, from, ref distance);
        HitBall(ray, to, ref distance);
        HitSide(ray, ref distance);
        if (distance == float.MaxValue || distance > reach)
            return false;
        var point = ray.At(distance);
        var line = to - from;
        var along = line.LengthSquared() > 0 ? Math.Clamp(Vector3.Dot(point - from, line) / line.LengthSquared(), 0, 1) : 0;
        normal = Vector3.Normalize(point - from - line * along);
        return true;
    }

    readonly void HitBall(in Ray ray, Vector3 center, ref float distance)
    {
        var away = ray.Origin - center;
        TakeNearerRoot(1, Vector3.Dot(away, ray.Direction), away.LengthSquared() - radius * radius, ref distance);
    }

    // Tests the ray against the cylindrical part of the capsule.
    readonly void HitSide(in Ray ray, ref float distance)
    {
        var line = to - from;
        var length = line.Length();
        if (length < 1e-6f)
            return;
        line /= length;
        var away = ray.Origin - from;
        float along = Vector3.Dot(away, line), rise = Vector3.Dot(ray.Direction, line);
        Vector3 flatAway = away - line * along, flatDirection = ray.Direction - line * rise;
        var found = float.MaxValue;
        TakeNearerRoot(flatDirection.LengthSquared(), Vector3.Dot(flatAway, flatDirection),
            flatAway.LengthSquared() - radius * radius, ref found);
        var at = along + rise * found;
        if (found < distance && at >= 0 && at <= length)
            distance = found;
    }

    // Replaces `distance` by the smaller solution of a t² + 2 b t + c = 0, if that is nearer and not negative.
    static void TakeNearerRoot(float a, float b, float c, ref float distance)
    {
        var inner = b * b - a * c;
        if (inner < 0 || a <= 1e-9f)
            return;
        var t = (-b - MathF.Sqrt(inner)) / a;
        if (t >= 0 && t < distance)
            distance = t;
    }
}
