/*
 * Checks the route functions of KBattleScript, and SpreadArrival, on small navigation meshes and
 * on one built level. FindWalkLengthToPosition returns the length of the shortest path and leaves
 * its corners in the static s_pathTemp, from which AvoidEdge4 then makes way points that keep away
 * from edges. A later search can overwrite that list, so a test copies what it still needs. The
 * constructor loads the village for each test, and tests with another mesh call World.Reset first.
 */
using System.Numerics;
using Larkfield.Tests.Engine;
using Larkfield.Tests.Screens;
using static Larkfield.KBattleScript;

namespace Larkfield.Tests.Tracking;

/// <summary>Tests way points in a simplified village with a corridor, a long wall and a bridge.</summary>
public sealed class WayPointTests : EngineTest
{
    sealed record Spot(Vector3 displayPosition) : IDisplayPosition;

    public WayPointTests() => LevelSketch.Load(LevelSketch.Village);

    static List<Vector3> Way(Vector3 from, Vector3 to)
    {
        // The search has to run here although its length is merely tested for NaN: it fills
        // s_pathTemp for the next line. After a failed search the list would still hold an earlier
        // path.
        Assert.False(float.IsNaN(FindWalkLengthToPosition(from, to)));
        return [.. AvoidEdge4(s_pathTemp, avoidDistance, from, to)];
    }

    static float Length(IEnumerable<Vector3> points) => points.Zip(points.Skip(1), Vector3.Distance).Sum();

    [Fact]
    public void A_walk_in_line_of_sight_is_its_goal_alone()
        => Assert.Equal(0, Vector3.Distance(new(20, 0, 25), Assert.Single(Way(new(5, 0, 30), new(20, 0, 25)))), 0.2);

    [Fact]
    public void A_walk_round_the_wall_keeps_metres_from_the_corner_that_the_shortest_path_touches()
    {
        Vector3 from = new(27, 0, 3), to = new(34, 0, 3);
        var shortest = FindWalkLengthToPosition(from, to);
        Assert.All(s_pathTemp[1..^1], corner => Assert.True(GetHitDistance(corner) < 0.1f));

        var way = Way(from, to);
        Assert.All(way[..^1], point => Assert.True(GetHitDistance(point) > 1, $"{point} hugs an edge"));
        Assert.InRange(Length([from, .. way]), shortest, shortest * 1.35f);
    }

    [Fact]
    public void Any_walk_ends_at_its_goal_without_a_detour_also_from_the_bridge()
    {
        var random = new Random(7);
        // A height of 4 m can put a point on the bridge instead of under it. The fixed seed
        // repeats the same walks in each run.
        Vector3 Anywhere() => StickToGround(new(random.Next(1, 60), random.Next(2) * 4, random.Next(1, 40)));
        var (bent, hugging) = (0, 0);
        for (var i = 0; i < 150; i++)
        {
            var (from, to) = (Anywhere(), Anywhere());
            if (FindWalkLengthToPosition(from, to) is var shortest && float.IsNaN(shortest))
                continue;
            var way = Way(from, to);
            bent += way.Count > 1 ? 1 : 0;
            hugging += way[..^1].Exists(point => GetHitDistance(point) < 0.1f) ? 1 : 0;
            Assert.Equal(0, Vector3.Distance(to, way[^1]), 0.3);
            // Measures each leg along the mesh. A leg without a path makes the sum NaN, which
            // fails the comparison below. For a shortest length of 20 m the limit is 42 m.
            var walked = way.Prepend(from).Zip(way, FindWalkLengthToPosition).Sum();
            Assert.True(walked < shortest * 1.5f + 12, $"{from} to {to} is a detour");
        }
        // Enough walks must bend, or the limit on hugging would prove little. With 50 bent walks,
        // up to 10 may touch an edge.
        Assert.InRange(bent, 50, 150);
        Assert.InRange(hugging, 0, bent / 5);
    }

