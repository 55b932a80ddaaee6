using System.Numerics;

namespace Larkfield;

/// <summary>Walkable points around an obstacle: to its left, back, right and front. X is NaN if there is none on that
/// side.</summary>
public record struct ZTT(Vector3 a, Vector3 b, Vector3 c, Vector3 d);

// Measures walking distances on the navigation mesh in metres; NaN means that there is no complete path.
// A successful measurement stores the path's corners in `s_pathTemp` until the next one.
public partial class KBattleScript
{
    const float ObstacleMargin = 0.5f;

    internal static readonly List<Vector3> s_pathTemp = [];
    static readonly List<Vector3> s_pathTempSum = [];
    static readonly NavPath walkPathQuery = new();

    public static float FindWalkLengthToPosition(Vector3 o, Vector3 t) => MeasureToGround(o, ref t);

    public static float FindWalkLengthToObject(Vector3 o, IDisplayPosition t)
        => FindWalkLengthToObjectReturnPosition(o, t, out _);

    /// <summary>Measures the walk from `o` to the object `t`. `fixedPos` is where the walk ends: at the object, on the
    /// ground below it or, if the object is an obstacle, beside it.</summary>
    public static float FindWalkLengthToObjectReturnPosition(Vector3 o, IDisplayPosition t, out Vector3 fixedPos)
    {
        fixedPos = t.displayPosition;
        var length = MeasureToGround(o, ref fixedPos);
        if (!float.IsNaN(length) || ObstacleOf(t) is not { } obstacle)
            return length;

        var sides = VV(obstacle);
        var best = float.PositiveInfinity;
        foreach (var side in (ReadOnlySpan<Vector3>)[sides.a, sides.b, sides.c, sides.d])
            if (!float.IsNaN(side.X) && Measure(o, side, best) is var shorter && !float.IsNaN(shorter))
                (best, fixedPos) = (shorter, side);
        return float.IsFinite(best) ? best : float.NaN;
    }

    static NavObstacle? ObstacleOf(IDisplayPosition t)
        => ((t as IDisplayObject)?.mgo2 as ZManagedGameObjectBase)?.rt.OrNull()?.Object.GetComponentBelow<NavObstacle>();

    // Returns the length of the path to `to`. If there is none, tries the ground below that point, and changes `to` to
    // it.
    static float MeasureToGround(Vector3 from, ref Vector3 to)
    {
        var length = Measure(from, to);
        if (!float.IsNaN(length))
            return length;
        var ground = StickToGround(to);
        length = Measure(from, ground);
        if (!float.IsNaN(length))
            to = ground;
        return length;
    }

    // Returns the length of the path between two points. NaN if there is no complete path or it isn't shorter than
    // `limit`.
    static float Measure(Vector3 from, Vector3 to, float limit = float.PositiveInfinity)
    {
        if (!Navigation.FindPath(from, to, walkPathQuery) || walkPathQuery.Status != NavPathStatus.Complete)
            return float.NaN;
        var length = sumLength(from, walkPathQuery);
        if (length >= limit)
            return float.NaN;
        s_pathTemp.Clear();
        s_pathTemp.AddRange(s_pathTempSum);
        return length;
    }

    static float sumLength(Vector3 o, NavPath p)
    {
        s_pathTempSum.Clear();
        var sum = 0f;
        foreach (var corner in s_pathCornerArray.AsSpan(0, p.CopyCorners(s_pathCornerArray)))
        {
            sum += Vector3.Distance(o, corner);
            s_pathTempSum.Add(o = corner);
        }
        return sum;
    }

    /// <summary>Returns a walkable point beside each of the four sides of an obstacle. For a side without one, the
    /// point's X is NaN.</summary>
    internal static ZTT VV(NavObstacle? ob)
    {
        var none = new Vector3(float.NaN, 0, 0);
        if (!ob.Alive())
            return new(none, none, none, none);
        var size = ob.Shape == NavObstacleShape.Box ? ob.Size : new(ob.Radius);
        var half = size / 2 + new Vector3(ObstacleMargin);
        return new(Beside(-half.X, 0), Beside(0, -half.Z), Beside(half.X, 0), Beside(0, half.Z));

        Vector3 Beside(float x, float z)
        {
            var point = ob.Transform.LocalPosition + new Vector3(x, 0, z);
            if (ob.Object.Parent.Alive())
                point = ob.Object.Parent.Transform.ToWorld(point);
            return Navigation.FindClosestEdge(StickToGround(point), out var edge) ? edge.Point : none;
        }
    }
}
