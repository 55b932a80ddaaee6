using System.Numerics;

namespace Larkfield.Tests.Engine;

/// <summary>Tests navigation queries on a level with a corridor, a U-turn, slopes, and a bridge over a path.</summary>
public class VillageTests : EngineTest
{
    readonly NavPath path = new();

    public VillageTests() => LevelSketch.Load(LevelSketch.Village);

    static void AssertNear(Vector3 expected, Vector3 actual, float by = 0.15f)
        => Assert.True(Vector3.Distance(expected, actual) < by, $"{expected} but {actual}");

    float Length()
    {
        var length = 0f;
        for (var i = 1; i < path.Count; i++)
            length += Vector3.Distance(path.Corners[i - 1], path.Corners[i]);
        return length;
    }

    [Theory]
    [InlineData(46, 0.1f, 21.5f, 1, 0)]   // A point below the bridge finds the ground, not the bridge.
    [InlineData(46, 3.5f, 21.5f, 1, 4)]   // The nearest ground is the bridge, at a height of 4 m.
    [InlineData(39, 2.3f, 21.5f, 2, 2)]   // Halfway up the ramp
    [InlineData(10, 8, 30, 10, 0)]   // The point is 8 m above the ground, whose height is 0.
    public void Samples_are_the_nearest_ground(float x, float y, float z, float radius, float height)
    {
        Assert.True(Navigation.Sample(new(x, y, z), radius, out var place));
        Assert.Equal(height, place.Y, 0.15f);
        Assert.False(Navigation.Sample(new(x, y + 40, z), 32, out place));
        Assert.Equal(new(x, y + 40, z), place);
    }

    [Theory]
    [InlineData("6 0 12", "24 0 12", 2, 18)]            // along the corridor
    [InlineData("10 0 12", "10 0 7", 4, 12.8f)]   // The path leads out of the corridor and around its wall.
    [InlineData("25 0 20", "36 0 10", 4, 33.9f)]   // The path leads around the wall.
    [InlineData("46 0 10", "46 0 35", 2, 25)]   // a straight path under the bridge
    // This path leads straight over the bridge.
    [InlineData("33 0 21.5", "59.3 0 21.5", 2, 26.3f)]
    [InlineData("46 4 21.5", "46 0 21.5", 4, 22.3f)]   // From the bridge to the point directly below
    public void Ways_are_found(string from, string to, int corners, float length)
    {
        Vector3 start = LayoutValues.ParseVector3(from), goal = LayoutValues.ParseVector3(to);
        Assert.True(Navigation.FindPath(start, goal, path));
        Assert.Equal(NavPathStatus.Complete, path.Status);
        AssertNear(start, path.Corners[0]);
        AssertNear(goal, path.Corners[^1]);
        Assert.True(corners == 2 ? path.Count == 2 : path.Count >= corners, $"{path.Count} corners");
        Assert.Equal(length, Length(), 1f);
    }

    [Fact]
    public void An_end_off_the_mesh_has_no_way()
    {
        Vector3 here = new(2, 0, 2);
        Assert.True(Navigation.FindPath(here, here, path));
        foreach (var off in (Vector3[])[new(2, 0.4f, 20), new(15, 0, 9.5f), new(-0.2f, 0, 20), new(46, 2, 21.5f),
            new(float.NaN, 0, 0)])
        {
            Assert.False(Navigation.FindPath(here, off, path), $"{off}");
            Assert.False(Navigation.FindPath(off, here, path), $"{off}");
            Assert.Equal((NavPathStatus.Invalid, 0), (path.Status, path.Count));
            Assert.False(Navigation.FindClosestEdge(off, out _));
        }
        Assert.True(Navigation.FindPath(here, new(2, 0.25f, 20), path));
        Span<Vector3> two = stackalloc Vector3[1];
        Assert.Equal(1, path.CopyCorners(two));
    }

    [Fact]
    public void Edges_push_into_the_open()
    {
        Assert.True(Navigation.FindClosestEdge(new(15, 0, 11), out var edge));
        AssertNear(new(15, 0, 10.4f), edge.Point);
        AssertNear(Vector3.UnitZ, edge.Normal, 0.03f);
        Assert.Equal(0.6f, edge.Distance, 0.1f);
        Assert.True(Navigation.FindClosestEdge(new(46, 4, 21.3f), out edge));
        // The closest edge is that of the bridge, not that of the ground below it.
        Assert.Equal(4, edge.Point.Y, 0.06f);

        Navigation.FindPath(new(25, 0, 20), new(36, 0, 10), path);
        Assert.True(Navigation.FindClosestEdge(path.Corners[1], out edge));   // The point lies exactly on a corner.
        Assert.Equal(0, edge.Distance, 0.01f);
        Assert.True(edge.Normal.Z > 0.1f && edge.Normal.X < -0.1f, $"{edge.Normal}");
    }

