namespace Larkfield.Desktop;

/// <summary>Keeps the log of this run and of the one before. The console falls silent once a player has signed in; this
/// doesn't.</summary>
sealed class LogFile : IDisposable
{
    readonly StreamWriter file;

    public LogFile(string folder)
    {
        Directory.CreateDirectory(folder);
        var path = Path.Combine(folder, "game.log");
        if (File.Exists(path))
            File.Move(path, path + ".old", overwrite: true);
        file = new(new FileStream(path, FileMode.Create, FileAccess.Write, FileShare.Read)) { AutoFlush = true };
        Log.Written += Write;
    }

    void Write(LogLine line)
    {
        lock (file)
            file.WriteLine(
                $"{DateTime.Now:HH:mm:ss.fff} {(line.Level == LogLevel.Info ? "" : line.Level + ": ")}{line.Stack ?? line.Text}");
    }

    public void Dispose()
    {
        Log.Written -= Write;
        lock (file)
            file.Dispose();
    }
}
