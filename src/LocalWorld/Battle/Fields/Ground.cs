using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Determines where units can walk in a field. Without a navigation mesh, the ground is flat and
/// unlimited.</summary>
public sealed class Ground(NavMesh? mesh)
{
    const float AboveAll = 200, StepUp = 1;

    readonly NavQueries? queries = mesh.Alive() ? new(mesh) : null;
    readonly NavPath path = new();

    public void SetGates(IEnumerable<NavBlock> gates) => queries?.SetObstacles(gates);

    /// <summary>Finds the nearest walkable point within a radius.</summary>
    public bool Sample(Vector3 point, float radius, out Vector3 place)
    {
        place = point;
        return queries?.Sample(point, radius, out place) ?? true;
    }

    /// <summary>Returns the nearest walkable point. Tolerates a wrong height in `point`, because spots in the tables
    /// are often inaccurate.</summary>
    public Vector3 Nearest(Vector3 point)
    {
        if (queries == null || queries.Sample(point, StepUp, out point))
            return point;
        if (queries.FindGround(point with { Y = point.Y + AboveAll }, 0, out var height))
            point.Y = height;
        queries.Sample(point, AboveAll, out point);
        return point;
    }

    /// <summary>Moves a point near the navigation mesh onto it. Needed because paths follow the mesh's borders, so
    /// their points may lie slightly outside.</summary>
    public Vector3 Settle(Vector3 point)
    {
        if (queries != null && queries.FindGround(point + Vector3.UnitY * StepUp, 0, out var height))
            return point with { Y = height };
        Sample(point, StepUp * 3, out point);
        return point;
    }

    /// <summary>Returns the end point of a straight walk from `from` to `to`, which stops at the first
    /// obstacle.</summary>
    public Vector3 Towards(Vector3 from, Vector3 to)
    {
        queries?.Raycast(from, to, out to);
        return to;
    }

    /// <summary>Appends the corners of a path, excluding its start. If the destination can't be reached, the path leads
    /// to the nearest reachable point. Returns false if there is no path.</summary>
    public bool AddPath(Vector3 from, Vector3 to, List<Vector3> corners)
    {
        if (AddStraight(from, to, corners))
            return true;
        if (!queries!.FindPath(from, Nearest(to), path))
            return false;
        corners.AddRange(path.Corners[1..]);
        return true;
    }

    /// <summary>Appends the destination if it can be reached in a straight line, otherwise returns false. Much cheaper
    /// than a path search.</summary>
    public bool AddStraight(Vector3 from, Vector3 to, List<Vector3> corners)
    {
        if (queries != null)
        {
            if (queries.Raycast(from, to, out var stop) || MathF.Abs(stop.Y - to.Y) >= StepUp)
                return false;
            to = stop;
        }
        corners.Add(to);
        return true;
    }

    /// <summary>Returns the length of the shortest path in metres, or infinity if there is none.</summary>
    public float WalkLength(Vector3 from, Vector3 to)
    {
        if (queries == null || !queries.Raycast(from, to, out var stop) && MathF.Abs(stop.Y - to.Y) < StepUp)
            return Flat.Distance(from, to);
        if (!queries.FindPath(from, to, path) || path.Status != NavPathStatus.Complete)
            return float.PositiveInfinity;
        var length = 0f;
        for (var i = 1; i < path.Count; i++)
            length += Flat.Distance(path.Corners[i - 1], path.Corners[i]);
        return length;
    }
}
