/*
 * Measures a content download and two kinds of program start. Download builds its own content
 * folder and manifest, serves them with a local server and lets Fetch and Copy get the same files
 * in competition. SecondStart launches the game directly on a folder that Prepare fills, while
 * ToTheField lets a first run of the game create the data that its timed runs reuse. The starts
 * need the content and the game program under the build folder, and every benchmark works in a
 * temporary folder that it deletes at the end.
 */
using System.Diagnostics;
using System.Security.Cryptography;
using System.Text.Json;
using Larkfield.LocalWorld;

namespace Larkfield.Benchmarks;

public static class StartBenchmarks
{
    /// <summary>
    /// Four files of 50,000,000 bytes make the 200 MB. The manifest in Download assigns a role to
    /// each index from 0 to 3, so it has to change together with the number of files.
    /// </summary>
    const int Files = 4, FileSize = 50_000_000;

    /// <summary>
    /// Climbs from the folder of the running program to the nearest one that contains global.json.
    /// If there is none, the path becomes null above the root and the search ends with an
    /// exception.
    /// </summary>
    internal static string Root
    {
        get
        {
            var at = AppContext.BaseDirectory;
            while (!File.Exists(Path.Combine(at, "global.json")))
                at = Path.GetDirectoryName(at)!;
            return at;
        }
    }

    internal static string Content => Path.Combine(Root, "build", "content");

    /// <summary>The path of the program that players start.</summary>
    internal static string Game => Path.Combine(Root, "build", "game", "Larkfield.Desktop.dll");

    /// <summary>
    /// Carries the download routine, which needs a component to run on.
    /// </summary>
    sealed class Host : Component;

    // Receives the download progress that the title screen would show.
    sealed class View : IDownloadView
    {
        public long TotalDownloadedSize { get; set; }
        public void ShowFileNumber(string text) { }
        public void ShowFileProgress(float value) { }
        public void ShowTotalProgress(float value, string text) { }
    }

