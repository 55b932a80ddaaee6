namespace Larkfield.Engine;

public enum LogLevel { Info, Warning, Error, Exception }

/// <summary>One line of the log. `Stack` is set for exceptions.</summary>
public readonly record struct LogLine(LogLevel Level, string Text, string? Stack);

/// <summary>The log of the engine and the game. Any thread may write; tests and the crash reporter listen.</summary>
public static class Log
{
    /// <summary>Called on the thread that logs.</summary>
    public static event Action<LogLine>? Written;

    /// <summary>Whether lines are written to the console. Listeners get every line in any case.</summary>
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
            catch (Exception e)   // such as the log file on a full disk; must not reach the code that logs
            {
                Console.Error.WriteLine($"A listener of the log failed: {e.Message}");
            }
    }
}

/// <summary>Runs code of others: an exception is logged and ends only that call.</summary>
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

    /// <summary>Tells every listener of an event, also those behind one that throws.</summary>
    public static void Tell<T>(T? listeners, Action<T> call) where T : Delegate
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            Run(() => call(listener));
    }
}
