namespace Larkfield.Desktop;

/// The game in its window, from the first scene to the end.
static class Game
{
    public static void Run(Options options)
    {
        Culture.Fix();
        World.Reset();
        KeyValueStore.Open(options.DataFolder);
        using var window = new GameWindow("Larkfield", options.Width, options.Height);
        using var sound = SoundOutput.Open();
        ProgramContent.Open(options.ContentFolder);
        Platform.DataFolder = options.DataFolder;
        PublisherSdk.Install(options.DataFolder);
        Scenes.Load("Splash");
        GameLoop.Run(window, () => TakePictures(options));
    }

    static void TakePictures(Options options)
    {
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
        Log.Info($"Saved {file}");
    }
}
