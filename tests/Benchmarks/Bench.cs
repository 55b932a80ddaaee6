using System.Diagnostics;
using System.Reflection;

namespace Larkfield.Benchmarks;

/// <summary>Marks a benchmark: a public static method without parameters that reports its results through
/// `Bench`.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class MeasureAttribute(string name) : Attribute
{
    public string Name { get; } = name;
}

/// <summary>Runs the benchmarks and prints one line per result: `name | ours | peer | ratio | allowed | ok`. `peer` is
/// the reference value with which `ours` is compared. The run fails if a result exceeds its limit or a benchmark
/// throws. Each benchmark runs in its own process, so that none is affected by the memory or threads of
/// another.</summary>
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
        var failed = chosen.Where(name => !RunApart(name)).ToList();
        if (failed.Count == 0)
            return 0;
        Console.Error.WriteLine("Failed: " + string.Join(", ", failed));
        return 1;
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
        Culture.Fix();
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
        => Line(name, $"{ours:0.###} {unit}", $"{peer:0.###} {unit}", ours / peer, allowed);

    /// <summary>Prints a result and whether it is within its limit. The limit is the same on every machine.</summary>
    public static void Within(string name, double ours, double limit, string unit = "ms")
        => Line(name, $"{ours:0.###} {unit}", "-", ours / limit, 1, $"{limit:0.###} {unit}");

    /// <summary>Prints the time `ours` and whether it is within `limit`. The limit is scaled to this machine's speed:
    /// `piece` is the time of a reference task here, and `usualPiece` its time on the machine for which `limit` was
    /// set.</summary>
    public static void Beside(string name, double ours, double limit, double piece, double usualPiece)
        => Against(name, ours, piece, limit / usualPiece);

    static void Line(string name, string ours, string peer, double ratio, double allowed, string? allowedText = null)
    {
        var ok = ratio <= allowed;   // false for NaN, so that it counts as over the limit
        anyOver |= !ok;
        Console.WriteLine(
            $"{name} | {ours} | {peer} | {ratio:0.00} | {allowedText ?? allowed.ToString("0.##")} | {(ok ? "ok" : "over")}");
    }

    /// <summary>Returns the shortest time of several runs, in milliseconds per call. The shortest run is the one least
    /// disturbed by other processes.</summary>
    public static double Best(Action action, int calls = 1, int runs = 7)
    {
        action();
        var best = double.MaxValue;
        for (var run = 0; run < runs; run++)
        {
            var start = Stopwatch.GetTimestamp();
            for (var i = 0; i < calls; i++)
                action();
            best = Math.Min(best, Stopwatch.GetElapsedTime(start).TotalMilliseconds / calls);
        }
        return best;
    }

    /// <summary>Returns the lowest processor time of several runs, in milliseconds. Use it for single-threaded work: it
    /// hardly depends on other processes.</summary>
    public static double BestWork(Action action, int runs)
    {
        var best = double.MaxValue;
        for (var run = 0; run < runs; run++)
        {
            var start = Environment.CpuUsage.TotalTime;
            action();
            best = Math.Min(best, (Environment.CpuUsage.TotalTime - start).TotalMilliseconds);
        }
        return best;
    }

    /// <summary>Runs the measurements alternately for several rounds and returns the lowest value of each. So a
    /// temporary load on the machine affects all of them.</summary>
    public static double[] InTurns(int rounds, params Func<double>[] measures)
    {
        var least = measures.Select(_ => double.MaxValue).ToArray();
        for (var round = 0; round < rounds; round++)
            for (var i = 0; i < measures.Length; i++)
                least[i] = Math.Min(least[i], measures[i]());
        return least;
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
