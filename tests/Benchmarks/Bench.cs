using System.Diagnostics;
using System.Reflection;
using System.Runtime;

namespace Larkfield.Benchmarks;

/// <summary>Marks a benchmark: a public static method without parameters that reports its results through
/// `Bench`.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class MeasureAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}

/// <summary>Runs the benchmarks and prints one line per result: `name | ours | peer | ratio | allowed | ok`. `peer` is
/// the reference value with which `ours` is compared, and `ratio` that of the two. If `allowed` has a unit, it is the
/// limit on this machine, and `ratio` tells how much of it `ours` takes. The run fails if a benchmark exceeds a limit or
/// throws, and does so again when it is repeated. Each benchmark runs in its own process, so that none is affected by the
/// memory or threads of another.</summary>
public static class Bench
{
    const string Alone = "--alone";
    static readonly TimeSpan Longest = TimeSpan.FromMinutes(5);

    static readonly SortedDictionary<string, MethodInfo> Measures = new(typeof(Bench).Assembly.GetTypes()
        .SelectMany(type => type.GetMethods(BindingFlags.Public | BindingFlags.Static))
        .Where(method => method.IsDefined(typeof(MeasureAttribute)))
        .ToDictionary(method => method.GetCustomAttribute<MeasureAttribute>()!.Name), StringComparer.Ordinal);

    static bool anyOver;

    public static int RunAll(string[] names)
    {
        if (names is [Alone, var one])
            return RunHere(one);
        var chosen = Measures.Keys.Where(
            name => names.Length == 0 || names.Any(n => name.Contains(n, StringComparison.OrdinalIgnoreCase))).ToList();
        if (chosen.Count == 0)
        {
            Console.Error.WriteLine("No measure matches. There are: " + string.Join(", ", Measures.Keys));
            return 2;
        }
        Console.WriteLine("name | ours | peer | ratio | allowed | ok");
        var failed = chosen.Where(name => !RunApart(name) && !RunAgain(name)).ToList();
        if (failed.Count == 0)
            return 0;
        Console.Error.WriteLine("Failed: " + string.Join(", ", failed));
        return 1;
    }

    // Only a second failure counts, because other processes can disturb what happens once in a run.
    static bool RunAgain(string name)
    {
        Console.WriteLine($"(again: {name})");
        return RunApart(name);
    }

    static bool RunApart(string name)
    {
        using var process = Process.Start("dotnet", [typeof(Bench).Assembly.Location, Alone, name]);
        if (process.WaitForExit(Longest))
            return process.ExitCode == 0;
        process.Kill(entireProcessTree: true);
        Console.WriteLine($"{name} | has not ended after {Longest.TotalMinutes:0} minutes | - | - | - | over");
        return false;
    }

    static int RunHere(string name)
    {
        Log.ToConsole = false;
        Log.Written += line =>
        {
            if (line.Level == LogLevel.Exception)
                Console.Error.WriteLine(line.Stack);
        };
        Measures[name].CreateDelegate<Action>()();
        return anyOver ? 1 : 0;
    }

    /// <summary>Compares a measured value with a reference value from the same run. The result is too high if it
    /// exceeds `allowed` times the reference.</summary>
    public static void Against(string name, double ours, double peer, double allowed, string unit = "ms")
        => Line(name, $"{ours:0.###} {unit}", $"{peer:0.###} {unit}", ours / peer, $"{allowed:0.##}", ours / peer <= allowed);

    /// <summary>Measures two times alternately, and compares them.</summary>
    public static void Against(string name, Func<double> ours, Func<double> peer, double allowed, string unit = "ms",
        int rounds = 10)
    {
        var times = InTurns(rounds, ours, peer);
        Against(name, times[0], times[1], allowed, unit);
    }

    /// <summary>Prints a result and whether it is within its limit. The limit is the same on every machine, so use it
    /// for memory and counts. A time stands here only if a player's frame or key press waits for it, and if it usually
    /// takes less than half of the limit.</summary>
    public static void Within(string name, double ours, double limit, string unit = "ms")
        => Line(name, $"{ours:0.###} {unit}", "-", ours / limit, $"{limit:0.###} {unit}", ours <= limit);

