using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>What a triangle of a level is to those who walk.</summary>
public enum NavArea : byte
{
    /// <summary>Walls, rocks, houses, water: nobody stands on it, and what lies under its upper side is its inside.</summary>
    Blocked,
    /// <summary>Ground, floors, stairs, bridges. Where it is too steep it stops them.</summary>
    Ground,
}

/// <summary>Who walks on the mesh, in metres and degrees, and how exact the mesh is.</summary>
public sealed record NavMeshSettings
{
    /// <summary>The mesh keeps this far from walls and drops.</summary>
    public float Radius { get; init; } = 0.4f;
    public float Height { get; init; } = 2;
    public float MaxSlope { get; init; } = 45;
    /// <summary>Stairs and kerbs up to this height are walked over.</summary>
    public float StepHeight { get; init; } = 0.4f;
    /// <summary>How far the mesh may lie above or below the ground.</summary>
    public float HeightError { get; init; } = 0.05f;
    /// <summary>Pieces smaller than this many square metres are left out, when no places are given that must be
    /// reached.</summary>
    public float SmallestPiece { get; init; } = 4;
}

/// <summary>Makes a navigation mesh from all triangles of a level. The level is cut into columns, in which floors may
/// lie over each other; where one can stand and how far that is from the next wall gives the outlines; these are
/// triangulated, joined to large convex polygons, and followed in height.</summary>
public sealed class NavMeshBuilder(NavMeshSettings? settings = null)
{
    readonly NavMeshSettings settings = settings ?? new();
    readonly List<(Vector3 A, Vector3 B, Vector3 C, NavArea Area)> level = [];
    readonly List<Vector3> reached = [];

    /// <summary>The cross product of B - A and C - A points out of the surface.</summary>
    public void Add(Vector3 a, Vector3 b, Vector3 c, NavArea area = NavArea.Ground) => level.Add((a, b, c, area));

    public void Add(ReadOnlySpan<Vector3> points, ReadOnlySpan<int> triangles, in Matrix4x4 place, NavArea area = NavArea.Ground)
    {
        var mirrored = place.GetDeterminant() < 0;
        for (var i = 0; i + 2 < triangles.Length; i += 3)
        {
            var a = Vector3.Transform(points[triangles[i]], place);
            var b = Vector3.Transform(points[triangles[i + 1]], place);
            var c = Vector3.Transform(points[triangles[i + 2]], place);
            Add(a, mirrored ? c : b, mirrored ? b : c, area);
        }
    }

    /// <summary>Only what can be walked to from one of these places becomes part of the mesh.</summary>
    public void KeepAround(Vector3 place) => reached.Add(place);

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
