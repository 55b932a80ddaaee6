using System.Text.Json.Nodes;

namespace Larkfield;

/// <summary>Simulates the publisher's crash reporter. Writes the reports to the local log.</summary>
sealed class CrashReporter
{
    bool optOut;

    public void setMotiveScriptingBackend(object activity, string backend) { }
    public void setMotiveVersion(object activity, string version)
        => ServiceLog.Write("crash", "setMotiveVersion", ("version", version));
    public void initialize(object activity, string gameCode, string appId)
        => ServiceLog.Write("crash", "initialize", ("gameCode", gameCode));
    public void setPopup(object activity, bool on) { }
    public void setLogging(object activity, bool on) { }
    public void setUserKey(string userKey) => ServiceLog.Write("crash", "setUserKey", ("userKey", userKey));
    public bool getOptOutStatus() => optOut;
    public void setOptOutStatus(bool on) => optOut = on;
    public void setMetadata(JsonObject pair) => ServiceLog.Write("crash", "setMetadata", ("pair", pair));
    public void leaveBreadcrumb(string breadcrumb) => ServiceLog.Write("crash", "leaveBreadcrumb", ("breadcrumb", breadcrumb));

    public void _logHandledException(string type, string message, string[] classes, string[] methods, string[] files,
        int[] lines) => Report("handled", type, message, Frames(classes, methods, files, lines));
    public void _logHandledException(string type, string message, string trace) => Report("handled", type, message, trace);
    public void _logCrashException(string type, string message, string[] classes, string[] methods, string[] files,
        int[] lines) => Report("crash", type, message, Frames(classes, methods, files, lines));
    public void _logCrashException(string type, string message, string trace) => Report("crash", type, message, trace);
    public void _logCrashException(Throwable error) => Report("crash", "", error.Message, error.Stack);

    public Throwable createMotiveException(string message, string stack) => new(message, stack);

    internal sealed record Throwable(string Message, string Stack);

    static string Frames(string[] classes, string[] methods, string[] files, int[] lines)
        => string.Join('\n', classes.Select((name, i) => $"{name}.{methods[i]} ({files[i]}:{lines[i]})"));

    static void Report(string kind, string type, string message, string trace)
        => ServiceLog.Write("crash", "report", ("kind", kind), ("type", type), ("message", message), ("trace", trace));
}
