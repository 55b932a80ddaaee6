using System.Numerics;
using System.Runtime.InteropServices;

namespace Larkfield.Engine;

/// <summary>An upright box that blocks the way. The yaw is in degrees.</summary>
public readonly record struct NavBlock(Vector3 Center, Vector3 Size, float Yaw);

/// <summary>Queries on a navigation mesh, with a separate set of obstacles. Several instances may share a mesh, but
/// each may be used by only one thread at a time. Distances and paths are measured as seen from above. Queries don't
/// allocate memory.</summary>
public sealed class NavQueries
{
    readonly NavMesh mesh;
    readonly NavMap map;
    readonly NavSearch search;

    public NavQueries(NavMesh mesh)
    {
        this.mesh = mesh;
        map = new(mesh);
        search = new(map);
    }

    public NavMesh Mesh => mesh;

    /// <summary>Replaces all obstacles.</summary>
    public void SetObstacles(IEnumerable<NavBlock> blocks) => Cut([.. blocks.Select(block =>
    {
        var toWorld = Matrix4x4.CreateFromQuaternion(Angles.ToRotation(new(0, block.Yaw, 0)));
        toWorld.Translation = block.Center;
        return NavHole.AroundBox(default, block.Size, toWorld, mesh.Radius);
    })]);

    internal void Cut(List<NavHole> holes) => map.Cut(CollectionsMarshal.AsSpan(holes));

    /// <summary>Finds the nearest walkable point within a radius.</summary>
    public bool Sample(Vector3 point, float radius, out Vector3 nearest)
    {
        var found = Locate(point, radius, out var spot);
        nearest = found ? spot.Position : point;
        return found;
    }

    /// <summary>Finds the shortest path to the goal. If the goal can't be reached, finds the path to the reachable
    /// point nearest to it, and still returns true.</summary>
    public bool FindPath(Vector3 from, Vector3 to, NavPath path)
    {
        path.Clear();
        if (!Locate(from, Navigation.Tolerance, out var start) || !Locate(to, Navigation.Tolerance, out var goal))
            return false;
        var island = map.Polygons[start.Polygon].Island;
        var isWhole = map.Polygons[goal.Polygon].Island == island;
        if (!isWhole && !map.Locate(to, float.PositiveInfinity, out goal, island) || !search.Find(start, goal, path))
        {
            path.Clear();
            return false;
        }
        path.Status = isWhole ? NavPathStatus.Complete : NavPathStatus.Partial;
        return true;
    }

    /// <summary>Whether the shortest path between the points is a straight line. Mostly answers this without a path
    /// search, which would be slow.</summary>
    public bool IsStraight(Vector3 from, Vector3 to, NavPath path)
    {
        if (!Locate(from, Navigation.Tolerance, out var start) || !Locate(to, Navigation.Tolerance, out var goal))
            return false;
        var polygon = start.Polygon;
        var (x, z) = map.Inwards(start);
        var (goalX, goalZ) = map.Inwards(goal);
        if (map.Polygons[goal.Polygon].Island == map.Polygons[polygon].Island)
        {
            if (!map.Walk(ref polygon, ref x, ref z, goalX, goalZ, out _))
                return false;
            if (polygon == goal.Polygon)
                return true;
        }
        // The walk didn't reach the goal's polygon, which may be on another floor. Only a path search can tell whether
        // the path is straight.
        return FindPath(from, to, path) && path.Count == 2;
    }

    /// <summary>Finds the border nearest to a point on the mesh. The border's normal points onto the mesh.</summary>
    public bool FindClosestEdge(Vector3 point, out NavEdge edge)
    {
        edge = Locate(point, Navigation.Tolerance, out var spot) ? map.FindEdge(spot) : default;
        return edge.Hit;
    }

    /// <summary>Walks straight towards a point. Returns true if a border blocks the way; `stop` is the point where the
    /// walk ends.</summary>
    public bool Raycast(Vector3 from, Vector3 to, out Vector3 stop)
    {
        stop = from;
        if (!float.IsFinite(to.X + to.Z) || !Locate(from, Navigation.Tolerance, out var spot))
            return true;
        var polygon = spot.Polygon;
        double x = spot.Position.X, z = spot.Position.Z;
        var arrived = map.Walk(ref polygon, ref x, ref z, to.X, to.Z, out _);
        stop = map.OnGround(polygon, x, z);
        return !arrived;
    }

    /// <summary>Finds the height of the ground directly below a point. If there is none, takes the height of the
    /// nearest walkable point, up to `reach` metres away in any direction.</summary>
    public bool FindGround(Vector3 point, float reach, out float height)
    {
        if (mesh.Ground.FindBelow(point, out height))
            return true;
        var found = Locate(point, reach, out var spot);
        height = spot.Position.Y;
        return found;
    }

    /// <summary>Moves a point on the mesh, sliding along its borders. The vertical part of `offset` is ignored.</summary>
    public bool Slide(ref Vector3 position, Vector3 offset, float reach)
    {
        if (!float.IsFinite(offset.X + offset.Z) || !Locate(position, reach, out var spot))
            return false;
        position = map.Slide(spot, new(offset.X, offset.Z)).Position;
        return true;
    }

    bool Locate(Vector3 point, float reach, out NavSpot spot)
    {
        spot = default;
        return float.IsFinite(point.LengthSquared()) && mesh.Ground.DistanceOutside(point) <= reach
            && map.Locate(point, reach, out spot);
    }
}
