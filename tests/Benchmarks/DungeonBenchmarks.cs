using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using ServerField = Larkfield.LocalWorld.Battle.Field;

namespace Larkfield.Benchmarks;

/// <summary>Measures fifty dungeons that run at the same time, each with a party of four.</summary>
public static class DungeonBenchmarks
{
    const int Cellar = 1101, Dungeons = 50, PartySize = 4, StepsPerSecond = 1000 / ServerField.StepTime;

    /// <summary>Measures how long a simulation step of fifty dungeons takes while their heroes fight
    /// automatically.</summary>
    [Measure("dungeon steps")]
    public static void Steps()
    {
        var (content, piece) = (BattleBenchmarks.ReadContent(), Yardstick.Steps.WarmedUp());
        List<(ServerField Field, List<CompanionBrain> Brains)> parties = [];
        var (times, pieceTime) = Bench.Replay(runs: 3, 60 * StepsPerSecond, piece, () =>
        {
            parties = [.. Enumerable.Range(0, Dungeons).Select(number => Begin(content, number))];
            return () => parties.ForEach(party =>
            {
                party.Field.Step();
                party.Brains.ForEach(brain => brain.Step());
            });
        });
        var kills = parties.ConvertAll(party => party.Field.Units.OfType<HeroUnit>().Sum(hero => hero.Kills));
        if (kills.Contains(0))
            throw new InvalidOperationException("Nobody fights.");
        Console.WriteLine($"({kills.Sum()} kills; 99th percentile {BattleBenchmarks.Percentile(times, 99):0.##} ms)");
        Bench.Beside("a step of 50 dungeons, average", times.Average(), 0.75, piece, pieceTime);
    }

    static (ServerField Field, List<CompanionBrain> Brains) Begin(BattleContent content, int seed)
    {
        var field = new ServerField(content, content.Stages[Cellar], seed);
        var heroes = Enumerable.Range(1, PartySize).Select(i => field.Enter(
            HeroSheet.Plain(content, i, $"b{i}", 101 + i % 3, 11), new(field.Stage.StartOf(1)), new())).ToList();
        heroes.ForEach(hero => hero.Obey(new vq.CLoadedLevel()));
        field.Rules.Start();
        return (field, heroes.ConvertAll(hero => new CompanionBrain(hero)));
    }

    /// <summary>Measures the memory that remains after fields were removed. The server removes a field one minute after
    /// the last player has left.</summary>
    [Measure("dungeon memory")]
    public static void Memory()
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-bench-").FullName;
        var time = new SteppedTime(new(2030, 5, 1, 12, 0, 0, TimeSpan.Zero));
        using (var world = new LocalWorldServer(new()
        {
            DataFolder = folder, ContentFolder = BattleBenchmarks.ContentFolder, Time = time,
        }))
        {
            var players = Enumerable.Range(0, PartySize)
                .Select(i => StartingStates.Make(world, "quest:1006", $"b{i}", $"b{i}")).ToList();
            Visit(world, time, players);
            var before = GC.GetTotalMemory(forceFullCollection: true);
            Visit(world, time, players);
            Bench.Within("what 50 ended dungeons leave behind",
                Math.Max(0, GC.GetTotalMemory(forceFullCollection: true) - before) / 1e6, 1, "MB");
        }
        Directory.Delete(folder, recursive: true);
    }

    // Lets a party enter one dungeon after the other and then sign out.
    static void Visit(LocalWorldServer world, SteppedTime time, List<long> players)
    {
        var begun = 0;
        for (var i = 0; i < Dungeons; i++)
        {
            var server = world.Battles.NewPrivateId();
            world.Store.Use(tx => players.ForEach(player => tx.GetPlayer(player).Admit(Cellar, server: server)));
            world.Battles.OrderField(server, field =>
            {
                for (field.Rules.Start(); field.Now < 5000;)
                    field.Step();
                begun++;
            });
        }
        players.ForEach(world.Battles.Forget);
        for (var step = 0; step < 62 * StepsPerSecond; step++)
        {
            time.Advance(TimeSpan.FromMilliseconds(ServerField.StepTime));
            world.Battles.Step();
        }
        if (begun != Dungeons)
            throw new InvalidOperationException($"Only {begun} dungeons have begun.");
    }
}
