using System.Diagnostics;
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
            [StartBenchmarks.Game, "--content", StartBenchmarks.Content, "--describe", .. arguments])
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
        using var tool = Process.Start(new ProcessStartInfo("xdotool", $"mousemove {x} {y} click 1")
            { Environment = { ["DISPLAY"] = display } })!;
        tool.WaitForExit();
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