    [Fact]
    public void Long_walks_among_the_trees_of_a_real_level_can_be_walked_straight_and_most_keep_their_clearance()
    {
        World.Reset();
        var file = Directory.GetFiles(Path.Combine(BuiltContent.Folder, "ways"), "OldWood.*").Single();
        new SceneObject("Ground").AddComponent<NavGround>().Mesh = NavMesh.Load("OldWood", File.ReadAllBytes(file));
        var random = new Random(3);
        Vector3 Anywhere() => Navigation.Sample(new(random.Next(-80, 80), 0, random.Next(-80, 80)), 200, out var p) ? p : default;
        // Takes the 40 longest of 400 random walks. NaN sorts below every number, so unreachable
        // pairs come last.
        var walks = Enumerable.Range(0, 400).Select(_ => (From: Anywhere(), To: Anywhere())).ToList()
            .OrderByDescending(walk => FindWalkLengthToPosition(walk.From, walk.To)).Take(40).ToList();
        var plain = 0;
        foreach (var (from, to) in walks)
        {
            FindWalkLengthToPosition(from, to);
            // The tuple is evaluated from left to right, so the corners are copied before Way
            // searches again.
            var (corners, way) = (s_pathTemp[1..], Way(from, to));
            if (way.SequenceEqual(corners))
                plain++;
            else
                Assert.All(way.Prepend(from).Zip(way), leg => Assert.True(IsStraight(leg.First, leg.Second)));
        }
        Assert.InRange(plain, 0, walks.Count / 5);
    }

    [Fact]
    public void Halving_a_segment_over_a_gap_in_the_mesh_comes_to_an_end()
    {
        World.Reset();
        new LevelSketch().Floor(0, 0, 4, 4).Floor(16, 0, 20, 4).Load();
        // The middle of the two points, x = 10, lies over the 12 m gap, where there is no floor to
        // put a new point on.
        List<Vector3> path = [StickToGround(new(3, 0, 2)), StickToGround(new(17, 0, 2))];
        Assert.InRange(DoHalf2(path, 5, 9, 160, 0.5f).Count, 2, 8);
    }

    [Fact]
    public void Pruning_keeps_only_the_points_that_lead_round_the_wall()
    {
        List<Vector3> path =
        [
            new(26, 0, 20), new(26, 0, 24), new(26, 0, 28), new(26, 0, 36), new(30, 0, 39), new(34, 0, 36), new(34, 0, 28),
            new(34, 0, 26),
        ];
        var pruned = PathTuning33(path);
        // Changes the list in place, so the pruned copy has to be made first.
        PathTuning33Self(path);
        Assert.Equal(pruned, path);
        Assert.Equal([new(26, 0, 20), new(30, 0, 39), new(34, 0, 26)], path);
    }

    [Fact]
    public void A_walk_is_measured_to_the_ground_below_its_goal_and_a_partial_path_does_not_count()
    {
        var length = FindWalkLengthToObjectReturnPosition(new(5, 0, 30), new Spot(new(15, 2, 30)), out var end);
        Assert.Equal(10, length, 0.2);
        Assert.Equal(0, Vector3.Distance(new(15, 0, 30), end), 0.2);

        World.Reset();
        new LevelSketch().Floor(0, 0, 10, 10).Floor(14, 0, 20, 10).Load();
        // Still holds the path of the first walk, which a search without a complete path must
        // leave as it is.
        var before = s_pathTemp.ToArray();
        Assert.Equal(float.NaN, FindWalkLengthToPosition(new(5, 0, 5), new(17, 0, 5)));
        Assert.Equal(before, s_pathTemp);
    }

    [Theory]
    [InlineData(12, 2)]
    [InlineData(2, 1)]
    public void The_arrival_is_spread_when_the_last_leg_is_longer_than_the_approach(float leg, int points)
    {
        Vector3 goal = new(15, 0, 28), start = goal - Vector3.UnitX * leg;
        List<Vector3> way = [goal];
        TrackToNPCInstance.SpreadArrival(way, start, 2000);
        Assert.Equal((points, goal), (way.Count, way[^1]));
        Assert.All(way[..^1], point =>
        {
            // For a leg of 12 m, the added point lies 2 m from the goal, at most 46 degrees off
            // the line to the start. For a leg of 2 m there is none to check.
            Assert.Equal(2, Vector3.Distance(point, goal), 0.1);
            Assert.InRange(GetAngleBetweenThreeVector(start, goal, point), 0, 46);
        });
    }
}
