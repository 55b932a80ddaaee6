using System.Diagnostics;
using System.Globalization;
using System.Text.Json;

namespace Larkfield.Benchmarks;

/// <summary>Runs the real program on a virtual screen and clicks on its visible widgets.</summary>
sealed class Onlooker : IDisposable
{
    sealed record Target(string Path, float X, float Y);
    sealed record Sight(Target[] Targets);

    const int Width = 1280, Height = 720;

    readonly Process screen, game;
    readonly string display;

    /// <summary>Starts the program. Pass `--describe` if you want to use `See` or `Click`.</summary>
    public Onlooker(params string[] arguments)
    {
        screen = Process.Start(new ProcessStartInfo("Xvfb",
            ["-displayfd", "1", "-screen", "0", $"{Width}x{Height}x24", "-nolisten", "tcp", "-noreset"])
        {
            RedirectStandardOutput = true, RedirectStandardError = true,
        })!;
        display = ":" + screen.StandardOutput.ReadLine();
        Start = Stopwatch.GetTimestamp();
        game = Process.Start(new ProcessStartInfo("dotnet",
            [StartBenchmarks.Game, "--content", StartBenchmarks.Content, .. arguments])
        {
            RedirectStandardOutput = true, RedirectStandardError = true,
            Environment = { ["DISPLAY"] = display, ["SDL_VIDEO_DRIVER"] = "x11", ["SDL_AUDIO_DRIVER"] = "dummy" },
        })!;
        game.ErrorDataReceived += (_, _) => { };
        game.BeginErrorReadLine();
    }

    /// <summary>When the program was started, as a timestamp of `Stopwatch`.</summary>
    public long Start { get; }

    /// <summary>Waits until an object whose path ends with `path` is visible and not covered. Returns its
    /// position.</summary>
    public (int X, int Y) See(string path)
    {
        while (game.StandardOutput.ReadLine() is { } line)
            if (Array.Find(JsonSerializer.Deserialize<Sight>(line)!.Targets,
                target => target.Path.EndsWith(path, StringComparison.Ordinal)) is { } found)
                return ((int)(found.X * Width), (int)(found.Y * Height));
        throw new InvalidOperationException($"The game ended before {path} was on show");
    }

    public void Click(string path)
    {
        var (x, y) = See(path);
        RunTool($"mousemove {x} {y} click 1");
    }

    void RunTool(string command)
    {
        using var tool = Process.Start(new ProcessStartInfo("xdotool", command) { Environment = { ["DISPLAY"] = display } })!;
        tool.WaitForExit();
    }

    /// <summary>Gives the keyboard focus to the game or removes it.</summary>
    public void SetFocus(bool hasIt)
        => RunTool(hasIt ? "search --sync --onlyvisible --name Larkfield windowfocus" : "windowfocus 0");

    /// <summary>Resident memory in megabytes. Excludes memory-mapped files, because the system can free their memory
    /// when needed.</summary>
    public double Memory => MemoryOf(game.Id);

    public static double MemoryOf(int process) => File.ReadLines($"/proc/{process}/status")
        .Where(line => line.StartsWith("RssAnon:", StringComparison.Ordinal) || line.StartsWith("RssShmem:", StringComparison.Ordinal))
        .Sum(line => double.Parse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[^2], CultureInfo.InvariantCulture)) / 1024;

    /// <summary>Measures the average number of processor cores that the game uses over the given time.</summary>
    public double CoresOver(double seconds)
    {
        var (start, before) = (Stopwatch.GetTimestamp(), TimeSpentByGame());
        Thread.Sleep(TimeSpan.FromSeconds(seconds));
        return (TimeSpentByGame() - before) / Stopwatch.GetElapsedTime(start);
    }

    TimeSpan TimeSpentByGame()
    {
        game.Refresh();
        return game.TotalProcessorTime;
    }

    public void Dispose()
    {
        foreach (var process in (Process[])[game, screen])
        {
            process.Kill();
            process.WaitForExit();
            process.Dispose();
        }
    }
}
