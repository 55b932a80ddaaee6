using System.Security.Cryptography;
using Larkfield.LocalWorld;

namespace Larkfield.Desktop;

/// <summary>
/// The game in its window, from the first scene to the end. Everything that it keeps lies in one folder:
/// <code>
///   settings.json    the player's settings; like the other files that matter, it has a copy beside it
///   content-cache/   downloads; other files that lie directly in it are deleted
///   publisher/       what the simulated SDK of the publisher stores, such as the player's account
///   world/           the local server's data: the players' progress, and the key pair for encrypted connections
///                    (but see `WorldFolder`)
///   logs/, pictures/
/// </code>
/// </summary>
static class Game
{
    const string CacheName = "content-cache";

    public static void Run(Options options)
    {
        World.Reset();
        WorldFolder.Make(options.DataFolder);
        // A game whose window was closed just now still saves its world for a moment.
        using var claim = new FolderClaim(Path.Combine(options.DataFolder, "game.lock"),
            $"it is running already with the data in {options.DataFolder}. Close that one, or give this one another --data.",
            patience: TimeSpan.FromSeconds(5));
        using var log = new LogFile(Path.Combine(options.DataFolder, "logs"));
        // The log would only puzzle a player who reads his terminal.
        Log.ToConsole = Console.IsErrorRedirected || options.Show != null;
        if (options.Start != null)
            ForgetProgress(options.DataFolder);
        using var world = options.Show == null ? new WorldOfGame(options) : null;
        KeyValueStore.Open(options.DataFolder);
        SetDefaults();
        Platform.DataFolder = options.DataFolder;
        var cache = CacheFolder(options);
        VLAssetBundleManager.AssetBundleSavePath = cache;
        Guard.Run(() => ForgetUnvisitedWorlds(Path.Combine(options.DataFolder, CacheName), visited: cache));
        PublisherSdk.Install(Path.Combine(options.DataFolder, "publisher"));
        var (width, height) = options.Size ?? (1280, 720);
        // Screenshots have the same size on every computer.
        using var window = new GameWindow("Larkfield", width, height,
            fitsDisplay: options is { Size: null, Screenshot: null });
        Log.Info($"Drawn by {Renderer.Current!.DeviceName}, OpenGL {Renderer.Current.DriverVersion}");
        using var sound = SoundOutput.Open();
        if (options is { Show: null, FirstScene: "Splash" or "Patch" })
            // Open only the content shipped with the program. The rest is downloaded.
            ProgramContent.Open(options.ContentFolder);
        else
            ProgramContent.OpenAll(options.ContentFolder);
        SceneChange? firstScene = null;
        if (options.Show != null)
        {
            if (!Viewer.Open(options.Show))
                throw new FormatException($"There is no model or effect {options.Show}");
        }
        else if (options.Enters)
            QuickStart.Begin(options.Start is { } state ? pid => StartingStates.Make(world!.Own, state, pid) : null,
                options.Open);
        else
            firstScene = Scenes.Load(options.FirstScene);
        var description = options.Describe ? new ScreenDescription(Console.Out) : null;
        GameLoop.Run(window, () =>
        {
            if (firstScene is { IsOver: true, Scene: null })
                throw new FormatException($"There is no scene {options.FirstScene}");
            if (QuickStart.Fault is { } fault)
                throw new FormatException(fault);
            GameLoop.IsHurried = QuickStart.IsRunning && options.Screenshot == null;
            // Wait for the local server only after the splash screen, because creating its encryption key can take
            // several seconds.
            if (World.ActiveScene.Name != "Splash")
                world?.Introduce();
            description?.Update();
            TakePictures(options);
        }, () => EndQuestion.MayEnd(world?.TrySaveAll() != false));
    }

    // Each world on another computer has its own cache folder. Worlds choose the names under which manifests are cached, so
    // in a shared folder another world's manifest could replace the player's own. The certificate names the folder, because
    // a world can have several addresses.
    static string CacheFolder(Options options)
    {
        var home = Path.Combine(options.DataFolder, CacheName);
        return options.Certificate == null
            ? home
            : Path.Combine(home, Convert.ToHexStringLower(SHA256.HashData(File.ReadAllBytes(options.Certificate)), 0, 8));
    }

