using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Queries on the navigation mesh of the loaded level, including its current obstacles. Distances and paths
/// are measured as seen from above. Without a mesh, all queries return false. Use it only on the main thread. Allocates
/// memory only after obstacles have changed.</summary>
public static class Navigation
{
    /// <summary>How far from the mesh, in metres, a point may be and still count as on it.</summary>
    public const float Tolerance = 0.3f;

    static readonly List<NavGround> grounds = [];
    static readonly List<NavObstacle> obstacles = [];
    static readonly List<NavHole> holes = [];
    static NavQueries? queries;
    static bool obstaclesChanged;

    /// <summary>The current mesh, which belongs to the most recently enabled `NavGround`.</summary>
    public static NavMesh? Mesh => queries?.Mesh;

    // These methods forward to the `NavQueries` of the level, where they are documented.

    public static bool Sample(Vector3 point, float radius, out Vector3 nearest)
    {
        nearest = point;
        return Current?.Sample(point, radius, out nearest) ?? false;
    }

    public static bool FindPath(Vector3 from, Vector3 to, NavPath path)
    {
        path.Clear();
        return Current?.FindPath(from, to, path) ?? false;
    }

    public static bool IsStraight(Vector3 from, Vector3 to, NavPath path) => Current?.IsStraight(from, to, path) ?? false;

    public static bool FindClosestEdge(Vector3 point, out NavEdge edge)
    {
        edge = default;
        return Current?.FindClosestEdge(point, out edge) ?? false;
    }

    public static bool Raycast(Vector3 from, Vector3 to, out Vector3 stop)
    {
        stop = from;
        return Current?.Raycast(from, to, out stop) ?? true;
    }

    internal static bool FindGround(Vector3 point, float reach, out float height)
    {
        height = 0;
        return Current?.FindGround(point, reach, out height) ?? false;
    }

    internal static bool Slide(ref Vector3 position, Vector3 offset, float reach)
        => Current?.Slide(ref position, offset, reach) ?? false;

    static NavQueries? Current
    {
        get
        {
            if (queries != null)
                UpdateObstacles();
            return queries;
        }
    }

    static void UpdateObstacles()
    {
        foreach (var obstacle in obstacles)
            obstaclesChanged |= obstacle.HasMoved;
        if (!obstaclesChanged)
            return;
        obstaclesChanged = false;
        holes.Clear();
        foreach (var obstacle in obstacles)
            holes.Add(obstacle.Hole(queries!.Mesh.Radius));
        queries!.Cut(holes);
    }

    internal static void Add(NavGround ground)
    {
        grounds.Add(ground);
        UseNewestGround();
    }

    internal static void Remove(NavGround ground)
    {
        grounds.Remove(ground);
        UseNewestGround();
    }

    internal static void UseNewestGround()
    {
        var mesh = grounds.Count > 0 ? grounds[^1].Mesh : null;
        if (Mesh == mesh)
            return;
        queries = mesh.Alive() ? new(mesh) : null;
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

    internal static void MarkObstaclesChanged() => obstaclesChanged = true;
}
