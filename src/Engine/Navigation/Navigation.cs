using System.Numerics;

namespace Larkfield.Engine;

/// Questions about where one can walk in the loaded level, with the obstacles as they stand at the moment of asking.
/// Distances and ways are measured as seen from above. Without a mesh every question fails.
/// Main thread only; nothing is allocated but when obstacles changed.
public static class Navigation
{
    /// A place farther off the mesh than this is not on it: in the air, in an obstacle, beside the mesh.
    public const float Tolerance = 0.3f;

    static readonly List<NavGround> grounds = [];
    static readonly List<NavObstacle> obstacles = [];
    static readonly List<NavHole> holes = [];
    static NavMap? map;
    static NavSearch? search;
    static bool obstaclesChanged;

    /// The mesh in use: that of the ground enabled last.
    public static NavMesh? Mesh => map?.Mesh;

    /// The nearest walkable place in space within a radius.
    public static bool Sample(Vector3 point, float radius, out Vector3 place)
    {
        var found = Locate(point, radius, out var spot);
        place = found ? spot.Place : point;
        return found;
    }

    /// The shortest way, or the way to where one comes nearest to the goal, which counts as found, too.
    public static bool FindPath(Vector3 from, Vector3 to, NavPath path)
    {
        path.Clear();
        if (!Locate(from, Tolerance, out var start) || !Locate(to, Tolerance, out var goal))
            return false;
        var island = map!.Polygons[start.Polygon].Island;
        var isWhole = map.Polygons[goal.Polygon].Island == island;
        if (!isWhole && !map.Locate(to, float.PositiveInfinity, out goal, island) || !search!.Find(start, goal, path))
        {
            path.Clear();
            return false;
        }
        path.Status = isWhole ? NavPathStatus.Complete : NavPathStatus.Partial;
        return true;
    }

    /// The nearest border of the ground that a point stands on, with the normal that points onto the mesh.
    public static bool FindClosestEdge(Vector3 point, out NavEdge edge)
    {
        edge = Locate(point, Tolerance, out var spot) ? map!.FindEdge(spot) : default;
        return edge.Hit;
    }

    /// Walks straight towards a place. True when a border is in the way; `stop` is where the walk ends.
    public static bool Raycast(Vector3 from, Vector3 to, out Vector3 stop)
    {
        stop = from;
        if (!float.IsFinite(to.X + to.Z) || !Locate(from, Tolerance, out var spot))
            return true;
        var polygon = spot.Polygon;
        double x = spot.Place.X, z = spot.Place.Z;
        var arrived = map!.Walk(ref polygon, ref x, ref z, to.X, to.Z, out _);
        stop = map.OnGround(polygon, x, z);
        return !arrived;
    }

    /// The height of the ground straight below, or else of the nearest ground within reach.
    internal static bool FindGround(Vector3 point, float reach, out float height)
    {
        height = 0;
        if (map == null || map.Mesh.Ground.FindBelow(point, out height))
            return map != null;
        var found = Locate(point, reach, out var spot);
        height = spot.Place.Y;
        return found;
    }

    /// Moves on the mesh, sliding along its borders; what points up or down in the way is left out.
    internal static bool Slide(ref Vector3 place, Vector3 way, float reach)
    {
        if (!float.IsFinite(way.X + way.Z) || !Locate(place, reach, out var spot))
            return false;
        place = map!.Slide(spot, new(way.X, way.Z)).Place;
        return true;
    }

    static bool Locate(Vector3 point, float reach, out NavSpot spot)
    {
        spot = default;
        if (map == null || !float.IsFinite(point.LengthSquared()) || !(map.Mesh.Ground.DistanceOutside(point) <= reach))
            return false;
        SeeObstacles();
        return map.Locate(point, reach, out spot);
    }

    static void SeeObstacles()
    {
        foreach (var obstacle in obstacles)
            obstaclesChanged |= obstacle.HasMoved;
        if (!obstaclesChanged)
            return;
        obstaclesChanged = false;
        holes.Clear();
        foreach (var obstacle in obstacles)
            holes.Add(obstacle.Hole(map!.Mesh.Radius));
        map!.Cut(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(holes));
    }

    internal static void Add(NavGround ground)
    {
        grounds.Add(ground);
        SeeGrounds();
    }

    internal static void Remove(NavGround ground)
    {
        grounds.Remove(ground);
        SeeGrounds();
    }

    internal static void SeeGrounds()
    {
        var mesh = grounds.Count > 0 ? grounds[^1].Mesh : null;
        if (Mesh == mesh)
            return;
        map = mesh.Alive() ? new(mesh) : null;
        search = map != null ? new(map) : null;
        obstaclesChanged = obstacles.Count > 0;
    }

    internal static void Add(NavObstacle obstacle)
    {
        obstacles.Add(obstacle);
        obstaclesChanged = true;
    }

    internal static void Remove(NavObstacle obstacle)
    {
        obstacles.Remove(obstacle);
        obstaclesChanged = true;
    }

    internal static void SeeAgain() => obstaclesChanged = true;
}
