using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

/// Fifty dungeons at once, each with a party of four whom the server plays.
public static class DungeonBenchmarks
{
    const int Cellar = 1101, Dungeons = 50, PartySize = 4, StepsPerSecond = 1000 / LocalWorld.Battle.Field.StepTime;

    [Measure("dungeons")]
    public static void Run()
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-bench-").FullName;
        var time = new SteppedTime(new(2030, 5, 1, 12, 0, 0, TimeSpan.Zero));
        using (var world = new LocalWorldServer(new()
        {
            DataFolder = folder, ContentFolder = BattleBenchmarks.ContentFolder, Time = time,
        }))
        {
            var players = Enumerable.Range(0, Dungeons * PartySize)
                .Select(i => StartingStates.Make(world, "quest:1006", $"bench{i}", $"b{i}")).ToList();
            PlayRound(world, time, players);
            var before = GC.GetTotalMemory(forceFullCollection: true);
            var times = PlayRound(world, time, players);
            PlayRound(world, time, players);
            var left = GC.GetTotalMemory(forceFullCollection: true) - before;
            Console.WriteLine($"({times.Count / StepsPerSecond} s; 99th percentile {BattleBenchmarks.Percentile(times, 99):0.##} ms)");
            Bench.Within("a step of 50 dungeons, average", times.Average(), 10);
            Bench.Within("what 100 ended dungeons leave behind", Math.Max(0, left) / 1e6, 1, "MB");
        }
        Directory.Delete(folder, recursive: true);
    }

    /// From the first wave until all fields are gone again. Returns the milliseconds of each step while they fought.
    static List<double> PlayRound(LocalWorldServer world, SteppedTime time, List<long> players)
    {
        List<double> times = [];
        foreach (var party in players.Chunk(PartySize))
        {
            var server = world.Battles.NewPrivateId();
            world.Store.Use(tx =>
            {
                foreach (var player in party.Select(tx.GetPlayer))
                {
                    player.GoOnline();
                    player.Admit(Cellar, server: server);
                }
            });
            foreach (var userSeq in party)
                world.Battles.Embody(userSeq);
            world.Battles.OrderField(server, field => field.Rules.Start());
        }
        world.Battles.OnStepped = step => times.Add(step.TotalMilliseconds);
        Step(world, time, seconds: 60);
        world.Battles.OnStepped = null;
        var kills = players.Sum(player => world.Battles.HeroOf(player)?.Kills ?? 0);
        if (kills < players.Count)
            throw new InvalidOperationException($"There were only {kills} kills.");
        players.ForEach(world.Battles.Forget);
        Step(world, time, seconds: 62);   // an empty field stays for a minute
        return times;
    }

    static void Step(LocalWorldServer world, SteppedTime time, int seconds)
    {
        for (var step = 0; step < seconds * StepsPerSecond; step++)
        {
            time.Advance(TimeSpan.FromMilliseconds(LocalWorld.Battle.Field.StepTime));
            world.Battles.Step();
        }
    }
}
