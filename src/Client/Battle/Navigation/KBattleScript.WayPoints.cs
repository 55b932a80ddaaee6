using System.Numerics;

namespace Larkfield;

// Turns a path that runs close to the walls into way points that keep clear of them: pushes the corners away, prunes
// the path, follows the mesh between the points, halves long segments and prunes again.
public partial class KBattleScript
{
    // A part of a path that is at least this long is divided in half. In metres.
    const float HalvingDistance = 5;

    // How sharply a path may bend at a point that was moved away from a wall: its smallest angle in degrees (180 is
    // straight).
    const float SmallestBend = 160;

    // To keep clear of edges, a path may be this many times as long as the shortest one.
    const float LongestWayRound = 1.2f;

    /// <summary>Returns way points that follow `path`, but keep `avoid` metres away from the edges of the walkable
    /// area. Excludes the start. May modify `path`.</summary>
    public static List<Vector3> AvoidEdge4(List<Vector3> path, float avoid, Vector3 start, Vector3 end)
    {
        if (path is not { Count: >= 2 })
            return path;
        if (IsValidVector(end))
            return AvoidEdge3Self(path, avoid, start, end);

        // The destination lies beyond the edge of the navigation mesh. The path ends with several corners close
        // together at this edge, which stay as they are.
        var tail = path.Count - 1;
        while (tail >= 2 && GetHitDistance(path[tail - 1]) < 1 && Vector3.Distance(path[tail - 1], end) < 5)
            tail--;
        path[tail - 1] = AwayAndStick(path[tail - 1], avoid);
        return [.. AvoidEdge3Self(path[..tail], avoid, start, path[tail - 1]), .. path[tail..]];
    }

    internal static List<Vector3> AvoidEdge3Self(List<Vector3> path, float avoid, Vector3 start, Vector3 end)
        => RunChain(path, avoid, start, end, HalvingDistance, null);

    /// <summary>Returns way points that follow the path, but keep `avoid` metres away from the edges of the walkable
    /// area. Nothing here calls it.</summary>
    public static List<Vector3> AvoidEdge3(List<Vector3> path, float avoid, Vector3 start, Vector3 end)
        => RunChain(path.Count > 2 ? [.. path] : path, avoid, start, end, 4, null);

    // Turns a path into way points that stay `avoid` metres away from walls. `afterPass` receives each intermediate
    // result, for the debug view.
    static List<Vector3> RunChain(
        List<Vector3> path, float avoid, Vector3 start, Vector3 end, float firstHalving, Action<List<Vector3>>? afterPass)
    {
        if (path.Count > 2)
        {
            List<Vector3> corners = [.. path];
            AvoidEdgePreSelf(path, avoid);
            setStartEnd(path, start, end);
            afterPass?.Invoke(path);
            PathTuning33Self(path);
            afterPass?.Invoke(path);
            path = PathExtending(path, avoid);
            setStartEnd(path, start, end);
            afterPass?.Invoke(path);
            path = DoHalf2(path, firstHalving, avoid, SmallestBend, SmallestClearance);
            afterPass?.Invoke(path);
            PathTuning33Self(path);
            afterPass?.Invoke(path);
            path = DoHalf2(path, HalvingDistance, avoidDistance, SmallestBend, SmallestClearance);
            afterPass?.Invoke(path);
            path = PathTuning44(path, avoid / 2);
            afterPass?.Invoke(path);
            path = MakeWalkable(path, corners);
        }
        if (path.Count > 0)
            path.RemoveAt(0);
        return path;
    }

    // Returns a path without obstacles in the way, or the original `corners` if that path would be much longer.
    static List<Vector3> MakeWalkable(List<Vector3> path, List<Vector3> corners)
    {
        if (!IsWalkable(path))
            path = PathTuning44(PathExtending(path, 0), avoidDistance / 2);
        return IsWalkable(path) && LengthOf(path) <= LengthOf(corners) * LongestWayRound + avoidDistance ? path : corners;

        static bool IsWalkable(List<Vector3> points) => points.Zip(points.Skip(1)).All(leg => IsStraight(leg.First, leg.Second));
    }

    internal static void AvoidEdgePreSelf(List<Vector3> path, float avoid)
    {
        for (var i = 0; i < path.Count; i++)
            path[i] = AwayAndStick(path[i], avoid);
        RemoveInvalidSelf(path);
    }

    /// <summary>Like `AvoidEdgePreSelf`, but leaves the path as it is. Nothing here calls it.</summary>
    public static List<Vector3> AvoidEdgePre(List<Vector3> l, float avoid)
        => RemoveInvalid(l.ConvertAll(point => AwayAndStick(point, avoid)));

    internal static void RemoveInvalidSelf(List<Vector3> path) => path.RemoveAll(point => !IsValidVector(point));

    /// <summary>Like `RemoveInvalidSelf`, but leaves the path as it is. Only `AvoidEdgePre` calls it.</summary>
    public static List<Vector3> RemoveInvalid(List<Vector3> path) => path.FindAll(IsValidVector);

    internal static void setStartEnd(List<Vector3>? path, Vector3 start, Vector3 end)
    {
        if (path is not { Count: > 0 })
            return;
        if (path[0] != start)
            path.Insert(0, start);
        if (path[^1] != end)
            path.Add(IsValidVector(end) ? StickToGround(end) : end);
    }

