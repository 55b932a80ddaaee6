using System.Numerics;
using Larkfield.ContentBuilder;

namespace Larkfield.Tests.Models;

public sealed class OcclusionTests
{
    // Four slabs in a row lead away from a wall, which darkens the nearest one most.
    [Fact]
    public void Both_halves_of_each_slab_in_a_row_are_equally_dark()
    {
        var solid = new Solid();
        for (var x = 0; x < 4; x++)
            solid.AddQuad(At(x, 0, 0), At(x, 0, 1), At(x + 1, 0, 1), At(x + 1, 0, 0), Vector4.One, 0);
        solid.AddQuad(At(0, 0, -5), At(0, 4, -5), At(0, 4, 5), At(0, 0, 5), Vector4.One, 0);
        Occlusion.Bake(solid, 4, Vector3.Zero, hasGround: false);

        var slabs = solid.Faces.Take(8).Select(face => face.Color.X).Chunk(2).ToArray();
        Assert.All(slabs, halves => Assert.Equal(halves[0], halves[1]));
        Assert.True(slabs[0][0] < slabs[1][0]);
    }

    // One flat piece of ground with five corners, beside a wall.
    [Fact]
    public void All_triangles_of_a_flat_polygon_are_equally_dark()
    {
        var solid = new Solid();
        Corner[] outline = [At(0, 0, 0), At(0, 0, 2), At(2, 0, 3), At(4, 0, 2), At(4, 0, 0)];
        for (var i = 2; i < outline.Length; i++)
            solid.Add(outline[0], outline[i - 1], outline[i], Vector4.One, 0);
        solid.AddQuad(At(0, 0, -5), At(0, 4, -5), At(0, 4, 5), At(0, 0, 5), Vector4.One, 0);
        Occlusion.Bake(solid, 4, Vector3.Zero, hasGround: false);

        Assert.Single(solid.Faces.Take(3).Select(face => face.Color.X).Distinct());
        Assert.True(solid.Faces[0].Color.X < 1);
    }

    static Corner At(float x, float y, float z) => new(new(x, y, z));
}
