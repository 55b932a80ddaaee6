using System.Diagnostics;
using System.Globalization;
using System.Reflection;
using System.Text.Json;
using System.Xml.Linq;
using Larkfield.Tests.Screens;
using Xunit.Runner.InProc.SystemConsole;

namespace Larkfield.Tests.Runner;

/// <summary>Runs all tests in several processes. Threads wouldn't work, because engine and client can exist only once
/// per process. A job is a test class. If the class was slow last time, its methods or groups of their cases become
/// separate jobs. Workers take the slowest jobs first. Each one claims a job by creating its file in build/tests, where
/// it also saves the log and the results.</summary>
static class SideBySide
{
    public const string WorkerOption = "--worker", QuickOption = "--quick";
    const string JobMark = "=== job ";

    // Test classes that took longer than this, in seconds, are split into several jobs.
    const double SlowJob = 12;

    // A worker that uses more memory than this, in bytes, ends with the exit code `Retired` and is replaced by a new
    // one.
    const long MostMemory = 1500L << 20;
    const int Retired = 75;

    // How many workers there are in addition to one per processor, because some always wait for the disk.
    const int Waiting = 2;

    // The memory that a worker may need together with the games that it starts, in bytes. If there were too little for
    // all workers, the system would kill some of them.
    const long MemoryForEach = 2L << 30;

    static readonly TimeSpan ProgressEvery = TimeSpan.FromMinutes(1);

    static readonly string Folder = Path.Combine(BuiltContent.Root, "build", "tests");
    static readonly string TimesFile = Path.Combine(BuiltContent.Root, "build", "test-times.tsv");

    sealed record Case(string Class, string Method, string ID);
    sealed record Result(string Method, string Name, string Outcome, double Seconds, string Failure);

    public static int RunAll(string[] names, bool isQuick = false)
    {
        var watch = Stopwatch.StartNew();
        var jobs = Plan(isQuick).Where(job => names.Length == 0
            || names.Any(name => NameOf(job).Contains(name, StringComparison.OrdinalIgnoreCase))).ToArray();
        if (jobs.Length == 0)
        {
            Console.WriteLine($"No {(isQuick ? "quick " : "")}test class has such a name.");
            return 2;
        }
        if (Directory.Exists(Folder))
            Directory.Delete(Folder, recursive: true);
        Directory.CreateDirectory(Folder);
        File.WriteAllLines(Path.Combine(Folder, "jobs"), jobs);
        var workers = Math.Min(jobs.Length, int.TryParse(Environment.GetEnvironmentVariable("TEST_PROCESSES"), out var wanted)
            ? wanted : MostWorkers);
        var done = 0;
        using var progress = new Timer(_ => Console.WriteLine($"{done} of {jobs.Length} done"), null, ProgressEvery, ProgressEvery);
        Task.WaitAll(Enumerable.Range(0, workers)
            .Select(_ => Task.Factory.StartNew(() => RunWorkers(Finish), TaskCreationOptions.LongRunning)));

        var results = jobs.SelectMany(ReadResults).ToList();
        var failed = results.FindAll(result => result.Outcome == "Fail");
        if (names.Length == 0 && !isQuick)
            File.WriteAllLines(TimesFile, results.GroupBy(r => r.Method)
                .Select(g => FormattableString.Invariant($"{g.Key}\t{g.Sum(r => r.Seconds):0.00}")));
        var passed = results.Count(result => result.Outcome == "Pass");
        Console.WriteLine(
            $"{results.Count} tests: {passed} passed, {failed.Count} failed, {results.Count - passed - failed.Count} skipped, "
            + $"in {watch.Elapsed.TotalSeconds:0} s with {workers} processes");
        return failed.Count > 0 ? 1 : 0;

        void Finish(string job)
        {
            Interlocked.Increment(ref done);
            foreach (var result in ReadResults(job).Where(result => result.Outcome == "Fail"))
                Console.WriteLine($"FAILED {result.Name}\n{result.Failure}\nLog: {FileOf(job, ".log")}\n");
        }
    }

    static int MostWorkers => (int)Math.Clamp(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / MemoryForEach, 1,
        Environment.ProcessorCount + Waiting);

    // Returns the jobs, slowest first. Each one is a line with the job's name and its arguments for xUnit. If `isQuick`, leaves
    // out the tests that start the whole game, and those that are known to be slow.
    static string[] Plan(bool isQuick)
    {
        var times = File.Exists(TimesFile)
            ? File.ReadLines(TimesFile).Select(line => line.Split('\t')).ToDictionary(f => f[0],
                f => double.Parse(f[1], CultureInfo.InvariantCulture))
            : [];
        var jobs = new List<(string Line, double Seconds)>();
        foreach (var all in ListCases().GroupBy(test => test.Class))
        {
            var type = typeof(SideBySide).Assembly.GetType(all.Key)!;
            var (slow, startsGame) = (type.GetCustomAttribute<TakesAttribute>(), type.IsAssignableTo(typeof(Startup.StartTest)));
            if (isQuick && (slow != null || startsGame))
                continue;
            var guess = slow?.Seconds / all.Count() ?? (startsGame ? 5 : 0.1);
            var methods = all.GroupBy(test => $"{test.Class}.{test.Method}").Select(cases => (Name: cases.Key,
                Cases: cases.ToArray(), Seconds: times.GetValueOrDefault(cases.Key, guess * cases.Count()))).ToList();
            if (methods.Sum(method => method.Seconds) is var seconds and <= SlowJob)
                jobs.Add(($"{all.Key} -class {all.Key}", seconds));
            else
                jobs.AddRange(methods.SelectMany(method => Split(method.Name, method.Cases, method.Seconds)));
        }
        return [.. jobs.OrderByDescending(job => job.Seconds).Select(job => job.Line)];
    }

