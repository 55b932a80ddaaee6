using System.Diagnostics;
using System.Globalization;
using System.Text.Json;

namespace Larkfield.Benchmarks;

/// <summary>The real program on a virtual screen, with somebody who clicks what he sees.</summary>
sealed class Onlooker : IDisposable
{
    sealed record Target(string Path, float X, float Y);
    sealed record Sight(Target[] Targets);

    const int Width = 1280, Height = 720;

    readonly Process screen, game;
    readonly string display;

    /// <summary>`See` and `Click` need `--describe` among the arguments.</summary>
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

    /// <summary>When the program was started.</summary>
    public long Start { get; }

    /// <summary>Waits until something whose path ends so is on show with nothing over it.</summary>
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

    /// <summary>Gives the focus to the game, or takes it away.</summary>
    public void SetFocus(bool hasIt)
        => RunTool(hasIt ? "search --sync --onlyvisible --name Larkfield windowfocus" : "windowfocus 0");

    /// <summary>Resident memory in megabytes, without the files that are mapped: the system takes those back when it
    /// runs short.</summary>
    public double Memory => MemoryOf(game.Id);

    public static double MemoryOf(int process) => File.ReadLines($"/proc/{process}/status")
        .Where(line => line.StartsWith("RssAnon:", StringComparison.Ordinal) || line.StartsWith("RssShmem:", StringComparison.Ordinal))
        .Sum(line => double.Parse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[^2], CultureInfo.InvariantCulture)) / 1024;

    /// <summary>How many cores it keeps busy, over so many seconds.</summary>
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
