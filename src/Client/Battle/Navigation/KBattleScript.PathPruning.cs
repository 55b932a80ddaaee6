using System.Numerics;

namespace Larkfield;

// Prunes paths: drops points that line of sight makes unnecessary, and restores those that keep the path away from
// walls. Methods that end in `Self` change the list they are given; the others return a new one.
public partial class KBattleScript
{
    // How far pruning may move the path away from an original point that isn't near a wall, in metres.
    const float ReinsertDistance = 2;

    static readonly List<int> s_indices = [], s_indicesReverse = [];

    internal static List<Vector3> PathTuning3(List<Vector3> path)
    {
        List<int> kept = [];
        return PathTuning3Self(path, kept) == 0 ? [.. path] : kept.ConvertAll(i => path[i]);
    }

    /// <summary>Simplifies a path: writes the indices of the points to keep into `indices`, and returns their number.
    /// Returns 0 for a path of fewer than three points.</summary>
    internal static int PathTuning3Self(List<Vector3>? path, List<int> indices)
    {
        indices.Clear();
        if (path is not { Count: >= 3 })
            return 0;

        // First pass: drop the points that a straight line from an earlier point can skip.
        indices.AddRange([0, 1]);
        for (var k = 2; k < path.Count; k++)
        {
            if (FirstThatSees(path, indices, indices.Count - 1, path[k]) is >= 0 and var j)
                indices.RemoveRange(j + 1, indices.Count - j - 1);
            indices.Add(k);
        }

        // Second pass, from the goal to the start: replaces each corner by the earliest point of the path from which
        // the next corner can be reached in a straight line.
        for (var a = indices.Count - 2; a > 0; a--)
        {
            var k = indices[a - 1] + 1;
            while (k < indices[a] && !IsStraight(path[k], path[indices[a + 1]]))
                k++;
            if (k == indices[a])
                continue;
            indices[a] = k;
            if (FirstThatSees(path, indices, a - 1, path[k]) is >= 0 and var j)
            {
                indices.RemoveRange(j + 1, a - j - 1);
                // The removal has moved this point to the index `j + 1`. Continue there; the loop subtracts 1.
                a = j + 2;
            }
        }
        return indices.Count;
    }

    // Returns the index in `kept` of the first point from which the hero can walk straight to `point`, or -1.
    static int FirstThatSees(List<Vector3> path, List<int> kept, int count, Vector3 point)
    {
        for (var j = 0; j < count; j++)
            if (IsStraight(path[kept[j]], point))
                return j;
        return -1;
    }

    internal static void RemoveWithIndices(List<Vector3> path, List<int> indices)
    {
        for (var c = indices.Count - 1; c > 0; c--)
            path.RemoveRange(indices[c - 1] + 1, indices[c] - indices[c - 1] - 1);
    }

    /// <summary>Removes unnecessary points from the path. Does this once from its start and once from its end, and
    /// keeps the result with fewer points or, if both have the same number, the shorter path.</summary>
    internal static void PathTuning33Self(List<Vector3> path)
    {
        var forward = PathTuning3Self(path, s_indices);
        path.Reverse();
        var backward = PathTuning3Self(path, s_indicesReverse);
        path.Reverse();
        s_indicesReverse.Reverse();
        for (var i = 0; i < backward; i++)
            s_indicesReverse[i] = path.Count - 1 - s_indicesReverse[i];
        var isBackwardBetter = backward < forward || backward == forward && LengthOver(s_indices) > LengthOver(s_indicesReverse);
        RemoveWithIndices(path, isBackwardBetter ? s_indicesReverse : s_indices);

        float LengthOver(List<int> kept)
        {
            var sum = 0f;
            for (var i = 1; i < kept.Count; i++)
                sum += Vector3.Distance(path[kept[i - 1]], path[kept[i]]);
            return sum;
        }
    }

    /// <summary>Like `PathTuning33Self`, but leaves the path as it is. Only a test calls it.</summary>
    public static List<Vector3> PathTuning33(List<Vector3> path) => BetterDirection(path, PathTuning3);

    /// <summary>Removes points that the path doesn't need. Ignores `distance` and always uses
    /// `ReinsertDistance`.</summary>
    internal static List<Vector3> PathTuning44(List<Vector3> path, float avoid, float distance = ReinsertDistance)
        => BetterDirection(path, points => PathTuning4(points, avoid, ReinsertDistance));

    static List<Vector3> BetterDirection(List<Vector3> path, Func<List<Vector3>, List<Vector3>> prune)
    {
        var forward = prune(path);
        var backward = prune([.. Enumerable.Reverse(path)]);
        backward.Reverse();
        return backward.Count < forward.Count || backward.Count == forward.Count && LengthOf(forward) > LengthOf(backward)
            ? backward : forward;
    }

    static float LengthOf(List<Vector3> points) => points.Zip(points.Skip(1), Vector3.Distance).Sum();

    /// <summary>Removes points that the path doesn't need, but keeps it away from the border of the walkable
    /// ground.</summary>
    internal static List<Vector3> PathTuning4(List<Vector3> path, float avoid, float distance)
    {
        if (path.Count < 3)
            return path;
        var kept = PathTuning3(path).ConvertAll(path.IndexOf);
        for (var s = 0; s < kept.Count - 1;)
        {
            var (tight, stray) = FindPointsToReinsert(path, kept[s], kept[s + 1], avoid, distance);
            var (earlier, later) = (Math.Min(tight, stray), Math.Max(tight, stray));
            if (later == 0)
                s++;
            else
                kept.InsertRange(s + 1, earlier == 0 || earlier == later ? [later] : [earlier, later]);
        }
        return kept.ConvertAll(i => path[i]);
    }

    // Returns the points of the path that must stay when it is straightened between `from` and `to`: the one where the
    // straight line would come too close to an edge, and the one that is too far from the line. 0 means none.
    static (int Tight, int Stray) FindPointsToReinsert(List<Vector3> path, int from, int to, float avoid, float distance)
    {
        var (start, direction) = (path[from], DirectionOf(path[to] - path[from]));
        var clearance = Math.Min(avoid, Math.Min(GetHitDistance(start), GetHitDistance(path[to])));
        var (tight, tightest) = (0, clearance);
        var (stray, farthest) = (0, distance * distance);
        for (var g = from + 1; g < to; g++)
        {
            var foot = start + direction * Vector3.Dot(path[g] - start, direction);
            if (GetHitDistance(StickToGround(foot)) is var toEdge && toEdge < tightest)
                (tight, tightest) = (g, toEdge);
            if (Vector3.DistanceSquared(path[g], foot) is var away && away > farthest
                && clearance < avoid && GetHitDistance(path[g]) > avoid)
                (stray, farthest) = (g, away);
        }
        return (tight, stray);
    }
}
