using System.Diagnostics;
using System.Globalization;
using System.Reflection;
using System.Xml.Linq;
using Larkfield.Tests.Screens;
using Xunit.Runner.InProc.SystemConsole;

namespace Larkfield.Tests.Runner;

/// <summary>Runs all tests in several processes: the engine and the client are one per process, so threads can't share
/// the work. A job is one test class, or one method of a class that was slow last time. Workers take the slowest jobs
/// first; each claims a job by creating its file in build/tests, where its log and its results are left.</summary>
static class SideBySide
{
    public const string WorkerOption = "--worker";
    const string JobMark = "=== job ";

    // A class that took longer than so many seconds is split into its methods.
    const double SlowClass = 12;

    // A worker that has grown beyond so many bytes ends with the code `Retired`, and a new one takes its place.
    const long MostMemory = 1500L << 20;
    const int Retired = 75;

    static readonly TimeSpan ProgressEvery = TimeSpan.FromMinutes(1);

    static readonly string Folder = Path.Combine(BuiltContent.Root, "build", "tests");
    static readonly string TimesFile = Path.Combine(BuiltContent.Root, "build", "test-times.tsv");

    sealed record Result(string Method, string Name, string Outcome, double Seconds, string Failure);

    public static int RunAll(string[] names)
    {
        var watch = Stopwatch.StartNew();
        var jobs = Plan().Where(job => names.Length == 0 || names.Any(n => job.Contains(n, StringComparison.OrdinalIgnoreCase)))
            .ToArray();
        if (jobs.Length == 0)
        {
            Console.WriteLine("No test class has such a name.");
            return 2;
        }
        if (Directory.Exists(Folder))
            Directory.Delete(Folder, recursive: true);
        Directory.CreateDirectory(Folder);
        File.WriteAllLines(Path.Combine(Folder, "jobs"), jobs);
        var workers = Math.Min(jobs.Length, int.TryParse(Environment.GetEnvironmentVariable("TEST_PROCESSES"), out var wanted)
            ? wanted : Environment.ProcessorCount);
        var done = 0;
        using var progress = new Timer(_ => Console.WriteLine($"{done} of {jobs.Length} done"), null, ProgressEvery, ProgressEvery);
        Task.WaitAll(Enumerable.Range(0, workers)
            .Select(_ => Task.Factory.StartNew(() => RunWorkers(Finish), TaskCreationOptions.LongRunning)));

        var results = jobs.SelectMany(ReadResults).ToList();
        var failed = results.FindAll(result => result.Outcome == "Fail");
        if (names.Length == 0)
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

    // The jobs as arguments for xUnit, the slowest first. Without times of an earlier run, tests that play the game
    // count as slow.
    static string[] Plan()
    {
        var times = File.Exists(TimesFile)
            ? File.ReadLines(TimesFile).Select(line => line.Split('\t')).ToDictionary(f => f[0],
                f => double.Parse(f[1], CultureInfo.InvariantCulture))
            : [];
        var jobs = new List<(string Line, double Seconds)>();
        foreach (var type in typeof(SideBySide).Assembly.GetExportedTypes().Where(type => !type.IsAbstract || type.IsSealed))
        {
            var guess = type.IsAssignableTo(typeof(Startup.StartTest))
                || type.Namespace == typeof(Startup.StartTest).Namespace ? 5 : 0.1;
            var methods = type.GetMethods().Where(method => method.IsDefined(typeof(FactAttribute)))
                .Select(method => $"{type.FullName}.{method.Name}").Distinct()
                .Select(name => (Line: $"-method {name}", Seconds: times.GetValueOrDefault(name, guess))).ToList();
            if (methods.Sum(method => method.Seconds) > SlowClass)
                jobs.AddRange(methods);
            else if (methods.Count > 0)
                jobs.Add(($"-class {type.FullName}", methods.Sum(method => method.Seconds)));
        }
        return [.. jobs.OrderByDescending(job => job.Seconds).Select(job => job.Line)];
    }

    // Starts workers one after the other until all jobs are done. One that crashes fails the job that it has claimed.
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

    // Writes a worker's output to the logs of its jobs, and calls `finish` after each job.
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
        Console.SetError(Console.Out);   // so that the game's log is in that of the job
        foreach (var job in File.ReadAllLines(Path.Combine(Folder, "jobs")).Where(Claim))
        {
            Console.WriteLine(JobMark + job);
            // Not `ConsoleRunner.Run`, which ends the process some seconds after its first run.
            using var runner = new ConsoleRunner([.. job.Split(' '), "-noLogo", "-noColor", "-result-xml", FileOf(job, ".xml")]);
            await runner.EntryPoint();
            Console.WriteLine($"Memory: {GC.GetTotalMemory(true) >> 20} MB of objects, {Environment.WorkingSet >> 20} MB in all");
            if (Environment.WorkingSet > MostMemory)
                return Retired;
        }
        return 0;
    }

    // False when another worker has the job.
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

    static string FileOf(string job, string extension) => Path.Combine(Folder, job.Split(' ')[1] + extension);

    static IEnumerable<Result> ReadResults(string job)
    {
        var (name, file) = (job.Split(' ')[1], FileOf(job, ".xml"));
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
