using System.Numerics;
using Larkfield.ContentBuilder;

namespace Larkfield.Tests.Engine;

/// <summary>Builds a simple level from floors and boxes, for tests that need a navigation mesh.</summary>
public sealed class LevelSketch
{
    readonly NavMeshBuilder builder;

    public LevelSketch(NavMeshSettings? settings = null) => builder = new(settings);

    /// <summary>Adds a four-sided floor. The corners are in clockwise order, as seen from above.</summary>
    public LevelSketch Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, NavArea area = NavArea.Ground)
    {
        builder.Add(a, b, c, area);
        builder.Add(a, c, d, area);
        return this;
    }

    public LevelSketch Floor(float x0, float z0, float x1, float z1, float y = 0, NavArea area = NavArea.Ground)
        => Ramp(x0, z0, x1, z1, y, y, area);

    /// <summary>Adds a ramp that rises along the x axis.</summary>
    public LevelSketch Ramp(float x0, float z0, float x1, float z1, float from, float to, NavArea area = NavArea.Ground)
        => Quad(new(x0, from, z0), new(x0, from, z1), new(x1, to, z1), new(x1, to, z0), area);

    public LevelSketch Box(float x0, float z0, float x1, float z1, float bottom = 0, float top = 3,
        NavArea area = NavArea.Blocked)
    {
        Vector3 P(float x, float y, float z) => new(x, y, z);
        Floor(x0, z0, x1, z1, top, area);
        Quad(P(x0, bottom, z0), P(x1, bottom, z0), P(x1, bottom, z1), P(x0, bottom, z1), area);
        Quad(P(x0, bottom, z0), P(x0, top, z0), P(x1, top, z0), P(x1, bottom, z0), area);
        Quad(P(x1, bottom, z1), P(x1, top, z1), P(x0, top, z1), P(x0, bottom, z1), area);
        Quad(P(x0, bottom, z1), P(x0, top, z1), P(x0, top, z0), P(x0, bottom, z0), area);
        return Quad(P(x1, bottom, z0), P(x1, top, z0), P(x1, top, z1), P(x1, bottom, z1), area);
    }

    /// <summary>
    /// A level of 60 by 40 m with:
    /// - a corridor 3 m wide from x 5 to 25, between walls at z 10 and z 13;
    /// - a wall at x 30 that can only be passed at its north end, at z 30;
    /// - a bridge along z 20 to 23, from x 35 to 58. It is 4 m high from x 43 to 50, and a path leads below it.
    /// </summary>
    public static NavMesh Village => village.Value;

    static readonly Lazy<NavMesh> village = new(() => new LevelSketch().Floor(0, 0, 60, 40)
        .Box(5, 9, 25, 10).Box(5, 13, 25, 14)
        .Box(30, -1, 31, 30)
        .Ramp(35, 20, 43, 23, 0, 4).Floor(43, 20, 50, 23, 4).Ramp(50, 20, 58, 23, 4, 0).Build());

    public LevelSketch KeepAround(Vector3 place)
    {
        builder.KeepAround(place);
        return this;
    }

    public NavMesh Build() => builder.Build("sketch")!;

    /// <summary>Builds the mesh and makes it the current one.</summary>
    public NavMesh Load() => Load(Build());

    public static NavMesh Load(NavMesh mesh) => new SceneObject("Ground").AddComponent<NavGround>().Mesh = mesh;
}
