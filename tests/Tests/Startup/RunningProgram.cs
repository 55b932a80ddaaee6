using System.Collections.Concurrent;
using System.Diagnostics;
using System.Runtime.InteropServices;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Startup;

/// <summary>The game's program as ./play starts it, with its input closed.</summary>
sealed partial class RunningProgram : IDisposable
{
    // Where it is noon: after a midnight between two starts, the publisher's news would lie over the town.
    static readonly string Zone = $"Etc/GMT{DateTime.UtcNow.Hour - 12:+0;-0}";

    readonly Process process;
    readonly BlockingCollection<string> output = [];
    readonly ConcurrentQueue<string> log = [];

    public RunningProgram(string? display, params string[] arguments)
    {
        var folder = AppContext.BaseDirectory.Replace(Path.Combine("tests", "Tests", "bin"),
            Path.Combine("src", "Desktop", "bin"));
        process = Process.Start(new ProcessStartInfo("dotnet",
            [Path.Combine(folder, "Larkfield.Desktop.dll"), "--content", BuiltContent.Folder, .. arguments])
        {
            RedirectStandardInput = true, RedirectStandardOutput = true, RedirectStandardError = true,
            Environment =
            {
                ["DISPLAY"] = display, ["SDL_VIDEO_DRIVER"] = "x11", ["SDL_AUDIO_DRIVER"] = "dummy",
                ["XMODIFIERS"] = null, ["TZ"] = Zone
            },
        })!;
        process.StandardInput.Close();
        Follow(process.StandardOutput, output.Add, output.CompleteAdding);
        Follow(process.StandardError, log.Enqueue, () => { });
    }

    static void Follow(StreamReader stream, Action<string> take, Action atEnd) => new Thread(() =>
    {
        while (stream.ReadLine() is { } line)
            take(line);
        atEnd();
    }) { IsBackground = true }.Start();

    /// <summary>Its last words, for a test that fails.</summary>
    public string Log => string.Join('\n', log.TakeLast(15));

    /// <summary>The next line that it prints; none when it doesn't come in time.</summary>
    public string? NextLine(TimeSpan within)
        => output.TryTake(out var line, within > TimeSpan.Zero ? within : TimeSpan.Zero) ? line : null;

    public int WaitForEnd()
    {
        Assert.True(process.WaitForExit(Patience.Limit), "It doesn't end. " + Log);
        return process.ExitCode;
    }

    /// <summary>As a power cut does.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    /// <summary>As the system does when it shuts down.</summary>
    public int End() => End(process);

    internal static int End(Process process)
    {
        const int Terminate = 15;
        if (!process.HasExited && (Signal(process.Id, Terminate) != 0 || !process.WaitForExit(Patience.Limit)))
            process.Kill();
        process.WaitForExit();
        return process.ExitCode;
    }

    [LibraryImport("libc", EntryPoint = "kill")]
    private static partial int Signal(int process, int signal);

    public void Dispose() => Kill();
}
