using System.Text.Json;

namespace Larkfield;

/// <summary>Replaces external services, such as analytics, crash reports and game logs. Writes each call as a line of
/// JSON to a local file.</summary>
public static class ServiceLog
{
    const long LongEnough = 4 << 20;

    static readonly object gate = new();

    public static string FilePath => Path.Combine(Platform.DataFolder, "logs", "services.jsonl");

    /// <summary>Writes a call as one line. Thread-safe. If writing fails, such as on a full disk, the line is lost
    /// without an error.</summary>
    public static void Write(string service, string call, params ReadOnlySpan<(string Name, object? Value)> fields)
    {
        var line = new Dictionary<string, object?>
        {
            ["at"] = Clock.Now.ToString("yyyy-MM-dd HH:mm:ss.fff"), ["service"] = service, ["call"] = call
        };
        foreach (var (name, value) in fields)
            line[name] = value;
        var text = HalvernS.Internal.Utils.ToJson(line) + "\n";
        lock (gate)
            try
            {
                Directory.CreateDirectory(Path.GetDirectoryName(FilePath)!);
                if (new FileInfo(FilePath) is { Exists: true, Length: > LongEnough })
                    File.Move(FilePath, FilePath + ".old", overwrite: true);
                File.AppendAllText(FilePath, text);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Warning($"{service}.{call} is not in the log: {e.Message}");
            }
    }

    /// <summary>Parses a JSON string, so that the log shows its values instead of one long quoted string.</summary>
    public static object? Json(string? json)
    {
        if (string.IsNullOrEmpty(json))
            return null;
        using var document = JsonDocument.Parse(json);
        return document.RootElement.Clone();
    }
}