    [Fact]
    public void Rays_stop_at_walls_and_brush_past_corners()
    {
        Assert.True(Navigation.Raycast(new(20, 0, 20), new(40, 0, 20), out var stop));
        AssertNear(new(29.6f, 0, 20), stop);
        Assert.False(Navigation.Raycast(new(46, 0, 10), new(46, 0, 35), out stop));
        AssertNear(new(46, 0, 35), stop);
        Assert.True(Navigation.Raycast(new(15, 5, 9.5f), new(15, 0, 30), out _));
        Navigation.FindPath(new(25, 0, 20), new(36, 0, 10), path);
        for (var i = 1; i < path.Count; i++)
            Assert.False(Navigation.Raycast(path.Corners[i - 1], path.Corners[i], out stop),
                $"{path.Corners[i - 1]} to {path.Corners[i]} stops at {stop}");
    }

    [Fact]
    public void An_agent_slides_along_walls_and_stops_in_corners()
    {
        var agent = new SceneObject("NavAgent").AddComponent<NavAgent>();
        agent.Transform.Position = new(28, 0.5f, 10);
        agent.Enabled = false;
        agent.Move(Vector3.UnitZ);
        Assert.Equal(new(28, 0.5f, 10), agent.Position);
        agent.Enabled = true;
        agent.Move(new(0, -3, 1));   // The vertical part must be ignored.
        AssertNear(new(28, 0, 11), agent.Position, 0.01f);
        agent.Move(new(5, 0, 2));
        AssertNear(new(29.6f, 0, 13), agent.Position);
        for (var i = 0; i < 100; i++)
            agent.Move(new(0.2f, 0, -0.3f));
        AssertNear(new(29.6f, 0, 0.4f), agent.Position);

        Assert.True(agent.Warp(new(39, 2, 21.5f)));
        agent.Move(new(2, 0, 0));
        Assert.Equal(3, agent.Position.Y, 0.1f);
        Assert.False(agent.Warp(new(200, 0, 0)));
        agent.Enabled = false;
        agent.Transform.Position = new(200, 0, 0);
        agent.Enabled = true;
        agent.Move(Vector3.UnitX);
        Assert.Equal(new(200, 0, 0), agent.Position);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Obstacles_are_walked_round_at_once()
    {
        Vector3 from = new(6, 0, 12), to = new(24, 0, 12);
        var block = new SceneObject("Block");
        block.Transform.Position = new(15, 0, 12);
        var obstacle = block.AddComponent<NavObstacle>();
        obstacle.Size = new(1, 2, 0.5f);
        AssertWay(corners: 4, length: 18.1f);
        obstacle.Size = new(1, 2, 6);
        AssertWay(corners: 4, length: 27);
        block.Transform.Position = new(15, 0, 25);
        AssertWay(corners: 2, length: 18);
        block.Transform.Position = new(15, 0, 12);
        obstacle.Enabled = false;
        AssertWay(corners: 2, length: 18);
        obstacle.Enabled = true;
        Assert.False(Navigation.FindPath(from, block.Transform.Position, path));
        Assert.True(Navigation.Sample(block.Transform.Position, 10, out var beside));
        Assert.Equal(0.9f, Vector3.Distance(block.Transform.Position, beside), 0.1f);
        Assert.True(Navigation.FindPath(from, beside, path));
        block.Destroy();
        AssertWay(corners: 2, length: 18);

        void AssertWay(int corners, float length)
        {
            Assert.True(Navigation.FindPath(from, to, path));
            Assert.True(corners == 2 ? path.Count == 2 : path.Count >= corners, $"{path.Count} corners");
            Assert.Equal(length, Length(), 0.5f);
        }
    }

    [Fact]
    public void A_closed_way_ends_nearest_to_the_goal_and_other_floors_stay_open()
    {
        var gate = new SceneObject("Gate").AddComponent<NavObstacle>();
        gate.Shape = NavObstacleShape.Capsule;
        gate.Radius = 2;
        gate.Transform.Position = new(46.5f, 5, 21.5f);   // The obstacle blocks the bridge.
        Assert.True(Navigation.FindPath(new(46.5f, 0, 10), new(46.5f, 0, 35), path));
        Assert.Equal(2, path.Count);
        Assert.True(Navigation.FindPath(new(33, 0, 21.5f), new(49.5f, 4, 21.5f), path));
        Assert.Equal(NavPathStatus.Complete, path.Status);
        // The near end of the bridge is blocked, so the path must lead around to the other end.
        Assert.True(Length() > 30, $"{Length()}");

        var second = new SceneObject("Second").AddComponent<NavObstacle>();
        second.Size = new(1, 2, 4);
        second.Transform.Position = new(53, 2.5f, 21.5f);
        Assert.True(Navigation.FindPath(new(33, 0, 21.5f), new(49.5f, 4, 21.5f), path));
        Assert.Equal(NavPathStatus.Partial, path.Status);
        // The reachable point nearest to the destination is below the bridge, not on it.
        AssertNear(new(49.5f, 0, 21.5f), path.Corners[^1]);
    }

    [Fact]
    public void Without_a_level_every_question_fails()
    {
        World.Find("Ground")!.Destroy();
        Assert.False(Navigation.Sample(default, 10, out _));
        Assert.False(Navigation.FindPath(default, default, path));
        Assert.False(Navigation.FindClosestEdge(default, out _));
    }
}
