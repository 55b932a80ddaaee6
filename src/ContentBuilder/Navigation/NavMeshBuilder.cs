using System.Numerics;
using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// <summary>How a triangle of a level affects walking.</summary>
public enum NavArea : byte
{
    /// <summary>Walls, rocks, houses and water. Units can't stand on them or in the space below their top
    /// surface.</summary>
    Blocked,
    /// <summary>Ground, floors, stairs and bridges. Parts that are too steep count as obstacles.</summary>
    Ground,
}

/// <summary>The size and abilities of the units that use the mesh, and the mesh's precision. In metres and
/// degrees.</summary>
public sealed record NavMeshSettings
{
    /// <summary>How far the walkable area stays away from walls and from edges where a unit would fall down.</summary>
    public float Radius { get; init; } = 0.4f;
    public float Height { get; init; } = 2;
    public float MaxSlope { get; init; } = 45;
    /// <summary>The maximum height of a step that units can walk over.</summary>
    public float StepHeight { get; init; } = 0.4f;
    /// <summary>The maximum difference between the height of the mesh and that of the ground, in metres.</summary>
    public float HeightError { get; init; } = 0.05f;
    /// <summary>The minimum size of a separate part of the mesh, in square metres. Smaller parts are removed. Ignored
    /// if `KeepAround` was called, which selects the parts to keep.</summary>
    public float SmallestPiece { get; init; } = 4;
}

/// <summary>Creates a navigation mesh from all triangles of a level. `SolidColumns` divides the level into columns,
/// `Floors` finds the spots where units can stand, and `Outlines` traces the borders around them. The area inside is
/// triangulated, merged into large `ConvexPolygons`, and fitted to the ground by `HeightDetail`.</summary>
public sealed class NavMeshBuilder(NavMeshSettings? settings = null)
{
    readonly NavMeshSettings settings = settings ?? new();
    readonly List<(Vector3 A, Vector3 B, Vector3 C, NavArea Area)> level = [];
    readonly List<Vector3> reached = [];

    /// <summary>Adds a triangle. The cross product of b - a and c - a must point away from the surface.</summary>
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

    /// <summary>Keeps the part of the mesh that contains this position. If this is called at least once, all parts
    /// without such a position are removed.</summary>
    public void KeepAround(Vector3 position) => reached.Add(position);

    /// <summary>Builds the navigation mesh. Returns null if there is no place where a unit can stand.</summary>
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
