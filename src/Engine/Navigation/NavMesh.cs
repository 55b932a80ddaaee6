using System.Numerics;

namespace Larkfield.Engine;

/// <summary>The data of a navigation mesh. Seen from above, all corners run counterclockwise.</summary>
public sealed class NavMeshData
{
    /// <summary>The size of the agent for whom the mesh was made: its distance from walls and the free height above
    /// it.</summary>
    public float Radius, Height;
    public Vector3[] Points = [];
    /// <summary>Indexes of each polygon's corners. Convex as seen from above, but not flat; neighbours share both ends
    /// of an edge.</summary>
    public int[][] Polygons = [];
    /// <summary>The ground's triangles, polygon after polygon, three indexes each.</summary>
    public int[] Triangles = [];
    public int[] TrianglesPerPolygon = [];
}

/// <summary>The walkable surface of a level, made when the content is built. Queries go through `Navigation` or
/// `NavQueries`.</summary>
public sealed partial class NavMesh : EngineObject
{
    internal readonly NavMeshData Data;
    internal readonly NavGroundIndex Ground;

    public NavMesh(string name, NavMeshData data)
    {
        Name = name;
        Data = data;
        Check();
        Ground = new(data);
    }

    /// <summary>The corners of each polygon.</summary>
    public IEnumerable<Vector3[]> Outlines
        => Data.Polygons.Select(polygon => Array.ConvertAll(polygon, point => Data.Points[point]));

    public float Radius => Data.Radius;
    public float Height => Data.Height;

    /// <summary>The number of triangles that the polygons were joined from.</summary>
    public int TriangleCount => Data.Polygons.Sum(p => p.Length - 2);

    void Check()
    {
        if (Data.Polygons.Length != Data.TrianglesPerPolygon.Length
            || Data.TrianglesPerPolygon.Sum() * 3 != Data.Triangles.Length || Data.Polygons.Length == 0)
            throw new FormatException($"The navigation mesh {Name} is incomplete");
        if (Data.Polygons.Any(p => p.Length < 3 || p.Any(IsUnknown)) || Data.Triangles.Any(IsUnknown))
            throw new FormatException($"The navigation mesh {Name} has a corner that isn't there");

        bool IsUnknown(int point) => (uint)point >= Data.Points.Length;
    }
}
