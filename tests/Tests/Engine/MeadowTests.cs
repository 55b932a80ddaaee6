using System.Numerics;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Engine;

/// <summary>Tests paths on the real meadow, as built by the content builder. It has uneven ground, trees, and a lane
/// below a bridge.</summary>
public sealed class MeadowTests : EngineTest
{
    readonly NavPath path = new();

    public MeadowTests()
    {
        BuiltContent.Open();
        new SceneObject("Ways").AddComponent<NavGround>().Mesh = Bundles.Find("models")!.Load<NavMesh>("MeadowWays");
    }

    public override void Dispose()
    {
        base.Dispose();
        BuiltContent.Close();
    }

    static Vector3 Ground(float x, float y, float z)
    {
        Assert.True(Navigation.Sample(new(x, y, z), 20, out var place));
        return place;
    }

    // Moves an agent along the path in small steps, and returns the distance that it has covered.
    float Follow(NavAgent agent)
    {
        var length = 0f;
        Assert.True(agent.Warp(path.Corners[0]));
        foreach (var corner in path.Corners[1..])
        {
            for (var steps = 0; (corner - agent.Position) with { Y = 0 } is var left && left.Length() > 0.0015f; steps++)
            {
                var before = agent.Position;
                agent.Move(left * Math.Min(1, 0.4f / left.Length()));
                Assert.True(Vector3.Distance(before, agent.Position) < 1, $"He jumps from {before} to {agent.Position}");
                if (steps == 500)
                    Assert.Fail($"He is stuck at {agent.Position} on his way to {corner}");
                length += Vector3.Distance(before, agent.Position);
            }
            Assert.Equal(corner.Y, agent.Position.Y, 0.3f);
        }
        return length;
    }

    [Theory]
    [InlineData(-18, -3, 7, 18, -3, 6, 35, 37)]   // Along the lane that passes under the bridge
    [InlineData(0, 0, -4, 0, 0, 16, 19.5f, 21)]     // over the bridge
    [InlineData(1, 1, 24, -4, 7.5f, 38, 15, 19)]   // The path leads up the hill on which the mill stands.
    [InlineData(32, -1.6f, 8, 30, 4.8f, 40, 40, 70)]   // The path leads around the ridge.
    [InlineData(-12, 0, -24, -12, 0, -21, 14, 22)]   // The path leads around the wall to its other side.
    public void Its_places_are_reached_the_way_that_the_land_allows(float x, float y, float z, float toX, float toY,
        float toZ, float least, float most)
    {
        Assert.True(Navigation.FindPath(Ground(x, y, z), Ground(toX, toY, toZ), path));
        Assert.Equal(NavPathStatus.Complete, path.Status);
        Assert.InRange(Follow(new SceneObject("Agent").AddComponent<NavAgent>()), least, most);
    }

    [Fact]
    public void The_mesh_lies_on_the_ground_that_is_seen()
    {
        Bundles.Find("models")!.Load<SceneObject>("Meadow")!.Instantiate();
        foreach (var t in Navigation.Mesh!.Ground.Triangles)
        {
            var middle = (t.A + t.B + t.C) / 3;
            Assert.True(Scenery.Raycast(new(middle + Vector3.UnitY, -Vector3.UnitY), out var seen, 2)
                && MathF.Abs(seen.Y - middle.Y) < 0.35f, $"{middle} lies over {seen}");
        }
    }

    [Fact]
    public void Every_way_among_obstacles_can_be_walked_and_is_as_long_as_the_way_back()
    {
        var random = new Random(5);
        var agent = new SceneObject("Agent").AddComponent<NavAgent>();
        var obstacles = Enumerable.Range(0, 25).Select(_ => new SceneObject("Obstacle").AddComponent<NavObstacle>()).ToArray();
        for (var round = 0; round < 16; round++)
        {
            foreach (var obstacle in obstacles)
            {
                (obstacle.Transform.Position, obstacle.Transform.LocalEuler) = (Anywhere(30), new(0, random.Next(8) * 22.5f, 0));
                (obstacle.Shape, obstacle.Size) = ((NavObstacleShape)random.Next(2), new(1 + random.Next(8), 3, 1));
            }
            for (var i = 0; i < 25; i++)
            {
                Assert.True(Navigation.FindPath(Anywhere(50), Anywhere(50), path));
                Follow(agent);
                var there = Length();
                Assert.True(Navigation.FindPath(path.Corners[^1], path.Corners[0], path));
                Assert.Equal(there, Length(), 0.02f);
            }
        }

        Vector3 Anywhere(float reach)
            => Ground((random.NextSingle() * 2 - 1) * reach, random.Next(-4, 6), (random.NextSingle() * 2 - 1) * reach);
        float Length()
            => path.Corners.ToArray().Zip(path.Corners[1..].ToArray(), (a, b) => ((a - b) with { Y = 0 }).Length()).Sum();
    }

    [Theory]
    [InlineData(float.NaN)]
    [InlineData(float.PositiveInfinity)]
    [InlineData(1e12f)]
    public void Places_beyond_all_measure_are_nowhere(float x)
    {
        var agent = new SceneObject("Agent").AddComponent<NavAgent>();
        Assert.True(agent.Warp(new(0, 0, -30)));
        Assert.False(Navigation.Sample(new(x, 0, 0), 32, out _));
        Assert.False(Navigation.FindPath(agent.Position, new(x, 0, 0), path));
        Assert.True(Navigation.Raycast(agent.Position, new(x, 0, 0), out var stop));
        agent.Move(new(x, 0, 0));
        Assert.True(Navigation.Sample(stop, 0.1f, out _) && Navigation.Sample(agent.Position, 0.1f, out _));
    }
}
