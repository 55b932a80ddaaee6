using System.Text.Json;

namespace Larkfield;

/// <summary>Stands in for other services, such as analytics, crash reports and game logs: each call becomes a line of
/// JSON in a local file.</summary>
public static class ServiceLog
{
    const long LongEnough = 4 << 20;

    static readonly object gate = new();

    public static string FilePath => Path.Combine(Platform.DataFolder, "logs", "services.jsonl");

    /// <summary>Writes a call as a line. Any thread may call. When the disk is full, only the line is lost.</summary>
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

    /// <summary>Parses JSON that a call contains, so that the line holds it as JSON and not as a quoted text.</summary>
    public static object? Json(string? json)
    {
        if (string.IsNullOrEmpty(json))
            return null;
        using var document = JsonDocument.Parse(json);
        return document.RootElement.Clone();
    }
}
