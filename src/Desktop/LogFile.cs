namespace Larkfield.Desktop;

/// <summary>Writes the log of this run to a file, and keeps that of the run before. Unlike the console, it goes on
/// after a player has signed in.</summary>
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
