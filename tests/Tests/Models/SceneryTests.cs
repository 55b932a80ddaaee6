using System.Numerics;
using Larkfield.Tests.Engine;

namespace Larkfield.Tests.Models;

public class SceneryTests : EngineTest
{
    static MeshRenderer Block(Vector3 at, Vector3 size, float turn = 0)
    {
        var block = Shapes.Create(Shapes.Cube);
        (block.Transform.LocalPosition, block.Transform.LocalScale, block.Transform.LocalEuler) = (at, size, new(0, turn, 0));
        return block.GetComponent<MeshRenderer>()!;
    }

    [Fact]
    public void Rays_meet_the_nearest_surface_of_what_stands_in_the_world()
    {
        var post = Block(new(0, 1, 5), new(0.2f, 2, 0.2f));
        var house = Block(new(0, 2, 10), new(8, 4, 2), 30);
        var ray = new Ray(new(0, 1, 0), Vector3.UnitZ);
        Assert.True(Scenery.Raycast(ray, out var hit));
        Assert.Equal(4.9f, hit.Z, 0.001f);
        // The post is narrower than `leastWidth`, so the ray goes on to the house.
        Assert.True(Scenery.Raycast(ray, out hit, leastWidth: 1));
        Assert.Equal(10 - 1 / MathF.Cos(MathF.PI / 6), hit.Z, 0.001f);
        Assert.False(Scenery.Raycast(ray, out _, reach: 4));
        Assert.False(Scenery.Raycast(new(new(0, 5, 0), Vector3.UnitZ), out _));

        var near = new List<ModelRenderer>();
        // The nearest corner of the house is in range, although its centre isn't.
        Scenery.FindNear(default, 8.5f, near);
        Assert.Equal([post, house], near);
        near.Clear();
        Scenery.FindNear(default, 6, near);
        Assert.Equal([post], near);
        Assert.False(Scenery.Raycast(ray, out _, leastWidth: 1, near: near));

        var between = new List<MeshRenderer>();
        Scenery.FindBetween(new(0, 1, 0), new(0, 1, 20), 3, between);
        Assert.Equal([post], between);
        // Objects that are attached to a character don't count as scenery.
        post.Object.SetParent(new SceneObject("Figure").AddComponent<Animator>().Object);
        between.Clear();
        Scenery.FindBetween(new(0, 1, 0), new(0, 1, 20), 3, between);
        Assert.Empty(between);
        post.CastsShadows = house.CastsShadows = false;
        Assert.False(Scenery.Raycast(ray, out _));
    }

    // Searches a large mesh for the triangle that a ray hits, and compares the result with testing every triangle by
    // itself.
    [Fact]
    public void A_large_mesh_is_searched_without_missing_anything()
    {
        var random = new Random(3);
        Vector3 Somewhere(float size)
            => new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * size;
        var corners = Enumerable.Range(0, 500).SelectMany(
            _ => Somewhere(10) is var at ? new[] { at, at + Somewhere(2), at + Somewhere(2) } : []).ToArray();
        var mesh = new Mesh("Heap");
        mesh.SetVertices(corners);
        mesh.SetTriangles([.. Enumerable.Range(0, corners.Length)]);
        var tree = new MeshTree(mesh);
        var single = Enumerable.Range(0, 500).Select(i =>
        {
            var one = new Mesh("One");
            one.SetVertices(corners.AsSpan(i * 3, 3));
            one.SetTriangles([0, 1, 2]);
            return new MeshTree(one);
        }).ToArray();
        var hits = 0;
        for (var i = 0; i < 300; i++)
        {
            var (from, way) = (Somewhere(14), Vector3.Normalize(Somewhere(1)));
            var expected = single.Min(s => s.FirstHit(from, way, 30));
            Assert.Equal(expected, tree.FirstHit(from, way, 30), 1e-4f);
            hits += expected < 30 ? 1 : 0;
        }
        Assert.InRange(hits, 50, 299);
    }
}
