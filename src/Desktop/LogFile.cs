namespace Larkfield.Desktop;

/// <summary>Writes the log to a file, and keeps the previous run's log. The console isn't enough, because after the
/// login it only shows the log to players in debug mode.</summary>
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
            Guard.Run(file.Dispose);   // on a full disk, the last lines may be lost
    }
}