    /// <summary>Prints the time `ours` and whether it is within `limit`, which is first scaled to this machine's speed.
    /// `pieceTime` is the time of the reference task `piece`, measured alternately with `ours`.</summary>
    public static void Beside(string name, double ours, double limit, Yardstick piece, double pieceTime, string unit = "ms")
    {
        limit *= pieceTime / piece.UsualTime;
        Line(name, $"{ours:0.###} {unit}", $"{pieceTime:0.###} ms", ours / limit, $"{limit:0.###} {unit}", ours <= limit);
    }

    /// <summary>Measures `ours` and the reference task `piece` alternately, and prints whether the time is within
    /// `limit`, scaled to this machine's speed.</summary>
    public static void Beside(string name, Func<double> ours, double limit, Yardstick piece, string unit = "ms")
    {
        var times = InTurns(ours, piece.Run);
        Beside(name, times[0], limit, piece, times[1], unit);
    }

    static void Line(string name, string ours, string peer, double ratio, string allowed, bool isOk)
    {
        anyOver |= !isOk;
        Console.WriteLine($"{name} | {ours} | {peer} | {ratio:0.00} | {allowed} | {(isOk ? "ok" : "over")}");
    }

    /// <summary>Returns the time on the clock that the action takes, in milliseconds per call. For work that isn't done by
    /// this thread alone, or waits for the disk. Measure several times and take `Low`.</summary>
    public static double Elapsed(Action action, int calls = 1)
    {
        var start = Stopwatch.GetTimestamp();
        for (var i = 0; i < calls; i++)
            action();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds / calls;
    }

    /// <summary>Returns the processor time that this thread needs for the action, in milliseconds per call. It doesn't
    /// count the time in which other processes have the core. Measure several times and take `Low`.</summary>
    public static double Work(Action action, int calls = 1)
    {
        var start = ThreadTime.Now;
        for (var i = 0; i < calls; i++)
            action();
        return (ThreadTime.Now - start) / calls;
    }

    /// <summary>Runs the measurements alternately for at least `rounds` rounds, and returns a low value of each. So a
    /// load on the machine or another clock rate affects all of them. Goes on until the JIT compiler has been idle for a
    /// second, because it optimises the code in the background, later on a busy machine.</summary>
    public static double[] InTurns(int rounds, params Func<double>[] measures)
    {
        const int longest = 15;
        var values = measures.Select(_ => new List<double>()).ToArray();
        var (start, idle, compiled) = (Stopwatch.StartNew(), Stopwatch.StartNew(), 0L);
        for (var round = 0; round < rounds || (idle.Elapsed.TotalSeconds < 1 && start.Elapsed.TotalSeconds < longest); round++)
        {
            for (var i = 0; i < measures.Length; i++)
                values[i].Add(measures[i]());
            if (JitInfo.GetCompiledMethodCount() is var count && count != compiled)
            {
                compiled = count;
                idle.Restart();
            }
        }
        return Array.ConvertAll(values, Low);
    }

    /// <summary>Runs the measurements alternately for ten rounds or more.</summary>
    public static double[] InTurns(params Func<double>[] measures) => InTurns(10, measures);

    /// <summary>Returns the value below which a fiftieth of the others lie, or the lowest of few. Other processes hardly
    /// affect it. The lowest of many would be wrong, because on a virtual machine the processor time of short work is
    /// sometimes too low.</summary>
    public static double Low(List<double> values) => values.Order().ElementAt(values.Count / 50);

    /// <summary>Plays the same simulation several times, and returns a low processor time of each step in milliseconds,
    /// with that of the reference task, which runs between the steps. `begin` starts the simulation anew and returns the
    /// action that runs its next step. Each run does the same work, so they differ only by what disturbed them.</summary>
    public static (List<double> Steps, double Piece) Replay(int runs, int steps, Yardstick piece, Func<Action> begin)
    {
        var (times, pieces) = (Enumerable.Range(0, steps).Select(_ => new List<double>()).ToList(), new List<double>());
        for (var run = 0; run < runs; run++)
        {
            var step = begin();
            foreach (var time in times)
            {
                time.Add(Work(step));
                pieces.Add(piece.Run());
            }
        }
        return (times.ConvertAll(Low), Low(pieces));
    }

    /// <summary>Returns the bytes that one call allocates on this thread, after a warm-up.</summary>
    public static long Allocated(Action action, int calls = 100)
    {
        for (var i = 0; i < 50; i++)
            action();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < calls; i++)
            action();
        return (GC.GetAllocatedBytesForCurrentThread() - before) / calls;
    }
}