    /// <summary>Measures downloading and verifying 200 MB at 60 frames per second. The reference uses the same HTTP
    /// client, but only writes the files to the disk.</summary>
    [Measure("start download")]
    public static void Download()
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-download-").FullName;
        try
        {
            World.Reset();
            ProgramContent.Open(Content);
            var offered = Directory.CreateDirectory(Path.Combine(folder, "offered")).FullName;
            var hashes = Enumerable.Range(0, Files).Select(i => Offer(offered, i)).ToArray();
            Directory.CreateDirectory(Path.Combine(offered, "manifest"));
            // File 0 is the intro, files 1 and 2 are the packs, because the range 1..3 excludes
            // its end, and file 3 is the streamed one. The hashes must stand in the order in which
            // Offer made them.
            File.WriteAllText(Path.Combine(offered, "manifest", "android-bench.txt"), JsonSerializer.Serialize(new
            {
                introFileInfo = new { name = "0.bin", hash = hashes[0], ext = ".bin", size = FileSize },
                filesInfos = hashes[1..3].Select((hash, i) => new { name = $"{i}", hash, ext = ".pack", size = FileSize }),
                streamFileInfos = new[] { new { name = "3.bin", hash = hashes[3], ext = ".bin", size = FileSize } },
            }));
            using var world = new LocalWorldServer(new() { DataFolder = Path.Combine(folder, "world"), ContentFolder = offered });
            // Fetch reads both of these static settings, so they must be set before the
            // measurement. The save path is outside the offered folder, so clearing it leaves the
            // source files alone.
            VLAssetBundleManager.DefaultBaseURL = world.ContentAddress;
            VLAssetBundleManager.AssetBundleSavePath = Path.Combine(folder, "content");
            Bench.Against("download 200 MB", () => Bench.Elapsed(Fetch), () => Bench.Elapsed(() => Copy(world, folder)), 2,
                rounds: 4);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>
    /// Writes one file named after its SHA-256 hash and returns the hash for the manifest. The
    /// number is the seed, so the files differ from each other but have the same content in each
    /// run.
    /// </summary>
    static string Offer(string folder, int number)
    {
        var content = new byte[FileSize];
        new Random(number).NextBytes(content);
        var hash = Convert.ToHexStringLower(SHA256.HashData(content));
        Directory.CreateDirectory(Path.Combine(folder, "ab"));
        // Files 0 and 3 keep the extension .bin on the disk. The two packs are stored under the
        // bare hash, although the manifest gives them the extension .pack.
        File.WriteAllBytes(Path.Combine(folder, "ab", number is 0 or 3 ? hash + ".bin" : hash), content);
        return hash;
    }

    static void Fetch()
    {
        // Without this, a later round would find the files of the one before and have less to
        // download.
        if (Directory.Exists(VLAssetBundleManager.AssetBundleSavePath))
            Directory.Delete(VLAssetBundleManager.AssetBundleSavePath, recursive: true);
        var host = new SceneObject("Host").AddComponent<Host>();
        Routine? download = null;
        VLAssetBundleManager.Initialize(host, VLAssetBundleManager.DefaultBaseURL + "/manifest/android-bench.txt", () =>
        {
            var missing = VLAssetBundleManager.DownloadAssetBundleInfo();
            download = host.StartRoutine(VLAssetBundleManager.DownloadAssetBundlesUseMotiveWebRequest(new View(), missing,
                missing.Count, missing.Sum(f => f.size)));
        });
        // The routine is created only in the callback of Initialize. The pattern treats null like
        // a running download, so the loop also steps frames while the manifest is still on its
        // way.
        while (download is not { IsRunning: false })
        {
            // A pause of 16 ms before each step gives about 60 frames per second.
            Thread.Sleep(16);
            Frame.Step();
        }
        // An incomplete download would otherwise pass as a fast one.
        if (VLAssetBundleManager.GetCountDownload() != Files)
            throw new InvalidOperationException($"The download ended with {VLAssetBundleManager.GetCodeDownload()}");
    }

    /// <summary>
    /// The reference task: gets the same files from the same server, one after another, and
    /// overwrites a single target file. It computes no hashes.
    /// </summary>
    static void Copy(LocalWorldServer world, string folder)
    {
        using var client = new HttpClient();
        foreach (var file in Directory.GetFiles(Path.Combine(folder, "offered", "ab")))
        {
            using var target = File.Create(Path.Combine(folder, "copy"));
            // Returns once the headers are there, so the body goes to the disk as a stream instead
            // of being collected in memory first.
            using var response = client.Send(new(HttpMethod.Get,
                $"{world.ContentAddress}/ab/android/1.0.0/{Path.GetFileName(file)}"),
                HttpCompletionOption.ResponseHeadersRead);
            response.Content.ReadAsStream().CopyTo(target);
        }
    }

    /// <summary>Measures the time from starting the program until the player can choose a world. The splash screen is
    /// disabled and the content already downloaded.</summary>
    [Measure("start second time")]
    public static void SecondStart()
    {
        var folder = Directory.CreateTempSubdirectory("larkfield-start-").FullName;
        try
        {
            Prepare(folder);
            // The fastest of four starts counts, because other work on the machine can only
            // lengthen a start. The limit is 3000 ms.
            Bench.Within("second start", Enumerable.Range(0, 4).Min(_ => Start(folder)), 3000);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>Measures the time from starting the program until the player can control the hero, with splash screen,
    /// title and one click. The content is already downloaded.</summary>
    [Measure("start to the field")]
    public static void ToTheField()
    {
        // a HUD button that can only be clicked when the field is loaded and nothing covers it
        const string free = "TopCenter/Mail";
        var folder = Directory.CreateTempSubdirectory("larkfield-start-").FullName;
        try
        {
            // This untimed run creates the data of the state "fresh". It must reach the field and
            // be closed before the timed runs open the same data.
            using (var first = new Onlooker("--describe", "--data", folder, "--start", "fresh"))
                first.See(free);
            var data = Path.Combine(folder, "starts", "fresh");
            // almost all of this time is work, so it grows with that of the reference task on a slower machine
            var piece = Yardstick.Layouts.WarmedUp();
            var pieces = new List<double>();
            var time = Enumerable.Range(0, 3).Min(_ =>
            {
                // Runs the reference task right before each start, so that both minima come from
                // the same period and a slow phase of the machine affects both.
                pieces.Add(Bench.InTurns(piece.Run)[0]);
                using var game = new Onlooker("--describe", "--data", data);
                game.Click("Login/World/Enter");
                game.See(free);
                return Stopwatch.GetElapsedTime(game.Start).TotalMilliseconds;
            });
            Bench.Beside("second start to a steerable hero", time, 8000, piece, pieces.Min());
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    // Creates the state after a first start: the content is downloaded and the terms are accepted.
    static void Prepare(string folder)
    {
        // The target folder must not contain these files yet, because File.Copy doesn't overwrite.
        var content = Directory.CreateDirectory(Path.Combine(folder, "content-cache")).FullName;
        foreach (var file in Directory.GetFiles(Path.Combine(Content, "ab"))
            .Where(f => !f.EndsWith(".pack", StringComparison.Ordinal)))
            File.Copy(file, Path.Combine(content, Path.GetFileName(file)));
        Directory.CreateDirectory(Path.Combine(folder, "publisher"));
        File.WriteAllText(Path.Combine(folder, "publisher", "publisher.json"), """{"playerId":"1","termsAccepted":true}""");
        File.WriteAllText(Path.Combine(folder, "settings.json"), """{"PlayerID":"1"}""");
    }

    /// <summary>
    /// Returns the milliseconds from just before the launch until the game writes a line starting
    /// with "Worlds: " to its error output.
    /// </summary>
    static double Start(string folder)
    {
        var since = Stopwatch.GetTimestamp();
        var start = new ProcessStartInfo("dotnet", [Game, "--content", Content, "--data", folder, "--scene", "Patch"])
        {
            RedirectStandardError = true, Environment = { ["SDL_VIDEO_DRIVER"] = "offscreen", ["SDL_AUDIO_DRIVER"] = "dummy" },
        };
        using var game = Process.Start(start)!;
        try
        {
            var said = "";
            // ReadLine returns null when the game closes its output. The last line read then goes
            // into the exception, as it probably tells the reason.
            while (game.StandardError.ReadLine() is { } line)
            {
                if (line.StartsWith("Worlds: ", StringComparison.Ordinal))
                    return Stopwatch.GetElapsedTime(since).TotalMilliseconds;
                said = line;
            }
            throw new InvalidOperationException("The game ended before the worlds were there: " + said);
        }
        finally
        {
            // Also runs after a successful measurement, when the game is still open. Waiting for
            // its end keeps it from disturbing the next start or the deletion of the folder.
            game.Kill();
            game.WaitForExit();
        }
    }
}
