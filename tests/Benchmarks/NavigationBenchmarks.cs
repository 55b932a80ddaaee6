using System.Numerics;
using Larkfield.ContentBuilder;

namespace Larkfield.Benchmarks;

/// <summary>Measures path searches in a 250 m wide, hilly forest with 1,900 obstacles.</summary>
public static class NavigationBenchmarks
{
    const float Size = 250;
    static readonly NavPath path = new();

    [Measure("navigation")]
    public static void Measure()
    {
        var mesh = BuildWood();
        new SceneObject("Ground").AddComponent<NavGround>().Mesh = mesh;
        Bench.Within("navigation, triangles missing to 20,000", Math.Max(0, 20_000 - mesh.TriangleCount), 0.5, "");

        var random = new Random(7);
        var near = Pairs(random, () => Walkable(random) is var from && random.NextSingle() * MathF.Tau is var turn
            ? (from, from + new Vector3(MathF.Sin(turn), 0, MathF.Cos(turn)) * 50) : default);
        var far = Pairs(random, () => (Walkable(random), Walkable(random)));
        var piece = Yardstick.Steps.WarmedUp();
        var (nearTimes, nearPiece) = Bench.Replay(runs: 20, near.Length, piece, () => FindInTurn(near));
        Bench.Beside("navigation, a way of 50 m", 1000 * nearTimes.Order().ElementAt(near.Length / 2), 35, piece, nearPiece, "µs");
        var (farTimes, farPiece) = Bench.Replay(runs: 20, far.Length, piece, () => FindInTurn(far));
        Bench.Beside("navigation, the slowest way of all", farTimes.Max(), 3, piece, farPiece);
        Bench.Within("navigation, memory for a way", Bench.Allocated(() => Array.ForEach(far, Find), 3), 0.5, "bytes");

        var places = Enumerable.Range(0, 1000).Select(_ => Walkable(random)).ToArray();
        Bench.Beside("navigation, closest edge",
            () => 1000 * Bench.Work(() => Array.ForEach(places, FindEdge)) / places.Length, 1.8, piece, "µs");
        Bench.Within("navigation, memory for an edge", Bench.Allocated(() => Array.ForEach(places, FindEdge)), 0.5, "bytes");
        Bench.Beside("navigation, nearest ground",
            () => 1000 * Bench.Work(() => Array.ForEach(places, Sample)) / places.Length, 0.35, piece, "µs");

        var obstacle = new SceneObject("Obstacle").AddComponent<NavObstacle>();
        obstacle.Transform.Position = places[0];
        Bench.Beside("navigation, after an obstacle moved", () => Bench.Work(() =>
        {
            obstacle.Transform.Position += new Vector3(0.01f, 0, 0);
            Sample(places[1]);
        }), 1.2, piece);
        World.Reset();
    }

    static void Find((Vector3 From, Vector3 To) way) => Navigation.FindPath(way.From, way.To, path);
    static void FindEdge(Vector3 place) => Navigation.FindClosestEdge(place, out _);
    static void Sample(Vector3 place) => Navigation.Sample(place, 10, out _);

    static NavMesh BuildWood()
    {
        var builder = new NavMeshBuilder();
        var random = new Random(1);
        for (var x = 0; x < Size; x += 5)
            for (var z = 0; z < Size; z += 5)
            {
                builder.Add(Ground(x, z), Ground(x, z + 5), Ground(x + 5, z + 5));
                builder.Add(Ground(x, z), Ground(x + 5, z + 5), Ground(x + 5, z));
            }
        ReadOnlySpan<Vector3> block =
        [
            new(-1, -9, -1), new(-1, 9, -1), new(1, 9, -1), new(1, -9, -1), new(-1, -9, 1), new(-1, 9, 1), new(1, 9,
                1), new(1, -9, 1)
        ];
        ReadOnlySpan<int> sides = [0, 1, 2, 0, 2, 3, 7, 6, 5, 7, 5, 4, 4, 5, 1, 4, 1, 0, 3, 2, 6, 3, 6, 7, 1, 5, 6, 1, 6, 2];
        for (var i = 0; i < 1900; i++)
            builder.Add(block, sides, Matrix4x4.CreateScale(0.3f + random.NextSingle(), 1, 0.3f + random.NextSingle())
                * Matrix4x4.CreateRotationY(random.NextSingle() * 3) * Matrix4x4.CreateTranslation(
                    random.NextSingle() * Size, 0, random.NextSingle() * Size), NavArea.Blocked);
        return builder.Build("wood")!;
    }

    static Vector3 Ground(float x, float z) => new(x, 3 * MathF.Sin(x / 25) * MathF.Cos(z / 19), z);

    static Vector3 Walkable(Random random)
        => Navigation.Sample(Ground(random.NextSingle() * Size, random.NextSingle() * Size), 10, out var place)
            ? place : Walkable(random);

    static (Vector3 From, Vector3 To)[] Pairs(Random random, Func<(Vector3, Vector3)> draw)
    {
        var pairs = new List<(Vector3, Vector3)>();
        while (pairs.Count < 300)
        {
            var (from, to) = draw();
            if (to.X is > 0 and < Size && to.Z is > 0 and < Size && Navigation.Sample(Ground(to.X, to.Z), 10, out to)
                && Navigation.FindPath(from, to, path) && path.Status == NavPathStatus.Complete)
                pairs.Add((from, to));
        }
        return [.. pairs];
    }

    // Returns an action that searches the next path at each call.
    static Action FindInTurn((Vector3, Vector3)[] ways)
    {
        var next = 0;
        return () => Find(ways[next++]);
    }
}
