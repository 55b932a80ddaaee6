using System.Numerics;

namespace Larkfield;

// Finds points on the navigation mesh. Where there is no mesh, the methods return their input, 0 or false. They share
// buffers, so each call overwrites the previous result.
public partial class KBattleScript
{
    // The search radius for ground around a point, in metres.
    const float GroundReach = 10;
    const int GroundAttempts = 16;

    // Where there is too little room to keep the wanted distance from the edges of the navigation mesh, the distance is
    // multiplied by `ClearanceStep` until it fits or falls below `SmallestClearance` (metres).
    const float ClearanceStep = 0.95f, SmallestClearance = 0.5f;

    /// <summary>The clearance from edges that automatic walks keep, in metres.</summary>
    public static float avoidDistance = 9;

    /// <summary>The distance from the edge of the mesh that `AwayFromEdge` tried last, in metres. Callers start from it
    /// when they try a smaller distance.</summary>
    internal static float s_avoid;
    internal static readonly List<Vector3> s_madePath = [];
    static readonly NavPath s_pathQuery_temp = new();
    static readonly Vector3[] s_pathCornerArray = new Vector3[100];

    /// <summary>Returns the walkable point directly below or above `v`. If there is none, returns one nearby, or `v`
    /// itself.</summary>
    public static Vector3 StickToGround(Vector3 v) => StickToGroundReturnTooFar(v, out _);

    /// <summary>Returns the walkable point at `v`, like `StickToGround`. If there is none nearby, `far` is true and the
    /// result is `v`.</summary>
    public static Vector3 StickToGroundReturnTooFar(Vector3 v, out bool far)
    {
        far = !Navigation.Sample(v, GroundReach, out var point);
        if (far)
            return v;

        // On a slope, the nearest mesh point lies to the side of `v`. So change the search height until the point found
        // is directly above or below `v`.
        Vector3 query = v, previous = v;
        for (var attempt = 1; attempt < GroundAttempts && point != previous; attempt++)
        {
            var squaredDistance = Vector3.DistanceSquared(point, query);
            var rise = point.Y - query.Y;
            if (squaredDistance < 0.01f || rise == 0)
                break;
            query.Y += squaredDistance / rise;
            previous = point;
            if (!Navigation.Sample(query, GroundReach, out point))
                return previous;
        }
        return point;
    }

    /// <summary>Returns the distance in metres from a point to the border of the walkable ground, or 0 if the point
    /// isn't on that ground.</summary>
    internal static float GetHitDistance(Vector3 vec)
        => Navigation.FindClosestEdge(vec, out var edge) ? edge.Distance : 0;

    /// <summary>Pushes a point away from its nearest edge until it is `avoid` metres clear. If that brings it too close
    /// to an opposite edge, retries with 5 % less clearance each time.</summary>
    internal static Vector3 AwayFromEdge(Vector3 vec, NavEdge hit, float avoid)
    {
        if (avoid == 0)
            return vec;
        s_avoid = avoid;
        if (!Navigation.FindClosestEdge(vec, out var nearest) || nearest.Distance >= avoid)
            return vec;

        var normal = DirectionOf(GetYProjectedVector(nearest.Normal));
        var pushed = StickToGround(vec + normal * (avoid - nearest.Distance));
        while (nearest.Distance < avoid)
        {
            if (Navigation.FindClosestEdge(pushed, out hit)
                && (hit.Distance > avoid || Vector3.DistanceSquared(hit.Point, nearest.Point) < 1e-10f
                    || GetAngleBetweenThreeVector(nearest.Point, vec, hit.Point) < 90))
                break;
            s_avoid = avoid *= ClearanceStep;
            if (avoid < SmallestClearance)
                return vec;
            pushed = StickToGround(vec + normal * (avoid - nearest.Distance));
        }
        return pushed;
    }

    internal static Vector3 AwayAndStick(Vector3 vec, float avoid) => StickToGround(AwayFromEdge(vec, default, avoid));

    /// <summary>Returns the angle in degrees between the lines from `vec2` to the other two points, or 90 if one of
    /// them is at `vec2`.</summary>
    internal static float GetAngleBetweenThreeVector(Vector3 vec1, Vector3 vec2, Vector3 vec3)
    {
        var cosine = Vector3.Dot(DirectionOf(vec3 - vec2), DirectionOf(vec1 - vec2));
        return float.RadiansToDegrees(MathF.Acos(Math.Clamp(cosine, -1, 1)));
    }

    /// <summary>Normalizes a vector; returns zero for a zero vector.</summary>
    internal static Vector3 DirectionOf(Vector3 v) => v.LengthSquared() > 1e-10f ? Vector3.Normalize(v) : Vector3.Zero;

    internal static Vector3 GetYProjectedVector(Vector3 vec) => vec with { Y = 0 };
    internal static Vector3 GetStickHalfVector(Vector3 vec1, Vector3 vec2) => StickToGround((vec1 + vec2) / 2);

    /// <summary>Whether the hero's path from `from` to `to` is a straight line. If `to` can't be reached, the path to
    /// the nearest point that can be reached counts.</summary>
    internal static bool IsStraight(Vector3 from, Vector3 to) => Navigation.IsStraight(from, to, s_pathQuery_temp);

    /// <summary>Finds a path and fills `s_madePath` with its corners (at most 100), each pushed `avoid` metres away
    /// from edges.</summary>
    internal static bool MakePath(Vector3 from, Vector3 to, float avoid)
    {
        s_madePath.Clear();
        if (!Navigation.FindPath(from, to, s_pathQuery_temp))
            return false;
        foreach (var corner in s_pathCornerArray.AsSpan(0, s_pathQuery_temp.CopyCorners(s_pathCornerArray)))
            s_madePath.Add(avoid == 0 ? corner : AwayAndStick(corner, avoid));
        return true;
    }

    /// <summary>Whether there is walkable ground at or near the point. Overwrites `s_madePath`.</summary>
    public static bool IsValidVector(Vector3 vec)
    {
        var ground = StickToGround(vec);
        return MakePath(ground, ground, 0);
    }

    /// <summary>Moves the navigation agent to `vec`, and returns the point on the mesh where it then stands.</summary>
    public static Vector3 PutOnMesh(Vector3 vec, float radius)
    {
        if (!navAgent.Alive() || !navAgent.Warp(vec))
            return vec;
        navAgent.Enabled = true;
        navAgent.Radius = radius;
        return navAgent.Position;
    }
}
