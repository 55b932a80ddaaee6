using Larkfield.LocalWorld;

namespace Larkfield.Desktop;

/// The game in its window, from the first scene to the end. Everything that it keeps lies in one folder:
///   settings.json    the player's settings
///   content/         what was downloaded
///   publisher/       the account at the publisher's stand-in
///   world/           the local world's players and keys
///   logs/, pictures/
static class Game
{
    public static void Run(Options options)
    {
        Culture.Fix();
        World.Reset();
        using var log = new LogFile(Path.Combine(options.DataFolder, "logs"));
        using var world = options.Walk == null ? new WorldOfThisMachine(options) : null;   // starts beside the window
        KeyValueStore.Open(options.DataFolder);
        SetDefaults();
        Platform.DataFolder = options.DataFolder;
        VLAssetBundleManager.AssetBundleSavePath = Path.Combine(options.DataFolder, "content");
        PublisherSdk.Install(Path.Combine(options.DataFolder, "publisher"));
        using var window = new GameWindow("Larkfield", options.Width, options.Height);
        using var sound = SoundOutput.Open();
        if (world != null)
        {
            if (options.FirstScene is "Splash" or "Patch")
                ProgramContent.Open(options.ContentFolder);
            else
                ProgramContent.OpenAll(options.ContentFolder);   // the others come with the download
            (VLAssetBundleManager.DefaultBaseURL, Cert.connectCert) = world.Address;
            Scenes.Load(options.FirstScene);
        }
        else
        {
            ProgramContent.OpenAll(options.ContentFolder);
            if (!WalkScreen.Open(options.Walk!))
                throw new FormatException($"There is no place {options.Walk}");
        }
        GameLoop.Run(window, () => TakePictures(options));
    }

    /// A desktop is faster than the phones that the defaults are for.
    static void SetDefaults()
    {
        if (!KeyValueStore.Has("DeviceTargetFrame"))
            OptionController.DeviceTargetFrame = 60;
    }

    /// None when the player has named another one.
    sealed class WorldOfThisMachine(Options options) : IDisposable
    {
        readonly Task<LocalWorldServer>? start = options.Server != null ? null : Task.Run(() => new LocalWorldServer(new()
        {
            DataFolder = Path.Combine(options.DataFolder, "world"),
            ContentFolder = options.ContentFolder,
        }));

        /// Where the content is, and the world's certificate. Waits until the world has started.
        public (string Content, byte[] Certificate) Address => start == null
            ? (options.Server!, File.ReadAllBytes(options.Certificate!))
            : (start.GetAwaiter().GetResult().ContentAddress, File.ReadAllBytes(start.Result.CertificateFile));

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