    /// <summary>Replaces each segment by a walkable path that keeps `avoid` metres clear of edges.</summary>
    internal static List<Vector3> PathExtending(List<Vector3> path, float avoid)
    {
        if (path.Count < 2)
            return path;
        List<Vector3> extended = [];
        for (var i = 0; i < path.Count - 1; i++)
            if (MakePath(path[i], path[i + 1], avoid))
                extended.AddRange(s_madePath.SkipLast(1));
            else
                extended.Add(path[i]);
        extended.Add(path[^1]);
        RemoveInvalidSelf(extended);
        return extended;
    }

    /// <summary>Adds a point to each long segment of the path, near its middle, so that the path keeps away from the
    /// edges of the walkable area. Segments shorter than `interval` metres stay as they are.</summary>
    internal static List<Vector3> DoHalfPre(List<Vector3> path, float interval, float avoid)
    {
        if (path.Count < 2)
            return path;
        var halved = new List<Vector3>(2 * path.Count);
        for (var i = 1; i < path.Count; i++)
        {
            var (a, b) = (path[i - 1], path[i]);
            halved.Add(a);
            if (Vector3.Distance(a, b) < interval || FindValidMiddle(a, b, interval) is not { } middle)
                continue;
            for (var clearance = FirstClearance(a, middle, b, avoid, SmallestBend); ; clearance = s_avoid * ClearanceStep)
            {
                var pushed = AwayAndStick(middle, clearance);
                var isTaken = BendFromAbove(a, pushed, b) >= SmallestBend || !IsValidVector(pushed);
                if (isTaken)
                    halved.Add(pushed);
                if (isTaken || clearance < SmallestClearance)
                    break;
            }
        }
        halved.Add(path[^1]);
        return halved;
    }

    // Returns the segment's midpoint on the ground. If the hero can't stand there, tries the points `interval` metres
    // from either end.
    static Vector3? FindValidMiddle(Vector3 a, Vector3 b, float interval)
    {
        var share = interval / Vector3.Distance(a, b);
        foreach (var at in (ReadOnlySpan<float>)[0.5f, share, 1 - share])
            if (StickToGround(Vector3.Lerp(a, b, at)) is var point && IsValidVector(point))
                return point;
        return null;
    }

    // Returns how far the point `middle` of a route should be from the edge of the walkable area, in metres. That is
    // `avoid`, or less if the route would otherwise bend too sharply.
    static float FirstClearance(Vector3 a, Vector3 middle, Vector3 b, float avoid, float minAngle)
    {
        if (!Navigation.FindClosestEdge(middle, out var edge))
            return avoid;
        while (avoid > edge.Distance && avoid >= SmallestClearance
            && BendFromAbove(a, middle + edge.Normal * (avoid - edge.Distance), b) < minAngle)
            avoid *= ClearanceStep;
        return avoid;
    }

    static float BendFromAbove(Vector3 a, Vector3 at, Vector3 b)
        => GetAngleBetweenThreeVector(GetYProjectedVector(a), GetYProjectedVector(at), GetYProjectedVector(b));

    /// <summary>Adds points to the path where two are more than `distance` metres apart. Keeps them away from
    /// walls.</summary>
    internal static List<Vector3> DoHalf2(List<Vector3> path, float distance, float avoid, float minAngle, float minDis)
    {
        if (path.Count < 2)
            return path;
        var halved = DoHalfPre(path, distance, avoid);
        for (var i = 1; i < halved.Count;)
            if (Vector3.Distance(halved[i - 1], halved[i]) >= distance
                && FindClearMiddle(halved[i - 1], halved[i], avoid, minAngle, minDis) is { } middle)
                halved.Insert(i, middle);
            else
                i++;

        foreach (var corner in path[1..^1])
        {
            var x = halved.IndexOf(corner);
            if (x >= 3 && x + 2 < halved.Count && IsStraight(halved[x - 2], halved[x + 2]))
                halved.RemoveRange(x - 1, 3);
            else if (x >= 2 && x + 1 < halved.Count && IsStraight(halved[x - 1], halved[x + 1]))
                halved.RemoveAt(x);
        }
        return halved;
    }

    // Returns the middle of the segment, moved away from walls as far as the route stays nearly straight. Null if there
    // is no such point.
    static Vector3? FindClearMiddle(Vector3 a, Vector3 b, float avoid, float minAngle, float minDis)
    {
        var middle = GetStickHalfVector(a, b);
        for (var clearance = FirstClearance(a, middle, b, avoid, minAngle); ; clearance = s_avoid * ClearanceStep)
        {
            var pushed = AwayAndStick(middle, clearance);
            var isLastTry = clearance < minDis;
            var isFlat = GetAngleBetweenThreeVector(a, pushed, b) >= minAngle || BendFromAbove(a, pushed, b) >= minAngle;
            if ((isFlat || isLastTry) && IsValidVector(pushed))
            {
                // A point at one end of the segment doesn't divide it. Return null then, or the halving would never
                // end.
                var longerHalf = Math.Max(Vector3.Distance(a, pushed), Vector3.Distance(pushed, b));
                return longerHalf < Vector3.Distance(a, b) * 0.99f ? pushed : null;
            }
            if (isLastTry)
                return null;
        }
    }

    /// <summary>Keeps a path away from the border of the walkable ground: adds points to long segments, and pushes
    /// these points away from the border. Nothing here calls it.</summary>
    public static List<Vector3> AvoidEdge(List<Vector3> l, float avoid)
    {
        var current = l[0];
        List<Vector3> cleared = [current];
        foreach (var next in l.Skip(1))
        {
            while (Vector3.Distance(current, next) > 10)
            {
                current += DirectionOf(next - current) * 6;
                cleared.Add(AwayFromEdge(current, default, avoid));
            }
            cleared.Add(current = next);
        }
        return cleared;
    }
}
