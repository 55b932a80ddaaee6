/*
 * Compares the calls of one ordinary player before and while a second process disturbs the same
 * server. PlanFor creates the accounts, the guild and the product choice that this process needs,
 * and Spoil passes them to it as JSON. Observe runs twice with the same signed-in client and
 * occupies world.Battles.OnStepped each time, so two observations must not overlap. The first one
 * and the first memory reading are the baseline, so they have to come before the process starts.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Text.Json;
using Larkfield.LocalWorld;
using Larkfield.Tests.Server;

namespace Larkfield.Benchmarks;

/// <summary>Measures how much one disruptive client delays another player's calls and the server's fields.</summary>
public static class SpoilsportBenchmarks
{
    const int Minute = 60, Members = 20, OwnAccounts = 12, StepTime = 50;

    [Measure("net one spoilsport")]
    public static void Spoil() => StrangerBenchmarks.InWorld(world =>
    {
        // Number 0 keeps this player's pid and name apart from those of PlanFor, which uses 1 to
        // 32.
        var player = Make(world, "meadow:101:3", 0);
        using var client = new BareClient(world).Open().SignIn(player.UserSeq, player.Pid);
        client.Try("user.enter_field", "[1002,0]");
        var plan = PlanFor(world);
        var before = Observe(client, world, seconds: 10);
        var memory = Memory();

        // Run the disruptive client in a separate session. Otherwise, the system's scheduler would give it a part of
        // the processor time that belongs to the server.
        using var spoilsport = Process.Start("setsid", ["--wait", "dotnet",
            typeof(Bench).Assembly.Location, Spoilsport.Argument, JsonSerializer.Serialize(plan)]);
        Thread.Sleep(2000);
        var during = Observe(client, world, Minute);
        var most = Memory();
        spoilsport.WaitForExit();
        var gone = Stopwatch.StartNew();
        // Ends as soon as memory is within 50 MB of the baseline, or after 60 seconds. The check
        // further down uses the same 50 MB.
        while (Memory() > memory + 50 && gone.Elapsed.TotalSeconds < Minute)
            Thread.Sleep(1000);

        Console.WriteLine($"(calls at the 99th percentile {BattleBenchmarks.Percentile(during.Calls, 99):0.##} ms, before "
            + $"{BattleBenchmarks.Percentile(before.Calls, 99):0.##}; latest step before {before.Latest:0} ms; memory at most "
            + $"{most - memory:0} MB more; {gone.Elapsed.TotalSeconds:0} s until it was back)");
        Bench.Against("net one spoilsport, another player's call, median", BattleBenchmarks.Percentile(during.Calls, 50),
            BattleBenchmarks.Percentile(before.Calls, 50), 5);
        // A quieter second observation counts as 0, not as a negative delay. With 12 ms before and
        // 40 ms during, the value is 28, within the limit of one step.
        Bench.Within("net one spoilsport, so much later comes the latest step of the fields in ten seconds",
            Math.Max(0, during.Latest - before.Latest), StepTime);
        Bench.Within("net one spoilsport, memory a minute later", Memory() - memory, 50, "MB");
    });

    static SpoilsportPlan PlanFor(LocalWorldServer world)
    {
        // The own accounts get the numbers 1 to 12 and the members 13 to 32, so no pid occurs
        // twice.
        var own = Enumerable.Range(1, OwnAccounts).Select(i => Make(world, "veteran", i)).ToArray();
        var members = Enumerable.Range(1 + OwnAccounts, Members).Select(i => Make(world, "fresh", i)).ToArray();
        var guild = world.Store.Use(tx =>
        {
            // The first member founds the guild and the other 19 join it.
            var founded = Guilds.Found(tx.GetPlayer(members[0].UserSeq), "등불", Guild.OpenToAll);
            foreach (var member in members[1..])
                Guilds.Join(founded, tx.GetPlayer(member.UserSeq));
            return founded.Seq;
        });
        var product = world.Tables.All<rk.CashProduct>().First(row => row.DISPLAY_YN == "Y" && row.TRY_CNT_IDX == 0);
        return new(world.ProxyAddress, world.CertificateFile, Minute, own, members, guild,
            world.Tables.Where((rk.Pvp row) => row.PVP_TYPE, "FIELD").First().PVP_IDX, product.PRODUCT_ID!);
    }

    static MadePlayer Make(LocalWorldServer world, string state, int number)
    {
        var pid = $"player{number}";
        var userSeq = StartingStates.Make(world, state, pid, $"사람{number}");
        return world.Store.Use(tx =>
        {
            var hero = tx.GetPlayer(userSeq).MainHero!.Seq;
            // Without a worn item in a set above 0, the item and the set are both passed on as 0.
            var worn = tx.GetPlayer(userSeq).Get<Bag>().Wearings.FirstOrDefault(worn => worn.HeroSeq == hero && worn.Set > 0);
            return new MadePlayer(userSeq, pid, hero, worn?.ItemSeq ?? 0, worn?.Set ?? 0);
        });
    }

    static double Memory()
    {
        GC.Collect();
        return Onlooker.MemoryOf(Environment.ProcessId);
    }

    // Makes calls for one player for `seconds`. Returns the duration of each call, and the longest delay of a field step
    // in most stretches of ten seconds, both in milliseconds. A single delay can come from other processes.
    static (List<double> Calls, double Latest) Observe(BareClient client, LocalWorldServer world, int seconds)
    {
        // 10,000 ms divided by 50 ms per step gives 200 steps.
        const int stretch = 10_000 / StepTime;
        var (delays, last) = (new ConcurrentQueue<double>(), Stopwatch.GetTimestamp());
        world.Battles.OnStepped = _ =>
        {
            // Stores only the time beyond the planned 50 ms: a gap of 65 ms gives 15. The first
            // gap starts with the observation, so it can be negative.
            delays.Enqueue(Stopwatch.GetElapsedTime(last).TotalMilliseconds - StepTime);
            last = Stopwatch.GetTimestamp();
        };
        var (calls, clock) = (new List<double>(), Stopwatch.StartNew());
        while (clock.Elapsed.TotalSeconds < seconds)
        {
            var start = Stopwatch.GetTimestamp();
            client.Try("user.get_field");
            calls.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            client.Acknowledge();
            Thread.Sleep(20);
        }
        world.Battles.OnStepped = null;
        // Takes the largest delay of each 200 steps and then the median of these, so one outlier
        // among about six stretches in a minute doesn't decide the result.
        return (calls, BattleBenchmarks.Percentile([.. delays.Chunk(stretch).Select(some => some.Max())], 50));
    }
}
