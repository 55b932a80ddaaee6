using System.Numerics;

namespace Larkfield.Engine;

/// <summary>What a navigation mesh is made of. Seen from above, all corners run against the clock.</summary>
public sealed class NavMeshData
{
    /// <summary>Whom the mesh was made for: it keeps this far from walls and has this much room above it.</summary>
    public float Radius, Height;
    public Vector3[] Points = [];
    /// <summary>Convex from above, not flat; neighbours share both ends of an edge.</summary>
    public int[][] Polygons = [];
    /// <summary>The ground of each polygon in turn, three points a triangle.</summary>
    public int[] Triangles = [];
    public int[] TrianglesPerPolygon = [];
}

/// <summary>Where one can walk in a level, made when the content is built. Queries go through `Navigation`.</summary>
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

    /// <summary>Triangles in which ways are looked for, before they were joined to polygons.</summary>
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
