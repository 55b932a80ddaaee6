using System.Numerics;

namespace Larkfield.Benchmarks;

/// <summary>Measures how long it takes to find a path for automatic walking between distant places, on each map of the
/// game.</summary>
public static class TrackingBenchmarks
{
    const int Walks = 40;

    [Measure("tracking")]
    public static void Measure()
    {
        var piece = Yardstick.Steps.WarmedUp();
        foreach (var file in Directory.GetFiles(Path.Combine(StartBenchmarks.Content, "ways")).Order())
        {
            var name = Path.GetFileNameWithoutExtension(file);
            new SceneObject("Ground").AddComponent<NavGround>().Mesh = NavMesh.Load(name, File.ReadAllBytes(file));
            var walks = LongestWalks();
            var (times, pieceTime) = Bench.Replay(runs: 12, walks.Length, piece, () =>
            {
                var next = 0;
                return () => Request(walks[next].From, walks[next++].To);
            });
            Bench.Beside($"tracking, a walk across {name}", times.Order().ElementAt(walks.Length / 2), 10, piece, pieceTime);
            Bench.Beside($"tracking, the slowest walk across {name}", times.Max(), 10, piece, pieceTime);
            World.Reset();
        }
    }

    static (Vector3 From, Vector3 To)[] LongestWalks()
    {
        var random = new Random(3);
        Vector3 Anywhere()
            => Navigation.Sample(new(random.Next(-80, 80), 0, random.Next(-80, 80)), 200, out var place) ? place : default;
        return Enumerable.Range(0, 10 * Walks).Select(_ => (From: Anywhere(), To: Anywhere()))
            .Select(walk => (Walk: walk, Length: KBattleScript.FindWalkLengthToPosition(walk.From, walk.To)))
            .Where(measured => !float.IsNaN(measured.Length)).OrderByDescending(measured => measured.Length)
            .Take(Walks).Select(measured => measured.Walk).ToArray();
    }

    static void Request(Vector3 from, Vector3 to)
    {
        KBattleScript.FindWalkLengthToPosition(from, to);
        KBattleScript.AvoidEdge4(KBattleScript.s_pathTemp, KBattleScript.avoidDistance, from, to);
    }
}
