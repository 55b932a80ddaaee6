using System.Diagnostics;
using System.Globalization;

namespace Larkfield.Benchmarks;

/// <summary>Measures the memory and processor load of the running game.</summary>
public static class LoadBenchmarks
{
    // Time to wait until the game has started and has loaded the level or screen completely.
    static readonly TimeSpan settles = TimeSpan.FromSeconds(45);

    [Measure("load town")]
    public static void Town() => WithGame(["--start", "town"], game =>
    {
        Bench.Within("memory in the town", game.Memory, 600, "MB");
        var watched = game.CoresOver(10);
        game.SetFocus(false);
        Thread.Sleep(1000);
        Bench.Against("town without the focus, beside with it", game.CoresOver(10), watched, 0.5, "cores");
    });

    [Measure("load menu")]
    public static void Menu() => WithGame(["--start", "veteran", "--open", "UI_Quest"], game =>
    {
        Bench.Beside("still menu", game.CoresOver(10), 0.3, Yardstick.Steps, Bench.InTurns(Yardstick.Steps.Run)[0], "cores");
    });

    /// <summary>Measures the memory after an advanced player has visited several stages and opened every
    /// screen.</summary>
    [Measure("load travels")]
    public static void Travels()
    {
        int[] levels = [1002, 1003, 1004, 1005, 1001];
        using var game = new PlayedField("lord", drawsOnOneCore: false);
        game.LocalWorld.Battles.IsSteppedByHand = false;
        Renderer.Current!.IsPaused = false;
        foreach (var level in levels)
            SceneBenchmarks.MoveTo(game, level);
        foreach (var screen in ScreenBenchmarks.Screens)
            ScreenBenchmarks.Open(screen);
        Bench.Within($"memory after {levels.Length} levels and {ScreenBenchmarks.Screens.Length} screens",
            Onlooker.MemoryOf(Environment.ProcessId), 800, "MB");
    }

    /// <summary>Measures how long the frames take during one minute of automatic hunting, at 60 frames per
    /// second.</summary>
    [Measure("load hunt")]
    public static void Hunt()
    {
        using var game = new PlayedField("meadow", drawsOnOneCore: false);
        PlayedField.Scene.SetAutoAttack(PlayerAutoMode.AUTO, false);
        // Draw each frame without waiting for images to be decoded, as the running game does.
        (Renderer.Current!.IsPaused, Renderer.Current.WaitsForPictures) = (false, false);
        // compiles all shaders, as the game does before its first level
        while (Scene3D.UseNextProgram(Renderer.Current)) { }
        const int warmUp = 600, minute = 3600, framesPerStep = 3;
        var frames = new List<(double Time, double Main, double All)>();
        for (var frame = 0; frame < warmUp + minute; frame++)
        {
            if (frame % framesPerStep == 0)
                game.StepWorld();
            var (start, main, all) = (Stopwatch.GetTimestamp(), ThreadTime.Now, Environment.CpuUsage.TotalTime);
            Frame.Step();
            Renderer.Current.GL.Finish();
            if (frame >= warmUp)
                frames.Add((Stopwatch.GetElapsedTime(start).TotalMilliseconds, ThreadTime.Now - main,
                    (Environment.CpuUsage.TotalTime - all).TotalMilliseconds));
        }
        Console.WriteLine($"(on the clock, the longest frame took {frames.Max(frame => frame.Time):0} ms, and the median one "
            + $"{BattleBenchmarks.Percentile(frames.ConvertAll(frame => frame.Time), 50):0})");
        Bench.Within("longest frame of a minute's hunt", frames.Max(OwnTime), 50);
        Bench.Within("frames of it over 33 ms", frames.Count(frame => OwnTime(frame) > 33) * 1000.0 / frames.Count, 1,
            "in a thousand");

        // How long the frame takes while no other process needs the cores: the other threads share them to draw.
        static double OwnTime((double Time, double Main, double All) frame)
            => Math.Min(frame.Time, frame.Main + (frame.All - frame.Main) / Environment.ProcessorCount);
    }

    [Measure("load content")]
    public static void Content()
    {
        var target = Directory.CreateTempSubdirectory("larkfield-content-").FullName;
        try
        {
            var builder = Path.Combine(StartBenchmarks.Root, "src", "ContentBuilder", "bin", "Release", "net10.0",
                "Larkfield.ContentBuilder.dll");
            var piece = Yardstick.Steps.WarmedUp();
            var pieces = new List<double>();
            using var build = Process.Start("dotnet", [builder, "content", target, Path.Combine("build", "art")]);
            while (!build.WaitForExit(100))
                pieces.Add(piece.Run());
            if (build.ExitCode != 0)
                throw new InvalidOperationException("The content can't be built");
            Bench.Beside("content from nothing, on all cores together", SecondsOfChildren(), 150, piece, Bench.Low(pieces), "s");
        }
        finally
        {
            Directory.Delete(target, recursive: true);
        }
    }

    // Returns the processor time of the processes that this one has started and that have ended.
    static double SecondsOfChildren()
    {
        const int ofUser = 15, ofSystem = 16, ticksPerSecond = 100;
        var fields = File.ReadAllText("/proc/self/stat").Split(' ');   // the second is this process's name, "dotnet"
        return (double.Parse(fields[ofUser], CultureInfo.InvariantCulture)
            + double.Parse(fields[ofSystem], CultureInfo.InvariantCulture)) / ticksPerSecond;
    }

    static void WithGame(string[] arguments, Action<Onlooker> measure)
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-load-").FullName;
        try
        {
            using var game = new Onlooker(["--data", folder, .. arguments]);
            Thread.Sleep(settles);
            game.SetFocus(true);
            measure(game);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
