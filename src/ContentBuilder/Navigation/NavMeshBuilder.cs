using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>What a triangle of a level means for walking.</summary>
public enum NavArea : byte
{
    /// <summary>Walls, rocks, houses, water: nobody can stand on it, nor in the space below its upper side.</summary>
    Blocked,
    /// <summary>Ground, floors, stairs, bridges. Where it is too steep, it is an obstacle.</summary>
    Ground,
}

/// <summary>The size and abilities of those who walk on the mesh, in metres and degrees, and how exact it is.</summary>
public sealed record NavMeshSettings
{
    /// <summary>The distance that the mesh keeps from walls and drops.</summary>
    public float Radius { get; init; } = 0.4f;
    public float Height { get; init; } = 2;
    public float MaxSlope { get; init; } = 45;
    /// <summary>The height of steps that can be walked over.</summary>
    public float StepHeight { get; init; } = 0.4f;
    /// <summary>The greatest difference between the heights of the mesh and of the ground.</summary>
    public float HeightError { get; init; } = 0.05f;
    /// <summary>Pieces of the mesh with fewer square metres are left out, unless `KeepAround` says which ones are
    /// kept.</summary>
    public float SmallestPiece { get; init; } = 4;
}

/// <summary>Makes a navigation mesh from all triangles of a level. `SolidColumns` divides it into columns, `Floors`
/// finds the spots where one can stand, and `Outlines` the borders of the area around them. That is triangulated,
/// joined to large `ConvexPolygons`, and fitted to the ground by `HeightDetail`.</summary>
public sealed class NavMeshBuilder(NavMeshSettings? settings = null)
{
    readonly NavMeshSettings settings = settings ?? new();
    readonly List<(Vector3 A, Vector3 B, Vector3 C, NavArea Area)> level = [];
    readonly List<Vector3> reached = [];

    /// <summary>Adds a triangle. The cross product of b - a and c - a points out of the surface.</summary>
    public void Add(Vector3 a, Vector3 b, Vector3 c, NavArea area = NavArea.Ground) => level.Add((a, b, c, area));

    public void Add(ReadOnlySpan<Vector3> points, ReadOnlySpan<int> triangles, in Matrix4x4 toWorld, NavArea area = NavArea.Ground)
    {
        var mirrored = toWorld.GetDeterminant() < 0;
        for (var i = 0; i + 2 < triangles.Length; i += 3)
        {
            var a = Vector3.Transform(points[triangles[i]], toWorld);
            var b = Vector3.Transform(points[triangles[i + 1]], toWorld);
            var c = Vector3.Transform(points[triangles[i + 2]], toWorld);
            Add(a, mirrored ? c : b, mirrored ? b : c, area);
        }
    }

    /// <summary>Keeps only the pieces of the mesh that have one of the positions given in this way.</summary>
    public void KeepAround(Vector3 position) => reached.Add(position);

    /// <summary>The mesh, or null when one can stand nowhere.</summary>
    public NavMesh? Build(string name)
    {
        if (level.Count == 0)
            return null;
        var columns = new SolidColumns(level, settings);
        var floors = new Floors(columns, settings);
        floors.RampOverSteps();
        floors.MeasureBorders();
        var outlines = new Outlines(floors, settings, reached);
        var triangles = outlines.Triangulate();
        if (triangles.Count == 0)
            return null;
        var polygons = new ConvexPolygons(triangles);
        return new HeightDetail(outlines, triangles, polygons, settings).ToMesh(name);
    }
}
