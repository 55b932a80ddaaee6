using System.Numerics;
using Larkfield.ContentBuilder;

namespace Larkfield.Tests.Engine;

public class MeshBuilderTests : EngineTest
{
    // What lies between the two ends of a test level, and whether a unit can walk across it.
    static readonly Dictionary<string, (bool Passes, Action<LevelSketch> Between)> betweens = new()
    {
        ["nothing"] = (false, AddNothing),
        ["a floor"] = (true, s => s.Floor(10, 0, 20, 10)),
        ["a gap of a hand"] = (false, s => s.Floor(10, 0, 14.8f, 10).Floor(15.2f, 0, 20, 10)),
        ["a kerb"] = (true, s => s.Floor(10, 0, 20, 10).Box(14, 0, 16, 10, 0, 0.3f, NavArea.Ground)),
        ["a table"] = (false, s => s.Floor(10, 0, 20, 10).Box(14, 0, 16, 10, 0, 0.7f, NavArea.Ground)),
        ["a low stone that blocks"] = (false, s => s.Floor(10, 0, 20, 10).Box(14, 0, 16, 10, 0, 0.2f)),
        ["a thin fence"] = (false, s =>
            s.Floor(10, 0, 20, 10).Quad(new(15, 0, 0), new(15, 1, 0), new(15, 1, 10), new(15, 0, 10), NavArea.Blocked)),
        ["a door"] = (true, s => s.Floor(10, 0, 20, 10).Box(14, 0, 15, 4.4f).Box(14, 5.6f, 15, 10)),
        ["a narrow slit"] = (false, s => s.Floor(10, 0, 20, 10).Box(14, 0, 15, 4.7f).Box(14, 5.3f, 15, 10)),
        ["a low beam"] = (false, s => s.Floor(10, 0, 20, 10).Box(14, 0, 15, 10, 1.5f, 2)),
        ["a high beam"] = (true, s => s.Floor(10, 0, 20, 10).Box(14, 0, 15, 10, 2.2f, 3)),
        ["a hill"] = (true, s => s.Ramp(10, 0, 15, 10, 0, 4).Ramp(15, 0, 20, 10, 4, 0)),
        ["a steep hill"] = (false, s => s.Ramp(10, 0, 15, 10, 0, 6).Ramp(15, 0, 20, 10, 6, 0)),
        ["stairs up and down"] = (true, AddStairs),
        ["a ditch of water"] = (false, s =>
            s.Ramp(10, 0, 15, 10, 0, -2).Ramp(15, 0, 20, 10, -2, 0).Floor(9, 0, 21, 10, -0.5f, NavArea.Blocked)),
    };

    static void AddNothing(LevelSketch sketch) { }

    static void AddStairs(LevelSketch sketch)
    {
        for (var i = 0; i < 10; i++)
        {
            var (from, to, height) = (10 + i * 0.5f, 20 - i * 0.5f, 0.25f * (i + 1));
            sketch.Box(from, 0, from + 0.5f, 10, -1, height, NavArea.Ground).Box(to - 0.5f, 0, to, 10, -1, height, NavArea.Ground);
        }
    }

    public static IEnumerable<object[]> Names => betweens.Keys.Select(name => new object[] { name });

    [Theory]
    [MemberData(nameof(Names))]
    public void One_gets_across(string between)
    {
        var (passes, build) = betweens[between];
        var sketch = new LevelSketch().Floor(0, 0, 10, 10).Floor(20, 0, 30, 10);
        build(sketch);
        sketch.Load();
        var path = new NavPath();
        Assert.True(Navigation.FindPath(new(2, 0, 5), new(28, 0, 5), path));
        Assert.Equal(passes, path.Status == NavPathStatus.Complete);
    }

    [Fact]
    public void The_mesh_lies_on_hilly_ground()
    {
        static float Height(float x, float z) => 2 * MathF.Sin(x / 6) * MathF.Cos(z / 5);
        var sketch = new LevelSketch();
        for (var x = 0; x < 40; x += 2)
            for (var z = 0; z < 40; z += 2)
                sketch.Quad(At(x, z), At(x, z + 2), At(x + 2, z + 2), At(x + 2, z));
        var mesh = sketch.Load();
        var worst = 0f;
        for (var x = 2; x < 38; x += 2)
            for (var z = 2; z < 38; z += 2)
            {
                Assert.True(Navigation.Sample(At(x, z), 1, out var place));
                worst = MathF.Max(worst, Vector3.Distance(place, At(x, z)));
            }
        Assert.True(worst < 0.1f, $"{worst} m off the ground");
        Assert.True(mesh.Data.Triangles.Length / 3 < 1500);

        static Vector3 At(float x, float z) => new(x, Height(x, z), z);
    }

    [Fact]
    public void Houses_are_empty_inside_and_unreachable_ground_is_left_out()
    {
        var sketch = new LevelSketch().Floor(0, 0, 40, 40).Box(10, 10, 22, 22).Floor(50, 0, 70, 20);
        sketch.Load();
        Assert.False(Navigation.Sample(new(16, 0, 16), 5, out _));
        Assert.True(Navigation.Sample(new(60, 0, 10), 1, out _));
        World.Reset();
        sketch.KeepAround(new(5, 0, 5)).Load();
        Assert.False(Navigation.Sample(new(60, 0, 10), 1, out _));
        Assert.Null(new NavMeshBuilder().Build("empty"));
    }

    [Fact]
    public void A_mesh_survives_its_file_and_damage_is_noticed()
    {
        var mesh = LevelSketch.Village;
        var bytes = mesh.Save();
        Assert.True(bytes.Length < 3000);
        var read = NavMesh.Load("village", bytes);
        Assert.Equal(mesh.Data.Polygons.SelectMany(p => p), read.Data.Polygons.SelectMany(p => p));
        Assert.Equal(mesh.Data.Triangles, read.Data.Triangles);
        Assert.Equal((mesh.Radius, mesh.Height), (read.Radius, read.Height));
        Assert.True(mesh.Data.Points.Zip(read.Data.Points).All(p => Vector3.Distance(p.First, p.Second) < 0.001f));

        Assert.Throws<FormatException>(() => NavMesh.Load("text", "nothing of the kind"u8.ToArray()));
        Assert.Throws<FormatException>(() => NavMesh.Load("short", bytes[..(bytes.Length / 2)]));
        for (var i = 4; i < bytes.Length; i += 7)
        {
            var damaged = (byte[])bytes.Clone();
            damaged[i] ^= 0x55;
            try
            {
                NavMesh.Load("damaged", damaged);
            }
            catch (FormatException)
            {
                // A `FormatException` is the only exception that damaged data may cause.
            }
        }
    }
}
