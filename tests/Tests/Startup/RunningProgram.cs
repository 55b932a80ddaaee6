using System.Collections.Concurrent;
using System.Diagnostics;
using System.Runtime.InteropServices;
using Larkfield.Tests.Screens;

namespace Larkfield.Tests.Startup;

/// <summary>Runs the game's program as ./play starts it, but without console input.</summary>
sealed partial class RunningProgram : IDisposable
{
    // A time zone in which it is noon now, so that no new day begins during a test.
    static readonly string Zone = $"Etc/GMT{DateTime.UtcNow.Hour - 12:+0;-0}";

    readonly Process process;
    readonly BlockingCollection<string> output = [];
    readonly ConcurrentQueue<string> log = [];

    /// <summary>The program. Its output folder has the same path as that of the tests, except for one part.</summary>
    public static string File { get; } = Path.Combine(AppContext.BaseDirectory.Replace(Path.Combine("tests", "Tests", "bin"),
        Path.Combine("src", "Desktop", "bin")), "Larkfield.Desktop.dll");

    public RunningProgram(string? display, params string[] arguments)
    {
        process = Process.Start(new ProcessStartInfo("dotnet",
            [File, "--content", BuiltContent.Folder, .. arguments])
        {
            RedirectStandardInput = true, RedirectStandardOutput = true, RedirectStandardError = true,
            Environment =
            {
                ["DISPLAY"] = display, ["SDL_VIDEO_DRIVER"] = "x11", ["SDL_AUDIO_DRIVER"] = "dummy",
                ["XMODIFIERS"] = null, ["TZ"] = Zone,
                ["http_proxy"] = "http://127.0.0.1:1"   // as in many schools; nobody answers there
            },
        })!;
        process.StandardInput.Close();
        Follow(process.StandardOutput, output.Add, output.CompleteAdding);
        Follow(process.StandardError, log.Enqueue, () => { });
    }

    static void Follow(StreamReader stream, Action<string> take, Action atEnd)
    {
        new Thread(Read) { IsBackground = true }.Start();

        void Read()
        {
            while (stream.ReadLine() is { } line)
                take(line);
            atEnd();
        }
    }

    /// <summary>The last lines of the output, for error messages.</summary>
    public string Log => string.Join('\n', log.TakeLast(15));

    /// <summary>Returns the next line of the output, or null if none arrives in time.</summary>
    public string? NextLine(TimeSpan within)
        => output.TryTake(out var line, within > TimeSpan.Zero ? within : TimeSpan.Zero) ? line : null;

    public int WaitForEnd()
    {
        Assert.True(process.WaitForExit(Patience.Limit), "It doesn't end. " + Log);
        return process.ExitCode;
    }

    /// <summary>Kills the program immediately, as a power failure would.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    /// <summary>Ends the program as the system does at shutdown, and returns its exit code.</summary>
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