    // Deletes the content of worlds that the player hasn't visited for a month. Each has some 80 MB, and a world that begins
    // anew has another certificate, so nobody would ever use its old folder again.
    static void ForgetUnvisitedWorlds(string cache, string visited)
    {
        Directory.CreateDirectory(visited).LastWriteTimeUtc = DateTime.UtcNow;
        var monthAgo = DateTime.UtcNow.AddDays(-30);
        foreach (var folder in new DirectoryInfo(cache).GetDirectories())
            if (IsOfWorld(folder.Name) && folder.LastWriteTimeUtc < monthAgo)
                folder.Delete(recursive: true);

        // The player or another program may keep folders of their own here. Only a name made by `CacheFolder` is a world's.
        static bool IsOfWorld(string name) => name.Length == 16 && name.All(char.IsAsciiHexDigitLower);
    }

    // Deletes the saved progress, so that a starting state always begins the same. Keeps the downloaded content and the
    // local server's encryption keys, because creating them again takes seconds.
    static void ForgetProgress(string folder)
    {
        var world = WorldFolder.OfGame(folder);
        using var claim = Directory.Exists(world) ? FolderClaim.OfWorld(world) : null;   // Friends may be playing in it.
        var files = ((string[])["", "world", "publisher"]).Select(name => Path.Combine(folder, name))
            .Where(Directory.Exists).SelectMany(Directory.GetFiles);
        foreach (var file in files.Where(file => Path.GetExtension(file) is not (".key" or ".cer" or ".lock")))
            File.Delete(file);
    }

    // Sets the frame rate to 60 unless the player has chosen another one. The client's own default is meant for phones.
    static void SetDefaults()
    {
        if (!KeyValueStore.Has("DeviceTargetFrame"))
            OptionController.DeviceTargetFrame = 60;
    }

    // The world server to play on: the one given by the option `--server`, otherwise a local one, which starts while
    // the window opens.
    sealed class WorldOfGame : IDisposable
    {
        readonly Task<LocalWorldServer>? start;
        bool isKnown;

        public WorldOfGame(Options options)
        {
            if (options.Server != null)
                Introduce(options.Server, options.Certificate!);
            else
                start = Task.Run(() => new LocalWorldServer(new()
                {
                    DataFolder = WorldFolder.OfGame(options.DataFolder), ContentFolder = options.ContentFolder,
                    HasTownsfolk = !options.IsAlone, TellsPrologue = options.TellsPrologue,
                }));
        }

        public LocalWorldServer Own => start!.GetAwaiter().GetResult();

        // Passes the world's address and certificate to the client. Waits until the world has started.
        public void Introduce()
        {
            if (isKnown)
                return;
            Introduce(Own.ContentAddress, Own.CertificateFile);
            if (Own.Store.DamagedFile is { } kept)
                DamagedFiles.Report("진행 상황", kept, Own.Store.IsRestored);
        }

        void Introduce(string address, string certificateFile)
        {
            (VLAssetBundleManager.DefaultBaseURL, Cert.connectCert, isKnown) =
                (address, File.ReadAllBytes(certificateFile), true);
            try
            {
                Cert.PublicKey().Dispose();
            }
            catch (CryptographicException)
            {
                throw new IOException($"{certificateFile} is no certificate of a world");
            }
        }

        /// <summary>Returns false if the disk refuses to save what the player has won.</summary>
        public bool TrySaveAll() => start is not { IsCompletedSuccessfully: true } || start.Result.Battles.TrySaveAll();

        public void Dispose()
        {
            if (start is { IsCompletedSuccessfully: true })
                start.Result.Dispose();
        }
    }

    static double frameTime;

    static void TakePictures(Options options)
    {
        frameTime = frameTime > 0 ? double.Lerp(frameTime, Clock.RealDelta, 0.05) : Clock.RealDelta;
        if (Input.WentDown(Key.F12))
            Guard.Run(() => Save(Path.Combine(options.DataFolder, "pictures", $"{DateTime.Now:yyyy-MM-dd HH.mm.ss.fff}.png")));
        if (options.Screenshot == null || Clock.RealTime < options.After)
            return;
        GameLoop.End();
        Save(options.Screenshot);
    }

    static void Save(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        Screenshot.Save(file);
        Log.Info($"Saved {file}, at {1 / frameTime:0} frames a second");
    }
}
