namespace Larkfield.Engine;

public enum LogLevel { Info, Warning, Error, Exception }

/// <summary>A log entry. `Stack` is set only for exceptions.</summary>
public readonly record struct LogLine(LogLevel Level, string Text, string? Stack);

/// <summary>The log of the engine and the game. Thread-safe. Tests and the crash reporter subscribe to it.</summary>
public static class Log
{
    /// <summary>Raised for each log entry, on the thread that writes it.</summary>
    public static event Action<LogLine>? Written;

    /// <summary>Whether the log is also written to the console. Listeners of `Written` get every line in any
    /// case.</summary>
    public static bool ToConsole { get; set; } = true;

    public static void Info(string text) => Write(new(LogLevel.Info, text, null));
    public static void Warning(string text) => Write(new(LogLevel.Warning, text, null));
    public static void Error(string text) => Write(new(LogLevel.Error, text, null));
    public static void Exception(Exception e) => Write(new(LogLevel.Exception, $"{e.GetType().Name}: {e.Message}", e.ToString()));

    static void Write(LogLine line)
    {
        if (ToConsole)
            Console.Error.WriteLine(line.Level == LogLevel.Info ? line.Text : $"{line.Level}: {line.Stack ?? line.Text}");
        foreach (var listener in Delegate.EnumerateInvocationList(Written))
            try
            {
                listener(line);
            }
            // a failing listener, such as the log file on a full disk, must not affect the code that logs
            catch (Exception e)
            {
                Console.Error.WriteLine($"A listener of the log failed: {e.Message}");
            }
    }
}

/// <summary>Runs callbacks safely: logs their exceptions instead of passing them on to the caller.</summary>
public static class Guard
{
    public static bool Run(Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception e)
        {
            Log.Exception(e);
            return false;
        }
    }

    /// <summary>Calls every listener of an event, even if an earlier one throws.</summary>
    public static void Tell<T>(T? listeners, Action<T> call) where T : Delegate
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            Run(() => call(listener));
    }
}
