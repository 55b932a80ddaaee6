using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Simple meshes with a size of one metre.</summary>
public static class Shapes
{
    static Mesh? cube, sphere, square;

    public static Mesh Cube => cube.OrNull() ?? (cube = MakeCube());
    public static Mesh Sphere => sphere.OrNull() ?? (sphere = MakeSphere());

    /// <summary>An upright square that faces -z, like the user interface.</summary>
    public static Mesh Square
        => square.OrNull()
            ?? (square = Make("Square",
                b => AddQuad(b, new(-0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, 0.5f, 0), new(0.5f, -0.5f, 0))));

    /// <summary>Creates an object that shows a mesh with the default scenery material.</summary>
    public static SceneObject Create(Mesh mesh, SceneObject? parent = null)
    {
        var o = new SceneObject(mesh.Name, parent);
        var renderer = o.AddComponent<MeshRenderer>();
        renderer.Mesh = mesh;
        renderer.Material = new(Shader.Find("Scenery")!);
        return o;
    }

    static Mesh Make(string name, Action<MeshBuilder> fill)
    {
        var builder = new MeshBuilder();
        fill(builder);
        return builder.Build(name);
    }

    static Mesh MakeCube() => Make("Cube", b =>
    {
        foreach (var (right, up) in new[]
        {
            (Vector3.UnitX, Vector3.UnitY), (-Vector3.UnitX, Vector3.UnitY), (Vector3.UnitZ, Vector3.UnitY),
            (-Vector3.UnitZ, Vector3.UnitY), (Vector3.UnitX, Vector3.UnitZ), (Vector3.UnitX, -Vector3.UnitZ)
        })
        {
            var front = Vector3.Cross(up, right) / 2;
            AddQuad(b, front - (right + up) / 2, front + (up - right) / 2, front + (right + up) / 2, front + (right - up) / 2);
        }
    });

    static Mesh MakeSphere() => Make("Sphere", b =>
    {
        const int Rings = 10, Sides = 16;
        for (var ring = 0; ring < Rings; ring++)
            for (var side = 0; side < Sides; side++)
                AddQuad(b, At(ring + 1, side), At(ring, side), At(ring, side + 1), At(ring + 1, side + 1));

        static Vector3 At(int ring, int side)
        {
            var (down, round) = (ring * MathF.PI / Rings, side % Sides * 2 * MathF.PI / Sides);
            return new Vector3(MathF.Sin(down) * -MathF.Sin(round), MathF.Cos(down), MathF.Sin(down) * MathF.Cos(round)) / 2;
        }
    });

    // Adds a quad. Its corners are given clockwise from the bottom left.
    static void AddQuad(MeshBuilder b, Vector3 a, Vector3 c, Vector3 d, Vector3 e)
    {
        var normal = MeshVertex.PackDirection(Vector3.Normalize(Vector3.Cross(d - a, e - c)));
        var (v0, v1, v2, v3) = (Corner(a, 0, 0), Corner(c, 0, 1), Corner(d, 1, 1), Corner(e, 1, 0));
        if (a != c && c != d)
            b.Add(0, v0, v1, v2);
        if (d != e && e != a)
            b.Add(0, v0, v2, v3);

        MeshVertex Corner(Vector3 position, float u, float v)
            => new() { Position = position, UV = new(u, v), Normal = normal, Color = uint.MaxValue };
    }
}
