using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The area of the ground that an obstacle blocks: a convex outline as seen from above, counterclockwise, and
/// a range of heights.</summary>
readonly record struct NavHole(Vector2[] Outline, float Bottom, float Top)
{
    /// <summary>Returns the area that a box blocks, widened by the agent's `radius`.</summary>
    public static NavHole AroundBox(Vector3 center, Vector3 size, in Matrix4x4 toWorld, float radius)
    {
        Span<Vector3> corners = stackalloc Vector3[8];
        for (var i = 0; i < 8; i++)
            corners[i] = Vector3.Transform(center + size * new Vector3((i & 1) - 0.5f, (i >> 1 & 1) - 0.5f,
                (i >> 2 & 1) - 0.5f), toWorld);
        return Around(corners, radius);
    }

    /// <summary>Returns the area that an upright cylinder blocks, widened by the agent's `radius`.</summary>
    public static NavHole AroundPillar(Vector3 foot, float height, float pillarRadius, float radius)
        => new([.. Ring(new(foot.X, foot.Z), pillarRadius + radius)], foot.Y, foot.Y + height);

    const int Sides = 8;

    // Returns the corners of a polygon around a circle. Its sides touch the circle.
    static IEnumerable<Vector2> Ring(Vector2 center, float radius)
    {
        for (var i = 0; i < Sides; i++)
        {
            var (sin, cos) = MathF.SinCos((i + 0.5f) * 2 * MathF.PI / Sides);
            yield return center + new Vector2(cos, sin) * (radius / MathF.Cos(MathF.PI / Sides));
        }
    }

    static NavHole Around(ReadOnlySpan<Vector3> corners, float radius)
    {
        var (bottom, top) = (float.MaxValue, float.MinValue);
        var points = new List<Vector2>();
        foreach (var corner in corners)
        {
            (bottom, top) = (MathF.Min(bottom, corner.Y), MathF.Max(top, corner.Y));
            points.AddRange(Ring(new(corner.X, corner.Z), radius));
        }
        return new(Hull(points), bottom, top);
    }

    // Returns the convex hull of the points.
    static Vector2[] Hull(List<Vector2> points)
    {
        points.Sort((a, b) => a.X != b.X ? a.X.CompareTo(b.X) : a.Y.CompareTo(b.Y));
        var hull = new List<Vector2>();
        for (var pass = 0; pass < 2; pass++, points.Reverse())
        {
            var start = hull.Count;
            foreach (var p in points)
            {
                while (hull.Count >= start + 2 && Turn(hull[^2], hull[^1], p) <= 1e-5f)
                    hull.RemoveAt(hull.Count - 1);
                hull.Add(p);
            }
            hull.RemoveAt(hull.Count - 1);
        }
        return [.. hull];

        static float Turn(Vector2 a, Vector2 b, Vector2 c) => (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
    }
}