    static IEnumerable<(string Line, double Seconds)> Split(string method, Case[] cases, double seconds)
    {
        var parts = Math.Min(cases.Length, (int)Math.Ceiling(seconds / SlowJob));
        if (parts < 2)
            return [($"{method} -method {method}", seconds)];
        return cases.Chunk((cases.Length + parts - 1) / parts).Select((part, i) => (
            $"{method}.{i + 1} -preEnumerateTheories {string.Join(' ', part.Select(test => $"-id {test.ID}"))}",
            seconds * part.Length / cases.Length));
    }

    static Case[] ListCases()
    {
        using var lister = Process.Start(new ProcessStartInfo("dotnet",
            [typeof(SideBySide).Assembly.Location, "-list", "full/json", "-preEnumerateTheories", "-noColor"])
        {
            RedirectStandardOutput = true,
        })!;
        return JsonSerializer.Deserialize<Case[]>(lister.StandardOutput.ReadToEnd())!;
    }

    // Runs a worker process, and replaces it if it ends before all jobs are done. Gives up after `MostCrashes` crashes.
    static void RunWorkers(Action<string> finish)
    {
        const int MostCrashes = 3;
        for (var crashes = 0; crashes < MostCrashes;)
        {
            using var worker = Process.Start(new ProcessStartInfo("dotnet", [typeof(SideBySide).Assembly.Location, WorkerOption])
            {
                RedirectStandardOutput = true,
            })!;
            SortIntoLogs(worker.StandardOutput, finish);
            worker.WaitForExit();
            if (worker.ExitCode == 0)
                return;
            if (worker.ExitCode != Retired)
                crashes++;
        }
    }

    // Writes a worker's output to the log files of its jobs, and calls `finish` after each job.
    static void SortIntoLogs(TextReader output, Action<string> finish)
    {
        var log = TextWriter.Null;
        string? job = null;
        while (output.ReadLine() is { } line)
            if (line.StartsWith(JobMark, StringComparison.Ordinal))
            {
                End();
                job = line[JobMark.Length..];
                log = new StreamWriter(FileOf(job, ".log")) { AutoFlush = true };
            }
            else
                log.WriteLine(line);
        End();

        void End()
        {
            log.Dispose();
            if (job != null)
                finish(job);
        }
    }

    public static async Task<int> Work()
    {
        // write the game's log, which goes to the error stream, to the job's log as well
        Console.SetError(Console.Out);
        foreach (var job in File.ReadAllLines(Path.Combine(Folder, "jobs")).Where(Claim))
        {
            Console.WriteLine(JobMark + job);
            var worked = Environment.CpuUsage.TotalTime;
            // Don't use `ConsoleRunner.Run`, because it ends the process a few seconds after its first run.
            using var runner = new ConsoleRunner([.. job.Split(' ')[1..], "-noLogo", "-noColor", "-result-xml", FileOf(job, ".xml")]);
            await runner.EntryPoint();
            Console.WriteLine($"Memory: {GC.GetTotalMemory(false) >> 20} MB of objects, {Environment.WorkingSet >> 20} MB in all; "
                + $"processor: {(Environment.CpuUsage.TotalTime - worked).TotalSeconds:0.0} s");
            if (Environment.WorkingSet > MostMemory)
                return Retired;
        }
        return 0;
    }

    // Claims a job. Returns false if another worker already has it.
    static bool Claim(string job)
    {
        try
        {
            File.Open(FileOf(job, ".claimed"), FileMode.CreateNew).Dispose();
            return true;
        }
        catch (IOException) when (File.Exists(FileOf(job, ".claimed")))
        {
            return false;
        }
    }

    static string FileOf(string job, string extension) => Path.Combine(Folder, NameOf(job) + extension);
    static string NameOf(string job) => job.Split(' ')[0];

    static IEnumerable<Result> ReadResults(string job)
    {
        var (name, file) = (NameOf(job), FileOf(job, ".xml"));
        var report = File.Exists(file) && new FileInfo(file).Length > 0 ? XDocument.Load(file) : new XDocument();
        var tests = report.Descendants("test").Concat(report.Descendants("error")).Select(test => new Result(
            $"{test.Attribute("type")?.Value}.{test.Attribute("method")?.Value}",
            test.Attribute("name")?.Value ?? name,
            test.Attribute("result")?.Value ?? "Fail",
            (double?)test.Attribute("time") ?? 0,
            string.Join('\n', test.Elements("failure").Elements().Select(part => part.Value))));
        return tests.DefaultIfEmpty(
            new(name, name, "Fail", 0, $"It has no results: its process ended. See {FileOf(job, ".log")}"));
    }
}

/// <summary>Marks a slow test class with its approximate duration in seconds. `./test --quick` leaves it out. A full run starts
/// the slowest classes first, even while no measured durations exist yet.</summary>
[AttributeUsage(AttributeTargets.Class)]
sealed class TakesAttribute(double seconds) : Attribute
{
    public double Seconds => seconds;
}
