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
        foreach (var file in Directory.GetFiles(Path.Combine(StartBenchmarks.Content, "ways")).Order())
        {
            var name = Path.GetFileNameWithoutExtension(file);
            new SceneObject("Ground").AddComponent<NavGround>().Mesh = NavMesh.Load(name, File.ReadAllBytes(file));
            var times = LongestWalks().Select(walk => Bench.Best(() => Request(walk.From, walk.To), 5)).Order().ToArray();
            Bench.Within($"tracking, a walk across {name}", times[times.Length / 2], 10);
            Bench.Within($"tracking, the slowest walk across {name}", times[^1], 10);
            World.Reset();
        }
    }

    static IEnumerable<(Vector3 From, Vector3 To)> LongestWalks()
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
